/*
 * Shows how a match has ended and leads the player on from there. GameOverScreen picks the screen
 * for the kind of match and hands it the ways on, which are callbacks from the caller. The victory
 * and defeat screens here stop the match when shown, and their buttons leave through GoHome or
 * GoBackIntoPlay. Those hide the screens before they run the callback. Paid ways first pass
 * through a question to the player.
 */
#include "app/game/GameOverScreen.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/live/ChallengeView.h"
#include "app/live/RaceVictoryScreen.h"
#include "app/lobby/CoopDefeatScreens.h"
#include "app/lobby/CoopVictoryScreen.h"
#include "app/menus/AcornButton.h"
#include "app/menus/Payments.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/LootPanels.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/DailyChallengeModel.h"
#include "player/loot/LootSet.h"
#include "widgets/CashText.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/sound/Sounds.h"

namespace app {

// A popup that is still up was about the running match.
void StopMatch() {
    PopupScreen::instance->ClosePopup();
    InGame::instance->im->LetGo();
    InGame::StopClock();
}

// The screens are hidden first, so that whatever the callback opens is not hidden again. An empty
// callback is allowed. The clock stays stopped, unlike in GoBackIntoPlay.
void GoHome(Callback home) {
    GameOverScreen::instance->ResetUi();
    if (home) home();
}

// The clock runs again before the callback does, so the callback finds a match in motion and may
// still stop it.
void GoBackIntoPlay(Callback way) {
    GameOverScreen::instance->ResetUi();
    InGame::ResumeClock();
    if (way) way();
}

// The placement is read by CanPay before the question is moved into the popup. If the player
// cannot pay, the question is not asked.
void AskForPayment(int price, PopupRequest question) {
    if (CanPay(price, question.placement)) PopupScreen::instance->ShowPaymentPopup(std::move(question), price);
}

namespace {

// An ordinary match names its difficulty, a challenge being made has a fixed line, and other
// challenges are called by their name. Only in the last case is dcModel read, so it must be set
// there.
std::string VictoryLine(Text difficulty) {
    const player::MatchChoice& choice = Context().choice;
    if (!choice.IsPlayingDailyChallenge()) return Context().texts.Format("Victory Body", GetText(difficulty));
    if (choice.IsCreationMode()) return GetText("EditorCreateVictoryBody");
    return Context().texts.Format("DCVictoryBody", ChallengeName(*choice.dcModel));
}

}  // namespace

// Sets the placement of the question to the centre of the match.
PopupRequest MatchQuestion(Text title, Text body, Text ok, Callback confirmed) {
    PopupRequest question = Question(title, body, ok, std::move(confirmed));
    question.placement = Placement::inGameCenter;
    return question;
}

class VictoryScreen final : public Component {
public:
    COMPONENT(VictoryScreen, Component)

    void Show(Text difficultyKey, const player::LootSet& loot, WaysOn ways) {
        SetActive(true);
        ways_ = std::move(ways);
        difficulty->SetLiteral(VictoryLine(difficultyKey));
        lootPanel->Bind(loot);
        // For a challenge being made or played from another user, the completion notice takes the
        // place of the rewards; exactly one of the two is shown.
        const bool isUserChallenge = Context().choice.IsCreationMode() || Context().choice.IsUserPlayMode();
        completeObject->SetActive(isUserChallenge);
        rewardsObject->SetActive(!isUserChallenge);
        StopMatch();
        EventSounds::instance->PlayVictorySound();
    }

private:
    void HomeClick() { GoHome(ways_.onHomeClick); }
    void FreeplayClick() { GoBackIntoPlay(ways_.onFreeplayClick); }

    WaysOn ways_;
    Weak<Label> difficulty;
    Weak<LootPanel> lootPanel;
    Weak<Object> completeObject, rewardsObject;
};
DEFINE_COMPONENT(VictoryScreen) {
    FIELDS(difficulty, lootPanel, completeObject, rewardsObject);
    ACTION(HomeClick);
    ACTION(FreeplayClick);
}

constexpr double kWorthMentioning = 1000;  // cash that a defeated player has left: enough for some towers

class DefeatScreen final : public Component {
public:
    COMPONENT(DefeatScreen, Component)

    void Show(int price, int round, WaysOn ways) {
        SetActive(true);
        ways_ = std::move(ways);
        continuePrice = price;
        continueButton->SetPrice(price);
        // Rounds are counted from 0 but shown from 1, so 39 reads as round 40.
        finalRound->SetText(Context().texts.Format("Game Over Round", round + 1));
        const double unspent = Bridge().GetCash();
        // With 999 left the player gets the general advice, with 1000 the line that names the
        // unspent cash.
        advice->SetText(unspent < kWorthMentioning
                            ? GetText("DefeatBody")
                            : Context().texts.Format("DefeatUnspent", CashText(unspent, CashForm::plain)));
        EventSounds::instance->PlayDefeatSound();

        continueButton->SetActive(MayContinue());
        retryButton->SetActive(!Context().choice.IsRace());
        retryLastRoundButton->SetActive(Context().choice.IsCreationMode());
        ShowRaceAgain();
        Bridge().OnDefeat();
        StopMatch();
    }

private:
    // The offer of another race can change while the screen is open, so its price and its button
    // are brought up to date in each frame.
    void Update() override {
        if (Context().choice.IsRace()) ShowRaceAgain();
    }
    // Without a price the button disappears and the cost falls back to 0. The button and
    // retryMMCost are set together, so the number shown is the one that a click asks for.
    void ShowRaceAgain() {
        const std::optional<int> price = PriceOfAnotherRace();
        retryForMMButton->SetActive(bool(price));
        retryMMCost = price.value_or(0);
        retryForMMButton->SetPrice(retryMMCost);
    }
    // Decides both whether the button is shown and whether a click on it counts, so the two cannot
    // follow different rules.
    bool MayContinue() const {
        const player::MatchChoice& choice = Context().choice;
        return Bridge().Model().continueEnabled && !choice.IsCreationMode() && !choice.IsRace();
    }
    void HomeClick() { GoHome(ways_.onHomeClick); }
    void ContinueClick() {
        // Asked again at the click, because the answer was last taken when the screen opened.
        if (!MayContinue()) return;
        AskForPayment(continuePrice,
                      MatchQuestion("Continue?", "Continue Details", "Continue", WhileShown(this, &Self::RunContinue)));
    }
    void RestartClick() {
        PopupScreen::instance->ShowPopup(
            MatchQuestion("Restart?", "Restart Details", "Restart", WhileShown(this, &Self::RunRestart)));
    }
    void RetryLastRoundClicked() { GoBackIntoPlay(ways_.onRetryLastRoundClick); }
    void RetryForMMClicked() {
        AskForPayment(retryMMCost, MatchQuestion("RaceAgainQuestion", "RaceAgainDescription", "Ok",
                                                 WhileShown(this, &Self::RunRetryForMM)));
    }

    // Runs after the player has confirmed. The money is spent before play resumes, and the round
    // is reported while it is still the one that was lost.
    void RunContinue() {
        CurrentPlayer().SpendOnMatch(continuePrice, "Continue");
        AnalyticsManager::instance->UseContinue(Context().choice.selectedMap, Context().choice.selectedDifficulty,
                                                continuePrice, Bridge().GetCurrentRound());
        GoBackIntoPlay(ways_.onContinueClick);
    }
    // Reported before the callback runs, since a restart would change the current round.
    void RunRestart() {
        AnalyticsManager::instance->RestartGame(Context().choice.selectedMap, Context().choice.selectedDifficulty,
                                                Bridge().GetCurrentRound());
        GoBackIntoPlay(ways_.onRestartClick);
    }
    // Another race starts over by the same way as a free restart, but RaceAgain is given the price
    // as well.
    void RunRetryForMM() { RaceAgain(retryMMCost, ways_.onRestartClick); }

    WaysOn ways_;
    int continuePrice = 0, retryMMCost = 0;
    Weak<Label> finalRound, advice;
    Weak<Object> retryButton, retryLastRoundButton;
    Weak<AcornButton> continueButton, retryForMMButton;
};
DEFINE_COMPONENT(DefeatScreen) {
    FIELDS(finalRound, advice);
    FIELDS(retryButton, continueButton, retryForMMButton, retryLastRoundButton);
    ACTION(HomeClick);
    ACTION(ContinueClick);
    ACTION(RestartClick);
    ACTION(RetryLastRoundClicked);
    ACTION(RetryForMMClicked);
}

DEFINE_COMPONENT(GameOverScreen) {
    FIELDS(victory, defeat, raceVictory, coopVictory, coopDefeat, coopDisconnectDefeat);
}

// GoHome and GoBackIntoPlay reach the screens through this pointer, so the component must have
// woken before they are used. Hiding the screens here makes the match start without one, whatever
// the layout says.
void GameOverScreen::OnWake() {
    instance = this;
    ResetUi();
}

// Co-op is asked first, so a race played in co-op would get the co-op screen. The difficulty
// matters to the ordinary screen alone.
void GameOverScreen::ShowVictory(Text difficulty, const player::LootSet& loot, WaysOn ways) {
    if (Bridge().IsCoop()) return coopVictory->Show(loot, std::move(ways));
    if (Context().choice.IsRace()) return raceVictory->Show(loot, std::move(ways));
    victory->Show(difficulty, loot, std::move(ways));
}

void GameOverScreen::ShowDefeat(int continueCost, int finalRound, WaysOn ways) {
    // Once the connection is lost, that screen stays: a defeat that comes in later must not
    // replace it.
    if (IsCutOff()) return;
    ResetUi();  // in free play a friend may lose while one still reads of the victory
    if (Bridge().IsCoop()) return coopDefeat->Show(continueCost, finalRound, std::move(ways));
    defeat->Show(continueCost, finalRound, std::move(ways));
}

// Takes the place of whatever is showing, and from then on IsCutOff holds back ShowDefeat until
// the screens are reset.
void GameOverScreen::ShowCoopDisconnectDefeat(std::string_view reason, Callback onHomeClick) {
    ResetUi();
    coopDisconnectDefeat->Show(reason, std::move(onHomeClick));
}

void GameOverScreen::CoopRecieveFreeplayTriggered() {
    // Does nothing unless the co-op victory is on the screen, so a late or repeated message does
    // no more than that screen allows.
    if (coopVictory->GetObject().IsActive()) coopVictory->FreeplayStart();
}

// Read from the screen itself instead of a flag, so ResetUi ends this state too.
bool GameOverScreen::IsCutOff() const { return coopDisconnectDefeat->GetObject().IsActive(); }

// Goes through the children of this object, so a screen added there is counted without a change
// here. Each child's own switch is asked, whether or not its parents are active.
bool GameOverScreen::IsAnyScreenShowing() const {
    return std::ranges::any_of(GetObject().Children(), &Object::IsActiveSelf);
}

// Hides the children themselves and not the fields, so a child that is not listed in FIELDS is
// hidden too. Anything that must stay visible cannot be a direct child of this object.
void GameOverScreen::ResetUi() {
    for (Object* screen : GetObject().Children()) screen->SetActive(false);
}

}  // namespace app
