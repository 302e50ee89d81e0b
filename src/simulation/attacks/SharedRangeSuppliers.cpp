#include "simulation/attacks/TargetSupplier.h"
#include "simulation/objects/MatchState.h"
#include "simulation/match/Simulation.h"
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
    virtual bool IsSharedRangeEnabled() const = 0;
    void GetSharedTargets(const TargetType& type, TargetCallback callback);

private:
    static constexpr float kGlobalRange = 999;  // attacks that reach further see all of the track
    static constexpr float kWholeTrack = 99999;

    void OnGridChanged();
    void GenerateTowerFullSightGrid();
    void PressTheGridsTogether(const Attack::PathSegments& wholeTrack, Attack::PathSegments& shared) const;

    bool sharedTowerGridChanged_ = true;
    bool towerFullSightGridInitialized_ = false;
    Attack::PathSegments towerFullSightPathSegments_;  // what this tower has a clear line to, however far away
};
SIMULATION_CLASS(TargetSupplierSharedRange)

void TargetSupplierSharedRange::OnInitialise() {
    Sim().sharedTowerGrid->OnGridChanged.Add(Bind<&TargetSupplierSharedRange::OnGridChanged>(this));
}

void TargetSupplierSharedRange::OnDestroy() {
    Sim().sharedTowerGrid->OnGridChanged.Remove(Bind<&TargetSupplierSharedRange::OnGridChanged>(this));
}

void TargetSupplierSharedRange::OnGridChanged() {
    if (IsSharedRangeEnabled()) sharedTowerGridChanged_ = true;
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

void TargetSupplierSharedRange::PressTheGridsTogether(const Attack::PathSegments& wholeTrack,
                                                      Attack::PathSegments& shared) const {
    const SharedTowerGrid::Coverage& grid = Sim().sharedTowerGrid->GetSharedTowerPathSegments();
    const bool isGlobal = attack->Definition().range > kGlobalRange;
    for (const PathSegmentInRange& own : wholeTrack) {
        const auto* others = grid.Find(own.segment);
        bool inRange = false, isSeen = false, canSeeCamo = false;
        if (others) {
            for (const PathSegmentInRange& seen : *others) {
                inRange |= seen.inRange;
                isSeen |= seen.inRange && seen.lineOfSight;
                canSeeCamo |= seen.inRange && seen.lineOfSight && seen.canSeeCamo;
            }
        }
        if (isGlobal) shared.Add({own.segment, true, canSeeCamo, true});
        else if (others && !others->empty()) shared.Add({own.segment, inRange, canSeeCamo, own.lineOfSight && isSeen});
    }
}

bool TargetSupplierSharedRange::CanHaveTarget() const {
    if (!IsSharedRangeEnabled() || !sharedTowerGridChanged_) return attack->SeesUnit();
    const ScratchList<PathSegmentInRange> wholeTrack, shared;
    if (!towerFullSightGridInitialized_) attack->GetPathSegmentsInRange(kWholeTrack, *wholeTrack);
    PressTheGridsTogether(towerFullSightGridInitialized_ ? towerFullSightPathSegments_ : *wholeTrack, *shared);
    return attack->SeesUnitThroughOthers(*shared);
}

void TargetSupplierSharedRange::GetSharedTargets(const TargetType& type, TargetCallback callback) {
    if (IsSharedRangeEnabled() && sharedTowerGridChanged_) {
        if (!towerFullSightGridInitialized_) GenerateTowerFullSightGrid();
        attack->usingSharedRange = true;
        const ScratchList<PathSegmentInRange> shared;
        PressTheGridsTogether(towerFullSightPathSegments_, *shared);
        attack->SetVisiblePathSegments(*shared);
        sharedTowerGridChanged_ = false;
    }
    attack->GetVisibleTargets(type, callback);
}

#define SHARED_RANGE(Self, ...)                                                                  \
    class Self final : public TargetSupplierSharedRange {                                        \
    public:                                                                                      \
        RUNS(Self, TargetSupplierSharedRange, Self##Model)                                       \
        void GetTargets(TargetCallback callback) override { __VA_ARGS__; }                       \
                                                                                                 \
    protected:                                                                                   \
        bool IsSharedRangeEnabled() const override { return Definition().isSharedRangeEnabled; } \
    };                                                                                           \
    SIMULATION_CLASS(Self)

SHARED_RANGE(TargetFirstSharedRange, GetSharedTargets(TargetType::first, callback))
SHARED_RANGE(TargetLastSharedRange, GetSharedTargets(TargetType::last, callback))
SHARED_RANGE(TargetCloseSharedRange, GetSharedTargets(TargetType::close, callback))
SHARED_RANGE(TargetStrongSharedRange, GetSorted([&](TargetCallback each) { GetSharedTargets(TargetType::first, each); },
                                                &OrderByStrong, callback))

}  // namespace simulation
