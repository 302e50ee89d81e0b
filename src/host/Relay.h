#pragma once

#include <array>
#include <chrono>
#include <map>
#include <memory>
#include <thread>
#include <unordered_map>

#include "services/Socket.h"

namespace host {

class Seats;

// Carries the messages of co-op matches among their players, on one thread of its own, from its construction to its
// end. It knows nothing of the game. It drops a message that names somebody else as its sender, and all receivers get
// the messages in the same order.
class Relay {
public:
    struct Limits {
        std::chrono::milliseconds timeToJoin{10'000};
        std::chrono::milliseconds longestSilence{120'000};                       // peers ping every few seconds
        std::size_t mostWaitingForPeer = 8 << 20, mostWaitingInAll = 256 << 20;  // bytes
        // How much a player may send at once, and on average: a hundred times what a match needs. The relay reads no
        // more from him until he may send again, so that the others' queues do not fill up.
        std::int64_t burstOfSeat = 1 << 20, bytesPerSecondOfSeat = 256 << 10;
        std::size_t mostConnections = 4096;
        int mostStrangersOfNetwork = 64;  // connections that have not joined yet
    };

    // Port 0 picks a free one. Throws std::runtime_error when it cannot have the port.
    Relay(Seats& seats, const std::string& address, int port, Limits limits);
    ~Relay();

    int Port() const { return listener_.LocalAddress().Port(); }

private:
    using Message = services::relay::Message;
    using Socket = services::relay::Socket;
    using Moment = std::chrono::steady_clock::time_point;
    struct Connection;
    struct Seat {
        Connection* connection = nullptr;
        std::int64_t spent = 0;  // of its burst; outlasts a reconnection
    };
    using Match = std::array<Seat, 5>;  // by player number

    void Run();
    void Watch(const Socket& socket, int operation, std::uint32_t events);
    void AcceptAll();
    void Read(Connection& from);
    void Join(Connection& newcomer, const Message& first);
    void Spend(Connection& from, std::int64_t bytes);
    void Rewatch(Connection& connection);
    void Route(Connection& from, const Message& message);
    void SendToOthers(const Connection& from, const Message& message);
    void Send(Connection& to, const Message& message);
    void MarkForFlush(Connection& connection);
    void Flush();
    void Close(Connection& connection);
    void Unseat(Connection& connection);
    void ForgetStranger(const Connection& connection);
    void Sweep();

    Seats& seats_;
    const Limits limits_;
    Socket listener_, poller_, stopSignal_;
    std::unordered_map<int, std::unique_ptr<Connection>> connections_;  // by descriptor
    std::map<std::string, Match> matches_;
    std::map<std::string, int> strangers_;  // by network
    std::vector<Connection*> toFlush_;
    Moment now_, lastSweep_;
    std::thread thread_;
};

}  // namespace host
