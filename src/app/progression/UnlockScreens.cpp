/*
 * Presents newly gained towers and heroes: a screen on which one tower of a set is picked, and
 * entrances for a hero either within a rank-up or after a purchase. SetUpTowers makes one card per
 * candidate, a click on a card climbs back to SelectTower, and confirming runs a routine that
 * fixes the choice, plays it out and then moves LevelUpScreen on. Both hero kinds come through
 * LoadEntrance, which takes one screen out of the hero's scene and calls its Present.
 * LevelUpScreen's instance must exist for the confirmation and for the purchase splash.
 */
#include "app/progression/UnlockScreens.h"

#include "app/progression/AnalyticsManager.h"
#include "app/progression/LevelUpScreen.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "widgets/TowerImages.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Navigator.h"
#include "widgets/sound/Sounds.h"

namespace app {

bool WasKeyToGoOnPressed() {
    const engine::Input& input = engine::Input::Current();
    // The popup test reaches back a little, because a popup closed by this very key press may
    // already be inactive when this runs.
    return (input.WasPressed(engine::Key::Return) || input.WasPressed(engine::Key::Escape)) &&
           !PopupScreen::instance->WasPopupActiveLately();
}

// ---- a tower --------------------------------------------------------------------------------------------------------

class UnlockTowerButton final : public Component {
public:
    COMPONENT(UnlockTowerButton, Component)

    void Init(Text id) {
        towerId = id;
        towerImage->Load(id, false, true);
        packetName->SetKey(id);
    }
    void Selected() { animator->SetBool("Selected", true); }
    void Deselected() { animator->SetBool("Selected", false); }
    void UnlockTower() { animator->SetTrigger("Open"); }
    void LockTower() { animator->SetTrigger("Close"); }

    Text towerId;

private:
    void OnClick() { GetObject().FindAbove<TowerUnlockScreen>()->SelectTower(*this); }

    Weak<TowerImageLoader> towerImage;
    Weak<Label> packetName;
    Weak<Animator> animator;
};

DEFINE_COMPONENT(UnlockTowerButton) {
    FIELDS(towerImage, packetName, animator);
    ACTION(OnClick);
}

DEFINE_COMPONENT(TowerUnlockScreen) {
    FIELDS(towerButton, unlock, title, towerName, towerInfo, towerUnlockDelay);
    ACTION(OnUnlockTower);
}

void TowerUnlockScreen::SetUpTowers(Text towerSet, const std::vector<Text>& candidates) {
    title->SetText(Context().texts.Format("Level up vezados", GetText(towerSet)));
    // The cards of an earlier call go first, and the list is already empty while they are
    // destroyed.
    for (const Weak<UnlockTowerButton>& former : std::exchange(towerButtons, {})) former->GetObject().DestroyNow();
    // Cleared before the selection below, since SelectTower ignores calls while the flag is set.
    towerUnlocked = false;
    unlock->SetInteractable(true);
    for (const Text id : candidates) {
        auto& button = towerButton->Instantiate(id, *towerButton->Parent()).Require<UnlockTowerButton>();
        button.Init(id);
        towerButtons.emplace_back(&button);
    }
    // The middle card starts out selected, the earlier of the two middle ones for an even count:
    // three candidates give index 1, four give (4 - 1) / 2 = 1. With none the unsigned size would
    // wrap around, hence the need for at least one.
    SelectTower(*towerButtons[(towerButtons.size() - 1) / 2]);
}

void TowerUnlockScreen::SelectTower(UnlockTowerButton& button) {
    // Once confirmed the choice is fixed, so SelectedTower keeps its answer while the cards play
    // their animations.
    if (towerUnlocked) return;
    selectedButton = &button;
    for (const Weak<UnlockTowerButton>& each : towerButtons) {
        if (each == selectedButton) each->Selected();
        else each->Deselected();
    }
    towerName->SetKey(button.towerId);
    towerInfo->SetKey(button.towerId + " Description");
}

Text TowerUnlockScreen::SelectedTower() const { return selectedButton->towerId; }

// The button lies where that of the step before lay: the second half of a double click must not make the choice.
void TowerUnlockScreen::OnUnlockTower() {
    if (LevelUpScreen::instance->HasStepSettled() && !towerUnlocked) StartRoutine(UnlockedTower());
}

Routine TowerUnlockScreen::UnlockedTower() {
    // Set before the wait, so a further click during the delay fails the test in OnUnlockTower. It
    // stays set until SetUpTowers is called again.
    towerUnlocked = true;
    LevelUpScreen::instance->TakeChoice();
    unlock->SetInteractable(false);
    for (const Weak<UnlockTowerButton>& button : towerButtons) {
        if (button == selectedButton) button->UnlockTower();
        else button->LockTower();
    }
    EventSounds::instance->PlayUnlockSound();
    co_await async::RealSeconds(towerUnlockDelay);
    LevelUpScreen::instance->TransitionToNextScreen();
}

// ---- a hero ---------------------------------------------------------------------------------------------------------

namespace {

template <class Screen>
Screen* LoadEntrance(Text heroId, Object& parent) {
    Object* both = LoadScreenObject(heroId + "UnlockUI", &parent);
    if (!both) return nullptr;
    Screen* screen = both->FindBelow<Screen>(engine::Reach::all);
    // Moved out before the scene's root is destroyed, or it would go down together with the screen
    // of the other kind.
    screen->GetObject().SetParent(&parent);
    both->DestroyNow();
    screen->Present(heroId);
    return screen;
}

}  // namespace

DEFINE_COMPONENT(HeroEntrance) { FIELDS(heroName, heroShortDescription); }
DEFINE_COMPONENT(HeroUnlockScreen) {}
DEFINE_COMPONENT(HeroUnlockScreenLoader) {}
DEFINE_COMPONENT(HeroPurchaseSplash) { ACTION(Dismiss); }

void HeroEntrance::Present(Text heroId) {
    heroName->SetKey(heroId);
    heroShortDescription->SetKey(heroId + " Short Description");
    destroysOnClose = true;
    Open();
}

void HeroUnlockScreen::Present(Text heroId) {
    constexpr int kLastTutorialStep = 14;
    Base::Present(heroId);
    if (heroId == "Selvara") AnalyticsManager::instance->TutorialStepComplete(kLastTutorialStep);
    EventSounds::instance->PlayHeroUnlockSound(heroId, "", true);
}

HeroUnlockScreen* HeroUnlockScreenLoader::StartLoading(Text heroId) {
    return LoadEntrance<HeroUnlockScreen>(heroId, GetObject());
}

// Beside the rank-up, and so over the header.
void HeroPurchaseSplash::ShowHeroSplash(Text heroId) {
    LoadEntrance<HeroPurchaseSplash>(heroId, *LevelUpScreen::instance->GetObject().Parent());
}

void HeroPurchaseSplash::Present(Text heroId) {
    Base::Present(heroId);
    // Held until the splash is destroyed, as nothing here releases it earlier; meanwhile Update
    // reads Escape itself.
    escapeLock.emplace();
    EventSounds::instance->PlayHeroUnlockSound(heroId, heroId, false);
}

void HeroPurchaseSplash::Update() {
    if (WasKeyToGoOnPressed()) Dismiss();
}

void HeroPurchaseSplash::Dismiss() {
    // Ignored during a transition, so repeated keys or clicks do not close it again.
    if (!InTransition()) Close();
}

}  // namespace app
