/*
 * Counts effects per id and grid cell and tells whether a cell still has room. Each AddPosition
 * needs one RemovePosition with the same id and a position in the same cell, or the count drifts.
 */
#include "display/scene/EffectAreaLimiter.h"

#include <algorithm>

#include "util/Numbers.h"

namespace display {

bool EffectAreaLimiter::IsPositionValid(Text id, Vector3 position, int limit) const {
    const auto* cells = limit < 1 ? nullptr : positionLimiter_.Find(id);
    const int* count = cells ? cells->Find(ConvertPosToInt(position)) : nullptr;
    return !count || *count < limit;
}

void EffectAreaLimiter::RemovePosition(Text id, Vector3 position) {
    auto* cells = positionLimiter_.Find(id);
    if (int* count = cells ? cells->Find(ConvertPosToInt(position)) : nullptr) --*count;
}

int EffectAreaLimiter::ConvertPosToInt(Vector3 position) {
    constexpr float kHalfWidth = 150, kHalfDepth = 116;
    static constexpr int kFarthest = 1 << 20;  // cells; what lies beyond must not overflow
    const auto cell = [](float share) { return std::clamp(util::TruncToInt(share), -kFarthest, kFarthest); };
    // The middle of the map gives 23 + 60 * 30 = 1823.
    return cell((position.z + kHalfDepth) / bucketHeight) + bucketW * cell((position.x + kHalfWidth) / bucketWidth);
}

}  // namespace display
