#pragma once

#include "models/attacks/TargetSupplierModels.h"
#include "models/game/CustomInputData.h"
#include "simulation/attacks/Attack.h"

namespace simulation {

// One way to choose targets. An attack has one for each mode that it offers, and follows the one whose name the player
// chose.
class TargetSupplier : public AttackBehavior {
public:
    RUNS(TargetSupplier, AttackBehavior, TargetSupplierModel)

    Text GetName() const { return Definition().GetName(); }
    // Whether GetTargets may give one. The button of an ability asks this on one peer, so nothing is drawn and no turn
    // is taken.
    virtual bool CanHaveTarget() const { return false; }
    virtual void GetTargets(TargetCallback) {}
    virtual bool TargetsTrack() const { return false; }  // rather than units

    // Only when the player changes the mode, not when the attack is made or its definition changes.
    virtual void OnSwitchedFrom() {}
    virtual void OnSwitchedTo() {}
    virtual void TowerMoved() {}  // places around it are to be looked up anew; the attack already sees from where it is

    virtual bool NeedsTargetTypeCustomInputSetup() const { return false; }
    virtual Text GetTargetTypeCustomInputClass() const { return nullptr; }
    virtual CustomInputData GetTargetTypeCustomInputData() const { return {}; }
    virtual void ApplyTargetTypeData(const CustomInputAnswer&) {}

protected:
    // Two suppliers may refer to each other: who is asked while he is asking gives no targets.
    void GetTargetsOf(TargetSupplier& other, TargetCallback callback);
    Target GetFirstOf(TargetSupplier& other);
    bool CanOtherHaveTarget(const TargetSupplier* other) const;  // false for none

    // For those that look from a flying body, whatever the attack sees from its tower.
    TargetQuery QueryFrom(const Vector3& position, float range, const TargetType& type) const;
    bool HasUnitAround(const Vector3& position) const;
    // The targets of a source by a key that is asked once for each, the highest first. Equal ones keep their order.
    static void GetSorted(FunctionRef<void(TargetCallback)> source, FunctionRef<double(const Target&)> key,
                          TargetCallback callback);
    static double OrderByStrong(const Target& target);  // the danger of its unit, in whole numbers

private:
    mutable bool isAskingOther_ = false;
};

// Chooses among all the units that its attack sees.
class VisibleUnitSupplier : public TargetSupplier {
public:
    SIMULATED(VisibleUnitSupplier, TargetSupplier)
    bool CanHaveTarget() const override { return attack->SeesUnit(); }
};

class TargetFirst final : public VisibleUnitSupplier {
public:
    RUNS(TargetFirst, VisibleUnitSupplier, TargetFirstModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::first, callback); }
};

class TargetLast final : public VisibleUnitSupplier {
public:
    RUNS(TargetLast, VisibleUnitSupplier, TargetLastModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::last, callback); }
};

class TargetClose final : public VisibleUnitSupplier {
public:
    RUNS(TargetClose, VisibleUnitSupplier, TargetCloseModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::close, callback); }
};

class TargetStrong final : public VisibleUnitSupplier {
public:
    RUNS(TargetStrong, VisibleUnitSupplier, TargetStrongModel)
    void GetTargets(TargetCallback callback) override;
};

}  // namespace simulation
