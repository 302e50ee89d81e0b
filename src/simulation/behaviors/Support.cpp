/*
 * Gives a mutator to the towers in a zone and takes it back when they leave. The zone calls
 * AddMutator, RemoveMutator and Filter, while SetMutator swaps the mutator for the towers already
 * inside. The filters are behaviours on this entity, so they have to exist before the zone asks
 * about a tower.
 */
#include "simulation/behaviors/Support.h"

#include "models/filters/TowerFilterModels.h"
#include "simulation/space/Zoned.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerFilters.h"

namespace simulation {

SIMULATION_CLASS(Support)
SIMULATION_CLASS(FreeUpgradeSupport)

void Support::OnInitialise() {
    entity->AddBehaviorFromModels(AsModels(Definition().filters), &createdBehaviors_);
    renewal_.Watch(*this, [this] { SetMutator(MakeMutator()); });
    zone_ =
        &tower->Transform().Zone<Tower>(Bind<&Support::CalculateSupportRange>(this), Bind<&Support::AddMutator>(this),
                                        Bind<&Support::RemoveMutator>(this), Bind<&Support::Filter>(this));
    // The zone is there by now, so SetMutator can also reach towers already inside.
    SetMutator(MakeMutator());
}

void Support::OnUpdatedModel() {
    entity->AddBehaviorsOrUpdateModels(createdBehaviors_, AsModels(Definition().filters));
    renewal_.DefinitionChanged();
}

void Support::OnDestroy() {
    // Must come before the zone is destroyed, because the zone is what finds the towers that still
    // carry the mutator.
    SetMutator(nullptr);
    if (Zoned<Tower>* zone = zone_.Get()) zone->Destroy();
    entity->Destroy();
}

void Support::SetMutator(Ref<BehaviorMutator> mutator) {
    if (mutator == mutator_) return;
    Zoned<Tower>* zone = zone_.Get();
    // The old mutator has to be removed while mutator_ still holds it, and the new one added after
    // the exchange; RemoveMutator and AddMutator both read that field.
    if (zone) zone->Run([this](Tower& inside) { RemoveMutator(&inside); });
    mutator_ = std::move(mutator);
    if (zone) zone->Run([this](Tower& inside) { AddMutator(inside); });
}

void Support::AddMutator(Tower& inside) {
    if (!IsMutatorNull()) inside.AddMutatorIncludeSubTowers(*mutator_, {.useRoundTime = true});
}

void Support::RemoveMutator(Handle<Tower> inside) {
    if (!IsMutatorNull() && inside) inside->RemoveMutatorIncludeSubTowers(*mutator_);
}

float Support::CalculateSupportRange() const {
    // A custom radius takes precedence, even if the support is global.
    if (Definition().isCustomRadius) return Definition().customRadius;
    return Definition().isGlobal ? 9999 : tower->Definition().range;
}

bool Support::IsInZone(const Vector3& position) const {
    const Zoned<Tower>* zone = zone_.Get();
    return zone && zone->IsInZone(position);
}

bool Support::CheckBehavior(const TowerModel& candidate) const { return TowerFilter::Accepts(*entity, candidate); }

bool Support::Filter(Tower& candidate) {
    return !IsMutatorNull() && (Definition().appliesToOwningTower || &candidate != tower) &&
           CheckBehavior(candidate.Definition());
}

}  // namespace simulation
