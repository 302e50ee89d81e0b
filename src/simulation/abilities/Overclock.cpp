/*
 * Gives a tower picked by the player a mutator for a while, and leaves a lasting stack behind when
 * that time is over. GetCustomInputData offers the ids, ApplyCustomInputData checks the answer and
 * stores the tower, and Activate applies the mutator to the stored one. It then passes tower and
 * duration to an OverclockPermanent on the same entity, if there is one, whose Step waits for the
 * due tick. Both count in ticks of rounds.
 */
#include "simulation/abilities/Overclock.h"

#include <algorithm>

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/AudioManager.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/TowerManager.h"

namespace simulation {

SIMULATION_CLASS(Overclock)
SIMULATION_CLASS(OverclockPermanent)

// ---- for a while ----------------------------------------------------------------------------------------------------

bool Overclock::IsBanned(const Tower& tower) {
    static const Array<Text> towerBanList{"TechBot",         "MelonFarmer",      "Pontoon",         "PortableLake",
                                          "EnergisingTotem", "SacrificialTotem", "NaturesWardTotem"};
    return towerBanList.Contains(tower.Definition().baseId);
}

void Overclock::PlayActivateSound() {
    Sim().audioManager->PlaySound(
        {.assetId = Definition().activateSound, .groupId = "OverclockClickedSounds", .groupLimit = 1});
}

void Overclock::PlayConfirmSound(const OverclockModel& m) {
    Sim().audioManager->PlaySound({.assetId = m.confirmSound, .groupId = "OverclockConfirmedSounds", .groupLimit = 1});
}

bool Overclock::CanUseAbility() const {
    for (const Tower& target : Factory().GetUncast<Tower>())
        if (!IsBanned(target)) return true;
    return false;
}

AbilityInputData Overclock::GetCustomInputData() const {
    OverclockCIData data{.validTargetImgId = Definition().selectionObjectPath,
                         .helperMsg = "Select a Vezado",
                         .helperMsgBanned = "InvalidTarget"};
    for (const Tower& target : Factory().GetUncast<Tower>())
        if (!IsBanned(target)) data.validTowerIds.push_back(target.Id);
    return data;
}

void Overclock::ApplyCustomInputData(const CustomInputAnswer& data) {
    const int* id = std::get_if<int>(&data);
    if (!id) return;
    // The tower may be gone by the time the answer comes. A refused id leaves an earlier pick in
    // place, as nothing clears selectedTower_.
    Tower* picked = Sim().towerManager->GetTowerById(*id);
    if (picked && !IsBanned(*picked)) ConfirmActivation(*picked);
    Sim().AbilitiesChanged();
}

void Overclock::Activate() {
    Tower* target = selectedTower_.Get();
    if (!target) return;
    const Ref<OverclockModel> m = &Definition();  // the buff may be for this very tower
    // Costly towers get less time. The higher limit is asked first, so the two scales do not
    // multiply, and a worth exactly at a limit counts as reaching it. With 3600 frames and a scale
    // of 0.25, 900 ticks remain.
    const auto full = static_cast<float>(m->lifespanFrames);
    int ticks = m->lifespanFrames;
    if (target->worth >= static_cast<float>(m->largeDurationReductionCash))
        ticks = TruncToInt(full * m->largeDurationReductionScale);
    else if (target->worth >= static_cast<float>(m->smallDurationReductionCash))
        ticks = TruncToInt(full * m->smallDurationReductionScale);
    target->AddMutator(m->Mutator(), {.time = ticks, .useRoundTime = true});
    // Gets the shortened ticks, so the stack falls due together with the end of the buff.
    if (auto* permanent = entity->GetBehavior<OverclockPermanent>()) permanent->PrepareMutator(*target, ticks);
    if (m->initialEffect) Sim().SpawnEffect(EffectOn(*m->initialEffect, *target, target->Position()));
    PlayConfirmSound(*m);
}

void Overclock::State(MatchState& state) { state.Add("selectedTower", selectedTower_); }

// ---- for good -------------------------------------------------------------------------------------------------------

void OverclockPermanent::PrepareMutator(Tower& overclocked, int ticks) {
    // One tower may be listed several times. Overclocked at 1000 and at 1500 for 900 ticks, it has
    // entries for 1900 and 2400 and gets a step from each.
    towersToApplyTo_.Add({&overclocked, Sim().roundTime.elapsed + ticks});
    StartSteps();
}

int OverclockPermanent::CountDue(const Tower& overclocked) const {
    return static_cast<int>(std::ranges::count_if(
        towersToApplyTo_, [&](const TowerInfo& next) { return next.towerToApplyTo.Get() == &overclocked; }));
}

void OverclockPermanent::Step(int) {
    // The index moves on only past an entry that stays, since RemoveAt brings the next one to the
    // same place. Entries whose tower is gone are dropped without effect. A stack may land on this
    // very tower and destroy the behaviour, which ends the loop.
    for (int i = 0; i < towersToApplyTo_.Count() && !IsDestroyed();) {
        const TowerInfo next = towersToApplyTo_[i];
        if (next.towerToApplyTo && Sim().roundTime.elapsed < next.applyAt) {
            ++i;
            continue;
        }
        towersToApplyTo_.RemoveAt(i);
        if (Tower* overclocked = next.towerToApplyTo.Get()) ApplyToTower(*overclocked);
    }
    if (towersToApplyTo_.IsEmpty()) StopSteps();
}

void OverclockPermanent::ApplyToTower(Tower& overclocked) {
    // The old mutator is replaced, not added to: 3 stacks are removed and 4 put on. The Ref keeps
    // the removed one readable for the count below. At maxStacks nothing changes.
    const Ref current = overclocked.GetMutator<OverclockPermanentModel::OverclockPermanentMutator>();
    if (current) {
        if (current->stacks >= Definition().maxStacks) return;
        overclocked.RemoveMutator(*current);
    }
    // No time is given here, unlike for the overclock itself, so the stack stays.
    overclocked.AddMutator(*Definition().MutatorByStack(current ? current->stacks + 1 : 1), {.useRoundTime = true});
}

void OverclockPermanent::State(MatchState& state) {
    for (const TowerInfo& next : towersToApplyTo_) {
        state.Add("towerToApplyTo", next.towerToApplyTo);
        state.Add("applyAt", next.applyAt);
    }
}

}  // namespace simulation
