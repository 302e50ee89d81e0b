// What of `balance` takes seconds, on the shipped game data. The tool does the same for every state.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "balancing/BalanceTool.h"
#include "balancing/Checks.h"
#include "balancing/Trial.h"
#include "bridge/handles/AbilityToSimulation.h"
#include "bridge/handles/TowerToSimulation.h"
#include "loader/GameModelLoader.h"
#include "simulation/units/Quorb.h"
#include "util/Files.h"

namespace balancing {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

const std::string kData = ASSET_FOLDER "/model.bytes";

class ShippedTowers : public testing::Test {
protected:
    static void SetUpTestSuite() {
        shipped = loader::GameModelLoader(kData).Load();
        data = Arena::DataFrom(*shipped);
    }
    static void TearDownTestSuite() { shipped = data = nullptr; }

    static inline Ref<GameModel> shipped, data;
    std::ostringstream table;
    Checks checks{*shipped, Reasons(ReadText("content/balance.txt")), table};
};

// The others are on the way to these.
TEST_F(ShippedTowers, BasesAndLastStatesLiveAWholeLife) {
    for (const Text id : TowersAndHeroes(*data)) {
        for (TowerModel* state : StatesOf(checks.Data(), id))
            if (state->IsBaseTower() || state->upgrades.Length() == 0) checks.TryState(*state);
    }
    EXPECT_THAT(checks.Faults(), IsEmpty());
}

TEST_F(ShippedTowers, EveryUpgradeAndLevelChangesSomething) {
    for (const Text id : TowersAndHeroes(*data)) checks.StepsChangeSomething(id);
    EXPECT_THAT(checks.Faults(), IsEmpty());

    const TowerModel& dart = *data->GetTower("DartVezado");
    const Ref<TowerModel> repainted = Clone(dart);
    repainted->display = "Other";
    EXPECT_FALSE(DifferInPlay(dart, *repainted));
}

TEST_F(ShippedTowers, TheFirstTowerAndTheFarmAreWorthTheirPrice) {
    checks.PowerFitsPrice("DartVezado");
    checks.IncomeFitsPrice("MelonFarm");
    EXPECT_THAT(checks.Faults(), IsEmpty()) << table.str();
}

TEST_F(ShippedTowers, ATowerThatIsTooDearIsFoundUnlessThereIsAReason) {
    checks.Data().GetTower("DartVezado")->cost *= 3;
    checks.PowerFitsPrice("DartVezado");
    EXPECT_THAT(checks.Faults(), testing::Contains(HasSubstr("power DartVezado/00")));

    const Reasons reasons("# a comment\npower Dart*/0? Other: why not\n");
    EXPECT_EQ(*reasons.For("power", "DartVezado/00"), "why not");
    EXPECT_FALSE(reasons.For("power", "DartVezado/11"));
    EXPECT_FALSE(reasons.For("steps", "Other"));
    EXPECT_THROW(Reasons("power without a colon"), std::runtime_error);
}

TEST_F(ShippedTowers, SharedGlueSticksToAShotThatHadNoStatusEffect) {
    TowerModel& gunner = *data->GetTower("GlueGunner", 0, 0, 4);
    Arena arena(*data, gunner, Arena::Rounds::Endless);
    const bridge::AbilityToSimulation share = arena.Build(gunner)->Abilities().at(0);
    arena.Build(*data->GetTower("SniperVezado"), Arena::kNeighbours[0]);
    share.ResetCooldown();
    share.Activate();
    arena.Run(kTicksPerSecond);

    const simulation::Quorb& farAway = arena.Send(Arena::kHardDummy, 30);
    arena.Run(kTicksPerSecond);
    EXPECT_TRUE(farAway.IsMutatedBy("DipSlow"));
}

TEST(BalanceTool, RefusesWhatItDoesNotKnow) {
    for (const std::vector<std::string>& arguments : {std::vector<std::string>{},
                                                      {"strength"},
                                                      {"power", "--data"},
                                                      {"power", "--data", "nowhere"},
                                                      {"power", "Nobody", "--data", kData}}) {
        std::ostringstream out, err;
        EXPECT_EQ(RunBalance(arguments, out, err), 2);
        EXPECT_NE(err.str(), "");
    }
}

}  // namespace
}  // namespace balancing
