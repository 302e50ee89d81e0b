/*
 * Hands buffs from a shot to towers when the shot ends. Most classes here pass the mutator and
 * duration of their definition to one shared routine, which finds the towers around the shot or
 * around its shooter. The two brews go to the tower that the shot was aimed at instead, and first
 * look at the mutators it already has.
 */
#include "simulation/projectiles/TowerBuffs.h"

#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(BuffsTowers)
SIMULATION_CLASS(DamageTypeTowers)
SIMULATION_CLASS(DamageUpTowers)
SIMULATION_CLASS(PierceUpTowers)
SIMULATION_CLASS(HeatItUpDamageBuff)
SIMULATION_CLASS(RangeUpTowers)
SIMULATION_CLASS(SpeedUpTowers)
SIMULATION_CLASS(AddbehaviorToWeapon)
SIMULATION_CLASS(AddAcidicMixtureToProjectile)
SIMULATION_CLASS(AddBerserkerBrewToProjectile)

void BuffsTowers::Give(BehaviorMutator& mutator, int time, const BuffReach& reach) {
    const auto buff = [&](Tower& tower) {
        tower.AddMutatorIncludeSubTowers(mutator, {.time = time, .useRoundTime = true});
    };
    // Only the centre moves to the shooter; the range is still the radius in the shot's
    // definition.
    const bool isAroundTower = reach.useTowerPosition && projectile->shooter.WasTower();
    const Vector2 centre = (isAroundTower ? projectile->shooter.Position() : projectile->Position()).ToVector2();
    const float range = projectile->Definition().radius;
    const Tower* thrower = projectile->EmittedBy();
    // The nearest tower is asked for once. If it turns out to be the thrower, or a sub-tower that
    // is to be skipped, nobody gets the buff: there is no search for the second nearest.
    if (reach.useClosest) {
        Tower* tower = Sim().towerManager->GetClosestTowerInRange(centre, range);
        if (tower && tower != thrower && !(reach.skipsSubTower && tower->Definition().isSubTower)) buff(*tower);
        return;
    }
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetTowersInRange(centre, range, *towers);
    for (Tower* tower : *towers)
        if (tower != thrower && !tower->IsDestroyed()) buff(*tower);
}

Tower* BuffsTowers::Target() const {
    // Validity is judged for the whole target, so an aim that also had a unit yields no tower once
    // that unit is gone.
    return projectile->GetTarget().IsValid() ? projectile->GetTarget().tower.Get() : nullptr;
}

void DamageTypeTowers::Expired() {
    Give(Definition().Mutator(), Definition().lifespanFrames, {.useTowerPosition = Definition().useTowerPosition});
}

void DamageUpTowers::Expired() {
    Give(Definition().Mutator(), Definition().lifespanFrames,
         {.useClosest = Definition().useClosest, .useTowerPosition = Definition().useTowerPosition});
}

void PierceUpTowers::Expired() {
    Give(Definition().Mutator(), Definition().lifespanFrames,
         {.useClosest = Definition().useClosest,
          .useTowerPosition = Definition().useTowerPosition,
          .skipsSubTower = true});
}

void HeatItUpDamageBuff::Expired() {
    Give(Definition().Mutator(), Definition().lifespanFrames, {.useTowerPosition = Definition().useTowerPosition});
}

void RangeUpTowers::Exhausted() {
    Give(Definition().Mutator(), Definition().lifespanFrames, {.useClosest = Definition().useClosest});
}

void SpeedUpTowers::Exhausted() {
    Give(Definition().Mutator(), Definition().lifespanFrames, {.useClosest = Definition().useClosest});
}

static Ref<BehaviorMutator> AddBehaviorToWeaponMutator(const AddbehaviorToWeaponModel& definition) {
    // The list is captured by value, because the function can run after the definition passed in
    // here is out of reach. Each weapon found below the tower's model gets the whole list
    // appended.
    return MakeBuff({.id = definition.mutationId}, [behaviors = definition.behaviors](const Model&, Model& tower) {
        for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) weapon.Append(weapon.behaviors, behaviors);
        return true;
    });
}

void AddbehaviorToWeapon::Exhausted() { Give(*AddBehaviorToWeaponMutator(Definition()), Definition().lifespanFrames); }

// Acid that is there already gets more shots instead.
void AddAcidicMixtureToProjectile::Exhausted() {
    static const Text kAcid = "AcidicMixtureBuff", kPermanentAcid = "AcidicMixturePermaBuff";
    Tower* tower = Target();
    if (!tower) return;
    // Three cases: a tower with neither acid gets the mutator, one with the permanent acid alone
    // stays as it is, and one with the ordinary acid is refilled up to the cap, provided this shot
    // brings the ordinary kind.
    if (!tower->IsMutatedBy(kAcid)) {
        if (!tower->IsMutatedBy(kPermanentAcid)) tower->AddMutator(Definition().Mutator(), {.useRoundTime = true});
    } else if (Definition().mutationId == kAcid) {
        if (auto* check = tower->entity->GetBehavior<AcidicMixtureCheck>()) check->Refill(Definition().cap);
    }
}

void AddBerserkerBrewToProjectile::Exhausted() {
    Tower* tower = Target();
    if (!tower) return;
    // One listed mutator on the tower is enough to refuse the brew, and then the blocker is not
    // renewed either.
    for (Text id : Definition().ignoreMutationsByOrder)
        if (tower->IsMutatedBy(id)) return;
    tower->AddMutator(Definition().Mutator(), {.time = Definition().lifespanFrames, .useRoundTime = true});
    tower->AddMutator(Definition().Blocker(), {.time = Definition().rebuffBlockTimeFrames, .useRoundTime = true});
}

}  // namespace simulation
