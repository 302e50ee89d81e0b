/*
 * Drives the analytics reporter and checks what it sends, mostly by reading the events table of
 * the host it reports to. Those tests trigger reports, directly or by playing menus and matches,
 * and then call Arrived(), which waits briefly and returns the rows added since its previous call.
 * Because that call moves a cursor, a test can call it once beforehand to discard what launching
 * or logging in has already reported. Two tests point analyticsUrl at a scripted host instead,
 * since they look at the requests themselves: their tracking mark and their number.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include <functional>

#include "app/RunningOnline.h"
#include "app/progression/AnalyticsManager.h"
#include "host/Database.h"
#include "services/Encodings.h"
#include "services/ScriptedHost.h"

namespace app {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::MatchesRegex;
using testing::StartsWith;
using Texts = std::vector<std::string>;

// The host keeps only what is signed.
struct Analytics : RunningOnline {
    static AnalyticsManager& Reporter() { return *AnalyticsManager::instance; }

    // Since last asked, as "name: field=value|field=value", without the three fields that all have.
    Texts Arrived() {
        // Lets the loop run, so that a report made just before can reach the host's database.
        // Queried at once, the table could still lack it.
        Play("wait 0.1");
        Texts events;
        // Only rows numbered above the last one read are taken, so a second call with nothing new
        // gives an empty list.
        auto rows = host->database.Query("SELECT number, name, form FROM events WHERE number > ?", {lastSeen});
        while (rows.Next()) {
            lastSeen = rows.Number(0);
            std::string line = rows.Text(1) + ":";
            // Cleared per row, so afterwards it describes just the last event read. A call that
            // finds no rows leaves the earlier content in place.
            lastCommonFields.clear();
            // A line that still ends in its colon has no field yet, so the first field follows a
            // blank and later ones follow a bar: fields a=1 and b=2 of an event n give "n:
            // a=1|b=2". An event with no other fields stays "n:".
            for (const auto& [name, value] : services::Form::Decode(rows.Text(2)).fields) {
                // These three depend on the player, the time and the session. Kept apart, they
                // leave a line that can be compared with a fixed text.
                if (name == "userId" || name == "created_at" || name == "session_id")
                    lastCommonFields.push_back(name + "=" + value);
                else line += (line.back() == ':' ? " " : "|") + name + "=" + value;
            }
            events.push_back(line);
        }
        return events;
    }

    // Number of the last row read. Starting at 0, the first call also returns what was reported
    // before the test body began.
    std::int64_t lastSeen = 0;
    // The three common fields of the last event read, as "name=value" in the order in which they
    // were sent.
    Texts lastCommonFields;
};

// Makes the reports one at a time and compares the whole text of each: name, fields, order and
// formatting. Spellings such as "instas_remaining =0" or "event_id =E", with a blank before the
// equals sign, are part of what is expected, so tidying them here makes the test fail.
TEST_F(Analytics, EveryEventArrivesWithItsFields) {
    Launch();
    // Discards what the launch itself reported, so that the first row of the table meets an empty
    // list.
    Arrived();
    using State = AnalyticsManager::EndMapState;
    using player::LootFrom;
    AnalyticsManager& a = Reporter();
    // StartTrack counts this up, hence game_id=7 in its row and in the later rows that take no id
    // of their own. Those rows depend on coming after StartTrack, and StartDailyChallenge leaves
    // the number as it is.
    CurrentPlayer().GetAnalyticsInfo().gameID = 6;
    CurrentPlayer().GetAnalyticsInfo().reportedFirstSession = 1;
    // Shared by the two session events. The build id is read at run time, so the expectation
    // follows whatever build is under test.
    const std::string session =
        fmt::format("client_version={}|platform=linux|country=English", resources.buildInfo.BuildId);

// Wraps the call in a lambda, so that building the table reports nothing and the loop below
// decides when each event is sent. Commas inside the call's parentheses do not split the macro's
// arguments, which is why a tier such as {2, 0, 5} can be written there as it is.
#define EVENT(call, ...) {[&] { a.call; }, __VA_ARGS__}
    // clang-format off
    const std::pair<std::function<void()>, std::string> events[] = {
        EVENT(StartSession(), "startSession: " + session),
        EVENT(FirstSession(), "firstSession: " + session),
        EVENT(DeviceModel("box"), "deviceModel: model_name=box"),
        EVENT(StartTrack("M", true, "C", "P", "D", false, 3, 12.5f, nullptr, nullptr, 9), "startTrack: game_mode=M|resumed_game=yes|coop_mode=C|map_name=P|difficulty=D|overwrote_save=0|vezado_money=12.5|knowledge_points=3|game_id=7|hero_selected=|event_id=|rank=9"),
        EVENT(StartDailyChallenge("P", "D", 1, "Regular", 2, 3, "H"), "startDailyChallenge: map_name=P|challenge_id=1|challenge_type=Regular|difficulty=D|vezado_money=2|knowledge_points=3|game_id=7|hero_selected=H"),
        EVENT(EndTrack(State::quit, true, 1, 2, false), "endTrack: game_id=7|win_loss_quit=quit|was_freeplay=1|round_reached=1|lives_left=2|no_lives_lost=0"),
        EVENT(EndDailyChallenge(State::lost, 1, "Advanced", 2, 3, true), "endDailyChallenge: game_id=7|challenge_id=1|challenge_type=Advanced|win_loss_quit=lost|round_reached=2|lives_left=3|no_lives_lost=1"),
        EVENT(FirstTimeWin("M", "D", "P"), "firstTimeWin: game_mode=M|difficulty=D|map_name=P|game_id=7"),
        EVENT(EndRace("E", 1, true, State::won, 2, 3, 4, 5.5f, 6, 7, 8, 9, 10), "endRace: event_id=E|round_reached=1|time_recorded=5.5|was_best_score=True|win_loss_quit=won|current_cash=2|current_lives=3|towers_placed=4|abilities_used=9|cash_spent=10|average_tower_attack_speed=6|average_tower_damage=7|average_tower_pierce=8"),
        EVENT(PlaceTower(1, "T", 2, -3, 4), "placeTower: game_id=1|tower_name=T|round_id=2|x=-3|y=4"),
        EVENT(PlaceHero(1, "H", 2, 3, 4), "placeHero: game_id=1|hero_name=H|round_id=2|x=3|y=4"),
        EVENT(UsePower(1, "W", 2, 3, 4, 5), "usePower: game_id=1|power_name=W|round_id=2|x=3|y=4|powers_remaining=5"),
        EVENT(UpgradeUnit("T", "A & B", {2, 0, 5}, 1, 2, 3, 4), "upgradeUnit: game_id=7|unit_name=T|upgrade_name=A & B|upgrade_id=205|round_id=1|cash_spent=2|x=3|y=4"),
        EVENT(LevelUpHero("H", 1, 2, 3, "P", "D"), "levelUpHero: game_id=7|hero_name=H|new_level=1|cash_spent=2|current_round=3|map=P|difficulty=D"),
        EVENT(SellVezado("T", 1, {0, 1, 0}, 2, 3), "sellVezado: game_id=7|vezado_name=T|round_id=1|vezado_tier=010|cash_received=2|cash_balance=3"),
        EVENT(UseActivatedAbility("A", 1, 2), "useActivatedAbility: game_id=7|ability_used=A|round_id=1|lives_left=2"),
        EVENT(UseInstaVezado("T", {1, 0, 0}), "useInstaVezado: vezado_type=T|tier=100|game_id=7|game_reward=60|round_id=0|instas_remaining =0|instas_this_class_remaining =0"),
        EVENT(UseContinue("P", "D", 1, 2), "useContinue: game_id=7|map=P|difficulty=D|round_reached=2|mm_spent=1"),
        EVENT(UseCoopContinue("P", "D", 1, 2), "useCoopContinue: game_id=7|map=P|difficulty=D|round_reached=2|mm_spent=1"),
        EVENT(RestartGame("P", "D", 1), "restartGame: game_id=7|map=P|difficulty=D|round_reached=1|mm_spent=0"),
        EVENT(RestartCoopGame("P", "D", 1), "restartCoopGame: game_id=7|map=P|difficulty=D|round_reached=1|mm_spent=0"),
        EVENT(RestartRace("E", 1, 2), "restartRaceForMM: event_id=E|mm_spent=1|mm_left=2"),
        EVENT(RankUp(1), "rankUp: rank_reached=1"),
        EVENT(UnlockTowerTier("000", "T", "U", 1, 2), "unlockTowerTier: tier_unlocked=000|tower_name=T|upgrade_name=U|xp_spent=1|xp_leftover=2"),
        EVENT(UnlockKnowledge(1, "K", "S", 2), "unlockKnowledge: points_spent=1|knowledge_name=K|knowledge_tree=S|points_left=2"),
        EVENT(GainKnowledgePoints(1, "LevelUp"), "gainKnowledgePoints: points_earnt=1|how_earnt=LevelUp"),
        EVENT(GainVezadoMoney(1, "Debug"), "gainVezadoMoney: amount_gained=1|gained_by=Debug"),
        EVENT(SpendVezadoMoney(1, "Continue", 2), "spendVezadoMoney: amount_spent=1|spent_on=Continue|amount_left=2"),
        EVENT(GetPower("W", 1, 2, LootFrom::powerSelect), "getPower: power_name=W|quantity=1|mm_spent=2|gained_by=powerSelect"),
        EVENT(GetInstaVezado("T", {0, 0, 3}, LootFrom::achievement), "getInstaVezado: vezado_name=T|vezado_tier=003|source=achievement"),
        EVENT(UnlockHero("H", 1), "unlockHero: hero_name=H|player_level=1"),
        EVENT(UnlockHeroSkin("H", "S", 1), "unlockHeroSkin: hero_name=H|hero_skin_name=S|player_level=1"),
        EVENT(SelectHero("H"), "selectHero: hero_name=H"),
        EVENT(UnlockAchievement("A"), "unlockAchievement: achievement_name=A"),
        EVENT(StartRace("E"), "startRace: event_id=E"),
        EVENT(EarntBadge("E", player::RaceBadgeType::GoldSilver), "earntBadge: badge_type=GoldSilver|event_id =E"),
        EVENT(EarntTrophies("E", 1), "earntTrophies: trophy_amount=1|event_id =E"),
        EVENT(HackerDetected("B", "T", "V", false), "hackerDetected: triggered_by=B|hack_type=T|hacked_value=V"),
        EVENT(CoopCreatedMatch(2, "P", "D", "M", "I"), "coopCreatedMatch: number_of_players=2|map=P|difficulty=D|mode=M|match_id=I"),
        EVENT(CoopSetPublic("I"), "coopSetPublic: match_id=I"),
        EVENT(CoopJoinedMatchWithCode("I"), "coopJoinedMatchWithCode: match_id=I"),
        EVENT(CoopStartQuickMatch("Long"), "coopstartQuickMatch: match_type=Long"),
        EVENT(CoopJoinedQuickMatch("Long", "I"), "coopJoinedQuickMatch: match_type=Long|match_id=I"),
        EVENT(CoopLeftLobby("I"), "coopLeftLobby: match_id=I"),
        EVENT(DesyncDetected("P", "D", 2, 3), "desyncDetected : map=P|difficulty=D|num_of_players=2|round_reached=3"),
        EVENT(ShowPlayerPause("P", "D", 2, 3, true), "showPlayerPause : map=P|difficulty=D|num_of_players=2|was_me=1|round_reached=3"),
        EVENT(ShowColourOfPlayerPause("Green"), "showColourOfPlayerPause : colour=Green"),
        EVENT(PlayerDisconnected("P", "D", 2, 3, "R"), "playerDisconnected : map=P|difficulty=D|num_of_players=2|round_reached=3|reason=R"),
        EVENT(SendEmote("E"), "sendEmote: emote_id=E"),
        EVENT(SendMute(false), "muted: muted=False"),
        EVENT(TutorialStepComplete(1), "tutorialStepComplete: tutorial_step=1"),
        EVENT(AccountMerged("N"), "accountMerged: old_userid=no_zelk" + Profile().guid.ToString() + "|new_userid=N"),
        EVENT(TXNetworkingError("T", "I", nullptr), "TXNetworkingError: type=T|info=I"),
        EVENT(ReportAttribution("V", "C", "N", "G", "K", 1, 2, true), "iadAttribution: conversion_date=V|click_date=C|campaign_name=N|adgroup_name=G|keyword=K|adgroup_id=1|campaign_id=2|attribution=true"),
    };
    // clang-format on
#undef EVENT
    // Stops the build if a row gets lost or is added unnoticed; raise the number together with the
    // table.
    static_assert(std::size(events) == 54);
    // Reporting and reading alternate, so a failure points to one event. ElementsAre with a single
    // text also fails if a call sends nothing or sends two events.
    for (const auto& [report, expected] : events) {
        report();
        EXPECT_THAT(Arrived(), ElementsAre(expected));
    }
    // Looks at the last event of the table only. The time is matched by its date and by the
    // minutes 17:40 to 17:49, which leaves room for the time that the table takes to play, and the
    // session id is matched by its beginning.
    EXPECT_THAT(lastCommonFields, ElementsAre("userId=no_zelk" + Profile().guid.ToString(),
                                              MatchesRegex("created_at=2030-03-17 17:4[0-9]:[0-9]{2}"),
                                              StartsWith("session_id=19000000")));
}

// An enum variable can hold an integer that none of its names stands for. For such a value no
// event may go out at all, rather than one whose badge_type is empty or wrong.
TEST_F(Analytics, ABadgeOfNoKnownKindIsNotReported) {
    Arrived();
    for (const int kind : {-1, 8}) Reporter().EarntBadge("E", static_cast<player::RaceBadgeType>(kind));
    EXPECT_THAT(Arrived(), IsEmpty());
}

// With the flag set, startSession, TXNetworkingError and hackerDetected still go out, while other
// reports are dropped. SelectHero and FirstSession stand for the dropped ones.
TEST_F(Analytics, AFlaggedPlayerSendsOnlyThreeKinds) {
    // Empties the list first, since the check for no events would otherwise see those from before
    // the flag was set.
    Arrived();
    CurrentPlayer().Hakxr.genrl = true;
    Reporter().SelectHero("H");
    Reporter().FirstSession();
    EXPECT_THAT(Arrived(), IsEmpty());
    Reporter().StartSession();
    Reporter().TXNetworkingError("T", "I", "U");
    // Without triggerEverytime the same detection is sent once: the first false goes out, the
    // second is held back, and true goes out again. These two, the session start and the
    // networking error make the 4 events expected below.
    for (const bool triggerEverytime : {false, false, true}) Reporter().HackerDetected("B", "T", "V", triggerEverytime);
    EXPECT_EQ(Arrived().size(), 4u);
}

// The login provides the ZelkAccount whose age is changed here. Both ages are tried within one
// session, so the mark has to follow the age at the time of the report and not the one at login.
TEST_F(Analytics, APersonalAccountAsksNotToBeTracked) {
    LogIn("ann@example.org");
    services::ScriptedHost listener;
    // An answer that disables nothing, as the same event has to be sent again for the second age.
    listener.Respond({200, "{}"});
    online.settings.analyticsUrl = listener.Url();
    for (const int age : {1, 2}) {
        CurrentPlayer().ZelkAccount->Info.Age = age;
        Reporter().SelectHero("H");
        Play("wait 0.1");
        EXPECT_EQ(listener.LastRequest().doNotTrack, age == 1) << age;
    }
}

// Both answers have status 200. Only selectHero gets the one with the error "disabled", and that
// outweighs the "send":true beside it; the text that is no JSON, which rankUp gets, must not
// switch anything off.
TEST_F(Analytics, AnEventThatTheHostHasDisabledIsNotSentAgain) {
    services::ScriptedHost strict;
    strict.Respond({200, "no JSON"});
    strict.Respond({200, R"({"send":true,"error":"disabled"})"}, "/kavu/mobile/selectHero");
    online.settings.analyticsUrl = strict.Url();
    // The first pass sends selectHero and rankUp, 2 requests. By the second pass the answer about
    // selectHero is known, so only rankUp goes out.
    for (const std::size_t sent : {2, 1}) {
        Reporter().SelectHero("H");
        Reporter().RankUp(2);
        Play("wait 0.1");
        // Taking the requests also empties the list; otherwise the second pass would count those
        // of the first again.
        EXPECT_EQ(strict.TakeRequests().size(), sent);
    }
}

TEST_F(Analytics, PurchasesInTheMenusAreReported) {
    // Enough for the purchases, and the base of an expected number: 20'000 less the hero's 1200
    // leaves the 18800 in the spend event.
    Profile().vezadoMoney = 20'000;
    CurrentPlayer().debugUnlockAllTowers = false;
    EnterHomeScreen();
    Arrived();
    Play("click HomeScreen/Heroes\nclick Heroes/Morvatha\nclick buyHeroButton\nclick HeroSplash/Continue");
    // The Escape returns to the home screen, where the next script looks for its Powers button.
    Play("click MorvathaFestiveSkin\nclick btnBuy\nexpect selectedText\nwait 1\nkey Escape");
    Play("click HomeScreen/Powers\nclick Buy");
    CurrentPlayer().ConsumeInstaTower("DartVezado", {2, 0, 0});  // there is no match that could tell its round
    // Order does not matter and further events are let through, such as those for the skin's
    // price. StartsWith leaves the later fields of an event open.
    EXPECT_THAT(
        Arrived(),
        IsSupersetOf({StartsWith("spendVezadoMoney: amount_spent=1200|spent_on=Hero:Morvatha|amount_left=18800"),
                      StartsWith("unlockHero: hero_name=Morvatha"), StartsWith("selectHero: hero_name=Morvatha"),
                      StartsWith("unlockHeroSkin: hero_name=Morvatha"),
                      StartsWith("getPower: power_name=RoadSpikes|quantity=1|mm_spent=40|gained_by=powerSelect")}));
}

// Plays two matches in one session, so that a tower remembered from the first would show up in the
// second, or under the wrong game_id.
TEST_F(Analytics, EachMatchReportsItsOwnTowersOnce) {
    // Runs frames until the round number moves on. There is no limit on the frames, so a round
    // that cannot end would hang the test here.
    const auto playRound = [&] {
        const int round = Bridge().GetCurrentRound();
        Bridge().StartRound();
        while (Bridge().GetCurrentRound() == round) stage->RunFrame();
    };
    for (const int game : {1, 2}) {
        Launch("Standard", "TownCentre");
        Play("move map:-24,30\nkey Q\nclick map:-24,30");
        EXPECT_THAT(Arrived(), Contains(StartsWith("startTrack: game_mode=Standard|resumed_game=no")));
        // The tower stands through two rounds, so reporting it again at the end of each would give
        // two events.
        playRound();
        playRound();
        // Times(1) is what makes this strict: a plain Contains would accept a duplicate.
        EXPECT_THAT(Arrived(),
                    Contains(StartsWith(fmt::format("placeTower: game_id={}|tower_name=DartVezado", game))).Times(1));
        // Quits after the two rounds, hence round_reached=2. The home screen has to be back before
        // the next pass can launch a match.
        InGame::instance->Quit();
        Play("expect HomeScreen\nwait 1");
        EXPECT_THAT(Arrived(), Contains(StartsWith(fmt::format(
                                   "endTrack: game_id={}|win_loss_quit=quit|was_freeplay=0|round_reached=2", game))));
    }
}

}  // namespace
}  // namespace app
