/*
 * Reads a list of sounds, loads their files, and plays them by key over one track of background
 * music. loadSounds fetches the list, onList requests the files, and onSettled counts the answers
 * until the music's turn comes. _music holds the id of the playing track, or 0, and startMusic and
 * stopMusic go by it.
 */
#include "ui/sound/SoundManager.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

std::string audioFile(const std::string& place) {
    return BasicResourceManager::instance().resourcesDirectory() + "/audio/" + place;
}

/// Of a volume that says nothing, 0 or rubbish, the other holds.
double volumeOr(const Xml& element, double other) {
    const double volume = toReal(element.text());
    return volume > 0 ? volume : other;
}

}  // namespace

void SoundManager::loadSounds(unsigned roomCatID) {
    if (_isReading || _isRead) return;
    _roomCatID = roomCatID;
    _isReading = true;
    fetch(audioFile("Sounds.xml"), this, &SoundManager::onList);
}

void SoundManager::onList(Fetched& fetched) {
    _isReading = false;
    const std::optional<Xml> list = parseXml(fetched.bytes);
    if (!list) return;
    _isRead = true;
    const Xml music = list->child("BackgroundMusic");
    _musicFile = music.child("FileName").text();
    _withOwnMusic = split(music.child("ByThemeCat").text());
    const double volume = toReal(music.child("Volume").text());
    // Unlike a sound, the music may be set to 0: "0" gives 0, an empty text 1. NaN alone differs
    // from itself, and gives 1 too.
    _musicVolume = music.child("Volume").text().empty() || volume != volume ? 1 : volume;
    const std::vector<Xml> sounds = list->children("Sound");
    // The full count stands before the first load, so an early answer can't bring it to zero too
    // soon.
    _pending = sounds.size();
    for (const Xml& sound : sounds) {
        const std::string key = sound.child("FileName").text();
        _sounds[key] = {.isGameSound = sound.child("IsGameSound").text() == "true",
                        .volume = volumeOr(sound.child("Volume"), 1),
                        .bgMusicVolume = volumeOr(sound.child("BgMusicVolume"), 0)};
        audio().load(key, audioFile((key == "bgTrack" ? "backgroundMusic/" : "sounds/") + key + ".mp3"), this,
                     &SoundManager::onSettled);
    }
    if (sounds.empty()) loadBackgroundMusic();
}

void SoundManager::onSettled(bool) {
    // A failed file counts too, or one missing sound would keep the rest silent.
    if (--_pending == 0) loadBackgroundMusic();
}

void SoundManager::playSoundByKey(const std::string& key) {
    const auto found = _sounds.find(key);
    if (!_isRead || _pending > 0 || found == _sounds.end()) return;
    Sound& sound = found->second;
    if (!(sound.isGameSound ? playSound : soundEffects)) return;
    constexpr double INSTANT = 0.02;  // seconds; nine tiles that fly home together would only be nine times as loud
    // After a beginning at 10.00, a request at 10.01 is dropped and one at 10.03 plays. Below 0,
    // no beginning is noted yet.
    if (sound.began >= 0 && time().now() - sound.began < INSTANT) return;
    sound.began = time().now();
    if (_music && sound.bgMusicVolume > 0) {
        // The music is lowered only if the sound did start, since the sound's end brings the
        // volume back.
        if (audio().play(key, sound.volume, this, &SoundManager::onLoweringEnded))
            audio().setVolume(_music, sound.bgMusicVolume);
    } else {
        audio().play(key, sound.volume);
    }
}

void SoundManager::stopAll() {
    audio().stopAll();
    // startMusic does nothing while an id is held, so the old one must go first.
    _music = 0;
    startMusic();
}

void SoundManager::onLoweringEnded(PlayId) {
    audio().setVolume(_music, _musicVolume);
}

void SoundManager::updateBGMusic() {
    bgMusic ? startMusic() : stopMusic();
}

void SoundManager::loadBackgroundMusic() {
    if (_isMusicLoading || _musicFile.empty()) return;
    std::string track = _musicFile;
    const std::string room = toText(_roomCatID);
    // Room 3 with the track "theme" gives "3_theme" if the list names "3".
    if (std::ranges::count(_withOwnMusic, room)) track = room + "_" + track;
    if (track == _track) return;

    stopMusic();
    _track = track;
    _isMusicLoaded = false;
    _isMusicLoading = true;
    audio().load("music/" + track, audioFile("backgroundMusic/" + track + ".mp3"), this, &SoundManager::onMusicLoaded);
}

void SoundManager::onMusicLoaded(bool isLoaded) {
    _isMusicLoading = false;
    _isMusicLoaded = isLoaded;
    if (!isLoaded) _track.clear();
    startMusic();
}

void SoundManager::startMusic() {
    if (!bgMusic || !_isMusicLoaded || _music) return;
    _music = audio().play("music/" + _track, _musicVolume, this, &SoundManager::onMusicEnded);
}

void SoundManager::onMusicEnded(PlayId) {
    // With the id cleared, startMusic plays the same track again, so the music loops.
    _music = 0;
    startMusic();
}

void SoundManager::stopMusic() {
    audio().stop(std::exchange(_music, 0));
}

}  // namespace tilvora
