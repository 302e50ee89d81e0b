#pragma once

#include "util/Ref.h"

namespace models {
class BuffIndicatorModel;
}

namespace simulation {

using namespace models;
using namespace util;

class Tower;

// Whether a tower would buff another one that the player is about to place.
struct BuffQuery {
    Ref<BuffIndicatorModel> buffIndicator;  // filled in by whoever asks, as the next
    Tower* tower = nullptr;
    bool canEventuallyBuff = false;  // after some upgrades
    bool canCurrentlyBuff = false;
    int availableBuffCount = 0;  // of those that serve a limited number of towers
    int unavailableBuffCount = 0;
};

}  // namespace simulation
