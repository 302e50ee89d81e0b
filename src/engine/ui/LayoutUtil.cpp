#include "engine/ui/LayoutUtil.h"

#include "engine/ui/Groups.h"

namespace engine::LayoutUtil {
namespace {

void LayOutOnce(Grid& layout, bool fit) {
    layout.fit = fit;
    layout.SetEnabled(true);
    layout.GetObject().RequestLayout();
    Object::UpdateLayout();
    layout.SetEnabled(false);
}

}  // namespace

// The children hang from the top left corner, so the new size does not move them.
void LockLayout(Grid& layout, int paddingOffset) {
    if (layout.rows <= 0 && layout.columns > 0) return FixedLayout(layout);
    LayOutOnce(layout, false);
    Object& container = layout.GetObject();
    if (layout.rows <= 0) return container.SetSizeDelta({0, 0});
    const int columns = (std::ssize(container.Children()) + layout.rows - 1) / layout.rows;
    container.Resize({layout.cell.x * columns + layout.gap.x * (paddingOffset + columns + 2), container.Size().y});
}

void FixedLayout(Grid& layout) {
    layout.justify = Grid::Justify::start;
    LayOutOnce(layout, true);
}

}  // namespace engine::LayoutUtil
