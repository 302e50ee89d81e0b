#pragma once

#include <poll.h>

#include "services/Socket.h"

namespace host {

// A connection to the relay that says whatever a test likes, and waits for the answers.
class RawPeer {
public:
    using Message = services::relay::Message;

    explicit RawPeer(int port)
        : socket_(services::relay::Socket::BeginConnect(services::relay::Address::OfLiteral("127.0.0.1", port)[0])) {
        WaitFor(POLLOUT);
    }

    void Send(const Message& message) {
        writer_.Write(message);
        for (socket_.Send(writer_); !writer_.Waiting().empty(); socket_.Send(writer_)) WaitFor(POLLOUT);
    }
    void SendBytes(std::string_view bytes) { send(socket_.Descriptor(), bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    // All that the relay had for this peer when a ping reached it.
    std::vector<Message> Sync() {
        std::vector<Message> messages;
        Sync(messages);
        return messages;
    }
    // The same, also when it has closed the connection meanwhile: then this fails once it has them.
    void Sync(std::vector<Message>& messages) {
        constexpr int kNobody = -1;
        try {
            Send(services::relay::LatencyTestMessage{0, kNobody});
        } catch (const services::relay::SocketError&) {}
        const Message echo = services::relay::LatencyTestMessage{0, kNobody, true};
        for (Message next; (next = Next()) != echo;) messages.push_back(std::move(next));
    }
    // Returns when the relay has taken note.
    void Close() {
        socket_.EndSending();
        IsClosed();
    }
    bool IsClosed() try {
        for (;;) Next();
    } catch (const services::relay::SocketError&) { return true; } catch (const Timeout&) {
        return false;
    }

    Message Next() {
        for (;; socket_.Receive(reader_)) {
            if (std::optional<Message> message = reader_.Read()) return *message;
            WaitFor(POLLIN);
        }
    }

private:
    struct Timeout : std::exception {};
    void WaitFor(short event) const {
        pollfd wanted{socket_.Descriptor(), event, 0};
        if (poll(&wanted, 1, 5000) <= 0) throw Timeout();
    }

    services::relay::Socket socket_;
    services::relay::MessageReader reader_;
    services::relay::MessageWriter writer_;
};

}  // namespace host
