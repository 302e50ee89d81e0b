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
    // Depth 1 are the children. Null below the last one. Made when a hit first gets there: the deep ones are long.
    const Level* LevelAt(const QuorbDegradeStepper& stepper, int depth);

    std::vector<std::unique_ptr<Level>> levels;
    struct Cash {
        int layers, lowestLayer;
        float cash;
    };
    std::vector<Cash> cash;
};

struct QuorbDegradeStepper::Steps {
    OrderedMap<Text, std::unique_ptr<QuorbDegradeStep>> byName;
};

const QuorbDegradeStep::Level* QuorbDegradeStep::LevelAt(const QuorbDegradeStepper& stepper, int depth) {
    while (static_cast<int>(levels.size()) < depth) {
        auto next = std::make_unique<Level>();
        const auto addChildren = [&](QuorbDegradeStep& parent) {
            const List<QuorbModel>& children = parent.quorbModel->GetChildQuorbModels(stepper.model_);
            for (int i = 0; i < children.Count(); ++i) next->units.push_back(&stepper.GetStep(*children[i]));
        };
        if (levels.empty()) {
            next->popped = 1;
            addChildren(*this);
        } else {
            if (levels.back()->units.empty()) return nullptr;
            next->popped = levels.back()->popped + static_cast<int>(levels.back()->units.size());
            for (QuorbDegradeStep* unit : levels.back()->units) addChildren(*unit);
        }
        levels.push_back(std::move(next));
    }
    const Level* level = levels[depth - 1].get();
    return level->units.empty() ? nullptr : level;
}

// ---- set-up ---------------------------------------------------------------------------------------------------------

QuorbDegradeStepper::QuorbDegradeStepper(GameModel& model) : model_(model), steps_(std::make_unique<Steps>()) {
    for (QuorbModel* quorb : model.quorbs) {
        auto step = std::make_unique<QuorbDegradeStep>();
        step->quorbModel = Ref<QuorbModel>(quorb);
        steps_->byName[quorb->name] = std::move(step);
    }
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
        step.totalHealth += first.totalHealth;
        step.totalLayers += first.totalLayers;
    }
    const List<QuorbModel>& children = step.quorbModel->GetChildQuorbModels(model_);
    for (int i = 0; i < children.Count(); ++i) {
        const QuorbDegradeStep& child = Measured(*children[i]);
        step.totalDegrades += child.totalDegrades;
        step.effectiveHealth += child.effectiveHealth;
    }
    return step;
}

void QuorbDegradeStepper::ForceUpdate(const Array<QuorbModel>& quorbModels) {
    for (QuorbModel* quorb : quorbModels) GetStep(*quorb).quorbModel = Ref<QuorbModel>(quorb);
    for (auto& entry : steps_->byName) {
        entry.value->levels.clear();
        entry.value->cash.clear();
        entry.value->isMeasured = false;
    }
    for (auto& entry : steps_->byName) Measured(*entry.value->quorbModel);
}

// Every type that a unit can have is in the match's data.
QuorbDegradeStep& QuorbDegradeStepper::GetStep(const QuorbModel& quorbModel) const {
    const auto* step = steps_->byName.Find(quorbModel.name);
    assert(step);
    return **step;
}

// ---- hits -----------------------------------------------------------------------------------------------------------

static int TotalHealth(const QuorbDegradeStep& step, float health) {
    return TruncToInt(static_cast<float>(step.totalHealth) - step.quorbModel->maxHealth + health);
}

int QuorbDegradeStepper::GetTotalQuorbHealth(const Quorb& quorb) const {
    return TotalHealth(GetStep(*quorb.quorbModel), quorb.health);
}

int QuorbDegradeStepper::GetEffectiveHealth(const QuorbModel& quorbModel) const {
    return GetStep(quorbModel).effectiveHealth;
}

void QuorbDegradeStepper::UpdateDamageResult(Quorb& quorb, int damage, bool distributeToChildren,
                                             const Array<Text>& damageTypes) {
    DamageResult& result = quorb.damageResult;
    QuorbModel& type = *quorb.quorbModel;
    const int layerHealth = TruncToInt(quorb.health);
    result.states.Clear();
    result.numOfDegrades = result.changeInLayers = 0;
    result.cash = 0;
    result.damageTypes = damageTypes;

    if (quorb.health > static_cast<float>(damage)) {
        result.quorbModelBeforeDamage = &type;
        result.damageUsed = result.effectiveDamage = damage;
        result.states.Add({&type, layerHealth - damage});
        return;
    }

    QuorbDegradeStep& step = GetStep(type);
    result.quorbModelBeforeDamage = step.quorbModel.Get();
    if (!distributeToChildren) damage = layerHealth;  // a pop takes just what the layer has left
    const int total = TotalHealth(step, quorb.health);
    const int rest = total - damage;
    if (rest < 1) {
        result.numOfDegrades = step.totalDegrades;
        result.damageUsed = total;
        result.effectiveDamage = step.effectiveHealth - TruncToInt(type.maxHealth - quorb.health);
        result.changeInLayers = step.totalLayers;
    } else if (distributeToChildren && step.quorbModel->hasChildrenWithDifferentTotalHealths) {
        UpdateDamageResultForDifferentTotalHealths(step, damage, layerHealth, result);
    } else {
        PopLayers(step, damage, layerHealth, distributeToChildren, rest, result);
    }
    result.cash = GetCashForLayers(type, result.changeInLayers, quorb.lowestLayerNumber);
}

// Down to the deepest layer that the damage opens. What it takes there comes off every unit of that layer alike, which
// leaves each with a total health of `rest`.
void QuorbDegradeStepper::PopLayers(QuorbDegradeStep& step, int damage, int layerHealth, bool distributeToChildren,
                                    int rest, DamageResult& result) const {
    int left = damage - layerHealth;
    int depth = 1;
    const QuorbDegradeStep::Level* level = step.LevelAt(*this, depth);
    result.effectiveDamage = layerHealth;
    for (int units = level ? static_cast<int>(level->units.size()) : 0; level && left > 0;) {
        const int health = level->units[0]->LayerHealth();
        result.effectiveDamage += units * Min(left, health);
        if (left < health) break;
        const QuorbDegradeStep::Level* next = step.LevelAt(*this, depth + 1);
        const QuorbDegradeStep::Level* below = level->units[0]->LevelAt(*this, 1);
        if (!next || !below) break;
        units *= static_cast<int>(below->units.size());  // the first one's children stand for all
        left -= health;
        level = next;
        ++depth;
    }
    if (level) {
        for (QuorbDegradeStep* unit : level->units) {
            const int health =
                distributeToChildren ? rest + unit->LayerHealth() - unit->totalHealth : unit->LayerHealth();
            result.states.Add({unit->quorbModel.Get(), health});
        }
        result.changeInLayers = step.totalLayers - level->units[0]->totalLayers;
        // Pops are counted only where the damage ends with a layer: one that goes on into the next reports none.
        if (left == 0) result.numOfDegrades = level->popped;
    }
    result.damageUsed = damage;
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
            const QuorbDegradeStep::Level* children = unit.step->LevelAt(*this, 1);
            if (children)
                for (QuorbDegradeStep* child : children->units) next->Add({child, child->LayerHealth()});
        }
    }
    for (const Unit& unit : *next) result.states.Add({unit.step->quorbModel.Get(), unit.health});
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
