// What units cost: walking, hits, pops and births.
#include <benchmark/benchmark.h>

#include "FullTracks.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {
namespace {

void Walking(benchmark::State& state) {
    FullTracks tracks(0.5f);  // slow, so that none leaks
    tracks.match.Run(120);
    for (auto _ : state) tracks.match.Run();
}
BENCHMARK(Walking)->Unit(benchmark::kMicrosecond);

// 300 hits a tick, most of which pop something; what is gone comes back from the start.
void Popping(benchmark::State& state) {
    FullTracks tracks(60);
    std::vector<Quorb*> units;
    double pops = 0, births = 0, ticks = 0;
    const Connection popped = tracks.match.sim.quorbManager->OnQuorbDegrade.Connect([&](Quorb& unit, Tower*) {
        pops += unit.damageResult.numOfDegrades;
        births += std::max(unit.damageResult.states.Count() - 1, 0);
    });
    for (auto _ : state) {
        state.PauseTiming();
        tracks.Fill();
        units.clear();
        for (Quorb& unit : tracks.match.sim.factory.GetUncast<Quorb>()) units.push_back(&unit);
        state.ResumeTiming();
        for (int i = 0; i < 300; ++i) {
            Quorb& unit = *units[tracks.random.Next(static_cast<int>(units.size()))];
            unit.Damage({.totalAmount = static_cast<float>(1 + i % 12), .types = Quorb::DamageListNormal()});
        }
        tracks.match.Run();
        ++ticks;
    }
    state.counters["pops"] = pops / ticks;
    state.counters["births"] = births / ticks;
}
BENCHMARK(Popping)->Unit(benchmark::kMicrosecond)->MinTime(1);

void FirstTargetOfTowers(benchmark::State& state) {
    FullTracks tracks(0.5f);
    tracks.match.Run(2);
    const TargetQuery query{.position = {10, 20, 0}, .range = 40, .targetType = TargetType::close};
    for (auto _ : state) benchmark::DoNotOptimize(tracks.match.sim.quorbManager->GetTarget(query));
}
BENCHMARK(FirstTargetOfTowers);

}  // namespace
}  // namespace simulation
