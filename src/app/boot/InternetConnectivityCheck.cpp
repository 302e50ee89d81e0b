/*
 * Requests the root of the asset server until a body comes back, with a pause after each failure,
 * and tells the player through the message object.
 */
#include "app/boot/InternetConnectivityCheck.h"

#include "services/Context.h"
#include "services/Errors.h"
#include "util/Log.h"

namespace app::InternetConnectivityCheck {
namespace {

async::Task<bool> HostAnswers(services::Context* online) {
    try {
        const services::HttpResponse page =
            co_await online->network.Send({.url = online->settings.assetServerUrl + "/"});
        // An error page with text counts as a connection, a successful answer without a body does
        // not.
        co_return !page.Data.empty();
    } catch (const services::NetworkError&) { co_return false; }
}

}  // namespace

async::Routine CheckConnectivity(services::Context* online, util::Delegate<void(bool)> callback,
                                 SimpleMessageObject* simpleMessage) {
    // Both pointers are used again after each wait, so what they point to must outlive the
    // routine.
    for (;;) {
        simpleMessage->Set("...");
        if (co_await HostAnswers(online)) break;
        util::LogInformation("no connection");
        simpleMessage->Set("No connection, retrying...");
        co_await async::RealSeconds(SecondsBetweenChecks);
    }
    util::LogInformation("connection found");
    // The callback hears only of success, and runs before the message is cleared.
    if (callback) callback(true);
    simpleMessage->Reset();
}

void ConnectivityStateHandler(bool hasInternetConnection) {
    util::LogInformation(hasInternetConnection ? "Internet connection confirmed"
                                               : "Internet connection check failed...");
}

}  // namespace app::InternetConnectivityCheck
