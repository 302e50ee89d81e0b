/*
 * Describes attacks and the base classes of their behaviors, and works out range buffs.
 * AddShareOfRange uses SameAttack to pair each attack of a changed tower with its unbuffed twin.
 */
#include "models/attacks/AttackModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

DEFINE_MODEL(AttackBehaviorModel, "Assets.Scripts.Models.Towers.Behaviors.Attack") { f.Abstract(); }

DEFINE_MODEL(AttackModel, "Assets.Scripts.Models.Towers.Behaviors.Attack") {
    f.RunsOnOwnEntity();
    FIELDS(weapons, behaviors, range, targetProvider, offsetX, offsetY, offsetZ, attackThroughWalls, fireWithoutTarget,
           framesBeforeRetarget, addsToSharedGrid, sharedGridRange);
    f.Children({behaviors, weapons});
    // The provider is shared and not a child, and is compared by which object it is, not by its
    // contents.
    f.Shares({targetProvider});
    f.ComparesByIdentity({targetProvider});
}

// Matches by name alone, and the first match wins if names repeat. The result points into base and
// is not the caller's to free.
const AttackModel* SameAttack(const Model& base, const AttackModel& attack) {
    for (AttackModel& own : base.GetDescendants<AttackModel>())
        if (own.name == attack.name) return &own;
    return nullptr;
}

// Takes the share from base, never from the range reached so far: with a base range of 40, two
// buffs of 0.1 give 44 and then 48, not 48.4. So base must be the tower without buffs. An attack
// with no namesake in base keeps its range.
void AddShareOfRange(const TowerModel& base, TowerModel& changed, float share) {
    changed.range += base.range * share;
    for (AttackModel& attack : changed.GetDescendants<AttackModel>()) {
        if (const AttackModel* unbuffed = SameAttack(base, attack)) attack.range += unbuffed->range * share;
    }
}

DEFINE_MODEL(AttackAirUnitModel, "Assets.Scripts.Models.Towers.Behaviors.Attack") {
    f.RunsOnOwnEntity();
    FIELDS(displayAirUnitModel);
    f.Shares({displayAirUnitModel});
    f.ComparesLikeBase();
}

DEFINE_MODEL(AttackFilterModel, "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors") {
    f.Runs();
    FIELDS(filters);
    f.Children({filters});
}

DEFINE_MODEL(TargetSupplierModel, "Assets.Scripts.Models.Towers.Behaviors.Attack.Behaviors") {
    f.Abstract();
    FIELDS(isOnSubTower);
}

}  // namespace models
