/*
 * Gives the service tests a real HTTP server on this machine whose answers they script, a socket
 * that never answers, and a fixture with a client wired to the server. A test sets an answer,
 * makes a call through the fixture's api or account, lets the loop run until the task settles, and
 * then takes the noted requests to check them. Answers and notes are shared between the test and
 * the server's handler, so a mutex guards both.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <unistd.h>

#include <map>
#include <mutex>

#include "host/TestHost.h"
#include "json/Json.h"

namespace services {

// A host that says what a test tells it to, and notes what it was asked.
class ScriptedHost {
public:
    using Response = host::HttpServer::Response;
    struct Asked {
        std::string path, body;
        std::map<std::string, std::string> headers;
        bool doNotTrack = false;
        // The body is JSON whose "Data" member is a string, which may hold JSON text that has to
        // be parsed again.
        std::string Data() const { return json::Parse(body)["Data"].AsString(); }
    };

    ServicesSettings Settings() const {
        ServicesSettings settings = shipped_;
        settings.UseHost(Url());
        return settings;
    }
    const std::string& Url() const { return server_.Url(); }

    // From now on, for one path or for all that have no answer of their own.
    void Respond(Response response, const std::string& path = "") {
        const std::lock_guard lock(mutex_);
        responses_[path] = std::move(response);
    }
    void Answer(std::string_view data, const std::string& path = "") {
        // Signed with the same key that Settings() hands to the client, so the client accepts it.
        Respond({200, SignDocument(data, shipped_.skuSignature)}, path);
    }
    void Refuse(const char* type, const std::string& path = "") {
        Respond({500, host::Refusal(type, "no").ToJson()}, path);
    }

    // Since it was last asked for them.
    std::vector<Asked> TakeRequests() {
        const std::lock_guard lock(mutex_);
        return std::exchange(asked_, {});
    }
    Asked LastRequest() {
        const std::vector<Asked> asked = TakeRequests();
        // With no request noted, size() - 1 wraps round to the largest index and at() throws.
        return asked.at(asked.size() - 1);
    }

private:
    Response Note(const host::HttpServer::Request& request) {
        const std::lock_guard lock(mutex_);
        asked_.push_back({request.path, request.body, {}, request.header("donottrack") == "1"});
        for (const char* name : {"User-Agent", "Accept", "If-None-Match"})
            asked_.back().headers[name] = request.header(name);
        // A path without an answer of its own gets the one stored under ""; if none was set,
        // operator[] adds a default Response there.
        return responses_[responses_.contains(request.path) ? request.path : ""];
    }

    const ServicesSettings shipped_ = ServicesSettings::Load("content/services.json");
    std::mutex mutex_;
    std::map<std::string, Response> responses_;
    std::vector<Asked> asked_;
    // Declared last, so it starts after the members Note uses and stops before they are destroyed.
    host::HttpServer server_{{},
                             {std::bind_front(&ScriptedHost::Note, this), [](int status) { return Response{status}; }}};
};

// Takes connections and never says a word.
class SilentHost {
public:
    SilentHost() {
        // The port stays 0, so the system picks a free one, which getsockname reads back for the
        // url.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), size), 0);
        // The system completes connections for a listening socket by itself, so clients connect
        // although accept is never called.
        listen(socket_, 4);
        getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    ~SilentHost() { close(socket_); }

    std::string url;

private:
    int socket_ = socket(AF_INET, SOCK_STREAM, 0);
};

class ClientTest : public testing::Test {
protected:
    static Identity Ann() { return {{}, "ann-id", "ann-session", "Ann"}; }

    template <class T>
    T Await(const async::Task<T>& task) {
        return loop.Await(task);
    }
    // The message of its error; empty when it has none.
    template <class T>
    std::string FailureOf(const async::Task<T>& task) {
        // Waits as Await does, but hands the error back as text instead of throwing it.
        loop.RunUntil([&] { return !task.IsPending(); });
        return async::MessageOf(task.Error());
    }

    async::Loop loop{{.virtualClock = true}};
    ScriptedHost host;
    // Member order matters from here: the settings need the running host, the api needs the
    // device, and the account needs the api.
    Context device{host.Settings()};
    Api api{device, Environments::PRODUCTION, {.copySessionIDToAPI = false}};
    std::shared_ptr<ZelkAccount> account = api.CreateZelkAccount(Ann());
};

}  // namespace services
