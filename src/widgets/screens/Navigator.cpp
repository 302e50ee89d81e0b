/*
 * Opens screens by name. When a screen gives way to one that stays loaded, its own
 * ScreenTransition does the change; otherwise OpenFromScene runs as a routine on the frame. That
 * builds the scene in a HeldScreen, checks it, closes the old screen before or alongside, moves
 * the new one into the frame, opens it and calls the callback. The checks come before the wall
 * changes or input is blocked, so a screen that cannot open leaves the old one in place.
 */
#include "widgets/screens/Navigator.h"

#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/xml/Xml.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/Log.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/HandedScreen.h"
#include "widgets/screens/WallAndHeader.h"

namespace widgets {
namespace {

// A scene that is built but not awake, and goes when nobody has taken its screen.
class HeldScreen {
public:
    // A DocumentError is reported here and leaves object_ null, so test the object as a bool
    // before calling CanOpen or MoveUnder, which both dereference it.
    explicit HeldScreen(Text sceneName) {
        try {
            scene_ = engine::Stage::Current().PrepareScene(sceneName);
            const auto& roots = scene_->Roots();
            if (roots.empty() || roots[0]->Children().empty())
                throw engine::xml::DocumentError("its first root has no child");
            object_ = roots[0]->Children()[0];
        } catch (const engine::xml::DocumentError& error) { Report(sceneName, error.what()); }
    }
    HeldScreen(const HeldScreen&) = delete;
    // This also runs when the scene was built but its root had no child. A screen that MoveUnder
    // has taken out has another parent by then.
    ~HeldScreen() {
        if (scene_) scene_->Unload();
    }

    explicit operator bool() const { return bool(object_); }
    bool CanOpen(bool isHandedSomething) const {
        const auto* handed = object_->Get<HandedScreen>();
        std::string missing;
        if (!object_->Get<ScreenTransition>()) missing = "the first child of its first root has no ScreenTransition";
        else if (handed && !isHandedSomething)
            missing = "whoever opens it has to hand it something: write WhenOpen(&" +
                      std::string(handed->Class().name) + "::…)";
        if (!missing.empty()) Report(scene_->Name(), missing);
        return missing.empty();
    }
    Object& MoveUnder(Object& parent) const {
        object_->SetParent(&parent);
        return *object_;
    }

private:
    static void Report(Text sceneName, const std::string& what) {
        const std::string text = "The screen '" + std::string(sceneName) + "' cannot be opened: " + what;
        util::LogError(text);
        engine::Stage::Current().NoteDefect(text);
    }

    Weak<engine::Scene> scene_;
    Weak<Object> object_;
};

// A screen that changes the profile saves it by itself. If it has forgotten that, this saves it when the screen has
// closed.
void SaveWhatIsNot(ScreenTransition&) {
    // This stays a pointer because CurrentPlayer throws Gone while no profile is loaded, and then
    // there is nothing to save.
    player::KavuPlayer* player = nullptr;
    try {
        player = &CurrentPlayer();
    } catch (const async::Gone&) { return; }  // none is loaded yet
    if (player->HasUnsavedChanges()) player->Save();
}

enum class Leaving { atTheSameTime, first };

// It runs on the frame and holds values: the screen that asked may be gone half way.
Routine OpenFromScene(Frame& frame, Text screenName, Weak<ScreenTransition> leaver, Leaving leaving,
                      Navigator::ScreenTransitionDelegate callback) {
    Weak<ScreenTransition> screen;
    {
        const HeldScreen held(screenName);
        // The callback counts as what the screen is handed: a HandedScreen opened without one is
        // refused here.
        if (!held || !held.CanOpen(bool(callback))) co_return;
        if (leaver && !leaver->CanClose()) co_return leaver->Close();  // which says why not
        // Lives to the end of this scope, across both waits, so IsBusy says yes and buttons cannot
        // start a second opening meanwhile. It has ended when the callback runs.
        const Frame::InputBlock block;
        CommonBackgroundScreen::Show(screenName);
        if (leaver && leaving == Leaving::first) {
            leaver->Close();
            // A leaver that is destroyed when it closes turns null here, which counts as closed;
            // without that test the routine would read a dead screen.
            co_await async::Until([leaver] { return !leaver || !leaver->IsClosing(); });
        }
        co_await async::NextFrame();

        screen = held.MoveUnder(frame.MainMenuContainer()).Require<ScreenTransition>();
        screen->sceneName = screenName;
        // Also keeps FindLoaded from returning this screen, so the next request for its name
        // builds a new one.
        screen->destroysOnClose = true;
        frame.Listen(screen->OnClosedCallback, &SaveWhatIsNot);
        // Tested anew, as the leaver may have gone during the wait for the next frame.
        if (leaver && leaving == Leaving::atTheSameTime) leaver->Close();
        screen->Open();
    }
    // Comes after Open, and after the rest of the scene has been unloaded.
    if (callback) callback(*screen);
}

// A screen that is destroyed when it closes does not count.
ScreenTransition* FindLoaded(Text screenName) {
    ScreenTransition* screen = ScreenTransition::LookupTransition(screenName);
    return screen && !screen->destroysOnClose ? screen : nullptr;
}

void StartOpening(Text screenName, ScreenTransition* leaver, Leaving leaving,
                  Navigator::ScreenTransitionDelegate callback) {
    Frame& frame = *Frame::instance;
    frame.StartRoutine(OpenFromScene(frame, screenName, leaver, leaving, std::move(callback)));
}

}  // namespace

DEFINE_COMPONENT(HandedScreen) {}

void HandedScreen::CheckDocument() const {
    // CanOpen recognises such screens by Get<HandedScreen>, so a subclass has to name this base in
    // its COMPONENT line as well as in C++.
    if (!Class().IsA(componentClass))
        throw std::runtime_error("its base is HandedScreen: write COMPONENT(" + std::string(Class().name) +
                                 ", HandedScreen)");
}

DEFINE_COMPONENT(Navigator) {
    // Documents use the names of the public methods, but the three operations that open a screen
    // run the variants that ask IsBusy first.
    f.AddOperation<&Navigator::GoTo>("CloseAndTransitionTo");
    f.AddOperation<&Navigator::GoToAfterClosing>("CloseAndTransitionToSeq");
    f.AddOperation<&Navigator::GoOver>("TransitionTo");
    f.AddOperation<&Navigator::CloseNamed>("CloseScreen");
}

bool Navigator::IsBusy() { return ScreenTransition::InTransition() || Frame::BlockedInput(); }

void Navigator::CloseAndTransitionTo(Text screenName, ScreenTransitionDelegate callback) {
    ScreenTransition& own = GetObject().Require<ScreenTransition>();
    // A callback rules out the loaded screen, so that what it hands over goes to a fresh one.
    ScreenTransition* loaded = callback ? nullptr : FindLoaded(screenName);
    if (!loaded) return StartOpening(screenName, &own, Leaving::atTheSameTime, std::move(callback));
    // OpenFromScene sets the wall itself; on this path, which does not go through it, that has to
    // be done here.
    CommonBackgroundScreen::Show(screenName);
    own.CloseAndTransitionTo(loaded);
}

void Navigator::CloseAndTransitionToSeq(Text screenName, ScreenTransitionDelegate completeCallback) {
    if (FindLoaded(screenName)) return CloseAndTransitionTo(screenName);
    StartOpening(screenName, &GetObject().Require<ScreenTransition>(), Leaving::first, std::move(completeCallback));
}

void Navigator::TransitionTo(Text screenName, ScreenTransitionDelegate callback) {
    // With no leaver the value of Leaving has no effect, since both places that read it test the
    // leaver first.
    StartOpening(screenName, nullptr, Leaving::first, std::move(callback));
}

void Navigator::CloseScreen(Text screenName) {
    if (ScreenTransition* screen = ScreenTransition::LookupTransition(screenName)) screen->Close();
}

void Navigator::GoTo(Text screenName) {
    if (!IsBusy()) CloseAndTransitionTo(screenName);
}

void Navigator::GoToAfterClosing(Text screenName) {
    if (!IsBusy()) CloseAndTransitionToSeq(screenName);
}

void Navigator::GoOver(Text screenName) {
    if (!IsBusy()) TransitionTo(screenName);
}

Object* LoadScreenObject(Text sceneName, Object* parent) {
    const HeldScreen held(sceneName);
    // Skips CanOpen, so a scene whose screen has no ScreenTransition can be loaded this way. The
    // object is moved out before `held` unloads the scene.
    return held ? &held.MoveUnder(parent ? *parent : Frame::instance->MainMenuContainer()) : nullptr;
}

}  // namespace widgets
