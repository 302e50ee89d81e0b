#pragma once

#include "models/core/Model.h"

namespace models {

class FilterModel;

// When the shot hits, its behaviours act in the order of ProjectileModel::collisionPasses: first those with the first
// number, and so on. Those with a number that is not listed do nothing.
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
    bool ignoreBlockers;                 // obstacles don't stop it
    bool usePointCollisionWithQuorbs;    // it has to reach the middle of a unit, and not just its edge
    bool canCollisionBeBlockedByMapLos;  // hits nothing behind an obstacle
    Array<FilterModel> filters;
    Array<Model> behaviors;
    Array<int> collisionPasses;  // in the order in which they run
    bool canCollideWithQuorbs;
    float radius;
    float vsBlockerRadius;         // of what hits obstacles
    bool hasDamageModifiers;       // without this its DamageModifierModels do nothing
    bool dontUseCollisionChecker;  // it hits only what one of its behaviours makes it hit
    int checkCollisionFrames;      // ticks from one look for units to the next
    bool ignoreNonTargetable;      // also hits units that nobody can aim at, in a tunnel for instance
    bool ignorePierceExhaustion;   // it does not end without pierce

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
    float maxDamage;  // with modifiers; 0 and less: no cap
    Array<Text> damageTypes;
    bool distributeToChildren;       // what is left goes on into what comes out of the unit, if that allows it,
    bool overrideDistributeBlocker;  // and in any case with this
    bool createPopEffect;
    Array<Text> ignoreImmunityForQuorbTypes;  // base ids of units

    float CappedDamage() const { return maxDamage <= 0 || damage <= maxDamage ? damage : maxDamage; }
};

}  // namespace models
