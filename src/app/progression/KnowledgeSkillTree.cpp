/*
 * Lays out the knowledge trees from the game's data, one page for each set, and lets the player
 * turn pages, select an item and learn it. On waking, the screen builds its pages, and each page
 * makes a button for each item and arrows from its prerequisites. A click selects a button, fills
 * the side panel and scrolls the page if the item lies too low. Learning goes through
 * KnowledgeHelper, after which all buttons work out their states again. Page turns and scrolling
 * are timers that Update moves from 0 to 1, where 1 means at rest.
 */
#include "app/progression/KnowledgeSkillTree.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <fmt/format.h>

#include "app/menus/UiScreen.h"
#include "async/Loop.h"
#include "engine/animation/Animator.h"
#include "engine/animation/States.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "models/game/GameModel.h"
#include "models/knowledge/KnowledgeModels.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/KnowledgeHelper.h"
#include "util/TextFormat.h"
#include "widgets/Gestures.h"
#include "widgets/screens/HandedScreen.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using engine::Ease;
using engine::Eased;
using player::KnowledgeHelper;
using player::KnowledgeVerdict;

KnowledgeHelper Knowledge() { return KnowledgeHelper(Context()); }

// In the order of the shelves; the game's data has them by name.
std::vector<const models::KnowledgeSetModel*> SetsInOrder() {
    // The pointers lead into the game's data, which must outlive the list. A name without a set is
    // left out, so a position here can differ from the one in kSets. The pages and
    // OpenKnowledgeTree both count by this list, which keeps their numbers in step.
    std::vector<const models::KnowledgeSetModel*> sets;
    for (const Text name : KnowledgeHelper::kSets) {
        for (const auto& set : GameData().knowledgeSets) {
            if (set->knowledgeSetName == name) sets.push_back(&*set);
        }
    }
    return sets;
}

// The values go to the animator as its "State" integer, so their order must match it. NotSet marks
// a button that has had no state yet; StateOf does not return it.
enum class KnowlegdeSkillBtnState { NotSet, Available, Locked, Purchased };

// One item. Its animator has the looks of its states, and so has that of each arrow that leads to it.
class KnowledgeSkillBtn final : public Component {
public:
    COMPONENT(KnowledgeSkillBtn, Component)

    void Construct(const models::KnowledgeModel& item) {
        knowledgeID = item.id;
        // Set and requirement are looked up once and kept, because each later verdict asks for
        // them again.
        knowledgeSet = Knowledge().GetKnowledgeSet(item.id);
        tierInvestmentRequired = Knowledge().GetTierInvestmentRequirement(item.id);
        icon->SetSprite(GetSprite(item.display.View()));
        title->SetKey(item.id);
    }

    KnowledgeVerdict Verdict() const {
        return Knowledge().IsKnowledgePurchasableReason(knowledgeID, knowledgeSet, tierInvestmentRequired);
    }

    // Arrows change their colour slowly only for what is learnt before the player's eyes.
    void SetState(KnowlegdeSkillBtnState state) {
        using enum KnowlegdeSkillBtnState;
        const KnowlegdeSkillBtnState previous = std::exchange(currState, state);
        // Without this return, an item known from the start would have its arrows set to
        // kJustLearnt at the next refresh, because previous would then be Purchased and no longer
        // NotSet.
        if (previous == state) return;
        icon->grey = state != Purchased;
        looks->SetInteger("State", static_cast<int>(state));
        // Purchased as the very first state means it was known when the tree opened; coming from
        // Available or Locked, it was learnt just now.
        const ArrowLook purchased = previous == NotSet ? kKnown : kJustLearnt;
        for (const Weak<Animator>& arrow : arrows)
            arrow->SetInteger("Purchased", state == Purchased ? purchased : kOpen);
    }

    void SetSelected(bool value) { selectedEffect->SetActive(value); }

    Text knowledgeID, knowledgeSet;
    int tierInvestmentRequired = 0;
    KnowlegdeSkillBtnState currState = KnowlegdeSkillBtnState::NotSet;
    Weak<Image> icon;
    std::vector<Weak<Animator>> arrows;
    util::Event<KnowledgeSkillBtn*> ClickedEvent;

private:
    // Sent as 0, 1 and 2 to the arrow animator's "Purchased" integer, so the order must match it.
    enum ArrowLook { kOpen, kKnown, kJustLearnt };

    void BtnClicked() { ClickedEvent.Raise(this); }

    Weak<Label> title;
    Weak<Object> selectedEffect;
    Weak<Animator> looks;
};

// The tree of one set, laid out from the game's data: a shelf for each tier, with its items from left to right. It
// scrolls as far as it has tiers.
class KnowledgePage final : public Component {
public:
    COMPONENT(KnowledgePage, Component)

    void Build(const models::KnowledgeSetModel& set) {
        knowledgeSet = set.knowledgeSetName;
        emblem->SetSprite(GetSprite(emblemPrefix + std::string(knowledgeSet.View())));
        for (const auto& tier : set.tiers) BuildTier(*tier);
        // A second pass, because a prerequisite may have its button in a tier built later. The
        // item's own button is sure to be found, as BuildTier made one for each item. A
        // prerequisite that is not on this page gives null, and Connect then draws nothing.
        for (const auto& tier : set.tiers) {
            for (const auto& item : tier->items) {
                for (const Text prerequisite : item->prerequisites) Connect(Find(prerequisite), *Find(item->id));
            }
        }
    }

    Text knowledgeSet;
    std::vector<Weak<KnowledgeSkillBtn>> buttons;
    Weak<engine::ScrollView> scrollRect;
    Weak<Label> completed;

private:
    void BuildTier(const models::KnowledgeTierModel& tier) {
        Object& shelf = tierTemplate->Instantiate(tier.name, *tiers);
        shelf.FindBelow<Label>()->SetText(
            tier.investmentRequired > 0
                ? Context().texts.Format("Requires Points", util::ToGrouped(tier.investmentRequired))
                : GetText("Knowledge First Tier"));
        // Pointers are sorted, so the game's data keeps its own order.
        std::vector<const models::KnowledgeModel*> items;
        for (const auto& item : tier.items) items.push_back(&*item);
        // The offset serves only for the order, not for the distance: offsets 0, 5 and 40 simply
        // give the first, second and third place. Items with equal offsets stay as the data has
        // them.
        std::ranges::stable_sort(items, {}, &models::KnowledgeModel::offsetX);
        for (const models::KnowledgeModel* item : items) {
            // The tier template must contain an object named "items", as the result is used
            // without a test.
            auto& button = knowledgeSkillBtnTemplate->Instantiate(item->id, *VistaHelpers::FindObject(shelf, "items"))
                               .Require<KnowledgeSkillBtn>();
            button.Construct(*item);
            buttons.emplace_back(&button);
        }
    }

    Weak<KnowledgeSkillBtn> Find(Text id) const {
        const auto found = std::ranges::find(buttons, id, [](const auto& button) { return button->knowledgeID; });
        return found == buttons.end() ? nullptr : *found;
    }

    void Connect(Weak<KnowledgeSkillBtn> from, KnowledgeSkillBtn& to) {
        if (!from) return;
        // Buttons lie under their shelves and arrows under another object, so both ends are
        // brought into the arrows' own coordinates by way of world positions. The inverse is
        // worked out once for the two.
        const auto placeOf = [toLocal = arrows->WorldMatrix().Flat().Inverse()](const KnowledgeSkillBtn& button) {
            const Vector3 world = button.GetObject().WorldPosition();
            return toLocal(Vector2{world.x, world.y});
        };
        const Vector2 start = placeOf(*from), way = placeOf(to) - start;
        Object& arrow = arrowTemplate->Instantiate("Arrow", *arrows);
        // The arrow is placed by the middle of the way, then stretched and turned. From (0, 0) to
        // (30, 40) it stands at (15, 20), is 50 long and is turned by about 53 degrees.
        arrow.SetAnchoredPosition(start + way * 0.5f);
        arrow.SetSizeDelta({std::hypot(way.x, way.y), arrow.SizeDelta().y});
        arrow.SetLocalRotation(
            engine::Rotation::Euler(0, 0, std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>));
        // Kept by the button it leads to, since that button's state decides its colour.
        to.arrows.emplace_back(&arrow.Require<Animator>());
    }

    std::string emblemPrefix;
    Weak<Image> emblem;
    Weak<Object> tiers, arrows, tierTemplate, arrowTemplate, knowledgeSkillBtnTemplate;
};

// A ring of pages, one for each set, and beside it the selected item.
class KnowledgeSkillTree final : public HandedScreen {
public:
    COMPONENT(KnowledgeSkillTree, HandedScreen)

    void ShowPage(int number) {
        // Shows the page at once, without turning; a number outside the range gives the nearest
        // page.
        TurnTo(std::clamp(number, 0, NumPages() - 1));
        // Ends a turn that is under way, as TurnFurther would otherwise move the pages again.
        pageTimer = 1;
        PositionPages(static_cast<float>(currPage));
    }

private:
    int NumPages() const { return static_cast<int>(allPages.size()); }

    void OnWake() override {
        for (const models::KnowledgeSetModel* set : SetsInOrder()) {
            auto& page = pageTemplate->Instantiate(set->knowledgeSetName, *pages).Require<KnowledgePage>();
            page.Build(*set);
            for (const Weak<KnowledgeSkillBtn>& button : page.buttons)
                Listen(button->ClickedEvent, &KnowledgeSkillTree::BtnClicked);
            // A drag by the player takes over from the scrolling that a selection started.
            Listen(page.scrollRect->GetObject().Add<UIDragHandler>().onBeginDrag, &KnowledgeSkillTree::OnBeginDrag);
            allPages.emplace_back(&page);
        }
        // The first states are set before the player acts, so arrows to items already known get
        // kKnown.
        UpdateButtonStates();
        ShowPage(0);
    }

    void OnEnable() override {
        StartRoutine(
            TouchGesture(gestureSetting).CheckHorizontalSwipes([this] { PageRight(); }, [this] { PageLeft(); }));
    }

    void Update() override {
        if (pageTimer < 1) TurnFurther();
        if (selPanelAnimTimer < 1) ScrollFurther();
    }

    // True once it is over.
    static bool Advance(float& timer, float seconds) {
        // Unscaled time keeps the menu moving when game time is slowed or stopped. The cap makes
        // the last value exactly 1, so comparing with == works. With 0.3 seconds, a frame of 0.016
        // adds about 0.053, and the way takes 19 frames.
        timer = std::min(timer + async::UnscaledDeltaTime() / seconds, 1.0f);
        return timer == 1;
    }

    // The page that comes, and all others, show their tops.
    void TurnFurther() {
        const bool pageTurned = Advance(pageTimer, pageTurnTime);
        PositionPages(std::lerp(pageStartPos, static_cast<float>(currPage), Eased(Ease::smooth, pageTimer)));
        if (!pageTurned) return;
        for (const Weak<KnowledgePage>& page : allPages) page->scrollRect->SetNormalizedPosition(1);
    }

    // The wheel is stronger.
    void ScrollFurther() {
        engine::ScrollView& view = *allPages[currPage]->scrollRect;
        // A moving view means the player scrolls, so the animation stops and does not write its
        // own position over it.
        if (view.IsMoving()) return StopVerticalAnim();
        Advance(selPanelAnimTimer, selectedPanelAnimTime);
        view.SetNormalizedPosition(
            std::lerp(startVerticalPos, desiredVerticalPos, Eased(Ease::smooth, selPanelAnimTimer)));
    }

    void OnBeginDrag() { StopVerticalAnim(); }
    void StopVerticalAnim() {
        // The timer at 1 halts ScrollFurther, and the cleared flag keeps ScrollBack from pulling
        // the page away from where the player has put it.
        selPanelAnimTimer = 1;
        wasAVerticalAnim = false;
    }

    // Until nothing of the selected item lies below the page's edge.
    void ScrollTo(const Object& item) {
        const engine::ScrollView& view = *allPages[currPage]->scrollRect;
        const Object& frame = view.GetObject();
        const Vector3 place = item.WorldPosition();
        // The item's height above the frame's lower edge, measured in the frame's own units so
        // that it can be compared with selectedPanelIconHeight.
        const float aboveEdge = frame.WorldMatrix().Flat().Inverse()(Vector2{place.x, place.y}).y - frame.LocalRect().y;
        // A range of 0 means there is nothing to scroll; testing it also protects the division
        // below.
        wasAVerticalAnim = view.Range() > 0 && aboveEdge < selectedPanelIconHeight;
        if (!wasAVerticalAnim) return;
        startVerticalPos = view.NormalizedPosition();
        // The range turns a distance into a share of the scrolling way. From 1, with the item 20
        // above the edge, 100 wanted and a range of 400, the goal is 1 + (20 - 100) / 400 = 0.8.
        // It is held at 0, the bottom.
        desiredVerticalPos = std::max(startVerticalPos + (aboveEdge - selectedPanelIconHeight) / view.Range(), 0.0f);
        selPanelAnimTimer = 0;
    }

    void ScrollBack() {
        // The flag is used up, so the page scrolls back once for each scroll.
        if (!std::exchange(wasAVerticalAnim, false)) return;
        std::swap(startVerticalPos, desiredVerticalPos);
        // Turning back midway covers only what was done: at 0.25 the timer becomes 0.75, and a
        // quarter of the time remains. After a finished scroll it becomes 0, which is the whole
        // way.
        selPanelAnimTimer = 1 - selPanelAnimTimer;
    }

    void PageLeft() { Step(-1); }
    void PageRight() { Step(1); }

    void Step(int direction) {
        // The added number of pages keeps the sum from going below zero: with four pages, one step
        // left of 0 is (0 - 1 + 4) % 4 = 3.
        const int next = (currPage + direction + NumPages()) % NumPages();
        // Adds 0 for an ordinary step and a whole ring when passing its end. With four pages,
        // going right from 3 gives 3 + (0 - 3 - 1) = -1, so the pages move one step from -1 to 0
        // and not three steps back. Starting from pagePos lets a new step take over from an
        // unfinished turn.
        pageStartPos = pagePos + static_cast<float>(next - currPage - direction);
        pageTimer = 0;
        // Comes last, because it overwrites the currPage that the lines above still need.
        TurnTo(next);
    }

    void TurnTo(int page) {
        // Must come before UnselectSkill below: its ScrollBack would otherwise move the new page
        // between positions worked out for the old one.
        StopVerticalAnim();
        currPage = page;
        knowledgeSetTxt->SetText(
            Context().texts.Format("Knowledge Set Title", GetText(allPages[page]->knowledgeSet.View())));
        UnselectSkill();
    }

    void PositionPages(float pos) {
        pagePos = pos;
        for (int i = 0; i < NumPages(); ++i) {
            // The shortest signed way around the ring. With four pages and a position of 3.5, page
            // 0 gives remainder(-3.5, 4) = 0.5 and so stands half a page to the right.
            const float away = std::remainder(static_cast<float>(i) - pos, static_cast<float>(NumPages()));
            // At rest just the current page is active; during a turn the two neighbours are.
            allPages[i]->SetActive(std::abs(away) < 1);
            allPages[i]->GetObject().SetAnchoredPosition({away * pages->Size().x, 0});
        }
    }

    static KnowlegdeSkillBtnState StateOf(const KnowledgeSkillBtn& button) {
        using enum KnowlegdeSkillBtnState;
        if (CurrentPlayer().HasKnowledge(button.knowledgeID)) return Purchased;
        const bool isPurchasable =
            Knowledge().IsKnowledgePurchasable(button.knowledgeID, button.knowledgeSet, button.tierInvestmentRequired);
        return isPurchasable ? Available : Locked;
    }

    void UpdateButtonStates() {
        // Goes through all pages, not just the one in view, since a state rests on the player's
        // points as well as on prerequisites.
        for (const Weak<KnowledgePage>& page : allPages) {
            page->completed->SetText(CompletedText(page->knowledgeSet));
            for (const Weak<KnowledgeSkillBtn>& button : page->buttons) button->SetState(StateOf(*button));
        }
    }

    // A second click lets go of it.
    void BtnClicked(KnowledgeSkillBtn* button) {
        if (button == currSelectedBtn.Get()) return UnselectSkill();
        if (currSelectedBtn) currSelectedBtn->SetSelected(false);
        // Going from one item straight to another does not scroll back first; ScrollTo decides
        // anew from where the page stands.
        currSelectedBtn = button;
        UpdateSelectedSkill();
        ScrollTo(button->GetObject());
    }

    void BackgroundClicked() { UnselectSkill(); }

    void CloseMenu() {
        UnselectSkill();
        GetObject().Require<UiScreen>().CloseAndTransitionTo("KnowledgeMainUI");
    }

    void UnselectSkill() {
        // The member is emptied before the highlight goes off. With nothing selected this is
        // skipped, so TurnTo and CloseMenu may call without asking.
        if (currSelectedBtn) std::exchange(currSelectedBtn, nullptr)->SetSelected(false);
        UpdateSelectedSkill();
        ScrollBack();
    }

    void UpdateSelectedSkill() {
        using enum KnowlegdeSkillBtnState;
        selectedPanelAnimator->SetInteger("State", currSelectedBtn ? 1 : 3);
        // The panel keeps the texts of the last item while its animator changes.
        if (!currSelectedBtn) return;
        KnowledgeSkillBtn& button = *currSelectedBtn;
        const bool isLocked = button.currState == Locked;
        button.SetSelected(true);
        selectedPanelIcon->SetSprite(button.icon->GetSprite());
        selectedPanelTitleTxt->SetKey(button.knowledgeID);
        selectedPanelDescTxt->SetKey(button.knowledgeID + "Description");
        // The verdict is asked only for locked items; otherwise the line is emptied so that no
        // earlier text stays.
        selectedPanelPrereqTxt->SetText(isLocked ? WhatIsMissing(button) : "");
        selectedPanelNoPoints->SetActive(isLocked && button.Verdict().reason == KnowledgeVerdict::NoPoints);
        selectedPanelAddPointsBtn->SetActive(button.currState == Available);
        selectedPanelLearnt->SetActive(button.currState == Purchased);
    }

    // Names the one reason that the verdict gives. With 10 points required and 7 learnt in the
    // set, the text asks for 3 more. Lack of points gives an empty text, as selectedPanelNoPoints
    // shows that case.
    static std::string WhatIsMissing(const KnowledgeSkillBtn& button) {
        const KnowledgeVerdict verdict = button.Verdict();
        if (verdict.reason == KnowledgeVerdict::TooLittleInvested)
            return Context().texts.Format("Knowledge Requirement",
                                          button.tierInvestmentRequired - verdict.setLearntTotal,
                                          GetText(button.knowledgeSet.View()));
        if (verdict.reason != KnowledgeVerdict::MissingPrerequisites) return "";
        std::string needs = GetText("Needs");
        for (const Text id : verdict.prereqIDs) needs += " " + GetText(id.View()) + ",";
        // Takes off the comma after the last name, and so relies on the verdict naming at least
        // one prerequisite.
        needs.pop_back();
        return needs;
    }

    void AddPointClicked() {
        // The state is tested here too, so a press does nothing unless an available item is
        // selected.
        if (!currSelectedBtn || currSelectedBtn->currState != KnowlegdeSkillBtnState::Available) return;
        if (!Knowledge().Acquire(currSelectedBtn->knowledgeID)) return;
        // States come first, since the panel reads the selected button's currState.
        UpdateButtonStates();
        UpdateSelectedSkill();
        EventSounds::instance->PlayActivateSound();
    }

    Weak<Object> pages, pageTemplate, selectedPanelAddPointsBtn, selectedPanelLearnt, selectedPanelNoPoints;
    Weak<Label> knowledgeSetTxt, selectedPanelTitleTxt, selectedPanelDescTxt, selectedPanelPrereqTxt;
    Weak<Image> selectedPanelIcon;
    Weak<Animator> selectedPanelAnimator;
    TouchGesture::GestureSettings gestureSetting;
    float pageTurnTime = 0.3f, selectedPanelAnimTime = 0.3f;
    float selectedPanelIconHeight = 0;  // what a selected item's middle keeps clear of the page's lower edge

    std::vector<Weak<KnowledgePage>> allPages;
    Weak<KnowledgeSkillBtn> currSelectedBtn;
    int currPage = 0;
    // currPage is the goal, while pagePos is where the pages stand now and may lie between two of
    // them.
    float pageStartPos = 0, pagePos = 0, pageTimer = 1;
    // Positions are shares of the scrolling way, with 1 at the top and 0 at the bottom.
    float startVerticalPos = 1, desiredVerticalPos = 1, selPanelAnimTimer = 1;
    bool wasAVerticalAnim = false;  // the page has scrolled for the selected item, and scrolls back after it
};

}  // namespace

DEFINE_COMPONENT(KnowledgeSkillBtn) {
    FIELDS(icon, title, selectedEffect, looks);
    ACTION(BtnClicked);
}

DEFINE_COMPONENT(KnowledgePage) {
    FIELDS(completed, scrollRect, emblem, emblemPrefix, tiers, arrows, tierTemplate, arrowTemplate,
           knowledgeSkillBtnTemplate);
}

DEFINE_COMPONENT(KnowledgeSkillTree) {
    FIELDS(pages, pageTemplate, pageTurnTime, gestureSetting, knowledgeSetTxt, selectedPanelAnimator,
           selectedPanelAnimTime, selectedPanelIconHeight, selectedPanelIcon, selectedPanelTitleTxt,
           selectedPanelDescTxt, selectedPanelPrereqTxt, selectedPanelAddPointsBtn, selectedPanelLearnt,
           selectedPanelNoPoints);
    ACTION(PageLeft);
    ACTION(PageRight);
    ACTION(BackgroundClicked);
    ACTION(CloseMenu);
    ACTION(AddPointClicked);
}

void OpenKnowledgeTree(UiScreen& from, Text set) {
    const auto sets = SetsInOrder();
    const auto found = std::ranges::find(sets, set, &models::KnowledgeSetModel::knowledgeSetName);
    // An unknown set leaves the calling screen open.
    if (found == sets.end()) return;
    const int number = static_cast<int>(found - sets.begin());
    from.CloseAndTransitionTo("KnowledgeSkillTreeUI", WhenOpen(&KnowledgeSkillTree::ShowPage, number));
}

// Learnt items come first, as in "3/12". The books on the shelf use the same text, so both places
// agree.
std::string CompletedText(Text set) {
    return fmt::format("{}/{}", Knowledge().GetSetLearntTotal(set), Knowledge().GetSetTotal(set));
}

}  // namespace app
