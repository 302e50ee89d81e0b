#pragma once

#include <deque>
#include <memory>

#include "coop/Canceller.h"
#include "services/Socket.h"

namespace coop {

namespace relay = services::relay;

// One connection to the relay. Nothing waits: what the socket does not take now stays for the next call. Failures are
// relay::SocketError and relay::FormatError, and either is the end of it.
class TXMultiConnection {
public:
    explicit TXMultiConnection(relay::Socket socket) : socket_(std::move(socket)) {}

    void Send();
    void Receive();
    // What was written still gets some seconds to leave. The queues stay.
    void Dispose();

    std::deque<relay::Message> SendQueue, ReceiveQueue;

private:
    relay::Socket socket_;
    relay::MessageReader reader_;
    relay::MessageWriter writer_;
};

struct TXMultiConnector {
    static constexpr double kTimeout = 4;  // seconds, with the lookup of the name

    std::string Host;
    int Port = 0;

    // Fails with relay::SocketError.
    async::Task<std::unique_ptr<TXMultiConnection>> Connect(Canceller canceller, double timeout = kTimeout) const;
};

}  // namespace coop
