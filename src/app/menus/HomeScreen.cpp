#include "app/menus/HomeScreen.h"

#include "app/game/UI.h"
#include "app/menus/RankProgress.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/LevelUpScreen.h"
#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "services/Errors.h"
#include "util/Constants.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/popups/WhyNoHost.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

int CoopUnlockLevel() { return Context().sku.Instance()->settings.coop.coopUnlockLevel; }

// The co-op screen is open by the time the host answers, and stays open.
Task<> RefreshStanding() {
    try {
        co_await CurrentPlayer().CheckHakrStatus();
    } catch (const services::NetworkError&) {
        if (!PopupScreen::instance) co_return;
        PopupScreen::instance->ShowPopup(Notice(GetText(WhyNoHost("CheckInternet")), BackGround::Clear));
    }
}

class HomeAchievementsButton final : public Component {
public:
    COMPONENT(HomeAchievementsButton, Component)

private:
    void Update() override { newAchieveIcon->SetActive(AchievementManager::instance->HasUnseenAchievement()); }

    Weak<Object> newAchieveIcon;
};
DEFINE_COMPONENT(HomeAchievementsButton) { FIELDS(newAchieveIcon); }

// Beside the button, which is not there below the rank.
class KnowledgeEnabledChecker final : public Component {
public:
    COMPONENT(KnowledgeEnabledChecker, Component)

private:
    void OnEnable() override { Update(); }
    void Update() override {
        button->SetActive(Profile().rank >= util::Constants::knowledgeUnlockRank);
        icon->grey = Profile().knowledgeDisabled;
        newPoints->SetActive(Profile().newKnowledgePoints);
    }

    Weak<Object> button, newPoints;
    Weak<Image> icon;
};
DEFINE_COMPONENT(KnowledgeEnabledChecker) { FIELDS(button, icon, newPoints); }

class PowersButtonChecker final : public Component {
public:
    COMPONENT(PowersButtonChecker, Component)

private:
    void OnEnable() override { powersBtnNotify->SetActive(false); }
    void Update() override {
        if ((powersTimer += async::DeltaTime()) < 1) return;
        powersTimer -= 1;
        powersBtnNotify->SetActive(CurrentPlayer().AnyNewPowers() || CurrentPlayer().AnyNewInstaTowers());
    }

    Weak<Object> powersBtnNotify;
    float powersTimer = 0;
};
DEFINE_COMPONENT(PowersButtonChecker) { FIELDS(powersBtnNotify); }

// The player's rank, his way to the next one, and the name of his account.
class PlayerInfo final : public Component {
public:
    COMPONENT(PlayerInfo, Component)

private:
    void OnEnable() override { Update(); }
    void Update() override {
        const player::ProfileModel& profile = Profile();
        level->SetText(util::ToGrouped(profile.rank));
        if (Name) Name->SetLiteral(CurrentPlayer().DisplayName().value_or(""));

        const RankProgress progress = RankProgress::Of(profile);
        if (xpInfo) xpInfo->SetText(progress.text);
        if (bar) bar->fill = progress.share;
    }

    Weak<Label> level, xpInfo, Name;
    Weak<Image> bar;
};
DEFINE_COMPONENT(PlayerInfo) {
    FIELDS(level);
    OPTIONAL_FIELDS(xpInfo, bar, Name);
}

}  // namespace

DEFINE_COMPONENT(HomeScreen) {
    ACTION(OnPlayClicked);
    ACTION(ShowQuit);
    ACTION(AddCash);
}

Task<> HomeScreen::RefreshData() {
    co_await Context().timer.RefreshServerDateTime();
    co_await Context().sku.Refresh();
    RankRewardHelper::isChecked = false;
}

void HomeScreen::Update() {
    CheckRank();
    const bool isInFront = TopScreen() == this && !UiScreen::IsBusy() && !rankUpInProgress;
    if (isInFront && Frame::TryEscapeButtonDown()) ShowQuit();
}

// Not while it opens: a step that opens over no screen sends the header away.
void HomeScreen::CheckRank() {
    if (!UI::instance || rankUpInProgress || TopScreen() != this) return;
    rankUpInProgress = true;
    UI::instance->CheckRankUp(WhileAlive(this, &Self::OnRankUpComplete), false);
    if (!rankUpInProgress) RankRewardHelper::CheckRetrospectiveRewards();
}

void HomeScreen::OnPlayClicked() {
    if (UiScreen::IsBusy()) return;
    Context().choice.SetCoopMode(false);
    GetObject().Require<UiScreen>().CloseAndTransitionToSeq("MapSelectUI");
}

void HomeScreen::ShowQuit() {
    if (std::exchange(quitting, true)) return;
    PopupRequest question = Question("Quit Game", "Quit Question", "Quit Confirmed", &QuitGame);
    question.cancelCallback = question.abandonedCallback = WhileAlive(this, &Self::CancelQuit);
    PopupScreen::instance->ShowPopup(std::move(question));
}

void HomeScreen::QuitGame() { engine::Stage::Current().Quit(); }

void HomeScreen::AddCash() { CurrentPlayer().GainVezadoMoney(100, "Debug"); }

DEFINE_COMPONENT(CoopButtonChecker) {
    FIELDS(coopButtonObject, coopButtonLockObject, uiScreenObject, coopUnlockEffect, animator, unlockText);
    ACTION(OnClick);
}

void CoopButtonChecker::OnEnable() {
    coopButtonObject->SetActive(Context().sku.Instance()->settings.coopEnabled);
    coopButtonLockObject->SetActive(false);
    coopUnlockEffect->SetActive(false);
    unlockText->SetText(Context().texts.Format("Unlock at level", CoopUnlockLevel()));
}

void CoopButtonChecker::CheckFirstSeenUnlockEvent() {
    const Text event = "coopModeUnlocked";
    if (Profile().rank < CoopUnlockLevel() || CurrentPlayer().HasSeenEvent(event)) return;
    coopUnlockEffect->SetActive(true);
    CurrentPlayer().SeenEvent(event);
    CurrentPlayer().Save();
}

void CoopButtonChecker::OnClick() {
    if (UiScreen::IsBusy()) return;
    const bool isUnlocked = Profile().rank >= CoopUnlockLevel();
    Context().choice.SetCoopMode(isUnlocked);
    coopButtonLockObject->SetActive(!isUnlocked);
    if (isUnlocked) {
        uiScreenObject->Require<UiScreen>().CloseAndTransitionTo("CoopTypeSelectUI");
        if (Context().online.HasSharedHost()) RefreshStanding();
        else PopupScreen::instance->ShowPopup(Notice("CoopNeedsServer", BackGround::Clear));
    } else {
        StartRoutine(ShowLock());
    }
}

Routine CoopButtonChecker::ShowLock() {
    animator->SetTrigger("PopUpTextBoxIn");
    co_await async::RealSeconds(3);
    coopButtonLockObject->SetActive(false);
}

}  // namespace app
