/*
 * Fills the catalogue with game modifiers and with the scripts that bundle them and attach the
 * bundles to targets. A Mod gathers the modifiers below its object, and ApplyMod and AppliesTo
 * both produce an ApplyModModel that joins a bundle's name to a target. The modifiers themselves
 * are mostly plain rows on one base, with callbacks kept for values that must be looked up or
 * checked. AddMods runs the groups in turn, AddBundles first, because that group adds the base on
 * which the modifiers in the other groups are built.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/game/CandyEventModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/mods/ModModels.h"

// Bundles of modifiers, and the modifiers.
namespace authoring {
namespace {

constexpr auto kBase = "MutatorMod";

void AddBundles(Catalogue& c) {
    // The modifiers are gathered from below the bundle's object, inactive objects included, so
    // switching a child object off does not take its modifier out of the bundle.
    c.Add("Mod", "Component")
        .Named(Naming::Object)
        .Caches()
        .List("toggles")
        .Gathers(kBase, Scope::BelowWithInactive, "mutatorMods")
        .Then<ModModel>({"preApplies"}, [](CascadingItem& item, ModModel& m) {
            // The fallback toggle is the name of the bundle's own object, as a list of one.
            // Renaming such an object therefore changes its toggle as well.
            if (item.String("toggles") == "") m.toggles = {item.object.name};
        });
    // Written on the side that takes the bundle: mod refers to the bundle and is stored as a name,
    // not as a definition.
    c.Add("ApplyMod", "Component")
        .Named(Naming::Object)
        .Caches()
        .NameOf("mod", "Mod")
        .Requires({"mod"})
        .Has(Kind::Component, {"target"})
        .Copy("targetNames", "target")
        .Then<ApplyModModel>({}, [](CascadingItem& item, ApplyModModel& m) {
            // A target can be given as text in targetNames or as a reference to a component. The
            // reference wins, because this runs later and replaces the copied text with the name
            // of that component's definition.
            if (CascadingItem* target = item.Reference("target")) m.target = DefOf<Model>(*target)->name;
        });
    // The same subscription, written in the bundle instead of in each who takes it.
    c.Add("AppliesTo", "Component")
        .Defines("ApplyModModel")
        .Named(Naming::Object)
        .Caches()
        .Has(Kind::Text, {"towers", "units", "powers", "shop"})
        .Copy("targetNames", "target")
        .Then<ApplyModModel>({"mod"}, [](CascadingItem& item, ApplyModModel& m) {
            // The bundle is found by climbing from this object to a Mod. An AppliesTo under a Mod
            // object named HardRules gets HardRules as its mod, with no field to fill in.
            const CascadingItem* bundle = item.object.GetInParents("Mod");
            // The next line uses the bundle unchecked and so relies on Fail not returning.
            if (!bundle) Fail(item, "AppliesTo belongs in a Mod");
            m.mod = bundle->object.name;
        });
    // Each modifier built on this base is named after its object and cached, so the rows in the
    // other groups do not repeat either setting.
    c.Base(kBase, "Component").Named(Naming::Object).Caches();
}

void AddRuleMods(Catalogue& c) {
    // Plain serves modifiers that need no required field, renaming or callback. One that gains
    // such a rule has to leave its list and get an Add of its own.
    c.Plain(kBase, {"Apopalypse", "Deflation", "Reverse", "QuorbHealthMod", "StartingRoundMod", "EndRoundMod"});
    c.Add("GlobalSpeedMod", kBase).Needs({"multiplier"});
    c.Add("QuorbHealth", kBase).Needs({"quorbTag", "healthMod"});
    c.Add("QuorbSetMod", kBase).Needs({"sceneName"});
    c.Add("SetHealthForQuorbMod", kBase).Needs({"quorbId"});
    c.Plain(kBase, {"DisableContinueMod", "DisableVezadoKnowledgeMod", "DisablePowersMod", "DisableSellTowerMod"});
    c.Add("LockTowerMod", kBase).Needs({"towerToLock"});
    c.Add("LockTowerSetMod", kBase).Needs({"towerSetToLock"});
    c.Add("TierFiveCountMod", kBase).Needs({"towerBaseId"});
    c.Plain(kBase, {"StartingCashMod", "BonusCashPerRoundMod", "GlobalTowerIncomeMod", "ModifyAllCashMod"});
    c.Add("SellMultiplierMod", kBase).Needs({"multiplier"});
    c.Add("FreeTowerMod", kBase).Needs({"baseTowerID", "charges"});
    c.Add("SimTowerDiscountMod", kBase)
        .Needs({"tower", "charges"})
        .Then<SimTowerDiscountModModel>({}, [](CascadingItem& item, SimTowerDiscountModModel& m) {
            // The authored text may name tower sets, and those are turned into towers with the
            // help of the project. The field is both source and result: the old value is read in
            // full before the new one replaces it.
            m.tower = TowersOfSets(item.object.project, m.tower);
        });
    c.Add("UpgradeCostMod", kBase).Needs({"upgradeName"});
    c.Plain(kBase, {"StartingHealthMod", "StartingShieldMod", "VezadoMoneyMod", "HeroXpPerRoundMod"});
    c.Add("MaxHealthMod", kBase).NeedsOneOf({"set", "multiplier"});
    c.Add("SelectedDifficultyRatingMod", kBase).Needs({"multiplier"});
    c.Add("OnVezadoKnowledgePurchaseMod", kBase).Needs({"towers"});
    c.Add("GlobalCostMod", kBase).Truth("set");
    c.Add("PathTierMaxMod", kBase).Copy("maxTier", "tier");
}

void AddPowerMods(Catalogue& c) {
    c.Plain(kBase, {"MelonFarmerMod", "CamoTrapMod", "DartTimeMod", "GlueTrapMod", "RozuMineMod", "VezadoBoostMod",
                    "PowerMod", "RoadSpikesPierceMod", "SuperVezadoStormMod", "ThriveMod"});
    // The projectile is a whole definition of its own, so it goes through the Projectile row in
    // Projectiles.cpp before it is stored as projectileModel.
    c.Add("PreGamePrepMod", kBase).Def("projectile", "Projectile", "projectileModel");
}

void AddTowerMods(Catalogue& c) {
    c.Plain(kBase, {"AbilityCooldownPercentageMod", "AbilityCooldownTimeMod", "ActivateAttackMod", "CallToArmsMod",
                    "CreateEffectOnAbilityMod", "ImfLoanMod", "RemoveAbilityMod", "TurboDurationIncreaseMod"});
    c.Plain(kBase, {"BankMod", "CashIncreaseMod", "CashMod", "CashPerRoundMod", "EatQuorbMod", "LivesMod",
                    "ReduceCostMod", "HeroCostToLevelMod", "SetHeroLevelOnPlaceMod", "TowerXpMod"});
    c.Plain(kBase, {"AlternateArcMod", "EmissionArcCountMod", "EmissionRandomCountMod", "WeaponReloadReductionMod",
                    "WeaponClearProjectileHitListMod", "SupportMaxRangeMod", "TCBOOMod", "DisplayMod", "EffectMod"});
    c.Plain(kBase, {"AcidPoolMod", "AgeMod", "ProjectileRangeMod", "ProjectileRangePercentageMod", "ProjectileSpeedMod",
                    "ProjectileTrackTargetMod", "RetargetIncreaseMod", "RemoveFilterOutTagMod"});
    c.Add("ProjectileRadiusMod", kBase).Needs({"multiplierAmount"});
    c.Plain(kBase, {"DamageIncreaseMod", "DamageOverTimeMod", "DamageTypeImmunityMod", "DamageTypeMod",
                    "AddBehaviourToQuorbMutationMod", "FreezeMod", "FreezeMutationMod", "KnockbackMod",
                    "PushBackIncreaseMod", "SlowMutationMod", "WindMod"});
    c.Add("SlowModifierForTagMod", kBase).Needs({"tag"});
    c.Add("SlowModifierMod", kBase).Needs({"mutationId"});

    // In the rows from here on, the first name in a Copy is the authored field and the second the
    // model's. They are matched as text, down to letter case and spelling, as with
    // specificScriptID and specificScriptId, so neither can be tidied up alone.
    c.Add("DamageModifierForQuorbTypeMod", kBase)
        .Needs({"quorbName"})
        .Copy("quorbName", "withTag")
        .Copy("multiplierOverride", "percentMultiplierOverride");
    c.Add("DamageModifierForTagMod", kBase).Needs({"quorbTag"}).Copy("multiplierAddative", "multiplierAdditive");
    c.Add("DiscountZoneMod", kBase).Copy("specificScriptID", "specificScriptId");
    c.Add("NavalUpgradesMod", kBase).Copy("additionalPierce", "amount");
    c.Add("ProjectilePierceMod", kBase).Copy("additionalPierce", "amount");
    c.Add("RangeMod", kBase).Needs({"multiplier"}).Copy("addative", "additive");
    c.Add("TowerExpireMod", kBase).Copy("additionalTimeBonus", "aditionalTimeBonus");
    c.Add("TowerSellMod", kBase).Copy("multiplier", "mutltiplier");
    c.Add("WeaponReloadPercentageMod", kBase).Copy("percentMultiplier", "multiplier");

    // The scripts that these modifiers carry, such as SlowForQuorb, Freeze and
    // DamageModifierForTag, are the same kinds that Hits.cpp describes for shots. A change to one
    // of those rows also changes what is embedded here.
    c.Add("CeramicShockMod", kBase).Def("slowModelToUse", "SlowForQuorb");
    c.Add("ColdFrontMod", kBase).Def("freeze", "Freeze").Def("addBehaviorToQuorb", "AddBehaviorToQuorb");
    c.Add("IgnoreImmunityForQuorbTypeMod", kBase).List("quorbTypes");
    c.Add("PaintStripperMod", kBase)
        .Def("removeQuorbModifiers", "RemoveQuorbModifiers", "filteredRemoveQuorbModifiers");
    c.Add("StrikeDownTheFalseMod", kBase).Def("script", "DamageModifierForTag");
    c.Add("TargetedPineapplesMod", kBase).Def("checkAirUnitOverTrackScript", "CheckAirUnitOverTrack");
}

void AddCandyEvent(Catalogue& c) {
    // Both number fields are declared as Numbers and converted in the callback, since one becomes
    // a list of vectors and the other a single vector.
    c.Add("CandyEventManager", "Component")
        .Needs({"roundCandy", "candyNeededToActivate", "numberGhosts"})
        .Named(Naming::Object)
        .Caches()
        .Has(Kind::Numbers, {"roundCandy", "candyFallRadius"})
        .Start("candyFallRadius", "0 0 0")
        .Def("candy", "Projectile", "candyModel")
        .Def("ghost", "Projectile", "ghostModel")
        .Sounds({"collectedCandySound", "activatedCandySound"})
        .Then<CandyEventManagerModel>({}, [](CascadingItem& item, CandyEventManagerModel& m) {
            m.roundCandy = Vectors(item, "roundCandy");
            const Array<Vector3> radius = Vectors(item, "candyFallRadius");
            // The check must come before radius[0], which needs an element to exist. The starting
            // value of three zeros makes one vector and passes; a text that yields none or several
            // is refused.
            if (radius.Length() != 1) Fail(item, "candyFallRadius is three numbers");
            m.candyFallRadius = radius[0];
        });
    // The three seasons share one kind of manager and differ only in the field that holds it, so a
    // rule added to CandyEventManager applies to each of them.
    c.Add("CandyEventMod", kBase)
        .Def("managerHalloween", "CandyEventManager", "managerModelHalloween")
        .Def("managerChristmas", "CandyEventManager", "managerModelChristmas")
        .Def("managerEaster", "CandyEventManager", "managerModelEaster");
}

}  // namespace

void AddMods(Catalogue& c) {
    // A new group has to be listed here, after AddBundles if it builds on MutatorMod.
    for (auto add : {AddBundles, AddRuleMods, AddPowerMods, AddTowerMods, AddCandyEvent}) add(c);
}

}  // namespace authoring
