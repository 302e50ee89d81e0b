#pragma once

#include "util/Scope.h"
#include "widgets/Context.h"

namespace widgets {

// On the root of the interface: what all screens need of it.
class Frame final : public Component {
public:
    COMPONENT(Frame, Component)
    static inline Weak<Frame> instance;

    // As long as one of these lives, no control takes the pointer.
    class [[nodiscard]] InputBlock {
    public:
        InputBlock();
        InputBlock(InputBlock&& other) noexcept : frame_(std::exchange(other.frame_, nullptr)) {}
        ~InputBlock();

    private:
        Weak<Frame> frame_;
    };
    static bool BlockedInput() { return instance && instance->blockCount_ > 0; }

    // As long as one of these lives, TryEscapeButtonDown says no.
    class [[nodiscard]] EscapeLock {
        util::Nested<int> counted_{escapeButtonDownLockCount_};
    };
    // Whether Escape was pressed for the screen, and not for a popup that is shown or was closed in this frame.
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
