#pragma once

#include "models/attacks/TargetSupplierModels.h"
#include "models/game/CustomInputData.h"
#include "simulation/attacks/Attack.h"

namespace simulation {

// What the interface needs to let the player say more about a mode.
using CustomInputData = std::variant<std::monostate, SelectTargetCIData>;

// One way to choose targets. An attack has one for each mode that it offers, and follows the one whose name the player
// chose.
class TargetSupplier : public AttackBehavior {
public:
    RUNS(TargetSupplier, AttackBehavior, TargetSupplierModel)

    Text GetName() const { return Definition().GetName(); }
    virtual bool CanHaveTarget();
    virtual void GetTargets(TargetCallback) {}
    virtual bool TargetsTrack() { return false; }  // rather than units

    // Only when the player changes the mode, not when the attack is made or its definition changes.
    virtual void OnSwitchedFrom() {}
    virtual void OnSwitchedTo() {}

    virtual bool NeedsTargetTypeCustomInputSetup() { return false; }
    virtual Text GetTargetTypeCustomInputClass() { return nullptr; }
    virtual CustomInputData GetTargetTypeCustomInputData() { return {}; }
    virtual void ApplyTargetTypeData(const CustomInputAnswer&) {}

protected:
    // Some definitions make the other one ask back: then it has nothing.
    void GetTargetsOf(TargetSupplier& other, TargetCallback callback);
    Target GetFirstOf(TargetSupplier& other);

    // The targets of a source by a key that is asked once for each, the highest first. Equal ones keep their order.
    static void GetSorted(FunctionRef<void(TargetCallback)> source, FunctionRef<double(const Target&)> key,
                          TargetCallback callback);
    struct ByDanger {  // of units, in whole numbers
        double operator()(const Target& target) const;
    };

private:
    bool isAskingOther_ = false;
};

class TargetFirst final : public TargetSupplier {
public:
    RUNS(TargetFirst, TargetSupplier, TargetFirstModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::first, callback); }
};

class TargetLast final : public TargetSupplier {
public:
    RUNS(TargetLast, TargetSupplier, TargetLastModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::last, callback); }
};

class TargetClose final : public TargetSupplier {
public:
    RUNS(TargetClose, TargetSupplier, TargetCloseModel)
    void GetTargets(TargetCallback callback) override { attack->GetVisibleTargets(TargetType::close, callback); }
};

class TargetStrong final : public TargetSupplier {
public:
    RUNS(TargetStrong, TargetSupplier, TargetStrongModel)
    void GetTargets(TargetCallback callback) override;
};

}  // namespace simulation
