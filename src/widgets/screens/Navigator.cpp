#include "widgets/screens/Navigator.h"

#include <algorithm>

#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/xml/Xml.h"
#include "util/Log.h"
#include "widgets/screens/Frame.h"
#include "widgets/screens/WallAndHeader.h"

namespace widgets {
namespace {

constexpr std::string_view kSceneNames[] = {
    "AchievementsUI",       "DailyChallengeUI",  "DailyRewardUI",      "RollInstaVezadoUI", "GameEventsUI",
    "KnowledgeUI",          "LanguageSelectUI",  "PowersSelectUI",     "SettingsUI",        "KnowledgeMainUI",
    "KnowledgeSkillTreeUI", "VezadoSelectUI",    "UpgradeUI",          "GameTypeUI",        "DifficultySelectUI",
    "MapSelectUI",          "ModeSelectUI",      "HeroSelectUI",       "HeroDetailsUI",     "HeroDetailInGameUI",
    "HeroSkinPurchase",     "CoopCreateMatchUI", "CoopJoinMatchUI",    "CoopLobbyUI",       "CoopPlayersSelectUI",
    "CoopQuickMatchUI",     "CoopTypeSelectUI",  "CoopModeSelectUI",   "CoopMapSelectUI",   "CoopDifficultySelectUI",
    "HeroSkinPurchaseUI",   "RaceEventUI",       "EventLeaderboardUI", "EventRewardsUI",    "ChallengeEditorMain",
    "ChallengeEditorPlay",  "ChallengeEditor",   "HotkeysUI",          "CollectionEventUI", "CollectionEventRewardsUI",
    "ExtraSettingsUI",
};

// A scene that is built but not awake, and goes when nobody has taken its screen.
class HeldScreen {
public:
    explicit HeldScreen(Text sceneName) {
        try {
            scene_ = engine::Stage::Current().PrepareScene(sceneName);
            const auto& roots = scene_->Roots();
            if (roots.empty() || roots[0]->Children().empty())
                throw engine::xml::DocumentError("its first root has no child");
            object_ = roots[0]->Children()[0];
        } catch (const engine::xml::DocumentError& error) {
            const std::string text = "The screen " + std::string(sceneName) + " cannot be loaded: " + error.what();
            util::LogError(text);
            engine::Stage::Current().NoteDefect(text);
        }
    }
    HeldScreen(const HeldScreen&) = delete;
    ~HeldScreen() {
        if (scene_) scene_->Unload();
    }

    explicit operator bool() const { return bool(object_); }
    Object& MoveUnder(Object& parent) const {
        object_->SetParent(&parent);
        return *object_;
    }

private:
    Weak<engine::Scene> scene_;
    Weak<Object> object_;
};

enum class Leaving { atTheSameTime, first };

// It runs on the frame and holds values: the screen that asked may be gone half way.
Routine OpenFromScene(Frame& frame, Text screenName, Weak<ScreenTransition> leaver, Leaving leaving,
                      Navigator::ScreenTransitionDelegate callback) {
    Weak<ScreenTransition> screen;
    {
        const HeldScreen held(screenName);
        if (!held) co_return;
        if (leaver && !leaver->CanClose()) co_return leaver->Close();  // which says why not
        const Frame::InputBlock block;
        CommonBackgroundScreen::Show(screenName);
        if (leaver && leaving == Leaving::first) {
            leaver->Close();
            co_await async::Until([leaver] { return !leaver || !leaver->IsClosing(); });
        }
        co_await async::NextFrame();

        screen = held.MoveUnder(frame.MainMenuContainer()).Require<ScreenTransition>();
        screen->destroysOnClose = true;
        if (leaver && leaving == Leaving::atTheSameTime) leaver->Close();
        screen->Open();
    }
    if (callback) callback(*screen);
}

void StartOpening(Text screenName, ScreenTransition* leaver, Leaving leaving,
                  Navigator::ScreenTransitionDelegate callback) {
    Frame& frame = *Frame::instance;
    frame.StartRoutine(OpenFromScene(frame, screenName, leaver, leaving, std::move(callback)));
}

}  // namespace

DEFINE_COMPONENT(Navigator) {
    f.AddOperation<&Navigator::GoTo>("CloseAndTransitionTo");
    f.AddOperation<&Navigator::GoToAfterClosing>("CloseAndTransitionToSeq");
    f.AddOperation<&Navigator::GoOver>("TransitionTo");
    f.AddOperation<&Navigator::CloseNamed>("CloseScreen");
}

bool Navigator::IsBusy() { return ScreenTransition::InTransition() || Frame::BlockedInput(); }

bool Navigator::IsSceneBacked(std::string_view screenName) { return std::ranges::count(kSceneNames, screenName); }

void Navigator::CloseAndTransitionTo(Text screenName, ScreenTransitionDelegate callback) {
    ScreenTransition& own = GetObject().Require<ScreenTransition>();
    if (callback || IsSceneBacked(screenName))
        return StartOpening(screenName, &own, Leaving::atTheSameTime, std::move(callback));
    ScreenTransition* other = ScreenTransition::LookupTransition(screenName);
    if (other) CommonBackgroundScreen::Show(screenName);
    own.CloseAndTransitionTo(other);
}

void Navigator::CloseAndTransitionToSeq(Text screenName, ScreenTransitionDelegate completeCallback) {
    if (!IsSceneBacked(screenName)) return CloseAndTransitionTo(screenName);
    StartOpening(screenName, &GetObject().Require<ScreenTransition>(), Leaving::first, std::move(completeCallback));
}

void Navigator::TransitionTo(Text screenName, ScreenTransitionDelegate callback) {
    StartOpening(screenName, nullptr, Leaving::first, std::move(callback));
}

void Navigator::CloseScreen(Text screenName) {
    ScreenTransition* screen = ScreenTransition::LookupTransition(screenName);
    if (!screen) return;
    screen->destroysOnClose |= IsSceneBacked(screenName);
    screen->Close();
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
    return held ? &held.MoveUnder(parent ? *parent : Frame::instance->MainMenuContainer()) : nullptr;
}

}  // namespace widgets
