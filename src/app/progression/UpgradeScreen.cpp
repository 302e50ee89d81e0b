#include "app/progression/UpgradeScreen.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/menus/TowerSelectScreen.h"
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

    void SetUpgrade(const UpgradeModel& shown, const TowerModel& form, State newState, bool isNew) {
        if (upgrade == &shown && state != State::Purchased && newState == State::Purchased)
            animator->SetTrigger("Purchased");
        upgrade = &shown;
        state = newState;
        portrait = form.portrait;
        bool hasAbility = false;
        for (const models::AbilityModel& ability : form.GetChildren<models::AbilityModel>())
            hasAbility |= !ability.IsPassive();

        SetActive(true);
        GetObject().name = shown.name;
        icon->SetSprite(GetSprite(shown.icon));
        icon->grey = state == State::Locked;
        upgradeName->SetKey(shown.name);
        upgradeCost->SetText(IsNext() ? GetText("XP") + ": " + ToGrouped(shown.xpCost) : "");
        abilityObject->SetActive(hasAbility);
        animator->SetInteger("State", static_cast<int>(state));
        animator->SetBool("New", isNew);
    }

    bool IsNext() const { return state == State::Avaliable || state == State::NotEnoughXP; }
    bool IsToBeUnlocked() const { return GetObject().IsActiveSelf() && state != State::Purchased; }

    Weak<Animator> animator;
    const UpgradeModel* upgrade = nullptr;  // of the game data, which outlives the screen
    Text portrait;
    State state = State::Locked;

private:
    Weak<Image> icon;
    Weak<Label> upgradeName, upgradeCost;
    Weak<Object> abilityObject;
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
        aquireButton->SetInteger("State", static_cast<int>(details.state));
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

const models::UpgradePathModel* NextOnPath(const TowerModel& form, int path) {
    for (const auto& step : form.upgrades) {
        if (!step->upgrade.IsNullOrEmpty() && GameData().GetUpgrade(step->upgrade).path == path) return &*step;
    }
    return nullptr;
}

PopupRequest Message(const std::string& key, float xp) {
    return {.title = GetText(key + " Title"),
            .body = Context().texts.Format(key + " Body", ToGrouped(xp)),
            .background = BackGround::Grey};
}

}  // namespace

std::vector<UpgradeStep> StepsOfPath(Text towerId, int path) {
    std::vector<UpgradeStep> steps;
    const TowerModel* form = GameData().GetTowerFromId(towerId);
    while (form && std::ssize(steps) < kTiers) {
        const models::UpgradePathModel* next = NextOnPath(*form, path);
        form = next ? GameData().GetTowerFromId(next->tower) : nullptr;
        if (form) steps.push_back({GameData().GetUpgrade(next->upgrade), *form});
    }
    return steps;
}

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
    Listen(Context().events.towerXpGranted, [this] {
        if (open) ResetTowerXpToSpend();
    });
    Listen(transition->OnClosedCallback, [this] {
        if (vezadoSet >= 0) ReturnToTowerSelect(std::exchange(vezadoSet, -1));
    });
}

void UpgradeScreen::BuildButtons() {
    for (int i = 0; i < kPaths * kTiers; ++i) {
        const Weak<UpgradeDetails> details =
            upgradeTemplate->Instantiate("Upgrade", *pathContainer.at(i / kTiers)).Require<UpgradeDetails>();
        buttons.push_back(details);
        Button& button = details->GetObject().Require<Button>();
        Listen(button.onClick, [this, details] { SelectUpgrade(details.Get()); });
        Listen(button.OnPointerDownEvent, [this, details] { StartRoutine(ShowPopupWhileHeld(details)); });
    }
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

    tower = towerId;
    ResetScreen();
    SelectUpgrade(BestUpgrade(upgradeID));
    towerDescription->SetKey(tower + " Description");
    prevArrow->SetActive(true);
    nextArrow->SetActive(true);
    upgradePopup->Hide();
    selectedUpgrade->SetTower(*base, hasTower);

    CommonPanel& header = *Get<CommonPanel>();
    header.locHeading = tower;
    CommonBackgroundScreen::Show("UpgradeUI");
    if (std::exchange(open, true)) header.Show();
    else transition->Open();
    onShowUpgrades.Raise();
    return true;
}

void UpgradeScreen::LockTower() {
    prevArrow->SetActive(false);
    nextArrow->SetActive(false);
    CommonForegroundScreen::ShowHideBackButton(false);
}

void UpgradeScreen::Hide() {
    if (!std::exchange(open, false)) return;
    const bool isInMatch = InGame::Simulation();
    if (isInMatch) InGame::ResumeClock();
    std::ranges::move(std::exchange(seenUpgrades, {}), std::back_inserter(Profile().viewedUpgrades));
    if (isInMatch) {
        Context().events.upgradesChanged.Raise();
        onHideUpgrades.Raise();
    }
    transition->Close();
    if (vezadoSet < 0) CommonPanel::NoComponentShow();
}

void UpgradeScreen::Step(int direction) {
    const int count = std::size(Game::towers);
    const int index = static_cast<int>(std::ranges::find(Game::towers, tower.View()) - Game::towers);
    for (int steps = 1; steps < count; ++steps) {
        if (Show(Game::towers[(index + count + direction * steps) % count])) return;
    }
}

void UpgradeScreen::ResetScreen() {
    hasTower = CurrentPlayer().HasUnlockedTower(tower);
    for (int path = 0; path < kPaths; ++path) FillPath(path);
    ResetTowerXpToSpend();
    unlockAllButton->SetActive(hasTower && !AllTiersUnlocked());
}

void UpgradeScreen::ResetTowerXpToSpend() {
    xpToSpend->SetText(GetText("XP") + ": " + ToGrouped(CurrentPlayer().GetTowerXp(tower)));
}

// Of those that are not owned only the first can be unlocked.
void UpgradeScreen::FillPath(int path) {
    const player::KavuPlayer& player = CurrentPlayer();
    const std::vector<UpgradeStep> steps = StepsOfPath(tower, path);
    bool isGateOpen = hasTower;
    for (int tier = 0; tier < kTiers; ++tier) {
        UpgradeDetails& button = *buttons[path * kTiers + tier];
        if (tier >= std::ssize(steps)) {
            button.SetActive(false);
            continue;
        }
        const UpgradeModel& upgrade = steps[tier].upgrade;
        const State state = !isGateOpen                                       ? State::Locked
                            : player.HasUpgrade(upgrade.name)                 ? State::Purchased
                            : player.CanAcquireUpgrade(tower, upgrade.xpCost) ? State::Avaliable
                                                                              : State::NotEnoughXP;
        isGateOpen = state == State::Purchased;
        const bool isNew = state == State::Avaliable && !player.HasSeenUpgrade(upgrade.name);
        if (isNew && !std::ranges::count(seenUpgrades, upgrade.name)) seenUpgrades.push_back(upgrade.name);
        button.SetUpgrade(upgrade, steps[tier].form, state, isNew);
    }
}

// One that can be had before one that cannot, then the higher tier, then the earlier path.
UpgradeDetails* UpgradeScreen::BestUpgrade(Text upgradeID) const {
    const auto merit = [&](const Weak<UpgradeDetails>& button) {
        if (!button->GetObject().IsActiveSelf()) return -1;
        if (button->upgrade->name == upgradeID) return 3 * kTiers;
        return !button->IsNext() ? 0 : 1 + button->upgrade->tier + (button->state == State::Avaliable ? kTiers : 0);
    };
    const Weak<UpgradeDetails> best = *std::ranges::max_element(buttons, {}, merit);
    return merit(best) < 0 ? nullptr : best.Get();
}

void UpgradeScreen::SelectUpgrade(UpgradeDetails* details) {
    selectedDetails = details;
    for (const Weak<UpgradeDetails>& button : buttons) button->animator->SetBool("Selected", button == details);
    if (details) selectedUpgrade->SetUpgrade(*details);
}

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
    ResetScreen();
    SelectUpgrade(upgrade.tier == kTiers - 1 ? selectedDetails.Get() : BestUpgrade(nullptr));
    EventSounds::instance->PlayTowerLevelUpEventSound();
    onPurchasedUpgrade.Raise(upgrade);
}

bool UpgradeScreen::AllTiersUnlocked() const {
    return std::ranges::none_of(buttons, [](const Weak<UpgradeDetails>& button) { return button->IsToBeUnlocked(); });
}

float UpgradeScreen::GetUpgradeAllCost() const {
    float cost = 0;
    for (const Weak<UpgradeDetails>& button : buttons) {
        if (button->IsToBeUnlocked() && !CurrentPlayer().HasUpgrade(button->upgrade->name))
            cost += button->upgrade->xpCost;
    }
    return cost;
}

void UpgradeScreen::UnlockAll() {
    const float cost = GetUpgradeAllCost();
    const bool canPay = CurrentPlayer().CanAcquireUpgrade(tower, cost);
    PopupRequest request = Message(canPay ? "Unlock All" : "Not Enough XP", cost);
    request.okString = GetText("OK");
    if (canPay) {
        request.okCallback = [self = Weak(this)] {
            if (self && self->open) self->ConfirmUpgradeAll();
        };
        request.cancelString = GetText("Cancel");
    }
    PopupScreen::instance->ShowPopup(std::move(request));
}

void UpgradeScreen::ConfirmUpgradeAll() {
    player::KavuPlayer& player = CurrentPlayer();
    if (!player.CanAcquireUpgrade(tower, GetUpgradeAllCost())) return;
    for (const Weak<UpgradeDetails>& button : buttons) {
        if (button->IsToBeUnlocked() && !player.HasUpgrade(button->upgrade->name))
            player.AcquireUpgrade(tower, button->upgrade->name, button->upgrade->xpCost);
    }
    player.Save();
    Context().events.upgradesChanged.Raise();
    ResetScreen();
    SelectUpgrade(BestUpgrade(nullptr));
    EventSounds::instance->PlayTowerLevelUpEventSound();
}

Routine UpgradeScreen::ShowPopupWhileHeld(Weak<UpgradeDetails> details) {
    const Weak<Button> button = details->Get<Button>();
    const double showAt = async::RealTime() + 0.5;
    co_await async::Until([button, showAt] { return !button->IsPressed() || async::RealTime() >= showAt; });
    if (!button->IsPressed()) co_return;
    upgradePopup->GetObject().SetWorldPosition(details->GetObject().WorldPosition());
    upgradePopup->Show(GetText(details->upgrade->name + " Description"));
    co_await async::Until([button] { return !button->IsPressed(); });
    upgradePopup->Hide();
}

}  // namespace app
