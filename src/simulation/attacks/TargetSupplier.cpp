/*
 * Gives suppliers the shared means to ask one another, to build unit queries with the attack's own
 * limits and to hand out targets by a key. Targets flow through callbacks, where an answer of true
 * ends the search. TargetStrong shows the pattern: it feeds the units its attack sees into
 * GetSorted with danger as the key.
 */
#include "simulation/attacks/TargetSupplier.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Numbers.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(TargetSupplier)
SIMULATION_CLASS(VisibleUnitSupplier)
SIMULATION_CLASS(TargetFirst)
SIMULATION_CLASS(TargetLast)
SIMULATION_CLASS(TargetClose)
SIMULATION_CLASS(TargetStrong)

bool TargetSupplier::CanOtherHaveTarget(const TargetSupplier* other) const {
    // If A asks B and B asks A back, A finds its own flag set and answers false, which ends the
    // circle. The flag falls again when the scope is left.
    if (!other || isAskingOther_) return false;
    const ScopedValue<bool> asking(isAskingOther_, true);
    return other->CanHaveTarget();
}

void TargetSupplier::GetTargetsOf(TargetSupplier& other, TargetCallback callback) {
    if (isAskingOther_) return;
    const ScopedValue<bool> asking(isAskingOther_, true);
    other.GetTargets(callback);
}

Target TargetSupplier::GetFirstOf(TargetSupplier& other) {
    Target found;
    // True after the first target stops the source. If none comes, the default Target is returned.
    GetTargetsOf(other, [&](const Target& first) {
        found = first;
        return true;
    });
    return found;
}

TargetQuery TargetSupplier::QueryFrom(const Vector3& position, float range, const TargetType& type) const {
    return {
        .position = position,
        .range = range,
        .targetType = type,
        .filter = Bind<&Attack::FilterTarget>(attack),
        .cantTargetRozu = attack->CantTargetRozu(),
        .cantTargetCamo = attack->CantTargetCamo(),
    };
}

bool TargetSupplier::HasUnitAround(const Vector3& position) const {
    TargetQuery query = QueryFrom(position, attack->range, TargetType::first);
    // Replaces the filter set by QueryFrom. Only whether a unit is found counts, so the order of
    // the query has no effect on the answer.
    query.filter = [this](const Quorb& quorb) { return attack->AcceptsTarget(quorb); };
    return Sim().quorbManager->GetTarget(query);
}

// Dangers of 7.1 and 7.9 both give 7 and so count as equal.
double TargetSupplier::OrderByStrong(const Target& target) { return TruncToInt(target.quorb->quorbModel->danger); }

void TargetSupplier::GetSorted(FunctionRef<void(TargetCallback)> source, FunctionRef<double(const Target&)> key,
                               TargetCallback callback) {
    struct Place {
        double key;
        int index;
    };
    const ScratchList<Target> targets;
    const ScratchList<Place> order;
    int best = 0;
    source([&](const Target& target) {
        order->Add({key(target), targets->Count()});
        targets->Add(target);
        // Strictly greater, so the earliest of equal keys stays best: keys 3, 5, 5 leave index 1.
        if (order->Last().key > (*order)[best].key) best = order->Count() - 1;
        return false;
    });
    // Most want the best one only, so sorting waits until somebody wants more.
    if (targets->IsEmpty() || callback((*targets)[best])) return;
    order->Sort([](const Place& a, const Place& b) { return a.key < b.key ? 1 : 0; });
    // Starts at 1 because the best was already given. This relies on the sort keeping equal keys
    // in order; otherwise one target would come twice and another be lost.
    for (int i = 1; i < order->Count(); ++i)
        if (callback((*targets)[(*order)[i].index])) return;
}

// Units of one whole number of danger come in the order of "First".
void TargetStrong::GetTargets(TargetCallback callback) {
    GetSorted([&](TargetCallback each) { attack->GetVisibleTargets(TargetType::first, each); }, &OrderByStrong,
              callback);
}

}  // namespace simulation
