/*
 * Drives coroutines from their first step to their end, with an Outcome that can outlast them and
 * tells others of the result. A co_await passes through await_transform and await_ready;
 * await_suspend then hands the coroutine to the Loop or to the continuations of an Outcome, and
 * Resume picks it up again. Finish settles the Outcome, Unwind cancels it; both first destroy the
 * frame, and the Coroutine with it.
 */
#include "async/Task.h"

#include "async/Loop.h"
#include "util/Log.h"

namespace async {
namespace {

Coroutine* latest = nullptr;

}  // namespace

std::string MessageOf(const std::exception_ptr& error) {
    if (!error) return {};
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) { return exception.what(); } catch (...) {
        return "an unknown error";
    }
}

bool IsCancellation(const std::exception_ptr& error) {
    if (!error) return false;
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) { return true; } catch (...) {
        return false;
    }
}

namespace detail {

Outcome::~Outcome() {
    if (error_ && !errorWasTaken_ && !IsCancellation(error_)) {
        util::LogError("A task failed and nobody asked: " + MessageOf(error_));
    }
}

const std::exception_ptr& Outcome::TakeError() {
    if (error_) errorWasTaken_ = true;
    return error_;
}

void Outcome::Rethrow() {
    assert(isSettled_);
    if (error_) std::rethrow_exception(TakeError());
}

void Outcome::Settle(std::exception_ptr error) {
    if (isSettled_) return;
    isSettled_ = true;
    error_ = std::move(error);
    Continue();
}

// Its awaiters hear of it later: this happens in destructors, perhaps in those of their own members.
void Outcome::Cancel() {
    if (isSettled_) return;
    isSettled_ = true;
    error_ = std::make_exception_ptr(Cancelled());
    if (!continuations_.empty()) Loop::Current().Post([self = util::Ref(this)] { self->Continue(); });
}

void Outcome::OnSettled(util::Delegate<void()> continuation) {
    if (isSettled_) continuation();
    else continuations_.push_back(std::move(continuation));
}

void Outcome::Continue() {
    // A continuation may let go of the last other reference.
    const util::Ref kept(this);
    for (const auto& continuation : std::exchange(continuations_, {})) {
        try {
            continuation();
        } catch (...) { ReportException(std::current_exception(), "what follows a task"); }
    }
}

}  // namespace detail

Routine::Routine(Coroutine& coroutine) : coroutine_(coroutine) {}

// One that was neither started nor awaited would otherwise leave its frame behind; Release empties
// it for those who take over.
Routine::~Routine() {
    if (coroutine_) coroutine_->Stop();
}

Coroutine* Routine::Release() { return std::exchange(coroutine_, nullptr).Get(); }

void RoutineHandle::Stop() const {
    if (coroutine_) coroutine_->Stop();
}

Coroutine::Coroutine(detail::Outcome* outcome, bool startsAtOnce)
    : outcome_(outcome), previous_(std::exchange(latest, this)), isRunning_(startsAtOnce) {
    if (previous_) previous_->next_ = this;
}

Coroutine::~Coroutine() {
    if (previous_) previous_->next_ = next_;
    (next_ ? next_->previous_ : latest) = previous_;
}

void Coroutine::Attach(std::coroutine_handle<> frame, const Living* owner) {
    frame_ = frame;
    hasOwner_ = owner;
    if (!owner) return;
    if (owner->IsAlive()) const_cast<Living*>(owner)->Own(*this);
    else isStopped_ = true;  // called in its last breath: one step, as if that had been under way
}

// A running coroutine is just marked, for its frame can't be destroyed under it: await_suspend
// unwinds it at its next co_await. A suspended one unwinds here, after the one it awaits. The weak
// self is tested before isRunning_ is read, as stopping the nested one may have destroyed this.
void Coroutine::Stop() {
    isStopped_ = true;
    const Weak<Coroutine> self(this);
    if (const Weak<Coroutine> nested = std::exchange(nested_, nullptr)) nested->Stop();
    if (self && !isRunning_) Unwind();
}

void Coroutine::StopAll(bool onlyThoseWithoutOwner) {
    // Collected first, for stopping one takes it, and perhaps its neighbours, out of the linked
    // list.
    std::vector<Weak<Coroutine>> coroutines;
    for (Coroutine* coroutine = latest; coroutine; coroutine = coroutine->previous_) {
        if (!onlyThoseWithoutOwner || !coroutine->hasOwner_) coroutines.push_back(coroutine);
    }
    for (const Weak<Coroutine>& coroutine : coroutines) {
        if (coroutine) coroutine->Stop();
    }
}

void Coroutine::Unwind() {
    const util::Ref<detail::Outcome> outcome = outcome_;
    Die();  // what its locals do on their way out cannot stop it again
    frame_.destroy();
    outcome->Cancel();
}

void Coroutine::Finish() {
    const util::Ref<detail::Outcome> outcome = outcome_;
    std::exception_ptr error = error_;
    // The error is reported here and not kept, so whoever awaits the handle of a failed routine
    // just goes on.
    if (isAlone_ && error) ReportException(std::exchange(error, nullptr), "a routine");
    Die();
    frame_.destroy();
    outcome->Settle(std::move(error));
}

void Coroutine::Resume(std::exception_ptr error) {
    error_ = std::move(error);
    isRunning_ = true;
    // The coroutine may finish in this call, so no member is touched after it.
    frame_.resume();
}

RoutineHandle Coroutine::StartAlone() {
    RoutineHandle handle;
    handle.coroutine_ = this;
    isAlone_ = true;
    Resume();
    return handle;
}

Coroutine::Awaiter Coroutine::await_transform(Routine routine) {
    // This awaiter is not ready, so await_suspend gets to unwind the stopped coroutine; the
    // routine, not released, is stopped unstarted.
    if (isStopped_) return {*this, nullptr, false};
    Coroutine* nested = routine.Release();
    if (!nested) throw Cancelled();
    // Both before the nested one runs: it may finish in its first step and be gone, and a Stop
    // meanwhile must find it in nested_.
    Awaiter awaiter(*this, nested->outcome_.Get(), true);
    nested_ = nested;
    nested->Resume();
    return awaiter;
}

Coroutine::Awaiter Coroutine::await_transform(const RoutineHandle& handle) {
    return {*this, handle.coroutine_ ? handle.coroutine_->outcome_.Get() : nullptr, false};
}

bool Coroutine::Awaiter::await_ready() const {
    // Not ready on purpose: true would let a stopped coroutine run on.
    if (coroutine_.isStopped_) return false;
    if (!wait_) return !outcome_ || !outcome_->IsPending();
    return wait_->condition ? wait_->condition() : wait_->frames <= 0;
}

void Coroutine::Awaiter::await_suspend(std::coroutine_handle<>) {
    coroutine_.isRunning_ = false;
    if (coroutine_.isStopped_) return coroutine_.Unwind();
    if (wait_) return Loop::Current().Add(coroutine_, std::move(*wait_));
    outcome_->OnSettled([coroutine = Weak<Coroutine>(coroutine_)] {
        if (coroutine) coroutine->Resume();
    });
}

void Coroutine::Awaiter::await_resume() {
    // Finish reads error_ too, so an error that the coroutine goes on to catch must not stay
    // there.
    if (coroutine_.error_) std::rethrow_exception(std::exchange(coroutine_.error_, nullptr));
    if (takesError_) outcome_->Rethrow();
}

}  // namespace async
