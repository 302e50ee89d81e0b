#pragma once

#include "simulation/objects/RootBehavior.h"
#include "simulation/units/Targetting.h"
#include "util/Event.h"

namespace simulation {

class QuorbDegradeStepper;

// The units of a match: their events, and which of them to shoot at.
class QuorbManager final : public RootBehavior {
public:
    SIMULATED(QuorbManager, RootBehavior)

    Event<Quorb&> OnQuorbLeaked;
    Event<Quorb&, Tower*> OnQuorbDegrade;  // with the tower that gets the credit
    Event<Quorb&> OnQuorbSpawned;          // by the spawner
    Ref<QuorbDegradeStepper> quorbDegradeStepper;

    void QuorbSpawned(Quorb& quorb) { OnQuorbSpawned.Raise(quorb); }
    void QuorbDegrade(Quorb& quorb, Tower* emittedBy) { OnQuorbDegrade.Raise(quorb, emittedBy); }
    void QuorbLeak(Quorb& quorb) { OnQuorbLeaked.Raise(quorb); }

    // These stay on a large unit that loses a layer.
    static bool IsMutatorIgnoredForRemoval(Text mutatorId);

    Quorb* GetQuorbByID(int id) const;
    int GetTotalZurOfActiveQuorbs() const;  // the lives that they would cost

    // The best of the whole track, if it is in range.
    Quorb* GetGlobalBest(const TargetQuery& query) const;
    // At most `count`, the best first; one may come twice. The callback may return true to stop.
    void GetTargets(const TargetQuery& query, int count, FunctionRef<bool(Quorb&)> callback) const;
    Quorb* GetTarget(const TargetQuery& query) const;

    void OnInitialise();
};

}  // namespace simulation
