#pragma once

#include <cstdint>
#include <vector>

#include "simulation/core/Collidable.h"
#include "simulation/core/Places.h"
#include "util/Constants.h"

namespace simulation {

class CollisionGrid;

// A search that is under way: what touches a circle, one by one. The cells come in the order of their distance from the one
// around the centre, the objects of a cell in the order of the grid. Everything in that first cell counts as touching.
//
// What an earlier find led to shows in the later ones: things that died are left out, moved ones are tested where they are now.
class CollisionSearch {
public:
    CollisionSearch(const CollisionGrid& grid, float x, float y, float radius, float gridMargin, float withRadiusOverride);
    Collidable* Next();  // null at the end

private:
    bool EnterNextCell();
    bool TouchesCircle(const Collidable& object) const;

    const CollisionGrid* grid_;
    float x_, y_, radius_, radiusOverride_;
    int home_;         // the cell around the centre
    int span_;         // the radius in cells
    int cellsToVisit_;
    int visited_ = 0;
    int next_ = 0, end_ = 0;  // entries of the present cell
    bool isCovered_ = false;  // the whole of it lies in the circle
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
        Iterator& operator++() { current_ = search_.Next(); return *this; }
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

// All objects of one class by cells of 10 x 10 units. An object belongs to the cell of its centre, as it was when the grid was
// filled last.
class CollisionGrid final : public Counted {
public:
    CollisionGrid(const std::vector<RootObject*>& source, Places& places);

    void Fill();
    bool IsEmpty() const { return entries_.empty(); }

private:
    friend class CollisionSearch;

    static constexpr int kColumns = 40, kRows = 33;
    static constexpr float kLeft = -202, kBottom = -168;
    // Around the cells lie empty ones, as many as a search can reach from the last place that finds anything.
    static constexpr int kPadX = 2 * kColumns, kPadY = 2 * kRows;
    static constexpr int kPaddedColumns = kColumns + 2 * kPadX, kPaddedRows = kRows + 2 * kPadY;
    static constexpr int Padded(int column, int row) { return column + kPadX + (row + kPadY) * kPaddedColumns; }

    // A cell seen from the one around the centre.
    struct Offset {
        std::int8_t dx, dy;
        std::int16_t cells;  // from the one to the other in the padded grid
    };
    struct Offsets;
    static const Offsets& NearestFirst();

    struct Entry {
        int row;
        int id;
    };
    struct Cell {
        int begin = 0, count = 0;
        float largestRadius = -1;
    };

    const std::vector<RootObject*>& source_;
    Places& places_;
    std::vector<std::uint8_t> spans_;  // padded: how many cells its largest object reaches; 0 for none that matters
    std::vector<Cell> cells_;
    std::vector<int> filledCells_;
    std::vector<Entry> entries_;       // cell by cell
    std::vector<Entry> found_;         // while it is being filled
    std::vector<int> foundIn_;
};

}  // namespace simulation
