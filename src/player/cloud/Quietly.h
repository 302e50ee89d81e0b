#pragma once

#include <exception>

#include "util/Event.h"
#include "util/Log.h"

namespace player {

// For news that a sync gives of itself: a listener's mistake must not leave it half done.
template <class... Args, class... Values>
void RaiseQuietly(const util::Event<Args...>& event, Values&&... values) {
    try {
        event.Raise(values...);
    } catch (const std::exception& error) { util::LogWarning(error.what()); }
}

}  // namespace player
