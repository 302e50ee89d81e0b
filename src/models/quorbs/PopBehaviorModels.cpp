/*
 * Describes what a unit leaves behind when it goes, what is seen and heard of it, and how it can
 * be moved off the track. The blocks list fields and how they are treated; the working code is
 * about cash and about the pull towards a tower. RaiseCash is the shared way for mutators to raise
 * a unit's pay, and it goes through SetMultiplier so that the count of multipliers stays in step
 * with their sum. Recalculate derives the times of the pull from its range and speed.
 */
#include "models/quorbs/PopBehaviorModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"

namespace models {

// ---- what a unit leaves behind --------------------------------------------------------------------------------------

DEFINE_MODEL(SpawnChildrenModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(children);
    f.CopiesDeep({children});
    // Two units with separate but equal lists of children count as the same in this respect.
    f.ComparesByContent({children});
    f.NamesUnits({children});
}

DEFINE_MODEL(EmitOnPopModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(projectile, emission, pierceOverride, ignoreSameFrameDegrade);
    f.Children({emission, projectile});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(UnstableConcoctionSplashModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(layerIDs, quorbDamages, rozuDamagePercent);
    f.CopiesDeep({layerIDs, quorbDamages});
    // Differences in layerIDs, quorbDamages or rozuDamagePercent do not show up when two of these
    // are compared.
    f.AlwaysEqual();
}

// Neither field is listed in the FIELDS of this type, so the values come from here and not from
// its settings.
void UnstableConcoctionSplashModel::FixedValues() {
    pierceOverride = -1;
    ignoreSameFrameDegrade = false;
}

DEFINE_MODEL(EmitOnDestroyModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(projectile, emission);
    f.Children({projectile});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(CarryProjectileModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(projectile, emission);
    f.Children({projectile, emission});
    // Two of these that differ in their tower alone still count as equal.
    f.ComparesNot({tower});
    f.Requires({projectile, emission});
}

DEFINE_MODEL(DistributeCashModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(cash, multiplier, additive, additionalCash, giveNoCash, numMultipliersAdded);
}

// The count depends on the new total and not on what was added: going from 1 to 1.5 counts as one
// more multiplier, while setting 0.5 changes the value and leaves the count. Code that writes
// multiplier directly bypasses the count.
void DistributeCashModel::SetMultiplier(float value) {
    if (value >= 1) ++numMultipliersAdded;
    multiplier = value;
}

// Multipliers are summed, not multiplied. If a cash model starts at 1, two raises of 1.5 bring it
// to 2.5 and then 4, with numMultipliersAdded up by 2; 4 less those 2 is the 2 that the comment on
// cashMultiplier gives. A multiplier of 0 has to skip SetMultiplier, or an unchanged total of 1 or
// more would be counted again. A unit without cash models is left as it is.
void RaiseCash(Model& quorb, float multiplier, float additive) {
    for (DistributeCashModel& cash : quorb.GetDescendants<DistributeCashModel>()) {
        if (multiplier != 0) cash.SetMultiplier(cash.multiplier + multiplier);  // which counts them
        // The flat amount is added even when the multiplier was skipped, so a raise can consist of
        // cash alone.
        cash.additive += additive;
    }
}

DEFINE_MODEL(GiveLifeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(lifeToGive);
}

DEFINE_MODEL(UnpoppedArmyModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(emission);
}

DEFINE_MODEL(GrappleSlotModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(parent, slotCount);
    f.RunTimeOnly({parent});
}

// ---- what is seen and heard of it -----------------------------------------------------------------------------------

DEFINE_MODEL(EffectOnPopModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(effect);
    f.Children({effect});
}

DEFINE_MODEL(PopEffectModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(displayAssetId, soundEffect1Id, soundEffect2Id, soundEffect3Id, soundEffect4Id, soundEffectGroupID,
           soundEffectGroupLimit, soundEffectTimeDelay, soundEffectTimeDelayFF);
}

DEFINE_MODEL(CreateSoundOnQuorbDegradeModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(sound1, sound2, tag);
    // The two sounds are declared as children here, which the sounds of the next type are not.
    f.Children({sound1, sound2});
}

DEFINE_MODEL(CreateSoundOnDamageQuorbModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(sound1, sound2, sound3, sound4, sound5, sound6, sound7, sound8, damageTypes, altDamageTypes);
}

// RozuTakedownModel holds one of these, and its text effect mutator appends it to a unit's
// behaviours.
DEFINE_MODEL(IncreaseWorthTextEffectModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(assetId, lifespan, displayFullPayout);
}

DEFINE_MODEL(ShowDamageTextModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(assetId, lifespan, showText);
}

DEFINE_MODEL(ColorModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(red, green, blue, alpha);
}

DEFINE_MODEL(DisableDisplaysOnQuorbModel, "Assets.Scripts.Models.Quorbs.Behaviors") { f.Runs(); }

// ---- movement off the track -----------------------------------------------------------------------------------------

DEFINE_MODEL(FollowCursorModel, "Assets.Scripts.Models.Quorbs.Behaviors") { f.Runs(); }

DEFINE_MODEL(MoveWithWindModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.KeepsName();
    f.Runs();
    FIELDS(distanceMin, distanceMax);
}

DEFINE_MODEL(TamGrubsBigSqueezeWindModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(startLocation, framesToWait, mutatorId);
}

DEFINE_MODEL(MoveQuorbTowardsTowerModel, "Assets.Scripts.Models.Quorbs.Behaviors") {
    f.Runs();
    FIELDS(lifespan, lifespanFrames, range, speed, speedFrames, towerPosition, projectile);
    // These three come out of Recalculate; range and speed are the settings behind them.
    f.Computes({lifespan, lifespanFrames, speedFrames});
    f.ComparesByContent({lifespan, lifespanFrames, speedFrames});
}

// Has to run again after a change of range or speed, or the pull keeps its old timing. The speed
// must not be 0, since the range is divided by it.
void MoveQuorbTowardsTowerModel::Recalculate() {
    // This is the time needed to cross the whole range: a range of 100 at a speed of 50 takes 2
    // seconds. It has to come before lifespanFrames, which is made from it.
    lifespan = range / speed;
    speedFrames = PerSecondToPerTick(speed);
    lifespanFrames = SecondsToTicksHalfUp(lifespan);  // whole, where other durations lose a tick
}

}  // namespace models
