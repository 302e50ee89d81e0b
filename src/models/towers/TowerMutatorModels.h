#pragma once

#include "models/towers/TowerModel.h"

namespace models {

// ---- conditions -----------------------------------------------------------------------------------------------------

// Holds always; the derived ones ask the tower. All conditions of one class count as equal.
class ConditionalModel : public Model {
public:
    DEFINITION(ConditionalModel, Model)
};

// While the selected base tower around an academy is this one, and cheaper.
class CheckAcademyUnderLevelModel final : public ConditionalModel {
public:
    DEFINITION(CheckAcademyUnderLevelModel, ConditionalModel)
    int cost;
    Text towerBaseId;
};

// While a temple of this kind has been given something of the tower set, but less than this worth.
class CheckTempleUnderLevelModel final : public ConditionalModel {
public:
    DEFINITION(CheckTempleUnderLevelModel, ConditionalModel)
    int cost;
    Text towerSet;
    Text templeType;
};

// ---- changes of a tower ---------------------------------------------------------------------------------------------

// A change that a tower's behaviour puts on it, while a condition holds. Durations are in seconds.
class TowerMutatorModel : public Model {
public:
    DEFINITION(TowerMutatorModel, Model)
    Text mutationId;
    Ref<ConditionalModel> conditionalId;  // a condition in spite of its name; absent: always
};

class AddAttackTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(AddAttackTowerMutatorModel, TowerMutatorModel)
    Ref<TowerBehaviorModel> attackModel;  // dropped when it is no AttackModel
    float lifespan;
    int lifespanFrames;

    void FixedValues();
};

class AddBehaviorToTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(AddBehaviorToTowerMutatorModel, TowerMutatorModel)
    float lifespan;
    int lifespanFrames;
    Array<TowerBehaviorModel> behaviors;
};

class AddTowerToTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(AddTowerToTowerMutatorModel, TowerMutatorModel)
    Ref<TowerModel> towerModel;
    float lifespan;
    int lifespanFrames;
};

class DamageTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(DamageTowerMutatorModel, TowerMutatorModel)
    float damage;
    float lifespan;
    int lifespanFrames;
};

class PierceTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(PierceTowerMutatorModel, TowerMutatorModel)
    int pierce;
    float lifespan;
    int lifespanFrames;
};

class ProjectileSizeTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(ProjectileSizeTowerMutatorModel, TowerMutatorModel)
    float sizeModifier;
    float lifespan;
    int lifespanFrames;
};

class ProjectileSpeedTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(ProjectileSpeedTowerMutatorModel, TowerMutatorModel)
    float speedModifier;
    float lifespan;
    int lifespanFrames;
};

class RangeTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(RangeTowerMutatorModel, TowerMutatorModel)
    float rangeIncrease;
    float lifespan;
    int lifespanFrames;
};

class ReloadTimeTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(ReloadTimeTowerMutatorModel, TowerMutatorModel)
    float multiplier;
    float lifespan;
    int lifespanFrames;
};

class WindChanceTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(WindChanceTowerMutatorModel, TowerMutatorModel)
    float windChance;
    float lifespan;
    int lifespanFrames;
};

// ---- how towers carry them ------------------------------------------------------------------------------------------

// Groups are equal when their mutators are, whatever else they hold.
class TowerMutatorGroupModel : public TowerBehaviorModel {
public:
    DEFINITION(TowerMutatorGroupModel, TowerBehaviorModel)
    Array<TowerMutatorModel> mutators;
};

class TempleTowerMutatorGroupModel : public TowerMutatorGroupModel {
public:
    DEFINITION(TempleTowerMutatorGroupModel, TowerMutatorGroupModel)
    int cost;  // the worth to sacrifice of the tower set
    Text towerSet;
};

class TempleTowerMutatorGroupTierOneModel final : public TempleTowerMutatorGroupModel {
public:
    DEFINITION(TempleTowerMutatorGroupTierOneModel, TempleTowerMutatorGroupModel)
};

class TempleTowerMutatorGroupTierTwoModel final : public TempleTowerMutatorGroupModel {
public:
    DEFINITION(TempleTowerMutatorGroupTierTwoModel, TempleTowerMutatorGroupModel)
};

class AcademyTowerMutatorGroupModel final : public TowerMutatorGroupModel {
public:
    DEFINITION(AcademyTowerMutatorGroupModel, TowerMutatorGroupModel)
    int cost;
    Text towerBaseId;
};

}  // namespace models
