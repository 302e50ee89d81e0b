#pragma once

#include "app/Names.h"
#include "engine/objects/Stage.h"

namespace app {

// On the root of a start-up screen's scene. Its states say when they have played; the bool "Exit" closes it.
class GenericAnimatedScene : public Component {
public:
    COMPONENT(GenericAnimatedScene, Component)

    void OnOpenAnimationFinished() { OpenAnimationFinished = true; }
    void OnCloseAnimationFinished() { CloseAnimationFinished = true; }
    Routine WaitForOpenAnimation();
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
    explicit AnimatedSceneLoader(Text sceneName) : scene_(engine::Stage::Current().PrepareScene(sceneName)) {}

    T& Activate() {
        scene_->Activate();
        return *(component_ = scene_->Find<T>());
    }
    void Unload() const { scene_->Unload(); }
    T& operator*() const { return *component_; }
    T* operator->() const { return &*component_; }

private:
    Weak<engine::Scene> scene_;
    Weak<T> component_;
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
