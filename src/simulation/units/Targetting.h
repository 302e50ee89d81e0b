#pragma once

#include "models/core/Values.h"
#include "simulation/projectiles/Target.h"
#include "util/Delegate.h"
#include "util/FunctionRef.h"
#include "util/SizedList.h"

namespace simulation {

class Map;
class PathManager;
class PathSegment;
class Simulation;

// A stretch of track, and what can be seen of it from where somebody stands.
struct PathSegmentInRange {
    PathSegment* segment;
    bool inRange;  // its middle is within reach
    bool canSeeCamo;
    bool lineOfSight;  // nothing can stand in the way

    friend bool operator==(const PathSegmentInRange&, const PathSegmentInRange&) = default;
};

// The caller's own test; absent, every unit passes. Asked for a unit only when it is its turn: it may draw a random
// number.
using QuorbFilter = Delegate<bool(Quorb&)>;

struct TargetQuery {
    Vector3 position{0, 0, 0};
    float range = 0;
    TargetType targetType;
    QuorbFilter filter;
    bool cantTargetRozu = false;
    bool cantTargetCamo = false;
    bool onlyTargetsRozu = false;
    bool usingSharedRange = false;  // others see for the asker: neither the circles of large units nor camo are tested
    bool attackThroughWalls = true;

    int Key() const;  // in the tables of best targets
};

// How targets are chosen among the units on the track and off it.
struct Targetting {
    // Whether a search can find anything at all.
    static bool QuickTargetCheck(const PathManager& paths, const TargetQuery& query);

    // In this order: the best unit of the whole track, if the brackets hold it; then the units of each bracket; then
    // those that are off the track. The best one comes again in its place. Looks for the next only when it is wanted;
    // the callback returns true to stop.
    static void GetTargets(const Simulation& sim, const TargetQuery& query,
                           const SizedList<PathSegmentInRange>& brackets, FunctionRef<bool(const Target&)> callback);
    // Its second and third part. The order is asked for the index of the bracket at each place in turn; true when the
    // callback has stopped it.
    static bool GetInBrackets(const Map& map, const TargetQuery& query, const SizedList<PathSegmentInRange>& brackets,
                              FunctionRef<int(int)> order, FunctionRef<bool(const Target&)> callback);
    static void GetOffTrack(const Simulation& sim, const TargetQuery& query, FunctionRef<bool(const Target&)> callback);
    static bool FindsAny(const Simulation& sim, const TargetQuery& query,
                         const SizedList<PathSegmentInRange>& brackets);
    static bool GetGlobalBest(const Map& map, const TargetQuery& query, const SizedList<PathSegmentInRange>& brackets,
                              Target& best);
};

}  // namespace simulation
