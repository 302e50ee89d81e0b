#pragma once

#include <sys/socket.h>

#include <string>
#include <utility>
#include <vector>

#include "services/RelayFrames.h"

// TCP for the relay and its peers. Nothing here waits, except the lookup of a name.
namespace services::relay {

class SocketError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

struct Address {
    sockaddr_storage storage{};
    socklen_t size = 0;

    // IPv6 first. Empty when there is none.
    static std::vector<Address> OfLiteral(const std::string& host, int port);
    static std::vector<Address> LookUp(const std::string& host, int port);

    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&storage); }
    std::string Host() const;
    int Port() const;
};

// A process may usually have 1024 descriptors unless it asks for more, which a full relay needs.
void RaiseDescriptorLimit();

// Failures are SocketErrors.
class Socket {
public:
    Socket() = default;
    explicit Socket(int descriptor) : descriptor_(descriptor) {}
    Socket(Socket&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    Socket& operator=(Socket other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~Socket();

    static Socket Listen(const Address& address);
    Socket Accept(Address& from) const;  // none when nobody waits
    Address LocalAddress() const;

    static Socket BeginConnect(const Address& address);
    bool IsConnectOver() const;
    void ThrowIfFailed() const;

    // As much as goes now.
    void Send(MessageWriter& writer) const;
    // One piece of what has come; false when nothing has. The end of the stream is an error.
    bool Receive(MessageReader& reader) const;
    void EndSending() const;

    explicit operator bool() const { return descriptor_ >= 0; }
    int Descriptor() const { return descriptor_; }

private:
    int descriptor_ = -1;
};

}  // namespace services::relay
