#pragma once

#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/objects/RootBehavior.h"
#include "util/OrderedMap.h"

namespace simulation {

// The looks that each player chose for his towers. A skin replaces assets in a tower's definition and nothing else, so
// it makes no difference to the match.
class SkinManagerSim final : public RootBehavior {
public:
    SIMULATED(SkinManagerSim, RootBehavior)

    using TowerSkins = OrderedMap<Text, Ref<SkinModel>>;  // by base tower id

    // For towers that are made or upgraded from now on.
    void AddSkinDataForInputId(int inputId, TowerSkins skins) { playerTowerSkinData_[inputId] = std::move(skins); }

    // The definition as this player sees the tower: a copy of its own, or the very one where he has no skin for it.
    Ref<TowerModel> ApplySkinToTower(TowerModel& towerModel, int inputId) const;
    static void ApplySkinChanges(TowerModel& towerModel, const SkinModel& skin);

private:
    OrderedMap<int, TowerSkins> playerTowerSkinData_;
};

}  // namespace simulation
