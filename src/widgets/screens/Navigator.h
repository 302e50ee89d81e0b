#pragma once

#include "widgets/screens/ScreenTransition.h"

namespace widgets {

// Beside a screen's ScreenTransition: opens other screens by name.
//
// A screen that stays loaded, like "HomeScreen", is found by the name of its object. Every other is the document of
// that name below `content/scenes/`: the first child of its first root is the screen. It is moved into the frame, and
// destroyed when it has closed. If it cannot be loaded, the log says why, the old screen stays, and no callback comes.
class Navigator : public Component {
public:
    COMPONENT(Navigator, Component)
    using ScreenTransitionDelegate = util::Delegate<void(ScreenTransition&)>;

    // Closes this screen while the other opens. With a callback, the other always comes from its document.
    void CloseAndTransitionTo(Text screenName, ScreenTransitionDelegate callback = {});
    // The other opens when this one has closed.
    void CloseAndTransitionToSeq(Text screenName, ScreenTransitionDelegate completeCallback = {});
    // Over whatever is there.
    static void TransitionTo(Text screenName, ScreenTransitionDelegate callback = {});
    static void CloseScreen(Text screenName);

    static bool IsBusy();  // a screen moves or loads: a button that navigates does nothing then

private:
    // For documents, which are ignored while a screen moves.
    void GoTo(Text screenName);
    void GoToAfterClosing(Text screenName);
    void GoOver(Text screenName);
    void CloseNamed(Text screenName) { CloseScreen(screenName); }
};

// Hands something to a screen when it has opened:
//
//     CloseAndTransitionTo("DailyChallengeUI", WhenOpen(&DailyChallengeScreen::Bind, challenge));
template <class Screen, class Result, class... Params, class... Args>
Navigator::ScreenTransitionDelegate WhenOpen(Result (Screen::*hand)(Params...), Args... args) {
    return [hand, args...](ScreenTransition& opened) {
        Screen& screen = opened.GetObject().template Require<Screen>();
        (screen.*hand)(args...);
    };
}

// For a screen that is not opened by navigation: the scene's screen, awake, in the frame's container or under `parent`.
// Null if it cannot be loaded.
Object* LoadScreenObject(Text sceneName, Object* parent = nullptr);

}  // namespace widgets
