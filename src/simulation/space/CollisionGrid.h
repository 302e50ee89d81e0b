#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "simulation/space/Collidable.h"
#include "simulation/space/Places.h"
#include "util/Constants.h"

namespace simulation {

using FourFloats = float __attribute__((vector_size(16)));
using FourInts = std::int32_t __attribute__((vector_size(16)));

// All objects of one class by cells of 10 x 10 units. An object belongs to the cell of its centre, as it was when the
// grid was filled last.
class CollisionGrid final : public Counted {
public:
    CollisionGrid(const std::vector<RootObject*>& source, Places& places);

    void Fill();
    bool IsEmpty() const { return filledCells_.empty(); }

private:
    friend class CollisionSearch;

    static constexpr int kBucketsW = 40, kBucketsH = 33, kBucketCount = kBucketsW * kBucketsH;
    static constexpr float kCollisionXMin = -202, kCollisionYMin = -168, kCollisionWidth = 404;
    // Around the cells lie empty ones, as many as a search can reach from the last place that finds anything.
    static constexpr int kPadX = 2 * kBucketsW, kPadY = 2 * kBucketsH;
    static constexpr int kPaddedColumns = kBucketsW + 2 * kPadX, kPaddedRows = kBucketsH + 2 * kPadY;
    static constexpr int Padded(int column, int row) { return column + kPadX + (row + kPadY) * kPaddedColumns; }

    // A cell seen from the one around the centre of a search.
    struct Offset {
        std::int8_t dx, dy;
        std::int16_t cells;  // from the one to the other in the padded grid
    };
    struct Offsets;
    static const Offsets orderedNeighborOffsets;

    // Around the objects of a cell as they were filed: left, bottom, -right, -top. So one comparison tests all sides.
    using Box = FourFloats;
    // What one cell holds.
    struct Bucket {
        int begin = 0, end = 0;  // rows of `places_`
        float largestRadius = -1;
    };
    // A cell in the padded grid.
    struct Plot {
        std::int16_t cell = 0;
        std::int16_t largestCellSpan = 0;  // how many cells its largest object reaches; 0 for none that matters
    };
    // The larger of the two signed distances in cells, less what the cell's largest object reaches: to the left and
    // below no cell is too far.
    static int Gap(Offset to, Plot plot) { return Max<int>(to.dx, to.dy) - plot.largestCellSpan; }
    Box BoxOf(const Bucket& cell) const;

    static int GetBucketIndex(float x, float y);  // -1 outside
    void Clear();
    void CountObjects();
    void SortRows();

    // Most shots are small. Each cell knows the cells in which a small one that searches from it could find something:
    // a bit for each of the nearest offsets.
    static constexpr int kNear = 121;
    static constexpr float kSmall = 8;
    using Neighbours = std::array<std::uint64_t, 2>;
    void Announce(int cell) const;  // to those that its box comes near
    void AnnounceLoose() const;     // whose objects may be anywhere by now

    const std::vector<RootObject*>& source_;
    Places& places_;
    std::vector<Plot> plots_;
    std::vector<Bucket> buckets_;
    std::vector<int> filledCells_;
    mutable std::vector<Box> boxes_;  // by cell
    mutable std::vector<Neighbours> neighboursOf_;
    mutable std::size_t announcedLoose_ = 0;

    // While it is being filled.
    std::vector<int> found_, foundIn_;
    std::vector<Places::Row> rows_;
    std::vector<int> placeAt_;
};

// A search that is under way: what touches a circle, one by one. The cells come in the order of their distance from the
// one around the centre, the objects of a cell in the order of the grid. Everything in that first cell counts as
// touching.
//
// What an earlier find led to shows in the later ones: things that died are left out, moved ones are tested where they
// are now.
class CollisionSearch {
public:
    CollisionSearch(const CollisionGrid& grid, float x, float y, float radius, float gridMargin,
                    float withRadiusOverride);
    Collidable* Next();  // null at the end

private:
    void TestNeighbours();
    CollisionGrid::Box Reach() const;
    bool IsCovered(int cell) const;
    bool EnterNextCell();
    void Enter(int cell, bool isCovered);
    void TestRows();
    bool TouchesCircle(const Collidable& object, const Places::Row& at) const;

    const CollisionGrid* grid_;
    float x_, y_, radius_;
    float ownRadius_, fixedRadius_;  // an object's radius is its own times the one, and the other
    int home_;                       // the cell around the centre, in the padded grid
    int bucketSpan_;                 // the radius in cells
    int bucketAreaSize_;

    // First the neighbours that the grid knows of the cell around the centre, a bit for each that is in reach.
    int homeCell_ = -1;  // -1 when there are none to come
    CollisionGrid::Neighbours reachable_{};
    std::uint32_t cellChanges_ = 0;  // of the rows when they were tested
    int visited_ = 0;                // offsets; the rest come one by one

    // The rows of the present cell, in the same way.
    int next_ = 0, tested_ = 0, end_ = 0;
    std::uint64_t touching_ = 0;
    std::uint32_t changes_ = 0;
    bool isCovered_ = false;  // everything in it is found
};

// Lets a search be walked by `for (T& found : search)`.
template <class Search, class T>
class Walkable {
public:
    struct End {};
    class Iterator {
    public:
        explicit Iterator(Search& search) : search_(search), current_(search.Next()) {}
        T& operator*() const { return *current_; }
        Iterator& operator++() {
            current_ = search_.Next();
            return *this;
        }
        bool operator==(End) const { return !current_; }

    private:
        Search& search_;
        T* current_;
    };
    Iterator begin() { return Iterator(static_cast<Search&>(*this)); }
    End end() const { return {}; }
};

// The same with the class that was searched for.
template <class T>
class CollisionState : public Walkable<CollisionState<T>, T> {
public:
    explicit CollisionState(const CollisionSearch& search) : search_(search) {}
    T* Next() { return static_cast<T*>(search_.Next()); }

private:
    CollisionSearch search_;
};

}  // namespace simulation
