/*
 * Measures a track's points, joins it to its neighbours through splitters and turns a travelled
 * distance into a position. The constructor lays out the stretches, InitEntryExits settles where
 * units appear and leave, and Init, which needs that, works out the longest way out and cuts the
 * segments. Lookups snap the distance to a place and blend between the two ends of its stretch;
 * Follow walks a distance that reaches beyond the track. Scales and invulnerability live in the
 * points, and segments hold copies of the flags that must be gathered again after a change.
 */
#include "simulation/track/Path.h"

#include <algorithm>
#include <cassert>
#include <stdexcept>

#include <fmt/core.h>

#include "models/quorbs/QuorbModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/track/Splitter.h"
#include "util/Constants.h"
#include "util/Numbers.h"
#include "util/Scope.h"

namespace simulation {

// ---- segments -------------------------------------------------------------------------------------------------------

PathSegment::PathSegment(Path& path, float min)
    : path(&path),
      min(min),
      max(min + Path::SegmentSize),
      centre((max - min) * 0.5f + min),
      point(path.DistanceToPoint(centre)),
      distanceUntilLeak(path.MaxDistUntilLeak() - centre) {
    point.z += Constants::trackProjHeight;
    GatherPathInfoData();
}

float PathSegment::Rotation() const { return path->DistanceToRotation(centre); }
Vector3 PathSegment::MinPoint() const { return path->DistanceToPoint(min); }
Vector3 PathSegment::MaxPoint() const { return path->DistanceToPoint(max); }

void PathSegment::GatherPathInfoData() {
    const int pointIndex = path->DistanceToPointInfo(centre).pointIndex;
    if (pointIndex < 0) return;
    const PointInfo extra = path->DistanceToExtraPointInfoQuorb(pointIndex, centre);
    quorbsInvulnerable = extra.quorbsInvulnerable;
    rozusInvulnerable = extra.rozusInvulnerable;
}

// ---- set-up ---------------------------------------------------------------------------------------------------------

Path::Path(Simulation& sim, PathModel& def)
    : sim(sim),
      def(&def),
      points(def.points.begin(), def.points.end()),
      isActive(def.isActive),
      isHidden(def.isHidden) {
    CalcPointInfo();
}

Path::~Path() = default;

void Path::CalcPointInfo() {
    const int count = static_cast<int>(points.size());
    for (int i = 0; i < count; ++i) {
        // Each point gets the length walked so far: corners at (0, 0), (3, 4) and (3, 10) at one
        // height get 0, 5 and 11.
        points[i].distance = totalPathLength;
        if (i == count - 1) break;
        // Several points may match; the last one counts.
        if (points[i].point == def->spawnPoint) spawnDist = totalPathLength;
        if (points[i].point == def->leakPoint) leakDist = totalPathLength;
        totalPathLength += points[i].point.Distance(points[i + 1].point);
    }
    // A track 250 long has 25000 places. With none there is nothing to look up, and the clamp in
    // PointInfoAt would go below zero.
    places_ = TruncToInt(totalPathLength / CacheDistance);
    if (count < 2 || places_ < 1) throw std::invalid_argument(fmt::format("track {}: has no length", def->name.View()));

    for (int i = 0; i + 1 < count; ++i) {
        const PointInfo &a = points[i], &b = points[i + 1];
        // DistanceToExtraPointInfoQuorb gives a flag only where both ends carry it, so testing one
        // end for each flag is enough. An id counts by itself, as ModPathPointInfo may change that
        // point during the match.
        const bool isSpecial = !a.id.IsNullOrEmpty() || a.quorbScale != 1 || b.quorbScale != 1 || a.rozuScale != 1 ||
                               b.rozuScale != 1 || a.quorbsInvulnerable || b.rozusInvulnerable;
        const Vector2 direction = b.point.ToVector2() - a.point.ToVector2();
        stretches_.push_back(
            {a.point, b.point, a.distance, b.distance, Math::CapAngle(direction.Rotation()), isSpecial ? i : -1});
    }
    // With stretches that end at 2.5, 2.8 and 10, unit 2 notes the first and unit 3 the third; a
    // lookup at 2.9 starts from unit 2 and steps on twice. The last stretch is kept for the very
    // end of the track.
    for (int distance = 0, stretch = 0; distance <= TruncToInt(totalPathLength); ++distance) {
        while (stretch + 1 < count - 1 && static_cast<float>(distance) >= stretches_[stretch].end) ++stretch;
        stretchAt_.push_back(stretch);
    }
}

void Path::InitEntryExits(PathManager& pathManager) {
    const auto junction = [&](const Ref<SplitterModel>& model) -> Ref<Splitter> {
        if (!model) return nullptr;
        const Ref<Splitter> splitter = Splitter::GetSplitter(*model);
        splitter->Init(pathManager);
        splitter->UpdateActivePaths();
        return splitter;
    };
    entryRouter = junction(def->entryModel);
    exitRouter = junction(def->exitModel);

    // A junction on this side overrules the spawn point that CalcPointInfo may have found. With
    // neither, the first place on the map serves.
    if (entryRouter) spawnDist = -1;
    else if (spawnDist == -1) spawnDist = FirstPlaceOnMap(0, 1);
    if (!entryRouter && spawnDist == -1) LogError("ENTIRE SPAWN PATH OFFSCREEN SOMEHOW, PLEASE FIX!");
    if (exitRouter) leakDist = -1;
    else if (leakDist == -1) leakDist = FirstPlaceOnMap(places_, -1);
    if (!exitRouter && leakDist == -1) LogError("ENTIRE LEAK PATH OFFSCREEN SOMEHOW, PLEASE FIX!");
}

float Path::FirstPlaceOnMap(int from, int step) const {
    // Testing both bounds lets one loop search in either direction. Place 250 is answered as
    // distance 2.5.
    for (int place = from; place >= 0 && place <= places_; place += step) {
        if (Map::IsPointOnMap(PointInfoAt(place).point)) return CacheDistance * static_cast<float>(place);
    }
    return -1;
}

void Path::Init() {
    // Has to come before the segments: the constructor of each reads MaxDistUntilLeak for its own
    // distance to the leak.
    maximumDistanceUntillLeak_ = LongestWayOut();
    const int count = TruncToInt(totalPathLength / SegmentSize);
    segments.reserve(count);
    for (int i = 0; i < count; ++i) segments.emplace_back(*this, SegmentSize * static_cast<float>(i));
}

// No result is kept for the next track: where tracks lead in a circle, it depends on the track where the walk began.
float Path::LongestWayOut() {
    if (!exitRouter) return leakDist;
    if (exitRouter->activePaths.empty()) return totalPathLength;
    // The mark stays up while the splitter looks further, since the way may lead back here.
    const ScopedValue<bool> onWalk(isOnWalk_, true);
    return totalPathLength + exitRouter->MaxDistUntiLeak();
}

void Path::GetLeakPaths(std::vector<Path*>& list) {
    // Met again on the same walk: the circle is closed. The mark falls once a track is done, so
    // one that two branches lead to can be listed twice.
    if (isOnWalk_) return;
    const ScopedValue<bool> onWalk(isOnWalk_, true);
    if (exitRouter)
        for (Path* path : exitRouter->Paths()) path->GetLeakPaths(list);
    if (leakDist != -1) list.push_back(this);
}

// ---- places ---------------------------------------------------------------------------------------------------------

QuickPointInfo Path::PointInfoAt(int place) const {
    // The last place reads as the one before it, which keeps the distance short of the end: on a
    // track 250 long, place 25000 is looked up at 249.99.
    const float distance = CacheDistance * static_cast<float>(std::min(place, places_ - 1));
    // The table only gives a stretch to start from. Those that end before the distance are stepped
    // over, and so are those without length, from two points at one spot, which would divide by
    // zero below.
    std::size_t i = stretchAt_[TruncToInt(distance)];
    while (i + 1 < stretches_.size() && distance >= stretches_[i].end) ++i;
    const Stretch& stretch = stretches_[i];
    // On a stretch from 2 to 6, distance 3 gives 0.25: three quarters of the start, one quarter of
    // the end.
    const float t = (distance - stretch.start) / (stretch.end - stretch.start);
    return {stretch.pointIndex, stretch.from * (1 - t) + stretch.to * t, stretch.rotation};
}

QuickPointInfo Path::DistanceToPointInfo(float distance) const {
    // Distance 3.567 falls on place 356 and is answered as 3.56.
    const int place = TruncToInt(distance / CacheDistance);
    if (place >= 0 && place <= places_) return PointInfoAt(place);
    if (!isComplained_) {
        LogError(fmt::format("DistanceToPointInfo Value too {}. Dist: {} Index: {} pointInfos.Count: {}",
                             place < 0 ? "small" : "big", distance, place, places_ + 1));
        isComplained_ = true;  // once a track is enough
    }
    return PointInfoAt(place < 0 ? 0 : places_);
}

QuickPointInfo Path::DistanceToPointInfoQuorb(float distance, const QuorbModel& quorbModel) const {
    QuickPointInfo info = DistanceToPointInfo(distance);
    info.point.y -= 4;
    info.point.z += quorbModel.isRozu ? Constants::rozuHeight : Constants::quorbHeight;
    return info;
}

PointInfo Path::DistanceToExtraPointInfoQuorb(int pointIndex, float distance) const {
    assert(pointIndex >= 0 && pointIndex < static_cast<int>(points.size()));
    const PointInfo& a = points[pointIndex];
    // The last point has no successor to blend with and is returned whole. Otherwise just the
    // scales and flags are filled in.
    if (pointIndex + 1 == static_cast<int>(points.size())) return a;
    const PointInfo& b = points[pointIndex + 1];
    const float t = (distance - a.distance) / (b.distance - a.distance);
    PointInfo info{};
    info.quorbScale = b.quorbScale * t + a.quorbScale * (1 - t);
    info.rozuScale = b.rozuScale * t + a.rozuScale * (1 - t);
    info.quorbsInvulnerable = a.quorbsInvulnerable && b.quorbsInvulnerable;
    info.rozusInvulnerable = a.rozusInvulnerable && b.rozusInvulnerable;
    return info;
}

// The caller's distance is changed too: with a leak at 90, 100 becomes 90. An end at -1 sets no
// limit.
Vector3 Path::DistanceToPointSTL(float& distance) const {
    if (spawnDist != -1) distance = std::max(distance, spawnDist);
    if (leakDist != -1) distance = std::min(distance, leakDist);
    return DistanceToPoint(distance);
}

bool Path::IsStartOfMap(float distance) const {
    return !entryRouter && (distance == 0 || (spawnDist != -1 && distance == spawnDist));
}

bool Path::IsEndOfMap(float distance) const {
    if (exitRouter && !exitRouter->activePaths.empty()) return false;
    return distance == totalPathLength || (leakDist != -1 && distance == leakDist);
}

// ---- from track to track --------------------------------------------------------------------------------------------

// `forward` and `back` choose the next track at each junction. Stops when the distance is so large that taking off a
// track's length changes nothing.
template <class Track, class Forward, class Back>
static Track& Follow(Track& start, float& distance, Forward forward, Back back) {
    Track* path = &start;
    // The exact length already belongs to the next track. With tracks of 100 and 50, 130 becomes
    // 30 on the second.
    while (distance >= path->totalPathLength) {
        Path* next = path->exitRouter ? forward(*path->exitRouter) : nullptr;
        // At 1e9 neighbouring floats are 64 apart, so taking off 10 gives the same number, and on
        // a circle of tracks the loop would not end.
        const float rest = distance - path->totalPathLength;
        if (!next || rest == distance) {
            distance = path->totalPathLength;
            break;
        }
        distance = rest;
        path = next;
    }
    // Backwards, the length of the track before is added: -20 with 50 behind it becomes 30 there.
    while (distance < 0) {
        Path* next = path->entryRouter ? back(*path->entryRouter) : nullptr;
        const float rest = next ? distance + next->totalPathLength : 0;
        if (!next || rest == distance) {
            distance = 0;
            break;
        }
        distance = rest;
        path = next;
    }
    return *path;
}

Path& Path::DistanceToPath(float& distance, const QuorbModel* quorbModel) {
    // A distance that stays on this track asks no junction, so no turn is used up.
    if (distance >= 0 && distance < totalPathLength) return *this;
    const auto rout = [quorbModel](Splitter& junction) { return junction.Rout(quorbModel); };
    return Follow(*this, distance, rout, rout);
}

Vector3 Path::PeekPointWithinFullPath(float distance) const {
    const auto peek = [](const Splitter& junction) { return junction.NextInTurn(); };
    const Path& reached = Follow(*this, distance, peek, peek);
    return reached.DistanceToPoint(distance);
}

Path& Path::DistanceToPathTowardsDestinationPath(float& distance, Path* destPath) {
    // A destination only guides the way forward. From here on the distance is not negative, so the
    // second choice below is not asked.
    if (!destPath || distance < 0) return DistanceToPath(distance, nullptr);
    return Follow(
        *this, distance, [destPath](Splitter& junction) { return junction.RoutToDestPath(destPath); },
        [](Splitter&) -> Path* { return nullptr; });
}

// ---- changes --------------------------------------------------------------------------------------------------------

void Path::UpdateActivePaths() {
    if (entryRouter) entryRouter->UpdateActivePaths();
    if (exitRouter) exitRouter->UpdateActivePaths();
}

void Path::ModPathPointInfo(Text forID, const RemoveableModel& change) {
    bool isChanged = false;
    for (PointInfo& point : points) {
        if (point.id != forID) continue;
        point.quorbScale = change.modPathQuorbScale.value_or(point.quorbScale);
        point.rozuScale = change.modPathRozuScale.value_or(point.rozuScale);
        point.quorbsInvulnerable = change.modPathQuorbInvulnerability.value_or(point.quorbsInvulnerable);
        point.rozusInvulnerable = change.modPathRozuInvulnerability.value_or(point.rozusInvulnerable);
        isChanged = true;
    }
    // Scales are read from the points at each lookup, but GetSegmentInRange tests the segments'
    // own flags. Before Init there are no segments to refresh.
    if (isChanged)
        for (PathSegment& segment : segments) segment.GatherPathInfoData();
}

void Path::State(MatchState& state) {
    state.Begin(def->name.View());
    state.Add("isActive", isActive);
    state.Add("isHidden", isHidden);
    for (const PointInfo& point : points) {
        // ModPathPointInfo finds points by their id, so those without one are left out.
        if (point.id.IsNullOrEmpty()) continue;
        state.Add("quorbScale", point.quorbScale);
        state.Add("rozuScale", point.rozuScale);
        state.Add("quorbsInvulnerable", point.quorbsInvulnerable);
        state.Add("rozusInvulnerable", point.rozusInvulnerable);
    }
    if (entryRouter) entryRouter->State(state);
    if (exitRouter) exitRouter->State(state);
}

}  // namespace simulation
