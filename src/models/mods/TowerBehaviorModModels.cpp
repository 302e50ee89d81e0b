/*
 * Adds, removes and swaps parts of a tower, and changes its shot counts and drawn sizes. The
 * methods walk the tower's descendants and replace behaviour or filter arrays with new ones that
 * have an element more or less. Parts that a modifier carries as templates are cloned where each
 * owner needs its own copy, and used directly where one object serves all. Matching by target
 * differs from method to method: some want the whole name, some an ending, and some ignore it.
 * Sizes of displays and effects go through one shared formula, Rescaled.
 */
#include "models/mods/TowerBehaviorModModels.h"

#include <algorithm>

#include "models/abilities/AbilityModel.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/FiringModels.h"
#include "models/weapons/ShotModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {

// ---- behaviours that come and go ------------------------------------------------------------------------------------

DEFINE_MODEL(PaintStripperModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(filteredRemoveQuorbModifiers, blacklistTags, whitelistTags);
    f.Shares({filteredRemoveQuorbModifiers});
}

void PaintStripperModModel::MutateTower(TowerModel& tower, Text) {
    const std::vector<Text> blacklist = SplitAtCommas(blacklistTags);
    const std::vector<Text> whitelist = SplitAtCommas(whitelistTags);
    // Generic in both arguments because it compares tags with tags below, and also held filters
    // with plain pointers, where it is identity that counts and not an equal tag.
    const auto isAmong = [](const auto& list, const auto& wanted) {
        return std::any_of(list.begin(), list.end(), [&](const auto& entry) { return entry == wanted; });
    };
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) {
        if (projectile.id != "StripExplosion") continue;
        // Collected before the arrays change, as the later step on the filter behaviours needs the
        // same set.
        std::vector<Ref<FilterOutTagModel>> own;
        for (FilterOutTagModel& filter : projectile.GetDescendants<FilterOutTagModel>()) own.push_back(&filter);
        tower.behaviors = tower.behaviors.Without([&](Model* behavior) { return isAmong(own, behavior); });

        // Runs before the new cleanse is attached, so the blacklist tags reach only the cleanses
        // the projectile already had.
        for (RemoveQuorbModifiersModel& cleanse : projectile.GetDescendants<RemoveQuorbModifiersModel>()) {
            for (Text tag : blacklist) cleanse.blacklistTagModFilter.Add(tag);
            cleanse.hasBeenModded = true;
        }
        // Each explosion gets its own clone. Adding the tags to the template itself would pile
        // them up from one projectile to the next and change the modifier.
        const Ref<RemoveQuorbModifiersModel> filtered = models::Clone(*filteredRemoveQuorbModifiers);
        for (Text tag : whitelist) filtered->whitelistTagModFilter.Add(tag);
        filtered->hasBeenModded = true;
        projectile.behaviors = AddElementToArray(projectile.behaviors, filtered);

        // Drops only tag filters whose tag is on the whitelist. Filters of other kinds, and tag
        // filters with other tags, stay.
        projectile.filters = projectile.filters.Without([&](FilterModel* filter) {
            const auto* out = As<FilterOutTagModel>(filter);
            return out && isAmong(whitelist, out->tag);
        });
        for (ProjectileFilterModel& behavior : projectile.GetDescendants<ProjectileFilterModel>()) {
            // Broader than the step above: every tag filter collected at the start goes, whatever
            // its tag.
            behavior.filters = behavior.filters.Without([&](FilterModel* filter) { return isAmong(own, filter); });
        }
        // Comes last, because the list has to be worked out from the behaviours and filters as
        // they are after the changes.
        projectile.UpdateCollisionPassList();
    }
}

DEFINE_MODEL(RemoveAbilityModModel, "Assets.Scripts.Models.Towers.Mods") {}

void RemoveAbilityModModel::MutateTower(TowerModel& tower, Text target) {
    // Gathered first and removed in a second loop, so the tower is not changed while its
    // descendants are being walked. The Refs hold on to the abilities until both removals are
    // done.
    std::vector<Ref<AbilityModel>> leaving;
    for (AbilityModel& ability : tower.GetDescendants<AbilityModel>()) {
        if (target.IsNullOrEmpty() || ability.name == target) leaving.push_back(&ability);
    }
    for (const Ref<AbilityModel>& ability : leaving) {
        tower.behaviors = RemoveElementFromArray(tower.behaviors, ability.Get());
        // The ability has to leave the tower's child dependants as well as its behaviours, or the
        // tower would still refer to it.
        tower.RemoveChildDependant(ability.Get());
    }
}

DEFINE_MODEL(RemoveFilterOutTagModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(tagID); }

void RemoveFilterOutTagModModel::MutateTower(TowerModel& tower, Text target) {
    // The target picks the filter behaviours, not single filters. Within each, a filter goes if it
    // is one of the two kinds below and its tag equals tagID exactly.
    ForEachTarget<ProjectileFilterModel>(tower, target, [&](ProjectileFilterModel& behavior) {
        behavior.filters = behavior.filters.Without([&](FilterModel* filter) {
            const auto* out = As<FilterOutTagModel>(filter);
            const auto* byDamage = As<FilterQuorbIfDamageTypeModel>(filter);
            return (out && out->tag == tagID) || (byDamage && byDamage->tag == tagID);
        });
    });
}

DEFINE_MODEL(SetHeroLevelOnPlaceModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(level); }

void SetHeroLevelOnPlaceModModel::MutateTower(TowerModel& tower, Text target) {
    // Both conditions must hold, so a target that matches an ordinary tower has no effect. The
    // target may list several names separated by commas.
    if (!tower.IsHero() || !HasTargetName(tower.name, CommaSeperatedListToStringArray(target))) return;
    tower.behaviors = AddElementToArray(
        tower.behaviors, Make<SetHeroLevelOnPlaceModel>(tower.name + "HeroLevelMod",
                                                        [&](SetHeroLevelOnPlaceModel& m) { m.level = level; }));
}

DEFINE_MODEL(StrikeDownTheFalseModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(script);
    f.Shares({script});
    f.Requires({script});
}

void StrikeDownTheFalseModModel::MutateTower(TowerModel& tower, Text target) {
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) {
        // The script is added without cloning, so all matching projectiles refer to one object and
        // a later change to it shows in all of them.
        if (target.IsNullOrEmpty() || projectile.name == target)
            projectile.behaviors = AddElementToArray(projectile.behaviors, script);
    }
}

DEFINE_MODEL(TargetedPineapplesModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(checkAirUnitOverTrackScript);
    f.Shares({checkAirUnitOverTrackScript});
    // The clone below dereferences the script without a check, so it has to be present.
    f.Requires({checkAirUnitOverTrackScript});
}

void TargetedPineapplesModModel::MutateTower(TowerModel& tower, Text target) {
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) {
        // Matches the end of the weapon's name. An empty target fits every weapon, since every
        // text ends with an empty one.
        if (!weapon.name.View().ends_with(target.View())) continue;
        const bool hasOne =
            std::any_of(weapon.behaviors.begin(), weapon.behaviors.end(),
                        [](WeaponBehaviorModel* behavior) { return As<CheckAirUnitOverTrackModel>(behavior); });
        // A weapon that already has the check is left alone, so running this twice adds nothing
        // more. Each weapon gets its own clone.
        if (!hasOne)
            weapon.behaviors = AddElementToArray(weapon.behaviors, models::Clone(*checkAirUnitOverTrackScript));
    }
}

DEFINE_MODEL(TowerSellModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(mutltiplier, additional, charges); }

// Adds a new behaviour and does not look for an existing one, so two such modifiers leave two
// behaviours, each with its own figures.
void TowerSellModModel::MutateTower(TowerModel& tower, Text) {
    tower.behaviors = AddElementToArray(tower.behaviors, Make<TowerSellModel>(name, [&](TowerSellModel& m) {
                                            m.multiplier = mutltiplier;
                                            m.additional = additional;
                                            m.charges = charges;
                                        }));
}

DEFINE_MODEL(TowerXpModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(multiplier); }

void TowerXpModModel::MutateTower(TowerModel& tower, Text) {
    tower.behaviors = AddElementToArray(
        tower.behaviors,
        Make<TransformTowerXpModel>(name, [&](TransformTowerXpModel& m) { m.multiplier = multiplier; }));
}

// ---- number of shots ------------------------------------------------------------------------------------------------

DEFINE_MODEL(AlternateArcModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(increase, shotCount);
    f.Counts({shotCount});
}

// Here the target must end with the weapon's whole name. In other modifiers it is the name that ends with the target.
void AlternateArcModModel::MutateTower(TowerModel& tower, Text target) {
    for (WeaponModel& weapon : tower.GetDescendants<WeaponModel>()) {
        // With the target "Tower_Spread" a weapon named "Spread" is taken. With the target
        // "Spread" a weapon named "Tower_Spread" is passed over. An empty target takes all
        // weapons.
        if (!target.IsNullOrEmpty() && !target.View().ends_with(weapon.name.View())) continue;
        Ref<ArcEmissionModel> arc;
        // The clone leaves the regular shot as it is: an arc of 3 with an increase of 2 gives 5
        // for the alternate shot only. A weapon without an arc emission still gets the behaviour,
        // with its emission left empty.
        if (const auto* regular = weapon.GetChild<ArcEmissionModel>()) {
            arc = models::Clone(*regular);
            arc->name = "mod";
            arc->SetCount(arc->Count + increase);
        }
        weapon.behaviors =
            AddElementToArray(weapon.behaviors, Make<AlternateProjectileModel>(name, [&](AlternateProjectileModel& m) {
                                  // The alternate shot uses the weapon's own projectile model, not
                                  // a copy, so changes to that model apply to both kinds of shot.
                                  m.projectile = weapon.GetChild<ProjectileModel>();
                                  m.emissionModel = arc;
                                  m.interval = shotCount;
                                  m.alternateAnimation = -1;
                              }));
    }
}

DEFINE_MODEL(EmissionArcCountModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(additionalCount);
    f.Counts({additionalCount});
}

// Raises every arc in the tower, whichever weapon it belongs to; the target plays no part.
void EmissionArcCountModModel::MutateTower(TowerModel& tower, Text) {
    for (ArcEmissionModel& arc : tower.GetDescendants<ArcEmissionModel>()) arc.SetCount(arc.Count + additionalCount);
}

DEFINE_MODEL(EmissionRandomCountModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(additionalCount);
    f.Counts({additionalCount});
}

void EmissionRandomCountModModel::MutateTower(TowerModel& tower, Text) {
    for (RandomEmissionModel& emission : tower.GetDescendants<RandomEmissionModel>()) emission.count += additionalCount;
}

// ---- size -----------------------------------------------------------------------------------------------------------

namespace {

// The scale stands for another value, a range for instance. That value is changed, and the scale grows by as much.
// Without such a value it stays as it is.
template <class Mod>
float Rescaled(float scale, const Mod& mod) {
    // Example: a scale of 0.5 with a reverse multiplier of 80 stands for 40. With a multiplier of
    // 1 and an addition of 10 that becomes 50, and the scale becomes 0.5 * 50 / 40 = 0.625.
    const float value = scale * mod.scaleReverseToBaseValueMultiplier;
    // Guards the division below. The value is zero when either the scale or the reverse multiplier
    // is zero.
    if (value == 0) return scale;
    return scale * (value * mod.baseValueMultiplier + mod.baseValueAdditive) / value;
}

}  // namespace

DEFINE_MODEL(DisplayModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(scaleReverseToBaseValueMultiplier, baseValueAdditive, baseValueMultiplier);
}

// Starts from the present scale, so repeated use builds up: with the figures in Rescaled's
// example, a second run takes 0.625 to 0.75.
void DisplayModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<DisplayModel>(tower, target,
                                [&](DisplayModel& display) { display.scale = Rescaled(display.scale, *this); });
}

DEFINE_MODEL(EffectModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(scaleReverseToBaseValueMultiplier, baseValueAdditive, baseValueMultiplier);
}

// Rescaled reads its three figures by name from either class, so a renamed field in one of them
// would stop it compiling.
void EffectModModel::MutateTower(TowerModel& tower, Text target) {
    ForEachTarget<EffectModel>(tower, target,
                               [&](EffectModel& effect) { effect.scale = Rescaled(effect.scale, *this); });
}

}  // namespace models
