/*
 * Filters, joins and caches sequences for range-based for loops. The filtered and joined views
 * work inside their iterators: the constructor and ++ both call Skip, so an iterator rests on a
 * valid item or at the end. These iterators refer back into the view, which has to outlive the
 * walk. The cached kinds have a delegate fill a SizedList and hand out that list.
 */
#pragma once

#include <cstddef>
#include <iterator>
#include <type_traits>
#include <utility>
#include <vector>

#include "util/Delegate.h"
#include "util/SizedList.h"

namespace util {

// The items of another sequence that pass a test, which every walk asks anew. A sequence given by name is only referred
// to.
template <class Source, class Predicate>
class WhereEnumerable {
public:
    WhereEnumerable(Source&& source, Predicate predicate)
        : source_(std::forward<Source>(source)), predicate_(std::move(predicate)) {}

    class Iterator {
    public:
        explicit Iterator(const WhereEnumerable& where)
            : where_(where), item_(where.source_.begin()), end_(where.source_.end()) {
            Skip();
        }
        decltype(auto) operator*() const { return *item_; }
        Iterator& operator++() {
            ++item_;
            Skip();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return item_ == end_; }

    private:
        // Checks for the end first, so the test never sees an item that is not there. With a test
        // for even numbers, a walk over 1, 2, 3 starts on 2 and then ends.
        void Skip() {
            while (!(item_ == end_) && !where_.predicate_(*item_)) ++item_;
        }

        const WhereEnumerable& where_;
        // For a Source that is a reference, const Source& is that same reference, so the items of
        // a named, non-const list stay writable.
        decltype(std::declval<const Source&>().begin()) item_;
        decltype(std::declval<const Source&>().end()) end_;
    };
    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    // A reference when WhereStruct got an lvalue, which must then outlive this view; a temporary
    // is moved in.
    Source source_;
    Predicate predicate_;
};

template <class Source, class Predicate>
WhereEnumerable<Source, Predicate> WhereStruct(Source&& source, Predicate predicate) {
    return {std::forward<Source>(source), std::move(predicate)};
}

// Several sequences one after another, in the order they were added.
template <class Sequence>
class ConcatEnumerable {
public:
    // May move the stored sequences, so nothing may be added during a walk.
    void Add(Sequence sequence) { list_.push_back(std::move(sequence)); }

    class Iterator {
    public:
        explicit Iterator(const std::vector<Sequence>& list) : next_(list.begin()), end_(list.end()) { Skip(); }
        decltype(auto) operator*() const { return *item_; }
        Iterator& operator++() {
            ++item_;
            Skip();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return isAtEnd_; }

    private:
        using Item = decltype(std::declval<const Sequence&>().begin());

        void Skip() {
            // Both iterators start out value-initialised and equal, so the first call moves on to
            // the first sequence. Empty ones are passed over: {}, {1, 2}, {}, {3} gives 1, 2, 3.
            while (item_ == itemEnd_) {
                if (next_ == end_) {
                    isAtEnd_ = true;
                    return;
                }
                item_ = next_->begin();
                itemEnd_ = next_->end();
                ++next_;
            }
        }

        typename std::vector<Sequence>::const_iterator next_, end_;
        Item item_{}, itemEnd_{};
        bool isAtEnd_ = false;
    };
    Iterator begin() const { return Iterator(list_); }
    std::default_sentinel_t end() const { return {}; }

private:
    std::vector<Sequence> list_;
};

// The selector is asked at once for the sequence of every item; those are walked only when the result is.
template <class Source, class Selector>
auto SelectManyConcat(const Source& source, Selector selector) {
    // The call inside decltype is not evaluated, so the source may be empty. A list that the
    // selector returns by reference is copied into the result.
    ConcatEnumerable<std::decay_t<decltype(selector(*source.begin()))>> joined;
    for (const auto& item : source) joined.Add(selector(item));
    return joined;
}

// Items that are collected when they are first asked for, and replayed until the cache is cleared.
template <class T>
class CachedEnumerable {
public:
    using Collect = Delegate<void(SizedList<T>&)>;
    explicit CachedEnumerable(Collect source) : source_(std::move(source)) {}

    const SizedList<T>& Items() {
        if (!isCached_) {
            cache_.Clear();
            source_(cache_);
            // Set only after the source has returned: if it throws, the next ask clears the
            // partial list and collects again. The source must not ask for Items itself, or the
            // calls would never end.
            isCached_ = true;
        }
        return cache_;
    }
    auto begin() { return Items().begin(); }
    auto end() { return Items().end(); }
    // Keeps the items until the next call of Items refills the same list.
    void ClearCache() { isCached_ = false; }

private:
    Collect source_;
    SizedList<T> cache_;
    bool isCached_ = false;
};

// The same, collected anew in every tick that asks.
template <class T>
class CachedEnumerableFrame {
public:
    using Collect = typename CachedEnumerable<T>::Collect;
    CachedEnumerableFrame(const int& tick, Collect source)
        : tick_(tick), lastCachedAt_(tick), cached_(std::move(source)) {}

    const SizedList<T>& Items() {
        // Built at tick 7, this collects on the first ask, since cached_ starts out unfilled;
        // later asks in 7 replay, and the first in 8 collects anew.
        if (lastCachedAt_ != tick_) {
            lastCachedAt_ = tick_;
            cached_.ClearCache();
        }
        return cached_.Items();
    }
    auto begin() { return Items().begin(); }
    auto end() { return Items().end(); }
    void ClearCache() { cached_.ClearCache(); }

private:
    // Read on each ask, so the counter must outlive this object.
    const int& tick_;
    int lastCachedAt_;
    CachedEnumerable<T> cached_;
};

}  // namespace util
