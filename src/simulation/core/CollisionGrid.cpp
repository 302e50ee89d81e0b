/*
 * Sorts objects into square cells and finds those that touch a circle, nearest cells first. Fill
 * packs the entries of each cell side by side in entries_ and notes in spans_ how far its largest
 * object reaches. A CollisionSearch then walks the shared list of offsets from its home cell, and
 * Next returns one object per call until it gives null. Entries name a row and an id, so objects
 * that die after Fill are passed over.
 */
#include "simulation/core/CollisionGrid.h"

#include <algorithm>

namespace simulation {

// ---- cells ----------------------------------------------------------------------------------------------------------------------

// Every offset that can lead from one cell to another, by distance. Ties go by column, then by row.
struct CollisionGrid::Offsets {
    static constexpr int kCount = (2 * kColumns + 1) * (2 * kRows + 1);
    Offset list[kCount];

    Offsets() {
        int count = 0;
        for (int dx = -kColumns; dx <= kColumns; ++dx) {
            for (int dy = -kRows; dy <= kRows; ++dy) {
                // The last value is the step in the padded grid, so a search adds it to its home
                // cell without working out columns and rows.
                list[count++] = {static_cast<std::int8_t>(dx), static_cast<std::int8_t>(dy),
                                 static_cast<std::int16_t>(dx + dy * kPaddedColumns)};
            }
        }
        // The list was built by column, then row, and the stable sort keeps that order for equal
        // distances.
        std::stable_sort(list, list + kCount, [](Offset a, Offset b) { return a.dx * a.dx + a.dy * a.dy < b.dx * b.dx + b.dy * b.dy; });
    }
};

const CollisionGrid::Offsets& CollisionGrid::NearestFirst() {
    static const Offsets offsets;
    return offsets;
}

// Truncation goes towards zero, so half a bucket below the edge still gives cell 0.
static int ToCell(float coordinate) { return TruncToInt(coordinate / Constants::bucketSize); }
// Rounds to the nearest whole bucket: 0.4 buckets give 0, 0.5 give 1.
static int ToSpan(float radius) { return TruncToInt(radius / Constants::bucketSize + 0.5f); }

// spans_ has a border of padding that cells_ lacks, so offsets that lead off the grid can still be
// looked up.
CollisionGrid::CollisionGrid(const std::vector<RootObject*>& source, Places& places)
    : source_(source), places_(places), spans_(kPaddedColumns * kPaddedRows), cells_(kColumns * kRows) {}

void CollisionGrid::Fill() {
    // Only cells used by the last fill are reset, which spares a pass over the whole grid.
    for (const int cell : filledCells_) {
        cells_[cell] = Cell();
        spans_[Padded(cell % kColumns, cell / kColumns)] = 0;
    }
    filledCells_.clear();
    found_.clear();
    foundIn_.clear();

    for (RootObject* object : source_) {
        if (object->IsDestroyed()) continue;
        const int row = places_.RowOf(static_cast<Collidable&>(*object));
        const Places::Row& at = places_[row];
        // Only the number of the cell is checked, so what lies a little off one side belongs to a cell on the other.
        const int number = ToCell(at.x - kLeft) + kColumns * ToCell(at.y - kBottom);
        if (number < 0 || number >= kColumns * kRows) continue;
        Cell& cell = cells_[number];
        if (cell.count++ == 0) filledCells_.push_back(number);
        if (at.radius > cell.largestRadius) cell.largestRadius = at.radius;
        found_.push_back({row, object->Id});
        foundIn_.push_back(number);
    }

    // Counts become starting places: cells with 3, 1 and 2 objects begin at 0, 3 and 4. The counts
    // drop to 0 here and grow again below as the write position.
    int begin = 0;
    for (const int number : filledCells_) {
        Cell& cell = cells_[number];
        cell.begin = begin;
        begin += std::exchange(cell.count, 0);
        // Clamped to fit the single byte of a span.
        spans_[Padded(number % kColumns, number / kColumns)] = static_cast<std::uint8_t>(Math::Clamp(ToSpan(cell.largestRadius), 0, 255));
    }
    entries_.resize(found_.size());
    // Going through found_ in order keeps the order of the source within each cell.
    for (std::size_t i = 0; i < found_.size(); ++i) {
        Cell& cell = cells_[foundIn_[i]];
        entries_[cell.begin + cell.count++] = found_[i];
    }
}

// ---- searching ------------------------------------------------------------------------------------------------------------------

CollisionSearch::CollisionSearch(const CollisionGrid& grid, float x, float y, float radius, float gridMargin, float withRadiusOverride)
    : grid_(&grid), x_(x), y_(y), radiusOverride_(withRadiusOverride) {
    using Grid = CollisionGrid;
    radius = Min(radius, Constants::floatMax);
    radius_ = Min(radius, 404.0f);  // the width of the grid
    span_ = ToSpan(radius);
    const int column = ToCell(x - Grid::kLeft), row = ToCell(y - Grid::kBottom);
    // A centre more than a grid's width or height outside visits nothing, which keeps home_ plus
    // any offset within the padding.
    const bool canReach = column >= -Grid::kColumns && column < 2 * Grid::kColumns && row >= -Grid::kRows && row < 2 * Grid::kRows;
    home_ = canReach ? Grid::Padded(column, row) : 0;
    // With margin and radius together two buckets, the half bucket added makes 2.5, cut to 2;
    // across is 5 and the 25 nearest offsets are visited.
    const int across = 2 * ToCell(gridMargin + Constants::bucketSize / 2 + radius_) + 1;
    cellsToVisit_ = grid.IsEmpty() || !canReach ? 0 : Min(across * across, Grid::Offsets::kCount);
}

bool CollisionSearch::EnterNextCell() {
    using Grid = CollisionGrid;
    static const Grid::Offset* const offsets = Grid::NearestFirst().list;
    const std::uint8_t* spans = grid_->spans_.data() + home_;
    while (visited_ < cellsToVisit_) {
        const Grid::Offset offset = offsets[visited_++];
        // With span_ at 2, a cell four columns to the right needs a span of at least 2. The
        // minimum of 1 also turns away the padding, whose span is 0, so the lookup in cells_ stays
        // inside the grid.
        const int span = spans[offset.cells];
        // The larger of the two signed distances decides: to the left and below no cell is too far for its objects.
        if (span < Max(1, Max<int>(offset.dx, offset.dy) - span_)) continue;

        const int place = home_ + offset.cells;
        const int column = place % Grid::kPaddedColumns - Grid::kPadX, row = place / Grid::kPaddedColumns - Grid::kPadY;
        const Grid::Cell& cell = grid_->cells_[column + Grid::kColumns * row];
        next_ = cell.begin;
        end_ = cell.begin + cell.count;
        // The cell's centre counts from the corner of the grid and the circle's does not, so large circles find some things
        // that lie out of their reach.
        const float centreX = static_cast<float>(column) * Constants::bucketSize + Constants::bucketSize / 2;
        const float centreY = static_cast<float>(row) * Constants::bucketSize + Constants::bucketSize / 2;
        // The first offset is the home cell itself. Objects in a covered cell skip the distance
        // test in Next.
        isCovered_ = visited_ == 1 || (x_ - radius_ < centreX - Constants::bucketExtent && x_ + radius_ > centreX + Constants::bucketExtent &&
                                       y_ - radius_ < centreY - Constants::bucketExtent && y_ + radius_ > centreY + Constants::bucketExtent);
        return true;
    }
    return false;
}

Collidable* CollisionSearch::Next() {
    const CollisionGrid& grid = *grid_;
    do {
        // The limit keeps the read inside entries_ should the grid have been filled anew with
        // fewer objects.
        for (const int end = Min(end_, static_cast<int>(grid.entries_.size())); next_ < end;) {
            const CollisionGrid::Entry entry = grid.entries_[next_++];
            const Places::Row& at = grid.places_[entry.row];
            if (!isCovered_) {
                // An override of 0 is valid and treats objects as points; a negative one means
                // their own radius. Radii of 10 and 30 touch up to a squared distance of 1600.
                const float reach = (radiusOverride_ >= 0 ? radiusOverride_ : at.radius) + radius_;
                // Written as a negated comparison so that a NaN position is rejected too.
                if (!(Math::Pow2(at.x - x_) + Math::Pow2(at.y - y_) <= reach * reach)) continue;
            }
            if (at.id != entry.id) continue;  // it died since the grid was filled
            auto& object = static_cast<Collidable&>(grid.places_.Object(entry.row));
            // Applies in covered cells as well: an object with additional circles must be touched
            // on one of them, unless a radius override is given.
            if (radiusOverride_ < 0 && !object.additionalCollisions.IsEmpty() && !TouchesCircle(object)) continue;
            return &object;
        }
    } while (EnterNextCell());
    return nullptr;
}

bool CollisionSearch::TouchesCircle(const Collidable& object) const {
    const Places::Row& at = grid_->places_[object.PoolPlace()];
    for (const CollisionGroupData& circle : object.additionalCollisions) {
        // The offset is relative to the object's current place in the row, so the circles move
        // with it.
        const Vector2 centre{at.x + circle.precalculatedOffset.x, at.y + circle.precalculatedOffset.y};
        if (centre.DistanceSquared({x_, y_}) <= Math::Pow2(circle.radius + radius_)) return true;
    }
    return false;
}

}  // namespace simulation
