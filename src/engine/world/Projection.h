#pragma once

#include "engine/objects/Matrix.h"

// The world has three dimensions and its picture two: it is seen from the south and from above, at util::kCameraTilt,
// without perspective. Lengths in the picture are in the world's units.
namespace engine {

static_assert(util::kCameraTilt == 60);
inline constexpr float kTiltSine = 0.8660254f;  // what is left of a length along the ground, away from the camera
inline constexpr float kTiltCosine = 0.5f;      // and of a height

inline constexpr Vector3 kLineOfSight{0, -kTiltSine, kTiltCosine};

// A figure that heads less than 10 degrees to the left or right of straight up or down faces as it did before. This is
// the sine of that angle.
inline constexpr float kMirrorSlack = 0.17f;

constexpr Vector2 Project(Vector3 point) { return {point.x, point.z * kTiltSine + point.y * kTiltCosine}; }
constexpr Vector3 OnGround(Vector2 inPicture) { return {inPicture.x, 0, inPicture.y / kTiltSine}; }

}  // namespace engine
