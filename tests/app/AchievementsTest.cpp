/*
 * Checks the achievements from two sides: with a profile whose numbers are set by hand, and with
 * short matches that are really played. Achievements gives access to the manager and the player's
 * statistics, and Feats adds the steps of a match: begin, place towers, play rounds until it is
 * won. Measured reads what each achievement computes from the profile at that moment, while Begun
 * reads the progress that the manager has noted. Results are compared by achievement id.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "app/RunningGame.h"
#include "app/progression/AchievementCatalogue.h"
#include "app/progression/AchievementManager.h"
#include "display/skins/SkinManager.h"
#include "maps/MapSet.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/powers/PowerModels.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "player/KnowledgeHelper.h"
#include "util/Constants.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

using Progress = std::map<int, double>;  // by id, without those at 0

struct Achievements : RunningGame {
    static AchievementManager& Manager() { return *AchievementManager::instance; }
    static player::ProfileStatistics& Stats() { return CurrentPlayer().GetAnalyticsInfo(); }

    // As zeros are left out, comparing the whole map also proves that no other achievement has
    // moved.
    static Progress Measured() {
        Progress progress;
        for (const ActiveAchievement& achievement : Manager().GetAchievements()) {
            const double value = achievement.Measured();
            if (value != 0) progress[achievement.Id()] = value;
        }
        return progress;
    }

    // Records the mode alone. The achievements 7 to 10 follow CompleteMap, so a row with only a
    // Win does not expect them.
    static void Win(Text map, Text difficulty, Text mode, bool coop = false) {
        Profile().mapInfo.CompleteMode({map, difficulty, mode, coop}, true);
    }
    // Takes the first items of the set, tier by tier, without asking for points. When the set runs
    // out it simply stops, so a large count means the whole set.
    static void Learn(int set, int count) {
        for (const auto& tier : GameData().knowledgeSets[set]->tiers) {
            for (const auto& item : tier->items) {
                if (count-- > 0) Profile().acquiredKnowledge.push_back(item->id);
            }
        }
    }
};

// Neighbouring rows mark the limits: a race time of 300 reaches 70 alone, and 299.9 also 71. Some
// rows show how a value is made up: 9 challenges played and 2 shared give 11, while 9 wins less
// the 2 at release give 7. Others show what is counted: ten powers of two kinds give 2, and two
// wins with HalfCash on one map give 2, but with Clicks 1.
TEST_F(Achievements, EachMeasuresItsOwnThing) {
    struct Case {
        void (*deed)();
        Progress expected;
    };
// The deed becomes a lambda without captures, which turns into a plain function pointer. It may
// hold several statements, but a comma outside parentheses would end it. The pairs that follow are
// split at their commas and joined again by __VA_ARGS__; without any, the row expects an empty
// map.
#define CASE(deed, ...)               \
    {                                 \
        [] { deed; }, { __VA_ARGS__ } \
    }
    // clang-format off
    const Case cases[] = {
        CASE(Stats().quorbsPopped = 9, {1, 9}),
        CASE(Stats().rozusPopped = 9, {2, 9}),
        CASE(Stats().rirsPopped = 9, {3, 9}),
        CASE(Stats().vizisPopped = 9, {4, 9}),
        CASE(Stats().zozsPopped = 9, {5, 9}),
        CASE(Stats().fortifiedPopped = 9, {6, 9}),
        CASE(CurrentPlayer().CompleteMap("Terraces"), {7, 1}),
        CASE(CurrentPlayer().CompleteMap("MillPond"), {7, 1}, {8, 1}),
        CASE(CurrentPlayer().CompleteMap("Workshop"), {7, 1}, {9, 1}, {10, 1}),
        CASE(Stats().upgradesPurchasedByTier[3] = 9),
        CASE(Stats().upgradesPurchasedByTier[4] = 9, {13, 1}),
        CASE(Stats().upgradesPurchasedByTier[5] = 9, {13, 1}, {14, 1}),
        CASE(Stats().timesHeroPlaced = 9, {15, 9}),
        CASE(Stats().thirdLevelHeroAbilityUsed = 1, {16, 1}),
        CASE(Stats().tenthLevelHeroAbilityUsed = 1, {17, 1}),
        CASE(Stats().heroLevelsByName["Ferrin"] = 9; Stats().heroLevelsByName["Taddeo"] = 4, {18, 9}),
        CASE(Stats().heroWonCount["Ferrin"] = 9; Stats().heroWonCount["Taddeo"] = 0, {19, 1}),
        CASE(Stats().totalPowersActivated = 9, {20, 9}, {21, 9}, {22, 9}),
        CASE(Learn(1, 11), {23, 11}, {24, 11}, {25, 11}),
        CASE(Learn(5, 12), {23, 12}, {24, 12}, {25, 12}, {46, 1}),
        CASE(Stats().vezadoTypeWins["Primary"] = 9, {26, 9}),
        CASE(Stats().vezadoTypeWins["Military"] = 9, {27, 9}),
        CASE(Stats().vezadoTypeWins["Magic"] = 9, {28, 9}),
        CASE(Stats().vezadoTypeWins["Support"] = 9, {29, 9}),
        CASE(Profile().mapInfo.CompletedRound({"MillPond", "Easy", "Deflation", true}, 9), {30, 9}),
        CASE(Profile().mapInfo.CompletedRound({"MillPond", "Medium", "Apopalypse"}, 9), {31, 9}),
        CASE(Win("Terraces", "Hard", "AlternateQuorbsRounds"), {32, 1}),
        // The big medals are those of Standard and this one; each is a quarter of 37.
        CASE(Win("Terraces", "Hard", "Derorevivi"), {33, 1}, {37, 0.25}),
        CASE(Win("Terraces", "Hard", "HalfCash"); Win("Terraces", "Hard", "HalfCash"), {34, 2}),
        CASE(Win("Terraces", "Hard", "DoubleRozuHealth"), {35, 1}),
        CASE(Win("Terraces", "Medium", "Reverse"), {36, 1}),
        CASE(Win("MillPond", "Easy", "Standard"); Win("MillPond", "Hard", "Standard"), {37, 0.5}, {38, 2}),
        CASE(Stats().purplesPopped = 9, {39, 9}),
        CASE(Stats().camosPopped = 9, {40, 9}),
        CASE(CurrentPlayer().AddPower("RoadSpikes", 9); CurrentPlayer().AddPower("Pontoon", 1), {41, 2}),
        CASE(Profile().totalDailyChallengesCompleted = 9, {42, 9}, {43, 9}, {44, 9}),
        CASE(Profile().consecutiveDailyChallengesCompleted = 9, {45, 9}),
        CASE(Win("Terraces", "Hard", "Clicks"); Win("Terraces", "Hard", "Clicks"), {47, 1}, {48, 1}, {49, 1}),
        CASE(Stats().badsPopped = 9, {50, 9}),
        CASE(Stats().coop2PlayerMapsBeaten = 9, {51, 1}),
        CASE(Stats().coop4PlayerMapsBeaten = 9, {51, 1}, {52, 1}),
        CASE(Stats().coop3PlayerMapsBeaten = 9, {51, 1}, {53, 1}),
        CASE(Stats().coopMaxHeroesPlacedOnScreen = 3),
        CASE(Stats().coopMaxHeroesPlacedOnScreen = 4, {54, 1}),
        CASE(Win("Terraces", "Hard", "Standard", true); Win("Terraces", "Easy", "Standard", true), {55, 1}),
        CASE(Stats().coopCashGiven = 9, {56, 9}, {57, 9}, {58, 9}, {59, 9}),
        CASE(Stats().coopPowersUsed = 9, {60, 9}, {61, 9}),
        CASE(Stats().coopInstaVezadosUsed = 9, {62, 9}),
        CASE(Stats().coopQuorbsPopped = 9, {63, 9}),
        CASE(Stats().heroWonCount["TamGrubble"] = 9; Profile().tamGrubWinsOn10Release = 2, {19, 1}, {64, 7}),
        CASE(Profile().twoTC = 1, {66, 1}),
        CASE(Profile().snapOfYourFingers = 1, {67, 1}),
        CASE(Profile().moneyMogul = 1, {68, 1}),
        CASE(Profile().totalRacesEntered = 9, {69, 9}),
        CASE(Profile().raceBestTimeForAchievements = 600),
        CASE(Profile().raceBestTimeForAchievements = 300, {70, 1}),
        CASE(Profile().raceBestTimeForAchievements = 299.9, {70, 1}, {71, 1}),
        CASE(Profile().raceBestTimeForAchievements = 179, {70, 1}, {71, 1}, {72, 1}),
        CASE(Profile().challengesPlayed = 9; Profile().challengesShared = 2, {73, 11}),
        CASE(Profile().winsWithCustomHeroSkin = 9, {74, 9}),
        CASE(Stats().quorbPopsOnPeninsula = 9, {75, 9}),
        CASE(Stats().quorbPopsMasterVizurodor = 9, {76, 9}),
        CASE(Stats().quorbsRevealedByShimmer = 9, {77, 9}),
        CASE(Stats().tetrimino = 1, {78, 1}),
        CASE(Stats().allForOne = 1, {80, 1}),
        CASE(Stats().masterOfLife = 1, {81, 1}),
        CASE(Stats().rainbowQuorbsPoppedWithMagic = 9, {82, 9}),
    };
    // clang-format on
#undef CASE
    // The loop sees only what has a row, so a new achievement could slip by without this count.
    // Ids have gaps and go beyond 80.
    EXPECT_EQ(Manager().GetAchievements().size(), 80u);
    for (const Case& row : cases) {
        // Every row starts from a new profile, so none depends on the rows before it. The contents
        // are replaced and the object stays where it is.
        Profile() = std::move(*player::ProfileModel::ForNewPlayer());
        Profile().Validate(GameData());
        row.deed();
        EXPECT_EQ(Measured(), row.expected) << "row " << &row - cases;
    }
}

// Does all that the content allows, once, and then asks whether the goals are reached. It fails
// when a goal asks for more maps, heroes, powers or knowledge than the game has.
TEST_F(Achievements, TheGameHoldsEnoughForEveryGoalThatCountsItsContent) {
    for (const maps::MapDetails* map : maps::MapSet::FindOrLoad().Maps()) {
        // A map that players cannot choose must not help to reach a goal.
        if (!map->isAvailable) continue;
        CurrentPlayer().CompleteMap(map->id);
        for (const char* difficulty : {"Easy", "Medium", "Hard"}) Win(map->id, difficulty, "Standard");
        for (const Text mode : models::ModeType::allModes) {
            // Standard has just been won on all three difficulties, and Sandbox is left out. Each
            // other mode is won on the one difficulty that belongs to it.
            if (mode != "Standard" && mode != "Sandbox")
                Win(map->id, models::ModeType::GetRegularDifficultyForMode(mode), mode);
        }
    }
    for (int set = 0; set < GameData().knowledgeSets.Length(); ++set) Learn(set, 1000);
    for (const auto& power : GameData().powers) CurrentPlayer().AddPower(power->name, 1);
    for (const auto& hero : GameData().heroSet) {
        Stats().heroWonCount[hero->towerId] = 10;
        // A hero has a tower model for each level, so their number is his highest level.
        Stats().heroLevelsByName[hero->towerId] = GameData().GetTowersWithBaseId(hero->towerId).Length();
    }
    CurrentPlayer().Save();
    for (const int id : {7, 8, 9, 10, 11, 18, 19, 23, 24, 25, 32, 33, 34, 35, 36, 37, 38, 41, 46, 47, 48, 49})
        EXPECT_TRUE(Manager().GetAchievement(id).WasAchieved()) << id;

    // All knowledge takes the points of the ranks and some of those that achievements bring.
    const player::LootSet loot = Manager().ClaimAchievementRewards();
    int points = loot.GetKnowledgePoints();
    // A rank adds one point or none.
    for (const auto& rank : GameData().rankInfo) points += rank->HasKnowledge();
    EXPECT_GE(points, player::KnowledgeHelper(context).GetTotal());
    EXPECT_TRUE(loot.FindLootByType<player::BigQuorbsModeLoot>()) << "the player sees all that he gets";
}

// As a port would bring it.
struct KeepingStore : services::StoreClient {
    // A stat sent again replaces the earlier value, and a repeated trigger leaves one entry. So
    // the test sees what arrived, but not how often.
    void SetStat(std::string_view name, float value) override { stats[std::string(name)] = value; }
    bool TriggerAchievement(std::string_view identifier) override {
        triggered.emplace(identifier);
        return true;
    }

    std::map<std::string, float> stats;
    std::set<std::string> triggered;
};

TEST_F(Achievements, OnlyAStoreBuildTellsItsStore) {
    const auto store = std::make_shared<KeepingStore>();
    // The test keeps its own pointer, to look into the store afterwards.
    online.outside.store = store;
    // Only an achievement with a name for its stat can send one, so the first gets a name here.
    for (models::AchievementModel* model : GameData().achievementModels)
        if (model->achievementId == 1) model->steamStatName = "pops";
    Stats().quorbsPopped = 9;
    CurrentPlayer().CompleteMap("Terraces");
    // Even the fullest update must send nothing while the build is not one for a store.
    Manager().UpdateWithPlayerData(true);
    EXPECT_TRUE(store->stats.empty() && store->triggered.empty());

    // The flag is static and outlasts this test, so it is put back at the end. The checks between
    // are EXPECT and not ASSERT, since a failed ASSERT would leave before that.
    util::Platform::isSteam = true;
    Manager().UpdateWithPlayerData(false);
    // One map is enough for achievement 7, but 9 pops are not enough for 1. With false the
    // achievements are sent without the stats; true adds the stats.
    EXPECT_THAT(store->triggered, testing::ElementsAre("7"));
    EXPECT_THAT(store->stats, testing::IsEmpty());
    Manager().UpdateWithPlayerData(true);
    EXPECT_THAT(store->stats, testing::ElementsAre(testing::Pair("pops", 9)));
    util::Platform::isSteam = false;
}

TEST_F(Achievements, WhatWasReachedOutlastsARestartAlsoWhenItsMeasureFalls) {
    Stats().heroLevelsByName["Ferrin"] = 20;
    // Saving is the moment at which the manager notes level 20. The fall to 3 afterwards must not
    // take that back.
    CurrentPlayer().Save();
    Stats().heroLevelsByName["Ferrin"] = 3;
    Manager().UpdateBMAAchievement(500);
    // A lower result comes second, so that the 500 below shows that the best one is kept.
    Manager().UpdateBMAAchievement(400);
    Manager().LoadPlayerData();  // as the next start does
    EXPECT_TRUE(Manager().GetAchievement(AchievementEpicHero).WasAchieved());
    EXPECT_EQ(Manager().GetAchievement(AchievementSmallQuorbs).CurrentProgress(), 500);
}

// The matches are short ones: they end with their second round.
struct Feats : Achievements {
    // The whole choice must be made before LoadGame, and the bridge is used only after the wait,
    // when the match stands. The end is set one round beyond the current one, and the cash pays
    // for every tower and upgrade of these tests.
    void Begin(Text difficulty, Text mode, Text map = "TownCentre") {
        for (const char* event : {"ft_activatedabilities", "ft_ultimatepower"}) CurrentPlayer().SeenEvent(event);
        context.choice.SetMap(map);
        context.choice.SetDifficulty(difficulty);
        context.choice.SetMode(mode);
        UI::instance->LoadGame(true, false);
        Play("wait 1.5");
        Bridge().SetEndRound(Bridge().GetCurrentRound() + 1);
        Bridge().SetCash(10'000'000, Bridge().GetInputId());
    }
    // Relies on new towers being added at the end of the list. If the place is refused the list
    // does not grow, and at() throws instead of returning another tower. Upgrades go along one
    // path: path 2 with 5 tiers calls Upgrade(2) five times.
    TowerHandle Place(Text id, float x, float y, int path = 0, int tiers = 0) {
        const std::size_t before = Bridge().GetAllTowers().size();
        Bridge().CreateTowerAt(x, y, *Bridge().Model().GetTowerFromId(id), false);
        const TowerHandle tower = Bridge().GetAllTowers().at(before);
        for (int tier = 0; tier < tiers; ++tier) tower->Upgrade(path);
        return tower;
    }
    void PlayRound() {
        const int round = Bridge().GetCurrentRound();
        Bridge().StartRound();
        // The limit on frames keeps a round that never ends from hanging the test. Reaching it is
        // no failure here; PlayToTheEnd notices it when the match is not won.
        for (int frames = 0; frames < 30'000 && Bridge().GetCurrentRound() == round; ++frames) {
            stage->RunFrame();
            PopupScreen::instance->ClosePopup();  // that tells of something new
        }
    }
    void PlayToTheEnd() {
        // Two rounds should do, and the third is a reserve.
        for (int rounds = 0; rounds < 3 && !Bridge().matchWon; ++rounds) PlayRound();
        Play("wait 1");
        // A failed ASSERT leaves only this helper, so the test that called it still goes on to its
        // own checks.
        ASSERT_TRUE(Bridge().matchWon);
    }
    // Uses the noted progress and not Measured, so a match must also have brought its results to
    // the manager.
    static std::vector<int> Begun() {
        std::vector<int> ids;
        for (const ActiveAchievement& achievement : Manager().GetAchievements()) {
            if (achievement.CurrentProgress() > 0) ids.push_back(achievement.Id());
        }
        return ids;
    }
};

TEST_F(Feats, AMatchWithAHeroAndOneSetCountsForAllThatItShould) {
    // A win with a skin of the hero's own choice is what moves 74.
    UI::instance->skinManager->SetSelectedNewSkin("Ferrin", UI::instance->skinManager->GetTowerSkins("Ferrin")[0]->id);
    CurrentPlayer().AddPower("CashDrop", 1);
    Begin("Easy", "Standard");
    Place("DartVezado", -24, 30, 0, 5);
    const TowerHandle hero = Place("Ferrin", -20, -12);
    // From level 1 to 20 takes 19 purchases. Level 20 is what the epic hero at the end of this
    // test asks for.
    for (int level = 1; level < 20; ++level) hero->hero->PurchaseLevelUp();
    // Without this the abilities could still be cooling down when they are all used below.
    Bridge().ToggleInstantCooldown();
    Bridge().ActivatePower(0, 0, *Bridge().Model().GetPowerWithName("CashDrop"));
    Bridge().StartRound();
    Play("wait 3");
    for (const auto& ability : Bridge().GetAllAbilities(false)) Bridge().ActivateAbility(ability.id());
    PlayToTheEnd();
    // The list is exact: an achievement that moves without cause fails the test just like one that
    // is missing. 13 and 14 come from the five tiers, 20 to 22 from the power, and 16 and 17 from
    // the hero's abilities.
    EXPECT_THAT(Begun(),
                testing::UnorderedElementsAre(1, 7, 8, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 26, 37, 38, 41, 74));
    EXPECT_TRUE(Manager().GetAchievement(AchievementEpicHero).WasAchieved());
}

TEST_F(Feats, OneBrewerAloneOnHardWithHalfOfEverythingLeft) {
    Begin("Hard", "Standard");
    Place("Vizurodor", -24, 30, 2, 5);
    PlayRound();
    // The last round brings cash, so halving it beforehand would not last. This sets it to half of
    // the starting cash when the round ends, just before the win is judged.
    const auto halve = Bridge().OnBeforeEndOfRoundLives.Connect(
        [](double) { Bridge().SetCash(Bridge().Model().cash / 2, Bridge().GetInputId()); });
    Bridge().SetHealth(Bridge().Model().startingHealth / 2);
    PlayToTheEnd();
    // A superset, because ordinary counts such as pops move as well. 65 has no row in the table
    // above and is tried here.
    EXPECT_THAT(Begun(), testing::IsSupersetOf({28, 65, 67, 76, 80}));
}

TEST_F(Feats, FiftyTowersPopEveryKindOnThePeninsula) {
    Begin("Easy", "Standard", "Peninsula");
    // Whatever gets past the towers must not end the match.
    Bridge().SetHealth(1'000'000);
    // Tries a grid with steps of 4 and builds wherever the map allows it. The count of towers
    // chooses the next one: even gives a wizard on path 0, odd a sniper on path 1. After the
    // fiftieth the loops run on without building.
    for (float x = -140; x < 140; x += 4) {
        for (float y = -100; y < 100; y += 4) {
            const std::size_t count = Bridge().GetAllTowers().size();
            const Text id = count % 2 == 0 ? "WizardVezado" : "SniperVezado";
            if (count < 50 && Bridge().CanPlaceTowerAt(x, y, *Bridge().Model().GetTowerFromId(id)))
                Place(id, x, y, count % 2, 4);
        }
    }
    // Chosen so that the counts of pops 1 to 6, 39, 40 and 50 all move within one round.
    const Text kinds[] = {"Dud", "Zoz", "Vizi", "Rir", "Rozu", "CeramicFortified", "Purple", "CeramicCamo"};
    models::Array<models::QuorbEmissionModel> emissions(std::size(kinds));
    for (int i = 0; i < std::ssize(kinds); ++i)
        emissions.Set(i, models::Make<models::QuorbEmissionModel>("", [&](auto& one) { one.quorb = kinds[i]; }).Get());
    // They are sent before the round starts and come on top of its own.
    Bridge().SpawnQuorbs(emissions, 1, 0);
    PlayRound();
    EXPECT_THAT(Begun(), testing::IsSupersetOf({1, 2, 3, 4, 5, 6, 39, 40, 50, 75, 77, 78, 81, 82}));
}

TEST_F(Feats, TwoTowersWithBarePaws) {
    Begin("Hard", "Clicks");
    Place("SuperVezado", -24, 30, 0, 2);
    Place("SniperVezado", -20, -12, 2, 4);
    PlayToTheEnd();
    EXPECT_THAT(Begun(), testing::IsSupersetOf({47, 66}));
    // The two towers belong to different sets, so neither a win with one set (27, 28) nor 80 may
    // count.
    EXPECT_THAT(Begun(), testing::Each(testing::Not(testing::AnyOf(27, 28, 80))));
}

}  // namespace
}  // namespace app
