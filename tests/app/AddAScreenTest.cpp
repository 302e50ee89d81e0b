/*
 * Tries the guide's example of a new screen, which lists the unlocked towers and crosses one out
 * after a question. The first test demands that this file begins with the guide's C++ block, so a
 * change to the class must be made in both places. It then puts the guide's XML in place of an
 * existing scene and plays it by script. The second test checks that closing a screen saves what
 * was left unsaved.
 */
#include "app/Screen.h"

namespace app {
namespace {

class DiaryScreen final : public Component {
public:
    COMPONENT(DiaryScreen, Component)

private:
    void OnWake() override {
        for (const Text tower : Profile().unlockedTowers) {
            // The copy bears the tower's name, by which CrossOut and the script below find it.
            const Object& entry = line->Instantiate(tower, *content);
            entry.FindBelow<Label>()->SetKey(tower);
            Listen(entry.Require<Button>().onClick, [this, tower] { Ask(tower); });
        }
    }
    void Ask(Text tower) {
        // The popup may outlast the screen, so its answer is tied to the life of this component.
        PopupScreen::instance->ShowPopup(
            Question("Diary Title", "Diary Question", "Yes", WhileAlive(this, &Self::CrossOut, tower)));
    }
    // Removes the line from the list only; the tower stays unlocked.
    void CrossOut(Text tower) { content->FindChild(tower)->Destroy(); }

    Weak<Object> line, content;
};
DEFINE_COMPONENT(DiaryScreen) { FIELDS(line, content); }

}  // namespace
}  // namespace app

// Above stands the class of docs/application.md, "Add a screen", letter for letter. Here the example is played.
#include <gmock/gmock.h>

#include "app/RunningOnline.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "engine/documents/Documents.h"
#include "util/Files.h"

namespace app {
namespace {

std::string FirstBlock(const std::string& page, const std::string& language) {
    // The 4 stands for the three marks before the language and the line break after it: for cpp, 7
    // characters are skipped. The page must have such a block.
    const std::size_t start = page.find("```" + language + "\n") + language.size() + 4;
    return page.substr(start, page.find("```", start) - start);
}

TEST_F(RunningGame, TheScreenOfTheGuideListsTowersAndCrossesOneOut) {
    const std::string page = util::ReadText("docs/application.md");
    EXPECT_THAT(util::ReadText("tests/app/AddAScreenTest.cpp"), testing::StartsWith(FirstBlock(page, "cpp")));

    // A running game knows its scenes, so the example stands in for one of them.
    stage->GetDocuments().Library().Add("scenes/progression/AchievementsUI.xml", FirstBlock(page, "xml"));
    EnterHomeScreen();
    // Set before the screen opens, because the list is built once, on waking. One tower is crossed
    // out and the other must remain.
    Profile().unlockedTowers = {"DartVezado", "IceVezado"};
    MainMenu::instance->HomeUiScreen().CloseAndTransitionTo("AchievementsUI");
    Play(
        "expect DiaryScreen/IceVezado \"Ice Vezado\"\nclick DiaryScreen/DartVezado\nclick titledOkCancelPopup/ok\n"
        "expect no DiaryScreen/DartVezado\nexpect DiaryScreen/IceVezado\nwait 1\nkey Escape\nexpect HomeScreen/Play");
}

TEST_F(RunningGame, WhatAScreenForgetsToSaveIsSavedWhenItHasClosed) {
    EnterHomeScreen();
    MainMenu::instance->HomeUiScreen().CloseAndTransitionTo("AchievementsUI");
    Play("wait 2");
    // Written straight into the profile, with no call to save, so only the closing of the screen
    // can do it.
    Profile().seenEvents.push_back("Diary");
    EXPECT_TRUE(CurrentPlayer().HasUnsavedChanges());
    Play("key Escape\nexpect HomeScreen/Play\nwait 1");
    EXPECT_FALSE(CurrentPlayer().HasUnsavedChanges());
}

}  // namespace
}  // namespace app
