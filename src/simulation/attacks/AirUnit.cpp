/*
 * Gives a tower a body that can be somewhere else than the tower itself, with a transform, a
 * display and the behaviours that the definition lists. The attack looks this body up through the
 * tower and hangs its gun's display on it. Ways to fly show their line while they are the chosen
 * mode of the selected tower, for which they listen to the match's selection event. The target
 * suppliers at the end aim from the body's place, so the tower's own position plays no part in
 * their search.
 */
#include "simulation/attacks/AirUnit.h"

#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(AirUnit)
SIMULATION_CLASS(AttackAirUnit)
SIMULATION_CLASS(PathSupplier)

// ---- the body -------------------------------------------------------------------------------------------------------

AirUnit* AirUnit::Of(const Tower& tower) { return tower.entity->GetBehaviorInDependants<AirUnit>(); }

// Keeps what it creates from the definition in modelBehaviors_, because OnUpdatedModel hands that
// list back to have the same behaviours updated.
void AirUnit::OnInitialise() {
    transform = &entity->AddBehavior<TransformBehavior>();
    display_ = &entity->AddBehavior<DisplayBehavior>();
    display_->node.SetObjectId(Definition().display);
    entity->AddBehaviorFromModels(AsModels(Definition().behaviors), &modelBehaviors_);
}

void AirUnit::OnUpdatedModel() {
    display_->node.SetObjectId(Definition().display);
    entity->AddBehaviorsOrUpdateModels(modelBehaviors_, AsModels(Definition().behaviors));
}

// Starts from the tower's transform; for a helicopter the position is then set again, raised by
// destinationYOffset along y. With a tower at y = 100 and an offset of -20 the body starts at y =
// 80.
void AirUnit::OnAttatched() {
    transform->Set(tower->Transform());
    if (const auto* heli = tower->Definition().GetDescendant<HeliMovementModel>()) {
        transform->SetPosition(tower->Position() + Vector3{0, heli->destinationYOffset, 0});
    }
}

void AirUnit::OnDestroy() { entity->Destroy(); }

// The gun's display goes on the air unit's entity, so that it moves with the body. Without an air
// unit or a model to show, display_ stays empty and Display() gives null.
void AttackAirUnit::OnInitialise() {
    AirUnit* airUnit = AirUnit::Of(*tower);
    DisplayModel* shown = Definition().displayAirUnitModel.Get();
    if (airUnit && shown) display_ = As<DisplayBehavior>(airUnit->entity->AddBehaviorFromModel(*shown));
}

DisplayBehavior* AttackAirUnit::Display() const { return display_.Get(); }

// ---- ways to fly ----------------------------------------------------------------------------------------------------

void PathSupplier::OnInitialise() { Sim().OnSelectionChanged.Add<&PathSupplier::OnSelectionChanged>(this); }

void PathSupplier::OnDestroy() {
    Sim().OnSelectionChanged.Remove<&PathSupplier::OnSelectionChanged>(this);
    StopDraw();
}

void PathSupplier::OnSwitchedFrom() {
    currActive_ = false;
    StopDraw();
}

void PathSupplier::OnSwitchedTo() {
    currActive_ = true;
    Redraw();
}

// Runs the selection handler with the present selection, so that a changed way is drawn under the
// same conditions as a newly selected one.
void PathSupplier::Redraw() { OnSelectionChanged(Sim().SelectedObj()); }

// The old drawing goes first in each case, so a repeated call doesn't leave two on the map.
void PathSupplier::OnSelectionChanged(SelectableObject* selected) {
    StopDraw();
    if (currActive_ && selected == attack->tower) StartDraw();
}

bool PathSupplier::IsQuorbValid(Quorb& quorb) { return !quorb.IsDestroyed() && IsQuorbVisible(quorb); }

// A camo unit is hidden only when the attack's filter holds an active FilterInvisibleModel. No
// attack filter, no such child or an inactive one all mean that it is seen.
bool PathSupplier::IsQuorbVisible(const Quorb& quorb) const {
    if (!quorb.quorbModel->isCamo) return true;
    const auto* filter = attack->Definition().GetChild<AttackFilterModel>();
    const auto* sight = filter ? filter->GetChild<FilterInvisibleModel>() : nullptr;
    return !sight || !sight->isActive;
}

void PathSupplier::State(MatchState& state) { state.Add("currActive", currActive_); }

// ---- where the air unit aims ----------------------------------------------------------------------------------------

// The best unit around the air unit, however far away the tower is.
class TargetFromAirUnit : public TargetSupplier {
public:
    SIMULATED(TargetFromAirUnit, TargetSupplier)

    bool CanHaveTarget() const override {
        const AirUnit* airUnit = AirUnit::Of(*attack->tower);
        return airUnit && HasUnitAround(airUnit->Position());
    }

protected:
    // Hands over one target at most, so the callback's wish to stop doesn't matter. The range is
    // the attack's, but counted from the air unit.
    void GetBest(const TargetType& type, TargetCallback callback) {
        if (!airUnit_) airUnit_ = AirUnit::Of(*attack->tower);
        if (!airUnit_) return;
        const TargetQuery query = QueryFrom(airUnit_->Position(), attack->range, type);
        if (Quorb* best = Sim().quorbManager->GetTarget(query)) callback(Target(best));
    }

private:
    Handle<AirUnit> airUnit_;
};
SIMULATION_CLASS(TargetFromAirUnit)

#define FROM_AIR_UNIT(Self, type)                                                      \
    class Self final : public TargetFromAirUnit {                                      \
    public:                                                                            \
        RUNS(Self, TargetFromAirUnit, Self##Model)                                     \
        void GetTargets(TargetCallback callback) override { GetBest(type, callback); } \
    };                                                                                 \
    SIMULATION_CLASS(Self)

FROM_AIR_UNIT(TargetFirstAirUnit, TargetType::first)
FROM_AIR_UNIT(TargetLastAirUnit, TargetType::last)
FROM_AIR_UNIT(TargetCloseAirUnit, TargetType::close)
FROM_AIR_UNIT(TargetStrongAirUnit, TargetType::strong)

class TargetInFrontOfAirUnit final : public TargetSupplier {
public:
    RUNS(TargetInFrontOfAirUnit, TargetSupplier, TargetInFrontOfAirUnitModel)

    bool CanHaveTarget() const override { return AirUnit::Of(*attack->tower); }
    void GetTargets(TargetCallback callback) override {
        const AirUnit* last = nullptr;
        // The callback overwrites last each time, so of several air units the last one visited
        // counts.
        attack->tower->entity->ForEachBehaviorInDependants<AirUnit>([&](AirUnit& airUnit) { last = &airUnit; });
        if (!last) return;
        // The target is a bare point 10 units ahead of the nose, with no unit needed there; it
        // moves and turns with the air unit.
        Vector3 ahead = Vector3::forward;
        ahead.Rotate(last->Rotation());
        callback(Target(last->Position() + ahead.Normalized() * 10));
    }
};
SIMULATION_CLASS(TargetInFrontOfAirUnit)

}  // namespace simulation
