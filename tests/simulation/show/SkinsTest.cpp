/*
 * Gives one player's tower a skin and checks that the result is a changed copy. The skin is stored
 * for input id 1, and ApplySkinToTower then looks it up by the id it is given. Player 0 has chosen
 * none and gets the tower back as it was.
 */
#include "simulation/show/SkinManagerSim.h"

#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "simulation/SmallMatch.h"

namespace simulation {
namespace {

TEST(Skins, ChangeTheLookOfOnePlayersTowers) {
    SmallMatch match([](SmallMatch&) {});
    const auto tower = Make<TowerModel>("Archer", [](TowerModel& m) {
        m.baseId = "Archer";
        m.display = m.icon = "plain";
        m.behaviors = {Make<DisplayModel>("", [](DisplayModel& look) { look.display = "plain"; })};
    });
    const auto skin = Make<SkinModel>("Golden", [](SkinModel& m) {
        const auto swap = [](Text from, Text to) {
            return Make<SwapTowerGraphicModel>("", [&](SwapTowerGraphicModel& swap) {
                swap.lodToReplace = from;
                swap.lodReplacement = to;
            });
        };
        // The swaps work in turn, each on the result of the one before: plain becomes silver, then
        // gold. In the reverse order it would end as silver.
        m.graphics = {swap("plain", "silver"), swap("silver", "gold")};
    });
    SkinManagerSim& skins = *match.sim.skinManagerSim;
    SkinManagerSim::TowerSkins chosen;
    chosen["Archer"] = skin;
    skins.AddSkinDataForInputId(1, chosen);

    const Ref<TowerModel> golden = skins.ApplySkinToTower(*tower, 1);
    EXPECT_EQ(golden->display, "gold");
    EXPECT_EQ(golden->GetDescendant<DisplayModel>()->display, "gold");
    // The icon has the same text as the display, yet a swap of graphics leaves it alone.
    EXPECT_EQ(golden->icon, "plain");
    EXPECT_EQ(skins.ApplySkinToTower(*tower, 0), tower);
    // The model that all players share must stay untouched.
    EXPECT_EQ(tower->GetDescendant<DisplayModel>()->display, "plain");
}

}  // namespace
}  // namespace simulation
