#pragma once

#include "models/core/Collections.h"
#include "models/core/Model.h"

namespace models {

// Equally spaced samples over 0 to 1.
class Curve final : public Object {
public:
    DEFINITION(Curve, Object)
    Array<float> samples;  // at least one

    static Ref<Curve> Over(const Array<float>& samples);
    float Evaluate(float t) const;  // ends at the outer samples, straight between two
};

}  // namespace models
