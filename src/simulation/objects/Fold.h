#pragma once

#include <algorithm>

#include "util/SizedList.h"

// How the answers of an object's behaviours combine. Every walk goes by index up to the smaller of the first and the
// present count and leaves out the destroyed, for a hook may change the very list that is being walked.
namespace simulation {

template <class T, class Call>
void ForEach(const util::SizedList<T*>& behaviors, Call&& call) {
    for (int i = 0, count = behaviors.Count(); i < std::min(count, behaviors.Count()); ++i) {
        T* behavior = behaviors[i];
        if (!behavior->IsDestroyed()) call(*behavior);
    }
}

// False at the first one that says no; the rest are not asked.
template <class T, class Call>
bool AllOf(const util::SizedList<T*>& behaviors, Call&& call) {
    for (int i = 0, count = behaviors.Count(); i < std::min(count, behaviors.Count()); ++i) {
        T* behavior = behaviors[i];
        if (!behavior->IsDestroyed() && !call(*behavior)) return false;
    }
    return true;
}

// Whether one says yes; all are asked.
template <class T, class Call>
bool AnyOf(const util::SizedList<T*>& behaviors, Call&& call) {
    bool any = false;
    ForEach(behaviors, [&](T& behavior) { any = call(behavior) || any; });
    return any;
}

// Each sees what the one before it made of the value. With `a + call` or `a * call` it is a sum or a product.
template <class T, class Value, class Call>
Value Chain(const util::SizedList<T*>& behaviors, Value value, Call&& call) {
    ForEach(behaviors, [&](T& behavior) { value = call(behavior, value); });
    return value;
}

// The first answer that is one; the rest are not asked.
template <class T, class Call>
auto FirstOf(const util::SizedList<T*>& behaviors, Call&& call) {
    decltype(call(*behaviors[0])) answer{};
    AllOf(behaviors, [&](T& behavior) { return !(answer = call(behavior)); });
    return answer;
}

}  // namespace simulation
