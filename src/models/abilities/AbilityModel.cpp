/*
 * Registers the fields of ability definitions and keeps their derived values in step. The setters
 * write seconds and ticks together. Built works out the icon flag and puts the buff indicator
 * under the model as a child, where GetBuffIndicatorModel finds it.
 */
#include "models/abilities/AbilityModel.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "util/Constants.h"

namespace models {

DEFINE_MODEL(AbilityModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities") {
    f.RunsOnOwnEntity();
    FIELDS(displayName, description, icon, behaviors, activateOnPreLeak, activateOnLeak, addedViaUpgrade,
           cooldownFrames, livesCost, activationSoundId, maxActivationsPerRound, animation, animationOffsetFrames,
           enabled, canActivateBetweenRounds, resetCooldownOnTierUpgrade, disabledByAnotherTower, activateOnLivesLost,
           sharedCooldown, cooldownSpeedScale, animationOffset, cooldown);
    f.Children({behaviors});
    f.Ticks(animationOffsetFrames, animationOffset);
    f.Ticks(cooldownFrames, cooldown);
}

void AbilityModel::SetCooldown(float seconds) {
    cooldown = seconds;
    cooldownFrames = SecondsToTicks(seconds);
}

void AbilityModel::SetAnimationOffset(float seconds) {
    animationOffset = seconds;
    animationOffsetFrames = SecondsToTicks(seconds);
}

// Capped from above only, as a scale near 1 would bring the divisor 1 - scale close to 0. A
// negative one passes: -0.25 recharges 1 / 1.25 = 0.8 times as fast.
void AbilityModel::SetCooldownSpeedScale(float scale) {
    cooldownSpeedScale = Min(scale, Constants::maxAbilityCooldownSpeedScale);
}

DEFINE_MODEL(AbilityBehaviorModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities") { f.Abstract(); }

DEFINE_MODEL(AbilityBehaviorBuffModel, "Assets.Scripts.Models.Towers.Behaviors.Abilities") {
    f.Abstract();
    FIELDS(showBuffIcon, isGlobal, buffLocsName, buffIconName);
    f.Computes({showBuffIcon});
}

void AbilityBehaviorBuffModel::Built() {
    showBuffIcon = buffLocsName != "";  // an absent name shows an icon without anything on it
    if (showBuffIcon && buffLocsName)
        AddChildDependant(BuffIndicatorModel::Of(buffIconName, buffLocsName, isGlobal).Get());
}

// Built adds no indicator for an absent name, so there may be none to find even though
// showBuffIcon is true.
BuffIndicatorModel* AbilityBehaviorBuffModel::GetBuffIndicatorModel() const { return GetChild<BuffIndicatorModel>(); }

}  // namespace models
