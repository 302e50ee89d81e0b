#pragma once

namespace engine {
class Grid;
}

// For a grid that is filled once: its children are placed now, and stay there whichever of them are hidden later.
namespace engine::LayoutUtil {

// A grid with `rows` becomes as wide as its columns, a gap for each of them, and `paddingOffset` + 2 gaps more. For a
// grid with `columns` this is the same as FixedLayout.
void LockLayout(Grid& layout, int paddingOffset = 0);
// From the left, with the height of its rows.
void FixedLayout(Grid& layout);

}  // namespace engine::LayoutUtil
