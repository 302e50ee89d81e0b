/*
 * Plays small documents of controls with script lines and compares the player's answers, the
 * actions that were called and the resulting state. Show builds the document under a canvas with a
 * Diary and runs a frame; Play sends lines to the script player and gathers what is not plain
 * success; Written hands over what the controls' actions noted. The first tests try buttons,
 * toggles, sliders, fields, lists and layout, the next ones the check command that looks for
 * defects on the screen, and the last ones the player's advice when a line fails.
 */
#include <gmock/gmock.h>

#include "engine/BuiltAssets.h"
#include "engine/Input.h"
#include "engine/TestStage.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/script/Player.h"
#include "engine/ui/Groups.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "util/CapturedLog.h"

// The controls are played as a person would, which tries the script player too.
namespace engine {
namespace {

using testing::HasSubstr;

// Actions for the controls to call: one leaves a trace, one throws and one reports a refusal as
// the game would. An action written without brackets, as in change="Diary.Write", is given the new
// value of the control.
struct Diary : Component {
    COMPONENT(Diary, Component)
    void Write(std::string_view what) { text += std::string(what) + " "; }
    void Break() { throw std::runtime_error("broken"); }
    void Refuse() { Input::Current().onRefused.Raise("not there"); }
    std::string text;
};
DEFINE_COMPONENT(Diary) {
    ACTION(Write);
    ACTION(Break);
    ACTION(Refuse);
}

struct Controls : StageTest {
    Controls() : StageTest(&BuiltAssets(), "content") {}

    void Show(const std::string& objects) {
        root = Load("<include file='ui/styles.xml'/><Canvas><with.Diary/>\n" + objects + "</Canvas>");
        RunFrames();
    }
    // The answers, without those that are only "ok".
    std::string Play(std::initializer_list<std::string_view> lines) {
        std::string answers;
        for (const std::string_view line : lines) {
            // Only an answer of exactly "ok" is dropped. The list that the controls command prints
            // keeps the "ok" at its end, which is why it stands in some expectations.
            if (const std::string text = player.Run(line).text; text != "ok\n") answers += text;
        }
        return answers;
    }
    template <class T>
    T& The(std::string_view name) {
        // The object must exist, since the result of the search is dereferenced unchecked.
        return VistaHelpers::FindObject(*root, name)->Require<T>();
    }
    // Empties the diary as it reads it, so the next call tells only of what happened since.
    std::string Written() { return std::exchange(root->Require<Diary>().text, {}); }

    script::Player player{stage};
    Weak<Object> root;
};

TEST_F(Controls, AClickNeedsDownAndUpOnTheUppermostControl) {
    Show(R"x(<Button name="low" click="Diary.Write(low)"/>
             <Button name="ok" click="Diary.Write(ok)" box="w400 h200"><Label name="word" text="OK"/></Button>
             <Button name="off" interactable="false" click="Diary.Write(off)" box="l0 w400 h200"/>)x");
    // A disabled button calls no click action but still gets the pointer's events, hence "up" and
    // no "off" in the diary.
    The<Button>("off").OnPointerUpEvent.Add([this] { root->Require<Diary>().Write("up"); });
    EXPECT_EQ(Play({"click \"OK\"", "click off refused", "press ok", "move px:900,10", "release", "click ok right",
                    "click low@0.9,0.9"}),
              "");
    // The press on ok that was released elsewhere and the click with the right button left no
    // trace. The last click lands on low because ok does not reach that corner.
    EXPECT_EQ(Written(), "ok up low ");
    // The middle of low is under ok, so the answer names the cover and also a point of low that is
    // still free.
    EXPECT_EQ(Play({"click low within 0.1", "controls"}),
              "failed: low is covered by ok (test.xml:3): write low@0.2,0.5\n  ok on\n  off disabled\nok\n");
    // A name in quotes and a text without them are the two ways to mix up objects and texts; each
    // gets its own advice.
    EXPECT_EQ(Play({"click \"ok\" within 0.1", "click OK within 0.1"}),
              "failed: \"ok\" is not shown: quotes are for texts, and this is an object's name\n"
              "failed: there is no 'OK': there is only the text \"OK\", which needs quotes\n");
}

TEST_F(Controls, AQuickClickIsSeenByWhoPolls) {
    // Both events wait for the same frame, yet the press is seen in the first frame, at its own
    // position, and the release only in the next. Otherwise code that asks once a frame would miss
    // the click.
    device.pending = {{InputEvent::Kind::pointerDown, {5, 5}}, {InputEvent::Kind::pointerUp, {9, 9}}};
    RunFrames();
    EXPECT_TRUE(stage.GetInput().IsHeld(PointerButton::left));
    EXPECT_EQ(stage.GetInput().PointerPosition(), (Vector2{5, 5}));
    RunFrames();
    EXPECT_TRUE(stage.GetInput().WasReleased(PointerButton::left));
}

TEST_F(Controls, AGroupKeepsOneToggleOnAndTellsOnlyOfChanges) {
    Show(R"x(<Row name="tabs"><with.ToggleGroup/>
               <Toggle name="a" group="tabs" isOn="true" change="Diary.Write(a); Diary.Write"/>
               <Toggle name="b" group="tabs" change="Diary.Write(b); Diary.Write"/></Row>)x");
    // Clicking the toggle that is already on changes nothing, as the group keeps one on.
    EXPECT_EQ(Play({"click a", "click b", "controls"}), "  tabs/a off\n  tabs/b on\nok\n");
    The<Toggle>("b").SetOn(true);
    The<ToggleGroup>("tabs").SetAllOff();
    // Neither the click on a nor SetOn(true) on b, which was on already, is told. SetAllOff may
    // leave the group with none on, and that change is told.
    EXPECT_EQ(Written(), "a false b true b false ");
    EXPECT_EQ(The<ToggleGroup>("tabs").FirstActive(), nullptr);
}

TEST_F(Controls, AToggleWithoutALookForOnFadesWhileItIsOff) {
    Show(R"x(<Row name="tabs"><with.ToggleGroup/><Toggle name="a" group="tabs" isOn="true"><Image name="one"/></Toggle>
             <Toggle name="b" group="tabs"><Animator name="face"><state when="Touch=0"/><Image name="two"/></Animator></Toggle>
             <Toggle name="c" group="tabs"><Image name="mark"/><Image name="three"/></Toggle>
             <Toggle name="d" group="tabs"><Animator><state when="On=0"/><Image name="four"/></Animator></Toggle></Row>)x");
    const auto alpha = [&](std::string_view name) { return AlphaOf(*VistaHelpers::FindObject(*root, name)); };
    // Only b fades among those that are off: its animator listens to Touch and not to On. The
    // image named mark in c and the state on On in d count as a look of their own.
    EXPECT_EQ((std::array{alpha("one"), alpha("two"), alpha("three"), alpha("four")}),
              (std::array{1.0f, 0.5f, 1.0f, 1.0f}));
    Play({"click b"});
    EXPECT_EQ((std::array{alpha("one"), alpha("two")}), (std::array{0.5f, 1.0f}));
}

TEST_F(Controls, SlidersAndDropdownsStayWithinWhatTheyHave) {
    Show(R"x(<Slider name="s" max="10" wholeNumbers="true" change="Diary.Write" box="t0 h100"/>
             <Dropdown name="d" options="one, two" change="Diary.Write" box="w600 h100"><Label name="caption"/>
               <Column name="list" active="false" box="t100% h300"><Button name="item" active="false" box="h100"><Label/></Button></Column>
             </Dropdown>)x");
    EXPECT_EQ(Play({"press s@0.31,0.5", "move px:5000,0", "release", "click d", "click \"two\"", "expect d \"two\"",
                    "expect no list"}),
              "");
    The<Slider>("s").SetRange(0, 4);
    The<Dropdown>("d").SetOptions({"only"});
    // 0.31 of 10 rounds to 3, and far to the right the value stops at 10. The choice of "two" is
    // index 1. The smaller range then pulls 10 down to 4, and with a single option left, index 1
    // is gone and becomes -1.
    EXPECT_EQ(Written(), "3 10 1 4 -1 ");
}

TEST_F(Controls, AFieldHasTheKeysWhileItIsEdited) {
    Show(
        R"x(<InputField name="f" text="old" limit="5" endEdit="Diary.Write" box="w800 h100"><Label name="line"/></InputField>
             <InputField name="n" content="integer" box="t0 h100"><Label name="line"/></InputField>)x");
    EXPECT_EQ(Play({"type \"x\""}), "failed: no field is in focus\n");
    // The typed text takes the place of "old" and is cut to five characters, not bytes: <b>äö.
    // Left and Backspace then delete the ä before the caret. The tag is kept as plain characters.
    EXPECT_EQ(Play({"click f", "type \"<b>äöü\"", "key Left", "key Backspace", "expect f \"<b>ö\"", "keydown Escape"}),
              "");
    // The field used up this Escape to end the editing, so the game does not see it as pressed.
    EXPECT_FALSE(stage.GetInput().WasPressed(Key::Escape));
    EXPECT_EQ(Written(), "<b>ö ");
    device.clipboard = "-1x2-";
    // An integer field drops the x and the second minus from the pasted text, and refuses a digit
    // before the sign. The click beside it ends the editing, after which Q reaches the game again.
    EXPECT_EQ(
        Play({"click n", "key Ctrl+V", "key Home", "type \"7\"", "click px:5,900", "expect n \"-12\"", "keydown Q"}),
        "");
    EXPECT_TRUE(stage.GetInput().WasPressed(Key::Q));
}

TEST_F(Controls, AListScrollsByWheelAndDragAndIsClickedWhereverItIs) {
    Show(R"x(<ScrollView name="view" box="w1000 h600"><Column name="content" fit="true" box="t0 h0">
               <repeat i="1..10"><Button name="row$(i)" click="Diary.Write($(i))" box="h200"/></repeat>
             </Column></ScrollView>)x");
    ScrollView& view = The<ScrollView>("view");
    // Ten rows of 200 make 2000, of which the view shows 600.
    EXPECT_EQ(view.Range(), 1400);
    EXPECT_EQ(Play({"wheel view 2", "wait 1"}), "");
    EXPECT_NEAR(view.Offset(), 480, 0.01);
    EXPECT_EQ(Play({"press px:960,600", "move px:960,500", "wait 1", "release", "wait 1"}), "");
    EXPECT_NEAR(view.Offset(), 680, 0.01);                     // two units a pixel
    EXPECT_EQ(Play({"click px:960,800", "click row10"}), "");  // the first is where the list is clipped
    // 0 is the end of the list: to click row10, the player scrolled down to it first.
    EXPECT_EQ(view.NormalizedPosition(), 0);
    // The drag began on the rows too, but no row took it for a click.
    EXPECT_EQ(Written(), "10 ");
}

TEST_F(Controls, TheThumbOfAScrollBarStaysWhereItIsHeld) {
    Show(R"x(<ScrollView name="view" box="w1000 h600"><Object name="content" box="t0 h2000"/></ScrollView>
             <ScrollBar view="../view" box="r0 w40"><Object><Object name="thumb"/></Object></ScrollBar>)x");
    const ScrollView& view = The<ScrollView>("view");  // the thumb is 324 of 1080 pixels long
    Play({"press px:1910,100"});
    // Pixel 100 lies on the thumb, which starts at the top, so taking hold of it moves nothing.
    EXPECT_EQ(view.Offset(), 0);
    Play({"move px:1910,208", "release"});
    // The thumb can travel 1080 - 324 = 756 pixels for a range of 1400 units, so 108 pixels make
    // 200.
    EXPECT_NEAR(view.Offset(), 200, 0.1);
    Play({"press px:1910,702"});  // beside it: its middle comes there
    // With its middle at 702 the thumb begins at 540, and 540 / 756 * 1400 = 1000.
    EXPECT_NEAR(view.Offset(), 1000, 0.1);
}

TEST_F(Controls, GroupsPlaceTheirActiveChildrenWheneverARectangleIsRead) {
    Show(R"x(<Row name="row" gap="10" padding="20" box="l0 b0 w1000 h100">
               <Object name="a" box="w100"/><Object name="rest"/><Object name="gone" active="false" box="w300"/></Row>
             <Grid name="grid" cell="100 50" gap="10" justify="start" fit="true" box="l0 t0 w230 h0"><Object/><Object/><Object name="c"/></Grid>)x");
    // World rectangles are in pixels, two units each; scaling by 2 gives the units the boxes are
    // written in.
    const auto rectOf = [&](std::string_view name) {
        return Affine::Scale({2, 2}).Around(VistaHelpers::FindObject(*root, name)->WorldRect());
    };
    // Inside the padding there are 960 units; a takes 100 and the gap 10, which leaves 850 for the
    // child without a width. Inactive children take neither room nor a gap.
    EXPECT_EQ(rectOf("rest"), (Rect{130, 0, 850, 100}));
    VistaHelpers::FindObject(*root, "gone")->SetActive(true);
    // 300 and one more gap are gone from the 850, with no frame run in between.
    EXPECT_EQ(rectOf("rest"), (Rect{130, 0, 540, 100}));
    // Two cells and a gap need 210 of the 230 units, so three children make two rows: 50 + 10 + 50
    // = 110 high. The canvas is 2160 high with y growing upwards, so the grid begins at 2050.
    EXPECT_EQ(rectOf("grid"), (Rect{0, 2050, 230, 110}));
    The<Grid>("grid").SetEnabled(false);
    VistaHelpers::FindObject(*root, "grid")->Children()[0]->SetActive(false);
    // A disabled grid places nothing anew, so c stays in the second row although a child before it
    // has gone.
    EXPECT_EQ(rectOf("c"), (Rect{0, 2050, 100, 50}));
    The<Grid>("grid").upwards = true;
    The<Grid>("grid").SetEnabled(true);
    VistaHelpers::FindObject(*root, "grid")->Children()[0]->SetActive(true);
    // Filled upwards, the first row lies at 2050 and the second, with c, 60 higher.
    EXPECT_EQ(rectOf("c"), (Rect{0, 2110, 100, 50}));
}

TEST_F(Controls, ACanvasFollowsTheWindowOrKeepsItsSize) {
    Show("");
    Play({"resize 1024x768"});
    // The canvas stays 3840 units wide, which is 3.75 units a pixel here, and 768 * 3.75 = 2880.
    EXPECT_NEAR(root->Size().y, 2880, 0.01);
    root->Require<Canvas>().keepsSize = true;
    Play({"resize 2000x600"});
    // The kept 3840 by 2880 units are fitted to the height of 600 pixels, which makes them 800
    // wide, with 600 left free on either side.
    EXPECT_NEAR(root->WorldRect().x, 600, 0.01);
    EXPECT_NEAR(root->WorldRect().width, 800, 0.01);
}

TEST_F(Controls, CheckNamesWhatIsWrongButNotBehindABlocker) {
    Show(R"x(<Label name="long" style="Body" text="far too long for this" box="w100 h50"/>
             <Label name="keyed" key="Nowhere" box="t0 h100"/><Label name="odd" text="&#x10FFFD;" box="b0 h100"/>
             <Button name="out" box="l-50 w100 h100"/><Button name="under" box="r0 w100 h100"/><Image name="lid" solid="true" box="r0 w200"/>
             <Image name="blocker" solid="true" active="false"/>)x");
    EXPECT_EQ(Play({"check"}),
              "  test.xml:2: long: \"far too long for this\" overflows: give it a larger box\n"
              "  test.xml:3: odd: no font has \"\U0010FFFD\"\n"
              "  test.xml:4: out: it is off the screen\n"
              "  test.xml:4: under: it is covered by lid (test.xml:4)\n"
              "  test.xml:3: keyed: there is no text for the key 'Nowhere'\n"
              "failed: 5 defects on the screen\n");
    // An active solid image over the whole canvas hides the other defects from the check. The
    // missing key is cured by the source set below.
    VistaHelpers::FindObject(*root, "blocker")->SetActive(true);
    Translation::SetSource([](std::string_view) { return std::optional<std::string>("Somewhere"); });
    EXPECT_EQ(Play({"check", "expect keyed \"Somewhere\""}), "");
    // The source is shared by the whole program and would otherwise still answer in later tests.
    Translation::SetSource(nullptr);
}

TEST_F(Controls, CheckFindsWhatLiesOverAPanelOrATextsFeet) {
    Show(R"x(<Button name="sheet" box="l0 w1000 t0 h500"><Button name="on it" box="l0 w300 t0 h500"/></Button>
             <Label name="advice" style="Body" text="Read me" box="l0 w600 b500 h100"/>
             <CanvasGroup takesPointer="false"><Label style="Body" text="A friend" box="l0 w600 b400 h100"/></CanvasGroup>
             <Button name="go" box="l0 w600 b0 h300"/>
             <Image name="board" solid="true" active="false" box="l320 w900 b0 h700"/>
             <Label name="feet" style="Body" text="On foot" box="r0 w600 b260 h100"/><Button name="step" active="false" box="r0 w600 b0 h300"><Image plain="true" box="t4"/></Button>
             <Object name="twice" active="false"><Label name="one" style="Body" text="One" box="r0 w300 t0 h100"/>
             <Label name="two" style="Body" text="Two" box="r0 w300 t0 h100"/></Object>)x");
    // A button on its own parent button counts as lying on a panel and not as covering it.
    EXPECT_EQ(Play({"check"}), "");
    VistaHelpers::FindObject(*root, "board")->SetActive(true);
    VistaHelpers::FindObject(*root, "step")->SetActive(true);
    VistaHelpers::FindObject(*root, "twice")->SetActive(true);
    // The board starts at 320 and so leaves the middle of advice and go free, yet both are
    // reported. "A friend" lies under it as well, but its group takes no pointer and is passed
    // over. The step reaches only the lower part of the feet text, which is enough.
    EXPECT_EQ(Play({"check"}),
              "  test.xml:3: advice: \"Read me\" is covered by board (test.xml:6)\n"
              "  test.xml:5: go: it is covered by board (test.xml:6)\n"
              "  test.xml:7: feet: \"On foot\" is covered by step (test.xml:7)\n"
              "  test.xml:8: twice/one: \"One\" is under the text of twice/two (test.xml:9)\n"
              "failed: 4 defects on the screen\n");
}

TEST_F(Controls, CheckFindsTextsOverAListAndListsThatDoNotScroll) {
    Show(
        R"x(<ScrollView box="l0 w900 t0 h900"><Column name="content" fit="true" box="t0 h0"><Image plain="true" box="h90"/></Column></ScrollView>
             <Label name="hint" style="Body" text="Choose one" box="l0 w900 t400 h100"/>
             <Image plain="true" box="l0 w900 t600 h100"><Label style="Body" text="On a card"/></Image>
             <Column name="list" box="r0 w900 t0"><repeat name="a b c"><Button name="$(name)" box="h900"/></repeat></Column>)x");
    // "On a card" lies across the list too, but on an image of its own, so it is not reported.
    // Three buttons of 900 need 2700 of the 2160 units; a second finding of the same document line
    // is folded into the first and not counted.
    EXPECT_EQ(Play({"check"}),
              "  test.xml:3: hint: \"Choose one\" lies across the list ScrollView (test.xml:2)\n"
              "  test.xml:5: list: this list needs more room than there is (and 1 more of this line)\n"
              "failed: 2 defects on the screen\n");
}

TEST_F(Controls, CheckLooksAtTheEntriesOfLists) {
    Show(R"x(<Image name="line" plain="true" active="false" box="h100"><Button name="drop" box="r0 w90"/></Image>
             <Column name="sorted" box="t0 h900"/><Object name="heap" box="b0 h900"/>)x");
    const Object& line = *root->FindChild("line");
    for (const char* list : {"sorted", "sorted", "heap", "heap"}) line.Instantiate("one", *root->FindChild(list));
    // With different names, the two entries of the heap can only be reported for lying on each
    // other. The column keeps its two apart, so there the equal names are what is found.
    root->FindChild("heap")->Children()[1]->name = "two";
    EXPECT_EQ(Play({"check"}),
              "  test.xml:3: heap: its entries lie on each other\n"
              "  test.xml:2: sorted/one: it is there twice: call DestroyChildrenNow before the list is filled anew\n"
              "failed: 2 defects on the screen\n");
}

TEST_F(Controls, CheckWantsAReasonWhereALargeListIsEmpty) {
    Show(R"x(<ScrollView name="blank" box="l0 w1800 t0 h1800"><Object name="content" box="t0 h0"/></ScrollView>
             <ScrollView name="explained" box="r0 w1800 t0 h1800"><Object name="content" box="t0 h0"/></ScrollView>
             <Label style="Body" text="No towers yet" box="r0 w1800 t800 h100"/>)x");
    // Both views are empty, but the label over the second gives the reason.
    EXPECT_EQ(Play({"check"}),
              "  test.xml:2: blank: it is empty, and nothing says why: show a Label over it\n"
              "failed: 1 defect on the screen\n");
}

TEST_F(Controls, AScriptIsToldWhatItMeant) {
    Show(R"x(<Object name="popup" box="w0 h0"><Button name="Sheet" box="w400 h200"/></Object>
             <Button name="LeadRegrowCamo" box="l0 w90 h90"/>)x");
    // "within 0" makes a line fail at once instead of waiting for the screen to change. The popup
    // counts as shown through its child, although its own box is empty.
    EXPECT_EQ(Play({"expect popup", "expect sheet within 0", "expect Lead within 0", "press Escape within 0",
                    "expect Barn within 0"}),
              "failed: there is no 'sheet': did you mean Sheet?\n"
              "failed: there is no 'Lead': did you mean LeadRegrowCamo? (a click reaches Sheet, LeadRegrowCamo)\n"
              "failed: there is no 'Escape': for a key write 'key Escape'\n"
              "failed: there is no 'Barn' (a click reaches Sheet, LeadRegrowCamo)\n");
    Show(R"x(<Button name="below"/><Button name="notice"/>)x");
    // Both buttons fill the canvas, so the later one lies on top.
    EXPECT_EQ(Play({"click below within 0.1"}),
              "failed: below is covered by notice (test.xml:2): click notice first\n");
    Show(
        R"x(<Object active="false"><with.Diary/><Button name="page"/></Object><Column><repeat name="a b c"><Button name="$(name)" box="h90"/></repeat></Column>
             <Button name="shut" click="Diary.Write(shut)" box="l0 w90 t0 h90"/>)x");
    // The page is in an inactive object that holds a Diary, and shut is the button here whose
    // click calls one. The repeated buttons are named once with a number.
    EXPECT_THAT(
        Play({"click page within 0", "click Yard within 0"}),
        AllOf(HasSubstr("is inactive: click shut first\n"), HasSubstr("(a click reaches a and 2 like it, shut)")));
}

TEST_F(Controls, AScriptIsToldWhichPopupIsInTheWay) {
    Show(R"x(<Button name="go" box="l0 w90 h90"/><Image name="dimmer" plain="true" solid="true" colour="#00000080"/>
             <Object name="popup"><Label text="Sure?" box="t0 h100"/><Button name="ok" box="w400 h200"/></Object>)x");
    // What covers go is the dimmer, but the advice names the popup shown over it, its text and the
    // button that leads on.
    EXPECT_THAT(Play({"click go within 0"}), HasSubstr("failed: popup is open, with \"Sure?\": click ok first (go is"));
}

TEST_F(Controls, AScriptWaitsForMotionAndFailsOnWhatGoesWrong) {
    const util::CapturedLog log;
    Show(
        R"x(<Animator><state name="In" seconds="1" x="-1000 0"/><Button name="Long Name" click="Diary.Break" box="w100 h100"/></Animator>
             <Label name="twin" text="a"/><Label name="twin" text="b"/>)x");
    // The name has a space and needs no quotes in a click. The exception of the action does not
    // end the test: it becomes the answer of the line.
    EXPECT_THAT(Play({"click Long Name"}),
                HasSubstr("failed: Exception in Test:Canvas/Animator/Long Name (test.xml:2): broken"));
    // The click waited until the state of one second had brought the button to rest.
    EXPECT_GT(loop.RealTime(), 1);
    // A line that starts with # is a comment. Two objects of one name cannot be clicked, as the
    // choice would be open, while an expectation lists the texts of both.
    EXPECT_EQ(
        Play({"# nothing", "click twin within 0", "expect twin \"c\" within 0", "expect no \"a\" within 0"}),
        "failed: twin is twin (test.xml:3) and twin (test.xml:3)\nfailed: twin shows \"a\", \"b\"\nfailed: \"a\" is shown\n");
    EXPECT_EQ(Play({"click a within 0", "expect twin b c within 0"}),
              "failed: there is no 'a': there is only the text \"a\", which needs quotes\n"
              "failed: there is no 'twin b c': a text is written twin \"b c\"\n");
    Show(R"x(<Label name="sign" text="Two dogs"/>)x");
    EXPECT_EQ(Play({"expect sign \"dogs\" within 0", "expect \"dogs\" within 0"}),
              "failed: sign shows \"Two dogs\": write the whole text\n"
              "failed: \"dogs\" is not shown, but within the longer text of sign: write the whole text\n");
    const double opened = loop.RealTime() + 1;
    // While this holds, a key waits: the first line gives up after 0.1 seconds, the second lasts
    // until the second is over.
    player.isScreenOnItsWay = [&] { return loop.RealTime() < opened; };
    EXPECT_EQ(Play({"key Escape within 0.1", "key Escape"}), "failed: a screen is still opening or closing\n");
    EXPECT_GT(loop.RealTime(), opened);
    Show(R"x(<Button name="road" click="Diary.Refuse" box="t0 h100"/><Button name="grass" box="b0 h100"/>)x");
    // A refusal fails a click unless the line expects it, and expecting one that does not come
    // fails too.
    EXPECT_EQ(Play({"click road", "click road refused", "click grass", "click grass refused"}),
              "failed: not there\nfailed: the game has refused nothing\n");
    // These lines are wrong as written, which is an outcome of its own, apart from a line that is
    // understood but fails on the screen.
    for (const char* line : {"expect not twin", "jump", "wait", "wait 1 2", "key Any", "click", "click a@1",
                             "type \"open", "resize 0x0", "texts now"}) {
        EXPECT_EQ(player.Run(line).outcome, script::Player::Outcome::bad) << line;
    }
}

}  // namespace
}  // namespace engine
