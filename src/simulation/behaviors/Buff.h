#pragma once

#include "models/core/BehaviorMutator.h"
#include "util/Delegate.h"

namespace simulation {

using namespace models;
using namespace util;

class Mutable;
class RootBehavior;

struct BuffRules {
    Text id;
    bool isUnique = true;  // buffs of this id don't add up
    int priority = 1;
    BuffIndicatorModel* indicator = nullptr;
    int stacks = 0;      // that the player is told
    float strength = 0;  // see BehaviorMutator::Strength
};

// What a buff does to `changed`, of which `base` is the definition without any buffs. False when it stays as it was.
// Results are remembered for each buff, so it goes by what it was made with, never by something that changes.
using BuffChange = Delegate<bool(const Model& base, Model& changed)>;

Ref<BehaviorMutator> MakeBuff(const BuffRules& rules, BuffChange change);

// Multiplies the time between two shots.
Ref<BehaviorMutator> RateSupportMutator(BuffRules rules, float multiplier);

// Of two unique buffs only one acts. Whether that is `other`, in whatever order they came.
bool YieldsTo(const BehaviorMutator& buff, const BehaviorMutator& other);

// Whether the holder has exactly this buff, acting or not.
bool Holds(const Mutable& holder, const BehaviorMutator& buff);

// Decides when a behaviour makes the buff anew that other towers hold from it.
//
// Renewing it changes the definitions of those towers, which may lend buffs themselves, and some definitions never
// equal their own copies. So that this comes to rest, a buff is renewed only for other values, and never in the middle
// of another renewal: then it waits for the lender's next step.
class BuffRenewal {
public:
    void Watch(RootBehavior& lender, Delegate<void()> renew);  // the buff is that of its present definition
    void DefinitionChanged();

private:
    void Retry(int elapsed);

    RootBehavior* lender_ = nullptr;  // of which this is a member
    Delegate<void()> renew_;
    Ref<Model> madeFrom_;
    bool isWaiting_ = false;
};

}  // namespace simulation
