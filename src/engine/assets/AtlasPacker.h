#pragma once

#include <optional>
#include <vector>

namespace engine {

// Finds room for rectangles on a page, each as low as it can lie. It packs best when the tallest come first.
class AtlasPacker {
public:
    struct Place {
        int x, y;
    };

    AtlasPacker(int width, int height) : width_(width), height_(height), skyline_{{0, 0}} {}

    std::optional<Place> Add(int width, int height);  // nothing when the page has no room for it

    int UsedWidth() const { return usedWidth_; }
    int UsedHeight() const { return usedHeight_; }

private:
    int HeightOver(std::size_t step, int width) const;

    int width_, height_;
    int usedWidth_ = 0, usedHeight_ = 0;
    std::vector<Place> skyline_;  // from each x up to the next, all below y is taken
};

}  // namespace engine
