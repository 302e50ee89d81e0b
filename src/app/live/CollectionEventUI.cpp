#include "app/live/CollectionEventUI.h"

#include <algorithm>
#include <cmath>

#include "app/menus/UiScreen.h"
#include "app/progression/RewardsScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/events/ServerEvent.h"
#include "player/loot/LootSet.h"
#include "util/TextFormat.h"
#include "widgets/screens/Common.h"

namespace app {
namespace {

using player::LootSet;

player::CollectionEventDataHelper& Helper() { return Context().collection; }

template <class T>
void ShowOnly(const std::vector<Weak<T>>& objects, int shown) {
    for (int index = 0; index < std::ssize(objects); ++index) objects[index]->SetActive(index == shown);
}

int CurrentCrate() { return Helper().GetCrateIndex(Helper().AmountCollected()); }

// One tower of a crate, face down until it is clicked.
class CollectionEventCardItem final : public Component {
public:
    COMPONENT(CollectionEventCardItem, Component)

    void ShowBack(const LootSet& lootSet) {
        const auto tower = lootSet.FindLootByType<player::InstaVezadoLoot>();
        looks->SetInteger("Tier", tower ? tower->GetMainTier() : 0);
    }

    void ShowFace(const player::BaseLoot& loot) {
        image->SetSprite(LootScreen::instance->GetIcon(loot));
        towerText->SetText(loot.GetTitle(Context()));
        tierText->SetText(loot.GetMinDescription(Context()));
        looks->SetBool("Turned", true);
    }

private:
    Weak<Animator> looks;
    Weak<Image> image;
    Weak<Label> towerText, tierText;
};
DEFINE_COMPONENT(CollectionEventCardItem) { FIELDS(looks, image, towerText, tierText); }

// A crate is opened. Nothing is granted or paid until the screen is left, and then both in one save.
class CollectionEventRewardsUI final : public Component {
public:
    COMPONENT(CollectionEventRewardsUI, Component)

    void OpenPanel() {
        ShowOnly(crates, CurrentCrate());
        crates[CurrentCrate()]->SetInteger("index", kOpening);
    }

    void OnCrateOpenAnimFinished() {
        lootSets = Helper().GenerateLootSets();
        std::erase_if(lootSets, [](const LootSet& set) { return set.empty(); });
        for (const LootSet& set : lootSets) {
            Object& card = cardTemplate->Instantiate("Card" + std::to_string(++faceDown), *cards);
            card.Require<CollectionEventCardItem>().ShowBack(set);
            Listen(card.Require<Button>().onClick, [this, &card, set] { OnCardClicked(card, set); });
        }
        ShowWayOn();
    }

    void ClosePanel() {
        if (!continueButton->GetObject().IsActive() || !continueButton->IsInteractable() || UiScreen::IsBusy()) return;
        continueButton->SetInteractable(false);
        if (Helper().HasPendingRewards()) {
            for (const LootSet& set : lootSets) set.Apply(Context(), player::LootFrom::collectionEvent);
            Helper().OnCollect();
        }
        GetObject().Require<UiScreen>().CloseAndTransistionToCollectionEventScreen();
    }

private:
    static constexpr int kOpening = 2;

    void OnCardClicked(Object& card, const LootSet& set) {
        if (RewardsScreen::showingRewards()) return;
        card.Require<Button>().SetInteractable(false);
        RewardsScreen::Show(set, [self = Weak(this), card = Weak(&card), loot = set.front()] {
            if (!self) return;
            card->Require<CollectionEventCardItem>().ShowFace(*loot);
            --self->faceDown;
            self->ShowWayOn();
        });
    }

    void ShowWayOn() {
        hint->SetActive(faceDown > 0);
        continueButton->SetActive(faceDown == 0);
    }

    std::vector<Weak<Animator>> crates;  // wood first
    Weak<Object> cards, cardTemplate, hint;
    Weak<Button> continueButton;
    std::vector<LootSet> lootSets;
    int faceDown = 0;
};
DEFINE_COMPONENT(CollectionEventRewardsUI) {
    FIELDS(crates, cards, cardTemplate, hint, continueButton);
    ACTION(OnCrateOpenAnimFinished);
    ACTION(ClosePanel);
}

}  // namespace

DEFINE_COMPONENT(CollectionEventUI) {
    FIELDS(themes, titleText, countdownGroup, countdownText, eventEndedText, speedBubbleText, playButton,
           collectButton);
    FIELDS(progressText, gatheredText, max, crateOverlays, crateObjects, lastSeenInnerBarImage, currentInnerBarImage,
           completedInnerBarImage, barFillDelay, barFillLerpSpeed);
    FIELDS(collectProgressText, collectGoalText, collectProgressInnerBarImage);
    ACTION(CloseMenu);
    ACTION(OnCollect);
    ACTION(OnPlay);
}

void CollectionEventUI::Open() {
    const auto event = Helper().ThisEvent();
    if (!event || !Helper().CollectionEventProfileData()) return CloseMenu();
    isShowing = true;
    titleText->SetLiteral(player::TranslatedEventName(Context().texts, event->name));
    themes->SetInteger("Theme", static_cast<int>(Helper().Theme()));
    speedBubbleText->SetKey(Helper().IsEventActive() ? "CollectionVezadoText" : "CollectionEventEnded");
    LoadMilestoneBar();
    LoadCrates();
    LoadRewardBar();
    Helper().UpdateLastSeen();
    StartRoutine(FillBar());
}

void CollectionEventUI::LoadMilestoneBar() {
    const std::vector<int> milestones = Helper().Milestones();
    lastSeenInnerBarImage->fill = Helper().GetMilestoneBarProgress(Helper().AmountLastSeen());
    currentInnerBarImage->fill = lastSeenInnerBarImage->fill;
    const bool isComplete = Helper().AmountCollected() > milestones.back();
    completedInnerBarImage->SetActive(isComplete);
    max->SetActive(isComplete);
    for (std::size_t index = 0; index < std::min(milestones.size(), progressText.size()); ++index)
        progressText[index]->SetText(util::ToGrouped(milestones[index] + 1.0));
    gatheredText->SetText(Context().texts.Format("Collection Gathered", util::ToGrouped(Helper().AmountCollected())));
}

void CollectionEventUI::LoadCrates() {
    ShowOnly(crateOverlays, CurrentCrate());
    ShowOnly(crateObjects, CurrentCrate());
}

void CollectionEventUI::LoadRewardBar() {
    const int saved = Helper().AmountCollected() - Helper().AmountRewardedFor();
    const int cost = Helper().CurrentCrateCost().value_or(0);
    collectProgressInnerBarImage->fill = cost > 0 ? std::min(static_cast<float>(saved) / cost, 1.0f) : 0;
    collectProgressText->SetText(std::to_string(saved));
    collectGoalText->SetText(cost > 0 ? "/" + std::to_string(cost) : "");

    const bool crateWaits = Helper().HasPendingRewards();
    collectButton->SetActive(crateWaits);
    playButton->SetActive(!crateWaits && Helper().IsEventActive());
    CommonPanel& header = GetObject().Require<CommonPanel>();
    header.showBackButton = !crateWaits;  // which takes Escape with it
    header.Show();
}

Routine CollectionEventUI::FillBar() {
    co_await async::RealSeconds(barFillDelay);
    const float target = Helper().GetMilestoneBarProgress(Helper().AmountCollected());
    for (float& fill = currentInnerBarImage->fill; std::abs(target - fill) > 0.0001f; co_await async::NextFrame())
        fill = std::lerp(fill, target, barFillLerpSpeed);
}

void CollectionEventUI::Update() {
    if (!isShowing) return;
    const auto running = Helper().ActiveEvent();
    countdownGroup->SetActive(running != nullptr);
    eventEndedText->SetActive(!running);
    if (!running) return;
    const util::TimeSpan left = Context().time.GetTimeRemaining(running->endDate, false);
    countdownText->SetText(Context().texts.ToEventTimeRemainingDisplay(left));
}

void CollectionEventUI::OnCollect() {
    if (UiScreen::IsBusy() || !Helper().HasPendingRewards()) return;
    GetObject().Require<UiScreen>().CloseAndTransitionTo("CollectionEventRewardsUI", [](ScreenTransition& screen) {
        screen.GetObject().Require<CollectionEventRewardsUI>().OpenPanel();
    });
}

void CollectionEventUI::OnPlay() {
    if (UiScreen::IsBusy()) return;
    isShowing = false;
    Context().choice.SetCoopMode(false);
    GetObject().Require<UiScreen>().CloseAndTransitionTo("MapSelectUI");
}

void CollectionEventUI::CloseMenu() {
    isShowing = false;
    GetObject().Require<UiScreen>().CloseAndTransitionTo(from == "GameEventsScreen" ? "GameEventsUI" : "HomeScreen");
}

}  // namespace app
