/*
 * Registers the behaviors by which towers affect other towers: supports, buffs and mutators.
 * AddSupports adds the abstract TowerBehavior first, because classes in the groups after it derive
 * from it and a base has to stand before them. The groups add abstract bases of their own, which
 * settle naming, gathered components or fields to leave, and concrete rows override these by later
 * lines. Steps handle what feeds cannot, such as an extra filter or a prefixed name.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "util/TextFormat.h"

// What towers do for other towers.
namespace authoring {
namespace {

// Rows that should not offer these name them in Without, which also leaves the definition's
// fields, so the automatic copy does not create them.
constexpr Row::Names kBuffTexts = {"buffLocsName", "buffIconName"};

// Puts a filter for the listed base ids before the gathered ones.
void FilterByBaseId(Text baseIds, SupportModel& m) {
    // One filter holds all the listed ids and goes first: "A,B" with gathered filters f and g
    // gives three, that one, f and g. An empty text adds none. m.filters must already hold the
    // gathered ones.
    Array<TowerFilterModel> filters(0);
    if (baseIds != "") {
        const auto listed = Make<FilterInBaseTowerIdModel>(
            "", [&](auto& filter) { filter.baseIds = Array<Text>(CommaSeperatedListToStringArray(baseIds)); });
        filters = AddElementToArray(filters, listed);
    }
    for (TowerFilterModel* gathered : m.filters) filters = AddElementToArray(filters, gathered);
    m.filters = filters;
}

void AddSupportBehaviors(Catalogue& c) {
    c.Base("SupportBehavior", "TowerBehavior")
        .Named(Naming::ObjectAndId)
        .GatherFilters("TowerFilter")
        .Leaves({"isGlobal", "isCustomRadius", "customRadius", "appliesToOwningTower", "maxStackSize",
                 "onlyShowBuffIfMutated"});
    const auto support = [&](Row::Name name) -> Row& { return c.Add(name, "SupportBehavior"); };
    // isUnique becomes a field only through the definition; where it has none, Finish passes over
    // this start text.
    const auto unique = [&](Row::Name name) -> Row& { return support(name).Start("isUnique", "true"); };

    unique("AbilityCooldownScaleSupport")
        .Needs({"abilityCooldownSpeedScale"})
        .Named(Naming::Id)
        .Copy("isGlobal")
        .Copy("onlyShowBuffIconIfMutated", "onlyShowBuffIfMutated");
    support("AddBehaviorToTowerSupport")
        .Needs({"behavior", "mutationId"})
        .ListOfOne("behavior", "TowerBehavior", "behaviors");
    unique("MelonCashIncreaseSupport").Needs({"multiplier", "mutatorId"}).Without(kBuffTexts);
    unique("DamageSupport")
        .Needs({"increase", "mutatorId"})
        .Without(kBuffTexts)
        .Copy("isGlobal")
        .Copy("isCustomRadius")
        .Copy("customRadius");
    unique("DamageTypeSupport").Needs({"damageType", "mutatorId"});
    support("FootprintZone").Needs({"footprintReduction", "mutatorId"}).Without(kBuffTexts);
    support("FreeUpgradeSupport").Named(Naming::Id).Without(kBuffTexts);
    unique("HeroXpScaleSupport").Needs({"heroXpScale"}).Named(Naming::Id).Without(kBuffTexts);
    unique("PierceSupport").Needs({"pierce", "mutatorId"});
    unique("ProjectileRadiusSupport")
        .Needs({"filterTowers", "multiplier", "mutatorId"})
        .Without(kBuffTexts)
        .List("filterTowers")
        .Copy("isGlobal");
    unique("ProjectileSpeedSupport").Needs({"multiplier", "mutatorId"});
    unique("RangeSupport").Needs({"mutatorId"}).NeedsOneOf({"multiplier", "additive"}).Copy("isGlobal");
    // isGlobal is authored as a text here, so it goes through Truth, for which "!true" also counts
    // as true.
    unique("RateSupport").Needs({"mutatorId"}).Truth("isGlobal").Start("isGlobal", "false");
    support("RateSupportBombExpert")
        .NeedsOneOf({"rangeMultiplier", "pierceMultiplier"})
        .Without(kBuffTexts)
        .Copy("isThisUnique", "isUnique")
        .Start("isThisUnique", "true")
        .Copy("isGlobal");
    unique("RateSupportExplosive")
        .Needs({"multiplier", "mutatorId"})
        .Truth("isGlobal")
        .Start("isGlobal", "false")
        .Has(Kind::Text, {"filterTowers"})
        .Then<SupportModel>(
            {}, [](CascadingItem& item, SupportModel& m) { FilterByBaseId(item.String("filterTowers"), m); });
    unique("SubCommanderSupport")
        .NeedsOneOf({"pierceIncrease", "damageIncrease"})
        .Named(Naming::Id)
        .Copy("appliesToOwningTower")
        .Has(Kind::Text, {"filterTower"})
        .Then<SupportModel>(
            {}, [](CascadingItem& item, SupportModel& m) { FilterByBaseId(item.String("filterTower"), m); });
    support("SupportRemoveFilterOutTag")
        .Needs({"mutatorId", "removeScriptWithSupportMutatorId"})
        .Copy("isGlobal")
        .Copy("isCustomRadius")
        .Copy("customRadius");
    support("SupportShinobiTactics").Needs({"multiplier", "maxStacks", "mutatorId"}).Leaves({"isGlobalRange"});
    support("SupportTowerPlacementZone").Named(Naming::Id).Without(kBuffTexts);
    support("TargetSupplierSupport").Without(kBuffTexts).Def("targetSupplier", "TargetTypeBehavior");
    support("VisibilitySupport").Needs({"mutatorId"});
}

void AddBuffs(Catalogue& c) {
    constexpr auto base = "TowerBehaviorBuff";
    // TowerBehaviorGlobalBuff copies isGlobalRange again, so among these buffs only the ones
    // derived from it offer the field.
    c.Base(base, "TowerBehavior").Leaves({"isGlobalRange", "maxStackSize"});
    c.Add("CanBuffIndicator", base).Named(Naming::ObjectAndId);
    c.Add("CentralMarketBuff", base)
        .Needs({"filterTower", "multiplier", "mutatorId"})
        .Copy("filterTower", "towerFilter");
    // The component takes stackLimit as a float, and its fraction is cut off for the definition's
    // int.
    c.Add("DiscountZone", base).Needs({"discountMultiplier", "stackLimit"}).Truncated("stackLimit");
    c.Add("DuvovorSupport", base)
        .Needs({"maxStacks"})
        .NeedsOneOf({"ratePercentIncrease", "piercePercentIncrease"})
        .Named(Naming::ObjectAndId);
    c.Add("Submerge", base)
        .Needs({"submergeSpeed", "submergeDepth", "abilityCooldownSpeedScale", "heroXpScale"})
        .Def("submergeAttack", "Attack", "submergeAttackModel")
        .Path("attackDisplay", "attackDisplayPath")
        .Sounds({"submergeSound", "emergeSound"});

    c.Base("TowerBehaviorGlobalBuff", base).Copy("isGlobalRange");
    c.Add("MelonCentralBuff", "TowerBehaviorGlobalBuff").Needs({"multiplier", "mutatorId"});
    c.Add("PrinceOfDarknessZombieBuff", "TowerBehaviorGlobalBuff").Needs({"distanceMultiplier"});
    c.Add("TradeEmpireBuff", "TowerBehaviorGlobalBuff").Needs({"cashPerRoundPerMechantship", "maxMerchantmanCapBonus"});
    c.Add("FlagshipAttackSpeedIncrease", "TowerBehaviorGlobalBuff")
        .Needs({"damageIncrease"})
        .Copy("damageIncrease", "attackSpeedIncrease");
}

void AddTowerMutators(Catalogue& c) {
    c.Base("Conditional", "CascadingItemProxy").Named(Naming::ObjectAndId);
    c.Add("CheckAcademyUnderLevel", "Conditional").Needs({"baseId", "cost"}).Copy("baseId", "towerBaseId");
    c.Add("CheckTempleUnderLevel", "Conditional").Needs({"cost", "towerSet", "templeType"});

    constexpr auto base = "TowerMutator";
    c.Base(base, "CascadingItemProxy")
        .Named(Naming::ObjectAndId)
        .OptionalDef("conditional", "Conditional", "conditionalId");
    c.Add("DamageTowerMutator", base).Needs({"damage", "mutationId"});
    c.Add("PierceTowerMutator", base).Needs({"pierce", "mutationId"});
    c.Add("ProjectileSizeTowerMutator", base).Needs({"sizeModifier", "mutationId"});
    c.Add("ProjectileSpeedTowerMutator", base).Needs({"speedModifier", "mutationId"});
    c.Add("RangeTowerMutator", base).Needs({"rangeIncrease", "mutationId"});
    c.Add("ReloadTimeTowerMutator", base).Needs({"multiplier", "mutationId"});
    // Needs with OptionalDef instead of Def: without an attack the mutator is still built, but has
    // nothing to add.
    c.Add("AddAttackTowerMutator", base).Needs({"attack", "mutationId"}).OptionalDef("attack", "Attack", "attackModel");
    c.Add("AddBehaviorToTowerMutator", base)
        .Needs({"behavior", "mutationId"})
        .ListOfOne("behavior", "TowerBehavior", "behaviors");
    c.Add("AddTowerToTowerMutator", base).Needs({"tower", "mutationId"}).OptionalDef("tower", "Tower", "towerModel");
    c.Add("WindChanceTowerMutator", base).Needs({"chanceIncrease", "mutationId"}).Copy("chanceIncrease", "windChance");

    // The groups derived from this one inherit the feed and gather without a line of their own.
    c.Add("TowerMutatorGroup", "TowerBehavior").Gathers(base, Scope::Own, "mutators");
    c.Add("AcademyTowerMutatorGroup", "TowerMutatorGroup").Named(Naming::ObjectAndId);
    c.Add("TempleTowerMutatorGroup", "TowerMutatorGroup").Needs({"towerSet"});
    for (Row::Name tier : {"TempleTowerMutatorGroupTierOne", "TempleTowerMutatorGroupTierTwo"}) {
        c.Add(tier, "TempleTowerMutatorGroup")
            .Named(Naming::ObjectAndId)
            .Then<Model>({}, [](CascadingItem& item, Model& m) {
                // The next line dereferences the parent, so this counts on Fail not returning.
                if (!item.object.parent) Fail(item, "a temple's group needs an object of its own");
                // A parent called "A" and a model called "B" give "A_B", so the model has to have
                // its name before this step runs.
                m.name = item.object.parent->name + "_" + m.name;
            });
    }
}

}  // namespace

void AddSupports(Catalogue& c) {
    c.Base("TowerBehavior", "CascadingItemProxy");
    AddSupportBehaviors(c);
    AddBuffs(c);
    AddTowerMutators(c);
}

}  // namespace authoring
