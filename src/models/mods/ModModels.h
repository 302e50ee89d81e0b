#pragma once

#include "models/core/Model.h"

namespace models {

// Subscribes the definition that holds it to a named modifier bundle.
class ApplyModModel final : public Model {
public:
    DEFINITION(ApplyModModel, Model)
    Text mod;
    Text target;
};

}  // namespace models
