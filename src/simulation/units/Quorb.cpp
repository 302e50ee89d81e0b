#include "simulation/units/Quorb.h"

#include "models/quorbs/QuorbModel.h"
#include "simulation/core/Fold.h"
#include "simulation/core/MatchState.h"
#include "simulation/core/Simulation.h"
#include "simulation/units/QuorbBehavior.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(Quorb)

const Array<Text>& Quorb::DamageListNormal() {
    static const Array<Text> normal{"Normal"};
    return normal;
}

bool Quorb::Invulnerable() const { return quorbModel->isInvulnerable; }
bool Quorb::HasTag(Text tag) const { return quorbModel->HasTag(tag); }
bool Quorb::HasTags(const Array<Text>& tags) const { return quorbModel->HasTags(tags); }

void Quorb::OnInitialise() { quorbModel = Ref<QuorbModel>(&Definition()); }
void Quorb::OnAttatched() {}
void Quorb::OnUpdatedModel() { quorbModel = Ref<QuorbModel>(&Definition()); }
void Quorb::Process(int) {}
void Quorb::OnDestroy() { entity->Destroy(); }

void Quorb::State(MatchState& state) {
    state.Add("health", health);
    state.Add("layer", layerId);
    state.Add("lowest layer", lowestLayerNumber);
    state.Add("distance", distanceTraveled);
    state.Add("off track", offTrackCount);
    state.Add("non-targetable", nonTargetable);
    for (const ChargedMutator& charged : chargedMutators) state.Add("layers left", charged.layerCount);
}

// ---- buffs and status effects ---------------------------------------------------------------------------------------------------

bool Quorb::FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) {
    return AllOf(quorbBehaviors, [&](QuorbBehavior& behavior) { return behavior.FilterMutation(mutator, filters); });
}

void Quorb::AddMutator(BehaviorMutator& mutator, const MutatorTime& time) {
    Mutable::AddMutator(mutator, time);
    if (time.cascadeMutators) {
        for (ChargedMutator& charged : chargedMutators) {
            if (charged.mutator->id != mutator.id) continue;
            charged.layerCount = charged.initialLayerCount;
            return;
        }
    }
    if (childrenCreatedOut.Count() < 2) return;
    ForEach(childrenCreatedOut, [&](Quorb& child) { if (&child != this) child.AddMutator(mutator, time); });
}

void Quorb::AddMutatorForNumLayers(BehaviorMutator& mutator, int time, int layerCount, bool updateDuration, bool applyMutation,
                                   bool cascadeMutators) {
    AddMutator(mutator, {.time = time, .updateDuration = updateDuration, .applyMutation = applyMutation, .useRoundTime = true,
                         .cascadeMutators = cascadeMutators});
    if (layerCount < 1) return;
    if (cascadeMutators) {
        for (ChargedMutator& charged : chargedMutators) {
            if (charged.mutator->id != mutator.id) continue;
            charged.layerCount = charged.initialLayerCount;
            return;
        }
    }
    chargedMutators.push_back({layerCount, layerCount, Ref<BehaviorMutator>(&mutator)});
}

void Quorb::AddRoundMutator(BehaviorMutator& mutator, int layerCount) {
    AddMutator(mutator, {.useRoundTime = true});
    roundMutators.emplace_back(&mutator);
    if (layerCount > 0) chargedMutators.push_back({layerCount, layerCount, Ref<BehaviorMutator>(&mutator)});
}

void Quorb::AddRoundMutators(const std::vector<Ref<BehaviorMutator>>& mutators) {
    for (const Ref<BehaviorMutator>& mutator : mutators) AddRoundMutator(*mutator);
}

void Quorb::AddRoundMutators(const std::vector<ChargedMutator>& mutators) {
    for (const ChargedMutator& charged : mutators) {
        AddRoundMutator(*charged.mutator);
        chargedMutators.push_back(charged);
    }
}

void Quorb::RemovedMutator(BehaviorMutator& mutator) {
    std::erase_if(chargedMutators, [&](const ChargedMutator& charged) { return charged.mutator == &mutator; });
    std::erase_if(roundMutators, [&](const Ref<BehaviorMutator>& round) { return round == &mutator; });
}

void Quorb::ResetMutatorChargeCountForId(Text mutatorId, bool bailOnFirst) {
    for (ChargedMutator& charged : chargedMutators) {
        if (charged.mutator->id != mutatorId) continue;
        charged.layerCount = charged.initialLayerCount;
        if (bailOnFirst) return;
    }
}

void Quorb::ResetMutatorChargeCount(std::string_view mutatorKey) {
    for (ChargedMutator& charged : chargedMutators) {
        if (charged.mutator->id.Contains(mutatorKey)) charged.layerCount = charged.initialLayerCount;
    }
}

void Quorb::DepleteMutatorsForNumLayers(int layers) {
    if (chargedMutators.empty()) return;
    std::vector<Ref<BehaviorMutator>> spent;
    for (ChargedMutator& charged : chargedMutators) {
        if ((charged.layerCount -= layers) < 1) spent.push_back(charged.mutator);
    }
    for (const Ref<BehaviorMutator>& mutator : spent) RemoveMutator(*mutator);
}

void Quorb::RemoveNonRoundMutators() {
    if (GetMutators().IsEmpty()) return;
    std::vector<Ref<BehaviorMutator>> leaving;
    for (const TimedMutator* held : GetMutators()) {
        const bool fromRound = std::find(roundMutators.begin(), roundMutators.end(), held->mutator) != roundMutators.end();
        if (!fromRound && !QuorbManager::IsMutatorIgnoredForRemoval(held->mutator->id)) leaving.push_back(held->mutator);
    }
    for (const Ref<BehaviorMutator>& mutator : leaving) RemoveMutator(*mutator);
}

void Quorb::CopyMutatorsFromQuorb(const Quorb& from) {
    chargedMutators.insert(chargedMutators.end(), from.chargedMutators.begin(), from.chargedMutators.end());
    CopyMutatorsFrom(from);
}

void Quorb::MutationApplied() {}

}  // namespace simulation
