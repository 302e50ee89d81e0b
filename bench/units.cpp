// What units cost: walking, hits, pops and births.
#include <benchmark/benchmark.h>

#include "Cost.h"
#include "FullTracks.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

void Walking(benchmark::State& state) {
    FullTracks tracks(0.5f);  // slow, so that none leaks
    tracks.match.Run(120);
    // Read after the 120 ticks above, so that what they allocate stays out of the figure.
    const long before = bench::allocations;
    for (auto _ : state) tracks.match.Run();
    state.counters["allocations"] =
        static_cast<double>(bench::allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(Walking)->Unit(benchmark::kMicrosecond);

// 300 hits a tick, most of which pop something; what is gone comes back from the start.
void Popping(benchmark::State& state) {
    FullTracks tracks(60);
    std::vector<Quorb*> units;
    double pops = 0, births = 0, ticks = 0;
    const Connection popped = tracks.match.sim.quorbManager->OnQuorbDegrade.Connect([&](Quorb& unit, Tower*) {
        pops += unit.damageResult.numOfDegrades;
        // A pop that leaves three states counts as two births, and one that leaves none as 0
        // instead of -1.
        births += std::max(unit.damageResult.NumOfStates() - 1, 0);
    });
    for (auto _ : state) {
        state.PauseTiming();
        tracks.match.sim.throwawayEffects.clear();
        tracks.Fill();
        // The pointers are gathered anew for each tick, since the hits and the tick before may
        // have removed units.
        units.clear();
        for (Quorb& unit : tracks.match.sim.factory.GetUncast<Quorb>()) units.push_back(&unit);
        state.ResumeTiming();
        for (int i = 0; i < 300; ++i) {
            Quorb& unit = *units[tracks.random.Next(static_cast<int>(units.size()))];
            // The amounts go from 1 to 12 in turn, 25 rounds of them, which makes 1950 a tick.
            // Units are drawn at random, so one may be hit more than once.
            unit.Damage({.totalAmount = static_cast<float>(1 + i % 12), .types = Quorb::DamageListNormal()});
        }
        tracks.match.Run();
        ++ticks;
    }
    state.counters["pops"] = pops / ticks;
    state.counters["births"] = births / ticks;
}
BENCHMARK(Popping)->Unit(benchmark::kMicrosecond)->MinTime(1);

// 60 pops that make 600 units.
void Births(benchmark::State& state) {
    FullTracks tracks(0.5f);
    for (auto _ : state) {
        state.PauseTiming();
        tracks.match.sim.throwawayEffects.clear();
        std::vector<Quorb*> clusters;
        // The 60 places run from 200 to 1380, 20 apart.
        for (int i = 0; i < 60; ++i) clusters.push_back(&tracks.match.Put("Cluster", static_cast<float>(20 * i + 200)));
        state.ResumeTiming();
        for (Quorb* cluster : clusters) cluster->Damage({.totalAmount = 1, .types = Quorb::DamageListNormal()});
        state.PauseTiming();
        // The children go again while the timer stands still, so that they do not pile up from
        // pass to pass and slow the later ones.
        for (Quorb* cluster : clusters)
            for (Quorb* child : SizedList<Quorb*>(cluster->childrenCreatedOut)) child->Destroy();
        tracks.match.sim.factory.Flush();
        // The library stops the timer itself after the last pass, so it must be running when the
        // body ends.
        state.ResumeTiming();
    }
}
BENCHMARK(Births)->Unit(benchmark::kMicrosecond);

void FirstTargetOfTowers(benchmark::State& state) {
    FullTracks tracks(0.5f);
    tracks.match.Run(2);
    const TargetQuery query{.position = {10, 20, 0}, .range = 40, .targetType = TargetType::close};
    // No tick runs between the queries, so each meets the same units in the same places.
    // DoNotOptimize keeps the compiler from dropping a result that nobody uses.
    for (auto _ : state) benchmark::DoNotOptimize(tracks.match.sim.quorbManager->GetTarget(query));
}
BENCHMARK(FirstTargetOfTowers);

}  // namespace
}  // namespace simulation
