#pragma once

#include "models/core/Model.h"

namespace models {

// One type of enemy unit.
class QuorbModel final : public Model {
public:
    DEFINITION(QuorbModel, Model)
    Text id;
};

}  // namespace models
