// Peers of a match, recordings and replays rely on it: the same match comes out the same, whatever else goes on around
// it.
#include <gtest/gtest.h>

#include <memory>

#include "frozen/FrozenGame.h"
#include "headless/MatchMap.h"
#include "headless/MatchPlay.h"
#include "loader/GameModelLoader.h"
#include "models/maps/MapModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/InputManager.h"
#include "simulation/match/Simulation.h"
#include "util/Files.h"

namespace headless {
namespace {

using models::Ref;

class Agreement : public testing::Test {
protected:
    std::unique_ptr<MatchPlay> Begin() {
        const std::vector<std::uint8_t> text = ReadFile("tests/headless/recorded/defence.script");
        MatchScript script =
            MatchScript::Parse({reinterpret_cast<const char*>(text.data()), text.size()}, "defence.script");
        return std::make_unique<MatchPlay>(*game_, map_, MatchSettings{}, std::move(script), nobody_);
    }
    static constexpr int kTicks = 15000;  // some ten rounds

private:
    Ref<GameModel> game_ = loader::GameModelLoader(frozen::File()).Load();
    MatchMap map_{frozen::kMap, frozen::kFolder};
    MatchWatcher nobody_;
};

TEST_F(Agreement, MatchesInOneProcessNeverMeet) {
    const auto first = Begin(), second = Begin();
    for (int i = 0; i < 1000; ++i) first->Step();
    for (int i = 0; i < kTicks; ++i) {
        if (i >= 1000) first->Step();
        second->Step();
        if (i < 1000 || i % 60 != 0) continue;
        ASSERT_EQ(first->Hash(), second->Hash()) << "tick " << second->Tick();
    }
}

TEST_F(Agreement, PreviewsOfPlacementsChangeNothing) {
    const auto plain = Begin(), previewed = Begin();
    for (int i = 0; i < kTicks; ++i) {
        plain->Step();
        previewed->Step();
        const simulation::Simulation& sim = previewed->Sim();
        const float turn = static_cast<float>(i % 300);
        for (const char* tower : {"DartVezado", "VezadoVillage"}) {
            sim.GetInputManager(-1).QueryPlacementPosition({turn - 150, 60 - turn / 3}, *sim.model->GetTower(tower));
        }
        if (i % 60 != 0) continue;
        ASSERT_EQ(plain->Hash(), previewed->Hash()) << "tick " << plain->Tick();
    }
}

}  // namespace
}  // namespace headless
