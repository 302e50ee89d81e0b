/*
 * Fills the shop with buttons for the towers that the inventory allows, and keeps track of the
 * selected one. A change of inventory empties the list at once and raises a flag, and Update
 * rebuilds the list when the match is ready for it. News about cash, experience or unlocks only
 * raises flags on the buttons, which act on them in their own Update. InitTowerMenu connects the
 * events that DeInit disconnects. The second component slides the powers over the shop by giving
 * two animators the same state.
 */
#include "app/hud/ShopMenu.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/Hotkeys.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/AbilityMenu.h"
#include "app/hud/Hud.h"
#include "app/hud/PowersMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "bridge/VistaToSimulation.h"
#include "display/scene/Scene.h"
#include "engine/animation/Animator.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"

namespace app {
namespace {

constexpr int animationStateClosed = 0, animationStateOpen = 1;
constexpr const char* disableStateLabel = "Disable";

// A limit of one on a hero goes without saying.
bool AreCountsShown(const models::GameModel& game, const util::OrderedMap<Text, int>& maxima) {
    return std::ranges::any_of(maxima, [&](const auto& entry) {
        const auto& [id, maximum] = entry;
        const models::TowerModel* tower = game.GetTowerWithName(id);
        // An ordinary tower counts with a limit from 1 to 999, a hero with one from 2 to 999. A
        // single such tower turns the counts on for the whole shop.
        return tower && maximum >= (tower->IsHero() ? 2 : 1) && maximum < ShopMenu::ConsiderInfinite;
    });
}

// Goes through ShopMenu::instance, so the shop's Init must have run before RightMenu uses this.
Animator& PowersButtonAnimator() { return *ShopMenu::instance->powersButton->FindBelow<Animator>(engine::Reach::all); }

}  // namespace

DEFINE_COMPONENT(ShopMenu) {
    pool_.Describe(f);
    FIELDS(scrollRect, shopOrientation, powersButton, quorbsButton, goButton, largeGoButton, upgradesButton);
}

void ShopMenu::OnWake() {
    Listen(scrollRect->GetObject().Add<SceneObjectEvents>().OnDragEvent, &ShopMenu::MenuScrolled);
}

// A press that has turned into scrolling no longer holds its tower.
void ShopMenu::MenuScrolled() { InGame::instance->im->ignoreFirstUp = false; }

void ShopMenu::InitTowerMenu() {
    onInventoryChanged_ = Bridge().OnTowerInventoryChanged.Connect<&ShopMenu::TowerSetChanged>(this);
    onSelectionChanged_ = InGame::instance->im->OnSelectionChanged.Connect([this](auto&) { FollowSelection(); });
    Listen(Game::instance->scene->factory.onSceneLoaded, &ShopMenu::SceneLoaded);
    lockToTower = false;
    scrollRect->StopMovement();
    // Update carries this out in the first frame that has a simulation.
    resetButtonPositions = true;
    ShowSideButtons();
}

void ShopMenu::DeInit() {
    onInventoryChanged_.Disconnect();
    onSelectionChanged_.Disconnect();
    ClearButtons();
    // A rebuild that is still waiting must not carry over, or Update would run it as soon as the
    // next simulation is there.
    rebuildTowerSet = false;
}

void ShopMenu::ShowSideButtons() {
    const bool isSandbox = Context().choice.sandbox;
    const bool hasPowers = !isSandbox && !Context().choice.IsRace();
    // An ordinary match on a SuperWide screen hides the powers button and shows the large go
    // button. Sandbox and race have no powers, so they get the small go button at any ratio.
    const bool arePowersAlwaysOut = hasPowers && GetRatio() == ScreenRatio::SuperWide;
    quorbsButton->SetActive(isSandbox);
    powersButton->SetActive(hasPowers && !arePowersAlwaysOut);
    goButton->SetActive(!arePowersAlwaysOut);
    largeGoButton->SetActive(arePowersAlwaysOut);
}

void ShopMenu::TowerSetChanged() {
    ClearButtons();
    rebuildTowerSet = true;
}

void ShopMenu::ClearButtons() {
    // The selection goes first, because StopHighlight is called on the old button while it is
    // still whole. buttons_ is emptied as well, since SelectFamily reads the tower model of each
    // entry and Clear has taken that away.
    Select(nullptr);
    for (const auto& button : buttons_) button->Clear();
    buttons_.clear();
    pool_.ReturnAll();
}

void ShopMenu::Update() {
    if (!InGame::Simulation()) return;
    if (std::exchange(resetButtonPositions, false)) scrollRect->SetOffset(0);
    // Set anew each frame, so scrolling comes back by itself once the lock or the placement ends.
    scrollRect->SetEnabled(!lockToTower && !InGame::instance->im->IsInPlacementMode());
    // The flag stays up until all the conditions hold, so a change that comes too early is not
    // lost.
    if (rebuildTowerSet && Bridge().IsPlayerInGame() && Bridge().HasInput()) RebuildTowerSet();
}

// Appends to buttons_ without emptying it, and relies on TowerSetChanged having done so before it
// raised the flag.
void ShopMenu::RebuildTowerSet() {
    rebuildTowerSet = false;
    const models::GameModel& game = Bridge().Model();
    auto maxima = Bridge().GetTowerInventoryMaxes();
    const bool showsCounts = AreCountsShown(game, maxima);
    for (const Text id : Bridge().RetrieveTowerDisplayOrder()) {
        if (maxima[id] == 0) continue;
        const auto tower = Bridge().CheckForSkinData(*game.GetTowerWithName(id));
        auto& button = pool_.Take(id).Require<TowerPurchaseButton>();
        // The index is the size before the push, and towers with a limit of 0 do not count. With
        // limits 0, 5 and 5 the third tower gets index 1.
        button.SetTower(*this, tower, showsCounts, tower->IsHero(), std::ssize(buttons_));
        buttons_.push_back(button);
    }
    InGame::instance->hotkeys->Setup();
    if (AbilityMenu::instance) AbilityMenu::instance->RebuildAbilities();
    Select(buttons_.empty() ? nullptr : buttons_.front().Get());
}

std::vector<TowerPurchaseButton*> ShopMenu::Buttons() const { return pool_.InUse<TowerPurchaseButton>(); }

TowerPurchaseButton* ShopMenu::GetSelected() const { return selectedButton.Get(); }

void ShopMenu::Select(TowerPurchaseButton* button) {
    if (selectedButton) selectedButton->StopHighlight();
    selectedButton = button;
    if (button) button->Highlight();
}

void ShopMenu::FollowSelection() {
    const bridge::TowerHandle tower = InGame::instance->im->SelectedTower();
    const auto definition = tower ? tower->Def() : nullptr;
    // An empty selection or a sub-tower on the map leaves the shop's own selection as it was.
    if (definition && !definition->isSubTower) SelectFamily(definition->baseId);
}

void ShopMenu::SelectFamily(Text baseId) {
    for (const auto& button : buttons_) {
        if (button->GetBaseTowerModel()->baseId == baseId) return Select(button.Get());
    }
}

void ShopMenu::LockToTowerIndex(int towerIndex) {
    lockToTower = true;
    const int count = std::ssize(buttons_);
    if (shopOrientation == UIOrientation::Vertical) {
        // Two buttons share a row. With 9 buttons the last row is 4, so index 5 lies in row 2 and
        // gives 1 - 2/4 = 0.5, while row 0 gives 1. The lower bound of 1 avoids a division by zero
        // when there is a single row.
        const int row = towerIndex / 2, lastRow = std::max((count - 1) / 2, 1);
        scrollRect->SetNormalizedPosition(1 - static_cast<float>(row) / lastRow);
    } else {
        scrollRect->SetNormalizedPosition(static_cast<float>(towerIndex) / std::max(count, 1));
    }
    scrollRect->SetEnabled(false);
}

void ShopMenu::PresentTower(int towerIndex) {
    LockToTowerIndex(towerIndex);
    StartRoutine(UnlockSoon());
}

Routine ShopMenu::UnlockSoon() {
    co_await async::Seconds(1);
    UnlockTowerIndex();
}

// A flag stays up until the button's next Update, so several events in one frame cost one refresh.
void ShopMenu::Mark(bool TowerPurchaseButton::* flag) {
    for (const auto& button : buttons_) (*button).*flag = true;
}

void ShopMenu::TowerCreated() {
    Mark(&TowerPurchaseButton::costChanged);
    Mark(&TowerPurchaseButton::towerCountsChanged);
}

void ShopMenu::TowerDestroyed() { Mark(&TowerPurchaseButton::towerCountsChanged); }
void ShopMenu::RoundEnd() { Mark(&TowerPurchaseButton::costChanged); }
void ShopMenu::GameRestarted() { TowerSetChanged(); }  // a resumed match had its own hero; the new one has the chosen
void ShopMenu::XpChanged() { Mark(&TowerPurchaseButton::xpChanged); }
void ShopMenu::UpgradesChanged() { Mark(&TowerPurchaseButton::upgradesChanged); }
void ShopMenu::UnlocksChanged() { Mark(&TowerPurchaseButton::unlocksChanged); }
void ShopMenu::CashChanged() { Mark(&TowerPurchaseButton::cashChanged); }

void ShopMenu::SceneLoaded() {
    XpChanged();
    UpgradesChanged();
    UnlocksChanged();
    CashChanged();
}

DEFINE_COMPONENT(RightMenu) {
    OPTIONAL_FIELDS(panelAnimator);
    ACTION(TogglePowersMenu);
    ACTION(ToggleAbilityMenu);
    ACTION(OpenAbilityMenu);
}

void RightMenu::Setup() {
    SetVisibleState(animationStateClosed);
    PowersButtonAnimator().SetBool(disableStateLabel, !Bridge().Model().powersEnabled);
}

// The animator's integer is the only record of whether the panel is out. Without an animator the
// answer is false.
bool RightMenu::IsPanelOut() const {
    return panelAnimator && panelAnimator->GetInteger(hud::visibleStateLabel) == animationStateOpen;
}

void RightMenu::SetVisibleState(int state) {
    if (!panelAnimator) return;
    panelAnimator->SetInteger(hud::visibleStateLabel, state);
    PowersButtonAnimator().SetInteger(hud::visibleStateLabel, state);
}

void RightMenu::ShowPowersMenu() {
    SetVisibleState(animationStateOpen);
    PowersMenu::instance->Open();
}

void RightMenu::HidePowersMenu() {
    SetVisibleState(animationStateClosed);
    PowersMenu::instance->Close();
}

void RightMenu::TogglePowersMenu() {
    if (!Bridge().Model().powersEnabled) return;
    if (IsPanelOut()) HidePowersMenu();
    else ShowPowersMenu();
}

// Only ever opens: with the panel already out a second call changes nothing, where
// TogglePowersMenu would close it.
void RightMenu::OpenAbilityMenu() {
    if (panelAnimator && Bridge().Model().powersEnabled && !IsPanelOut()) ShowPowersMenu();
}

}  // namespace app
