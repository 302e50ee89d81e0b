/*
 * Lets start-up code wait until a scene has opened or closed. The animator's states call the two
 * registered actions, which raise flags that the routines poll; SkipAnimations ends either wait at
 * once.
 */
#include "app/boot/AnimatedScene.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace app {

DEFINE_COMPONENT(GenericAnimatedScene) {
    FIELDS(UiAnimator, SkipAnimations);
    ACTION(OnOpenAnimationFinished);
    ACTION(OnCloseAnimationFinished);
}

Routine GenericAnimatedScene::WaitForOpenAnimation() {
    co_await async::Until([this] { return OpenAnimationFinished || SkipAnimations; });
}

Routine GenericAnimatedScene::WaitForCloseAnimation() {
    co_await async::Until([this] { return CloseAnimationFinished || SkipAnimations; });
}

Routine GenericAnimatedScene::StartCloseAnimation() {
    UiAnimator->SetBool("Exit", true);
    co_await WaitForCloseAnimation();
}

DEFINE_COMPONENT(TarvexSplashScreen) {}

DEFINE_COMPONENT(InitialLoadingScreen) { FIELDS(MainText, SubText, progressBar, progressImage); }

// Out of range values are held at the ends: 1.2 fills the image as 1 does.
void InitialLoadingScreen::SetProgressBar(float progress) { progressImage->fill = std::clamp(progress, 0.0f, 1.0f); }

}  // namespace app
