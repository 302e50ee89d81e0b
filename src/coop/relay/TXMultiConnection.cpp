#include "coop/relay/TXMultiConnection.h"

#include <algorithm>
#include <future>
#include <thread>
#include <vector>

#include "coop/relay/MachineDeadline.h"

namespace coop {
namespace {

using async::Task;
using Addresses = std::vector<relay::Address>;

// Closing a socket with unread bytes resets it, and the last words would be lost. So it is read until the relay closes.
Task<> CloseOnceDrained(relay::Socket socket, relay::MessageWriter writer) try {
    constexpr double kLongestLinger = 8;
    for (const MachineDeadline deadline(kLongestLinger); !deadline.HasPassed(); co_await async::NextFrame()) {
        socket.Send(writer);
        if (writer.Waiting().empty()) socket.EndSending();
        relay::MessageReader unread;
        socket.Receive(unread);
    }
} catch (const relay::SocketError&) {}

// A lookup cannot be called off: its thread ends by itself.
Task<Addresses> LookUp(std::string host, int port, MachineDeadline deadline) {
    if (Addresses literal = relay::Address::OfLiteral(host, port); !literal.empty()) co_return literal;
    std::packaged_task<Addresses()> work([host, port] { return relay::Address::LookUp(host, port); });
    std::future<Addresses> result = work.get_future();
    std::thread(std::move(work)).detach();
    const auto isDone = [&result] { return result.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
    co_await async::UntilOutside([&] { return isDone() || deadline.HasPassed(); });
    co_return isDone() ? result.get() : Addresses();
}

Task<std::unique_ptr<TXMultiConnection>> Open(std::string host, int port, Canceller canceller, double timeout) {
    const MachineDeadline deadline(timeout);
    const Addresses addresses = co_await LookUp(host, port, deadline);
    canceller.ThrowIfCancelled();
    if (addresses.empty()) throw relay::SocketError("DNS lookup failed for '" + host + "'");

    // A relay under attack misses some knocks, and the system alone would repeat them ever more slowly.
    constexpr double kSecondsBetweenKnocks = 0.7;
    std::vector<relay::Socket> knocks;
    while (true) {
        knocks.push_back(relay::Socket::BeginConnect(addresses.front()));
        const MachineDeadline next(kSecondsBetweenKnocks);
        const auto heard = [&knocks] { return std::ranges::find_if(knocks, &relay::Socket::IsConnectOver); };
        co_await async::UntilOutside([&] {
            return heard() != knocks.end() || next.HasPassed() || deadline.HasPassed() || canceller.IsCancelled();
        });
        canceller.ThrowIfCancelled();
        if (const auto socket = heard(); socket != knocks.end()) {
            socket->ThrowIfFailed();
            co_return std::make_unique<TXMultiConnection>(std::move(*socket));
        }
        if (deadline.HasPassed()) throw relay::SocketError("The relay does not answer");
    }
}

}  // namespace

// What the socket has no room for stays in the queue, which outlasts a break.
void TXMultiConnection::Send() {
    constexpr std::size_t kBatch = 64 << 10;
    do {
        for (; !SendQueue.empty() && writer_.Waiting().size() < kBatch; SendQueue.pop_front())
            writer_.Write(SendQueue.front());
        socket_.Send(writer_);
    } while (!SendQueue.empty() && writer_.Waiting().empty());
}

void TXMultiConnection::Receive() {
    constexpr int kMostPieces = 8;  // a flood must not hold up the frame
    for (int piece = 0; piece < kMostPieces && socket_.Receive(reader_); ++piece) {
        while (std::optional<relay::Message> message = reader_.Read()) ReceiveQueue.push_back(std::move(*message));
    }
}

void TXMultiConnection::Dispose() {
    if (socket_) CloseOnceDrained(std::move(socket_), std::exchange(writer_, {}));
}

Task<std::unique_ptr<TXMultiConnection>> TXMultiConnector::Connect(Canceller canceller, double timeout) const {
    return Open(Host, Port, std::move(canceller), timeout);
}

}  // namespace coop
