/*
 * A set built on the keys of a map whose values are empty, so the order, the lookup and the
 * refusal of duplicates all come from there. Elements are handed out const, since a changed key
 * would no longer be found.
 */
#pragma once

#include <initializer_list>

#include "util/OrderedMap.h"

namespace util {

// A set that is walked in the order its elements came.
template <class T>
class OrderedSet {
    struct Nothing {};
    using Map = OrderedMap<T, Nothing>;

public:
    using value_type = T;

    // Holds a place, not an address. A removal moves later elements down one place, so an end
    // taken before it lies too far.
    struct Iterator {
        const Map* map;
        int index;
        const T& operator*() const { return map->At(index).key; }
        void operator++() { ++index; }
        bool operator==(const Iterator&) const = default;
    };

    OrderedSet() = default;
    OrderedSet(std::initializer_list<T> elements) {
        for (const T& element : elements) Add(element);
    }

    int Count() const { return map_.Count(); }
    bool IsEmpty() const { return map_.IsEmpty(); }
    bool Contains(const T& element) const { return map_.Contains(element); }

    // Both tell whether anything changed.
    bool Add(const T& element) { return map_.Add(element, {}); }
    bool Remove(const T& element) { return map_.Remove(element); }
    void Clear() { map_.Clear(); }

    const T& At(int index) const { return map_.At(index).key; }
    Iterator begin() const { return {&map_, 0}; }
    Iterator end() const { return {&map_, Count()}; }

private:
    Map map_;
};

}  // namespace util
