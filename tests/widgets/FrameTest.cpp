/*
 * Runs whole screens, walls, header and popups on a test stage and drives them as a player would,
 * with clicks, keys and waits. The fixture builds small screen documents around the real frame and
 * opens Home, and each test then navigates or shows popups. Callbacks add words to a shared trace,
 * whose order shows what was called and how often. Since transitions take time, the waits between
 * steps are part of what is tested.
 */
#include <gmock/gmock.h>

#include "engine/TestStage.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/script/Player.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "util/CapturedLog.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/Navigator.h"
#include "widgets/screens/WallAndHeader.h"

namespace widgets {
namespace {

const engine::Assets& Built() {
    // Built on first use and shared by the tests, because each fixture only reads it.
    static const engine::Assets assets(ASSET_FOLDER);
    return assets;
}

// The shipped header, wall and popups around screens that are nothing but their frame.
struct Screens : engine::StageTest {
    Screens() : StageTest(&Built(), "content") {
        AddScreen("MapSelectUI", "<with.CommonPanel backClicked='Navigator.CloseAndTransitionTo(Home)'/>");
        // The misspelt element is deliberate: it makes a document that exists but cannot be built.
        AddScreen("SettingsUI", "<Lable/>");
        AddScreen("OrchardUI", "<with.CommonPanel/>");
        AddScreen("ShelfUI", "<with.HandedScreen/>");
        AddScreen("BarnUI", R"(<with.CommonPanel backClicked='Navigator.CloseAndTransitionTo(Home)'/>
            <Dialog name='ask' active='false'><TextField name='field' box='w800 h120'/>
              <TextButton slot='buttons' name='no' text='Cancel'/><TextButton slot='buttons' name='keep' text='Keep'/>
            </Dialog><Dialog name='tell' active='false'/>)");
        Load(R"(<include file="ui/common.xml"/>
            <Canvas><with.Frame/><Object name="CommonForegroundScreenTarget"/>
              <Object name="mainMenuContainer"><Object name="MainMenu"><Object/>
                <ScreenTransition name="Home"><with.Animator states="Screen"/><with.Navigator/></ScreenTransition>
              </Object></Object>
              <include file="ui/frame/PopupHost.xml"/><Image name="block" solid="true"/></Canvas>)");
        home = ScreenTransition::LookupTransition("Home");
        home->Open();
        // Lets Home finish opening, so that a test does not begin inside a transition.
        RunFrames(30);
        stage.TakeDefects();  // of the keys in those documents: there are no text tables here
    }

    // In a folder that comes first, so that it stands in for the shipped one.
    void AddScreen(const std::string& name, const std::string& inside) {
        stage.GetDocuments().Library().Add("scenes/0/" + name + ".xml",
                                           "<d><include file='ui/common.xml'/><Canvas>"
                                           "<ScreenTransition name='" +
                                               name + "'><with.Animator states='Screen'/><with.Navigator/>" + inside +
                                               "</ScreenTransition></Canvas></d>");
    }
    // Runs the script lines in order and collects the answers that are not a plain ok. An empty
    // result therefore means that each step succeeded, and a failed expectation shows its own
    // message.
    std::string Play(std::vector<std::string_view> lines) {
        std::string answers;
        for (const std::string_view line : lines) {
            if (const std::string text = player.Run(line).text; text != "ok\n") answers += text;
        }
        return answers;
    }
    // Keeps the pointer and not a copy of the word, so pass string literals, which outlive the
    // callback.
    Callback Note(const char* word) {
        return [this, word] { trace += std::string(word) + " "; };
    }

    engine::script::Player player{stage};
    // Weak, so holding it here does not keep a closed screen alive.
    Weak<ScreenTransition> home;
    std::string trace;
};

TEST_F(Screens, AScreenLivesFromItsLoadToItsClose) {
    Weak<ScreenTransition> maps;
    // The callback runs once the new screen is loaded, not inside this call. By then Home is
    // inactive and input is free again.
    home->Get<Navigator>()->CloseAndTransitionToSeq("MapSelectUI", [&](ScreenTransition& screen) {
        maps = screen;
        EXPECT_FALSE(Frame::BlockedInput());
        EXPECT_FALSE(home->GetObject().IsActive());
    });
    // Input is blocked from the request until the screen has loaded, so a second click cannot
    // start another change.
    EXPECT_TRUE(Frame::BlockedInput());
    EXPECT_EQ(Play({"expect MapSelectUI", "key Escape"}), "");  // too early: it still moves
    EXPECT_TRUE(ScreenTransition::InTransition());
    EXPECT_EQ(Play({"wait 1", "expect bgImage0", "key Escape", "expect Home", "wait 1", "expect no bgImage0",
                    "expect no Header/back"}),
              "");
    // A closed screen that was loaded from its document is destroyed, which empties the weak
    // reference.
    EXPECT_FALSE(maps);
    EXPECT_EQ(ScreenTransition::TopScreen(), home.Get());
}

TEST_F(Screens, AScreenThatCannotBeLoadedLeavesTheOldOneUsable) {
    const util::CapturedLog log;
    // The callback must not run, since there is no screen to hand over. Afterwards the block on
    // input has to be lifted, or the player would be stuck on Home.
    home->Get<Navigator>()->CloseAndTransitionToSeq("SettingsUI", [](ScreenTransition&) { FAIL(); });
    RunFrames(30);
    EXPECT_EQ(log.CountOf("there is no class or template 'Lable'"), 1);
    EXPECT_FALSE(Frame::BlockedInput());
    EXPECT_EQ(ScreenTransition::TopScreen(), home.Get());
}

TEST_F(Screens, AScreenNeedsOnlyItsDocumentAndAWrongNameIsInTheLog) {
    home->Get<Navigator>()->CloseAndTransitionTo("OrchardUI");
    EXPECT_EQ(Play({"wait 1", "expect OrchardUI", "expect bgImage0"}), "");

    const util::CapturedLog log;
    // A wrong name leaves the current screen open and writes one message.
    ScreenTransition::LookupTransition("OrchardUI")->Get<Navigator>()->CloseAndTransitionTo("OrchadUI");
    EXPECT_EQ(Play({"wait 1", "expect OrchardUI"}), "");
    EXPECT_EQ(log.CountOf("there is no scene 'OrchadUI'"), 1);
}

TEST_F(Screens, AHandedScreenOpensOnlyForWhoHandsItSomething) {
    const util::CapturedLog log;
    home->Get<Navigator>()->CloseAndTransitionTo("ShelfUI");
    EXPECT_EQ(Play({"wait 1", "expect Home"}), "");
    EXPECT_EQ(log.CountOf("The screen 'ShelfUI' cannot be opened: whoever opens it has to hand it something"), 1);
    // Even an empty callback counts as handing something over; what matters is that there is one.
    home->Get<Navigator>()->CloseAndTransitionTo("ShelfUI", [](ScreenTransition&) {});
    EXPECT_EQ(Play({"wait 1", "expect ShelfUI"}), "");
}

TEST_F(Screens, OpeningOneThatClosesKeepsItOpen) {
    home->OnClosedCallback.Add([this](ScreenTransition&) { trace += "closed "; });
    home->Close();
    RunFrames(3);
    // Opening after three frames catches Home in the middle of closing. That closing must not
    // report itself as finished, so the trace ends with one "closed" from the later, completed
    // one.
    home->Open();
    RunFrames(60);
    home->CloseAfterDelay(false, 0.1f);
    // After six frames the delay is still running, and no transition has begun; the seventh starts
    // it.
    RunFrames(6);
    EXPECT_FALSE(ScreenTransition::InTransition());
    RunFrames(1);
    EXPECT_TRUE(home->IsClosing());
    RunFrames(60);
    EXPECT_EQ(trace, "closed ");
}

TEST_F(Screens, EachWayOfClosingEndsInItsOwnStateAndAnOverrideCountsOnce) {
    const Animator& animator = home->GetObject().Require<Animator>();
    home->OnOpenCallback.Add([this](ScreenTransition&) { trace += "opens "; });
    home->OnOpenedCallback.Add([this](ScreenTransition&) { trace += "opened "; });
    home->OnClosedCallback.Add([this](ScreenTransition&) { trace += "closed "; });
    // Each row gives the override, with -1 for none, the reClose flag and the resulting index. The
    // second row follows an override and still gets the usual 1, so the override was used up. In
    // the third, reClose wins over the override and gives 3.
    const std::tuple<int, bool, int> cases[] = {{2, false, 2}, {-1, false, 1}, {2, true, 3}};
    for (const auto& [ownIndex, reClose, index] : cases) {
        if (ownIndex != -1) {
            home->OverrideTransitionId = ownIndex;
            home->AlternativeClosedStateName = "ReOpen";
        }
        home->Close(reClose);
        EXPECT_EQ(animator.GetInteger("AnimationIndex"), index);
        RunFrames(30);
        home->ReOpen();
        RunFrames(30);
        // No "opens" appears: ReOpen reports that the screen has opened, but does not call
        // OnOpenCallback.
        EXPECT_EQ(std::exchange(trace, {}), "closed opened ") << index;
    }
}

TEST_F(Screens, TheLastWallAskedForCountsHoweverQuicklyTheyFollow) {
    // Eight frames are too few for a wall to finish changing. The empty name asks for no wall, so
    // both images must be gone in the end, whatever was still fading.
    for (const char* screen : {"MapSelectUI", "KnowledgeMainUI", ""}) {
        CommonBackgroundScreen::Show(screen);
        RunFrames(8);
    }
    EXPECT_EQ(Play({"wait 0.3", "expect no bgImage0 within 0", "expect no bgImage1 within 0"}), "");
}

TEST_F(Screens, APopupIsAnsweredOnceByButtonKeyBackgroundOrTime) {
    // The popup accepts a button or the background after one second and answers itself after
    // three.
    const PopupRequest question{.title = "Sure?",
                                .body = "Really?",
                                .okString = "Yes",
                                .okCallback = Note("ok"),
                                .cancelString = "No",
                                .cancelCallback = Note("cancel"),
                                .background = BackGround::Grey,
                                .autoHideDelay = 3,
                                .delayTillHideEnabled = 1,
                                .abandonedCallback = Note("abandoned")};
    // The cases build on each other. The first leaves its popup unanswered, because clicks and
    // Return come too early, so showing the next one reports "abandoned" before its own "ok". The
    // Return after the click in the second case adds nothing, since the popup has been answered.
    // When time runs out, the answer is "ok" and not "cancel".
    const std::pair<std::vector<std::string_view>, const char*> cases[] = {
        {{"click \"Yes\"", "click px:5,5", "key Return"}, ""},
        {{"wait 1", "check", "click \"Yes\"", "key Return"}, "abandoned ok "},
        {{"key Escape", "wait 0.5", "expect \"Sure?\" within 0", "key Escape"},
         "cancel "},  // the first may be what has opened it
        {{"wait 1", "click px:5,5"}, "cancel "},
        {{"wait 4", "expect no \"Sure?\" within 0"}, "ok "},
    };
    for (const auto& [lines, expected] : cases) {
        // The same request is shown again each time, so its callbacks have to work more than once.
        PopupScreen::instance->ShowPopup(question);
        EXPECT_EQ(Play(lines), "");
        EXPECT_EQ(std::exchange(trace, {}), expected);
    }
}

TEST_F(Screens, AGuidesPopupIsReadHoweverItIsClosedAndAnEventsHasOnlyTheButtonsItNames) {
    PopupScreen& host = *PopupScreen::instance;
    // With no cancel callback, Escape answers through okCallback, so a guide can count on being
    // told.
    host.ShowLargeTutorialPopup({.body = "Listen", .okCallback = Note("read")});
    EXPECT_FALSE(host.IsPopupActive());  // it has no background
    EXPECT_EQ(Play({"wait 1", "expect tutorialLargePopup/sheet \"Listen\"", "key Escape"}), "");

    // No okString is given, so the popup has no ok button at all.
    host.ShowEventPopup({.title = "News", .cancelString = "Later", .cancelCallback = Note("later")}, 99);
    EXPECT_EQ(Play({"wait 1", "expect no eventPopup/ok", "click \"Later\""}), "");
    EXPECT_EQ(trace, "read later ");
}

TEST_F(Screens, AnAnsweredPopupLeavesItsBackgroundAndItsKeysToTheOneBelow) {
    PopupScreen& host = *PopupScreen::instance;
    host.ShowEventPopup({.okString = "Fine", .okCallback = Note("news"), .background = BackGround::Grey}, 99);
    host.ShowPopup({.body = "Sure?", .okCallback = Note("ok"), .background = BackGround::Grey});
    // The first Return answers the upper popup. The lower one still needs the background, so the
    // host stays active until the second Return.
    EXPECT_EQ(Play({"wait 1", "key Return", "wait 1"}), "");
    EXPECT_TRUE(host.IsPopupActive());
    EXPECT_EQ(Play({"key Return", "wait 1"}), "");
    EXPECT_FALSE(host.IsPopupActive());
    EXPECT_EQ(trace, "ok news ");
}

TEST_F(Screens, ADoubleClickBesideAPopupDoesNotCloseWhatItHasOpened) {
    PopupScreen::instance->ShowPopup({.body = "Sure?", .okCallback = Note("ok"), .background = BackGround::Grey});
    // The second click of a double click arrives just after the popup appeared and must not answer
    // it. Later the same click does, and with no cancel callback it counts as "ok".
    EXPECT_EQ(Play({"click px:5,5", "wait 0.3", "expect \"Sure?\" within 0"}), "");
    EXPECT_EQ(Play({"click px:5,5"}), "");
    EXPECT_EQ(trace, "ok ");
}

TEST_F(Screens, TheEscapeThatClosesAPopupDoesNothingElse) {
    CommonForegroundScreen::Show({.showBackButton = true, .backClickedCallback = Note("back")});
    PopupScreen::instance->ShowPopup({.body = "Hello", .okCallback = Note("ok"), .background = BackGround::Clear});
    // The two Escapes follow each other directly. The first is used up by the popup, and the
    // second reaches the back button below it, so each key press has one effect.
    Play({"wait 0.1", "key Escape", "key Escape"});
    EXPECT_EQ(trace, "ok back ");
}

TEST_F(Screens, TheKeysAreForTheDialogThatIsOpen) {
    home->Get<Navigator>()->CloseAndTransitionTo("BarnUI");
    ASSERT_EQ(Play({"wait 1", "expect BarnUI"}), "");
    const Object& screen = ScreenTransition::LookupTransition("BarnUI")->GetObject();
    // Both dialogs start inactive, so they are looked up from the screen's object and switched on
    // by the test.
    Object &ask = *VistaHelpers::FindObject(screen, "ask"), &tell = *VistaHelpers::FindObject(screen, "tell");
    VistaHelpers::FindObject(ask, "keep")->Require<Button>().onClick.Add([this] { trace += "keep "; });
    // Cancel only hides the dialog because this handler does so; the button does nothing by itself
    // here.
    VistaHelpers::FindObject(ask, "no")->Require<Button>().onClick.Add([&] { ask.SetActive(false); });

    ask.SetActive(true);
    // The text reaches the field without a click on it, and Return presses the button named keep.
    EXPECT_EQ(Play({"wait 0", "type \"Bo\"", "expect field \"Bo\"", "key Return"}), "");
    EXPECT_EQ(trace, "keep ");
    // Escape works as Cancel even while the text field has the focus.
    EXPECT_EQ(Play({"click field", "key Escape", "expect no ask"}), "");
    tell.SetActive(true);
    // A dialog without buttons is closed by Escape directly, and the screen below stays. Only the
    // next Escape goes to the screen's back button and leads Home.
    EXPECT_EQ(Play({"wait 0", "key Escape", "expect no tell", "wait 1", "expect BarnUI", "key Escape", "expect Home"}),
              "");
}

}  // namespace
}  // namespace widgets
