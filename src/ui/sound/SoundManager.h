#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Fetch.h"
#include "base/Single.h"
#include "device/Audio.h"

namespace tilvora {

/// The interface's sounds, by key. The packaged list says how loud each is, and whether it belongs to the game or is an
/// effect; the player switches both kinds.
class SoundManager : public Owner, public Single<SoundManager> {
public:
    SoundManager() : Single("SoundManager") {}

    /// Once is enough. Nothing sounds before the last file has come or failed. Some kinds of rooms have music of their
    /// own.
    void loadSounds(unsigned roomCatID = 0);
    /// The list has been read. Until then another `loadSounds` tries again.
    bool isSoundLoaded() const { return _isRead; }
    /// An unknown key is silent, and one that has begun in the same instant.
    void playSoundByKey(const std::string& key);
    /// Whatever sounds belongs to something that is over. The music begins anew.
    void stopAll();

    // The player's switches; they count for what begins from now on.
    bool playSound = false;  // the game's
    bool soundEffects = false;
    bool bgMusic = false;
    void updateBGMusic();

private:
    struct Sound {
        bool isGameSound = false;
        double volume = 1;
        double bgMusicVolume = 0;  // of the music meanwhile; 0 leaves it
        double began = -1;         // the last time, on the clock
    };

    void onList(Fetched& fetched);
    /// The list's track, or the one for the kind of room.
    void loadBackgroundMusic();
    void onSettled(bool isLoaded);
    void onLoweringEnded(PlayId play);
    void onMusicLoaded(bool isLoaded);
    void onMusicEnded(PlayId play);
    void startMusic();
    void stopMusic();

    std::map<std::string, Sound> _sounds;
    bool _isReading = false, _isRead = false;
    size_t _pending = 0;  // files

    unsigned _roomCatID = 0;
    std::string _musicFile;                  // "" when the list has none
    std::vector<std::string> _withOwnMusic;  // categories of rooms
    std::string _track;
    double _musicVolume = 1;
    bool _isMusicLoading = false, _isMusicLoaded = false;
    PlayId _music = 0;
};

inline void playSound(const std::string& key) {
    SoundManager::instance().playSoundByKey(key);
}

}  // namespace tilvora
