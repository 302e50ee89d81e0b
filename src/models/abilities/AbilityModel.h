#pragma once

#include "models/towers/TowerModel.h"

namespace models {

class BuffIndicatorModel;

// A power of a tower: a button that recharges, or one that goes off by itself. Its behaviours do the work.
class AbilityModel final : public TowerBehaviorModel {
public:
    DEFINITION(AbilityModel, TowerBehaviorModel)
    Text displayName;  // its texts are "NAME Ability" and "NAME Ability Description"; sharedCooldown goes by it
    Text description;
    Text icon;
    Array<Model> behaviors;
    bool activateOnPreLeak;  // by itself, before a leak costs lives
    bool activateOnLeak;     // by itself, after a leak
    Text addedViaUpgrade;    // the upgrade that brought it, for the statistics
    int cooldownFrames;
    int livesCost;
    Text activationSoundId;
    int maxActivationsPerRound;  // below 1: no limit
    int animation;
    int animationOffsetFrames;  // how long the animation is held
    bool enabled;
    bool canActivateBetweenRounds;
    bool resetCooldownOnTierUpgrade;  // an upgrade of the tower starts it anew
    bool disabledByAnotherTower;      // set by DelayedShutoffModel
    bool activateOnLivesLost;         // by itself, whenever lives are lost
    bool sharedCooldown;              // one activation makes all abilities of this name recharge, on all towers
    float cooldownSpeedScale;         // 0.2 recharges 1 / (1 - 0.2) times as fast
    float animationOffset;            // seconds; SetAnimationOffset and SetCooldown keep the ticks in step
    float cooldown;

    void SetCooldown(float seconds);
    void SetAnimationOffset(float seconds);
    void SetCooldownSpeedScale(float scale);  // capped, unlike the value that a definition is made with
    bool IsPassive() const { return activateOnLeak || activateOnPreLeak || activateOnLivesLost; }
};

// What an ability does. A duration of these classes counts from the activation.
class AbilityBehaviorModel : public Model {
public:
    DEFINITION(AbilityBehaviorModel, Model)
};

// One that shows an icon on the towers it buffs.
class AbilityBehaviorBuffModel : public AbilityBehaviorModel {
public:
    DEFINITION(AbilityBehaviorBuffModel, AbilityBehaviorModel)
    bool showBuffIcon;
    bool isGlobal;
    Text buffLocsName;
    Text buffIconName;

    BuffIndicatorModel* GetBuffIndicatorModel() const;

    void Built();
};

}  // namespace models
