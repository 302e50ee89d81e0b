/*
 * Describes what changes the damage of a hit, by kind of unit, tag, health or distance. Where
 * units are chosen by a written list, the list is stored as one text and split once in Built(), so
 * hits can use the finished pieces.
 */
#include "models/projectiles/DamageModifierModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "util/TextFormat.h"

namespace models {

DEFINE_MODEL(DamageModifierForQuorbTypeModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(quorbId, damageMultiplier, damageAdditive, includeChildren);
}

DEFINE_MODEL(DamageModifierForModifiersModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(modifier, modifiers, damageMultiplier, damageAddative);
    f.Computes({modifiers});
}

// The pieces are not kept in step: after a later change to modifier, Built() must run again.
void DamageModifierForModifiersModel::Built() { modifiers = Array<Text>(CommaSeperatedListToStringArray(modifier)); }

DEFINE_MODEL(DamageModifierForTagModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(tag, tags, damageMultiplier, damageAddative, mustIncludeAllTags, applyOverMaxDamage);
    f.Computes({tags});
}

void DamageModifierForTagModel::Built() { tags = Array<Text>(CommaSeperatedListToStringArray(tag)); }

DEFINE_MODEL(DamageModifierUnstableConcoctionModel, kProjectileBehaviors) { f.Runs(); }
DEFINE_MODEL(DamageModifierWrathModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(zurThreshold, damage, maxDamageBoost);
}

DEFINE_MODEL(DamagePercentOfMaxModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(percent, tags, damageQuorbsOffscreenOnly);
    // Two definitions that differ in this flag alone count as equal, so equality does not prove
    // that they act alike.
    f.ComparesNot({damageQuorbsOffscreenOnly});
}

DEFINE_MODEL(DamageInRingRadiusModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(innerRingRadius);
}

DEFINE_MODEL(DamageStrongestEvenlyModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(damage, maxDamageToChildren);
    // Likewise, a differing limit for children goes unnoticed when two definitions are compared.
    f.ComparesNot({maxDamageToChildren});
}

}  // namespace models
