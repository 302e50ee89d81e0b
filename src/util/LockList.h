#pragma once

#include <cassert>
#include <cstddef>
#include <cstdint>
#include <iterator>

#include "util/SizedList.h"

namespace util {

template <class T>
class LockListDisposableLock;

// A list that may be changed while it is walked. Every walk locks it; while one is open, changes wait, and the end of
// the last one makes them in the order they were asked for. An index given to a waiting removal keeps pointing at its
// item, whatever the changes before it move. A guard for loops on one thread, not a lock between threads.
template <class T>
class LockList {
public:
    LockList() = default;
    LockList(const LockList& other) : list_(other.list_) {}
    LockList& operator=(const LockList& other) {
        assert(lockCount_ == 0);
        list_ = other.list_;
        return *this;
    }

    // What is there now; waiting changes are not seen.
    int Count() const { return list_.Count(); }
    bool IsEmpty() const { return list_.IsEmpty(); }
    bool Contains(const T& item) const { return list_.Contains(item); }
    int IndexOf(const T& item) const { return list_.IndexOf(item); }

    // Reading and writing a slot happens at once.
    T& Item(int index) { return list_.Item(index); }
    const T& Item(int index) const { return list_.Item(index); }
    T& operator[](int index) { return list_.Item(index); }
    const T& operator[](int index) const { return list_.Item(index); }

    void Add(T item) {
        if (lockCount_) Queue(LockAction::kAdd, -1, item);
        else list_.Add(item);
    }
    void AddRange(const SizedList<T>& items) {
        for (const T& item : items) Add(item);
    }
    void Remove(const T& item) {
        if (lockCount_) Queue(LockAction::kRemove, -1, item);
        else list_.Remove(item);
    }
    void RemoveAt(int index) {
        if (lockCount_) Queue(LockAction::kRemoveAt, index);
        else list_.RemoveAt(index);
    }
    // The indices ascend and none comes twice.
    void RemoveAt(const SizedList<int>& indices) {
        if (!lockCount_) return list_.RemoveAt(indices);
        for (const int index : indices) Queue(LockAction::kRemoveAt, index);
    }
    void SwapRemoveAt(int index) {
        if (lockCount_) Queue(LockAction::kSwapRemoveAt, index);
        else list_.SwapRemoveAt(index);
    }
    void Clear() {
        if (lockCount_) Queue(LockAction::kClear);
        else list_.Clear();
    }
    void Prune() {
        if (lockCount_) Queue(LockAction::kPrune);
        else list_.Prune();
    }
    void Reset() {
        Clear();
        Prune();
    }

    // Every Lock needs its Unlock: prefer a range-for, GetDisposableLock or ScopedLock. While locked, the items stay
    // where they are in memory.
    T* Lock() {
        ++lockCount_;
        return list_.GetBackingList();
    }
    void Unlock() {
        assert(lockCount_ > 0);
        if (--lockCount_ == 0 && !lockActions_.IsEmpty()) RunLockActions();
    }
    bool IsLocked() const { return lockCount_ != 0; }

    // The items and their number at this moment, locked for as long as the result lives.
    LockListDisposableLock<T> GetDisposableLock() { return LockListDisposableLock<T>(*this); }

    // A walk visits the items that were there when it began, and holds the lock until the loop is left.
    template <class List, class Slot>
    class Iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = Slot*;
        using reference = Slot&;

        explicit Iterator(List& list)
            : list_(const_cast<LockList&>(list)), item_(list_.Lock()), end_(item_ + list_.Count()) {}
        ~Iterator() { list_.Unlock(); }
        Iterator(const Iterator&) = delete;
        Iterator& operator=(const Iterator&) = delete;

        Slot& operator*() const { return *item_; }
        Iterator& operator++() {
            ++item_;
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return item_ == end_; }

    private:
        LockList& list_;  // walking a constant list locks it too: it is what the loop calls that may change it
        T* item_;
        T* end_;
    };
    Iterator<LockList, T> begin() { return Iterator<LockList, T>(*this); }
    Iterator<const LockList, const T> begin() const { return Iterator<const LockList, const T>(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    // A change that waits.
    struct LockAction {
        enum Kind : std::uint8_t { kAdd, kRemove, kRemoveAt, kSwapRemoveAt, kClear, kPrune, kNothing };
        Kind kind = kNothing;
        int index = -1;
        T item{};

        // The index follows its item; an item that is gone needs no removal.
        void RemovedAt(int removed) {
            if (index == removed) *this = {};
            else if (index > removed) --index;
        }
        void SwapRemovedAt(int removed, int filledFrom) {
            if (index == removed) *this = {};
            else if (index == filledFrom) index = removed;
        }
        void Cleared() {
            if (index >= 0) *this = {};
        }
    };

    void Queue(typename LockAction::Kind kind, int index = -1, T item = T()) { lockActions_.Add({kind, index, item}); }

    void RunLockActions() {
        for (int i = 0; i < lockActions_.Count(); ++i) Run(lockActions_[i], lockActions_.Items().subspan(i + 1));
        lockActions_.Clear();
    }

    void Run(const LockAction& action, std::span<LockAction> later) {
        switch (action.kind) {
            case LockAction::kAdd: list_.Add(action.item); break;
            case LockAction::kRemove:
                if (const int index = list_.IndexOf(action.item); index >= 0)
                    Run({LockAction::kRemoveAt, index}, later);
                break;
            case LockAction::kRemoveAt:
                list_.RemoveAt(action.index);
                for (LockAction& waiting : later) waiting.RemovedAt(action.index);
                break;
            case LockAction::kSwapRemoveAt:
                list_.SwapRemoveAt(action.index);
                for (LockAction& waiting : later) waiting.SwapRemovedAt(action.index, list_.Count());
                break;
            case LockAction::kClear:
                list_.Clear();
                for (LockAction& waiting : later) waiting.Cleared();
                break;
            case LockAction::kPrune: list_.Prune(); break;
            case LockAction::kNothing: break;
        }
    }

    SizedList<T> list_;
    SizedList<LockAction> lockActions_;
    int lockCount_ = 0;
};

// For loops by index: `list[0]` to `list[count - 1]`.
template <class T>
class LockListDisposableLock {
public:
    explicit LockListDisposableLock(LockList<T>& locked)
        : list(locked.Lock()), count(locked.Count()), locked_(locked) {}
    ~LockListDisposableLock() { locked_.Unlock(); }
    LockListDisposableLock(const LockListDisposableLock&) = delete;
    LockListDisposableLock& operator=(const LockListDisposableLock&) = delete;

    T* const list;
    const int count;

private:
    LockList<T>& locked_;
};

}  // namespace util
