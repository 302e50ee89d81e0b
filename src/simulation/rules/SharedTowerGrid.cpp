/*
 * Keeps, for each path segment, the list of attack coverages that reach it. A change takes out the
 * old entries, puts in the new ones and then raises OnGridChanged once, so listeners see the
 * finished grid.
 */
#include "simulation/rules/SharedTowerGrid.h"

#include <algorithm>

namespace simulation {

SIMULATION_CLASS(SharedTowerGrid)

void SharedTowerGrid::Remove(const SizedList<PathSegmentInRange>& segments) {
    for (const PathSegmentInRange& covered : segments) {
        auto* attacks = pathSegmentCounts_.Find(covered.segment);
        if (!attacks) continue;
        const auto found = std::find(attacks->begin(), attacks->end(), covered);
        // Erases a single match, so an equal entry added by another attack stays counted.
        if (found != attacks->end()) attacks->erase(found);
    }
}

void SharedTowerGrid::TowerPathSegmentsChanged(const SizedList<PathSegmentInRange>& oldPathSegments,
                                               const SizedList<PathSegmentInRange>& newPathSegments) {
    // A destroyed grid neither changes nor notifies its listeners.
    if (IsDestroyed()) return;
    Remove(oldPathSegments);
    // The index operator creates the list for a segment seen for the first time.
    for (const PathSegmentInRange& covered : newPathSegments) pathSegmentCounts_[covered.segment].push_back(covered);
    OnGridChanged.Raise();
}

void SharedTowerGrid::TowerPathSegmentsRemoved(const SizedList<PathSegmentInRange>& oldPathSegments) {
    if (IsDestroyed()) return;
    Remove(oldPathSegments);
    OnGridChanged.Raise();
}

}  // namespace simulation
