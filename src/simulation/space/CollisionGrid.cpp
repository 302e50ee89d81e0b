#include "simulation/space/CollisionGrid.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace simulation {

// ---- cells ----------------------------------------------------------------------------------------------------------

// Every offset that can lead from one cell to another, by distance. Ties go by column, then by row.
struct CollisionGrid::Offsets {
    static constexpr int kCount = (2 * kColumns + 1) * (2 * kRows + 1);
    Offset list[kCount];

    Offsets() {
        int count = 0;
        for (int dx = -kColumns; dx <= kColumns; ++dx) {
            for (int dy = -kRows; dy <= kRows; ++dy) {
                list[count++] = {static_cast<std::int8_t>(dx), static_cast<std::int8_t>(dy),
                                 static_cast<std::int16_t>(dx + dy * kPaddedColumns)};
            }
        }
        std::stable_sort(list, list + kCount,
                         [](Offset a, Offset b) { return a.dx * a.dx + a.dy * a.dy < b.dx * b.dx + b.dy * b.dy; });
    }
};

const CollisionGrid::Offsets CollisionGrid::nearestFirst;

static int ToCell(float coordinate) { return TruncToInt(coordinate / Constants::bucketSize); }
static int ToSpan(float radius) { return TruncToInt(radius / Constants::bucketSize + 0.5f); }

CollisionGrid::CollisionGrid(const std::vector<RootObject*>& source, Places& places)
    : source_(source),
      places_(places),
      spans_(kPaddedColumns * kPaddedRows),
      cells_(kColumns * kRows),
      neighboursOf_(kColumns * kRows) {
    places_.isSorted_ = true;
}

void CollisionGrid::Fill() {
    for (const int number : filledCells_) {
        cells_[number] = Cell();
        spans_[Padded(number % kColumns, number / kColumns)] = 0;
    }
    filledCells_.clear();
    found_.clear();
    foundIn_.clear();
    places_.loose_.assign(cells_.size() + 1, false);
    places_.anyLoose_ = false;
    std::fill(neighboursOf_.begin(), neighboursOf_.end(), Neighbours());
    neighbours_.clear();

    for (RootObject* object : source_) {
        if (object->IsDestroyed()) continue;
        const int place = places_.PlaceOf(static_cast<Collidable&>(*object));
        const Places::Row& at = places_[place];
        // Only the number of the cell is checked, so what lies a little off one side belongs to a cell on the other.
        const int column = ToCell(at.x - kLeft);
        int number = column + kColumns * ToCell(at.y - kBottom);
        if (number < 0 || number >= kColumns * kRows) number = -1;
        found_.push_back(place);
        foundIn_.push_back(number);
        if (number < 0) continue;
        Cell& cell = cells_[number];
        if (cell.end++ == 0) filledCells_.push_back(number);
        if (at.radius > cell.largestRadius) cell.largestRadius = at.radius;
        if (column < 0 || column >= kColumns || at.x < kLeft || at.y < kBottom) places_.Loosen(number + 1);
    }

    int begin = 1;
    for (const int number : filledCells_) {
        Cell& cell = cells_[number];
        cell.begin = begin;
        begin += cell.end;
        cell.end = cell.begin;
        spans_[Padded(number % kColumns, number / kColumns)] =
            static_cast<std::uint8_t>(Math::Clamp(ToSpan(cell.largestRadius), 0, 255));
    }

    // The rows in the order of the cells; what is in none comes last.
    rows_.resize(found_.size() + 1);
    rows_[0] = places_.rows_[0];
    placeAt_.resize(rows_.size());
    places_.filed_.resize(rows_.size());
    for (std::size_t i = 0; i < found_.size(); ++i) {
        const int row = foundIn_[i] < 0 ? begin++ : cells_[foundIn_[i]].end++;
        const Places::Row& moved = rows_[row] = places_[found_[i]];
        placeAt_[row] = found_[i];
        places_.filed_[row] = {moved.x, moved.y, moved.radius, foundIn_[i] + 1};
    }
    std::fill(places_.rowOf_.begin(), places_.rowOf_.end(), 0);
    for (std::size_t row = 1; row < placeAt_.size(); ++row) places_.rowOf_[placeAt_[row]] = static_cast<int>(row);
    places_.rows_.swap(rows_);
    places_.placeAt_.swap(placeAt_);
    ++places_.changes_;
}

// False for a cell without anything that matters.
bool CollisionGrid::LookAt(int home, int offset, Neighbour& found) const {
    const Offset to = nearestFirst.list[offset];
    const int place = home + to.cells;
    const int span = spans_[place];
    if (span == 0) return false;
    const int column = place % kPaddedColumns - kPadX, row = place / kPaddedColumns - kPadY;
    const int number = column + kColumns * row;
    found = {(static_cast<float>(column) + 0.5f) * Constants::bucketSize + kLeft,
             (static_cast<float>(row) + 0.5f) * Constants::bucketSize + kBottom,
             cells_[number].largestRadius,
             static_cast<std::int16_t>(number),
             static_cast<std::int16_t>(offset),
             static_cast<std::int16_t>(Max<int>(to.dx, to.dy) - span)};
    return true;
}

CollisionGrid::Neighbours CollisionGrid::NeighboursOf(int column, int row) const {
    Neighbours& known = neighboursOf_[column + kColumns * row];
    if (known.begin >= 0) return known;
    known.begin = static_cast<int>(neighbours_.size());
    const int home = Padded(column, row);
    Neighbour found;
    int lane = 4;
    for (int i = 0; i < kNear; ++i) {
        if (spans_[home + nearestFirst.list[i].cells] == 0 || !LookAt(home, i, found) || found.gap > kSmall) continue;
        if (lane == 4) {
            lane = 0;
            neighbours_.emplace_back().offset = Ints{kNear, kNear, kNear, kNear};  // too far for all until it is filled
        }
        Four& four = neighbours_.back();
        four.x[lane] = found.x;
        four.y[lane] = found.y;
        four.largestRadius[lane] = found.largestRadius;
        four.cell[lane] = found.cell;
        four.offset[lane] = found.offset;
        four.gap[lane++] = found.gap;
    }
    known.end = static_cast<int>(neighbours_.size());
    return known;
}

// ---- searching ------------------------------------------------------------------------------------------------------

CollisionSearch::CollisionSearch(const CollisionGrid& grid, float x, float y, float radius, float gridMargin,
                                 float withRadiusOverride)
    : grid_(&grid),
      x_(x),
      y_(y),
      ownRadius_(withRadiusOverride >= 0 ? 0 : 1),
      fixedRadius_(Max(withRadiusOverride, 0.0f)) {
    using Grid = CollisionGrid;
    radius = Min(radius, Constants::floatMax);
    radius_ = Min(radius, 404.0f);  // the width of the grid
    span_ = ToSpan(radius);
    const int column = ToCell(x - Grid::kLeft), row = ToCell(y - Grid::kBottom);
    const bool canReach =
        column >= -Grid::kColumns && column < 2 * Grid::kColumns && row >= -Grid::kRows && row < 2 * Grid::kRows;
    home_ = canReach ? Grid::Padded(column, row) : 0;
    const int across = 2 * ToCell(gridMargin + Constants::bucketSize / 2 + radius_) + 1;
    cellsToVisit_ = grid.IsEmpty() || !canReach ? 0 : Min(across * across, Grid::Offsets::kCount);
    if (cellsToVisit_ == 0 || span_ > Grid::kSmall || radius_ > Constants::bucketExtent || column < 0 ||
        column >= Grid::kColumns || row < 0 || row >= Grid::kRows)
        return;
    const Grid::Neighbours near = grid.NeighboursOf(column, row);
    neighbour_ = near.begin;
    neighboursEnd_ = near.end;
    visited_ = Grid::kNear;
    TestNeighbours();
}

bool CollisionSearch::IsCovered(const CollisionGrid::Neighbour& cell) const {
    if (cell.offset == 0) return true;
    // The cell's centre counts from the corner of the grid here and the circle's does not, so large circles find some
    // things that lie out of their reach.
    const float x = cell.x - CollisionGrid::kLeft, y = cell.y - CollisionGrid::kBottom;
    return x_ - radius_ < x - Constants::bucketExtent && x_ + radius_ > x + Constants::bucketExtent &&
           y_ - radius_ < y - Constants::bucketExtent && y_ + radius_ > y + Constants::bucketExtent;
}

// Leaves out the cells in which nothing can touch the circle. That saves most of the work, and changes no result.
static constexpr float kHalfCell = Constants::bucketSize / 2 + 0.01f;  // and a little for rounding

bool CollisionSearch::CanReach(const CollisionGrid::Neighbour& cell) const {
    if (cell.gap > span_) return false;
    const float reach = cell.largestRadius * ownRadius_ + fixedRadius_ + radius_ + Places::kLeeway + kHalfCell;
    return (std::abs(x_ - cell.x) <= reach && std::abs(y_ - cell.y) <= reach) || grid_->places_.loose_[cell.cell + 1] ||
           IsCovered(cell);
}

// Whether a cell or an object is near enough is anybody's guess, and wrong guesses are what a processor loses its time
// with. So many are tested at once and without a branch.
void CollisionSearch::TestNeighbours() {
    const Places& places = grid_->places_;
    const CollisionGrid::Four* fours = grid_->neighbours_.data() + neighbour_;
    const int count = Min(neighboursEnd_ - neighbour_, 16);
    const float own = ownRadius_, fixed = fixedRadius_ + radius_ + Places::kLeeway + kHalfCell;
    std::uint64_t reachable = 0;
    for (int i = 0; i < count; ++i) {
        const CollisionGrid::Four& four = fours[i];
        const CollisionGrid::Floats reach = four.largestRadius * own + fixed, dx = four.x - x_, dy = four.y - y_;
        CollisionGrid::Ints isNear =
            ((dx <= reach) & (-dx <= reach) & (dy <= reach) & (-dy <= reach)) | (four.offset == 0);
        if (places.anyLoose_) {
            const std::uint8_t* loose = places.loose_.data() + 1;
            isNear |= -CollisionGrid::Ints{loose[four.cell[0]], loose[four.cell[1]], loose[four.cell[2]],
                                           loose[four.cell[3]]};
        }
        const CollisionGrid::Ints bits =
            isNear & (four.gap <= span_) & (four.offset < cellsToVisit_) & CollisionGrid::Ints{1, 2, 4, 8};
        reachable |= static_cast<std::uint64_t>(bits[0] | bits[1] | bits[2] | bits[3]) << (4 * i);
    }
    reachable_ = reachable & pending_;
    cellChanges_ = places.changes_;
}

bool CollisionSearch::EnterNextCell() {
    while (neighbour_ < neighboursEnd_) {
        if (cellChanges_ != grid_->places_.changes_)
            TestNeighbours();  // something moved, perhaps into a cell that is still to come
        if (reachable_ == 0) {
            neighbour_ += 16;
            pending_ = ~std::uint64_t{0};
            TestNeighbours();
            continue;
        }
        const int place = std::countr_zero(reachable_);
        pending_ = ~std::uint64_t{1} << place;
        reachable_ &= pending_;
        const CollisionGrid::Four& four = grid_->neighbours_[neighbour_ + place / 4];
        Enter(four.cell[place % 4], four.offset[place % 4] == 0);
        return true;
    }
    CollisionGrid::Neighbour cell;
    while (visited_ < cellsToVisit_) {
        if (!grid_->LookAt(home_, visited_++, cell) || !CanReach(cell)) continue;
        Enter(cell.cell, IsCovered(cell));
        return true;
    }
    return false;
}

void CollisionSearch::Enter(int cell, bool isCovered) {
    next_ = grid_->cells_[cell].begin;
    end_ = grid_->cells_[cell].end;
    isCovered_ = isCovered;
    TestRows();
}

void CollisionSearch::TestRows() {
    const Places::Row* rows = grid_->places_.rows_.data() + next_;
    const int count = Min(end_ - next_, 64);
    const float x = x_, y = y_, radius = radius_, own = ownRadius_, fixed = fixedRadius_;
    const bool isCovered = isCovered_;
    std::uint64_t touching = 0;
    for (int i = 0; i < count; ++i) {
        const Places::Row& at = rows[i];
        const float dx = at.x - x, dy = at.y - y, reach = at.radius * own + fixed + radius;
        const bool touches = isCovered | (dx * dx + dy * dy <= reach * reach);
        touching |= static_cast<std::uint64_t>(touches & (at.id != -1)) << i;
    }
    touching_ = touching;
    tested_ = next_ + count;
    changes_ = grid_->places_.changes_;
}

Collidable* CollisionSearch::Next() {
    const Places& places = grid_->places_;
    while (true) {
        if (next_ < end_ && (next_ == tested_ || changes_ != places.changes_))
            TestRows();  // something moved or died since
        if (touching_ == 0) {
            next_ = tested_;
            if (next_ >= end_ && !EnterNextCell()) return nullptr;
            continue;
        }
        const int skipped = std::countr_zero(touching_);
        const int row = next_ + skipped;
        touching_ = touching_ >> skipped >> 1;
        next_ = row + 1;
        auto& object = static_cast<Collidable&>(places.Object(places.placeAt_[row]));
        if (ownRadius_ != 0 && !object.additionalCollisions.IsEmpty() && !TouchesCircle(object, places.rows_[row]))
            continue;
        return &object;
    }
}

bool CollisionSearch::TouchesCircle(const Collidable& object, const Places::Row& at) const {
    for (const CollisionGroupData& circle : object.additionalCollisions) {
        const Vector2 centre{at.x + circle.precalculatedOffset.x, at.y + circle.precalculatedOffset.y};
        if (centre.DistanceSquared({x_, y_}) <= Math::Pow2(circle.radius + radius_)) return true;
    }
    return false;
}

}  // namespace simulation
