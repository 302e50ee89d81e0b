#pragma once

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/show/Marker.h"

namespace simulation {

// Binds a tower to its own, which will give its life for the player. First it marks those that can be bound; the player
// points at one of them, and then the ability can be activated.
class Soulbind final : public AbilityBehavior {
public:
    RUNS(Soulbind, AbilityBehavior, SoulbindModel)

    void OnPointerDown(float x, float y);
    void OnCancel();

    void Activate() override;
    bool CanUseAbility() override;

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    bool IsBindable(Tower& other) const;  // or bound already
    void ShowTowers();
    void RemoveEffects();

    Handle<Tower> selectedTower_;
    SizedList<Marker> effects_;
};

}  // namespace simulation
