#pragma once

#include <map>

#include "coop/relay/Latency.h"
#include "coop/relay/TXMultiConnection.h"
#include "util/FunctionRef.h"

namespace coop {

// One player's line to the relay: his seat in a match, the queues, and the pings that measure the way.
class TXMultiGameInterface final : public async::Living {
public:
    static constexpr char Version[] = "0.4.0";
    static constexpr std::size_t QUEUE_WARNING_LIMIT = 100'000;

    using Receiver = util::FunctionRef<void(const relay::Message& message, bool isTargeted)>;

    struct PingTimeout : std::runtime_error {
        PingTimeout() : std::runtime_error("the relay did not answer in time") {}
    };

    // Of `Connect`: the relay has been started anew, or everybody has left. No other attempt will succeed.
    struct SeatUnknownException : relay::SocketError {
        SeatUnknownException() : SocketError("The relay does not know this seat") {}
    };

    TXMultiGameInterface(std::string relayHostName, int relayPort, std::string matchID, int peerID,
                         std::string playerGlobalID);
    ~TXMultiGameInterface() override;

    // Replaces the connection if there is one, and takes over what its queues still hold. While one is being made,
    // these only wait for that.
    async::Task<> Connect(Canceller canceller = {}, double timeout = TXMultiConnector::kTimeout);
    async::Task<> ReConnect(Canceller canceller, double timeout = TXMultiConnector::kTimeout) {
        return Connect(std::move(canceller), timeout);
    }
    // Sends what is queued, and drops the events' handlers.
    void Disconnect();
    bool IsConnected() const { return isConnected_; }

    // Queued until the next update, also while the connection is broken. Throws std::length_error when the queue is
    // full.
    void Send(relay::Message message);
    void SendToPeer(int peerID, relay::Message message);

    // Once a frame. The peers' messages and the events come in the order of their arrival. Throws what the connection
    // throws, which is then broken.
    void Update(Receiver receive);

    // These fail with PingTimeout, and are cancelled when the connection is replaced.
    async::Task<util::TimeSpan> PingRelay();
    async::Task<util::TimeSpan> GetFreshLatency();  // of the check under way, or of the next
    async::Task<bool> IsConnectionOk(int thresholdMs);

    const std::string RelayHostName;
    const int RelayPort;
    const std::string MatchID;
    const int PeerID;
    const std::string PlayerGlobalID;

    double LatencyCheckPeriod = 3, LatencyCheckTimeout = 2;  // seconds
    std::optional<LatencyStats> Latency;                     // once a check has ended

    util::Event<int> PeerConnectedEvent, PeerDisconnectedEvent;
    util::Event<const LatencyStats&> LatencyUpdateEvent;

private:
    struct Ping {
        std::int64_t SendTime = 0;  // in the ticks of a TimeSpan
        async::Task<util::TimeSpan> task;

        util::TimeSpan TimeSinceSent() const;
        void SetComplete() const { task.Resolve(TimeSinceSent()); }
        void SetFailed() const { task.Reject(PingTimeout()); }
    };

    async::Task<> Open(Canceller canceller, double timeout);
    void Close();
    void Pump();
    void Handle(const relay::Message& message, Receiver receive);
    async::Task<> CheckLatency();
    void ReceiveEcho(const relay::LatencyTestMessage& echo);
    void FailOverduePings();
    async::Task<> HoldVirtualClock();
    bool HasMarkCome();

    std::unique_ptr<TXMultiConnection> relayConnection_;
    bool isConnected_ = false;
    async::Task<> connectTask_;

    double nextLatencyCheckTime_ = 0;
    async::Task<util::TimeSpan> latencyMeasurmentInProgress_;
    std::map<std::int64_t, Ping> pingsInFlight_;  // by SendTime
    bool isMarkOut_ = false;
};

}  // namespace coop
