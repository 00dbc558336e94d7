#include "device/sound/MixedAudio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <mutex>
#include <utility>

#include "base/Background.h"
#include "base/Files.h"
#include "base/Time.h"

namespace tilvora {

namespace {

constexpr int RATE = 44100, BUFFER = 1024;
constexpr int MONO = 1;      // as all sounds are: half the memory of two channels
constexpr double QUIET = 5;  // seconds; taps and tiles follow each other faster

/// Channels that have fallen silent, a bit each; set on the device's own thread.
std::atomic<uint32_t> silent{0};

/// The library keeps a list of its decoders without a lock.
std::mutex decoders;

void onSilent(int channel) {
    silent |= 1u << channel;
    if (Loop::exists()) loop().wake();
}

int toMixer(double volume) {
    return static_cast<int>(std::lround(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME));
}

}  // namespace

MixedAudio::MixedAudio() {
    loop().join(Phase::Network, this);
}

MixedAudio::~MixedAudio() {
    loop().leave(this);
    if (_device == Device::Open) {
        Mix_ChannelFinished(nullptr);
        const std::lock_guard lock(decoders);  // a worker may still be at it
        Mix_CloseAudio();
    }
    if (_device != Device::Untried) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

/// Answers whether the device is there. One that was there before is tried again with each sound.
bool MixedAudio::open() {
    if (_device == Device::None) return false;
    if (_device == Device::Untried) SDL_InitSubSystem(SDL_INIT_AUDIO);
    if (_device != Device::Open) {
        if (Mix_OpenAudioDevice(RATE, AUDIO_S16SYS, MONO, BUFFER, nullptr, 0) != 0) {
            if (_device == Device::Untried) _device = Device::None;
            return false;
        }
        _device = Device::Open;
        Mix_AllocateChannels(CHANNELS);
        Mix_ChannelFinished(onSilent);
    }
    time().restart(QUIET, this, &MixedAudio::rest);
    return true;
}

void MixedAudio::rest() {
    const bool isBusy = _decoding > 0 || std::ranges::any_of(_playing, [](PlayId id) { return id != 0; });
    if (isBusy) return time().restart(QUIET, this, &MixedAudio::rest);
    Mix_CloseAudio();
    _device = Device::Resting;
}

void MixedAudio::start(const std::string& key, const std::string& file, Callback<bool> done) {
    const Files* app = &files();
    const bool isOpen = open();
    ++_decoding;
    inBackground(
        [=] {
            Decoded decoded{key, nullptr, done};
            const std::optional<std::string> bytes = isOpen ? app->readApp(file) : std::nullopt;
            if (bytes) {
                const std::lock_guard lock(decoders);
                Mix_Chunk* sound =
                    Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes->data(), static_cast<int>(bytes->size())), 1);
                if (sound) decoded.sound = Sound(sound, Mix_FreeChunk);
            }
            return decoded;
        },
        this, &MixedAudio::onDecoded);
}

void MixedAudio::onDecoded(Decoded& decoded) {
    --_decoding;
    if (decoded.sound) _sounds[decoded.key] = decoded.sound;
    decoded.done(decoded.sound != nullptr);
}

PlayId MixedAudio::begin(const std::string& key, double volume) {
    const auto sound = _sounds.find(key);
    if (sound == _sounds.end() || !open()) return 0;
    // A channel whose end has not been told yet is left alone, or its end would count for the new sound.
    const auto free = std::ranges::find(_playing, 0);
    if (free == _playing.end()) return 0;
    const int channel = static_cast<int>(free - _playing.begin());
    Mix_Volume(channel, toMixer(volume));  // or it keeps that of the last sound
    if (Mix_PlayChannel(channel, sound->second.get(), 0) < 0) return 0;
    return *free = ++_last;
}

int MixedAudio::channelOf(PlayId id) const {
    const auto found = id ? std::ranges::find(_playing, id) : _playing.end();
    return found == _playing.end() ? -1 : static_cast<int>(found - _playing.begin());
}

void MixedAudio::setVolume(PlayId id, double volume) {
    if (const int channel = channelOf(id); channel >= 0) Mix_Volume(channel, toMixer(volume));
}

void MixedAudio::stop(PlayId id) {
    _ends.erase(id);
    if (const int channel = channelOf(id); channel >= 0) Mix_HaltChannel(channel);
}

void MixedAudio::stopAll() {
    _ends.clear();
    if (_device == Device::Open) Mix_HaltChannel(-1);
}

void MixedAudio::turn() {
    const uint32_t ends = silent.exchange(0);
    for (int channel = 0; ends != 0 && channel < CHANNELS; ++channel) {
        if (ends >> channel & 1) ended(std::exchange(_playing[static_cast<size_t>(channel)], 0));
    }
}

}  // namespace tilvora
