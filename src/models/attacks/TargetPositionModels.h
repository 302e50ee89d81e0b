#pragma once

#include "models/attacks/TargetSupplierModels.h"

// Modes that aim at a place: a point of the track, a random one, the pointer, one that the player sets.
namespace models {

// ---- points of the track --------------------------------------------------------------------------------------------

class TargetTrackModel final : public SelectableTargetSupplier<TargetTrackModel> {
public:
    DEFINITION(TargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "Track";
    bool isSelectable;
    float maxOffset;
};

class CloseTargetTrackModel final : public SelectableTargetSupplier<CloseTargetTrackModel> {
public:
    DEFINITION(CloseTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "CloseTrack";
    float radius;
    bool isSelectable;
    float maxOffset;
};

class FarTargetTrackModel final : public SelectableTargetSupplier<FarTargetTrackModel> {
public:
    DEFINITION(FarTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "FarTrack";
    float radius;
    bool isSelectable;
    float maxOffset;
    float donutRadius;
};

class SmartTargetTrackModel final : public SelectableTargetSupplier<SmartTargetTrackModel> {
public:
    DEFINITION(SmartTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "SmartTrack";
    float radius;
    bool isSelectable;
    float maxOffset;
};

class RandomTargetTrackModel final : public SelectableTargetSupplier<RandomTargetTrackModel> {
public:
    DEFINITION(RandomTargetTrackModel, TargetSupplierModel)
    static constexpr const char* kMode = "RandomTargetTrack";
    bool isSelectable;
};

class TargetTrackOrDefaultModel final : public SelectableTargetSupplier<TargetTrackOrDefaultModel> {
public:
    DEFINITION(TargetTrackOrDefaultModel, TargetSupplierModel)
    static constexpr const char* kMode = "TrackOrDefault";
    float radius;
    bool isSelectable;
    bool useTowerRange;
};

class TargetTrackOrDefaultAcidPoolModel final : public SelectableTargetSupplier<TargetTrackOrDefaultAcidPoolModel> {
public:
    DEFINITION(TargetTrackOrDefaultAcidPoolModel, TargetSupplierModel)
    static constexpr const char* kMode = "TrackOrDefaultAcidPool";
    float radius;
    bool isSelectable;
    bool useTowerRange;
    bool isActive;
};

class NecromancerTargetTrackWithinRangeModel final
    : public SelectableTargetSupplier<NecromancerTargetTrackWithinRangeModel> {
public:
    DEFINITION(NecromancerTargetTrackWithinRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetTrackWithinRange";
    bool isSelectable;
};

class OffsetToTrackTargetModel final : public SelectableTargetSupplier<OffsetToTrackTargetModel> {
public:
    DEFINITION(OffsetToTrackTargetModel, TargetSupplierModel)
    static constexpr const char* kMode = "OffsetTrack";
    float trackOffset;             // sideways from the track
    Ref<AttackModel> attackModel;  // whose fixed provider names the mode that finds the targets
    bool isSelectable;
};

// ---- other places ---------------------------------------------------------------------------------------------------

class RandomPositionBasicModel final : public TargetSupplierModel {
public:
    DEFINITION(RandomPositionBasicModel, TargetSupplierModel)
    float minRadius;
    float maxRadius;
    float mapBorder;  // the point stays this far from the map's edge

    Text GetName() const override { return "RandomPositionBasic"; }
};

class RandomPositionModel final : public SelectableTargetSupplier<RandomPositionModel> {
public:
    DEFINITION(RandomPositionModel, TargetSupplierModel)
    static constexpr const char* kMode = "RandomPosition";
    float minDistance;
    float maxDistance;
    float targetRadius;
    float targetRadiusSquared;  // as stored; never worked out
    bool isSelectable;
    float pointDistance;
    bool dontUseTowerPosition;
    Text areaType;  // kind of map area that the point lies in
    bool useInverted;
    bool ignoreTerrain;
    float randomOffset;
    float idealDistanceWithinTrack;  // above 0: there is track within this distance of the point
};

class TargetPointerModel final : public SelectableTargetSupplier<TargetPointerModel> {
public:
    DEFINITION(TargetPointerModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetPointer";
    bool isSelectable;
};

class TargetOppositeModel final : public SelectableTargetSupplier<TargetOppositeModel> {
public:
    DEFINITION(TargetOppositeModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetOpposite";
    bool isSelectable;
};

class TargetLeftHandModel final : public SelectableTargetSupplier<TargetLeftHandModel> {
public:
    DEFINITION(TargetLeftHandModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetLeftHand";
    bool isSelectable;
};

class TargetRightHandModel final : public SelectableTargetSupplier<TargetRightHandModel> {
public:
    DEFINITION(TargetRightHandModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetRightHand";
    bool isSelectable;
};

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

class TargetStaggeredShotsModel final : public TargetSelectedPointModel {
public:
    DEFINITION(TargetStaggeredShotsModel, TargetSelectedPointModel)
    Text filterTower;  // base id of the towers that take turns

    Text GetName() const override { return "Staggered"; }
    bool ActionsOnCreate() const override { return false; }  // a new tower is not asked for a second point
    void FixedValues();
};

class UsePresetTargetModel final : public TargetSupplierModel {
public:
    DEFINITION(UsePresetTargetModel, TargetSupplierModel)
    Text GetName() const override { return "UsePresetTarget"; }
};

}  // namespace models
