/*
 * Finds the objects whose circles touch a given circle without testing them all. Fill sorts the
 * rows of places_ by cell, then puts a box around the objects of each filled cell and tells nearby
 * cells about it. A search walks the cells outwards from its centre and tests their rows in
 * batches, and Next hands out the hits one at a time. Rows may change between two calls, so a
 * search compares places_.changes_ with the count it noted and tests again. Small searches inside
 * the grid start from the neighbour bits; the others go through the offsets one by one.
 */
#include "simulation/space/CollisionGrid.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace simulation {

// ---- cells ----------------------------------------------------------------------------------------------------------

// Every offset that can lead from one cell to another, by distance. Ties go by column, then by row.
struct CollisionGrid::Offsets {
    static constexpr int kOrderedNeighborOffsetsLength = (2 * kBucketsW + 1) * (2 * kBucketsH + 1);
    // The nearest 121 offsets are those with dx * dx + dy * dy up to 37, such as (6, 1), so none
    // goes further than 6 either way.
    static constexpr int kFar = 6;  // columns or rows, of the nearest `kNear`
    Offset list[kOrderedNeighborOffsetsLength];
    Neighbours bitOf[2 * kFar + 1][2 * kFar + 1]{};  // by row and column

    Offsets() {
        int count = 0;
        for (int dx = -kBucketsW; dx <= kBucketsW; ++dx) {
            for (int dy = -kBucketsH; dy <= kBucketsH; ++dy) {
                list[count++] = {static_cast<std::int8_t>(dx), static_cast<std::int8_t>(dy),
                                 static_cast<std::int16_t>(dx + dy * kPaddedColumns)};
            }
        }
        // Has to be stable: the loops above make the list by column and then by row, and that
        // order decides ties.
        std::stable_sort(list, list + kOrderedNeighborOffsetsLength,
                         [](Offset a, Offset b) { return a.dx * a.dx + a.dy * a.dy < b.dx * b.dx + b.dy * b.dy; });
        for (int i = 0; i < kNear; ++i)
            bitOf[list[i].dy + kFar][list[i].dx + kFar][i / 64] = std::uint64_t{1} << i % 64;
    }
};

const CollisionGrid::Offsets CollisionGrid::orderedNeighborOffsets;

// Truncation goes towards zero, so -3 / 10 gives cell 0 as 3 / 10 does. Callers that care about
// the left or bottom edge compare the coordinate itself.
static int ToCell(float coordinate) { return TruncToInt(coordinate / Constants::bucketSize); }
// Rounds to whole cells: a radius of 4 gives 0, 5 gives 1 and 12 gives 1. EnterNextCell passes
// over a cell whose largest object gives 0.
static int ToSpan(float radius) { return TruncToInt(radius / Constants::bucketSize + 0.5f); }

// Both arguments are kept by reference and have to outlive the grid.
CollisionGrid::CollisionGrid(const std::vector<RootObject*>& source, Places& places)
    : source_(source),
      places_(places),
      plots_(kPaddedColumns * kPaddedRows),
      buckets_(kBucketCount),
      boxes_(kBucketCount),
      neighboursOf_(kBucketCount) {
    places_.isSorted_ = true;
}

// Only the number of the cell is checked, so what lies a little off one side belongs to a cell on the other.
int CollisionGrid::GetBucketIndex(float x, float y) {
    // At x = 203 the column is 40, so in row 0 the number is 40, which is column 0 of row 1. The
    // sum is made in 64 bits so that far coordinates do not overflow it.
    const std::int64_t index = ToCell(x - kCollisionXMin) + std::int64_t{kBucketsW} * ToCell(y - kCollisionYMin);
    return index < 0 || index >= kBucketCount ? -1 : static_cast<int>(index);
}

void CollisionGrid::Fill() {
    Clear();
    CountObjects();
    SortRows();
    // Boxes come after SortRows because BoxOf reads the rows in their new order.
    for (const int number : filledCells_) {
        boxes_[number] = BoxOf(buckets_[number]);
        Announce(number);
    }
}

void CollisionGrid::Clear() {
    // Cells outside this list still have their default values, so resetting these is enough.
    for (const int number : filledCells_) {
        buckets_[number] = Bucket();
        plots_[Padded(number % kBucketsW, number / kBucketsW)] = Plot();
    }
    filledCells_.clear();
    found_.clear();
    foundIn_.clear();
    // One entry more than there are cells: places_ counts cells from 1, and 0 stands for being in
    // none.
    places_.loose_.assign(buckets_.size() + 1, false);
    places_.looseCells_.clear();
    places_.drift_ = 0;
    std::fill(neighboursOf_.begin(), neighboursOf_.end(), Neighbours());
    announcedLoose_ = 0;
}

// Notes the cell of each. The `end` of a bucket counts its objects meanwhile.
void CollisionGrid::CountObjects() {
    for (RootObject* object : source_) {
        if (object->IsDestroyed()) continue;
        const int place = places_.PlaceOf(static_cast<Collidable&>(*object));
        const Places::Row& at = places_[place];
        const int number = GetBucketIndex(at.x, at.y);
        found_.push_back(place);
        foundIn_.push_back(number);
        if (number < 0) continue;
        Bucket& cell = buckets_[number];
        // The first object of a cell puts it on the list, so cells are listed, and later get their
        // rows, in the order in which source_ first reaches them.
        if (cell.end++ == 0) filledCells_.push_back(number);
        if (at.radius > cell.largestRadius) cell.largestRadius = at.radius;
        // Such an object was given a cell that it does not lie in. The top needs no test, since a
        // row of 33 or more gets a number past the last cell unless x is off the left side.
        const bool isOutsideOfIt =
            at.x < kCollisionXMin || at.y < kCollisionYMin || ToCell(at.x - kCollisionXMin) >= kBucketsW;
        if (isOutsideOfIt) places_.Loosen(number + 1);
    }
}

// In the order of the cells; what is in none comes last.
void CollisionGrid::SortRows() {
    // Row 0 is kept for places without an object in the grid. If two cells hold 3 and 2 objects,
    // they begin at rows 1 and 4, and what is in no cell follows from row 6.
    int begin = 1;
    for (const int number : filledCells_) {
        Bucket& cell = buckets_[number];
        cell.begin = begin;
        begin += cell.end;
        // From here `end` is the next free row of the cell; the loop below moves it back up to the
        // real end.
        cell.end = cell.begin;
        plots_[Padded(number % kBucketsW, number / kBucketsW)] = {
            static_cast<std::int16_t>(number),
            static_cast<std::int16_t>(Math::Clamp(ToSpan(cell.largestRadius), 0, 255))};
    }

    rows_.resize(found_.size() + 1);
    rows_[0] = places_.rows_[0];
    placeAt_.resize(rows_.size());
    places_.filed_.resize(rows_.size());
    for (std::size_t i = 0; i < found_.size(); ++i) {
        const int row = foundIn_[i] < 0 ? begin++ : buckets_[foundIn_[i]].end++;
        // Reads from the old layout, so rowOf_ and the rows themselves are replaced only after
        // this loop.
        const Places::Row& moved = rows_[row] = places_[found_[i]];
        placeAt_[row] = found_[i];
        places_.filed_[row] = {moved.x, moved.y, moved.radius, foundIn_[i] + 1};
    }
    std::fill(places_.rowOf_.begin(), places_.rowOf_.end(), 0);
    for (std::size_t row = 1; row < placeAt_.size(); ++row) places_.rowOf_[placeAt_[row]] = static_cast<int>(row);
    places_.rows_.swap(rows_);
    places_.placeAt_.swap(placeAt_);
    // Tells searches under way that their tested rows are out of date.
    ++places_.changes_;
}

CollisionGrid::Box CollisionGrid::BoxOf(const Bucket& cell) const {
    // Starts inside out, so the first object sets all four sides. An object at (3, 4) with radius
    // 2 gives 1, 2, -5, -6.
    Vector2 least{Constants::floatMax, Constants::floatMax}, most = least * -1;
    for (int row = cell.begin; row < cell.end; ++row) {
        const Places::Row& at = places_.rows_[row];
        const float radius = Math::Abs(at.radius);
        least = {Min(least.x, at.x - radius), Min(least.y, at.y - radius)};
        most = {Max(most.x, at.x + radius), Max(most.y, at.y + radius)};
    }
    return Box{least.x, least.y, -most.x, -most.y};
}

// Leaving out the cells in which nothing can touch a circle saves most of the work, and changes no result.
static constexpr float kRounding = 0.01f;

void CollisionGrid::Announce(int cell) const {
    constexpr int kFar = Offsets::kFar;
    const int column = cell % kBucketsW, row = cell / kBucketsW;
    // Right and top are stored negated, so one subtraction moves all four sides outwards.
    const Box near = boxes_[cell] - (kSmall + Places::kLeeway + 2 * kRounding);
    const auto limited = [](float coordinate, int own, int count) {
        // Clamped before the cast because the box of a loose cell reaches out to about 1e9. The
        // second clamp keeps the indices of bitOf within 0 to 12 and cannot leave the grid, as
        // `own` lies in it.
        const float at = Math::Clamp(coordinate / Constants::bucketSize, 0.0f, static_cast<float>(count - 1));
        return Math::Clamp(static_cast<int>(at), own - kFar, own + kFar);
    };
    const int left = limited(near[0] - kCollisionXMin, column, kBucketsW),
              right = limited(-near[2] - kCollisionXMin, column, kBucketsW);
    const int bottom = limited(near[1] - kCollisionYMin, row, kBucketsH),
              top = limited(-near[3] - kCollisionYMin, row, kBucketsH);
    for (int y = bottom; y <= top; ++y) {
        for (int x = left; x <= right; ++x) {
            // The offset runs from the other cell to this one: seen from column 3, a cell in
            // column 5 has dx = 2 and sits at index 8.
            const Neighbours& bit = orderedNeighborOffsets.bitOf[row - y + kFar][column - x + kFar];
            Neighbours& known = neighboursOf_[x + kBucketsW * y];
            known = {known[0] | bit[0], known[1] | bit[1]};
        }
    }
}

void CollisionGrid::AnnounceLoose() const {
    // The counter lets each loose cell be announced once between two fills, however many searches
    // ask.
    while (announcedLoose_ < places_.looseCells_.size()) {
        const int cell = places_.looseCells_[announcedLoose_++] - 1;
        // Puts left and bottom at -1e9 and, being negated, right and top at 1e9, so the box meets
        // whatever reach a search has.
        boxes_[cell] = Box{} - 1e9f;
        Announce(cell);
    }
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
    // Turns an infinite radius into a finite one before it is made into cells.
    radius = Min(radius, Constants::floatMax);
    radius_ = Min(radius, Grid::kCollisionWidth);
    bucketSpan_ = ToSpan(radius);
    const int bucketGridX = ToCell(x - Grid::kCollisionXMin), bucketGridY = ToCell(y - Grid::kCollisionYMin);
    // The home cell may lie one grid size outside. With offsets of up to 40 columns that leads to
    // columns -80 to 119, which is just what the padded grid holds.
    const bool canReach = bucketGridX >= -Grid::kBucketsW && bucketGridX < 2 * Grid::kBucketsW &&
                          bucketGridY >= -Grid::kBucketsH && bucketGridY < 2 * Grid::kBucketsH;
    home_ = canReach ? Grid::Padded(bucketGridX, bucketGridY) : 0;
    // With a margin of 9 and a radius of 6 this is 2 * ToCell(20) + 1 = 5, so the 25 nearest
    // offsets are visited.
    const int across = 2 * ToCell(gridMargin + Constants::bucketSize / 2 + radius_) + 1;
    bucketAreaSize_ =
        grid.IsEmpty() || !canReach ? 0 : Min(across * across, Grid::Offsets::kOrderedNeighborOffsetsLength);
    const bool isInside = x >= Grid::kCollisionXMin && bucketGridX < Grid::kBucketsW && y >= Grid::kCollisionYMin &&
                          bucketGridY < Grid::kBucketsH;
    // homeCell_ stays -1 here, which sends EnterNextCell through the offsets one by one. The
    // negated comparison also sends a radius that is not a number this way.
    if (bucketAreaSize_ == 0 || !isInside || !(fixedRadius_ + Math::Abs(radius_) <= Grid::kSmall)) return;
    homeCell_ = bucketGridX + Grid::kBucketsW * bucketGridY;
    TestNeighbours();
}

bool CollisionSearch::IsCovered(int cell) const {
    // The cell's centre counts from the corner of the grid here and the circle's does not, so large circles find some
    // things that lie out of their reach.
    const float x = (static_cast<float>(cell % CollisionGrid::kBucketsW) + 0.5f) * Constants::bucketSize;
    const float y = (static_cast<float>(cell / CollisionGrid::kBucketsW) + 0.5f) * Constants::bucketSize;
    // It is the square around the circle that has to hold the cell, so objects near its corners
    // are found as well.
    return x_ - radius_ < x - Constants::bucketExtent && x_ + radius_ > x + Constants::bucketExtent &&
           y_ - radius_ < y - Constants::bucketExtent && y_ + radius_ > y + Constants::bucketExtent;
}

// Right, top, -left, -bottom: it meets the boxes that are nowhere above it.
CollisionGrid::Box CollisionSearch::Reach() const {
    // A circle at (10, 20) with radius 3 gives about 13, 23, -7, -17. A box of 1, 2, -5, -6 fails
    // on the third number, as its right side 5 does not get to 7.
    return CollisionGrid::Box{x_, y_, -x_, -y_} +
           (fixedRadius_ + Math::Abs(radius_) + grid_->places_.drift_ + kRounding);
}

// One bit for each of four answers.
static std::uint64_t BitsOf(FourInts answers) {
#ifdef __SSE__
    // A true answer has all bits set, so its sign bit serves as the answer.
    return static_cast<unsigned>(__builtin_ia32_movmskps(std::bit_cast<FourFloats>(answers)));
#else
    const FourInts bits = answers & FourInts{1, 2, 4, 8};
    return static_cast<unsigned>(bits[0] | bits[1] | bits[2] | bits[3]);
#endif
}

// Whether a cell or an object is near enough is anybody's guess, and wrong guesses are what a processor loses its time
// with. So many are tested at once and without a branch.
void CollisionSearch::TestNeighbours() {
    // Comes first because it changes the boxes and neighbour bits that are read below.
    grid_->AnnounceLoose();
    const CollisionGrid::Box reach = Reach();
    const CollisionGrid::Box* const home = &grid_->boxes_[homeCell_];
    for (int half = 0; half < 2; ++half) {
        std::uint64_t known = grid_->neighboursOf_[homeCell_][half];
        const int passed = visited_ - 64 * half;
        // Drops the offsets already visited when a search is tested again. With 70 visited the
        // first half becomes 0 and the second loses its lowest 6 bits; a shift by 64 or more would
        // be undefined.
        if (passed > 0) known = passed < 64 ? known >> passed << passed : 0;
        // Bit 0 is the home cell, which stays in whatever its box says.
        std::uint64_t reachable = half == 0 ? known & 1 : 0;
        for (; known != 0; known &= known - 1) {
            const int bit = std::countr_zero(known);
            const CollisionGrid::Offset to = CollisionGrid::orderedNeighborOffsets.list[64 * half + bit];
            // If all four sides meet, BitsOf gives 15, and (15 + 1) >> 4 is 1; a smaller answer
            // gives 0.
            reachable |= (BitsOf(home[to.dx + CollisionGrid::kBucketsW * to.dy] <= reach) + 1) >> 4 << bit;
        }
        reachable_[half] = reachable;
    }
    cellChanges_ = grid_->places_.changes_;
}

bool CollisionSearch::EnterNextCell() {
    while (visited_ < bucketAreaSize_) {
        const bool isKnown = homeCell_ >= 0;
        if (isKnown) {
            if (cellChanges_ != grid_->places_.changes_)
                TestNeighbours();  // something moved, perhaps into a cell that is still to come
            // The known neighbours are used up, so the search goes on with offset 121, if its area
            // goes that far.
            if ((reachable_[0] | reachable_[1]) == 0) {
                homeCell_ = -1;
                visited_ = CollisionGrid::kNear;
                continue;
            }
            const int half = reachable_[0] == 0;
            visited_ = 64 * half + std::countr_zero(reachable_[half]);
            reachable_[half] &= reachable_[half] - 1;
            // Bits come in rising order, so the ones left are out of the area too.
            if (visited_ >= bucketAreaSize_) return false;
        }
        const CollisionGrid::Offset to = CollisionGrid::orderedNeighborOffsets.list[visited_++];
        const CollisionGrid::Plot plot = grid_->plots_[home_ + to.cells];
        // Plots in the padding have span 0, so steps off the grid end here without a bounds check.
        // With dx = 3, a span of 1 leaves a gap of 2, too far for a radius of 6, whose span is 1.
        if (plot.largestCellSpan == 0 || CollisionGrid::Gap(to, plot) > bucketSpan_) continue;
        // visited_ has already moved on, so 1 means the home cell.
        const bool isCovered = visited_ == 1 || (!isKnown && IsCovered(plot.cell));
        // Known neighbours have passed the box test already. Loose cells skip it, because their
        // objects may have left the box.
        if (!isKnown && !isCovered && !grid_->places_.loose_[plot.cell + 1] &&
            BitsOf(grid_->boxes_[plot.cell] <= Reach()) != 15)
            continue;
        Enter(plot.cell, isCovered);
        return true;
    }
    return false;
}

void CollisionSearch::Enter(int cell, bool isCovered) {
    next_ = grid_->buckets_[cell].begin;
    end_ = grid_->buckets_[cell].end;
    isCovered_ = isCovered;
    TestRows();
}

// Tests up to 64 rows from next_ on and leaves a bit for each that touches. There has to be at
// least one row; Enter is called for filled cells alone.
void CollisionSearch::TestRows() {
    const Places::Row* rows = grid_->places_.rows_.data() + next_;
    const int count = Min(end_ - next_, 64);
    const float x = x_, y = y_, radius = radius_, own = ownRadius_, fixed = fixedRadius_;
    // All bits set for a covered cell and none otherwise, so it can be or-ed into the comparison.
    const std::int32_t isCovered = -isCovered_;
    std::uint64_t touching = 0;
    // Most cells hold no more than four, so this loop ends where the processor expects it to.
    for (int i = 0; i < count; i += 4) {
        // Past the end the last row is loaded again, which keeps the reads within the cell. With 6
        // rows the second round loads rows 4, 5, 5 and 5, and the mask below clears the two extra
        // bits.
        const auto load = [&](int row) { return std::bit_cast<FourFloats>(rows[Min(row, count - 1)]); };
        const FourFloats a = load(i), b = load(i + 1), c = load(i + 2), d = load(i + 3);
        // Turns four rows of x, y, radius and id into one vector for each of these, in two steps.
        const FourFloats abPlaces = __builtin_shufflevector(a, b, 0, 4, 1, 5),
                         abRest = __builtin_shufflevector(a, b, 2, 6, 3, 7);
        const FourFloats cdPlaces = __builtin_shufflevector(c, d, 0, 4, 1, 5),
                         cdRest = __builtin_shufflevector(c, d, 2, 6, 3, 7);
        const FourFloats dx = __builtin_shufflevector(abPlaces, cdPlaces, 0, 1, 4, 5) - x;
        const FourFloats dy = __builtin_shufflevector(abPlaces, cdPlaces, 2, 3, 6, 7) - y;
        const FourFloats reach = __builtin_shufflevector(abRest, cdRest, 0, 1, 4, 5) * own + fixed + radius;
        const FourInts ids = std::bit_cast<FourInts>(__builtin_shufflevector(abRest, cdRest, 2, 3, 6, 7));
        // Circles that just meet count: 3 and 4 apart with radii 2 and 3 gives 25 <= 25. Rows with
        // id -1 drop out even in a covered cell.
        touching |= BitsOf(((dx * dx + dy * dy <= reach * reach) | isCovered) & (ids != -1)) << i;
    }
    touching_ = touching & (~std::uint64_t{0} >> (64 - count));
    tested_ = next_ + count;
    changes_ = grid_->places_.changes_;
}

Collidable* CollisionSearch::Next() {
    const Places& places = grid_->places_;
    while (true) {
        // Starts again at next_, so rows already passed are not tested a second time.
        if (next_ < end_ && (next_ == tested_ || changes_ != places.changes_))
            TestRows();  // something moved or died since
        if (touching_ == 0) {
            next_ = tested_;
            if (next_ >= end_ && !EnterNextCell()) return nullptr;
            continue;
        }
        const int skipped = std::countr_zero(touching_);
        const int row = next_ + skipped;
        // Two shifts, because skipped can be 63 and one shift by 64 would be undefined. Bit 0 then
        // belongs to the new next_.
        touching_ = touching_ >> skipped >> 1;
        next_ = row + 1;
        auto& object = static_cast<Collidable&>(places.Object(places.placeAt_[row]));
        // The row's own circle is the first test; an object with further circles has to touch one
        // of those too. With an override they are not looked at.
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
