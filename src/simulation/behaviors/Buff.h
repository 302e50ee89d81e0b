#pragma once

#include "models/core/BehaviorMutator.h"
#include "util/Delegate.h"

namespace simulation {

using namespace models;
using namespace util;

class Mutable;

struct BuffRules {
    Text id;
    bool isUnique = true;  // buffs of this id don't add up
    int priority = 1;
    BuffIndicatorModel* indicator = nullptr;
    int stacks = 0;  // that the player is told
};

// What a buff does to `changed`, of which `base` is the definition without any buffs. False when it stays as it was.
// Results are remembered for each buff, so it goes by what it was made with, never by something that changes.
using BuffChange = Delegate<bool(const Model& base, Model& changed)>;

Ref<BehaviorMutator> MakeBuff(const BuffRules& rules, BuffChange change);

// Whether it holds this very one, acting or not.
bool Holds(const Mutable& holder, const BehaviorMutator& buff);

}  // namespace simulation
