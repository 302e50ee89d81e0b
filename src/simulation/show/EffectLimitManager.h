#pragma once

#include "simulation/objects/RootBehavior.h"
#include "util/OrderedMap.h"
#include "util/Text.h"

namespace simulation {

// How many effects of one asset may appear in a tick. The limit that counts is the one that the last effect came with.
class EffectLimitManager final : public RootBehavior {
public:
    SIMULATED(EffectLimitManager, RootBehavior)

    bool CanPlayEffect(Text displayId) const {
        const EffectLimiter* limiter = effectLimitersById_.Find(displayId);
        return !limiter || limiter->currentAmount < limiter->limit;
    }
    void SetLimit(Text displayId, int limit) { effectLimitersById_[displayId].limit = limit; }
    void AddEffect(Text displayId) { ++effectLimitersById_[displayId].currentAmount; }
    void Reset() {
        for (auto& [id, limiter] : effectLimitersById_) limiter.currentAmount = 0;
    }

private:
    struct EffectLimiter {
        int currentAmount = 0;
        int limit = 999999999;
    };
    OrderedMap<Text, EffectLimiter> effectLimitersById_;
};

}  // namespace simulation
