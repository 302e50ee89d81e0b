/*
 * Plays a screen in and out by writing a number to its animator, then waits in a routine until the
 * animator has reached the matching end state. Opening and closing share one path: prepare the
 * object, set the number, hand a wait to BeginWait. The waits move the screen between the file's
 * lists of opening, closing and opened screens, which InTransition and TopScreen read after
 * dropping stale entries. A closed screen is deactivated, its listeners are told, and it may then
 * be destroyed.
 */
#include "widgets/screens/ScreenTransition.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Image.h"
#include "util/Log.h"
#include "widgets/screens/WallAndHeader.h"

namespace widgets {
namespace {

constexpr const char* currentTransitionName = "AnimationIndex";
constexpr const char *openStateName = "Open", *reOpenStateName = "ReOpen";
constexpr const char *closedStateName = "Closed", *reClosedStateName = "ReClosed";
// The numbers are compared with those in the documents' animator states, so their order is fixed:
// open is 0, close 1, reopen 2, reclose 3.
enum Index { kOpen, kClose, kReOpen, kReClose };

using Screens = std::vector<Weak<ScreenTransition>>;
// MoveTo keeps a screen in at most one of these. The opened ones stand in the order in which they
// finished opening.
Screens openingTransitions, closingTransitions, openedTransitions;
Screens transitionLookup;  // all that have woken

// A screen that was destroyed or deactivated without Close would otherwise keep InTransition true.
void PurgeTransitionLists() {
    for (Screens* list : {&openingTransitions, &closingTransitions, &openedTransitions}) {
        std::erase_if(*list, [](const auto& screen) { return !screen || !screen->GetObject().IsActive(); });
    }
}

// Searches from the back, so of two with one name the later wins. The result points to the
// component and not into the list, which may be a temporary.
ScreenTransition* LastNamed(const auto& screens, std::string_view id) {
    const auto found = std::find_if(screens.rbegin(), screens.rend(),
                                    [id](const auto& screen) { return screen && screen->GetObject().name == id; });
    return found == screens.rend() ? nullptr : &**found;
}

// Also finds a screen whose object is active, but which has yet to wake.
ScreenTransition* SearchForTransition(std::string_view id) {
    return LastNamed(VistaHelpers::GetAllComponents<ScreenTransition>(), id);
}

void MoveTo(Screens& list, ScreenTransition& screen) {
    ScreenTransition::EndTransition(screen);
    list.push_back(screen);
}

}  // namespace

DEFINE_COMPONENT(ScreenTransition) {
    ACTION(Open);
    ACTION(ReOpen);
    ACTION(Close);
}

// One without these states would never have come, or gone, and nothing could be clicked any more.
void ScreenTransition::CheckDocument() const {
    const Animator* anim = Get<Animator>();
    // The two "Re" states are not checked here. A missing animator fails like a missing state.
    for (const auto& [name, index] : {std::pair(openStateName, kOpen), std::pair(closedStateName, kClose)}) {
        const engine::AnimationState* state = anim && anim->States() ? anim->States()->Find(name) : nullptr;
        if (!state || state->parameter != currentTransitionName || !std::ranges::count(state->values, index))
            throw engine::BadValue(fmt::format("the animator beside it needs a state '{}' with when=\"{}={}\"", name,
                                               currentTransitionName, static_cast<int>(index)));
    }
}

void ScreenTransition::OnWake() {
    // Dead entries go first, so the list does not grow with screens that were loaded and destroyed
    // again.
    std::erase(transitionLookup, nullptr);
    transitionLookup.push_back(this);
}

bool ScreenTransition::InTransition() {
    PurgeTransitionLists();
    return !openingTransitions.empty() || !closingTransitions.empty();
}

ScreenTransition* ScreenTransition::TopScreen() {
    PurgeTransitionLists();
    return openedTransitions.empty() ? nullptr : openedTransitions.back().Get();
}

ScreenTransition* ScreenTransition::LookupTransition(std::string_view id) {
    ScreenTransition* known = LastNamed(transitionLookup, id);
    return known ? known : SearchForTransition(id);
}

void ScreenTransition::EndTransition(ScreenTransition& screen) {
    for (Screens* list : {&openingTransitions, &closingTransitions, &openedTransitions}) std::erase(*list, &screen);
}

bool ScreenTransition::CanClose() const { return Get<Animator>(); }

// Nothing is purged here, so the object's own activity is asked too: a deactivated screen may
// still be listed.
bool ScreenTransition::IsClosing() const {
    return GetObject().IsActive() && std::ranges::count(closingTransitions, this, &Weak<ScreenTransition>::Get);
}

// A screen without a header of its own keeps that of the one below.
void ScreenTransition::PrepareOpen() {
    const ScreenTransition* top = TopScreen();
    // Takes away the blocker that an earlier Close has left on the screen.
    EnableClicks(true);
    if (CommonPanel* panel = Get<CommonPanel>()) {
        if (!panel->dynamicShow) panel->Show();
    } else if (!top || !top->Get<CommonPanel>()) {
        CommonPanel::NoComponentShow();
    }
    // Must come before BeginWait, which starts no routine on an inactive object.
    SetActive(true);
}

void ScreenTransition::Open() {
    PrepareOpen();
    if (Animator* anim = Get<Animator>()) anim->SetInteger(currentTransitionName, kOpen);
    OnOpenCallback.Raise(*this);
    BeginWait(WaitUntilOpen());
}

// Unlike Open it does not raise OnOpenCallback, but its wait ends in OnOpenedCallback all the
// same.
void ScreenTransition::ReOpen() {
    PrepareOpen();
    if (Animator* anim = Get<Animator>(); anim && !anim->IsIn(reOpenStateName))
        anim->SetInteger(currentTransitionName, kReOpen);
    BeginWait(WaitUntilOpen());
}

void ScreenTransition::Close(bool reClose) {
    Animator* anim = Get<Animator>();
    if (!anim) return util::LogError("ScreenTransition.Close - missing anim");
    // From here on TopScreen gives the screen below, although this one is still seen closing.
    EndTransition(*this);
    EnableClicks(false);
    // With an override of 5 the animator gets 5, without one 1. With reClose it gets 3 in both
    // cases.
    const int closeId = OverrideTransitionId == -1 ? kClose : OverrideTransitionId;
    anim->SetInteger(currentTransitionName, reClose ? kReClose : closeId);
    // Under an inactive parent no routine could run, so the closing is finished at once. If its
    // own flag is off already, there is nothing left to finish.
    if (GetObject().IsActive()) BeginWait(WaitUntilClosed());
    else if (GetObject().IsActiveSelf()) FinishClose();
}

// A screen that is opened while it closes no longer waits for the closing, and the other way round.
void ScreenTransition::BeginWait(Routine wait) {
    wait_.Stop();
    if (GetObject().IsActive()) wait_ = StartRoutine(std::move(wait));
}

Routine ScreenTransition::WaitUntilOpen() {
    MoveTo(openingTransitions, *this);
    // If the animator is destroyed meanwhile, the wait ends instead of lasting forever.
    co_await async::Until([anim = Weak(Get<Animator>())] {
        return !anim || anim->HasReached(openStateName) || anim->HasReached(reOpenStateName);
    });
    co_await async::NextFrame();
    // Moved before the event, so that listeners already find this screen on top.
    MoveTo(openedTransitions, *this);
    OnOpenedCallback.Raise(*this);
}

Routine ScreenTransition::WaitUntilClosed() {
    MoveTo(closingTransitions, *this);
    co_await async::Until([this, anim = Weak(Get<Animator>())] {
        return !anim || anim->HasReached(closedStateName) || anim->HasReached(reClosedStateName) ||
               (AlternativeClosedStateName && anim->HasReached(AlternativeClosedStateName));
    });
    co_await async::NextFrame();
    EndTransition(*this);
    FinishClose();
    // The override is cleared after the listeners have run, so it has to be set before Close and
    // not from OnClosedCallback.
    OverrideTransitionId = -1;
    AlternativeClosedStateName = nullptr;
}

// Listeners find the screen inactive but still there, because it is destroyed after them.
void ScreenTransition::FinishClose() {
    SetActive(false);
    OnClosedCallback.Raise(*this);
    if (destroysOnClose) GetObject().Destroy();
}

void ScreenTransition::CloseAfterDelay(bool reClose, float delay) {
    // This routine is not kept in wait_, so a later Open does not call it off.
    if (GetObject().IsActive()) StartRoutine(CloseAfterFrames(reClose, delay));
}

Routine ScreenTransition::CloseAfterFrames(bool reClose, float delay) {
    // A delay of 0 waits 1 frame; 0.02 s is 1.2 frames, rounded up to 2, and so waits 3.
    co_await async::Frames(1 + util::CeilToInt(delay / util::kFixedUpdateTime));
    Close(reClose);
}

void ScreenTransition::Transition(ScreenTransition* screen, bool closeCurrent, bool reOpen, bool reClose) {
    if (!screen) return;
    // Closing comes first, so that PrepareOpen of the next screen does not take this one for the
    // screen below.
    if (closeCurrent) Close(reClose);
    if (reOpen) screen->ReOpen();
    else screen->Open();
}

void ScreenTransition::EnableClicks(bool enableClicks) {
    // Destroyed at once, so that a Close right after this finds no old blocker and makes a new
    // one.
    if (enableClicks && clickBlocker_) clickBlocker_->DestroyNow();
    if (enableClicks || clickBlocker_) return;
    clickBlocker_ = Object::Create("fgBlockName__", &GetObject());
    clickBlocker_->Add<Image>().solid = true;
}

DEFINE_COMPONENT(LoadingScreen) { OPTIONAL_FIELDS(transition); }

void LoadingScreen::OnWake() {
    instance = this;
    // If the document names no transition, there must be one on the same object.
    if (!transition) transition = GetObject().Require<ScreenTransition>();
}

}  // namespace widgets
