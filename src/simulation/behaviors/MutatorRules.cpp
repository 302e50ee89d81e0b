#include "models/filters/FilterModels.h"
#include "models/towers/MutationModels.h"
#include "models/towers/SpecialTowerModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/TowerManager.h"

// Which buffs a tower accepts and keeps, and those that it gives itself.
namespace simulation {

// ---- what it accepts ------------------------------------------------------------------------------------------------

class IgnoreAllMutatorsTower final : public TowerBehavior {
public:
    RUNS(IgnoreAllMutatorsTower, TowerBehavior, IgnoreAllMutatorsTowerModel)
    bool FilterMutation(const BehaviorMutator&, std::vector<BehaviorMutatorFilter>&) override { return false; }
};
SIMULATION_CLASS(IgnoreAllMutatorsTower)

class MutationImunityTower final : public TowerBehavior {
public:
    RUNS(MutationImunityTower, TowerBehavior, MutationImunityTowerModel)

    bool FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) override {
        const MutationImunityTowerModel& m = Definition();
        if (!m.Concerns(mutator)) return true;
        if (m.effectScale <= 0) return false;
        filters.push_back({.effectScale = m.effectScale,
                           .modifyEffectScale = m.modifyEffectScale,
                           .durationScale = m.durationScale,
                           .modifyDurationScale = m.modifyDurationScale,
                           .preventMutation = m.preventMutation});
        return true;
    }
};
SIMULATION_CLASS(MutationImunityTower)

class RemoveMutatorOnUpgrade final : public TowerBehavior {
public:
    RUNS(RemoveMutatorOnUpgrade, TowerBehavior, RemoveMutatorOnUpgradeModel)

    void OnUpgraded() override {
        const RemoveMutatorOnUpgradeModel& m = Definition();
        const Array<int> tiers = tower->Definition().tiers;
        const int wanted[] = {m.firstPath, m.secondPath, m.thirdPath};
        for (int path = 0; path < Min(3, tiers.Length()); ++path) {
            if (tiers[path] >= wanted[path]) return tower->RemoveMutatorsById(m.mutatorId);
        }
    }
};
SIMULATION_CLASS(RemoveMutatorOnUpgrade)

// ---- what it gives itself -------------------------------------------------------------------------------------------

// The tower sees camouflaged units, or does not, whatever other buffs say. It takes a tick to begin.
class OverrideCamoDetection final : public TowerBehavior {
public:
    RUNS(OverrideCamoDetection, TowerBehavior, OverrideCamoDetectionModel)

    void OnUpdatedModel() { isDue_ = true; }
    void Process(int) {
        if (std::exchange(isDue_, false)) FirstUpdate();
    }
    void State(MatchState& state) { state.Add("isDue", isDue_); }

private:
    static constexpr const char* kId = "Camo Override";

    static Ref<BehaviorMutator> MutatorTower(bool detectCamo) {
        return MakeBuff({.id = kId}, [=](const Model&, Model& changed) {
            for (FilterInvisibleModel& filter : changed.GetDescendants<FilterInvisibleModel>())
                filter.isActive = !detectCamo;
            return true;
        });
    }
    void FirstUpdate() {
        const bool detectCamo = Definition().detectCamo;
        if (std::exchange(previousDetectCamo_, detectCamo) == detectCamo) return;
        tower->RemoveMutatorsIncludeSubTowersById(kId);
        tower->AddMutatorIncludeSubTowers(*MutatorTower(detectCamo), {.useRoundTime = true});
    }
    bool isDue_ = true;
    std::optional<bool> previousDetectCamo_;  // as the buff has it
};
SIMULATION_CLASS(OverrideCamoDetection)

// The tower fires faster in steps, one for so much damage, until it has done none for a while.
class DamageBasedAttackSpeed final : public TowerBehavior {
public:
    RUNS(DamageBasedAttackSpeed, TowerBehavior, DamageBasedAttackSpeedModel)

    // Counts as if the tower had just done this much damage. It keeps the step until it does damage again.
    void OverrideMaxStacksAndPops(int overridePopCount) {
        currentDamage_ = static_cast<float>(overridePopCount);
        timeOfLastDamage_ = Sim().roundTime.elapsed;
        keepsStep_ = true;
        UpdateRate();
    }
    void OnQuorbDamaged(Quorb&, float amount) override {
        currentDamageThisFrame_ += amount;
        timeOfLastDamage_ = Sim().roundTime.elapsed;
        keepsStep_ = false;
    }

    void OnAttatched() { UpdateRate(); }
    void OnUpdatedModel() {
        steps_.clear();
        UpdateRate();
    }
    void Process(int) {
        if (currentDamageThisFrame_ > 0) {
            currentDamage_ += std::exchange(currentDamageThisFrame_, 0.0f);
            timeOfLastDamage_ = Sim().roundTime.elapsed;
            UpdateRate();
        }
        if (keepsStep_ || Sim().roundTime.elapsed - timeOfLastDamage_ < Definition().maxTimeInFramesWithoutDamage)
            return;
        UpdateRate();  // the step falls a tick after the damage is forgotten
        currentDamage_ = 0;
    }
    // The tower may only have become something else for a while.
    void OnDestroy() {
        if (mutator_) tower->RemoveMutatorIncludeSubTowers(*mutator_);
    }
    void State(MatchState& state) {
        state.Add("currentDamage", currentDamage_);
        state.Add("timeOfLastDamage", timeOfLastDamage_);
        state.Add("keepsStep", keepsStep_);
        state.Add("currentDamageThisFrame", currentDamageThisFrame_);
    }

private:
    static constexpr int kLongAgo = -99999;

    static Ref<BehaviorMutator> RateMutator(int step, float attackSpeedPercentIncrease);
    int GetRateMultiplier() const;  // the step
    void UpdateRate();

    float currentDamage_ = 0;
    float currentDamageThisFrame_ = 0;
    int timeOfLastDamage_ = kLongAgo;  // ticks of rounds
    bool keepsStep_ = false;
    // Those that were reached so far; a tower goes up and down between the same few.
    std::vector<Ref<BehaviorMutator>> steps_;
    Ref<BehaviorMutator> mutator_;
};
SIMULATION_CLASS(DamageBasedAttackSpeed)

Ref<BehaviorMutator> DamageBasedAttackSpeed::RateMutator(int step, float attackSpeedPercentIncrease) {
    return MakeBuff({.id = "DamageBasedAttackSpeed" + std::to_string(step)}, [=](const Model&, Model& changed) {
        for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>())
            weapon.SetRate(weapon.rate / (attackSpeedPercentIncrease + 1));
        return true;
    });
}

int DamageBasedAttackSpeed::GetRateMultiplier() const {
    return Max(0, Min(TruncToInt(currentDamage_ / Definition().damageThreshold), Definition().maxStacks));
}

void DamageBasedAttackSpeed::UpdateRate() {
    const int step = GetRateMultiplier();
    if (step >= static_cast<int>(steps_.size())) steps_.resize(step + 1);
    if (!steps_[step]) steps_[step] = RateMutator(step, Definition().increasePerThreshold * static_cast<float>(step));
    if (mutator_ == steps_[step]) return;
    const Ref<BehaviorMutator> old = std::exchange(mutator_, steps_[step]);
    if (old) tower->RemoveMutatorIncludeSubTowers(*old);
    tower->AddMutatorIncludeSubTowers(*mutator_, {.useRoundTime = true});
}

// Every druid of the match begins a round as if it had done so much damage.
class DruidOfWrathBuff final : public TowerBehavior {
public:
    RUNS(DruidOfWrathBuff, TowerBehavior, DruidOfWrathBuffModel)

    void OnRoundStart(int) override {
        const ScratchList<Tower*> druids;
        Sim().towerManager->GetTowersByBaseId("Druid", *druids);
        for (Tower* druid : *druids) {
            druid->entity->ForEachBehaviorInDependants<DamageBasedAttackSpeed>(
                [this](DamageBasedAttackSpeed& speed) { speed.OverrideMaxStacksAndPops(Definition().newPopCount); });
        }
    }
};
SIMULATION_CLASS(DruidOfWrathBuff)

}  // namespace simulation
