/*
 * Makes the units of late rounds faster, tougher and harder to stun by rewriting the match's own
 * definitions in place. CheckRound either updates them for the round or puts them back. The first
 * update keeps a clone of every definition, and later speeds and health are worked out from those
 * clones, so the increases of successive rounds never pile up on each other. After either change
 * the degrade stepper gets the new list and the cached mutators are purged.
 */
#include "simulation/match/ProgressiveDifficultyManager.h"

#include <span>

#include "models/game/GameModel.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/KnownNames.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/units/QuorbDegradeStepper.h"
#include "simulation/units/QuorbManager.h"

namespace simulation {

SIMULATION_CLASS(ProgressiveDifficultyManager)

// ---- how much -------------------------------------------------------------------------------------------------------

namespace {

// Steps must stand in ascending order of round: Multiplier stops at the first one not reached and
// ends each span just before the next, and GetStunResistance keeps the last match.
struct Step {
    int round;
    float increase;
};

// From the round of a step on, each round adds its increase. A bonus is added once.
float Multiplier(int round, std::span<const Step> steps, std::span<const Step> bonuses, float cap) {
    float total = 0;
    for (std::size_t i = 0; i < steps.size() && steps[i].round <= round; ++i) {
        // The last round of the span, itself included. For health in round 102, rounds 81 to 100
        // give 20 * 0.02 and rounds 101 to 102 give 2 * 0.05, which makes 0.5 and a multiplier of
        // 1.5.
        const int last = i + 1 < steps.size() ? Min(steps[i + 1].round - 1, round) : round;
        total += steps[i].increase * static_cast<float>(last - steps[i].round + 1);
    }
    for (const Step& bonus : bonuses)
        if (bonus.round <= round) total += bonus.increase;
    // The cap holds for the increase alone, so a cap of 14 allows a multiplier of 15.
    return Min(total, cap) + 1;
}

constexpr Step kRoundBasedHealthIncrease[] = {{81, 0.02f}, {101, 0.05f}, {125, 0.2f}, {152, 0.5f}};
constexpr Step kRoundBasedSpeedIncrease[] = {{81, 0.02f}};
constexpr Step kBonusSpeedIncreaseRounds[] = {{101, 0.18f}, {151, 0.4f}, {201, 0.5f}, {252, 0.48f}};
constexpr Step kStunResistanceRounds[] = {{149, 0.1f}, {199, 0.2f}, {249, 0.3f}, {299, 0.4f}, {349, 0.5f}};
constexpr float kSpeedIncreaseMax = 14, kHealthIncreaseMax = 99999;
constexpr float kSuperCeramicHealth = 6, kSuperCeramicAdditionalCash = 86;

}  // namespace

// Counts rounds from one, as does the health multiplier; GetStunResistance takes the index from
// zero. In round 101 speed gets 21 * 0.02 plus the bonus of 0.18, hence 1.6.
float ProgressiveDifficultyManager::GetSpeedMultiplier(int roundOnScreen) {
    return Multiplier(roundOnScreen, kRoundBasedSpeedIncrease, kBonusSpeedIncreaseRounds, kSpeedIncreaseMax);
}
float ProgressiveDifficultyManager::GetHealthMultiplier(int roundOnScreen) {
    return Multiplier(roundOnScreen, kRoundBasedHealthIncrease, {}, kHealthIncreaseMax);
}
// The steps replace each other and are not summed: index 200 gives 0.2, not 0.3. Below 149 it is
// 0.
float ProgressiveDifficultyManager::GetStunResistance(int roundArrayIndex) {
    float resistance = 0;
    for (const Step& step : kStunResistanceRounds)
        if (step.round <= roundArrayIndex) resistance = step.increase;
    return resistance;
}

// ---- the units ------------------------------------------------------------------------------------------------------

void ProgressiveDifficultyManager::OnInitialise() { Sim().mutationMemory.PurgeMutatorCacheForQuorbs(); }

// fromRound counts from one, hence the + 1: with 81, index 80 is the first to be changed. A step
// back to an earlier round restores the definitions.
void ProgressiveDifficultyManager::CheckRound(int roundArrayIndex) {
    if (roundArrayIndex + 1 >= fromRound) UpdateDifficulty(roundArrayIndex);
    else Revert();
}

void ProgressiveDifficultyManager::UpdateDifficulty(int roundArrayIndex) {
    GameModel& model = *Sim().model;
    // The clone has to be taken before anything is changed, and only once until Revert, or altered
    // values would pass for the originals.
    if (!isEnabled_) {
        quorbModelsOriginal_ = CloneModels(model.quorbs);
        isEnabled_ = true;
        ChangeCeramicsAndChildren();
    }
    ChangeSpeedAndHealth(roundArrayIndex);
    ChangeStunResistance(roundArrayIndex);
    Sim().quorbManager->quorbDegradeStepper->ForceUpdate(model.quorbs);
    model.UpdateQuorbNames();
    Sim().mutationMemory.PurgeMutatorCacheForQuorbs();
}

void ProgressiveDifficultyManager::Revert() {
    if (!isEnabled_) return;
    // With the flag down, the next UpdateDifficulty takes a fresh clone before it changes
    // anything.
    isEnabled_ = false;
    GameModel& model = *Sim().model;
    model.quorbs = quorbModelsOriginal_;
    model.UpdateQuorbNames();
    for (QuorbModel* quorb : model.quorbs) {
        quorb->ResetStoredZur();
        quorb->UpdateChildQuorbModels();
    }
    Sim().quorbManager->quorbDegradeStepper->ForceUpdate(model.quorbs);
    Sim().mutationMemory.PurgeMutatorCacheForQuorbs();
}

// Makes a change to a unit, which then costs as many lives as before.
template <class Change>
void ProgressiveDifficultyManager::KeepLeakDamage(QuorbModel& quorb, Change&& change) {
    // If the total was 100 and the change brings it to 40, the unit's own leakDamage rises by 60;
    // a higher total lowers it instead. The first reset makes the total be worked out anew after
    // the change, the second drops the one that lacks the correction.
    const float before = quorb.GetTotalLeakDamage(*Sim().model);
    change();
    quorb.ResetStoredZur();
    quorb.leakDamage += before - quorb.GetTotalLeakDamage(*Sim().model);
    quorb.ResetStoredZur();
}

// Each unit keeps one child only, and ceramics become super ceramics. The order of the definitions matters: the leak
// damage of one is worked out while those after it still have all their children.
void ProgressiveDifficultyManager::ChangeCeramicsAndChildren() {
    const Array<QuorbModel>& quorbs = Sim().model->quorbs;
    for (int i = 0; i < quorbs.Length(); ++i) {
        QuorbModel& quorb = *quorbs[i];
        // Paired by index, so both arrays must keep the same length and order.
        const QuorbModel& original = *quorbModelsOriginal_[i];
        if (quorb.HasTag("Rozus")) continue;
        const auto cutChildren = [&] {
            for (SpawnChildrenModel& spawn : quorb.GetDescendants<SpawnChildrenModel>()) {
                if (spawn.children.Length() < 2) continue;
                spawn.children = {spawn.children[0]};
                quorb.UpdateChildQuorbModels();
            }
        };
        if (!quorb.HasTag("Ceramic")) {
            // Has to come before the children are cut, or the smaller total would be the one
            // stored.
            quorb.GetTotalLeakDamage(*Sim().model);  // stored, and stays as it is
            cutChildren();
            continue;
        }
        KeepLeakDamage(quorb, [&] {
            cutChildren();
            // Taken from the original, so 10 becomes 60.
            quorb.maxHealth = original.maxHealth * kSuperCeramicHealth;
            if (!quorb.HasTag("Super")) quorb.tags = AddElementToArray(quorb.tags, "Super");
            const DistributeCashModel* cash = nullptr;
            // Ends on the last cash model of the original, and its sum goes to all those of the
            // unit.
            for (const DistributeCashModel& found : original.GetDescendants<DistributeCashModel>()) cash = &found;
            // Leaves only the lambda; KeepLeakDamage still makes its correction.
            if (!cash) return;
            for (DistributeCashModel& own : quorb.GetDescendants<DistributeCashModel>()) {
                // With cash 1 and additionalCash 0 this gives 86.
                own.additionalCash = cash->additionalCash + cash->cash * kSuperCeramicAdditionalCash;
            }
        });
    }
}

void ProgressiveDifficultyManager::ChangeSpeedAndHealth(int roundArrayIndex) {
    const float speed = GetSpeedMultiplier(roundArrayIndex + 1), health = GetHealthMultiplier(roundArrayIndex + 1);
    const Array<QuorbModel>& quorbs = Sim().model->quorbs;
    for (int i = 0; i < quorbs.Length(); ++i) {
        QuorbModel& quorb = *quorbs[i];
        // Multiplies the original speed, so round 82 gives 1.04 times that and not 1.02 * 1.04.
        quorb.SetSpeed(speed * quorbModelsOriginal_[i]->speed);
        // Health grows only for units with isRozu, and the others keep the maxHealth they have,
        // super ceramics included.
        if (quorb.isRozu) KeepLeakDamage(quorb, [&] { quorb.maxHealth = health * quorbModelsOriginal_[i]->maxHealth; });
        else quorb.GetTotalLeakDamage(*Sim().model);
    }
}

void ProgressiveDifficultyManager::ChangeStunResistance(int roundArrayIndex) {
    const float resistance = GetStunResistance(roundArrayIndex);
    if (resistance <= 0) return;
    const Array<Text> stunMutatorIds = {known::kWeakStun,
                                        known::kStrongStun,
                                        "Snowstorm:Regular:Freeze",
                                        "Snowstorm:Regular:DamageBlock",
                                        "SlowMaimRozu",
                                        "SlowMaimRir",
                                        "SlowMaimVizi",
                                        "SlowMaimZoz",
                                        "MaimBad",
                                        "Knockback",
                                        "Sabotage"};
    const auto resist = Make<MutationImunityDef>("FreeplayStunResist", [&](MutationImunityDef& m) {
        m.mutationIds = stunMutatorIds;
        m.effectScale = 1;
        // A resistance of 0.3 leaves stuns 0.7 of their duration.
        m.durationScale = 1 - resistance;
        m.modifyDurationScale = true;
    });
    for (QuorbModel* quorb : Sim().model->quorbs) {
        // A unit that got its immunity in an earlier round has just the scale renewed, so there is
        // no second entry to stack with the first.
        bool known = false;
        for (Model* behavior : quorb->behaviors) {
            auto* own = models::As<MutationImunityDef>(behavior);
            if (!own || !own->name.Contains("FreeplayStunResist")) continue;
            own->durationScale = resist->durationScale;
            known = true;
        }
        if (!known) quorb->behaviors = AddElementToArray(quorb->behaviors, resist);
    }
}

void ProgressiveDifficultyManager::State(MatchState& state) { state.Add("isEnabled", isEnabled_); }

}  // namespace simulation
