/*
 * One thread waits in epoll for the listener, the stop signal and the players' connections, and
 * alone touches the maps and queues, which therefore need no lock. A connection starts as a
 * stranger, must send a join message first, and then holds a seat in a match, whose other seats
 * get what it sends. Output is only queued while events are dealt with; Flush, at the end of each
 * pass, sends it and ends the connections marked for closing. A periodic sweep gives seats their
 * sending allowance back and closes silent or overfull connections.
 */
#include "host/Relay.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>

#include <algorithm>

#include "host/Call.h"
#include "host/Seats.h"

namespace host {

using namespace services::relay;

namespace {

// Also the longest wait in epoll_wait, so that sweeps come when there is no traffic.
constexpr std::chrono::milliseconds kSweepPeriod{250};
// The charge per frame makes many tiny messages costly too: one of 10 bytes counts as 74.
constexpr std::int64_t kCostOfFrame = 64, kCostOfJoining = 16 << 10;  // in bytes

Socket ListenOn(const std::string& address, int port) {
    const std::vector<Address> addresses = Address::LookUp(address, port);
    if (addresses.empty()) throw SocketError("The relay cannot listen on " + address);
    return Socket::Listen(addresses.front());
}

// Nobody speaks for the relay, or for another player.
bool MayForward(const Message& message, int sender) {
    // The second byte must equal the number of the sender's seat. The size is tested first, as a
    // shorter message has no such byte.
    if (message.Code == KAVU_MESSAGE_CODE || message.Code == KAVU_PART_CODE)
        return message.bytes.size() >= 2 && message.bytes[1] == sender;
    constexpr std::string_view kOwnCodes[] = {JoinMessage::CODE, LatencyTestMessage::CODE, LatencyReportMessage::CODE,
                                              PeerConnectedMessage::CODE, PeerDisconnectedMessage::CODE};
    return std::ranges::count(kOwnCodes, message.Code) == 0;
}

}  // namespace

struct Relay::Connection {
    // AcceptAll fills the first three members by position, so their order matters.
    Socket socket;
    std::string network;
    Moment deadline;
    MessageReader reader;
    MessageWriter writer;

    JoinMessage seat;
    // Points into a std::map, whose elements stay where they are while other matches come and go.
    Match* match = nullptr;    // while it has the seat
    std::int64_t latency = 0;  // milliseconds, by its own last report
    bool isStranger = true;
    // In turn: ends at the next Flush; is already in toFlush_; has unsent bytes and watches for
    // EPOLLOUT; has overspent and is not watched for EPOLLIN.
    bool isClosing = false, isToFlush = false, waitsForRoom = false, isResting = false;
};

Relay::Relay(Seats& seats, const std::string& address, int port, Limits limits)
    : seats_(seats),
      limits_(limits),
      listener_(ListenOn(address, port)),
      poller_(epoll_create1(EPOLL_CLOEXEC)),
      stopSignal_(eventfd(0, EFD_CLOEXEC)) {
    if (!poller_ || !stopSignal_) throw SocketError("The relay has no descriptors");
    Watch(listener_, EPOLL_CTL_ADD, EPOLLIN);
    Watch(stopSignal_, EPOLL_CTL_ADD, EPOLLIN);
    // Comes last, since Run uses everything set up above.
    thread_ = std::thread(&Relay::Run, this);
}

Relay::~Relay() {
    // Wakes epoll_wait, and Run returns without a last Flush. The join must come before the
    // members are destroyed, as the thread uses them.
    eventfd_write(stopSignal_.Descriptor(), 1);
    thread_.join();
}

// Connections end only in Flush, so none goes while a pass deals with it.
void Relay::Run() {
    for (std::array<epoll_event, 256> events;;) {
        const int count = epoll_wait(poller_.Descriptor(), events.data(), events.size(), kSweepPeriod.count());
        now_ = std::chrono::steady_clock::now();
        for (int i = 0; i < count; ++i) {
            // Connections close their descriptors after this loop, so AcceptAll cannot be given a
            // number that a later event of this batch still means.
            const int descriptor = events[i].data.fd;
            if (descriptor == stopSignal_.Descriptor()) return;
            if (descriptor == listener_.Descriptor()) AcceptAll();
            else if (const auto found = connections_.find(descriptor); found != connections_.end()) {
                if (events[i].events & EPOLLOUT) MarkForFlush(*found->second);
                // Errors and hang-ups come here too; epoll reports them even for a connection at
                // rest.
                if (events[i].events & ~EPOLLOUT) Read(*found->second);
            }
        }
        if (now_ - lastSweep_ >= kSweepPeriod) Sweep();
        Flush();
    }
}

void Relay::Watch(const Socket& socket, int operation, std::uint32_t events) {
    epoll_event event{events, {.fd = socket.Descriptor()}};
    epoll_ctl(poller_.Descriptor(), operation, socket.Descriptor(), &event);
}

void Relay::AcceptAll() try {
    constexpr int kMostAtOnce = 32;  // a flood must not hold up the matches
    for (int i = 0; i < kMostAtOnce; ++i) {
        Address from;
        Socket socket = listener_.Accept(from);
        if (!socket) return;
        // Accepts and drops, because a connection left in the queue would wake epoll_wait again
        // and again.
        if (connections_.size() >= limits_.mostConnections) continue;
        const std::string network = NetworkOf(from.Host());
        int& strangers = strangers_[network];
        if (strangers >= limits_.mostStrangersOfNetwork) continue;
        ++strangers;
        Watch(socket, EPOLL_CTL_ADD, EPOLLIN);
        // Taken before the move, which happens before the index on the left is evaluated.
        const int descriptor = socket.Descriptor();
        connections_[descriptor] = std::make_unique<Connection>(std::move(socket), network, now_ + limits_.timeToJoin);
    }
} catch (const SocketError&) {
    Watch(listener_, EPOLL_CTL_MOD, 0);  // out of descriptors: rest until the next sweep
}

// One piece in each pass, so that all get their turn.
void Relay::Read(Connection& from) try {
    if (from.isClosing || !from.socket.Receive(from.reader)) return;
    while (!from.isClosing) {
        const std::optional<Message> message = from.reader.Read();
        if (!message) return;
        if (from.match) Route(from, *message);
        else Join(from, *message);
        // Only a complete message extends the time; a trickle of bytes that never makes one does
        // not.
        from.deadline = now_ + limits_.longestSilence;
    }
} catch (const std::runtime_error&) { Close(from); }

void Relay::Join(Connection& newcomer, const Message& first) {
    if (first.Code != JoinMessage::CODE) return Close(newcomer);
    newcomer.seat = JoinMessage::From(first.bytes);
    const auto& [number, matchID, globalID] = newcomer.seat;
    // Match has five places, so 1 to 4 are valid and place 0 stays empty.
    if (number < 1 || number >= std::ssize(Match())) return Close(newcomer);
    // Asks `contains` first, since the index operator would create a match for a join that may yet
    // be refused.
    const bool hasOverspent = matches_.contains(matchID) && matches_[matchID][number].spent > limits_.burstOfSeat;
    if (hasOverspent) return Close(newcomer);
    if (!seats_.ConnectSeat(matchID, number, globalID)) {
        newcomer.writer.Write(SeatUnknownMessage());
        // Sent at once, because Flush sends nothing more to a connection that is closing.
        newcomer.socket.Send(newcomer.writer);
        return Close(newcomer);
    }

    if (Connection* former = matches_[matchID][number].connection) {
        // If the player has only come back, the others must not hear afterwards that he has gone.
        if (former->seat.PlayerGlobalID == globalID) former->match = nullptr;
        else Unseat(*former);
        Close(*former);
    }
    ForgetStranger(newcomer);
    newcomer.isStranger = false;
    // Looked up afresh: Unseat erases the match if the former connection was the last one in it.
    newcomer.match = &matches_[matchID];
    (*newcomer.match)[number].connection = &newcomer;
    SendToOthers(newcomer, PeerConnectedMessage{number});
    Spend(newcomer, kCostOfJoining);
}

void Relay::Spend(Connection& from, std::int64_t bytes) {
    // With the default limits, a seat at 1,048,000 that sends 1,000 bytes reaches 1,049,064, above
    // 1,048,576, and rests. A sweep 250 ms later takes off 65,536, and reading resumes.
    const bool hasOverspent = ((*from.match)[from.seat.PeerID].spent += bytes) > limits_.burstOfSeat;
    if (std::exchange(from.isResting, hasOverspent) != hasOverspent) Rewatch(from);
}

void Relay::Rewatch(Connection& connection) {
    const std::uint32_t in = EPOLLIN, out = EPOLLOUT;
    Watch(connection.socket, EPOLL_CTL_MOD, (connection.isResting ? 0 : in) | (connection.waitsForRoom ? out : 0));
}

void Relay::Route(Connection& from, const Message& message) {
    const int sender = from.seat.PeerID;
    // Charged before the message is examined, so dropped ones cost as well.
    Spend(from, std::ssize(message.bytes) + kCostOfFrame);
    if (message.Code == LatencyTestMessage::CODE) {
        LatencyTestMessage echo = LatencyTestMessage::From(message.bytes);
        echo.IsReply = true;
        Send(from, echo);
    } else if (message.Code == LatencyReportMessage::CODE) {
        from.latency = LatencyReportMessage::From(message.bytes).Latency;
    } else if (message.Code == PeerTargetedMessage::CODE) {
        // The inner message is checked, but the whole one is passed on. If nobody else has the
        // seat it names, it is dropped.
        const PeerTargetedMessage targeted = PeerTargetedMessage::From(message.bytes);
        if (!MayForward(targeted.Message, sender)) return;
        for (const auto& [to, spent] : *from.match) {
            if (to && to != &from && to->seat.PeerID == targeted.PeerID) Send(*to, message);
        }
    } else if (MayForward(message, sender)) {
        SendToOthers(from, message);
    }
}

void Relay::SendToOthers(const Connection& from, const Message& message) {
    for (const auto& [to, spent] : *from.match) {
        if (to && to != &from) Send(*to, message);
    }
}

// A player who does not read is dropped. He connects again, and asks his peers for what he has missed.
void Relay::Send(Connection& to, const Message& message) {
    if (to.isClosing) return;
    // Tested before writing, so a queue may exceed the limit by its last message.
    if (to.writer.Waiting().size() > limits_.mostWaitingForPeer) return Close(to);
    to.writer.Write(message);
    // If it waits for room, EPOLLOUT will mark it once sending makes sense.
    if (!to.waitsForRoom) MarkForFlush(to);
}

void Relay::MarkForFlush(Connection& connection) {
    if (!std::exchange(connection.isToFlush, true)) toFlush_.push_back(&connection);
}

// Only marks, so callers may use it while they iterate over connections or seats.
void Relay::Close(Connection& connection) {
    connection.isClosing = true;
    MarkForFlush(connection);
}

// The list grows meanwhile: when a connection ends, its peers are told, and join the list.
void Relay::Flush() {
    // Goes by index, as growth would invalidate iterators.
    for (std::size_t i = 0; i < toFlush_.size(); ++i) {
        Connection& connection = *toFlush_[i];
        // Cleared first, so that a peer ending further down the list can queue this one again.
        connection.isToFlush = false;
        try {
            if (!connection.isClosing) connection.socket.Send(connection.writer);
        } catch (const SocketError&) { connection.isClosing = true; }

        if (connection.isClosing) {
            if (connection.isStranger) ForgetStranger(connection);
            if (connection.match) Unseat(connection);
            Watch(connection.socket, EPOLL_CTL_DEL, 0);
            connections_.erase(connection.socket.Descriptor());
        } else if (const bool isLeft = !connection.writer.Waiting().empty(); isLeft != connection.waitsForRoom) {
            // EPOLLOUT is watched only while bytes are left, or a writable socket would wake every
            // wait.
            connection.waitsForRoom = isLeft;
            Rewatch(connection);
        }
    }
    toFlush_.clear();
}

void Relay::Unseat(Connection& connection) {
    const JoinMessage& seat = connection.seat;
    // Needs `match`, so it comes before the exchange that clears it.
    SendToOthers(connection, PeerDisconnectedMessage{seat.PeerID});
    seats_.DisconnectSeat(seat.MatchID, seat.PlayerGlobalID);
    Match& match = *std::exchange(connection.match, nullptr);
    match[seat.PeerID].connection = nullptr;
    if (std::ranges::none_of(match, &Seat::connection)) matches_.erase(seat.MatchID);
}

// Must run once per counted connection, which isStranger ensures. Entries at zero go, so the map
// does not keep old networks.
void Relay::ForgetStranger(const Connection& connection) {
    if (--strangers_[connection.network] == 0) strangers_.erase(connection.network);
}

void Relay::Sweep() {
    // Caps the credit at one second's worth after a stall, and at the first sweep, when lastSweep_
    // is still the clock's zero.
    const std::chrono::duration<double> elapsed = std::min<Moment::duration>(now_ - lastSweep_, 4 * kSweepPeriod);
    const auto earned = static_cast<std::int64_t>(elapsed.count() * static_cast<double>(limits_.bytesPerSecondOfSeat));
    lastSweep_ = now_;
    for (auto& [matchID, match] : matches_) {
        for (Seat& seat : match) {
            // Stops at 0, so quiet time does not save up more than one burst.
            seat.spent = std::max<std::int64_t>(seat.spent - earned, 0);
            if (seat.connection) Spend(*seat.connection, 0);
        }
    }
    Watch(listener_, EPOLL_CTL_MOD, EPOLLIN);
    std::size_t waiting = 0;
    for (const auto& [descriptor, connection] : connections_) waiting += connection->writer.Waiting().size();
    const bool isShortOfRoom = waiting > limits_.mostWaitingInAll;
    for (const auto& [descriptor, connection] : connections_) {
        // True from the average upwards, without a division: of 200, 60 and 40 bytes waiting, 300
        // in all, only the first qualifies (600 >= 300). Some connection reaches the average, so a
        // shortage closes at least one.
        const bool takesMoreThanItsShare = connection->writer.Waiting().size() * connections_.size() >= waiting;
        if (now_ >= connection->deadline || (isShortOfRoom && takesMoreThanItsShare)) Close(*connection);
    }
}

}  // namespace host
