/*
 * Lets an attack's definition restrict what it may hit, and shows an effect while it has a target.
 * The filter behaviour creates the listed filters and answers the attack's hooks by asking them: a
 * unit has to pass all, while one filter is enough to set a flag. The effect follows the attack's
 * target from tick to tick, with an optional second effect when the target is lost.
 */
#include "simulation/attacks/AttackFilter.h"

#include "models/attacks/AttackBehaviorModels.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Fold.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Filters.h"
#include "simulation/towers/Tower.h"

namespace simulation {

SIMULATION_CLASS(AttackFilter)
SIMULATION_CLASS(CheckTargetsWithoutOffsets)
SIMULATION_CLASS(PrioritiseRotation)
SIMULATION_CLASS(CreateEffectWhileAttacking)

// ---- filters --------------------------------------------------------------------------------------------------------

void AttackFilter::OnInitialise() { entity->AddBehaviorFromModels(AsModels(Definition().filters), &filters_); }

void AttackFilter::OnUpdatedModel() { entity->AddBehaviorsOrUpdateModels(filters_, AsModels(Definition().filters)); }

// The cast relies on filters_ holding nothing but Filter behaviours, as it is filled from the
// definition's filters alone.
static bool AnySays(const SizedList<RootBehavior*>& filters, bool (Filter::*says)() const) {
    return AnyOf(filters, [&](RootBehavior& filter) { return (static_cast<Filter&>(filter).*says)(); });
}

// An empty list lets every unit through.
bool AttackFilter::FilterTarget(Quorb& quorb) {
    return AllOf(filters_,
                 [&](RootBehavior& filter) { return static_cast<Filter&>(filter).FilterQuorb(quorb, nullptr); });
}
// Has to agree with FilterTarget but draws no random number, so it can be asked at will.
bool AttackFilter::AcceptsTarget(const Quorb& quorb) const {
    return AllOf(filters_, [&](const RootBehavior& filter) {
        return static_cast<const Filter&>(filter).Accepts(quorb, nullptr);
    });
}

bool AttackFilter::OnlyTargetsRozu() const { return AnySays(filters_, &Filter::OnlyTargetsRozu); }
bool AttackFilter::CantTargetRozu() const { return AnySays(filters_, &Filter::CantTargetRozu); }
bool AttackFilter::CantTargetCamo() const { return AnySays(filters_, &Filter::CantTargetCamo); }

// ---- effects --------------------------------------------------------------------------------------------------------

Entity* CreateEffectWhileAttacking::Spawn(const EffectModel& effect, float scale) {
    // An override equal to kNoScale leaves the effect its own scale.
    return Sim().SpawnEffect({.asset = effect.assetId,
                              .position = attack->tower->Position(),
                              .lifespan = effect.lifespan,
                              .scale = scale == kNoScale ? effect.scale : scale,
                              .isFullscreen = effect.fullscreen});
}

void CreateEffectWhileAttacking::Process(int) {
    const bool hasTarget = attack->HasValidTarget();
    // WasSet stays true when the effect has ended by itself, so an effect with a short lifespan
    // isn't started again while the target lasts.
    if (hasTarget && !activeEffect_.WasSet()) {
        activeEffect_ = Spawn(*Definition().effectModel, scaleOverride);
    } else if (!hasTarget && activeEffect_.WasSet()) {
        if (Entity* effect = activeEffect_.Get()) effect->Destroy();
        // Emptying the handle lets the next target start the effect anew, and keeps the exit
        // effect to one for each loss.
        activeEffect_ = nullptr;
        if (const EffectModel* exit = Definition().exitEffectModel.Get()) Spawn(*exit, exitScaleOverride);
    }
}

// Ends the running effect with its owner; no exit effect is shown here.
void CreateEffectWhileAttacking::OnDestroy() {
    if (Entity* effect = activeEffect_.Get()) effect->Destroy();
}

void CreateEffectWhileAttacking::State(MatchState& state) { state.Add("activeEffect", activeEffect_); }

}  // namespace simulation
