// What a tick spends on the tracks themselves: 1,500 units on two of them, a tenth of the large class.
#include <benchmark/benchmark.h>

#include "FullTracks.h"

namespace simulation {
namespace {

void BestTargetTables(benchmark::State& state) {
    FullTracks tracks(0.01f);
    for (auto _ : state) tracks.match.sim.map->pathManager->Process(0);
}
BENCHMARK(BestTargetTables)->Unit(benchmark::kMicrosecond);

// All of a tick with nothing but these units, which hardly move.
void WholeTick(benchmark::State& state) {
    FullTracks tracks(0.01f);
    for (auto _ : state) tracks.match.Run();
}
BENCHMARK(WholeTick)->Unit(benchmark::kMicrosecond);

void PlacesOfUnits(benchmark::State& state) {
    FullTracks tracks(0.01f);
    const Path& path = tracks.match.PathAt(0);
    float distance = 0;
    for (auto _ : state) {
        distance = distance > 1700 ? 0 : distance + 37;
        benchmark::DoNotOptimize(path.DistanceToPointInfo(distance));
    }
}
BENCHMARK(PlacesOfUnits);

void SegmentsAroundATower(benchmark::State& state) {
    FullTracks tracks(0.01f);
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
