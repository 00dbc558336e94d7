#pragma once

#include "base/Loop.h"
#include "device/Audio.h"

namespace tilvora {

/// Sounds through the system's device. Without one everything is silent until it comes. The device is opened with the
/// first sound and closed while nothing is heard: it would go on mixing silence, 43 times a second. The game only asks
/// for all this and never waits: closing takes 50 ms, opening as long as the system's sound server likes.
class MixedAudio final : public Audio, public LoopPart {
public:
    MixedAudio();
    ~MixedAudio() override;

    void setVolume(PlayId id, double volume) override;
    void stop(PlayId id) override;
    void stopAll() override;

    void turn() override;

private:
    class Sound;
    struct File {
        std::string key, name;
        Callback<bool> done;
        std::shared_ptr<Sound> sound;  // once it is read
    };

    void start(const std::string& key, const std::string& file, Callback<bool> done) override;
    PlayId begin(const std::string& key, double volume) override;
    void decode(File file);
    void onDecoded(const File& file);
    void closeWhenQuiet();
    int channelOf(PlayId id) const;

    std::vector<File> _files;  // wait until it is known whether there is a device: their decoding needs it
    int _loading = 0;          // how many files, with those that are being decoded
    std::map<std::string, std::shared_ptr<Sound>> _sounds;
    std::vector<PlayId> _playing;  // what each channel plays now
    PlayId _last = 0;
};

}  // namespace tilvora
