#pragma once

#include "widgets/Context.h"

namespace widgets {

// What the screens need of the root of the interface, on whose object it sits.
class Frame final : public Component {
public:
    COMPONENT(Frame, Component)
    static inline Weak<Frame> instance;

    // Nothing takes the pointer while there is one.
    class [[nodiscard]] InputBlock {
    public:
        InputBlock();
        InputBlock(InputBlock&& other) noexcept : frame_(std::exchange(other.frame_, nullptr)) {}
        ~InputBlock();

    private:
        Weak<Frame> frame_;
    };
    static bool BlockedInput() { return instance && instance->blockCount_ > 0; }

    // Escape means nothing to TryEscapeButtonDown while there is one.
    class [[nodiscard]] EscapeLock {
    public:
        EscapeLock() { ++escapeButtonDownLockCount_; }
        EscapeLock(const EscapeLock&) = delete;
        ~EscapeLock() { --escapeButtonDownLockCount_; }
    };
    // Not while a popup shows, nor in the frame in which it was closed.
    static bool TryEscapeButtonDown();

    // Where screens go when they are loaded. The main menu is its first child.
    Object& MainMenuContainer() const { return *mainMenuContainer_; }

    bool isMatchRunning = false;

private:
    void OnWake() override;
    void BlockInput(bool blocked);  // they are counted

    static inline int escapeButtonDownLockCount_ = 0;
    Weak<Object> mainMenuContainer_, block_;
    int blockCount_ = 0;
};

}  // namespace widgets
