#include "simulation/abilities/Soulbind.h"

#include "simulation/behaviors/Hero.h"
#include "simulation/behaviors/SoulbindManager.h"
#include "simulation/objects/MatchState.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(Soulbind)

static bool IsSoulBound(const Tower& tower) {
    static const Text soulBound = "SoulBound";
    return tower.GetMutator(soulBound);
}

bool Soulbind::IsBindable(Tower& other) const {
    static const Array<Text> towerBanList{"Sentry",
                                          "SentryBoom",
                                          "SentryCrushing",
                                          "SentryCold",
                                          "SentryEnergy",
                                          "SentryParagon",
                                          "VevizodavLesserPlane",
                                          "VevizodavGreaterPlane",
                                          "VevizodavGreaterPlaneCamo",
                                          "Marine",
                                          "Pontoon",
                                          "PortableLake",
                                          "TamGrubble",
                                          "Ferrin",
                                          "IvoMossheel",
                                          "Selvara",
                                          "CaptainHarrowd",
                                          "Taddeo",
                                          "Blastorvale",
                                          "NaturesWardTotem",
                                          "Morvatha",
                                          "MelonFarmer",
                                          "EnergisingTotem",
                                          "SacrificialTotem"};
    return &other != tower && other.worth > 0 && !other.Definition().isSubTower &&
           !other.CheckIfModelBehaviorExists<Hero>() && !towerBanList.Contains(other.Definition().baseId);
}

void Soulbind::OnInitialise() { Sim().map->spawner->OnRoundEnd.Add<&Soulbind::OnCancel>(this); }

void Soulbind::OnDestroy() {
    Sim().map->spawner->OnRoundEnd.Remove<&Soulbind::OnCancel>(this);
    RemoveEffects();
}

bool Soulbind::CanUseAbility() {
    if (selectedTower_ && !IsSoulBound(*selectedTower_.Get())) return true;
    if (effects_.IsEmpty()) ShowTowers();
    return false;
}

void Soulbind::ShowTowers() {
    for (Tower& other : Factory().GetUncast<Tower>()) {
        if (!IsBindable(other)) continue;
        effects_.Add(Marker());
        effects_.Last().Show(
            Sim(), IsSoulBound(other) ? Definition().soulbindEffectOnBoundTargetsId : Definition().selectionObjectPath,
            other.Position());
    }
}

void Soulbind::RemoveEffects() {
    for (Marker& effect : effects_) effect.Hide();
    effects_.Clear();
}

void Soulbind::OnPointerDown(float x, float y) {
    static constexpr float kSelectionRadius = 20;
    Tower* picked = As<Tower>(Sim().GetSelection({x, y}, kSelectionRadius));
    selectedTower_ = picked && IsBindable(*picked) && !IsSoulBound(*picked) ? picked : nullptr;
    RemoveEffects();
}

void Soulbind::OnCancel() {
    selectedTower_ = nullptr;
    RemoveEffects();
}

void Soulbind::Activate() {
    RemoveEffects();
    Tower* bound = selectedTower_.Get();
    auto* manager = tower->entity->GetBehaviorInDependants<SoulbindManager>();
    if (!bound || !manager) return;
    manager->AddSoulBoundTower(*bound);
    if (!Definition().soulbindEffectOnTargetModel) return;
    EffectRequest request = EffectOn(*Definition().soulbindEffectOnTargetModel, *bound, bound->Position());
    request.alwaysUseAge = false;
    if (Entity* shown = Sim().SpawnEffect(request)) bound->AddDependant(*shown);
}

void Soulbind::State(MatchState& state) { state.Add("selectedTower", selectedTower_); }

}  // namespace simulation
