#include "app/RunningGame.h"

#include "app/menus/MainMenu.h"
#include "engine/Random.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Ratio.h"

namespace app {

void RunningGame::SetUp() {
    Start();
    PassTitle();
}

void RunningGame::Start() {
    online.network.isOffline = true;
    engine::Random::Seed(1);
    SetContext(&context);
    ResetRatio();
    stage.emplace(engine::Stage::Setup{.documents = files, .assets = &assets, .device = &device});
    stage->Listen(loop.onException, [](std::string_view what) { ADD_FAILURE() << what; });
    person.emplace(*stage);
    person->isScreenOnItsWay = [] { return PopupScreen::instance && PopupScreen::instance->IsPopupBeingRead(); };
    stage->PrepareScene("Main").Activate();
}

void RunningGame::PassTitle() {
    Play("click Play within 20\nexpect TutorialScreen\nwait 2");
    ASSERT_TRUE(UI::instance);
    Profile().SetHasCompletedTutorial(true);
    Profile().inGameSettings.gameHints = false;
    Profile().rank = 40;  // so that no round ends in a rank-up
    CurrentPlayer().debugStopLevelUp = true;
    CurrentPlayer().SeenEvent("WelcomeHomeTrigger");
    CurrentPlayer().debugUnlockAllTowers = CurrentPlayer().debugUnlockAllUpgrades = true;
}

void RunningGame::TearDown() {
    person.reset();
    stage.reset();
    SetContext(nullptr);
}

void RunningGame::Play(std::string_view lines) {
    for (const auto& line : util::Split(lines, '\n')) {
        const auto answer = person->Run(line);
        ASSERT_EQ(answer.outcome, engine::script::Player::Outcome::ok) << line << ": " << answer.text;
    }
}

void RunningGame::Launch(Text mode, Text map, bool loadSaved) {
    context.choice.SetMap(map);
    context.choice.SetDifficulty("Easy");
    context.choice.SetMode(mode);
    UI::instance->LoadGame(true, loadSaved);
    Play("wait 1.5");
}

void RunningGame::EnterHomeScreen() {
    UI::instance->StartRoutine(MainMenu::instance->EnterTheHomeScreen());
    Play("expect HomeScreen\nwait 1");
}

int RunningGame::TicksIn(int frames) {
    stage->RunFrame();  // a change of speed counts from the next one
    const int before = Bridge().GetTime();
    for (int i = 0; i < frames; ++i) stage->RunFrame();
    return Bridge().GetTime() - before;
}

}  // namespace app
