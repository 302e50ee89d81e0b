#pragma once

#include "models/core/Model.h"

namespace models {

// Decides whether a unit may be a target.
class FilterModel : public Model {
public:
    DEFINITION(FilterModel, Model)
};

class FilterAllModel final : public FilterModel {
public:
    DEFINITION(FilterAllModel, FilterModel)
};

}  // namespace models
