/*
 * Makes units pay more after a projectile hits them. A behaviour model holds the settings and
 * turns them into mutators, and a mutator's Mutate then edits the unit's model, in several cases
 * through RaiseCash, which reaches the DistributeCashModels below the unit. Three of the models
 * make their mutator on request and keep it in a slot, while RozuTakedownModel makes its three
 * together in Built. The numbers are taken over when a mutator is made, so a later change of a
 * setting needs a new mutator to take effect.
 */
#include "models/projectiles/WorthModels.h"

#include "models/core/Describe.h"
#include "models/core/StoredNamespaces.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"
#include "models/weapons/WeaponModel.h"
#include "util/Numbers.h"

namespace models {
namespace {

// Here a unit grows when it has the behaviour, whatever its flag says.
void ShowWorthOverlay(QuorbModel& quorb, const Dictionary<AssetPathModel>& overlays) {
    ShowOverlay(quorb, overlays, quorb.GetChild<GrowModel>(), nullptr);
}

}  // namespace

DEFINE_MODEL(IncreaseQuorbWorthModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutatorId, cash, cashMultiplier, filter, charges, overlays, overlayLayer, mutator);
    f.Children({overlays});
    f.Shares({mutator});
}

IncreaseQuorbWorthModel::QuorbWorthMutator& IncreaseQuorbWorthModel::Mutator() {
    // The lambda reads the settings as they stand when the mutator is made. A later change of cash
    // or of the overlays stays unseen until ResetMutator empties the slot and this is called
    // again.
    return mutator.Get(*this, [&](QuorbWorthMutator& m) {
        m.Initialise(mutatorId, true, 1);
        m.multiplier = cashMultiplier;
        m.additive = cash;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
    });
}

DEFINE_MODEL(IncreaseQuorbWorthModel::QuorbWorthMutator, kProjectileBehaviors) {
    FIELDS(multiplier, additive, overlays, overlayLayer);
}

bool IncreaseQuorbWorthModel::QuorbWorthMutator::Mutate(const Model&, Model& model) {
    // RaiseCash accepts any model, but the overlay needs a unit and the cast below is unchecked,
    // so this mutator must be applied to a QuorbModel. The result is true even when no cash model
    // was found to raise.
    RaiseCash(model, multiplier, additive);
    ShowWorthOverlay(static_cast<QuorbModel&>(model), overlays);
    return true;
}

DEFINE_MODEL(IncreaseQuorbWorthWithTierModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(mutatorId, cashPerTier, overlays, overlayLayer, mutator);
    f.Children({overlays});
    f.Shares({mutator});
}

IncreaseQuorbWorthWithTierModel::QuorbWorthMutator& IncreaseQuorbWorthWithTierModel::Mutator() {
    return mutator.Get(*this, [&](QuorbWorthMutator& m) {
        m.Initialise(mutatorId, true, 1);
        m.cashPerTier = cashPerTier;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
    });
}

DEFINE_MODEL(IncreaseQuorbWorthWithTierModel::QuorbWorthMutator, kProjectileBehaviors) {
    FIELDS(cashPerTier, overlays, overlayLayer);
}

bool IncreaseQuorbWorthWithTierModel::QuorbWorthMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // The layer number is that of the unit being changed, and the same sum goes to each cash model
    // found below it. With cashPerTier 2 and layerNumber 5, each additive grows by 10.
    for (DistributeCashModel& cash : quorb.GetDescendants<DistributeCashModel>()) {
        // The tag is tested on the outer unit. This clears additionalCash alone; additive still
        // gets its raise in the next step.
        if (quorb.HasTag("Super")) cash.additionalCash = 0;
        cash.additive += cashPerTier * static_cast<float>(quorb.layerNumber);
    }
    ShowWorthOverlay(quorb, overlays);
    return true;
}

DEFINE_MODEL(RozuTakedownModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(speed, speedFrames, increaseRozuQuorbWorth, multiplier, additive, increaseWorthTextEffectModel,
           recieveDamageMutator, quorbWorthMutator, increaseWorthTextEffectMutator);
    f.Shares({increaseWorthTextEffectModel});
    f.ComparesNot({increaseWorthTextEffectModel});
    // These four are derived from the other fields in Built and CreateMutators, so they are
    // results and not settings.
    f.Computes({speedFrames, recieveDamageMutator, quorbWorthMutator, increaseWorthTextEffectMutator});
}

void RozuTakedownModel::Built() {
    // CreateMutators does not touch speedFrames, so calling it after a change of speed is not
    // enough to bring the per-tick speed up to date.
    speedFrames = PerSecondToPerTick(speed);
    CreateMutators();
}

void RozuTakedownModel::CreateMutators() {
    // The three ids in this method are fixed texts, unlike the mutatorId setting of the two models
    // above, so two takedown models with different numbers still use the same ids.
    recieveDamageMutator = MakeMutator<RecieveDamageMutator>(
        [](RecieveDamageMutator& m) { m.Initialise("RozuTakedown-RecieveDamageMutator", true, 1); });
    // This mutator is made whether or not increaseRozuQuorbWorth is set, so the flag has to be
    // looked at where the mutator is applied.
    quorbWorthMutator = MakeMutator<QuorbWorthMutator>([&](QuorbWorthMutator& m) {
        m.Initialise("RozuTakedown-IncreaseQuorbWorth", true, 1);
        m.multiplier = multiplier;
        m.additive = additive;
    });
    increaseWorthTextEffectMutator =
        MakeMutator<IncreaseWorthTextEffectMutator>([&](IncreaseWorthTextEffectMutator& m) {
            m.Initialise("RozuTakedown-IncreaseQuorbWorthTextEffect", true, 1);
            m.behavior = increaseWorthTextEffectModel;
        });
}

DEFINE_MODEL(RozuTakedownModel::RecieveDamageMutator, kProjectileBehaviors) {}

bool RozuTakedownModel::RecieveDamageMutator::Mutate(const Model&, Model& model) {
    // Sets a flag on the unit and moves no damage itself.
    static_cast<QuorbModel&>(model).distributeDamageToChildren = true;
    return true;
}

DEFINE_MODEL(RozuTakedownModel::QuorbWorthMutator, kProjectileBehaviors) { FIELDS(multiplier, additive); }

bool RozuTakedownModel::QuorbWorthMutator::Mutate(const Model&, Model& model) {
    RaiseCash(model, multiplier, additive);
    return true;
}

DEFINE_MODEL(RozuTakedownModel::IncreaseWorthTextEffectMutator, kProjectileBehaviors) { FIELDS(behavior); }

bool RozuTakedownModel::IncreaseWorthTextEffectMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Mutate does not look whether the behaviour is there already, so it counts on being run once
    // for each model.
    quorb.behaviors = AddElementToArray(quorb.behaviors, behavior);
    return true;
}

DEFINE_MODEL(WallOfTreesModel, kProjectileBehaviors) {
    f.Runs();
    FIELDS(zurCapacity, zurCashMultiplier, projectile, emission, animationStateSpawnIn, onlyDamageLastQuorb, mutator);
    f.Children({projectile, emission});
    f.Requires({projectile, emission});
}

WallOfTreesModel::QuorbWorthMutator& WallOfTreesModel::Mutator() {
    return mutator.Get(*this, [&](QuorbWorthMutator& m) {
        m.Initialise("Wall of Tree's Multiplier", true, 1);
        // RaiseCash adds this to the multiplier a cash model already has. A value of 0 leaves the
        // multiplier and its count as they were.
        m.multiplier = zurCashMultiplier;
    });
}

DEFINE_MODEL(WallOfTreesModel::QuorbWorthMutator, kProjectileBehaviors) { FIELDS(multiplier, additive); }

bool WallOfTreesModel::QuorbWorthMutator::Mutate(const Model&, Model& model) {
    RaiseCash(model, multiplier, additive);
    return true;
}

}  // namespace models
