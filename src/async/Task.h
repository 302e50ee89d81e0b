#pragma once

#include <coroutine>
#include <exception>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "async/Living.h"

// Two kinds of coroutine.
//
// A Task<T> starts when it is called, and is its own promise: many may await it, and they go on at the moment it
// settles. A Routine does nothing until it is started on a host or awaited, and ends with that host.
//
// Neither is resumed after its `this` has died: it unwinds, and in the next frame its awaiters get Cancelled. So a
// coroutine is a method of a Living, or a free function whose first parameter may be a reference to one. It takes all
// else by value, and is never a lambda. The compiler holds you to that.
namespace async {

class Cancelled : public std::runtime_error {
public:
    Cancelled() : std::runtime_error("cancelled") {}
};

std::string MessageOf(const std::exception_ptr& error);
bool IsCancellation(const std::exception_ptr& error);

// What to await besides tasks and routines.
struct [[nodiscard]] Wait {
    enum class Kind : std::uint8_t { Frames, Seconds, RealSeconds, Until, Outside };
    Kind kind;
    int frames = 1;  // at least
    double seconds = 0;
    util::Delegate<bool()> condition;
};

inline Wait Frames(int count) { return {Wait::Kind::Frames, count}; }
inline Wait NextFrame() { return Frames(1); }
// Game time, which stands still in a pause.
inline Wait Seconds(double seconds) { return {Wait::Kind::Seconds, 1, seconds}; }
inline Wait RealSeconds(double seconds) { return {Wait::Kind::RealSeconds, 1, seconds}; }
// Asks at once, then once a frame.
inline Wait Until(util::Delegate<bool()> condition) { return {Wait::Kind::Until, 1, 0, std::move(condition)}; }
// The same for the work of another thread or process: the virtual clock stands still meanwhile.
inline Wait UntilOutside(util::Delegate<bool()> condition) { return {Wait::Kind::Outside, 0, 0, std::move(condition)}; }

namespace detail {

class Outcome : public util::Counted {
public:
    ~Outcome() override;  // logs an error that nobody took

    bool IsPending() const { return !isSettled_; }
    bool HasFailed() const { return bool(error_); }
    const std::exception_ptr& TakeError();
    void Rethrow();

    void Settle(std::exception_ptr error);
    void Cancel();
    void OnSettled(util::Delegate<void()> continuation);

private:
    void Continue();

    std::exception_ptr error_;
    std::vector<util::Delegate<void()>> continuations_;
    bool isSettled_ = false, errorWasTaken_ = false;
};

template <class T>
struct OutcomeOf final : Outcome {
    std::optional<T> value;
};
template <>
struct OutcomeOf<void> final : Outcome {};

template <class T, bool kHasOwner>
struct TaskPromise;
template <bool kHasOwner>
struct RoutinePromise;

}  // namespace detail

// A handle: copies share one outcome. A Task made by its default constructor is none, and neither pending nor settled.
template <class T = void>
class Task {
public:
    Task() = default;

    static Task Pending() { return Task(new detail::OutcomeOf<T>); }
    template <class... Value>
    static Task Resolved(Value&&... value) {
        const Task task = Pending();
        task.Resolve(std::forward<Value>(value)...);
        return task;
    }
    template <class Error>
    static Task Rejected(Error error) {
        const Task task = Pending();
        task.Reject(std::move(error));
        return task;
    }

    // Whichever comes first counts.
    template <class... Value>
    void Resolve(Value&&... value) const {
        if (!IsPending()) return;
        if constexpr (!std::is_void_v<T>) outcome_->value.emplace(std::forward<Value>(value)...);
        outcome_->Settle(nullptr);
    }
    template <class Error>
    void Reject(Error error) const {
        if (!IsPending()) return;
        if constexpr (std::is_same_v<Error, std::exception_ptr>) outcome_->Settle(std::move(error));
        else outcome_->Settle(std::make_exception_ptr(std::move(error)));
    }

    explicit operator bool() const { return bool(outcome_); }
    bool IsPending() const { return outcome_ && outcome_->IsPending(); }
    bool IsResolved() const { return outcome_ && !outcome_->IsPending() && !outcome_->HasFailed(); }
    bool IsRejected() const { return outcome_ && outcome_->HasFailed(); }

    // Of a settled task: its value, or its error thrown. A value that cannot be copied goes to the first who asks.
    T Result() const {
        outcome_->Rethrow();
        if constexpr (std::is_copy_constructible_v<T>) return *outcome_->value;
        else if constexpr (!std::is_void_v<T>) return std::move(*outcome_->value);
    }
    std::exception_ptr Error() const { return outcome_->TakeError(); }

    // For who is no coroutine: calls it when this settles either way, or at once if it has, unless `owner` is gone.
    void Finally(Living& owner, util::Delegate<void(const Task&)> continuation) const {
        outcome_->OnSettled([outcome = outcome_.Get(), owner = WeakLiving(&owner), continuation] {
            if (owner) continuation(Task(outcome));
        });
    }
    // Its failure is expected and nobody's concern.
    void IgnoreErrors() const {
        outcome_->OnSettled([outcome = outcome_.Get()] { outcome->TakeError(); });
    }

    friend bool operator==(const Task& a, const Task& b) { return a.outcome_ == b.outcome_; }

private:
    friend class Coroutine;
    template <class, bool>
    friend struct detail::TaskPromise;
    explicit Task(detail::OutcomeOf<T>* outcome) : outcome_(outcome) {}

    util::Ref<detail::OutcomeOf<T>> outcome_;
};

class [[nodiscard("a routine does nothing until it is started or awaited")]] Routine {
public:
    Routine() = default;
    Routine(Routine&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(coroutine_, other.coroutine_);
        return *this;
    }
    ~Routine();

private:
    friend class Coroutine;
    friend class Living;
    template <bool>
    friend struct detail::RoutinePromise;
    explicit Routine(Coroutine& coroutine);
    Coroutine* Release();

    Weak<Coroutine> coroutine_;
};

// A started routine. Awaiting it waits for its end, whatever that is.
class RoutineHandle {
public:
    RoutineHandle() = default;
    bool IsRunning() const { return bool(coroutine_); }
    void Stop() const;

private:
    friend class Coroutine;
    Weak<Coroutine> coroutine_;
};

// The frame of a task or routine. Only this layer deals with it.
class Coroutine : public Living {
public:
    ~Coroutine() override;

    // Unwinds it, and the routine that it awaits. A step that is under way runs to its end first.
    void Stop();
    static void StopAll(bool onlyThoseWithoutOwner);
    void Resume(std::exception_ptr error = nullptr);
    RoutineHandle StartAlone();

    class Awaiter {
    public:
        Awaiter(Coroutine& coroutine, Wait wait) : coroutine_(coroutine), wait_(std::move(wait)) {}
        Awaiter(Coroutine& coroutine, detail::Outcome* outcome, bool takesError)
            : coroutine_(coroutine), outcome_(outcome), takesError_(takesError) {}
        bool await_ready() const;
        void await_suspend(std::coroutine_handle<>);
        void await_resume();

    private:
        Coroutine& coroutine_;
        std::optional<Wait> wait_;
        util::Ref<detail::Outcome> outcome_;
        bool takesError_ = false;
    };
    template <class T>
    struct TaskAwaiter : Awaiter {
        Task<T> task;
        T await_resume() { return task.Result(); }
    };

    Awaiter await_transform(Wait wait) { return {*this, std::move(wait)}; }
    Awaiter await_transform(Routine routine);
    Awaiter await_transform(const RoutineHandle& handle);
    template <class T>
    TaskAwaiter<T> await_transform(Task<T> task) {
        if (!task) throw Gone();
        return {{*this, task.outcome_.Get(), true}, task};
    }

    // The locals are gone before anybody goes on.
    struct End : std::suspend_always {
        Coroutine& coroutine;
        void await_suspend(std::coroutine_handle<>) const noexcept { coroutine.Finish(); }
    };
    End final_suspend() noexcept { return {{}, *this}; }
    void unhandled_exception() { error_ = std::current_exception(); }

protected:
    Coroutine(detail::Outcome* outcome, bool startsAtOnce);
    void Attach(std::coroutine_handle<> frame, const Living* owner);

    util::Ref<detail::Outcome> outcome_;

private:
    void Finish();
    void Unwind();

    std::coroutine_handle<> frame_;
    std::exception_ptr error_;  // thrown by it, or to be thrown into it
    Weak<Coroutine> nested_;
    Coroutine *previous_ = nullptr, *next_ = nullptr;  // of all that exist
    bool isRunning_, isStopped_ = false, hasOwner_ = false, isAlone_ = false;
};

namespace detail {

template <bool kHasOwner>
class OwnedCoroutine : public Coroutine {
protected:
    template <class... Parameters>
    OwnedCoroutine(Outcome* outcome, bool startsAtOnce, const Parameters&...) : Coroutine(outcome, startsAtOnce) {}
    static constexpr const Living* owner_ = nullptr;
};
template <>
class OwnedCoroutine<true> : public Coroutine {
protected:
    template <class... Parameters>
    OwnedCoroutine(Outcome* outcome, bool startsAtOnce, const Living& owner, const Parameters&...)
        : Coroutine(outcome, startsAtOnce), owner_(&owner) {}
    const Living* owner_;
};

template <class T, bool kHasOwner>
struct Returning : OwnedCoroutine<kHasOwner> {
    using OwnedCoroutine<kHasOwner>::OwnedCoroutine;
    template <class Value = T>
    void return_value(Value&& value) {
        static_cast<OutcomeOf<T>&>(*this->outcome_).value.emplace(std::forward<Value>(value));
    }
};
template <bool kHasOwner>
struct Returning<void, kHasOwner> : OwnedCoroutine<kHasOwner> {
    using OwnedCoroutine<kHasOwner>::OwnedCoroutine;
    void return_void() {}
};

// With an owner there is no default constructor, which the compiler could pick in silence.
template <class T, bool kHasOwner>
struct TaskPromise final : Returning<T, kHasOwner> {
    template <class... Parameters>
    TaskPromise(Parameters&&... parameters) : Returning<T, kHasOwner>(new OutcomeOf<T>, true, parameters...) {}
    Task<T> get_return_object() {
        this->Attach(std::coroutine_handle<TaskPromise>::from_promise(*this), this->owner_);
        return Task<T>(static_cast<OutcomeOf<T>*>(this->outcome_.Get()));
    }
    std::suspend_never initial_suspend() noexcept { return {}; }
};

template <bool kHasOwner>
struct RoutinePromise final : Returning<void, kHasOwner> {
    template <class... Parameters>
    RoutinePromise(Parameters&&... parameters)
        : Returning<void, kHasOwner>(new OutcomeOf<void>, false, parameters...) {}
    Routine get_return_object() {
        this->Attach(std::coroutine_handle<RoutinePromise>::from_promise(*this), this->owner_);
        return Routine(*this);
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
};

template <class T>
inline constexpr bool kBorrows = std::is_reference_v<T>;
template <>
inline constexpr bool kBorrows<std::string_view> = true;
template <class T, std::size_t N>
inline constexpr bool kBorrows<std::span<T, N>> = true;

template <class... Parameters>
struct Signature {
    static constexpr bool kHasOwner = false;
};
template <class First, class... Rest>
struct Signature<First, Rest...> {
    static constexpr bool kHasOwner =
        std::is_lvalue_reference_v<First> && std::is_convertible_v<std::remove_reference_t<First>*, const Living*>;
    static_assert(kHasOwner || !kBorrows<std::remove_const_t<First>>,
                  "a coroutine is a method of a Living or a free function, never a lambda, and takes values");
    static_assert(!(kBorrows<std::remove_const_t<Rest>> || ...),
                  "a coroutine outlives references and views: take values");
};

}  // namespace detail
}  // namespace async

template <class T, class... Parameters>
struct std::coroutine_traits<async::Task<T>, Parameters...> {
    using promise_type = async::detail::TaskPromise<T, async::detail::Signature<Parameters...>::kHasOwner>;
};
template <class... Parameters>
struct std::coroutine_traits<async::Routine, Parameters...> {
    using promise_type = async::detail::RoutinePromise<async::detail::Signature<Parameters...>::kHasOwner>;
};
