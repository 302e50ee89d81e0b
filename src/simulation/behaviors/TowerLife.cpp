/*
 * Decides when a tower goes, when it falls silent and what its sale brings. Ages and delays are
 * differences of round time, compared in Process, so no counter has to be kept for them. Expiry
 * destroys the tower, while a shutoff only lays a mutator over it and leaves it standing. Sales
 * are affected in two ways: charges raise the price until they are used up, and a DynamicDuo that
 * goes sells the towers marked for it.
 */
#include "models/display/DisplayModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/towers/TowerLifeModels.h"
#include "simulation/objects/MatchState.h"
#include "simulation/show/Effects.h"
#include "simulation/towers/Tower.h"

// How long a tower lives, and what its end brings.
namespace simulation {

class TowerExpire final : public TowerBehavior {
public:
    RUNS(TowerExpire, TowerBehavior, TowerExpireModel)

    void OnRoundComplete(int) override {
        if (Definition().expireOnRoundComplete) Expire();
    }

    // Has its counterpart in OnDestroy; without that, the event would still call a behaviour that
    // is gone.
    void OnAttatched() { Sim().OnDefeatScreen.Add<&TowerExpire::OnDefeat>(this); }
    void Process(int) {
        if (Sim().roundTime.elapsed - tower->createdAtRoundTime >= Definition().lifespanFrames) Expire();
    }
    void OnDestroy() { Sim().OnDefeatScreen.Remove<&TowerExpire::OnDefeat>(this); }

private:
    void OnDefeat() {
        // The behaviour may be destroyed already when the event comes, and Expire would then
        // destroy its tower a second time.
        if (!IsDestroyed() && Definition().expireOnDefeatScreen) Expire();
    }
    void Expire() { Sim().DestroyTower(*tower, tower->owner); }
};
SIMULATION_CLASS(TowerExpire)

// Silences the tower once. The behaviour stays afterwards: the silence changes the definition, and that would bring a
// removed behaviour back, to begin anew.
class DelayedShutoff final : public TowerBehavior {
public:
    RUNS(DelayedShutoff, TowerBehavior, DelayedShutoffModel)

    void OnAttatched() { startedAt_ = Sim().roundTime.elapsed; }
    void Process(int) {
        DelayedShutoffModel& shutoff = Definition();
        // A delay of 0 counts as 1, so round time has to move on at least once. With delayFrames
        // 30 and a start at 100 the shutoff comes at 130.
        if (isOver_ || Sim().roundTime.elapsed - startedAt_ < Max(shutoff.delayFrames, 1)) return;
        // The flag and the copy of the effect come before the mutator is added, because that
        // changes the definition and shutoff need not be the one in force afterwards.
        isOver_ = true;
        const Ref<EffectModel> effect = shutoff.effectModel;
        tower->AddMutatorIncludeSubTowers(shutoff.Mutator(), {.time = shutoff.shutoffTimeFrames, .useRoundTime = true});
        if (effect && !tower->Definition().isSubTower)
            Sim().SpawnEffect(EffectOn(*effect, tower->Transform(), tower->Position()));
    }
    void State(MatchState& state) {
        state.Add("isOver", isOver_);
        state.Add("startedAt", startedAt_);
    }

private:
    int startedAt_ = 0;
    bool isOver_ = false;
};
SIMULATION_CLASS(DelayedShutoff)

// Raises what the tower sells for, a number of times.
class TowerSell final : public TowerBehavior {
public:
    RUNS(TowerSell, TowerBehavior, TowerSellModel)

    void OnSold(float) override { --chargesRemaining_; }
    // With 1 charge the multiplier holds until OnSold takes the charge; from then on this gives 0.
    float TransformSalePerc() const override { return chargesRemaining_ >= 1 ? Definition().multiplier : 0; }

    void OnInitialise() { chargesRemaining_ = Definition().charges; }
    void State(MatchState& state) { state.Add("chargesRemaining", chargesRemaining_); }

private:
    int chargesRemaining_ = 0;
};
SIMULATION_CLASS(TowerSell)

// Marks the towers that leave with any tower that has a DynamicDuo.
class DynamicDuoRemoval final : public TowerBehavior {
public:
    RUNS(DynamicDuoRemoval, TowerBehavior, DynamicDuoRemovalModel)
};
SIMULATION_CLASS(DynamicDuoRemoval)

class DynamicDuo final : public TowerBehavior {
public:
    RUNS(DynamicDuo, TowerBehavior, DynamicDuoModel)

    void OnDestroy() {
        for (DynamicDuoRemoval& partner : Factory().GetUncast<DynamicDuoRemoval>())
            Sim().SellTower(*partner.tower, partner.tower->owner);
    }
};
SIMULATION_CLASS(DynamicDuo)

}  // namespace simulation
