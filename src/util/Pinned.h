#pragma once

#include <memory>

namespace util {

// A value that keeps its address while the container around it grows. It is never null, and a copy is a second value.
// One that was moved from may only be assigned to or dropped.
template <class T>
class Pinned {
public:
    using PinnedType = T;

    Pinned() : value_(std::make_unique<T>()) {}
    Pinned(const Pinned& other) : value_(std::make_unique<T>(*other)) {}
    Pinned(Pinned&&) noexcept = default;
    Pinned& operator=(Pinned other) noexcept {
        value_.swap(other.value_);
        return *this;
    }

    T& operator*() { return *value_; }
    const T& operator*() const { return *value_; }
    T* operator->() { return value_.get(); }
    const T* operator->() const { return value_.get(); }

private:
    std::unique_ptr<T> value_;
};

}  // namespace util
