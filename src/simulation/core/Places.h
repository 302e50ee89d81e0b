#pragma once

#include <vector>

#include "util/Vectors.h"

namespace simulation {

using namespace util;

class CommonBehaviorProxy;
class RootObject;

// Where all objects of one class are, in rows that lie side by side: a search over hundreds of them reads a few cache lines
// and touches no object that it does not find. A row is the object's place in its pool. From the first time that somebody asks
// for it, the transform and the object itself keep it up to date.
class Places {
public:
    explicit Places(const std::vector<RootObject*>& pool) : objects_(pool) {}

    struct Row {
        float x, y;
        float radius;
        int id;  // of the life that it is about; -1 when that is over
    };

    int RowOf(CommonBehaviorProxy& object);
    const Row& operator[](int row) const { return rows_[row]; }
    RootObject& Object(int row) const { return *objects_[row]; }

    void Move(int row, int id, const Vector3& position) {
        Row& moved = rows_[row];
        if (moved.id != id) return;
        moved.x = position.x;
        moved.y = position.y;
    }
    void Resize(const CommonBehaviorProxy& object, float radius);
    void Leave(const CommonBehaviorProxy& object);

private:
    void Join(CommonBehaviorProxy& object);

    const std::vector<RootObject*>& objects_;
    std::vector<Row> rows_;
};

}  // namespace simulation
