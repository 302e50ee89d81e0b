/*
 * Fills a scrolling panel with a button for every power of the match and keeps count, lock and
 * highlight in step with the player and the round. LoadPowers rebuilds the buttons from the
 * match's model through the pool; after that they refresh themselves in Update. A press on an
 * available button goes to the input manager's PrimePower, and the placement methods let the panel
 * show the drag. Choosing a power clears the selection of InstaTowerGroupMenu, so the two don't
 * compete. The panel also runs the jump down to the insta towers.
 */
#include "app/hud/PowersMenu.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/ShopMenu.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "player/KavuPlayer.h"

namespace app {

using engine::Color;
using models::PowerModel;

DEFINE_COMPONENT(PowerButton) {}

PowerButton::PowerButton() = default;
PowerButton::~PowerButton() = default;

// The model goes in first, since the calls below read it. StopHighlight is there because the pool
// may hand back a button that was lit for its former power.
void PowerButton::SetPower(util::Ref<PowerModel> power) {
    powerModel = std::move(power);
    StopHighlight();
    UpdatePowerDisplay();
    UpdateIcon();
}

PowerModel* PowerButton::GetPower() const { return powerModel.Get(); }

bool PowerButton::ModeDisabled() const { return powerModel->isDisabledByGameMode || !Bridge().Model().powersEnabled; }

bool PowerButton::RoundDisabled() const {
    return !powerModel->canBeActivatedBetweenRounds && !Bridge().AreRoundsActive();
}

bool PowerButton::IsAvailable() const {
    return !ModeDisabled() && CurrentPlayer().IsPowerAvailable(powerModel->name) && !RoundDisabled();
}

bool PowerButton::ButtonActivated() {
    if (!IsAvailable()) return false;
    PowerButtonDown();
    return true;
}

void PowerButton::Select() { PowersMenu::instance->Select(this); }

void PowerButton::Update() {
    if (!powerModel || !InGame::Simulation()) return;
    UpdatePowerDisplay();
    AdvanceTimers();
}

DEFINE_COMPONENT(StandardPowerButton) {
    FIELDS(icon, selectedHighlight, powerCountIcon, lockedColor, highlightColor, invalidHighlightColor);
}

void StandardPowerButton::StartDragging() { icon->SetActive(false); }
void StandardPowerButton::StopDragging() { icon->SetActive(true); }

void StandardPowerButton::Highlight() {
    // The colour is picked at this moment only; a count that falls to 0 while the button is lit
    // changes nothing until Highlight runs again.
    selectedHighlight->SetColor(GetUseCount() < 1 ? invalidHighlightColor : highlightColor);
    selectedHighlight->SetActive(true);
}

void StandardPowerButton::StopHighlight() { selectedHighlight->SetActive(false); }

Image& StandardPowerButton::GetIcon() const { return *icon; }

int StandardPowerButton::GetUseCount() const { return CurrentPlayer().GetPowerUseCount(powerModel->name); }

void StandardPowerButton::DoubleClickedPowerButton() {
    if (!ModeDisabled()) InGame::instance->ShowPurchasePowerUpScreen(powerModel.Get());
}

void StandardPowerButton::PowerButtonDown() { InGame::instance->im->PrimePower(*this, *powerModel); }

void StandardPowerButton::UpdateIcon() {
    icon->SetSprite(GetSprite(powerModel->icon));
    icon->SetActive(true);
}

void StandardPowerButton::UpdatePowerDisplay() {
    powerCountIcon->UpdateUseCount(GetUseCount());
    icon->grey = IsLocked();
    icon->SetColor(icon->grey ? lockedColor : Color::white);
}

DEFINE_COMPONENT(PowersMenu) {
    pool_.Describe(f);
    FIELDS(animator, scrollRect, getMorePowersLarge, getMorePowersSmall, showInstaVezadosButton,
           showInstaVezadosButtonSmall, iphoneXRect, powerIcon, refusedColor);
    ACTION(ShowInstaVezados);
}

void PowersMenu::OnWake() {
    instance = this;
    Listen(scrollRect->GetObject().Add<SceneObjectEvents>().OnDragEvent, &PowersMenu::MenuScrolled);
}

// A drag by the player wins over a jump in progress: with the flag cleared,
// UpdateShowInstaVezadosButton stops moving the list.
void PowersMenu::MenuScrolled() {
    InGame::instance->im->ignoreFirstUp = false;
    scrollingToInstaVezados = false;
}

void PowersMenu::Init() {
    if (GetRatio() != ScreenRatio::SuperWide) return;
    animator->DestroyNow();
    SetRect(*iphoneXRect);
}

// The panel grows by the width that the map and the shop leave over, and its buttons with it.
void PowersMenu::SetRect(const Object& shape) {
    constexpr float kNarrowest = 232, kRoomForLargeCells = 300, kRoomForTwoColumns = 450;
    constexpr float cellSizeSmall = 180, cellSizeLarge = 220;
    const float extra = ScreenBoxing::GetWidthOffset(*shape.Parent()) - kNarrowest;
    CopyRect(shape, GetObject());
    GetObject().SetSizeDelta(shape.SizeDelta() + Vector2{extra, 0});

    // With a width offset of 700, extra is 468: large button, two columns of 220. With 560 it is
    // 328: small button, one column of 220. With 500 it is 268: one column of 180. The limits are
    // exclusive, so an extra of exactly 450 still gives one column.
    showingLargeButton = extra > kRoomForTwoColumns;
    getMorePowersLarge->SetActive(showingLargeButton);
    getMorePowersSmall->SetActive(!showingLargeButton);
    const float cell = extra > kRoomForLargeCells ? cellSizeLarge : cellSizeSmall;
    for (engine::Grid* grid : scrollRect->Content().FindAllBelow<engine::Grid>(engine::Reach::all)) {
        grid->cell = {cell, cell};
        grid->columns = showingLargeButton ? 2 : 1;
        grid->GetObject().RequestLayout();
    }
}

void PowersMenu::LoadPowers() {
    Listen(InGame::instance->im->OnSceneHit, &PowersMenu::OnSceneHit);
    RebuildPowers();
    scrollRect->SetEnabled(true);
    scrollRect->SetOffset(0);
    scrollingToInstaVezados = false;
    // Which button this is depends on showingLargeButton, so on a super wide screen Init has to
    // come before this.
    GetMorePowersButton()->SetInteractable(Bridge().Model().powersEnabled);
    UpdateShowInstaVezadosButton();
}

void PowersMenu::RebuildPowers() {
    // Done before the buttons go back to the pool, so the old one loses its highlight and
    // selectedButton doesn't stay on a button that will show another power.
    Select(nullptr);
    pool_.ReturnAll();
    powerIcon->SetActive(false);
    for (PowerModel* power : Bridge().Model().powers) pool_.Take(power->name).Require<PowerButton>().SetPower(power);
}

void PowersMenu::OnSceneHit() { RightMenu::instance->HidePowersMenu(); }

void PowersMenu::Open() {
    constexpr const char* powersPopupEvent = "ft_powers";
    open = true;
    if (CurrentPlayer().HasSeenEvent(powersPopupEvent) || !HasAPowerToUse()) return;
    InGame::instance->ShowEventPopup({.eventName = powersPopupEvent, .image = EventPicture::powers});
}

void PowersMenu::Close() {
    open = false;
    InstaTowerGroupMenu::instance->ClearSelection();
}

bool PowersMenu::HasAPowerToUse() const {
    for (const PowerModel* power : Bridge().Model().powers) {
        if (CurrentPlayer().IsPowerAvailable(power->name)) return true;
    }
    return false;
}

// Null clears the selection and leaves that of the insta towers alone. Choosing the same button
// again turns its highlight off and on, which refreshes the colour.
void PowersMenu::Select(PowerButton* button) {
    if (selectedButton) selectedButton->StopHighlight();
    selectedButton = button;
    if (!button) return;
    button->Highlight();
    InstaTowerGroupMenu::instance->ClearSelection();
}

void PowersMenu::StartPowerPlacement(PowerButton& button) {
    if (!button.GetPower()->tower) {
        powerIcon->SetSprite(button.GetIcon().GetSprite());
        powerIcon->SetActive(true);
    }
    // Otherwise the drag could scroll the list as well. EndPowerPlacement turns scrolling on again
    // but leaves the button selected.
    scrollRect->SetEnabled(false);
    Select(&button);
}

void PowersMenu::UpdatePowerPlacer(Vector2 point, bool canPlace) {
    powerIcon->GetObject().SetWorldPosition({point.x, point.y, 0});
    powerIcon->SetColor(canPlace ? Color::white : refusedColor);
}

void PowersMenu::EndPowerPlacement() {
    powerIcon->SetActive(false);
    scrollRect->SetEnabled(true);
}

bool PowersMenu::InsideMenuRect(Vector2 point) const { return GetObject().ContainsPoint(point); }

// One use is taken here; the two below settle that expense, with true or false for how it went.
void PowersMenu::PowerUseSuccess(const PowerModel& power) { CurrentPlayer().ConsumePower(power.name, 1); }
void PowersMenu::PowerUseDone(const PowerModel& power) { CurrentPlayer().SettleExpense({.power = power.name}, true); }
void PowersMenu::PowerUseFailed(const PowerModel& power) {
    CurrentPlayer().SettleExpense({.power = power.name}, false);
}

void PowersMenu::Update() {
    if (InGame::Simulation() && Bridge().Model().powersEnabled) UpdateShowInstaVezadosButton();
}

float PowersMenu::InstaSectionOffset() const {
    const auto& grid = pool_.Container().Require<engine::Grid>();
    // Whole division leaves out a last row that isn't full: 5 buttons in 2 columns count as 2
    // rows, so the jump stops with the fifth still in view. The cap at Range keeps the target
    // where the list can scroll to.
    const int fullRows = std::ssize(pool_.Container().Children()) / grid.columns;
    return std::min((grid.cell.y + grid.gap.y) * fullRows, scrollRect->Range());
}

void PowersMenu::UpdateShowInstaVezadosButton() {
    constexpr float kJumpSeconds = 0.4f;
    const float section = InstaSectionOffset();
    if (scrollingToInstaVezados) {
        // The speed is the whole range in 0.4 s, however short the way: with a range of 1000 and a
        // frame of 0.02 s, a step of 50. Unscaled time makes it independent of the game's speed.
        const float next = scrollRect->Offset() + scrollRect->Range() * async::UnscaledDeltaTime() / kJumpSeconds;
        scrollRect->SetOffset(std::min(next, section));
        scrollingToInstaVezados = next < section;
    }
    // The slack of 1 hides the button once the list is as good as there, and keeps it hidden when
    // the section starts at the top.
    const bool offersJump = scrollRect->Offset() < section - 1 && CurrentPlayer().HasInstaTower();
    showInstaVezadosButton->SetActive(offersJump && showingLargeButton);
    showInstaVezadosButtonSmall->SetActive(offersJump && !showingLargeButton);
}

}  // namespace app
