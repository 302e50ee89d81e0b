#pragma once

#include "models/core/Model.h"

namespace models {

class ApplyModModel;
class CollisionGroupModel;
class DamageStateModel;
class DamageTypeImunityModel;
class EffectModel;
class GameModel;

// The names of these are the values of QuorbModel::overlayClass.
enum class OverlayClass : std::int32_t { red, blue, green, yellow, pink, white };

// One type of enemy unit. Ids of variants are the base id followed by "Regrow", "Fortified" and "Camo", in this order.
class QuorbModel final : public Model {
public:
    DEFINITION(QuorbModel, Model)
    Text id;
    Text baseId;
    Text display;
    Text icon;
    Text overlayClass;  // finds the overlays of status effects; growing units add "Regrow"
    Array<Text> tags;
    Array<Model> behaviors;
    Array<ApplyModModel> mods;
    Array<DamageStateModel> damageDisplayStates;
    Ref<CollisionGroupModel> collisionGroup;  // absent for a plain circle
    Array<DamageTypeImunityModel> damageTypeImmunities;
    Array<EffectModel> depletionEffects;  // shown when a shot that cannot harm the unit is used up on it
    bool rotate;                          // without effect
    bool isRozu;                          // it is a carrier
    bool isCamo;
    bool isGrow;
    bool isFortified;
    bool hasChildrenWithDifferentTotalHealths;
    bool isInvulnerable;
    bool distributeDamageToChildren;  // what a hit does beyond its own health goes on into its children
    bool rotateToFollowPath;
    float storedZur;     // GetTotalLeakDamage, -1 until asked for
    float storedLayers;  // GetTotalLayers, likewise
    float radius;
    float danger;  // the strongest unit is the one with the highest
    float speedFrames;
    float maxHealth;
    float leakDamage;  // lives, without those of its children
    int layerNumber;   // counted from the last one that can come out of it
    float speed;       // units of the map per second; SetSpeed keeps the distance per tick in step
    bool updateChildQuorbModels;
    List<QuorbModel> childQuorbModels;

    void SetSpeed(float perSecond);
    bool IsBase() const { return !isCamo && !isGrow && !isFortified; }
    bool HasTag(Text tagToFind) const { return tags.Contains(tagToFind); }
    bool HasTags(const Array<Text>& checkTags) const;  // all of them
    bool EmptyIntersection(const Array<Text>& tagArray) const;

    // Over the whole family below a type. A child type that comes twice counts twice.
    float GetTotalLeakDamage(const GameModel& model);
    float GetTotalLayers(const GameModel& model);
    void ResetStoredZur() { storedZur = -1; }

    // What a unit of this type turns into when popped. The list is rebuilt in place, so don't hold on to it.
    const List<QuorbModel>& GetChildQuorbModels(const GameModel& model);
    void UpdateChildQuorbModels() { updateChildQuorbModels = true; }

    void StartValues();
    void FixedValues() { name = id; }
    void Built() { SetSpeed(speed); }
};

}  // namespace models
