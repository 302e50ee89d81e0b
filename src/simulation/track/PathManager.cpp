/*
 * Rebuilds, once a tick, the tables that say which units stand on which stretch of track and which
 * of them is the best to shoot at. Process clears what the last tick used, then a single pass over
 * the units sets the flags, counts each placed unit into its segment and offers it to its track as
 * a candidate. SortIntoSegments turns the counts into one slice of a shared array per segment, and
 * FindGlobalBest merges the candidates of the tracks into targets. The steps build on each other
 * through placed_, usedSegments_ and count_, so their order must stay.
 */
#include "simulation/track/PathManager.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/FactoryFactory.h"
#include "simulation/track/Splitter.h"
#include "simulation/units/Quorb.h"

namespace simulation {

SIMULATION_CLASS(PathManager)

void PathManager::Init(const Array<PathModel>& pathModels) {
    // InitEntryExits gets the manager, through which a track can look up others, so every track
    // has to be in the list before the first call.
    for (PathModel* pathModel : pathModels) paths.push_back(new Path(Sim(), *pathModel));
    for (const Ref<Path>& path : paths) path->InitEntryExits(*this);
    for (const Ref<Path>& path : paths) path->Init();
}

Path* PathManager::GetPath(Text pathId) const {
    for (const Ref<Path>& path : paths)
        if (path->def->pathId == pathId) return path.Get();
    return nullptr;
}

void PathManager::UpdateActivePaths() {
    for (const Ref<Path>& path : paths) path->UpdateActivePaths();
}

void PathManager::ModPathPointInfo(Text forID, const RemoveableModel& change) {
    for (const Ref<Path>& path : paths) path->ModPathPointInfo(forID, change);
}

void PathManager::State(MatchState& state) {
    for (const Ref<Path>& path : paths) path->State(state);
}

// One pass over all units serves every track.
void PathManager::Process(int) {
    hasQuorbs = hasOfftrackQuorbs = hasRozus = false;
    // These two start true and are narrowed with &=, so a single unit of another kind turns them
    // off for the tick.
    onlyHasRozus = onlyHasCamo = true;
    for (const Ref<Path>& path : paths) path->hasQuorbs = false;
    // Only segments that held a unit in the last tick are reset, which spares a walk over all
    // segments of all tracks.
    for (PathSegment* segment : usedSegments_) {
        segment->quorbs = {};
        segment->count_ = 0;
    }
    usedSegments_.clear();
    placed_.clear();

    for (RootObject* object : Factory().GetRaw<Quorb>()) {
        auto& quorb = static_cast<Quorb&>(*object);
        if (quorb.IsDestroyed() || !quorb.path) continue;
        UpdateQuorbTags(quorb);
        // A unit off its track still counts for the flags, but it gets no segment and cannot
        // become a target.
        if (quorb.offTrackCount != 0) hasOfftrackQuorbs = true;
        else AddQuorb(quorb);
    }
    SortIntoSegments();
    FindGlobalBest();
}

// Clears the candidates of a track only when its first unit turns up. A track without units keeps
// old ones, which is why FindGlobalBest checks hasQuorbs before it reads them.
inline void PathManager::UpdateQuorbTags(const Quorb& quorb) {
    Path& path = *quorb.path;
    if (!path.hasQuorbs) {  // its first unit in this tick
        path.hasQuorbs = true;
        for (auto& priorities : path.best_)
            for (Path::Best& best : priorities) best = {};
    }
    const QuorbModel& model = *quorb.quorbModel;
    hasQuorbs = true;
    hasRozus |= model.isRozu;
    onlyHasRozus &= model.isRozu;
    onlyHasCamo &= model.isCamo;
}

inline void PathManager::AddQuorb(Quorb& quorb) {
    Path& path = *quorb.path;
    const int i = TruncToInt(quorb.distanceTraveled / Path::SegmentSize);
    if (i < 0 || i >= static_cast<int>(path.segments.size())) return;
    PathSegment& segment = path.segments[i];
    // The step from 0 to 1 enters the segment in the list exactly once, however many units follow.
    if (segment.count_++ == 0) usedSegments_.push_back(&segment);
    placed_.push_back({&quorb, &segment});
    const QuorbModel& model = *quorb.quorbModel;
    // Units that cannot be targeted or hurt are still listed in their segment; they are just no
    // candidates.
    if (!quorb.nonTargetable && !model.isInvulnerable) path.FindBestQuorb(quorb, segment, model);
}

void PathManager::SortIntoSegments() {
    // The array must grow before slices are handed out, since resizing can move it and leave them
    // dangling.
    if (proxies_.size() < placed_.size()) proxies_.resize(placed_.size() * 2);
    QuorbTargetProxy* next = proxies_.data();
    for (PathSegment* segment : usedSegments_) {
        // A counting sort: for units in segments A, B, A the counts are 2 and 1, so A gets places
        // 0 and 1, and B gets place 2. count_ goes back to 0 here to serve as the write position
        // below, and ends at the full count again.
        segment->quorbs = {next, static_cast<std::size_t>(std::exchange(segment->count_, 0))};
        next += segment->quorbs.size();
    }
    for (const auto& [quorb, segment] : placed_) segment->quorbs[segment->count_++] = {quorb, segment};
}

// Of equally good units the one that was met first stays.
void Path::FindBestQuorb(Quorb& quorb, PathSegment& segment, const QuorbModel& model) {
    // The two bits of without leave out a class each: 1 the isRozu units, 2 the isCamo ones. A
    // unit that is both competes only in table 0.
    const Best unit{&quorb, &segment, quorb.distanceTraveled, model.danger};
    for (int without = 0; without < 4; ++without) {
        if ((without & 1 && model.isRozu) || (without & 2 && model.isCamo)) continue;
        Best* best = best_[without];
        // The three places are filled together, so an empty kFirst means that all are empty.
        if (!best[kFirst].quorb) {
            best[kFirst] = best[kLast] = best[kStrong] = unit;
            continue;
        }
        if (unit.distance > best[kFirst].distance) best[kFirst] = unit;
        if (unit.distance < best[kLast].distance) best[kLast] = unit;
        Best& strong = best[kStrong];
        if (unit.danger > strong.danger || (unit.danger == strong.danger && unit.distance > strong.distance))
            strong = unit;
    }
}

// Between tracks only the stretches count.
bool Path::TargetCompare(int priority, const Best& a, const Best& b) {
    // Distances travelled on different tracks do not compare, so the way left from the segment
    // decides.
    if (priority == kFirst) return a.segment->distanceUntilLeak < b.segment->distanceUntilLeak;
    if (priority == kLast) return a.segment->distanceUntilLeak > b.segment->distanceUntilLeak;
    return a.danger > b.danger;
}

// Of equals the track that comes first wins.
void PathManager::FindGlobalBest() {
    static const int ids[Path::kPriorities] = {TargetType::first.intID, TargetType::last.intID,
                                               TargetType::strong.intID};
    for (int without = 0; without < 4; ++without) {
        for (int priority = 0; priority < Path::kPriorities; ++priority) {
            const Path::Best* found = nullptr;
            for (const Ref<Path>& path : paths) {
                const Path::Best& best = path->best_[without][priority];
                if (!path->hasQuorbs || !best.quorb) continue;
                if (!found || Path::TargetCompare(priority, best, *found)) found = &best;
            }
            // With an id of 1 and both classes left out the key is 1 + 10 + 100 = 111, which
            // PlaceOf turns into (2 + 1) * 4 + 1 = 13. A place without a winner is overwritten
            // too, or Find would return a unit of an earlier tick.
            const int key = ids[priority] + (without & 1 ? NonRozuKey : 0) + (without & 2 ? NonCamoKey : 0);
            targets.slots_[BestTargets::PlaceOf(key)] =
                found ? QuorbTargetProxy{found->quorb, found->segment} : QuorbTargetProxy{};
        }
    }
}

bool Path::IsOnPath(const Quorb& quorb) const { return !quorb.IsDestroyed() && quorb.path == this; }

// Asks the units themselves and not the tables of the tick, so units off the track are included.
void Path::GetQuorbs(SizedList<Quorb*>& list) const {
    for (Quorb& quorb : sim.factory.GetUncast<Quorb>())
        if (IsOnPath(quorb)) list.Add(&quorb);
}

bool PathManager::HasQuorb() const {
    return std::any_of(paths.begin(), paths.end(), [](const Ref<Path>& path) {
        const ScratchList<Quorb*> quorbs;
        path->GetQuorbs(*quorbs);
        return quorbs->Count() > 1;
    });
}

}  // namespace simulation
