/*
 * Checks what support and buff models keep when copied, what they count when compared, and which
 * values they set themselves. Make builds each model, running a lambda that sets fields before the
 * model completes itself, and the result is held against a Clone or a second model built alike.
 * The rules vary by class, so none may be assumed from a sibling.
 */
#include "models/FieldRules.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/BuffModels.h"
#include "models/towers/FootprintModels.h"

namespace models {
namespace {

TEST(Supports, CopiesAndComparisons) {
    // The two flags of a row stand for copying and comparing, and neither follows from the other:
    // buffIconName of DamageTypeSupportModel has one of each. A field's rule also belongs to its
    // class, as customRadius shows with two outcomes.
    ExpectFieldRules({
        {"AbilityCooldownScaleSupportModel", "onlyShowBuffIfMutated", true, true},
        {"AbilityCooldownScaleSupportModel", "customRadius", false, false},
        {"DamageSupportModel", "customRadius", true, true},
        {"DamageSupportModel", "buffIconName", false, false},
        {"DamageTypeSupportModel", "buffIconName", true, false},
        {"DamageTypeSupportModel", "isGlobal", false, false},
        {"RangeSupportModel", "isGlobal", true, true},
        {"RangeSupportModel", "maxStackSize", false, false},
        {"RateSupportBombExpertModel", "buffIconName", false, false},
        {"SubCommanderSupportModel", "appliesToOwningTower", true, true},
        {"SupportRemoveFilterOutTagModel", "customRadius", true, true},
        {"FootprintZoneModel", "isGlobal", false, false},
        {"FootprintZoneModel", "footprintReduction", true, true},
    });
    const auto owned =
        Make<ProjectileRadiusSupportModel>("", [](ProjectileRadiusSupportModel& m) { m.filterTowers = {"Dart"}; });
    EXPECT_FALSE(Clone(*owned)->IsEqual(owned.Get()));  // the copy has a list of its own
}

TEST(Supports, FiltersCountWhereTheyAreCompared) {
    // Each call makes a new filter, so two models built with it have equal content in separate
    // objects.
    const auto only = [](auto& m) {
        m.filters = {Make<FilterInBaseTowerIdModel>("", [](auto& f) { f.baseIds = {"Dart"}; })};
    };
    const auto visibility = Make<VisibilitySupportModel>("", only);
    // Compared by content: no filters differs from one, while two separate but alike lists are
    // equal. The copy gets a list of its own, and the filters are not registered as children, so
    // GetChild finds none.
    EXPECT_FALSE(visibility->IsEqual(Make<VisibilitySupportModel>("").Get()));
    EXPECT_TRUE(visibility->IsEqual(Make<VisibilitySupportModel>("", only).Get()));
    EXPECT_FALSE(Clone(*visibility)->filters.IsSameAs(visibility->filters));
    EXPECT_FALSE(visibility->GetChild<TowerFilterModel>());

    const auto upgrades = Make<FreeUpgradeSupportModel>("", only);
    // Here the list is shared, so a change made inside it through the copy reaches the original.
    EXPECT_TRUE(Clone(*upgrades)->filters.IsSameAs(upgrades->filters));
    EXPECT_TRUE(
        Make<AbilityCooldownScaleSupportModel>("", only)->IsEqual(Make<AbilityCooldownScaleSupportModel>("").Get()));
}

TEST(Supports, FewCountTheNameWhenCompared) {
    // T comes from the Ref, so the second model has the same class and only its name differs.
    const auto isNameCompared = []<class T>(const Ref<T>& one) { return !one->IsEqual(Make<T>("other").Get()); };
    EXPECT_TRUE(isNameCompared(Make<AbilityCooldownScaleSupportModel>("")));
    EXPECT_TRUE(isNameCompared(Make<TowerBehaviorBuffModel>("")));
    EXPECT_FALSE(isNameCompared(Make<CanBuffIndicatorModel>("")));
    EXPECT_FALSE(isNameCompared(Make<RangeSupportModel>("")));
}

TEST(Supports, SomeValuesAreFixed) {
    // The lambda's false is overruled, because the fixed value is set after the lambda has run.
    EXPECT_TRUE(Make<MelonCashIncreaseSupportModel>("", [](MelonCashIncreaseSupportModel& m) {
                    m.isGlobal = false;
                })->isGlobal);
    EXPECT_TRUE(Make<SupportRemoveFilterOutTagModel>("")->onlyShowBuffIfMutated);
}

TEST(Supports, WithoutATargetSupplierChangeNothing) {
    const auto support = Make<TargetSupplierSupportModel>("");
    const auto tower = Make<TowerModel>("T", [](TowerModel& m) { m.behaviors = {Make<AttackModel>("a")}; });
    MutationMemory memory;
    // Addresses are compared: with no supplier the very same tower must come back, not an equal
    // copy.
    EXPECT_EQ(&support->Mutator().MutateFromCache(*tower, *tower, memory), tower.Get());
}

TEST(Buffs, AlwaysHaveAnIconThatKnowsTheStacks) {
    const auto plain =
        Make<TowerBehaviorBuffModel>("", [](TowerBehaviorBuffModel& m) { m.buffLocsName = m.buffIconName = ""; });
    ASSERT_TRUE(plain->GetBuffIndicatorModel());
    EXPECT_EQ(plain->GetBuffIndicatorModel()->name, "BuffIndicatorModel_-");

    const auto stacks = [](const Ref<TowerBehaviorBuffModel>& buff) {
        // Reading the icon of a copy shows that the limit, whose field name varies by class, gets
        // there too.
        return Clone(*buff)->GetBuffIndicatorModel()->maxStackSize;
    };
    EXPECT_EQ(stacks(Make<DiscountZoneModel>("", [](DiscountZoneModel& m) { m.stackLimit = 3; })), 3);
    EXPECT_EQ(stacks(Make<DuvovorSupportModel>("", [](DuvovorSupportModel& m) { m.maxStacks = 4; })), 4);
    EXPECT_EQ(stacks(Make<SupportShinobiTacticsModel>("", [](SupportShinobiTacticsModel& m) { m.maxStacks = 5; })), 5);
    EXPECT_EQ(stacks(Make<TradeEmpireBuffModel>("", [](TradeEmpireBuffModel& m) { m.maxMerchantmanCapBonus = 6; })), 6);
    EXPECT_TRUE(Make<CentralMarketBuffModel>("")->GetBuffIndicatorModel()->globalRange);
}

TEST(Buffs, CopiesAndComparisons) {
    ExpectFieldRules({
        {"CanBuffIndicatorModel", "buffLocsName", true, true},
        {"MelonCentralBuffModel", "isGlobalRange", true, false},
        {"MelonCentralBuffModel", "maxStackSize", false, false},
        {"SupportShinobiTacticsModel", "maxStacks", true, false},
        {"SupportShinobiTacticsModel", "mutatorId", true, false},
        {"SupportShinobiTacticsModel", "multiplier", true, true},
    });
}

}  // namespace
}  // namespace models
