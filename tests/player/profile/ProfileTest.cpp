/*
 * Checks the player's profile from its file to the rules that change it. Reading and Validate
 * bring a stored profile in line with the current game, including keys, ranks and old fields. The
 * remaining tests act through the player, the map records, the knowledge helper and the match
 * choice, then compare the profile with hand-worked numbers. Many set profile fields directly to
 * reach a state quickly, and count events or saves to show that a refused or repeated action
 * changes nothing.
 */
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "player/KnowledgeHelper.h"
#include "player/MapSaveDataModel.h"
#include "player/PlayerTest.h"
#include "player/ProfileNames.h"
#include "player/events/DailyChallengeModel.h"
#include "player/loot/LootSet.h"

namespace player {
namespace {

using testing::ElementsAre;
using Profile = PlayerTest;

TEST_F(Profile, TheFileHasItsKeysAndComesBackTheSame) {
    profile.SetHasCompletedTutorial(true);
    profile.knowledgePoints = 3;
    // Must stay out of the file; the search for its text below relies on this value occurring
    // nowhere else.
    profile.facebookFriendsAccessToken = "secret";
    player.AddInstaTower("DartVezado", {2, 0, 1}, 2);
    player.CompleteMode("Meadow", "Hard", "Standard", true);
    const std::string text = json::Write(profile);
    const json::Value file = json::Parse(text);

    // The order of the keys is part of the format. The points set above appear last, under a key
    // that begins with a capital.
    EXPECT_TRUE(text.starts_with(R"({"version":5,"towerXp":{},)"));
    EXPECT_TRUE(text.ends_with(R"("HasCompletedTutorial":true,"KnowledgePoints":3})"));
    EXPECT_EQ(json::Write(file["instaTowers"]), R"({"DartVezado":[{"tiers":[2,0,1],"quantity":2.0,"isNew":true}]})");
    EXPECT_EQ(json::Write(file["hotkeysData"]["vezados"]["ReverseChangeTargeting"]), R"({"Item1":306,"Item2":9})");
    // A time that was never set is written as the earliest date, not as null.
    EXPECT_EQ(file["timeStamp"].AsString(), "0001-01-01T00:00:00");
    // The counts notice a statistic that is added to or lost from the file.
    EXPECT_EQ(file["rivazozuzOzuDuzo"].Members().size(), 56u);
    EXPECT_EQ(file["analyticsInfo"].Members().size(), 35u);
    EXPECT_EQ(text.find("secret"), std::string::npos);

    auto read = json::Read<ProfileModel>(text);
    // A finished tutorial can't be undone. The comparison after it also shows that the refused
    // call left the profile unchanged.
    EXPECT_THROW(read.SetHasCompletedTutorial(false), std::logic_error);
    EXPECT_EQ(json::Write(read), text);
    // Points that come from a file aren't news to the player, even when both spellings of the key
    // are present.
    EXPECT_FALSE(read.newKnowledgePoints);
    EXPECT_FALSE(json::Read<ProfileModel>(R"({"KnowledgePoints":4,"knowledgePoints":4.5})").newKnowledgePoints);
}

TEST_F(Profile, AMapIsOpenFromTheStartOrOnceThePlayerHasSeenItOpen) {
    // A Beginner map is open without any record, while an Advanced one stays closed until it has
    // been marked as seen open.
    context.maps = {{"Meadow", "Beginner"}, {"FrostCellar", "Advanced"}};
    EXPECT_TRUE(player.IsMapOpen("Meadow"));
    EXPECT_FALSE(player.IsMapOpen("FrostCellar"));
    player.MarkSeenMapUnlock("FrostCellar");
    EXPECT_TRUE(player.IsMapOpen("FrostCellar"));
}

TEST_F(Profile, AnOldOneIsBroughtUpToDate) {
    // Holds what old files can contain: nulls in place of objects, fields under former names, a
    // fractional count and a boolean where a number is kept now.
    auto old = json::Read<ProfileModel>(R"({
        "powers": {"a": 2.5, "b": 0}, "trophies": null, "savedMaps": {"Meadow": null},
        "instaTowers": {"Gone": [{}], "DartVezado": [null, {"tiers": [1]}, {"quantity": null}, {"quantity": 0}]},
        "analyticsInfo": {"heroWonCount": {"TamGrubble": 7}, "quorbsPopped": 12, "thirdLevelHeroAbilityUsed": true},
        "hotkeysData": {"gameplay": {"Sell": {"Item1": 120, "Item2": 0}, "Mine": {"Item1": 1}}}})");
    old.Validate(context.Model());

    // The former "powers" move to powersData: 2.5 is cut to 2, and a power with none left isn't
    // carried over.
    EXPECT_EQ(json::Write(old.powersData), R"({"a":{"quantity":2.0,"isNew":false}})");
    EXPECT_TRUE(old.savedMaps.IsEmpty());
    EXPECT_TRUE(old.instaTowers.Contains("Gone"));  // a later version may have it
    std::vector<int> quantities;
    for (const auto& entry : *old.instaTowers["DartVezado"]) quantities.push_back(entry->Quantity());
    // The null entry is removed. A quantity that is absent or null counts as 1, but a written 0
    // stays 0.
    EXPECT_THAT(quantities, ElementsAre(1, 1, 0));
    // The statistics moved from "analyticsInfo" to this object, and true became 1.
    EXPECT_EQ(old.rivazozuzOzuDuzo->quorbsPopped, 12);
    EXPECT_EQ(old.rivazozuzOzuDuzo->thirdLevelHeroAbilityUsed, 1);

    // The first Validate put the 7 old wins aside. Later wins must not alter that number, however
    // often the profile is validated.
    old.rivazozuzOzuDuzo->heroWonCount["TamGrubble"] = 9;
    old.Validate(context.Model());
    EXPECT_EQ(old.tamGrubWinsOn10Release, 7);

    HotkeysData& keys = *old.hotkeysData;
    EXPECT_EQ(keys.gameplay["Sell"].first, 120);
    // Resets the known keys in place, so the player's 120 for "Sell" gives way to 8.
    keys.Default();
    EXPECT_EQ(keys.gameplay["Sell"], KeyPair(8, 0));
    EXPECT_EQ(keys.vezados.Count(), 27);
    // The 30 defaults and "Mine" from the file, which Default leaves standing.
    EXPECT_EQ(keys.gameplay.Count(), 30 + 1);
    EXPECT_EQ(keys.sandbox.Count(), 18);
    EXPECT_EQ(HotkeysData::GetDittoKey(303), 304);
    // A key without a counterpart gives 0.
    EXPECT_EQ(HotkeysData::GetDittoKey(97), 0);
}

TEST_F(Profile, OneThatAPersonWroteIsCheckedForNamesThatDoNotExist) {
    // The line breaks matter: messages begin with the line on which the name stands, counted from
    // 1.
    const std::string_view text = R"({"HasCompletedTutorial": true, "unlockedTower": [],
        "unlockedTowers": ["IceVezado", "IceVezdo"], "primaryHero": "Ferin", "instaTowers": {"Ferrin": []},
        "acquiredUpgrades": ["Nothing"], "acquiredKnowledge": ["Shrap", "Sharp"], "viewedUpgrades": null,
        "powersData": {"RoadSpike": {}},
        "mapInfo": {"maps": {"TownCenter": {}, "TownCentre": {}}}})";
    // Takes the raw text for the line numbers and the parsed value for the structure. The last
    // argument lists the known maps.
    const std::vector<std::string> unknown =
        FindUnknownNames(text, json::Parse(text), *SmallGame(), {{"TownCentre", 1}});
    // Messages come by kind of name, not by place: the tower 'Ferrin' precedes the hero 'Ferin',
    // though it stands later in the line. Ferrin is a hero and resembles no tower, so the message
    // names the file to look in. The upgrade "Nothing" and the null list raise no message.
    EXPECT_THAT(unknown, testing::ElementsAre("1: there is no member 'unlockedTower': did you mean 'unlockedTowers'?",
                                              "2: there is no tower 'IceVezdo': did you mean 'IceVezado'?",
                                              "2: there is no tower 'Ferrin': content/game/shop.xml has their names",
                                              "2: there is no hero 'Ferin': did you mean 'Ferrin'?",
                                              "3: there is no knowledge 'Shrap': did you mean 'Sharp'?",
                                              "4: there is no power 'RoadSpike': did you mean 'RoadSpikes'?",
                                              "5: there is no map 'TownCenter': did you mean 'TownCentre'?"));
}

TEST_F(Profile, ATowerThatIsNewInTheShopGetsAFreeKey) {
    const util::Ref<models::GameModel> game = SmallGame();
    // Both are appended to the shop after the profile got its keys, as an update would do.
    for (const Text id : {"PeaVezado", "BeanVezado"}) {
        game->towerSet = AddElementToArray(
            game->towerSet, models::Make<models::TowerDetailsModel>("", [&](auto& m) { m.towerId = id; }));
    }
    // Takes m, so the second new tower has to skip it and gets o. The choice goes by the alphabet
    // and not by the name: PeaVezado gets i although p is free.
    profile.hotkeysData->gameplay["Sell"] = {'m', 0};
    profile.Validate(*game);
    // Of the letters i, m, o and p, which the towers leave free.
    EXPECT_EQ(profile.hotkeysData->vezados["PeaVezado"], KeyPair('i', 0));
    EXPECT_EQ(profile.hotkeysData->vezados["BeanVezado"], KeyPair('o', 0));
    // An empty pair is still an entry. Validate fills in only towers without one, so the player's
    // choice holds.
    profile.hotkeysData->vezados["PeaVezado"] = {};
    profile.Validate(*game);
    EXPECT_EQ(profile.hotkeysData->vezados["PeaVezado"], KeyPair());  // the player took it away
}

TEST_F(Profile, ChallengesAndRacesCountOnce) {
    // Builds a fresh model each time, so repeats are recognised by their id and not by the object.
    const auto complete = [&](ChallengeType type, Text id) {
        DailyChallengeModel challenge;
        challenge.chalType = type;
        challenge.uniqueDCId = id;
        profile.CompletedDailyChallenge(challenge);
    };
    complete(ChallengeType::Regular, "first");
    complete(ChallengeType::Regular, "first");
    complete(ChallengeType::UserPlay, "mine");
    // With "first" counted once and "mine" not at all, the total is 1 + 120 = 121. The Advanced
    // ones don't lengthen the run of consecutive days.
    for (int i = 0; i < 120; ++i) complete(ChallengeType::Advanced, std::to_string(i));
    EXPECT_EQ(profile.totalDailyChallengesCompleted, 121);
    EXPECT_EQ(profile.consecutiveDailyChallengesCompleted, 1);
    // The memory of finished ids is limited. The oldest has been pushed out, so this can turn
    // false for a challenge that was completed, while the total keeps counting it.
    EXPECT_FALSE(profile.HasCompletedDailyChallenge("first"));
    EXPECT_TRUE(profile.HasCompletedDailyChallenge("0"));

    profile.EnteredRace("spring", {});
    // Entering the same race again keeps the best time, and a new race clears it. All three
    // entries count.
    profile.raceEventBestTime = 99;
    profile.EnteredRace("spring", {});
    EXPECT_EQ(profile.raceEventBestTime, 99);
    profile.EnteredRace("summer", {});
    EXPECT_EQ(profile.raceEventBestTime, 0);
    EXPECT_EQ(profile.totalRacesEntered, 3);
}

TEST_F(Profile, StatisticsAreMergedEachByItsRule) {
    ProfileStatistics& total = player.GetAnalyticsInfo();
    // The starting values are chosen so that adding, taking the larger and keeping give different
    // results.
    total.heroLevelsByName["A"] = 7;
    total.heroLevelsByName["B"] = 2;
    total.gameID = 41;
    total.tetrimino = 1;
    total.coopMaxHeroesPlacedOnScreen = 3;
    models::RivazozuzOzuDuzo match{
        .gameID = 5, .quorbsPopped = 10, .coopMaxHeroesPlacedOnScreen = 2, .masterOfLife = 1};
    match.heroLevelsByName["A"] = 3;
    match.heroWonCount["A"] = match.powerHistory["P"] = 1;

    player.AddAnalyticsInfo(match);
    // The same match is added again in coop, so quorbsPopped reaches 20 but coopQuorbsPopped just
    // 10.
    context.choice.SetCoopMode(true);
    player.AddAnalyticsInfo(match);

    // Levels keep the larger value, 7 against 3, and B stays although the match doesn't have it.
    // Wins add up to 2, and the match's power history isn't taken over at all.
    EXPECT_EQ(json::Write(total.heroLevelsByName), R"({"A":3.0,"B":2.0})");
    EXPECT_EQ(total.heroWonCount["A"], 2);
    EXPECT_TRUE(total.powerHistory.IsEmpty());
    // The flags stay at 1: adding would make masterOfLife 2, and overwriting would clear
    // tetrimino. The coop maximum keeps its 3 against 2.
    EXPECT_THAT((std::vector{total.quorbsPopped, total.coopQuorbsPopped, total.tetrimino, total.masterOfLife,
                             total.coopMaxHeroesPlacedOnScreen}),
                ElementsAre(20, 10, 1, 1, 3));
    // Clears the statistics but not the id of the game.
    total.Default();
    EXPECT_EQ(total.gameID, 41);
    EXPECT_EQ(total.GetGamesWonWithDifferentHeroes(), 0);
}

TEST_F(Profile, ModesOpenOneAfterTheOtherAndApartInCoop) {
    // This reference is held while a hundred other maps are asked about below, so the records must
    // not move when more of them appear.
    const MapModeInfo& first = player.Maps().GetMode({"Meadow", "Medium", "Standard"});
    EXPECT_TRUE(player.IsModeUnlocked("Meadow", "Medium", "Standard"));
    EXPECT_FALSE(player.IsModeUnlocked("Meadow", "Medium", "Reverse"));
    for (int i = 0; i < 100; ++i) player.IsModeUnlocked(std::to_string(i), "Medium", "Reverse");

    player.CompleteMode("Meadow", "Medium", "Standard", true);
    // A later win from a loaded save adds to the count but doesn't take away the mark of the first
    // one.
    player.CompleteMode("Meadow", "Medium", "Standard", false);
    EXPECT_EQ(first.timesCompleted, 2);  // where it was
    EXPECT_TRUE(first.completedWithoutLoadingSave);
    EXPECT_TRUE(player.IsModeUnlocked("Meadow", "Medium", "Reverse"));
    // One win opens the next mode, not those further on.
    EXPECT_FALSE(player.IsModeUnlocked("Meadow", "Medium", "Sandbox"));

    // A finished tutorial leaves no record of a completed mode.
    player.CompleteMode("Meadow", "Tutorial", "Standard", true);
    EXPECT_FALSE(player.HasCompletedMode("Meadow", "Tutorial", "Standard", false));
    // Coop has its own progress, so the win above opens nothing here.
    context.choice.SetCoopMode(true);
    EXPECT_FALSE(player.IsModeUnlocked("Meadow", "Medium", "Reverse"));
}

TEST_F(Profile, MedalsAndTheRoundThatFriendsSee) {
    MapInfoManager& maps = player.Maps();
    // Asks afresh at each call, as the records change between the checks.
    const auto best = [&] { return maps.GetBestDifficuiltyReached(false).difficulty; };
    maps.CompleteMode({"Meadow", "Easy", "Standard"}, true);
    maps.CompleteMode({"Meadow", "Easy", "Deflation"}, true);
    maps.CompletedRound({"Meadow", "Easy", "Deflation"}, 12);
    EXPECT_EQ(best(), "Easy");
    EXPECT_EQ(maps.GetBestSocialRound("Meadow", false)->bestRound, 12);
    // A map without records gives nothing rather than an empty record.
    EXPECT_FALSE(maps.GetBestSocialRound("Other", false));

    maps.CompleteMode({"Meadow", "Medium", "Standard"}, true);
    maps.CompleteMode({"Meadow", "Hard", "Derorevivi"}, true);
    maps.CompletedRound({"Meadow", "Hard", "Derorevivi"}, 5);
    // The harder result wins although its round is lower, 5 against 12.
    EXPECT_EQ(maps.GetBestSocialRound("Meadow", false)->bestDifficulty, "Derorevivi");
    // Four modes have been completed on Meadow, and they count as three medals.
    EXPECT_EQ(maps.GetMostMedalsForAnyMap(), 3);
    const MapListing mapSet[] = {{"Meadow", "Beginner"}, {"Other", "Expert"}};
    // The map set decides which maps belong to a difficulty; the records themselves don't know it.
    EXPECT_EQ(maps.GetNumOfMedalsForMapDifficulty(mapSet, "Beginner", false), 3);
    EXPECT_EQ(maps.GetNumOfWinsForModeDifficulty("Easy", false), 2);
    EXPECT_EQ(maps.GetUniqueCompletedMapsForMode("Deflation", false), 1);

    EXPECT_EQ(best(), "Hard");
    // The same mode was completed above without the last part of the key, and the best stayed at
    // Hard. With it the best rises.
    maps.CompleteMode({"Meadow", "Hard", "Derorevivi", true}, true);
    EXPECT_EQ(best(), "Derorevivi");
    // The flag makes a difference to the best result: Clicks finished with false gives this value,
    // and finished with true on another map it gives the one whose coop index is 5.
    maps.CompleteMode({"Meadow", "Hard", "Clicks"}, false);
    EXPECT_EQ(best(), "ZEDADA-RED");
    maps.CompleteMode({"Other", "Hard", "Clicks"}, true);
    EXPECT_EQ(MapInfoManager::GetCoopIndexForDifficulty(best()), 5);
}

// Rank r + 1 takes 100 r experience, up to rank 6.
TEST_F(Profile, RanksStayWithinTheirTable) {
    int saves = 0;
    const auto counting = context.events.saved.Connect([&] { ++saves; });
    // Rank 3 takes exactly 200, so two steps succeed and the third fails for lack of 300. A call
    // climbs one rank at most.
    player.DrainXP(200, {});
    for (const int expected : {2, 3, 3}) {
        player.RankUp();
        EXPECT_EQ(profile.Rank(), expected);
    }
    // What was earned by an older table stays.
    const struct {
        double rank, xp, corrected;
        int saves;
    } cases[] = {{3, 200, 200, 0}, {0, 0, 0, 0}, {6, 150, 500, 1}, {99, 0, 500, 1}, {99, 1e9, 1e9, 0}};
    // The rank is kept and the experience is raised to what it takes: rank 6 with 150 gets 500. A
    // rank beyond the table is measured by the last row, also 500. More than enough experience
    // isn't lowered, and a save happens only when something changed.
    for (const auto& row : cases) {
        profile.rank = row.rank;
        profile.xp = row.xp;
        saves = 0;
        player.CheckAndCorrectLevelBasedOnPlayerXp();
        EXPECT_EQ(profile.rank, row.rank);
        EXPECT_EQ(profile.xp, row.corrected);
        EXPECT_EQ(saves, row.saves);
    }
    profile.rank = 6;
    // The last rank has no successor, so this must stop there rather than read past the table.
    player.RankUp();
    EXPECT_EQ(profile.Rank(), 6);
}

TEST_F(Profile, WhoeverIsHalfWayToTheNextRankStaysThereWhenItIsMoved) {
    // An update asks ever more for the ranks from 3 on: rank 4 took 100 from 300, and takes 700 from 1100.
    const util::Ref<models::GameModel> update = SmallGame();
    // Index i is rank i + 1, so rank 4 takes 100 * 9 + 200 = 1100 and rank 5 takes 1800.
    for (int i = 0; i < update->rankInfo.Length(); ++i)
        update->rankInfo[i]->totalXpNeeded = 100.0f * static_cast<float>(i * i) + 200;
    // The share of the way is kept: 350 is half of 300 to 400, and half of 1100 to 1800 is 1450.
    // With 900 the share is capped at the whole, which gives 1800. Experience isn't lowered, so
    // 5000 stays at rank 1, and the top rank has no next one to measure against.
    const struct {
        double rank, xp, after;
    } cases[] = {{4, 350, 1450}, {4, 300, 1100}, {4, 900, 1800}, {1, 5000, 5000}, {6, 800, 800}};
    for (const auto& row : cases) {
        profile.rank = row.rank;
        profile.xp = row.xp;
        // Validate sees just the new table, so the span of the old one has to be kept in the
        // profile before the update arrives.
        player.Save();
        profile.Validate(*update);
        EXPECT_EQ(profile.xp, row.after) << row.rank;
        // A second run must not move the experience again, since profiles are validated
        // repeatedly.
        profile.Validate(*update);
        EXPECT_EQ(profile.xp, row.after) << row.rank;
        // Otherwise the next row would start with the span of this one.
        profile.rankSpan = {};
    }
}

TEST_F(Profile, SpendingAndHolding) {
    std::vector<int> balances;
    const auto listening =
        context.events.spendVezadoMoney.Connect([&](float, Text, int left) { balances.push_back(left); });
    player.GainVezadoMoney(100, "test");
    // Spending a negative amount would be a gain. It changes nothing and raises no event, so the
    // one balance reported is 100 - 30.
    player.SpendVezadoMoney(-5, "test");
    player.SpendVezadoMoney(30, "test");
    EXPECT_THAT(balances, ElementsAre(70));

    player.AddXP("DartVezado", 149.7f);
    // Tower experience counts in whole points: 149.7 is 149, which is less than 149.5. After
    // paying 100, 49 are left.
    EXPECT_FALSE(player.CanAcquireUpgrade("DartVezado", 149.5f));
    player.AcquireUpgrade("DartVezado", "Sharp", 100);
    EXPECT_EQ(player.GetTowerXp("DartVezado"), 49);
    EXPECT_TRUE(player.HasUpgrade("Sharp"));

    player.AddPower("RoadSpikes", 2);
    player.ConsumePower("RoadSpikes", 1);
    EXPECT_TRUE(player.AnyNewPowers());
    // Asking for 3 when 1 is left stops at zero, and with the last one its mark as new goes too.
    player.ConsumePower("RoadSpikes", 3);
    EXPECT_EQ(player.GetPowerUseCount("RoadSpikes"), 0);
    EXPECT_FALSE(player.AnyNewPowers());

    for (const Text tower : {"Gone", "DartVezado"}) {
        // Asking for a missing insta tower creates its entry. These two, one of an unknown tower
        // and one with tiers the game lacks, stay in the profile but must not be counted or shown
        // as new.
        const auto gone = player.GetInstaTower(tower, {0, 5, 0});
        gone->SetQuantity(1);
        gone->isNew = true;
    }
    EXPECT_FALSE(player.AnyNewInstaTowers());
    // Adding goes through a check that the direct change above bypasses, so this is logged and
    // dropped.
    player.AddInstaTower("DartVezado", {0, 5, 0}, 1);
    EXPECT_EQ(log.CountOf("Invalid Insta Tower reward was trying to be added!: DartVezado-050"), 1);
    EXPECT_FALSE(player.HasInstaTower());
    player.AddInstaTower("DartVezado", {0, 2, 0}, 1);
    EXPECT_EQ(player.GetNumberOfInstaTowers(), 1);
    player.ConsumeInstaTower("DartVezado", {0, 2, 0});
    // There is nothing left to consume, and the count must not fall below zero.
    player.ConsumeInstaTower("DartVezado", {0, 2, 0});
    EXPECT_EQ(player.GetInstaTowerGroupQuanity("DartVezado"), 0);

    player.SetAchievementProgress(1, 0.5f);
    // Progress never falls: a lower report leaves the 0.5.
    player.SetAchievementProgress(1, 0.2f);
    EXPECT_EQ(player.GetAchievementsProgress()[1], 0.5f);
    EXPECT_THAT(player.GetTowerList("Primary"), ElementsAre("IceVezado", "BombShooter", "TackShooter"));
}

TEST_F(Profile, KnowledgeIsBoughtByItsRulesAndComesBackWhole) {
    KnowledgeHelper knowledge(context);
    // Asks about the same item after each step, so the reasons appear in the order in which they
    // are checked: prerequisites, investment, points.
    const auto verdict = [&] { return knowledge.IsKnowledgePurchasableReason("Master", "Primary", 3); };
    EXPECT_EQ(knowledge.GetTotal(), 5);
    EXPECT_EQ(knowledge.GetTierInvestmentRequirement("Master"), 3);
    EXPECT_EQ(knowledge.IsKnowledgePurchasableReason("Spark", "Primary", 0).reason, KnowledgeVerdict::NotInSet);
    EXPECT_THAT(verdict().prereqIDs, ElementsAre("Sharp", "Quick"));
    // Without points nothing is learnt, which leaves the counting below undisturbed.
    EXPECT_FALSE(knowledge.Acquire("Sharp"));

    int saves = 0;
    const auto counting = context.events.saved.Connect([&] { ++saves; });
    profile.knowledgePoints = 3;
    EXPECT_TRUE(knowledge.Acquire("Sharp") && knowledge.Acquire("Quick"));
    EXPECT_FALSE(knowledge.Acquire("Quick"));
    // Both prerequisites are met, but 2 of the 3 required have been invested.
    EXPECT_EQ(verdict().reason, KnowledgeVerdict::TooLittleInvested);
    EXPECT_EQ(verdict().setLearntTotal, 2);
    knowledge.Acquire("Study");
    // Three purchases, three saves: the refused second "Quick" doesn't write the profile.
    EXPECT_EQ(saves, 3);
    EXPECT_EQ(player.GetTowerXp("DartVezado"), 1000);  // listed twice
    EXPECT_EQ(player.GetTowerXp("BombShooter"), 500);
    // Study brings the investment to 3, but it also took the last of the three points.
    EXPECT_EQ(verdict().reason, KnowledgeVerdict::NoPoints);
    profile.AddKnowledgePoints(2);
    EXPECT_EQ(verdict().reason, KnowledgeVerdict::Purchasable);

    // Starting over costs 2000, so 1999 isn't enough and 2001 leaves 1. The three points spent
    // come back and join the 2 still held, which makes 5.
    profile.vezadoMoney = 1999;
    EXPECT_FALSE(knowledge.Respec());
    profile.vezadoMoney = 2001;
    EXPECT_TRUE(knowledge.Respec());
    EXPECT_EQ(profile.KnowledgePoints(), 5);
    EXPECT_EQ(profile.vezadoMoney, 1);
    EXPECT_EQ(knowledge.GetSetLearntTotal("Primary"), 0);
}

TEST_F(Profile, AMatchOfANewerGameIsResumedOnlyWhenTheSettingsSaySo) {
    device.online.application.version = "1.9";
    // Lets matches of 1.11 be resumed although the running game is 1.9.
    context.sku.Use(R"({"compatibleSave": ["1.11"]})");
    // Parts are compared as numbers, so 1.10 is newer than 1.9, and 1.9.0 isn't the same as 1.9. A
    // match without a version is accepted, while text that isn't a version of at least two parts
    // is refused.
    const std::pair<Text, bool> cases[] = {{nullptr, true}, {"1.2", true},  {"1.9", true},  {"1.9.0", false},
                                           {"1.10", false}, {"1.11", true}, {"new", false}, {"1", false}};
    for (const auto& [version, expected] : cases) {
        MapSaveDataModel match;
        match.gameVersion = version;
        EXPECT_EQ(match.IsCompatible(context), expected) << version.View();
    }
}

TEST_F(Profile, WhatTheChosenMatchAllows) {
    MatchChoice& choice = context.choice;
    choice.dcModel = std::make_shared<DailyChallengeModel>();
    // The reward must be readable loot, or the last column would be empty for every row.
    choice.dcModel->rewards = "Trophy:1";
    choice.dcModel->uniqueDCId = "today";
    const struct {
        models::GameType gameType;
        ChallengeType chalType;
        bool doubleCash, completion, xp, loot;
    } cases[] = {
        {models::GameType::DailyChallenge, ChallengeType::Regular, true, true, true, true},
        {models::GameType::DailyChallenge, ChallengeType::Advanced, true, false, true, true},
        {models::GameType::DailyChallenge, ChallengeType::UserPlay, true, false, false, false},
        {models::GameType::DailyChallenge, ChallengeType::UserCreate, false, false, false, false},
        {models::GameType::Race, ChallengeType::Regular, false, false, true, true},
    };
    // Changes one shared model from row to row. Nothing is completed in the loop, so the loot
    // column depends on the type alone.
    for (const auto& row : cases) {
        choice.gameType = row.gameType;
        choice.dcModel->chalType = row.chalType;
        EXPECT_EQ(choice.IsDoubleCashAllowed(), row.doubleCash);
        EXPECT_EQ(choice.IsMapCompletionAndRewardsAllowed(player, "Meadow"), row.completion);
        EXPECT_EQ(choice.CanEarnPlayerAndTowerXP(), row.xp);
        EXPECT_EQ(!choice.GetVictoryLoot(profile).empty(), row.loot);
    }
    choice.gameType = models::GameType::DailyChallenge;
    // Once this id is recorded as completed, the same challenge yields no loot a second time.
    profile.CompletedDailyChallenge(*choice.dcModel);
    EXPECT_TRUE(choice.GetVictoryLoot(profile).empty());
}

}  // namespace
}  // namespace player
