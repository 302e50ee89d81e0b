// A hundred visits of each menu screen by an advanced player, in the whole game, without a device. The time is that of
// one visit, and the counters are:
//
//     open    CPU of all frames from the click until the screen stands still: under 50 ms
//     frame   one frame of it with its draw list: under 1 ms
//     growth  of the heap from the 10th visit to the 100th, for each visit: nothing
#include <benchmark/benchmark.h>

#include "Gauges.h"
#include "app/RunningGame.h"
#include "engine/draw/DrawList.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"

namespace {

using bench::HeapBytes;
using bench::Milliseconds;

struct Menus : app::RunningGame {
    Menus() {
        SetUp();
        player::KavuPlayer& player = app::CurrentPlayer();
        player.Profile().xp = app::GameData().GetRankInfo(player.Profile().Rank() - 1).totalXpNeeded;
        player.Profile().vezadoMoney = 12'500;
        for (int tier = 0; tier <= 5; ++tier) {
            for (int second = 0; second <= 2; ++second) player.AddInstaTower("DartVezado", {tier, second, 0}, 1);
        }
        EnterHomeScreen();
    }
    ~Menus() override { TearDown(); }
    void TestBody() override {}

    engine::DrawList drawList;

    double MillisecondsOfFrames(int count) {
        const double start = Milliseconds();
        for (int frame = 0; frame < count; ++frame) {
            stage->RunFrame();
            stage->Draw(drawList);
        }
        return Milliseconds() - start;
    }
};

// `way` leads to the screen before, whose `door` opens the one that is measured. Escape leads back.
void Visit(benchmark::State& state, const char* way, const std::string& door, int framesToFill = 45) {
    constexpr int kWarmVisits = 10, kIdleFrames = 20;
    Menus game;
    game.Play(way);
    double firstOpen = 0, open = 0, frame = 0, warmHeap = 0;
    int visits = 0;
    for (auto _ : state) {
        game.Play("press " + door);
        const double start = Milliseconds();
        game.Play("release");
        game.MillisecondsOfFrames(framesToFill);
        open += Milliseconds() - start;
        frame += game.MillisecondsOfFrames(kIdleFrames) / kIdleFrames;
        if (++visits == 1) firstOpen = open;
        game.Play("key Escape\nwait 1\nsounds");
        if (testing::UnitTest::GetInstance()->Failed()) return state.SkipWithError("the script has failed");
        if (visits == kWarmVisits) warmHeap = HeapBytes();
    }
    state.counters["first open ms"] = firstOpen;
    state.counters["open ms"] = open / visits;
    state.counters["frame ms"] = frame / visits;
    state.counters["growth B"] = (HeapBytes() - warmHeap) / (visits - kWarmVisits);
}

#define SCREEN(name, ...) BENCHMARK_CAPTURE(Visit, name, __VA_ARGS__)->Unit(benchmark::kMillisecond)->Iterations(100)
SCREEN(Home, "", "exitButton");
SCREEN(Maps, "", "HomeScreen/Play");
SCREEN(Difficulties, "click HomeScreen/Play", "MillPond");
SCREEN(Modes, "click HomeScreen/Play\nclick MillPond", "Hard");
SCREEN(Heroes, "", "HomeScreen/Heroes");
SCREEN(Costume, "click HomeScreen/Heroes", "FerrinFestiveSkin");
SCREEN(Towers, "", "HomeScreen/Towers");
SCREEN(Upgrades, "click HomeScreen/Towers", "DartVezado");
SCREEN(Powers, "", "HomeScreen/Powers");
SCREEN(InstaTowers, "click HomeScreen/Powers\nclick switchViewObject", "instaTypeContainer/DartVezado");
SCREEN(Knowledge, "", "HomeScreen/Knowledge");
SCREEN(KnowledgeTree, "click HomeScreen/Knowledge", "Primary");
SCREEN(Achievements, "", "HomeScreen/Achievements", 540);  // its panels come one by one
SCREEN(Settings, "", "HomeScreen/Settings");
SCREEN(Language, "click HomeScreen/Settings", "Language");
SCREEN(Hotkeys, "click HomeScreen/Settings", "Hotkeys");

}  // namespace
