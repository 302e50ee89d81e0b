#pragma once

#include <vector>

#include "simulation/objects/RootBehavior.h"
#include "simulation/track/Path.h"

namespace simulation {

// The best unit to shoot at for each way to choose one, all over the map. Keys are the intID of "First", "Last" and
// "Strong", plus NonRozuKey without the large class, plus NonCamoKey without the camouflaged.
class BestTargets {
public:
    // Null when there is none.
    const QuorbTargetProxy* Find(int key) const {
        const int place = PlaceOf(key);
        return place >= 0 && slots_[place].segment ? &slots_[place] : nullptr;
    }

private:
    friend class PathManager;
    static constexpr int kIds = 4, kClasses = 4;
    static int PlaceOf(int key) {
        const int camo = key / 100, rozu = key % 100 / 10, id = key % 10;
        return key >= 0 && camo <= 1 && rozu <= 1 && id < kIds ? (camo * 2 + rozu) * kIds + id : -1;
    }
    QuorbTargetProxy slots_[kClasses * kIds];
};

// All tracks of a map, and what is on them. The tables are made anew in every tick before units and towers run: they
// show the units as the last tick left them, and who comes in this tick is found in the next.
class PathManager final : public RootBehavior {
public:
    SIMULATED(PathManager, RootBehavior)

    static constexpr int NonRozuKey = 10;
    static constexpr int NonCamoKey = 100;

    void Init(const Array<PathModel>& pathModels);

    std::vector<Ref<Path>> paths;
    BestTargets targets;
    bool hasQuorbs = false;
    bool hasOfftrackQuorbs = false;
    bool hasRozus = false;
    bool onlyHasRozus = true;  // these two also without any unit
    bool onlyHasCamo = true;

    Path* GetPath(Text pathId) const;  // null for none
    bool HasQuorb() const;             // two or more on one track, as things stand now
    void UpdateActivePaths();
    // Changes the track points that a removed obstacle names.
    void ModPathPointInfo(Text forID, const RemoveableModel& change);

    // Calls back for every stretch of track whose point is near enough, PathSegment&; the callback may return true to
    // stop. A range of 300 and more means everywhere. Hidden tracks have none until they are active.
    template <class Callback>
    bool GetPathSegmentsInRange(Vector2 position, float range, bool onlyTargetsQuorbs, bool onlyTargetsRozus,
                                Callback&& callback) {
        for (const Ref<Path>& path : paths) {
            if (path->isHidden && !path->isActive) continue;
            if (path->GetSegmentInRange(position, range, onlyTargetsQuorbs, onlyTargetsRozus, callback)) return true;
        }
        return false;
    }

    void Process(int elapsed);
    void State(MatchState& state);

private:
    struct Placed {
        Quorb* quorb;
        PathSegment* segment;
    };
    void UpdateQuorbTags(const Quorb& quorb);
    void AddQuorb(Quorb& quorb);
    void SortIntoSegments();
    void FindGlobalBest();

    std::vector<Placed> placed_;             // this tick's units on segments, as they come
    std::vector<QuorbTargetProxy> proxies_;  // the same, segment by segment
    std::vector<PathSegment*> usedSegments_;
};

}  // namespace simulation
