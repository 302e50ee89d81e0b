#include "widgets/sound/AudioFactory.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/Random.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/world/AudioSource.h"
#include "player/GameContext.h"
#include "util/Constants.h"

namespace widgets {
namespace {

// No two plops are alike. What lasts longer may be a jingle, and stays in key.
constexpr float kLongestNoise = 0.45f;  // seconds
constexpr float kDetuning = 0.03f;      // half a semitone: the bursts are notes of a scale

float VolumeFor(Text uniqueId) {
    if (uniqueId != util::Constants::mainMenuMusic && uniqueId != util::Constants::inGameMusicUniqueId)
        return AudioFactory::FxVolume();
    return AudioFactory::MusicMuted() ? 0 : AudioFactory::MusicModifier() * util::Constants::musicVolumeModifier;
}

}  // namespace

DEFINE_COMPONENT(AudioFactory) {}

bool AudioFactory::FxMuted() { return Context().preferences.GetInt("fxMuted") == 1; }
float AudioFactory::FxModifier() { return Context().preferences.GetFloat("fxModifier", 1); }
bool AudioFactory::MusicMuted() { return Context().preferences.GetInt("musicMuted") == 1; }
float AudioFactory::MusicModifier() { return Context().preferences.GetFloat("musicModifier", 1); }
bool AudioFactory::HeroVoiceActive() { return Context().preferences.GetInt("heroVOActive", 1) != 0; }

void AudioFactory::Play(const engine::AudioClip* clip, Text groupId, int groupLimit) {
    if (!instance || !clip || !instance->IsNewInFrame(*clip)) return;
    instance->ExecuteTask({.assetId = clip->name, .play = true, .groupId = groupId, .groupLimit = groupLimit});
}

// A button and what it does may both ask for a sound. It is heard once.
bool AudioFactory::IsNewInFrame(const engine::AudioClip& clip) {
    const std::int64_t frame = async::FrameCount();
    const bool isSameFrame = std::exchange(latestFrame_, frame) == frame;
    return std::exchange(latest_, &clip) != &clip || !isSameFrame;
}

void AudioFactory::ExecuteTasks(std::span<const AudioTask> tasks) {
    for (AudioTask task : tasks) {
        const bool isEffect = task.play && !task.unique && !task.loop;
        const engine::AudioClip* clip = isEffect && task.assetId ? GetAudioClip(task.assetId) : nullptr;
        const std::optional<float> share = clip ? din_.Admit(clip->name, async::RealTime()) : 1;
        if (!share) continue;
        if (clip && clip->seconds < kLongestNoise) task.pitch *= engine::Random::Range(1 - kDetuning, 1 + kDetuning);
        ExecuteTask(task, *share);
    }
}

void AudioFactory::ExecuteTask(AudioTask task, float shareOfVolume) {
    if (task.assetId.IsNull()) return;
    if (task.delay > 0) return delayedAudioTasks_.push_back(task);
    if (audioSources_.empty()) CreateStartingSources();
    Voice* voice = task.unique ? FindVoice(task.uniqueId) : nullptr;
    if (voice && std::exchange(task.switchUniqueWhenFinished, false) && voice->source->IsPlaying()) {
        return pendingTasks_.push_back(task);
    }
    if (!voice) {
        voice = FindFreeSource(task);
        if (!voice) return;
        if (Voice* namesake = FindVoice(task.uniqueId)) namesake->uniqueId = nullptr;
        voice->uniqueId = task.uniqueId;
        voice->groupId = task.groupLimit > 0 ? task.groupId : nullptr;
    }
    Apply(task, *voice, shareOfVolume);
}

void AudioFactory::Apply(const AudioTask& task, Voice& voice, float shareOfVolume) {
    engine::AudioSource& source = *voice.source;
    voice.volume = VolumeFor(task.uniqueId) * shareOfVolume;
    source.SetLoop(task.loop);
    source.SetVolume(voice.volume);
    source.SetPitch(task.pitch);
    const engine::AudioClip* clip = task.play ? GetAudioClip(task.assetId) : nullptr;
    // The title and the home screen share a tune. It does not begin again between them, also while it fades.
    const bool goesOn = task.loop && source.IsPlaying() && source.clip == clip;
    // What is played anew is not turned down by the fade of what was there.
    if (task.play || task.stop) voice.fade.reset();
    if (task.play && !goesOn) {
        source.clip = clip;
        source.Play();
    }
    voice.isPaused = task.pause;
    if (task.pause) source.Pause();
    else source.UnPause();
    if (task.stop) source.Stop();
    else if (task.fadeTime > 0) voice.fade = {task.fadeTime, task.fadeTime};
}

AudioFactory::Voice* AudioFactory::FindVoice(Text uniqueId) {
    const auto found = std::ranges::find(audioSources_, uniqueId, &Voice::uniqueId);
    return found == audioSources_.end() || uniqueId.IsNullOrEmpty() ? nullptr : &*found;
}

engine::AudioSource* AudioFactory::FindSourceByUniqueId(Text uniqueId) {
    const Voice* voice = FindVoice(uniqueId);
    return voice ? voice->source.Get() : nullptr;
}

void AudioFactory::AddSources(int count) {
    for (int i = 0; i < count; ++i) audioSources_.emplace_back(GetObject().Add<engine::AudioSource>());
}

std::vector<AudioFactory::Voice*>& AudioFactory::GetAudioSourcesInGroup(Text groupId) {
    group_.clear();
    for (Voice& voice : audioSources_) {
        if (voice.groupId == groupId) group_.push_back(&voice);
    }
    return group_;
}

// Those that are silent come first, then the one that has played longest.
bool AudioFactory::SortByPlaybackPosition(const Voice* a, const Voice* b) {
    return b->source->IsPlaying() && (!a->source->IsPlaying() || a->source->Time() > b->source->Time());
}

AudioFactory::Voice* AudioFactory::FindFreeSource(const AudioTask& task) {
    if (task.groupLimit > 0) {
        const std::vector<Voice*>& group = GetAudioSourcesInGroup(task.groupId);
        if (std::ssize(group) >= task.groupLimit) return *std::ranges::min_element(group, SortByPlaybackPosition);
    }
    for (Voice& voice : audioSources_) {
        if (!voice.isPaused && !voice.source->IsPlaying()) return &voice;
    }
    const int count = std::ssize(audioSources_);
    if (count >= maxNumOfSources) return nullptr;
    AddSources(std::min(sourceIncrementAmount, maxNumOfSources - count));
    return &audioSources_[count];
}

void AudioFactory::ClearDelayedAndPendingTasks() {
    delayedAudioTasks_.clear();
    pendingTasks_.clear();
}

void AudioFactory::Fade(Voice& voice, float seconds) {
    FadingAudio& fade = *voice.fade;
    fade.left = voice.source->IsPlaying() ? std::max(fade.left - seconds, 0.0f) : 0;
    voice.source->SetVolume(voice.volume * fade.left / fade.fadeTime);
    if (fade.left > 0) return;
    voice.fade.reset();
    if (!voice.isPaused) voice.source->Stop();
}

// On real time: the music of a match that was left in a pause has to fade too.
void AudioFactory::Update() {
    const float step = async::UnscaledDeltaTime();
    for (Voice& voice : audioSources_) {
        if (voice.fade) Fade(voice, step);
    }
    // A task that is executed here has lost its reason to wait, so it is not added to the list that it leaves.
    std::erase_if(delayedAudioTasks_, [&](AudioTask& task) {
        if ((task.delay -= step) > 0) return false;
        ExecuteTask(task);
        return true;
    });
    std::erase_if(pendingTasks_, [&](const AudioTask& task) {
        const Voice* voice = FindVoice(task.uniqueId);
        if (voice && voice->source->IsPlaying()) return false;
        if (voice) ExecuteTask(task);
        return true;
    });
}

}  // namespace widgets
