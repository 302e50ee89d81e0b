// The game-data file of 200,000 definitions, in and out.

#include <benchmark/benchmark.h>

#include "loader/FlatFileCodeGen.h"
#include "models/attacks/AttackModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerModel.h"
#include "models/weapons/WeaponModel.h"

namespace {

using namespace loader;

// 1,300 towers of 154 definitions, 5 weapons in each of 3 attacks.
Ref<TowerModel> GameData() {
    return Make<TowerModel>("root", [](TowerModel& root) {
        root.behaviors = Array<Model>(1300);
        for (int t = 0; t < root.behaviors.Length(); ++t) {
            root.behaviors.Set(
                t, Make<TowerModel>("Tower" + std::to_string(t), [](TowerModel& tower) {
                       tower.tiers = {0, 0, 0};
                       tower.behaviors = Array<Model>(3);
                       for (int a = 0; a < 3; ++a) {
                           tower.behaviors.Set(
                               a, Make<AttackModel>("Attack" + std::to_string(a), [](AttackModel& attack) {
                                      attack.weapons = Array<WeaponModel>(5);
                                      for (int w = 0; w < 5; ++w) {
                                          attack.weapons.Set(
                                              w, Make<WeaponModel>("Weapon", [](WeaponModel& weapon) {
                                                     weapon.emission = Make<EmissionModel>("Emission");
                                                     weapon.projectile =
                                                         Make<ProjectileModel>("", [](ProjectileModel& shot) {
                                                             shot.id = "Shot";
                                                             shot.behaviors = Array<Model>(7);
                                                             for (int b = 0; b < 7; ++b)
                                                                 shot.behaviors.Set(b,
                                                                                    Make<DamageModel>("Damage").Get());
                                                         });
                                                 }).Get());
                                      }
                                  }).Get());
                       }
                   }).Get());
        }
    });
}

void WriteGameData(benchmark::State& state) {
    const Ref<TowerModel> root = GameData();
    std::size_t size = 0;
    for (auto _ : state) size = FlatFileCodeGen::Write(*root).size();
    state.counters["bytes"] = static_cast<double>(size);
}
BENCHMARK(WriteGameData)->Unit(benchmark::kMillisecond);

void ReadGameData(benchmark::State& state) {
    const std::vector<std::uint8_t> file = FlatFileCodeGen::Write(*GameData());
    int definitions = 0;
    for (auto _ : state) {
        GameModelLoader loader;
        loader.SetBytes(file);
        const Ref<Object> root = loader.LoadRoot();
        state.PauseTiming();  // letting go of it is no part of reading
        definitions = 0;
        for (const GameModelLoader::Count& record : loader.Records()) definitions += record.count;
        const_cast<Ref<Object>&>(root) = nullptr;
        state.ResumeTiming();
    }
    state.SetLabel(std::to_string(definitions) + " definitions");
}
BENCHMARK(ReadGameData)->Unit(benchmark::kMillisecond);

}  // namespace
