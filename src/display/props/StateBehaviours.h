#pragma once

#include <vector>

#include "display/Forward.h"
#include "maps/RandomAnimation.h"

namespace display {

// When its state begins, it sets the animator's "Idle" to one of several by their weights.
class AnimatorRandomIdleSelector final : public maps::StateBehavior {
public:
    COMPONENT(AnimatorRandomIdleSelector, maps::StateBehavior)
    static inline bool LockToDefaultIdle = false;  // nobody fools about after a defeat

    void Init();
    int GetRandom() const;

private:
    void OnWake() override;
    void OnStateEnter(Animator& animator) override;

    int idleCount = 1;
    std::vector<float> weightOverrides;  // the first is 1 unless given, any other 3 % of the first
    bool lockToDefault = false;
    std::vector<float> thresholds_;
};

}  // namespace display
