#pragma once

#include "models/core/Collections.h"
#include "util/SizedList.h"

namespace models {
class QuorbModel;
}

namespace simulation {

using namespace models;
using namespace util;

// What one hit did to a unit. Each unit has one, written anew by every hit; its definitions are good until the hit is
// over.
struct DamageResult {
    struct StateInfo {
        QuorbModel* quorbModel;
        int health;
    };

    QuorbModel* quorbModelBeforeDamage = nullptr;
    SizedList<StateInfo> stateInfoPool;  // the units that are left; the first is the one that was hit
    int numOfDegrades = 0;               // units popped
    int damageUsed = 0;
    int effectiveDamage = 0;  // health taken from all units together
    int changeInLayers = 0;
    float cash = 0;
    Array<Text> damageTypes;

    int NumOfStates() const { return stateInfoPool.Count(); }
};

}  // namespace simulation
