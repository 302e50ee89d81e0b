// What it costs to place, buff, upgrade and sell towers, and whether anything of them stays behind.
#include <benchmark/benchmark.h>

#include "Gauges.h"
#include "models/filters/TowerFilterModels.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {
namespace {

Ref<TowerModel> Thrower(float pierce) {
    return TowerWith(
        "Dart", {AttackOf(60, {ModeOf<TargetFirstModel>()}, [&](AttackModel& m) {
            m.weapons = {WeaponOf(0.95f, Shot({Make<DamageModel>("", [](DamageModel& d) { d.damage = 1; })}, pierce))};
        })});
}

template <class T, class Init>
Ref<Model> Gives(Text id, Init&& init) {
    return Make<T>(id, [&](T& m) {
        m.mutatorId = id;
        m.isUnique = true;
        m.filters = Array<TowerFilterModel>(0);
        init(m);
    });
}

// A village in the middle of 20 towers that stay; beside them one comes and goes.
struct Place {
    SmallMatch match{[](SmallMatch& m) {
        m.game->startingHealth = 10;
        m.game->cash = 1e9f;
        m.game->sellMultiplier = 0.7f;
    }};
    Ref<TowerModel> type = Thrower(1), better = Thrower(3);
    int updates = 0;  // of the definition of any tower

    Place() {
        match.sim.map->spawner->SetSandbox(true);
        match.Place(
            *TowerWith("Village", {Gives<PierceSupportModel>("Pierce", [](PierceSupportModel& m) { m.pierce = 1; }),
                                   Gives<RateSupportModel>("Rate", [](RateSupportModel& m) { m.multiplier = 0.8f; })}),
            {0, 40});
        for (int i = 0; i < 20; ++i) match.Place(*type, {static_cast<float>(i) - 10, 30});
        match.Run(2);
        match.sim.OnTowerRangeTransformed.Add([this] { ++updates; });
    }
    void BuyAndSell() {
        Tower& tower = match.Place(*type, {0, 50});
        match.Run();  // the village sees it
        match.sim.towerManager->UpgradeTower(-1, tower, *better, 0, {});
        match.sim.towerManager->SellTower(tower, -1);
    }
};

void BuyAndSell(benchmark::State& state) {
    Place place;
    for (int i = 0; i < 1000; ++i) place.BuyAndSell();
    place.updates = 0;
    const double before = bench::HeapBytes();
    for (auto _ : state) place.BuyAndSell();
    state.counters["bytes kept"] = bench::HeapBytes() - before;
    state.counters["updates"] =
        benchmark::Counter(place.updates, benchmark::Counter::kAvgIterations);  // all of its own
}
BENCHMARK(BuyAndSell)->Iterations(100000)->Unit(benchmark::kMicrosecond);

// Nothing changes, so no tower takes a definition.
void Waiting(benchmark::State& state) {
    Place place;
    for (auto _ : state) place.match.Run();
    state.counters["updates"] = place.updates;
}
BENCHMARK(Waiting)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace simulation
