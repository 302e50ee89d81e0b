/*
 * Keeps the bar of ability buttons in step with the match. StartMatch connects the match's events,
 * and these lead to RebuildAbilities, which puts the buttons back into the pool, sorts and filters
 * the abilities, and lets List hand the buttons out again together with their hotkeys. The
 * resulting count decides in Update whether the panel is shown. Folding the buttons away is
 * separate from that and lives in the animators. EndMatch drops the connections, the buttons and
 * the remembered order.
 */
#include "app/hud/AbilityMenu.h"

#include <algorithm>

#include "app/game/Hotkeys.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/UI.h"
#include "app/hud/AbilityButton.h"
#include "app/hud/Hud.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "models/abilities/AbilityModel.h"
#include "models/towers/TowerModel.h"
#include "util/Constants.h"

namespace app {

using bridge::AbilityToSimulation;
using hud::visibleStateLabel;

DEFINE_COMPONENT(AbilityMenu) {
    FIELDS(panelAnimator, abilityGroupAnimator, buttonAnimator, abilityShifterAnimator, row, buttonPrefab);
    OPTIONAL_FIELDS(rowAnimator);
    ACTION(ToggleAbilities);
}

void AbilityMenu::StartMatch() {
    // The buttons start unfolded but the panel starts hidden; Update brings it in once there is an
    // ability to list.
    ShowAbilities();
    HideAbilitiesPanel();
    hideExternal = false;

    bridge::VistaToSimulation& match = Bridge();
    connections_.clear();
    connections_.push_back(InGame::instance->im->OnHideShowPlacementBlockingUI.Connect<&Self::HideShowExternal>(this));
    connections_.push_back(match.OnAbilitiesChanged.Connect<&Self::AbilitiesChanged>(this));
    connections_.push_back(match.OnPostTowerDestroyed.Connect<&Self::AbilitiesChanged>(this));
    connections_.push_back(match.OnTowerCreated.Connect<&Self::TowerChanged>(this));
    connections_.push_back(match.OnTowerUpgraded.Connect<&Self::TowerChanged>(this));
    connections_.push_back(match.OnGameRestarted.Connect([this] {
        // Sort keeps the lowest tick known for a kind, so ticks from before the restart would
        // otherwise decide places in the new run.
        abilityOrderByName.Clear();
        RebuildAbilities();
    }));
    if (bridge::NetworkedVistaToSimulation* coop = UI::instance->CoopBridge())
        connections_.push_back(coop->OnResynced.Connect<&Self::AbilitiesChanged>(this));
    // The events tell only of later changes, so abilities that are there already have to be
    // fetched once.
    RebuildAbilities();
}

void AbilityMenu::EndMatch() {
    connections_.clear();
    abilityOrderByName.Clear();
    activeButtons.clear();
    pooledButtons.clear();
    row->DestroyChildren();
    abilityCount = 0;
}

// The buttons are handed out again in their order without leaving the bar, so one that is being pressed stays so.
int AbilityMenu::RebuildAbilities() {
    // The used buttons go in front of the spares. With A and B in use and C spare the pool becomes
    // A, B, C, and two kinds get A and B again.
    pooledButtons.insert(pooledButtons.begin(), activeButtons.begin(), activeButtons.end());
    activeButtons.clear();
    InGame::instance->hotkeys->ClearAbilityButtonHotkeys();

    Abilities abilities = Bridge().GetAllAbilities(false);
    // Sorting comes before filtering, so that a kind whose abilities are all unlisted for now
    // still has its tick remembered and later returns to its place.
    Sort(abilities);
    std::erase_if(abilities, [](const AbilityToSimulation& ability) { return !AbilityButton::IsListed(ability); });
    for (const AbilityToSimulation& ability : abilities) List(ability);

    for (const Weak<StackedAbilityButton>& spare : pooledButtons) {
        spare->SetAbility(nullptr, -1);
        spare->SetActive(false);
    }
    return abilityCount = static_cast<int>(abilities.size());
}

// With a keyboard a kind keeps its place, and so its key, for as long as there is any of it.
void AbilityMenu::Sort(Abilities& abilities) {
    if (!util::Platform::isStandalone) {
        const auto name = [](const AbilityToSimulation& ability) {
            return std::string(ability.Tower()->Def()->name).append(ability.model->displayName);
        };
        std::ranges::stable_sort(abilities,
                                 [&](const auto& a, const auto& b) { return hud::CompareNames(name(a), name(b)) < 0; });
        return;
    }
    util::OrderedMap<Text, int> order;
    for (const AbilityToSimulation& ability : abilities) {
        const Text name = ability.model->displayName;
        // The new map is asked first, then the one from the last rebuild. A kind known from tick
        // 120 whose present abilities came at 300 and 450 stays at 120. A kind with no ability
        // left is not carried over, so it loses its place.
        const int* known = order.Contains(name) ? order.Find(name) : abilityOrderByName.Find(name);
        const int first = known ? std::min(*known, ability.FrameAdded()) : ability.FrameAdded();
        order[name] = first;
    }
    // Must be in place before the sort, whose key is read from it. Each name was entered above, so
    // Find has a result for every ability.
    abilityOrderByName = std::move(order);
    std::ranges::stable_sort(abilities, {}, [this](const AbilityToSimulation& ability) {
        return *abilityOrderByName.Find(ability.model->displayName);
    });
}

void AbilityMenu::List(const AbilityToSimulation& ability) {
    const Text name = ability.model->displayName;
    const int owner = ability.Tower()->owner();
    for (const Weak<StackedAbilityButton>& button : activeButtons)
        if (button->GetAbility()->model->displayName == name) return button->AddAbility(ability, owner);

    const Weak<StackedAbilityButton> button = TakeButton(name);
    activeButtons.push_back(button);
    button->SetAbility(&ability, owner);
    InGame::instance->ShowEventPopup({.eventName = "ft_activatedabilities", .image = EventPicture::ability});
    // One hotkey is added for each new button, which keeps keys and buttons in the same order. The
    // weak pointer lets a key outlive its button: it then does nothing and reports no refusal.
    InGame::instance->hotkeys->AddAbilityButton([button] { return button ? button->Press() : std::string(); });
}

StackedAbilityButton& AbilityMenu::TakeButton(Text name) {
    if (pooledButtons.empty()) return buttonPrefab->Instantiate(name, *row).Require<StackedAbilityButton>();
    StackedAbilityButton& button = *pooledButtons.front();
    pooledButtons.erase(pooledButtons.begin());
    button.GetObject().name = name;
    button.SetActive(true);
    return button;
}

void AbilityMenu::Update() {
    // The animator is touched only when this differs from showing, which SetPanelState keeps up to
    // date.
    const bool show = !hideExternal && abilityCount > 0;
    if (show && !showing) ShowAbilitiesPanel();
    else if (!show && showing) HideAbilitiesPanel();
}

void AbilityMenu::SetPanelState(int state) {
    showing = state == animationStateShow;
    panelAnimator->SetInteger(visibleStateLabel, state);
}

void AbilityMenu::SetGroupState(int state) {
    for (const Weak<Animator>& part : {abilityGroupAnimator, buttonAnimator})
        part->SetInteger(visibleStateLabel, state);
}

void AbilityMenu::ToggleAbilities() {
    // No field holds the folded state. SetGroupState gives both animators the same value, so
    // reading one of them is enough.
    if (abilityGroupAnimator->GetInteger(visibleStateLabel) == animationStateHide) ShowAbilities();
    else HideAbilities();
}

void AbilityMenu::Shift(int side, int rowState) {
    abilityShifterAnimator->SetInteger(SideLabel, side);
    // Here the label carries a number rather than show or hide: 0 when no tower panel is open,
    // otherwise the tower's ability count plus one. An open panel with no abilities thus gives 1,
    // and one with two gives 3.
    if (rowAnimator) rowAnimator->SetInteger(visibleStateLabel, rowState);
}

}  // namespace app
