/*
 * Handles brews given to towers: those that last for a number of shots, those that stay for good,
 * and those that a loaded match has to give back. Weapon behaviors report their shots through
 * UseBrew to a check on the tower, which counts down and takes the brew off at the end. A
 * permanent brew remembers its towers and the mutator they carry, so that a renewal or its own end
 * removes the same one. The loaders find their towers by the ids of the last save.
 */
#include "simulation/behaviors/Brews.h"

#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/attacks/AttackModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/weapons/Weapon.h"
#include "simulation/weapons/WeaponBehavior.h"

namespace simulation {

SIMULATION_CLASS(BerserkerBrewCheck)
SIMULATION_CLASS(AcidicMixtureCheck)
SIMULATION_CLASS(PermanentBeserkerBrew)
SIMULATION_CLASS(LoadVizurodorBrewInfo)
SIMULATION_CLASS(LoadOverclockInfo)

// ---- for a number of shots ------------------------------------------------------------------------------------------

// The last shot removes the brew, once. That may end the very behaviour that is counting here.
static void Use(int shots, int& count, bool& isRemoved, Tower& tower, Text mutationId) {
    count -= shots;
    // With a count of 3 and one shot at a time, the third call brings it to 0 and removes the
    // brew. The flag is set before the removal, so later calls only lower the count. Both
    // references point into the behaviour that may end here, so nothing may touch them after this
    // call.
    if (count < 1 && !std::exchange(isRemoved, true)) tower.RemoveMutatorsById(mutationId);
}

void BerserkerBrewCheck::UseBerserkerBrew(int ammoCount) {
    Use(ammoCount, count_, isRemoved_, *tower, Definition().mutationId);
}
void AcidicMixtureCheck::UseAcidicMixture(int ammoCount) {
    Use(ammoCount, count_, isRemoved_, *tower, Definition().mutationId);
}
void BerserkerBrewCheck::State(MatchState& state) {
    state.Add("count", count_);
    state.Add("isRemoved", isRemoved_);
}
void AcidicMixtureCheck::State(MatchState& state) {
    state.Add("count", count_);
    state.Add("isRemoved", isRemoved_);
}

// ---- for good -------------------------------------------------------------------------------------------------------

Ref<BehaviorMutator> PermanentBeserkerBrew::BeserkerBrewMutator() const {
    // Held by a counted reference and copied into the function below, because the mutator can be
    // applied again after this behaviour has changed its definition.
    const Ref<PermanentBeserkerBrewModel> brew = &Definition();
    const BuffRules rules{.id = brew->mutatorId + " BeserkerBrew", .priority = brew->priority};
    return MakeBuff(rules, [brew](const Model& base, Model& changed) {
        auto& tower = static_cast<TowerModel&>(changed);
        AddShareOfRange(static_cast<const TowerModel&>(base), tower, brew->rangeIncrease);
        // The increase is taken off the rate: a rate of 1 with an increase of 0.1 becomes 0.9.
        // Damage and pierce are added as plain amounts.
        for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>())
            weapon.SetRate(weapon.rate - weapon.rate * brew->rateIncrease);
        for (DamageModel& damage : tower.GetDescendants<DamageModel>()) damage.damage += brew->damageIncrease;
        for (ProjectileModel& shot : tower.GetDescendants<ProjectileModel>()) shot.pierce += brew->pierceIncrease;
        return true;
    });
}

void PermanentBeserkerBrew::ApplyToTower(Tower& other) {
    other.AddMutatorIncludeSubTowers(*mutator_, {.useRoundTime = true});
    // Kept as a handle, so that a tower that is gone by the time of a renewal reads as empty and
    // is skipped.
    affectedTowers_.emplace_back(&other);
}

void PermanentBeserkerBrew::OnInitialise() {
    // Built before the watch is set up, since Renew needs an old mutator to take away.
    mutator_ = BeserkerBrewMutator();
    renewal_.Watch(*this, [this] { Renew(); });
}

void PermanentBeserkerBrew::Renew() {
    // The old one is kept until the loop is done, as it is the one that the towers still carry.
    // Each tower loses it before it gets the new one.
    const Ref<BehaviorMutator> old = std::exchange(mutator_, BeserkerBrewMutator());
    for (const Handle<Tower>& other : affectedTowers_) {
        if (!other) continue;
        other->RemoveMutatorIncludeSubTowers(*old);
        other->AddMutatorIncludeSubTowers(*mutator_, {.useRoundTime = true});
    }
}

void PermanentBeserkerBrew::OnDestroy() {
    // Renew swaps the mutator on the towers whenever it replaces mutator_, so this is the one they
    // carry now.
    for (const Handle<Tower>& other : affectedTowers_)
        if (other) other->RemoveMutatorIncludeSubTowers(*mutator_);
}

void PermanentBeserkerBrew::State(MatchState& state) { state.Add("affectedTowers", affectedTowers_); }

// Without its tower no permanent brew holds, whoever gave it.
class RemovePermaBrew final : public TowerBehavior {
public:
    RUNS(RemovePermaBrew, TowerBehavior, RemovePermaBrewModel)

    void OnDestroy() {
        static constexpr const char* kBrew = "BerserkerBrewPerma";
        static constexpr const char* kAcid = "AcidicMixturePermaBuff";
        // Goes through every tower in the match and not through a list of those that were given a
        // brew.
        for (Tower& other : Factory().GetUncast<Tower>()) {
            if (other.IsMutatedBy(kBrew)) {
                other.RemoveMutatorsById(kBrew);
                // The blocker goes along with the brew, or the tower would still be held back from
                // a new one.
                other.RemoveMutatorsById(AddBerserkerBrewToProjectileModel::blockerMutationId);
            }
            if (other.IsMutatedBy(kAcid)) other.RemoveMutatorsById(kAcid);
        }
    }
};
SIMULATION_CLASS(RemovePermaBrew)

// ---- saved matches --------------------------------------------------------------------------------------------------

void LoadVizurodorBrewInfo::LoadAffectedTowers() {
    // The ids come from the saved match, so they are looked up as such. A tower that is not found
    // is passed over.
    for (int id : previousAffectdTowerIds)
        if (Tower* other = Sim().towerManager->GetTowerByIdLastSave(id)) ApplyToTower(*other);
}

void LoadVizurodorBrewInfo::ApplyToTower(Tower& other) {
    AddBerserkerBrewToProjectileModel& brew = *Definition().addBerserkerBrewToProjectileModel;
    // The brew and its blocker each get their full time again. The acidic mixture is given without
    // one.
    other.AddMutator(brew.Mutator(), {.time = brew.lifespanFrames, .useRoundTime = true});
    other.AddMutator(brew.Blocker(), {.time = brew.rebuffBlockTimeFrames, .useRoundTime = true});
    other.AddMutator(Definition().addAcidicMixtureToProjectileModel->Mutator(), {.useRoundTime = true});
}

void LoadVizurodorBrewInfo::State(MatchState& state) { state.Add("previousAffectdTowerIds", previousAffectdTowerIds); }

void LoadOverclockInfo::SetInfoFromSave(std::span<const int> towers, std::span<const int> stacks) {
    // The two lists belong together by position: the first number of stacks is for the first
    // tower.
    previousAffectedTowerIds_.assign(towers.begin(), towers.end());
    previousAffectedStacks_.assign(stacks.begin(), stacks.end());
}

void LoadOverclockInfo::LoadAffectedTowers() {
    const OverclockPermanentModel& forGood = *Definition().overclockPermanentModel;
    // At least 1, even if the definition says 0. A saved 12 with a maximum of 10 is given back as
    // 10.
    const int maxStacks = Max(forGood.maxStacks, 1);
    // Stops at the end of the shorter list, so an id without a number of stacks is left out.
    for (std::size_t i = 0; i < previousAffectedTowerIds_.size() && i < previousAffectedStacks_.size(); ++i) {
        Tower* other = Sim().towerManager->GetTowerByIdLastSave(previousAffectedTowerIds_[i]);
        // A tower that already has the mutator keeps it as it is, so the loading does not add a
        // second one.
        if (other && !other->IsMutatedBy(forGood.mutatorId))
            ApplyToTower(*other, Min(previousAffectedStacks_[i], maxStacks));
    }
}

void LoadOverclockInfo::ApplyToTower(Tower& other, int stacks) {
    other.AddMutator(*Definition().overclockPermanentModel->MutatorByStack(stacks), {.useRoundTime = true});
}

// ---- what uses them up ----------------------------------------------------------------------------------------------

// A tower made by another one uses up the brew of its maker. The last use removes the brew, and may end the behaviour
// that calls this.
template <class Check>
static void UseBrew(Weapon& weapon, void (Check::*use)(int)) {
    // Starts with the tower that shoots. If that is a sub tower with a tie, its parent takes its
    // place, and if the parent is gone nothing is counted. A sub tower without a tie counts for
    // itself.
    Tower* holder = weapon.attack->tower;
    const auto* tie = holder->Definition().isSubTower ? holder->entity->GetBehavior<ParentTower>() : nullptr;
    if (tie) holder = tie->Parent();
    // A tower without the check is passed over. The call stays the last statement, because what it
    // ends may include the caller.
    if (auto* check = holder ? holder->entity->GetBehavior<Check>() : nullptr) (check->*use)(1);
}

class AcidicMixture final : public WeaponBehavior {
public:
    RUNS(AcidicMixture, WeaponBehavior, AcidicMixtureModel)
    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // One use for each call, however many projectiles came out of the shot.
        UseBrew(*weapon, &AcidicMixtureCheck::UseAcidicMixture);
    }
};
SIMULATION_CLASS(AcidicMixture)

class BerserkerBrew final : public WeaponBehavior {
public:
    RUNS(BerserkerBrew, WeaponBehavior, BerserkerBrewModel)
    void ProjectilesCreated(const SizedList<Projectile*>&) override {
        // Counted like the mixture above, but on the check of the other brew, so a tower with both
        // uses them up separately.
        UseBrew(*weapon, &BerserkerBrewCheck::UseBerserkerBrew);
    }
};
SIMULATION_CLASS(BerserkerBrew)

}  // namespace simulation
