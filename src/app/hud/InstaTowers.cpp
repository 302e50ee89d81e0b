/*
 * Shows the insta towers a player holds during a match, as a row of family buttons and a list for
 * the ticked family. Loading a match only clears old state and sets a flag; the group buttons are
 * built in a later Update, once the simulation and its input exist. Ticking a family passes its
 * base tower to the list, which marks itself for rebuilding in the same way. A change of quantity
 * reaches the group menu first, which refreshes its buttons and then marks the list. The list's
 * static instance must therefore be set before the group menu gets going.
 */
#include "app/hud/InstaTowers.h"

#include <algorithm>
#include <tuple>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/Hud.h"
#include "bridge/InstaTowerPower.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "widgets/TowerImages.h"

namespace app {

using hud::visibleStateLabel;
using models::TowerModel;

namespace {

// The numbers go to the animators as VisibleState. Open and Close of the selection menu compare
// against closed, so closed has to stay the lowest.
enum PanelState { animationStateClosed, animationStateOpenLeft, animationStateOpenRight, animationStateOpenHardRight };

player::Tiers TiersOf(const TowerModel& tower) { return {tower.tiers[0], tower.tiers[1], tower.tiers[2]}; }

std::string TiersText(const TowerModel& tower) {
    const auto [first, second, third] = TiersOf(tower);
    return std::to_string(first) + "-" + std::to_string(second) + "-" + std::to_string(third);
}

// Tuples compare from left to right, and the minus signs put high numbers first. With tier 4,
// 4-2-0 gives (-4, -2, 0, 1) and 2-0-4 gives (-4, -2, 2, 0), so 4-2-0 is listed first. A number
// that no path has gets index 3 and sorts last.
auto RankInList(const TowerModel& tower) {
    const player::Tiers tiers = TiersOf(tower);
    const int beside = tiers[0] + tiers[1] + tiers[2] - tower.tier;
    const auto firstPathWith = [&](int tier) { return std::ranges::find(tiers, tier) - tiers.begin(); };
    return std::tuple(-tower.tier, -beside, firstPathWith(tower.tier), firstPathWith(beside));
}

// Turns the player's holdings into this match's own tower models. GetTower has to find one for
// each entry, since the sort reads through the pointers.
std::vector<TowerModel*> HeldTowers(Text baseId) {
    std::vector<TowerModel*> towers;
    for (const auto& held : CurrentPlayer().HeldInstaTowers(baseId))
        towers.push_back(Bridge().Model().GetTower(baseId, held->tiers[0], held->tiers[1], held->tiers[2]));
    // Equal ranks keep the order of the player's holdings: with tier 2, both 2-2-0 and 2-0-2 rank
    // as (-2, -2, 0, 0).
    std::ranges::stable_sort(towers, [](auto* x, auto* y) { return TowerComp(*x, *y); });
    return towers;
}

}  // namespace

bool TowerComp(const TowerModel& x, const TowerModel& y) { return RankInList(x) < RankInList(y); }

DEFINE_COMPONENT(StandardInstaTowerButton) { FIELDS(tiers, bg); }

// Needs a power that carries a tower. The label and background are read first, because the last
// line moves the power away.
void StandardInstaTowerButton::SetPower(util::Ref<models::PowerModel> power) {
    tiers->SetText(TiersText(*power->tower));
    bg->SetSprite(TowerContainerSpritesAsset::instance->standard.GetSprite(power->tower->towerSet));
    Base::SetPower(std::move(power));
}

// Counts this exact combination of tiers, while the group button counts the whole family.
int StandardInstaTowerButton::GetUseCount() const {
    return CurrentPlayer().GetInstaTower(*powerModel->tower)->Quantity();
}

bool StandardInstaTowerButton::HasInventory() const { return Bridge().HasTowerInventory(*powerModel->tower); }

// Acts on the press; the click handler of this class is empty.
void StandardInstaTowerButton::PowerButtonDown() { InGame::instance->im->PrimeInsta(*this, *powerModel->tower); }

DEFINE_COMPONENT(InstaTowersMenu) {
    pool_.Describe(f);
    FIELDS(animator, swipe, title, tallest);
}

InstaTowersMenu::InstaTowersMenu() = default;
InstaTowersMenu::~InstaTowersMenu() = default;

// Forgets the towers of the last match, which may have had other rules.
void InstaTowersMenu::LoadPowers() {
    Hide();
    baseTowerModel = nullptr;
    // RebuildPowers reads baseTowerModel without a check, so the flag must not outlast the tower.
    rebuildTowerSet = false;
    pool_.ReturnAll();
}

// A new family resets the scroll position and marks the list, which Update then fills. Passing the
// same tower, or none, keeps the position and the buttons.
void InstaTowersMenu::Show(TowerModel* baseTower) {
    if (baseTower && baseTower != baseTowerModel.Get()) {
        baseTowerModel = baseTower;
        title->SetKey(baseTower->baseId);
        swipe->SetOffset(0);
        rebuildTowerSet = true;
    }
    // When the family is not available, its tower is still remembered, but the panel's state does
    // not change.
    if (!baseTowerModel || !CurrentPlayer().IsInstaTowerGroupAvailable(baseTowerModel->baseId)) return;
    showing = true;
    animator->SetInteger(visibleStateLabel,
                         GetRatio() == ScreenRatio::SuperWide ? animationStateOpenLeft : animationStateOpenRight);
}

// Keeps the chosen tower and its buttons, so that Show without an argument can bring them back.
void InstaTowersMenu::Hide() {
    showing = false;
    animator->SetInteger(visibleStateLabel, animationStateClosed);
}

// Several changes before the next Update cost one rebuild. With no family chosen the flag stays
// false, which keeps RebuildPowers from a null tower.
void InstaTowersMenu::InstaQuantityChanged() { rebuildTowerSet = bool(baseTowerModel); }

// A closed panel is not hit, even if its rectangle lies under the pixel.
bool InstaTowersMenu::InsideMenuRect(Vector2 pixel) const { return showing && GetObject().ContainsPoint(pixel); }

// First of two steps: the tower is consumed here, and the match's answer then settles the expense
// through InstaUseDone or InstaUseFailed. Both steps name it by base id and tiers, which have to
// agree.
void InstaTowersMenu::InstaUseSuccess(const TowerModel& tower) {
    CurrentPlayer().ConsumeInstaTower(tower.baseId, TiersOf(tower));
}

void InstaTowersMenu::InstaUseDone(const TowerModel& tower) {
    CurrentPlayer().SettleExpense({.instaTower = tower.baseId, .tiers = TiersOf(tower)}, true);
}

void InstaTowersMenu::InstaUseFailed(const TowerModel& tower) {
    CurrentPlayer().SettleExpense({.instaTower = tower.baseId, .tiers = TiersOf(tower)}, false);
}

// The flag stays set until the match can answer, so an early request is delayed and not lost.
void InstaTowersMenu::Update() {
    if (rebuildTowerSet && InGame::Simulation() && Bridge().HasInput()) RebuildPowers();
}

void InstaTowersMenu::RebuildPowers() {
    rebuildTowerSet = false;
    pool_.ReturnAll();
    // All tiers of a family share this name; the tower passed with it tells the powers apart.
    const Text powerName = "ITG_" + std::string(baseTowerModel->baseId);
    const std::vector<TowerModel*> towers = HeldTowers(baseTowerModel->baseId);
    for (TowerModel* tower : towers) {
        auto& button = pool_.Take(TiersText(*tower)).Require<StandardInstaTowerButton>();
        button.SetPower(bridge::MakeInstaTowerPower(powerName, Bridge().Model(), *tower));
    }
    // Using up the last tower of the family closes the panel. The family stays chosen, so gaining
    // one later refills the list but does not open it.
    if (towers.empty()) Hide();
    else FitToButtons();
}

// The frame is the panel's height outside the scroll view. A panel of 500 with a view of 400 has a
// frame of 100, so content of 250 makes the panel 350. Content of 700 would make 800, which a
// `tallest` of 600 cuts to 600, and the rest is scrolled.
void InstaTowersMenu::FitToButtons() {
    const Vector2 size = GetObject().Size();
    const float frame = size.y - swipe->GetObject().Size().y;
    GetObject().SetSizeDelta({size.x, std::min(frame + swipe->Content().Size().y, tallest)});
}

// One family, with the number of all its insta towers. It is there only while the player holds any.
class StandardInstaTowerGroupButton final : public Component {
public:
    COMPONENT(StandardInstaTowerGroupButton, Component)

    TowerModel& GetBaseTower() const { return *baseTowerModel; }

    // The tower must be stored before CheckInventory reads it. The count is not set here;
    // InstaQuantityChanged does that right after creating the buttons.
    void SetBaseTower(TowerModel& tower) {
        baseTowerModel = &tower;
        icon->SetSprite(GetSprite(tower.instaIcon));
        bg->SetSprite(TowerContainerSpritesAsset::instance->standard.GetSprite(tower.towerSet));
        CheckInventory();
    }

    void UpdateQuantity() {
        const int held = CurrentPlayer().GetInstaTowerGroupQuanity(baseTowerModel->name);
        powerCountIcon->UpdateUseCount(held);
        // Unticked before it is hidden, so that the family does not return already ticked when the
        // player gains another.
        if (held < 1) Get<Toggle>()->SetOnSilently(false);
        SetActive(held > 0);
    }

    // A held family that the match does not allow stays in sight but cannot be ticked.
    void CheckInventory() {
        Get<Toggle>()->SetInteractable(Bridge().Model().powersEnabled && Bridge().HasTowerInventory(*baseTowerModel));
    }

private:
    util::Ref<TowerModel> baseTowerModel;
    Weak<Image> icon, bg;
    Weak<CountBadge> powerCountIcon;
};
DEFINE_COMPONENT(StandardInstaTowerGroupButton) { FIELDS(icon, bg, powerCountIcon); }

DEFINE_COMPONENT(InstaTowerGroupMenu) {
    FIELDS(instaTowerGroupButtons, groupTemplate, heading, toggleGroup);
    ACTION(OnSelectedInstaTowerChanged);
}

// DestroyGroups clears the flag, so it has to be set afterwards.
void InstaTowerGroupMenu::LoadInstaTowerGroups() {
    DestroyGroups();
    needsToCreateBtns = true;
}

// The connections go first, so that no event reaches buttons that are being destroyed.
void InstaTowerGroupMenu::DestroyGroups() {
    listening_.clear();
    for (const auto& button : allButtons) button->GetObject().DestroyNow();
    allButtons.clear();
    heading->SetActive(false);
    needsToCreateBtns = false;
}

void InstaTowerGroupMenu::Update() {
    if (!needsToCreateBtns || !InGame::Simulation() || !Bridge().HasInput()) return;
    needsToCreateBtns = false;
    // Takes any arguments, so one handler serves three events whatever they pass.
    const auto checkInventory = [this](auto&&...) { CheckInventory(); };
    listening_.push_back(CurrentPlayer().instaTowersQuanityChanged.Connect<&Self::InstaQuantityChanged>(this));
    listening_.push_back(Bridge().OnTowerCreated.Connect(checkInventory));
    listening_.push_back(Bridge().OnPostTowerDestroyed.Connect(checkInventory));
    listening_.push_back(Bridge().OnGameRestarted.Connect(checkInventory));
    // The first fill takes the same path as a later change.
    InstaQuantityChanged();
}

void InstaTowerGroupMenu::CheckInventory() {
    for (const auto& button : allButtons) button->CheckInventory();
}

// Missing buttons are created first, so that they get their count in the same pass. A family that
// has run out keeps its button, which is merely inactive.
void InstaTowerGroupMenu::InstaQuantityChanged() {
    CreateInstaTowerGroups();
    for (const auto& button : allButtons) button->UpdateQuantity();
    heading->SetActive(CurrentPlayer().HasInstaTower());
    InstaTowersMenu::instaTowersInstance->InstaQuantityChanged();
}

// Can be called repeatedly: a family that already has a button is skipped, as is one that is
// unavailable or has no model in this match. The check works because a base tower's baseId equals
// its key in the profile.
void InstaTowerGroupMenu::CreateInstaTowerGroups() {
    for (const auto& [id, group] : Profile().instaTowers) {
        const auto showsIt = [&](const auto& button) { return button->GetBaseTower().baseId == id; };
        if (!CurrentPlayer().IsInstaTowerGroupAvailable(id) || std::ranges::any_of(allButtons, showsIt)) continue;
        TowerModel* tower = Bridge().Model().GetTowerFromId(id);
        if (!tower) continue;
        auto& button = groupTemplate->Instantiate(id, *instaTowerGroupButtons).Require<StandardInstaTowerGroupButton>();
        button.SetBaseTower(*tower);
        allButtons.push_back(button);
    }
}

// Hides the list itself, because OnSelectedInstaTowerChanged returns early when nothing is ticked.
void InstaTowerGroupMenu::ClearSelection() {
    toggleGroup->SetAllOff();
    InstaTowersMenu::instaTowersInstance->Hide();
}

void InstaTowerGroupMenu::OnSelectedInstaTowerChanged() {
    const Toggle* ticked = toggleGroup->FirstActive();
    if (!ticked) return;
    InstaTowersMenu::instaTowersInstance->Show(&ticked->Get<StandardInstaTowerGroupButton>()->GetBaseTower());
    // Drops the selected power, so that a power and a family are not chosen together.
    PowersMenu::instance->Select(nullptr);
}

namespace {

// For a layout with a panel on the right that shares the screen's edge with the counters. It starts out of sight.
class InstaTowerSelectionMenu final : public Component {
public:
    COMPONENT(InstaTowerSelectionMenu, Component)
    static inline Weak<InstaTowerSelectionMenu> instance;

    // The names mean the view of the map: Open takes the panel away, Close brings it in.
    void Open() {
        // Does nothing without the optional animator or when the panel is already away.
        if (!animator || animator->GetInteger(visibleStateLabel) <= animationStateClosed) return;
        for (const Weak<Animator>& panel : {animator, statsMenuAnimator, roundMenuAnimator})
            panel->SetInteger(visibleStateLabel, animationStateClosed);
        for (const Weak<Animator>& info : additionalInfoAnimatiors)
            info->SetInteger(visibleStateLabel, animationStateClosed);
    }

    void Close() {
        if (!animator || animator->GetInteger(visibleStateLabel) > animationStateClosed) return;
        const bool isHard = GetRatio() == ScreenRatio::Ratio4_3;
        // The stats and additional info panels, which Open also closed, are not brought back here.
        for (const Weak<Animator>& panel : {animator, roundMenuAnimator})
            panel->SetInteger(visibleStateLabel, isHard ? animationStateOpenHardRight : animationStateOpenRight);
    }

private:
    void OnWake() override { instance = this; }
    void Update() override {
        // Runs once: the exchange is reached only when Game exists, and from then on it yields
        // true.
        if (Game::instance && !std::exchange(openTest, true)) Open();
    }

    Weak<Animator> animator, statsMenuAnimator, roundMenuAnimator;
    std::vector<Weak<Animator>> additionalInfoAnimatiors;
    bool openTest = false;
};
DEFINE_COMPONENT(InstaTowerSelectionMenu) {
    FIELDS(statsMenuAnimator, roundMenuAnimator);
    OPTIONAL_FIELDS(animator, additionalInfoAnimatiors);
    ACTION(Open);
    ACTION(Close);
}

}  // namespace
}  // namespace app
