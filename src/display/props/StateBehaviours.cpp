/*
 * Behaviours that write a parameter of the animator when one of its states begins or ends. The
 * idle selector turns its weights into running sums in Init, and GetRandom draws from these each
 * time the state is entered.
 */
#include "display/props/StateBehaviours.h"

#include <algorithm>
#include <numeric>

#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"

namespace display {

DEFINE_COMPONENT(AnimatorRandomIdleSelector) { FIELDS(idleCount, weightOverrides, lockToDefault); }

void AnimatorRandomIdleSelector::OnWake() {
    Base::OnWake();
    Init();
}

void AnimatorRandomIdleSelector::Init() {
    constexpr float kShareOfFirst = 0.03f;
    thresholds_ = weightOverrides.empty() ? std::vector{1.f} : weightOverrides;
    // Fills up missing weights and cuts surplus ones. Three idles without overrides get 1, 0.03
    // and 0.03, which sum up to 1, 1.03 and 1.06 below.
    thresholds_.resize(std::max(idleCount, 1), kShareOfFirst * thresholds_.front());
    std::partial_sum(thresholds_.begin(), thresholds_.end(), thresholds_.begin());
}

int AnimatorRandomIdleSelector::GetRandom() const {
    if (LockToDefaultIdle || lockToDefault || thresholds_.empty()) return 0;
    // Each idle owns the span up to its sum: a draw of 0.5 gives 0.53 of 1.06, hence idle 0. A
    // draw that reaches the last sum finds none and falls back to 0.
    const auto chosen = std::ranges::upper_bound(thresholds_, engine::Random::Value() * thresholds_.back());
    return chosen == thresholds_.end() ? 0 : static_cast<int>(chosen - thresholds_.begin());
}

void AnimatorRandomIdleSelector::OnStateEnter(Animator& animator) { animator.SetInteger("Idle", GetRandom()); }

namespace {

// A flag of the animator is set for as long as its state lasts.
class PlayAnimationToEnd final : public maps::StateBehavior {
public:
    COMPONENT(PlayAnimationToEnd, maps::StateBehavior)

private:
    void OnStateEnter(Animator& animator) override { animator.SetBool(paramaterName, true); }
    void OnStateExit(Animator& animator) override { animator.SetBool(paramaterName, false); }

    Text paramaterName = "PlayAnimationToEnd";
};

DEFINE_COMPONENT(PlayAnimationToEnd) { FIELDS(paramaterName); }

}  // namespace
}  // namespace display
