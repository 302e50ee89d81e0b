#pragma once

#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <type_traits>

#include "util/Event.h"

// Everything in this layer belongs to the main thread.
namespace async {

class Coroutine;
class Living;
class Routine;
class RoutineHandle;

// Thrown by a Weak that is used although it is empty.
class Gone : public std::logic_error {
public:
    Gone() : std::logic_error("an object was used that is gone or was never there") {}
};

// What every Weak is made of: a slot, and the number of the life in it.
class WeakLiving {
public:
    WeakLiving() = default;
    WeakLiving(const Living* living);

    Living* Get() const { return slots_[slot_].life == life_ ? slots_[slot_].living : nullptr; }
    explicit operator bool() const { return Get(); }

    // All that are empty are equal.
    friend bool operator==(const WeakLiving& a, const WeakLiving& b) { return a.Get() == b.Get(); }
    friend bool operator==(const WeakLiving& a, const Living* b) { return a.Get() == b; }
    friend bool operator==(const WeakLiving& a, std::nullptr_t) { return !a; }

protected:
    Living& Require() const {
        Living* living = Get();
        if (!living) ThrowGone();
        return *living;
    }

private:
    friend class Living;
    struct Slot {
        Living* living;
        std::uint32_t life;
        std::uint32_t nextFree;
    };
    [[noreturn]] static void ThrowGone();
    static WeakLiving Occupy(Living* living);
    void Vacate() const;

    static Slot noSlots_;
    static Slot* slots_;  // slot 0 stays empty
    std::uint32_t slot_ = 0, life_ = 0;
};

// A reference that is empty once its object has died. Eight plain bytes; a header needs only T's declaration.
template <class T>
class Weak : public WeakLiving {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* object) : WeakLiving(object) {}
    Weak(T& object) : WeakLiving(&object) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Weak(const Weak<U>& other) : WeakLiving(other) {}

    T* Get() const { return static_cast<T*>(WeakLiving::Get()); }
    T& operator*() const { return static_cast<T&>(Require()); }
    T* operator->() const { return &**this; }
};

// Of a control, which a screen may fill in anew: see Living::Listen.
template <class... Args>
class ControlEvent : public util::Event<Args...> {};

// Whatever others refer to weakly, listens to events or waits in a coroutine. When it dies its handles are empty, its
// handlers are taken out and its coroutines unwind.
class Living {
public:
    Living() : self_(WeakLiving::Occupy(this)) {}
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;
    virtual ~Living();

    bool IsAlive() const { return bool(self_); }

    // Until this dies or stops listening; the same handler twice counts once. It may leave out the event's arguments.
    //
    //     Listen(button->onClick, &Shop::Close);
    //     Listen(player.onSaved, [this] { Refresh(); });
    template <class... Args, class Handler>
    void Listen(util::Event<Args...>& event, Handler handler) {
        auto delegate = ToDelegate<Args...>(std::move(handler));
        if (IsAlive() && !IsListening(event, delegate)) Keep(event.Connect(std::move(delegate)));
    }
    // Who fills a control in anew, for another tab, says again what a click does, and means the latest. So a lambda
    // takes the place of what it was in an earlier frame. Within one frame, a loop may add it several times.
    template <class... Args, class Handler>
    void Listen(ControlEvent<Args...>& event, Handler handler) {
        auto delegate = ToDelegate<Args...>(std::move(handler));
        if (std::is_class_v<Handler> && !std::is_base_of_v<util::Closure, Handler>) ForgetEarlier(event, delegate);
        Listen(static_cast<util::Event<Args...>&>(event), std::move(delegate));
    }

    // At once: not even a raise that is under way calls it again.
    template <class... Args, class Handler>
    void StopListening(util::Event<Args...>& event, Handler handler) {
        const auto delegate = ToDelegate<Args...>(std::move(handler));
        Disconnect(event, &delegate);
    }
    void StopListening(const util::EventBase& event) { Disconnect(event, nullptr); }

    // Runs its first step at once. It ends with this, its host; what it throws is reported (see Loop).
    RoutineHandle StartRoutine(Routine routine);
    void StopAllRoutines();

protected:
    // Dies now, although the memory lasts. A class whose coroutines or handlers could notice that its members are going
    // calls this first in its destructor.
    void Die();
    virtual bool CanHostRoutines() const { return true; }

private:
    friend class WeakLiving;
    friend class Coroutine;
    struct Ties;

    template <class Class, class Method>
    struct MethodHandler {
        Class* object;
        Method Class::* method;
        template <class... Args>
        void operator()(Args&&... args) const {
            if constexpr (!std::is_invocable_v<Method Class::*, Class*, Args...>) (*this)();
            else if constexpr (std::is_same_v<std::invoke_result_t<Method Class::*, Class*, Args...>, Routine>)
                object->StartRoutine((object->*method)(args...));
            else (object->*method)(args...);
        }
        bool operator==(const MethodHandler&) const = default;
    };
    template <class... Args, class Class, class Method>
    util::Delegate<void(Args...)> ToDelegate(Method Class::* method) {
        Class* self = dynamic_cast<Class*>(this);
        if (!self) ThrowForeign();
        return MethodHandler<Class, Method>{self, method};
    }
    template <class... Args, class Function>
    util::Delegate<void(Args...)> ToDelegate(Function function) {
        if constexpr (std::is_invocable_v<const Function&, Args...>) return function;
        else return [function = std::move(function)](Args...) { function(); };
    }

    [[noreturn]] static void ThrowForeign();
    bool IsListening(const util::EventBase& event, const util::Closure& handler) const;
    void ForgetEarlier(const util::EventBase& event, const util::Closure& handler);
    void Keep(util::Connection connection);
    void Disconnect(const util::EventBase& event, const util::Closure* handler);
    void Own(Coroutine& coroutine);
    Ties& TiesOfItsOwn();

    WeakLiving self_;
    Ties* ties_ = nullptr;  // most have none
};

inline WeakLiving::WeakLiving(const Living* living) {
    if (living) *this = living->self_;
}

}  // namespace async
