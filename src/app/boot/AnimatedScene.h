#pragma once

#include "app/Names.h"
#include "engine/objects/Stage.h"

namespace app {

namespace BootScenes {
inline constexpr const char* MAIN_SCENE = "Main";
inline constexpr const char* SPLASH_SCENE = "TarvexSplashUI";
inline constexpr const char* INITIAL_LOAD_SCENE = "InitialLoadingUI";
inline constexpr const char* TITLE_SCENE = "TitleScreenUI";
inline constexpr const char* SUN_AVATAR_SCENE = "LoadingUI";
inline constexpr const char* DATA_CONFLICT_SCENE = "DataConflictUI";
inline constexpr const char* GLOBAL_SCENE = "Global";
}  // namespace BootScenes

// On the root of a start-up screen's scene. Its states say when they have played; the bool "Exit" closes it.
class GenericAnimatedScene : public Component {
public:
    COMPONENT(GenericAnimatedScene, Component)

    void OnOpenAnimationFinished() { OpenAnimationFinished = true; }
    void OnCloseAnimationFinished() { CloseAnimationFinished = true; }
    Routine WaitForOpenAnimation();
    Routine WaitForCloseAnimation();
    Routine StartCloseAnimation();  // and waits for its end

protected:
    Weak<Animator> UiAnimator;

private:
    bool SkipAnimations = false, OpenAnimationFinished = false, CloseAnimationFinished = false;
};

// Takes such a scene through its life. It is built at once, and held back until it is activated.
template <class T>
class AnimatedSceneLoader {
public:
    explicit AnimatedSceneLoader(Text sceneName)
        : SceneName(sceneName), scene_(engine::Stage::Current().PrepareScene(sceneName)) {}
    static AnimatedSceneLoader LoadAndActivate(Text sceneName) {
        AnimatedSceneLoader loader(sceneName);
        loader.Activate();
        return loader;
    }

    T& Activate() {
        scene_->Activate();
        component_ = scene_->GetComponentInScene<T>();
        return **this;
    }
    void Unload() const { scene_->Unload(); }
    T& operator*() const {
        Check();
        return *component_;
    }
    T* operator->() const { return &**this; }

    const Text SceneName;

private:
    void Check() const {
        if (!component_) throw std::logic_error("scene " + std::string(SceneName) + " not loaded yet");
    }

    Weak<engine::Scene> scene_;
    Weak<T> component_;
};

class TarvexSplashScreen final : public GenericAnimatedScene {
public:
    COMPONENT(TarvexSplashScreen, GenericAnimatedScene)
};

// Shows how far the start-up is: the first loading screen, and the second, which speaks only of a failure.
class InitialLoadingScreen : public GenericAnimatedScene {
public:
    COMPONENT(InitialLoadingScreen, GenericAnimatedScene)
    void SetProgressBarVisible(bool visible) { progressBar->SetActive(visible); }
    void SetProgressBar(float progress);

    Weak<Label> MainText, SubText;

private:
    void OnWake() override { SetProgressBarVisible(false); }

    Weak<Object> progressBar;
    Weak<Image> progressImage;
};

}  // namespace app
