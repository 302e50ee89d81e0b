#pragma once

#include <AL/alc.h>

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Device.h"

namespace platform {

// The voices of a device. Without a sound card, and when too many sound at once, a voice is Voice::none.
// A short clip is decoded once and kept; a longer one is decoded as it plays, so that no frame waits for it.
class Speaker {
public:
    enum class Output { soundCard, memory };
    static constexpr int kMemoryRate = 44100, kMemoryChannels = 2;

    explicit Speaker(Output output = Output::soundCard);
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    engine::Voice Start(const engine::AudioClip& clip, const engine::VoiceSettings& settings, float fromSeconds);
    void Change(engine::Voice voice, const engine::VoiceSettings& settings);
    void Stop(engine::Voice voice);
    void StopAll();
    void Update();  // once a frame

    void Mix(std::span<float> samples);  // the next ones of an output in memory, left and right by turns

private:
    class Stream;
    struct Playing {
        engine::Voice voice;  // none once it is stopped
        unsigned source;
        std::unique_ptr<Stream> stream;
        int framesSinceStop = 0;
    };

    unsigned BufferOf(const engine::AudioClip& clip);
    std::unique_ptr<Stream> StreamOf(const engine::AudioClip& clip, float fromSeconds);
    Playing* Find(engine::Voice voice);
    static void Apply(Playing& playing, const engine::VoiceSettings& settings);
    static void FadeOut(Playing& playing);
    static bool GoesOn(Playing& playing);

    ALCdevice* device_ = nullptr;
    ALCcontext* context_ = nullptr;
    std::vector<Playing> playing_;
    std::unordered_map<std::string, unsigned> buffers_;  // by file; 0 for a damaged one
    std::uint64_t lastVoice_ = 0;
};

}  // namespace platform
