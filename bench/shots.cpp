// What flying shots cost.
#include <benchmark/benchmark.h>

#include "models/display/DisplayModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/SmallMatch.h"

namespace simulation {
namespace {

Ref<ProjectileModel> Dart() {
    return Shot({Make<DamageModel>("Damage",
                                   [](DamageModel& m) {
                                       m.damage = 1;
                                       m.damageTypes = {"Sharp"};
                                   }),
                 Make<TravelStraitModel>("Travel",
                                         [](TravelStraitModel& m) {
                                             // Hardly any speed and a very long life, so that the
                                             // same shots stay in flight for as long as the time
                                             // is taken.
                                             m.speed = 0.01f;
                                             m.lifespan = 1e6f;
                                         }),
                 Make<DisplayModel>("ProjectileDisplay", [](DisplayModel& m) { m.display = "Dart"; })});
}

// 3,000 shots fly straight on, with nothing to hit.
void Flying(benchmark::State& state) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<ProjectileModel> dart = Dart();
    // A grid of 60 columns and 50 rows, 4 apart: x runs from -120 to 116 and y from -100 to 96.
    // Shot 61, for one, starts at -116, -96.
    for (int i = 0; i < 3000; ++i)
        match.Fire(*dart, {static_cast<float>(i % 60) * 4 - 120, static_cast<float>(i / 60) * 4 - 100, 20});
    // Keeps whatever the first ticks do for new shots out of the time.
    match.Run(2);
    for (auto _ : state) match.Run();
}
BENCHMARK(Flying)->Unit(benchmark::kMicrosecond);

// One shot from its birth to its end.
void Life(benchmark::State& state) {
    SmallMatch match([](SmallMatch&) {});
    const Ref<ProjectileModel> dart = Dart();
    for (auto _ : state) {
        // No tick runs between birth and end, so no flight is in the figure, but the Flush after
        // each batch is.
        for (int i = 0; i < 300; ++i) match.Fire(*dart, {0, 0, 20}).Destroy();
        match.sim.factory.Flush();
    }
    // Gives a rate for single shots, while the time shown is that of a batch of 300.
    state.SetItemsProcessed(state.iterations() * 300);
}
BENCHMARK(Life)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace simulation
