#pragma once

#include <optional>

#include "models/attacks/AttackModels.h"
#include "simulation/projectiles/Target.h"
#include "simulation/towers/TowerBehavior.h"
#include "simulation/units/Targetting.h"
#include "util/Event.h"
#include "util/FunctionRef.h"
#include "util/SizedList.h"

namespace simulation {

class Attack;
class TargetSupplier;

// Something that belongs to an attack: its weapons, its ways to choose targets, what turns it. The attack calls the
// hooks on its behaviours in their order.
class AttackBehavior : public RootBehavior {
public:
    SIMULATED(AttackBehavior, RootBehavior)

    Attack* attack = nullptr;  // of this entity, or of the one above

    virtual bool FilterTarget(Quorb&) { return true; }
    virtual bool AcceptsTarget(const Quorb&) const { return true; }  // the same without a draw, see Filter::Accepts
    // Asked when the attack or its definition is new.
    virtual bool OnlyTargetsRozu() const { return false; }
    virtual bool CantTargetRozu() const { return false; }
    virtual bool CantTargetCamo() const { return false; }
    virtual void SetUpAttack() {}              // a weapon starts a throw
    virtual void OnAnimationReadyForFire() {}  // its shots are about to leave
    virtual void OnProjectilesCreated(const SizedList<Projectile*>&) {}
    virtual std::optional<float> GetRange() { return {}; }  // in place of the definition's; the last answer counts
    virtual void ThrowCacheUpdated(bool /*towerMovedOrMapBlockersChanged*/) {}

    void OnInitialise();
};

// Gets one target after the other, best first, and returns true to stop. The next one is looked for only when it is
// wanted: looking may draw random numbers.
using TargetCallback = FunctionRef<bool(const Target&)>;

// Turns an attack definition into weapons and something to aim at. It knows which stretches of the track can be seen
// from where it stands, and holds the one target that its weapons share.
class Attack : public TowerBehavior {
public:
    RUNS(Attack, TowerBehavior, AttackModel)

    // ---- the target -------------------------------------------------------------------------------------------------

    Target frameTarget;  // what the weapons aim at until they have reloaded

    void ClearTarget();  // asks for a new one, at most every framesBeforeRetarget ticks
    void FindTarget();   // if a new one was asked for
    bool HasValidTarget() const { return frameTarget.IsValid(); }
    void GetTargets(TargetCallback callback);  // all there are now, in the order of the chosen mode
    bool CanHaveTarget() const;                // a question: it draws no number, and no mode goes on to its next place
    TargetSupplier* GetActiveTargetSupplier() const;  // null when none bears the name of the chosen mode
    TargetSupplier* FindTargetSupplier(Text name, const TargetSupplier* except = nullptr) const;  // the first

    bool FilterTarget(Quorb& quorb);
    bool FilterTargetWithLineOfSight(Quorb& quorb);
    bool AcceptsTarget(const Quorb& quorb) const;  // without a draw
    bool CantTargetRozu() const { return cantTargetRozu_; }
    bool CantTargetCamo() const { return cantTargetCamo_; }

    // ---- what weapons tell it ---------------------------------------------------------------------------------------

    void SetUpAttack();
    void OnAnimationReadyForFire();

    // ---- what it sees -----------------------------------------------------------------------------------------------

    float range = 0;
    bool usingSharedRange = false;  // others see for it

    using PathSegments = SizedList<PathSegmentInRange>;
    void UpdateThrowCache(bool towerMovedOrMapBlockersChanged);
    void GetPathSegmentsInRange(float rangeToUse, PathSegments& list) const;  // in place of what the list holds
    void SetVisiblePathSegments(const PathSegments& list);
    // What the shared grid has from it.
    const PathSegments& GetPathSegments() const { return visiblePathSegmentsUnordered_; }
    // In the order that this mode wants; empty for a mode without one.
    const PathSegments& GetVisiblePathSegments(const TargetType& type) const;

    void GetVisibleTargets(const TargetType& type, TargetCallback callback);
    // Whether GetVisibleTargets may find one that is wanted; the second form if the attack had these stretches of
    // others.
    bool SeesUnit(FunctionRef<bool(const Quorb&)> isWanted = [](const Quorb&) { return true; }) const;
    bool SeesUnitThroughOthers(const PathSegments& shared) const;
    template <class Callback>  // PathSegment&; may return true to stop
    void GetVisibleInRangePathSegments(const TargetType& type, Callback&& callback) const {
        for (const PathSegmentInRange& seen : GetVisiblePathSegments(type))
            if (IsTargetable(seen) && callback(*seen.segment)) return;
    }

    // The way to a target must be clear from this point.
    virtual Vector3 CheckFromOffset() const;
    virtual float CheckOffsetRadius() const;

    // ---- its behaviours ---------------------------------------------------------------------------------------------

    SizedList<RootBehavior*> createdBehaviors;   // all that the definition lists, weapons last
    SizedList<AttackBehavior*> attackBehaviors;  // those of them that have the hooks
    Event<> OnAttackUpgraded;                    // it runs on a new definition

    bool IsInThrow() const;  // one of its weapons is

    template <class T>
    bool CheckIfCreatedBehaviorExists() const {
        for (const RootBehavior* behavior : createdBehaviors)
            if (behavior->Is<T>()) return true;
        return false;
    }

    void OnPreChangeTargetPriority(const TargetType& type) override;
    void OnChangeTargetPriority(const TargetType& type) override;

    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

private:
    void UpdateActiveTargetSupplier();
    void UpdateBehaviors();
    void UpdateRange();
    void UpdateFlags();
    void InitTargetPathSegments();
    void LeaveSharedGrid();
    bool IsTargetable(const PathSegmentInRange& seen) const;
    TargetQuery Query(const TargetType& type, QuorbFilter filter) const;

    Handle<TargetSupplier> activeTargetSupplier_;
    bool onlyTargetsRozu_ = false;  // these three as the behaviours answered
    bool cantTargetRozu_ = false;
    bool cantTargetCamo_ = false;
    bool isThrowCacheInitialised_ = false;
    bool newTarget_ = true;
    int targetLastClearedTime_ = 0;
    struct {
        PathSegments first, last, close;
    } visiblePathSegments_;
    PathSegments visiblePathSegmentsUnordered_;
};

}  // namespace simulation
