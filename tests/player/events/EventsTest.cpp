/*
 * Checks how timed events and challenges turn into results for the player: JSON settings and clock
 * times go in, and match models, active events, prizes or crates come out. The fixture's helpers
 * write events dated in January 2020 and build a match from a challenge. Where a result depends on
 * the date, a test loads its settings with context.sku.Use, sets the device's clocks and then
 * asks. The crate tests also save the player, start the device again and call Initialise, so their
 * steps can't be reordered.
 */
#include "models/game/CandyEventModels.h"
#include "models/game/Difficulty.h"
#include "models/game/ShopModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "player/PlayerTest.h"
#include "player/events/CandyEvent.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"

namespace player {
namespace {

using testing::ElementsAre;
using util::DateTime;
using util::TimeSpan;

// GoogleTest builds a new Events object for each test, so members changed by one test are not
// handed to the next.
class Events : public PlayerTest {
protected:
    // Applies a challenge in two stages. PreApplyDC gets the empty mods and rules that
    // CreateModded then takes, while ApplyDCToGameModel changes the finished game in place and so
    // has to come last.
    util::Ref<models::GameModel> MatchOf(std::string_view challengeJson) {
        const auto challenge = json::Read<DailyChallengeModel>(challengeJson);
        std::vector<Text> mods;
        models::MatchRules rules;
        DailyChallengeModel::PreApplyDC(challenge, context.Model(), mods, rules);
        const auto game = context.Model().CreateModded(mods, nullptr, rules);
        DailyChallengeModel::ApplyDCToGameModel(challenge, *game);
        return game;
    }

    // From one day of January 2020 to another.
    static std::string Event(const std::string& id, const std::string& type, int from, int to,
                             const std::string& metadata = "{}") {
        // Both ends fall on midnight at the start of their day, so an event from 5 to 7 lasts 48
        // hours.
        const auto time = [](int day) { return std::to_string(DateTime::FromDate(2020, 1, day).ToUnixMilliseconds()); };
        // The metadata is inserted as raw JSON, not as a quoted string, and nothing is escaped.
        // Callers must pass a complete JSON object and plain ids.
        return R"({"id":")" + id + R"(","type":")" + type + R"(","start":)" + time(from) + R"(,"end":)" + time(to) +
               R"(,"metadata":)" + metadata + "}";
    }
};

TEST_F(Events, AChallengeChangesItsMatchAndNothingElse) {
    const auto game = MatchOf(R"({
        "towers": [{"tower": "DartVezado", "max": 1}, {"tower": "DartVezado", "max": 3}, {"tower": "ChosenPrimaryHero", "max": 1}],
        "quorbModifiers": {"speedMultiplier": 0.5, "rozuSpeedMultiplier": -2, "allCamo": true,
                           "healthMultipliers": {"quorbs": 1.55, "rozus": 0.05}},
        "disableSelling": true, "maxTowers": 4, "startRules": {"lives": 500, "maxLives": 100, "cash": 1234, "round": 0}})");
    EXPECT_EQ(game->cash, 1234);
    // The 500 lives asked for are capped by maxLives.
    EXPECT_EQ(game->startingHealth, 100);
    // DartVezado is listed twice, with 1 and then 3, and the match gets 3.
    EXPECT_EQ(game->towerSet[0]->towerCount, 3);
    // Towers and heroes that the challenge doesn't list can't be placed.
    EXPECT_EQ(game->towerSet[1]->towerCount + game->heroSet[0]->towerCount, 0);
    EXPECT_TRUE(!game->usePreSelectedHeroes && !game->towerSellEnabled && game->powersEnabled);
    EXPECT_EQ(game->maxTowerCount, 4);
    EXPECT_EQ(game->difficultyModels[0]->endRound, 40);

    const models::QuorbModel &ceramic = game->GetQuorb("Ceramic"), &big = game->GetQuorb("Rozu");
    // Ceramic health is 10 in an unchanged game, and 10 * 1.55 = 15.5 becomes 15, so the fraction
    // is dropped. The extra parentheses keep the macro from splitting its arguments at the commas
    // inside the braces.
    EXPECT_THAT((std::vector{ceramic.speed, ceramic.maxHealth, big.speed, big.maxHealth}), ElementsAre(10, 15, 20, 1));
    const auto& children = big.GetDescendant<models::SpawnChildrenModel>()->children;
    EXPECT_EQ(children.Length(), 4);
    // allCamo has to reach the names of spawned children as well as the round groups checked
    // below.
    EXPECT_EQ(children[3], "CeramicCamo");
    const auto& groups = game->GetRoundSetByName("Rounds").rounds[0]->groups;
    EXPECT_EQ(groups[0]->quorb, "RedCamo");
    EXPECT_EQ(groups[1]->quorb, "Lead");  // the small game has no other

    // Made from the same base model after the challenge was applied. Changes that leaked into
    // shared quorbs or rounds would show up here.
    const auto plain = context.Model().CreateModded({"DailyChallenge"});
    EXPECT_EQ(plain->cash, context.Model().cash);
    EXPECT_EQ(plain->GetQuorb("Ceramic").maxHealth, 10);
    EXPECT_EQ(plain->GetRoundSetByName("Rounds").rounds[0]->groups[0]->quorb, "Red");
    EXPECT_EQ(MatchOf("{}")->cash, context.Model().cash);

    // Regrow goes in ahead of Fortified instead of at the end, and the Camo already in the name
    // stays although its flag is false.
    EXPECT_EQ(DailyChallengeModel::AddCamoRegenToQuorbString("CeramicFortifiedCamo", false, true),
              "CeramicRegrowFortifiedCamo");
    // A quorb without such variants keeps its name even with both flags set.
    EXPECT_EQ(DailyChallengeModel::AddCamoRegenToQuorbString("Rozu", true, true), "Rozu");
}

TEST_F(Events, TheEditorsViewOfAChallenge) {
    auto challenge =
        json::Read<DailyChallengeModel>(R"({"towers": [{"tower": "IceVezado", "max": 2}, {"tower": "Nobody", "max": 1},
        {"tower": "IceVezado", "max": 5}, {"tower": "ChosenSecondaryHero", "max": 1}], "startRules": {"maxLives": 1}})");
    // Of the two IceVezado entries the first, with 2, counts here. Nobody is left out, and so is
    // the hero choice.
    EXPECT_THAT(challenge.GetAvailableTowers(context.Model()), ElementsAre(TowerData{"IceVezado", 2}));
    // The JSON gave four entries. Two more have joined them, and the primary hero choice stands at
    // the front with a maximum of 0.
    EXPECT_EQ(challenge.towers.size(), 6u);
    EXPECT_EQ(challenge.towers[0], (TowerData{"ChosenPrimaryHero", 0, true}));
    EXPECT_EQ(challenge.GetExcludedTowers(context.Model(), true).size(), 3u);
    using enum ChallengeModifiers;
    // The JSON sets no health multipliers, yet both health modifiers are listed. NoLivesLost
    // follows from maxLives being 1.
    EXPECT_THAT(challenge.GetModList(), ElementsAre(CeramicHPDecreased, RozuHPDecreased, NoLivesLost));

    const auto edited = DailyChallengeModel::CreateDefaultEditorModel(context);
    EXPECT_TRUE(edited->GetModList().empty());
    // An independent copy is needed as the baseline, because the edits below change the model
    // itself.
    const auto before = edited->Clone();
    EXPECT_EQ(before->eventID, "rot0");
    edited->noContinues = true;
    // noContinues is not among the compared values, but a tower's maximum is.
    EXPECT_TRUE(edited->CompareKeyValues(*before));
    edited->FindTower("IceVezado")->max = 1;
    EXPECT_FALSE(edited->CompareKeyValues(*before));

    edited->towers = {{"A", -1}, {"B", 0}};
    before->towers = {{"C", 1}, {"A", 2}};
    // Towers are merged by name: A takes the copied 2 in place of -1, B stays because the source
    // lacks it, and C is appended. Plain fields such as noContinues are overwritten.
    edited->CopyValues(*before);
    EXPECT_THAT(edited->towers, ElementsAre(TowerData{"A", 2}, TowerData{"B", 0}, TowerData{"C", 1}));
    EXPECT_FALSE(edited->noContinues);
    EXPECT_EQ(edited->GetMapSaveId(), "UCDC");
}

TEST_F(Events, EachDayHasItsChallenge) {
    // Entry 9 has no reward and is dropped with a log line, and the null is dropped too. The index
    // in rotationStart therefore counts within the remaining ids 0, 1 and 2, so 10 January gets id
    // 1.
    context.sku.Use(R"({"gameEvents": {"dailyRewards": ["VezadoMoney:10", "Cake:1"], "dailyChallenges": {
        "rotation": [{"id": 0, "rewards": "Trophy:1"}, {"id": 9, "rewards": ""}, null, {"id": 1, "rewards": "Trophy:1"},
                     {"id": 2, "rewards": "Trophy:1"}],
        "rotationStart": {"standard": {"date": "2020-1-10", "index": 1}}}}})");
    EXPECT_THAT(context.sku.Instance()->gameEvents.dailyRewards, ElementsAre("VezadoMoney:10"));
    EXPECT_EQ(log.CountOf("Malformed reward in regular rotation DCs: 9 "), 1);

    // The daily clock is eight hours behind.
    const std::pair<const char*, const char*> cases[] = {
        {"2020-01-07T12:00", "rot12020-01-07"}, {"2020-01-09T12:00", "rot02020-01-09"},
        {"2020-01-11T07:59", "rot12020-01-10"}, {"2020-01-11T08:00", "rot22020-01-11"},
        {"2020-01-12T08:00", "rot02020-01-12"},
    };
    // Days before the start wrap around as well: 7 January is three days early, 1 - 3 = -2, which
    // modulo 3 is 1. On 12 January, 1 + 2 = 3 wraps to 0.
    for (const auto& [time, uniqueId] : cases) {
        device.SetClocks(time, time);
        EXPECT_EQ(context.sku.GetDailyChallenge(ChallengeType::Regular)->uniqueDCId, uniqueId);
    }
    // Relies on the clocks left by the last case, 12 January 08:00. A day earlier is 11 January on
    // the daily clock, and that challenge ends at the following midnight.
    const auto yesterday = context.sku.GetDailyChallenge(ChallengeType::Regular, TimeSpan::FromHours(-24));
    EXPECT_EQ(yesterday->endTimeUTC, DateTime::FromDate(2020, 1, 12));
    // The settings above hold no advanced challenges, and one is still found.
    EXPECT_EQ(context.sku.GetDailyChallenge(ChallengeType::Advanced)->name, "Tree Vezados");

    context.sku.Use(R"({"gameEvents": {"dailyChallenges": {"rotation": []}}})");
    // An empty rotation must give no challenge instead of dividing by its length of zero.
    EXPECT_FALSE(context.sku.GetDailyChallenge(ChallengeType::Regular));
    EXPECT_EQ(yesterday->id, 2);  // outlives its document
}

TEST_F(Events, TheCalendarGoesByTwoClocks) {
    // Race types match whatever their case, but "race" alone is no race event. The "odd" entry
    // would otherwise be active all month and spoil the counts.
    context.sku.Use(R"({"events": [)" + Event("over", "raceEvent", 1, 3) + "," + Event("a", "RaceEvent", 5, 7) + "," +
                    Event("b", "raceevent", 6, 9) + "," + Event("odd", "race", 1, 30) + "," +
                    Event("day", "dailyChallenge", 20, 21) + "," +
                    Event("xmas", "holidaySkin", 1, 9, R"({"skin": "christmas", "showTimer": "TRUE"})") + "," +
                    Event("together", "coopChallenge", 5, 8, R"({"id": "duo"})") +
                    R"(], "gameEvents": {"coopChallenges": {"duo": {}, "empty": null}}})");
    // Races follow the first clock, 6 January, and the daily challenge follows the second, 20
    // January.
    device.SetClocks("2020-01-06T12:00", "2020-01-20T12:00");
    const RemoteSettings& sku = context.sku;
    // Both a and b run at this moment, and a is chosen. Two days later, on 8 January, only b is
    // left.
    EXPECT_EQ(sku.GetActiveEvent(ServerEventType::Race)->id, "a");
    EXPECT_EQ(sku.GetActiveEvent(ServerEventType::Race, TimeSpan::FromDays(2))->id, "b");
    EXPECT_EQ(sku.GetActiveEvents(ServerEventType::Race).size(), 2u);
    // The span is the least time since the end. "over" ended 3.5 days ago, so it passes for three
    // days but not for four.
    EXPECT_EQ(sku.GetEndedEvents(ServerEventType::Race, TimeSpan::FromDays(3)).size(), 1u);
    EXPECT_EQ(sku.GetEndedEvents(ServerEventType::Race, TimeSpan::FromDays(4)).size(), 0u);
    EXPECT_TRUE(sku.GetEvent("day")->IsActive(context.timer));
    // The end itself still belongs to the event, which stops at midnight on 7 January.
    EXPECT_TRUE(sku.GetEvent("a")->Covers(DateTime::FromDate(2020, 1, 7)));
    EXPECT_TRUE(sku.GetEvent("xmas")->showTimer);
    // Who joins by code has asked for no other.
    EXPECT_EQ(sku.GetChallengeByStringId("duo")->chalType, ChallengeType::Coop);
    // The id comes from the metadata, not from the event's own id "together", and the date is the
    // event's start.
    EXPECT_EQ(sku.GetChallengeByStringId("duo")->uniqueDCId, "duo2020-01-05");
    EXPECT_EQ(sku.GetCoopChallenge(), sku.GetChallengeByStringId("duo"));
    EXPECT_FALSE(sku.GetChallengeByStringId("empty"));

    EXPECT_THAT(sku.GetActiveSkins(), ElementsAre("christmas", "race"));
}

TEST_F(Events, CandyComesInTheLookOfItsEvent) {
    const auto candyOf = [&](const std::string& metadata) -> Text {
        context.sku.Use(R"({"events": [)" + Event("sweet", "candyEvent", 1, 9, metadata) + "]}");
        std::vector<Text> mods;
        models::MatchRules rules;
        AddCandyEvent(context, mods, rules);
        const auto game = context.Model().CreateModded(mods, nullptr, rules);
        // Yields "none" unless the game has exactly one behavior, so the base model must bring
        // none of its own.
        return game->behaviors.Length() == 1 ? game->behaviors[0]->name : "none";
    };
    // Has to run before SetClocks, as the event's dates would otherwise make it active.
    EXPECT_EQ(candyOf("{}"), "none");  // the server's time is not known yet
    device.SetClocks("2020-01-02", "2020-01-02");
    EXPECT_TRUE(candyOf(R"({"skin": "easter"})").Contains("Easter"));
    EXPECT_TRUE(candyOf("{}").Contains("Halloween"));
    context.choice.SetCoopMode(true);
    EXPECT_EQ(candyOf("{}"), "none");
}

TEST_F(Events, RacePrizesGoByPlaceThenByShare) {
    // Positions may be numbers, numeric strings or percentages, even with a space before the sign.
    // The entries rewarding "?" must never be handed out.
    const auto races = json::Read<Races>(R"({"raceIDs": {"spring": {"rewards": "usual"}}, "rewards": {"usual": [
        {"position": 1, "reward": "A"}, {"position": "2", "reward": "B"}, {"position": "x", "reward": "?"},
        {"position": "0%", "reward": "?"}, {"position": "1%", "reward": "D"}, {"position": "50 %", "reward": "F"}]}})");
    const auto* table = races.GetRewardsForRace(races.GetRaceForId("spring"));
    // Stops the test here on failure, since the loop dereferences the table.
    ASSERT_TRUE(table);
    // Ranks start at 0 among 1000 players. Rank 0 also lies within the top 1% but gets A, because
    // place goes before share. Rank 7 is at 0.7% and gets D, 300 is at 30% and gets F, and 600 is
    // past 50% and gets nothing.
    for (const auto& [rank, reward] : {std::pair(0, "A"), {1, "B"}, {7, "D"}, {300, "F"}, {600, ""}}) {
        EXPECT_EQ(Races::GetRewardForRacePosition(*table, rank + 1, rank / 1000.0f).value_or(""), reward);
    }
    EXPECT_FALSE(races.GetRewardsForRace(races.GetRaceForId("autumn")));
}

TEST_F(Events, ACrateHoldsTheSameTowersUntilItIsPaidFor) {
    // The tiers are the running totals of the crate costs less one: 10, 25, 50, 100 and 200 become
    // 9, 24, 49, 99 and 199.
    context.sku.Use(R"({"events": [)" + Event("eggs", "collectableEvent", 1, 9, R"({"skin": "Easter"})") + R"(],
        "gameEvents": {"collection": {"crateProgressTiers": [-1, 9, 24, 49, 99, 199], "winRewards": {"Expert": [1, 2, 3, 4, 5]},
            "crateCosts": {"wood": 10, "bronze": 15, "silver": 25, "gold": 50, "diamond": 100},
            "crateRewards": {"instaVezado": {"silver": {"quantityChance": {"2": 0, "3": 1}, "tierChance": {"2": 0.5, "3": 0.5}}}}}}})");
    device.SetClocks("2020-01-02", "2020-01-02");
    CollectionEventDataHelper& collection = context.collection;
    collection.Initialise();
    EXPECT_EQ(collection.Theme(), ThemeType::EASTER);
    EXPECT_EQ(collection.GetNumOfCollectedItems("Derorevivi", "Meadow", "Hard", "Expert", false, false), 4);
    EXPECT_EQ(collection.GetNumOfCollectedItems("Deflation", "Meadow", "Easy", "Expert", false, false), 0);
    EXPECT_EQ(collection.GetNumOfCollectedItems("Standard", "Meadow", "Easy", "Unknown", false, false), 0);
    // Each of the five crates fills a fifth of the bar, so 9 of the 10 for wood give 0.9 * 0.2 =
    // 0.18.
    EXPECT_FLOAT_EQ(collection.GetMilestoneBarProgress(9), 0.18f);
    EXPECT_FLOAT_EQ(collection.GetMilestoneBarProgress(10), 0.2f);

    const auto collect = [&](const char* loot) {
        LootSet::Deserialize(loot).Convert(context).Apply(context, LootFrom::cheat);
    };
    // Joins the sets into one string, which can be compared as a whole and also read back by
    // LootSet::Deserialize.
    const auto crate = [&] {
        std::string towers;
        for (const LootSet& set : collection.GenerateLootSets()) towers += set.Serialize() + "#";
        return towers;
    };
    collect("CollectionEvent:30");
    // With 30 collected, past tier 24, the silver crate is next and costs 25. After 10 already
    // spent it needs 35, so five are still missing.
    collection.CollectionEventProfileData()->amountRewardedFor = 10;
    EXPECT_FALSE(collection.HasPendingRewards());
    collect("CollectionEvent:5");
    const std::string first = crate();
    // Silver gives three towers with certainty, but their tiers are drawn at even odds. Comparing
    // the contents later therefore tests that the draw is kept.
    EXPECT_EQ(LootSet::Deserialize(first).GetTotalQuantity<InstaVezadoLoot>(), 3);
    player.Save();

    device.SetClocks("2020-01-20", "2020-01-20");  // it has ended meanwhile
    device.Start();
    collection.Initialise();
    EXPECT_TRUE(collection.IsThereAPreviousEvent() && !collection.IsEventActive());
    EXPECT_EQ(crate(), first);
    collection.OnCollect();
    // The second call must change nothing: 10 + 25 = 35 stays, as nothing is left to pay with.
    collection.OnCollect();
    EXPECT_EQ(collection.AmountRewardedFor(), 35);
    EXPECT_NE(crate(), first);

    collection.CollectionEventProfileData()->amountCollected = 500;  // beyond the last crate
    EXPECT_FALSE(collection.HasPendingRewards());
    EXPECT_EQ(crate(), "");
}

TEST_F(Events, ACrateOfAnEndedEventComesBeforeTheNextEvent) {
    context.sku.Use(R"({"events": [)" + Event("eggs", "collectableEvent", 1, 9) + "," +
                    Event("nuts", "collectableEvent", 11, 19) + R"(],
        "gameEvents": {"collection": {"crateProgressTiers": [-1, 9, 24, 49, 99, 199], "crateCosts": {"wood": 10, "bronze": 15}}}})");
    device.SetClocks("2020-01-02", "2020-01-02");
    CollectionEventDataHelper& collection = context.collection;
    collection.Initialise();
    // 16 pays for the bronze crate at 15, but the event is still running, so there is no ended one
    // to bind.
    collection.CollectionEventProfileData()->amountCollected = 16;
    EXPECT_FALSE(collection.BindEndedEventWithCrate());
    player.Save();

    device.SetClocks("2020-01-12", "2020-01-12");
    device.Start();
    collection.Initialise();
    // Initialise has picked the running event "nuts", where nothing is collected yet. Binding then
    // switches the helper back to "eggs".
    EXPECT_FALSE(collection.HasPendingRewards());
    EXPECT_TRUE(collection.BindEndedEventWithCrate());
    EXPECT_EQ(collection.ThisEvent()->id, "eggs");
    EXPECT_TRUE(collection.HasPendingRewards() && !collection.IsEventActive());
    collection.OnCollect();
    // Returns the helper to the running event. The one item left over from "eggs" pays for no
    // crate, so there is nothing more to bind.
    collection.Initialise();
    EXPECT_TRUE(collection.IsEventActive());
    EXPECT_FALSE(collection.BindEndedEventWithCrate());
}

}  // namespace
}  // namespace player
