/*
 * Plays clips from a list by posing an Animator, with one clip at a time or a weighted mix of two
 * during a fade. A request made through Play is queued, turned into a fade, or carried out as a
 * cut by SetState. After that two frame methods share the state: Update finishes fades, wraps the
 * time at a clip's end and gives the queued state its turn, while Animate moves the time on,
 * raises the clip's events and shows the pose. SetAnimations must come before SetBlends, because
 * fades are stored in the clips it creates.
 */
#include "display/animation/PlayableAnimator.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "maps/Clips.h"
#include "util/Log.h"

namespace display {

ENUM_NAMES(InterruptBehaviour, SameOrHigher, Higher, Any, NoInterrupt)

using maps::FindClip;
using maps::LengthOf;
using maps::MomentOf;

void CustomAnimationClipConfig::Describe(engine::Fields& f) {
    FIELDS(animationClip, priority, looping, interruptibleBehaviour);
}

void AnimationBakerStateConfig::Describe(engine::Fields& f) {
    FIELDS(name, priority, interruptibleBehaviour, forceSingleFrameAdvance, isUpgradeAnimation, animationClip,
           eventTrigger, looping);
}

float CustomPlayableAnimationClip::GetBlendTimeTo(int to) const {
    const float* seconds = blends.Find(to);
    return seconds ? *seconds : 0;
}

float CustomPlayableAnimationClip::Length() const { return LengthOf(animationClip); }

Text CustomPlayableAnimationClip::Name() const { return animationClip ? animationClip->name : Text(); }

// ---- setting up -----------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(PlayableAnimator) {}

// Also puts the speed back to 1. The overload for baker configs runs this at every call, the plain
// one only while there is no animator yet.
void PlayableAnimator::Init() {
    animator_ = GetObject().Require<Animator>();
    animator_->SetEnabled(false);
    playbackSpeed_ = 1;
}

void PlayableAnimator::SetAnimations(std::span<const Text> clips) {
    std::vector<CustomAnimationClipConfig> configs;
    for (const Text clip : clips) configs.push_back({clip});
    SetAnimations(configs);
}

void PlayableAnimator::SetAnimations(std::span<const AnimationBakerStateConfig* const> configs) {
    Init();
    std::vector<CustomAnimationClipConfig> plain;
    for (const AnimationBakerStateConfig* config : configs) {
        plain.push_back({config->ClipName(), config->priority, config->looping, config->interruptibleBehaviour});
    }
    SetAnimations(plain);
}

void PlayableAnimator::SetAnimations(std::span<const CustomAnimationClipConfig> configs) {
    if (!animator_) Init();
    clips_.clear();
    // The current state and a running fade are indices into the old list, so both are made void
    // before the new one is filled.
    hasCurrent_ = false;
    blendTransition_.Cancel();
    for (const CustomAnimationClipConfig& config : configs) {
        // A name without a clip still takes its place, with a null pointer: state i stays config
        // i, and SetState turns such a state down.
        clips_.push_back({FindClip(*animator_, config.animationClip), config.priority, config.looping,
                          config.interruptibleBehaviour});
    }
    if (!configs.empty()) return;
    util::LogInformation("CreatePlayables() - Warning - had no clip configs");
    util::LogInformation("CreatePlayables() - Warning - Generated zero playables");
}

void PlayableAnimator::SetBlends(std::span<const BlendInfo> blends) {
    if (std::exchange(hasBlends_, true)) {
        return util::LogError(
            "Danger, it appears that you are setting blends for a secnond time, which is not allowed!");
    }
    for (const BlendInfo& blend : blends) {
        // A fade into a state without a clip is dropped, since Animate reads the destination's
        // clip unchecked. Of two entries for one pair the later wins.
        if (HasState(blend.from) && HasState(blend.to) && clips_[blend.to].animationClip)
            clips_[blend.from].AddBlend(blend.to, blend.time);
    }
}

// ---- requests -------------------------------------------------------------------------------------------------------

bool PlayableAnimator::CheckState(int state) const {
    if (HasState(state)) return true;
    util::LogInformation(
        fmt::format("Playable animator has no state for index: {} - Source: {}", state, GetObject().Path()));
    return false;
}

// A request that fails either test leaves the present state and its time as they were. The end of
// a fade passes false for resetTime, as the destination is already playing and would jump back.
void PlayableAnimator::SetState(int state, bool resetTime) {
    if (!CheckState(state)) return;
    if (!clips_[state].animationClip) return util::LogInformation("Error in clip setup..." + GetObject().Path());
    currentAnimationState_ = state;
    hasCurrent_ = true;
    if (resetTime) clips_[state].time = 0;
}

void PlayableAnimator::SetState(Text animationName) {
    if (const int state = GetStateIndexByAnimationName(animationName); state >= 0) SetState(state);
}

void PlayableAnimator::Play() {
    if (!hasCurrent_ && !clips_.empty()) {
        SetState(0);
        if (!hasCurrent_) util::LogInformation("Did not have animation for : " + GetObject().Path());
    }
    isPlaying_ = true;
}

bool PlayableAnimator::MayCutIn(int state, bool forceInterrupt) const {
    const CustomPlayableAnimationClip& current = clips_[currentAnimationState_];
    switch (current.interruptibleBehaviour) {
        // With a current priority of 2, a request of priority 2 passes here but fails under
        // Higher. Force overrides both, though not NoInterrupt.
        case InterruptBehaviour::SameOrHigher: return forceInterrupt || clips_[state].priority >= current.priority;
        case InterruptBehaviour::Higher: return forceInterrupt || clips_[state].priority > current.priority;
        case InterruptBehaviour::Any: return true;
        case InterruptBehaviour::NoInterrupt: break;
    }
    return false;
}

void PlayableAnimator::Play(int state, bool forceInterrupt) {
    if (!CheckState(state)) return;
    // During a fade the current state is still the one being left, so fade time and permission are
    // both judged from that one.
    const float fadeSeconds = hasCurrent_ ? clips_[currentAnimationState_].GetBlendTimeTo(state) : 0;
    if (hasCurrent_ && !MayCutIn(state, forceInterrupt)) {
        // Waits for the end of the present clip, where Update picks it up. While the flag is false
        // the request is dropped instead.
        if (allowOverwriteQueuedReturnState) queuedReturnState_ = state;
    } else if (fadeSeconds > 0) {
        // The destination's time is not reset, so it fades in from wherever it last stood.
        blendTransition_.Go(state, fadeSeconds);
    } else {
        blendTransition_.Cancel();
        SetState(state);
        Play();
    }
}

void PlayableAnimator::Play(int state, int returnState, bool forceInterrupt) {
    if (!CheckState(state)) return;
    Play(state, forceInterrupt);
    // Comes after the inner Play, so it replaces a state that a refusal has just queued there.
    if (allowOverwriteQueuedReturnState) queuedReturnState_ = returnState;
}

void PlayableAnimator::Rewind() {
    blendTransition_.Cancel();
    queuedReturnState_ = -1;
    allowOverwriteQueuedReturnState = true;
    SetState(0);
}

// ---- questions, and the time ----------------------------------------------------------------------------------------

int PlayableAnimator::GetStateIndexByAnimationName(Text name) const {
    if (clips_.empty()) {
        util::LogInformation(fmt::format(
            "GetStateIndexByAnimationName() - had no playableAnimationClips, could not find clip with name: {}",
            name.View()));
    }
    const auto found = std::ranges::find(clips_, name, &CustomPlayableAnimationClip::Name);
    return found == clips_.end() ? -1 : static_cast<int>(found - clips_.begin());
}

std::string PlayableAnimator::GetAnimNameByIndex(int index) const {
    if (!HasState(index)) return fmt::format("Index {} out of bounds.", index);
    if (!clips_[index].animationClip) return fmt::format("Clip at index {} is null.", index);
    return std::string(clips_[index].Name().View());
}

CustomPlayableAnimationClip* PlayableAnimator::CurrentOrComplain() {
    if (hasCurrent_) return &clips_[currentAnimationState_];
    util::LogInformation("PlayableAnimator.SetAnimationTime() - no current Animation has been set");
    return nullptr;
}

float PlayableAnimator::GetCurrentAnimationTime() {
    const CustomPlayableAnimationClip* clip = CurrentOrComplain();
    // Until Update wraps it, the time may lie past the end: 2.1 s in a 2 s clip is reported as
    // 0.1.
    return clip ? std::fmod(clip->time, clip->Length()) : 0;
}

void PlayableAnimator::SetAnimationTime(float seconds) {
    if (CustomPlayableAnimationClip* clip = CurrentOrComplain()) clip->time = seconds;
}

void PlayableAnimator::SetNormalizedAnimationTime(float share) {
    if (CustomPlayableAnimationClip* clip = CurrentOrComplain()) clip->time = clip->Length() * share;
}

// ---- the frame ------------------------------------------------------------------------------------------------------

void PlayableAnimator::BlendTransition::Go(int destinationState, float seconds) {
    DestinationState = destinationState;
    duration = seconds;
    elapsed = share = 0;
    Active = true;
}

void PlayableAnimator::BlendTransition::Update(float seconds) {
    // With a duration of 0.2 and steps of 0.06, share goes 0.3, 0.6, 0.9. The fourth step makes
    // 0.24, so JustCompleted is set and share stays at 0.9; the next call clears everything.
    if (JustCompleted) return Cancel();
    elapsed += seconds;
    JustCompleted = elapsed > duration;
    if (!JustCompleted) share = elapsed / duration;
}

void PlayableAnimator::Update() {
    if (!hasCurrent_) return;
    if (blendTransition_.Active) {
        // Has to precede the call below, which wipes DestinationState once the fade is complete.
        // While fading, neither a clip's end nor the queue is looked at, and playbackSpeed_ does
        // not affect the fade's length.
        if (blendTransition_.JustCompleted) SetState(blendTransition_.DestinationState, false);
        return blendTransition_.Update(async::DeltaTime());
    }

    CustomPlayableAnimationClip& clip = clips_[currentAnimationState_];
    if (clip.time <= clip.Length()) return;
    // Taken out as it is read, so a queued state gets one turn. If it equals the current state,
    // the clip simply loops.
    const int queued = std::exchange(queuedReturnState_, -1);
    allowOverwriteQueuedReturnState = true;
    if (queued != -1 && queued != currentAnimationState_) return SetState(queued);
    // Keeps the surplus, so 2.1 s in a 2 s clip becomes 0.1. The event comes last because a
    // listener may switch the state.
    clip.time -= clip.Length();
    OnLoopEvent.Raise(currentAnimationState_);
}

void PlayableAnimator::AdvanceClip(CustomPlayableAnimationClip& clip, float seconds) {
    // The new time is stored before the events go out, so a handler that restarts the clip does
    // not have its 0 overwritten.
    const float before = std::exchange(clip.time, clip.time + seconds);
    animator_->RaiseEvents(*clip.animationClip, before, clip.time);
}

void PlayableAnimator::Animate() {
    if (!isPlaying_ || !hasCurrent_) return;
    const float seconds = async::DeltaTime() * playbackSpeed_;
    const BlendTransition transition = blendTransition_;  // an event may ask for another state
    // Both references are bound before any event is raised, so the frame ends with the clips it
    // began with. They point into clips_, which SetAnimations empties.
    CustomPlayableAnimationClip& from = clips_[currentAnimationState_];
    CustomPlayableAnimationClip& to = transition.Active ? clips_[transition.DestinationState] : from;
    AdvanceClip(from, seconds);
    // A state can fade into itself; its clip then advances once, and below it is shown alone at
    // full weight.
    if (&to != &from) AdvanceClip(to, seconds);

    const float share = &to != &from ? transition.share : 0;
    const Animator::Moment mix[] = {MomentOf(*from.animationClip, from.time, 1 - share),
                                    MomentOf(*to.animationClip, to.time, share)};
    animator_->Show({mix, share > 0 ? 2u : 1u});
}

}  // namespace display
