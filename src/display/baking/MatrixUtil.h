/*
 * Builds transform matrices through engine::Matrix::From, the shorter forms filling in the default
 * scale or rotation.
 */
#pragma once

#include "display/Forward.h"

// Matrices that scale, then turn, then shift. Angles are degrees.
namespace display::MatrixUtil {

inline constexpr Vector3 DefaultScale{1, 1, 1};
inline constexpr engine::Rotation DefaultRotation;

inline engine::Matrix GetTranslateScaleMatrix4x4(Vector3 translation, Vector3 scale) {
    return engine::Matrix::From(translation, DefaultRotation, scale);
}

inline engine::Matrix GetTranslateMatrix4x4(float x, float y, float z) {
    return GetTranslateScaleMatrix4x4({x, y, z}, DefaultScale);
}

// The angles go through Rotation::Euler, which settles the order of the three turns.
inline engine::Matrix GetTranslateRotationScaleMatrix4x4(Vector3 translation, Vector3 eulerAngles, Vector3 scale) {
    return engine::Matrix::From(translation, engine::Rotation::Euler(eulerAngles), scale);
}

// Chosen when the second argument is a single number: 90 becomes the Euler angles {0, 0, 90}.
inline engine::Matrix GetTranslateRotationScaleMatrix4x4(Vector3 translation, float turnAboutZ, Vector3 scale) {
    return GetTranslateRotationScaleMatrix4x4(translation, Vector3{0, 0, turnAboutZ}, scale);
}

}  // namespace display::MatrixUtil
