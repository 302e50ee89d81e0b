#pragma once

namespace util {

// A value, or none: then it reads as the empty value of its type.
template <class T>
struct Optional {
    static const Optional Invalid;

    constexpr Optional() = default;
    constexpr Optional(T value) : isValid(true), value(value) {}
    constexpr operator T() const { return Unwrap(); }
    constexpr T Unwrap() const { return isValid ? value : T(); }

    bool isValid = false;
    T value{};
};

template <class T>
const Optional<T> Optional<T>::Invalid{};

}  // namespace util
