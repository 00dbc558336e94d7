#include "device/Audio.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Time.h"

namespace tilvora {

void Audio::ended(PlayId id) {
    const auto found = _ends.find(id);
    if (found == _ends.end()) return;
    const End end = std::move(found->second);
    _ends.erase(found);
    if (!end.life.expired()) guarded(end.tell);
}

void RecordedAudio::start(const std::string& key, const std::string& file, std::weak_ptr<const void> life,
                          std::function<void(bool)> done) {
    const bool isThere = files().readApp(file).has_value();
    _known[key] = isThere;
    std::function<void(bool)> tell = [=](bool) {
        if (!life.expired()) done(isThere);
    };
    time().after(0, this, &RecordedAudio::onRead, tell);
}

void RecordedAudio::onRead(std::function<void(bool)>& tell) {
    tell(true);
}

PlayId RecordedAudio::begin(const std::string& key, double volume) {
    const auto known = _known.find(key);
    if (known == _known.end() || !known->second) return 0;
    plays.push_back({key, volume, true});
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

void RecordedAudio::end(PlayId id) {
    plays[static_cast<size_t>(id) - 1].isPlaying = false;
    ended(id);
}

}  // namespace tilvora
