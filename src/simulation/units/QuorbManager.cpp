/*
 * Picks the units that a shot may hit and hands them out in the order of a priority. A search
 * gathers the path segments in reach that hold units, offers the best of the track if that lookup
 * yields one, then goes through the segments in an order that BracketOrder works out one place at
 * a time. Units off the track come last. One callback and one countdown run through all these
 * stages, so whichever stage uses them up ends the whole search.
 */
#include "simulation/units/QuorbManager.h"

#include <algorithm>
#include <bit>

#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "util/Constants.h"

namespace simulation {

SIMULATION_CLASS(QuorbManager)

void QuorbManager::OnInitialise() {
    quorbDegradeStepper = Ref<QuorbDegradeStepper>(new QuorbDegradeStepper(*Sim().model));
}

bool QuorbManager::IsMutatorIgnoredForRemoval(Text mutatorId) {
    static const Array<Text> kMutatorRemovalExceptions = {"Wind", "DistributeToChildrenSet", "SpiritOfTheForest",
                                                          "Stun:BigSqueeze", "TimeStopQuorbs"};
    return kMutatorRemovalExceptions.Contains(mutatorId);
}

Quorb* QuorbManager::GetQuorbByID(int id) const { return id == -1 ? nullptr : Factory().GetWithId<Quorb>(id); }

int QuorbManager::GetTotalZurOfActiveQuorbs() const {
    int total = 0;
    // Each unit's damage loses its fraction before it is added: two units of 1.5 give 2, not 3.
    for (const Quorb& quorb : Factory().GetUncast<Quorb>())
        total += TruncToInt(quorb.quorbModel->GetTotalLeakDamage(*Sim().model));
    return total;
}

// ---- targets --------------------------------------------------------------------------------------------------------

Quorb* QuorbManager::GetGlobalBest(const TargetQuery& query) const {
    const QuorbTargetProxy* best = Sim().map->pathManager->targets.Find(query.Key());
    Quorb* quorb = best ? best->quorb.Get() : nullptr;
    // Squares are compared, which saves a root; a unit exactly at the edge of the range still
    // counts.
    if (!quorb || query.range * query.range < quorb->Position().DistanceSquared2(query.position)) return nullptr;
    // A best unit that the filter refuses gives null. The second best is not looked for here.
    return !query.filter || query.filter(*quorb) ? quorb : nullptr;
}

// Puts brackets in the order of a priority, each when it is asked for: most searches end at one of the first. Equal
// ones keep their order.
class BracketOrder {
public:
    BracketOrder(const SizedList<PathSegmentInRange>& brackets, const TargetQuery& query) {
        const bool isFirst = query.targetType == TargetType::first, isLast = query.targetType == TargetType::last,
                   isClose = query.targetType == TargetType::close;
        for (int i = 0; i < brackets.Count(); ++i) {
            const PathSegment& segment = *brackets[i].segment;
            const float rank = isClose   ? segment.DistanceSqrdFrom(query.position.ToVector2())
                               : isFirst ? segment.distanceUntilLeak
                               : isLast  ? -segment.distanceUntilLeak
                                         : 0;
            const auto bits = std::bit_cast<std::uint32_t>(rank + 0.0f);  // no negative zero
            // Turns the float into an unsigned number of the same order. A negative has all its
            // bits flipped, so a larger magnitude sorts lower; others get the top bit set and land
            // above every negative. So -2 becomes 0x3FFFFFFF, -1 0x407FFFFF, 0 0x80000000 and 1
            // 0xBF800000.
            const std::uint64_t ascending = bits >> 31 ? ~bits : bits | 1u << 31;
            // The index in the low half breaks ties, so even an unstable sort keeps equal ranks in
            // their order.
            keys_->Add(ascending << 32 | static_cast<std::uint32_t>(i));
        }
    }

    // For the places 0, 1, 2... in turn.
    int IndexAt(int place) const {
        constexpr int kPicked = 6;
        std::uint64_t *const next = &(*keys_)[place], *const end = next + (keys_->Count() - place);
        // The first six places cost one pass each over what is left; the seventh sorts the
        // remainder, and later ones just read. Skipping a place would break this.
        if (place == kPicked) std::sort(next, end);
        if (place < kPicked) {
            std::uint64_t least = *next;
            for (std::uint64_t* key = next + 1; key < end; ++key) {
                // The pass swaps without branching and loses no key: 5, 3, 4 becomes 3, 5, 4.
                const std::uint64_t other = *key;
                *key = Max(other, least);
                least = Min(other, least);
            }
            *next = least;
        }
        return static_cast<std::int32_t>(*next);
    }

private:
    const ScratchList<std::uint64_t> keys_;  // the rank, then the index
};

void QuorbManager::GetTargets(const TargetQuery& query, int count, FunctionRef<bool(Quorb&)> callback) const {
    PathManager& paths = *Sim().map->pathManager;
    if (count < 1 || !Targetting::QuickTargetCheck(paths, query)) return;
    const Vector2 at = query.position.ToVector2();
    // Large units reach in from further out, so their radius widens the search unless the query
    // excludes them.
    const float reach = query.cantTargetRozu ? query.range : query.range + Constants::rozuRadius;
    const float near = query.range + Constants::quorbRadiusTargetingLeniency;
    // The countdown is shared by reference, so the limit holds across both rings and the units off
    // the track.
    const auto offer = [&](const Target& target) { return callback(*target.quorb.Get()) || --count == 0; };
    const auto search = [&](float radius, bool withNear, bool withFar) {
        const ScratchList<PathSegmentInRange> brackets;
        paths.GetPathSegmentsInRange(at, radius, query.cantTargetRozu, query.onlyTargetsRozu,
                                     [&](PathSegment& segment) {
                                         const bool isNear = segment.IsInRange(at, near);
                                         if (!segment.quorbs.empty() && (isNear ? withNear : withFar))
                                             brackets->Add({&segment, isNear, !query.cantTargetCamo, true});
                                     });
        Target best;
        // The search goes on after this offer if more are wanted, and may then meet the same unit
        // again in its segment.
        if (Targetting::GetGlobalBest(*Sim().map, query, *brackets, best) && offer(best)) return true;
        const BracketOrder order(*brackets, query);
        return Targetting::GetInBrackets(
            *Sim().map, query, *brackets, [&](int place) { return order.IndexAt(place); }, offer);
    };
    // The nearest is mostly found without a look at the wide ring from which only large units reach in.
    const bool isNearFirst = query.targetType == TargetType::close && near > 0 && !paths.targets.Find(query.Key());
    // The second ring leaves out the near segments, which the first has already offered.
    if (isNearFirst ? search(Min(reach, near + 1), true, false) || search(reach, false, true)
                    : search(reach, true, true))
        return;
    Targetting::GetOffTrack(Sim(), query, offer);
}

Quorb* QuorbManager::GetTarget(const TargetQuery& query) const {
    Quorb* found = nullptr;
    GetTargets(query, 1, [&](Quorb& quorb) {
        found = &quorb;
        return true;
    });
    return found;
}

}  // namespace simulation
