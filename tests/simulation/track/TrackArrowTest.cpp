/*
 * Lets guide arrows run along one straight track of a small match and checks when they are sent,
 * where they are and when they vanish. The fixture sets short delays and round distances, so
 * positions can be worked out by ticks. Each test calls InitialiseGuideArrows before it runs
 * ticks, then reads the manager's list of arrows.
 */
#include "simulation/track/TrackArrowManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "models/display/DisplayModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Spawner.h"

namespace simulation {
namespace {

Ref<ColorModel> Alpha(float alpha) {
    return Make<ColorModel>("", [&](ColorModel& c) { c.alpha = alpha; });
}

class Arrows : public testing::Test {
protected:
    Arrows()
        : match([](SmallMatch& m) {
              m.game->trackArrowModel = Make<TrackArrowModel>("", [](TrackArrowModel& a) {
                  a.displayModel = Make<DisplayModel>("arrow", [](auto& d) { d.display = "arrow"; });
                  a.speed = 361;  // 6 a tick
                  a.rate = 60.5f / 60;
                  a.subRate = 10.5f / 60;
                  a.numOfArrows = 3;
                  a.enterAndExitBuffer = 10;
                  a.firstColorStart = Alpha(0), a.firstColorEnd = Alpha(1), a.secondColorStart = Alpha(1),
                  a.secondColorEnd = Alpha(0);
              });
              m.map->paths = {Track("Path", {{-100, 0, 0}, {-50, 0, 0}, {50, 0, 0}, {100, 0, 0}}, [](PathModel& p) {
                  p.spawnPoint = {-50, 0, 0};
                  p.leakPoint = {50, 0, 0};
              })};
          }),
          manager(*match.sim.trackArrowManager) {}
    // Must stand before manager, which is a reference taken out of this match.
    SmallMatch match;
    TrackArrowManager& manager;
};

TEST_F(Arrows, GoOutInPulsesAtBothEnds) {
    match.sim.InitialiseGuideArrows();
    std::string sent;
    for (int tick = 1, known = 0; tick <= 31; ++tick) {
        match.Run();
        if (manager.arrows.Count() > known) sent += std::to_string(tick) + " ";
        known = manager.arrows.Count();
    }
    // Those of the first pulse are still on their way: 120 units take 20 ticks, and one more to be known as free.
    EXPECT_EQ(sent, "1 11 21 ");
    // These 91 ticks leave time for a second pulse, yet the list stays at three arrows for each of
    // the two ends: free ones are used again.
    match.Run(60);
    EXPECT_EQ(manager.arrows.Count(), 6);
}

TEST_F(Arrows, ShowTheWayInAndTheWayOut) {
    match.sim.InitialiseGuideArrows();
    // Sent at tick 1, the arrows have moved ten times 6 units by tick 11. That is half of their
    // 120, where a fade from 0 to 1 and one from 1 to 0 both stand at 0.5.
    match.Run(11);
    TrackArrow &in = *manager.arrows[0], &out = *manager.arrows[1];
    EXPECT_EQ(in.Position(), Vector3(-60 + 60, 0, 20));   // from 10 before the first place of units
    EXPECT_EQ(out.Position(), Vector3(-60 + 60, 0, 20));  // so that it is 10 behind the last one at the end
    EXPECT_EQ(in.display->node.transparency, 0.5f);
    EXPECT_EQ(out.display->node.transparency, 0.5f);
}

TEST_F(Arrows, EndWithTheRoundAndShowEachPatternOnce) {
    Spawner& spawner = *match.sim.map->spawner;
    // Counted before the arrows connect, so that the last check shows whether their own handler is
    // gone again.
    const int others = spawner.OnRoundEnd.Count();
    match.sim.InitialiseGuideArrows();
    match.Run(2);
    const Handle<Entity> arrow = manager.arrows[0]->entity;
    spawner.OnRoundStart.Raise();
    EXPECT_EQ(manager.arrows.Count(), 0);
    EXPECT_FALSE(arrow);  // nothing of it stays behind
    spawner.OnRoundEnd.Raise();
    EXPECT_FALSE(manager.isActive);
    EXPECT_EQ(spawner.OnRoundEnd.Count(), others);
}

}  // namespace
}  // namespace simulation
