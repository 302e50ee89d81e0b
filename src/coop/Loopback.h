#pragma once

#include <memory>

#include "coop/Session.h"
#include "util/Event.h"

namespace coop {

class Loopback;

// One player's end of a Loopback. It watches no lag: it counts what the bridge reports, and leaves it at that.
class LoopbackSession final : public Session {
public:
    using Session::IsAuthority;

    util::Event<int> PlayerDisconnectedEvent;
    std::optional<std::string> bootReason;
    util::OrderedMap<int, int> stepsWaitedFor;  // by player
    std::vector<int> pausedFor;

    void Dispose();  // leaves; the others learn of it after all that he has sent

    const PlayerInfo& Self() const override { return self_; }
    std::vector<PlayerInfo> Players() const override { return players_; }
    bool IsAuthority(int playerNumber) const override { return playerNumber == players_.front().playerNumber; }
    bool IsDisposed() const override { return isDisposed_; }
    const util::OrderedMap<int, PlayerLatencyStats>& PlayerLatencies() const override { return latencies_; }
    std::optional<util::TimeSpan> OwnLatency() const override { return lag_; }
    void Broadcast(KavuMessage message) override;
    void WaitingForPlayer(int playerNumber, int stepsBehind) override { stepsWaitedFor[playerNumber] += stepsBehind; }
    void PauseForPlayer(int playerNumber, int) override { pausedFor.push_back(playerNumber); }
    void CancelPauseForPlayer(int playerNumber) override { std::erase(pausedFor, playerNumber); }
    void BootSelf(const std::string& reason) override;

private:
    friend class Loopback;
    LoopbackSession(Loopback& network, PlayerInfo self, util::TimeSpan lag)
        : network_(network), self_(std::move(self)), lag_(lag) {}
    void Receive(const KavuMessage& message);

    Loopback& network_;
    PlayerInfo self_;
    util::TimeSpan lag_;
    std::vector<PlayerInfo> players_;
    util::OrderedMap<int, PlayerLatencyStats> latencies_;
    int nextMessageId_ = 1;
    bool isDisposed_ = false;
};

// The players of a co-op match in one process, on a clock of their own: for `match --peers`, tests and benchmarks.
class Loopback {
public:
    struct Member {
        PlayerInfo player;
        util::TimeSpan lag;  // to the relay and back; a message takes half of its sender's and half of its receiver's
    };
    explicit Loopback(std::vector<Member> members);
    Loopback(const Loopback&) = delete;

    LoopbackSession& Of(int playerNumber);
    void Advance(double seconds);  // and delivers what is due

    // Nothing gets from the one to the other meanwhile; it all arrives afterwards.
    void Stall(int from, int to, double seconds);

private:
    friend class LoopbackSession;
    struct OnItsWay {
        double due;
        Bytes bytes;
    };
    struct Line {
        LoopbackSession* from;
        LoopbackSession* to;
        std::deque<OnItsWay> messages;
        double stalledUntil = 0;
    };
    void Send(const LoopbackSession& from, const Bytes& bytes);

    std::vector<std::unique_ptr<LoopbackSession>> sessions_;
    std::vector<Line> lines_;
    double now_ = 0;
};

}  // namespace coop
