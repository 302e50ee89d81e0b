#pragma once

#include <cassert>
#include <cstddef>
#include <initializer_list>
#include <iterator>
#include <span>
#include <type_traits>
#include <utility>

#include "util/Blocks.h"
#include "util/Sort.h"

namespace util {

template <class T>
class ScratchList;

// The growable list of every hot path: contiguous, no allocation once warm, removal by swap in constant time.
//
// Clearing and removing only lower the count. The slots above it stay readable and keep what they held until they are
// overwritten or pruned, so items are pointers, handles or small values, never something that owns.
template <class T>
class SizedList {
public:
    using value_type = T;

    SizedList() = default;
    SizedList(std::initializer_list<T> items) { AddRange(std::span<const T>(items.begin(), items.size())); }
    SizedList(const SizedList& other) { AddRange(other); }
    SizedList(SizedList&& other) noexcept { Swap(other); }
    ~SizedList() { Free(); }

    // Takes the items and keeps its own storage: an object that starts a new life as a copy of another allocates
    // nothing.
    SizedList& operator=(const SizedList& other) {
        if (this != &other) Set(other);
        return *this;
    }
    SizedList& operator=(SizedList&& other) noexcept {
        if (other.items_) Swap(other);
        else Clear();
        return *this;
    }

    int Count() const { return count_; }
    bool IsEmpty() const { return count_ == 0; }
    int Capacity() const { return size_; }

    // Any slot below the capacity, stale ones included.
    T& Item(int index) {
        assert(index >= 0 && index < size_);
        return items_[index];
    }
    const T& Item(int index) const {
        assert(index >= 0 && index < size_);
        return items_[index];
    }
    T& operator[](int index) { return Item(index); }
    const T& operator[](int index) const { return Item(index); }
    T& Last() {
        assert(count_ > 0);
        return items_[count_ - 1];
    }
    const T& Last() const {
        assert(count_ > 0);
        return items_[count_ - 1];
    }

    // The items as they lie in memory, until the list grows next.
    std::span<T> Items() { return {items_, static_cast<std::size_t>(count_)}; }
    std::span<const T> Items() const { return {items_, static_cast<std::size_t>(count_)}; }
    T* GetBackingList() { return items_; }
    const T* GetBackingList() const { return items_; }
    void CopyTo(std::span<T> array, int arrayIndex) const {
        assert(arrayIndex >= 0 && arrayIndex + count_ <= static_cast<int>(array.size()));
        for (int i = 0; i < count_; ++i) array[arrayIndex + i] = items_[i];
    }

    void Add(T item) {
        if (count_ >= size_) Grow(size_ ? size_ * 2 : kFirstCapacity);
        items_[count_++] = std::move(item);
    }
    void AddRange(const SizedList& items) {
        assert(this != &items);
        AddRange(items.Items());
    }
    void AddRange(std::span<const T> items) {
        Reserve(count_ + static_cast<int>(items.size()));
        for (const T& item : items) items_[count_++] = item;
    }
    void Set(const SizedList& items) {
        Clear();
        AddRange(items);
    }
    // Doubles until there is room for so many items.
    void Reserve(int capacity) {
        if (capacity <= size_) return;
        int size = size_ ? size_ : 1;
        while (size < capacity) size *= 2;
        Grow(size);
    }
    // Puts the items before the one at `index`; at the end when there is none.
    void InsertRange(int index, const SizedList& items) {
        const int old = count_;
        AddRange(items);
        const int added = count_ - old;
        if (index >= old || added == 0) return;
        for (int i = old - 1; i >= index; --i) items_[i + added] = std::move(items_[i]);
        for (int i = 0; i < added; ++i) items_[index + i] = items.items_[i];
    }

    void Clear() { count_ = 0; }
    // Forgets what the slots above the count still hold.
    void Prune() {
        for (int i = count_; i < size_; ++i) items_[i] = T();
    }
    void Reset() {
        Clear();
        Prune();
    }

    int IndexOf(const T& item) const {
        for (int i = 0; i < count_; ++i) {
            if (Same(items_[i], item)) return i;
        }
        return -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    // The first equal item; the rest keep their order.
    bool Remove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        assert(index >= 0 && index < count_);
        --count_;
        for (int i = index; i < count_; ++i) items_[i] = items_[i + 1];
    }
    // All of them in one pass. The indices ascend and none comes twice.
    void RemoveAt(const SizedList<int>& indices) {
        if (indices.IsEmpty()) return;
        int kept = indices[0], next = 0;
        for (int i = kept; i < count_; ++i) {
            if (next < indices.Count() && indices[next] == i) ++next;
            else items_[kept++] = items_[i];
        }
        assert(next == indices.Count());
        count_ = kept;
    }
    // In constant time: the last item takes the place.
    bool SwapRemove(const T& item) {
        const int index = IndexOf(item);
        if (index >= 0) SwapRemoveAt(index);
        return index >= 0;
    }
    void SwapRemoveAt(int index) {
        assert(index >= 0 && index < count_);
        --count_;
        if (index != count_) items_[index] = items_[count_];
    }
    T Pop() {
        assert(count_ > 0);
        return items_[--count_];
    }

    // `comparison(a, b)` gives 1 or more when a belongs after b. Equal items keep their order.
    template <class Comparison>
    void Sort(Comparison&& comparison) {
        ScratchList<T> scratch;
        scratch->Reserve(count_ / 2);
        StableSort(items_, count_, scratch->items_, comparison);
    }

    // Walks as many slots as the list had items when the walk began, and reads each as it stands when it is reached:
    // items added on the way are not visited, removals shift the rest under the walk.
    template <class List, class Slot>
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = Slot*;
        using reference = Slot&;

        Iterator() = default;
        Iterator(List* list, int index) : list_(list), index_(index) {}
        Slot& operator*() const { return list_->items_[index_]; }
        Slot* operator->() const { return &list_->items_[index_]; }
        Iterator& operator++() {
            ++index_;
            return *this;
        }
        Iterator operator++(int) { return {list_, index_++}; }
        bool operator==(const Iterator& other) const { return index_ == other.index_; }

    private:
        List* list_ = nullptr;
        int index_ = 0;
    };
    using iterator = Iterator<SizedList, T>;
    using const_iterator = Iterator<const SizedList, const T>;
    iterator begin() { return {this, 0}; }
    iterator end() { return {this, count_}; }
    const_iterator begin() const { return {this, 0}; }
    const_iterator end() const { return {this, count_}; }

    // Spare lists of this element type, one pool a thread. They come back empty, with their storage. ScratchList is
    // safer.
    static SizedList* NewFromPool() {
        SizedList<SizedList*>& spare = Pool().lists;
        return spare.IsEmpty() ? new SizedList : spare.Pop();
    }
    static void ReturnToPool(SizedList* list) {
        list->Clear();
        Pool().lists.Add(list);
    }

private:
    static constexpr int kFirstCapacity = 2;

    struct SpareLists {
        SizedList<SizedList*> lists;
        ~SpareLists() {
            for (SizedList* list : lists) delete list;
        }
    };
    static SpareLists& Pool() {
        thread_local SpareLists pool;
        return pool;
    }

    // Vectors call themselves equal within a tolerance; a list looks for exactly this one.
    static bool Same(const T& a, const T& b) {
        if constexpr (requires { a.Equals(b); }) return a.Equals(b);
        else return a == b;
    }

    void Grow(int size) {
        static_assert(std::is_trivially_destructible_v<T>, "stale slots would keep alive what an item owns");
        T* items = BlockAllocator<T>().allocate(size);
        for (int i = 0; i < size; ++i) ::new (items + i) T();
        for (int i = 0; i < size_; ++i) items[i] = std::move(items_[i]);
        Free();
        items_ = items;
        size_ = size;
    }
    void Free() { ReturnBlock(items_, size_ * sizeof(T)); }
    void Swap(SizedList& other) {
        std::swap(items_, other.items_);
        std::swap(size_, other.size_);
        std::swap(count_, other.count_);
    }

    T* items_ = nullptr;
    int size_ = 0;
    int count_ = 0;
};

// A list for the length of a block, borrowed from the pool.
template <class T>
class ScratchList {
public:
    ScratchList() : list_(SizedList<T>::NewFromPool()) {}
    ~ScratchList() { SizedList<T>::ReturnToPool(list_); }
    ScratchList(const ScratchList&) = delete;
    ScratchList& operator=(const ScratchList&) = delete;

    SizedList<T>& operator*() const { return *list_; }
    SizedList<T>* operator->() const { return list_; }

private:
    SizedList<T>* list_;
};

}  // namespace util
