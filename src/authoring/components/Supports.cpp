#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "util/TextFormat.h"

// What towers do for other towers.
namespace authoring {
namespace {

constexpr Row::Names kBuffTexts = {"buffLocsName", "buffIconName"};

// Puts a filter for the listed base ids before the gathered ones.
void FilterByBaseId(Text baseIds, SupportModel& m) {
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
    const auto unique = [&](Row::Name name) -> Row& { return support(name).Start("isUnique", "true"); };

    unique("AbilityCooldownScaleSupport")
        .Named(Naming::Id)
        .Copy("isGlobal")
        .Copy("onlyShowBuffIconIfMutated", "onlyShowBuffIfMutated");
    support("AddBehaviorToTowerSupport").ListOfOne("behavior", "TowerBehavior", "behaviors");
    unique("MelonCashIncreaseSupport").Without(kBuffTexts);
    unique("DamageSupport").Without(kBuffTexts).Copy("isGlobal").Copy("isCustomRadius").Copy("customRadius");
    unique("DamageTypeSupport");
    support("FootprintZone").Without(kBuffTexts);
    support("FreeUpgradeSupport").Named(Naming::Id).Without(kBuffTexts);
    unique("HeroXpScaleSupport").Named(Naming::Id).Without(kBuffTexts);
    unique("PierceSupport");
    unique("ProjectileRadiusSupport").Without(kBuffTexts).List("filterTowers").Copy("isGlobal");
    unique("ProjectileSpeedSupport");
    unique("RangeSupport").Copy("isGlobal");
    unique("RateSupport").Truth("isGlobal").Start("isGlobal", "false");
    support("RateSupportBombExpert")
        .Without(kBuffTexts)
        .Copy("isThisUnique", "isUnique")
        .Start("isThisUnique", "true")
        .Copy("isGlobal");
    unique("RateSupportExplosive")
        .Truth("isGlobal")
        .Start("isGlobal", "false")
        .Has(Kind::Text, {"filterTowers"})
        .Then<SupportModel>(
            {}, [](CascadingItem& item, SupportModel& m) { FilterByBaseId(item.String("filterTowers"), m); });
    unique("SubCommanderSupport")
        .Named(Naming::Id)
        .Copy("appliesToOwningTower")
        .Has(Kind::Text, {"filterTower"})
        .Then<SupportModel>(
            {}, [](CascadingItem& item, SupportModel& m) { FilterByBaseId(item.String("filterTower"), m); });
    support("SupportRemoveFilterOutTag").Copy("isGlobal").Copy("isCustomRadius").Copy("customRadius");
    support("SupportShinobiTactics").Leaves({"isGlobalRange"});
    support("SupportTowerPlacementZone").Named(Naming::Id).Without(kBuffTexts);
    support("TargetSupplierSupport").Without(kBuffTexts).Def("targetSupplier", "TargetTypeBehavior");
    support("VisibilitySupport");
}

void AddBuffs(Catalogue& c) {
    constexpr auto base = "TowerBehaviorBuff";
    c.Base(base, "TowerBehavior").Leaves({"isGlobalRange", "maxStackSize"});
    c.Add("CanBuffIndicator", base).Named(Naming::ObjectAndId);
    c.Add("CentralMarketBuff", base).Copy("filterTower", "towerFilter");
    c.Add("DiscountZone", base).Truncated("stackLimit");
    c.Add("DuvovorSupport", base).Named(Naming::ObjectAndId);
    c.Add("Submerge", base)
        .Def("submergeAttack", "Attack", "submergeAttackModel")
        .Path("attackDisplay", "attackDisplayPath")
        .Sounds({"submergeSound", "emergeSound"});

    c.Base("TowerBehaviorGlobalBuff", base).Copy("isGlobalRange");
    c.Plain("TowerBehaviorGlobalBuff", {"MelonCentralBuff", "PrinceOfDarknessZombieBuff", "TradeEmpireBuff"});
    c.Add("FlagshipAttackSpeedIncrease", "TowerBehaviorGlobalBuff").Copy("damageIncrease", "attackSpeedIncrease");
}

void AddTowerMutators(Catalogue& c) {
    c.Base("Conditional", "CascadingItemProxy").Named(Naming::ObjectAndId);
    c.Add("CheckAcademyUnderLevel", "Conditional").Copy("baseId", "towerBaseId");
    c.Add("CheckTempleUnderLevel", "Conditional");

    constexpr auto base = "TowerMutator";
    c.Base(base, "CascadingItemProxy")
        .Named(Naming::ObjectAndId)
        .OptionalDef("conditional", "Conditional", "conditionalId");
    c.Plain(base, {"DamageTowerMutator", "PierceTowerMutator", "ProjectileSizeTowerMutator",
                   "ProjectileSpeedTowerMutator", "RangeTowerMutator", "ReloadTimeTowerMutator"});
    c.Add("AddAttackTowerMutator", base).OptionalDef("attack", "Attack", "attackModel");
    c.Add("AddBehaviorToTowerMutator", base).ListOfOne("behavior", "TowerBehavior", "behaviors");
    c.Add("AddTowerToTowerMutator", base).OptionalDef("tower", "Tower", "towerModel");
    c.Add("WindChanceTowerMutator", base).Copy("chanceIncrease", "windChance");

    c.Add("TowerMutatorGroup", "TowerBehavior").Gathers(base, Scope::Own, "mutators");
    c.Add("AcademyTowerMutatorGroup", "TowerMutatorGroup").Named(Naming::ObjectAndId);
    c.Add("TempleTowerMutatorGroup", "TowerMutatorGroup");
    for (Row::Name tier : {"TempleTowerMutatorGroupTierOne", "TempleTowerMutatorGroupTierTwo"}) {
        c.Add(tier, "TempleTowerMutatorGroup")
            .Named(Naming::ObjectAndId)
            .Then<Model>({}, [](CascadingItem& item, Model& m) {
                if (!item.object.parent) Fail(item, "a temple's group needs an object of its own");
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
