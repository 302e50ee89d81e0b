#pragma once

#include "util/Scope.h"

namespace engine {

// While one of these lives the screen neither dims nor sleeps: for a long wait in which the player touches nothing.
class KeepScreenAwake {
public:
    static bool IsWanted() { return count_ > 0; }  // the device asks once a frame

private:
    static inline int count_ = 0;
    util::Nested<int> counted_{count_};
};

}  // namespace engine
