/*
 * Plays the challenge editor through its screens and checks three things: that edits reach the
 * profile, that shared codes load again, and that a match follows the chosen rules. The helpers
 * build on one another: OpenOwnChallenge() opens the editor, Edit() works its controls, Share()
 * obtains a code, and AskForCode() with Load() enter it as another player would. PlayAsFriend()
 * runs that whole path and leaves a match running for the measuring helpers. The state that tests
 * prepare or inspect lies in Profile(): the edited challenge, its win under "UCDC" and its
 * submitted code.
 */
#include <gmock/gmock.h>

#include <fmt/format.h>

#include "app/RunningOnline.h"
#include "app/game/InGame.h"
#include "app/live/ChallengeEditorPlay.h"
#include "app/menus/MainMenu.h"
#include "json/Json.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "player/MapSaveDataModel.h"
#include "player/events/ChallengeCode.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/units/Quorb.h"

namespace app {
namespace {

struct Editor : RunningOnline {
    void SetUp() override {
        RunningOnline::SetUp();
        LogIn("ann@example.org");
        // Marked as seen, so that these popups do not open over the controls that the scripts
        // click.
        for (const char* popup : {"ft_ceramicquorbs", "ft_rozuclassquorbs", "ft_powers"})
            CurrentPlayer().SeenEvent(popup);
        EnterHomeScreen();
    }

    void OpenOwnChallenge() {
        ChallengeEditorPlay::OpenFrom(MainMenu::instance->HomeUiScreen(), true);
        Play("expect modChalBtn\nexpect no isRaceToggle");
    }
    // Only doneBtn takes the changes over, and the share button shows that the editor's main
    // screen is back. It does not fit edits that bring up a question, which the tests play step by
    // step.
    void Edit(std::string_view controls) {
        Play(fmt::format("click modChalBtn\n{}\nclick doneBtn\nexpect shareBtn", controls));
    }

    // The proof that it can be won.
    static void NoteWin() {
        const auto attempt = std::make_shared<player::MapSaveDataModel>();
        attempt->round = 61;
        // The tests that ask whether the win survived an edit look for this key.
        Profile().savedMaps["UCDC"] = attempt;
    }
    // Calls the service directly and not through the share button, so a challenge can be shared
    // here without NoteWin().
    std::string Share() {
        const player::ShareResult shared = loop.Await(player::ShareChallenge(&context, Profile().challengeEditorModel));
        EXPECT_EQ(shared.result, player::ChallengeResult::done);
        return shared.code;
    }
    void AskForCode() { Play("wait 1\nkey Escape\nclick ChallengeEditorMain/playBtn\nexpect codeInput\nwait 1"); }
    // Ctrl+A selects what is in the field, so that a second code replaces the first and is not
    // appended to it.
    void Load(const std::string& code) { Play("click codeInput\nkey Ctrl+A\ntype \"" + code + "\"\nclick goBtn"); }

    // The maker's own match has neither powers nor continues, whatever he has chosen.
    void PlayAsFriend(std::string_view controls) {
        // Knowledge with an effect that can be measured: 75 more cash at the start, unless the
        // challenge turns it off.
        Profile().acquiredKnowledge = {"NestEgg"};
        OpenOwnChallenge();
        // Map and difficulty are fixed because the tower positions and the expected cash depend on
        // them.
        Edit(fmt::format("click mapBtn\nclick TownCentre\nclick difficulty\nclick \"Easy\"\n{}", controls));
        const std::string code = Share();
        AskForCode();
        Load(code);
        Play("click playBtn\nexpect pauseButton\nwait 2");
    }

    struct Walker {
        float health, distance, size;
    };
    // After a second on the road, alone.
    Walker Watch(Text unit) {
        const auto emission = models::Make<models::QuorbEmissionModel>("", [&](auto& made) { made.quorb = unit; });
        Bridge().SpawnQuorbs({emission}, 1, 0);
        // A few ticks let the quorb appear before it is measured. What it travels in them is taken
        // off through the start value.
        TicksIn(5);
        // Takes the first quorb there is, so the road must be empty before; that is why this
        // function clears it again at its end.
        const simulation::Quorb& quorb = *Bridge().GetQuorbFromId(Bridge().GetAllQuorbs().at(0).id);
        const float start = quorb.distanceTraveled;
        TicksIn(59);
        // Copied out before the clearing below, which ends the quorb that the reference points to.
        const Walker seen{quorb.health, quorb.distanceTraveled - start,
                          quorb.entity->GetBehavior<simulation::DisplayBehavior>()->node.Scale().x};
        Bridge().ClearQuorbs();
        TicksIn(1);
        return seen;
    }
    // The model's speed is the distance covered in a second, so over one second the distance is
    // speed times factor. The distance gets a small tolerance, while health has to match exactly.
    void ExpectUnit(Text unit, float speedFactor, float healthFactor) {
        const models::QuorbModel& usual = *GameData().quorbsByName.Find(unit);
        const Walker seen = Watch(unit);
        EXPECT_NEAR(seen.distance, usual.speed * speedFactor, 0.01) << unit.View();
        EXPECT_EQ(seen.health, usual.maxHealth * healthFactor) << unit.View();
    }

    // `answer` is "refused" where the match allows only one.
    std::size_t TowersAfterPlacingTwo(const char* answer = "") {
        // The answer is appended to the move step of the second tower only, as the first one is
        // allowed in either case.
        for (const auto& place : {std::string("-24,30"), fmt::format("-24,48 {}", answer)})
            Play(fmt::format("press Shop/DartVezado\nmove map:{}\nwait 0.1\nrelease\nwait 0.5", place));
        Play("click map:-100,0 right");
        return Bridge().GetAllTowers().size();
    }
    std::size_t TowersAfterSellingOne() {
        // Waiting for Sell proves that the tower is selected, so an unchanged count afterwards
        // means that selling was refused and not that the click missed.
        Play("click map:-24,30\nexpect Sell\nkey Backspace\nwait 0.5");
        return Bridge().GetAllTowers().size();
    }
    static float LivesAfterHealing() {
        // Goes through the simulation, whose SetHealth keeps to the match's maximum, and reads
        // back what remained: from 100 lives it gives 150, or 120 where that is the limit.
        const_cast<simulation::Simulation&>(Bridge().GetSim()).SetHealth(Bridge().GetHealth() + 50);
        return Bridge().GetHealth();
    }
};

// The counterpart of the next test: the same measurements with only the lives typed in, so factors
// of 1, both towers and all offers are expected.
TEST_F(Editor, ControlsThatAreLeftAloneChangeNothing) {
    PlayAsFriend("click Lives/input\ntype \"100\"");
    // The 75 come from the knowledge that PlayAsFriend() sets.
    EXPECT_EQ(Bridge().GetCash(), GameData().cash + 75);
    EXPECT_EQ(LivesAfterHealing(), 150);
    for (const char* unit : {"Red", "Ceramic", "Rozu"}) ExpectUnit(unit, 1, 1);
    EXPECT_EQ(TowersAfterPlacingTwo(), 2u);
    EXPECT_EQ(TowersAfterSellingOne(), 1u);
    Play("click Shop/Powers\nexpect PowersMenu/CashDrop");
    Bridge().SetHealth(0);
    Play("expect defeat/continueButton");
}

TEST_F(Editor, EveryControlChangesTheMatchAsItSays) {
    // Sliders are clicked near their ends, which gives their limits: 3 for the general speed, 5
    // for ceramic health, and 0.25 for both of the rozu ones.
    PlayAsFriend(R"(click Lives/input
type "100"
click MaxLives/input
type "120"
click MaxTowers/input
type "1"
click quorbSpeed/slider@0.999,0.5
click rozuSpeed/slider@0.001,0.5
click ceramicHealth/slider@0.999,0.5
click rozuHealth/slider@0.001,0.5
click mkToggle
click sellingToggle
click powersToggle
click continuesToggle)");
    // No 75 on top, since the knowledge is switched off.
    EXPECT_EQ(Bridge().GetCash(), GameData().cash);
    EXPECT_EQ(LivesAfterHealing(), 120);
    // Red follows the general speed slider, and its health has no control that was moved here.
    ExpectUnit("Red", 3, 1);
    ExpectUnit("Ceramic", 3, 5);
    // Rozu has its own speed slider, so the general factor of 3 must not reach it.
    ExpectUnit("Rozu", 0.25f, 0.25f);
    EXPECT_EQ(TowersAfterPlacingTwo("refused"), 1u);
    // One tower stood and one still stands, as selling is off.
    EXPECT_EQ(TowersAfterSellingOne(), 1u);
    Play("click Shop/Powers\nwait 1\nexpect no PowersMenu/CashDrop");
    Bridge().SetHealth(0);
    Play("expect defeat/home\nexpect no defeat/continueButton");
}

TEST_F(Editor, TheThreeExtrasChangeTheNextMatch) {
    // The extras have to be owned before their switches can be used.
    Profile().purchase.purchasedDoubleCashMode = Profile().unlockedBigQuorbs = Profile().unlockedSmallQuorbs = true;
    const auto launchAfter = [this](std::string_view switches) {
        // One Escape leaves the extras and the other the settings, so that Launch() starts from
        // the home screen.
        Play(fmt::format("click Settings\nclick Extras\n{}\nkey Escape\nwait 1\nkey Escape\nwait 1", switches));
        Launch();
    };
    const auto leave = [this] { Play("key Escape\nclick homeButton\nexpect HomeScreen\nwait 1"); };
    // Touches no switch, which gives the usual cash and size to compare the later matches with.
    launchAfter("wait 1");
    const double cash = Bridge().GetCash();
    const float size = Watch("Red").size;
    leave();

    launchAfter("click doubleCashPanel/toggle\nclick bigQuorbsPanel/toggle");
    EXPECT_EQ(Bridge().GetCash(), 2 * cash);
    EXPECT_TRUE(Bridge().DoublePopCash());
    EXPECT_FLOAT_EQ(Watch("Red").size, 2 * size);
    leave();

    // The switches keep their position between matches, so the first two clicks turn double cash
    // and big quorbs off again before the small ones are turned on.
    launchAfter("click doubleCashPanel/toggle\nclick bigQuorbsPanel/toggle\nclick smallQuorbsPanel/toggle");
    EXPECT_EQ(Bridge().GetCash(), cash);
    EXPECT_FLOAT_EQ(Watch("Red").size, size / 2);
}

// Whenever the profile is saved, its win and its code belong to its challenge. Friends are told the new name by a new
// code, but it does not have to be won again.
TEST_F(Editor, TheProfileTakesAChangeOnlyTogetherWithTheLossOfTheCodeAndMaybeOfTheWin) {
    OpenOwnChallenge();
    NoteWin();
    Profile().submittedChallengeEditorID = "ABCDEFG";
    // Opening the editor and leaving it with done, without a change, must not cost the code.
    Edit("wait 0.5");
    EXPECT_EQ(Profile().submittedChallengeEditorID, "ABCDEFG");
    Edit("click chalName\nkey Ctrl+A\ntype \"Renamed\"");
    EXPECT_EQ(Profile().challengeEditorModel->name, "Renamed");
    EXPECT_FALSE(Profile().submittedChallengeEditorID);
    EXPECT_TRUE(Profile().savedMaps.Contains("UCDC"));

    // Random values and typed cash stay in the editor's own copy: until done is clicked, the
    // profile's challenge must read exactly as in this snapshot.
    const std::string won = json::Write(*Profile().challengeEditorModel);
    Play("click modChalBtn\nclick randomBtn\nclick Cash/input\ntype \"5\"\nkey Return");
    EXPECT_EQ(json::Write(*Profile().challengeEditorModel), won);
    // Unlike the renaming, this change costs the win, so the editor asks first and the popup has
    // to be confirmed.
    Play("click doneBtn\nclick okPopup/ok");
    EXPECT_EQ(Profile().challengeEditorModel->startRules.cash, 5);
    EXPECT_FALSE(Profile().savedMaps.Contains("UCDC"));
    EXPECT_FALSE(Profile().submittedChallengeEditorID);
}

// As chance draws them.
TEST_F(Editor, FactorsBetweenTwoPercentsAreShownRoundedAndKept) {
    OpenOwnChallenge();
    NoteWin();
    player::QuorbModifiers& units = Profile().challengeEditorModel->quorbModifiers;
    units.speedMultiplier = 0.625f;
    units.rozuSpeedMultiplier = 0.635f;
    // 62.5 is shown as 62 and 63.5 as 64, so a half goes to the even number. The shown text must
    // not be written back: 0.62 in place of 0.625 would count as a change and lose the win.
    Edit("expect quorbSpeed/percent \"62%\"\nexpect rozuSpeed/percent \"64%\"");
    EXPECT_EQ(units.speedMultiplier, 0.625f);
    EXPECT_EQ(units.rozuSpeedMultiplier, 0.635f);
    EXPECT_TRUE(Profile().savedMaps.Contains("UCDC"));
}

TEST_F(Editor, ARefusedNameOrAHostThatIsGoneIsToldAndLeavesTheScreenUsable) {
    OpenOwnChallenge();
    NoteWin();
    // The editor accepts the name; it is refused only when the challenge is shared.
    Edit("click chalName\nkey Ctrl+A\ntype \"Shit creek\"");
    Play("click shareBtn\nexpect \"" + GetText("InappropriateChallengeName") + "\"\nclick okPopup/ok");
    Edit("click chalName\nkey Ctrl+A\ntype \"Mill creek\"");

    // The same message is expected from sharing, submitting and loading, and clicking it away has
    // to leave each screen ready for another try.
    const std::string dismiss = "expect \"" + GetText("Requires internet connection") + "\"\nclick \"OK\"";
    host.Stop();
    Play("click shareBtn\n" + dismiss + "\nexpect no codePanel");
    // A failed attempt is not counted. At the end the count is 1, for the one share that got
    // through.
    EXPECT_EQ(Profile().challengesShared, 0);
    host.Start();
    Play("click shareBtn\nwait 1\nclick copyBtn");
    const std::string code = device.clipboard;
    EXPECT_TRUE(player::IsChallengeCode(code));

    host.Stop();
    Play("click submitBtn\nclick difficultyToggles/Easy\nclick formSubmitBtn\n" + dismiss);
    EXPECT_FALSE(Profile().submittedForReview);
    Play("click formBackBtn\nclick codeBackBtn\nwait 1");
    AskForCode();
    Load(code);
    Play(dismiss);
    host.Start();
    // The code is still in its field, so a click is enough to try again.
    Play("click goBtn\nexpect mapName \"Mill creek\"");
    EXPECT_EQ(Profile().challengesShared, 1);
}

TEST_F(Editor, AHostThatDoesNotKnowTheCodeGivesANewOne) {
    OpenOwnChallenge();
    NoteWin();
    Edit("wait 0.1");
    // Returns the code as a player gets it, by way of the clipboard, and goes back so that it can
    // be called again.
    const auto shownCode = [this] {
        Play("click shareBtn\nwait 1\nclick copyBtn\nwait 1\nclick codeBackBtn\nwait 1");
        return device.clipboard;
    };
    const std::string code = shownCode();
    EXPECT_EQ(shownCode(), code);
    // The profile still holds its code, but the host no longer knows it. Sharing has to notice
    // this and obtain one that can be loaded.
    host->database.Run("DELETE FROM challenges");
    EXPECT_NE(shownCode(), code);
    EXPECT_EQ(loop.Await(player::LoadChallengeDetails(&context, device.clipboard)).result,
              player::ChallengeResult::done);
}

TEST_F(Editor, ChallengesOfOtherVersionsOrWithWhatTheGameLacks) {
    OpenOwnChallenge();
    // A reference to the profile's own challenge, so the changes below add up and go straight into
    // the next Share().
    player::DailyChallengeModel& own = *Profile().challengeEditorModel;
    const auto shareAs = [this](std::string version) {
        // After the swap the parameter holds the real version, which is put back once the
        // challenge has been shared under the other one.
        std::swap(online.application.version, version);
        const std::string code = Share();
        online.application.version = version;
        return code;
    };
    const std::string newer = shareAs("99.0");
    own.map = "Atlantis";
    own.towers = {{"Catapult", -1}};
    const std::string older = shareAs("0.1");
    own.mode = "Sandbox";
    const std::string forged = Share();

    AskForCode();
    const auto expectPopup = [this](const std::string& text) { Play("expect \"" + text + "\"\nclick okPopup/ok"); };
    Load(newer);
    expectPopup(GetText("EditorNewerVersion"));
    // Shared under the current version, so there is no age to explain what the game lacks: it is
    // an error and nothing is loaded.
    Load(forged);
    expectPopup(GetText("EditorLoadError"));
    EXPECT_FALSE(Profile().loadedUserChallengeModel);
    Load(older);
    expectPopup(context.texts.Format("EditorOlderVersion", "0.1"));
    // The older challenge does load. Its unknown map is replaced by one that exists, while its
    // unknown tower keeps it from being played.
    EXPECT_EQ(Profile().loadedUserChallengeModel->map, "DevaVorod");
    Play("expect lockReason \"" + GetText("Challenge Towers Locked") + "\"\ncheck");
    Play("press playBtn refused\nexpect lockedMessagePanel\nrelease\nwait 1\nexpect no pauseButton");
}

TEST_F(Editor, AMatchSurvivesNumbersThatNoEditorWrites) {
    OpenOwnChallenge();
    AskForCode();
    // Lives above their maximum, the smallest int as cash and as seed, and factors near both ends
    // of what a float can hold: multiplying 1e38 by 4 already overflows to infinity.
    for (const char* forged : {R"("startRules": {"lives": 5, "maxLives": 1, "cash": -2147483648, "round": 0})",
                               R"("quorbModifiers": {"speedMultiplier": 1e38, "healthMultipliers": {"quorbs": 1e38}})",
                               R"("quorbModifiers": {"speedMultiplier": 1e-44}, "seed": -2147483648)"}) {
        SCOPED_TRACE(forged);
        // Sent directly, as the editor's controls could not produce such values. The rest of the
        // challenge is ordinary, apart from the tower's maximum, which is the largest int.
        const auto dcm = json::Read<std::shared_ptr<player::DailyChallengeModel>>(
            R"({"mode": "Standard", "difficulty": "Easy", "map": "TownCentre",
                "towers": [{"tower": "DartVezado", "max": 2147483647}], )" +
            std::string(forged) + "}");
        Load(loop.Await(player::ShareChallenge(&context, dcm)).code);
        // A popup may or may not come up for a given challenge, hence the "maybe". The 20 seconds
        // give the numbers time to take effect in a running match.
        Play(
            "click titledOkCancelPopup/ok maybe\nexpect no codePanel\nclick playBtn\nexpect pauseButton\nwait 2\nkey Space\nwait 20");
        EXPECT_TRUE(Bridge().HasGameStarted());
        InGame::instance->Quit();
        // Back to the code field, where the next pass begins.
        Play("expect enterChalCodeBtn within 20\nwait 1\nclick enterChalCodeBtn\nexpect codeInput\nwait 1");
    }
}

}  // namespace
}  // namespace app
