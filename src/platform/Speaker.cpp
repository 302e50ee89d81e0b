#include "platform/Speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <fmt/format.h>
#include <sndfile.h>

#include <algorithm>
#include <memory>

#include "engine/assets/AudioClip.h"
#include "util/Log.h"

namespace platform {
namespace {

constexpr std::size_t kMostVoices = 96;
constexpr float kLongClip = 10;  // seconds
constexpr sf_count_t kMostFrames = 1 << 26;

// 0, with an error, if the file is damaged: silence stands in for it.
ALuint LoadBuffer(const engine::AudioClip& clip) {
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> file(sf_open(clip.file.c_str(), SFM_READ, &info), sf_close);
    const bool isPlayable = file && info.channels <= 2 && info.frames > 0 && info.frames < kMostFrames;
    std::vector<short> samples(isPlayable ? info.frames * info.channels : 0);
    if (!isPlayable || sf_readf_short(file.get(), samples.data(), info.frames) != info.frames) {
        util::LogError(fmt::format("The sound {} is damaged: {}", clip.name, clip.file));
        return 0;
    }
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, info.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof(short)), info.samplerate);
    return buffer;
}

ALint StateOf(ALuint source) {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state;
}

void Apply(ALuint source, const engine::VoiceSettings& settings) {
    alSourcef(source, AL_GAIN, std::clamp(settings.volume, 0.f, 1.f));
    alSourcef(source, AL_PITCH, std::clamp(settings.pitch, 0.01f, 10.f));
    alSourcei(source, AL_LOOPING, settings.loop);
    const ALint state = StateOf(source);
    if (settings.paused && state == AL_PLAYING) alSourcePause(source);
    if (!settings.paused && (state == AL_INITIAL || state == AL_PAUSED)) alSourcePlay(source);
}

}  // namespace

Speaker::Speaker(Output output) {
    // Nothing is placed in space, so headphones need no treatment of their own.
    constexpr ALCint forSoundCard[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};
    constexpr ALCint forMemory[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, kMemoryRate, 0};
    device_ = output == Output::memory ? alcLoopbackOpenDeviceSOFT(nullptr) : alcOpenDevice(nullptr);
    if (device_) context_ = alcCreateContext(device_, output == Output::memory ? forMemory : forSoundCard);
    if (context_) {
        alcMakeContextCurrent(context_);
    } else {
        util::LogWarning("There is no sound device: the game will be silent");
    }
}

Speaker::~Speaker() {
    if (context_) {
        while (!playing_.empty()) Stop(playing_.back().voice);
        for (const auto& [file, buffer] : buffers_) alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
    }
    if (device_) alcCloseDevice(device_);
}

engine::Voice Speaker::Start(const engine::AudioClip& clip, const engine::VoiceSettings& settings, float fromSeconds) {
    if (!context_) return engine::Voice::none;
    ForgetEnded();
    const bool isLong = clip.seconds > kLongClip;
    if (playing_.size() >= kMostVoices && !isLong) return engine::Voice::none;

    const auto kept = buffers_.find(clip.file);
    const ALuint buffer = kept != buffers_.end() ? kept->second : LoadBuffer(clip);
    if (!isLong || !buffer) buffers_.try_emplace(clip.file, buffer);
    if (!buffer) return engine::Voice::none;

    Playing playing{static_cast<engine::Voice>(++lastVoice_), 0, isLong ? buffer : 0};
    alGenSources(1, &playing.source);
    alSourcei(playing.source, AL_BUFFER, static_cast<ALint>(buffer));
    alSourcef(playing.source, AL_SEC_OFFSET, fromSeconds);
    Apply(playing.source, settings);
    return playing_.emplace_back(playing).voice;
}

void Speaker::Change(engine::Voice voice, const engine::VoiceSettings& settings) {
    if (const Playing* playing = Find(voice)) Apply(playing->source, settings);
}

void Speaker::Stop(engine::Voice voice) {
    Playing* playing = Find(voice);
    if (!playing) return;
    alDeleteSources(1, &playing->source);
    alDeleteBuffers(1, &playing->ownBuffer);
    *playing = playing_.back();
    playing_.pop_back();
}

void Speaker::Mix(std::span<float> samples) {
    alcRenderSamplesSOFT(device_, samples.data(), static_cast<ALCsizei>(samples.size()));
}

Speaker::Playing* Speaker::Find(engine::Voice voice) {
    const auto found = std::ranges::find(playing_, voice, &Playing::voice);
    return found == playing_.end() ? nullptr : &*found;
}

void Speaker::ForgetEnded() {
    for (std::size_t i = playing_.size(); i-- > 0;) {
        if (StateOf(playing_[i].source) == AL_STOPPED) Stop(playing_[i].voice);
    }
}

}  // namespace platform
