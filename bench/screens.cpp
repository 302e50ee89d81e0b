// What it takes to build each screen from its document: less than 5 ms, once its files have been read.
#include <benchmark/benchmark.h>

#include "async/Loop.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"

namespace {

void BuildScreen(benchmark::State& state, const char* scene) {
    async::Loop loop({.virtualClock = true});
    const engine::Assets assets(ASSET_FOLDER);
    engine::Stage stage({.documents = assets.Folder() + "/" + std::string(engine::kCopiesFolder), .assets = &assets});
    for (auto _ : state) {
        stage.PrepareScene(scene).Unload();
        stage.RunFrame();
    }
}

#define SCREEN(scene) BENCHMARK_CAPTURE(BuildScreen, scene, #scene)->Unit(benchmark::kMillisecond)->MinTime(0.1)
SCREEN(MainMenu);
SCREEN(MapSelectUI);
SCREEN(ModeSelectUI);
SCREEN(HeroDetailsUI);
SCREEN(PowersSelectUI);
SCREEN(AchievementsUI);
SCREEN(KnowledgeSkillTreeUI);
SCREEN(SettingsUI);

}  // namespace
