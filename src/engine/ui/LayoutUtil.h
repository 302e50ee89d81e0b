#pragma once

namespace engine {
class Grid;
}

// For a grid that is filled once: its children are placed now, and stay there whichever of them are hidden later.
namespace engine::LayoutUtil {

// A grid of rows becomes as wide as its columns and `paddingOffset` + 2 gaps more than they have; one of columns is a
// FixedLayout.
void LockLayout(Grid& layout, int paddingOffset = 0);
// From the left, with the height of its rows.
void FixedLayout(Grid& layout);

}  // namespace engine::LayoutUtil
