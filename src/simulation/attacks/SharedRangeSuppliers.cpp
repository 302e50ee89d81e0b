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
    void State(MatchState& state) { state.Add("gridChanged", gridChanged_); }

protected:
    virtual bool IsSharedRangeEnabled() const = 0;
    void GetSharedTargets(const TargetType& type, TargetCallback callback);

private:
    static constexpr float kGlobalRange = 999;  // attacks that reach further see all of the track
    static constexpr float kWholeTrack = 99999;

    void OnGridChanged();
    void LookOverWholeTrack();
    void GetSharedSegments(const Attack::PathSegments& wholeTrack, Attack::PathSegments& shared) const;

    bool gridChanged_ = true;
    bool hasLookedOverTrack_ = false;
    Attack::PathSegments wholeTrack_;  // what this tower has a clear line to, however far away
};
SIMULATION_CLASS(TargetSupplierSharedRange)

void TargetSupplierSharedRange::OnInitialise() {
    Sim().sharedTowerGrid->OnGridChanged.Add(Bind<&TargetSupplierSharedRange::OnGridChanged>(this));
}

void TargetSupplierSharedRange::OnDestroy() {
    Sim().sharedTowerGrid->OnGridChanged.Remove(Bind<&TargetSupplierSharedRange::OnGridChanged>(this));
}

void TargetSupplierSharedRange::OnGridChanged() {
    if (IsSharedRangeEnabled()) gridChanged_ = true;
}

void TargetSupplierSharedRange::ThrowCacheUpdated(bool towerMovedOrMapBlockersChanged) {
    if (towerMovedOrMapBlockersChanged) LookOverWholeTrack();
    gridChanged_ = true;  // the attack sees by itself again
}

void TargetSupplierSharedRange::LookOverWholeTrack() {
    attack->GetPathSegmentsInRange(kWholeTrack, wholeTrack_);
    hasLookedOverTrack_ = true;
}

void TargetSupplierSharedRange::GetSharedSegments(const Attack::PathSegments& wholeTrack,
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
    if (!IsSharedRangeEnabled() || !gridChanged_) return attack->SeesUnit();
    const ScratchList<PathSegmentInRange> wholeTrack, shared;
    if (!hasLookedOverTrack_) attack->GetPathSegmentsInRange(kWholeTrack, *wholeTrack);
    GetSharedSegments(hasLookedOverTrack_ ? wholeTrack_ : *wholeTrack, *shared);
    return attack->SeesUnitThroughOthers(*shared);
}

void TargetSupplierSharedRange::GetSharedTargets(const TargetType& type, TargetCallback callback) {
    if (IsSharedRangeEnabled() && gridChanged_) {
        if (!hasLookedOverTrack_) LookOverWholeTrack();
        attack->usingSharedRange = true;
        const ScratchList<PathSegmentInRange> shared;
        GetSharedSegments(wholeTrack_, *shared);
        attack->SetVisiblePathSegments(*shared);
        gridChanged_ = false;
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
SHARED_RANGE(TargetStrongSharedRange,
             GetSorted([&](TargetCallback each) { GetSharedTargets(TargetType::first, each); }, ByDanger(), callback))

}  // namespace simulation
