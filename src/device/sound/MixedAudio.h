#pragma once

#include <array>

#include "base/Loop.h"
#include "device/Audio.h"

struct Mix_Chunk;

namespace tilvora {

/// Sounds through the system's device. Without one everything is silent. The device is opened with the first sound and
/// closed while nothing is heard: it would go on mixing silence, 43 times a second.
class MixedAudio final : public Audio, public LoopPart {
public:
    MixedAudio();
    ~MixedAudio() override;

    void setVolume(PlayId id, double volume) override;
    void stop(PlayId id) override;
    void stopAll() override;

    void turn() override;

private:
    static constexpr int CHANNELS = 32;
    using Sound = std::shared_ptr<Mix_Chunk>;
    struct Decoded {
        std::string key;
        Sound sound;
        Callback<bool> done;
    };

    enum class Device { Untried, None, Resting, Open };

    void start(const std::string& key, const std::string& file, Callback<bool> done) override;
    PlayId begin(const std::string& key, double volume) override;
    void onDecoded(Decoded& decoded);
    bool open();
    void rest();
    int channelOf(PlayId id) const;

    Device _device = Device::Untried;
    int _decoding = 0;  // how many sounds; it needs the open device
    std::map<std::string, Sound> _sounds;
    std::array<PlayId, CHANNELS> _playing{};  // what each channel plays now
    PlayId _last = 0;
};

}  // namespace tilvora
