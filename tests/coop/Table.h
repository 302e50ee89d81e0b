#pragma once

#include <deque>

#include "coop/FaultyProxy.h"
#include "coop/KavuLobby.h"
#include "coop/lobby/KavuMatchMakingParameters.h"
#include "player/TestDevice.h"

namespace coop {

// One player's machine, which updates its session in every frame.
class TestPlayer : public async::Living {
public:
    explicit TestPlayer(const services::ServicesSettings& settings) : device(settings) {
        context.maps = {{"Meadow", "Beginner"}, {"Marsh", "Beginner", false}, {"Cliff", "Expert"}};
        StartRoutine(UpdateForEver());
    }
    ~TestPlayer() override { Die(); }

    static LobbyParameters Usual(int players = 4) {
        return {"Easy", "Meadow", "Standard", "Beginner", players, LobbyParameters::PRIVATE};
    }
    std::shared_ptr<KavuMatchMakingParameters> Wanted(const LobbyParameters& lobby = Usual()) {
        auto parameters = std::make_shared<KavuMatchMakingParameters>(context);
        parameters->SetLobbyParameters(lobby).SetPrivateBucket().MaxPlayers = lobby.MaxPlayers;
        return parameters;
    }

    // As far as the relay.
    void Seat(const PendingLobby& pending) {
        const std::shared_ptr<Lobby> lobby = async::Loop::Current().Await(pending.WaitForLobby);
        self.playerNumber = lobby->PlayerNumber();
        session = std::make_shared<KavuLobby>(context, lobby, self);
        session->DisconnectedEvent.Add([this](util::Text reason) { events.emplace_back(reason.View()); });
        session->ReconnectedEvent.Add([this] { events.push_back("reconnected"); });
        session->StruckOutEvent.Add([this] { events.push_back("struckOut"); });
    }
    void Enter(const PendingLobby& pending) {
        Seat(pending);
        async::Loop::Current().Await(session->Join());
    }
    void Join(const std::string& code) { Enter(Lobby::Join(api, Wanted(), code)); }

    KavuLobby* operator->() const { return session.get(); }
    std::vector<int> Roster() const { return NumbersOf(session->Players()); }
    static std::vector<int> NumbersOf(const std::vector<PlayerInfo>& players) {
        std::vector<int> numbers;
        for (const PlayerInfo& player : players) numbers.push_back(player.playerNumber);
        return numbers;
    }

    player::TestDevice device;
    player::GameContext& context = device.context;
    services::Api api{device.online};
    PlayerInfo self{.displayName = "Guest"};
    std::shared_ptr<KavuLobby> session;
    std::vector<std::string> events;
    util::Event<> afterUpdate;
    bool isFrozen = false;

private:
    async::Routine UpdateForEver() {
        for (;;) {
            co_await async::NextFrame();
            if (!session || isFrozen) continue;
            session->Update();
            afterUpdate.Raise();
        }
    }
};

// The real host with its relay, a proxy before that, and players who come one after the other.
class Table {
public:
    Table() { host->matchmaking.SetRelayAddress({"127.0.0.1", proxy.Port()}); }

    TestPlayer& NewPlayer() { return players_.emplace_back(host.Settings()); }
    TestPlayer& P(int place) { return players_.at(place - 1); }
    int Count() const { return static_cast<int>(players_.size()); }

    // Into one lobby for four, in which they take the seats from 1 on.
    void Gather(int count) {
        while (Count() < count) NewPlayer();
        P(1).Enter(Lobby::Create(P(1).api, P(1).Wanted()));
        for (int place = 2; place <= count; ++place) P(place).Join(P(1)->ID());
        loop.RunFor(0.5);
    }
    void Start(int count) {
        Gather(count);
        P(1)->Start();
        for (TestPlayer& player : players_) loop.Await(player->WaitForStarted());
    }

    async::Loop loop{{.virtualClock = true}};
    host::TestHost host{{.relayLimits{.burstOfSeat = INT64_MAX}}};  // the relay goes by the real clock
    FaultyProxy proxy{host->relay.Port()};

private:
    std::deque<TestPlayer> players_;
};

}  // namespace coop
