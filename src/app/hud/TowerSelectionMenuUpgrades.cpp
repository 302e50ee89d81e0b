// The selected tower's panel: buying upgrades, the cards that tell of them, and a hero's levels.
#include <algorithm>

#include "app/game/InGame.h"
#include "app/hud/Hud.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/hud/UpgradeRow.h"
#include "app/menus/HeroLevels.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AnalyticsManager.h"
#include "app/progression/UpgradeScreen.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/towers/TowerModel.h"
#include "widgets/CashText.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

constexpr const char *leftStateSlideIn = "LeftSlideIn", *rightStateSlideIn = "RightSlideIn";

// Called once a purchase has succeeded and the tower still exists. The tiers are read from the
// tower's definition at that moment, while the cost is the one fixed at the click. Fractions are
// dropped and z is reported with its sign turned, so a tower at x 12.7, z -30.2 is reported as 12,
// 30.
void ReportUpgrade(const bridge::TowerToSimulation& tower, Text upgrade, float cost) {
    using util::TruncToInt;
    const util::Ref<models::TowerModel> def = tower.Def();
    AnalyticsManager::instance->UpgradeUnit(def->baseId, upgrade, {def->tiers[0], def->tiers[1], def->tiers[2]},
                                            Bridge().GetCurrentRound(), TruncToInt(cost),
                                            TruncToInt(tower.position().x), TruncToInt(-tower.position().z));
}

}  // namespace

// ---- the rows -------------------------------------------------------------------------------------------------------

// A purchase shows at once: each row is ahead of the tower by the requests that are still open.
void TowerSelectionMenu::InitUpgradeButtons() {
    if (!HasTower() || IsHeroSelected()) return;
    for (int path = 0; path < std::ssize(upgradeButtons); ++path) {
        // Counted by tower id because requests_ can still hold purchases for a tower that was
        // selected before. With tier 2 on a path and one request open there, the row is set up at
        // tier 3.
        const auto open = std::ranges::count_if(requests_, [&](const UpgradeRequest& request) {
            return request.towerId == selectedTower->id() && request.path == path;
        });
        upgradeButtons[path]->InitForTower(path, selectedTower, static_cast<int>(open));
    }
    // Drawing waits until the loop is done: whether a path is closed depends on the tiers of all
    // three rows, so drawing inside the loop would mix the new tower's tiers with the old one's.
    UpdateUpgradeVisuals();
}

void TowerSelectionMenu::UpdateUpgradeVisuals() {
    if (!HasTower() || IsHeroSelected()) return;
    for (const Weak<UpgradeObject>& row : upgradeButtons) row->UpdateVisuals();
}

// A tower that came or went may change a price, or be what an upgrade waits for.
void TowerSelectionMenu::CheckUpgradeCosts() { UpdateUpgradeVisuals(); }

void TowerSelectionMenu::TowerXpChanged() {
    if (!HasTower() || IsHeroSelected()) return;
    // Lighter than a full redraw: a button is redrawn only if it was drawn as Upgradable or
    // NotEnoughXp and its status is now another.
    for (const Weak<UpgradeObject>& row : upgradeButtons) row->CheckXP();
}

bool TowerSelectionMenu::IsUpgradePathClosed(int path) const {
    // Goes by the rows' tiers, which include open requests, not by the tower's own. So a purchase
    // can close another path before the simulation has answered. The rows must have been through
    // InitForTower for this tower.
    return IsPathClosed({upgradeButtons[0]->GetTier(), upgradeButtons[1]->GetTier(), upgradeButtons[2]->GetTier()},
                        path);
}

// ---- buying ---------------------------------------------------------------------------------------------------------

void TowerSelectionMenu::UpgradeTower(int row) {
    if (!HasTower() || !selectedTower->Def()->upgrades) return;
    if (IsHeroSelected()) return UnlockNextHeroLevel();
    UpgradeButton& button = *upgradeButtons.at(row)->upgradeButton;
    // The status is worked out anew at the click, so cash, ownership or locks that changed since
    // the last drawing count. The price is the one stored when the button last ran UpdateCost.
    switch (button.GetUpgradeStatus()) {
        case UpgradeStatus::Purchasable: return AskToUpgrade(*button.GetUpgrade(), row, button.GetUpgradeCost());
        case UpgradeStatus::Upgradable:
            // The clock is stopped only if the upgrade screen really opened.
            if (UpgradeScreen::instance->Show(selectedTower->Def()->baseId, button.GetUpgrade()->name))
                InGame::StopClock();
            return;
        default: return button.ShowRefusal();
    }
}

void TowerSelectionMenu::AskToUpgrade(const models::UpgradeModel& upgrade, int path, float cost) {
    // An upgrade without a confirmation key is bought at once. Otherwise the key is the stem of
    // two texts, the key plus " Title" and the key plus " Body".
    if (upgrade.confirmation.IsNullOrEmpty()) return UpgradeTower(selectedTower, upgrade.name, path, cost);
    // Each way out of the popup, whether OK, Cancel or abandoned, has to resume the clock that is
    // stopped here. A new way out needs the same call.
    InGame::StopClock();
    PopupScreen::instance->ShowPopup({
        .placement = Placement::inGameCenter,
        .title = GetText(upgrade.confirmation + " Title"),
        .body = GetText(upgrade.confirmation + " Body"),
        .okString = GetText("Do It"),
        .okCallback = Callback([self = Weak(this), tower = selectedTower, name = upgrade.name, path, cost] {
            // The purchase goes to the tower, path and price that were asked about, even if
            // another tower is selected by now. If the panel or the tower is gone, nothing is
            // bought, but the clock still resumes.
            if (self && !tower->IsDestroyed()) self->UpgradeTower(tower, name, path, cost);
            InGame::ResumeClock();
        }),
        .cancelString = GetText("Cancel"),
        .cancelCallback = &InGame::ResumeClock,
        .background = BackGround::Grey,
        .abandonedCallback = &InGame::ResumeClock,
    });
}

void TowerSelectionMenu::UpgradeTower(const TowerHandle& tower, Text upgrade, int path, float cost) {
    // The number tells requests apart, since one tower can have several open on the same path at
    // the same price.
    const int number = ++lastRequest_;
    // Recorded before the tower is asked, so that the answer finds its entry however soon it
    // comes, and the rows and the cash already reckon with the purchase.
    requests_.push_back({number, tower->id(), path, cost});
    RequestsChanged();
    if (tower == selectedTower) upgradeButtons[path]->WobbleUpgrade();
    tower->Upgrade(path, [self = Weak(this), number, tower, upgrade, cost](bool success) {
        // The request is dropped on failure too. The rows then fall back to the tiers that the
        // tower really has, and its price no longer counts against the cash. The report below
        // doesn't need the panel, so it is made even if the panel is gone.
        if (self) self->UpgradeAnswered(number);
        if (success && !tower->IsDestroyed()) ReportUpgrade(*tower, upgrade, cost);
    });
}

void TowerSelectionMenu::UpgradeAnswered(int requestNumber) {
    // A number that is no longer in the list removes nothing, as happens when an answer arrives
    // after ForgetRequests.
    std::erase_if(requests_, [&](const UpgradeRequest& request) { return request.number == requestNumber; });
    RequestsChanged();
}

void TowerSelectionMenu::ForgetRequests() {
    // lastRequest_ goes on counting, so a late answer to a forgotten request can't remove a newer
    // one.
    requests_.clear();
    RequestsChanged();
}

void TowerSelectionMenu::RequestsChanged() {
    // Summed afresh rather than adjusted, so it can't drift from the list. Open requests of 500
    // and 300, for whichever towers, give -800. It must be ready before InitUpgradeButtons, whose
    // drawing compares prices with it.
    UpgradeButton::upgradeCashOffset = 0;
    for (const UpgradeRequest& request : requests_) UpgradeButton::upgradeCashOffset -= request.cost;
    InitUpgradeButtons();
    // InitUpgradeButtons returns at once for a hero, so the level button has to be brought up to
    // date here.
    if (IsHeroSelected()) UpdateUnlockCost();
}

// ---- the cards ------------------------------------------------------------------------------------------------------

int TowerSelectionMenu::InfoSide() const { return std::min(VisibleState(), animationStateOpenRight); }

void TowerSelectionMenu::SetInfoState(int row, int state) {
    if (row < 0 || row >= std::ssize(additionalInfoAnimatiors)) return;
    Animator& info = *additionalInfoAnimatiors[row];
    // This integer is also the record of whether a card is open: OpenInfo and both forms of
    // ToggleNextInfo read it back.
    info.SetInteger(hud::visibleStateLabel, state);
    if (state != animationStateClosed)
        info.SetTrigger(state == animationStateOpenLeft ? leftStateSlideIn : rightStateSlideIn);
}

void TowerSelectionMenu::OpenInfo(int row) {
    // A card already open on the right side doesn't slide in again, but one that stands on the
    // other side does. While the panel itself is closed, no card opens.
    const bool isOpen = additionalInfoAnimatiors.at(row)->GetInteger(hud::visibleStateLabel) == InfoSide();
    if (!isOpen && InfoSide() != animationStateClosed) SetInfoState(row, InfoSide());
}

void TowerSelectionMenu::OpenNextInfo(int row) {
    if (!IsHeroSelected() && upgradeButtons.at(row)->upgradeButton->GetUpgrade()) OpenInfo(row);
}

void TowerSelectionMenu::CloseInfo(int row) { SetInfoState(row, animationStateClosed); }

void TowerSelectionMenu::ToggleCurrentInfo(int row) { SetInfoState(row, InfoSide()); }

void TowerSelectionMenu::ToggleNextInfo(int row) {
    if (row < 0 || row >= std::ssize(additionalInfoAnimatiors)) return;
    if (additionalInfoAnimatiors[row]->GetInteger(hud::visibleStateLabel) == animationStateClosed) OpenNextInfo(row);
    else CloseInfo(row);
}

void TowerSelectionMenu::ToggleNextInfo() {
    if (!HasTower()) return;
    if (IsHeroSelected()) {
        UiScreen::ShowIngameHeroSelect(selectedTower->Def()->baseId, selectedTower);
        return;
    }
    // A closed path's card never opens, so the button goes by those that could.
    int closed = 0, offered = 0;
    for (int row = 0; row < std::ssize(upgradeButtons); ++row) {
        upgradeButtons[row]->upgradeButton->UpdateInfoText();
        if (!upgradeButtons[row]->upgradeButton->GetUpgrade()) continue;
        ++offered;
        closed += additionalInfoAnimatiors[row]->GetInteger(hud::visibleStateLabel) == animationStateClosed;
    }
    // With three rows on offer and two cards closed, the button opens them all; with one closed,
    // it closes them all. With a single row on offer, closed is at most 1, so the second test is
    // what lets that card open.
    const bool opens = closed > 1 || closed == offered;
    for (int row = 0; row < std::ssize(upgradeButtons); ++row) {
        if (opens && upgradeButtons[row]->upgradeButton->GetUpgrade()) OpenInfo(row);
        else CloseInfo(row);
    }
}

// ---- a hero ---------------------------------------------------------------------------------------------------------

void TowerSelectionMenu::UpdateXpBar() { HeroXpBar->fill = ShareOfLevel(*selectedTower->hero); }

void TowerSelectionMenu::UpdateCurrentLevel() {
    const int level = selectedTower->hero->level();
    CurrentHeroLevelTitle->SetText(LevelTitle(level));
    CurrentHeroLevel->SetText(level);
    CurrentHeroLevelDescription->SetKey(LevelDescriptionKey(selectedTower->Def()->baseId, level));
}

void TowerSelectionMenu::UpdateNextLevel() {
    const int next = selectedTower->hero->level() + 1;
    // The texts go by kLastHeroLevel, while the button in UpdateUnlockCost goes by the hero's own
    // maxLevel.
    if (next <= kLastHeroLevel) {
        NextHeroLevelTitle->SetText(GetText("Unlock Hero") + " " + std::to_string(next));
        NextHeroLevelDescription->SetKey(LevelDescriptionKey(selectedTower->Def()->baseId, next));
    } else {
        NextHeroLevelTitle->SetText(GetText("Max Level Reached"));
        NextHeroLevelDescription->SetText("");
    }
}

void TowerSelectionMenu::UpdateUnlockCost() {
    const bridge::HeroToSimulation& hero = *selectedTower->hero;
    unlockNextHeroLevelBtn->SetActive(hero.level() < hero.maxLevel());
    UnlockNextHeroCost->SetText(CashText(hero.costToLevelUp()));
    // One open request for this hero is enough to hold the button back until the answer comes.
    const bool isWaiting =
        std::ranges::find(requests_, selectedTower->id(), &UpgradeRequest::towerId) != requests_.end();
    unlockNextHeroLevelBtn->SetInteractable(!isWaiting && IsOwnTower() && Bridge().GetCash() >= hero.costToLevelUp());
}

void TowerSelectionMenu::UnlockNextHeroLevel() {
    if (!IsHeroSelected()) return;
    const bridge::HeroToSimulation& hero = *selectedTower->hero;
    const float cost = hero.costToLevelUp();
    // The button's state carries the checks on ownership, cash and open requests that
    // UpdateUnlockCost made, so that method must run whenever one of them changes.
    if (!unlockNextHeroLevelBtn->IsInteractable() || hero.level() >= hero.maxLevel()) return;
    const int number = ++lastRequest_;
    // A hero has no paths. The 0 only fills the field, since rows are not set up for a hero.
    requests_.push_back({number, selectedTower->id(), 0, cost});
    RequestsChanged();  // a second click would buy the level after it, at a price that nobody has seen
    hero.PurchaseLevelUp([self = Weak(this), number, tower = selectedTower, cost](bool success) {
        if (self) self->UpgradeAnswered(number);
        if (!success || tower->IsDestroyed()) return;
        AnalyticsManager::instance->LevelUpHero(tower->Def()->baseId, tower->hero->level(), util::TruncToInt(cost),
                                                Bridge().GetCurrentRound(), Bridge().GetMapName(),
                                                Bridge().GetDifficultyName());
    });
}

}  // namespace app
