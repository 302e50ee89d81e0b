/*
 * Shows a tower's upgrades as cards, grouped by path and ordered by tier, and spends the tower's
 * experience on them. Show stores the tower and calls FillPaths, which fills the cards from
 * StepsOfPath, sets their states and returns the one to select; SelectUpgrade hands that card to
 * the SelectedUpgrade panel. Cards report clicks and long presses through UpgradeScreen::instance,
 * so OnWake must have run before. Purchases and grants of experience go through ResetScreen, which
 * repeats the filling. Upgrades noted as new gather in seenUpgrades until Hide writes them to the
 * profile.
 */
#include "app/progression/UpgradeScreen.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/menus/TowerSelectScreen.h"
#include "app/progression/UpgradePaths.h"
#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/ScreenTransition.h"
#include "widgets/screens/WallAndHeader.h"
#include "widgets/sound/Sounds.h"

namespace app {

using models::TowerModel;
using models::UpgradeModel;
using util::ToGrouped;

// One upgrade's card. Its animator shows the int "State", the bools "Selected" and "New", and the trigger "Purchased".
class UpgradeDetails final : public Component {
public:
    COMPONENT(UpgradeDetails, Component)
    enum class State { Locked, Avaliable, NotEnoughXP, Purchased };

    void SetUpgrade(const UpgradeStep& step) {
        const bool isOwned = CurrentPlayer().HasUpgrade(step.upgrade.name);
        // Plays only when the same card passes from not owned to owned between two fills. This
        // needs the old values, so it comes before they are overwritten; a card that turns to
        // another tower's upgrade differs in the pointer and stays quiet.
        if (upgrade == &step.upgrade && isOwned && !prevHadUpgrade) animator->SetTrigger("Purchased");
        prevHadUpgrade = isOwned;
        upgrade = &step.upgrade;
        portrait = step.form.portrait;
        bool hasAbility = false;
        for (const models::AbilityModel& ability : step.form.GetChildren<models::AbilityModel>())
            hasAbility |= !ability.IsPassive();

        SetActive(true);
        GetObject().name = upgrade->name;
        icon->SetSprite(GetSprite(upgrade->icon));
        upgradeName->SetKey(upgrade->name);
        abilityObject->SetActive(hasAbility);
    }

    void SetLocked() { SetState(State::Locked); }
    void SetAvaliable(bool isNew) { SetState(State::Avaliable, isNew); }
    void SetNotEnoughXP() { SetState(State::NotEnoughXP); }
    void SetPurchased() { SetState(State::Purchased); }
    void SetSelected(bool isSelected) { animator->SetBool("Selected", isSelected); }

    bool IsShown() const { return GetObject().IsActiveSelf(); }
    // A hidden card may still hold the upgrade of a tower shown before, or none yet, so visibility
    // is tested first.
    bool IsToBeUnlocked() const { return IsShown() && !CurrentPlayer().HasUpgrade(upgrade->name); }

    const UpgradeModel* upgrade = nullptr;  // of the game data, which outlives the screen
    Text portrait;
    State state = State::Locked;

private:
    void OnWake() override {
        Button& button = GetObject().Require<Button>();
        Listen(button.onClick, &UpgradeDetails::OnClick);
        Listen(button.OnPointerDownEvent, &UpgradeDetails::OnPressed);
        Listen(button.OnPointerUpEvent, &UpgradeDetails::OnRelease);
    }

    void SetState(State newState, bool isNew = false) {
        state = newState;
        // Locked and owned cards show no price. The New mark is cleared unless SetAvaliable asks
        // for it, so none is left over from an earlier fill.
        const bool hasPrice = state == State::Avaliable || state == State::NotEnoughXP;
        icon->grey = state == State::Locked;
        upgradeCost->SetText(hasPrice ? GetText("XP") + ": " + ToGrouped(upgrade->xpCost) : "");
        animator->SetInteger("State", static_cast<int>(state));
        animator->SetBool("New", isNew);
    }

    void OnClick() { UpgradeScreen::instance->SelectUpgrade(this); }
    void OnPressed() {
        if (!showPopupDetails.IsRunning()) showPopupDetails = StartRoutine(DescribeWhenHeld());
    }
    void OnRelease() {
        showPopupDetails.Stop();
        UpgradeScreen::instance->HidePopup();
    }
    // The description appears after half a second of holding; a release before that stops the
    // routine, and a later one hides the popup.
    Routine DescribeWhenHeld() {
        co_await async::RealSeconds(0.5);
        UpgradeScreen::instance->ShowPopup(GetText(upgrade->name + " Description"), GetObject().WorldPosition());
    }

    Weak<Animator> animator;
    Weak<Image> icon;
    Weak<Label> upgradeName, upgradeCost;
    Weak<Object> abilityObject;
    bool prevHadUpgrade = false;
    RoutineHandle showPopupDetails;
};
DEFINE_COMPONENT(UpgradeDetails) { FIELDS(animator, icon, upgradeName, upgradeCost, abilityObject); }

using State = UpgradeDetails::State;
constexpr int kPaths = util::Constants::pathCount, kTiers = util::Constants::tierCount;

// The panel that tells of the selected card, and unlocks it.
class SelectedUpgrade final : public Component {
public:
    COMPONENT(SelectedUpgrade, Component)

    void SetTower(const TowerModel& base, bool hasTower) {
        portraitBackground->SetSprite(TowerContainerSpritesAsset::instance->large.GetSprite(base.towerSet));
        portrait->grey = portraitBackground->grey = !hasTower;
        aquireButton->SetActive(hasTower);
        needsTower->SetActive(!hasTower);
    }

    void SetUpgrade(const UpgradeDetails& details) {
        const UpgradeModel& upgrade = *details.upgrade;
        const bool isOwned = details.state == State::Purchased;
        portrait->SetSprite(GetSprite(details.portrait));
        upgradeName->SetKey(upgrade.name);
        description->SetKey(upgrade.name + " Description");
        unlockCost->SetText(ToGrouped(util::Math::RoundToNearestInt(upgrade.cost, 5)));
        xpUnlockCost->SetText(isOwned
                                  ? GetText("Unlocked")
                                  : GetText("Unlock Message") + "\n" + ToGrouped(upgrade.xpCost) + " " + GetText("XP"));
        // The animator receives the enum's position: Locked 0, Avaliable 1, NotEnoughXP 2,
        // Purchased 3. Reordering State would change what it shows, here and on the cards.
        aquireButton->SetInteger("State", static_cast<int>(details.state));
        // Tiers count from zero, so kTiers - 1 is the top one. Lower tiers give 0, an unowned top
        // tier 1 and an owned one 2.
        tier5Animation->SetInteger("State", upgrade.tier < kTiers - 1 ? 0 : isOwned ? 2 : 1);
    }

private:
    Weak<Image> portrait, portraitBackground;
    Weak<Label> upgradeName, description, unlockCost, xpUnlockCost;
    Weak<Animator> tier5Animation, aquireButton;
    Weak<Object> needsTower;
};
DEFINE_COMPONENT(SelectedUpgrade) {
    FIELDS(portrait, portraitBackground, upgradeName, description, unlockCost, xpUnlockCost, tier5Animation,
           aquireButton, needsTower);
}

namespace {

// Of two cards that are next on their paths, the one to select: that which is asked for; else one that can be had
// before one that cannot, then the higher tier, then the earlier path.
UpgradeDetails* CompareDetails(UpgradeDetails* current, UpgradeDetails* next, Text upgradeID) {
    if (!current || next->upgrade->name == upgradeID) return next;
    if (current->upgrade->name == upgradeID) return current;
    // Both cards are next on their paths, hence either Avaliable or NotEnoughXP; if they differ,
    // exactly one can be had.
    if (current->state != next->state) return next->state == State::Avaliable ? next : current;
    // The strict comparison lets the earlier path keep its place when both tiers are equal.
    return next->upgrade->tier > current->upgrade->tier ? next : current;
}

PopupRequest Message(const std::string& key, float xp) {
    return {.title = GetText(key + " Title"),
            .body = Context().texts.Format(key + " Body", ToGrouped(xp)),
            .background = BackGround::Grey};
}

}  // namespace

DEFINE_COMPONENT(UpgradeScreen) {
    FIELDS(transition, selectedUpgrade, xpToSpend, towerDescription, prevArrow, nextArrow, upgradeTemplate,
           pathContainer, unlockAllButton, upgradePopup);
    ACTION(Hide);
    ACTION(AquireUpgrade);
    ACTION(UnlockAll);
    ACTION(NextTower);
    ACTION(PrevTower);
}

void UpgradeScreen::OnWake() {
    instance = this;
    // Experience can arrive while the screen is open. The states are worked out again, but the
    // player's selection stays.
    Listen(Context().events.towerXpGranted, [this] {
        if (open) ResetScreen(false);
    });
    // The tower select screen returns only after the closing transition. The exchange sets -1 at
    // once, so a later close does not lead there again.
    Listen(transition->OnClosedCallback, [this] {
        if (vezadoSet >= 0) ReturnToTowerSelect(std::exchange(vezadoSet, -1));
    });
}

// Runs once, on the first Show that passes its checks. The cards lie path by path, which ButtonsOf
// counts on: card kTiers is the first of path 1.
void UpgradeScreen::BuildButtons() {
    for (int i = 0; i < kPaths * kTiers; ++i)
        buttons.emplace_back(
            &upgradeTemplate->Instantiate("Upgrade", *pathContainer.at(i / kTiers)).Require<UpgradeDetails>());
}

bool UpgradeScreen::Show(Text towerId, Text upgradeID) {
    if (locked || (!availableTower.IsNullOrEmpty() && availableTower != towerId)) return false;
    const TowerModel* base = GameData().GetTower(towerId);
    if (!base || base->IsHero()) return false;
    if (InGame::Simulation()) {
        InGame::instance->CloseInGamePopups();
        InGame::instance->im->CancelAllPlacementActions();
    }
    if (buttons.empty()) BuildButtons();

    // FillPaths reads this member and sets hasTower, so it has to stand between this assignment
    // and SetTower below.
    tower = towerId;
    SelectUpgrade(FillPaths(upgradeID));
    towerDescription->SetKey(tower + " Description");
    // Brings back what LockTower hides, so LockTower has to be called after Show.
    towerDescription->SetActive(true);
    prevArrow->SetActive(true);
    nextArrow->SetActive(true);
    HidePopup();
    selectedUpgrade->SetTower(*base, hasTower);

    CommonPanel& header = *Get<CommonPanel>();
    header.locHeading = tower;
    CommonBackgroundScreen::Show("UpgradeScreen");
    // When already open, as after an arrow, only the header is shown anew with the other tower's
    // name; the opening transition is for the closed state.
    if (std::exchange(open, true)) header.Show();
    else transition->Open();
    onShowUpgrades.Raise();
    return true;
}

void UpgradeScreen::LockTower() {
    prevArrow->SetActive(false);
    nextArrow->SetActive(false);
    towerDescription->SetActive(false);  // the tutorial speaks in its place
    CommonForegroundScreen::ShowHideBackButton(false);
}

void UpgradeScreen::Hide() {
    if (!std::exchange(open, false)) return;
    const bool isInMatch = InGame::Simulation();
    if (isInMatch) InGame::ResumeClock();
    // The names gathered by NoteIfNew reach the profile only at this point, and the list is left
    // empty for the next opening.
    std::ranges::move(std::exchange(seenUpgrades, {}), std::back_inserter(Profile().viewedUpgrades));
    if (isInMatch) {
        Context().events.upgradesChanged.Raise();
        onHideUpgrades.Raise();
    }
    transition->Close();
    if (vezadoSet < 0) CommonPanel::NoComponentShow();
}

void UpgradeScreen::Step(int direction) {
    const std::vector<Text> towers = Game::towers();
    const int count = std::size(towers);
    const int index = static_cast<int>(std::ranges::find(towers, tower) - towers.begin());
    // Show refuses heroes and forbidden towers, so the search goes on past them and stops before
    // it comes round to the present tower. Adding count keeps the dividend positive when going
    // back: of 5 towers, from index 0 with direction -1, (0 + 5 - 1) % 5 = 4.
    for (int steps = 1; steps < count; ++steps) {
        if (Show(towers[(index + count + direction * steps) % count])) return;
    }
}

void UpgradeScreen::ResetScreen(bool selectNext) {
    // No particular card is asked for. With selectNext false the selected card stays, and the
    // panel is refreshed from its new state.
    UpgradeDetails* best = FillPaths(nullptr);
    if (selectNext) SelectUpgrade(best);
    else UpdateUpgrade();
}

UpgradeDetails* UpgradeScreen::FillPaths(Text upgradeID) {
    hasTower = CurrentPlayer().HasUnlockedTower(tower);
    UpgradeDetails* best = nullptr;
    for (int path = 0; path < kPaths; ++path) {
        FillPath(path);
        // The best card so far is handed from path to path. Only the next card of each path
        // competes, so an upgradeID that is owned or still locked does not decide the selection.
        best = ResetUpgradeUnlocks(path, best, upgradeID);
    }
    ResetTowerXpToSpend();
    unlockAllButton->SetActive(hasTower && !AllTiersUnlocked());

    // Without the tower, or with nothing left to unlock, there is no best card and the first
    // visible one is chosen. If none is visible either, the result is null.
    const auto first = std::ranges::find_if(buttons, [](const auto& button) { return button->IsShown(); });
    return best || first == buttons.end() ? best : first->Get();
}

void UpgradeScreen::ResetTowerXpToSpend() {
    xpToSpend->SetText(GetText("XP") + ": " + ToGrouped(CurrentPlayer().GetTowerXp(tower)));
}

std::span<const Weak<UpgradeDetails>> UpgradeScreen::ButtonsOf(int path) const {
    return std::span(buttons).subspan(path * kTiers, kTiers);
}

void UpgradeScreen::FillPath(int path) {
    const std::vector<UpgradeStep> steps = StepsOfPath(GameData(), tower, path);
    std::size_t tier = 0;
    for (const Weak<UpgradeDetails>& button : ButtonsOf(path)) {
        // Cards beyond the path's last step are switched off: 3 steps fill the first 3 cards and
        // hide the others.
        if (tier < steps.size()) button->SetUpgrade(steps[tier++]);
        else button->SetActive(false);
    }
}

// Of those that are not owned only the first can be unlocked. Returns the better of that one and `upgradeToSelect`.
UpgradeDetails* UpgradeScreen::ResetUpgradeUnlocks(int path, UpgradeDetails* upgradeToSelect, Text upgradeID) {
    const player::KavuPlayer& player = CurrentPlayer();
    // The gate starts open only with the tower. If the first two tiers are owned, the cards become
    // Purchased, Purchased, then Avaliable or NotEnoughXP, and Locked from there on.
    bool isGateOpen = hasTower;
    for (const Weak<UpgradeDetails>& button : ButtonsOf(path)) {
        if (!button->IsShown()) continue;
        const UpgradeModel& upgrade = *button->upgrade;
        if (!isGateOpen) {
            button->SetLocked();
        } else if (player.HasUpgrade(upgrade.name)) {
            button->SetPurchased();
        } else {
            isGateOpen = false;
            if (player.CanAcquireUpgrade(tower, upgrade.xpCost)) button->SetAvaliable(NoteIfNew(upgrade.name));
            else button->SetNotEnoughXP();
            upgradeToSelect = CompareDetails(upgradeToSelect, button.Get(), upgradeID);
        }
    }
    return upgradeToSelect;
}

// It keeps its mark for as long as the screen is open.
bool UpgradeScreen::NoteIfNew(Text upgrade) {
    if (CurrentPlayer().HasSeenUpgrade(upgrade)) return false;
    // Each refill asks again, so a name is added only if it is not there yet; otherwise the
    // profile would receive it twice.
    if (!std::ranges::count(seenUpgrades, upgrade)) seenUpgrades.push_back(upgrade);
    return true;
}

void UpgradeScreen::SelectUpgrade(UpgradeDetails* details) {
    selectedDetails = details;
    // A null card clears the selection marks, while the panel keeps what it last showed.
    for (const Weak<UpgradeDetails>& button : buttons) button->SetSelected(button == details);
    UpdateUpgrade();
}

void UpgradeScreen::UpdateUpgrade() {
    if (selectedDetails) selectedUpgrade->SetUpgrade(*selectedDetails);
}

void UpgradeScreen::ShowPopup(std::string_view message, Vector3 position) {
    upgradePopup->GetObject().SetWorldPosition(position);
    upgradePopup->Show(message);
}

void UpgradeScreen::HidePopup() { upgradePopup->Hide(); }

void UpgradeScreen::AquireUpgrade() {
    if (!selectedDetails) return;
    const UpgradeModel& upgrade = *selectedDetails->upgrade;
    switch (selectedDetails->state) {
        case State::Purchased: return PopupScreen::instance->ShowPopup(Message("Already Own Upgrade", 0));
        case State::Locked: return PopupScreen::instance->ShowPopup(Message("Locked", upgrade.xpCost));
        case State::NotEnoughXP: return PopupScreen::instance->ShowPopup(Message("Not Enough XP", upgrade.xpCost));
        case State::Avaliable: break;
    }
    CurrentPlayer().AcquireUpgrade(tower, upgrade.name, upgrade.xpCost);
    CurrentPlayer().Save();
    // Moves on to the next card to unlock, except after the top tier: that card stays selected, so
    // that the panel shows it as owned.
    ResetScreen(upgrade.tier != kTiers - 1);
    EventSounds::instance->PlayTowerLevelUpEventSound();
    onPurchasedUpgrade.Raise(upgrade);
}

// Judges the cards as last filled, thus the tower shown last, and hidden cards do not count.
// FillPaths therefore asks only after filling the paths.
bool UpgradeScreen::AllTiersUnlocked() const {
    return std::ranges::none_of(buttons, [](const Weak<UpgradeDetails>& button) { return button->IsToBeUnlocked(); });
}

// Locked tiers count too, since all are bought in one go: missing cards at 100, 250 and 400 make
// 750.
float UpgradeScreen::GetUpgradeAllCost() const {
    float cost = 0;
    for (const Weak<UpgradeDetails>& button : buttons) {
        if (button->IsToBeUnlocked()) cost += button->upgrade->xpCost;
    }
    return cost;
}

void UpgradeScreen::UnlockAll() {
    const float cost = GetUpgradeAllCost();
    const bool canPay = CurrentPlayer().CanAcquireUpgrade(tower, cost);
    PopupRequest request = Message(canPay ? "Unlock All" : "Not Enough XP", cost);
    request.okString = GetText("OK");
    if (canPay) {
        // The answer may come after the screen has been closed or destroyed; in either case
        // nothing is bought.
        request.okCallback = WhileAlive(this, [this] {
            if (open) ConfirmUpgradeAll();
        });
        request.cancelString = GetText("Cancel");
    }
    PopupScreen::instance->ShowPopup(std::move(request));
}

void UpgradeScreen::ConfirmUpgradeAll() {
    player::KavuPlayer& player = CurrentPlayer();
    // The experience or the tower may have changed while the popup was up, so the price is worked
    // out and tested again.
    if (!player.CanAcquireUpgrade(tower, GetUpgradeAllCost())) return;
    // The order of the cards buys each path from its lowest missing tier upwards, and one save
    // follows the lot.
    for (const Weak<UpgradeDetails>& button : buttons) {
        if (button->IsToBeUnlocked()) player.AcquireUpgrade(tower, button->upgrade->name, button->upgrade->xpCost);
    }
    player.Save();
    Context().events.upgradesChanged.Raise();
    ResetScreen(true);
    EventSounds::instance->PlayTowerLevelUpEventSound();
}

}  // namespace app
