/*
 * Plays sounds through the mixer and judges them by what SDL's disk driver writes: raw 16-bit
 * samples, sent to a file, to a directory that can't be written, or to a pipe that blocks until it
 * is read. Loads and endings are told by callbacks, so the tests turn the shared loop until a
 * counter or flag has moved. The driver is chosen by environment variables, which belong to the
 * whole process, so it is set back to dummy after use.
 */
#include <SDL2/SDL_mixer.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <thread>
#include <utility>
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
        // Both outcomes count towards the wait below, so a failed load ends it too and shows up as
        // a failure instead of a hang.
        void onLoaded(bool isLoaded) { ++(isLoaded ? loaded : failed); }
    } listener;
    const Desktop desktop;
    const std::string folder = "myresources/audio/sounds/";
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/assets/" + folder)) {
        // The key is the file name without its ending, so Click.mp3 is played as "Click".
        audio().load(file.path().stem(), folder + file.path().filename().string(), &listener, &Listener::onLoaded);
        ++count;
    }
    while (listener.loaded + listener.failed < count) loop().turn();
    EXPECT_EQ(listener.failed, 0);
    EXPECT_GT(audio().play("Click"), 0);
    EXPECT_EQ(audio().play("nobody"), 0);
}

std::vector<int16_t> samplesIn(const std::string& heard) {
    // Two bytes make a sample, so 4096 bytes give 2048 samples; an odd last byte is dropped.
    std::vector<int16_t> samples(std::filesystem::file_size(heard) / 2);
    std::ifstream(heard, std::ios::binary).read(reinterpret_cast<char*>(samples.data()), std::ssize(samples) * 2);
    return samples;
}

/// Sounds on a clock turned by hand, and the system's sound server: a file that hears everything. What lies at its path
/// changes, never the path: some versions of the library read that only when the sound system starts.
struct SoundServer : Owner {
    enum State { There, Missing, Stuck };

    explicit SoundServer(State state = There) {
        // The members are already built when this body runs; the driver and its path are set
        // before the first load.
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIODELAY", "0", 1);
        setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
        becomes(state);
        audio->load("Click", "myresources/audio/sounds/Click.mp3", this, &SoundServer::onLoaded);
        while (!isSettled) loop().turn();
    }
    ~SoundServer() {
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        std::filesystem::remove(file);
    }

    /// From the next silence on.
    void becomes(State state) {
        // Takes away a file, a pipe or the empty directory that Missing leaves, and does nothing
        // if the path is free. mkfifo would fail on a path that is taken.
        std::filesystem::remove(file);
        if (state == Missing) std::filesystem::create_directory(file);  // nobody can write there
        // Whoever opens it waits until somebody reads.
        if (state == Stuck) {
            EXPECT_EQ(mkfifo(file.c_str(), 0600), 0);
        }
    }
    void fallSilent() {
        // The scripted clock jumps ahead in no real time. The mixer counts its openings, so zero
        // tells that the device has been closed.
        platform.clock().advance(6);
        while (Mix_QuerySpec(nullptr, nullptr, nullptr) > 0) loop().turn();
    }
    bool play() { return audio->play("Click", 1, this, &SoundServer::onEnded) > 0; }
    // Ignores the result, so the constructor's wait ends even if the load failed.
    void onLoaded() { isSettled = true; }
    void onEnded() { ++ended; }

    const std::string file = testing::TempDir() + "tilvora-server.raw";
    // Declared before audio, hence destroyed after it: the clock outlives the sounds.
    const ScriptedPlatform platform;
    std::unique_ptr<MixedAudio> audio = std::make_unique<MixedAudio>();
    bool isSettled = false;
    int ended = 0;
};

TEST(SoundTest, TheDeviceRestsAfterSomeSilenceAndMayBeMissingForAWhile) {
    SoundServer server;
    for (const auto state : {SoundServer::There, SoundServer::Missing, SoundServer::There}) {
        server.fallSilent();
        server.becomes(state);
        // The first play after a silence is accepted even if the device is missing, and its end is
        // told, or the next loop would never finish.
        EXPECT_TRUE(server.play());
        while (!std::exchange(server.ended, 0)) loop().turn();
        const bool isThere = state == SoundServer::There;
        // An assertion that stops the test, because waiting for the end of a refused sound would
        // go on forever.
        ASSERT_EQ(server.play(), isThere) << "what is known to be missing isn't asked again at once";
        while (isThere && !std::exchange(server.ended, 0)) loop().turn();
    }
}

TEST(SoundTest, ADeviceMayComeAfterTheStart) {
    SoundServer server(SoundServer::Missing);
    for (int look = 0; look < 5; ++look) {
        server.fallSilent();
        ASSERT_TRUE(server.play());
        while (!std::exchange(server.ended, 0)) loop().turn();
    }
    server.fallSilent();
    server.becomes(SoundServer::There);
    EXPECT_TRUE(server.play());
    while (!server.ended) loop().turn();
    const std::vector<int16_t> heard = samplesIn(server.file);
    EXPECT_GT(*std::ranges::max_element(heard), 2000);
}

TEST(SoundTest, TheGameGoesOnAndEndsWhileTheDeviceIsStuck) {
    std::array<int16_t, 4096> samples{};
    int reader = -1;
    SoundServer server;
    const auto loudestOf = [&](int plays) {
        int loudest = 0;
        const auto listen = [&] {
            // The pipe doesn't block: a negative result means nothing to read yet, and zero means
            // that no writer holds it open.
            const ssize_t bytes = read(reader, samples.data(), sizeof samples);
            if (bytes > 0)
                loudest = std::max<int>(loudest, *std::max_element(samples.begin(), samples.begin() + bytes / 2));
            return bytes != 0;  // until the device is closed
        };
        // The result is ignored here, since a pipe that no writer has opened yet also reads as
        // zero. After the last end, the advanced clock lets the device close, and the rest is
        // drained up to that point.
        for (; server.ended < plays; loop().turn()) listen();
        server.platform.clock().advance(6);
        while (listen()) continue;
        server.ended = 0;
        return loudest;
    };
    server.fallSilent();
    server.becomes(SoundServer::Stuck);
    for (int i = 0; i < 20; ++i) EXPECT_TRUE(server.play());
    // Real time, unlike the scripted clock: the twenty sounds are long overdue when somebody
    // starts to read.
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    // Opening the reading end releases a writer that waits in its own open.
    reader = open(server.file.c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_EQ(loudestOf(20), 0) << "late sounds burst out";
    EXPECT_TRUE(server.play());
    EXPECT_GT(loudestOf(1), 2000);

    close(reader);
    EXPECT_TRUE(server.play());
    // The mixer must be able to go while its device waits for a reader that doesn't come.
    server.audio.reset();
    reader = open(server.file.c_str(), O_RDONLY);  // the device goes on, for the next test
    while (read(reader, samples.data(), sizeof samples) > 0) continue;
    close(reader);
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
        // Nothing else has been played yet, so the size marks where the loud sound stops and the
        // later ones begin.
        middle = std::filesystem::file_size(heard);
        play(0.1);
        // Stopped before the loop turns again; its id must be missing from the ends, which are
        // those of the first and third play.
        audio().stop(plays.back());
        play(0.25);
        waitFor(2);
    }
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    EXPECT_EQ(listener.ended, (std::vector{plays[0], plays[2]}));

    const std::vector<int16_t> samples = samplesIn(heard);
    const auto between = samples.begin() + static_cast<long>(middle) / 2;
    const int loud = *std::max_element(samples.begin(), between), soft = *std::max_element(between, samples.end());
    EXPECT_GT(loud, 2000);
    // A quarter of the volume gives a quarter of the peak, give or take a tenth: 20000 allows 4500
    // to 5500.
    EXPECT_NEAR(soft, loud / 4.0, loud / 40.0);
    std::filesystem::remove(heard);
}

}  // namespace
}  // namespace tilvora
