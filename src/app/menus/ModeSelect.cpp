/*
 * Stores the player's picks in the shared Context().choice and starts a match from them. The
 * difficulty screen records a difficulty and moves on to the mode screen, which activates the
 * buttons made for it. A ModeButton polls its own lock state and, on a click, records its mode and
 * hands over to the screen above it. ContinueGamePanel bypasses these steps by filling the whole
 * choice from a saved match. Later steps read what earlier ones stored, so map and difficulty must
 * be set before the mode screen wakes.
 */
#include "app/menus/ModeSelect.h"

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/menus/MapButton.h"
#include "app/menus/UiScreen.h"
#include "engine/Device.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

using models::DifficultyType;
using models::ModeType;

// The text key is the mode's id after "Mode ", so an id of "Hard" would look up "Mode Hard".
std::string ModeName(Text mode) { return GetText(fmt::format("Mode {}", mode.View())); }

// Asks about the map and difficulty chosen at the moment of the call. With `withoutLoadingSave`,
// only a win in one sitting counts.
bool HasWon(Text mode, bool withoutLoadingSave = false) {
    const player::MatchChoice& choice = Context().choice;
    return CurrentPlayer().HasCompletedMode(choice.selectedMap, choice.selectedDifficulty, mode, withoutLoadingSave);
}

// True the first time that it is asked for this map and difficulty.
bool IsFirstShowingOfMedal(Text mode) {
    const player::MatchChoice& choice = Context().choice;
    // Read before the record is written below, or the first showing would already look like a
    // repeat. Asking has a side effect: a second call for the same mode returns false.
    const bool wasShown =
        CurrentPlayer().HasSeenModeComplete(choice.selectedMap, choice.selectedDifficulty, mode, false);
    CurrentPlayer().SeenModeComplete(choice.selectedMap, choice.selectedDifficulty, mode);
    return !wasShown;
}

// The picture and the name of the map that is chosen.
class SelectedMapDetails final : public Component {
public:
    COMPONENT(SelectedMapDetails, Component)

private:
    void OnEnable() override {
        // Null when the chosen map is not in the set; picture and name are then cleared instead of
        // keeping the last map's.
        const maps::MapDetails* map = maps::MapSet::FindOrLoad().Find(Context().choice.selectedMap.View());
        mapImage->SetSprite(map ? map->mapSprite : nullptr);
        mapName->SetText(map ? GetText(map->id.View()) : "");
        if (map) maps::MapLoader::ExpectGround(map->id);
    }

    Weak<Image> mapImage;
    Weak<Label> mapName;
};
DEFINE_COMPONENT(SelectedMapDetails) { FIELDS(mapImage, mapName); }

// The name of the difficulty that is chosen, and what it means.
class DifficultyDetails final : public Component {
public:
    COMPONENT(DifficultyDetails, Component)

private:
    // Fills the labels at once on enabling, without waiting for the next frame.
    void OnEnable() override { Update(); }
    void Update() override {
        const Text difficulty = Context().choice.selectedDifficulty;
        // Stores the current difficulty and compares the one before it, so the labels are set only
        // after a change, although this is polled.
        if (std::exchange(shown_, difficulty) == difficulty) return;
        difficultyTitle->SetKey(difficulty);
        // Each difficulty needs two text keys: "Easy" has its title under "Easy" and its body
        // under "Easy Description".
        difficultyBody->SetKey(difficulty + " Description");
    }

    Weak<Label> difficultyTitle, difficultyBody;
    Text shown_;
};
DEFINE_COMPONENT(DifficultyDetails) { FIELDS(difficultyTitle, difficultyBody); }

// Offers the saved match of the map that is chosen, and is not there without one.
class ContinueGamePanel final : public Component {
public:
    COMPONENT(ContinueGamePanel, Component)

    void ContinueClicked() {
        if (!UiScreen::IsBusy()) ContinueSavedGame();
    }

    // Looks the match up again instead of keeping the one from OnWake, and does nothing if there
    // is none now. The choice must be complete before LoadGame, since no difficulty or mode screen
    // follows to fill it in.
    void ContinueSavedGame() {
        player::MatchChoice& choice = Context().choice;
        const auto saved = FindMatchToContinue(choice.selectedMap);
        if (!saved) return;
        choice.SetMap(saved->mapName);
        choice.SetMode(saved->modeName);
        choice.SetDifficulty(saved->mapDifficulty);
        choice.loadMapType = player::LoadMapType::ResumeGame;
        choice.gameType = saved->gameType;
        screenTransition->Close();
        UI::instance->LoadGame(true, true);
    }

private:
    void OnWake() override {
        const auto saved = FindMatchToContinue(Context().choice.selectedMap);
        // Without a saved match the panel switches itself off and leaves its label unset.
        if (!saved) return SetActive(false);
        lblDetails->SetText(fmt::format("{} - {}\n{}", GetText(saved->mapDifficulty.View()), ModeName(saved->modeName),
                                        Context().texts.Format("Continue Round", saved->round)));
    }

    Weak<Label> lblDetails;
    Weak<ScreenTransition> screenTransition;
};
DEFINE_COMPONENT(ContinueGamePanel) {
    FIELDS(lblDetails, screenTransition);
    ACTION(ContinueClicked);
}

}  // namespace

DEFINE_COMPONENT(DifficultySelectScreen) {
    ACTION(OnEasyClicked);
    ACTION(OnMediumClicked);
    ACTION(OnHardClicked);
    ACTION(OnBackClicked);
}

// The difficulty is stored before the transition because ModeScreen reads it in OnWake to pick its
// buttons.
void DifficultySelectScreen::Choose(Text difficulty) {
    if (UiScreen::IsBusy()) return;
    Context().choice.SetDifficulty(difficulty);
    CloseAndTransitionToNext();
}

void DifficultySelectScreen::CloseAndTransitionToNext() {
    GetObject().Require<UiScreen>().CloseAndTransitionTo("ModeSelectUI");
}

void DifficultySelectScreen::OnBackClicked() { GetObject().Require<UiScreen>().CloseAndTransitionTo("MapSelectUI"); }

DEFINE_COMPONENT(ModeScreen) {
    FIELDS(easyModes, mediumModes, hardModes, medal, easyMedal, mediumMedal, hardMedal);
    ACTION(OnBackClicked);
    ACTION(DebugUnlockModes);
    ACTION(DebugLockModes);
}

// Switches on just the group of the chosen difficulty. It switches no other group off, so all
// three have to start inactive. An unknown difficulty is logged and leaves the screen without
// modes.
void ModeScreen::OnWake() {
    const Text difficulty = Context().choice.selectedDifficulty;
    CurrentPlayer().SeenNewMap(Context().choice.selectedMap);
    const auto show = [&](Object& modes, const Sprite* picture) {
        modes.SetActive(true);
        medal->SetSprite(picture);
    };
    if (difficulty == DifficultyType::Easy) show(*easyModes, easyMedal);
    else if (difficulty == DifficultyType::Medium) show(*mediumModes, mediumMedal);
    else if (difficulty == DifficultyType::Hard) show(*hardModes, hardMedal);
    else util::LogError(fmt::format("No modes available for: {}", difficulty.View()));
}

void ModeScreen::OnModeSelected() { UI::instance->LoadGameButton(); }

void ModeScreen::OnBackClicked() { GetObject().Require<UiScreen>().CloseAndTransitionTo("DifficultySelectUI"); }

// Records a win for the mode of each button found below, on the chosen map and difficulty. The
// buttons need no refresh, since their Update polls IsLocked.
void ModeScreen::DebugUnlockModes() {
    const player::MatchChoice& choice = Context().choice;
    for (const ModeButton* button : GetObject().FindAllBelow<ModeButton>()) {
        CurrentPlayer().CompleteMode(choice.selectedMap, choice.selectedDifficulty, button->modeType, true);
    }
}

void ModeScreen::DebugLockModes() { CurrentPlayer().Maps().DebugLockModes(Context().choice.selectedCoopMode); }

DEFINE_COMPONENT(ModeButton) {
    FIELDS(modeType, unlockMode, unlockDelay, button, animator, lockReason, medalSound);
    // Without a medal the button still works; Unlock then skips ShowMedal.
    OPTIONAL_FIELDS(medal);
    ACTION(ButtonClicked);
}

// Locked only if every way in fails: the mode is not Standard, it names a mode to win first, the
// debug switch is off, and that mode is not won yet.
bool ModeButton::IsLocked() const {
    return modeType != ModeType::Standard && !unlockMode.View().empty() && !CurrentPlayer().debugUnlockAllModes &&
           !HasWon(unlockMode);
}

void ModeButton::Update() {
    const State state = IsLocked() ? State::locked : State::unlocked;
    // Acts only on a change of state. OnEnable resets the state to unknown, so the first Update
    // afterwards goes through. Because an unchanged state returns here, buttons that ButtonClicked
    // has disabled are not enabled again on the next frame.
    if (std::exchange(currentState, state) == state) return;
    button->SetInteractable(state == State::unlocked);
    if (state == State::locked) Lock();
    else Unlock();
}

void ModeButton::Lock() {
    lockReason->SetText(Context().texts.Format("Mode opens after", ModeName(unlockMode)));
    ShowUnlockState(*animator, UnlockState::locked);
}

void ModeButton::Unlock() {
    if (medal) ShowMedal();
    const player::MatchChoice& choice = Context().choice;
    // Standard is open from the start, so it has no unlocking to show. Other modes play the
    // animation once for each map and difficulty.
    if (modeType == ModeType::Standard ||
        CurrentPlayer().HasSeenModeUnlock(choice.selectedMap, choice.selectedDifficulty, modeType)) {
        return ShowUnlockState(*animator, UnlockState::open);
    }
    // Recorded before the animation starts, so closing the screen halfway does not make it play
    // again.
    CurrentPlayer().SeenModeUnlock(choice.selectedMap, choice.selectedDifficulty, modeType);
    DisplayUnlockAnimation();
}

void ModeButton::DisplayUnlockAnimation() { StartRoutine(TimedUnlock(animator, unlockDelay)); }

// "SuperZedada" is no mode: its record tells that a medal for a win in one sitting has been shown, on any button.
void ModeButton::ShowMedal() {
    Animator& medalAnimator = medal->Require<Animator>();
    // Leaves before anything is recorded as shown, so the medal still counts as new when the mode
    // is won later.
    if (!HasWon(modeType)) return ShowUnlockState(medalAnimator, UnlockState::locked);
    bool isNew = IsFirstShowingOfMedal(modeType);
    if (HasWon(modeType, true)) {
        if (IsFirstShowingOfMedal("SuperZedada") && HasWon(ModeType::ZEDADA)) isNew = true;
        // A win in one sitting swaps the medal's picture for that of "Image2". Medals without such
        // a child keep their usual picture.
        if (const Object* special = medal->FindChild("Image2")) {
            medal->Require<Image>("Image").SetSprite(special->Require<Image>().GetSprite());
        }
    }
    ShowUnlockState(medalAnimator, isNew ? UnlockState::unlocking : UnlockState::open);
    if (isNew) AudioFactory::Play(medalSound, "Medal", 1);
}

void ModeButton::SetNestedInteractable(const Object& toGetFrom, bool flag) {
    // Buttons with no ModeButton simply follow the flag. Mode buttons follow it only when
    // unlocked, so passing true after a cancelled question cannot open a locked mode.
    for (Button* nested : toGetFrom.FindAllBelow<Button>()) {
        const ModeButton* mode = nested->Get<ModeButton>();
        if (!mode || mode->currentState == State::unlocked) nested->SetInteractable(flag);
    }
}

void ModeButton::ButtonClicked() {
    if (UiScreen::IsBusy()) return;
    // Disables the buttons of the screen before anything else, so a second click cannot start
    // another launch while a popup or transition is under way. CancelOverride is what enables them
    // again.
    SetNestedInteractable(Screen().GetObject(), false);
    player::MatchChoice& choice = Context().choice;
    // Co-op neither asks about a saved match nor closes the transition here; it sets the mode and
    // leaves the rest to the screen's OnModeSelected.
    if (choice.selectedCoopMode) {
        choice.SetMode(modeType);
        Screen().OnModeSelected();
    } else if (modeType != ModeType::Sandbox && Profile().savedMaps.Find(choice.selectedMap)) {
        AskBeforeOverriding();
    } else {
        Launch();
    }
}

void ModeButton::AskBeforeOverriding() {
    PopupRequest question =
        Question("Overwrite save heading", "Overwrite save details", "OK", WhileAlive(this, &Self::OverrideSavedGame));
    // Both ways of leaving the question unanswered must restore the buttons that ButtonClicked
    // disabled, or the screen would stay dead. WhileAlive ties the callbacks to the life of this
    // button.
    question.cancelCallback = question.abandonedCallback = WhileAlive(this, &Self::CancelOverride);
    // An empty callback, so a click beside the popup does nothing.
    question.backgroundClickCallback = [] {};
    PopupScreen::instance->ShowPopup(std::move(question));
}

// The load type has to be set before Launch, which ends by starting the match.
void ModeButton::OverrideSavedGame() {
    Context().choice.loadMapType = player::LoadMapType::OverrideSave;
    Launch();
}

void ModeButton::CancelOverride() { SetNestedInteractable(Screen().GetObject(), true); }

void ModeButton::Launch() {
    Screen().GetObject().Require<ScreenTransition>().Close();
    // Must come before OnModeSelected, which expects the mode to be in the choice already.
    Context().choice.SetMode(modeType);
    Screen().OnModeSelected();
}

}  // namespace app
