#pragma once

namespace util::Math {

// Atan2(y1, x1) - Atan2(y2, x2) to the bit, in the time of one.
float Atan2Difference(float y1, float x1, float y2, float x2);

}  // namespace util::Math
