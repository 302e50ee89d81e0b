/*
 * Drives the one wall and the one header that the menu screens share. For the wall, a screen name
 * is looked up in a table, the result is stored as a target, and Update fades two stacked images
 * towards it, switching off the camera of the world behind once they hide it. For the header, a
 * panel turns its settings into a Header, which sets the animator's flags and is kept for its
 * callbacks. Clicks and the escape key then go through those callbacks back to the panel that was
 * shown last.
 */
#include "widgets/screens/WallAndHeader.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/Device.h"
#include "engine/animation/Animator.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "util/TextFormat.h"
#include "widgets/TowerImages.h"
#include "widgets/popups/DialogKeys.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/Navigator.h"
#include "widgets/sound/Sounds.h"

namespace widgets {
namespace {

// Weak, so if the loaded object is destroyed, the next GetInstance loads another.
Weak<CommonBackgroundScreen> background;
Weak<CommonForegroundScreen> foreground;

// Needs a frame; both callers have checked that there is one.
Object& FrameRoot() { return *Frame::instance->MainMenuContainer().Parent(); }

// Of a picture with all that hangs on it.
float& AlphaOf(Image& image) { return image.GetObject().Require<engine::CanvasGroup>().alpha; }

}  // namespace

void CommonBackgroundScreen::ScreenBackground::Describe(engine::Fields& f) {
    FIELDS(screenName, bgSprite, bgColor, ingameBgSprite, ingameBgColor);
}

DEFINE_COMPONENT(CommonBackgroundScreen) { FIELDS(screens, bgImage0, bgImage1, transitionDuration); }

CommonBackgroundScreen* CommonBackgroundScreen::GetInstance() {
    if (background || !Frame::instance) return background.Get();
    if (const Object* loaded = LoadScreenObject("CommonBackgroundUI", &FrameRoot())) {
        background = loaded->Require<CommonBackgroundScreen>();
        // A newly loaded wall has to be put in its place at once. `background` is set before this,
        // as ChangingScenes returns without it.
        ChangingScenes(!Frame::instance->isMatchRunning);
    }
    return background.Get();
}

// In the main menu it lies between the area that takes clicks for the world, and the screens.
void CommonBackgroundScreen::ChangingScenes(bool toMainMenu) {
    if (!background) return;
    Object& object = background->GetObject();
    const engine::Objects& screens = Frame::instance->MainMenuContainer().Children();
    // A first child without a ScreenTransition is taken for the main menu and not for a screen. In
    // other cases the wall goes right after the target object, or stays where it is if there is
    // none.
    if (toMainMenu && !screens.empty() && !screens[0]->Get<ScreenTransition>()) {
        object.SetParent(screens[0]);
        object.SetSiblingIndex(1);
    } else if (const Object* target =
                   VistaHelpers::FindObject(Frame::instance->GetObject(), "CommonForegroundScreenTarget")) {
        object.SetParent(target->Parent());
        // Put last first, so that taking the wall out cannot shift the target afterwards. From
        // wall, A, target, B the target moves to index 1 and the wall then goes to 2, right behind
        // it. Without this step the target would be read at 2, and the wall would land at 3,
        // behind B.
        object.SetSiblingIndex(INT32_MAX);
        object.SetSiblingIndex(target->SiblingIndex() + 1);
    }
}

// Of two for one name, the later. The entry without names is for all other screens that have a document.
const CommonBackgroundScreen::ScreenBackground* CommonBackgroundScreen::GetScreen(std::string_view name) const {
    const auto entry = std::find_if(screens.rbegin(), screens.rend(), [name](const ScreenBackground& screen) {
        return std::ranges::count(screen.screenName, name, &Text::View);
    });
    if (entry != screens.rend()) return &*entry;
    // A name without a document does not get the common wall: Show then clears the wall.
    if (!engine::Stage::Current().GetDocuments().HasScene(name)) return nullptr;
    const auto common = std::ranges::find_if(screens, &std::vector<Text>::empty, &ScreenBackground::screenName);
    return common == screens.end() ? nullptr : &*common;
}

// During a match the entry's wall for the game is preferred, and the plain one is used if it has
// none.
void CommonBackgroundScreen::Show(std::string_view screenName) {
    CommonBackgroundScreen* self = GetInstance();
    if (!self) return;
    const ScreenBackground* entry = self->GetScreen(screenName);
    if (!entry) self->ShowLocal(nullptr, {});
    else if (Frame::instance->isMatchRunning && entry->ingameBgSprite)
        self->ShowLocal(entry->ingameBgSprite, entry->ingameBgColor);
    else self->ShowLocal(entry->bgSprite, entry->bgColor);
}

// Only says where to go; Update gets there from wherever an earlier fade has left things.
void CommonBackgroundScreen::ShowLocal(const Sprite* sprite, engine::Color color) {
    // Set before the early return, so that asking again for a wall that is fading out turns the
    // fade round. With null the images keep their pictures while they fade.
    wanted = sprite;
    if (!sprite || sprite == bgImage0->GetSprite()) return;
    // The more visible image is kept as the old wall. With the front at 1 and the back at 0, the
    // front is copied to the back and the new wall starts at 0 over it. If a third wall is asked
    // for with the front at 0.3 and the back at 1, the back stays and the half-faded front is
    // dropped.
    if (AlphaOf(*bgImage0) >= AlphaOf(*bgImage1)) {
        bgImage1->SetSprite(bgImage0->GetSprite());
        bgImage1->SetColor(bgImage0->GetColor());
        AlphaOf(*bgImage1) = AlphaOf(*bgImage0);
    }
    bgImage0->SetSprite(sprite);
    bgImage0->SetColor(color);
    AlphaOf(*bgImage0) = 0;
}

void CommonBackgroundScreen::Update() {
    // While a wall fades, the world behind it is drawn too. Without a graphics card that is slow: it comes at once.
    const bool fades = !engine::Stage::Current().GetDevice().DrawsInSoftware();
    // With a duration of 0.25 s, a frame of 0.05 s moves the fade by 0.2. Unscaled time lets it go
    // on while the game's time stands still.
    const float step = fades ? async::UnscaledDeltaTime() / transitionDuration : 1;
    float &front = AlphaOf(*bgImage0), &behind = AlphaOf(*bgImage1);
    front = std::clamp(front + (wanted ? step : -step), 0.0f, 1.0f);
    // The clamp gives exactly 1, so the comparison holds. Until then the old wall keeps its
    // strength, or the world would shine through in the middle of a change. It fades by itself
    // when no wall is wanted.
    if (front == 1) behind = 0;
    else if (!wanted) behind = std::max(behind - step, 0.0f);
    // The world can be switched off as soon as one image is opaque, such as the old wall at 1
    // under a new one at 0.4. A front colour that is itself translucent keeps the world on even
    // after the fade.
    Set3DWorldActive(std::max(front, behind) < 1 || bgImage0->GetColor().a < 1);
}

void CommonBackgroundScreen::Set3DWorldActive(bool active) {
    if (Frame::instance->isMatchRunning) return;
    const auto isCamera = [](Object& object) { return object.name == "TitleWorldCamera"; };
    // Update calls this each frame, so the camera is searched for when it first has to go off.
    // Before that it has not been touched, and there is nothing to switch on again.
    if (!titleWorldCamera && !active) {
        if (const engine::Scene* world = engine::Stage::Current().FindScene("MainMenuWorld"))
            titleWorldCamera = world->Search(engine::Reach::all, isCamera);
    }
    if (titleWorldCamera) titleWorldCamera->SetActive(active);
}

// Has the face of the player's hero.
class CommonForegroundScreenHeroButton final : public Component {
public:
    COMPONENT(CommonForegroundScreenHeroButton, Component)

    void Refresh() {
        // If there is no icon, the earlier face stays.
        if (const Sprite* face = GetPrimaryHeroIcon()) icon->SetSprite(face);
    }

private:
    Weak<Image> icon;
};
DEFINE_COMPONENT(CommonForegroundScreenHeroButton) { FIELDS(icon); }

DEFINE_COMPONENT(CommonForegroundScreen) {
    FIELDS(animator, lblHeading, lblKnowledge, lblVezadoMoney, changeHeroButton);
    ACTION(BackButtonClicked);
    ACTION(ChangeHeroButtonClicked);
}

// Over the screens, and under the rewards.
CommonForegroundScreen* CommonForegroundScreen::GetInstance() {
    if (foreground || !Frame::instance) return foreground.Get();
    if (Object* loaded = LoadScreenObject("CommonForegroundUI", &FrameRoot())) {
        foreground = loaded->Require<CommonForegroundScreen>();
        const Object* loot = FrameRoot().FindChild("LootScreen");
        // Taking the index of LootScreen pushes that one up: if it was at 3 and the header behind
        // it, the header gets 3 and LootScreen 4.
        loaded->SetSiblingIndex(loot ? loot->SiblingIndex() : Frame::instance->MainMenuContainer().SiblingIndex() + 1);
    }
    return foreground.Get();
}

void CommonForegroundScreen::Set(Text parameter, bool show) {
    if (const CommonForegroundScreen* self = GetInstance()) self->animator->SetBool(parameter, show);
}

void CommonForegroundScreen::ShowHideHeroButton(bool show) {
    Set("ShowChangeHeroButton", show);
    // Refreshed whenever it is shown, as the hero may have changed since. Set has loaded the
    // header by now, if that was possible.
    if (show && foreground) foreground->changeHeroButton->Refresh();
}

// Replaces the whole header: what the caller leaves at its default is hidden, and the former
// callbacks are dropped.
void CommonForegroundScreen::Show(Header header) {
    CommonForegroundScreen* self = GetInstance();
    if (!self) return;
    ShowHideBackButton(header.showBackButton);
    ShowHideVezadoMoney(header.showVezadoMoney);
    ShowHideHeroButton(header.showChangeHeroButton);
    Set("ShowKnowledge", header.showKnowledge && Profile().rank >= util::Constants::knowledgeUnlockRank);
    Set("ShowHeading", !header.heading.empty());
    if (!header.heading.empty()) self->lblHeading->SetText(header.heading);  // one that leaves keeps its words
    // Moved last, because the lines above still read from it.
    self->shown = std::move(header);
}

void CommonForegroundScreen::Update() {
    // The animator's flags tell what is visible, so texts that are hidden are not formatted.
    if (animator->GetBool("ShowKnowledge")) lblKnowledge->SetText(util::ToGrouped(Profile().KnowledgePoints()));
    if (animator->GetBool("ShowVezadoMoney")) lblVezadoMoney->SetText(util::ToGrouped(Profile().vezadoMoney));
    // Escape stands for the back button, and counts only while that is shown. The sound is played
    // here because BackButtonClicked plays none.
    if (!animator->GetBool("ShowBackButton") || !Frame::TryEscapeButtonDown() || Navigator::IsBusy()) return;
    if (GenericUIButtonClickSounds::instance) GenericUIButtonClickSounds::instance->PlayReturnSound();
    BackButtonClicked();
}

// The callbacks are copied: they bring the next header.
void CommonForegroundScreen::BackButtonClicked() {
    // Asked again here, since the button's own action does not pass through Update. An open dialog
    // takes the click first, and the screen then stays.
    if (Navigator::IsBusy() || DialogKeys::CancelOpenDialog()) return;
    if (const Callback callback = shown.backClickedCallback) callback();
}

void CommonForegroundScreen::ChangeHeroButtonClicked() {
    // A click while screens move is dropped, not put off.
    if (ScreenTransition::InTransition()) return;
    if (const Callback callback = shown.changeHeroClickedCallback) callback();
}

DEFINE_COMPONENT(CommonPanel) {
    FIELDS(dynamicShow, locHeading, showVezadoMoney, showKnowledge, showBackButton, showChangeHeroButton, backClicked,
           changeHeroClicked);
    ACTION(Show);
}

void CommonPanel::Show() {
    // The header outlives the screens and keeps these callbacks, so they are bound to the life of
    // this panel. Without a heading key the heading is hidden.
    CommonForegroundScreen::Show({.showBackButton = showBackButton,
                                  .backClickedCallback = WhileAlive(this, &Self::BackButtonClicked),
                                  .heading = locHeading.empty() ? "" : GetText(locHeading),
                                  .showVezadoMoney = showVezadoMoney,
                                  .showKnowledge = showKnowledge,
                                  .showChangeHeroButton = showChangeHeroButton,
                                  .changeHeroClickedCallback = WhileAlive(this, &Self::ChangeHeroClicked)});
}

void CommonPanel::ShowHome() { CommonForegroundScreen::Show({.showVezadoMoney = true}); }

void CommonPanel::NoComponentShow() {
    // An empty header also lets go of the previous screen's callbacks.
    CommonForegroundScreen::Show({});
    CommonBackgroundScreen::ShowClear();
}

// Comes through the callback that Show has stored, so a click reaches the panel whose header is
// up.
void CommonPanel::BackButtonClicked() {
    backClicked.Invoke(GetObject());
    onBackClicked.Raise();
}

void CommonPanel::ChangeHeroClicked() { changeHeroClicked.Invoke(GetObject()); }

}  // namespace widgets
