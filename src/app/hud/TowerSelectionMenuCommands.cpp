// The selected tower's panel: priorities and the tower's own actions, abilities, selling and banks.
#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/AbilityButton.h"
#include "app/hud/Hud.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/menus/Payments.h"
#include "bridge/VistaToSimulation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerLifeModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/texts/TextKeys.h"
#include "widgets/CashText.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

// `label` stands on `part`, which is only there while there is something to tell.
void ShowAmount(Object& part, Label& label, float amount, const char* sign = "") {
    // Zero and negative amounts hide the part and leave the label's old text. The sign is put
    // before a positive amount, as the debt does with "-".
    part.SetActive(amount > 0);
    if (amount > 0) label.SetText(sign + CashText(amount));
}

}  // namespace

// ---- priorities -----------------------------------------------------------------------------------------------------

void TowerSelectionMenu::UpdateTargetType() {
    if (!HasTower()) return;
    const models::TargetType type = selectedTower->TargetType();
    const bool isOwn = IsOwnTower();
    // Another player's tower gets an empty default, so its actions are not asked for. The data
    // holds one alternative at a time, so at most one of `action` and `paidAction` is set.
    const models::CustomUIData custom = isOwn ? selectedTower->GetCustomUIData() : models::CustomUIData();
    const auto* action = std::get_if<models::ActionButtonUI>(&custom);
    const auto* paidAction = std::get_if<models::VezadoMoneyButtonUI>(&custom);

    // The action's own text takes precedence over the target type, which shows as blank if it is
    // empty or "None".
    if (action) targetText->SetKey(action->buttonText);
    else if (type.id.IsNullOrEmpty() || type.id == "None") targetText->SetText("");
    else targetText->SetKey(player::TargetTypeKey(type.id));
    if (paidAction) {
        vezadoMoneyButtonText->SetKey(paidAction->buttonText);
        vezadoMoneyButtonCostText->SetText(paidAction->vezadoMoneyCost);
    }

    const bool hasChoice = selectedTower->Def()->targetTypes.Length() > 1;
    const bool togglesAction = action || (isOwn && type.isActionable);
    // The paid action comes first, then the free one. The third case is only reached without an
    // action, so there togglesAction means an own tower whose target type is actionable. Null
    // makes ActivateTargetType do nothing. Setting this on each redraw also brings back what a
    // callback had cleared.
    actionButtonCallback = paidAction      ? &Self::VezadoMoneyButtonCallback
                           : action        ? &Self::ActionButtonCallback
                           : togglesAction ? &Self::ActionableTargetTypeCallback
                                           : nullptr;
    // Another player's tower with a choice still shows its target, but without arrows and with the
    // button disabled.
    targetToggle->SetActive(hasChoice || togglesAction);
    targetToggleButton->SetInteractable(togglesAction);
    previousTargetType->SetActive(hasChoice && isOwn);
    nextTargetType->SetActive(hasChoice && isOwn);
    vezadoMoneyButton->SetActive(paidAction);
    // Must follow the lines above: for a bank it hides the toggle and arrows again, which they may
    // just have shown.
    UpdateBankUI();

    // Outside co-op, an own tower that still lacks its target input is asked for it at once,
    // without a press of the button.
    if (isOwn && !Bridge().IsCoop() && Bridge().NeedsTargetTypeCustomInputSetup(selectedTower->id(), type))
        PrimeTargetInput();
}

void TowerSelectionMenu::CycleTargetType(bool backwards) {
    if (!HasTower() || selectedTower->Def()->targetTypes.Length() == 0) return;
    GenericUIButtonClickSounds::Play(returnSound);
    // The panel is not redrawn here; OnTargetTypeChanged leads to UpdateTargetType. A tower with a
    // single target type gets this far, and only one with none is turned away.
    selectedTower->SetNextTargetType(backwards);
}

void TowerSelectionMenu::PrimeTargetInput() {
    if (auto input = InGame::GetCustomInput(selectedTower)) InGame::instance->im->PrimeCustomInput(std::move(input));
}

void TowerSelectionMenu::ActivateTargetType() {
    // Both action buttons and the targeting keys end up here. The callbacks use selectedTower
    // unchecked and rely on this test.
    if (HasTower() && actionButtonCallback) (this->*actionButtonCallback)();
}

void TowerSelectionMenu::ActionableTargetTypeCallback() {
    // Hidden and cleared before the input is primed, so that a second press cannot start it again.
    targetToggle->SetActive(false);
    actionButtonCallback = nullptr;
    PrimeTargetInput();
}

void TowerSelectionMenu::ActionButtonCallback() {
    // The callback stays set, but with the toggle hidden CheckHotkeys will not press it again.
    targetToggle->SetActive(false);
    selectedTower->PerformCustomUIAction();
}

void TowerSelectionMenu::VezadoMoneyButtonCallback() {
    // The offer is read afresh, since it may have changed or gone since the button was drawn.
    const models::CustomUIData custom = selectedTower->GetCustomUIData();
    const auto* offer = std::get_if<models::VezadoMoneyButtonUI>(&custom);
    // If the payment cannot be made, button and callback stay, so the player can try again.
    if (!offer || !CanPay(offer->vezadoMoneyCost, Placement::inGameCenter)) return;
    vezadoMoneyButton->SetActive(false);
    actionButtonCallback = nullptr;
    const auto price = static_cast<float>(offer->vezadoMoneyCost);
    // The expense is booked before the action is sent and settled by its answer, whether that is
    // success or failure. The lambda copies the price and does not hold the menu, so the answer
    // may come after the selection has changed.
    CurrentPlayer().SpendOnMatch(price, "EnergisingTotemRecharge");
    Bridge().PerformCustomUIAction(
        selectedTower->id(), [price](bool success) { CurrentPlayer().SettleExpense({.vezadoMoney = price}, success); });
}

// ---- abilities ------------------------------------------------------------------------------------------------------

void TowerSelectionMenu::UpdateAbilities() {
    if (!HasTower()) return;
    std::vector<bridge::AbilityToSimulation> shown = selectedTower->Abilities();
    std::erase_if(shown, [](const auto& ability) { return !AbilityButton::IsListed(ability); });
    // A stable sort keeps abilities of the same name in the tower's order, so they do not swap
    // buttons between updates.
    std::ranges::stable_sort(shown, [](const auto& a, const auto& b) {
        return hud::CompareNames(a.model->displayName, b.model->displayName) < 0;
    });
    // With four buttons and two listed abilities, the first two are filled and the rest emptied.
    // Abilities beyond the number of buttons are not shown.
    for (std::size_t i = 0; i < abilityButtons.size(); ++i) {
        if (i < shown.size()) abilityButtons[i]->SetAbility(&shown[i], selectedTower->owner());
        else abilityButtons[i]->SetAbility(nullptr, -1);
    }
}

// ---- selling --------------------------------------------------------------------------------------------------------

bool TowerSelectionMenu::IsUnsellable() const { return std::ranges::count(unsellableTowers, selectedTower->id()) > 0; }

void TowerSelectionMenu::UpdateSellButton() {
    sellButton->SetInteractable(IsOwnTower() && !IsUnsellable() && InGame::MaySell(*selectedTower));
    // The price is shown even when the button is disabled.
    sellText->SetText(CashText(selectedTower->sellFor(), CashForm::plain));
}

void TowerSelectionMenu::Sell() {
    // The hotkey gets here without passing the button, so the list of unsellable towers is checked
    // again. SellTower receives its own handle, which stays valid if the sale clears
    // selectedTower.
    if (HasTower() && !IsUnsellable()) InGame::instance->SellTower(TowerHandle(selectedTower));
}

// ---- banks ----------------------------------------------------------------------------------------------------------

void TowerSelectionMenu::UpdateBankUI() {
    // No check for a tower: Update and UpdateTargetType make sure of one before they call this.
    const bool isBank = selectedTower->IsBank();
    const int owner = selectedTower->owner();
    // The total only appears beside a second bank. With one bank this is false, the amount passed
    // below is 0 and the button hides.
    const bool hasOthers = isBank && Bridge().GetBankCount(owner) > 1;
    ShowAmount(collectObject->GetObject(), *cashText, isBank ? selectedTower->GetBankAmount() : 0);
    ShowAmount(collectAllObject->GetObject(), *allBankText, hasOthers ? Bridge().GetTotalBankAmount(owner) : 0);
    ShowAmount(*debtObject, *debtText, isBank && IsOwnTower() ? selectedTower->GetIMFLoanAmount() : 0, "-");
    // Any other tower keeps the toggle and arrows as UpdateTargetType set them.
    if (!isBank) return;
    for (const Weak<Object>& part : {targetToggle, previousTargetType, nextTargetType}) part->SetActive(false);
    // The amount in another player's bank can be seen but not collected.
    collectObject->SetInteractable(IsOwnTower());
    collectAllObject->SetInteractable(IsOwnTower());
}

void TowerSelectionMenu::CollectFromBank() {
    if (HasTower()) selectedTower->CollectFromBank();
}

void TowerSelectionMenu::CollectFromAllBanks() { Bridge().CollectFromAllBanks(); }

}  // namespace app
