#pragma once

#include "app/boot/StatusMessages.h"
#include "async/Task.h"

namespace services {
class Context;
}

namespace app::InternetConnectivityCheck {

inline constexpr float SecondsBetweenChecks = 5;

// Ends when the configured host has answered with a body, whatever its status, and never gives up.
async::Routine CheckConnectivity(services::Context* online, util::Delegate<void(bool)> callback,
                                 SimpleMessageObject* simpleMessage);
void ConnectivityStateHandler(bool hasInternetConnection);  // a callback for it that tells the log

}  // namespace app::InternetConnectivityCheck
