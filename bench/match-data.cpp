// What the start of a match costs: its copy of a full-size game, with ten modifier bundles switched on. To stay below
// 0.3 s.

#include <benchmark/benchmark.h>

#include "LargeTower.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/mods/GameModeModModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/mods/TowerAbilityModModels.h"
#include "models/mods/TowerDamageModModels.h"
#include "models/mods/TowerStatModModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"

namespace {

using namespace models;

// Puts together a game model of made-up definitions and times CreateModded on it, once without any
// bundle and once with ten. FullSizeGame gives each bundle one change, which Modifier picks by the
// bundle's index, and a toggle name. MatchData builds the same names again and passes them in;
// that the names agree is what switches the bundles on.
Ref<MutatorModModel> Modifier(int bundle) {
    switch (bundle) {
        case 0: return Make<ProjectilePierceModModel>("m", [](auto& m) { m.amount = 1; });
        case 1: return Make<WeaponReloadPercentageModModel>("m", [](auto& m) { m.multiplier = 0.1f; });
        case 2: return Make<RangeModModel>("m", [](auto& m) { m.multiplier = 1.1f; });
        case 3: return Make<SlowModifierModModel>("m", [](auto& m) { m.slowModifier = 0.1f; });
        case 4: return Make<DamageModifierForTagModModel>("m", [](auto& m) { m.quorbTag = "Lead"; });
        case 5:
            return Make<GlobalCostModModel>("m", [](auto& m) {
                m.multiplier = 0.85f;
                m.set = true;
            });
        case 6: return Make<ProjectileSpeedModModel>("m", [](auto& m) { m.multiplier = 0.1f; });
        case 7: return Make<AbilityCooldownTimeModModel>("m", [](auto& m) { m.cooldownTimeReduction = 1; });
        case 8: return Make<GlobalSpeedModModel>("m", [](auto& m) { m.multiplier = 1.1f; });
        default: return Make<ModifyAllCashModModel>("m", [](auto& m) { m.multiplier = 0.5f; });
    }
}

Ref<GameModel> FullSizeGame() {
    return Make<GameModel>("", [](GameModel& game) {
        constexpr int kFamilies = 21, kForms = 64, kHeroes = 8, kLevels = 20;
        game.towers = Many<TowerModel>(kFamilies * kForms + kHeroes * kLevels, [](int i) {
            // Negative for the tower forms, which come first: 21 * 64 = 1,344 of them, then 160
            // hero levels. So an index of 130 is form 2 of tower 2, and 1,365 gives 21 here, which
            // is level 1 of hero 1.
            const int hero = i - kFamilies * kForms;
            return hero < 0 ? LargeTower(Numbered("Tower", i / kForms), i % kForms)
                            : LargeTower(Numbered("Hero", hero / kLevels), hero % kLevels);
        });
        game.upgrades =
            Many<UpgradeModel>(kFamilies * 15, [](int i) { return Make<UpgradeModel>(Numbered("Upgrade", i)); });
        game.quorbs = Many<QuorbModel>(17 * 8, [](int i) {
            return Make<QuorbModel>("", [&](QuorbModel& quorb) {
                quorb.id = Numbered("Unit", i);
                quorb.behaviors = {Make<DistributeCashModel>("Cash"), Make<SpawnChildrenModel>("Children"),
                                   Make<PopEffectModel>("Pop"), Make<CreateSoundOnDamageQuorbModel>("Sound")};
            });
        });
        game.roundSets = Many<RoundSetModel>(2, [](int i) {
            return Make<RoundSetModel>("Rounds", [&](RoundSetModel& set) {
                set.sceneName = i ? "Alternate" : "DefaultRoundSet";
                set.rounds = Many<RoundModel>(100, [](int) {
                    return Make<RoundModel>("Round", [](RoundModel& round) {
                        round.groups = Many<QuorbGroupModel>(8, [](int g) {
                            return Make<QuorbGroupModel>("Group", [&](QuorbGroupModel& group) {
                                // Refers to a unit by its id, so g must stay below the 17 * 8 =
                                // 136 units made above; it runs from 0 to 7.
                                group.quorb = Numbered("Unit", g);
                                group.count = 20;
                            });
                        });
                    });
                });
            });
        });
        // Ten, since Modifier tells the indexes 0 to 8 apart and answers everything else with the
        // cash change: an eleventh bundle would only repeat the tenth.
        game.mods = Many<ModModel>(10, [](int i) {
            return Make<ModModel>(Numbered("Bundle", i), [&](ModModel& bundle) {
                bundle.toggles = {Numbered("Name", i)};
                bundle.mutatorMods = {Modifier(i)};
            });
        });
    });
}

void MatchData(benchmark::State& state) {
    const Ref<GameModel> game = FullSizeGame();
    std::vector<Text> names;
    // The argument 0 leaves the list empty, so that row tells the price of the bare copy, and the
    // other one what ten bundles add to it.
    for (int i = 0; i < state.range(0); ++i) names.push_back(Numbered("Name", i));
    for (auto _ : state) benchmark::DoNotOptimize(game->CreateModded(names));
    // Starts at 1 for the game itself, which is not among its own descendants. The count is that
    // of the source model, not of a modded copy.
    int count = 1;
    for ([[maybe_unused]] Model& model : game->GetDescendants<Model>()) ++count;
    state.SetLabel(std::to_string(count) + " definitions, " + std::to_string(names.size()) + " bundles");
}
BENCHMARK(MatchData)->Arg(0)->Arg(10)->Unit(benchmark::kMillisecond);

}  // namespace
