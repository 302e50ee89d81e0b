#pragma once

#include "engine/objects/Component.h"

// Groups place their active children, except those with the tag "Free". A disabled group moves none.
namespace engine {

class LayoutGroup : public Component {
public:
    COMPONENT(LayoutGroup, Component)
    enum class Justify : std::uint8_t { start, center, end };  // start is left, or top

    LayoutGroup() { HearOfLayout(); }

    // If you change these in code, call GetObject().RequestLayout().
    Insets padding;
    Justify justify = Justify::center;
    bool fit = false;  // it becomes as long as its children need

protected:
    const std::vector<Object*>& Placed() const;  // valid until the next call of any group
    float Lead(float spare) const { return spare * static_cast<float>(justify) / 2; }
};

// A child without a length in its box gets a share of what the others leave. Across the line its box says where it is.
class Line : public LayoutGroup {
public:
    COMPONENT(Line, LayoutGroup)
    float gap = 0;

protected:
    virtual bool IsUpright() const = 0;

private:
    void OnLayout() override;
};

class Row final : public Line {
public:
    COMPONENT(Row, Line)

private:
    bool IsUpright() const override { return false; }
};

class Column final : public Line {
public:
    COMPONENT(Column, Line)

private:
    bool IsUpright() const override { return true; }
};

// Cells of one size, filled row after row from the top left or, if `rows` is given, column after column.
class Grid final : public LayoutGroup {
public:
    COMPONENT(Grid, LayoutGroup)
    Vector2 cell{100, 100};
    Vector2 gap{0, 0};
    int columns = 0;  // 0: as many as fit
    int rows = 0;
    bool upwards = false;  // the first row is the lowest

private:
    void OnLayout() override;
};

}  // namespace engine
