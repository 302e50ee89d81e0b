/*
 * Checks the filters that decide which quorbs a projectile affects. Some results are worked out
 * when a filter is made, such as passThrough, the tag flags and the split mutation ids, while
 * PassesThrough answers from the current damage model. The rest covers cloning, naming and
 * equality, where some filters compare lists by identity and others by content.
 */
#include <gtest/gtest.h>

#include "models/filters/FilterModels.h"
#include "models/projectiles/ProjectileModel.h"

namespace models {
namespace {

TEST(Filters, LetPassWhatTheDamageTypeDoesNotConcern) {
    const Array<Text> none;
    const struct {
        // The filter lets a unit pass when the damage type is missing from the damage at hand. The
        // text is looked up as one entry, so "Fire,Normal" is not found even in a list holding
        // both.
        Text damageType;
        Array<Text> ofDamage;  // absent: no damage at hand
        bool passThrough;
    } cases[] = {
        {"Fire", none, false},
        {"Fire,Cold", none, true},  // a list is never looked for as a whole
        {"Fire Cold", none, true},
        {"", none, true},
        {nullptr, none, true},
        {"Fire", {"Normal", "Fire"}, false},
        {"Fire,Normal", {"Normal", "Fire"}, true},
        {"Cold", {"Normal", "Fire"}, true},
    };
    for (const auto& c : cases) {
        const Ref<FilterQuorbIfDamageTypeModel> filter =
            Make<FilterQuorbIfDamageTypeModel>("f", [&](FilterQuorbIfDamageTypeModel& m) {
                m.damageType = c.damageType;
                // Without damage types the filter gets no damage model, and then a single named
                // type such as "Fire" blocks while an empty or absent one lets pass.
                if (c.ofDamage)
                    m.damageModel = Make<DamageModel>("d", [&](DamageModel& d) { d.damageTypes = c.ofDamage; });
            });
        EXPECT_EQ(filter->passThrough, c.passThrough) << c.damageType.View();
        EXPECT_TRUE(filter->IsEqual(filter->Clone().Get()));
    }
}

TEST(Filters, FollowADamageTypeThatABuffChanges) {
    const Ref<FilterQuorbIfDamageTypeModel> filter =
        Make<FilterQuorbIfDamageTypeModel>("f", [](FilterQuorbIfDamageTypeModel& m) {
            m.damageType = "Fire";
            m.damageModel = Make<DamageModel>("d", [](DamageModel& d) { d.damageTypes = {"Fire"}; });
        });
    EXPECT_FALSE(filter->PassesThrough());
    // A buff changes the damage model after the filter was made. PassesThrough has to look again,
    // since the value stored at creation would still say false.
    filter->GetDescendant<DamageModel>()->damageTypes = {"Normal"};
    EXPECT_TRUE(filter->PassesThrough());
}

TEST(Filters, WorkOutTagsAndLists) {
    const Ref<FilterWithTagModel> camo = Make<FilterWithTagModel>("f", [](FilterWithTagModel& m) { m.tag = "Camo"; });
    // Exactly one flag is set from the tag. The comparison is exact, so "rozus" in lower case sets
    // none.
    EXPECT_TRUE(camo->camoTag && !camo->rozuTag && !camo->growTag && !camo->fortifiedTag);
    const Ref<FilterWithTagModel> lower = Make<FilterWithTagModel>("f", [](FilterWithTagModel& m) { m.tag = "rozus"; });
    EXPECT_FALSE(lower->rozuTag);

    // The text is split at commas, the space before "Stun" is trimmed and the empty pieces at the
    // end are dropped, which leaves two ids.
    const Ref<FilterMutatedTargetModel> mutated =
        Make<FilterMutatedTargetModel>("f", [](FilterMutatedTargetModel& m) { m.mutationId = "Slow, Stun,,"; });
    EXPECT_TRUE(CompareArrays(mutated->mutationIds, {"Slow", "Stun"}));
}

TEST(Filters, CompareTheirListsEachInItsOwnWay) {
    const auto outTag = [] {
        return Make<FilterOutTagModel>("f", [](FilterOutTagModel& m) { m.disableWhenSupportMutatorIDs = {"a"}; });
    };
    EXPECT_FALSE(outTag()->IsEqual(outTag().Get()));  // by identity
    const Ref<FilterOutTagModel> one = outTag();
    // A clone shares the list and is therefore equal, whereas two filters made alike each hold
    // their own.
    EXPECT_TRUE(one->IsEqual(one->Clone().Get()));

    const auto tags = [](Array<Text> list) {
        return Make<FilterWithTagsModel>("f", [&](FilterWithTagsModel& m) { m.tags = list; });
    };
    // These lists are compared by content, and the order counts.
    EXPECT_TRUE(tags({"a", "b"})->IsEqual(tags({"a", "b"}).Get()));
    EXPECT_FALSE(tags({"a", "b"})->IsEqual(tags({"b", "a"}).Get()));

    const Ref<FilterOveridingMutatedTargetModel> stored =
        Make<FilterOveridingMutatedTargetModel>("f", [](FilterOveridingMutatedTargetModel& m) {
            m.mutationId = "x";
            m.mutationOverideOrder = {"a"};
        });
    const Ref<FilterOveridingMutatedTargetModel> copy = Clone(*stored);
    // The copy loses the mutation id yet still equals its source, so equality does not rest on
    // that id.
    EXPECT_TRUE(copy->mutationId.IsNull());
    EXPECT_TRUE(copy->IsEqual(stored.Get()));
}

TEST(Filters, OfAnglesKeepTheirNames) {
    // Angle filters keep the bare name, also when cloned, while FilterRozuModel puts its class
    // name in front.
    EXPECT_EQ(Make<FilterTargetAngleModel>("Angle")->name, "Angle");
    EXPECT_EQ(Make<FilterAlternateWeaponTargetAngleModel>("Angle")->Clone()->name, "Angle");
    EXPECT_EQ(Make<FilterRozuModel>("Rozu")->name, "FilterRozuModel_Rozu");
}

}  // namespace
}  // namespace models
