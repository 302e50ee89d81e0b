#pragma once

#include "models/projectiles/ProjectileModel.h"

// What a hit adds to its damage. Only the added amounts count: the multipliers have no effect.
namespace models {

class DamageModifierForQuorbTypeModel final : public DamageModifierModel {
public:
    DEFINITION(DamageModifierForQuorbTypeModel, DamageModifierModel)
    Text quorbId;
    float damageMultiplier;
    float damageAdditive;
    bool includeChildren;  // units with that tag, too
};

class DamageModifierForModifiersModel final : public DamageModifierModel {
public:
    DEFINITION(DamageModifierForModifiersModel, DamageModifierModel)
    Text modifier;          // list; a part of the name of any behaviour of the unit
    Array<Text> modifiers;  // its pieces
    float damageMultiplier;
    float damageAddative;

    void Built();
};

class DamageModifierForTagModel final : public DamageModifierModel {
public:
    DEFINITION(DamageModifierForTagModel, DamageModifierModel)
    Text tag;          // list; absent: every unit
    Array<Text> tags;  // its pieces
    float damageMultiplier;
    float damageAddative;
    bool mustIncludeAllTags;
    bool applyOverMaxDamage;

    void Built();
};

// The amount comes from UnstableConcoctionSplashModel.
class DamageModifierUnstableConcoctionModel final : public DamageModifierModel {
public:
    DEFINITION(DamageModifierUnstableConcoctionModel, DamageModifierModel)
};

// The more health there is on the map, the more damage.
class DamageModifierWrathModel final : public DamageModifierModel {
public:
    DEFINITION(DamageModifierWrathModel, DamageModifierModel)
    int zurThreshold;  // the damage is added once for every so many lives that the units could take
    int damage;
    int maxDamageBoost;
};

class DamagePercentOfMaxModel final : public DamageModifierModel {
public:
    DEFINITION(DamagePercentOfMaxModel, DamageModifierModel)
    float percent;     // of the unit's full health, as a fraction
    Array<Text> tags;  // all of which it has
    bool damageQuorbsOffscreenOnly;
};

// Damage that spares the middle.
class DamageInRingRadiusModel final : public DamageModel {
public:
    DEFINITION(DamageInRingRadiusModel, DamageModel)
    float innerRingRadius;  // as a fraction of the projectile's radius
};

// When the shot ends, it shares this damage out among the most dangerous units in reach.
class DamageStrongestEvenlyModel final : public ProjectileBehaviorModel {
public:
    DEFINITION(DamageStrongestEvenlyModel, ProjectileBehaviorModel)
    float damage;
    float maxDamageToChildren;  // for what comes out of them and for weaker ones
};

}  // namespace models
