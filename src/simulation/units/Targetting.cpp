/*
 * Looks for units that can be hit and offers them one at a time to a callback as a Target, which
 * for a large unit may carry the offset of the circle that is reached. GetTargets tries the path
 * manager's table entry first, then walks the brackets, then asks the collision checker for units
 * off the track. Both track searches put a unit through CanHit, so range, sight and filter mean
 * the same in each. The flags and tables are only read, and no result is kept between calls.
 */
#include "simulation/units/Targetting.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "util/Constants.h"

namespace simulation {

// With shared range the camo part is left out, so such a query reads the same entry as one that
// can target camo. A query barred from both gets intID + NonRozuKey + NonCamoKey, and with shared
// range intID + NonRozuKey.
int TargetQuery::Key() const {
    return targetType.intID + (cantTargetRozu ? PathManager::NonRozuKey : 0) +
           (cantTargetCamo && !usingSharedRange ? PathManager::NonCamoKey : 0);
}

// Compares each restriction with flags for the whole map. True promises no target, but false makes
// GetTargets skip the units off the track as well.
bool Targetting::QuickTargetCheck(const PathManager& paths, const TargetQuery& query) {
    return paths.hasQuorbs && !(query.onlyTargetsRozu && !paths.hasRozus) &&
           !(query.cantTargetRozu && paths.onlyHasRozus) &&
           !(query.cantTargetCamo && paths.onlyHasCamo && !query.usingSharedRange);
}

// Large units can be hit at any of their circles.
static bool CanHitRozu(const Map& map, const TargetQuery& query, Quorb& quorb, bool lineOfSight, Vector3& offset) {
    // The first circle that passes wins, not the nearest. The offset stays as it was when none
    // does.
    for (const CollisionGroupData& circle : quorb.additionalCollisions) {
        const Vector3 at = quorb.Position() + circle.precalculatedOffset;
        // With a radius of 10 and a range of 40 the reach is 50: a circle 49 away is hit, one
        // exactly 50 away is not.
        const float reach = circle.radius + query.range;
        if (!query.usingSharedRange && at.DistanceSquared2(query.position) >= reach * reach) continue;
        if (!lineOfSight && !map.IsTargetLineClear(query.position, at)) continue;
        offset = circle.precalculatedOffset;
        return true;
    }
    return false;
}

// Whether a unit of this bracket can be hit, and where; the caller's filter has the last word.
static bool CanHit(const Map& map, const TargetQuery& query, Quorb& quorb, const PathSegmentInRange& bracket,
                   Vector3& offset) {
    // When both flags hold, the unit's own distance is never measured and the offset stays zero.
    // Otherwise only a large unit still has a chance, through its circles.
    if (!(bracket.inRange && bracket.lineOfSight) &&
        !(quorb.quorbModel->isRozu && CanHitRozu(map, query, quorb, bracket.lineOfSight, offset))) {
        return false;
    }
    return !query.filter || query.filter(quorb);
}

bool Targetting::GetGlobalBest(const Map& map, const TargetQuery& query, const SizedList<PathSegmentInRange>& brackets,
                               Target& best) {
    const QuorbTargetProxy* entry = map.pathManager->targets.Find(query.Key());
    // A missing entry and a lost unit both end as null here, so the loop below can read the entry
    // without a test.
    Quorb* quorb = entry ? entry->quorb.Get() : nullptr;
    if (!quorb || quorb->nonTargetable || quorb->Invulnerable()) return false;
    for (const PathSegmentInRange& bracket : brackets) {
        // The first bracket with the unit's segment settles the matter, whether it passes or
        // fails. `best` is written only on success.
        if (bracket.segment != entry->segment) continue;
        if (quorb->quorbModel->isCamo && !bracket.canSeeCamo) return false;
        Vector3 offset{0, 0, 0};
        if (!CanHit(map, query, *quorb, bracket, offset)) return false;
        best = Target(quorb, offset);
        return true;
    }
    return false;
}

void Targetting::GetTargets(const Simulation& sim, const TargetQuery& query,
                            const SizedList<PathSegmentInRange>& brackets, FunctionRef<bool(const Target&)> callback) {
    const Map& map = *sim.map;
    if (!QuickTargetCheck(*map.pathManager, query)) return;
    Target best;
    // If the callback wants more, this unit is met again in its bracket and its filter is asked a
    // second time.
    if (GetGlobalBest(map, query, brackets, best) && callback(best)) return;
    if (!GetInBrackets(map, query, brackets, [](int place) { return place; }, callback))
        GetOffTrack(sim, query, callback);
}

bool Targetting::GetInBrackets(const Map& map, const TargetQuery& query, const SizedList<PathSegmentInRange>& brackets,
                               FunctionRef<int(int)> order, FunctionRef<bool(const Target&)> callback) {
    for (int place = 0; place < brackets.Count(); ++place) {
        // The order must give an index from 0 to Count() - 1 for every place.
        const PathSegmentInRange& bracket = brackets[order(place)];
        for (const QuorbTargetProxy& entry : bracket.segment->quorbs) {
            Quorb* quorb = entry.quorb.Get();
            // Camo is judged by the bracket's flag alone, not by the query's.
            if (!quorb || quorb->nonTargetable || quorb->Invulnerable() ||
                (quorb->quorbModel->isCamo && !bracket.canSeeCamo))
                continue;
            Vector3 offset{0, 0, 0};
            if (CanHit(map, query, *quorb, bracket, offset) && callback(Target(quorb, offset))) return true;
        }
    }
    return false;
}

// Neither camo nor a place that protects helps them out there.
void Targetting::GetOffTrack(const Simulation& sim, const TargetQuery& query,
                             FunctionRef<bool(const Target&)> callback) {
    const Map& map = *sim.map;
    if (!map.pathManager->hasOfftrackQuorbs) return;
    const Vector3& at = query.position;
    for (Quorb& quorb : sim.collisionChecker->GetInRange<Quorb>(at.x, at.y, query.range, Constants::rozuRadius)) {
        // Units that are on the track are left out, as the brackets have offered those.
        if (quorb.offTrackCount <= 0 || quorb.IsDestroyed() || quorb.Invulnerable()) continue;
        // The filter comes before the line test here, the reverse of CanHit. Swapping them would
        // change how many random numbers a filter draws.
        if (query.filter && !query.filter(quorb)) continue;
        if (!query.attackThroughWalls && !map.IsTargetLineClear(at, quorb.Position())) continue;
        if (callback(Target(&quorb))) return;
    }
}

bool Targetting::FindsAny(const Simulation& sim, const TargetQuery& query,
                          const SizedList<PathSegmentInRange>& brackets) {
    bool found = false;
    // The assignment is also the answer to the search, which therefore stops at the first valid
    // target.
    GetTargets(sim, query, brackets, [&](const Target& target) { return found = target.IsValid(); });
    return found;
}

}  // namespace simulation
