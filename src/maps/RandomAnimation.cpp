/*
 * Plays animations of map objects at random and can switch decoration off. StateBehavior listens
 * to its Animator and passes on only what concerns the state it names: entering, each update
 * within it, and leaving. Its subclasses answer by setting parameters of the animator, whose own
 * transitions must do the rest. The two AnimatorBehaviors play states directly on the animators
 * below them when run() is called. StopDecoration is separate and works on a whole tree of
 * objects.
 */
#include "maps/RandomAnimation.h"

#include <algorithm>

#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/ParticleSystem.h"
#include "maps/Definitions.h"
#include "maps/Surroundings.h"

namespace maps {
namespace {

using engine::AnimationState;
using engine::Animator;
namespace Random = engine::Random;

// Restarts each animator below in its current state at a random point between the two limits, so
// copies of one object need not move in step.
class AnimatorRandomStartFrame : public AnimatorBehaviors {
public:
    COMPONENT(AnimatorRandomStartFrame, AnimatorBehaviors)

    void run() override {
        if (!Surroundings::Get().hasGame) return;
        for (Animator* animator : GetObject().FindAllBelow<Animator>()) {
            animator->Advance(0);  // it has only just woken, and is in no state yet
            if (const AnimationState* state = animator->CurrentState())
                animator->Play(state->name, Random::Range(randomLowerLimit, randomUpperLimit));
        }
    }

private:
    float randomLowerLimit = 0, randomUpperLimit = 1;
};

// Starts each animator below in a state drawn from its own list, or in the one named by
// orChooseSpecificLabel if that is set.
class AnimatorRandomStartFrameLabel : public AnimatorBehaviors {
public:
    COMPONENT(AnimatorRandomStartFrameLabel, AnimatorBehaviors)

    void run() override {
        if (!Surroundings::Get().hasGame) return;
        for (Animator* animator : GetObject().FindAllBelow<Animator>()) {
            if (!animator->States() || animator->States()->states.empty()) continue;
            const std::vector<AnimationState>& states = animator->States()->states;
            // The index relies on Range leaving out its upper bound, as size() itself would be
            // past the end. A state is drawn even when a label is set.
            const Text drawn = states[Random::Range(0, static_cast<int>(states.size()))].name;
            animator->Play(orChooseSpecificLabel.IsNullOrEmpty() ? drawn : orChooseSpecificLabel);
        }
    }

private:
    Text orChooseSpecificLabel;
};

// Waits a random share of its state, then asks for one of the states numbered from 1.
class AnimatorRandomStateBehavior : public StateBehavior {
public:
    COMPONENT(AnimatorRandomStateBehavior, StateBehavior)

private:
    void OnStateEnter(Animator& animator) override {
        // The parameter holds -1, which is none of the choices, until the wait is over.
        animator.SetInteger(paramVariableName, -1);
        // At least 1, because the remainder below divides by it.
        const int choices = std::max(numRandAnimChoices, 1);
        id = Random::Range(1, choices + 1);
        if (!allowDuplicateChoices) {
            // A repetition moves on to the next number and wraps round: of 3 choices, a second 2
            // becomes 3 and a second 3 becomes 1. With a single choice it stays 1.
            if (id == lastChosenState) id = id % choices + 1;
            lastChosenState = id;
        }
        // A share of the state's length, not seconds. With a minimum of 0.2, a draw of 0.1 waits
        // for 0.2.
        randWaitTime = std::max(Random::Value(), minRandomWaitTime);
    }
    void OnStateUpdate(Animator& animator) override {
        if (animator.NormalizedTime() >= randWaitTime) animator.SetInteger(paramVariableName, id);
    }
    void OnStateExit(Animator& animator) override { animator.SetInteger(paramVariableName, -1); }

    Text paramVariableName = "NumAnimations";
    int numRandAnimChoices = 2;
    float minRandomWaitTime = 0.2f;
    bool allowDuplicateChoices = false;
    // No choice is -1, so the first draw is never taken for a repetition.
    int lastChosenState = -1, id = -1;
    float randWaitTime = 0;
};

// Sets a flag after a random share of its state.
class AnimatorRandomStatePlayLength : public StateBehavior {
public:
    COMPONENT(AnimatorRandomStatePlayLength, StateBehavior)

private:
    void OnStateEnter(Animator& animator) override {
        // Cleared on entering and on leaving, so this component raises the flag only within its
        // state and once the wait is over.
        animator.SetBool(randomWaitVarName, false);
        randWaitTime = std::max(Random::Value(), minRandomWaitTime);
    }
    void OnStateUpdate(Animator& animator) override {
        if (animator.NormalizedTime() >= randWaitTime) animator.SetBool(randomWaitVarName, true);
    }
    void OnStateExit(Animator& animator) override { animator.SetBool(randomWaitVarName, false); }

    Text randomWaitVarName = "GoNextAnimation";
    float minRandomWaitTime = 0.2f, randWaitTime = 0;
};

// Chooses by ascending chances. During a round it is always the one that reaches 1, which should not distract.
class AnimatorWeightedRandomStateBehavior : public StateBehavior {
public:
    COMPONENT(AnimatorWeightedRandomStateBehavior, StateBehavior)

private:
    void OnStateEnter(Animator& animator) override {
        const float weightedNum = Surroundings::Get().AreRoundsActive() ? 1 : Random::Value();
        // Takes the first chance not below the draw, so the list must ascend and each entry's real
        // share is its distance from the one before. With 0.2, 0.5 and 1, a draw of 0.4 gives
        // index 1, which has a share of 0.3.
        const auto chosen = std::ranges::find_if(PercentChance, [&](float chance) { return weightedNum <= chance; });
        // If no chance reaches the draw, both parameters keep their former values.
        if (chosen == PercentChance.end()) return;
        animator.SetFloat(weightedVariableName, weightedNum);
        animator.SetInteger("Animation", static_cast<int>(chosen - PercentChance.begin()));
    }

    Text weightedVariableName = "Percent";
    std::vector<float> PercentChance;
};

// Asks at once for another state, at a random speed. The last of its choices comes up only in place of a repetition.
class RandomStateBehavior : public StateBehavior {
public:
    COMPONENT(RandomStateBehavior, StateBehavior)

private:
    void OnStateEnter(Animator& animator) override {
        if (!Surroundings::Get().hasGame || Surroundings::Get().isLowQuality) {
            // Without a game or at low quality the choice is withdrawn first, then the animator
            // stops altogether.
            animator.SetInteger(paramName, -1);
            animator.SetEnabled(false);
            return;
        }
        // Range leaves out the last number here. Of 3 choices it draws 1 or 2, and 3 comes up only
        // when 2 would be repeated.
        int id = numAnimChoices > 1 ? Random::Range(1, numAnimChoices) : 1;
        if (id == lastChosenState) id = id % std::max(numAnimChoices, 1) + 1;
        lastChosenState = id;
        animator.SetInteger(paramName, id);
        // The speed belongs to the animator, not to the state, so it lasts after this state is
        // left.
        if (!turnOffRandomSpeed) animator.speed = 1 + Random::Value();
    }

    Text paramName = "Anim";
    bool turnOffRandomSpeed = false;
    int numAnimChoices = 1;
    int lastChosenState = -1;
};

class AnimCurve : public Component {
public:
    COMPONENT(AnimCurve, Component)
    engine::Curve curve;
};

DEFINE_COMPONENT(AnimatorRandomStartFrame) { FIELDS(randomLowerLimit, randomUpperLimit); }
DEFINE_COMPONENT(AnimatorRandomStartFrameLabel) { FIELDS(orChooseSpecificLabel); }
DEFINE_COMPONENT(AnimatorRandomStateBehavior) {
    FIELDS(paramVariableName, numRandAnimChoices, minRandomWaitTime, allowDuplicateChoices);
}
DEFINE_COMPONENT(AnimatorRandomStatePlayLength) { FIELDS(randomWaitVarName, minRandomWaitTime); }
DEFINE_COMPONENT(AnimatorWeightedRandomStateBehavior) { FIELDS(weightedVariableName, PercentChance); }
DEFINE_COMPONENT(RandomStateBehavior) { FIELDS(paramName, turnOffRandomSpeed, numAnimChoices); }
DEFINE_COMPONENT(AnimCurve) { FIELDS(curve); }

}  // namespace

DEFINE_COMPONENT(AnimatorBehaviors) {}
DEFINE_COMPONENT(AnimationProperties) { FIELDS(enabledOnLowQuality); }

DEFINE_COMPONENT(StateBehavior) { FIELDS(state); }

void StateBehavior::OnWake() {
    animator_ = GetObject().Require<Animator>();
    // Every state of the animator raises these events. The filter by name lets several behaviours
    // for different states share one animator.
    Listen(animator_->onStateEntered, [this](const AnimationState& entered) {
        if (entered.name == state) OnStateEnter(*animator_);
    });
    Listen(animator_->onStateLeft, [this](const AnimationState& left) {
        if (left.name == state) OnStateExit(*animator_);
    });
}

void StateBehavior::Update() {
    if (animator_->IsIn(state)) OnStateUpdate(*animator_);
}

// Animators can be exempted by an AnimationProperties on their own object; particle systems
// cannot. An animator is only disabled, so its object stays, while a particle system is made
// inactive.
void StopDecoration(Object& root) {
    for (Animator* animator : root.FindAllBelow<Animator>()) {
        const AnimationProperties* properties = animator->Get<AnimationProperties>();
        if (!properties || !properties->enabledOnLowQuality) animator->SetEnabled(false);
    }
    for (engine::ParticleSystem* particles : root.FindAllBelow<engine::ParticleSystem>()) particles->SetActive(false);
}

}  // namespace maps
