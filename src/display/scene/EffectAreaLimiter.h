#pragma once

#include "display/Forward.h"
#include "util/OrderedMap.h"

namespace display {

// Keeps effects from piling up: it counts the live ones of each id in every cell of the map.
class EffectAreaLimiter final : public async::Living {
public:
    static constexpr float bucketWidth = 5, bucketHeight = 5;
    static constexpr int bucketW = 60;  // cells in a row

    bool IsPositionValid(Text id, Vector3 position, int limit) const;  // a limit below 1 is none
    void AddPosition(Text id, Vector3 position) { ++positionLimiter_[id][ConvertPosToInt(position)]; }
    void RemovePosition(Text id, Vector3 position);
    static int ConvertPosToInt(Vector3 position);

private:
    util::OrderedMap<Text, util::OrderedMap<int, int>> positionLimiter_;  // by id, then by cell
};

}  // namespace display
