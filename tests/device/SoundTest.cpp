#include <SDL2/SDL_mixer.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

#include "base/Clock.h"
#include "base/Loop.h"
#include "base/Platform.h"
#include "device/Desktop.h"
#include "device/sound/MixedAudio.h"

namespace tilvora {
namespace {

TEST(SoundTest, AllPackagedSoundsCanBePlayed) {
    struct Listener : Owner {
        int loaded = 0, failed = 0;
        void onLoaded(bool isLoaded) { ++(isLoaded ? loaded : failed); }
    } listener;
    const Desktop desktop;
    const std::string folder = "myresources/audio/sounds/";
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/assets/" + folder)) {
        audio().load(file.path().stem(), folder + file.path().filename().string(), &listener, &Listener::onLoaded);
        ++count;
    }
    while (listener.loaded + listener.failed < count) loop().turn();
    EXPECT_EQ(listener.failed, 0);
    EXPECT_GT(audio().play("Click"), 0);
    EXPECT_EQ(audio().play("nobody"), 0);
}

TEST(SoundTest, TheDeviceRestsAfterSomeSilence) {
    struct Listener : Owner {
        int loaded = 0;
        void onLoaded(bool isLoaded) { loaded += isLoaded; }
    } listener;
    const ScriptedPlatform platform;
    MixedAudio audio;
    const auto isOpen = [] { return Mix_QuerySpec(nullptr, nullptr, nullptr) > 0; };
    const auto load = [&](const std::string& name) {
        audio.load(name, "myresources/audio/sounds/" + name + ".mp3", &listener, &Listener::onLoaded);
        platform.clock().advance(1);
    };
    load("Click");
    EXPECT_TRUE(isOpen());
    platform.clock().advance(6);
    EXPECT_FALSE(isOpen());
    load("TileDown");
    EXPECT_EQ(listener.loaded, 2);
    platform.clock().advance(6);
    EXPECT_GT(audio.play("Click"), 0);
    EXPECT_TRUE(isOpen());
}

TEST(SoundTest, VolumesAreHeardAndOnlyWhatEndsByItselfIsTold) {
    const std::string heard = testing::TempDir() + "tilvora-heard.raw";
    setenv("SDL_AUDIODRIVER", "disk", 1);  // all that would be heard, as fast as it can be written
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "0", 1);
    struct Listener : Owner {
        bool isLoaded = false;
        std::vector<PlayId> ended;
        void onLoaded(bool loaded) { isLoaded = loaded; }
        void onEnded(PlayId id) { ended.push_back(id); }
    } listener;
    std::vector<PlayId> plays;
    size_t middle = 0;
    {
        const Desktop desktop;
        const auto play = [&](double volume) {
            plays.push_back(audio().play("Click", volume, &listener, &Listener::onEnded));
        };
        const auto waitFor = [&](size_t ends) {
            while (listener.ended.size() < ends) loop().turn();
        };
        audio().load("Click", "myresources/audio/sounds/Click.mp3", &listener, &Listener::onLoaded);
        while (!listener.isLoaded) loop().turn();
        play(1);
        waitFor(1);
        middle = std::filesystem::file_size(heard);
        play(0.1);
        audio().stop(plays.back());
        play(0.25);
        waitFor(2);
    }
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    EXPECT_EQ(listener.ended, (std::vector{plays[0], plays[2]}));

    std::vector<int16_t> samples(std::filesystem::file_size(heard) / 2);
    std::ifstream(heard, std::ios::binary).read(reinterpret_cast<char*>(samples.data()), std::ssize(samples) * 2);
    const auto between = samples.begin() + static_cast<long>(middle) / 2;
    const int loud = *std::max_element(samples.begin(), between), soft = *std::max_element(between, samples.end());
    EXPECT_GT(loud, 2000);
    EXPECT_NEAR(soft, loud / 4.0, loud / 40.0);
    std::filesystem::remove(heard);
}

}  // namespace
}  // namespace tilvora
