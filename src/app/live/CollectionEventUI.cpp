/*
 * Shows how far the player has come in a collection event and lets him open the crates he has
 * earned. CollectionEventUI::Open draws the bars from the shared helper, Context().collection;
 * once a crate waits, OnCollect moves on to CollectionEventRewardsUI. There OpenPanel starts the
 * crate's animation, the animation's end calls back to draw the loot and deal the cards, and each
 * clicked card shows its reward. When no card is left to turn, ClosePanel grants the loot, tells
 * the helper and returns to the event screen.
 */
#include "app/live/CollectionEventUI.h"

#include <algorithm>
#include <cmath>

#include "app/live/Events.h"
#include "app/menus/UiScreen.h"
#include "app/progression/LootPanels.h"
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
#include "widgets/screens/WallAndHeader.h"

namespace app {
namespace {

using player::LootSet;

player::CollectionEventDataHelper& Helper() { return Context().collection; }

template <class T>
void ShowOnly(const std::vector<Weak<T>>& objects, int shown) {
    // An index outside the list hides all of them.
    for (int index = 0; index < std::ssize(objects); ++index) objects[index]->SetActive(index == shown);
}

int CurrentCrate() { return Helper().GetCrateIndex(Helper().AmountCollected()); }

// One tower of a crate, face down until it is clicked.
class CollectionEventCardItem final : public Component {
public:
    COMPONENT(CollectionEventCardItem, Component)

    void ShowBack(const LootSet& lootSet) {
        const auto tower = lootSet.FindLootByType<player::InstaVezadoLoot>();
        // Tier 0 marks a set without an insta tower, so the back of the card gives a hint before
        // it is turned.
        looks->SetInteger("Tier", tower ? tower->GetMainTier() : 0);
    }

    void ShowFace(const player::BaseLoot& loot) {
        face->Bind(loot);
        looks->SetBool("Turned", true);
    }

    Weak<Button> button;

private:
    Weak<Animator> looks;
    Weak<BaseLootItemPanel> face;
};
DEFINE_COMPONENT(CollectionEventCardItem) { FIELDS(button, looks, face); }

// The cards of a crate, in a row.
class CollectionEventRewardsContainer final : public Component {
public:
    COMPONENT(CollectionEventRewardsContainer, Component)

    void Deal(const std::vector<LootSet>& lootSets) {
        for (const LootSet& set : lootSets) {
            // The index ties a card to its place in the screen's lootSets. It goes on from the
            // cards already there, so the two agree only if Deal is called once with the whole
            // list.
            const int index = static_cast<int>(items.size());
            Object& card = cardTemplate->Instantiate("Card" + std::to_string(index + 1), GetObject());
            items.emplace_back(&card.Require<CollectionEventCardItem>());
            items[index]->ShowBack(set);
            Listen(items[index]->button->onClick, [this, index] { OnButtonClicked(index); });
        }
    }

    bool IsAnyButtonEnabled() const {
        // A card's button is switched off when it is clicked, so one that still works means a card
        // not yet turned.
        return std::ranges::any_of(items, [](const auto& item) { return item->button->IsInteractable(); });
    }

    std::vector<Weak<CollectionEventCardItem>> items;
    util::Event<int> onCardClicked;

private:
    // While another card is being shown this one stays as it is.
    void OnButtonClicked(int index) {
        if (RewardsScreen::showingRewards()) return;
        // Switched off before the event is raised, so that a card cannot be opened twice and the
        // check for remaining cards no longer counts it.
        items[index]->button->SetInteractable(false);
        onCardClicked.Raise(index);
    }

    Weak<Object> cardTemplate;
};
DEFINE_COMPONENT(CollectionEventRewardsContainer) { FIELDS(cardTemplate); }

// A crate is opened. Nothing is granted or paid until the screen is left, and then both in one save.
class CollectionEventRewardsUI final : public HandedScreen {
public:
    COMPONENT(CollectionEventRewardsUI, HandedScreen)

    void OpenPanel() {
        ShowOnly(crates, CurrentCrate());
        // The index must be valid here, while ShowOnly above would bear any. This screen then
        // waits for the animation to call OnOpenedCrate.
        crates[CurrentCrate()]->SetInteger("index", kOpening);
    }

    void OnCrateOpenAnimFinished() {
        // Drawn once and kept, since the cards show these very sets and ClosePanel grants them.
        lootSets = Helper().GenerateLootSets();
        // ShowFace is given the first loot of a set, so an empty set must not get a card. It has
        // to go before the deal, or the cards' indices would no longer match.
        std::erase_if(lootSets, [](const LootSet& set) { return set.empty(); });
        Listen(cards->onCardClicked, &CollectionEventRewardsUI::OnCardClicked);
        cards->Deal(lootSets);
        // If no set was left, there is no card to turn and the way on opens at once.
        ShowWayOn();
    }

    void OnCursorDown() {
        if (finishedSeeingRewards) ClosePanel();
    }

    void ClosePanel() {
        if (UiScreen::IsBusy()) return;
        // Cleared first, so that a second click while the screen closes does not come back here
        // through OnCursorDown.
        finishedSeeingRewards = false;
        continueButton->SetInteractable(false);
        // Loot is applied only while the helper still has a reward pending. All sets are granted
        // together, before OnCollect settles the crate.
        if (Helper().HasPendingRewards()) {
            for (const LootSet& set : lootSets) set.Apply(Context(), player::LootFrom::collectionEvent);
            Helper().OnCollect();
        }
        GetObject().Require<UiScreen>().CloseAndTransistionToCollectionEventScreen();
    }

private:
    static constexpr int kOpening = 2;

    void OnCardClicked(int index) {
        RewardsScreen::Show(lootSets[index], [self = Weak(this), index] {
            // The screen may be gone when this is called, hence the weak pointer.
            if (!self) return;
            // The card has room for one loot and takes the first, while the rewards screen above
            // was given the whole set.
            self->cards->items[index]->ShowFace(*self->lootSets[index].front());
            self->ShowWayOn();
        });
    }

    void ShowWayOn() {
        finishedSeeingRewards = !cards->IsAnyButtonEnabled();
        hint->SetActive(!finishedSeeingRewards);
        continueButton->SetActive(finishedSeeingRewards);
    }

    std::vector<Weak<Animator>> crates;  // wood first
    Weak<CollectionEventRewardsContainer> cards;
    Weak<Object> hint;
    Weak<Button> continueButton;
    std::vector<LootSet> lootSets;
    bool finishedSeeingRewards = false;  // a click anywhere then closes the screen
};
DEFINE_COMPONENT(CollectionEventRewardsUI) {
    FIELDS(crates, cards, hint, continueButton);
    ACTION(OnCursorDown);
    ACTION(ClosePanel);
}

// On each crate, whose animation ends with it.
class CollectionEventOnOpenedCrateEvent final : public Component {
public:
    COMPONENT(CollectionEventOnOpenedCrateEvent, Component)

private:
    // The crate must lie below the rewards screen in the object tree, as the lookup goes upwards.
    void OnOpenedCrate() { GetObject().FindAbove<CollectionEventRewardsUI>()->OnCrateOpenAnimFinished(); }
};
DEFINE_COMPONENT(CollectionEventOnOpenedCrateEvent) { ACTION(OnOpenedCrate); }

}  // namespace

// One kind of crate on the road, with the number of items at which it begins.
class CollectionEventMilestoneItem final : public Component {
public:
    COMPONENT(CollectionEventMilestoneItem, Component)

    void Show(int milestone, bool isCurrent) {
        // A milestone is the last count before the crate changes, so one of 50 is shown as 51. The
        // test for completion in LoadMilestoneBar likewise asks for more than the last milestone.
        progressText->SetText(util::ToGrouped(milestone + 1.0));
        crateOverlay->SetActive(isCurrent);
    }

private:
    Weak<Label> progressText;
    Weak<Object> crateOverlay;
};
DEFINE_COMPONENT(CollectionEventMilestoneItem) { FIELDS(progressText, crateOverlay); }

DEFINE_COMPONENT(CollectionEventUI) {
    FIELDS(themes, titleText, countdownGroup, countdownText, eventEndedText, speedBubbleText, playButton,
           collectButton);
    FIELDS(milestoneItems, gatheredText, max, crateObjects, lastSeenInnerBarImage, currentInnerBarImage,
           completedInnerBarImage, barFillDelay, barFillLerpSpeed);
    FIELDS(collectProgressText, collectGoalText, collectProgressInnerBarImage);
    ACTION(CloseMenu);
    ACTION(OnCollect);
    ACTION(OnPlay);
}

void CollectionEventUI::Open() {
    const auto event = Helper().ThisEvent();
    // Without an event or the player's data for it there is nothing to draw, and the screen closes
    // again before Update may run its countdown.
    if (!event || !Helper().CollectionEventProfileData()) return CloseMenu();
    isShowing = true;
    titleText->SetLiteral(player::TranslatedEventName(Context().texts, event->name));
    themes->SetInteger("Theme", static_cast<int>(Helper().Theme()));
    speedBubbleText->SetKey(Helper().IsThereAPreviousEvent() ? "CollectionEventEnded" : "CollectionVezadoText");
    LoadMilestoneBar();
    ShowOnly(crateObjects, CurrentCrate());
    LoadRewardBar();
    // Must follow LoadMilestoneBar, which starts the bar at the amount last seen; FillBar then
    // moves it on to the present amount.
    Helper().UpdateLastSeen();
    StartRoutine(FillBar());
}

void CollectionEventUI::LoadMilestoneBar() {
    const std::vector<int> milestones = Helper().Milestones();
    // Both bars start where the player last left them. The first stays there, so the growth of the
    // second can be seen against it.
    lastSeenInnerBarImage->fill = Helper().GetMilestoneBarProgress(Helper().AmountLastSeen());
    currentInnerBarImage->fill = lastSeenInnerBarImage->fill;
    const bool isComplete = Helper().AmountCollected() > milestones.back();
    completedInnerBarImage->SetActive(isComplete);
    max->SetActive(isComplete);
    // Goes only as far as both lists reach, so a different number of items on the screen does no
    // harm. The comparison is between an unsigned index and a signed one.
    for (std::size_t index = 0; index < std::min(milestones.size(), milestoneItems.size()); ++index)
        milestoneItems[index]->Show(milestones[index], std::cmp_equal(index, CurrentCrate()));
    gatheredText->SetText(Context().texts.Format("Collection Gathered", util::ToGrouped(Helper().AmountCollected())));
}

void CollectionEventUI::LoadRewardBar() {
    // Counts only what was gathered since the last paid crate: 130 collected and 100 rewarded for
    // leave 30, which at a cost of 50 fills 0.6 of the bar and reads 30/50. Without a cost the bar
    // stays empty and no goal is shown.
    const int saved = Helper().AmountCollected() - Helper().AmountRewardedFor();
    const int cost = Helper().CurrentCrateCost().value_or(0);
    collectProgressInnerBarImage->fill = cost > 0 ? std::min(static_cast<float>(saved) / cost, 1.0f) : 0;
    collectProgressText->SetText(saved);
    collectGoalText->SetText(cost > 0 ? "/" + std::to_string(cost) : "");

    // A waiting crate hides both the play button and the way back. Once the event is over and no
    // crate waits, neither collect nor play is shown.
    const bool crateWaits = Helper().HasPendingRewards();
    collectButton->SetActive(crateWaits);
    playButton->SetActive(!crateWaits && Helper().IsEventActive());
    CommonPanel& header = GetObject().Require<CommonPanel>();
    // Has to be set before Show, which puts the header up with it.
    header.showBackButton = !crateWaits;  // which takes Escape with it
    header.Show();
}

Routine CollectionEventUI::FillBar() {
    co_await async::RealSeconds(barFillDelay);
    const float target = Helper().GetMilestoneBarProgress(Helper().AmountCollected());
    // Each frame goes a fixed share of what is left, so the target is approached but not met, and
    // the small threshold ends the loop. At a share of 0.06, a way from 0.2 to 0.7 goes to 0.23,
    // then to about 0.258, and ends after some 138 frames.
    for (float& fill = currentInnerBarImage->fill; std::abs(target - fill) > 0.0001f; co_await async::NextFrame())
        fill = std::lerp(fill, target, barFillLerpSpeed);
}

void CollectionEventUI::Update() {
    if (!isShowing) return;
    // Asks for the running event, not the one on show, so the countdown gives way to the ended
    // text while the screen is still open.
    const auto running = Helper().ActiveEvent();
    countdownGroup->SetActive(running != nullptr);
    eventEndedText->SetActive(!running);
    if (running) countdownText->SetText(CountdownText(TimeUntil(running->endDate)));
}

void CollectionEventUI::OnCollect() {
    if (UiScreen::IsBusy() || !Helper().HasPendingRewards()) return;
    GetObject().Require<UiScreen>().CloseAndTransitionTo("CollectionEventRewardsUI",
                                                         WhenOpen(&CollectionEventRewardsUI::OpenPanel));
}

void CollectionEventUI::OnPlay() {
    if (UiScreen::IsBusy()) return;
    // Stops the countdown in Update while the screen is closing.
    isShowing = false;
    Context().choice.SetCoopMode(false);
    GetObject().Require<UiScreen>().CloseAndTransitionTo("MapSelectUI");
}

void CollectionEventUI::CloseMenu() {
    isShowing = false;
    Helper().Initialise();  // what it has shown may have been an ended event, while the next one runs
    // The static from decides where this leads, so whoever opens the screen has to set it
    // beforehand if the main menu is not meant.
    CloseAndReturnTo(from, GetObject().Require<UiScreen>());
}

}  // namespace app
