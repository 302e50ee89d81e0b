#include "simulation/units/QuorbDegradeStepper.h"

#include <algorithm>
#include <vector>

#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "simulation/units/Quorb.h"
#include "util/Numbers.h"
#include "util/OrderedMap.h"

namespace simulation {

// What is known of one type of unit.
class QuorbDegradeStep {
public:
    // The units of one depth below it.
    struct Level {
        std::vector<QuorbDegradeStep*> units;  // one entry for each, in order
        int popped;                            // units that had to go for these to appear
    };

    Ref<QuorbModel> quorbModel;
    int totalHealth = 0;  // of one line of layers from here to the last
    int totalLayers = 0;
    int totalDegrades = 0;  // units in the whole tree
    int effectiveHealth = 0;
    bool isMeasured = false;

    int LayerHealth() const { return TruncToInt(quorbModel->maxHealth); }
    QuorbDegradeStep(const QuorbDegradeStepper& stepper, QuorbModel& type) : quorbModel(&type), stepper_(stepper) {}

    // Depth 1 are the children. Null below the last one. Made when a hit first gets there: the deep ones are long.
    const Level* GetStepsForLayerIndex(int depth);
    const Level* GetImmediateChildSteps() { return GetStepsForLayerIndex(1); }
    // The deepest level that a hit reaches after it has popped this unit. `damageLeft` becomes what that level still
    // takes.
    const Level* GetSteps(int& damageLeft);
    void ClearConnections() {
        stepsForLayerIndex_.clear();
        cash.clear();
    }

    struct Cash {
        int layers, lowestLayer;
        float cash;
    };
    std::vector<Cash> cash;

private:
    void ConnectSteps();  // one level more

    const QuorbDegradeStepper& stepper_;
    std::vector<std::unique_ptr<Level>> stepsForLayerIndex_;
};

void QuorbDegradeStep::ConnectSteps() {
    const Level itself{{this}, 0};
    const Level& above = stepsForLayerIndex_.empty() ? itself : *stepsForLayerIndex_.back();
    auto next = std::make_unique<Level>();
    next->popped = above.popped + static_cast<int>(above.units.size());
    for (const QuorbDegradeStep* parent : above.units) {
        const List<QuorbModel>& children = parent->quorbModel->GetChildQuorbModels(stepper_.model_);
        for (int i = 0; i < children.Count(); ++i) next->units.push_back(&stepper_.GetStep(*children[i]));
    }
    stepsForLayerIndex_.push_back(std::move(next));
}

const QuorbDegradeStep::Level* QuorbDegradeStep::GetStepsForLayerIndex(int depth) {
    while (static_cast<int>(stepsForLayerIndex_.size()) < depth) ConnectSteps();
    const Level* level = stepsForLayerIndex_[depth - 1].get();
    return level->units.empty() ? nullptr : level;
}

// The first unit of a level stands for all.
const QuorbDegradeStep::Level* QuorbDegradeStep::GetSteps(int& damageLeft) {
    const Level* level = GetImmediateChildSteps();
    for (int depth = 2; level && damageLeft > 0; ++depth) {
        QuorbDegradeStep& first = *level->units[0];
        if (damageLeft < first.LayerHealth() || !first.GetImmediateChildSteps()) break;
        damageLeft -= first.LayerHealth();
        level = GetStepsForLayerIndex(depth);
    }
    return level;
}

// ---- set-up ---------------------------------------------------------------------------------------------------------

QuorbDegradeStepper::QuorbDegradeStepper(GameModel& model) : model_(model) {
    for (QuorbModel* quorb : model.quorbs)
        quorbDegradeStepsByName_[quorb->name] = std::make_unique<QuorbDegradeStep>(*this, *quorb);
    for (QuorbModel* quorb : model.quorbs) Measured(*quorb);
}

QuorbDegradeStepper::~QuorbDegradeStepper() = default;

// With the numbers of its whole family worked out.
QuorbDegradeStep& QuorbDegradeStepper::Measured(QuorbModel& quorbModel) {
    QuorbDegradeStep& step = GetStep(quorbModel);
    if (step.isMeasured) return step;
    step.isMeasured = true;
    step.totalHealth = step.effectiveHealth = step.LayerHealth();
    step.totalLayers = step.totalDegrades = 1;
    for (const SpawnChildrenModel& spawn : step.quorbModel->GetDescendants<SpawnChildrenModel>()) {
        if (spawn.children.Length() == 0) continue;
        const QuorbDegradeStep& first = Measured(model_.GetQuorb(spawn.children[0]));
        step.totalHealth = SaturatingAdd(step.totalHealth, first.totalHealth);
        step.totalLayers += first.totalLayers;
    }
    const List<QuorbModel>& children = step.quorbModel->GetChildQuorbModels(model_);
    for (int i = 0; i < children.Count(); ++i) {
        const QuorbDegradeStep& child = Measured(*children[i]);
        step.totalDegrades += child.totalDegrades;
        step.effectiveHealth = SaturatingAdd(step.effectiveHealth, child.effectiveHealth);
    }
    return step;
}

void QuorbDegradeStepper::ForceUpdate(const Array<QuorbModel>& quorbModels) {
    for (QuorbModel* quorb : quorbModels) GetStep(*quorb).quorbModel = Ref<QuorbModel>(quorb);
    ClearCache();
    for (auto& [name, step] : quorbDegradeStepsByName_) step->isMeasured = false;
    for (auto& [name, step] : quorbDegradeStepsByName_) Measured(*step->quorbModel);
}

void QuorbDegradeStepper::ClearCache() {
    for (auto& [name, step] : quorbDegradeStepsByName_) step->ClearConnections();
}

// Every type that a unit can have is in the match's data.
QuorbDegradeStep& QuorbDegradeStepper::GetStep(const QuorbModel& quorbModel) const {
    const auto* step = quorbDegradeStepsByName_.Find(quorbModel.name);
    assert(step);
    return **step;
}

// ---- hits -----------------------------------------------------------------------------------------------------------

static int GetCurrentTotalHealth(const QuorbDegradeStep& step, const Quorb& quorb) {
    return TruncToInt(static_cast<float>(step.totalHealth) - step.quorbModel->maxHealth + quorb.health);
}

static int GetCurrentEffectiveHealth(const QuorbDegradeStep& step, const Quorb& quorb) {
    return step.effectiveHealth - TruncToInt(quorb.quorbModel->maxHealth - quorb.health);
}

// The health that a pop takes from all units together. The first unit of a level stands for all.
static int GetEffectiveDamage(QuorbDegradeStep& step, int hitDamage, int currentLayerHealth) {
    int taken = currentLayerHealth, units = 1;
    QuorbDegradeStep* first = &step;
    for (int left = hitDamage - currentLayerHealth; left > 0; left -= first->LayerHealth()) {
        const QuorbDegradeStep::Level* children = first->GetImmediateChildSteps();
        if (!children) break;
        units *= static_cast<int>(children->units.size());
        first = children->units[0];
        taken += units * Min(left, first->LayerHealth());
    }
    return taken;
}

static void ResetDamageResult(DamageResult& result) {
    result.stateInfoPool.Clear();
    result.numOfDegrades = result.changeInLayers = 0;
    result.cash = 0;
}

// Down to the deepest layer that the damage opens. What it takes there comes off every unit of that layer alike, which
// leaves each with the same total health.
static void PopLayers(QuorbDegradeStep& step, int damage, int layerHealth, bool distributeToChildren,
                      int totalHealthAfterDamage, DamageResult& result) {
    result.damageUsed = damage;
    result.effectiveDamage = GetEffectiveDamage(step, damage, layerHealth);
    int left = damage - layerHealth;
    const QuorbDegradeStep::Level* level = step.GetSteps(left);
    if (!level) return;
    for (const QuorbDegradeStep* unit : level->units) {
        const int lost = distributeToChildren ? unit->totalHealth - totalHealthAfterDamage : 0;
        result.stateInfoPool.Add({unit->quorbModel.Get(), unit->LayerHealth() - lost});
    }
    result.changeInLayers = step.totalLayers - level->units[0]->totalLayers;
    // Pops are counted only where the damage ends with a layer: one that goes on into the next reports none.
    if (left == 0) result.numOfDegrades = level->popped;
}

int QuorbDegradeStepper::GetTotalQuorbHealth(const Quorb& quorb) const {
    return GetCurrentTotalHealth(GetStep(*quorb.quorbModel), quorb);
}

int QuorbDegradeStepper::GetEffectiveHealth(const QuorbModel& quorbModel) const {
    return GetStep(quorbModel).effectiveHealth;
}

void QuorbDegradeStepper::UpdateDamageResult(Quorb& quorb, int damage, bool distributeToChildren,
                                             const Array<Text>& damageTypes) {
    DamageResult& result = quorb.damageResult;
    QuorbModel& type = *quorb.quorbModel;
    const int layerHealth = TruncToInt(quorb.health);
    ResetDamageResult(result);
    result.damageTypes = damageTypes;

    if (Math::Round(quorb.health - static_cast<float>(damage)) > 0) {  // free play gives fractions of health
        result.quorbModelBeforeDamage = &type;
        result.damageUsed = result.effectiveDamage = damage;
        result.stateInfoPool.Add({&type, layerHealth - damage});
        return;
    }

    QuorbDegradeStep& step = GetStep(type);
    result.quorbModelBeforeDamage = step.quorbModel.Get();
    if (!distributeToChildren) damage = layerHealth;  // a pop takes just what the layer has left
    const int currentTotalHealth = GetCurrentTotalHealth(step, quorb);
    const int totalHealthAfterDamage = currentTotalHealth - damage;
    if (totalHealthAfterDamage < 1) {
        result.numOfDegrades = step.totalDegrades;
        result.damageUsed = currentTotalHealth;
        result.effectiveDamage = GetCurrentEffectiveHealth(step, quorb);
        result.changeInLayers = step.totalLayers;
    } else if (distributeToChildren && step.quorbModel->hasChildrenWithDifferentTotalHealths) {
        UpdateDamageResultForDifferentTotalHealths(step, damage, layerHealth, result);
    } else {
        PopLayers(step, damage, layerHealth, distributeToChildren, totalHealthAfterDamage, result);
    }
    result.cash = GetCashForLayers(type, result.changeInLayers, quorb.lowestLayerNumber);
}

// Every point of damage is dealt to all units that there are at that moment, children of those that it popped included
// from the next point on. Goes from pop to pop instead of point to point.
void QuorbDegradeStepper::UpdateDamageResultForDifferentTotalHealths(QuorbDegradeStep& step, int damage,
                                                                     int layerHealth, DamageResult& result) const {
    struct Unit {
        QuorbDegradeStep* step;
        int health;
    };
    const ScratchList<Unit> current, next;
    next->Add({&step, layerHealth});
    result.damageUsed = Max(damage, 0);
    result.effectiveDamage = 0;
    while (damage > 0 && !next->IsEmpty()) {
        current->Set(*next);
        next->Clear();
        int points = damage;
        for (const Unit& unit : *current)
            points = Min(points, Max(unit.health, 1));  // one without health goes at the first point
        damage -= points;
        result.effectiveDamage += points * current->Count();
        for (const Unit& unit : *current) {
            if (unit.health > points) {
                next->Add({unit.step, unit.health - points});
                continue;
            }
            ++result.numOfDegrades;
            const QuorbDegradeStep::Level* children = unit.step->GetImmediateChildSteps();
            if (children)
                for (QuorbDegradeStep* child : children->units) next->Add({child, child->LayerHealth()});
        }
    }
    for (const Unit& unit : *next) result.stateInfoPool.Add({unit.step->quorbModel.Get(), unit.health});
    result.changeInLayers = result.numOfDegrades;
}

// What so many layers from this one down are worth, leaving out those above the lowest that the unit had reached: it
// has paid for them before it grew back.
float QuorbDegradeStepper::GetCashForLayers(QuorbModel& quorbModel, int layers, int lowestLayer) const {
    if (layers < 1) return 0;
    float cash = 0;
    if (quorbModel.layerNumber <= lowestLayer) {
        if (const auto* pay = quorbModel.GetDescendant<DistributeCashModel>()) cash = pay->cash + pay->additionalCash;
    }
    if (layers < 2) return cash;
    const List<QuorbModel>& children = quorbModel.GetChildQuorbModels(model_);
    for (int i = 0; i < children.Count(); ++i) {
        QuorbDegradeStep& child = GetStep(*children[i]);
        const auto known = std::find_if(child.cash.begin(), child.cash.end(), [&](const QuorbDegradeStep::Cash& entry) {
            return entry.layers == layers - 1 && entry.lowestLayer == lowestLayer;
        });
        if (known != child.cash.end()) {
            cash += known->cash;
            continue;
        }
        const float childCash = GetCashForLayers(*children[i], layers - 1, lowestLayer);
        child.cash.push_back({layers - 1, lowestLayer, childCash});
        cash += childCash;
    }
    return cash;
}

}  // namespace simulation
