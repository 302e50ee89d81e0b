#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "host/Accounts.h"
#include "host/Answered.h"
#include "host/Clock.h"
#include "host/Database.h"
#include "host/HttpServer.h"
#include "host/Matchmaking.h"
#include "host/Relay.h"
#include "host/WebFiles.h"
#include "services/Settings.h"

namespace host {

struct HostOptions {
    services::ServicesSettings settings;
    std::string dataFolder;
    // Their files are served as they are. If a file is also below `www` in the data folder, that one is served.
    std::vector<std::string> webFolders;
    HttpServer::Options http;
    int relayPort = 0;                         // where the relay listens, on the same address; 0 picks a free one
    std::optional<RelayAddress> relayAddress;  // what players connect to, if a router makes that another one
    Relay::Limits relayLimits;
    std::optional<std::int64_t> startDate;                // milliseconds since 1970
    int passwordMemory = Accounts::kUsualPasswordMemory;  // KiB
};

// The online services. It answers from its construction to its end, on threads of its own.
class Host {
public:
    // Throws std::runtime_error when it cannot have its data or its port.
    explicit Host(HostOptions options);

    const std::string& Url() const { return server_->Url(); }
    // Answers a request. The server calls it, and so do tests. Never throws.
    HttpServer::Response Answer(const HttpServer::Request& request);

    const HostOptions options;
    Clock clock;
    Database database;
    WebFiles files;

private:
    Routes routes_;
    Accounts accounts_;
    Answered answered_;

public:
    Seats seats;
    Matchmaking matchmaking;
    Relay relay;

private:
    HttpServer::Response AnswerCall(const HttpServer::Request& request);
    std::string AnswerAnalytics(const HttpServer::Request& request, const std::string& source, const std::string& name);
    HttpServer::Response AnswerDownload(const HttpServer::Request& request);
    std::optional<WebFiles::File> FindDownload(const std::string& path);
    const Routes::Route& RouteOf(const std::string& path) const;
    json::Value OpenEnvelope(const HttpServer::Request& request) const;
    Call Admit(const HttpServer::Request& request, const json::Value& envelope, bool needsAccount) const;

    // Last, so that it stops first: its threads use all the rest.
    std::optional<HttpServer> server_;
};

}  // namespace host
