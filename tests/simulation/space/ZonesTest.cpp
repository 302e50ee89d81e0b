/*
 * Watches units enter and leave the surroundings of a transform. Each call that a zone makes is
 * noted as text, and Tick returns what one tick brought. Comings and goings are found out in a
 * tick, never at the moment a unit moves, and destroying the zone reports whoever is left.
 */
#include <gtest/gtest.h>

#include "simulation/SmallMatch.h"
#include "simulation/space/Zoned.h"

namespace simulation {
namespace {

class Zones : public testing::Test {
protected:
    Zones() { transform.SetPosition({0, 0, 0}); }
    Quorb& At(float x) {
        Quorb& unit = match.Put("Still", 10);
        unit.followPath = false;
        unit.SetPosition({x, 0, 50});
        return unit;
    }
    Zoned<Quorb>& Watch(Delegate<bool(Quorb&)> filter = nullptr) {
        // The range is asked for through a function, so a test can change it while the zone is at
        // work.
        return transform.Zone<Quorb>([this] { return range; }, [this](Quorb& unit) { Note("+", unit.Id); },
                                     [this](Handle<Quorb> unit) { Note(unit ? "-" : "x", unit.Id()); },
                                     std::move(filter));
    }
    void Note(const char* what, int id) { events += what + std::to_string(id - firstId) + " "; }
    std::string Tick() {
        events.clear();
        match.Run();
        return events;
    }
    SmallMatch match{[](SmallMatch& m) { m.SetUnits({Unit("Still", [](QuorbModel& unit) { unit.SetSpeed(0); })}); }};
    TransformBehavior& transform = match.sim.factory.Create<Entity>().AddBehavior<TransformBehavior>();
    float range = 20;
    int firstId = 0;
    std::string events;
};

TEST_F(Zones, TellWhoComesAndGoesByTheDistanceOverTheGround) {
    // Exactly 20 away counts as inside, and the height of 50 does not matter.
    Quorb& inside = At(20);
    firstId = inside.Id;
    Quorb& outside = At(21);
    const int second = outside.Id - firstId;
    Zoned<Quorb>& zone = Watch();
    EXPECT_EQ(events, "");
    EXPECT_EQ(Tick(), "+0 ");
    inside.SetPosition({0, 30, 0});
    outside.SetPosition({-5, 0, 0});
    EXPECT_EQ(Tick(), "-0 +" + std::to_string(second) + " ");  // first who leaves
    range = 40;
    EXPECT_EQ(Tick(), "+0 ");
    EXPECT_TRUE(zone.IsInZone({40, 0, 99}));
    EXPECT_FALSE(zone.IsInZone({41, 0, 0}));
    range = 10;
    EXPECT_EQ(Tick(), "-0 ");
    inside.SetPosition({0, 0, 0});
    Tick();
    // Drops what the tick brought, so that only the calls of Destroy remain.
    events.clear();
    zone.Destroy();  // reports everyone who is still inside, in the order of being seen
    // The second unit has been inside for longer, yet it is reported last.
    EXPECT_EQ(events, "-0 -" + std::to_string(second) + " ");
}

TEST_F(Zones, NeverTakeAReusedObjectForTheOldOne) {
    Quorb& unit = At(5);
    firstId = unit.Id;
    Zoned<Quorb>& zone = Watch();
    EXPECT_EQ(Tick(), "+0 ");
    unit.Destroy();
    int found = 0;
    zone.Run([&](Quorb&) { ++found; });
    EXPECT_EQ(found, 0);  // dead, though its end is not reported yet
    match.sim.factory.Flush();
    Quorb& again = At(6);
    // The rest means something only if the factory really hands out the same object again.
    ASSERT_EQ(&again, &unit);
    const std::string other = std::to_string(again.Id - firstId);
    // One address, two lives: the old unit is reported as dead and the new one as a newcomer.
    EXPECT_EQ(Tick(), "x0 +" + other + " ");
    EXPECT_EQ(Tick(), "");
    zone.Run([&](Quorb&) { ++found; });
    EXPECT_EQ(found, 1);
    again.Destroy();
    EXPECT_EQ(Tick(), "x" + other + " ");
}

TEST_F(Zones, AskTheirFilterOnce) {
    int asked = 0;
    Quorb& refused = At(1);
    Quorb& taken = At(2);
    firstId = taken.Id;
    Watch([&](Quorb& unit) {
        ++asked;
        return &unit != &refused;
    });
    EXPECT_EQ(Tick() + Tick(), "+0 ");
    // Two units and two ticks, but one question for each unit: a refusal is remembered too.
    EXPECT_EQ(asked, 2);
}

TEST_F(Zones, SeeWhatTheirOwnCallsMakeOneTickLater) {
    bool isFirst = true;
    transform.View<Quorb>(
        [&](Quorb& unit) {
            Note("+", unit.Id);
            // Only the first call adds a unit; otherwise each newcomer would bring another.
            if (std::exchange(isFirst, false)) At(3);
        },
        [](Handle<Quorb>) {});
    firstId = At(2).Id;
    EXPECT_EQ(Tick(), "+0 ");
    // The id of the unit made in the call is not known here, so only the sign is compared.
    EXPECT_EQ(Tick().substr(0, 1), "+");
    EXPECT_EQ(Tick(), "");
}

}  // namespace
}  // namespace simulation
