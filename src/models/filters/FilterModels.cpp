/*
 * Describes the fields of the filters and prepares what they compare with. Where a filter takes a
 * comma list as text, Built() splits it once into an array, and FilterWithTagModel turns its tag
 * into flags in the same way. These derived fields are named in Computes() and do not follow a
 * later change of their source text until Built() runs again. The decision about a unit is not
 * made here, except that PassesThrough() tells whether a damage filter applies at all.
 */
#include "models/filters/FilterModels.h"

#include "models/core/Describe.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/TextFormat.h"

namespace models {

DEFINE_MODEL(FilterModel, "Assets.Scripts.Models.Towers.Filters") { f.Abstract(); }

DEFINE_MODEL(FilterAllModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterAllExceptTargetModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterCollisionWhileMovingModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterOfftrackModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterOnlyCamoInModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterTargetAngleModel, "Assets.Scripts.Models.Towers.Filters") {
    f.KeepsName();
    f.Runs();
    FIELDS(fieldOfView, baseTowerRotationOffset);
}

DEFINE_MODEL(FilterAlternateWeaponTargetAngleModel, "Assets.Scripts.Models.Towers.Filters") {
    f.KeepsName();
    f.Runs();
    FIELDS(fieldOfView, baseTowerRotationOffset);
}

DEFINE_MODEL(FilterQuorbIfDamageTypeModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(tag, damageType, tags, passThrough, allowOverrideDamageModifiers, damageTypes, damageModel);
    f.Children({damageModel});
    f.Computes({tags, passThrough, damageTypes});
}

// The order matters: PassesThrough() reads damageTypes when there is no damageModel, so that array
// has to be filled before the last line.
void FilterQuorbIfDamageTypeModel::Built() {
    tags = Array<Text>(CommaSeperatedListToStringArray(tag));
    damageTypes = Array<Text>(CommaSeperatedListToStringArray(damageType));
    passThrough = PassesThrough();
}

// The whole text is looked for, so a list of several types never matches.
bool FilterQuorbIfDamageTypeModel::PassesThrough() const {
    // The damage model's own types win over the damageTypes array when there is a model. If
    // damageType is "X" and the types hold "X", the result is false and the filter applies; if
    // they hold only "Y", it is true.
    return !(damageModel ? damageModel->damageTypes : damageTypes).Contains(damageType);
}

DEFINE_MODEL(FilterGlueLevelModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(glueLevel);
}

DEFINE_MODEL(FilterInvisibleModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(isActive, ignoreBroadPhase);
}

DEFINE_MODEL(FilterInvisibleSubIntelModel, "Assets.Scripts.Models.Towers.Filters") { f.Runs(); }

DEFINE_MODEL(FilterRozuModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(flip);
}

DEFINE_MODEL(FilterMutatedTargetModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(mutationId, mutationIds);
    f.Computes({mutationIds});
}

void FilterMutatedTargetModel::Built() { mutationIds = Array<Text>(CommaSeperatedListToStringArray(mutationId)); }

// Here damageModel is required, whereas FilterQuorbIfDamageTypeModel can fall back on its own
// list. Only mutationId is split; damageType stays one text.
DEFINE_MODEL(FilterMutatedTargetIfDamageIsTypeModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(mutationId, mutationIds, damageType, damageModel);
    f.Children({damageModel});
    f.Computes({mutationIds});
    f.Requires({damageModel});
}

void FilterMutatedTargetIfDamageIsTypeModel::Built() {
    mutationIds = Array<Text>(CommaSeperatedListToStringArray(mutationId));
}

// The order of mutationOverideOrder carries meaning, as it ranks the effects, so sorting it would
// change the filter. Since mutationId has no effect, it is left out of comparisons.
DEFINE_MODEL(FilterOveridingMutatedTargetModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(mutationId, mutationOverideOrder, highestPriorityMutationId, defaultMutationId);
    f.Forgets({mutationId});
    f.ComparesNot({mutationId});
    f.ComparesByContent({mutationOverideOrder});
}

DEFINE_MODEL(FilterOutQuorbModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(quorbId);
}

DEFINE_MODEL(FilterOutOffscreenModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(includeQuorbRadius);
}

DEFINE_MODEL(FilterOutTagModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(tag, disableWhenSupportMutatorIDs);
}

DEFINE_MODEL(FilterWithTagModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(rozuTag, camoTag, growTag, fortifiedTag, tag, inclusive);
    f.Computes({rozuTag, camoTag, growTag, fortifiedTag});
}

// The whole tag is compared, so at most one flag becomes true: "Camo" sets camoTag alone. Any
// other tag, or a list such as "Camo,Grow", leaves all four false, and then only the text in tag
// tells what is meant. The carriers' tag is the plural "Rozus", although the flag is called
// rozuTag.
void FilterWithTagModel::Built() {
    rozuTag = tag == "Rozus";
    camoTag = tag == "Camo";
    growTag = tag == "Grow";
    fortifiedTag = tag == "Fortified";
}

DEFINE_MODEL(FilterWithTagsModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(tags, inclusive);
    f.ComparesByContent({tags});
}

DEFINE_MODEL(FilterWithChanceModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(filterChance);
}

DEFINE_MODEL(FilterWithImmunityModel, "Assets.Scripts.Models.Towers.Filters") {
    f.Runs();
    FIELDS(damageType);
}

}  // namespace models
