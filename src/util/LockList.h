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
        if (lockCount_) Queue(Change::kAdd, -1, item);
        else list_.Add(item);
    }
    void AddRange(const SizedList<T>& items) {
        for (const T& item : items) Add(item);
    }
    void Remove(const T& item) {
        if (lockCount_) Queue(Change::kRemove, -1, item);
        else list_.Remove(item);
    }
    void RemoveAt(int index) {
        if (lockCount_) Queue(Change::kRemoveAt, index);
        else list_.RemoveAt(index);
    }
    // The indices ascend and none comes twice.
    void RemoveAt(const SizedList<int>& indices) {
        if (!lockCount_) return list_.RemoveAt(indices);
        for (const int index : indices) Queue(Change::kRemoveAt, index);
    }
    void SwapRemoveAt(int index) {
        if (lockCount_) Queue(Change::kSwapRemoveAt, index);
        else list_.SwapRemoveAt(index);
    }
    void Clear() {
        if (lockCount_) Queue(Change::kClear);
        else list_.Clear();
    }
    void Prune() {
        if (lockCount_) Queue(Change::kPrune);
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
        if (--lockCount_ == 0 && !changes_.IsEmpty()) MakeChanges();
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
    struct Change {
        enum Kind : std::uint8_t { kAdd, kRemove, kRemoveAt, kSwapRemoveAt, kClear, kPrune, kNothing };
        Kind kind = kNothing;
        int index = -1;
        T item{};
    };

    void Queue(typename Change::Kind kind, int index = -1, T item = T()) { changes_.Add({kind, index, item}); }

    void MakeChanges() {
        for (int i = 0; i < changes_.Count(); ++i) {
            const Change change = changes_[i];
            switch (change.kind) {
                case Change::kAdd: list_.Add(change.item); break;
                case Change::kRemove: {
                    const int index = list_.IndexOf(change.item);
                    if (index < 0) break;
                    list_.RemoveAt(index);
                    Removed(i, index);
                    break;
                }
                case Change::kRemoveAt:
                    list_.RemoveAt(change.index);
                    Removed(i, change.index);
                    break;
                case Change::kSwapRemoveAt:
                    list_.SwapRemoveAt(change.index);
                    SwapRemoved(i, change.index);
                    break;
                case Change::kClear:
                    list_.Clear();
                    for (int later = i + 1; later < changes_.Count(); ++later) {
                        if (changes_[later].index >= 0) changes_[later] = {};
                    }
                    break;
                case Change::kPrune: list_.Prune(); break;
                case Change::kNothing: break;
            }
        }
        changes_.Clear();
    }

    // The indices still waiting follow their items; an item that is gone needs no removal.
    void Removed(int change, int index) {
        for (int later = change + 1; later < changes_.Count(); ++later) {
            Change& waiting = changes_[later];
            if (waiting.index == index) waiting = {};
            else if (waiting.index > index) --waiting.index;
        }
    }
    void SwapRemoved(int change, int index) {
        const int last = list_.Count();  // where the item came from that took the place
        for (int later = change + 1; later < changes_.Count(); ++later) {
            Change& waiting = changes_[later];
            if (waiting.index == index) waiting = {};
            else if (waiting.index == last) waiting.index = index;
        }
    }

    SizedList<T> list_;
    SizedList<Change> changes_;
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
