/*
 * Plays through an event in which units drop candies when popped, the cursor gathers them into a
 * basket, and a full basket pays for ghosts. The fixture describes the event in the setup callback
 * of SmallMatch and runs the match once. After that the tests drive the event by hand:
 * OnRoundStart comes first, then QuorbSpawned for each unit, and only then the damage, because a
 * unit is given its candies when it spawns.
 */
#include <gtest/gtest.h>

#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/SmallMatch.h"
#include "simulation/match/InputManager.h"
#include "simulation/projectiles/Motion.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/rules/CandyEventManager.h"
#include "simulation/units/RoundManager.h"
#include "simulation/units/Spawner.h"

namespace simulation {
namespace {

template <class... Behaviors>
Ref<ProjectileModel> ShotOf(const char* name, const Behaviors&... behaviors) {
    // The behaviors may be of different model types, as each is converted to the element type of
    // the list.
    return Make<ProjectileModel>(name, [&](ProjectileModel& m) { m.behaviors = {behaviors...}; });
}

// The first round brings two candies, and its units come in a row.
class CandyEvent : public testing::Test {
protected:
    CandyEvent()
        : match([](SmallMatch& m) {
              m.game->behaviors = {Make<CandyEventManagerModel>("candy", [](CandyEventManagerModel& c) {
                  c.roundCandy = {{1, 1, 2}};
                  c.candyNeededToActivate = 2;
                  c.candyFallRadius = {5, 10, 0};
                  c.candyModel = ShotOf("Candy", Make<CollectModel>("collect", [](CollectModel& collect) {
                                            collect.collectRadius = 50;
                                            collect.timeToTake = 1;
                                        }));
                  c.ghostModel = ShotOf("Ghost", Make<TravelAlongPathModel>("travel", [](TravelAlongPathModel& travel) {
                                            travel.reverse = true;
                                            travel.speedFrames = 1;
                                            travel.lifespanFrames = 1000;
                                        }));
                  c.numberGhosts = 3;
                  c.timeBetweenGhosts = 0.5f;
              })};
              m.game->quorbs = {Unit("Red")};
              m.game->UpdateQuorbNames();
              // The comma joins both assignments into the one statement of the loop, so every path
              // gets both ends.
              for (PathModel* path : m.map->paths) path->spawnPoint = {-100, 0, 0}, path->leakPoint = {100, 0, 0};
          }),
          event(*match.sim.entity->GetBehavior<CandyEventManager>()) {
        match.Run();
    }
    // Counts candies and ghosts alike, so a test must not have both in flight.
    int Shots() { return match.sim.factory.GetCount<Projectile>(); }

    // Must stay declared before event, whose initializer already looks into the finished match.
    SmallMatch match;
    CandyEventManager& event;
};

TEST_F(CandyEvent, FillsTheBasketOfWhoPopsUnits) {
    Simulation& sim = match.sim;
    event.OnRoundStart(0);  // both are due at once: the spawner has no round
    Quorb& carrier = match.Put(*match.game->quorbs[0], 50);
    sim.QuorbSpawned(carrier);
    Quorb& other = match.Put(*match.game->quorbs[0], 50);
    sim.QuorbSpawned(other);
    other.Damage(1);
    // The first unit took both candies, so this one had none left to drop.
    EXPECT_EQ(Shots(), 0);
    carrier.Damage(1);
    EXPECT_EQ(Shots(), 2);

    // The cursor has to be within the collectRadius of 50 of the candies before the ticks run.
    sim.SetCursor(-50, 0, true, false, -1);
    match.Run(61);  // 59 ticks of flight
    EXPECT_EQ(*sim.GetEventValues(), 2);
    EXPECT_EQ(Shots(), 0);

    // The same round would bring its two candies again, but the basket already holds the 2 of
    // candyNeededToActivate.
    event.OnRoundStart(0);
    Quorb& third = match.Put(*match.game->quorbs[0], 50);
    sim.QuorbSpawned(third);
    third.Damage(1);
    EXPECT_EQ(Shots(), 0);  // the basket is full
}

TEST_F(CandyEvent, SendsGhostsWhileARoundRuns) {
    EXPECT_FALSE(event.ActivateTrickOrTreaters());
    match.sim.SetEventValues(2);
    event.OnRoundStart(0);  // knows the ways out
    match.sim.SetSandbox(true);
    ASSERT_TRUE(event.ActivateTrickOrTreaters());
    // Activating spends the 2 candies.
    EXPECT_EQ(event.currCandyCount, 0);
    std::vector<int> counts;
    // A gap of 0.5 s is 29.5 ticks at 59 ticks a second. After 1 and 29 ticks there is one ghost,
    // after 30 two and after 59 three; none has gone by then, as each lives for 1000 frames.
    for (const int ticks : {1, 28, 1, 29}) {
        match.Run(ticks);
        counts.push_back(Shots());
    }
    EXPECT_EQ(counts, (std::vector{1, 1, 2, 3}));
}

}  // namespace
}  // namespace simulation
