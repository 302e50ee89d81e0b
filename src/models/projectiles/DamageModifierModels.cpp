#include "models/projectiles/DamageModifierModels.h"

#include "models/core/Describe.h"
#include "util/TextFormat.h"

namespace models {
namespace {
constexpr const char* kBehaviors = "Assets.Scripts.Models.Towers.Projectiles.Behaviors";
}

DEFINE_MODEL(DamageModifierForQuorbTypeModel, kBehaviors) {
    f.Runs();
    FIELDS(quorbId, damageMultiplier, damageAdditive, includeChildren);
}

DEFINE_MODEL(DamageModifierForModifiersModel, kBehaviors) {
    f.Runs();
    FIELDS(modifier, modifiers, damageMultiplier, damageAddative);
    f.Computes({modifiers});
}

void DamageModifierForModifiersModel::Built() { modifiers = Array<Text>(CommaSeperatedListToStringArray(modifier)); }

DEFINE_MODEL(DamageModifierForTagModel, kBehaviors) {
    f.Runs();
    FIELDS(tag, tags, damageMultiplier, damageAddative, mustIncludeAllTags, applyOverMaxDamage);
    f.Computes({tags});
}

void DamageModifierForTagModel::Built() { tags = Array<Text>(CommaSeperatedListToStringArray(tag)); }

DEFINE_MODEL(DamageModifierUnstableConcoctionModel, kBehaviors) { f.Runs(); }
DEFINE_MODEL(DamageModifierWrathModel, kBehaviors) {
    f.Runs();
    FIELDS(zurThreshold, damage, maxDamageBoost);
}

DEFINE_MODEL(DamagePercentOfMaxModel, kBehaviors) {
    f.Runs();
    FIELDS(percent, tags, damageQuorbsOffscreenOnly);
    f.ComparesNot({damageQuorbsOffscreenOnly});
}

DEFINE_MODEL(DamageInRingRadiusModel, kBehaviors) {
    f.Runs();
    FIELDS(innerRingRadius);
}

DEFINE_MODEL(DamageStrongestEvenlyModel, kBehaviors) {
    f.Runs();
    FIELDS(damage, maxDamageToChildren);
    f.ComparesNot({maxDamageToChildren});
}

}  // namespace models
