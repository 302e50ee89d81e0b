#pragma once

#include <span>
#include <vector>

#include "models/maps/MapModels.h"
#include "simulation/projectiles/Target.h"
#include "util/Ref.h"
#include "util/SizedList.h"
#include "util/Vectors.h"

namespace models {
class QuorbModel;
}

namespace simulation {

class Path;
class PathManager;
class PathSegment;
class Splitter;

// A short stretch of a track: what targeting looks at in place of single points.
class PathSegment {
public:
    PathSegment(Path& path, float min);

    Path* path;
    float min, max;  // distances along the track
    float centre;
    Vector3 point;            // at the centre, slightly raised: where to aim
    float distanceUntilLeak;  // from the centre, on the longest way out
    bool quorbsInvulnerable = false;
    bool rozusInvulnerable = false;
    std::span<QuorbTargetProxy> quorbs;  // this tick's units, the older ones first

    float Rotation() const;
    Vector3 MinPoint() const;
    Vector3 MaxPoint() const;
    float DistanceSqrdFrom(Vector2 from) const { return point.DistanceSquared2(from); }
    bool IsInRange(Vector2 from, float range) const { return DistanceSqrdFrom(from) <= range * range; }
    void GatherPathInfoData();

private:
    friend class PathManager;
    int count_ = 0;
};

// One track. Units know their place on it by a single number, the distance they have travelled.
class Path final : public Counted {
public:
    static constexpr float CacheDistance = 0.01f;  // places on a track are this far apart
    static constexpr float SegmentSize = 7;

    Path(Simulation& sim, PathModel& def);
    ~Path() override;
    // The set-up in three steps, each for all tracks before the next: junctions look for tracks, segments for the way
    // out.
    void InitEntryExits(PathManager& pathManager);
    void Init();

    Simulation& sim;
    const Ref<PathModel> def;
    std::vector<PointInfo> points;  // a copy: what the match changes must not reach the definition
    bool isActive;
    bool isHidden;         // and not active: nobody looks for targets there
    float spawnDist = -1;  // where units appear and where they leave the map, -1 for nowhere on this track
    float leakDist = -1;
    Ref<Splitter> entryRouter;
    Ref<Splitter> exitRouter;
    float totalPathLength = 0;
    std::vector<PathSegment> segments;  // whole ones only: the rest at the end of the track has none

    bool hasQuorbs = false;  // as of this tick
    bool IsOnPath(const Quorb& quorb) const;
    void GetQuorbs(SizedList<Quorb*>& list) const;  // adds those that are on it now

    QuickPointInfo DistanceToPointInfo(float distance) const;
    Vector3 DistanceToPoint(float distance) const { return DistanceToPointInfo(distance).point; }
    float DistanceToRotation(float distance) const { return DistanceToPointInfo(distance).rotation; }
    // Units stand above the track and a little towards the top of the screen.
    QuickPointInfo DistanceToPointInfoQuorb(float distance, const QuorbModel& quorbModel) const;
    // What the definition says about this place beyond its position. Only for a pointIndex that is not -1.
    PointInfo DistanceToExtraPointInfoQuorb(int pointIndex, float distance) const;
    // Holds the distance between where units appear and where they leave.
    Vector3 DistanceToPointSTL(float& distance) const;

    // The track on which a distance lies that may reach beyond this one, and the distance on that one. Passing a
    // junction takes the next track in turn, which counts for the units that follow.
    Path& DistanceToPath(float& distance, const QuorbModel* quorbModel);
    Path& DistanceToPathTowardsDestinationPath(float& distance, Path* destPath);
    Vector3 DistanceToPointWithinFullPath(float distance) {
        return DistanceToPath(distance, nullptr).DistanceToPoint(distance);
    }

    Vector3 PeekPointWithinFullPath(float distance) const;  // the same place, and no junction counts it
    bool IsInBoundsOfPath(float distance) const { return distance >= 0 && distance <= totalPathLength; }
    bool IsStartOfMap(float distance) const;
    bool IsEndOfMap(float distance) const;
    float MaxDistUntilLeak() const { return maximumDistanceUntillLeak_; }
    void GetLeakPaths(std::vector<Path*>& list);  // adds those on which units from here can leave the map

    template <class Callback>  // PathSegment&; may return true to stop
    bool GetSegmentInRange(Vector2 centre, float radius, bool onlyTargetsQuorbs, bool onlyTargetsRozus,
                           Callback&& callback);

    void UpdateActivePaths();
    void ModPathPointInfo(Text forID, const RemoveableModel& change);
    void State(MatchState& state);

private:
    friend class PathManager;
    friend class Splitter;

    // Between two points of the definition. A place is worked out from it whenever it is asked for.
    struct Stretch {
        Vector3 from, to;
        float start, end;  // distances
        float rotation;
        int pointIndex;  // -1 when there is nothing more to know about it
    };
    // The best one so far of those that a tower can choose from.
    struct Best {
        Quorb* quorb;
        PathSegment* segment;
        float distance, danger;
    };
    enum { kFirst, kLast, kStrong, kPriorities };
    static bool TargetCompare(int priority, const Best& a, const Best& b);  // whether a is the better one
    void FindBestQuorb(Quorb& quorb, PathSegment& segment, const QuorbModel& model);

    void CalcPointInfo();
    QuickPointInfo PointInfoAt(int place) const;
    float FirstPlaceOnMap(int from, int step) const;
    float LongestWayOut();

    std::vector<Stretch> stretches_;
    std::vector<int> stretchAt_;  // for each whole unit of distance the first stretch that reaches beyond it
    int places_ = 0;
    Best best_[4][kPriorities] = {};  // all units; without the large class; without the camouflaged; without either
    float maximumDistanceUntillLeak_ = -1;
    bool isOnWalk_ = false;  // tracks may lead into a circle
    mutable bool isComplained_ = false;
};

template <class Callback>
bool Path::GetSegmentInRange(Vector2 centre, float radius, bool onlyTargetsQuorbs, bool onlyTargetsRozus,
                             Callback&& callback) {
    // The middle one of eight tells whether any of them can be near: the track gets no further than it is long.
    const float aroundEight = Math::Pow2(Math::Abs(radius) + 4 * SegmentSize + 1);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (radius < 300 && i % 8 == 0 && i + 4 < segments.size() &&
            segments[i + 4].DistanceSqrdFrom(centre) > aroundEight) {
            i += 7;
            continue;
        }
        PathSegment& segment = segments[i];
        if (radius < 300 && !(segment.DistanceSqrdFrom(centre) < radius * radius)) continue;
        if (segment.quorbsInvulnerable && (segment.rozusInvulnerable || onlyTargetsQuorbs)) continue;
        if (segment.rozusInvulnerable && onlyTargetsRozus) continue;
        if constexpr (std::is_void_v<decltype(callback(segment))>) callback(segment);
        else if (callback(segment)) return true;
    }
    return false;
}

}  // namespace simulation
