#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace host {

// HTTP or HTTPS on threads of its own, from its construction to its end. What a stranger can make it hold is bounded:
// the size of a request, the time to send it, the connections of one network.
class HttpServer {
public:
    static constexpr std::size_t kLongestBody = 3 << 20;

    struct Options {
        std::string address = "127.0.0.1";
        int port = 0;                        // 0 picks a free one
        std::string tlsCertificate, tlsKey;  // files; without them it is plain HTTP
    };

    struct Request {
        bool isPost;
        const std::string& path;  // decoded, without its query
        const std::string& body;
        const std::string &peerAddress, &localAddress;
        std::function<std::string(const char* name)> header;  // empty when it is missing
    };
    struct Response {
        int status = 200;
        std::string body, contentType = "application/json";
        std::vector<std::pair<std::string, std::string>> headers;
    };

    struct Handlers {
        std::function<Response(const Request&)> answer;  // never throws
        std::function<Response(int status)> unreadable;  // of a request that did not get that far
    };

    // Throws std::runtime_error when it cannot listen.
    HttpServer(const Options& options, Handlers handlers);
    // Requests that are being answered are finished.
    ~HttpServer();

    const std::string& Url() const { return url_; }

private:
    class Server;
    std::unique_ptr<Server> server_;
    std::string url_;
};

}  // namespace host
