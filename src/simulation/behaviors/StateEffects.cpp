/*
 * Turns numbers of the match into effects, animations and projectile looks. The vengeance glow is
 * worked out anew in each Process unless hidden, but its effect is replaced only when the tier
 * changes. The totem counts rounds down, and each change of the count goes through SetEffectState
 * and SetAnimationState, which choose from lists by the charges used. Its zones ask GetRange, so
 * they lose their reach when the count falls below 1.
 */
#include "simulation/behaviors/StateEffects.h"

#include <algorithm>

#include "models/projectiles/DamageModifierModels.h"
#include "models/towers/KnownNames.h"
#include "models/towers/TowerMechanismModels.h"
#include "simulation/behaviors/TowerEffects.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/show/Effects.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(DruidVengeanceEffect)
SIMULATION_CLASS(EnergisingTotemBehavior)

// ---- vengeance ------------------------------------------------------------------------------------------------------

int DruidVengeanceEffect::GetStacks() const {
    const int threshold = Definition().damageModifierWrathModel->zurThreshold;
    // Whole stacks only: a total of 950 with a threshold of 200 gives 4. A threshold of 0 means no
    // stacks and avoids the division.
    return threshold == 0 ? 0 : Sim().quorbManager->GetTotalZurOfActiveQuorbs() / threshold;
}

void DruidVengeanceEffect::UpdateGlowEffectTier() {
    const DruidVengeanceEffectModel& glow = Definition();
    const int stacks = GetStacks();
    // The highest tier is tested first, so the limits have to rise from small to epic. With a
    // smallGlowEffectStacks of 5, the glow starts at 6 stacks.
    ShowTier(stacks > glow.epicGlowEffectStacks     ? 2
             : stacks > glow.mediumGlowEffectStacks ? 1
             : stacks > glow.smallGlowEffectStacks  ? 0
                                                    : -1);
}

void DruidVengeanceEffect::ShowTier(int tier) {
    // Process comes here at every step; without this the effect would start over each time.
    if (tier == currentEffectTier_) return;
    currentEffectTier_ = tier;
    if (Entity* old = currentEffect_.Get()) {
        // The old effect is taken off the dependants before it is destroyed, so that this
        // behaviour does not hold on to it.
        RemoveDependant(*old);
        old->Destroy();
    }
    currentEffect_ = nullptr;
    if (tier < 0) return;
    const DruidVengeanceEffectModel& glow = Definition();
    const Ref<EffectModel>& effect = tier == 2   ? glow.epicGlowEffectModel
                                     : tier == 1 ? glow.mediumGlowEffectModel
                                                 : glow.smallGlowEffectModel;
    if (effect) currentEffect_ = Sim().SpawnEffect(EffectOnTower(*tower, *effect));
    if (currentEffect_) AddDependant(*currentEffect_.Get());
}

void DruidVengeanceEffect::RemoveEffect() {
    // Taking the glow away sets the tier to -1, and the flag keeps Process from bringing it back.
    // After RespawnEffect the next Process sees a changed tier and makes a new effect.
    ShowTier(-1);
    isHidden_ = true;
}

// A bolt changes when a number is reached, the glow when it is exceeded.
void DruidVengeanceEffect::OnProjectilesCreated(const SizedList<Projectile*>& projectiles) {
    const DruidVengeanceEffectModel& glow = Definition();
    const int stacks = GetStacks();
    const Text path = stacks >= glow.epicGlowEffectStacks     ? glow.epicProjectilePath
                      : stacks >= glow.mediumGlowEffectStacks ? glow.mediumProjectilePath
                      : stacks >= glow.smallGlowEffectStacks  ? glow.weakProjectilePath
                                                              : glow.defaultProjectilePath;
    for (Projectile* shot : projectiles) {
        // Other shots of the tower keep their looks: just those whose display already carries this
        // name are changed.
        if (shot->display && shot->display->node.ObjectId().Contains(known::kWrathfulShot))
            shot->display->node.SetObjectId(path);
    }
}

void DruidVengeanceEffect::State(MatchState& state) { state.Add("tier", currentEffectTier_); }

// ---- the totem ------------------------------------------------------------------------------------------------------

float EnergisingTotemBehavior::GetRange() { return roundsRemaining_ < 1 ? 0 : tower->Definition().range; }

void EnergisingTotemBehavior::OnPlace() {
    // The zones get the function and not a number, so a recharge restores their reach without
    // another call here.
    entity->ForEachBehavior<Zoned<Tower>>(
        [this](Zoned<Tower>& zone) { zone.SetRange(Bind<&EnergisingTotemBehavior::GetRange>(this)); });
    SetEffectState();
}

void EnergisingTotemBehavior::SetRoundsRemaining(int rounds) {
    if (rounds == roundsRemaining_) return;
    roundsRemaining_ = rounds;
    SetEffectState();
    SetAnimationState();
}

void EnergisingTotemBehavior::OnRoundComplete(int) {
    // The count may fall below 0 if nobody recharges; GetRange and UsedCharges both allow for
    // that.
    --roundsRemaining_;
    if (CanRecharge()) Sim().CustomUIChanged(*tower);
    SetAnimationState();
    SetEffectState();
}

CustomUIData EnergisingTotemBehavior::GetCustomUIData() const {
    // Empty data means that there is nothing to offer while the charges are full.
    if (!CanRecharge()) return {};
    for (const Model* behavior : tower->Definition().behaviors) {
        if (const auto* button = models::As<UseVezadoMoneyButtonModel>(behavior))
            return VezadoMoneyButtonUI{button->buttonText, button->cost};
    }
    return {};
}

void EnergisingTotemBehavior::PerformCustomUIAction() {
    roundsRemaining_ = Definition().rounds;
    if (tower->display)
        tower->display->node.SetAnimationState(0);  // a lower state alone would not replace the present one
    SetAnimationState();
    SetEffectState();
    // The charges are full again, so the UI has to ask once more and gets empty data.
    Sim().CustomUIChanged(*tower);
}

int EnergisingTotemBehavior::UsedCharges(int count) const {
    // With 5 rounds and 3 states, 5 remaining gives 0, 4 gives 1, and 3 or fewer give 2. The count
    // must be at least 1, or the upper limit would lie below the lower; both callers test for an
    // empty list first.
    return std::clamp(Definition().rounds - roundsRemaining_, 0, count - 1);
}

void EnergisingTotemBehavior::SetEffectState() {
    const Array<EffectModel>& effects = Definition().effectModels;
    // An effect whose index stays the same keeps running, as it does once the last one is reached.
    if (effects.Length() == 0 || UsedCharges(effects.Length()) == currentEffectIndex_) return;
    currentEffectIndex_ = UsedCharges(effects.Length());
    if (Entity* old = currentEffect_.Get()) old->Destroy();
    currentEffect_ = nullptr;
    EffectRequest request = EffectOnTower(*tower, *effects[currentEffectIndex_]);
    request.transform = &tower->Transform();
    currentEffect_ = Sim().SpawnEffect(request);
}

// The list of states may differ in length from that of the effects, so each is clamped to its own
// length.
void EnergisingTotemBehavior::SetAnimationState() {
    const Array<int>& states = Definition().animationStates;
    if (states.Length() > 0 && tower->display)
        tower->display->node.SetAnimationState(states[UsedCharges(states.Length())]);
}

void EnergisingTotemBehavior::State(MatchState& state) { state.Add("roundsRemaining", roundsRemaining_); }

}  // namespace simulation
