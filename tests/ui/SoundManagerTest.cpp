/*
 * Checks which sounds are begun and how loud, by reading the plays that the scripted desktop
 * records in place of real audio. One test goes through the packaged list with the two switches on
 * and off; the other writes its own small list to follow the music of a room. Both go through
 * load(), which starts the loading and moves the clock until the sounds can be used.
 */
#include "base/Xml.h"
#include "ui/sound/SoundManager.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "base/Files.h"
#include "base/TextTools.h"
#include "device/Desktop.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {
namespace {

/// The sounds that were begun: "Click 1 | StartingGame 0.7".
std::string heard(const ScriptedDesktop& desktop) {
    // The volume is the one the record holds now, so music that was lowered after it began shows
    // its lowered volume.
    std::string line;
    for (const RecordedAudio::Play& play : desktop.audio->plays)
        line += (line.empty() ? "" : " | ") + play.key + " " + toText(play.volume);
    return line;
}

struct SoundManagerTest : testing::Test {
    ~SoundManagerTest() override { Singles::takeDown(); }

    SoundManager& load(const ScriptedDesktop& desktop) {
        // The manager is asked for before the loading starts, so it already exists when the sounds
        // arrive.
        SoundManager& sounds = SoundManager::instance();
        AssetsManager::instance().loadSounds();
        desktop.clock().advance(0.1);
        return sounds;
    }
};

TEST_F(SoundManagerTest, EveryPackagedSoundIsThereAndHasItsSwitch) {
    const ScriptedDesktop desktop;
    playSound("Click");  // nothing is loaded yet
    SoundManager& sounds = load(desktop);
    const Xml list = *parseXml(*files().readApp("myresources/audio/Sounds.xml"));
    // Gives the number of plays one round brings. The second that passes beforehand keeps a sound
    // of the last round from counting as a repetition, and clearing the records keeps that round
    // out of the number.
    const auto playAll = [&](bool game, bool effects) {
        sounds.playSound = game;
        sounds.soundEffects = effects;
        desktop.clock().advance(1);
        desktop.audio->plays.clear();
        for (const Xml& sound : list.children("Sound")) playSound(sound.child("FileName").text());
        return desktop.audio->plays.size();
    };
    const std::vector<Xml> all = list.children("Sound");
    const auto ofGame = static_cast<size_t>(
        std::ranges::count_if(all, [](const Xml& sound) { return sound.child("IsGameSound").text() == "true"; }));
    // With sounds of one kind only, the counts below could not tell the two switches apart.
    ASSERT_TRUE(ofGame > 0 && ofGame < all.size());
    EXPECT_EQ(playAll(false, false), 0);
    EXPECT_EQ(playAll(true, false), ofGame);
    EXPECT_EQ(playAll(false, true), all.size() - ofGame);
    EXPECT_EQ(playAll(true, true), all.size());

    desktop.clock().advance(1);
    desktop.audio->plays.clear();
    // Five requests make three plays: upper and lower case are the same to the key, and a click
    // repeated with no time between is dropped.
    for (const char* key : {"click", "Click", "StartingGame", "SelfTurn", "Click"}) playSound(key);  // one click
    EXPECT_EQ(heard(desktop), "Click 1 | StartingGame 0.7 | SelfTurn 0.4");
}

TEST_F(SoundManagerTest, MusicOfTheRoomIsLoweredWhileASoundAsksForIt) {
    const std::filesystem::path app = testing::TempDir() + "tilvora-sounds";
    const std::filesystem::path audio = app / "myresources/audio";
    for (const char* file : {"sounds/loud.mp3", "sounds/plain.mp3", "backgroundMusic/11_song.mp3"}) {
        std::filesystem::create_directories((audio / file).parent_path());
        std::ofstream(audio / file) << "sound";
    }
    // Each entry has its part: loud lowers the music to 0.3, plain has a 0 that must not lower it,
    // and missing is listed without a file.
    std::ofstream(audio / "Sounds.xml") << R"(<Sounds>
        <Sound><FileName>loud</FileName><BgMusicVolume>0.3</BgMusicVolume></Sound>
        <Sound><FileName>plain</FileName><Volume>0</Volume><BgMusicVolume>0</BgMusicVolume></Sound>
        <Sound><FileName>missing</FileName></Sound>
        <BackgroundMusic><FileName>song</FileName><ByThemeCat>7,11</ByThemeCat><Volume>0.8</Volume></BackgroundMusic>
        </Sounds>)";
    const ScriptedDesktop desktop({1280, 720}, {.appDirectory = app.string()});
    // The song is meant for kinds 7 and 11, and its file begins with 11, so this room gets
    // music/11_song at 0.8.
    AssetsManager::instance().room.roomCatID = 11;
    SoundManager::instance().bgMusic = SoundManager::instance().soundEffects = true;
    load(desktop);
    const auto music = [&] { return desktop.audio->plays.at(0).volume; };
    EXPECT_EQ(heard(desktop), "music/11_song 0.8");

    playSound("plain");
    playSound("missing");
    EXPECT_EQ(music(), 0.8);
    playSound("loud");
    EXPECT_EQ(music(), 0.3);
    // end() takes numbers that start at one: 3 is loud here, and 1 is the music that plays.at(0)
    // shows. Once loud is over, the music returns to its own volume.
    desktop.audio->end(3);
    EXPECT_EQ(music(), 0.8);

    desktop.audio->end(1);  // it begins anew, until it is switched off
    EXPECT_TRUE(desktop.audio->plays.back().isPlaying);
    SoundManager::instance().bgMusic = false;
    // Follows the change of the switch, so that the music already playing is stopped too.
    SoundManager::instance().updateBGMusic();
    EXPECT_FALSE(desktop.audio->plays.back().isPlaying);
    std::filesystem::remove_all(app);
}

}  // namespace
}  // namespace tilvora
