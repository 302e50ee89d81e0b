#include "simulation/behaviors/SoulbindManager.h"

#include "simulation/abilities/Soulbind.h"
#include "simulation/behaviors/TowerMutators.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(SoulbindManager)

static constexpr const char* kSoulBound = "SoulBound";

bool SoulbindManager::IsSoulBound(const Tower& tower) { return tower.IsMutatedBy(kSoulBound); }

void SoulbindManager::AddSoulBoundTower(Tower& bound) {
    bound.AddMutatorIncludeSubTowers(*SoulbindTowerMutator(kSoulBound), {.useRoundTime = true});
    currentSoulboundTowerIds_.push_back(bound.Id);
}

void SoulbindManager::LoadSoulboundTowers() {
    for (int id : previousSoulboundTowerIds) {
        Tower* bound = Sim().towerManager->GetTowerByIdLastSave(id);
        if (!bound) continue;
        AddSoulBoundTower(*bound);
        tower->entity->ForEachBehaviorInDependants<Soulbind>([&](Soulbind& ability) { ability.ShowBound(*bound); });
    }
}

void SoulbindManager::OnLivesLost(bool) {
    while (Sim().Health() < 1) {
        Tower* bound = CheapestBound();
        if (!bound) return;
        const int lives = FloorToInt(bound->worth * 0.01f);
        Sim().SetHealth(Sim().Health() + static_cast<float>(lives));
        const SoulbindManagerModel& definition = Definition();
        if (definition.createEffectOnTowerSold)
            Sim().SpawnEffect(EffectOn(*definition.createEffectOnTowerSold, *bound, bound->Position()));
        Sim().CreateTextEffect(bound->Position(), definition.assetId, definition.lifespan, std::to_string(lives), true);
        Sim().towerManager->DestroyTower(*bound, bound->owner);
    }
}

Tower* SoulbindManager::CheapestBound() {
    Tower* cheapest = nullptr;
    float least = 99999;  // worth more, and it is never given
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (&other == tower || other.isLeaving || !IsSoulBound(other)) continue;
        const float value = other.SaleValue();
        if (value >= least) continue;
        least = value;
        cheapest = &other;
    }
    return cheapest;
}

void SoulbindManager::OnDestroy() {
    for (Tower& other : Factory().GetUncast<Tower>())
        if (IsSoulBound(other)) other.RemoveMutatorsIncludeSubTowersById(kSoulBound);
}

void SoulbindManager::State(MatchState& state) {
    state.Add("previousSoulboundTowerIds", previousSoulboundTowerIds);
    state.Add("currentSoulboundTowerIds", currentSoulboundTowerIds_);
}

}  // namespace simulation
