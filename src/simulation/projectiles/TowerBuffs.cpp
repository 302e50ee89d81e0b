#include "simulation/projectiles/TowerBuffs.h"

#include "models/core/Describe.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/core/Simulation.h"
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

void BuffsTowers::Buff(BehaviorMutator& mutator, int time, const BuffReach& reach) {
    const auto give = [&](Tower& tower) { tower.AddMutatorIncludeSubTowers(mutator, {.time = time, .useRoundTime = true}); };
    const bool isAroundTower = reach.useTowerPosition && projectile->WasEmittedByTower();
    const Vector2 centre = (isAroundTower ? projectile->EmittedByPosition() : projectile->Position()).ToVector2();
    const float range = projectile->Definition().radius;
    const Tower* thrower = projectile->EmittedBy();
    if (reach.useClosest) {
        Tower* tower = Sim().towerManager->GetClosestTowerInRange(centre, range);
        if (tower && tower != thrower && !(reach.skipsSubTower && tower->Definition().isSubTower)) give(*tower);
        return;
    }
    const ScratchList<Tower*> towers;
    Sim().towerManager->GetTowersInRange(centre, range, *towers);
    for (Tower* tower : *towers) if (tower != thrower && !tower->IsDestroyed()) give(*tower);
}

Tower* BuffsTowers::Target() const {
    return projectile->GetTarget().IsValid() ? projectile->GetTarget().tower.Get() : nullptr;
}

void DamageTypeTowers::Expired() {
    Buff(Definition().Mutator(), Definition().lifespanFrames, {.useTowerPosition = Definition().useTowerPosition});
}

void DamageUpTowers::Expired() {
    Buff(Definition().Mutator(), Definition().lifespanFrames, {.useClosest = Definition().useClosest, .useTowerPosition = Definition().useTowerPosition});
}

void PierceUpTowers::Expired() {
    Buff(Definition().Mutator(), Definition().lifespanFrames,
         {.useClosest = Definition().useClosest, .useTowerPosition = Definition().useTowerPosition, .skipsSubTower = true});
}

void HeatItUpDamageBuff::Expired() {
    Buff(Definition().Mutator(), Definition().lifespanFrames, {.useTowerPosition = Definition().useTowerPosition});
}

void RangeUpTowers::Exhausted() { Buff(Definition().Mutator(), Definition().lifespanFrames, {.useClosest = Definition().useClosest}); }

void SpeedUpTowers::Exhausted() { Buff(Definition().Mutator(), Definition().lifespanFrames, {.useClosest = Definition().useClosest}); }

namespace {

class AddBehaviorToWeaponMutator final : public BehaviorMutator {
public:
    DEFINITION(AddBehaviorToWeaponMutator, BehaviorMutator)
    Array<WeaponBehaviorModel> behaviors;
    bool Mutate(const Model&, Model& model) override {
        for (WeaponModel& weapon : model.GetDescendants<WeaponModel>()) weapon.Append(weapon.behaviors, behaviors);
        return true;
    }
};
DEFINE_MODEL(AddBehaviorToWeaponMutator, "Assets.Scripts.Simulation.Towers.Projectiles.Behaviors") {}

}  // namespace

void AddbehaviorToWeapon::Exhausted() {
    Buff(*MakeMutator<AddBehaviorToWeaponMutator>([&](AddBehaviorToWeaponMutator& m) {
        m.Initialise(Definition().mutationId, true, 1);
        m.behaviors = Definition().behaviors;
    }), Definition().lifespanFrames);
}

// Acid that is there already gets more shots instead.
void AddAcidicMixtureToProjectile::Exhausted() {
    static const Text kAcid = "AcidicMixtureBuff", kPermanentAcid = "AcidicMixturePermaBuff";
    Tower* tower = Target();
    if (!tower) return;
    if (!tower->IsMutatedBy(kAcid)) {
        if (!tower->IsMutatedBy(kPermanentAcid)) tower->AddMutator(Definition().Mutator(), {.useRoundTime = true});
    } else if (Definition().mutationId == kAcid) {
        if (auto* check = tower->entity->GetBehavior<AcidicMixtureCheck>()) check->Refill(Definition().cap);
    }
}

void AddBerserkerBrewToProjectile::Exhausted() {
    Tower* tower = Target();
    if (!tower) return;
    for (Text id : Definition().ignoreMutationsByOrder) if (tower->IsMutatedBy(id)) return;
    tower->AddMutator(Definition().Mutator(), {.time = Definition().lifespanFrames, .useRoundTime = true});
    tower->AddMutator(Definition().Blocker(), {.time = Definition().rebuffBlockTimeFrames, .useRoundTime = true});
}

}  // namespace simulation
