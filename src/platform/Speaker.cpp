#include "platform/Speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "engine/assets/AudioClip.h"
#include "platform/ClipFile.h"
#include "util/Log.h"

namespace platform {
namespace {

constexpr std::size_t kMostVoices = 96;
constexpr float kLongClip = 1.5f;  // seconds; the baker leaves shorter ones lossless, which takes 1 ms to decode
constexpr float kTune = 10;        // seconds; one sounds however much else does
constexpr int kFramesToFade = 8;   // time enough for the mixer to have turned a stopped voice down

ALint Ask(ALuint source, ALenum what) {
    ALint answer = 0;
    alGetSourcei(source, what, &answer);
    return answer;
}

void ReportDamage(const engine::AudioClip& clip) {
    util::LogError(fmt::format("The sound {} is damaged: {}", clip.name, clip.file));
}

}  // namespace

// Keeps a few seconds of a tune in the queue of its source. Once it has been told to loop, it always reads on from the
// end to the beginning: a tune that shall loop no more is then faded out just after its end, under the first note of
// the next, where stopping at its last sample would leave a hole of up to a frame.
class Speaker::Stream {
public:
    explicit Stream(ClipFile file) : file_(std::move(file)) { alGenBuffers(kPieces, buffers_.data()); }
    ~Stream() { alDeleteBuffers(kPieces, buffers_.data()); }  // after its source

    void SetLoop(bool loop) {
        loops_ = loop;
        wraps_ |= loop;
    }

    // False when it is over.
    bool Feed(ALuint source) {
        for (int played = Ask(source, AL_BUFFERS_PROCESSED); played > 0; --played) {
            ALuint buffer = 0;
            alSourceUnqueueBuffers(source, 1, &buffer);
            if (isLast_[played_++ % kPieces] && !loops_) return false;
        }
        const int enough = std::min(played_ + kPieces, queued_ + kPiecesAtOnce);
        for (; queued_ < enough; ++queued_) {
            if (file_.IsAtEnd() && wraps_) file_.Seek(0);
            const ALuint buffer = buffers_[queued_ % kPieces];
            if (!file_.Read(buffer, kPieceSeconds)) break;
            isLast_[queued_ % kPieces] = file_.IsAtEnd();
            alSourceQueueBuffers(source, 1, &buffer);
        }
        return queued_ > played_;
    }

private:
    static constexpr int kPieces = 8, kPiecesAtOnce = 2;
    static constexpr float kPieceSeconds = 0.5f;

    ClipFile file_;
    std::array<ALuint, kPieces> buffers_{};
    std::array<bool, kPieces> isLast_{};
    int queued_ = 0, played_ = 0;  // pieces since it began
    bool loops_ = false, wraps_ = false;
};

Speaker::Speaker(Output output) {
    // Nothing is placed in space, so headphones need no treatment of their own. In memory the mix is not limited, so
    // that it shows what is too loud.
    constexpr ALCint forSoundCard[] = {ALC_HRTF_SOFT, ALC_FALSE, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
    constexpr ALCint forMemory[] = {ALC_FORMAT_CHANNELS_SOFT,
                                    ALC_STEREO_SOFT,
                                    ALC_FORMAT_TYPE_SOFT,
                                    ALC_FLOAT_SOFT,
                                    ALC_FREQUENCY,
                                    kMemoryRate,
                                    ALC_HRTF_SOFT,
                                    ALC_FALSE,
                                    ALC_OUTPUT_LIMITER_SOFT,
                                    ALC_FALSE,
                                    0};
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
        for (const Playing& playing : playing_) alDeleteSources(1, &playing.source);
        playing_.clear();
        for (const auto& [file, buffer] : buffers_) alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context_);
    }
    if (device_) alcCloseDevice(device_);
}

// 0 if the file is damaged: silence stands in for it.
unsigned Speaker::BufferOf(const engine::AudioClip& clip) {
    const auto [kept, isNew] = buffers_.try_emplace(clip.file, 0);
    ALuint& buffer = kept->second;
    if (!isNew) return buffer;
    ClipFile file(clip);
    alGenBuffers(1, &buffer);
    if (!file.IsDamaged() && file.Read(buffer, kLongClip)) return buffer;
    alDeleteBuffers(1, &buffer);
    ReportDamage(clip);
    return buffer = 0;
}

std::unique_ptr<Speaker::Stream> Speaker::StreamOf(const engine::AudioClip& clip, float fromSeconds) {
    ClipFile file(clip);
    if (file.IsDamaged()) {
        ReportDamage(clip);
        return nullptr;
    }
    file.Seek(fromSeconds);
    return std::make_unique<Stream>(std::move(file));
}

engine::Voice Speaker::Start(const engine::AudioClip& clip, const engine::VoiceSettings& settings, float fromSeconds) {
    if (!context_) return engine::Voice::none;
    if (playing_.size() >= kMostVoices && clip.seconds < kTune) return engine::Voice::none;
    const bool isLong = clip.seconds > kLongClip;
    const ALuint buffer = isLong ? 0 : BufferOf(clip);
    std::unique_ptr<Stream> stream = isLong ? StreamOf(clip, fromSeconds) : nullptr;
    if (!buffer && !stream) return engine::Voice::none;

    Playing& playing = playing_.emplace_back(Playing{static_cast<engine::Voice>(++lastVoice_), 0, std::move(stream)});
    alGenSources(1, &playing.source);
    if (playing.stream) {
        playing.stream->SetLoop(settings.loop);
        playing.stream->Feed(playing.source);
    } else {
        alSourcei(playing.source, AL_BUFFER, static_cast<ALint>(buffer));
        alSourcef(playing.source, AL_SEC_OFFSET, fromSeconds);
    }
    Apply(playing, settings);
    return playing.voice;
}

void Speaker::Apply(Playing& playing, const engine::VoiceSettings& settings) {
    const ALuint source = playing.source;
    alSourcef(source, AL_GAIN, std::clamp(settings.volume, 0.f, 1.f));
    alSourcef(source, AL_PITCH, std::clamp(settings.pitch, 0.01f, 10.f));
    if (playing.stream) playing.stream->SetLoop(settings.loop);
    else alSourcei(source, AL_LOOPING, settings.loop);
    const ALint state = Ask(source, AL_SOURCE_STATE);
    if (settings.paused && state == AL_PLAYING) alSourcePause(source);
    if (!settings.paused && (state == AL_INITIAL || state == AL_PAUSED)) alSourcePlay(source);
}

void Speaker::Change(engine::Voice voice, const engine::VoiceSettings& settings) {
    if (Playing* playing = Find(voice)) Apply(*playing, settings);
}

void Speaker::Stop(engine::Voice voice) {
    if (Playing* playing = Find(voice)) FadeOut(*playing);
}

void Speaker::StopAll() {
    for (Playing& playing : playing_) FadeOut(playing);
}

// The mixer glides to a new gain, whereas a source that is stopped clicks.
void Speaker::FadeOut(Playing& playing) {
    alSourcef(playing.source, AL_GAIN, 0);
    playing.voice = engine::Voice::none;
}

bool Speaker::GoesOn(Playing& playing) {
    if (playing.voice == engine::Voice::none) return ++playing.framesSinceStop < kFramesToFade;
    const bool hasStopped = Ask(playing.source, AL_SOURCE_STATE) == AL_STOPPED;
    if (!playing.stream) return !hasStopped;
    if (!playing.stream->Feed(playing.source)) FadeOut(playing);
    else if (hasStopped) alSourcePlay(playing.source);  // it ran dry during a long frame
    return true;
}

void Speaker::Update() {
    std::erase_if(playing_, [](Playing& playing) {
        if (GoesOn(playing)) return false;
        alDeleteSources(1, &playing.source);
        return true;
    });
}

void Speaker::Mix(std::span<float> samples) {
    alcRenderSamplesSOFT(device_, samples.data(), static_cast<ALCsizei>(samples.size() / kMemoryChannels));
}

Speaker::Playing* Speaker::Find(engine::Voice voice) {
    const auto found = std::ranges::find(playing_, voice, &Playing::voice);
    return voice == engine::Voice::none || found == playing_.end() ? nullptr : &*found;
}

}  // namespace platform
