/*
 * Fills the catalogue with the rows for what a shot applies on contact: damage and its modifiers,
 * slows, status effects, rewards, and buffs thrown onto towers. Each row ties a script's name to a
 * base and says which authored fields the model takes, and under what names. Where copying is not
 * enough, a Then callback gets the item and the model and completes the model from the item or
 * from scripts near it. The callbacks capture nothing, so what they know comes from those two
 * arguments. AddHits is the way in and runs the groups in turn on one Catalogue, and a row built
 * on another row here, as SlowOnPop is on Slow, is added after it.
 */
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

// The row of this name is added by AddProjectiles in Projectiles.cpp. The two are tied by text
// alone, so a rename has to happen in both files.
constexpr auto kBase = "ProjectileBehavior";

// Runs on the finished model, because it counts damageTypes, which the row fills from the authored
// damageType. DamageInRingRadius may go without a type; it is built on Damage, so it needs this
// explicit way out.
void RequireDamageType(const CascadingItem& item, const DamageModel& m) {
    if (m.damageTypes.Length() > 0 || item.Is("DamageInRingRadius")) return;
    // The tower is looked up for the message alone. A shot that stands under no Tower is still
    // refused, with NotATower in place of the baseId.
    CascadingItem* tower = item.object.GetInParents("Tower");
    const std::string_view name = tower ? tower->String("baseId").View() : "NotATower";
    item.Refuse(fmt::format("Found a Damage script with no damageType. This is not allowed! - {}", name));
}

void AddDamage(Catalogue& c) {
    c.Add("Damage", kBase)
        .Needs({"damage"})
        .Named(Naming::Object)
        .Copy("damage")
        .List("damageType", "damageTypes")
        .ExactTruth("distributeToChildren")
        .ExactTruth("overrideDistributeBlocker")
        .Start("createPopEffect", "true")
        .List("ignoreImmunityForQuorbTypes")
        .Then<DamageModel>({}, [](CascadingItem& item, DamageModel& m) { RequireDamageType(item, m); });
    c.Add("DamageInRingRadius", "Damage").Needs({"innerRingRadius"});
    c.Add("DamageModifierUnstableConcoction", kBase);
    c.Add("DamageModifierWrath", kBase).Needs({"zurThreshold", "damage", "maxDamageBoost"});
    c.Add("DamageStrongestEvenly", kBase).Needs({"damage"});
    c.Add("DistributeToChildrenSet", kBase).Needs({"layers"});
    c.Add("DamageModifierForQuorbType", kBase)
        .Needs({"additive"})
        .Named(Naming::Object)
        .NameOf("quorb", "AnyQuorb", "quorbId")
        .Requires({"quorb"})
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAdditive")
        .Truth("includeChildTypes", "includeChildren");
    // This row and DamageModifierForTag send additive to damageAddative, while
    // DamageModifierForQuorbType sends it to damageAdditive. The second name in Copy addresses the
    // model's field as text, so a mapping cannot be moved from one of these rows to another
    // unchanged.
    c.Add("DamageModifierForModifiers", kBase)
        .Needs({"modifiers", "additive"})
        .Copy("modifiers", "modifier")
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAddative");
    c.Add("DamageModifierForTag", kBase)
        .Needs({"tagValue", "additive"})
        .Named(Naming::Object)
        .Copy("tagValue", "tag")
        .Copy("multiplier", "damageMultiplier")
        .Copy("additive", "damageAddative");
    c.Add("DamagePercentOfMax", kBase).Needs({"tagValue", "percent"}).List("tagValue", "tags");
    c.Add("DistributeToChildrenQuorbModifier", kBase).Copy("quorbTags", "quorbTag");
}

void AddSlows(Catalogue& c) {
    c.Add("Slow", kBase)
        .Needs({"multiplier", "mutationId"})
        .Overlays()
        .Effect("createEffectIfSuccessfullyAffected")
        .Then<SlowModel>({"glueLevel"}, [](CascadingItem& item, SlowModel& m) {
            // The script's own type name is compared, not its base. A Slow with the mutationId
            // Glue gets level 1, whereas a SlowForQuorb with the same mutationId gets 0, as does a
            // Slow with any other id. Higher levels come from GlueLevelOf.
            m.glueLevel = item.type.name == "Slow" && m.mutationId == "Glue" ? 1 : 0;
        });
    c.Add("SlowForQuorb", "Slow");
    c.Add("SlowMinusAbilityDuration", "Slow").Needs({"abilityId"});
    // Raises the value already in the model by one, so layers of 2 ends as 3. It depends on
    // running after layers has been set.
    c.Add("SlowOnPop", "Slow").Then<SlowModel>({}, [](CascadingItem&, SlowModel& m) { ++m.layers; });
    c.Add("SlowMaimRozu", kBase).Needs({"multiplier"}).ListOfOne("behavior", "QuorbBehavior", "behaviors").Overlays();
    c.Add("SlowModifierForTag", kBase)
        .Needs({"tagValue", "slowId"})
        .NeedsOneOf({"multiplier", "preventMutation"})
        .Copy("tagValue", "tag")
        .Copy("multiplier", "slowMultiplier");
    // The grow block is not authored: the callback makes a new one for each freeze model that it
    // completes.
    c.Add("Freeze", kBase)
        .Needs({"mutationId"})
        .Overlays()
        .Leaves({"percentChanceToFreeze", "enablePercentChanceToFreeze"})
        .Then<FreezeModel>(
            {}, [](CascadingItem&, FreezeModel& m) { m.growBlockModel = Make<GrowBlockModel>("FreezeGrowBlock"); });
    c.Add("FreezeModifierForTags", kBase)
        .Needs({"tags", "freezeId"})
        .NeedsOneOf({"multiplier", "preventMutation", "resetToUnmodified"})
        .List("tags")
        .Copy("multiplier", "freezeTimeMultiplier");
    c.Add("Knockback", kBase)
        .Needs({"lifespan", "mutationId"})
        .NeedsOneOf({"rozuMultiplier", "heavyMultiplier", "lightMultiplier"});
    c.Add("MoveBack", kBase).Needs({"multiplier", "lifespan", "mutationId"});
    c.Add("QuorbSlap", kBase)
        .Needs({"valueForNormalQuorbs", "valueForCeramicQuorbs", "lifespan", "mutationId"})
        .NeedsOneOf({"heavyMultiplier", "lightMultiplier"});
    c.Add("Wind", kBase).Needs({"chance", "distanceMin", "distanceMax"});
    c.Add("PushBack", kBase).Needs({"pushAmount"}).Copy("tagValue", "tag");
}

// A glue does not stick where one of a higher level does. Plain "Glue", a slow, is level 1.
int GlueLevelOf(std::string_view mutationId) {
    // The place in this list is the level, so the order matters. Putting a name in the middle
    // raises the level of each name after it, and a new strongest glue belongs at the end.
    constexpr std::string_view fromSecond[] = {"CorrosiveDot", "DissolverDot", "LiquifierDot", "SolverDot",
                                               "SuperGlue"};
    const auto* found = std::ranges::find(fromSecond, mutationId);
    // CorrosiveDot at index 0 gives 2, LiquifierDot at index 2 gives 4 and SuperGlue at index 4
    // gives 6. A mutationId that is not listed gives 0, and that includes Glue itself, whose level
    // is set by the Slow row.
    return found == std::end(fromSecond) ? 0 : 2 + static_cast<int>(found - fromSecond);
}

void AddStatusEffects(Catalogue& c) {
    // The shared start of two rows that can filter their quorbs and are unique by default. It
    // returns the row by reference, so that the calls chained after it go on describing the same
    // row.
    const auto lasting = [&](Row::Name name) -> Row& {
        return c.Add(name, kBase)
            .OptionalDef("quorbFilter", "Filter", "filter")
            .Copy("processThisFrame", "collideThisFrame")
            .Start("isUnique", "true");
    };
    lasting("AddBehaviorToQuorb")
        .Needs({"behavior", "mutationId", "lifespan"})
        .ListOfOne("behavior", "QuorbBehavior", "behaviors")
        .Overlays()
        .Has(Kind::Object, {"quorbFilters"})
        .Then<AddBehaviorToQuorbModel>({"glueLevel"}, [](CascadingItem& item, AddBehaviorToQuorbModel& m) {
            // The level follows from the mutationId alone; it is not read from the script.
            // Renaming a mutation listed in GlueLevelOf therefore drops its level to 0 unless the
            // list is changed too.
            m.glueLevel = GlueLevelOf(m.mutationId);
            // Several filters can hang below one holder object, in addition to the single
            // quorbFilter from the shared start. Without a holder, filters keeps the value that
            // the model already had.
            if (const SceneObject* holder = item.ObjectIn("quorbFilters"))
                m.filters = ToDefArray<FilterModel>(holder->Find("Filter", Scope::Below));
        });
    lasting("AddDamageImmunityToQuorb")
        .Needs({"mutationId", "lifespan"})
        .ListOfOne("damageTypeImmunity", "DamageTypeImunity", "damageTypeImunityModels")
        .Requires({"damageTypeImmunity"});
    c.Add("AddTagToQuorb", kBase).Needs({"quorbTag", "mutationId", "lifespan"}).Overlays().Start("isUnique", "true");
    c.Add("ModifyQuorbImmunity", kBase).Needs({"damageType", "lifespan", "mutationId"});
    c.Add("MorphQuorb", kBase).Needs({"quorbId"});
    c.Add("RemoveDamageTypeModifier", kBase).Needs({"type", "lifespan", "mutationId"});
    c.Add("RemoveMutatorsFromQuorb", kBase).NeedsOneOf({"key", "mutatorIds"});
    c.Add("RefreshMutatorsOnQuorb", kBase).NeedsOneOf({"mutatorId", "mutatorKey"});
    // The authored delay doubles as the mutation's lifespan, which is why this row asks for no
    // lifespan of its own.
    c.Add("DelayQuorbChildrenSpawning", kBase).Needs({"delaySpawnDuration"}).Copy("delaySpawnDuration", "lifespan");
    c.Add("RemoveQuorbModifiers", kBase)
        .List("quorbTagExclude", "quorbTagExcludeList")
        .Start("cleanseRegen", "true")
        .Start("cleanseCamo", "true")
        .Start("cleanseLead", "true")
        .Leaves({"hasBeenModded"});
    c.Add("StripChildren", kBase).OverlaysOrNone();
}

void AddWorth(Catalogue& c) {
    c.Add("Cash", kBase).Needs({"minimum", "maximum"});
    c.Add("DepletionToCash", kBase).Needs({"minimum", "maximum"});
    c.Add("Lives", kBase).Needs({"minimum", "maximum"});
    c.Add("ExperiencePoints", kBase).Needs({"amount"});
    c.Add("IncreaseQuorbWorth", kBase)
        .Needs({"charges", "mutatorId"})
        .NeedsOneOf({"cash", "cashMultiplier"})
        .OptionalDef("quorbFilter", "Filter", "filter")
        .Truncated("charges")
        .Overlays();
    c.Add("IncreaseQuorbWorthWithTier", kBase).Needs({"cashPerTier", "mutatorId"}).Overlays();
    c.Add("RozuTakedown", kBase)
        .Needs({"speed"})
        .Copy("addative", "additive")
        .Def("increaseWorthTextEffect", "IncreaseWorthTextEffect", "increaseWorthTextEffectModel");
}

// The behaviours that the potion gives to projectiles are written in an AcidicMixture script
// beside this one, not in the item itself. They are stored in the order primary, secondary,
// tertiary.
void TakeMixture(CascadingItem& item, AddAcidicMixtureToProjectileModel& m) {
    CascadingItem& mixture = Beside(item, "AcidicMixture");
    // The mixture is read here, on behalf of another script, so it has to be marked as read by
    // hand. TakeBrew does the same for its neighbour.
    mixture.wasRead = true;
    m.projBehaviors = ToDefArray<ProjectileBehaviorModel>({mixture.Reference("primaryBehavior"),
                                                           mixture.Reference("secondaryBehavior"),
                                                           mixture.Reference("tertiaryBehavior")});
}

// Copies the four increases from the BerserkerBrew beside the item. The row names the same four
// fields in its Then call, so a fifth increase has to be added in both places.
void TakeBrew(CascadingItem& item, AddBerserkerBrewToProjectileModel& m) {
    CascadingItem& brew = Beside(item, "BerserkerBrew");
    brew.wasRead = true;
    m.damageUp = brew.Float("damageUp");
    m.pierceUp = brew.Float("pierceUp");
    m.rateUp = brew.Float("rateUp");
    m.rangeUp = brew.Float("rangeUp");
}

void AddThrownBuffs(Catalogue& c) {
    c.Add("DamageTypeTowers", kBase).Needs({"damageType", "lifespan", "mutatorId"});
    c.Add("HeatItUpDamageBuff", kBase).Needs({"lifespan", "mutatorId"});
    for (Row::Name name : {"DamageUpTowers", "RangeUpTowers", "SpeedUpTowers"})
        c.Add(name, kBase).Needs({"increase", "lifespan", "mutatorId"}).Truncated("priority");
    c.Add("PierceUpTowers", kBase)
        .Needs({"increase", "lifespan", "mutatorId"})
        .Truncated("priority")
        .Path("displayToAdd", "displayToAddPath");
    c.Add("AddbehaviorToWeapon", kBase)
        .Needs({"behavior", "lifespan", "mutationId"})
        .ListOfOne("behavior", "WeaponBehavior", "behaviors");

    // What both thrown potions share: a cap, one optional behaviour each for tower and weapon,
    // stored as lists, and a display that becomes assetId. What sets them apart is chained on by
    // the caller.
    const auto potion = [&](Row::Name name) -> Row& {
        return c.Add(name, kBase)
            .Truncated("cap")
            .ListOfOne("towerBehavior", "TowerBehavior", "towerBehaviors")
            .ListOfOne("weaponBehavior", "WeaponBehavior", "weapBehaviors")
            .Path("display", "assetId");
    };
    potion("AddAcidicMixtureToProjectile")
        .Needs({"cap", "mutationId"})
        .Then<AddAcidicMixtureToProjectileModel>({}, [](CascadingItem& item, auto& m) { TakeMixture(item, m); });
    potion("AddBerserkerBrewToProjectile")
        .Needs({"cap", "mutationId", "lifespan"})
        .List("ignoreMutationsByOrder")
        .Then<AddBerserkerBrewToProjectileModel>({"damageUp", "pierceUp", "rateUp", "rangeUp"},
                                                 [](CascadingItem& item, auto& m) { TakeBrew(item, m); });
}

}  // namespace

void AddHits(Catalogue& c) {
    // The groups have one signature, which lets them stand in a single list. A new group adds
    // nothing to the catalogue until it is named here.
    for (auto add : {AddDamage, AddSlows, AddStatusEffects, AddWorth, AddThrownBuffs}) add(c);
}

}  // namespace authoring
