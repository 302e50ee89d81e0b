#pragma once

#include <AL/alc.h>

#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Device.h"

namespace platform {

// The voices of a device. Without a sound card, and when too many sound at once, a voice is Voice::none.
class Speaker {
public:
    enum class Output { soundCard, memory };
    static constexpr int kMemoryRate = 44100;

    explicit Speaker(Output output = Output::soundCard);
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    engine::Voice Start(const engine::AudioClip& clip, const engine::VoiceSettings& settings, float fromSeconds);
    void Change(engine::Voice voice, const engine::VoiceSettings& settings);
    void Stop(engine::Voice voice);

    void Mix(std::span<float> samples);  // the next ones of an output in memory, which has one channel

private:
    struct Playing {
        engine::Voice voice;
        unsigned source;
        unsigned ownBuffer;  // of a long clip, which is not kept; else 0
    };

    Playing* Find(engine::Voice voice);
    void ForgetEnded();

    ALCdevice* device_ = nullptr;
    ALCcontext* context_ = nullptr;
    std::vector<Playing> playing_;
    std::unordered_map<std::string, unsigned> buffers_;  // by file; 0 for a damaged one
    std::uint64_t lastVoice_ = 0;
};

}  // namespace platform
