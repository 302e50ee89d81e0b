#include <fmt/core.h>

#include <algorithm>

#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatusEffectModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"

// What a shot does to the units and towers that it hits.
namespace authoring {
namespace {

constexpr auto kBase = "ProjectileBehavior";

void RequireDamageType(const CascadingItem& item, const DamageModel& m) {
    if (m.damageTypes.Length() > 0 || item.Is("DamageInRingRadius")) return;
    CascadingItem* tower = item.object.GetInParents("Tower");
    const std::string_view name = tower ? tower->String("baseId").View() : "NotATower";
    item.Refuse(fmt::format("Found a Damage script with no damageType. This is not allowed! - {}", name));
}

void AddDamage(Catalogue& c) {
    c.Add("Damage", kBase)
        .Named(Naming::Object)
        .Copy("damage")
        .List("damageType", "damageTypes")
        .ExactTruth("distributeToChildren")
        .ExactTruth("overrideDistributeBlocker")
        .Start("createPopEffect", "true")
        .List("ignoreImmunityForQuorbTypes")
        .Then<DamageModel>({}, [](CascadingItem& item, DamageModel& m) { RequireDamageType(item, m); });
    c.Add("DamageInRingRadius", "Damage");
    c.Plain(kBase, {"DamageModifierUnstableConcoction", "DamageModifierWrath", "DamageStrongestEvenly",
                    "DistributeToChildrenSet"});
    c.Add("DamageModifierForQuorbType", kBase)
        .Named(Naming::Object)
        .NameOf("quorb", "AnyQuorb", "quorbId")
        .Requires({"quorb"})
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAdditive")
        .Truth("includeChildTypes", "includeChildren");
    c.Add("DamageModifierForModifiers", kBase)
        .Copy("modifiers", "modifier")
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAddative");
    c.Add("DamageModifierForTag", kBase)
        .Named(Naming::Object)
        .Copy("tagValue", "tag")
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAddative");
    c.Add("DamagePercentOfMax", kBase).List("tagValue", "tags");
    c.Add("DistributeToChildrenQuorbModifier", kBase).Copy("quorbTags", "quorbTag");
}

void AddSlows(Catalogue& c) {
    c.Add("Slow", kBase)
        .Overlays()
        .Effect("createEffectIfSuccessfullyAffected")
        .Then<SlowModel>({"glueLevel"}, [](CascadingItem& item, SlowModel& m) {
            m.glueLevel = item.type.name == "Slow" && m.mutationId == "Glue" ? 1 : 0;
        });
    c.Plain("Slow", {"SlowForQuorb", "SlowMinusAbilityDuration"});
    c.Add("SlowOnPop", "Slow").Then<SlowModel>({}, [](CascadingItem&, SlowModel& m) { ++m.layers; });
    c.Add("SlowMaimRozu", kBase).ListOfOne("behavior", "QuorbBehavior", "behaviors").Overlays();
    c.Add("SlowModifierForTag", kBase).Copy("tagValue", "tag").Copy("multiplier", "slowMultiplier");
    c.Add("Freeze", kBase)
        .Overlays()
        .Leaves({"percentChanceToFreeze", "enablePercentChanceToFreeze"})
        .Then<FreezeModel>(
            {}, [](CascadingItem&, FreezeModel& m) { m.growBlockModel = Make<GrowBlockModel>("FreezeGrowBlock"); });
    c.Add("FreezeModifierForTags", kBase).List("tags").Copy("multiplier", "freezeTimeMultiplier");
    c.Plain(kBase, {"Knockback", "MoveBack", "QuorbSlap", "Wind"});
    c.Add("PushBack", kBase).Copy("tagValue", "tag");
}

// A glue does not stick where one of a higher level does. Plain "Glue", a slow, is level 1.
int GlueLevelOf(std::string_view mutationId) {
    constexpr std::string_view fromSecond[] = {"CorrosiveDot", "DissolverDot", "LiquifierDot", "SolverDot",
                                               "SuperGlue"};
    const auto* found = std::ranges::find(fromSecond, mutationId);
    return found == std::end(fromSecond) ? 0 : 2 + static_cast<int>(found - fromSecond);
}

void AddStatusEffects(Catalogue& c) {
    const auto lasting = [&](Row::Name name) -> Row& {
        return c.Add(name, kBase)
            .OptionalDef("quorbFilter", "Filter", "filter")
            .Copy("processThisFrame", "collideThisFrame")
            .Start("isUnique", "true");
    };
    lasting("AddBehaviorToQuorb")
        .ListOfOne("behavior", "QuorbBehavior", "behaviors")
        .Overlays()
        .Has(Kind::Object, {"quorbFilters"})
        .Then<AddBehaviorToQuorbModel>({"glueLevel"}, [](CascadingItem& item, AddBehaviorToQuorbModel& m) {
            m.glueLevel = GlueLevelOf(m.mutationId);
            if (const SceneObject* holder = item.ObjectIn("quorbFilters"))
                m.filters = ToDefArray<FilterModel>(holder->Find("Filter", Scope::Below));
        });
    lasting("AddDamageImmunityToQuorb")
        .ListOfOne("damageTypeImmunity", "DamageTypeImunity", "damageTypeImunityModels")
        .Requires({"damageTypeImmunity"});
    c.Add("AddTagToQuorb", kBase).Overlays().Start("isUnique", "true");
    c.Plain(kBase, {"ModifyQuorbImmunity", "MorphQuorb", "RefreshMutatorsOnQuorb", "RemoveDamageTypeModifier",
                    "RemoveMutatorsFromQuorb"});
    c.Add("DelayQuorbChildrenSpawning", kBase).Copy("delaySpawnDuration", "lifespan");
    c.Add("RemoveQuorbModifiers", kBase)
        .List("quorbTagExclude", "quorbTagExcludeList")
        .Start("cleanseRegen", "true")
        .Start("cleanseCamo", "true")
        .Start("cleanseLead", "true")
        .Leaves({"hasBeenModded"});
    c.Add("StripChildren", kBase).OverlaysOrNone();
}

void AddWorth(Catalogue& c) {
    c.Plain(kBase, {"Cash", "DepletionToCash", "ExperiencePoints", "Lives"});
    c.Add("IncreaseQuorbWorth", kBase).OptionalDef("quorbFilter", "Filter", "filter").Truncated("charges").Overlays();
    c.Add("IncreaseQuorbWorthWithTier", kBase).Overlays();
    c.Add("RozuTakedown", kBase)
        .Copy("addative", "additive")
        .Def("increaseWorthTextEffect", "IncreaseWorthTextEffect", "increaseWorthTextEffectModel");
}

void TakeMixture(CascadingItem& item, AddAcidicMixtureToProjectileModel& m) {
    CascadingItem& mixture = Beside(item, "AcidicMixture");
    mixture.wasRead = true;
    m.projBehaviors = ToDefArray<ProjectileBehaviorModel>({mixture.Reference("primaryBehavior"),
                                                           mixture.Reference("secondaryBehavior"),
                                                           mixture.Reference("tertiaryBehavior")});
}

void TakeBrew(CascadingItem& item, AddBerserkerBrewToProjectileModel& m) {
    CascadingItem& brew = Beside(item, "BerserkerBrew");
    brew.wasRead = true;
    m.damageUp = brew.Float("damageUp");
    m.pierceUp = brew.Float("pierceUp");
    m.rateUp = brew.Float("rateUp");
    m.rangeUp = brew.Float("rangeUp");
}

void AddThrownBuffs(Catalogue& c) {
    c.Plain(kBase, {"DamageTypeTowers", "HeatItUpDamageBuff"});
    for (Row::Name name : {"DamageUpTowers", "RangeUpTowers", "SpeedUpTowers"})
        c.Add(name, kBase).Truncated("priority");
    c.Add("PierceUpTowers", kBase).Truncated("priority").Path("displayToAdd", "displayToAddPath");
    c.Add("AddbehaviorToWeapon", kBase).ListOfOne("behavior", "WeaponBehavior", "behaviors");

    const auto potion = [&](Row::Name name) -> Row& {
        return c.Add(name, kBase)
            .Truncated("cap")
            .ListOfOne("towerBehavior", "TowerBehavior", "towerBehaviors")
            .ListOfOne("weaponBehavior", "WeaponBehavior", "weapBehaviors")
            .Path("display", "assetId");
    };
    potion("AddAcidicMixtureToProjectile")
        .Then<AddAcidicMixtureToProjectileModel>({}, [](CascadingItem& item, auto& m) { TakeMixture(item, m); });
    potion("AddBerserkerBrewToProjectile")
        .List("ignoreMutationsByOrder")
        .Then<AddBerserkerBrewToProjectileModel>({"damageUp", "pierceUp", "rateUp", "rangeUp"},
                                                 [](CascadingItem& item, auto& m) { TakeBrew(item, m); });
}

}  // namespace

void AddHits(Catalogue& c) {
    for (auto add : {AddDamage, AddSlows, AddStatusEffects, AddWorth, AddThrownBuffs}) add(c);
}

}  // namespace authoring
