#include "device/sound/MixedAudio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <future>
#include <mutex>
#include <utility>

#include "base/Background.h"
#include "base/Files.h"
#include "base/Time.h"
#include "device/sound/SoundThread.h"

namespace tilvora {

namespace {

constexpr int RATE = 44100, BUFFER = 1024, CHANNELS = 32;
constexpr int MONO = 1;      // as all sounds are: half the memory of two channels
constexpr double QUIET = 5;  // seconds; taps and tiles follow each other faster
// By the system's clock, as the game's may have ended meanwhile.
constexpr std::chrono::seconds LATE(1);  // what has waited for longer isn't heard: it would burst out with all the rest

enum class SoundDevice { Closed, Open, Missing };
std::atomic<SoundDevice> soundDevice{SoundDevice::Closed};

/// Channels that have fallen silent, a bit each.
std::atomic<uint32_t> silent{0};

/// The library keeps a list of its decoders without a lock, and drops it with the device.
std::mutex decoders;

std::mutex waking;     // guards the next one
Loop* game = nullptr;  // none once the game has ended: a stuck device can outlive it

void setGame(Loop* loop) {
    const std::lock_guard lock(waking);
    game = loop;
}

void wakeGame() {
    const std::lock_guard lock(waking);
    if (game) game->wake();
}

void onSilent(int channel) {
    silent |= 1u << channel;
    wakeGame();
}

int toMixer(double volume) {
    return static_cast<int>(std::lround(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME));
}

// --- What may wait for the device; on the sound thread only, which holds no lock of the game's or its workers' then

void endSubsystem() {
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

/// Answers whether the device is there. The first time this also starts the library's audio subsystem, which stays up
/// while the device is closed: starting it takes 20 ms, and a tap is to be heard at once.
bool openDevice() {
    if (soundDevice == SoundDevice::Open) return true;
    if (Mix_OpenAudioDevice(RATE, AUDIO_S16SYS, MONO, BUFFER, nullptr, 0) != 0) {
        endSubsystem();  // started anew, it finds a sound server that has come meanwhile
        soundDevice = SoundDevice::Missing;
        return false;
    }
    Mix_AllocateChannels(CHANNELS);
    Mix_ChannelFinished(onSilent);
    soundDevice = SoundDevice::Open;
    return true;
}

void closeDevice() {
    {
        const std::lock_guard lock(decoders);  // a worker may still be at it
        soundDevice = SoundDevice::Closed;
    }
    Mix_ChannelFinished(nullptr);
    Mix_CloseAudio();
}

// --- What the game asks of that thread

void ask(std::function<void()> work) {
    SoundThread::instance().ask(std::move(work));
}

/// For sounds that were begun. Without a device there are none, and the library would crash.
void askMixer(std::function<void()> work) {
    ask([work = std::move(work)] {
        if (soundDevice == SoundDevice::Open) work();
    });
}

}  // namespace

/// A file that is decoded as soon as there is a device: perhaps only when it is played.
class MixedAudio::Sound {
public:
    explicit Sound(std::string bytes) : _bytes(std::move(bytes)) {}
    ~Sound() {
        if (_chunk) ask([chunk = _chunk] { Mix_FreeChunk(chunk); });
    }
    Sound(const Sound&) = delete;
    Sound& operator=(const Sound&) = delete;

    void decode() {
        const std::lock_guard lock(decoders);
        if (_bytes.empty() || soundDevice != SoundDevice::Open) return;
        _chunk = Mix_LoadWAV_RW(SDL_RWFromConstMem(_bytes.data(), static_cast<int>(_bytes.size())), 1);
        _bytes = std::string();  // also when it is broken: nobody tries it again
    }
    bool isBroken() const { return !_chunk && _bytes.empty(); }
    Mix_Chunk* chunk() const { return _chunk; }

private:
    std::string _bytes;
    Mix_Chunk* _chunk = nullptr;
};

MixedAudio::MixedAudio() : _playing(CHANNELS) {
    loop().join(Phase::Network, this);
    setGame(&loop());
}

MixedAudio::~MixedAudio() {
    constexpr std::chrono::seconds PATIENCE(1);  // the game ends even while the device is stuck
    setGame(nullptr);
    loop().leave(this);
    const auto isClosed = std::make_shared<std::promise<void>>();
    ask([isClosed] {
        closeDevice();
        endSubsystem();
        isClosed->set_value();
    });
    isClosed->get_future().wait_for(PATIENCE);
}

void MixedAudio::closeWhenQuiet() {
    const bool isBusy = _loading > 0 || std::ranges::any_of(_playing, [](PlayId id) { return id != 0; });
    if (isBusy) return time().restart(QUIET, this, &MixedAudio::closeWhenQuiet);
    soundDevice = SoundDevice::Closed;  // at once: a file that comes now waits until it is open again
    ask(closeDevice);
}

void MixedAudio::start(const std::string& key, const std::string& file, Callback<bool> done) {
    ++_loading;
    _files.push_back({key, file, done, nullptr});
    time().restart(QUIET, this, &MixedAudio::closeWhenQuiet);
    ask([] {
        if (soundDevice == SoundDevice::Closed) openDevice();  // one that is missing isn't asked again for each file
        wakeGame();
    });
}

void MixedAudio::decode(File file) {
    inBackground(
        [app = &files(), file]() mutable {
            file.sound = std::make_shared<Sound>(app->readApp(file.name).value_or(""));
            file.sound->decode();
            return file;
        },
        this, &MixedAudio::onDecoded);
}

void MixedAudio::onDecoded(const File& file) {
    --_loading;
    const bool isBroken = !file.sound || file.sound->isBroken();
    if (!isBroken) _sounds[file.key] = file.sound;
    file.done(!isBroken);
}

PlayId MixedAudio::begin(const std::string& key, double volume) {
    const auto sound = _sounds.find(key);
    if (sound == _sounds.end() || soundDevice == SoundDevice::Missing) return 0;
    // A channel whose end has not been told yet is left alone, or its end would count for the new sound.
    const auto free = std::ranges::find(_playing, 0);
    if (free == _playing.end()) return 0;
    const int channel = static_cast<int>(free - _playing.begin());
    time().restart(QUIET, this, &MixedAudio::closeWhenQuiet);
    ask([=, sound = sound->second, asked = std::chrono::steady_clock::now()] {
        if (openDevice() && std::chrono::steady_clock::now() - asked < LATE) {
            sound->decode();
            Mix_Volume(channel, toMixer(volume));  // or it keeps that of the last sound
            if (sound->chunk() && Mix_PlayChannel(channel, sound->chunk(), 0) >= 0) return;
        }
        onSilent(channel);  // its end is told all the same
    });
    return *free = ++_last;
}

int MixedAudio::channelOf(PlayId id) const {
    const auto found = id ? std::ranges::find(_playing, id) : _playing.end();
    return found == _playing.end() ? -1 : static_cast<int>(found - _playing.begin());
}

void MixedAudio::setVolume(PlayId id, double volume) {
    if (const int channel = channelOf(id); channel >= 0) askMixer([=] { Mix_Volume(channel, toMixer(volume)); });
}

void MixedAudio::stop(PlayId id) {
    _ends.erase(id);
    if (const int channel = channelOf(id); channel >= 0) askMixer([=] { Mix_HaltChannel(channel); });
}

void MixedAudio::stopAll() {
    _ends.clear();
    askMixer([] { Mix_HaltChannel(-1); });
}

void MixedAudio::turn() {
    if (soundDevice != SoundDevice::Closed) {
        for (const File& file : std::exchange(_files, {})) decode(file);
    }
    const uint32_t ends = silent.exchange(0);
    for (int channel = 0; ends != 0 && channel < CHANNELS; ++channel) {
        if (ends >> channel & 1) ended(std::exchange(_playing[static_cast<size_t>(channel)], 0));
    }
}

}  // namespace tilvora
