/*
 * Carries what is left of a hex over to another unit. A jump only notes the remaining ticks, and
 * the next Process uses them up to look for a target with the attack of the tower's hex ability.
 * When a unit is found, it gets the hex for that time, cut to whole seconds.
 */
#include "simulation/behaviors/HexManager.h"

#include "models/quorbs/DamageBehaviorModels.h"
#include "simulation/abilities/Ability.h"
#include "simulation/attacks/Attack.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/StatusBehaviors.h"

namespace simulation {

SIMULATION_CLASS(HexManager)

void HexManager::JumpHexToNextTarget(int ticksLeft, Vector3) { ticksRemaining_ = ticksLeft; }

void HexManager::Process(int) {
    if (ticksRemaining_ > 0) FindNewTarget();
}

void HexManager::FindNewTarget() {
    // Taken and cleared at once, so a jump that finds no target is given up, not tried again.
    const auto ticksLeft = static_cast<float>(std::exchange(ticksRemaining_, 0));
    // With 60 ticks to the second, 150 ticks are 2 seconds and go on as 120. 119 ticks are only 1
    // second, and the hex ends there.
    const auto seconds = static_cast<float>(FloorToInt(ticksLeft / (1 / kFixedUpdateTime)));
    const Attack* attack = seconds < 2 ? nullptr : FindAttack();
    TargetSupplier* supplier = attack ? attack->GetActiveTargetSupplier() : nullptr;
    if (!supplier) return;
    Quorb* next = nullptr;
    supplier->GetTargets([&](const Target& target) {
        next = target.quorb.Get();
        // True ends the search at the first target that has a unit.
        return next != nullptr;
    });
    if (!next) return;
    const int ticks = SecondsToTicks(seconds);
    next->AddMutatorForNumLayers(*Definition().GetMutatorForTower(tower->Id), ticks, 999999);
    // Keeps the hex's own count in step with the time of its mutator.
    if (auto* hex = next->entity->GetBehavior<Hex>()) hex->ticksLeft = ticks;
}

// Of the tower's last ability that is called a hex.
Attack* HexManager::FindAttack() const {
    const Ability* caster = nullptr;
    tower->entity->ForEachBehaviorInDependants<Ability>([&](const Ability& ability) {
        const Text name = ability.Definition().name;
        // Each match replaces the one before.
        if (name.Contains("hex") || name.Contains("Hex")) caster = &ability;
    });
    return caster ? caster->entity->GetBehaviorInDependants<Attack>() : nullptr;
}

void HexManager::State(MatchState& state) { state.Add("ticksRemaining", ticksRemaining_); }

}  // namespace simulation
