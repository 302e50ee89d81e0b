/*
 * Picks the children of a layout group, then sizes and places them. A line adds up their lengths
 * and sets them one after another along its axis; a grid derives columns and rows from their
 * number and places each by its index. Both resize themselves first if `fit` is set, because the
 * spare space is computed from the size after that.
 */
#include "engine/ui/Groups.h"

#include <algorithm>

#include "engine/objects/Describe.h"

namespace engine {

ENUM_NAMES(LayoutGroup::Justify, start, center, end)

DEFINE_COMPONENT(LayoutGroup) { FIELDS(padding, justify, fit); }
DEFINE_COMPONENT(Line) { FIELDS(gap); }
DEFINE_COMPONENT(Row) {}
DEFINE_COMPONENT(Column) {}
DEFINE_COMPONENT(Grid) { FIELDS(cell, gap, columns, rows, upwards); }

const std::vector<Object*>& LayoutGroup::Placed() const {
    static const util::Text free = "Free";
    static std::vector<Object*> placed;
    placed.assign(GetObject().Children().begin(), GetObject().Children().end());
    std::erase_if(placed, [](const Object* child) { return !child->IsActiveSelf() || child->tag == free; });
    return placed;
}

void Line::OnLayout() {
    Object& self = GetObject();
    float Vector2::* const axis = IsUpright() ? &Vector2::y : &Vector2::x;
    const auto stretches = [&](const Object* child) {
        return !fit && child->AnchorMin().*axis != child->AnchorMax().*axis;
    };
    const auto setLength = [&](Object& object, float length) {
        Vector2 size = object.Size();
        size.*axis = length;
        object.Resize(size);
    };

    const std::vector<Object*>& children = Placed();
    const float before = IsUpright() ? padding.top : padding.left, after = IsUpright() ? padding.bottom : padding.right;
    // With no children, size() - 1 wraps round; as an int it is -1, which max turns into no gaps.
    float taken = before + after + gap * std::max<int>(children.size() - 1, 0);
    for (const Object* child : children) taken += stretches(child) ? 0 : child->Size().*axis;
    if (fit) setLength(self, taken);

    const float spare = self.Size().*axis - taken;
    const auto sharers = std::ranges::count_if(children, stretches);
    const Rect rect = self.LocalRect();
    // Sharers use up the spare length, which leaves nothing to justify. In 500 units with gaps of
    // 10, a child of 100 and two that stretch, 120 is taken and each sharer gets 190.
    float along = before + (sharers ? 0 : Lead(spare));
    for (Object* child : children) {
        if (stretches(child)) setLength(*child, std::max(spare / sharers, 0.0f));
        const float length = child->Size().*axis;
        Vector3 position = child->LocalPosition();
        if (IsUpright()) position.y = rect.Top() - along - length * (1 - child->Pivot().y);
        else position.x = rect.x + along + length * child->Pivot().x;
        child->SetLocalPosition(position);
        along += length + gap;
    }
}

void Grid::OnLayout() {
    Object& self = GetObject();
    const std::vector<Object*>& children = Placed();
    const int count = static_cast<int>(children.size());
    const Vector2 step = cell + gap, margins{padding.left + padding.right, padding.top + padding.bottom};
    // There is one gap fewer than cells, hence the added gap: 320 wide with cells of 100 and gaps
    // of 10 gives 330 / 110 = 3. The 0.01 keeps rounding from losing a column.
    const int fitting = static_cast<int>((self.Size().x - margins.x + gap.x + 0.01f) / std::max(step.x, 1.0f));
    // Given rows win over given columns. The division rounds up: 7 children in 3 rows need 3
    // columns.
    const int across = rows > 0 ? (count + rows - 1) / rows : columns > 0 ? columns : std::max(fitting, 1);
    const int down = rows > 0 ? rows : (count + across - 1) / across;
    const Vector2 taken =
        margins + Vector2{std::max(across * step.x - gap.x, 0.0f), std::max(down * step.y - gap.y, 0.0f)};
    if (fit) self.Resize(rows > 0 ? Vector2{taken.x, self.Size().y} : Vector2{self.Size().x, taken.y});

    const float left = padding.left + Lead(self.Size().x - taken.x);
    for (int i = 0; i < count; ++i) {
        Object& child = *children[i];
        const int column = rows > 0 ? i / rows : i % across, line = rows > 0 ? i % rows : i / across;
        const int row = upwards ? down - 1 - line : line;
        child.SetAnchors({0, 1}, {0, 1});
        child.SetSizeDelta(cell);
        // Both anchors are at the top left, so y is negative downwards. Taking off cell.y leads to
        // the cell's lower edge, and the pivot's share goes back up from there.
        child.SetAnchoredPosition(Vector2{left + column * step.x, -padding.top - row * step.y - cell.y} +
                                  cell * child.Pivot());
    }
}

}  // namespace engine
