/*
 * Binds a tower that the player picks to the SoulbindManager found among the dependants of this
 * ability's tower. ApplyCustomInputData stores the pick in selectedTower_, and Activate takes it
 * out and hands it over, so the input has to come first. IsBindable is asked at both steps,
 * because the tower may have been bound in between. ShowBound hangs an effect on the bound tower
 * and keeps a handle to it, through which OnDestroy removes it again.
 */
#include "simulation/abilities/Soulbind.h"

#include "models/towers/KnownNames.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(Soulbind)

bool Soulbind::IsBanned(const Tower& other) {
    static const Array<Text> towerBanList{"Pontoon",         "PortableLake",     "TamGrubble",     "Ferrin",
                                          "IvoMossheel",     "Selvara",          "CaptainHarrowd", "Taddeo",
                                          "Blastorvale",     "NaturesWardTotem", "Morvatha",       "MelonFarmer",
                                          "EnergisingTotem", "SacrificialTotem"};
    const Text baseId = other.Definition().baseId;
    return towerBanList.Contains(baseId) || known::IsHelperTower(baseId);
}

bool Soulbind::IsEligible(const Tower& other) const {
    return &other != tower && other.worth > 0 && !other.Definition().isSubTower &&
           !other.CheckIfModelBehaviorExists<Hero>() && !IsBanned(other);
}

bool Soulbind::IsBindable(const Tower& other) const {
    return IsEligible(other) && !SoulbindManager::IsSoulBound(other);
}

bool Soulbind::CanUseAbility() const {
    for (const Tower& other : Factory().GetUncast<Tower>())
        if (IsBindable(other)) return true;
    return false;
}

AbilityInputData Soulbind::GetCustomInputData() const {
    OverclockCIData data{.validTargetImgId = Definition().selectionObjectPath,
                         .helperMsg = "Select a Vezado",
                         .helperMsgBanned = "InvalidTarget",
                         .takenTargetImgId = Definition().soulbindEffectOnBoundTargetsId,
                         .helperMsgTaken = "AlreadyBound"};
    for (const Tower& other : Factory().GetUncast<Tower>()) {
        // Towers that fail IsEligible appear in neither list; the others are split by whether they
        // are bound, so that the input can tell the player why one is refused.
        if (!IsEligible(other)) continue;
        (SoulbindManager::IsSoulBound(other) ? data.takenTowerIds : data.validTowerIds).push_back(other.Id);
    }
    return data;
}

void Soulbind::ApplyCustomInputData(const CustomInputAnswer& data) {
    const int* id = std::get_if<int>(&data);
    if (!id) return;
    Tower* picked = Sim().towerManager->GetTowerById(*id);
    // A pick that is gone or not bindable also clears an earlier one, so Activate then binds
    // nothing.
    selectedTower_ = picked && IsBindable(*picked) ? picked : nullptr;
    Sim().AbilitiesChanged();
}

void Soulbind::Activate() {
    // Emptied before the checks, so a pick is used up even when one of them fails, and a later
    // activation cannot bind it.
    Tower* bound = std::exchange(selectedTower_, nullptr).Get();
    auto* manager = tower->entity->GetBehaviorInDependants<SoulbindManager>();
    if (!bound || !manager || !IsBindable(*bound)) return;
    manager->AddSoulBoundTower(*bound);
    ShowBound(*bound);
}

void Soulbind::ShowBound(Tower& bound) {
    if (!Definition().soulbindEffectOnTargetModel) return;
    EffectRequest request = EffectOn(*Definition().soulbindEffectOnTargetModel, bound, bound.Position());
    request.alwaysUseAge = false;
    Entity* shown = Sim().SpawnEffect(request);
    if (!shown) return;
    bound.AddDependant(*shown);
    // One entry for each effect shown, since one ability may bind several towers in turn.
    shown_.emplace_back(shown);
}

void Soulbind::OnDestroy() {
    for (const Handle<Entity>& shown : shown_)
        if (shown) shown->Destroy();
}

void Soulbind::State(MatchState& state) { state.Add("selectedTower", selectedTower_); }

}  // namespace simulation
