#pragma once

#include "models/core/Model.h"

namespace models {

class DamageModel;

// Decides whether a unit may be a target. Texts with several entries are comma lists.
class FilterModel : public Model {
public:
    DEFINITION(FilterModel, Model)
};

class FilterAllModel final : public FilterModel {
public:
    DEFINITION(FilterAllModel, FilterModel)
};

class FilterAllExceptTargetModel final : public FilterModel {
public:
    DEFINITION(FilterAllExceptTargetModel, FilterModel)
};

class FilterCollisionWhileMovingModel final : public FilterModel {
public:
    DEFINITION(FilterCollisionWhileMovingModel, FilterModel)
};

class FilterOfftrackModel final : public FilterModel {
public:
    DEFINITION(FilterOfftrackModel, FilterModel)
};

class FilterOnlyCamoInModel final : public FilterModel {
public:
    DEFINITION(FilterOnlyCamoInModel, FilterModel)
};

// A cone in front of the tower, in degrees.
class FilterTargetAngleModel final : public FilterModel {
public:
    DEFINITION(FilterTargetAngleModel, FilterModel)
    float fieldOfView;
    float baseTowerRotationOffset;
};

class FilterAlternateWeaponTargetAngleModel final : public FilterModel {
public:
    DEFINITION(FilterAlternateWeaponTargetAngleModel, FilterModel)
    float fieldOfView;
    float baseTowerRotationOffset;
};

class FilterQuorbIfDamageTypeModel final : public FilterModel {
public:
    DEFINITION(FilterQuorbIfDamageTypeModel, FilterModel)
    Text tag;
    Text damageType;
    Array<Text> tags;
    bool passThrough;  // as it was built; a buff may have changed the damage since
    bool allowOverrideDamageModifiers;
    Array<Text> damageTypes;
    Ref<DamageModel> damageModel;  // the damage at hand; without it the list above is looked at

    bool PassesThrough() const;  // the damage at hand is of another type, so no unit is filtered out
    void Built();
};

class FilterGlueLevelModel final : public FilterModel {
public:
    DEFINITION(FilterGlueLevelModel, FilterModel)
    int glueLevel;
};

class FilterInvisibleModel : public FilterModel {
public:
    DEFINITION(FilterInvisibleModel, FilterModel)
    bool isActive;
    bool ignoreBroadPhase;
};

class FilterInvisibleSubIntelModel final : public FilterInvisibleModel {
public:
    DEFINITION(FilterInvisibleSubIntelModel, FilterInvisibleModel)
};

class FilterRozuModel final : public FilterModel {
public:
    DEFINITION(FilterRozuModel, FilterModel)
    bool flip;
};

class FilterMutatedTargetModel final : public FilterModel {
public:
    DEFINITION(FilterMutatedTargetModel, FilterModel)
    Text mutationId;
    Array<Text> mutationIds;

    void Built();
};

class FilterMutatedTargetIfDamageIsTypeModel final : public FilterModel {
public:
    DEFINITION(FilterMutatedTargetIfDamageIsTypeModel, FilterModel)
    Text mutationId;
    Array<Text> mutationIds;
    Text damageType;
    Ref<DamageModel> damageModel;

    void Built();
};

class FilterOveridingMutatedTargetModel final : public FilterModel {
public:
    DEFINITION(FilterOveridingMutatedTargetModel, FilterModel)
    Text mutationId;  // in the stored data only; nothing reads it
    Array<Text> mutationOverideOrder;
    Text highestPriorityMutationId;
    Text defaultMutationId;
};

class FilterOutQuorbModel final : public FilterModel {
public:
    DEFINITION(FilterOutQuorbModel, FilterModel)
    Text quorbId;
};

class FilterOutOffscreenModel final : public FilterModel {
public:
    DEFINITION(FilterOutOffscreenModel, FilterModel)
    bool includeQuorbRadius;
};

class FilterOutTagModel final : public FilterModel {
public:
    DEFINITION(FilterOutTagModel, FilterModel)
    Text tag;
    Array<Text> disableWhenSupportMutatorIDs;
};

class FilterWithTagModel final : public FilterModel {
public:
    DEFINITION(FilterWithTagModel, FilterModel)
    bool rozuTag;  // these four say which of the common tags the tag is, if any
    bool camoTag;
    bool growTag;
    bool fortifiedTag;
    Text tag;
    bool inclusive;

    void Built();
};

class FilterWithTagsModel final : public FilterModel {
public:
    DEFINITION(FilterWithTagsModel, FilterModel)
    Array<Text> tags;
    bool inclusive;
};

class FilterWithChanceModel final : public FilterModel {
public:
    DEFINITION(FilterWithChanceModel, FilterModel)
    float filterChance;
};

class FilterWithImmunityModel final : public FilterModel {
public:
    DEFINITION(FilterWithImmunityModel, FilterModel)
    Text damageType;
};

}  // namespace models
