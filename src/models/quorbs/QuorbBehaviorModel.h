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

}  // namespace models
