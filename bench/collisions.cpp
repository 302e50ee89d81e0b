// What it costs to find out who touches whom: 3,000 shots on tracks with 1,500 units, and zones around towers.
#include <benchmark/benchmark.h>

#include "Winding.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/space/Zoned.h"
#include "util/MatchRandom.h"

namespace simulation {
namespace {

struct LateMatch {
    MatchRandom random{1};
    SmallMatch match{[](SmallMatch& m) {
        m.map->paths = {Winding("one", 0), Winding("two", 5)};
        m.SetUnits({Unit("Small", [](QuorbModel& unit) { unit.SetSpeed(0.5f); }), Unit("Large", [](QuorbModel& unit) {
                        unit.radius = 15;
                        unit.SetSpeed(0.5f);
                    })});
    }};
    std::vector<Projectile*> shots;

    LateMatch() {
        // The 150 Large ones all land on the first track, since multiples of ten are even.
        for (int i = 0; i < 1500; ++i) match.Put(match.game->GetQuorb(i % 10 ? "Small" : "Large"), Any(1700), i % 2);
        match.Run(2);
    }
    float Any(float below) { return static_cast<float>(random.NextDouble()) * below; }

    // Beside a unit each. Those that look for nobody show what the search alone costs.
    void Shoot(int count, bool canCollide) {
        const auto type = Make<ProjectileModel>("", [&](ProjectileModel& m) {
            m.id = "Shot";
            // High enough that hits do not use up a shot during the measurement, so the number of
            // shots stays the same.
            m.pierce = 1000000;
            m.radius = 3;
            m.vsBlockerRadius = 1;
            m.canCollideWithQuorbs = canCollide;
        });
        const auto& units = match.sim.factory.GetRaw<Quorb>();
        for (int i = 0; i < count; ++i) {
            Entity& own = match.sim.factory.Create<Entity>();
            auto& shot = static_cast<Projectile&>(*own.AddBehaviorFromModel(*type));
            // Braces evaluate from left to right, so the two random draws come in a fixed order
            // and runs can be compared. Each coordinate is off by 10 at most.
            const Vector3 beside{Any(20) - 10, Any(20) - 10, 0};
            // The index goes up to 1,499, so the units placed by the constructor must all still be
            // there.
            shot.SetPosition(static_cast<Quorb*>(units[random.Next(1500)])->Position() + beside);
            shots.push_back(&shot);
        }
    }
};

void Searches(benchmark::State& state) {
    LateMatch late;
    late.Shoot(3000, false);
    const CollisionChecker& checker = *late.match.sim.collisionChecker;
    // Copied beforehand, so that the timed loop reads a plain list of places and does not touch
    // the shots.
    std::vector<Vector3> places;
    for (Projectile* shot : late.shots) places.push_back(shot->Position());
    double found = 0, rounds = 0;
    for (auto _ : state) {
        for (const Vector3& at : places) {
            for (Quorb& unit : checker.GetInRange<Quorb>(at.x, at.y, 3, Constants::rozuRadius)) {
                benchmark::DoNotOptimize(&unit);
                ++found;
            }
        }
        ++rounds;
    }
    // The average for one search: 12,000 units found in 2 rounds of 3,000 places give 2.
    state.counters["found"] = found / rounds / 3000;
}
BENCHMARK(Searches)->Unit(benchmark::kMicrosecond);

// There are no shots here, so Process has just the units to deal with. What ShotsAgainstUnits
// takes beyond this is the price of its 3,000 shots.
void FillingTheGrid(benchmark::State& state) {
    LateMatch late;
    for (auto _ : state) late.match.sim.collisionChecker->Process(0);
}
BENCHMARK(FillingTheGrid)->Unit(benchmark::kMicrosecond);

// Nearly everything in reach has been hit already, as it is for most of a shot's life.
void ShotsAgainstUnits(benchmark::State& state) {
    LateMatch late;
    late.Shoot(3000, true);
    // Lets the first hits happen before the clock starts.
    late.match.Run(2);
    for (auto _ : state) late.match.sim.collisionChecker->Process(0);
}
BENCHMARK(ShotsAgainstUnits)->Unit(benchmark::kMicrosecond);

void ZonesOverUnits(benchmark::State& state) {
    LateMatch late;
    for (int i = 0; i < 20; ++i) {
        auto& transform = late.match.sim.factory.Create<Entity>().AddBehavior<TransformBehavior>();
        transform.SetPosition({late.Any(200) - 100, late.Any(160) - 80, 0});
        // The callbacks do nothing, so what is measured is keeping track of who is inside a radius
        // of 40.
        transform.Zone<Quorb>([] { return 40.0f; }, [](Quorb&) {}, [](Handle<Quorb>) {});
    }
    std::vector<Zoned<Quorb>*> zones;
    late.match.Run(2);
    for (RootObject* zone : late.match.sim.factory.GetRaw<Zoned<Quorb>>())
        zones.push_back(static_cast<Zoned<Quorb>*>(zone));
    for (auto _ : state) {
        for (Zoned<Quorb>* zone : zones) {
            // The qualified name calls the Process of the base directly, without virtual dispatch.
            // The plain call after it takes the one that belongs to Zoned.
            zone->Viewer<Quorb>::Process(0);
            zone->Process(0);
        }
    }
}
BENCHMARK(ZonesOverUnits)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace simulation
