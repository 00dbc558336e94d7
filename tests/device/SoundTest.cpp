#include <gtest/gtest.h>

#include <filesystem>

#include "base/Loop.h"
#include "device/Desktop.h"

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

}  // namespace
}  // namespace tilvora
