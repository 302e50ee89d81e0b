/*
 * Draws one row of the tower panel: the upgrade a path has, the next one with its price or lock,
 * and the tier marks. InitForTower gives the row its tower and tier and loads both upgrades
 * without drawing; UpdateVisuals draws once all the rows are set, as they can close each other.
 * Changes of cash and XP take a shorter way that redraws the button only if its status has
 * changed. The two slots share one card, so the row lets the current upgrade rewrite its text
 * last. Clicks go to TowerSelectionMenu, which asks the button for its status and price.
 */
#include "app/hud/UpgradeRow.h"

#include <fmt/core.h>

#include <algorithm>

#include "app/game/InGame.h"
#include "app/hud/Hud.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/progression/UpgradePaths.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "widgets/CashText.h"

namespace app {

using util::Constants;

bool IsPathClosed(std::array<int, 3> tiers, int path) {
    // Looks at the two other paths. With tiers 2, 3, 0, the third path is closed because both
    // others are begun (lower is 2). The first is closed because it stands at 2 while another is
    // at 3. The second stays open, since the highest beside it is only 2.
    const auto [lower, higher] = std::minmax(tiers[(path + 1) % 3], tiers[(path + 2) % 3]);
    return lower > 0 || (tiers[path] >= 2 && higher > 2);
}

// ---- both slots -----------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(UpgradeSlot) { FIELDS(row, icon, infoTitle, infoDescription, wobbleAnimation, hoverPopupDelay); }

UpgradeSlot::UpgradeSlot() = default;
UpgradeSlot::~UpgradeSlot() = default;

const models::UpgradeModel* UpgradeSlot::GetUpgrade() const { return upgrade.Get(); }

// Only stores the upgrade. The slot looks as before until UpdateVisuals runs.
void UpgradeSlot::SetUpgrade(models::UpgradeModel* value) { upgrade = value; }

void UpgradeSlot::UpdateInfoText() {
    // Without an upgrade the card keeps its text, so whoever empties a slot has to write the
    // title, as UpgradeButton::UpdateVisuals does.
    if (!upgrade) return;
    infoTitle->SetKey(upgrade->name);
    infoDescription->SetKey(upgrade->name + " Description");
}

void UpgradeSlot::KeepTip() {
    if (showingTip) UpdateInfoText();
}

void UpgradeSlot::WobbleUpgrade() { wobbleAnimation->SetTrigger("Wobble"); }

bool UpgradeSlot::IsInteractable() const { return GetObject().Require<Button>().IsInteractable(); }

void UpgradeSlot::OnPointerEnter() {
    // Hovering counts only on standalone platforms. Elsewhere CurrentUpgrade opens its card on a
    // press.
    if (!util::Platform::isStandalone || !IsInteractable()) return;
    hovering = true;
    showingTip = false;
    startedHoveringAt = async::RealTime();
}

void UpgradeSlot::OnPointerExit() {
    // Closes the card only if the hover lasted long enough to show the tip, so a brief pass over
    // the slot leaves a card alone that was opened by other means.
    if (showingTip) TowerSelectionMenu::instance->CloseInfo(row);
    hovering = showingTip = false;
}

void UpgradeSlot::Update() {
    // With the default delay of 0.2, a pointer that leaves after 0.15 seconds opens nothing.
    // showingTip makes sure that this happens once per hover.
    if (!hovering || showingTip || async::RealTime() - startedHoveringAt <= hoverPopupDelay) return;
    showingTip = true;
    UpdateInfoText();
    // Asked again because the button may have been switched off during the delay.
    if (IsInteractable()) OpenTip();
}

// ---- the upgrade that it has ----------------------------------------------------------------------------------------

DEFINE_COMPONENT(CurrentUpgrade) {
    FIELDS(notUpgraded);
    OPTIONAL_FIELDS(label, cost);
}

void CurrentUpgrade::OnWake() {
    Listen(GetObject().Require<Button>().OnPointerDownEvent, &CurrentUpgrade::OnCursorDown);
}

void CurrentUpgrade::OnCursorDown() {
    if (util::Platform::isStandalone || !IsInteractable()) return;
    UpdateInfoText();
    OpenTip();
}

void CurrentUpgrade::OpenTip() { TowerSelectionMenu::instance->OpenInfo(row); }

void CurrentUpgrade::UpdateVisuals() {
    const bool isOwned = bool(upgrade);
    // This also decides whether the slot answers the pointer, as hovering and pressing both ask
    // IsInteractable. An empty slot therefore opens no card.
    GetObject().Require<Button>().SetInteractable(isOwned);
    icon->SetSprite(isOwned ? GetSprite(upgrade->icon) : nullptr);
    notUpgraded->SetActive(!isOwned);
    const auto show = [&](const Weak<Label>& text, Text key) {
        // label and cost are optional fields, so a layout may come without them.
        if (!text) return;
        text->SetKey(key);
        text->SetEnabled(isOwned);
    };
    show(label, isOwned ? upgrade->name : "Not Upgraded");
    show(cost, isOwned ? "Owned" : "Empty");
}

// ---- the next one ---------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(UpgradeButton) {
    FIELDS(label, cost, lockedText, upgradableIcon, lockedIcon, backgroundActive, backgroundInactive);
    FIELDS(costActiveColor, costInactiveColor, upgradeAvailableColor, upgradeUnavailableColor);
    FIELDS(purchasableColor, nonPurchasableColor);
    OPTIONAL_FIELDS(vezadoVillageRequirement);
}

void UpgradeButton::OpenTip() { TowerSelectionMenu::instance->OpenNextInfo(row); }

void UpgradeButton::ShowRefusal() {
    engine::Input::Current().onRefused.Raise(
        fmt::format("{} is locked, or too dear at {:.0f}", upgrade ? upgrade->name.View() : "this", GetUpgradeCost()));
    wobbleAnimation->SetTrigger("Refused");
}

bool UpgradeButton::HasUnlockedUpgrade() const { return upgrade && CurrentPlayer().HasUpgrade(upgrade->name); }

Text UpgradeButton::IsUpgradeBlocked() const {
    // Tiers of upgrades count from 0: a tower at tier 2 is offered the upgrade whose tier is 2,
    // which leads to tier 3. If a request is open, the row is a step ahead of the tower, the two
    // differ, and no lock is looked up.
    const bool isVeryNext = upgrade && tts->Def()->tiers[upgrade->path] == upgrade->tier;
    return isVeryNext ? tts->IsUpgradeBlocked(upgrade->path, upgrade->tier + 1) : nullptr;
}

UpgradeStatus UpgradeButton::GetUpgradeStatus() const {
    using enum UpgradeStatus;
    // The first match wins, so the order matters. This line guards the pointers used below,
    // missing XP hides a special lock, and a special lock is told before a lack of cash.
    if (!upgrade || !tts || tts->IsDestroyed()) return None;
    if (tts->owner() != Bridge().GetInputId()) return DoesNotOwn;
    if (InGame::instance->lockTowerUpgrades) return Locked;
    if (!HasUnlockedUpgrade()) {
        const float xpCost = static_cast<float>(upgrade->xpCost);
        return CurrentPlayer().CanAcquireUpgrade(tts->Def()->baseId, xpCost) ? Upgradable : NotEnoughXp;
    }
    if (IsUpgradeBlocked()) return SpecialLocked;
    // The offset is zero or negative and holds back money for open requests. With 1000 in cash and
    // 800 asked for, a price of 250 can't be afforded.
    return Bridge().GetCash() + upgradeCashOffset >= upgradeCost ? Purchasable : CanNotAfford;
}

void UpgradeButton::UpdateCost() {
    constexpr float kNoPrice = 999999;
    upgradeCost =
        upgrade ? tts->GetUpgradeCost(upgrade->path, upgrade->tier + 1, static_cast<float>(upgrade->cost)) : kNoPrice;
}

void UpgradeButton::UpdateCostVisuals() {
    // The XP price comes first, so an upgrade still to be unlocked shows its XP even if it would
    // cost no cash. The upgrade must not be null here; ShowOffer is reached only with one.
    if (!HasUnlockedUpgrade()) cost->SetText(std::to_string(upgrade->xpCost) + " " + GetText("XP"));
    else if (upgradeCost <= 0) cost->SetKey("Free");
    else cost->SetText(CashText(upgradeCost));
}

void UpgradeButton::UpdateVisuals() {
    using enum UpgradeStatus;
    // The price has to be fresh before the status, which compares the cash with it. The stored
    // status is then what the helpers below draw from, and what ShowChange later compares with.
    UpdateCost();
    upgradeStatus = GetUpgradeStatus();
    const bool isShut = upgradeStatus == Locked || upgradeStatus == None;

    // Everything is blanked first, because some states write only part of it and would otherwise
    // leave the last tower's name or price standing.
    icon->SetSprite(nullptr);
    for (const Weak<Label>& text : {label, cost, infoDescription}) text->SetText("");
    lockedText->SetActive(isShut);
    lockedIcon->SetActive(upgradeStatus == Locked);
    upgradableIcon->SetActive(upgradeStatus == Upgradable || upgradeStatus == NotEnoughXp);
    UpdateSpecialLockUI();
    if (isShut) {
        // None also covers a path closed by the others, since UpgradeObject::UpdateVisuals takes
        // the button's upgrade away.
        infoTitle->SetKey(upgradeStatus == Locked ? "Upgrade Locked" : "Max Tier Reached");
        lockedText->SetKey(upgradeStatus == Locked ? "Upgrade Locked" : "Max Upgrades");
    } else {
        UpdateInfoText();
        // Under a special lock the card still describes the upgrade, but the button shows no name,
        // icon or price.
        if (upgradeStatus != SpecialLocked) ShowOffer();
    }
    ShowLook();
}

void UpgradeButton::UpdateSpecialLockUI() {
    if (upgradeStatus == UpgradeStatus::SpecialLocked) SetSpecialLocksActive(IsUpgradeBlocked());
    else SetSpecialLocksNotActive();
}

// A lock that nothing here explains leaves the button blank.
void UpgradeButton::SetSpecialLocksActive(Text lockId) {
    if (vezadoVillageRequirement) vezadoVillageRequirement->SetActive(vezadoVillageRequirement->name == lockId);
}

void UpgradeButton::SetSpecialLocksNotActive() {
    if (vezadoVillageRequirement) vezadoVillageRequirement->SetActive(false);
}

void UpgradeButton::ShowOffer() {
    label->SetKey(upgrade->name);
    icon->SetSprite(GetSprite(upgrade->icon));
    UpdateCostVisuals();
}

void UpgradeButton::ShowLook() {
    using enum UpgradeStatus;
    const bool isActive = upgradeStatus == Purchasable || upgradeStatus == Upgradable;
    backgroundActive->SetActive(isActive);
    backgroundInactive->SetActive(!isActive);
    label->SetColor(isActive ? purchasableColor : nonPurchasableColor);
    upgradableIcon->SetColor(isActive ? upgradeAvailableColor : upgradeUnavailableColor);
    // Only a lack of cash changes the price's colour. A button dimmed for another reason keeps the
    // active one.
    cost->SetColor(upgradeStatus == CanNotAfford ? costInactiveColor : costActiveColor);
}

void UpgradeButton::ShowChange(UpgradeStatus one, UpgradeStatus other) {
    // upgradeStatus is the status as last drawn. At a price of 500, cash falling from 600 to 550
    // redraws nothing; falling to 400 turns Purchasable into CanNotAfford and redraws. A button
    // drawn as neither of the two is left alone.
    if ((upgradeStatus == one || upgradeStatus == other) && GetUpgradeStatus() != upgradeStatus) UpdateVisuals();
}

// ---- the row --------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(TierObject) { FIELDS(onImage, offImage); }

void TierObject::Show(bool isOn) {
    onImage->SetActive(isOn);
    offImage->SetActive(!isOn);
}

DEFINE_COMPONENT(UpgradeObject) {
    FIELDS(buttonID, upgradeButton, currentUpgrade, tiers, locked);
    ACTION(OnUpgrade);
}

void UpgradeObject::InitForTower(int forPath, TowerHandle tower, int tiersAhead) {
    path = forPath;
    // The handle is moved into the row first and then copied to the button, so the parameter is
    // empty from here on.
    upgradeButton->tts = tts = std::move(tower);
    const util::Ref<models::TowerModel> def = tts->Def();
    // A path that the definition has no entry for counts as tier 0. The cap keeps open requests
    // from pushing the row beyond the last tier.
    tier = std::min((path < def->tiers.Length() ? def->tiers[path] : 0) + tiersAhead, Constants::tierCount);
    LoadUpgrades();
}

void UpgradeObject::DeInit() {
    // Leaves the drawing as it is. With no tower, UpdateVisuals returns at once until InitForTower
    // runs again.
    upgradeButton->tts = tts = nullptr;
    tier = 0;
    currentUpgrade->SetUpgrade(nullptr);
    upgradeButton->SetUpgrade(nullptr);
}

void UpgradeObject::LoadUpgrades() {
    const bool hasNext = tier < Constants::tierCount && !tts->IsUpgradeLocked(path, tier + 1);
    // GetUpgrade takes the tier one starts from. At tier 2, the upgrade held is the one from 1 to
    // 2, and the one on offer goes from 2 to 3.
    currentUpgrade->SetUpgrade(tier > 0 ? GetUpgrade(tier - 1) : nullptr);
    upgradeButton->SetUpgrade(hasNext ? GetUpgrade(tier) : nullptr);
}

// The upgrade as it is offered to a tower that has taken this path alone.
models::UpgradeModel* UpgradeObject::GetUpgrade(int fromTier) const {
    const models::GameModel& game = Bridge().Model();
    // For path 1 and tier 2 this looks up the form 0, 2, 0, whatever the tower has on its other
    // paths. If there is no such form, the slot stays empty.
    std::array<int, 3> alone{};
    alone.at(path) = fromTier;
    const models::TowerModel* form = game.GetTower(tts->Def()->baseId, alone[0], alone[1], alone[2]);
    return form ? NextOnPath(game, *form, path) : nullptr;
}

void UpgradeObject::UpdateVisuals() {
    if (!tts) return;
    // Comes before CheckLocked, which looks at whether both slots are empty. The upgrade isn't put
    // back here; that takes another InitForTower.
    if (TowerSelectionMenu::instance->IsUpgradePathClosed(path)) upgradeButton->SetUpgrade(nullptr);
    CheckLocked();
    SetTier(tier);
    currentUpgrade->UpdateVisuals();
    upgradeButton->UpdateVisuals();
    // The button has just written on the shared card. If the pointer rests on the current upgrade,
    // its text has to be put back.
    currentUpgrade->KeepTip();
}

void UpgradeObject::CheckCash() {
    upgradeButton->CheckCash();
    currentUpgrade->KeepTip();
}

void UpgradeObject::CheckXP() {
    upgradeButton->CheckXP();
    currentUpgrade->KeepTip();
}

void UpgradeObject::CheckLocked() {
    // Happens at tier 0 with nothing on offer, for instance on a third path once two others are
    // begun. Its card is closed, as it has nothing left to tell.
    const bool isEmpty = !currentUpgrade->GetUpgrade() && !upgradeButton->GetUpgrade();
    locked->SetActive(isEmpty);
    upgradeButton->SetActive(!isEmpty);
    currentUpgrade->SetActive(!isEmpty);
    if (isEmpty) TowerSelectionMenu::instance->CloseInfo(buttonID);
}

void UpgradeObject::SetTier(int shownTier) {
    for (int i = 0; i < std::ssize(tiers); ++i) {
        if (i < shownTier) tiers[i]->TurnOn();
        else tiers[i]->TurnOff();
    }
}

void UpgradeObject::WobbleUpgrade() {
    upgradeButton->WobbleUpgrade();
    currentUpgrade->WobbleUpgrade();
}

// buttonID must be the row's place in upgradeButtons, since UpgradeTower uses it both to find the
// row and as the path to buy on.
void UpgradeObject::OnUpgrade() { TowerSelectionMenu::instance->UpgradeTower(buttonID); }

}  // namespace app
