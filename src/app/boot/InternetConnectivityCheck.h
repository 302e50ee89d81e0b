#pragma once

#include "app/boot/StatusMessages.h"
#include "async/Task.h"

namespace services {
class Context;
}

namespace app::InternetConnectivityCheck {

inline constexpr float SecondsBetweenChecks = 5;

// Ends when the configured host has said anything at all, and never gives up.
async::Routine CheckConnectivity(services::Context* online, util::Delegate<void(bool)> callback,
                                 SimpleMessageObject* simpleMessage);

}  // namespace app::InternetConnectivityCheck
