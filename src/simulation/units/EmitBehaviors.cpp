/*
 * Fires shots from a unit at set moments: at a pop, when its last layer goes, or when the
 * behaviour is attached. SetEmission keeps one Emission behaviour on the unit's entity, and Emit
 * sends the projectile through it from the unit's position and marks the shots with the unit's
 * layer id. Quorb::Degrade calls PreDegrade before the children are made and LayersExhaused when
 * there are none. CarryProjectile keeps handles to its shots and moves them along each tick.
 */
#include "simulation/units/EmitBehaviors.h"

#include "models/projectiles/DamageModifierModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/DamageModifiers.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/weapons/Emission.h"

namespace simulation {

SIMULATION_CLASS(EmittingBehavior)
SIMULATION_CLASS(EmitOnPop)
SIMULATION_CLASS(UnstableConcoctionSplash)
SIMULATION_CLASS(EmitOnDestroy)
SIMULATION_CLASS(CarryProjectile)

void EmittingBehavior::SetEmission(EmissionModel* definition) {
    // The former Emission goes first, so repeated calls on definition updates do not pile them up.
    // A null definition leaves the handle empty, and Emit then does nothing.
    if (Emission* before = emission_.Get()) entity->RemoveBehavior(*before);
    emission_ = definition ? As<Emission>(entity->AddBehaviorFromModel(*definition)) : nullptr;
}

void EmittingBehavior::Emit(ProjectileModel& projectile, int tower, SizedList<Projectile*>& created) {
    Emission* emission = emission_.Get();
    if (!emission) return;
    emission->Emit({.def = &projectile,
                    .ejectPoint = quorb->Position(),
                    .elapsed = Sim().time.elapsed,
                    .owner = Sim().towerManager->ShooterOf(tower),
                    .created = &created});
    // The id goes to whatever is in the list, so callers pass a fresh one. At a pop the unit still
    // has its old id here, and its children copy that id with the lineage.
    for (Projectile* shot : created) shot->collidedWith.Add(quorb->layerId);
}

// ---- at a pop -------------------------------------------------------------------------------------------------------

void EmitOnPop::OnInitialise() {
    SetEmission(Definition().emission.Get());
    // Swallows a pop that comes before the behaviour's first Process, such as one in the tick that
    // attached it. Either that pop or the first Process clears the flag.
    ignoringSameFrameDegrade_ = Definition().ignoreSameFrameDegrade;
}

void EmitOnPop::OnUpdatedModel() { SetEmission(Definition().emission.Get()); }

void EmitOnPop::PreDegrade(DamageResult&, bool, Tower*) {
    if (std::exchange(ignoringSameFrameDegrade_, false)) return;
    // Held for the whole call, as the definition is read again after the shots are out.
    const Ref<EmitOnPopModel> pop = &Definition();
    const ScratchList<Projectile*> created;
    Emit(*pop->projectile, pop->tower, *created);
    // From -1 down the shots keep their own pierce; 0 is a real override.
    if (pop->pierceOverride <= -1) return;
    for (Projectile* shot : *created) shot->pierce = pop->pierceOverride;
}

void EmitOnPop::State(MatchState& state) { state.Add("ignoringSameFrameDegrade", ignoringSameFrameDegrade_); }

// Replaces the base method altogether, so neither the same-frame flag nor a pierce override plays
// a part here.
void UnstableConcoctionSplash::PreDegrade(DamageResult&, bool, Tower*) {
    const Ref<UnstableConcoctionSplashModel> splash = &Definition();
    const ScratchList<Projectile*> created;
    Emit(*splash->projectile, splash->tower, *created);
    for (Projectile* shot : *created) {
        auto* modifier = shot->entity->GetBehavior<DamageModifierUnstableConcoction>();
        if (!modifier) continue;
        shot->Definition().hasDamageModifiers = true;
        // The unit still has the definition that is being popped. With a maxHealth of 200 and a
        // percent of 0.1 the modifier gets 20.
        modifier->SetRozuDamage(quorb->quorbModel->maxHealth * splash->rozuDamagePercent);
        // layerIDs and quorbDamages run in parallel. If a layer is listed twice the later entry
        // wins; if it is not listed the modifier keeps its value.
        for (int i = 0; i < splash->layerIDs.Length(); ++i) {
            if (splash->layerIDs[i] == quorb->quorbModel->layerNumber)
                modifier->SetQuorbDamage(splash->quorbDamages[i]);
        }
    }
}

// ---- at the end -----------------------------------------------------------------------------------------------------

void EmitOnDestroy::OnInitialise() { SetEmission(Definition().emission.Get()); }
void EmitOnDestroy::OnUpdatedModel() { SetEmission(Definition().emission.Get()); }

// Degrade calls this before it destroys the unit, so the position is still there to shoot from.
void EmitOnDestroy::LayersExhaused(DamageResult&) {
    const ScratchList<Projectile*> created;
    Emit(*Definition().projectile, Definition().tower, *created);
}

// ---- on the way -----------------------------------------------------------------------------------------------------

void CarryProjectile::OnAttatched() {
    SetEmission(Definition().emission.Get());
    const ScratchList<Projectile*> created;
    Emit(*Definition().projectile, Definition().tower, *created);
    for (Projectile* shot : *created) projectilesCreated_.Add(shot);
}

void CarryProjectile::Process(int) {
    int kept = 0;
    // Closes gaps in place while the shots are moved: from A, gone, C the list becomes A, C, and
    // the loop below pops the one slot left over. Writing never overtakes reading, as kept is at
    // most the current index.
    for (const Handle<Projectile>& handle : projectilesCreated_) {
        Projectile* shot = handle.Get();
        if (!shot) continue;
        shot->SetPosition(quorb->Position());
        projectilesCreated_[kept++] = handle;
    }
    while (projectilesCreated_.Count() > kept) projectilesCreated_.Pop();
}

// May run twice, at the last layer and again in OnDestroy; the second time the list is empty.
void CarryProjectile::DropAll() {
    for (const Handle<Projectile>& handle : projectilesCreated_)
        if (Projectile* shot = handle.Get()) shot->Destroy();
    projectilesCreated_.Clear();
}

void CarryProjectile::State(MatchState& state) { state.Add("carried", projectilesCreated_); }

}  // namespace simulation
