#pragma once

#include "models/towers/TowerModel.h"

namespace models {

class BuffIndicatorModel;

// A power of a tower: a button that recharges, or one that goes off by itself. Its behaviours do the work.
class AbilityModel final : public TowerBehaviorModel {
public:
    DEFINITION(AbilityModel, TowerBehaviorModel)
    Text displayName;  // ties abilities with sharedCooldown together
    Text description;
    Text icon;
    Array<Model> behaviors;
    bool activateOnPreLeak;  // when a leak is about to cost lives
    bool activateOnLeak;     // when it has
    Text addedViaUpgrade;
    int cooldownFrames;
    int livesCost;
    Text activationSoundId;
    int maxActivationsPerRound;  // below 1: no limit
    int animation;
    int animationOffsetFrames;  // how long the animation is held
    bool enabled;               // offered to the player
    bool canActivateBetweenRounds;
    bool resetCooldownOnTierUpgrade;
    bool disabledByAnotherTower;
    bool activateOnLivesLost;  // for whatever reason
    bool sharedCooldown;       // recharging spreads to the abilities of the same displayName on other towers
    float cooldownSpeedScale;  // recharges 1 / (1 - scale) ticks a tick
    float animationOffset;     // seconds; SetAnimationOffset and SetCooldown keep the ticks in step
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
