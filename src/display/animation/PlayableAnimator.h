#pragma once

#include <span>
#include <string>
#include <vector>

#include "display/Forward.h"
#include "engine/objects/Values.h"
#include "util/OrderedMap.h"

// A clip is a state of the Animator on the same object, and is given by that state's name. The player disables the
// animator and poses it itself, on game time.
namespace display {

// Of the clip that is playing: who may cut in, by priority.
enum class InterruptBehaviour : std::int32_t { SameOrHigher, Higher, Any, NoInterrupt };

struct CustomAnimationClipConfig {
    Text animationClip;
    int priority = 0;
    bool looping = true;
    InterruptBehaviour interruptibleBehaviour = InterruptBehaviour::SameOrHigher;

    void Describe(engine::Fields& f);
};

// One state of a tower.
struct AnimationBakerStateConfig {
    Text name = "StateName";
    int priority = 0;
    InterruptBehaviour interruptibleBehaviour = InterruptBehaviour::SameOrHigher;
    bool forceSingleFrameAdvance = false;  // baked, it shows every frame
    bool isUpgradeAnimation = false;       // the attack idle follows, whatever is asked for meanwhile
    Text animationClip;                    // without one, the clip of its own name
    engine::Action eventTrigger;           // when the match triggers the state
    bool looping = false;
    std::vector<float> importantFrames, firstFrameReturns, lastFrameReturns;  // seconds; the baker fills them in
    int animationIndex = -1;

    Text ClipName() const { return animationClip ? animationClip : name; }
    void Describe(engine::Fields& f);
};

struct BlendInfo {
    int from = -1, to = -1;
    float time = 0;  // seconds
};

// A clip, and how far it has played.
struct CustomPlayableAnimationClip {
    const engine::AnimationState* animationClip = nullptr;
    int priority = 0;
    bool looping = false;  // nothing depends on it: every clip starts over at its end
    InterruptBehaviour interruptibleBehaviour = InterruptBehaviour::SameOrHigher;
    float time = 0;
    util::OrderedMap<int, float> blends;  // seconds in which it fades into that state

    void AddBlend(int to, float seconds) { blends[to] = seconds; }
    float GetBlendTimeTo(int to) const;  // 0 for a cut
    float Length() const;
    float NormalizedTime() const { return time / Length(); }
    Text Name() const;
};

// Plays one of several clips. A request cuts in, or waits until the present clip ends.
class PlayableAnimator final : public Component {
public:
    COMPONENT(PlayableAnimator, Component)

    void Init();
    void SetAnimations(std::span<const Text> clips);
    void SetAnimations(std::span<const CustomAnimationClipConfig> configs);
    void SetAnimations(std::span<const AnimationBakerStateConfig* const> configs);
    void SetBlends(std::span<const BlendInfo> blends);  // once

    void SetState(int state, bool resetTime = true);  // at once, whatever is playing
    void SetState(Text animationName);
    void Play();
    void Play(int state, bool forceInterrupt);
    void Play(int state, int returnState, bool forceInterrupt);
    void Rewind();  // to state 0, with nothing queued or fading

    int CurrentAnimationState() const { return currentAnimationState_; }
    int QueuedReturnState() const { return queuedReturnState_; }
    int GetStateIndexByAnimationName(Text name) const;  // -1 for none
    std::string GetAnimNameByIndex(int index) const;

    float GetCurrentAnimationTime();
    void SetAnimationTime(float seconds);
    void SetNormalizedAnimationTime(float share);
    void SetAnimationSpeed(float speed) { playbackSpeed_ = speed; }

    bool allowOverwriteQueuedReturnState = true;  // true again when the queued state has had its turn
    util::Event<int> OnLoopEvent;                 // this state's clip starts over

private:
    struct BlendTransition {
        float duration = 1, elapsed = 0;
        float share = 0;  // of the destination
        int DestinationState = 0;
        bool Active = false, JustCompleted = false;

        void Go(int destinationState, float seconds);
        void Update(float seconds);
        void Cancel() { *this = {}; }
    };

    void Update() override;
    void Animate() override;
    bool HasState(int state) const { return state >= 0 && state < std::ssize(clips_); }
    bool CheckState(int state) const;
    CustomPlayableAnimationClip* CurrentOrComplain();
    bool MayCutIn(int state, bool forceInterrupt) const;
    void AdvanceClip(CustomPlayableAnimationClip& clip, float seconds);

    Weak<Animator> animator_;
    std::vector<CustomPlayableAnimationClip> clips_;
    BlendTransition blendTransition_;
    int currentAnimationState_ = 0, queuedReturnState_ = -1;
    float playbackSpeed_ = 1;
    bool hasCurrent_ = false, isPlaying_ = false, hasBlends_ = false;
};

}  // namespace display
