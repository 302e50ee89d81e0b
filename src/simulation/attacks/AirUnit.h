#pragma once

#include <span>

#include "models/towers/AirUnitModels.h"
#include "simulation/attacks/Attack.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/space/TransformBehavior.h"

namespace simulation {

class DisplayBehavior;
class SelectableObject;

// A second body of a tower, which moves while the tower stays. What moves it is among its behaviours.
class AirUnit final : public TowerBehavior {
public:
    RUNS(AirUnit, TowerBehavior, AirUnitModel)

    TransformBehavior* transform = nullptr;
    const Vector3& Position() const { return transform->Position(); }
    float Rotation() const { return transform->rotation; }

    static AirUnit* Of(const Tower& tower);  // null for a tower without one

    void OnInitialise();
    void OnUpdatedModel();
    void OnAttatched();
    void OnDestroy();

private:
    SizedList<RootBehavior*> modelBehaviors_;
    DisplayBehavior* display_ = nullptr;
};

// Fires from the tower's air unit, which also shows its gun.
class AttackAirUnit final : public Attack {
public:
    RUNS(AttackAirUnit, Attack, AttackAirUnitModel)

    DisplayBehavior* Display() const;  // null without one

    void OnInitialise();

private:
    Handle<DisplayBehavior> display_;
};

// A way to fly. The player chooses it like a way to aim; whatever moves the air unit follows the one that bears the
// name of the chosen mode. It gives either a closed curve or points to head for.
class PathSupplier : public TargetSupplier {
public:
    SIMULATED(PathSupplier, TargetSupplier)

    // A curve, from 0 to 1 once around.
    virtual Vector2 GetPathPosition(float /*t*/) { return {0, 0}; }
    virtual float GetPathLength() { return 1; }
    virtual bool UseTowerPosition() { return true; }       // where it is measured from; else the centre of the map
    virtual bool RecalculatePathSpeed() { return false; }  // true once after its length has changed

    virtual std::span<const Vector2> GetPath() { return {}; }
    virtual Vector2 GetPositionSaveData() const { return {0, 0}; }

    void OnSwitchedFrom() override;
    void OnSwitchedTo() override;

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

protected:
    bool IsQuorbValid(Quorb& quorb);  // alive, and the attack sees it

    // The way is shown while it is the chosen one of the selected tower.
    virtual void StartDraw() {}
    virtual void StopDraw() {}
    void Redraw();  // the way has changed

private:
    bool IsQuorbVisible(const Quorb& quorb) const;
    void OnSelectionChanged(SelectableObject* selected);
    bool currActive_ = false;
};

}  // namespace simulation
