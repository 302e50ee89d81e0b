/*
 * Describes the zones that towers bring with them, and builds the mutators through which two of
 * them change units. GetMutator asks the zone's _mutator slot for the mutator and hands over the
 * code that fills it from the zone's fields; BuildMutator takes the same way. Mutate later sees
 * the unit's model and its own fields, not the zone, so whatever it needs must have been copied
 * before. The other zones are description only.
 */
#include "models/towers/ZoneModels.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/filters/FilterModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/quorbs/StatusOverlay.h"

namespace models {

DEFINE_MODEL(SlowQuorbsZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(zoneRadius, mutationId, isUnique, filters, speedScale, speedChange, bindRadiusToTowerRange, radiusOffset,
           _mutator);
    f.Children({filters});
    f.Shares({_mutator});
}

// The filling code must set every field that Mutate and Strength read. Strength is the negative of
// speedScale, so a scale of 0.5 gives -0.5, which is higher than the -0.8 of a scale of 0.8;
// speedChange has no part in it.
SlowQuorbsZoneModel::Mutator& SlowQuorbsZoneModel::GetMutator() {
    return _mutator.Get(*this, [&](Mutator& m) {
        m.Initialise(mutationId, isUnique, 1);
        m.dontCopy = true;
        m.speedScale = speedScale;
        m.speedChange = speedChange;
    });
}

DEFINE_MODEL(SlowQuorbsZoneModel::Mutator, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(speedScale, speedChange);
}

bool SlowQuorbsZoneModel::Mutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // The order matters: a speed of 20 with scale 0.5 and change 2 becomes 12, while adding first
    // would give 11. It starts from the speed the model has now and ignores the base model, so
    // changes made before this one are kept.
    const float scaled = quorb.speed * speedScale;
    quorb.SetSpeed(scaled + speedChange);
    return true;
}

DEFINE_MODEL(AddBehaviorToQuorbInZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(zoneRadius, mutationId, isUnique, behaviors, filters, overlays, overlayLayer, _mutator);
    f.Children({overlays});
    f.Shares({_mutator});
}

AddBehaviorToQuorbInZoneModel::AddBehaviorToQuorbMutator& AddBehaviorToQuorbInZoneModel::GetMutator() {
    return _mutator.Get(*this, [&](AddBehaviorToQuorbMutator& m) {
        m.Initialise(mutationId, isUnique, 1);
        m.overlays = overlays;
        m.behaviors = behaviors;
        // Mutate needs the id for the name of the overlay, so it is stored in the mutator's own
        // field besides being passed to Initialise.
        m.mutationId = mutationId;
    });
}

DEFINE_MODEL(AddBehaviorToQuorbInZoneModel::AddBehaviorToQuorbMutator, "Assets.Scripts.Models.Towers.Behaviors") {
    FIELDS(overlays, behaviors, mutationId);
}

bool AddBehaviorToQuorbInZoneModel::AddBehaviorToQuorbMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    // Adds to the behaviours that the unit already has and replaces none of them.
    quorb.Append(quorb.behaviors, behaviors);
    // The overlay is named after the mutation: the id "Burn" gives "BurnDisplay". Zones with the
    // same mutationId therefore use the same overlay name.
    ShowOverlay(quorb, overlays, quorb.isGrow, mutationId + "Display");
    return true;
}

DEFINE_MODEL(DamageOverTimeZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(behaviorModel, range, isGlobal, filterInvisible, onlyAffectOnscreen, mutatorId);
    f.Children({behaviorModel});
    // The damage is described by this child alone; the zone itself only says whom it reaches.
    f.Requires({behaviorModel});
}

DEFINE_MODEL(RozuShoveZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(range, rozuPushSpeedScaleCap, rirPushSpeedScaleCap, viziPushSpeedScaleCap, filterInvisibleModel);
    f.Children({filterInvisibleModel});
    f.Requires({filterInvisibleModel});
}

DEFINE_MODEL(NecromancerZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(zoneRange);
}

DEFINE_MODEL(SellIncreaseZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.RunsOnOwnEntity();
    FIELDS(filters, sellMultiplier, stackName);
}

DEFINE_MODEL(BonusCashZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(multiplier, stackName, groupName, stackLimit);
}

DEFINE_MODEL(MelonBonusCashZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(multiplier);
}

DEFINE_MODEL(CashbackZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(cashbackZoneMultiplier, cashbackMaxPercent, groupName);
}

// towerFilter is a text with a baseId and not a filter model, so there is no child to declare.
DEFINE_MODEL(CollectCashZoneModel, "Assets.Scripts.Models.Towers.Behaviors") {
    f.Runs();
    FIELDS(attractRange, collectRange, speed, towerFilter, useTowerRange);
}

}  // namespace models
