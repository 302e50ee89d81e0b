/*
 * Checks what a tower model works out from its fields and behaviours, and what it takes over from
 * another form. Some answers are settled once and kept, others follow later changes; altering a
 * tower between two questions shows which.
 */
#include "models/towers/TowerModel.h"

#include <gtest/gtest.h>

#include "models/attacks/AttackModels.h"
#include "models/mods/ModModels.h"
#include "models/weapons/WeaponModel.h"

namespace models {
namespace {

TEST(Towers, HaveASizeByTheirFirstRadius) {
    // The names do not rise with the radius: 7.5 gives "XL", yet the greater 8 gives "large".
    const std::pair<float, const char*> cases[] = {{6, "small"}, {7, "medium"}, {7.5f, "XL"}, {8, "large"}};
    for (const auto& c : cases) {
        const Ref<TowerModel> tower = Make<TowerModel>("T", [&](TowerModel& m) { m.radius = c.first; });
        EXPECT_EQ(tower->GetTowerSize(), c.second);
        // The size is settled by now, so a later radius does not move it.
        tower->radius = 1;
        EXPECT_EQ(tower->GetTowerSize(), c.second);
    }
}

TEST(Towers, StandWhereTheirWordsSay) {
    const auto areasOf = [](Array<Text> words) {
        return Array<AreaType>(Make<TowerModel>("T", [&](TowerModel& m) { m.placeableArea = words; })->GetAreaTypes());
    };
    EXPECT_TRUE(CompareArrays(areasOf({""}), {AreaType::land}));
    // Case is ignored, repeats are dropped and the order of first mention stays. An unknown word
    // such as "Lava" adds nothing.
    EXPECT_TRUE(CompareArrays(areasOf({"Water", "Land", "water"}), {AreaType::water, AreaType::land}));
    EXPECT_EQ(areasOf({"Lava"}).Length(), 0);
}

TEST(Towers, ThrowFromTheHeightOfTheirFirstWeapon) {
    const Ref<TowerModel> tower = Make<TowerModel>("T", [](TowerModel& m) { m.behaviors = {Make<AttackModel>("a")}; });
    EXPECT_EQ(tower->GetPrimaryWeaponThrowMarkerHeight(), 0);
    const Ref<WeaponModel> weapon = Make<WeaponModel>("w", [](WeaponModel& m) { m.ejectZ = 5; });
    tower->Append(tower->behaviors, Make<AttackModel>("b", [&](AttackModel& m) { m.weapons = {weapon}; }));
    // The first attack has no weapon and is passed over, and the earlier 0 was not kept.
    EXPECT_EQ(tower->GetPrimaryWeaponThrowMarkerHeight(), 5);
}

TEST(Towers, TakeTheBehavioursOfAnotherFormAsChildrenButNotItsSubscriptions) {
    const Ref<TowerModel> form = Make<TowerModel>("Form", [](TowerModel& m) {
        m.behaviors = {Make<AttackModel>("new")};
        m.mods = {Make<ApplyModModel>("s")};
    });
    const Ref<TowerModel> tower = Make<TowerModel>("T", [](TowerModel& m) { m.behaviors = {Make<AttackModel>("a")}; });
    tower->CopyFrom(*form);
    // The tower now finds the form's own attack object, so the two share it. The mods arrive in
    // the array but not among the children.
    EXPECT_EQ(tower->GetDescendant<AttackModel>(), form->behaviors[0]);
    EXPECT_EQ(tower->mods.Length(), 1);
    EXPECT_FALSE(tower->GetDescendant<ApplyModModel>());
}

}  // namespace
}  // namespace models
