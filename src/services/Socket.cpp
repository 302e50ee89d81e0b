/*
 * Wraps non-blocking TCP sockets, so a caller waits for readiness itself and then tries again. A
 * listener comes from Listen and hands out peers through Accept; an outgoing connection goes from
 * BeginConnect through IsConnectOver to ThrowIfFailed. After that, Send takes bytes from a
 * MessageWriter and Receive feeds a MessageReader.
 */
#include "services/Socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <system_error>

namespace services::relay {
namespace {

// errno is read at the call, so nothing that may change it can stand between the failed call and
// this one.
[[noreturn]] void Fail(const std::string& what, int error = errno) {
    throw SocketError(what + ": " + std::generic_category().message(error));
}

bool WouldWait() { return errno == EAGAIN || errno == EINTR; }

void SwitchOn(const Socket& socket, int level, int option) {
    const int on = 1;
    setsockopt(socket.Descriptor(), level, option, &on, sizeof on);
}

Socket Open(const Address& address) {
    // The flags are set as the socket is made, so a program that another thread starts meanwhile
    // cannot inherit it.
    Socket opened(socket(address.storage.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    if (!opened) Fail("No socket");
    SwitchOn(opened, IPPROTO_TCP, TCP_NODELAY);  // those that a listener accepts inherit it
    return opened;
}

std::vector<Address> Resolve(const std::string& host, int port, int flags) {
    const addrinfo wanted{.ai_flags = flags | AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    std::vector<Address> addresses;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0) return addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        Address& address = addresses.emplace_back(Address{.size = entry->ai_addrlen});
        std::memcpy(&address.storage, entry->ai_addr, entry->ai_addrlen);
    }
    freeaddrinfo(found);
    // Stable, so that each family keeps the resolver's order.
    std::ranges::stable_partition(addresses, [](const Address& one) { return one.storage.ss_family == AF_INET6; });
    return addresses;
}

}  // namespace

std::vector<Address> Address::OfLiteral(const std::string& host, int port) {
    return Resolve(host, port, AI_NUMERICHOST);
}

std::vector<Address> Address::LookUp(const std::string& host, int port) { return Resolve(host, port, 0); }

std::string Address::Host() const {
    char text[NI_MAXHOST] = "";
    getnameinfo(Get(), size, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

int Address::Port() const {
    // stoi needs a number even if getnameinfo writes none.
    char text[NI_MAXSERV] = "0";
    getnameinfo(Get(), size, nullptr, 0, text, sizeof text, NI_NUMERICSERV);
    return std::stoi(text);
}

void RaiseDescriptorLimit() {
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

Socket::~Socket() {
    if (descriptor_ >= 0) close(descriptor_);
}

Socket Socket::Listen(const Address& address) {
    // Built ahead, because making it after a failure could overwrite errno.
    const std::string failure = "Cannot listen on " + address.Host() + " port " + std::to_string(address.Port());
    Socket listener = Open(address);
    // Has to come before bind. Without it, a restart can fail while old connections linger on the
    // port.
    SwitchOn(listener, SOL_SOCKET, SO_REUSEADDR);
    if (bind(listener.descriptor_, address.Get(), address.size) != 0 || listen(listener.descriptor_, SOMAXCONN) != 0)
        Fail(failure);
    return listener;
}

Socket Socket::Accept(Address& from) const {
    from.size = sizeof from.storage;
    Socket accepted(
        accept4(descriptor_, reinterpret_cast<sockaddr*>(&from.storage), &from.size, SOCK_NONBLOCK | SOCK_CLOEXEC));
    // A peer that gave up before it was accepted is no failure of the listener: the result is then
    // an empty socket, as when nobody waits.
    if (!accepted && !WouldWait() && errno != ECONNABORTED) Fail("Cannot accept a connection");
    return accepted;
}

Address Socket::LocalAddress() const {
    Address address{.size = sizeof address.storage};
    getsockname(descriptor_, reinterpret_cast<sockaddr*>(&address.storage), &address.size);
    return address;
}

Socket Socket::BeginConnect(const Address& address) {
    Socket connecting = Open(address);
    if (connect(connecting.descriptor_, address.Get(), address.size) != 0 && errno != EINPROGRESS)
        Fail("Cannot reach the relay");
    return connecting;
}

bool Socket::IsConnectOver() const {
    // A failed attempt counts as over too, so ThrowIfFailed has to follow.
    pollfd writable{descriptor_, POLLOUT, 0};
    return poll(&writable, 1, 0) > 0;
}

void Socket::ThrowIfFailed() const {
    int error = 0;
    socklen_t size = sizeof error;
    // The result arrives in `error` and not in errno, and reading it clears it.
    getsockopt(descriptor_, SOL_SOCKET, SO_ERROR, &error, &size);
    if (error != 0) Fail("Cannot reach the relay", error);
}

void Socket::Send(MessageWriter& writer) const {
    const std::string_view bytes = writer.Waiting();
    if (bytes.empty()) return;
    // Without MSG_NOSIGNAL a closed connection would raise SIGPIPE, which by default ends the
    // process. After a partial send the rest stays in the writer for the next call.
    const ssize_t sent = send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent >= 0) writer.Drop(sent);
    else if (!WouldWait()) Fail("The connection broke");
}

bool Socket::Receive(MessageReader& reader) const {
    char piece[64 << 10];
    const ssize_t size = recv(descriptor_, piece, sizeof piece, 0);
    if (size == 0) throw SocketError("The connection was closed");
    // A piece may hold several frames or part of one, so the reader is to be asked until it gives
    // nothing.
    if (size > 0) reader.Add({piece, static_cast<std::size_t>(size)});
    else if (!WouldWait()) Fail("The connection broke");
    return size > 0;
}

// The peer sees the end of the stream after the bytes already sent, while this side can still
// receive.
void Socket::EndSending() const { shutdown(descriptor_, SHUT_WR); }

}  // namespace services::relay
