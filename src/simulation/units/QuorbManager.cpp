#include "simulation/units/QuorbManager.h"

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
    for (const char* staying :
         {"Wind", "DistributeToChildrenSet", "SpiritOfTheForest", "Stun:BigSqueeze", "TimeStopQuorbs"}) {
        if (mutatorId == staying) return true;
    }
    return false;
}

Quorb* QuorbManager::GetQuorbByID(int id) const { return id == -1 ? nullptr : Factory().GetWithId<Quorb>(id); }

int QuorbManager::GetTotalZurOfActiveQuorbs() const {
    int total = 0;
    for (const Quorb& quorb : Factory().GetUncast<Quorb>())
        total += TruncToInt(quorb.quorbModel->GetTotalLeakDamage(*Sim().model));
    return total;
}

// ---- targets --------------------------------------------------------------------------------------------------------

Quorb* QuorbManager::GetGlobalBest(const TargetQuery& query) const {
    const QuorbTargetProxy* best = Sim().map->pathManager->targets.Find(query.Key());
    Quorb* quorb = best ? best->quorb.Get() : nullptr;
    if (!quorb || query.range * query.range < quorb->Position().DistanceSquared2(query.position)) return nullptr;
    return !query.filter || query.filter(*quorb) ? quorb : nullptr;
}

static void SortByPriority(SizedList<PathSegmentInRange>& brackets, const TargetQuery& query) {
    const auto sort = [&](auto key) {
        brackets.Sort(
            [&](const PathSegmentInRange& a, const PathSegmentInRange& b) { return key(a) > key(b) ? 1 : 0; });
    };
    if (query.targetType.id == "First") sort([](const PathSegmentInRange& b) { return b.segment->distanceUntilLeak; });
    else if (query.targetType.id == "Last")
        sort([](const PathSegmentInRange& b) { return -b.segment->distanceUntilLeak; });
    else if (query.targetType.id == "Close")
        sort([&](const PathSegmentInRange& b) { return b.segment->DistanceSqrdFrom(query.position.ToVector2()); });
}

void QuorbManager::GetTargets(const TargetQuery& query, int count, FunctionRef<bool(Quorb&)> callback) const {
    PathManager& paths = *Sim().map->pathManager;
    if (count < 1 || !Targetting::QuickTargetCheck(paths, query)) return;
    const Vector2 at = query.position.ToVector2();
    const float reach = query.cantTargetRozu ? query.range : query.range + Constants::rozuRadius;
    const ScratchList<PathSegmentInRange> brackets;
    paths.GetPathSegmentsInRange(at, reach, query.cantTargetRozu, query.onlyTargetsRozu, [&](PathSegment& segment) {
        brackets->Add({&segment, segment.IsInRange(at, query.range + Constants::quorbRadiusTargetingLeniency),
                       !query.cantTargetCamo, true});
    });
    SortByPriority(*brackets, query);
    Targetting::GetTargets(Sim(), query, *brackets,
                           [&](const Target& target) { return callback(*target.quorb.Get()) || --count == 0; });
}

Quorb* QuorbManager::GetTarget(const TargetQuery& query) const {
    Quorb* found = nullptr;
    GetTargets(query, 1, [&](Quorb& quorb) { return found = &quorb, true; });
    return found;
}

}  // namespace simulation
