/*
 * Puts bounds of its own around the library's server. Each accepted socket becomes a job of Pool,
 * whose thread runs process_and_close_socket; that reads requests one after another through a
 * BoundedStream, which has a budget of bytes and a deadline, and passes them to the handlers that
 * the constructor registered. The pool and the streams share a Waiting: its count of connections
 * rises when a job is queued and falls when it is done, and tells streams that wait when to give
 * up their threads. At the end an eventfd wakes them all.
 */
#include "host/HttpServer.h"

#include <fcntl.h>
#include <fmt/core.h>
#include <httplib.h>
#include <poll.h>
#include <sys/eventfd.h>

#include <cstring>
#include <set>

#include "host/Call.h"
#include "util/Scope.h"

namespace host {
namespace {

using namespace std::chrono_literals;
using Time = std::chrono::steady_clock;

constexpr int kThreads = 96;  // a connection has one to itself
constexpr int kMostConnectionsOfNetwork = 24;
// In bytes: 16 << 10 is 16,384 for a head.
constexpr std::size_t kLongestHead = 16 << 10, kLongestPath = 512;
constexpr auto kTimeForRequest = 15s, kTimeForAnswer = 120s, kLongestIdle = 30s;
constexpr auto kUndisturbed = 1s;  // so long no request has to give way

// Takes the oldest error that OpenSSL has queued for this thread. Its text is null when the queue
// is empty or has no words for the code, hence the fallback.
std::runtime_error TlsError(const std::string& file) {
    const char* reason = ERR_reason_error_string(ERR_get_error());
    return std::runtime_error(fmt::format("{}: {}", file, reason ? reason : "it cannot be read"));
}

// Null stands for plain HTTP, and the streams choose between TLS and bare socket calls by it.
std::shared_ptr<SSL_CTX> MakeTls(const HttpServer::Options& options) {
    if (options.tlsCertificate.empty()) return nullptr;
    const std::shared_ptr<SSL_CTX> tls(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    SSL_CTX_set_min_proto_version(tls.get(), TLS1_2_VERSION);
    if (SSL_CTX_use_certificate_chain_file(tls.get(), options.tlsCertificate.c_str()) != 1)
        throw TlsError(options.tlsCertificate);
    // The certificate has to be loaded by now, since the key is checked against it. A pair that
    // does not match is reported with the name of the key's file.
    if (SSL_CTX_use_PrivateKey_file(tls.get(), options.tlsKey.c_str(), SSL_FILETYPE_PEM) != 1 ||
        SSL_CTX_check_private_key(tls.get()) != 1)
        throw TlsError(options.tlsKey);
    return tls;
}

// A literal. An IPv4 peer of an IPv6 socket is given as IPv4.
std::string AddressOf(int socket, decltype(getpeername) ask) {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    char text[NI_MAXHOST] = "";
    if (ask(socket, reinterpret_cast<sockaddr*>(&address), &size) == 0)
        getnameinfo(reinterpret_cast<sockaddr*>(&address), size, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    // The prefix is seven characters long, so text + 7 is the dotted part. If the socket could not
    // be asked, the text is still empty and so is the result.
    return std::string_view(text).starts_with("::ffff:") && std::strchr(text, '.') ? text + 7 : text;
}

// The threads that wait for their client. If others wait for a thread, as many of these give up theirs: those of idle
// connections first, then those whose requests have been unfinished longest.
class Waiting {
public:
    using Since = std::multiset<Time::time_point>;

    // The iterator is the caller's ticket for Leave and HasToGo. It stays valid while others enter
    // and leave, and a multiset lets many have the same time, as idle connections do.
    Since::iterator Enter(Time::time_point requestBegan) {
        const std::lock_guard lock(mutex_);
        return since_.insert(requestBegan);
    }
    void Leave(Since::iterator place) {
        const std::lock_guard lock(mutex_);
        since_.erase(place);
    }
    bool HasToGo(Since::iterator place) {
        // Read without the lock, as the count is atomic and an entry's time does not change. An
        // idle connection has the clock's zero as its time, so the second of grace is for begun
        // requests.
        if (connections <= kThreads || Time::now() - *place < kUndisturbed) return false;
        const std::lock_guard lock(mutex_);
        // With 100 connections for 96 threads, 100 - 96 = 4, so the places at distance 0 to 3 from
        // the front have to go and the fifth may stay.
        return std::distance(since_.begin(), place) < connections - kThreads;
    }

    // Pool holds a reference to this and does the counting.
    std::atomic<int> connections = 0;  // all that there are, also those without a thread

private:
    std::mutex mutex_;
    Since since_;
};

// The library's own streams read a request for as long as it goes on. This one has a budget of bytes and of time.
class BoundedStream final : public httplib::Stream {
public:
    // Takes over the socket, which the destructor closes.
    BoundedStream(int socket, SSL_CTX* tls, int stopSignal, Waiting& waiting)
        : socket_(socket),
          stopSignal_(stopSignal),
          waiting_(waiting),
          peer_(AddressOf(socket, getpeername)),
          local_(AddressOf(socket, getsockname)) {
        // Without this a read or write could block in the kernel, where neither the deadline nor
        // the stop signal is looked at.
        fcntl(socket_, F_SETFL, fcntl(socket_, F_GETFL) | O_NONBLOCK);
        if (tls) {
            tls_ = SSL_new(tls);
            SSL_set_fd(tls_, socket_);
            // The handshake is not done here but within the first read, so it falls under the
            // deadline of the first request.
            SSL_set_accept_state(tls_);
        }
    }
    ~BoundedStream() override {
        // OpenSSL forbids a shutdown after a fatal error on the connection. SSL_free takes null,
        // so plain HTTP needs no case of its own.
        if (tls_ && !hasFailed_) SSL_shutdown(tls_);
        SSL_free(tls_);
        close(socket_);
    }

    const std::string& Peer() const { return peer_; }
    bool HasFailed() const { return hasFailed_; }
    // Replaces what is left of the budget and does not add to it: the head has its own, and the
    // body gets another once the head is read.
    void Allow(std::size_t bytes) { budget_ = bytes; }
    void SetDeadline(Time::duration fromNow) { deadline_ = Time::now() + fromNow; }
    void BeginRequest() {
        requestBegan_ = Time::now();
        Allow(kLongestHead);
        SetDeadline(kTimeForRequest);
    }
    bool AwaitRequest() {
        // The clock's zero sorts before any request that has begun, which puts idle connections
        // first in Waiting.
        requestBegan_ = {};
        SetDeadline(kLongestIdle);
        // Bytes that are already in the buffer or within OpenSSL have left the socket, so poll
        // would not report them and a request sent early would lie there until the deadline.
        return !unread_.empty() || (tls_ && SSL_has_pending(tls_)) || Await(POLLIN);
    }

    ssize_t read(char* into, std::size_t size) override {
        if (unread_.empty() && budget_ > 0) {
            const ssize_t count = Transfer(POLLIN, [&] {
                return tls_ ? SSL_read(tls_, buffer_, sizeof buffer_) : recv(socket_, buffer_, sizeof buffer_, 0);
            });
            if (count > 0) unread_ = {buffer_, static_cast<std::size_t>(count)};
        }
        // Hands out no more than the budget: with 10 left and 16 unread the caller gets 10, and
        // the next call gets -1. Bytes count when they are handed out, not when they arrive.
        size = unread_.copy(into, std::min(size, budget_));
        unread_.remove_prefix(size);
        budget_ -= size;
        // Stays set, so that AnswerOne does not use the connection for another request after an
        // end, a timeout or a spent budget.
        hasFailed_ |= size == 0;
        return size > 0 ? static_cast<ssize_t>(size) : -1;
    }

    ssize_t write(const char* bytes, std::size_t size) override {
        for (std::size_t sent = 0; sent < size;) {
            // SSL_write takes an int, hence pieces of at most 1 MiB. `sent` moves only after a
            // success, so a repeated try has the same bytes and length, as OpenSSL demands.
            const int piece = static_cast<int>(std::min<std::size_t>(size - sent, 1 << 20));
            const ssize_t count = Transfer(POLLOUT, [&] {
                return tls_ ? SSL_write(tls_, bytes + sent, piece) : send(socket_, bytes + sent, piece, MSG_NOSIGNAL);
            });
            hasFailed_ |= count <= 0;
            if (count <= 0) return -1;
            sent += count;
        }
        return static_cast<ssize_t>(size);
    }

    // The waiting is done within read and write, so the library need not wait before it calls
    // them.
    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    void get_remote_ip_and_port(std::string& ip, int&) const override { ip = peer_; }
    void get_local_ip_and_port(std::string& ip, int&) const override { ip = local_; }
    socket_t socket() const override { return socket_; }

private:
    // False at the deadline, when the server stops, and when others need the thread.
    bool Await(short events) const {
        // The place has to be given back on every way out, or HasToGo would count a thread that no
        // longer waits.
        const auto place = waiting_.Enter(requestBegan_);
        const util::OnScopeExit leave([&] { waiting_.Leave(place); });
        // Nothing reads the eventfd, so once written it stays readable and ends the wait of every
        // stream.
        pollfd files[] = {{socket_, events, 0}, {stopSignal_, POLLIN, 0}};
        while (Time::now() < deadline_ && !waiting_.HasToGo(place)) {
            // Waits in slices of 100 ms, because the deadline and the need of others are looked at
            // between them. The stop signal wins even if the socket is ready too.
            if (poll(files, 2, 100) > 0) return files[1].revents == 0;
        }
        return false;
    }

    // Tries until some bytes have moved, or never will.
    template <class Attempt>
    ssize_t Transfer(short events, Attempt attempt) {
        while (true) {
            // SSL_get_error also looks at this thread's error queue, where an old entry would make
            // a mere wait look like a failure.
            if (tls_) ERR_clear_error();
            const ssize_t count = attempt();
            if (count > 0) return count;
            if (tls_) {
                const int error = SSL_get_error(tls_, static_cast<int>(count));
                if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE) return -1;
                // TLS may have to send in order to read, or the reverse, so what to wait for comes
                // from OpenSSL and not from the caller.
                events = error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT;
            } else if (count == 0 || (errno != EAGAIN && errno != EINTR)) {
                return -1;
            }
            if (!Await(events)) return -1;
        }
    }

    int socket_, stopSignal_;
    Waiting& waiting_;
    SSL* tls_ = nullptr;
    std::string peer_, local_;
    char buffer_[16384];
    // A view into buffer_, which is refilled only when this is empty.
    std::string_view unread_;
    std::size_t budget_ = 0;
    Time::time_point deadline_, requestBegan_;
    bool hasFailed_ = false;
};

// Takes out what would have the library inflate, take apart or multiply something for a stranger.
void Simplify(httplib::Request& request) {
    // Has to be read before the loop erases the header. Only gzip is put back, and only for GET.
    const bool takesGzip = request.get_header_value("Accept-Encoding").find("gzip") != std::string::npos;
    for (const char* name : {"Content-Type", "Content-Encoding", "Accept-Encoding"}) request.headers.erase(name);
    if (takesGzip && request.method == "GET") request.set_header("Accept-Encoding", "gzip");
    // Without a length the library would read the body until the connection ends.
    if (!request.has_header("Content-Length")) request.set_header("Content-Length", "0");
    request.ranges.clear();
    if (request.path.size() > kLongestPath) request.path = "/";
}

void Fill(httplib::Response& response, HttpServer::Response answer) {
    response.status = answer.status;
    response.body = std::move(answer.body);
    response.set_header("Content-Type", answer.contentType);
    for (const auto& [name, value] : answer.headers) response.set_header(name, value);
}

}  // namespace

class HttpServer::Server final : public httplib::Server {
public:
    Server(const HttpServer::Options& options, HttpServer::Handlers handlers) : tls_(MakeTls(options)) {
        const auto answer = [answer = handlers.answer](const httplib::Request& request, httplib::Response& response) {
            Fill(response,
                 answer({request.method == "POST", request.path, request.body, request.remote_addr, request.local_addr,
                         [&](const char* name) { return request.get_header_value(name); }}));
        };
        Get(".*", answer);
        Post(".*", answer);
        // The library calls this for error statuses. An answer that brought its own body is left
        // as it is.
        set_error_handler([unreadable = handlers.unreadable](const httplib::Request&, httplib::Response& response) {
            if (response.body.empty()) Fill(response, unreadable(response.status));
        });
        set_payload_max_length(kLongestBody);
        set_tcp_nodelay(true);
        // The library's default lets a second host take the same port, and half of the requests.
        set_socket_options([](socket_t socket) {
            const int yes = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        });
        // The library makes the pool when it starts to listen and deletes it before the listening
        // thread ends, so the count outlives it.
        new_task_queue = [this] { return new Pool(waiting_.connections); };
    }

    ~Server() override {
        if (listener_.joinable()) {
            // The signal goes first, so that waiting streams let go of their threads. The join
            // returns once the pool's threads have ended, and only then may the descriptor that
            // they poll be closed. If Start threw, there is no thread to stop.
            eventfd_write(stopSignal_, 1);
            stop();
            listener_.join();
        }
        close(stopSignal_);
    }

    // The port.
    int Start(const std::string& address, int port) {
        const int bound = port == 0 ? bind_to_any_port(address) : bind_to_port(address, port) ? port : -1;
        if (bound < 0) throw std::runtime_error(fmt::format("cannot listen on {} port {}", address, port));
        ::listen(svr_sock_, SOMAXCONN);  // the library lets only five wait
        listener_ = std::thread([this] { listen_after_bind(); });
        while (!is_running()) std::this_thread::sleep_for(100us);  // or stop() would do nothing
        return bound;
    }

private:
    // Starts a thread only when all that it has are taken, so a host for one player has a handful.
    class Pool final : public httplib::TaskQueue {
    public:
        explicit Pool(std::atomic<int>& jobs) : unfinished_(jobs) {}

        void enqueue(std::function<void()> job) override {
            const std::lock_guard lock(mutex_);
            waiting_.push_back(std::move(job));
            // The new job is counted before the comparison: with three threads and two busy, 3 > 3
            // is false and the idle one takes it; with all three busy, 4 > 3 starts a fourth.
            // Beyond 96 the job waits, and the count makes a waiting stream give way.
            if (++unfinished_ > std::ssize(threads_) && threads_.size() < kThreads)
                threads_.emplace_back([this] { Work(); });
            changed_.notify_one();
        }

        void shutdown() override {
            std::unique_lock lock(mutex_);
            isEnding_ = true;
            // The workers need this mutex to wake and finish, so it must be free before the join.
            lock.unlock();
            changed_.notify_all();
            for (std::thread& thread : threads_) thread.join();
        }

    private:
        void Work() {
            while (true) {
                std::unique_lock lock(mutex_);
                changed_.wait(lock, [&] { return isEnding_ || !waiting_.empty(); });
                // Ends on an empty queue, not on isEnding_ alone: jobs still queued have to run,
                // because each one closes its socket.
                if (waiting_.empty()) return;
                const std::function<void()> job = std::move(waiting_.front());
                waiting_.pop_front();
                lock.unlock();
                job();
                --unfinished_;
            }
        }

        std::atomic<int>& unfinished_;
        std::mutex mutex_;
        std::condition_variable changed_;
        std::list<std::function<void()>> waiting_;
        std::vector<std::thread> threads_;
        bool isEnding_ = false;
    };

    bool process_and_close_socket(socket_t socket) override {
        BoundedStream stream(socket, tls_.get(), stopSignal_, waiting_);
        const std::string network = NetworkOf(stream.Peer());
        // The 24th connection of a network is served, the 25th is closed without an answer. It is
        // counted all the same, so that the decrease below fits both.
        const bool isWelcome = CountConnection(network, +1) <= kMostConnectionsOfNetwork;
        if (isWelcome || IsLoopbackAddress(stream.Peer())) {
            while (AnswerOne(stream) && stream.AwaitRequest()) {}
        }
        CountConnection(network, -1);
        return true;
    }

    // Whether the connection is good for another.
    bool AnswerOne(BoundedStream& stream) {
        stream.BeginRequest();
        bool hadHead = false, wasLast = false;
        // The library calls this between head and body, so the body is read under the new budget.
        const auto onHead = [&](httplib::Request& request) {
            hadHead = true;
            Simplify(request);
            // A POST keeps the 15 seconds with which it began.
            if (request.method == "GET") stream.SetDeadline(kTimeForAnswer);
            // What declares itself too long is skipped and not kept, so that its sender gets to read the refusal.
            stream.Allow(request.has_header("Transfer-Encoding") ? kLongestBody : 8 * kLongestBody);
        };
        try {
            // The library may answer a head that it could not read, and still return true. hadHead
            // is false then and the connection ends, as nobody knows where the next request would
            // start. When it is crowded, the library is told to close after this answer.
            return process_request(stream, IsCrowded(), wasLast, onHead) && hadHead && !wasLast && !stream.HasFailed();
        } catch (const std::exception&) { return false; }
    }

    bool IsCrowded() const { return waiting_.connections > kThreads; }

    int CountConnection(const std::string& network, int change) {
        const std::lock_guard lock(mutex_);
        const int count = connectionsOf_[network] += change;
        // Keeps the map to networks that are connected now.
        if (count == 0) connectionsOf_.erase(network);
        return count;
    }

    // Made before the eventfd, so a certificate that cannot be loaded throws while there is no
    // descriptor to close.
    std::shared_ptr<SSL_CTX> tls_;
    int stopSignal_ = eventfd(0, EFD_CLOEXEC);
    std::thread listener_;
    Waiting waiting_;
    std::mutex mutex_;
    std::map<std::string, int> connectionsOf_;
};

HttpServer::HttpServer(const Options& options, Handlers handlers)
    : server_(std::make_unique<Server>(options, std::move(handlers))) {
    // The port that was really bound, which differs from the option when that is 0.
    const int port = server_->Start(options.address, options.port);
    const bool isIPv6 = options.address.find(':') != std::string::npos;
    url_ = fmt::format("{}://{}:{}", options.tlsCertificate.empty() ? "http" : "https",
                       isIPv6 ? "[" + options.address + "]" : options.address, port);
}

// Defined here because Server is incomplete in the header, and unique_ptr needs the whole type to
// delete it.
HttpServer::~HttpServer() = default;

}  // namespace host
