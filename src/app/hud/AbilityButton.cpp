/*
 * Draws the button of an ability and uses that ability on a click or through Press. UpdateButton
 * runs each frame and at the end of SetAbility; it reads the ability through the virtual
 * GetAbility, so the stacked button shares the drawing while choosing from its own list. A press
 * goes from Press to CheckAndActivateAbility, which activates the ability or hands a custom input
 * to the input manager. A refusal comes back as text, and an empty string means there is nothing
 * to report.
 */
#include "app/hud/AbilityButton.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "bridge/VistaToSimulation.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/abilities/AbilityModel.h"
#include "widgets/sound/AudioFactory.h"

namespace app {
namespace {

// The first reason that holds is told, so an ability that both cools down and is active reports
// its cooldown. Seconds are rounded up: 3.2 left reads as 4, and a running cooldown does not read
// as 0.
std::string WhyNot(const bridge::AbilityToSimulation& ability) {
    const std::string_view name = ability.model->displayName.View();
    if (ability.CooldownRemaining() > 0)
        return fmt::format("{} cools down for another {:.0f} s of a round", name,
                           std::ceil(ability.CooldownRemaining()));
    if (ability.IsActive()) return fmt::format("{} is still at work", name);
    return fmt::format(
        "{} {}", name,
        Bridge().AreRoundsActive() ? "has no target, or was used up in this round" : "works only while a round runs");
}

}  // namespace

DEFINE_COMPONENT(AbilityButton) {
    FIELDS(button, icon, cooldownFade, activeEffect, cooldownColor);
    OPTIONAL_FIELDS(disabledImage, infoPanel, infoTitle, infoDescription, readySound);
    ACTION(OnClick);
}

bool AbilityButton::IsListed(const Ability& ability) {
    return !ability.model->IsPassive() && ability.IsEnabled() && ability.ShowInAbilityMenu();
}

void AbilityButton::SetAbility(const Ability* handle, int ownerId) {
    ability = handle ? std::optional(*handle) : std::nullopt;
    isUsable_ = handle && Bridge().IsPlayerInGame() && (!Bridge().IsCoop() || ownerId == Bridge().GetInputId());
    button->SetActive(isUsable_);
    if (!isUsable_) return ShowTip(false);

    const Text name = handle->model->displayName;
    if (infoTitle) infoTitle->SetKey(name + " Ability");
    if (infoDescription) infoDescription->SetKey(name + " Ability Description");
    icon->SetSprite(GetSprite(handle->model->icon));
    UpdateButton();
}

void AbilityButton::ShowTip(bool isHovered) {
    if (!infoPanel) return;
    infoPanel->SetActive(isHovered && isUsable_);
    if (!infoPanel->IsActiveSelf()) return;
    // Closing a panel does not reset this pointer, which is why IsAnyTipShown also asks whether
    // the panel is active.
    shownTip_ = infoPanel;

    // Above the whole bar, whose upper rows would cover it. It begins over the button, unless it would then reach past
    // the end of the bar and under the shop.
    const engine::Rect tip = infoPanel->WorldRect(), own = GetObject().WorldRect();
    const engine::Rect bar = GetObject().Parent()->WorldRect();
    // With the bar ending at 900 and a tip 300 wide, a button at 500 keeps the tip at 500, while
    // one at 700 has it moved back to 600.
    const Vector2 place{std::min(own.x, bar.Right() - tip.width), bar.Top() + own.height / 10};
    infoPanel->SetWorldPosition(infoPanel->WorldPosition() + Vector3{place.x - tip.x, place.y - tip.y, 0});
}

void AbilityButton::UpdateButton() {
    const Ability* shown = GetAbility();
    if (!shown || !isUsable_) return;
    CheckEnabled(*shown);
    CheckCooldown(*shown);
    activeEffect->SetActive(shown->IsEnabled() && shown->IsActive());
    button->SetInteractable(shown->IsEnabled() && shown->IsReady() && !shown->model->IsPassive());
}

void AbilityButton::CheckEnabled(const Ability& shown) {
    if (disabledImage) disabledImage->SetActive(!shown.IsEnabled());
    cooldownFade->SetEnabled(shown.IsEnabled());
}

void AbilityButton::CheckCooldown(const Ability& shown) {
    const bool isReady = shown.IsReady();
    // The fill still holds the value of the last update, so a ready ability with some fill left
    // marks the change to ready. If the fill were set first, the sound would not play.
    if (isReady && cooldownFade->fill > 0) widgets::AudioFactory::Play(readySound, "AbilityReadySounds", 1);
    // With 15 of 60 seconds left the fill is 0.25. A total of zero is caught before the division.
    cooldownFade->fill = isReady || shown.CooldownTotal() <= 0 ? 0 : shown.CooldownRemaining() / shown.CooldownTotal();
    icon->SetColor(isReady ? engine::Color::white : cooldownColor);
}

void AbilityButton::OnClick() {
    if (const std::string refusal = Press(); !refusal.empty()) engine::Input::Current().onRefused.Raise(refusal);
}

std::string AbilityButton::Press() {
    const Ability* shown = GetAbility();
    if (!shown || !isUsable_) return {};
    // Hotkeys call Press without going through the button, so its interactable state is tested
    // here as well.
    if (!button->IsInteractable()) return WhyNot(*shown);
    // Copied before PutLast, which may rotate the list that shown points into.
    const Ability pressed = *shown;
    PutLast();
    return CheckAndActivateAbility(pressed);
}

// Takes the ability by value, because using it may give this button another one.
std::string AbilityButton::CheckAndActivateAbility(Ability pressed) {
    if (!pressed.IsReady() || pressed.IsActive()) return WhyNot(pressed);
    InputManager& im = *InGame::instance->im;
    // Comes before PrimeCustomInput, so that it cannot cancel the input which this very press sets
    // up.
    im.CancelClicked();
    if (!pressed.CanUseAbility()) return WhyNot(pressed);
    pressed.Pressed();
    if (pressed.GetCustomInputClass().IsNullOrEmpty()) pressed.Activate();
    else if (auto input = InGame::GetCustomInput(pressed)) im.PrimeCustomInput(std::move(input));
    return {};
}

DEFINE_COMPONENT(StackedAbilityButton) { FIELDS(abilityCount, abilityCountContainer); }

// The pointer leads into the list and holds only until the list changes. If none is ready and the
// cooldowns are 12, 5 and 9, the second is shown.
const AbilityButton::Ability* StackedAbilityButton::GetAbility() const {
    if (abilities.empty()) return nullptr;
    const auto ready = std::ranges::find_if(abilities, &Ability::IsReady);
    return &*(ready != abilities.end() ? ready : std::ranges::min_element(abilities, SortByCooldown));
}

// In a shared match it seems ready until the answer comes. The next press is for another tower.
void StackedAbilityButton::PutLast() {
    const auto shown = abilities.begin() + (GetAbility() - abilities.data());
    // With A, B and C all ready, pressing A leaves B, C, A, so GetAbility finds B next.
    if (Bridge().IsCoop()) std::rotate(shown, shown + 1, abilities.end());
}

bool StackedAbilityButton::SortByCooldown(const Ability& a, const Ability& b) {
    return a.CooldownRemaining() < b.CooldownRemaining();
}

void StackedAbilityButton::SetAbility(const Ability* handle, int ownerId) {
    abilities.clear();
    if (handle) AddAbility(*handle, ownerId);
    else Base::SetAbility(nullptr, ownerId);
}

void StackedAbilityButton::AddAbility(const Ability& handle, int ownerId) {
    abilities.push_back(handle);
    // The list must have grown already, because this call can end in the virtual UpdateButton,
    // which reads it. The handle must come from outside the list, as growing or clearing that
    // would invalidate it.
    Base::SetAbility(&handle, ownerId);
}

int StackedAbilityButton::GetReadyCount() const {
    return static_cast<int>(std::ranges::count_if(abilities, &Ability::IsReady));
}

void StackedAbilityButton::UpdateButton() {
    Base::UpdateButton();
    const int ready = GetReadyCount();
    abilityCountContainer->SetActive(ready > 1);
    if (ready > 1) abilityCount->SetText(ready);
}

}  // namespace app
