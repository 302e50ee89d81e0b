// What a tick spends on the tracks themselves: 1,500 units on two of them, a tenth of the large class.
#include <benchmark/benchmark.h>

#include "Winding.h"
#include "util/MatchRandom.h"

namespace simulation {
namespace {

struct FullTracks {
    SmallMatch match{[](SmallMatch& m) { m.map->paths = {Winding("one", 0), Winding("two", 5)}; }};
    const Ref<QuorbModel> small = Unit("Small"),
                          large = Unit("Large", [](QuorbModel& m) { m.isRozu = true, m.danger = 9; });

    FullTracks() {
        MatchRandom random(1);
        for (int i = 0; i < 1500; ++i) {
            match.Put(i % 10 ? *small : *large, static_cast<float>(random.NextDouble()) * 1700, i % 2);
        }
    }
};

void BestTargetTables(benchmark::State& state) {
    FullTracks tracks;
    for (auto _ : state) tracks.match.sim.map->pathManager->Process(0);
}
BENCHMARK(BestTargetTables)->Unit(benchmark::kMicrosecond);

// All of a tick with nothing but these units, which hardly move.
void WholeTick(benchmark::State& state) {
    FullTracks tracks;
    tracks.small->SetSpeed(0.01f);
    tracks.large->SetSpeed(0.01f);
    for (auto _ : state) tracks.match.Run();
}
BENCHMARK(WholeTick)->Unit(benchmark::kMicrosecond);

void PlacesOfUnits(benchmark::State& state) {
    FullTracks tracks;
    const Path& path = tracks.match.PathAt(0);
    float distance = 0;
    for (auto _ : state) {
        distance = distance > 1700 ? 0 : distance + 37;
        benchmark::DoNotOptimize(path.DistanceToPointInfo(distance));
    }
}
BENCHMARK(PlacesOfUnits);

void SegmentsAroundATower(benchmark::State& state) {
    FullTracks tracks;
    for (auto _ : state) {
        int units = 0;
        tracks.match.sim.map->pathManager->GetPathSegmentsInRange(
            {0, 0}, 60, false, false, [&](PathSegment& s) { units += static_cast<int>(s.quorbs.size()); });
        benchmark::DoNotOptimize(units);
    }
}
BENCHMARK(SegmentsAroundATower);

}  // namespace
}  // namespace simulation
