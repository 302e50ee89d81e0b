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

    // Closes this screen while the other opens. If you pass a callback, the other screen is always made anew from its
    // document, also if one of that name stays loaded.
    void CloseAndTransitionTo(Text screenName, ScreenTransitionDelegate callback = {});
    // The other opens when this one has closed.
    void CloseAndTransitionToSeq(Text screenName, ScreenTransitionDelegate completeCallback = {});
    // The other opens, and no screen closes.
    static void TransitionTo(Text screenName, ScreenTransitionDelegate callback = {});
    static void CloseScreen(Text screenName);

    static bool IsBusy();  // while a screen moves or loads; buttons that open screens then do nothing

private:
    // For the buttons of documents: they do nothing while a screen moves.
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

// Loads a screen without opening it by navigation, and puts it under `parent` or, without one, among the other screens.
// Null if it cannot be loaded.
Object* LoadScreenObject(Text sceneName, Object* parent = nullptr);

}  // namespace widgets
