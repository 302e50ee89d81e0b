/*
 * Holds a conflict until the player chooses a version, then carries out that choice.
 * ResolveConflict returns a pending outcome, which Resolve settles.
 */
#include "player/cloud/DataConflict.h"

#include <utility>

#include "util/RaiseQuietly.h"

namespace player {

async::Task<> DataConflictResolverImplementation::ResolveConflict(const DataConflictException& conflict) {
    RaiseQuietly(NewConflictEvent, conflict);
    waiting_ = Waiting{conflict, async::Task<>::Pending()};
    return waiting_->outcome;
}

void DataConflictResolverImplementation::UseLocal() {
    if (waiting_) Resolve(false);
}

void DataConflictResolverImplementation::UseRemote() {
    if (waiting_) Resolve(true);
}

async::Task<> DataConflictResolverImplementation::Resolve(bool withRemote) {
    const auto self = weak_from_this().lock();  // the service lets go of it when the outcome settles
    // Emptied before the first wait, so that a second choice finds nothing and does nothing. The
    // copy keeps the conflict's delegates alive meanwhile.
    const Waiting chosen = *std::exchange(waiting_, std::nullopt);
    RaiseQuietly(StartedResolvingEvent);
    std::shared_ptr<ProfileModel> newData;
    try {
        if (withRemote) newData = co_await chosen.conflict.ResolveWithRemote();
        else co_await chosen.conflict.ResolveWithLocal();
    } catch (...) {
        // After a failure neither FinishedResolvingEvent nor NewDataEvent is raised.
        chosen.outcome.Reject(std::current_exception());
        co_return;
    }
    chosen.outcome.Resolve();
    RaiseQuietly(FinishedResolvingEvent);
    if (withRemote) RaiseQuietly(NewDataEvent, newData);
}

}  // namespace player
