#pragma once

#include "display/animation/PlayableAnimator.h"
#include "util/WeightedGroup.h"

namespace display {

struct AnimationBakerVariantStateConfig : AnimationBakerStateConfig {
    float variantWeight = 0.08f;  // the plain idle weighs 1
    void Describe(engine::Fields& f);
};

// Turns the states that the match sets on a tower into clips. They are numbered through the four lists in their order;
// 0 and below mean idle, and which idle that is, it chooses itself.
//
// The match asks for idle one frame after every other state, so a clip that is to play on needs a higher priority.
class VezadoAnimationController final : public Component {
public:
    COMPONENT(VezadoAnimationController, Component)
    static constexpr const char* UnmodifiedInFlattenTag = "UnmodifiedInFlatten";

    std::vector<AnimationBakerStateConfig> animationStates{{.name = "Idle"}, {.name = "Attack"}};
    std::vector<AnimationBakerStateConfig> placementConfigs;
    std::vector<AnimationBakerStateConfig> attackIdleConfigs;  // the first is played between attacks
    std::vector<AnimationBakerVariantStateConfig> IdleVariants;
    float attackReadyIdleSustain = 2;  // seconds after an attack
    int arrivalState = 0;  // played whenever its object is activated: a tower is placed, or changes its look

    void SetState(int animationState, bool forceInterrupt);
    void TriggerStates(std::span<const int> states);
    void SetSpeed(float speed);

    int CurrentAnimationState() const { return currentAnimationState_; }
    int AttackIdleIndex() const;  // 0 without an attack idle
    const AnimationBakerStateConfig* GetAnimationStateConfigByIndex(int index) const;
    std::vector<AnimationBakerStateConfig*> GetAllHighQualityAnimationStates();
    void WriteHighQualityAnimationIndices();  // as the match counts them; by itself when it wakes
    void WriteLowQualityAnimationIndices();   // as baked frames count them: only the basic states and the attack idles
    void DebugLogIndices() const;

    // As events of a clip, these mark its frames for the baker.
    void Important() {}
    void FirstFrame() {}
    void LastFrame() {}

    void CheckDocument() const override;

private:
    void OnWake() override { SetUpHighQualityAnimator(); }
    void OnEnable() override;
    void SetUpHighQualityAnimator();
    void SetUpIdles();
    int SelectIdleHighQuality() const;
    void OnPlayableLoop(int state);

    Weak<PlayableAnimator> playableAnimator_;
    std::vector<AnimationBakerStateConfig*> animationStatesByIndex_;
    util::WeightedGroup<int> idleSelector_;
    int currentAnimationState_ = 0, attackIdleIndexValue_ = -1;
    double timeOfLastAttack_ = 0;
};

}  // namespace display
