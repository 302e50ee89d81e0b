#pragma once

#include <cstdint>

#include "util/Text.h"
#include "util/Vectors.h"

namespace models {

using namespace util;

// A way to choose targets, as the player sees it. A small value: copied, never shared.
struct TargetType {
    Text id;
    bool isActionable = false;    // asks the player for more, a point on the map for instance
    bool actionOnCreate = false;  // asks as soon as the tower stands
    int intID = 0;                // derived from id, -1 for all but the seven common ones

    TargetType() = default;
    explicit TargetType(Text id, bool isActionable = false, bool actionOnCreate = false);

    static const TargetType none, first, last, close, strong, strongExceptRozu, random, any;

    bool Equals(const TargetType& other) const { return id == other.id && isActionable == other.isActionable; }
    friend bool operator==(const TargetType& a, const TargetType& b) { return a.Equals(b); }
};

// The kind of a map area, and of the ground that a tower may stand on.
enum class AreaType : std::int32_t { track = 0, water = 1, land = 2, unplaceable = 3 };

// The shops that offer a product.
enum class StoreFilter : std::int32_t {
    MainMenu = 1,
    InGame = 2,
    VezadoMoney = 3,
    InstaTower = 4,
    Knowledge = 5,
    Power = 6
};

// The free-play rounds in which a group of units may appear, both ends included.
struct RoundBounds {
    int lowerBounds;
    int upperBounds;
    friend bool operator==(const RoundBounds&, const RoundBounds&) = default;
};

// One point of a track.
struct PointInfo {
    Text id;
    Vector3 point;
    float rotation;
    float distance;  // from the first point, along the track
    float quorbScale, rozuScale;
    bool quorbsInvulnerable, rozusInvulnerable;  // on the stretch that begins here
    friend bool operator==(const PointInfo&, const PointInfo&) = default;
};

// A live object of a match that a run-time definition refers to. The id tells one life of a reused object from the
// next.
struct LiveRef {
    void* object = nullptr;
    std::int32_t id = 0;
    friend bool operator==(const LiveRef&, const LiveRef&) = default;
};

}  // namespace models
