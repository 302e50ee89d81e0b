#include "simulation/behaviors/Buff.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "simulation/objects/Mutable.h"

namespace simulation {

class Buff final : public BehaviorMutator {
public:
    DEFINITION(Buff, BehaviorMutator)

    BuffChange change;
    int stacks;

    bool Mutate(const Model& baseModel, Model& model) override { return change(baseModel, model); }
    int StackCount() const override { return stacks; }
};
DEFINE_MODEL(Buff, "Assets.Scripts.Simulation.Towers.Behaviors") { FIELDS(stacks); }

Ref<BehaviorMutator> MakeBuff(const BuffRules& rules, BuffChange change) {
    return MakeMutator<Buff>([&](Buff& m) {
        m.Initialise(rules.id, rules.isUnique, rules.priority, false, Ref<BuffIndicatorModel>(rules.indicator));
        m.change = std::move(change);
        m.stacks = rules.stacks;
    });
}

bool Holds(const Mutable& holder, const BehaviorMutator& buff) {
    for (const TimedMutator* held : holder.GetMutators())
        if (held->mutator == &buff) return true;
    return false;
}

}  // namespace simulation
