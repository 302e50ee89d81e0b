#pragma once

namespace engine {

// While one of these lives the screen neither dims nor sleeps: for a long wait in which the player touches nothing.
class KeepScreenAwake {
public:
    KeepScreenAwake() { ++count_; }
    ~KeepScreenAwake() { --count_; }
    KeepScreenAwake(const KeepScreenAwake&) = delete;
    KeepScreenAwake& operator=(const KeepScreenAwake&) = delete;

    static bool IsWanted() { return count_ > 0; }  // the device asks once a frame

private:
    static inline int count_ = 0;
};

}  // namespace engine
