#pragma once

#include "models/attacks/TargetPositionModels.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/show/Marker.h"

namespace simulation {

class SelectableObject;
class Weapon;

// Aims at the point that the player picked. Until then, at the beginning of the track.
class TargetSelectedPoint : public TargetSupplier {
public:
    RUNS(TargetSelectedPoint, TargetSupplier, TargetSelectedPointModel)

    Vector3 targetPoint{0, 0, 0};
    void SetTargetPosition(Vector3 position);
    Vector2 GetTargetPositionForSave() const { return targetPoint.ToVector2(); }

    bool CanHaveTarget() const override { return true; }
    void GetTargets(TargetCallback callback) override { callback(Target(targetPoint)); }

    bool NeedsTargetTypeCustomInputSetup() const override { return needsTarget_; }
    Text GetTargetTypeCustomInputClass() const override { return "SelectPointInput"; }
    CustomInputData GetTargetTypeCustomInputData() const override;
    void ApplyTargetTypeData(const CustomInputAnswer& data) override;

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

protected:
    void TakePoint(const TargetSelectedPoint& other) {
        targetPoint = other.targetPoint;
        needsTarget_ = other.needsTarget_;
    }

private:
    // The point is marked while the tower is selected, on this peer only.
    void OnSelectionChanged(SelectableObject* selected);
    void StartDraw();
    void StopDraw() { targetImg_.Hide(); }

    bool needsTarget_ = true;
    Marker targetImg_;
};

// The same for several towers of one kind that take turns: it shoots in the middle of the longest pause that the others
// leave. The point is that of the ordinary mode, which marks and saves it.
class TargetStaggeredShots final : public TargetSelectedPoint {
public:
    RUNS(TargetStaggeredShots, TargetSelectedPoint, TargetStaggeredShotsModel)

    void OnSwitchedFrom() override;
    void OnSwitchedTo() override;

    CustomInputData GetTargetTypeCustomInputData() const override;
    void ApplyTargetTypeData(const CustomInputAnswer& data) override;

    void OnInitialise();
    void OnDestroy() { OnSwitchedFrom(); }

private:
    void OnTowerCreated(Tower& tower, TowerModel& definition, float cost, bool isFromSave);
    template <class Callback>
    void ForEachOtherPoint(Callback&& callback) const;
    void Stagger();

    Handle<Weapon> thisWeaponBehavior_;
};

// Aims where the pointer was pressed last.
class TargetPointer final : public TargetSupplier {
public:
    RUNS(TargetPointer, TargetSupplier, TargetPointerModel)

    void PointerDown(float x, float y);  // on the tower itself it does not count
    bool CanHaveTarget() const override { return true; }
    void GetTargets(TargetCallback callback) override { callback(Target(targetPoint_)); }
    void State(MatchState& state);

private:
    Vector3 targetPoint_{0, 0, 0};
};

// A place around the tower that is free, if there is one; each shot goes to the next.
class RandomPosition final : public TargetSupplier {
public:
    RUNS(RandomPosition, TargetSupplier, RandomPositionModel)

    void CheckPositions();  // after changes of what stands around the tower
    void TowerMoved() override { CheckPositions(); }
    bool CanHaveTarget() const override {
        return !unblockedPositions_.IsEmpty() || !positionsBlockedByTowers_.IsEmpty() || !invalidPositions_.IsEmpty();
    }
    void GetTargets(TargetCallback callback) override;

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state);

private:
    void TowerCreated(Tower& tower, TowerModel& definition, float cost, bool isFromSave);
    void TowerDestroyed(Tower& tower);
    void CalculatePossibleOffsets();
    bool GetFrom(const SizedList<Vector3>& positions, TargetCallback& callback);

    SizedList<Vector3> possibleOffsets_;
    SizedList<Vector3> unblockedPositions_, positionsBlockedByTowers_, invalidPositions_;
    Ref<TowerModel> towerModelBlocks_, towerModelDoesNotBlock_;  // probes for a place
    int index_ = 0;
};

}  // namespace simulation
