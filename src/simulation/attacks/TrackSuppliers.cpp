/*
 * Picks points on the track for attacks to fire at, whether or not a unit stands there. Suppliers
 * built on TrackTargetSupplier collect the active path segments in range, shuffle them with the
 * match's random generator and hand them out through an index that lives on between calls. A
 * changed model or throw cache only marks the list as out of date, and the next Process rebuilds
 * it. Targets go to a callback, and its true ends the search. The random draws belong to the
 * match, so adding, dropping or reordering one changes everything drawn after it.
 */
#include "models/attacks/TargetPositionModels.h"
#include "simulation/attacks/TargetSupplier.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Path.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Geometry.h"
#include "util/Shuffle.h"

// Modes of attacks that aim at the track and not at who is on it.
namespace simulation {

// Knows the stretches of track that the attack reaches, in random order. They are looked up again in the step after a
// change, and at once when the tower has been moved.
class TrackTargetSupplier : public TargetSupplier {
public:
    SIMULATED(TrackTargetSupplier, TargetSupplier)

    bool TargetsTrack() const override { return true; }
    bool CanHaveTarget() const override { return !targetPathSegments_.IsEmpty(); }
    // Only sets a flag, so several changes before the next Process cost one search and one
    // shuffle. A rebuild for each of them would also draw more random numbers.
    void ThrowCacheUpdated(bool) override { generatePoints_ = true; }
    void TowerMoved() override { UpdatePoints(); }

    void OnUpdatedModel() { generatePoints_ = true; }
    void Process(int) {
        if (generatePoints_) UpdatePoints();
    }
    void State(MatchState& state) { state.Add("currentPoint", currentPoint_); }

protected:
    // Runs through UpdatePoints, which clears the flag afterwards. Subclasses replace or extend it
    // to gather what they need. The list holds pointers to the path's own segments and not copies,
    // so it must not outlive them.
    virtual void GeneratePoints() {
        targetPathSegments_.Clear();
        attack->GetVisibleInRangePathSegments(TargetType::first, [this](PathSegment& segment) {
            if (segment.path->isActive) targetPathSegments_.Add(&segment);
            // False asks for the next segment, so that the whole range is gathered and not just
            // the first find.
            return false;
        });
        Shuffle(targetPathSegments_, Sim().random);
    }
    // Round and round through the list, which is not empty.
    PathSegment& NextSegment() {
        // Checked before reading and not after the increment, because a rebuild may have shortened
        // the list since the last call: an index of 7 in a list that now has 5 entries starts
        // again at 0.
        if (currentPoint_ >= targetPathSegments_.Count()) currentPoint_ = 0;
        return *targetPathSegments_[currentPoint_++];
    }
    void GetScatteredSegments(float maxOffset, TargetCallback callback) {
        // Tries each segment at most once. With 5 segments and the index at 3 the order is 3, 4,
        // 0, 1, 2. After a hit the index stands behind the segment taken, so the next call goes on
        // from there. On an empty list the callback is not called at all.
        for (int i = 0; i < targetPathSegments_.Count(); ++i)
            if (callback(Scatter(NextSegment().point, maxOffset))) return;
    }
    // Two draws: how far away, then in which direction.
    Target Scatter(Vector3 point, float maxOffset) {
        // The distance is drawn evenly between nothing and maxOffset, not by area, so the points
        // gather towards the middle. Both draws happen even if maxOffset is 0, which keeps the
        // random sequence independent of that value.
        Vector2 offset{0, maxOffset * static_cast<float>(Sim().random.NextDouble())};
        offset.Rotate(static_cast<float>(Sim().random.NextDouble()) * 360);
        return Target(point + offset.ToVector3());
    }

    SizedList<PathSegment*> targetPathSegments_;

private:
    void UpdatePoints() {
        GeneratePoints();
        generatePoints_ = false;
    }

    // True from the start, so the first Process builds the list without waiting for a change.
    bool generatePoints_ = true;
    // Not reset by a rebuild, so a new list is entered at the old position. NextSegment wraps it
    // if that lies past the end.
    int currentPoint_ = 0;
};
SIMULATION_CLASS(TrackTargetSupplier)

// ---- one place after the other --------------------------------------------------------------------------------------

class TargetTrack final : public TrackTargetSupplier {
public:
    RUNS(TargetTrack, TrackTargetSupplier, TargetTrackModel)

    void GetTargets(TargetCallback callback) override { GetScatteredSegments(Definition().maxOffset, callback); }
};
SIMULATION_CLASS(TargetTrack)

class RandomTargetTrack final : public TrackTargetSupplier {
public:
    // Walks the list as TargetTrack does, but with a fixed scatter of up to 6 units where that one
    // reads it from its definition.
    RUNS(RandomTargetTrack, TrackTargetSupplier, RandomTargetTrackModel)
    void GetTargets(TargetCallback callback) override { GetScatteredSegments(6, callback); }
};
SIMULATION_CLASS(RandomTargetTrack)

// ---- always the same place ------------------------------------------------------------------------------------------

class BestPlaceOnTrack : public TrackTargetSupplier {
public:
    SIMULATED(BestPlaceOnTrack, TrackTargetSupplier)

    bool CanHaveTarget() const override { return locationFound_; }

protected:
    // Both distances are squared. The subclasses compare strictly, so of two equally good segments
    // the one that comes first in the shuffled list stays.
    virtual bool IsBetter(float distance, float best) const = 0;
    // One pass over the fresh list. The caller passes a starting value that a real segment should
    // beat, and IsBetter decides the direction, so nearest and farthest share this loop.
    void FindPlace(float best) {
        // Called by its full name, because a virtual call would land in the subclass's
        // GeneratePoints, which calls FindPlace again without end.
        TrackTargetSupplier::GeneratePoints();
        // Cleared first, so that a tower with no track left in range does not keep the segment
        // from its former place. CanHaveTarget relies on this.
        locationFound_ = nullptr;
        for (PathSegment* segment : targetPathSegments_) {
            const float distance = attack->tower->Position().DistanceSquared(segment->point);
            if (!IsBetter(distance, best)) continue;
            best = distance;
            locationFound_ = segment;
        }
    }
    void GetPlace(float maxOffset, TargetCallback callback) {
        // The place stays the same until the next rebuild, but the scatter is drawn anew for each
        // call. Without a place the callback gets one empty target and no random number is drawn.
        callback(locationFound_ ? Scatter(locationFound_->point, maxOffset) : Target());
    }

private:
    PathSegment* locationFound_ = nullptr;
};
SIMULATION_CLASS(BestPlaceOnTrack)

class CloseTargetTrack final : public BestPlaceOnTrack {
public:
    RUNS(CloseTargetTrack, BestPlaceOnTrack, CloseTargetTrackModel)
    void GetTargets(TargetCallback callback) override { GetPlace(Definition().maxOffset, callback); }

protected:
    // A squared distance, so about 3162 units, meant to be farther than the first segment in the
    // list.
    void GeneratePoints() override { FindPlace(9999999); }
    bool IsBetter(float distance, float best) const override { return distance < best; }
};
SIMULATION_CLASS(CloseTargetTrack)

class FarTargetTrack final : public BestPlaceOnTrack {
public:
    RUNS(FarTargetTrack, BestPlaceOnTrack, FarTargetTrackModel)
    void GetTargets(TargetCallback callback) override { GetPlace(Definition().maxOffset, callback); }

protected:
    // With a start of 0 and a strict comparison, a segment at exactly the tower's position is not
    // chosen, while one at a distance is.
    void GeneratePoints() override { FindPlace(0); }
    bool IsBetter(float distance, float best) const override { return distance > best; }
};
SIMULATION_CLASS(FarTargetTrack)

// ---- in the way of units --------------------------------------------------------------------------------------------

// Just before the foremost unit that is still to pass, on each track in turn.
class SmartTargetTrack final : public TrackTargetSupplier {
public:
    RUNS(SmartTargetTrack, TrackTargetSupplier, SmartTargetTrackModel)

    void SetUpAttack() override { currentPathIndex_ = pathIndexToSet_; }
    bool CanHaveTarget() const override { return !pathsInRange_.IsEmpty(); }
    void GetTargets(TargetCallback callback) override;
    void State(MatchState& state) {
        state.Add("currentPathIndex", currentPathIndex_);
        state.Add("pathIndexToSet", pathIndexToSet_);
    }

protected:
    // Fills pathsInRange_ and does not call the base, so targetPathSegments_ stays empty in this
    // class. That is why CanHaveTarget is overridden too.
    void GeneratePoints() override;

private:
    struct SeenPath {
        Path* path;
        float end;  // of what can be seen of it
    };
    // The result points into the list and holds only until the list changes.
    SeenPath* Find(const Path* path) {
        for (SeenPath& seen : pathsInRange_)
            if (seen.path == path) return &seen;
        return nullptr;
    }
    bool FilterQuorb(Quorb& quorb);  // it is still to pass
    Quorb* FindLeader();
    void GetSegments(const Path* path, float from, TargetCallback callback);

    SizedList<SeenPath> pathsInRange_;
    int currentPathIndex_ = 0;
    int pathIndexToSet_ = 0;  // once it shoots
};
SIMULATION_CLASS(SmartTargetTrack)

void SmartTargetTrack::GeneratePoints() {
    pathsInRange_.Clear();
    attack->GetVisibleInRangePathSegments(TargetType::last, [this](PathSegment& segment) {
        if (!segment.path->isActive) return false;
        SeenPath* seen = Find(segment.path);
        // One entry for each path, with the largest max of its visible segments. Segments of one
        // path with max 12, 30 and 21 give an end of 30. The first one is raised to 0 if its max
        // is negative.
        if (!seen) pathsInRange_.Add({segment.path, Max(0.0f, segment.max)});
        else seen->end = Max(seen->end, segment.max);
        return false;
    });
}

bool SmartTargetTrack::FilterQuorb(Quorb& quorb) {
    const SeenPath* seen = Find(quorb.path);
    // A unit exactly at the end counts as past it, and a unit on a path that is not in the list is
    // turned away.
    return seen && quorb.distanceTraveled < seen->end;
}

Quorb* SmartTargetTrack::FindLeader() {
    const auto isStillToPass = [this](Quorb& quorb) { return FilterQuorb(quorb); };
    const TargetQuery anywhere{.position = attack->tower->Position(),
                               .range = 99999,
                               .targetType = TargetType::first,
                               .filter = isStillToPass};
    // A first look over all tracks. If no unit is still to pass on one of them, the walk below is
    // spared and GetTargets falls back to the bare track.
    if (!Sim().quorbManager->GetTarget(anywhere)) return nullptr;

    // Starts behind the current track and ends with it, so that the tracks take turns. With 3
    // tracks and the current one at 0 the order is 1, 2, 0.
    for (int i = 1, count = pathsInRange_.Count(); i <= count; ++i) {
        const int index = (currentPathIndex_ + i) % count;
        const SeenPath& seen = pathsInRange_[index];
        if (!seen.path->hasQuorbs) continue;
        pathIndexToSet_ = index;
        const ScratchList<Quorb*> quorbs;
        seen.path->GetQuorbs(*quorbs);
        Quorb* leader = nullptr;
        for (Quorb* quorb : *quorbs) {
            // The one farthest along that is still before the end. With an end of 30 and units at
            // 12, 25 and 34 this picks the one at 25.
            if (quorb->distanceTraveled < seen.end && (!leader || quorb->distanceTraveled > leader->distanceTraveled))
                leader = quorb;
        }
        return leader;
    }
    return nullptr;
}

void SmartTargetTrack::GetSegments(const Path* path, float from, TargetCallback callback) {
    attack->GetVisibleInRangePathSegments(TargetType::last, [&](PathSegment& segment) {
        // The segment that the leader stands in qualifies as well: for a leader at 25, one from 24
        // to 26 has its max beyond it. Scatter comes last in the chain, so segments that are
        // turned away draw no random numbers.
        return segment.path == path && segment.max > from && callback(Scatter(segment.point, Definition().maxOffset));
    });
}

void SmartTargetTrack::GetTargets(TargetCallback callback) {
    const int count = pathsInRange_.Count();
    // Leaves before the remainder below would divide by zero. The callback is not called.
    if (count == 0) return;
    if (const Quorb* leader = FindLeader()) return GetSegments(leader->path, leader->distanceTraveled, callback);
    // The list may have become shorter since the index was set. With 3 tracks and the index at 2
    // the next one is 0, and a single track follows itself.
    if (currentPathIndex_ >= count) currentPathIndex_ = 0;
    pathIndexToSet_ = (currentPathIndex_ + 1) % count;
    // The -1 lies below any max from 0 upwards, so the whole visible part of the track qualifies.
    GetSegments(pathsInRange_[currentPathIndex_].path, -1, callback);
}

// ---- where others aim, or else at the track -------------------------------------------------------------------------

class TargetTrackOrDefault final : public TrackTargetSupplier {
public:
    RUNS(TargetTrackOrDefault, TrackTargetSupplier, TargetTrackOrDefaultModel)

    bool CanHaveTarget() const override { return true; }
    void GetTargets(TargetCallback callback) override {
        bool hasTarget = false;
        // A probe that stops at the first target it is given. GetQuorbTargets ends with an empty
        // target when nothing was accepted, so hasTarget tells whether there is something to aim
        // at before the real callback sees anything.
        GetQuorbTargets([&](const Target& first) {
            hasTarget = first.IsValid();
            return true;
        });
        // Searches a second time, and so draws random numbers a second time. The draws are part of the match.
        if (hasTarget) GetQuorbTargets(callback);
        else GetTrackTargets(callback);
    }

private:
    // The first attack of the tower or its dependants that has an active supplier settles it,
    // since returning true ends the walk. Null if there is none.
    TargetSupplier* DefaultSupplier() const {
        TargetSupplier* found = nullptr;
        attack->tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& own) {
            found = own.GetActiveTargetSupplier();
            return found != nullptr;
        });
        return found;
    }
    void GetQuorbTargets(TargetCallback callback) {
        bool isDone = false;
        if (TargetSupplier* supplier = DefaultSupplier()) {
            GetTargetsOf(*supplier, [&](const Target& target) {
                Quorb* quorb = target.quorb.Get();
                const auto at = target.Position();
                // Only targets with a position count, and a unit among them must pass the attack's
                // own filter. What is handed on is the bare position without the unit. The
                // assignment records for the code below whether the callback took one.
                return isDone = at && (!quorb || attack->FilterTarget(*quorb)) && callback(Target(*at));
            });
        }
        // Tells the callback that nothing was found. The probe in GetTargets depends on this call.
        if (!isDone) callback(Target());
    }
    // Tracks with units on them come first.
    void GetTrackTargets(TargetCallback callback) {
        // The first round offers only segments whose path has units, the second offers them all.
        // Each full round reads as many segments as there are, so the index ends where it began:
        // from 2 in a list of 4 it reads 2, 3, 0, 1 and is back at 2.
        for (const bool withUnits : {true, false}) {
            for (int i = 0; i < targetPathSegments_.Count(); ++i) {
                const PathSegment& segment = NextSegment();
                if ((segment.path->hasQuorbs || !withUnits) && callback(Target(segment.point))) return;
            }
        }
    }
};
SIMULATION_CLASS(TargetTrackOrDefault)

class TargetTrackOrDefaultAcidPool final : public TrackTargetSupplier {
public:
    RUNS(TargetTrackOrDefaultAcidPool, TrackTargetSupplier, TargetTrackOrDefaultAcidPoolModel)

    bool CanHaveTarget() const override { return true; }
    void GetTargets(TargetCallback callback) override {
        bool isDone = false;
        // Goes by the target type that the tower is set to, and passes on positions without their
        // units.
        if (TargetSupplier* supplier = attack->FindTargetSupplier(attack->tower->targetType.id)) {
            GetTargetsOf(*supplier, [&](const Target& target) {
                const auto at = target.Position();
                return isDone = at && callback(Target(*at));
            });
        }
        // When the definition is not active, an empty target is offered before the track. If the
        // callback refuses it, the track still gets its turn.
        if (isDone || (!Definition().isActive && callback(Target()))) return;
        // NextSegment needs a list with something in it, hence the check. Just one segment is
        // offered, and the next call gets the one after it.
        callback(targetPathSegments_.IsEmpty() ? Target() : Target(NextSegment().point));
    }
};
SIMULATION_CLASS(TargetTrackOrDefaultAcidPool)

// ---- others ---------------------------------------------------------------------------------------------------------

// Beside the stretch of track that another attack of the tower aims at.
class OffsetToTrackTarget final : public TargetSupplier {
public:
    RUNS(OffsetToTrackTarget, TargetSupplier, OffsetToTrackTargetModel)

    bool CanHaveTarget() const override { return AimOfOther(); }
    void GetTargets(TargetCallback callback) override {
        const PathSegment* segment = AimOfOther();
        if (!segment) return;
        const Vector3 along = Math::AngleToVector3(90 - segment->Rotation());  // which counts from the y axis
        // A quarter turn to the left of the track's direction. For a track along +y, along is (0,
        // 1) and side is (-1, 0), so a trackOffset of 5 moves the point 5 units towards lower x. A
        // negative offset gives the other side.
        const Vector3 side = Vector3{-along.y, along.x, along.z}.Normalized() * Definition().trackOffset;
        callback(Target(Vector3{segment->point.x + side.x, segment->point.y + side.y, segment->point.z}));
    }

private:
    // The definition names the other attack only by its model, so the living one is found by the
    // name of its target supplier. The result is what that attack aims at in this frame, and null
    // if it has no segment or the definition names no supplier.
    const PathSegment* AimOfOther() const {
        const AttackModel* other = Definition().attackModel.Get();
        const TargetSupplierModel* provider = other ? other->targetProvider.Get() : nullptr;
        if (!provider) return nullptr;
        const PathSegment* segment = nullptr;
        attack->tower->entity->ForEachBehaviorInDependants<Attack>([&](Attack& own) {
            own.entity->ForEachBehavior<TargetSupplier>([&](TargetSupplier& supplier) {
                if (supplier.GetName() == provider->GetName()) segment = own.frameTarget.pathSegment;
            });
        });
        return segment;
    }
};
SIMULATION_CLASS(OffsetToTrackTarget)

// One place after the other; the next one once it has shot.
class NecromancerTargetTrackWithinRange final : public TargetSupplier {
public:
    RUNS(NecromancerTargetTrackWithinRange, TargetSupplier, NecromancerTargetTrackWithinRangeModel)

    bool TargetsTrack() const override { return true; }
    // The index moves with the shot and not with the aiming, so aiming again before a shot keeps
    // the same place.
    void OnProjectilesCreated(const SizedList<Projectile*>&) override { ++currentPoint_; }
    bool CanHaveTarget() const override { return !targetSegments_.IsEmpty(); }
    void GetTargets(TargetCallback callback) override {
        for (int i = 0; i < targetSegments_.Count(); ++i) {
            if (currentPoint_ >= targetSegments_.Count()) currentPoint_ = 0;
            PathSegment& segment = *targetSegments_[currentPoint_];
            // Carries the segment along with the point, where the suppliers above give a bare
            // point.
            if (callback(Target(segment, segment.point))) return;
        }
        callback(Target());
    }

    void OnInitialise() {
        oldRange_ = attack->range;
        GeneratePoints();
        // The event keeps a pointer to this object, so OnDestroy has to take the handler off
        // again.
        attack->OnAttackUpgraded.Add<&NecromancerTargetTrackWithinRange::AttackUpgraded>(this);
    }
    void OnUpdatedModel() { GeneratePoints(); }
    void TowerMoved() override { GeneratePoints(); }
    void OnDestroy() { attack->OnAttackUpgraded.Remove<&NecromancerTargetTrackWithinRange::AttackUpgraded>(this); }
    void State(MatchState& state) {
        state.Add("currentPoint", currentPoint_);
        state.Add("oldRange", oldRange_);
    }

private:
    void AttackUpgraded() {
        // An upgrade that leaves the range alone keeps the list and its order, and draws no random
        // numbers.
        if (attack->range == oldRange_) return;
        oldRange_ = attack->range;
        GeneratePoints();
    }
    // Long stretches come more often: once for every half unit.
    void GeneratePoints() {
        attack->UpdateThrowCache(false);
        targetSegments_.Clear();
        const Vector2 at = attack->tower->Position().ToVector2();
        attack->GetVisibleInRangePathSegments(TargetType::first, [&](PathSegment& segment) {
            if (!segment.IsInRange(at, attack->range)) return false;
            // The same pointer is added repeatedly. A stretch from 10 to 11.2 goes in 3 times, at
            // steps 0, 0.5 and 1, and one from 10 to 11 twice. One without length is left out.
            for (float step = 0; segment.min + step < segment.max; step += 0.5f) targetSegments_.Add(&segment);
            return false;
        });
        // Shuffled after the copies are in, so that those of one long stretch do not follow each
        // other in a block.
        Shuffle(targetSegments_, Sim().random);
    }

    SizedList<PathSegment*> targetSegments_;
    int currentPoint_ = 0;
    float oldRange_ = 0;
};
SIMULATION_CLASS(NecromancerTargetTrackWithinRange)

}  // namespace simulation
