#pragma once

#include "models/towers/TowerModel.h"

namespace models {

// ---- conditions -----------------------------------------------------------------------------------------------------

// A condition. This one always holds, those below ask the tower. Two conditions of one class count as equal.
class ConditionalModel : public Model {
public:
    DEFINITION(ConditionalModel, Model)
};

// If BaseTowersInRadiusModel has picked this kind of tower, and those are worth less than this.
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

// A change of a tower that a TowerMutatorGroupModel brings. It lasts: lifespan does nothing in the classes below.
class TowerMutatorModel : public Model {
public:
    DEFINITION(TowerMutatorModel, Model)
    Text mutationId;
    Ref<ConditionalModel> conditionalId;  // whether it comes, in spite of its name; absent: always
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
    float sizeModifier;  // the share that is added
    float lifespan;
    int lifespanFrames;
};

class ProjectileSpeedTowerMutatorModel final : public TowerMutatorModel {
public:
    DEFINITION(ProjectileSpeedTowerMutatorModel, TowerMutatorModel)
    float speedModifier;  // the share that is added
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
    float multiplier;  // share of the seconds from shot to shot that is saved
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
    int cost;  // it comes if so much of the tower set was sacrificed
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

// Comes if the kind of tower that BaseTowersInRadiusModel has picked is this one, and worth as much.
class AcademyTowerMutatorGroupModel final : public TowerMutatorGroupModel {
public:
    DEFINITION(AcademyTowerMutatorGroupModel, TowerMutatorGroupModel)
    int cost;
    Text towerBaseId;  // none: each kind that no other group of the tower names
};

}  // namespace models
