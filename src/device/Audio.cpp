/*
 * Keeps the callbacks for the ends of plays by id, and provides an audio that makes no sound but
 * lists its plays. An end calls its callback once; a stop drops it unheard.
 */
#include "device/Audio.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Time.h"

namespace tilvora {

void Audio::ended(PlayId id) {
    const auto found = _ends.find(id);
    if (found == _ends.end()) return;
    // Taken out of the map before the call, because the callback may itself play or stop sounds
    // and so change `_ends`.
    const Callback<PlayId> end = std::move(found->second);
    _ends.erase(found);
    guarded([&] { end(id); });
}

void RecordedAudio::start(const std::string& key, const std::string& file, Callback<bool> done) {
    const bool isThere = files().readApp(file).has_value();
    // Known at once, so a play right after the load works, though `done` hears of it a turn later.
    _known[key] = isThere;
    time().after(0, this, &RecordedAudio::onRead, done, isThere);
}

void RecordedAudio::onRead(const Callback<bool>& done, bool isThere) {
    done(isThere);
}

PlayId RecordedAudio::begin(const std::string& key, double volume) {
    const auto known = _known.find(key);
    if (known == _known.end() || !known->second) return 0;
    plays.push_back({key, volume, true});
    // The size after adding is the id, so entry 0 has id 1 and 0 stays free for "none".
    return static_cast<PlayId>(plays.size());
}

void RecordedAudio::setVolume(PlayId id, double volume) {
    if (id > 0 && id <= static_cast<PlayId>(plays.size())) plays[static_cast<size_t>(id) - 1].volume = volume;
}

void RecordedAudio::stop(PlayId id) {
    if (id > 0 && id <= static_cast<PlayId>(plays.size())) plays[static_cast<size_t>(id) - 1].isPlaying = false;
    _ends.erase(id);
}

void RecordedAudio::stopAll() {
    for (Play& play : plays) play.isPlaying = false;
    _ends.clear();
}

// The id must be one that begin gave out, not 0.
void RecordedAudio::end(PlayId id) {
    plays[static_cast<size_t>(id) - 1].isPlaying = false;
    ended(id);
}

}  // namespace tilvora
