// What of `balance` takes seconds, on the shipped game data. The tool does the same for every state.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "authoring/DeepCompare.h"
#include "balancing/BalanceTool.h"
#include "balancing/Checks.h"
#include "balancing/SideBySide.h"
#include "balancing/Trial.h"
#include "bridge/handles/AbilityToSimulation.h"
#include "bridge/handles/TowerToSimulation.h"
#include "loader/GameModelLoader.h"
#include "models/attacks/AttackModels.h"
#include "models/game/ShopModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/units/Quorb.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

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

    // All states with this upgrade shoot so many times as fast.
    void Quicken(Text tower, int path, int tier, float factor) {
        for (TowerModel* state : StatesOf(checks.Data(), tower))
            if (state->tiers[path] >= tier)
                for (WeaponModel& weapon : state->GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate / factor);
    }

    static inline Ref<GameModel> shipped, data;
    std::ostringstream table;
    Checks checks{*shipped, Reasons(ReadText("content/balance.txt")), table, Origins("content")};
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
    EXPECT_FALSE(authoring::DifferInPlay(dart, *repainted));

    // A limit that no shot reaches makes no difference to a fight, and more pierce does.
    TowerModel& scout = *checks.Data().GetTower("DartVezado", 0, 0, 1);
    const std::size_t usual = CourseOfAFight(checks.Data(), scout);
    ProjectileModel& quill = *scout.GetDescendant<ProjectileModel>();
    quill.maxPierce = quill.pierce + 1;
    EXPECT_EQ(CourseOfAFight(checks.Data(), scout), usual);
    quill.pierce += 1;
    EXPECT_NE(CourseOfAFight(checks.Data(), scout), usual);
}

TEST_F(ShippedTowers, TheFirstTowerAndTheFarmAreWorthTheirPrice) {
    checks.PowerFitsPrice("DartVezado");
    checks.IncomeFitsPrice("MelonFarm");
    EXPECT_THAT(checks.Faults(), IsEmpty()) << table.str();
}

TEST_F(ShippedTowers, ATowerThatIsTooDearIsFoundUnlessThereIsAReason) {
    checks.Data().GetTower("DartVezado")->cost *= 3;
    checks.PowerFitsPrice("DartVezado");
    EXPECT_THAT(
        checks.Faults(),
        testing::Contains(testing::ContainsRegex(
            "^content/game/towers/DartVezado.xml:[0-9]+: power DartVezado/00: [0-9]+ % of what its price asks")));

    Reasons reasons("# a comment\npower Dart*/0? Other: why not\n");
    EXPECT_EQ(*reasons.For("power", "DartVezado/00"), "why not");
    EXPECT_FALSE(reasons.For("power", "DartVezado/11"));
    EXPECT_FALSE(reasons.For("steps", "Other"));
    EXPECT_THAT(reasons.Unneeded("power"),
                testing::ElementsAre("balance.txt:2: nothing needs the reason for power Other any more"));
    for (const char* wrong : {"power without a colon", "pwoer Dart: why"})
        EXPECT_THROW(Reasons{wrong}, std::runtime_error) << wrong;
}

// And not at one of the side path, which it is measured with.
TEST_F(ShippedTowers, AnUpgradeThatIsTooStrongOrWeakIsToldAtItsLine) {
    Quicken("DartVezado", 2, 3, 2);
    checks.PowerFitsPrice("DartVezado");
    Quicken("BombShooter", 1, 3, 0.75f);
    checks.PowerFitsPrice("BombShooter");
    const Origins origins("content");
    const std::string strong = origins.PlaceOf(data->GetTower("DartVezado", 0, 0, 3)->appliedUpgrades[2]);
    const std::string weak = origins.PlaceOf(data->GetTower("BombShooter", 0, 3, 0)->appliedUpgrades[2]);
    EXPECT_THAT(checks.Faults(), testing::ElementsAre(testing::StartsWith(strong + "power DartVezado/33: "),
                                                      testing::StartsWith(weak + "power BombShooter/23: ")));
}

// Also where the darts alone see no Camo and pop no Lead.
TEST_F(ShippedTowers, WhatMakesTheHitsOfOthersWorthMoreIsHelp) {
    const auto help = [&](Text tower, int path, int tier, Use use) {
        int tiers[3] = {};
        tiers[path] = tier;
        TowerModel& state = *data->GetTower(tower, tiers[0], tiers[1], tiers[2]);
        return MeasureProfile(*data, state)[static_cast<std::size_t>(use)] / PlannedPower(*data, state);
    };
    EXPECT_GT(help("IceVezado", 1, 5, Use::Help), 0.2f);
    EXPECT_GT(help("IceVezado", 1, 3, Use::HelpWithLead), 1);
    EXPECT_GT(help("MortarVezado", 0, 3, Use::HelpWithCamo), 1);
}

TEST(Origins, AnUpgradeIsFoundThoughAPartOfAnotherTowerHasItsName) {
    const util::TemporaryFolder folder;
    folder.Write("game/towers/A.xml", "<d><Vezado name='A'><Bolt name='Harpoon'/></Vezado></d>");
    folder.Write("game/towers/B.xml",
                 "<d><Vezado name='B'/>\n<Upgrade name='Harpoon'><Bolt name='Harpoon'/></Upgrade></d>");
    const Origins origins(folder.Path());
    EXPECT_THAT(origins.PlaceOf("Harpoon"), testing::EndsWith("B.xml:2: "));
}

// The other paths are measured with it, or else with a side path that does less for them.
TEST_F(ShippedTowers, AnUpgradeThatBreaksTheTowerIsToldAlone) {
    Quicken("DartVezado", 1, 1, 0.2f);
    checks.PowerFitsPrice("DartVezado");
    EXPECT_THAT(checks.Faults(), testing::ElementsAre(HasSubstr(": power DartVezado/21: "))) << table.str();
}

// It is in ten states, and told once. Its own price would fit.
TEST_F(ShippedTowers, AnUpgradeThatEarnsTooLittleIsFoundAtItsLine) {
    int& cost = checks.Data().GetUpgrade("Prize Melons").cost;
    cost *= 2;
    checks.IncomeFitsPrice("MelonFarm");
    EXPECT_THAT(checks.Faults(),
                testing::ElementsAre(testing::ContainsRegex(
                    "^content/game/towers/MelonFarm.xml:[0-9]+: income MelonFarm-400: .*or write cost=")));
}

TEST_F(ShippedTowers, APathThatAnotherBeatsInEverythingIsFound) {
    checks.EachHasItsUse({"TackShooter"}, 1);
    EXPECT_THAT(checks.Faults(), IsEmpty()) << table.str();

    for (const int side : {0, 1}) {
        TowerModel& brazier = *checks.Data().GetTower("TackShooter", side == 0 ? 2 : 0, side == 1 ? 2 : 0, 3);
        for (WeaponModel& weapon : brazier.GetDescendants<WeaponModel>()) weapon.SetRate(3 * weapon.rate);
    }
    checks.EachHasItsUse({"TackShooter"}, 1);
    EXPECT_THAT(checks.Faults(),
                testing::ElementsAre(testing::ContainsRegex(
                    "uses TackShooter/33: .* does all of it better, .*: make TackShooter/33 better at .*"
                    "or cheaper .TackShooter/.. is at content/game/towers/TackShooter.xml:[0-9]+")));
}

TEST_F(ShippedTowers, ATowerThatLeavesAnotherNoUseIsTheOneToMend) {
    for (TowerModel* state : StatesOf(checks.Data(), "DartVezado"))
        for (WeaponModel& weapon : state->GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate / 8);
    checks.EachHasItsUse({"DartVezado", "BoomerangVezado"}, 3, {"DartVezado"});
    EXPECT_THAT(checks.Faults(),
                testing::Contains(testing::ContainsRegex(
                    "^content/game/towers/DartVezado.xml:.*uses BoomerangVezado/15: .*: make DartVezado.* weaker")));
    EXPECT_THAT(checks.Faults(), testing::Each(HasSubstr(": make DartVezado/")));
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

TEST_F(ShippedTowers, TheRoundsFitTheTowersAndHeroes) {
    checks.SetsHaveAnswers();
    checks.HeroGrowsInTime("Ferrin");
    checks.AbilitiesAreWorthPressing("DartVezado");
    checks.FreePlayFillsItsBudget();
    EXPECT_THAT(checks.Faults(), IsEmpty()) << table.str();
}

// Without them the match would work out its own, and Apopalypse would send twice the planned health early on.
TEST_F(ShippedTowers, TheWrittenScoresOfMadeUpRoundsAreInTheFile) {
    for (const FreeplayQuorbGroupModel* group : shipped->freeplayGroups) EXPECT_GT(group->score, 0);
}

TEST_F(ShippedTowers, SubsFireAtWhatAnyHeroSees) {
    for (const TowerDetailsModel* hero : data->heroSet)
        EXPECT_TRUE(data->GetTower(hero->towerId)->GetDescendant<AttackModel>()->addsToSharedGrid)
            << hero->towerId.View();
}

TEST_F(ShippedTowers, AGrandMagisterLearnsFromACostlyMagicTower) {
    TowerModel& magister = *data->GetTower("WizardVezado", 0, 0, 5);
    const auto pierceBeside = [&](const TowerModel* neighbour) {
        Arena arena(*data, magister, Arena::Rounds::Played);
        if (neighbour) arena.Build(*neighbour, Arena::kNeighbours[0]);
        return arena.Build(magister)->Def()->GetDescendant<ProjectileModel>()->pierce;
    };
    const float alone = pierceBeside(nullptr);
    EXPECT_EQ(pierceBeside(data->GetTower("Druid")), alone);
    EXPECT_EQ(pierceBeside(data->GetTower("Druid", 0, 0, 4)), alone + 3);
}

TEST_F(ShippedTowers, TheLimpetFindsTheStrongestAndItsSurgeTheNeighbours) {
    TowerModel& sub = *data->GetTower("VezadoSub", 0, 4, 0);
    Arena arena(*data, sub, Arena::Rounds::Endless);
    const bridge::AbilityToSimulation scuttle = arena.Build(sub)->Abilities().at(0);
    const simulation::Quorb &vizi = arena.Send("Vizi", 40), &rir = arena.Send("Rir", 30);
    arena.Run(2);
    scuttle.ResetCooldown();
    scuttle.Activate();
    arena.Run(kTicksPerSecond);
    EXPECT_LT(vizi.health, 3200 - 500 - 0.15 * 3200);
    EXPECT_LT(rir.health, 600);
}

TEST_F(ShippedTowers, AGiantPumpkinSquashesARainbowWithAllThatIsInside) {
    TowerModel& mortar = *data->GetTower("MortarVezado", 0, 3, 0);
    Arena arena(*data, mortar, Arena::Rounds::Endless);
    arena.Build(mortar);
    for (int time = 0; time < 20; ++time) {
        simulation::Quorb& rainbow = arena.Send("Rainbow", Arena::kToApex);
        for (int tick = 0; tick < 5 * kTicksPerSecond && !arena.Units().empty(); ++tick) {
            ASSERT_EQ(rainbow.quorbModel->baseId, "Rainbow");
            rainbow.SetDistanceTravelled(Arena::kToApex);
            arena.Run(1);
        }
        ASSERT_THAT(arena.Units(), IsEmpty());
    }
}

// ---- what asks the player to choose ---------------------------------------------------------------------------------

TowerHandle PlacePower(Arena& arena, Text name, Vector2 at) {
    bridge::VistaToSimulation& match = arena.Match();
    PowerModel& power = *match.Model().GetPowerWithName(name);
    match.CreateTowerAt(at.x, at.y, *power.tower, false);
    match.ActivatePower(at.x, at.y, power);
    return match.GetFirstTowerWithBaseID(power.tower->baseId, match.GetInputId());
}

TEST_F(ShippedTowers, AClockworkHelperPressesTheAbilityOfItsTower) {
    TowerModel& juggler = *data->GetTower("BoomerangVezado", 0, 0, 4);
    const auto damage = [&](bool isLinked) {
        Arena arena(*data, juggler, Arena::Rounds::Played);
        const TowerHandle tower = arena.Build(juggler), helper = PlacePower(arena, "TechBot", Arena::kNeighbours[0]);
        if (isLinked) helper->Abilities().at(0).ApplyCustomInputData(tower->id());
        arena.PlayRounds(50, 3);
        return tower->damageDealt();
    };
    EXPECT_GT(damage(true), damage(false) * 11 / 10);
}

TEST_F(ShippedTowers, ABoundTowerIsGivenUpForLives) {
    TowerModel& witch = *data->GetTowerWithName("Morvatha 10");
    Arena arena(*data, witch, Arena::Rounds::Played);
    const bridge::AbilityToSimulation soulbind = arena.Build(witch)->Abilities().at(2);
    const TowerHandle bound = arena.Build(*data->GetTower("SuperVezado"), Arena::kNeighbours[1]);
    soulbind.ResetCooldown();
    soulbind.ApplyCustomInputData(bound->id());

    arena.Match().SetHealth(1);
    arena.Match().StartRound();
    arena.Send("Red", 2 * Arena::kToApex - 25);
    arena.Run(2 * kTicksPerSecond);
    EXPECT_TRUE(bound->IsDestroyed());
    EXPECT_EQ(arena.Match().GetHealth(), data->GetTower("SuperVezado")->cost / 100);
}

TEST_F(ShippedTowers, ATotemHumsForFourRoundsAndAgainWhenRecharged) {
    TowerModel& dart = *data->GetTower("DartVezado");
    Arena arena(*data, dart, Arena::Rounds::Played);
    const TowerHandle tower = arena.Build(dart), totem = PlacePower(arena, "EnergisingTotem", Arena::kNeighbours[0]);
    const auto reload = [&] { return tower->Def()->GetDescendant<WeaponModel>()->rate; };
    const float usual = dart.GetDescendant<WeaponModel>()->rate;
    arena.PlayRounds(1, 3);
    EXPECT_FLOAT_EQ(reload(), 0.75f * usual);
    arena.PlayRounds(4, 1);
    EXPECT_FLOAT_EQ(reload(), usual);
    totem->PerformCustomUIAction();
    arena.Run(kTicksPerSecond);
    EXPECT_FLOAT_EQ(reload(), 0.75f * usual);
}

TEST(SideBySide, GivesTheLinesInOrderAndEndsWithAFailure) {
    const auto told = [](int i) { return "line " + std::to_string(i); };
    EXPECT_EQ(RunSideBySide(5, 3, told), RunSideBySide(5, 1, told));
    const auto fails = [](int i) -> std::string {
        if (i == 3) throw std::runtime_error("this one is meant to fail");
        return "";
    };
    EXPECT_THROW(RunSideBySide(5, 2, fails), std::runtime_error);
}

TEST(BalanceTool, RefusesWhatItDoesNotKnow) {
    for (const std::vector<std::string>& arguments : {std::vector<std::string>{},
                                                      {"strength"},
                                                      {"power", "--data"},
                                                      {"tension", "--seeds", "none"},
                                                      {"power", "--data", "nowhere"},
                                                      {"power", "Nobody", "--data", kData}}) {
        std::ostringstream out, err;
        EXPECT_EQ(RunBalance(arguments, out, err), 2);
        EXPECT_NE(err.str(), "");
    }
}

}  // namespace
}  // namespace balancing
