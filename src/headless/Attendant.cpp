/*
 * Looks after the towers of one player while a match runs without anybody at the controls. At set
 * times Step points the cursor at a drop, then goes through the player's own towers: it aims those
 * that need it, uses abilities during rounds and empties banks between them. What it remembers
 * from look to look is whether it is pointing, which towers it has aimed and the heaviest load
 * each has seen, so one Attendant belongs to one match.
 */
#include "headless/Attendant.h"

#include <algorithm>

#include "headless/BestSpot.h"
#include "models/abilities/AbilityModel.h"
#include "models/abilities/ActivationModels.h"
#include "models/abilities/OtherTowerAbilityModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/projectiles/Drops.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/track/Map.h"
#include "simulation/units/Quorb.h"

namespace headless {

using namespace models;
using bridge::AbilityToSimulation;
using bridge::TowerToSimulation;

namespace {

// The fading in IsInTheThickOfIt goes by looks, not by time, so another value here also changes
// how long he remembers.
constexpr int kTicksBetweenLooks = 20;

// Without what costs lives or has to be paid back: that takes judgement.
bool IsForHim(const AbilityToSimulation& ability) {
    const AbilityModel& definition = *ability.model;
    return ability.IsEnabled() && !definition.IsPassive() && definition.livesCost == 0 &&
           !definition.GetDescendant<ImfLoanModel>();
}

}  // namespace

void Attendant::Step() {
    if (match_.GetTime() % kTicksBetweenLooks != 0) return;
    PickUpDrops();
    for (const bridge::TowerHandle& tower : match_.GetAllTowers()) {
        if (tower->owner() != match_.GetInputId()) continue;
        Aim(*tower);
        if (match_.AreRoundsActive()) UseAbilities(*tower);
        if (!match_.AreRoundsActive() && tower->GetBankAmount() > 0) tower->CollectFromBank();
    }
}

void Attendant::PickUpDrops() {
    const std::vector<const simulation::Pickup*> drops = match_.GetFactory<simulation::Pickup>();
    // When the last drop has gone, one more call goes through to set the cursor with false; after
    // that he leaves it alone. From here on isPointing_ holds the new state.
    if (!std::exchange(isPointing_, !drops.empty()) && drops.empty()) return;
    const Vector3 at = drops.empty() ? Vector3::zero : drops.front()->projectile->Position();
    match_.SetCursor(at.x, at.y, isPointing_, true);
}

void Attendant::Aim(const TowerToSimulation& tower) {
    const TargetType aim = tower.TargetType();
    // Each tower is aimed once, even if its target type changes later. One without actionOnCreate
    // is not noted, so it is looked at again.
    if (!aim.actionOnCreate || std::ranges::count(aimed_, tower.id()) > 0) return;
    aimed_.push_back(tower.id());
    match_.ApplyTargetTypeData(tower.id(), aim, FindBusiestRoad(match_));
}

// Of those that ask him to choose, he knows only what to do with oil.
void Attendant::UseAbilities(const TowerToSimulation& tower) {
    const std::vector<AbilityToSimulation> abilities = tower.Abilities();
    // Asked once per tower and look, since each call fades the memory.
    if (abilities.empty() || !IsInTheThickOfIt(tower)) return;
    for (const AbilityToSimulation& ability : abilities) {
        // Without a list every name passes; an empty list lets none pass.
        if (onlyAbilities && std::ranges::count(*onlyAbilities, ability.model->displayName) == 0) continue;
        if (!ability.IsReady() || !IsForHim(ability) || !ability.CanUseAbility()) continue;
        const bool isOil = ability.model->GetDescendant<OverclockModel>();
        if (ability.GetCustomInputClass() && !isOil) continue;
        OnAbility.Raise(tower, ability);
        if (!isOil) ability.Activate();
        else
            ability.ApplyCustomInputData(
                DearestOf(std::get<OverclockCIData>(ability.GetCustomInputData()).validTowerIds));
    }
}

bool Attendant::IsInTheThickOfIt(const TowerToSimulation& tower) {
    constexpr float kMemory = 0.993f, kThick = 0.6f;  // he forgets half in half a minute
    const float health = HealthInRangeOf(tower);
    float& heaviest = heaviest_[tower.id()];
    // After a peak of 100 the next look compares with 99.3, so health must exceed 59.58. Half is
    // forgotten after about 99 looks, or 1970 ticks, counting only looks during rounds.
    heaviest = Max(heaviest * kMemory, health);
    return health > kThick * heaviest;
}

float Attendant::HealthInRangeOf(const TowerToSimulation& tower) const {
    const Ref<TowerModel> form = tower.Def();
    const Vector2 at = tower.GetSimPosition().ToVector2();
    const bool isEverywhere = ReachesTheWholeMap(*form);
    float health = 0;
    for (const simulation::Quorb* unit : match_.GetFactory<simulation::Quorb>()) {
        // A tower that reaches everywhere still counts only units that are on the map. For the
        // others, squared distances are compared, which saves the root.
        const bool isInRange = isEverywhere ? simulation::Map::IsPointOnMap(unit->Position())
                                            : unit->Position().DistanceSquared2(at) < form->range * form->range;
        if (isInRange) health += static_cast<float>(unit->GetModifiedTotalLeakDamage());
    }
    return health;
}

int Attendant::DearestOf(const std::vector<int>& towerIds) const {
    // Compares by worth but returns the id, the first one if several are worth the same. The list
    // must not be empty.
    return std::ranges::max(towerIds, {}, [&](int id) { return match_.GetTower(id)->worth(); });
}

}  // namespace headless
