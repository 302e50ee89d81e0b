#pragma once

#include "models/attacks/TargetSupplierModels.h"

// Ways to aim at a place: a point of the track, a random one, the pointer, one that the player sets.
namespace models {

// ---- points of the track --------------------------------------------------------------------------------------------

// The places on the track within range, one after the other.
class TargetTrackModel final : public SelectableTargetSupplier<TargetTrackModel> {
public:
    DEFINITION(TargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "Track";
    bool isSelectable;
    float maxOffset;  // how far beside them a shot may be aimed
};

// Always the nearest place on the track.
class CloseTargetTrackModel final : public SelectableTargetSupplier<CloseTargetTrackModel> {
public:
    DEFINITION(CloseTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "CloseTrack";
    float radius;  // without effect
    bool isSelectable;
    float maxOffset;
};

// Always the farthest place on the track within range.
class FarTargetTrackModel final : public SelectableTargetSupplier<FarTargetTrackModel> {
public:
    DEFINITION(FarTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "FarTrack";
    float radius;  // without effect, as donutRadius
    bool isSelectable;
    float maxOffset;
    float donutRadius;
};

// Just before the first unit that is still to pass, on each track in turn.
class SmartTargetTrackModel final : public SelectableTargetSupplier<SmartTargetTrackModel> {
public:
    DEFINITION(SmartTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "SmartTrack";
    float radius;  // without effect
    bool isSelectable;
    float maxOffset;
};

// The same as TargetTrackModel, with a maxOffset of 6.
class RandomTargetTrackModel final : public SelectableTargetSupplier<RandomTargetTrackModel> {
public:
    DEFINITION(RandomTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "RandomTargetTrack";
    bool isSelectable;
};

// Where the tower's first attack aims; if that has no target, at the track.
class TargetTrackOrDefaultModel final : public SelectableTargetSupplier<TargetTrackOrDefaultModel> {
public:
    DEFINITION(TargetTrackOrDefaultModel, TargetSupplierModel)
    static constexpr const char* kMode = "TrackOrDefault";
    float radius;  // without effect, as useTowerRange
    bool isSelectable;
    bool useTowerRange;
};

// The target that the player chose for the tower (First, Last...).
class TargetTrackOrDefaultAcidPoolModel final : public SelectableTargetSupplier<TargetTrackOrDefaultAcidPoolModel> {
public:
    DEFINITION(TargetTrackOrDefaultAcidPoolModel, TargetSupplierModel)
    static constexpr const char* kMode = "TrackOrDefaultAcidPool";
    float radius;  // without effect, as useTowerRange
    bool isSelectable;
    bool useTowerRange;
    bool isActive;  // if there is none, at the track
};

// The places on the track within range, one after the other.
class NecromancerTargetTrackWithinRangeModel final
    : public SelectableTargetSupplier<NecromancerTargetTrackWithinRangeModel> {
public:
    DEFINITION(NecromancerTargetTrackWithinRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetTrackWithinRange";
    bool isSelectable;
};

// Beside the place on the track where another attack of the tower aims.
class OffsetToTrackTargetModel final : public SelectableTargetSupplier<OffsetToTrackTargetModel> {
public:
    DEFINITION(OffsetToTrackTargetModel, TargetSupplierModel)
    static constexpr const char* kMode = "OffsetTrack";
    float trackOffset;             // sideways from the track
    Ref<AttackModel> attackModel;  // that attack; it needs a targetProvider
    bool isSelectable;
};

// ---- other places ---------------------------------------------------------------------------------------------------

// A random point around the tower.
class RandomPositionBasicModel final : public TargetSupplierModel {
public:
    DEFINITION(RandomPositionBasicModel, TargetSupplierModel)
    float minRadius;
    float maxRadius;
    float mapBorder;  // the point stays this far from the map's edge

    Text GetName() const override { return "RandomPositionBasic"; }
};

// A place around the tower where something can stand, if there is one. Each shot goes to the next.
class RandomPositionModel final : public SelectableTargetSupplier<RandomPositionModel> {
public:
    DEFINITION(RandomPositionModel, TargetSupplierModel)
    static constexpr const char* kMode = "RandomPosition";
    float minDistance;
    float maxDistance;
    float targetRadius;         // of what has to fit there
    float targetRadiusSquared;  // without effect
    bool isSelectable;
    float pointDistance;        // from one place to the next
    bool dontUseTowerPosition;  // without effect, as useInverted
    Text areaType;              // the ground that it needs: "land", "water"
    bool useInverted;
    bool ignoreTerrain;              // there is never a target then
    float randomOffset;              // by which a shot may miss the place
    float idealDistanceWithinTrack;  // above 0: only places with track as near as this
};

// Where the player clicked last.
class TargetPointerModel final : public SelectableTargetSupplier<TargetPointerModel> {
public:
    DEFINITION(TargetPointerModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetPointer";
    bool isSelectable;
};

// The opposite of what the player chose: Last in place of First, Strong in place of Close.
class TargetOppositeModel final : public SelectableTargetSupplier<TargetOppositeModel> {
public:
    DEFINITION(TargetOppositeModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetOpposite";
    bool isSelectable;
};

// A tower with two hands aims with one as the player chose and with the other at the opposite. The target on the left
// is for this one.
class TargetLeftHandModel final : public SelectableTargetSupplier<TargetLeftHandModel> {
public:
    DEFINITION(TargetLeftHandModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetLeftHand";
    bool isSelectable;
};

// The target on the right.
class TargetRightHandModel final : public SelectableTargetSupplier<TargetRightHandModel> {
public:
    DEFINITION(TargetRightHandModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetRightHand";
    bool isSelectable;
};

// Chosen while the tower is under water: its other attacks have no target then.
class SubmergedTargetModel final : public SelectableTargetSupplier<SubmergedTargetModel> {
public:
    DEFINITION(SubmergedTargetModel, TargetSupplierModel)
    static constexpr const char* kMode = "Submerge";
    bool isSelectable;
};

// The player picks a point, for the first time when the tower is placed.
class TargetSelectedPointModel : public SelectableTargetSupplier<TargetSelectedPointModel> {
public:
    DEFINITION(TargetSelectedPointModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetSelectedPoint";
    bool isSelectable;
    Text display;  // marks the point
    float scale;

    bool GetIsActionable() const override { return true; }
    bool ActionsOnCreate() const override { return true; }
};

// The same for several towers of a kind, which fire one after the other.
class TargetStaggeredShotsModel final : public TargetSelectedPointModel {
public:
    DEFINITION(TargetStaggeredShotsModel, TargetSelectedPointModel)
    Text filterTower;  // base id of these towers

    Text GetName() const override { return "Staggered"; }
    bool ActionsOnCreate() const override { return false; }  // a new tower is not asked for a second point
    void FixedValues();
};

// The place that FindDeploymentLocationModel has found.
class UsePresetTargetModel final : public TargetSupplierModel {
public:
    DEFINITION(UsePresetTargetModel, TargetSupplierModel)
    Text GetName() const override { return "UsePresetTarget"; }
};

}  // namespace models
