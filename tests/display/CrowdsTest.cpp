/*
 * Checks which units of a crowd are drawn and which are hidden. The fixture steps the match itself
 * and hands each new state to its own Crowds, which it then asks about single units by entity id.
 * The tests read their results off the units sorted from the front of the road, or off the number
 * drawn.
 */
#include "display/scene/Crowds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "display/ShownMatch.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"

namespace display {
namespace {

struct CrowdsTest : testing::Test, ShownMatch {
    Crowds crowds;

    std::vector<simulation::Quorb*> Units() {  // the first on the road first, and of several there the drawn one
        std::vector<simulation::Quorb*> units;
        bridge->GetSim().factory.ForEachLive<simulation::Quorb>([&](simulation::Quorb& one) { units.push_back(&one); });
        // Pairs compare by distance first, and on a tie true is the greater, so a drawn unit
        // precedes hidden ones on its spot. The gap check below relies on that.
        std::ranges::sort(units, std::greater(),
                          [&](auto* unit) { return std::pair(unit->distanceTraveled, IsDrawn(unit)); });
        return units;
    }
    bool IsDrawn(const simulation::Quorb* unit) const { return !crowds.IsHidden(unit->entity->Id); }
    int CountDrawn() {
        return static_cast<int>(std::ranges::count_if(Units(), [&](auto* unit) { return IsDrawn(unit); }));
    }
    void Run(int ticks) {
        for (int i = 0; i < ticks; ++i) {
            bridge->Simulate();
            crowds.Update(bridge->GetSim());
        }
    }
};

TEST_F(CrowdsTest, OfEachLookSomeAreDrawnAndAlwaysTheSame) {
    Send("Green", 400, 0.2f);
    Send("Red", 200, 0.4f);
    Send("Pink");
    Send("Rozu", 20, 1);
    std::map<int, bool> drawnBefore;  // by layer, of those in the picture
    for (int tick = 0; tick < 500; ++tick) {
        Run(1);
        std::map<std::string_view, std::vector<simulation::Quorb*>> looks;
        for (simulation::Quorb* unit : Units()) {
            looks[unit->quorbModel->display.View()].push_back(unit);
            const bool isDrawn = IsDrawn(unit);
            EXPECT_TRUE(isDrawn || !unit->quorbModel->isRozu);
            // A unit may go from hidden to drawn but not back: the new flag is compared with the
            // old one that exchange returns. A layer met for the first time reads false from the
            // map and passes.
            if (unit->Position().x > -150) EXPECT_GE(isDrawn, std::exchange(drawnBefore[unit->layerId], isDrawn));
        }
        for (const auto& [look, units] : looks) {
            const auto first = std::ranges::find_if(units, [&](auto* unit) { return IsDrawn(unit); });
            ASSERT_NE(first, units.end());
            float lastDrawn = (*first)->distanceTraveled, last = lastDrawn;
            EXPECT_EQ(lastDrawn, units.front()->distanceTraveled) << look << " in tick " << tick;
            // Walks from front to back: a hidden unit may trail the last drawn one by 10 at most.
            // With one drawn at 50, a hidden one at 40 passes and one at 39 fails. After the loop
            // the rearmost spot must hold a drawn unit too.
            for (const simulation::Quorb* unit : units) {
                const float way = unit->distanceTraveled;
                if (IsDrawn(unit)) lastDrawn = way;
                else EXPECT_LE(lastDrawn - way, 10) << look << " in tick " << tick;
                last = way;
            }
            EXPECT_EQ(lastDrawn, last) << look << " in tick " << tick;
        }
        if (tick % 50 == 49) {  // a layer of all who can be seen
            for (simulation::Quorb* unit : Units())
                if (IsDrawn(unit) && !unit->quorbModel->isRozu) unit->Damage(1);
        }
    }
    EXPECT_LT(CountDrawn(), 200);
}

TEST_F(CrowdsTest, MoreAreDrawnOfALargerCrowdAndAllWhereThereIsNone) {
    const auto drawnOf = [&](int count) {
        bridge->ExeRestart(nullptr);
        // 60 / count spreads each crowd over the same stretch: 12 come 5 apart, 2000 come 0.03
        // apart, so the density is what differs.
        Send("Green", count, 60.f / count);
        Run(100);
        EXPECT_EQ(std::ssize(Units()), count);
        return CountDrawn();
    };
    EXPECT_EQ(drawnOf(12), 12);
    const int few = drawnOf(30), many = drawnOf(2000);
    EXPECT_LT(few, 20);
    EXPECT_GT(many, few);
    EXPECT_LT(many, 2 * few);
}

}  // namespace
}  // namespace display
