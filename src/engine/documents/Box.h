#pragma once

#include <string_view>

namespace engine {

class Transform;

// Gives a rectangle the place that a document's `box` says, in canvas units: distances from the parent's edges `l r t
// b`, size `w h`, shift `x y`, pivot `p0,1`. An axis without a size stretches; with one it sticks to the edge named,
// else to the middle. A share moves the anchor: `l50%`, `t25%+10`, `x-20%`. Throws a BadValue.
void ApplyBox(std::string_view box, Transform& transform);

}  // namespace engine
