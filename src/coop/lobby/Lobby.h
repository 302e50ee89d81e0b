#pragma once

#include <memory>

#include "coop/Canceller.h"
#include "coop/relay/TXMultiGameInterface.h"
#include "services/endpoints/Records.h"

namespace services {
class Api;
}

// Getting a seat in a match:
//
//     const auto parameters = std::make_shared<KavuMatchMakingParameters>(context);
//     parameters->SetLobbyParameters(wanted).SetPrivateBucket();
//     const PendingLobby pending = Lobby::Create(api, parameters);    // a cancel button calls pending.Cancel()
//     const std::shared_ptr<Lobby> lobby = co_await pending.WaitForLobby;
//
// Beside the failures below, a wait ends with async::Cancelled, a services::HttpError or a relay::SocketError.
namespace coop {

using WantedLobby = std::shared_ptr<services::MatchMakingParameters>;

// Copies share the work, which goes on without them.
template <class T>
struct Pending {
    async::Task<std::shared_ptr<T>> WaitForLobby;
    Canceller canceller;

    // A request that is under way runs to its end, and a seat that it brought is given back.
    void Cancel() const { canceller.Cancel(); }
};

class ZelkLobby;
class Lobby;
using PendingZelkLobby = Pending<ZelkLobby>;
using PendingLobby = Pending<Lobby>;

// A seat in a lobby of the services.
class ZelkLobby final : public async::Living {
public:
    struct NotFoundException : std::runtime_error {
        NotFoundException() : std::runtime_error("there is no such lobby") {}
    };
    struct NotFoundPlayerMissingException : std::runtime_error {
        NotFoundPlayerMissingException() : std::runtime_error("the player could not be added to the lobby") {}
    };
    struct FullException : std::runtime_error {
        FullException() : std::runtime_error("the lobby is full") {}
    };
    using NotCompatibleException = services::MatchMakingParameters::NotCompatibleException;

    static PendingZelkLobby Create(services::Api& zelk, WantedLobby parameters);
    static PendingZelkLobby Find(services::Api& zelk, WantedLobby parameters);
    static PendingZelkLobby FindOrCreate(services::Api& zelk, WantedLobby parameters);
    static PendingZelkLobby Join(services::Api& zelk, WantedLobby parameters, std::string lobbyID);

    ZelkLobby(services::Api& zelk, services::LobbyModel model, WantedLobby parameters, bool isOwnCreation);

    const std::string& ID() const { return Model.ID; }
    int PlayerNumber() const { return Model.PlayerLocalID; }
    const std::string& PlayerID() const { return Model.PlayerGlobalID; }
    const json::Value& MetaData() const { return Model.MetaData; }

    async::Task<> Leave() const;  // never fails, and outlasts this
    async::Task<bool> Delete();   // nobody finds it any more; the seats stay
    async::Task<services::Texts> Purge();
    async::Task<> Migrate(std::string newBucket);  // a refusal is a services::HttpError too

    const WantedLobby MatchmakingParameters;
    const services::LobbyModel Model;
    const bool IsOwnCreation;

private:
    async::Weak<services::Api> zelk_;
};

// A seat, and the connection to its relay.
class Lobby {
public:
    using NotFoundException = coop::ZelkLobby::NotFoundException;
    using NotFoundPlayerMissingException = coop::ZelkLobby::NotFoundPlayerMissingException;
    using FullException = coop::ZelkLobby::FullException;
    using NotCompatibleException = coop::ZelkLobby::NotCompatibleException;

    static PendingLobby Create(services::Api& zelk, WantedLobby parameters);
    static PendingLobby Find(services::Api& zelk, WantedLobby parameters);
    static PendingLobby FindOrCreate(services::Api& zelk, WantedLobby parameters);
    static PendingLobby Join(services::Api& zelk, WantedLobby parameters, std::string lobbyID);
    static PendingLobby Connect(PendingZelkLobby seat);

    explicit Lobby(std::shared_ptr<coop::ZelkLobby> seat);

    int PlayerNumber() const { return ZelkLobby->PlayerNumber(); }
    async::Task<> Leave();  // never fails, and outlasts this

    const std::shared_ptr<coop::ZelkLobby> ZelkLobby;
    TXMultiGameInterface TxGI;
};

}  // namespace coop
