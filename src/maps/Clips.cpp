#include "maps/Clips.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/Random.h"
#include "engine/objects/Describe.h"
#include "util/Log.h"

namespace maps {

using engine::Animator;
using util::Text;

float LengthOf(const engine::AnimationState* clip) {
    constexpr float kShortest = 1e-3f;
    return clip ? std::max(clip->seconds, kShortest) : 0;
}

Animator::Moment MomentOf(const engine::AnimationState& clip, double seconds, float weight) {
    return {&clip, static_cast<float>(clip.loops ? std::fmod(seconds, LengthOf(&clip)) : seconds), weight};
}

const engine::AnimationState* FindClip(const Animator& animator, Text name) {
    return animator.States() ? animator.States()->Find(name) : nullptr;
}

void GoToAnimationTime(Animator& animator, Text stateName, float normalizedTime) {
    animator.speed = 0;
    animator.SetEnabled(true);
    animator.Play(stateName, normalizedTime);
    animator.Advance(0);
}

float GetAnimationLength(const Animator& animator, Text stateName) {
    const engine::AnimationState* state = animator.CurrentState();
    util::LogInformation(
        fmt::format("queryState: {} actualState: {}", stateName.View(), state ? state->name.View() : ""));
    return state ? state->seconds : 0;
}

// ---- one clip -------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(PlayableAnimatorSimple) {
    FIELDS(animationClip, randomizeSpeed, randomStartTime, randomSpeedRange, playbackSpeed);
    OPTIONAL_FIELDS(animator);
}

void PlayableAnimatorSimple::Init() {
    if (std::exchange(isInitialized_, true)) return;
    if (!animator) animator = Get<Animator>();
    if (!animator || !animator->States() || animator->States()->states.empty()) return;
    clip_ = animationClip ? FindClip(*animator, animationClip) : &animator->States()->states.front();
    if (!clip_) return;
    animator->SetEnabled(false);
    if (randomizeSpeed) playbackSpeed = engine::Random::Range(randomSpeedRange.min, randomSpeedRange.max);
    if (randomStartTime) SetNormalizedTime(engine::Random::Value());
}

float PlayableAnimatorSimple::Length() const { return LengthOf(clip_); }

void PlayableAnimatorSimple::FreezeAt(int) {
    Init();
    time_ = playbackSpeed = 0;
    if (clip_) Animate();
    else util::LogInformation("FreezeAt() cant freeze because not initialised");
}

void PlayableAnimatorSimple::Animate() {
    if (!clip_ || !animator) return;
    const double before = std::exchange(time_, time_ + async::DeltaTime() * playbackSpeed);
    const Animator::Moment moment = MomentOf(*clip_, time_);
    animator->Show({&moment, 1});
    animator->RaiseEvents(*clip_, static_cast<float>(before), static_cast<float>(time_));
}

}  // namespace maps
