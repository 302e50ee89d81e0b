/*
 * Marks towers with a mutator and spends them when health falls below 1. The mutator's id is what
 * tells a bound tower from others; the list of ids beside it serves saved matches. OnLivesLost
 * first adds up what the bound towers could give, then takes them one by one through
 * CheapestBound.
 */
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

// The old ids are just for the lookup: binding notes the id that the tower has now. Towers that
// are not found are skipped.
void SoulbindManager::LoadSoulboundTowers() {
    for (int id : previousSoulboundTowerIds) {
        Tower* bound = Sim().towerManager->GetTowerByIdLastSave(id);
        if (!bound) continue;
        AddSoulBoundTower(*bound);
        tower->entity->ForEachBehaviorInDependants<Soulbind>([&](Soulbind& ability) { ability.ShowBound(*bound); });
    }
}

// Rounded down: a worth of 1250 gives 12 lives, and one below 100 gives none.
static int LivesOf(const Tower& bound) { return FloorToInt(bound.worth * 0.01f); }

void SoulbindManager::OnLivesLost(bool) {
    if (Sim().Health() >= 1) return;
    // At a health of -3, towers that give 2 and 5 make 4, so the loop goes on: first to -1, then
    // to 4.
    float most = Sim().Health();
    for (const Tower& other : Factory().GetUncast<Tower>())
        if (MayGive(other)) most += static_cast<float>(LivesOf(other));
    if (most < 1) return;  // all of them would be given in vain

    while (Sim().Health() < 1) {
        Tower* bound = CheapestBound();
        if (!bound) return;
        const int lives = LivesOf(*bound);
        Sim().SetHealth(Sim().Health() + static_cast<float>(lives));
        const SoulbindManagerModel& definition = Definition();
        if (definition.createEffectOnTowerSold)
            Sim().SpawnEffect(EffectOn(*definition.createEffectOnTowerSold, *bound, bound->Position()));
        Sim().CreateTextEffect(bound->Position(), definition.assetId, definition.lifespan, std::to_string(lives), true);
        // Comes last, as the effects above still need the tower's position. The next search must
        // not find it again, or it would give twice.
        Sim().towerManager->DestroyTower(*bound, bound->owner);
    }
}

bool SoulbindManager::MayGive(const Tower& other) const {
    return &other != tower && !other.isLeaving && IsSoulBound(other) && other.SaleValue() < 99999;
}

// Of towers with equal sale values, the first one found is taken.
Tower* SoulbindManager::CheapestBound() {
    Tower* cheapest = nullptr;
    for (Tower& other : Factory().GetUncast<Tower>())
        if (MayGive(other) && (!cheapest || other.SaleValue() < cheapest->SaleValue())) cheapest = &other;
    return cheapest;
}

// Goes by the mutator and not by the list, so it frees bound towers whatever the list holds.
void SoulbindManager::OnDestroy() {
    for (Tower& other : Factory().GetUncast<Tower>())
        if (IsSoulBound(other)) other.RemoveMutatorsIncludeSubTowersById(kSoulBound);
}

void SoulbindManager::State(MatchState& state) {
    state.Add("previousSoulboundTowerIds", previousSoulboundTowerIds);
    state.Add("currentSoulboundTowerIds", currentSoulboundTowerIds_);
}

}  // namespace simulation
