#pragma once

#include <vector>

#include "models/towers/SpecialTowerModels.h"
#include "simulation/towers/TowerBehavior.h"

namespace simulation {

// When the last lives are lost, towers that were bound give theirs: the cheapest first, until there are lives again.
class SoulbindManager final : public TowerBehavior {
public:
    RUNS(SoulbindManager, TowerBehavior, SoulbindManagerModel)

    static bool IsSoulBound(const Tower& tower);
    void AddSoulBoundTower(Tower& bound);

    // For saved matches, which know towers by the ids that they had.
    const std::vector<int>& GetSoulbindTowerIds() const { return currentSoulboundTowerIds_; }
    std::vector<int> previousSoulboundTowerIds;
    void LoadSoulboundTowers();  // once all towers are there

    void OnLivesLost(bool fromLeak) override;

    void OnDestroy();
    void State(MatchState& state);

private:
    bool MayGive(const Tower& other) const;
    Tower* CheapestBound();
    std::vector<int> currentSoulboundTowerIds_;
};

}  // namespace simulation
