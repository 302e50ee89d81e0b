/*
 * Runs HTTP requests on one curl multi handle without blocking. Send builds a Transfer in its own
 * coroutine frame, Poll drives the running transfers and marks the finished ones, and the
 * coroutine then wakes and turns the outcome into a response or an exception. What a transfer
 * shows about its host is kept by origin and shared: a time-out marks the host silent, further
 * requests to it fail without a transfer, and a background routine asks until it answers. The
 * factory and the connection at the end shape requests and read answers on top of Send.
 */
#include "services/Http.h"

#include <curl/curl.h>
#include <openssl/x509_vfy.h>

#include <algorithm>
#include <chrono>
#include <memory>

#include "async/Loop.h"
#include "services/Errors.h"
#include "services/Url.h"
#include "util/Log.h"

namespace services {
namespace {

using async::Routine;
using async::Task;
using Clock = std::chrono::steady_clock;

// The added colon closes the host name: an origin ending in "://localhost" matches just as one
// with a port does, while "://localhost.example" does not.
bool IsLoopback(std::string_view url) {
    const std::string origin = Origin(url).value_or("") + ":";
    return origin.find("://127.0.0.1:") != origin.npos || origin.find("://localhost:") != origin.npos ||
           origin.find("://[::1]:") != origin.npos;
}

// The key into hosts_. URLs without an origin all get the same fallback key and so share one
// entry.
std::string HostOf(std::string_view url) { return Origin(url).value_or(""); }

// A header without a value keeps the library from sending its own.
std::string EncodingHeader(std::string name, ContentEncoding encoding) {
    if (encoding == ContentEncoding::ANY) return name + ":";
    return name + (encoding == ContentEncoding::TEXT ? ": text/plain" : ": application/json");
}

// Status 404 becomes the error "status 404", and 0, which curl gives when no status arrived,
// becomes "unknown". The URL is taken by value because the coroutine outlives the call.
Task<std::string> BodyOf(std::string url, Task<HttpResponse> request) {
    HttpResponse response = co_await request;
    if (response.StatusCode == 200 || response.StatusCode == 500) co_return std::move(response.Data);
    throw NetworkError(url, response.StatusCode == 0 ? "unknown" : "status " + std::to_string(response.StatusCode));
}

}  // namespace

// One curl easy handle with the buffers it writes to. Both curl and transfers_ keep this object's
// address, so it must stay where it was built.
class Network::Transfer {
public:
    Transfer(Network& network, HttpRequest request)
        : network_(network), request_(std::move(request)), began_(Clock::now()) {
        if (request_.isWaitedFor) busy_.emplace();
        SetOptions();
        curl_multi_add_handle(network_.multi_, Handle());
        network_.transfers_.push_back(this);
    }
    ~Transfer() {
        // Runs before the members are destroyed, so the handle has left the multi handle by the
        // time easy_ cleans it up, as curl demands.
        std::erase(network_.transfers_, this);
        curl_multi_remove_handle(network_.multi_, Handle());
    }

    CURL* Handle() const { return easy_.get(); }
    bool IsDone() const { return isDone_; }
    bool HasTimedOut() const { return result_ == CURLE_OPERATION_TIMEDOUT; }
    void End(CURLcode result) {
        result_ = result;
        isDone_ = true;
        busy_.reset();
    }
    void EndIfLate() {
        // Leaves a finished transfer alone, so a late check cannot turn its result into a
        // time-out. The time counts from construction.
        if (!IsDone() && Clock::now() - began_ >= std::chrono::duration<double>(request_.timeoutSeconds))
            End(CURLE_OPERATION_TIMEDOUT);
    }

    HttpResponse TakeResponse() {
        const std::string& url = request_.url;
        // Must come first: OnBytes aborts an overlong answer, which curl reports as a write error,
        // and the next checks would take that for network trouble.
        if (isTooLong_) throw InvalidResponseError(url, "the answer is too long");
        if (HasTimedOut()) throw NetworkError(url, "Timeout");
        if (result_ != CURLE_OK) throw NetworkError(url, "(0) " + Trouble());
        long status = 0;
        curl_easy_getinfo(Handle(), CURLINFO_RESPONSE_CODE, &status);
        // Moves the body out, so the response can be taken only once.
        return {static_cast<int>(status), Etag(), std::move(body_)};
    }

    std::string Trouble() const { return trouble_[0] ? trouble_ : curl_easy_strerror(result_); }

    CertificateFault GetCertificateFault() const {
        // Any other failure says nothing about the certificate.
        if (result_ != CURLE_PEER_FAILED_VERIFICATION) return CertificateFault::none;
        long fault = X509_V_OK;
        curl_easy_getinfo(Handle(), CURLINFO_SSL_VERIFYRESULT, &fault);
        switch (fault) {
            case X509_V_OK:
            case X509_V_ERR_UNSPECIFIED: return CertificateFault::otherName;  // the library looks at the name itself
            case X509_V_ERR_CERT_HAS_EXPIRED: return CertificateFault::expired;
            case X509_V_ERR_CERT_NOT_YET_VALID: return CertificateFault::notYetValid;
            default: return CertificateFault::untrusted;
        }
    }

private:
    // curl_easy_setopt is variadic and converts nothing, so callers must pass the exact type, such
    // as 1L and not 1.
    template <class Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(Handle(), option, value);
    }

    void SetOptions() {
        Set(CURLOPT_URL, request_.url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_USERAGENT, network_.USER_AGENT.c_str());
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);  // or giving up on a name that is being resolved would wait for the resolver
        Set(CURLOPT_WRITEFUNCTION, OnBytes);
        Set(CURLOPT_WRITEDATA, this);
        Set(CURLOPT_ERRORBUFFER, trouble_);
        if (IsLoopback(request_.url)) Set(CURLOPT_PROXY, "");
        if (request_.acceptsCompression) Set(CURLOPT_ACCEPT_ENCODING, "gzip");
        if (request_.method == HttpRequest::Method::Head) Set(CURLOPT_NOBODY, 1L);
        if (request_.method == HttpRequest::Method::Post) {
            // Without a size curl would measure the body up to its first zero byte. It does not
            // copy the body either, so request_.body must stay unchanged while the transfer runs.
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.body.size()));
            Set(CURLOPT_POSTFIELDS, request_.body.data());
            // Stops curl from announcing a large body with "Expect: 100-continue" and waiting for
            // the host's consent.
            request_.headers.push_back("Expect:");
        }
        // Appending returns the list's head, so the pointer gives up the list for the call and
        // takes the result back.
        for (const std::string& header : request_.headers) {
            // An entity tag comes from a file: with a line break in it, it would be further headers.
            if (header.find_first_of("\r\n") == header.npos)
                headers_.reset(curl_slist_append(headers_.release(), header.c_str()));
        }
        Set(CURLOPT_HTTPHEADER, headers_.get());
    }

    // Counts bytes after curl has inflated them. With the default limit of 33554432, a body of
    // 33554000 bytes and a chunk of 1000 would make 33555000: the chunk is dropped and the
    // transfer aborted. Exactly the limit still passes.
    static std::size_t OnBytes(char* bytes, std::size_t, std::size_t count, void* context) {
        Transfer& self = *static_cast<Transfer*>(context);
        self.isTooLong_ |= self.body_.size() + count > self.request_.longestAnswer;
        if (self.isTooLong_) return CURL_WRITEFUNC_ERROR;
        self.body_.append(bytes, count);
        // Runs inside curl_multi_perform, which must not be re-entered: a handler must not start
        // or drop a transfer.
        if (self.request_.onProgress) self.request_.onProgress(self.body_.size());
        return count;
    }

    // Turns W/"abc" into "abc" with its quotes kept. A missing header gives no value, which
    // differs from an empty tag.
    OptionalText Etag() const {
        curl_header* header = nullptr;
        if (curl_easy_header(Handle(), "etag", 0, CURLH_HEADER, -1, &header) != CURLHE_OK) return std::nullopt;
        const std::string_view etag = header->value;
        return std::string(etag.starts_with("W/") ? etag.substr(2) : etag);
    }

    Network& network_;
    HttpRequest request_;
    Clock::time_point began_;
    // Declared before easy_ and so destroyed after it: curl keeps a pointer to this list and makes
    // no copy.
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers_{nullptr, curl_slist_free_all};
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy_{curl_easy_init(), curl_easy_cleanup};
    // Held from construction until End, and only for requests that are waited for.
    std::optional<async::Loop::Busy> busy_;
    bool isDone_ = false;
    CURLcode result_ = CURLE_OK;
    char trouble_[CURL_ERROR_SIZE] = "";
    std::string body_;
    bool isTooLong_ = false;
};

Network::Network() : USER_AGENT("Zelk-Vista-" + std::string(kLibraryVersion)) {
    // A static local, so curl's global set-up runs once however many Networks are made.
    [[maybe_unused]] static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
}

Network::~Network() {
    Die();  // ends the transfers
    // Has to follow Die, because each Transfer's destructor still uses the multi handle.
    curl_multi_cleanup(multi_);
}

Task<HttpResponse> Network::Send(HttpRequest request) {
    const std::string url = request.url;
    const Host* host = hosts_.Find(HostOf(url));
    if (isOffline || (host && host->isSilent)) {
        // Puts the failure off by a frame, so that it never arrives within the call itself.
        co_await async::NextFrame();
        throw NetworkError(url, isOffline ? "(0) no network" : "Timeout");
    }
    Listen(async::Loop::Current().onPoll, &Network::Poll);
    // Lives in the coroutine frame: its address holds across the wait, and destroying the
    // coroutine cancels the request.
    Transfer transfer(*this, std::move(request));
    // Answers that arrive between two frames are handed on in the order of their requests, so scripted runs repeat.
    co_await async::Until([&transfer] { return transfer.IsDone(); });
    // Must precede TakeResponse, which throws for the very failures that are to be noted.
    Note(url, transfer);
    co_return transfer.TakeResponse();
}

void Network::Note(const std::string& url, const Transfer& transfer) {
    Host& host = hosts_[HostOf(url)];
    const CertificateFault fault = transfer.GetCertificateFault();
    // Warns only on a change. The results expired, expired, fine, expired give two warnings, since
    // the good one stores none in between.
    if (std::exchange(host.certificateFault, fault) != fault && fault != CertificateFault::none)
        util::LogWarning("The certificate of " + HostOf(url) + " is refused: " + transfer.Trouble());
    // Only the first time-out finds the mark unset, so several requests that time out together
    // start one routine.
    if (transfer.HasTimedOut() && !std::exchange(host.isSilent, true)) StartRoutine(WaitForAnswer(url));
}

// Asks until the host gives any answer, even a refusal. Meanwhile all other requests to it fail at once, so nobody has
// to wait.
Routine Network::WaitForAnswer(std::string url) {
    util::LogWarning(HostOf(url) + " does not answer. The game goes on without it.");
    for (bool isSilent = true; isSilent;) {
        // Built directly, since Send would refuse a host that is marked silent. It also bypasses
        // Note, so the certificate fault stays as it was.
        Transfer question(*this,
                          {.method = HttpRequest::Method::Head, .url = url, .timeoutSeconds = 5, .isWaitedFor = false});
        co_await async::Until([&question] { return question.IsDone(); });
        // A refused connection or a bad certificate counts as an answer too; only a time-out leads
        // to another round.
        isSilent = question.HasTimedOut();
    }
    util::LogInformation(HostOf(url) + " can be asked again");
    hosts_[HostOf(url)].isSilent = false;
}

// A host that was never asked gives none as well.
CertificateFault Network::CertificateFaultOf(std::string_view url) const {
    const Host* host = hosts_.Find(HostOf(url));
    return host ? host->certificateFault : CertificateFault::none;
}

void Network::Poll() {
    if (transfers_.empty()) return;
    int count = 0;
    curl_multi_perform(multi_, &count);
    while (const CURLMsg* message = curl_multi_info_read(multi_, &count)) {
        const auto transfer = std::ranges::find(transfers_, message->easy_handle, &Transfer::Handle);
        // End leaves transfers_ as it is; a transfer leaves the list only in its destructor.
        if (transfer != transfers_.end() && message->msg == CURLMSG_DONE) (*transfer)->End(message->data.result);
    }
    // Comes after curl's messages, so an answer completed in this poll wins over a time-out that
    // falls due in it.
    for (Transfer* transfer : transfers_) transfer->EndIfLate();
}

VwrHttpRequestFactory& VwrHttpRequestFactory::SetUp(ContentEncoding request, ContentEncoding response, bool compression,
                                                    int timeout) {
    // These are read as each request is made, so a change does not touch those under way.
    requestEncoding = request;
    responseEncoding = response;
    responseCompression = compression;
    timeoutSeconds = timeout;
    return *this;
}

Task<HttpResponse> VwrHttpRequestFactory::Get(std::string url, const OptionalText& etag) const {
    // The fields are filled by position, so this depends on the order of HttpRequest's members.
    return Send({HttpRequest::Method::Get, std::move(url), {EncodingHeader("Accept", responseEncoding)}}, etag);
}

Task<HttpResponse> VwrHttpRequestFactory::Head(std::string url, const OptionalText& etag) const {
    return Send({HttpRequest::Method::Head, std::move(url), {EncodingHeader("Accept", ContentEncoding::ANY)}}, etag);
}

Task<HttpResponse> VwrHttpRequestFactory::Post(std::string url, std::string data) const {
    std::vector headers{EncodingHeader("Content-Type", requestEncoding), EncodingHeader("Accept", responseEncoding)};
    return Send({HttpRequest::Method::Post, std::move(url), std::move(headers), std::move(data)}, std::nullopt);
}

Task<HttpResponse> VwrHttpRequestFactory::Send(HttpRequest request, const OptionalText& etag) const {
    // Returns a rejected task, so the caller meets this error where it awaits, as with any other
    // failure.
    if (!network_) return Task<HttpResponse>::Rejected(NetworkError(request.url, "(0) no network"));
    // If the tag still matches, the host can answer 304, which comes back as an ordinary response.
    if (etag) request.headers.insert(request.headers.begin(), "If-None-Match: " + *etag);
    request.timeoutSeconds = timeoutSeconds;
    request.acceptsCompression = responseCompression;
    return network_->Send(std::move(request));
}

VistaWebRequestConnection::VistaWebRequestConnection(Network& network, int timeoutSeconds) : requests_(network) {
    requests_.SetUp(ContentEncoding::JSON, ContentEncoding::JSON, true, timeoutSeconds);
}

Task<std::string> VistaWebRequestConnection::Call(std::string url, std::string data) const {
    // The URL is copied for both: arguments have no fixed order of evaluation, so moving it into
    // one could leave the other empty.
    return BodyOf(url, requests_.Post(url, std::move(data)));
}

}  // namespace services
