#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "util/Vectors.h"

namespace simulation {

using namespace util;

class CommonBehaviorProxy;
class RootObject;

// Where all objects of one class are, side by side: a search over hundreds of them reads a few cache lines and touches
// no object that it does not find. Objects are known by their place in the pool. From the first time that somebody asks
// for one, its transform and the object itself keep its row up to date.
//
// A CollisionGrid may sort the rows by its cells. Then no row serves a second life until it does so again.
class Places {
public:
    explicit Places(const std::vector<RootObject*>& pool) : objects_(pool) {}

    struct Row {
        float x, y;
        float radius;
        int id;  // of the life that it is about; -1 when that is over
    };

    int PlaceOf(CommonBehaviorProxy& object);  // also starts the row of a new life
    const Row& operator[](int place) const { return rows_[rowOf_[place]]; }
    RootObject& Object(int place) const { return *objects_[place]; }

    void Move(int place, int id, const Vector3& position) {
        const int row = rowOf_[place];
        Row& moved = rows_[row];
        if (moved.id != id) return;
        moved.x = position.x;
        moved.y = position.y;
        ++changes_;
        const Filed& filed = filed_[row];
        const float drift = Max(std::abs(moved.x - filed.x), std::abs(moved.y - filed.y));
        if (drift > kLeeway) Loosen(filed.cell);
        else drift_ = Max(drift_, drift);
    }
    void Resize(const CommonBehaviorProxy& object, float radius);
    void Leave(const CommonBehaviorProxy& object);

private:
    friend class CollisionGrid;
    friend class CollisionSearch;

    // Further than this objects seldom move between two sortings. A cell from which one did, or in which one has grown,
    // is loose: a search that passes by has to look into it.
    static constexpr float kLeeway = 4;

    // As it was when the rows were sorted.
    struct Filed {
        float x = 0, y = 0;
        float radius = 0;
        int cell = 0;  // counted from 1
    };

    void Loosen(int cell) {
        if (!std::exchange(loose_[cell], true) && cell != 0) looseCells_.push_back(cell);
    }
    void Join(CommonBehaviorProxy& object);

    const std::vector<RootObject*>& objects_;
    std::vector<int> rowOf_;
    std::vector<Row> rows_{{0, 0, 0, -1}};  // the first is that of all who have none
    std::vector<int> placeAt_{0};
    std::vector<Filed> filed_{Filed()};
    std::vector<std::uint8_t> loose_{false};
    std::vector<int> looseCells_;
    std::uint32_t changes_ = 0;  // of any row
    float drift_ = 0;            // the furthest that an object of a cell that is not loose has moved

    bool isSorted_ = false;
};

}  // namespace simulation
