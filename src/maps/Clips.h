#pragma once

#include "engine/animation/Animator.h"
#include "maps/CustomAnimators.h"

// A clip is a state of an Animator, played by somebody who has disabled the animator and poses it himself.
namespace maps {

const engine::AnimationState* FindClip(const engine::Animator& animator, util::Text name);
float LengthOf(const engine::AnimationState* clip);  // seconds; 0 only for none
// Beyond its end a loop goes round, and any other clip holds its last pose.
engine::Animator::Moment MomentOf(const engine::AnimationState& clip, double seconds, float weight = 1);
// Holds an animator that plays by itself at that moment of a state, from 0 to 1.
void GoToAnimationTime(engine::Animator& animator, util::Text stateName, float normalizedTime);
// The length of the state that the animator is in. That should be the one named; the log tells both. 0 if it is in
// none.
float GetAnimationLength(const engine::Animator& animator, util::Text stateName);

// One clip on a decoration.
class PlayableAnimatorSimple final : public engine::Component {
public:
    COMPONENT(PlayableAnimatorSimple, engine::Component)

    util::Text animationClip;                // without one, the animator's first
    async::Weak<engine::Animator> animator;  // else the one beside it
    bool randomizeSpeed = false, randomStartTime = false;
    RangeValue randomSpeedRange{0.8f, 1.2f};
    float playbackSpeed = 1;

    void Init();               // once; by itself before its first frame
    void FreezeAt(int frame);  // at its start, whatever the frame

    double Time() const { return time_; }
    void SetTime(double seconds) { time_ = seconds; }
    float Length() const;
    float NormalizedTime() const { return clip_ ? static_cast<float>(time_ / Length()) : 0; }
    void SetNormalizedTime(float share) { time_ = Length() * share; }

private:
    void OnStart() override { Init(); }
    void Animate() override;

    const engine::AnimationState* clip_ = nullptr;
    double time_ = 0;
    bool isInitialized_ = false;
};

}  // namespace maps
