/*
 * Describes to the model layer the changes that a tower can be given, the conditions they hang on
 * and the groups that carry them. Each definition lists its fields, then marks where needed which
 * of them are child models, which pair ticks with seconds, and how two instances compare. A group
 * holds its mutators as children, and a mutator may point to a condition through conditionalId.
 * Apart from FixedValues, which clears one field of the wrong type, there is only description
 * here.
 */
#include "models/towers/TowerMutatorModels.h"

#include "models/attacks/AttackModels.h"
#include "models/core/Describe.h"

namespace models {

DEFINE_MODEL(ConditionalModel, "Assets.Scripts.Models.Towers.Mutators.Conditions") { f.Runs(); }

DEFINE_MODEL(CheckAcademyUnderLevelModel, "Assets.Scripts.Models.Towers.Mutators.Conditions.Behaviors") {
    f.Runs();
    FIELDS(cost, towerBaseId);
    // Neither field counts in a comparison, so a check with cost 1000 equals one with cost 2000.
    // Code that must tell them apart has to look at the fields or at the object itself.
    f.ComparesLikeBase();
}

DEFINE_MODEL(CheckTempleUnderLevelModel, "Assets.Scripts.Models.Towers.Mutators.Conditions.Behaviors") {
    f.Runs();
    FIELDS(cost, towerSet, templeType);
    f.ComparesLikeBase();
}

DEFINE_MODEL(TowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Abstract();
    FIELDS(mutationId, conditionalId);
    // The condition is shared, not a child, and is compared by which object it is. Conditions of
    // one class are equal whatever their cost, so a comparison by value would take mutators with
    // limits of 1000 and 2000 for the same.
    f.Shares({conditionalId});
    f.ComparesByIdentity({conditionalId});
}

DEFINE_MODEL(AddAttackTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(attackModel, lifespan, lifespanFrames);
    f.Children({attackModel});
    f.Ticks(lifespanFrames, lifespan);
}

// The field accepts every TowerBehaviorModel, so the type is tested here. Since attackModel is not
// marked as required, readers must be ready for null.
void AddAttackTowerMutatorModel::FixedValues() {
    if (!As<AttackModel>(attackModel)) attackModel = nullptr;
}

DEFINE_MODEL(AddBehaviorToTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, behaviors);
    f.Children({behaviors});
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(AddTowerToTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(towerModel, lifespan, lifespanFrames);
    f.Children({towerModel});
    f.Ticks(lifespanFrames, lifespan);
    // Unlike attackModel above, the tower may not be absent.
    f.Requires({towerModel});
}

DEFINE_MODEL(DamageTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(damage, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(PierceTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(pierce, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(ProjectileSizeTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(sizeModifier, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(ProjectileSpeedTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(speedModifier, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(RangeTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(rangeIncrease, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(ReloadTimeTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(multiplier, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(WindChanceTowerMutatorModel, "Assets.Scripts.Models.Towers.Mutators") {
    f.Runs();
    FIELDS(windChance, lifespan, lifespanFrames);
    f.Ticks(lifespanFrames, lifespan);
}

DEFINE_MODEL(TowerMutatorGroupModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(mutators);
    f.Children({mutators});
}

DEFINE_MODEL(TempleTowerMutatorGroupModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(cost, towerSet);
    f.ComparesLikeBase();
}

// Tier one and tier two add no fields. Only the class tells them apart; cost, towerSet and
// mutators are inherited.
DEFINE_MODEL(TempleTowerMutatorGroupTierOneModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(TempleTowerMutatorGroupTierTwoModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(AcademyTowerMutatorGroupModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(cost, towerBaseId);
    f.ComparesLikeBase();
}

}  // namespace models
