/*
 * Changes what a tower's shots do to units: damage numbers, damage types, immunities, and effects
 * such as freezes, slows and knockback. Each MutateTower walks the models beneath the tower and
 * writes into them in place, without touching the mod's own fields. Some narrow the walk by the
 * target text, others by ids or tags of their own, and some take everything of their kind. Where a
 * value is added to the present one, a second call adds it again.
 */
#include "models/mods/TowerDamageModModels.h"

#include <algorithm>
#include <string>

#include "models/core/Describe.h"
#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

namespace models {
namespace {

template <class T>
bool Contains(const std::vector<T>& values, const T& value) {
    return std::find(values.begin(), values.end(), value) != values.end();
}

}  // namespace

// ---- damage ---------------------------------------------------------------------------------------------------------

DEFINE_MODEL(DamageIncreaseModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount, optionalDamageScriptIds); }

// The target plays no part; the mod's own list of names does the picking. With the list "A,B" and
// amount 2, damage models named exactly A or B go from 1 to 3 and the rest stay at 1.
void DamageIncreaseModModel::MutateTower(TowerModel& tower, Text) {
    const bool all = optionalDamageScriptIds == "";  // absent, or nothing but commas, picks none
    const std::vector<Text> ids = CommaSeperatedListToStringArray(optionalDamageScriptIds);
    for (DamageModel& damage : tower.GetDescendants<DamageModel>())
        if (all || Contains(ids, damage.name)) damage.damage += amount;
}

DEFINE_MODEL(DamageModifierForQuorbTypeModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(percentMultiplierOverride, percentBonus, additiveBonus, withTag);
}

void DamageModifierForQuorbTypeModModel::ModDamageModel(DamageModifierForQuorbTypeModel& modifier) const {
    // The bonus is a share of the present multiplier: 2 with a percentBonus of 0.5 becomes 3.
    modifier.damageMultiplier += modifier.damageMultiplier * percentBonus;
    modifier.damageAdditive += additiveBonus;
    // Comes last so that it wins over the bonus above; the additive part stays raised either way.
    // As 0 stands for no override, a multiplier of 0 can't be set through this field.
    if (percentMultiplierOverride != 0) modifier.damageMultiplier = percentMultiplierOverride;
}

void DamageModifierForQuorbTypeModModel::MutateTower(TowerModel& tower, Text target) {
    const std::vector<Text> pieces = SplitAtCommas(target);
    for (DamageModifierForQuorbTypeModel& modifier : tower.GetDescendants<DamageModifierForQuorbTypeModel>()) {
        // Each piece of the target is compared with the end of the name, not with the whole of it.
        // any_of asks for one match, so a modifier that fits several pieces is still changed only
        // once.
        const auto endsName = [&](Text piece) { return modifier.name.View().ends_with(piece.View()); };
        if (std::any_of(pieces.begin(), pieces.end(), endsName)) ModDamageModel(modifier);
    }
}

DEFINE_MODEL(DamageModifierForTagModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(quorbTag, multiplierAdditive, addative);
}

// Works in two passes: first it raises modifiers that already carry the tag, and only if there
// were none does it give new ones to the shots. Both passes use the same target, once against
// modifiers and once against projectiles.
void DamageModifierForTagModModel::MutateTower(TowerModel& tower, Text target) {
    bool found = false;
    ForEachTarget<DamageModifierForTagModel>(tower, target, [&](DamageModifierForTagModel& modifier) {
        if (modifier.tag != quorbTag) return;
        modifier.damageMultiplier += multiplierAdditive;
        modifier.damageAddative += addative;
        found = true;
    });
    // One raised modifier is enough to end here for the whole tower, so other projectiles without
    // the tag's modifier don't get one.
    if (found) return;
    ForEachTarget<ProjectileModel>(tower, target, [&](ProjectileModel& projectile) {
        projectile.AddBehavior(Make<DamageModifierForTagModel>(projectile.name, [&](DamageModifierForTagModel& m) {
                                   m.tag = quorbTag;
                                   // A multiplier of 1 is the neutral start. With
                                   // multiplierAdditive 0.5 a new modifier gets 1.5, the same as a
                                   // present one of 1 that was raised.
                                   m.damageMultiplier = multiplierAdditive + 1;
                                   m.damageAddative = addative;
                               }).Get());
    });
}

DEFINE_MODEL(DamageOverTimeModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(timeReductionAmount, damageIncreaseAmount, damageTypeChange);
}

void DamageOverTimeModModel::MutateTower(TowerModel& tower, Text) {
    for (DamageOverTimeModel& damage : tower.GetDescendants<DamageOverTimeModel>()) {
        // The floor keeps the interval above zero: 0.5 less 0.2 gives 0.3, but 0.1 less 0.2 gives
        // 0.05.
        damage.SetInterval(Max(damage.interval - timeReductionAmount, 0.05f));
        damage.damage += damageIncreaseAmount;
        // Replaces the whole list, so damage with several types is left with this one.
        if (!damageTypeChange.IsNullOrEmpty()) damage.damageTypes = {damageTypeChange};
    }
}

// ---- types and immunities -------------------------------------------------------------------------------------------

DEFINE_MODEL(DamageTypeImmunityModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(removeDamageImunity); }

// Drops every type whose name contains the text. With "B", the types AB, BC and CD shrink to CD.
void DamageTypeImmunityModModel::MutateTower(TowerModel& tower, Text) {
    for (DamageTypeImunityModel& immunity : tower.GetDescendants<DamageTypeImunityModel>()) {
        std::vector<Text> remaining;
        for (Text type : immunity.damageTypes)
            if (!type.Contains(removeDamageImunity)) remaining.push_back(type);
        // A shorter list means that something was dropped; otherwise the present array is left as
        // it is. If all types match, an empty array is stored.
        if (static_cast<int>(remaining.size()) < immunity.damageTypes.Length())
            immunity.damageTypes = Array<Text>(remaining);
    }
}

DEFINE_MODEL(DamageTypeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(damageType, onlyChangeIfCurrentIs); }

void DamageTypeModModel::MutateTower(TowerModel& tower, Text target) {
    const std::vector<Text> current = CommaSeperatedListToStringArray(onlyChangeIfCurrentIs);
    // Generic, because direct damage and damage over time are separate classes that both have
    // damageTypes.
    const auto change = [&](auto& damage) {
        // One shared type is enough. With the condition "A,B", damage of types B and C passes and
        // ends up with damageType alone.
        const bool passes = current.empty() || std::any_of(current.begin(), current.end(), [&](Text type) {
                                return damage.damageTypes.Contains(type);
                            });
        if (passes) damage.damageTypes = {damageType};
    };
    ForEachTarget<DamageModel>(tower, target, change);
    ForEachTarget<DamageOverTimeModel>(tower, target, change);
}

DEFINE_MODEL(IgnoreImmunityForQuorbTypeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(quorbTypes); }

void IgnoreImmunityForQuorbTypeModModel::MutateTower(TowerModel& tower, Text target) {
    const auto change = [&](auto& damage) {
        // Adds to the types already ignored instead of replacing them.
        damage.ignoreImmunityForQuorbTypes = CombineArrays(damage.ignoreImmunityForQuorbTypes, quorbTypes);
    };
    ForEachTarget<DamageModel>(tower, target, change);
    ForEachTarget<DamageOverTimeModel>(tower, target, change);
}

// ---- status effects -------------------------------------------------------------------------------------------------

DEFINE_MODEL(AddBehaviourToQuorbMutationModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(mutationId); }

// The id grows with each call: "ab" with "X" becomes "abX", then "abXX".
void AddBehaviourToQuorbMutationModModel::MutateTower(TowerModel& tower, Text) {
    for (AddBehaviorToQuorbModel& add : tower.GetDescendants<AddBehaviorToQuorbModel>())
        add.mutationId = add.mutationId + mutationId;
}

DEFINE_MODEL(CeramicShockModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(slowModelToUse);
    f.Shares({slowModelToUse});
    f.Requires({slowModelToUse});
}

// Every projectile is handed the same slow model, not one made for it. Get is used without a
// check, so slowModelToUse must be set.
void CeramicShockModModel::MutateTower(TowerModel& tower, Text) {
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>())
        projectile.AddBehavior(slowModelToUse.Get());
}

DEFINE_MODEL(ColdFrontModModel, "Assets.Scripts.Models.Towers.Mods") {
    FIELDS(freeze, addBehaviorToQuorb, chanceToFreeze);
    f.Shares({freeze, addBehaviorToQuorb});
    f.Requires({freeze, addBehaviorToQuorb});
}

void ColdFrontModModel::MutateTower(TowerModel& tower, Text target) {
    for (ProjectileModel& projectile : tower.GetDescendants<ProjectileModel>()) {
        // The target is one ending, not split at commas. An empty ending fits every name and so
        // picks all projectiles.
        if (!projectile.name.View().ends_with(target.View())) continue;
        projectile.AddBehavior(freeze.Get());
        projectile.AddBehavior(addBehaviorToQuorb.Get());
    }
}

DEFINE_MODEL(FreezeModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(amount); }

void FreezeModModel::MutateTower(TowerModel& tower, Text) {
    for (FreezeModel& freeze : tower.GetDescendants<FreezeModel>()) {
        // Takes off a share of the present speed: 0.4 with amount 0.5 becomes 0.2, and amount 1
        // brings it to 0.
        freeze.speed -= freeze.speed * amount;
        // Lets go of the mutator held so far, so that none from before the change of speed stays
        // in use.
        freeze._mutator.Drop();
    }
}

DEFINE_MODEL(FreezeMutationModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(mutationId); }

void FreezeMutationModModel::MutateTower(TowerModel& tower, Text) {
    for (FreezeModel& freeze : tower.GetDescendants<FreezeModel>()) {
        freeze.mutationId = mutationId;
        // The id has changed, so the mutator from before goes too, as in FreezeModModel.
        freeze._mutator.Drop();
    }
}

DEFINE_MODEL(KnockbackModModel, "Assets.Scripts.Models.Towers.Mods") { FIELDS(percentMultiplierAdded); }

void KnockbackModModel::MutateTower(TowerModel& tower, Text) {
    for (KnockbackModel& knockback : tower.GetDescendants<KnockbackModel>()) {
        // Added flat, not as a share of the present value: 0.5 with 0.25 becomes 0.75. The three
        // multipliers rise by the same amount.
        knockback.lightMultiplier += percentMultiplierAdded;
        knockback.heavyMultiplier += percentMultiplierAdded;
        knockback.rozuMultiplier += percentMultiplierAdded;
        // Has to follow the three changes, so that the mutator is made when the new multipliers
        // are in place.
        knockback.CreateMutator();
    }
}

}  // namespace models
