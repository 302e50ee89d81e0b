/*
 * Builds buffs from a set of rules and a change function, and decides when a lender has to make
 * its buff anew. What tells two buffs of one id apart is their priority first and their strength
 * second. A renewal begins with a changed definition of the lender and compares it with the one
 * that the buff was made from. One flag in the simulation is shared by all renewals, so that they
 * run one after another and never inside each other.
 */
#include "simulation/behaviors/Buff.h"

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/Mutable.h"
#include "util/Scope.h"

namespace simulation {

class Buff final : public BehaviorMutator {
public:
    DEFINITION(Buff, BehaviorMutator)

    BuffChange change;
    int stacks;
    float strength;

    bool Mutate(const Model& baseModel, Model& model) override { return change(baseModel, model); }
    int StackCount() const override { return stacks; }
    float Strength() const override { return strength; }
};
DEFINE_MODEL(Buff, "Assets.Scripts.Simulation.Towers.Behaviors") { FIELDS(stacks, strength); }

Ref<BehaviorMutator> MakeBuff(const BuffRules& rules, BuffChange change) {
    return MakeMutator<Buff>([&](Buff& m) {
        m.Initialise(rules.id, rules.isUnique, rules.priority, false, Ref<BuffIndicatorModel>(rules.indicator));
        m.change = std::move(change);
        m.stacks = rules.stacks;
        m.strength = rules.strength;
    });
}

Ref<BehaviorMutator> RateSupportMutator(BuffRules rules, float multiplier) {
    // Negated so that the shorter time between shots counts as the stronger buff: 0.5 becomes -0.5
    // and wins over 0.8, which becomes -0.8.
    rules.strength = -multiplier;
    return MakeBuff(rules, [=](const Model&, Model& changed) {
        for (WeaponModel& weapon : changed.GetDescendants<WeaponModel>()) weapon.SetRate(weapon.rate * multiplier);
        return true;
    });
}

bool YieldsTo(const BehaviorMutator& buff, const BehaviorMutator& other) {
    if (&buff == &other || buff.id != other.id || buff.priority > other.priority) return false;
    // With equal priority and equal strength neither yields to the other, so a caller can't take
    // false to mean that this one is stronger.
    return buff.priority < other.priority || buff.Strength() < other.Strength();
}

bool Holds(const Mutable& holder, const BehaviorMutator& buff) {
    for (const TimedMutator* held : holder.GetMutators())
        if (held->mutator == &buff) return true;
    return false;
}

void BuffRenewal::Watch(RootBehavior& lender, Delegate<void()> renew) {
    lender_ = &lender;
    renew_ = std::move(renew);
    madeFrom_ = lender.model;
}

void BuffRenewal::DefinitionChanged() {
    if (!lender_ || HaveSameValues(madeFrom_.Get(), lender_->model.Get())) return;
    if (lender_->Sim().isRenewingBuff) {
        // However often the definition changes while another renewal runs, the process is added
        // once.
        if (!std::exchange(isWaiting_, true)) lender_->AddProcess(Bind<&BuffRenewal::Retry>(this));
        return;
    }
    const ScopedValue renewing(lender_->Sim().isRenewingBuff, true);
    // Noted before the call, so that a change set off by the renewal itself is compared with the
    // new values.
    madeFrom_ = lender_->model;
    renew_();
}

void BuffRenewal::Retry(int) {
    // Cleared first, because DefinitionChanged may find another renewal running and has to be able
    // to wait again. It also compares anew, so values that have gone back meanwhile cause no
    // renewal.
    isWaiting_ = false;
    lender_->RemoveProcess(Bind<&BuffRenewal::Retry>(this));
    DefinitionChanged();
}

}  // namespace simulation
