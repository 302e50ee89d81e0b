// What answers a click in the valley behind the home screen.
#include <algorithm>
#include <optional>

#include "app/live/DailyRewardsScreen.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "app/progression/RewardsScreen.h"
#include "async/Loop.h"
#include "display/props/Interactable.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/world/Camera.h"
#include "engine/world/WorldText.h"
#include "maps/PlayInteractableAudio.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/DailyChallengeModel.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "util/Constants.h"
#include "util/Log.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using display::InteractableObject;

// Below this rank both the challenges and their editor stay shut.
constexpr int kEventsRank = util::Constants::dailyChallengeUnlockRank;

void PlayClickSound() { GenericUIButtonClickSounds::instance->PlayClickSound(); }

// On the part of the screen through which the world is seen.
class InteractionChecker final : public Component, public engine::PressHandler {
public:
    COMPONENT(InteractionChecker, Component)

    void OnPointerClick(const engine::PointerEvent& event) override {
        if (UiScreen::IsBusy()) return;
        // Looked up at the click; without an active camera of that name the click does nothing.
        const Object* camera = engine::Stage::Current().Search(
            engine::Reach::active, [](Object& object) { return object.name == "TitleWorldCamera"; });
        const Object* hit = camera ? camera->Require<engine::Camera>().Pick(event.position) : nullptr;
        if (!hit) return;
        for (InteractableObject* interactable : hit->GetAll<InteractableObject>()) interactable->OnInteract();
    }
};
DEFINE_COMPONENT(InteractionChecker) {}

// Beside a camera: it fills the same part of the screen as the interface. Of a picture that is too high for that, the
// sky loses more than the ground, where the buttons stand.
class KeepGroundInView final : public Component {
public:
    COMPONENT(KeepGroundInView, Component)

private:
    void LateUpdate() override {
        engine::Camera& camera = GetObject().Require<engine::Camera>();
        // Set first, since the height that fits is read from it below.
        camera.SetPixelRect(Frame::instance->MainMenuContainer().WorldRect());
        // The height, in world units, that does not fit. With a cut of 2 and cutFromSky 0.8 the
        // camera moves by 2 * (0.5 - 0.8) = -0.6, so 1.6 is lost above and 0.4 below; with 0.5 it
        // stays centred.
        const float cut = camera.view.y - camera.PixelRect().height / camera.PixelsPerUnit();
        GetObject().SetLocalPosition(engine::OnGround({0, cut * (0.5f - cutFromSky)}));
    }

    float cutFromSky = 0.5f;  // its share of what does not fit
};
DEFINE_COMPONENT(KeepGroundInView) { FIELDS(cutFromSky); }

// For what hangs in that sky: it shrinks as much as its parent is wider than the valley's picture.
class FitIntoSky final : public Component {
public:
    COMPONENT(FitIntoSky, Component)

private:
    void LateUpdate() override {
        const Vector2 screen = GetObject().Parent()->Size();
        // A parent of 2000 by 900 gives 1600 / 2000 = 0.8. One narrower than the picture would
        // give more than 1, so the limit keeps the size.
        const float scale = std::min(kPictureRatio * screen.y / screen.x, 1.0f);
        GetObject().SetLocalScale({scale, scale, 1});
    }

    static constexpr float kPictureRatio = 16.0f / 9;
};
DEFINE_COMPONENT(FitIntoSky) {}

// The daily reward: shut while today's is in it.
class OpenChest final : public InteractableObject {
public:
    COMPONENT(OpenChest, InteractableObject)

    void OnInteract() override {
        if (Context().sku.Instance()->gameEvents.dailyRewards.empty()) return;
        // The chest must be due by the profile's date, and the time service must allow it. If it
        // is due but not allowed, the internet popup follows; if it is not due, the calendar.
        if (IsChestReady() && Context().time.IsDailyChestAvailable()) {
            opening.emplace();
            animator->SetTrigger("OpenChest");
            if (interactableAudio) interactableAudio->PlayAudioTrack();
            else EventSounds::instance->PlayOpenChestSound();
            return;
        }
        PlayClickSound();
        if (IsChestReady()) PopupScreen::instance->ShowInternetPopup();
        else OpenDailyRewardUI();
    }

    // The order matters: OpenDailyRewardUI moves the date of the next reward, and ShowChest then
    // finds the chest no longer due and draws it open.
    void ChestOpened() {
        opening.reset();
        OpenDailyRewardUI();
        ShowChest();
    }

private:
    void OnEnable() override {
        MendNextReward();
        ShowChest();
    }
    void LateUpdate() override {
        // Catches the reset while the menu is open. Comparing with what was drawn last keeps the
        // trigger from being set in each frame.
        if (!opening && IsChestReady() != chestReady) ShowChest();
    }

    // A visit while a clock was ahead, his own or a host's, must not lock the chest until that day has come.
    static void MendNextReward() {
        const util::DateTime tomorrow = Context().time.GetNextDailyResetTime();
        // Taking a reward sets the date to the next reset, so a valid one is not later. A date
        // five days ahead is pulled back to that reset; an earlier one stays.
        if (Profile().nextDailyRewardDateTime <= tomorrow) return;
        Profile().nextDailyRewardDateTime = tomorrow;
        CurrentPlayer().Save();
    }

    static bool IsChestReady() {
        return Context().time.GetDailyTimeRemaining(Profile().nextDailyRewardDateTime).TotalSeconds() < 0;
    }

    void ShowChest() {
        chestReady = IsChestReady();
        animator->SetTrigger(chestReady ? "ShowClosedChest" : "ShowOpenedChest");
    }

    // The day is ticked off and the loot granted in one save.
    static void OpenDailyRewardUI() {
        const player::LootSet reward = DailyRewardOf(Profile().dailyRewardIndex);
        // Ends before the index and the date move, so the day is not used up.
        if (reward.empty()) return util::LogError("Has no loot!");
        // Reached from a click on a chest that is not due: he sees the calendar and gets nothing.
        if (!IsChestReady()) return ShowCalendar(nullptr);
        ++Profile().dailyRewardIndex;
        Profile().nextDailyRewardDateTime = Context().time.GetNextDailyResetTime();
        // The converted loot is what he receives; reward is kept, as the choice of screen below
        // asks it for random towers.
        const player::LootSet granted = reward.Convert(Context());
        granted.Apply(Context(), player::LootFrom::dailyChest);
        CurrentPlayer().Save();
        // When nothing is left after the conversion, the day is still ticked off and saved, but no
        // screen opens.
        if (granted.empty()) return;
        // The callback takes its own copy of the first item, because granted ends with this
        // method.
        if (reward.GetRandomInstaTowerQuantity() > 0) ShowRoll(granted);
        else RewardsScreen::Show(granted, [todays = granted.front()] { ShowCalendar(todays); });
    }

    static void ShowRoll(const player::LootSet& towers) {
        MainMenu::instance->HomeUiScreen().CloseAndTransitionTo("RollInstaVezadoUI",
                                                                WhenOpen(&RollInstaVezadoScreen::Show, towers));
    }

    static void ShowCalendar(DailyRewardsScreen::Loot todays) {
        // The menu may have gone when a callback gets here, hence the test. Null stands for a
        // visit without a new reward.
        if (MainMenu::instance) DailyRewardsScreen::OpenFrom(MainMenu::instance->HomeUiScreen(), std::move(todays));
    }

    Weak<Animator> animator;
    Weak<maps::PlayInteractableAudio> interactableAudio;  // in place of the usual sound
    bool chestReady = false;
    // Held from the click to ChestOpened. It blocks input, and while it is set LateUpdate leaves
    // the animator alone.
    std::optional<Frame::InputBlock> opening;
};
DEFINE_COMPONENT(OpenChest) {
    FIELDS(animator);
    OPTIONAL_FIELDS(interactableAudio);
    ACTION(ChestOpened);
}

// The town crier, who leads to the challenges and rings while one of them waits.
class OpenGameEventsScreen final : public InteractableObject {
public:
    COMPONENT(OpenGameEventsScreen, InteractableObject)

    void OnInteract() override {
        // Rank comes first, so a player below it is told of the rank even if no challenge is
        // available. One of the two challenges is enough to go on.
        if (CheckRankLocked()) {
            eventVezadoAnimator->SetTrigger("EventOffNoEvent");
        } else if (!Context().time.IsDailyChallengeAvailable() && !Context().time.IsAdvancedDailyChallengeAvailable()) {
            PopupScreen::instance->ShowInternetPopup();
        } else {
            PlayClickSound();
            MainMenu::instance->HomeUiScreen().CloseAndTransitionToSeq("GameEventsUI");
        }
    }

private:
    // PresentState does not return notSet, so the first check sets the animators whatever it
    // finds.
    enum class State { notSet, off, coop, rank, on };

    void OnEnable() override { CheckState(); }
    void Update() override {
        // Looks about once a second, since settings and profile can change while the menu is open.
        if ((countdown -= async::DeltaTime()) >= 0) return;
        countdown = 1;
        CheckState();
    }

    static State PresentState() {
        // The first that applies wins: rank, then co-op, then the rest. An unfinished co-op
        // challenge thus hides that others wait as well.
        if (Profile().rank < kEventsRank) return State::rank;
        const player::RemoteSettings& sku = Context().sku;
        const auto waits = [](const player::RemoteSettings::Challenge& challenge) {
            return challenge && !Profile().HasCompletedDailyChallenge(challenge->uniqueDCId);
        };
        if (waits(sku.GetCoopChallenge())) return State::coop;
        const auto race = sku.GetActiveEvent(player::ServerEventType::Race);
        // A race waits until the profile holds its id as the entry.
        const bool somethingWaits = waits(sku.GetDailyChallenge(player::ChallengeType::Regular)) ||
                                    waits(sku.GetDailyChallenge(player::ChallengeType::Advanced)) ||
                                    (race && Profile().raceEventEntryID != race->id);
        return somethingWaits ? State::on : State::off;
    }

    void CheckState() {
        const State state = PresentState();
        // Stores the new state and ends if it equals the old one, so triggers are set at a change
        // and not at each check.
        if (std::exchange(currState, state) == state) return;
        const bool somethingWaits = state == State::coop || state == State::on;
        // Too low a rank counts as off. Co-op rings too, but the crier gets a trigger of his own,
        // while the exclamation mark knows just on and off.
        const Text trigger = somethingWaits ? "EventOn" : "EventOff";
        coopEventVezado->SetActive(state == State::coop);
        questVezadoPulse->SetActive(somethingWaits);
        eventVezadoAnimator->SetTrigger(state == State::coop ? "CoopEventOn" : trigger);
        exclamationPointAnimator->SetTrigger(trigger);
    }

    // Says so, if it is.
    bool CheckRankLocked() {
        if (Profile().rank >= kEventsRank) return false;
        ShowDialog(Context().texts.Format("Daily challenges unlock at", kEventsRank));
        return true;
    }

    // Its animator begins anew, and takes it away again.
    void ShowDialog(std::string message) {
        dialogText->text = std::move(message);
        dialogObject->SetActive(false);
        dialogObject->SetActive(true);
    }

    Weak<Object> questVezadoPulse, dialogObject, coopEventVezado;
    Weak<Animator> exclamationPointAnimator, eventVezadoAnimator;
    Weak<engine::WorldText> dialogText;
    State currState = State::notSet;
    float countdown = 1;
};
DEFINE_COMPONENT(OpenGameEventsScreen) {
    FIELDS(questVezadoPulse, dialogObject, coopEventVezado, exclamationPointAnimator, eventVezadoAnimator, dialogText);
}

// The way to the challenge editor, which takes a rank and an account.
class OpenChallengeEditorScreen final : public Component {
public:
    COMPONENT(OpenChallengeEditorScreen, Component)

private:
    void OnWake() override { Listen(editorBtn->onClick, &OpenChallengeEditorScreen::OpenEditor); }

    void OpenEditor() {
        if (UiScreen::IsBusy()) return;
        // Rank is asked before the account, so a guest below the rank gets the notice and not the
        // login.
        if (Profile().rank < kEventsRank) {
            PopupScreen::instance->ShowPopup(
                Notice(Context().texts.Format("EditorLevelLockMsg", kEventsRank), BackGround::Clear));
        } else if (uiScreen->RequireLogin()) {
            uiScreen->CloseAndTransitionTo("ChallengeEditorMain");
        }
    }

    Weak<Button> editorBtn;
    Weak<UiScreen> uiScreen;
};
DEFINE_COMPONENT(OpenChallengeEditorScreen) { FIELDS(editorBtn, uiScreen); }

}  // namespace
}  // namespace app
