/*
 * Places rectangles by keeping a skyline of the heights taken so far, and puts each where it lies
 * lowest, the leftmost place winning a tie.
 */
#include "engine/assets/AtlasPacker.h"

#include <algorithm>

namespace engine {

int AtlasPacker::HeightOver(std::size_t step, int width) const {
    const int right = skyline_[step].x + width;
    int y = 0;
    for (; step < skyline_.size() && skyline_[step].x < right; ++step) y = std::max(y, skyline_[step].y);
    return y;
}

std::optional<AtlasPacker::Place> AtlasPacker::Add(int width, int height) {
    std::optional<Place> best;
    for (std::size_t step = 0; step < skyline_.size() && skyline_[step].x + width <= width_; ++step) {
        const int y = HeightOver(step, width);
        if (y + height <= height_ && (!best || y < best->y)) best = Place{skyline_[step].x, y};
    }
    if (!best || width <= 0 || height <= 0) return best;

    const int right = best->x + width;
    const auto first = std::ranges::lower_bound(skyline_, best->x, {}, &Place::x);
    const auto beyond = std::ranges::upper_bound(skyline_, right, {}, &Place::x);
    // What the last covered step has beyond the new rectangle keeps its height. On an empty page,
    // 10 by 4 turns {0, 0} into {0, 4}, {10, 0}.
    const Place rest{right, std::prev(beyond)->y};
    skyline_.insert(skyline_.erase(first, beyond), {Place{best->x, best->y + height}, rest});

    usedWidth_ = std::max(usedWidth_, right);
    usedHeight_ = std::max(usedHeight_, best->y + height);
    return best;
}

}  // namespace engine
