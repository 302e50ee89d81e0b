/*
 * Gets the player a seat in a lobby by creating, finding or joining one, and then connects him to
 * the relay. The static functions of ZelkLobby start one of the coroutines below through Begin and
 * hand it out with its canceller; those of Lobby pass that on to ConnectSeat, which awaits the
 * seat, builds the Lobby and connects its TxGI. A seat already held when a cancellation, a
 * mismatch or a failed connection is noticed is given back before the error goes on.
 */
#include "coop/lobby/Lobby.h"

#include "services/Api.h"

namespace coop {
namespace {

using async::Task;
using services::Api;
using services::InvalidRequestError;
using services::LobbyModel;
using Seat = std::shared_ptr<ZelkLobby>;

// The host frees a seat by itself after a while, so a failure here is nobody's concern.
template <class T>
Task<> Undo(Task<T> request) try {
    co_await request;
} catch (const std::exception&) {}

Task<Seat> CreateSeat(Api& zelk, WantedLobby parameters, Canceller canceller) {
    const LobbyModel model = co_await zelk.Matchmaking.Create.Call(*parameters);
    // By now the lobby exists at the host, so a cancellation has to delete it and not just stop.
    if (canceller.IsCancelled()) {
        co_await Undo(zelk.Matchmaking.Delete.Call(model.ID));
        throw async::Cancelled();
    }
    co_return std::make_shared<ZelkLobby>(zelk, model, parameters, true);
}

Task<Seat> TakeSeat(Api& zelk, WantedLobby parameters, Canceller canceller, std::string lobbyID) {
    const LobbyModel model = co_await zelk.Matchmaking.Join.Call(lobbyID, *parameters);
    const Seat seat = std::make_shared<ZelkLobby>(zelk, model, parameters, false);
    // CheckCompatible returns the offending key, so a value here means a mismatch. Leaving comes
    // first because the next two lines may throw, the cancellation ahead of the mismatch.
    if (parameters->CheckCompatible(model) || canceller.IsCancelled()) co_await seat->Leave();
    canceller.ThrowIfCancelled();
    parameters->ThrowIfNotCompatible(model);
    co_return seat;
}

Task<Seat> FindSeat(Api& zelk, WantedLobby parameters, Canceller canceller) {
    constexpr std::size_t kMostExcluded = 64;  // the host takes no more
    for (;;) {
        const auto found = co_await zelk.Matchmaking.Find.Call(*parameters);
        canceller.ThrowIfCancelled();
        try {
            if (found.Success) co_return co_await TakeSeat(zelk, parameters, canceller, found.LobbyID);
        } catch (const InvalidRequestError&) {
            // It has filled up since: as if there had been none.
        } catch (const ZelkLobby::NotCompatibleException&) {
            // The host would offer it again and again.
            if (parameters->ExcludeLobbyIDs.size() < kMostExcluded) {
                parameters->ExcludeLobbyIDs.push_back(found.LobbyID);
                continue;
            }
        }
        // Reached when nothing was found, the lobby had filled up, or the exclusions are at their
        // limit. The search goes on as long as another bucket can be added.
        if (!parameters->ExpandSearchBuckets(parameters->SearchBuckets)) throw ZelkLobby::NotFoundException();
    }
}

Task<Seat> FindOrCreateSeat(Api& zelk, WantedLobby parameters, Canceller canceller) {
    constexpr int kMostTries = 5;
    // A handler may not co_await, so it stays empty and the lobby is created after the try. Errors
    // other than NotFoundException pass on to the caller.
    try {
        co_return co_await FindSeat(zelk, parameters, canceller);
    } catch (const ZelkLobby::NotFoundException&) {}
    const Seat own = co_await CreateSeat(zelk, parameters, canceller);
    // Others may have searched in vain at the same moment. The host offers the oldest lobby first, so there all meet.
    for (int tries = 0; tries < kMostTries; ++tries) {
        // Say A and B both found none and A created first. A finds its own lobby as the oldest and
        // keeps it; B takes a seat in A's and only then leaves its own, so it is not without one
        // in between. A refused request is tried again, up to five times in all; other failures
        // keep the own lobby.
        try {
            const auto oldest = co_await zelk.Matchmaking.Find.Call(*parameters);
            if (!oldest.Success || oldest.LobbyID == own->ID()) break;
            const Seat seat = co_await TakeSeat(zelk, parameters, canceller, oldest.LobbyID);
            co_await own->Leave();
            co_return seat;
        } catch (const InvalidRequestError&) {
            // The oldest has filled up since.
        } catch (const std::exception&) { break; }
    }
    co_return own;
}

// Goes by the wording of the details or by the error's type, either being enough. It returns when
// nothing matches, and JoinSeat then rethrows the original.
void ThrowIfKnown(const InvalidRequestError& error) {
    const auto says = [&](const char* reason, const char* type) {
        return (error.Details && error.Details->Reason.find(reason) != std::string::npos) ||
               error.Type.find(type) != std::string::npos;
    };
    using namespace services::refusals;
    if (says("doesn't exist", kNoMatch)) throw ZelkLobby::NotFoundException();
    if (says("Error not found", kPlayerMissing)) throw ZelkLobby::NotFoundPlayerMissingException();
    if (says("match is full", kMatchIsFull)) throw ZelkLobby::FullException();
}

Task<Seat> JoinSeat(Api& zelk, WantedLobby parameters, Canceller canceller, std::string lobbyID) try {
    const LobbyModel model = co_await zelk.Matchmaking.GetInfo.Call(lobbyID);
    canceller.ThrowIfCancelled();
    // Refused here, a lobby costs no seat; TakeSeat checks again what the host returns on joining.
    parameters->ThrowIfNotCompatible(model);
    co_return co_await TakeSeat(zelk, parameters, canceller, lobbyID);
} catch (const InvalidRequestError& error) {
    ThrowIfKnown(error);
    throw;
}

template <class Work, class... More>
PendingZelkLobby Begin(Work work, Api& zelk, WantedLobby parameters, More... more) {
    // The coroutine may run on after this function has returned, so it gets its arguments by
    // value; zelk is only referred to and has to outlive it.
    const Canceller canceller;
    return {work(zelk, std::move(parameters), canceller, std::move(more)...), canceller};
}

Task<std::shared_ptr<Lobby>> ConnectSeat(PendingZelkLobby pending) {
    // Outside the try: without a seat there is nothing to give back.
    const Seat seat = co_await pending.WaitForLobby;
    const auto lobby = std::make_shared<Lobby>(seat);
    // Kept for later, since Leave has to be awaited and a handler cannot do that.
    std::exception_ptr failure;
    try {
        pending.canceller.ThrowIfCancelled();
        co_await lobby->TxGI.Connect(pending.canceller);
        co_return lobby;
    } catch (const std::exception&) { failure = std::current_exception(); }
    co_await lobby->Leave();
    std::rethrow_exception(failure);
}

services::RelayInfo RelayOf(const ZelkLobby& seat) { return seat.Model.RelayInfo.value_or(services::RelayInfo()); }

}  // namespace

PendingZelkLobby ZelkLobby::Create(Api& zelk, WantedLobby parameters) { return Begin(CreateSeat, zelk, parameters); }
PendingZelkLobby ZelkLobby::Find(Api& zelk, WantedLobby parameters) { return Begin(FindSeat, zelk, parameters); }

PendingZelkLobby ZelkLobby::FindOrCreate(Api& zelk, WantedLobby parameters) {
    return Begin(FindOrCreateSeat, zelk, parameters);
}

PendingZelkLobby ZelkLobby::Join(Api& zelk, WantedLobby parameters, std::string lobbyID) {
    return Begin(JoinSeat, zelk, parameters, std::move(lobbyID));
}

ZelkLobby::ZelkLobby(Api& zelk, LobbyModel model, WantedLobby parameters, bool isOwnCreation)
    : MatchmakingParameters(std::move(parameters)),
      Model(std::move(model)),
      IsOwnCreation(isOwnCreation),
      zelk_(zelk) {}

Task<> ZelkLobby::Leave() const {
    // Undo swallows the host's errors, and without an Api the task is done at once.
    return zelk_ ? Undo(zelk_->Matchmaking.Leave.Call(ID(), PlayerID())) : Task<>::Resolved();
}

Task<bool> ZelkLobby::Delete() { co_return co_await zelk_->Matchmaking.Delete.Call(ID()); }
Task<services::Texts> ZelkLobby::Purge() { co_return co_await zelk_->Matchmaking.Purge.Call(ID()); }

Task<> ZelkLobby::Migrate(std::string newBucket) {
    const bool hasMoved = co_await zelk_->Matchmaking.Migrate.Call(ID(), MatchmakingParameters->Bucket, newBucket);
    if (!hasMoved)
        throw services::InvalidResponseError(services::endpoints::Matchmaking_Migrate::kPath,
                                             "the lobby has not moved");
    // Set only once the host has confirmed, so that the local bucket does not run ahead of the
    // host's.
    MatchmakingParameters->SetBucket(newBucket);
}

PendingLobby Lobby::Create(Api& zelk, WantedLobby parameters) { return Connect(ZelkLobby::Create(zelk, parameters)); }
PendingLobby Lobby::Find(Api& zelk, WantedLobby parameters) { return Connect(ZelkLobby::Find(zelk, parameters)); }

PendingLobby Lobby::FindOrCreate(Api& zelk, WantedLobby parameters) {
    return Connect(ZelkLobby::FindOrCreate(zelk, parameters));
}

PendingLobby Lobby::Join(Api& zelk, WantedLobby parameters, std::string lobbyID) {
    return Connect(ZelkLobby::Join(zelk, parameters, std::move(lobbyID)));
}

PendingLobby Lobby::Connect(PendingZelkLobby seat) { return {ConnectSeat(seat), seat.canceller}; }

Lobby::Lobby(Seat seat)
    : ZelkLobby(seat),
      TxGI(RelayOf(*seat).Ip, RelayOf(*seat).Port, seat->ID(), seat->PlayerNumber(), seat->PlayerID()) {}

Task<> Lobby::Leave() {
    // Runs as soon as Leave is called, before the host is asked and without waiting for the
    // returned task.
    TxGI.Disconnect();
    return ZelkLobby->Leave();
}

}  // namespace coop
