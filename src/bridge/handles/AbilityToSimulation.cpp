/*
 * Answers questions about one ability and passes the player's commands on to the match. The handle
 * owns nothing in the simulation: it keeps a link, the tower's id and the definition, and looks
 * the live ability up again on each call. Questions go through Ask, commands through the bridge
 * that the link yields, so once the ability is gone the former give empty values and the latter do
 * nothing.
 */
#include "bridge/handles/AbilityToSimulation.h"

#include "bridge/VistaToSimulation.h"
#include "simulation/abilities/Ability.h"
#include "util/Numbers.h"

namespace bridge {

namespace {

template <class Question>
auto Ask(const Link& link, Question question) {
    const Ability* ability = link.Get<Ability>();
    // The fallback is value-initialized from the question's own return type: false for a bool, 0
    // for a number, an empty Text.
    return ability ? question(*ability) : decltype(question(*ability))();
}

}  // namespace

// The link must be live here, as its ability is dereferenced unchecked. `model` is declared before
// `ability_`, so it is read before the link is moved away; swapping the two members would break
// that.
AbilityToSimulation::AbilityToSimulation(Link ability, int towerId)
    : model(&ability.Get<Ability>()->Definition()), ability_(std::move(ability)), towerId_(towerId) {}

std::shared_ptr<TowerToSimulation> AbilityToSimulation::Tower() const {
    const VistaToSimulation* bridge = ability_.Bridge();
    return bridge ? bridge->GetTower(towerId_) : nullptr;
}

bool AbilityToSimulation::IsReady() const {
    return Ask(ability_, [](const Ability& ability) { return ability.IsReady(false); });
}
bool AbilityToSimulation::IsActive() const {
    return Ask(ability_, [](const Ability& ability) { return ability.IsActive(); });
}
bool AbilityToSimulation::IsEnabled() const {
    return Ask(ability_, [](const Ability& ability) { return ability.IsEnabled(); });
}
bool AbilityToSimulation::ShowInAbilityMenu() const {
    return Ask(ability_, [](const Ability& ability) { return ability.ShowInAbilityMenu(); });
}
bool AbilityToSimulation::CanUseAbility() const {
    return Ask(ability_, [](const Ability& ability) { return ability.CanUseAbility(); });
}
float AbilityToSimulation::CooldownRemaining() const {
    return Ask(ability_, [](const Ability& ability) { return ability.CooldownRemaining() * kFixedUpdateTime; });
}
float AbilityToSimulation::CooldownTotal() const {
    // Read from the kept definition, so unlike CooldownRemaining it does not drop to 0 when the
    // ability goes.
    return static_cast<float>(model->cooldownFrames) * kFixedUpdateTime;
}
int AbilityToSimulation::FrameAdded() const {
    return Ask(ability_, [](const Ability& ability) { return ability.frameAdded; });
}
Text AbilityToSimulation::GetCustomInputClass() const {
    return Ask(ability_, [](const Ability& ability) { return ability.GetCustomInputClass(); });
}
AbilityInputData AbilityToSimulation::GetCustomInputData() const {
    return Ask(ability_, [](const Ability& ability) { return ability.GetCustomInputData(); });
}

void AbilityToSimulation::Pressed() const {
    if (Ability* ability = ability_.Get<Ability>()) ability->Pressed();
}

// Whoever listens to what the ability does may drop this handle.
void AbilityToSimulation::Activate() const {
    VistaToSimulation* bridge = ability_.Bridge();
    if (!bridge) return;
    // Copied first, because after ActivateAbility no member may be touched; the bridge is held in
    // a local for the same reason. Round and lives are read after the call.
    const Text name = model->name;
    bridge->ActivateAbility(id());
    bridge->OnAbilityUsed.Raise(name, bridge->GetCurrentRound(), bridge->GetHealth());
}

void AbilityToSimulation::ApplyCustomInputData(const CustomInputAnswer& data) const {
    // The completion may run after this handle is gone, so it captures a copy. Activate then asks
    // the link again and does nothing if the ability has vanished meanwhile.
    if (VistaToSimulation* bridge = ability_.Bridge())
        bridge->ApplyAbilityCustomInputData(towerId_, id(), data, [self = *this](bool) { self.Activate(); });
}

void AbilityToSimulation::ResetCooldown() const {
    const VistaToSimulation* bridge = ability_.Bridge();
    // A bridge from the link is taken to mean that the ability still exists. `__func__` hands over
    // "ResetCooldown" as the operation's name.
    if (bridge && bridge->MayActDirectly(__func__)) ability_.Get<Ability>()->ClearCooldown();
}

void AbilityToSimulation::Reset() const {
    const VistaToSimulation* bridge = ability_.Bridge();
    if (bridge && bridge->MayActDirectly(__func__)) ability_.Get<Ability>()->Reset();
}

}  // namespace bridge
