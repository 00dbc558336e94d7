#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"

namespace tilvora {

/// Names one play of a sound; 0 is none.
using PlayId = int;

/// Sounds by key. Whatever cannot be played (no device, no such sound, no free channel) simply does not sound.
class Audio : public Owner, public Current<Audio> {
public:
    virtual ~Audio() = default;

    /// Reads a packaged file, MP3 or OGG, and keeps it; `operation(bool isLoaded)` hears the end in a later turn.
    template <class Class, class Member>
    void load(const std::string& key, const std::string& file, Class* owner, Member operation) {
        start(key, file, {owner, operation});
    }
    void load(const std::string& key, const std::string& file) { start(key, file, {}); }

    /// From its beginning, over whatever sounds already; volume from 0 to 1. `operation(PlayId)` hears when it has
    /// ended by itself, not when it was stopped.
    template <class Class, class Member>
    PlayId play(const std::string& key, double volume, Class* owner, Member operation) {
        const PlayId id = begin(key, volume);
        if (id) _ends[id] = {owner, operation};
        return id;
    }
    PlayId play(const std::string& key, double volume = 1) { return begin(key, volume); }

    virtual void setVolume(PlayId id, double volume) = 0;
    virtual void stop(PlayId id) = 0;
    virtual void stopAll() = 0;

protected:
    virtual void start(const std::string& key, const std::string& file, Callback<bool> done) = 0;
    virtual PlayId begin(const std::string& key, double volume) = 0;
    void ended(PlayId id);

    std::map<PlayId, Callback<PlayId>> _ends;
};

inline Audio& audio() {
    return Audio::current();
}

/// For tests: remembers what was played, and ends a play when it is told to.
class RecordedAudio final : public Audio {
public:
    struct Play {
        std::string key;
        double volume;
        bool isPlaying;
    };
    std::vector<Play> plays;  // the first has the id 1

    void setVolume(PlayId id, double volume) override;
    void stop(PlayId id) override;
    void stopAll() override;
    void end(PlayId id);

private:
    void start(const std::string& key, const std::string& file, Callback<bool> done) override;
    PlayId begin(const std::string& key, double volume) override;
    void onRead(const Callback<bool>& done, bool isThere);

    std::map<std::string, bool> _known;
};

}  // namespace tilvora
