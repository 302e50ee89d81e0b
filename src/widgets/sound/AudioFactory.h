#pragma once

#include <optional>
#include <span>
#include <vector>

#include "models/display/AudioTask.h"
#include "widgets/Context.h"
#include "widgets/sound/Din.h"

namespace engine {
class AudioSource;
}

namespace widgets {

using models::AudioTask;

// Plays every sound of the game on a pool of sources, at the volumes of the preferences. It sits on the game's root.
class AudioFactory final : public Component {
public:
    COMPONENT(AudioFactory, Component)
    static inline Weak<AudioFactory> instance;
    static constexpr int startingNumOfSources = 20, sourceIncrementAmount = 20, maxNumOfSources = 200;

    // Nothing before there is a factory. With a limit of 1 a sound cuts off the last of its group.
    static void Play(const engine::AudioClip* clip, Text groupId = "", int groupLimit = -1);

    // Its asset id may also be the plain name of a clip; an empty one changes only what plays under its unique id.
    void ExecuteTask(AudioTask task, float shareOfVolume = 1);
    void ExecuteTasks(std::span<const AudioTask> tasks);  // those of a match, which are thinned out when they crowd
    void ClearDelayedAndPendingTasks();
    engine::AudioSource* FindSourceByUniqueId(Text uniqueId);

    static bool FxMuted();
    static float FxModifier();
    static bool MusicMuted();
    static float MusicModifier();
    static bool HeroVoiceActive();
    static float FxVolume() { return FxMuted() ? 0 : FxModifier(); }

private:
    struct FadingAudio {
        float fadeTime, left;  // seconds
    };
    // A source of the pool, and what it is used for.
    struct Voice {
        Weak<engine::AudioSource> source;
        Text uniqueId, groupId;
        bool isPaused = false;
        float volume = 1;  // from which it fades
        std::optional<FadingAudio> fade;
    };

    void OnWake() override { instance = this; }
    void Update() override;
    void CreateStartingSources() { AddSources(startingNumOfSources); }
    void AddSources(int count);
    Voice* FindVoice(Text uniqueId);
    Voice* FindFreeSource(const AudioTask& task);
    std::vector<Voice*>& GetAudioSourcesInGroup(Text groupId);  // valid until the next call
    static bool SortByPlaybackPosition(const Voice* a, const Voice* b);
    static void Apply(const AudioTask& task, Voice& voice, float shareOfVolume);
    static void Fade(Voice& voice, float seconds);
    bool IsNewInFrame(const engine::AudioClip& clip);

    std::vector<Voice> audioSources_;
    std::vector<Voice*> group_;
    std::vector<AudioTask> delayedAudioTasks_, pendingTasks_;
    Din din_;
    const engine::AudioClip* latest_ = nullptr;  // that Play was given, and when
    std::int64_t latestFrame_ = -1;
};

}  // namespace widgets
