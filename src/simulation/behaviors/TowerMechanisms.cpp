/*
 * Runs mechanisms that single towers carry: a belt of shots, abilities that start themselves, a
 * switch of aim, and rules that look at the towers nearby. Those with a clock compare round time
 * with a remembered tick in Process, so they stand still between rounds. Those that need an
 * ability look it up by name among the tower's dependants and keep the handle until the definition
 * changes. The rest act when the tower is attached, placed or destroyed.
 */
#include "simulation/behaviors/TowerMechanisms.h"

#include <algorithm>

#include "models/game/GameModel.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(AmmoBelt)
SIMULATION_CLASS(BaseTowersInRadius)

// ---- ammunition -----------------------------------------------------------------------------------------------------

// The first shot from a full belt starts the clock.
void AmmoBelt::UseAmmo(int ammoCount) {
    // While the belt is full lastRegen_ is not kept up, and the old tick could give a shot back at
    // once. With maxCount 10 and regenRateFrames 60, three shots taken at 100 come back at 160,
    // 220 and 280.
    if (count_ == Definition().maxCount) lastRegen_ = Sim().roundTime.elapsed;
    // Takes the shots unchecked, so RequestAmmo has to be asked first.
    count_ -= ammoCount;
}

void AmmoBelt::Process(int) {
    const int now = Sim().roundTime.elapsed;
    if (count_ >= Definition().maxCount || now - lastRegen_ < Definition().regenRateFrames) return;
    ++count_;
    lastRegen_ = now;
}

void AmmoBelt::State(MatchState& state) {
    state.Add("count", count_);
    state.Add("lastRegen", lastRegen_);
}

// ---- abilities that go off by themselves ----------------------------------------------------------------------------

// The tower's ability of this name. Kept by whoever asks, until the definition changes.
static Ability* GetAbility(Handle<Ability>& known, Tower& tower, const AbilityModel& wanted) {
    // Searches only while the handle is empty. If no ability has the name it stays empty, and the
    // next call searches again.
    if (!known) {
        tower.entity->ForEachBehaviorInDependants<Ability>([&](Ability& ability) {
            if (ability.Definition().name != wanted.name) return false;
            known = &ability;
            return true;
        });
    }
    return known.Get();
}

class ActivateAbilityAfterInterval final : public TowerBehavior {
public:
    RUNS(ActivateAbilityAfterInterval, TowerBehavior, ActivateAbilityAfterIntervalModel)

    void OnUpdatedModel() { ability_ = nullptr; }
    void Process(int) {
        const int now = Sim().roundTime.elapsed;
        // More than the interval must have passed: with intervalFrames 60 and a last activation at
        // 100, 160 is too early and 161 is not.
        if (now - lastActivatedAt_ <= Definition().intervalFrames) return;
        Ability* ability = GetAbility(ability_, *tower, *Definition().abilityModel);
        if (!ability) return;
        ability->Activate(true);
        lastActivatedAt_ = now;
    }
    void State(MatchState& state) { state.Add("lastActivatedAt", lastActivatedAt_); }

private:
    // So far back that the first Process finds the interval over, yet near enough to 0 that the
    // subtraction fits in an int.
    int lastActivatedAt_ = -999999999;
    Handle<Ability> ability_;
};
SIMULATION_CLASS(ActivateAbilityAfterInterval)

class ActivateAbilityOnRoundStart final : public TowerBehavior {
public:
    RUNS(ActivateAbilityOnRoundStart, TowerBehavior, ActivateAbilityOnRoundStartModel)

    void OnRoundStart(int) override { isActivating_ = true; }

    void OnUpdatedModel() { ability_ = nullptr; }
    void Process(int) {
        if (!isActivating_) return;
        Ability* ability = GetAbility(ability_, *tower, *Definition().abilityModel);
        if (!ability) return;
        // Cleared only once the ability is found, so a round start that finds none stays pending
        // for the next tick.
        isActivating_ = false;
        ability->Activate(true);
    }
    void State(MatchState& state) { state.Add("isActivating", isActivating_); }

private:
    bool isActivating_ = false;
    Handle<Ability> ability_;
};
SIMULATION_CLASS(ActivateAbilityOnRoundStart)

// ---- aim ------------------------------------------------------------------------------------------------------------

// Chooses a new mode for the player, who may choose another one later.
class SwitchTargetSupplierOnUpgrade final : public TowerBehavior {
public:
    RUNS(SwitchTargetSupplierOnUpgrade, TowerBehavior, SwitchTargetSupplierOnUpgradeModel)

    // A new tower chooses its first mode only after its behaviours are attached.
    void OnAttatched() {
        isNewTower_ = !tower->IsAttatched();
        if (!isNewTower_) Switch();
    }
    void OnPlace() override {
        // The first placing uses up the flag, so a tower that is placed again after a move keeps
        // the mode its player chose.
        if (std::exchange(isNewTower_, false)) Switch();
    }

private:
    void Switch() {
        TargetSupplier* wanted = nullptr;
        tower->entity->ForEachBehaviorInDependants<TargetSupplier>([&](TargetSupplier& supplier) {
            if (supplier.GetName() != Definition().targetSupplierName) return false;
            wanted = &supplier;
            return true;
        });
        if (!wanted) return;
        const TargetSupplierModel& mode = wanted->Definition();
        tower->SetTargetType(TargetType(wanted->GetName(), mode.GetIsActionable(), mode.ActionsOnCreate()));
    }

    bool isNewTower_ = false;
};
SIMULATION_CLASS(SwitchTargetSupplierOnUpgrade)

// ---- other towers ---------------------------------------------------------------------------------------------------

void BaseTowersInRadius::OnAttatched() {
    // A sub-tower looks around its parent, with the parent's position and range, but still leaves
    // itself out of the count.
    Tower* centre = tower;
    tower->entity->ForEachBehavior<ParentTower>([&](ParentTower& tie) {
        if (Tower* parent = tie.Parent()) centre = parent;
    });
    const ScratchList<Tower*> near;
    Sim().towerManager->GetTowersInRange(centre->Position().ToVector2(), centre->Definition().range, *near);
    for (const Tower* other : *near) {
        const TowerModel& definition = other->Definition();
        if (other == tower || definition.towerSet != Definition().towerGroup) continue;
        // The first match fixes the kind and later ones must equal it. With worths of 500 for kind
        // A, 900 for B and 300 for A, in that order, the result is A with 800.
        if (selectedBaseId_.IsNullOrEmpty()) selectedBaseId_ = definition.baseId;
        if (definition.baseId == selectedBaseId_) selectedBaseCost_ += other->worth;
    }
}

void BaseTowersInRadius::SetBase(Text id, float worth) {
    selectedBaseId_ = id;
    selectedBaseCost_ = worth;
}

void BaseTowersInRadius::State(MatchState& state) {
    state.Add("selectedBaseId", selectedBaseId_);
    state.Add("selectedBaseCost", selectedBaseCost_);
}

// Lets the towers around it have upgrades on all three paths. When it goes, they lose the one that cost least, unless
// another library is near.
class WizardsLibrary final : public TowerBehavior {
public:
    RUNS(WizardsLibrary, TowerBehavior, WizardsLibraryModel)

    void OnDestroy() {
        for (Tower& other : Factory().GetUncast<Tower>())
            if (&other != tower && !IsNearOther(other)) TakeCheapestPath(other);
    }

private:
    bool IsNearOther(Tower& reader) {
        for (const WizardsLibrary& library : Factory().GetUncast<WizardsLibrary>()) {
            if (library.tower->Position().Distance(reader.Position()) <= library.tower->Definition().range) return true;
        }
        return false;
    }

    void TakeCheapestPath(Tower& reader) {
        const TowerModel& form = reader.Definition();
        constexpr int kPaths = 3;
        // A tower that has nothing on one of the three paths keeps what it has.
        if (form.tiers.Length() < kPaths || form.tiers[0] <= 0 || form.tiers[1] <= 0 || form.tiers[2] <= 0) return;
        int spent[kPaths] = {};
        for (Text applied : form.appliedUpgrades) {
            const UpgradeModel* upgrade = Sim().model->upgradesByName.Find(applied);
            // Adds up the prices in the model, not what the player paid. An applied upgrade that
            // the model does not know adds nothing.
            if (upgrade && upgrade->path >= 0 && upgrade->path < kPaths) spent[upgrade->path] += upgrade->cost;
        }
        // On a tie min_element gives the lowest path. Tiers 2-1-3 with 1200, 800 and 800 spent
        // lose path 1 and become 2-0-3.
        const int cheapest = static_cast<int>(std::min_element(spent, spent + kPaths) - spent);
        int tiers[kPaths] = {form.tiers[0], form.tiers[1], form.tiers[2]};
        tiers[cheapest] = 0;
        TowerModel* without = Sim().model->GetTower(form.baseId, tiers[0], tiers[1], tiers[2]);
        // The way back is an upgrade too, with both upgrade triggers off. If the model lacks this
        // combination of tiers, the tower stays as it is.
        if (without)
            Sim().towerManager->UpgradeTower(reader.owner, reader, *without, cheapest,
                                             {.triggerOnUpgraded = false, .triggerOnUpgrade = false});
    }
};
SIMULATION_CLASS(WizardsLibrary)

}  // namespace simulation
