#pragma once

#include <list>
#include <map>
#include <random>

#include "async/Loop.h"
#include "host/RawPeer.h"

namespace coop {

// Stands between the peers and the relay, on the loopback and on the thread of the loop.
//
// It hands the relay one peer's frames at a time and waits until they are dealt with. So the relay's thread decides
// nothing, and on a virtual clock the same faults give the same run.
class FaultyProxy : public async::Living {
public:
    enum class Fault {
        None,
        Delay,         // everything waits, and arrives afterwards
        Down,          // connections are cut, and new ones too
        Swallow,       // everything is lost, and nobody is told; a new connection is sound again
        SwallowPings,  // the same for pings alone
    };

    explicit FaultyProxy(int relayPort = 0) : relayPort(relayPort) {
        Listen(async::Loop::Current().onPoll, &FaultyProxy::Pump);
    }

    int Port() const { return listener_.LocalAddress().Port(); }
    void Set(int player, Fault fault) { faults_[player] = fault; }
    // In the middle of whatever is on its way.
    void Cut(int player) {
        for (Link& link : links_) link.isToBeCut |= link.player == player;
    }

    int relayPort;
    bool halvesFrames = false;

private:
    using Socket = services::relay::Socket;
    using SocketError = services::relay::SocketError;
    using Message = services::relay::Message;

    struct Link {
        Socket peer;
        std::optional<host::RawPeer> relay;  // from the peer's first frame on
        services::relay::MessageReader reader;
        std::vector<Message> up;
        services::relay::MessageWriter down;
        int player = 0;
        bool hasPeerClosed = false, hasRelayClosed = false, isToBeCut = false, isDead = false;
    };

    void Pump() {
        services::relay::Address from;
        while (Socket peer = listener_.Accept(from)) links_.push_back({std::move(peer)});
        for (Link& link : links_) CarryUp(link);
        if (std::exchange(hasRelayNews_, false)) {
            for (Link& link : links_) Fetch(link);
        }
        for (Link& link : links_) CarryDown(link);
        links_.remove_if([this](Link& link) { return CloseIfOver(link); });
    }

    void Read(Link& link) try {
        while (link.peer.Receive(link.reader)) {
            while (std::optional<Message> message = link.reader.Read()) link.up.push_back(std::move(*message));
        }
    } catch (const SocketError&) { link.hasPeerClosed = true; }

    void CarryUp(Link& link) {
        Read(link);
        if (!link.relay && !link.up.empty()) {
            link.player = services::relay::JoinMessage::From(link.up.front().bytes).PeerID;
            link.relay.emplace(relayPort);
            if (faults_[link.player] >= Fault::Swallow) faults_[link.player] = Fault::None;
        }
        const Fault fault = faults_[link.player];
        link.isDead |= fault == Fault::Swallow;
        link.isToBeCut |= fault == Fault::Down;
        if (fault == Fault::Delay) return;
        if (fault == Fault::SwallowPings) std::erase_if(link.up, IsPing);
        if (link.isDead || fault == Fault::Down) link.up.clear();
        if (link.isToBeCut) link.up.resize(link.up.size() / 2);
        if (link.up.empty()) return;

        hasRelayNews_ = true;
        try {
            for (const Message& message : std::exchange(link.up, {})) link.relay->Send(message);
        } catch (const SocketError&) {}
        Fetch(link);
    }

    // An echo for no player is no ping: it marks a place in the stream.
    static bool IsPing(const Message& message) {
        using services::relay::LatencyTestMessage;
        return message.Code == LatencyTestMessage::CODE && LatencyTestMessage::From(message.bytes).PeerID != 0;
    }

    // Also what a relay has said before it closed.
    static void Fetch(Link& link) {
        if (!link.relay || link.hasRelayClosed) return;
        std::vector<Message> messages;
        try {
            link.relay->Sync(messages);
        } catch (const SocketError&) { link.hasRelayClosed = true; }
        for (const Message& message : messages) {
            if (!link.isDead) link.down.Write(message);
        }
    }

    void CarryDown(Link& link) {
        const std::string_view bytes = link.down.Waiting();
        if (bytes.empty() || faults_[link.player] == Fault::Delay) return;
        const bool halves = link.isToBeCut || (halvesFrames && random_() % 4 == 0);
        const ssize_t sent = send(link.peer.Descriptor(), bytes.data(), bytes.size() / (halves ? 2 : 1), MSG_NOSIGNAL);
        if (sent > 0) link.down.Drop(sent);
    }

    bool CloseIfOver(Link& link) {
        if (link.isDead) return link.hasPeerClosed && link.hasRelayClosed;
        const bool isOver = link.isToBeCut || link.hasPeerClosed || link.hasRelayClosed;
        if (!isOver || faults_[link.player] == Fault::Delay) return false;
        if (link.relay) {
            if (link.isToBeCut) link.relay->SendBytes("TXMlt\1\x40");  // the beginning of a frame
            link.relay->Close();
            hasRelayNews_ = true;
        }
        return true;
    }

    const Socket listener_ = Socket::Listen(services::relay::Address::OfLiteral("127.0.0.1", 0).front());
    std::list<Link> links_;
    std::map<int, Fault> faults_;
    std::minstd_rand random_;
    bool hasRelayNews_ = false;
};

}  // namespace coop
