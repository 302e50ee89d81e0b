#pragma once

#include "models/core/Model.h"

namespace models {

class DamageModel;

// A filter says which units may be a target, or be hit: those that its comment names. Texts with several entries are
// comma lists.
class FilterModel : public Model {
public:
    DEFINITION(FilterModel, Model)
};

// No unit at all.
class FilterAllModel final : public FilterModel {
public:
    DEFINITION(FilterAllModel, FilterModel)
};

// Only the target of the shot.
class FilterAllExceptTargetModel final : public FilterModel {
public:
    DEFINITION(FilterAllExceptTargetModel, FilterModel)
};

// None before the shot has come to the end of its FollowPathModel.
class FilterCollisionWhileMovingModel final : public FilterModel {
public:
    DEFINITION(FilterCollisionWhileMovingModel, FilterModel)
};

// All but those that are off the track, blown away for instance.
class FilterOfftrackModel final : public FilterModel {
public:
    DEFINITION(FilterOfftrackModel, FilterModel)
};

// Camouflaged ones only.
class FilterOnlyCamoInModel final : public FilterModel {
public:
    DEFINITION(FilterOnlyCamoInModel, FilterModel)
};

// Only those in front of the tower, or of its air unit. Angles are in degrees.
class FilterTargetAngleModel final : public FilterModel {
public:
    DEFINITION(FilterTargetAngleModel, FilterModel)
    float fieldOfView;
    float baseTowerRotationOffset;
};

// The same, in front of the last attack of the tower that has a picture of its own.
class FilterAlternateWeaponTargetAngleModel final : public FilterModel {
public:
    DEFINITION(FilterAlternateWeaponTargetAngleModel, FilterModel)
    float fieldOfView;
    float baseTowerRotationOffset;
};

// All but those that have all of these tags, if the shot does damage of these types.
class FilterQuorbIfDamageTypeModel final : public FilterModel {
public:
    DEFINITION(FilterQuorbIfDamageTypeModel, FilterModel)
    Text tag;
    Text damageType;
    Array<Text> tags;
    bool passThrough;                   // what PassesThrough() said at first; a buff may have changed the damage since
    bool allowOverrideDamageModifiers;  // accepts units for which the shot has a DamageModifierForTagModel
    Array<Text> damageTypes;
    Ref<DamageModel> damageModel;  // the damage of the shot; if absent, damageTypes counts

    bool PassesThrough() const;  // the shot does damage of another type, so no unit is filtered out
    void Built();
};

// All but those that have a glue of this level or a better one.
class FilterGlueLevelModel final : public FilterModel {
public:
    DEFINITION(FilterGlueLevelModel, FilterModel)
    int glueLevel;
};

// All but the camouflaged ones. What sees camouflage switches this off.
class FilterInvisibleModel : public FilterModel {
public:
    DEFINITION(FilterInvisibleModel, FilterModel)
    bool isActive;
    bool ignoreBroadPhase;  // without effect
};

// The same, for attacks that see what other towers see.
class FilterInvisibleSubIntelModel final : public FilterInvisibleModel {
public:
    DEFINITION(FilterInvisibleSubIntelModel, FilterInvisibleModel)
};

// Carriers only.
class FilterRozuModel final : public FilterModel {
public:
    DEFINITION(FilterRozuModel, FilterModel)
    bool flip;  // all but them
};

// All but those that have one of these status effects.
class FilterMutatedTargetModel final : public FilterModel {
public:
    DEFINITION(FilterMutatedTargetModel, FilterModel)
    Text mutationId;
    Array<Text> mutationIds;

    void Built();
};

// The same, if the shot does damage of this type.
class FilterMutatedTargetIfDamageIsTypeModel final : public FilterModel {
public:
    DEFINITION(FilterMutatedTargetIfDamageIsTypeModel, FilterModel)
    Text mutationId;
    Array<Text> mutationIds;
    Text damageType;
    Ref<DamageModel> damageModel;

    void Built();
};

// Of effects that replace one another: all but those that have this one or a stronger one.
class FilterOveridingMutatedTargetModel final : public FilterModel {
public:
    DEFINITION(FilterOveridingMutatedTargetModel, FilterModel)
    Text mutationId;                   // without effect
    Array<Text> mutationOverideOrder;  // the strongest first
    Text highestPriorityMutationId;    // this one
    Text defaultMutationId;            // the weakest
};

class FilterOutQuorbModel final : public FilterModel {
public:
    DEFINITION(FilterOutQuorbModel, FilterModel)
    Text quorbId;
};

// All that are in sight.
class FilterOutOffscreenModel final : public FilterModel {
public:
    DEFINITION(FilterOutOffscreenModel, FilterModel)
    bool includeQuorbRadius;  // a part that shows is enough
};

class FilterOutTagModel final : public FilterModel {
public:
    DEFINITION(FilterOutTagModel, FilterModel)
    Text tag;
    Array<Text> disableWhenSupportMutatorIDs;  // SupportRemoveFilterOutTagModel goes by it
};

// Only those with the tag.
class FilterWithTagModel final : public FilterModel {
public:
    DEFINITION(FilterWithTagModel, FilterModel)
    bool rozuTag;  // these four say which of the common tags the tag is, if any
    bool camoTag;
    bool growTag;
    bool fortifiedTag;
    Text tag;
    bool inclusive;  // in spite of its name: only those without it

    void Built();
};

// Only those with one of the tags.
class FilterWithTagsModel final : public FilterModel {
public:
    DEFINITION(FilterWithTagsModel, FilterModel)
    Array<Text> tags;
    bool inclusive;  // in spite of its name: only those with none of them
};

// Any, with this chance.
class FilterWithChanceModel final : public FilterModel {
public:
    DEFINITION(FilterWithChanceModel, FilterModel)
    float filterChance;
};

// Only those that are immune to this type of damage.
class FilterWithImmunityModel final : public FilterModel {
public:
    DEFINITION(FilterWithImmunityModel, FilterModel)
    Text damageType;
};

}  // namespace models
