#pragma once

#include "models/core/Model.h"

namespace models {

// Something that a unit does or undergoes.
class QuorbBehaviorModel : public Model {
public:
    DEFINITION(QuorbBehaviorModel, Model)
};

// Put on a unit by a tower, which gets the credit for what it does.
class QuorbBehaviorModelWithTowerTracking : public QuorbBehaviorModel {
public:
    DEFINITION(QuorbBehaviorModelWithTowerTracking, QuorbBehaviorModel)
    int tower;  // object id; -1 for none, and no tower ever has the 0 that loaded data gives

    void StartValues() { tower = -1; }
};

// A copy of a unit behaviour that this tower (-1: none) gets the credit for. Towers that share a definition need one
// each.
template <class T>
Ref<T> CopyForTower(const T& behavior, int tower) {
    const Ref<T> copy = Clone(behavior);
    if (auto* tracking = As<QuorbBehaviorModelWithTowerTracking>(copy)) tracking->tower = tower;
    return copy;
}

}  // namespace models
