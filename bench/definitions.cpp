// What the definition graph costs: copying, comparing and walking it, and the memory it takes.

#include <benchmark/benchmark.h>

#include "Gauges.h"
#include "LargeTower.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/core/BehaviorMutator.h"
#include "models/towers/SupportModels.h"

namespace {

using namespace models;

int Definitions(const Model& root) {
    int count = 1;
    for ([[maybe_unused]] Model& model : root.GetDescendants<Model>()) ++count;
    return count;
}

void CopyTower(benchmark::State& state) {
    const Ref<TowerModel> tower = LargeTower("Tower", 0);
    for (auto _ : state) benchmark::DoNotOptimize(tower->Clone());
    state.SetLabel(std::to_string(Definitions(*tower)) + " definitions");
}
BENCHMARK(CopyTower)->Unit(benchmark::kMicrosecond);

// The copy is equal to the original, so no early difference can end the comparison and it has to
// go through everything below the three attacks.
void CompareTowers(benchmark::State& state) {
    const Ref<TowerModel> tower = LargeTower("Tower", 0);
    const Ref<Model> copy = tower->Clone();
    for (auto _ : state)
        benchmark::DoNotOptimize(AreArraysEqual(tower->behaviors, static_cast<TowerModel&>(*copy).behaviors));
}
BENCHMARK(CompareTowers)->Unit(benchmark::kMicrosecond);

void WalkTower(benchmark::State& state) {
    const Ref<TowerModel> tower = LargeTower("Tower", 0);
    for (auto _ : state) {
        float sum = 0;
        // Finds 30 of them, two in each of the 15 shots.
        for (DamageModel& damage : tower->GetDescendants<DamageModel>()) sum += damage.damage;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(WalkTower)->Unit(benchmark::kMicrosecond);

// Towers that come, are buffed, upgraded and sold again: 100,000 of them, 100 at a time. What the match remembers must
// not grow.
void BuffUpgradeAndSell(benchmark::State& state) {
    // The plain form, the buffs in the order they apply, and what the last of them made of it.
    struct Standing {
        Ref<Model> root;
        std::vector<Ref<BehaviorMutator>> buffs;
        Ref<Model> current;
    };
    const Ref<TowerModel> forms[] = {LargeTower("Tower", 0), LargeTower("Tower", 1), LargeTower("Tower", 2)};
    const auto support = [] {
        return Make<TargetSupplierSupportModel>("Support", [](TargetSupplierSupportModel& m) {
            m.mutatorId = "Elite";
            m.targetSupplier = Make<TargetFirstModel>("First");
        });
    };
    for (auto _ : state) {
        MutationMemory memory;
        std::vector<Standing> towers(100);
        Ref<TargetSupplierSupportModel> givers[] = {support(), support(), support()};
        double early = 0;
        for (int i = 0; i < 100000; ++i) {
            // The givers take turns: number 0 is replaced at tower 0, number 1 at 100, number 2 at
            // 200 and number 0 again at 300. Towers built before keep the old mutator through
            // their buffs.
            if (i % 100 == 0) givers[i / 100 % 3] = support();  // sold and built again, with a mutator of its own
            Standing& tower = towers[i % 100];
            // Overwriting the place is the sale: it lets go of the root, buffs and result of the
            // tower built 100 turns earlier.
            tower = {forms[i % 3], {}, nullptr};
            for (const auto& giver : givers) tower.buffs.emplace_back(&giver->Mutator());
            for (const int form : {i % 3, (i + 1) % 3}) {  // the second one is the upgrade
                // An upgrade starts again from the plain form, and the buffs are then applied in
                // order, each to the result of the one before.
                tower.current = tower.root = forms[form];
                for (const auto& buff : tower.buffs)
                    tower.current = &buff->MutateFromCache(*tower.root, *tower.current, memory);
            }
            // The first sweep comes at 999, when all 100 places are filled, so no root in it is
            // null.
            if (i % 1000 == 999) {
                memory.BeginSweep();
                for (const Standing& live : towers) {
                    // The memory is asked by buff and input, so the chain is followed again from
                    // the root: each step is kept, and its result is the input of the next.
                    Model* step = live.root.Get();
                    for (const auto& buff : live.buffs) {
                        memory.Keep(*buff, *step);
                        step = &buff->MutateFromCache(*live.root, *step, memory);
                    }
                }
                memory.EndSweep();
            }
            // A sweep has just ended here, as it has after the last tower, so the two readings are
            // taken at the same point of the cycle.
            if (i == 29999) early = bench::HeapBytes();  // what is unused stays for twenty sweeps
        }
        state.counters["bytes_after_30000"] = early;
        state.counters["bytes_after_100000"] = bench::HeapBytes();
    }
}
// One iteration already covers the 100,000 towers, and another would overwrite the counters.
BENCHMARK(BuffUpgradeAndSell)->Unit(benchmark::kMillisecond)->Iterations(1);

// The whole game data: 200,000 definitions below one root.
void CopyGameData(benchmark::State& state) {
    const double before = bench::HeapBytes();
    const Ref<TowerModel> root = AsLargeAsTheGame();
    const double bytes = bench::HeapBytes() - before;
    double own = 0;  // fields of the classes themselves
    // What the heap holds beyond these fields is overhead: if 200,000 definitions took 40 MB and
    // their own fields 10 MB, it would be 150 bytes each.
    for (Model& model : root->GetDescendants<Model>()) own += model.Class().Size() - sizeof(Model);
    const int count = Definitions(*root);
    for (auto _ : state) benchmark::DoNotOptimize(root->Clone(CopyFor::NewMatch));
    state.SetLabel(std::to_string(count) + " definitions");
    state.counters["overhead_bytes"] = (bytes - own) / count;
}
BENCHMARK(CopyGameData)->Unit(benchmark::kMillisecond);

}  // namespace
