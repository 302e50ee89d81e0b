#pragma once

#include <utility>

namespace util {

// Runs something when the block ends, however it ends.
template <class Action>
class OnScopeExit {
public:
    explicit OnScopeExit(Action action) : action_(std::move(action)) {}
    ~OnScopeExit() { action_(); }
    OnScopeExit(const OnScopeExit&) = delete;
    OnScopeExit& operator=(const OnScopeExit&) = delete;

private:
    Action action_;
};

// One more in a counter, as long as this lives.
template <class Counter>
class Nested {
public:
    explicit Nested(Counter& counter) : counter_(counter) { ++counter_; }
    ~Nested() { --counter_; }
    Nested(const Nested&) = delete;
    Nested& operator=(const Nested&) = delete;

private:
    Counter& counter_;
};

// Another value until the block ends, then the one from before.
template <class T>
class ScopedValue {
public:
    ScopedValue(T& place, T value) : place_(place), before_(std::exchange(place, std::move(value))) {}
    ~ScopedValue() { place_ = std::move(before_); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& place_;
    T before_;
};

// Locks a list or anything else with Lock and Unlock.
template <class Lockable>
class ScopedLock {
public:
    explicit ScopedLock(Lockable& lockable) : lockable_(lockable) { lockable_.Lock(); }
    ~ScopedLock() { lockable_.Unlock(); }
    ScopedLock(const ScopedLock&) = delete;
    ScopedLock& operator=(const ScopedLock&) = delete;

private:
    Lockable& lockable_;
};

}  // namespace util
