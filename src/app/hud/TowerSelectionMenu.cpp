/*
 * Keeps the selected tower's panel in step with the match: StartMatch connects events to handlers,
 * and these redraw parts of the panel from selectedTower. A change of selection goes through
 * SelectionChanged to SelectTower or DeselectTower, and UpdateTower redraws the panel as a whole.
 * Update runs once a frame for counts, banks, buffs and keys. The tower may be destroyed while
 * selectedTower still holds it, so HasTower tests for both cases. EndMatch drops the connections
 * before it empties the panel.
 */
#include "app/hud/TowerSelectionMenu.h"

#include "app/game/Hotkeys.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/hud/AbilityButton.h"
#include "app/hud/AbilityMenu.h"
#include "app/hud/BuffIndicatorUi.h"
#include "app/hud/Hud.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/UpgradeRow.h"
#include "app/progression/UpgradeScreen.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/Ratio.h"
#include "widgets/sound/Sounds.h"

namespace app {

using hud::visibleStateLabel;

DEFINE_COMPONENT(TowerSelectionMenu) {
    FIELDS(animator, statsMenuAnimator, roundMenuAnimator, additionalInfoAnimatiors, returnSound, return2Sound);
    FIELDS(nameText, popCountText, cashCountText, xpText, popCountIcon, cashCountIcon, towerProfileImage);
    FIELDS(towerBackground, primarySprite, militarySprite, magicSprite, supportSprite, heroSprite);
    FIELDS(coopPlayerIDObj, coopPlayerIDDisp, scalar, bottomScaleAmount, removeOnSubTower);
    FIELDS(towerDetails, upgradeButtons, heroDetails, CurrentHeroLevelTitle, CurrentHeroLevel, HeroXpBar);
    FIELDS(CurrentHeroLevelDescription, NextHeroLevelTitle, NextHeroLevelDescription);
    FIELDS(UnlockNextHeroCost, unlockNextHeroLevelBtn);
    FIELDS(targetToggle, targetToggleButton, targetText, previousTargetType, nextTargetType);
    FIELDS(vezadoMoneyButton, vezadoMoneyButtonText, vezadoMoneyButtonCostText, sellButton, sellText, abilityButtons);
    FIELDS(collectObject, cashText, collectAllObject, allBankText, debtObject, debtText);
    ACTION(ExitTowerSelectionMenu);
    ACTION(UnlockNextHeroLevel);
    ACTION(NextTargetType);
    ACTION(PrevTargetType);
    ACTION(ActivateTargetType);
    ACTION(VezadoMoneyButton);
    ACTION(Sell);
    ACTION(CollectFromBank);
    ACTION(CollectFromAllBanks);
    // ToggleNextInfo has two overloads. The cast picks the one without an argument, which a bare
    // member pointer could not do here.
    f.AddOperation<static_cast<Operation>(&Self::ToggleNextInfo)>("ToggleNextInfo");
}

// ---- the match ------------------------------------------------------------------------------------------------------

void TowerSelectionMenu::Init() {
    ForgetRequests();
    if (RightMenu::instance) RightMenu::instance->Setup();
}

void TowerSelectionMenu::StartMatch(InputManager& inputManager) {
    // Old connections go first, so that a second StartMatch does not leave handlers that run twice
    // for one event.
    connections_.clear();
    const auto on = [this](auto& event, Operation handler) {
        // The event's arguments are dropped, so one kind of handler serves events of different
        // signatures. The lambda holds `this`, which is why OnDestroy clears the connections too.
        connections_.push_back(event.Connect([this, handler](const auto&...) { (this->*handler)(); }));
    };
    const auto onSelected = [this](auto& event, Operation handler) {
        connections_.push_back(event.Connect([this, handler](const TowerHandle& tower, const auto&...) {
            // The event's first argument must be a tower. News of towers other than the selected
            // one stops here.
            if (tower == selectedTower) (this->*handler)();
        }));
    };
    bridge::VistaToSimulation& match = Bridge();
    on(inputManager.OnSelectionChanged, &Self::SelectionChanged);
    on(match.OnCashChanged, &Self::CashChanged);
    on(match.OnAbilitiesChanged, &Self::UpdateAbilities);
    // Through `on`, not `onSelected`: these run whichever tower the event is about, even when none
    // is selected.
    on(match.OnTowerCreated, &Self::CheckUpgradeCosts);
    on(match.OnTowerDestroyed, &Self::CheckUpgradeCosts);
    on(match.OnTowerTransformed, &Self::UpdateTower);
    on(match.OnTowerRangeTransformed, &Self::UpdateTower);
    on(match.OnTowerXpUpdated, &Self::OnTowerXpChanged);
    on(match.OnGameRestarted, &Self::ForgetRequests);
    onSelected(match.OnCustomUIChanged, &Self::UpdateTargetType);
    onSelected(match.OnTargetTypeChanged, &Self::UpdateTargetType);
    // Connected directly because TowerUpgraded needs to know which tower it was, and `on` would
    // throw that away.
    connections_.push_back(match.OnTowerUpgraded.Connect<&Self::TowerUpgraded>(this));
    on(UpgradeScreen::instance->onHideUpgrades, &Self::UpdateUpgradeVisuals);
    // His towers are somebody else's now.
    if (auto* shared = UI::instance->CoopBridge()) on(shared->OnPeerDisconnected, &Self::SelectionChanged);
}

void TowerSelectionMenu::EndMatch() {
    // Disconnected first, so that no event set off by the lines below comes back into the
    // handlers.
    connections_.clear();
    selectedTower = nullptr;
    for (const Weak<UpgradeObject>& row : upgradeButtons) row->DeInit();
    // A null ability with owner -1 empties a button; UpdateAbilities does the same with its spare
    // ones.
    for (const Weak<AbilityButton>& button : abilityButtons) button->SetAbility(nullptr, -1);
    actionButtonCallback = nullptr;
    unsellableTowers.clear();
    // Not DeselectTower, which would also play the closing sound and reset the ability panel.
    Close();
    if (BuffIndicatorUi::instance) BuffIndicatorUi::instance->Hide();
}

// ---- coming and going -----------------------------------------------------------------------------------------------

bool TowerSelectionMenu::HasTower() const { return selectedTower && !selectedTower->IsDestroyed(); }

// HasTower comes first, so without a standing tower this is false and nothing is dereferenced.
bool TowerSelectionMenu::IsOwnTower() const { return HasTower() && selectedTower->owner() == Bridge().GetInputId(); }

bool TowerSelectionMenu::IsHeroSelected() const { return HasTower() && selectedTower->hero; }

int TowerSelectionMenu::VisibleState() const { return animator->GetInteger(visibleStateLabel); }

void TowerSelectionMenu::SelectionChanged() {
    // The action belonged to the tower shown until now. It is dropped before anything else and set
    // again by UpdateTargetType, if the new tower has one.
    actionButtonCallback = nullptr;
    // The same tower may be selected again, as after a peer has left, and the panel is then drawn
    // anew with its present owner. An empty selection only counts if a tower was held, so the
    // panel does not close and sound twice.
    if (TowerHandle tower = InGame::instance->im->SelectedTower()) SelectTower(std::move(tower));
    else if (selectedTower) DeselectTower();
}

void TowerSelectionMenu::SelectTower(TowerHandle tower) {
    GenericUIButtonClickSounds::Play(returnSound);
    selectedTower = std::move(tower);
    // An empty optional differs from every number, so UpdateCounts writes the XP of the new tower
    // even if it is 0.
    shownXp_.reset();
    Show();
    UpdateTower();
    InitUpgradeButtons();
    BuffIndicatorUi::instance->UpdatePlacedTowerBuffs(selectedTower.get());
}

void TowerSelectionMenu::DeselectTower() {
    selectedTower = nullptr;
    for (const Weak<UpgradeObject>& row : upgradeButtons) row->DeInit();
    Close();
    GenericUIButtonClickSounds::Play(return2Sound);
    AbilityMenu::instance->ResetPanelPosition();
    BuffIndicatorUi::instance->Hide();
}

// The input manager holds the selection, so it is cancelled there. The panel follows through
// SelectionChanged and does not clear selectedTower here.
void TowerSelectionMenu::ExitTowerSelectionMenu() { InGame::instance->im->CancelSelection(); }

// Once it is open it keeps its side, wherever the next tower stands.
void TowerSelectionMenu::Show() {
    if (!HasTower()) return;
    // A side is chosen only while the panel is closed; Close makes the next Show choose again.
    if (VisibleState() <= animationStateClosed) {
        const bool isHard = GetRatio() == ScreenRatio::Ratio4_3;
        // A tower at x = 0 counts as standing on the right, so the panel comes in on the left.
        if (selectedTower->position().x >= 0) {
            animator->SetInteger(visibleStateLabel, animationStateOpenLeft);
            // On 4:3 only the stats menu gets the hard state on this side: for x = 10 the panel
            // gets 1 and the stats menu 4. The test for animationStateOpenLeft below therefore
            // holds for both ratios. On the other side, x = -10 gives 3 to the panel and the round
            // menu alike.
            statsMenuAnimator->SetInteger(visibleStateLabel,
                                          isHard ? animationStateOpenHardLeft : animationStateOpenLeft);
        } else {
            const int state = isHard ? animationStateOpenHardRight : animationStateOpenRight;
            animator->SetInteger(visibleStateLabel, state);
            roundMenuAnimator->SetInteger(visibleStateLabel, state);
        }
        animator->SetInteger("Side", InfoSide());  // it stays, so that the panel leaves the way it came
    }
    // Outside the block above, because the ability panel has to follow each new tower even when
    // this panel is already open.
    if (VisibleState() == animationStateOpenLeft)
        AbilityMenu::instance->OpenLeft(std::ssize(selectedTower->Abilities()));
    else AbilityMenu::instance->OpenRight(0);
}

void TowerSelectionMenu::Close() {
    // Show moved only one of the stats and round menus, depending on the side. Closing both saves
    // asking which it was.
    for (const Weak<Animator>& panel : {animator, statsMenuAnimator, roundMenuAnimator})
        panel->SetInteger(visibleStateLabel, animationStateClosed);
    for (const Weak<Animator>& info : additionalInfoAnimatiors)
        info->SetInteger(visibleStateLabel, animationStateClosed);
}

// ---- what it shows --------------------------------------------------------------------------------------------------

void TowerSelectionMenu::CashChanged() {
    // A hero has one price, that of the next level, while another tower has one for each row.
    if (IsHeroSelected()) UpdateUnlockCost();
    else if (HasTower())
        for (const Weak<UpgradeObject>& row : upgradeButtons) row->CheckCash();
}

// Another tower's upgrade may change the prices of this one.
void TowerSelectionMenu::TowerUpgraded(const TowerHandle& tower) {
    InitUpgradeButtons();
    if (tower == selectedTower) UpdateTower();
}

// The bar is a hero's alone, but TowerXpChanged runs for any tower and also when none is selected.
void TowerSelectionMenu::OnTowerXpChanged() {
    if (IsHeroSelected()) UpdateXpBar();
    TowerXpChanged();
}

// Handlers call this for changes to any tower, so it has to cope with an empty selection. The
// parts it calls, such as UpdatePortrait, dereference selectedTower without asking again.
void TowerSelectionMenu::UpdateTower() {
    if (!HasTower()) return;
    const util::Ref<models::TowerModel> def = selectedTower->Def();
    const bool isHero = IsHeroSelected();
    UpdateCoopMarker();
    UpdateSellButton();
    UpdatePortrait();
    UpdateCounts();

    const bool hasUpgrades = !def->isSubTower && !def->dontDisplayUpgrades;
    // Only the lower edge moves; the x offset is read back and kept.
    scalar->SetOffsetMin({scalar->OffsetMin().x, hasUpgrades ? 0 : bottomScaleAmount});
    for (const Weak<Object>& part : removeOnSubTower) part->SetActive(hasUpgrades);
    heroDetails->SetActive(isHero);
    towerDetails->SetActive(!isHero);
    if (isHero) {
        UpdateXpBar();
        UpdateCurrentLevel();
        UpdateNextLevel();
        UpdateUnlockCost();
    }
    // Without rows, for a hero, or off standalone platforms, the info cards are shut. In the
    // remaining case they are left alone, so a card opened for one tower stays open when the next
    // is selected.
    if (isHero || !hasUpgrades || !util::Platform::isStandalone)
        for (int row = 0; row < std::ssize(additionalInfoAnimatiors); ++row) SetInfoState(row, animationStateClosed);

    UpdateAbilities();
    InGame::instance->im->UpdateRangeMeshOfSelectedTower();
    UpdateTargetType();  // last: asking for a point on the map may end the selection
}

void TowerSelectionMenu::UpdateCoopMarker() {
    coopPlayerIDObj->SetActive(Bridge().IsCoop());
    // Owners are counted from 1 and the markers from 0: owner 2 lights the second marker and turns
    // the others off.
    int player = 1;
    for (const Weak<Object>& marker : coopPlayerIDDisp) marker->SetActive(selectedTower->owner() == player++);
}

void TowerSelectionMenu::UpdatePortrait() {
    const util::Ref<models::TowerModel> def = selectedTower->Def();
    nameText->SetKey(def->baseId);
    towerProfileImage->SetSprite(GetSprite(def->portrait));
    popCountIcon->SetActive(!selectedTower->showCashIconInstead());
    cashCountIcon->SetActive(selectedTower->showCashIconInstead());

    const std::pair<const char*, const Sprite*> backgrounds[] = {{"Primary", primarySprite},
                                                                 {"Military", militarySprite},
                                                                 {"Magic", magicSprite},
                                                                 {"Support", supportSprite},
                                                                 {"Hero", heroSprite}};
    // A tower set that is not in the table leaves the former background in place.
    for (const auto& [towerSet, sprite] : backgrounds)
        if (def->towerSet == towerSet) towerBackground->SetSprite(sprite);
}

void TowerSelectionMenu::UpdateCounts() {
    const std::string count = std::to_string(selectedTower->damageDealt());
    const bool isCash = selectedTower->showCashIconInstead();
    // The unused label is emptied, not hidden, so a tower that changes between pops and cash never
    // shows both numbers.
    popCountText->SetText(isCash ? "" : count);
    cashCountText->SetText(isCash ? count : "");

    const float xp = CurrentPlayer().GetTowerXp(selectedTower->Def()->baseId);
    // The exchange stores the new value and hands back the old, so the text is only built when the
    // XP has changed. With 500 shown, another 500 writes nothing and 520 rewrites the label.
    if (std::exchange(shownXp_, xp) != xp) xpText->SetText(GetText("XP") + ": " + util::ToGrouped(xp));
}

void TowerSelectionMenu::Update() {
    if (!selectedTower) return;
    // A tower can vanish without a change of selection reaching this menu. HasTower would not tell
    // that case from having no tower, and only this one needs the panel closed.
    if (selectedTower->IsDestroyed()) return DeselectTower();
    BuffIndicatorUi::instance->UpdatePlacedTowerBuffs(selectedTower.get());
    UpdateCounts();
    UpdateBankUI();

    // The keys are for a screen that lies over the match, also the one that closes it.
    const bool isCovered = InGame::instance->IsCovered();
    // The exchange stands on the left so that it runs in every frame. If the match is covered in
    // frames 1 and 2 and free in frame 3, frame 3 still finds the old true and returns; keys count
    // again from frame 4.
    if (std::exchange(wasCovered_, isCovered) || isCovered) return;
    // Escape also works on another player's tower. It may end the selection at once, which
    // IsOwnTower then notices.
    if (Frame::TryEscapeButtonDown()) ExitTowerSelectionMenu();
    if (IsOwnTower()) CheckHotkeys();
}

void TowerSelectionMenu::CheckHotkeys() {
    const Hotkeys& keys = *InGame::instance->hotkeys;
    const bool next = keys.IsHotkeyPressed(keys.changeTargeting);
    const bool previous = keys.IsHotkeyPressed(keys.reverseChangeTargeting);
    // At most one action a frame, with upgrades ahead of selling and selling ahead of targeting.
    // The targeting keys cycle if there is more than one target type, backwards if both are
    // pressed. Otherwise they press the target button, provided it is visible and enabled.
    if (keys.IsHotkeyPressed(keys.upgradePath1Hotkey)) UpgradeTower(0);
    else if (keys.IsHotkeyPressed(keys.upgradePath2Hotkey)) UpgradeTower(1);
    else if (keys.IsHotkeyPressed(keys.upgradePath3Hotkey)) UpgradeTower(2);
    else if (keys.IsHotkeyPressed(keys.sell)) Sell();
    else if (!next && !previous) return;
    else if (selectedTower->Def()->targetTypes.Length() > 1) CycleTargetType(previous);
    else if (targetToggle->IsActiveSelf() && targetToggleButton->IsInteractable()) ActivateTargetType();
}

}  // namespace app
