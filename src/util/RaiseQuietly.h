#pragma once

#include <exception>

#include "util/Event.h"
#include "util/Log.h"

namespace util {

// For news that some work gives of itself: a listener's mistake must not leave that half done.
template <class... Args, class... Values>
void RaiseQuietly(const Event<Args...>& event, Values&&... values) {
    try {
        event.Raise(values...);
    } catch (const std::exception& error) { LogWarning(error.what()); }
}

}  // namespace util
