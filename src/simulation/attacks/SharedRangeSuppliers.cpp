#include "simulation/attacks/TargetSupplier.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/rules/SharedTowerGrid.h"

// The four common modes for attacks that aim at what other towers see.
namespace simulation {

// In place of the stretches of track that the attack sees by itself it gives it those of the shared grid.
class TargetSupplierSharedRange : public TargetSupplier {
public:
    SIMULATED(TargetSupplierSharedRange, TargetSupplier)

    void ThrowCacheUpdated(bool towerMovedOrMapBlockersChanged) override;
    bool CanHaveTarget() const override;

    void OnInitialise();
    void OnDestroy();
    void State(MatchState& state) { state.Add("gridChanged", sharedTowerGridChanged_); }

protected:
    virtual bool SharedTargettingEnabled() const = 0;
    void GetSharedTargets(const TargetType& type, TargetCallback callback);

private:
    static constexpr float kGlobalRange = 999;  // attacks that reach further see all of the track
    static constexpr float kWholeTrack = 99999;

    void OnGridChanged();
    void GenerateTowerFullSightGrid();
    void GetSharedSegments(const Attack::PathSegments& wholeTrack, Attack::PathSegments& pressed) const;

    bool sharedTowerGridChanged_ = true;
    bool towerFullSightGridInitialized_ = false;
    Attack::PathSegments towerFullSightPathSegments_;  // what this tower has a clear line to, however far away
};
SIMULATION_CLASS(TargetSupplierSharedRange)

void TargetSupplierSharedRange::OnInitialise() {
    Sim().sharedTowerGrid->OnGridChanged.Add<&TargetSupplierSharedRange::OnGridChanged>(this);
}

void TargetSupplierSharedRange::OnDestroy() {
    Sim().sharedTowerGrid->OnGridChanged.Remove<&TargetSupplierSharedRange::OnGridChanged>(this);
}

void TargetSupplierSharedRange::OnGridChanged() {
    if (SharedTargettingEnabled()) sharedTowerGridChanged_ = true;
}

void TargetSupplierSharedRange::ThrowCacheUpdated(bool towerMovedOrMapBlockersChanged) {
    if (towerMovedOrMapBlockersChanged) towerFullSightGridInitialized_ = false;
    sharedTowerGridChanged_ = true;  // the attack sees by itself again
}

// Only when it is needed: every buff renews what an attack sees, and of its four modes one at most is in use.
void TargetSupplierSharedRange::GenerateTowerFullSightGrid() {
    attack->GetPathSegmentsInRange(kWholeTrack, towerFullSightPathSegments_);
    towerFullSightGridInitialized_ = true;
}

// What the towers of the grid make of one stretch, all taken together.
static PathSegmentInRange SeenByOthers(const SharedTowerGrid::Coverage& sharedSegments, PathSegment* segment) {
    PathSegmentInRange together{segment, false, false, false};
    const auto* others = sharedSegments.Find(segment);
    if (!others) return together;
    for (const PathSegmentInRange& seen : *others) {
        together.inRange |= seen.inRange;
        together.lineOfSight |= seen.inRange && seen.lineOfSight;
        together.canSeeCamo |= seen.inRange && seen.lineOfSight && seen.canSeeCamo;
    }
    return together;
}

// It reaches everything by itself, and needs the others only to see through camouflage.
static void GenerateSharedCamoGlobalGrid(const SharedTowerGrid::Coverage& sharedSegments,
                                         const Attack::PathSegments& wholeTrack, Attack::PathSegments& pressed) {
    for (const PathSegmentInRange& own : wholeTrack)
        pressed.Add({own.segment, true, SeenByOthers(sharedSegments, own.segment).canSeeCamo, true});
}

// What the others cover, where its own line is clear as well.
static void PressTheGridsTogether(const SharedTowerGrid::Coverage& sharedSegments,
                                  const Attack::PathSegments& wholeTrack, Attack::PathSegments& pressed) {
    for (const PathSegmentInRange& own : wholeTrack) {
        const auto* others = sharedSegments.Find(own.segment);
        if (!others || others->empty()) continue;
        PathSegmentInRange seen = SeenByOthers(sharedSegments, own.segment);
        seen.lineOfSight &= own.lineOfSight;
        pressed.Add(seen);
    }
}

void TargetSupplierSharedRange::GetSharedSegments(const Attack::PathSegments& wholeTrack,
                                                  Attack::PathSegments& pressed) const {
    const SharedTowerGrid::Coverage& grid = Sim().sharedTowerGrid->GetSharedTowerPathSegments();
    if (attack->Definition().range > kGlobalRange) GenerateSharedCamoGlobalGrid(grid, wholeTrack, pressed);
    else PressTheGridsTogether(grid, wholeTrack, pressed);
}

bool TargetSupplierSharedRange::CanHaveTarget() const {
    if (!SharedTargettingEnabled() || !sharedTowerGridChanged_) return attack->SeesUnit();
    const ScratchList<PathSegmentInRange> wholeTrack, shared;
    if (!towerFullSightGridInitialized_) attack->GetPathSegmentsInRange(kWholeTrack, *wholeTrack);
    GetSharedSegments(towerFullSightGridInitialized_ ? towerFullSightPathSegments_ : *wholeTrack, *shared);
    return attack->SeesUnitThroughOthers(*shared);
}

void TargetSupplierSharedRange::GetSharedTargets(const TargetType& type, TargetCallback callback) {
    if (SharedTargettingEnabled() && sharedTowerGridChanged_) {
        if (!towerFullSightGridInitialized_) GenerateTowerFullSightGrid();
        attack->usingSharedRange = true;
        const ScratchList<PathSegmentInRange> finalPressedSegments;
        GetSharedSegments(towerFullSightPathSegments_, *finalPressedSegments);
        attack->SetVisiblePathSegments(*finalPressedSegments);
        sharedTowerGridChanged_ = false;
    }
    attack->GetVisibleTargets(type, callback);
}

#define SHARED_RANGE(Self, ...)                                                                     \
    class Self final : public TargetSupplierSharedRange {                                           \
    public:                                                                                         \
        RUNS(Self, TargetSupplierSharedRange, Self##Model)                                          \
        void GetTargets(TargetCallback callback) override { __VA_ARGS__; }                          \
                                                                                                    \
    protected:                                                                                      \
        bool SharedTargettingEnabled() const override { return Definition().isSharedRangeEnabled; } \
    };                                                                                              \
    SIMULATION_CLASS(Self)

SHARED_RANGE(TargetFirstSharedRange, GetSharedTargets(TargetType::first, callback))
SHARED_RANGE(TargetLastSharedRange, GetSharedTargets(TargetType::last, callback))
SHARED_RANGE(TargetCloseSharedRange, GetSharedTargets(TargetType::close, callback))
SHARED_RANGE(TargetStrongSharedRange, GetSorted([&](TargetCallback each) { GetSharedTargets(TargetType::first, each); },
                                                &OrderByStrong, callback))

}  // namespace simulation
