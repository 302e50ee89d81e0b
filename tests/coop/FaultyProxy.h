#pragma once

#include <list>
#include <map>
#include <random>

#include "async/Loop.h"
#include "services/Socket.h"

namespace coop {

// Stands between the peers and the relay, on the loopback and on the test's own thread.
class FaultyProxy : public async::Living {
public:
    enum class Fault {
        None,
        Delay,    // everything waits, and arrives afterwards
        Swallow,  // everything is lost, and nobody is told; a new connection is sound again
        Down,     // connections are cut, and new ones too
    };

    explicit FaultyProxy(int relayPort) : relay_(Loopback(relayPort)) {
        Listen(async::Loop::Current().onPoll, &FaultyProxy::Pump);
    }

    int Port() const { return listener_.LocalAddress().Port(); }
    void Set(int player, Fault fault) { faults_[player] = fault; }
    // In the middle of whatever is on its way.
    void Cut(int player) {
        for (Link& link : links_) link.isToBeCut |= link.player == player;
    }

    bool halvesFrames = false;

private:
    using Socket = services::relay::Socket;
    struct Link {
        Socket peer, relay;
        std::string up, down;
        int player = 0;
        bool isToBeCut = false, isDead = false;
    };

    static services::relay::Address Loopback(int port) {
        return services::relay::Address::OfLiteral("127.0.0.1", port).front();
    }

    void Pump() {
        services::relay::Address from;
        while (Socket peer = listener_.Accept(from)) links_.push_back({std::move(peer), Socket::BeginConnect(relay_)});
        links_.remove_if([this](Link& link) { return !Carry(link); });
    }

    bool Carry(Link& link) {
        const bool isOpen = Take(link.peer, link.up) && Take(link.relay, link.down);
        constexpr std::size_t kPlayerInJoin = 15;
        if (link.player == 0) {
            if (link.up.size() <= kPlayerInJoin) return isOpen;
            link.player = link.up[kPlayerInJoin];
            if (faults_[link.player] == Fault::Swallow) faults_[link.player] = Fault::None;
        }
        const Fault fault = faults_[link.player];
        link.isDead |= fault == Fault::Swallow;
        if (fault == Fault::Down) return false;
        if (fault == Fault::Delay || link.isDead) return true;
        const bool halves = link.isToBeCut || (halvesFrames && isOpen && random_() % 4 == 0);
        Give(link.relay, link.up, halves);
        Give(link.peer, link.down, halves);
        return isOpen && !link.isToBeCut;
    }

    static bool Take(const Socket& from, std::string& bytes) {
        for (char piece[16 << 10];;) {
            const ssize_t size = recv(from.Descriptor(), piece, sizeof piece, 0);
            if (size <= 0) return size < 0 && errno == EAGAIN;
            bytes.append(piece, size);
        }
    }

    static void Give(const Socket& to, std::string& bytes, bool onlyHalf) {
        const ssize_t sent = send(to.Descriptor(), bytes.data(), bytes.size() / (onlyHalf ? 2 : 1), MSG_NOSIGNAL);
        if (sent > 0) bytes.erase(0, sent);
    }

    const services::relay::Address relay_;
    const Socket listener_ = Socket::Listen(Loopback(0));
    std::list<Link> links_;
    std::map<int, Fault> faults_;
    std::minstd_rand random_;
};

}  // namespace coop
