/*
 * Starts the store's client and the crash reporter, and logs it when either is not ready.
 */
#include "services/Outside.h"

#include <fmt/format.h>

#include "util/Log.h"

namespace services {

void OutsideServices::InitializeStoreClient(std::uint32_t appId) {
    if (isStoreConnected_) return util::LogInformation("The store's client is already initialised");
    const std::optional<StoreClient::User> user = store->Connect(appId);
    if (!user) return util::LogError("The store's client did not start. Are you logged into the store?");
    util::LogInformation(fmt::format("Store user: {} ({})", user->name, user->id));
    // Set only on success, so a failed start can be tried again, while a second success cannot
    // start another update loop.
    isStoreConnected_ = true;
    StartRoutine(UpdateStoreClient());
}

async::Routine OutsideServices::UpdateStoreClient() {
    // Has no end of its own; it stops when the owner's destructor calls Die.
    for (;; co_await async::NextFrame()) store->Update();
}

async::Task<> OutsideServices::StartCrashReporter() {
    if (!crashReporter->IsAvailable()) co_return;
    const std::string lacking = co_await crashReporter->CheckAndFixDependencies();
    if (lacking.empty()) crashReporter->SetCollectionEnabled(true);
    else util::LogError("The crash reporter cannot run: " + lacking);
}

}  // namespace services
