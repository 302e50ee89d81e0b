/*
 * Speaks just enough HTTP/1.1 over a blocking socket to put one request after another to the host.
 * The constructor connects, Call passes the data through the authority on the way out and back,
 * and Post can also be used alone for a body that was never authorised. Post reads one whole
 * answer before it returns, which leaves the connection ready for the next request, so calls on
 * one object must not overlap.
 */
#pragma once

#include <netinet/in.h>
#include <unistd.h>

#include <stdexcept>

#include "services/Authority.h"
#include "services/Socket.h"

namespace host {

// One connection to the host's http, which waits for each answer. The game's client lives on one thread; this one may
// be on any.
class RawCaller {
public:
    explicit RawCaller(services::Authority authority) : authority_(std::move(authority)) {
        const std::string& url = authority_.Host;
        const std::size_t colon = url.rfind(':'), begin = url.find("//") + 2;
        const auto address =
            services::relay::Address::LookUp(url.substr(begin, colon - begin), std::stoi(url.substr(colon + 1))).at(0);
        socket_ = socket(address.storage.ss_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (connect(socket_, address.Get(), address.size) != 0) throw std::runtime_error("the host is not there");
    }
    // Leaves -1 behind, so that only the new owner closes the descriptor.
    RawCaller(RawCaller&& other) noexcept
        : authority_(std::move(other.authority_)), socket_(std::exchange(other.socket_, -1)) {}
    ~RawCaller() {
        if (socket_ >= 0) close(socket_);
    }

    // The data of the answer. A refusal is a services::InvalidRequestError.
    std::string Call(const std::string& path, const std::string& data) {
        return authority_.Open(path, Post(path, authority_.Authorise(data)));
    }
    // What comes back for a body, whatever that is.
    std::string Post(const std::string& path, const std::string& body) {
        const std::string request =
            "POST " + path + " HTTP/1.1\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
        for (std::size_t sent = 0; sent < request.size();) {
            // MSG_NOSIGNAL turns a closed connection into an error return, where SIGPIPE would end
            // the whole test process. One send may take only part of the request, hence the loop.
            const ssize_t count = send(socket_, request.data() + sent, request.size() - sent, MSG_NOSIGNAL);
            if (count <= 0) throw std::runtime_error("the host hung up");
            sent += count;
        }
        std::string answer;
        while (!IsWhole(answer)) {
            char buffer[16384];
            const ssize_t count = recv(socket_, buffer, sizeof buffer, 0);
            if (count <= 0) throw std::runtime_error("the host hung up");
            answer.append(buffer, count);
        }
        return answer.substr(answer.find("\r\n\r\n") + 4);
    }

private:
    static bool IsWhole(const std::string& answer) {
        const std::size_t headEnd = answer.find("\r\n\r\n");
        if (headEnd == answer.npos) return false;
        // std::size counts the terminating zero too, so this skips 16 characters, the 15 of the
        // name with its colon and the space behind it.
        const std::size_t length =
            std::stoul(answer.substr(answer.find("Content-Length:") + std::size("Content-Length:")));
        // With the head ending at 40 and a length of 12, the answer is whole from 56 bytes on.
        return answer.size() >= headEnd + 4 + length;
    }

    services::Authority authority_;
    int socket_;
};

}  // namespace host
