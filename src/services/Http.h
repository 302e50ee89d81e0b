#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "async/Task.h"
#include "util/OrderedMap.h"

namespace services {

using OptionalText = std::optional<std::string>;

inline constexpr std::string_view kLibraryVersion = "32.4.0";

struct HttpRequest {
    enum class Method { Get, Head, Post };

    Method method = Method::Get;
    std::string url;
    std::vector<std::string> headers;  // "Name: value"; the user agent is added
    std::string body;
    double timeoutSeconds = 10;  // for all of it, on the machine's clock
    bool acceptsCompression = true;
    std::size_t longestAnswer = 32 << 20;  // once inflated
    bool isWaitedFor = true;               // the virtual clock stands still meanwhile
    util::Delegate<void(std::size_t bytesSoFar)> onProgress;
};

struct HttpResponse {
    int StatusCode = 0;
    OptionalText Etag;  // without "W/"
    std::string Data;
};

// Why nobody vouches for a host.
enum class CertificateFault { none, untrusted, expired, notYetValid, otherName };

// All transfers of one player's machine. They go on in the loop's poll and never hold up a frame. Only http and https
// are spoken, certificates are verified, and a redirection is an answer like any other.
//
// One time-out is enough to know that a host is ill: whoever asks it from then on is told at once, until it answers
// again, which this finds out by itself.
class Network : public async::Living {
public:
    Network();
    ~Network() override;

    // Settles in a later frame, with an answer of any status, a NetworkError or, when the answer is too long, an
    // InvalidResponseError.
    async::Task<HttpResponse> Send(HttpRequest request);

    // Of the last connection to that address's host.
    CertificateFault CertificateFaultOf(std::string_view url) const;

    std::string USER_AGENT;
    bool isOffline = false;  // every request fails, as on a machine without a network

private:
    class Transfer;
    struct Host {
        bool isSilent = false;
        CertificateFault certificateFault = CertificateFault::none;
    };

    void Poll();
    void Note(const std::string& url, const Transfer& transfer);
    async::Routine WaitForAnswer(std::string url);

    util::OrderedMap<std::string, Host> hosts_;  // by origin
    void* multi_;
    std::vector<Transfer*> transfers_;  // each lives in the frame of its Send
};

enum class ContentEncoding { ANY, TEXT, JSON };

// Requests with the same headers and time-out. A small value: it may go while its requests are under way.
class VwrHttpRequestFactory {
public:
    explicit VwrHttpRequestFactory(Network& network) : network_(network) {}

    VwrHttpRequestFactory& SetUp(ContentEncoding requestEncoding, ContentEncoding responseEncoding,
                                 bool responseCompression, int timeoutSeconds);
    async::Task<HttpResponse> Get(std::string url, const OptionalText& etag = {}) const;
    async::Task<HttpResponse> Head(std::string url, const OptionalText& etag = {}) const;
    async::Task<HttpResponse> Post(std::string url, std::string data) const;

    ContentEncoding requestEncoding = ContentEncoding::ANY, responseEncoding = ContentEncoding::ANY;
    bool responseCompression = true;
    int timeoutSeconds = 10;

private:
    async::Task<HttpResponse> Send(HttpRequest request, const OptionalText& etag) const;

    async::Weak<Network> network_;
};

// Posts an envelope and gives the answer's body. Refusals come with status 500, so only the others are errors.
class VistaWebRequestConnection {
public:
    VistaWebRequestConnection(Network& network, int timeoutSeconds);
    async::Task<std::string> Call(std::string url, std::string data) const;

private:
    VwrHttpRequestFactory requests_;
};

}  // namespace services
