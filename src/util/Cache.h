#pragma once

#include <utility>
#include <vector>

#include "util/Event.h"

namespace util {

// What caches of every type share: others can depend on them.
class GenericCache {
public:
    GenericCache() = default;
    GenericCache(const GenericCache&) = delete;
    GenericCache& operator=(const GenericCache&) = delete;

    Event<> onChange;  // after every computation and every invalidation

    // Whoever depended on this one no longer hears of its changes.
    void ClearDependants() { onChange.Clear(); }

protected:
    ~GenericCache() = default;
};

// A value that is computed when it is first asked for, and again after it was invalidated.
template <class T>
class Cache : public GenericCache {
public:
    explicit Cache(Delegate<T()> calculation) : calculation_(std::move(calculation)) {}

    Event<const T&> onUpdate;      // with the new value
    Event<const T&> onInvalidate;  // with the old value

    const T& GetValue() {
        if (!isValid_) Update();
        return value_;
    }
    operator T() { return GetValue(); }

    void Invalidate() {
        if (!isValid_) return;
        onInvalidate.Raise(value_);
        value_ = T();
        isValid_ = false;
        onChange.Raise();
    }

    // Every change of the other one invalidates this one, its first computation included.
    void AddDependant(GenericCache& other) {
        dependencies_.push_back(other.onChange.Connect<&Cache::Invalidate>(this));
    }

private:
    void Update() {
        value_ = calculation_();
        isValid_ = true;
        onUpdate.Raise(value_);
        onChange.Raise();
    }

    T value_{};
    bool isValid_ = false;
    Delegate<T()> calculation_;
    std::vector<Connection> dependencies_;
};

}  // namespace util
