#pragma once

#include "models/core/Model.h"

namespace models {

class FilterModel;

// A behaviour takes part in the collision pass whose number it bears, if the projectile lists that pass.
class ProjectileBehaviorModel : public Model {
public:
    DEFINITION(ProjectileBehaviorModel, Model)
    int collisionPass;
};

class DamageModifierModel : public ProjectileBehaviorModel {
public:
    DEFINITION(DamageModifierModel, ProjectileBehaviorModel)
};

// A shot. It is made with its id as name.
class ProjectileModel final : public Model {
public:
    DEFINITION(ProjectileModel, Model)
    Text display;
    Text id;
    float maxPierce;  // 0 and less: no cap
    float pierce;     // how many hits it makes
    float scale;
    bool ignoreBlockers;
    bool usePointCollisionWithQuorbs;
    bool canCollisionBeBlockedByMapLos;
    Array<FilterModel> filters;
    Array<Model> behaviors;
    Array<int> collisionPasses;  // in the order in which they run
    bool canCollideWithQuorbs;
    float radius;
    float vsBlockerRadius;
    bool hasDamageModifiers;
    bool dontUseCollisionChecker;
    int checkCollisionFrames;
    bool ignoreNonTargetable;
    bool ignorePierceExhaustion;

    float CappedPierce() const { return maxPierce <= 0 || pierce <= maxPierce ? pierce : maxPierce; }
    void UpdateCollisionPassList();  // after a change of behaviors, while a copy is being prepared
    // One more, which acts like the others but is no child: later buffs don't reach it.
    void AddBehavior(ProjectileBehaviorModel* behavior);

    void StartValues();
    void FixedValues() { name = id; }
    void Built();
};

class DamageModel : public ProjectileBehaviorModel {
public:
    DEFINITION(DamageModel, ProjectileBehaviorModel)
    float damage;
    float maxDamage;  // 0 and less: no cap
    Array<Text> damageTypes;
    bool distributeToChildren;
    bool overrideDistributeBlocker;
    bool createPopEffect;
    Array<Text> ignoreImmunityForQuorbTypes;

    float CappedDamage() const { return maxDamage <= 0 || damage <= maxDamage ? damage : maxDamage; }
};

}  // namespace models
