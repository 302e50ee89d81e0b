/*
 * Turns each HTTP request into a response. Whatever is not a POST is a download; a POST below one
 * of two analytics prefixes is recorded as an event; any other is a call, which passes through the
 * route lookup, the signature check and the session check before its handler runs, and whose
 * result is signed. Refusals are thrown from any depth and become responses in Guarded. The
 * constructor fills the routes before it makes the server, whose threads read them.
 */
#include "host/Host.h"

#include <fmt/core.h>

#include <algorithm>

#include "host/Stores.h"
#include "json/Json.h"
#include "services/Authority.h"
#include "services/Hashes.h"
#include "services/SignedDocuments.h"
#include "services/endpoints/Endpoints.h"
#include "util/Log.h"

namespace host {
namespace {

using json::Value;
using Request = HttpServer::Request;
using Response = HttpServer::Response;
using services::HashUtilities::HexMD5;

// The table is included with its macros defined so that each entry leaves just its path. The list
// does not decide what is served; it lets RouteOf tell an operation that is not offered from one
// that does not exist.
constexpr std::string_view kKnownPaths[] = {
#define OF_API(Name, path, ...) path,
#define OF_ACCOUNT OF_API
#define OF_GROUP OF_API
#include "services/endpoints/EndpointTable.inc"
    "/guild/members/list/filter",
};

// Only a cloud save may be longer. A parsed document takes many times the room of its text.
constexpr std::size_t kLongestOrdinaryCall = 64 << 10;
constexpr std::ptrdiff_t kMostCommas = 10'000;

Value ParseBounded(const std::string& text) {
    if (std::ranges::count(text, ',') > kMostCommas)
        throw Refusal(refusals::kInvalidRequest, "the request is too long");
    return json::Parse(text);
}

std::optional<std::string> After(const std::string& prefix, const std::string& path) {
    return path.starts_with(prefix) ? std::optional(path.substr(prefix.size())) : std::nullopt;
}

// Every refusal has status 500; its reason stands in the JSON body.
Response Refuse(const Refusal& refusal) { return {500, refusal.ToJson()}; }

// No request is logged: they hold passwords and sessions.
template <class Work>
Response Guarded(Work answer) {
    // A Refusal goes out as it is. Of any other exception the log gets the text and the caller
    // only a general sentence, since the text may name things such as the database's path. A
    // json::Error is put down to the request, even when it comes from a handler.
    try {
        return answer();
    } catch (const json::Error&) {
        return Refuse({refusals::kInvalidRequest, "the request is not the JSON that it should be"});
    } catch (const std::exception& error) {
        if (const auto* refusal = dynamic_cast<const Refusal*>(&error)) return Refuse(*refusal);
        util::LogError(std::string("A request failed: ") + error.what());
        return Refuse({refusals::kInternal, "The host has a fault. Try again later."});
    }
}

// The status only chooses the words, 413 being HTTP's for a body that is too large; the response
// itself has 500 like the others.
Response RefuseUnreadable(int status) {
    return Refuse({refusals::kInvalidRequest, status == 413 ? "the request is too long" : "the request is unreadable"});
}

std::vector<std::string> WebFoldersOf(const HostOptions& options) {
    std::vector<std::string> folders = options.webFolders;
    folders.insert(folders.begin(), options.dataFolder + "/www");
    return folders;
}

}  // namespace

// Members are made in the order of the class, not of this list. `options` is the first, so the
// rest read it and not the parameter, which has been moved from.
Host::Host(HostOptions hostOptions)
    : options(std::move(hostOptions)),
      clock(options.startDate),
      database(options.dataFolder),
      files(WebFoldersOf(options)),
      accounts_(database, routes_, options.passwordMemory),
      seats(clock),
      matchmaking(clock, seats, routes_),
      relay(seats, options.http.address, options.relayPort, options.relayLimits) {
    routes_.ForAnyone(services::endpoints::Utils_GetTime::kPath,
                      [](const Call& call) { return Value::Object({{"date", Value::Object({{"time", call.now}})}}); });
    ServeStorage(routes_, database);
    ServeBank(routes_, database, options.settings.appID);
    ServeLeaderboards(routes_, database);
    ServeMessages(routes_, database);
    ServeChallenges(routes_, database);
    // The port is asked of the relay and not of the options, where 0 means that a free one is
    // picked.
    matchmaking.SetRelayAddress(options.relayAddress.value_or(RelayAddress{"", relay.Port()}));
    // The server comes last, as its threads may call Answer as soon as it exists.
    server_.emplace(options.http, HttpServer::Handlers{std::bind_front(&Host::Answer, this), RefuseUnreadable});
}

Response Host::Answer(const Request& request) {
    return Guarded([&]() -> Response {
        if (!request.isPost) return AnswerDownload(request);
        if (const auto name = After("/kavu/mobile/", request.path))
            return {200, AnswerAnalytics(request, "kavu", *name)};
        if (const auto name = After("/zelk/mobile/", request.path))
            return {200, AnswerAnalytics(request, "zelk", *name)};
        return AnswerCall(request);
    });
}

// Both checks come before Once, so a request with a wrong signature never reaches it. The path is
// part of the key because the signature does not cover it. The inner Guarded turns a handler's
// exception into a response, so Once is handed a refusal like any other answer.
Response Host::AnswerCall(const Request& request) {
    const Routes::Route& route = RouteOf(request.path);
    const Value envelope = OpenEnvelope(request);
    // The signature covers the nonce.
    return answered_.Once(request.path + ' ' + envelope["Sig"].AsString(), [&] {
        return Guarded([&]() -> Response {
            const Value data = route.handler(Admit(request, envelope, route.needsAccount));
            return {200, services::SignDocument(json::Write(data), options.settings.skuSignature)};
        });
    });
}

// Among those that are not served are the platforms' logins, whose proof anybody can work out from a public id.
const Routes::Route& Host::RouteOf(const std::string& path) const {
    if (const Routes::Route* route = routes_.Find(path)) return *route;
    if (std::ranges::count(kKnownPaths, path)) throw Refusal(refusals::kNotServed, "This host does not offer that.");
    throw Refusal(refusals::kUnknownEndpoint, "there is no such operation");
}

Value Host::OpenEnvelope(const Request& request) const {
    // 65536 bytes still pass; one more is refused, except for a save.
    if (request.body.size() > kLongestOrdinaryCall &&
        !request.path.starts_with(services::endpoints::Storage_Save::kPath))
        throw Refusal(refusals::kInvalidRequest, "the request is too long");
    Value envelope = ParseBounded(request.body);
    const Value& auth = envelope["Auth"];
    const services::ServicesSettings& settings = options.settings;
    // Data is a string that itself holds JSON. It is signed as that exact text, and parsed only
    // later, in Admit.
    const std::string expected = services::CallSignature(auth["Session"].AsString(), settings.skuSignature,
                                                         envelope["Data"].AsString(), envelope["Nonce"].AsString());
    // The two numbers are not among the signed parts, so they are compared on their own.
    if (auth["AppID"].AsInt64() != settings.appID || auth["SkuID"].AsInt64() != settings.skuID ||
        !services::SecretsAreEqual(envelope["Sig"].AsString(), expected))
        throw Refusal(refusals::kInvalidSignature, "the request's signature is wrong");
    return envelope;
}

// With a session that is not ours the caller is a guest: he still gets the time, and may log in.
Call Host::Admit(const Request& request, const Value& envelope, bool needsAccount) const {
    Call call{.peerAddress = request.peerAddress, .localAddress = request.localAddress, .now = clock.Now()};
    accounts_.Identify(envelope["Auth"]["Session"].AsString(), call);
    // This comes before the arguments are parsed, so a guest costs no more work than that.
    if (needsAccount && call.IsGuest()) throw Refusal(refusals::kInvalidSession, "You are not logged in.");
    call.arguments = ParseBounded(envelope["Data"].AsString());
    if (!call.arguments.IsObject()) throw Refusal(refusals::kInvalidRequest, "the arguments are no object");
    return call;
}

// The game signs its own events. Those of the services, about damaged save files, have no signature.
std::string Host::AnswerAnalytics(const Request& request, const std::string& source, const std::string& name) {
    // The hash covers the salt and then the body exactly as it arrived, so the body must not be
    // parsed and written anew before this.
    if (source == "kavu" &&
        !services::SecretsAreEqual(request.header("signature"), HexMD5(options.settings.analyticsSalt + request.body)))
        throw Refusal(refusals::kInvalidSignature, "the event's signature is wrong");
    RecordAnalyticsEvent(database, source, name, request.body, request.header("donottrack") == "1", clock.Now());
    return R"({"send":true,"error":null})";
}

Response Host::AnswerDownload(const Request& request) {
    std::optional<WebFiles::File> file = FindDownload(request.path);
    if (!file) return {404, "not found\n", "text/plain"};
    const std::string etag = '"' + HexMD5(file->content) + '"';
    // The header may list several tags, or mark one as weak with W/, so ours is searched for
    // anywhere in it.
    const bool isUnchanged = request.header("If-None-Match").find(etag) != std::string::npos;
    // "no-cache" lets a browser keep the file but makes it ask each time; if the tag still fits,
    // it gets a 304 without the content. "nosniff" holds it to the given type, on which the plain
    // text of challenges relies.
    return {
        isUnchanged ? 304 : 200,
        isUnchanged ? "" : std::move(file->content),
        file->contentType,
        {{"ETag", etag},
         {"Cache-Control", "no-cache"},
         {"X-Content-Type-Options", "nosniff"},
         {"Content-Security-Policy", "default-src 'self'; style-src 'self' 'unsafe-inline'; frame-ancestors 'none'"}}};
}

std::optional<WebFiles::File> Host::FindDownload(const std::string& path) {
    const std::string ofGame = fmt::format("/appdocs/{}/", options.settings.appID);
    // A path below this prefix ends here: an unknown code is not looked for among the files.
    if (const auto code = After(ofGame + "es/challenges/", path)) {
        // A stranger wrote it, so it must never pass for a page of ours.
        const std::optional<std::string> text = ChallengeText(database, *code);
        return text ? std::optional(WebFiles::File{*text, "text/plain"}) : std::nullopt;
    }
    if (auto file = files.Find(path)) return file;
    const std::string patchNotes = ofGame + "appdocs/changelog_";
    // Patch notes in a language that has no file come in English: with app 7,
    // /appdocs/7/appdocs/changelog_French falls back to changelog_English.
    return path.starts_with(patchNotes) ? files.Find(patchNotes + "English") : std::nullopt;
}

}  // namespace host
