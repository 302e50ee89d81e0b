#pragma once

#include "widgets/Context.h"

namespace widgets {

// On the root object of every screen. It opens and closes the screen through the int "AnimationIndex" of the animator
// beside it (the table Screen of ui/motion.xml), and tells when that has played. A closed screen is an inactive object.
class ScreenTransition : public Component {
public:
    COMPONENT(ScreenTransition, Component)

    virtual void Initialise() {}  // called on several screens in a row before the first of them opens
    virtual void Open();
    void ReOpen();
    void Close(bool reClose = false);
    void CloseAfterDelay(bool reClose, float delay);  // counted in frames of 1/60 s, and one more

    // They do nothing if `screen` is null. Both screens move at the same time.
    void Transition(ScreenTransition* screen, bool closeCurrent, bool reOpen = false, bool reClose = false);
    void TransitionTo(ScreenTransition* screen) { Transition(screen, false); }
    void CloseAndTransitionTo(ScreenTransition* screen) { Transition(screen, true); }
    void CloseAndReOpen(ScreenTransition* screen) { Transition(screen, true, true); }
    void ReCloseAndTransitionTo(ScreenTransition* screen) { Transition(screen, true, false, true); }

    void CheckDocument() const override;
    bool CanClose() const;  // it has an animator
    bool IsClosing() const;
    void EnableClicks(bool enableClicks);

    // Buttons that navigate ask this first.
    static bool InTransition();
    // By the name of the screen's object.
    static ScreenTransition* LookupTransition(std::string_view id);
    static ScreenTransition* TopScreen();  // the last that finished opening
    static void EndTransition(ScreenTransition& screen);

    util::Event<ScreenTransition&> OnOpenCallback, OnOpenedCallback, OnClosedCallback;
    // To close once in another way: the value of "AnimationIndex" instead of 1, and the state in which that ends.
    int OverrideTransitionId = -1;
    Text AlternativeClosedStateName;
    bool destroysOnClose = false;
    Text sceneName;  // the document that the Navigator has opened it from; none for a screen that stays loaded

protected:
    void OnWake() override;  // a subclass with an OnWake of its own must call this

private:
    void PrepareOpen();
    void BeginWait(Routine wait);
    Routine WaitUntilOpen();
    Routine WaitUntilClosed();
    Routine CloseAfterFrames(bool reClose, float delay);
    void FinishClose();

    RoutineHandle wait_;
    Weak<Object> clickBlocker_;
};

// Covers the launch of a match and the way back to the menu.
class LoadingScreen final : public Component {
public:
    COMPONENT(LoadingScreen, Component)
    static inline Weak<LoadingScreen> instance;
    Weak<ScreenTransition> transition;

private:
    void OnWake() override;
};

}  // namespace widgets
