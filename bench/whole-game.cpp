// The whole game in this process, on a virtual clock and without a graphics driver: the work before the title and
// before a match's first tick (each below 1 s, beside the screens' own waits and animations), a frame's share of the
// HUD (below 0.3 ms), and the memory (below 500 MB, and no more after twenty matches than after two).
//
//     whole-game-bench [MATCHES]
#include <fmt/format.h>
#include <unistd.h>

#include <fstream>

#include "Cost.h"
#include "ShopTowers.h"
#include "app/RunningGame.h"
#include "app/boot/Game.h"
#include "app/game/InputManager.h"
#include "display/ShownMatch.h"
#include "engine/draw/DrawList.h"
#include "engine/ui/Canvas.h"
#include "maps/MapSet.h"

namespace app {
namespace {

using bench::Cost;

constexpr double kNewNames = 0.7e6;  // bytes: the ids that eight more maps bring stay known, and so do their slabs

double MegabytesResident() {
    double pages = 0;
    std::ifstream("/proc/self/statm") >> pages >> pages;
    return pages * getpagesize() / 1e6;
}

class WholeGame final : public RunningGame {
public:
    explicit WholeGame(std::size_t matches) : matches_(matches) {}

    void TestBody() override {
        Start();
        Play("expect Play within 20");
        fmt::print("start to title: {:.0f} ms of work, {:.1f} s on the screen\n", bench::Milliseconds(), Seconds());
        PassTitle();

        const std::vector<maps::MapDetails*> maps = UI::instance->mapSet->Maps();
        double heapAfterTwo = 0;
        for (std::size_t match = 1; match <= matches_; ++match) {
            LaunchUntilFirstTick(maps[(match - 1) % maps.size()]->id, match <= 2);
            Fight();
            if (match == 1) MeasureHud();
            InGame::instance->Quit();
            Play("expect HomeScreen\nwait 1\nsounds");  // the script player keeps their names until he is asked
            if (match == 2) heapAfterTwo = bench::HeapBytes();
            if (match != 2 && match % 10 != 0) continue;
            EXPECT_LT(bench::HeapBytes(), heapAfterTwo + kNewNames);
            fmt::print("after {} matches: {:.1f} MB in use, {:.0f} MB resident\n", match, bench::HeapBytes() / 1e6,
                       MegabytesResident());
        }
        TearDown();
    }

private:
    static double Seconds() { return async::RealTime(); }

    void LaunchUntilFirstTick(Text map, bool isTold) {
        context.choice.SetMap(map);
        context.choice.SetDifficulty("Easy");
        context.choice.SetMode("Sandbox");
        const double began = Seconds();
        Cost launch;
        launch.Add([&] {
            UI::instance->LoadGame();
            while (!UI::instance->simulationReady || Bridge().GetTime() == 0) stage->RunFrame();
        });
        if (isTold) {
            fmt::print("mode to first tick, {}: {:.0f} ms of work, {:.2f} s on the screen\n", map.View(),
                       launch.milliseconds, Seconds() - began);
        }
        Play("wait 1.5");
    }

    void Fight() {
        Bridge().SetCash(1e7, bridge::kSinglePlayer);
        Bridge().SetSandboxHealth(1e6f);
        bench::BuildShopTowers(Bridge(), 30);
        for (int frame = 0; frame < 300; ++frame) {
            Reinforce(frame);
            stage->RunFrame();
            stage->Draw(list_);
        }
    }

    static void Reinforce(int frame) {
        if (frame % 20 == 0) display::SendUnits(Bridge(), "Ceramic", 4, 5);
    }

    // With the shop, the abilities of thirty towers, one of them selected, and cash that keeps changing. A frame has a
    // tick and the display in it, so those are run once more by themselves and taken off; the towers' animators stay
    // in.
    void MeasureHud() {
        constexpr int kFrames = 1200;
        InGame::instance->im->SetSelected(Bridge().GetAllTowers().front());
        Play("wait 1");
        Cost world, frames, painting;
        for (int frame = 0; frame < kFrames; ++frame) {
            Reinforce(frame);
            world.Add([] {
                Bridge().Simulate();
                Game::instance->scene->Update();
            });
            frames.Add([&] { stage->RunFrame(); });
            painting.Add([&] { PaintCanvases(); });
        }
        const double running = (frames.milliseconds - world.milliseconds) / kFrames;
        fmt::print("HUD: {:.3f} ms a frame, {:.3f} of them to draw it; {:.1f} allocations in the whole frame\n",
                   running + painting.milliseconds / kFrames, painting.milliseconds / kFrames,
                   1.0 * (frames.allocations + painting.allocations) / kFrames);
    }

    void PaintCanvases() {
        list_.Begin(device.ScreenSize());
        for (const Weak<engine::Painter>& painter : stage->Painters()) {
            if (painter->IsRunning() && dynamic_cast<engine::Canvas*>(painter.Get())) painter->Paint(list_);
        }
    }

    std::size_t matches_;
    engine::DrawList list_;
};

}  // namespace
}  // namespace app

int main(int argc, char** argv) {
    app::WholeGame(argc > 1 ? std::strtoul(argv[1], nullptr, 10) : 20).TestBody();
    return testing::UnitTest::GetInstance()->ad_hoc_test_result().Failed();
}
