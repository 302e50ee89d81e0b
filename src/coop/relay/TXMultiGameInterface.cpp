/*
 * Keeps a player's relay connection going across breaks and measures its round trip. Open counts a
 * connection as made only when the relay has echoed a mark sent behind the join. From then on
 * Update drives the work once a frame: it starts a ping that is due, moves messages both ways,
 * hands out what arrived and fails pings that are too old. After a break relayConnection_ stays as
 * the holder of its queues until Open has a successor, so isConnected_, not the pointer, tells
 * whether the line works.
 */
#include "coop/relay/TXMultiGameInterface.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "coop/relay/MachineDeadline.h"
#include "util/Log.h"

namespace coop {
namespace {

using async::Task;
using relay::LatencyTestMessage;
using util::TimeSpan;

// An echo for no player, which only marks a place in the stream.
constexpr LatencyTestMessage kMark{.Timestamp = 0, .PeerID = 0}, kMarkBack{0, 0, true};

std::int64_t NowInTicks() { return std::llround(async::RealTime() * TimeSpan::kSecond); }

void MoveToFront(std::deque<relay::Message>& from, std::deque<relay::Message>& to) {
    to.insert(to.begin(), std::move_iterator(from.begin()), std::move_iterator(from.end()));
}

bool HasReceived(const TXMultiConnection& connection, const relay::Message& message) {
    return std::ranges::count(connection.ReceiveQueue, message) > 0;
}

// Does a round of sending and receiving, so polling it moves the stream on. The echo stays in the
// queue, and a second call still finds it.
bool HasEchoedMark(TXMultiConnection& connection) {
    connection.Send();
    connection.Receive();
    return HasReceived(connection, kMarkBack);
}

}  // namespace

TXMultiGameInterface::TXMultiGameInterface(std::string relayHostName, int relayPort, std::string matchID, int peerID,
                                           std::string playerGlobalID)
    : RelayHostName(std::move(relayHostName)),
      RelayPort(relayPort),
      MatchID(std::move(matchID)),
      PeerID(peerID),
      PlayerGlobalID(std::move(playerGlobalID)) {}

TXMultiGameInterface::~TXMultiGameInterface() { Die(); }

Task<> TXMultiGameInterface::Connect(Canceller canceller, double timeout) {
    // A caller that comes during an attempt shares its task; his own canceller and timeout are not
    // used.
    if (!connectTask_.IsPending()) connectTask_ = Open(std::move(canceller), timeout);
    return connectTask_;
}

Task<> TXMultiGameInterface::Open(Canceller canceller, double timeout) {
    // Takes the line down before the first wait. Messages sent meanwhile land in the old
    // connection's queue and move over below.
    Close();
    const MachineDeadline deadline(timeout);
    const TXMultiConnector connector{RelayHostName, RelayPort};
    std::unique_ptr<TXMultiConnection> connection = co_await connector.Connect(canceller, timeout);
    connection->SendQueue.push_back(relay::JoinMessage{PeerID, MatchID, PlayerGlobalID});
    connection->SendQueue.push_back(kMark);

    // A relay that refuses the seat accepts the connection and closes it. Only its answer is a success.
    std::exception_ptr failure;
    co_await async::UntilOutside([&] {
        // An exception is kept instead of leaving the wait, because the queue must still be
        // searched for a refusal.
        try {
            return HasEchoedMark(*connection) || deadline.HasPassed() || canceller.IsCancelled();
        } catch (const std::runtime_error&) { return bool(failure = std::current_exception()); }
    });
    canceller.ThrowIfCancelled();
    // Asked before the failure: a relay that refuses also closes, and the SocketError of that
    // would hide the reason.
    if (HasReceived(*connection, relay::SeatUnknownMessage())) throw SeatUnknownException();
    if (failure) std::rethrow_exception(failure);
    if (!HasEchoedMark(*connection)) throw relay::SocketError("The relay does not answer");

    // What the old connection still held is older, so it goes in front of what the new one has
    // queued.
    if (relayConnection_) {
        MoveToFront(relayConnection_->SendQueue, connection->SendQueue);
        MoveToFront(relayConnection_->ReceiveQueue, connection->ReceiveQueue);
    }
    relayConnection_ = std::move(connection);
    isConnected_ = true;
}

// The pings of a connection that is gone say nothing about the next.
void TXMultiGameInterface::Close() {
    isConnected_ = isMarkOut_ = false;
    if (relayConnection_) relayConnection_->Dispose();
    // The map is emptied before the first rejection, so the loop runs over a map of its own,
    // whatever a rejection sets off.
    for (const auto& [sentAt, ping] : std::exchange(pingsInFlight_, {})) ping.task.Reject(async::Cancelled());
}

void TXMultiGameInterface::Disconnect() {
    PeerConnectedEvent.Clear();
    PeerDisconnectedEvent.Clear();
    LatencyUpdateEvent.Clear();
    try {
        if (isConnected_) relayConnection_->Send();
    } catch (const relay::SocketError&) {}
    Close();
}

void TXMultiGameInterface::Send(relay::Message message) {
    if (!relayConnection_) throw std::logic_error("the relay was never connected");
    if (relayConnection_->SendQueue.size() >= QUEUE_WARNING_LIMIT) throw std::length_error("Send Queue is full");
    relayConnection_->SendQueue.push_back(std::move(message));
}

void TXMultiGameInterface::SendToPeer(int peerID, relay::Message message) {
    Send(relay::PeerTargetedMessage{peerID, std::move(message)});
}

// Any handler may close the connection, or have it replaced.
void TXMultiGameInterface::Update(Receiver receive) {
    if (!isConnected_) return;
    if (async::RealTime() >= nextLatencyCheckTime_) {
        nextLatencyCheckTime_ = async::RealTime() + LatencyCheckPeriod;
        CheckLatency();
    }
    Pump();
    while (isConnected_ && !relayConnection_->ReceiveQueue.empty()) {
        // Out of the queue before it is handled, so a handler that throws or replaces the
        // connection does not get it twice.
        const relay::Message message = std::move(relayConnection_->ReceiveQueue.front());
        relayConnection_->ReceiveQueue.pop_front();
        Handle(message, receive);
    }
    // Comes after the queue, so an echo that has already arrived completes its ping even after a
    // frame longer than the timeout.
    FailOverduePings();
}

void TXMultiGameInterface::Pump() try {
    // Marks that a wait has read are cleared here; one that Receive brings below reaches
    // ReceiveEcho, which clears the flag as well.
    if (std::erase(relayConnection_->ReceiveQueue, relay::Message(kMarkBack)) > 0) isMarkOut_ = false;
    const bool marks = async::Loop::Current().HasVirtualClock() && !isMarkOut_ && !relayConnection_->SendQueue.empty();
    if (marks) relayConnection_->SendQueue.push_back(kMark);
    relayConnection_->Send();
    relayConnection_->Receive();
    if (marks) HoldVirtualClock();
} catch (const std::exception&) {
    isConnected_ = false;
    throw;
}

// A virtual clock would race through seconds while the relay's thread wakes up. So it stands until the relay has dealt
// with what was sent; if that takes too long, it runs free until the relay is heard again.
Task<> TXMultiGameInterface::HoldVirtualClock() {
    constexpr double kPatience = 0.25;
    const MachineDeadline deadline(kPatience);
    // Passing the deadline does not clear this, so Pump sends no second mark while the first is
    // unanswered.
    isMarkOut_ = true;
    co_await async::UntilOutside([&] { return HasMarkCome() || deadline.HasPassed(); });
}

bool TXMultiGameInterface::HasMarkCome() try {
    return !isConnected_ || !isMarkOut_ || HasEchoedMark(*relayConnection_);
} catch (const std::runtime_error&) {
    return true;  // the next update meets the same error
}

void TXMultiGameInterface::Handle(const relay::Message& message, Receiver receive) try {
    using namespace relay;
    if (message.Code == LatencyTestMessage::CODE) ReceiveEcho(LatencyTestMessage::From(message.bytes));
    else if (message.Code == PeerConnectedMessage::CODE)
        PeerConnectedEvent.Raise(PeerConnectedMessage::From(message.bytes).PeerID);
    else if (message.Code == PeerDisconnectedMessage::CODE)
        PeerDisconnectedEvent.Raise(PeerDisconnectedMessage::From(message.bytes).PeerID);
    else if (message.Code == PeerTargetedMessage::CODE) receive(PeerTargetedMessage::From(message.bytes).Message, true);
    else receive(message, false);
} catch (const relay::FormatError& error) {
    util::LogWarning(std::string("A message of the relay is dropped: ") + error.what());
}

// ---- latency --------------------------------------------------------------------------------------------------------

TimeSpan TXMultiGameInterface::Ping::TimeSinceSent() const { return {NowInTicks() - SendTime}; }

// A timeout is recorded as a measurement without a result, while a cancelled ping skips the rest
// and records nothing.
Task<> TXMultiGameInterface::CheckLatency() {
    LatencyMeasurement measurement;
    latencyMeasurmentInProgress_ = PingRelay();
    try {
        measurement.Result = co_await latencyMeasurmentInProgress_;
    } catch (const PingTimeout&) {}
    measurement.Time = async::RealTime();
    if (!Latency) Latency.emplace();
    Latency->Add(measurement);
    LatencyUpdateEvent.Raise(*Latency);
}

Task<TimeSpan> TXMultiGameInterface::PingRelay() {
    const std::int64_t now = NowInTicks();
    // Two calls within one tick would have the same key, so they share one ping.
    if (!pingsInFlight_.contains(now)) {
        Send(LatencyTestMessage{now, PeerID});
        pingsInFlight_[now] = {now, Task<TimeSpan>::Pending()};
    }
    return pingsInFlight_[now].task;
}

void TXMultiGameInterface::ReceiveEcho(const LatencyTestMessage& echo) {
    if (echo.PeerID == kMark.PeerID) isMarkOut_ = false;
    // An echo that comes after its ping has failed finds no entry and is ignored.
    if (echo.PeerID != PeerID || !pingsInFlight_.contains(echo.Timestamp)) return;
    const Ping ping = pingsInFlight_.extract(echo.Timestamp).mapped();
    Send(relay::LatencyReportMessage{ping.TimeSinceSent().ticks / TimeSpan::kMillisecond});
    ping.SetComplete();
}

void TXMultiGameInterface::FailOverduePings() {
    const TimeSpan timeout = TimeSpan::FromSeconds(LatencyCheckTimeout);
    // The map is sorted by send time, so the first ping that is young enough ends the search. With
    // a timeout of 2 seconds and ages of 2.5 and 1, only the first fails.
    while (!pingsInFlight_.empty() && pingsInFlight_.begin()->second.TimeSinceSent() > timeout)
        pingsInFlight_.extract(pingsInFlight_.begin()).mapped().SetFailed();
}

Task<TimeSpan> TXMultiGameInterface::GetFreshLatency() {
    // Without a check under way, this waits until CheckLatency stores another task, which needs
    // Update to go on being called.
    if (!latencyMeasurmentInProgress_.IsPending()) {
        const Task<TimeSpan> last = latencyMeasurmentInProgress_;
        co_await async::Until([&] { return latencyMeasurmentInProgress_ != last; });
    }
    co_return co_await latencyMeasurmentInProgress_;
}

Task<bool> TXMultiGameInterface::IsConnectionOk(int thresholdMs) {
    try {
        const TimeSpan latency = co_await GetFreshLatency();
        // The limit itself is too slow: 100 ms against a threshold of 100 gives false.
        co_return thresholdMs > latency.TotalMilliseconds();
    } catch (const std::runtime_error&) { co_return false; }
}

}  // namespace coop
