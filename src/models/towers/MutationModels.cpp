/*
 * Describes mutators, which change a model in place, along with the tower behaviors that make,
 * limit or remove them. A behavior holds the settings and builds a mutator from them: one for each
 * tower in HexManagerModel, one rebuilt by UpdateMutator in SyphonModel, one fetched through
 * Mutator() in DelayedShutoffModel. Mutate then gets the model to change, walks its parts where
 * needed and returns true. A mutator carries its own values, so later changes to the behavior do
 * not reach plain numbers that were already handed over.
 */
#include "models/towers/MutationModels.h"

#include <algorithm>

#include "models/abilities/AbilityModel.h"
#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"
#include "models/weapons/WeaponModel.h"

namespace models {

// ---- effects of a tower's own ---------------------------------------------------------------------------------------

DEFINE_MODEL(HexManagerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(hex, overlays, overlayLayer, mutators);
    f.Children({overlays});
    f.ComparesIfPresentHere({hex});
}

// The table has to be set up before GetMutatorForTower looks anything up in it.
void HexManagerModel::Built() { MutatorTable::Begin(mutators); }

Ref<HexManagerModel::HexMutator> HexManagerModel::GetMutatorForTower(int tower) {
    // The table is keyed by the tower's id, and the function passed in makes the mutator for that
    // tower. Each gets its own copy of hex, so towers do not work on one common behavior, while
    // the overlays are the same for all.
    return MutatorTable::Get<HexMutator>(mutators, tower, [&] {
        return MakeMutator<HexMutator>([&](HexMutator& m) {
            m.Initialise("MorvathaHex", true, 1);
            // hex may be absent. The mutator then has no behavior, and its Mutate only shows the
            // overlay.
            m.behavior = hex ? CopyForTower(*hex, tower) : nullptr;
            m.overlays = overlays;
            // Must follow Initialise, which gives the mutator its id.
            m.mutationId = m.id;
            m.overlayLayer = overlayLayer;
        });
    });
}

DEFINE_MODEL(HexManagerModel::HexMutator, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(behavior, overlays, mutationId, overlayLayer);
}

bool HexManagerModel::HexMutator::Mutate(const Model&, Model& model) {
    // The cast is not checked, so this mutator may be applied to a QuorbModel only; with another
    // kind of model the behavior is undefined.
    auto& quorb = static_cast<QuorbModel&>(model);
    ShowOverlayOnce(quorb, overlays, overlayLayer);
    if (behavior) quorb.Append(quorb.behaviors, behavior);
    return true;
}

DEFINE_MODEL(SyphonModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(mutationId, multiplier, charges, lifespan, lifespanFrames, ignoreTags, overlays, overlayLayer,
           quorbWorthMutator);
    f.Children({overlays});
    f.CopiesDeep({ignoreTags});
    // lifespanFrames is the lifespan in ticks and follows from it, so lifespan is the one to set.
    f.Ticks(lifespanFrames, lifespan);
    f.Computes({quorbWorthMutator});
}

void SyphonModel::UpdateMutator() {
    // Makes a new mutator from the fields as they are now. After a change to multiplier,
    // mutationId or the overlays this has to run again, or the old values stay in use.
    quorbWorthMutator = MakeMutator<QuorbWorthMutator>([&](QuorbWorthMutator& m) {
        m.Initialise(mutationId, true, -999999999);
        m.multiplier = multiplier;
        m.overlays = overlays;
        m.overlayLayer = overlayLayer;
    });
}

DEFINE_MODEL(SyphonModel::QuorbWorthMutator, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(multiplier, overlays, overlayLayer);
}

bool SyphonModel::QuorbWorthMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    for (DistributeCashModel& cash : quorb.GetDescendants<DistributeCashModel>()) {
        // The count has to be cleared before SetMultiplier, so that the new multiplier does not
        // join those added earlier.
        cash.numMultipliersAdded = 0;  // in place of all others
        cash.SetMultiplier(multiplier);
        // The additive part is scaled separately: 10 with a multiplier of 2 becomes 20. A second
        // run on the same model would make it 40, so each run needs a model that this has not
        // changed yet.
        cash.additive *= multiplier;
    }
    ShowOverlay(quorb, overlays, quorb.isGrow, "SyphonDisplay", overlayLayer);
    return true;
}

DEFINE_MODEL(DelayedShutoffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(delay, delayFrames, shutoffTime, shutoffTimeFrames, mutator, effectModel);
    f.Ticks(delayFrames, delay);
    f.Ticks(shutoffTimeFrames, shutoffTime);
    f.ComparesByIdentity({effectModel});
}

DelayedShutoffModel::ShutoffMutator& DelayedShutoffModel::Mutator() {
    // The function passed in only has to set up the id, as ShutoffMutator has no fields and its
    // whole effect lies in Mutate.
    return mutator.Get(*this, [](ShutoffMutator& m) { m.Initialise("Shutoff", true, 1); });
}

DEFINE_MODEL(DelayedShutoffModel::ShutoffMutator, "Assets.Scripts.Models.Towers.Behaviors") {}

bool DelayedShutoffModel::ShutoffMutator::Mutate(const Model&, Model& model) {
    // Weapons stay on the tower and only get another rate. The old rate is overwritten and kept
    // nowhere here, so ending the shutoff takes a model from before the change.
    for (WeaponModel& weapon : model.GetDescendants<WeaponModel>()) weapon.SetRate(9999999);
    for (AbilityModel& ability : model.GetDescendants<AbilityModel>()) ability.disabledByAnotherTower = true;
    return true;
}

// ---- what a tower accepts -------------------------------------------------------------------------------------------

DEFINE_MODEL(MutationImunityTowerModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(mutationIds, effectScale, durationScale, modifyEffectScale, modifyDurationScale, preventMutation);
    f.ComparesNot({preventMutation});
}

bool MutationImunityTowerModel::Concerns(const BehaviorMutator& mutation) const {
    // An entry matches as the beginning of an id: "Stun" covers "Stun:Weak" and "Stun:Strong", but
    // not an id that has it further in. With no entries the answer is false. The scales and
    // preventMutation play no part here; the caller applies them.
    return std::any_of(mutationIds.begin(), mutationIds.end(),
                       [&](Text start) { return mutation.id.StartsWith(start); });
}

DEFINE_MODEL(IgnoreAllMutatorsTowerModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(OverrideCamoDetectionModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(detectCamo);
}

// ---- brews ----------------------------------------------------------------------------------------------------------

DEFINE_MODEL(PermanentBeserkerBrewModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(rangeIncrease, rateIncrease, damageIncrease, pierceIncrease, mutatorId, priority);
}

DEFINE_MODEL(BerserkerBrewCheckModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(maxCount, mutationId);
}

DEFINE_MODEL(RemovePermaBrewModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

// ---- upgrades -------------------------------------------------------------------------------------------------------

DEFINE_MODEL(RemoveMutatorOnUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(mutatorId, firstPath, secondPath, thirdPath);
}

DEFINE_MODEL(RangeUpFromUpgradeModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(rangePerUpgrade, upgradeTier, upgradePath, towerBaseId);
    // Paths count from 0, so 0 is the first path and 2 the third.
    f.Within({upgradePath}, 0, 2);
}

DEFINE_MODEL(VizozodidevoUpgradeCostModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(costPerFarm, path, towerFilter);
}

// ---- state of towers that buff --------------------------------------------------------------------------------------

DEFINE_MODEL(DruidOfWrathBuffModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(newPopCount);
}

DEFINE_MODEL(EnergisingTotemAnimStateModel, "Assets.Scripts.Models.Towers.Behaviors") { f.Runs(); }

DEFINE_MODEL(EnergisingTotemBehaviorModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    // effectModels is a plain field here, not listed as children the way HexManagerModel lists its
    // overlays.
    FIELDS(rounds, animationStates, effectModels);
}

}  // namespace models
