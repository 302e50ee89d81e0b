/*
 * Sends the host damaged, forged and unfinished input, and checks that it answers with a typed
 * refusal or drops the connection, and goes on serving others. Input enters at two levels: Post
 * hands a body straight to the host's Answer, past the network, while Send and Exchange write raw
 * bytes to its port. Damage and Confuse spoil good input, the first as text, the second as JSON
 * that stays well formed. The large loops end with an ordinary call, to show that the host still
 * works.
 */
#include <netinet/in.h>
#include <unistd.h>

#include <random>

#include "host/HostFixture.h"
#include "services/Authority.h"
#include "util/CapturedLog.h"

namespace host {
namespace {

using json::Value;
using testing::HasSubstr;

class BadInputTest : public HostTest {
protected:
    // "accepted" has a good signature; all else is the type of a refusal.
    std::string Post(const std::string& path, const std::string& body) {
        // This hides HostTest::Post, which signs the arguments itself. Here the body goes in as it
        // is, so that a test can spoil the signature too.
        const HttpServer::Response response = host->Answer({true, path, body, "127.0.0.1", "127.0.0.1"});
        if (response.status == 500) return json::Parse(response.body)["error"]["type"].AsString();
        guest.MasterAuthority().Open(path, response.body);
        return "accepted";
    }

    // A connection.
    int Send(const std::string& bytes) {
        // The URL ends in the port, so what follows its last colon is the number.
        const int port = std::stoi(host.Url().substr(host.Url().rfind(':') + 1));
        const sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}};
        const int connection = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        // The host may close the connection before it has read all of this. Without MSG_NOSIGNAL,
        // writing on would then raise SIGPIPE and end the whole test program.
        send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // The descriptor passes to the caller, who has to close it.
        return connection;
    }

    // All that the host says to these bytes, until it closes the connection.
    std::string Exchange(const std::string& bytes) {
        const int connection = Send(bytes);
        // Closing only the sending half tells the host that no more will come, so it need not wait
        // for the rest of a cut request, while its answer can still be read.
        shutdown(connection, SHUT_WR);
        std::string answer;
        char buffer[4096];
        // recv gives 0 once the host has closed and a negative number on an error; both end the
        // loop.
        for (ssize_t count; (count = recv(connection, buffer, sizeof buffer, 0)) > 0;) answer.append(buffer, count);
        close(connection);
        return answer;
    }

    // Changes one byte, removes up to 7, repeats up to 15 from elsewhere in the text, or cuts off
    // the end. With "abcdef" and at = 2, removing 3 leaves "abf" and cutting leaves "ab". The text
    // must not be empty, since its size is a divisor; it may come out empty or unchanged.
    void Damage(std::string& text) {
        const std::size_t at = random() % text.size();
        switch (random() % 4) {
            case 0: text[at] = static_cast<char>(random()); break;
            case 1: text.erase(at, random() % 8); break;
            case 2: text.insert(at, text.substr(random() % text.size(), random() % 16)); break;
            default: text.resize(at);
        }
    }

    // One value somewhere in it becomes an odd one.
    void Confuse(Value& value) {
        static const Value kOdd = json::Parse(
            R"([null, true, -1, 0, 1e300, 9223372036854775807, -9223372036854775808, "", "\u0000", "' OR 1;--", "../..",
                "a.b.c.d.e.f", [], [[]], [null], [{"parameter":[]}], {}, {"":{"":{}}}, {"a":{"b":"c"}}])");
        // At each object the walk goes on into a random member seven times in eight, and otherwise
        // replaces the object whole. Arrays are not entered, so they are replaced as one value.
        if (value.IsObject() && !value.Members().empty() && random() % 8 != 0)
            return Confuse(*value.Find(value.Members()[random() % value.Members().size()].key));
        // One replacement in twenty is a string of up to 4999 letters, to try the limits on
        // length.
        value = random() % 20 == 0 ? Value(std::string(random() % 5000, 'x'))
                                   : kOdd.Items()[random() % kOdd.Items().size()];
    }

    // The fixed seed makes the draws the same in each run, and each test begins with a fresh
    // generator, so a failure does not depend on which tests ran before.
    std::minstd_rand random{1};
};

TEST_F(BadInputTest, ACallMustBeSignedForThisGameAndItsOwnSession) {
    const std::string good = annsApi.MasterAuthority().Authorise("{}");
    const auto with = [&](const std::string& from, const std::string& to) {
        // If the text to replace is not in the call, replace throws, so a change in how calls are
        // written cannot turn these checks into repeats of the good one.
        return std::string(good).replace(good.find(from), from.size(), to);
    };
    EXPECT_EQ(Post("/user/current", good), "accepted");
    EXPECT_EQ(Post("/user/current", with(ann->SessionID, bob->SessionID)), refusals::kInvalidSignature);
    // Both mean the same JSON, but the signature covers the bytes.
    EXPECT_EQ(Post("/user/current", with("{}", "{ }")), refusals::kInvalidSignature);
    EXPECT_EQ(Post("/user/current", with("\"AppID\":11", "\"AppID\":12")), refusals::kInvalidSignature);
    // This one is signed properly and lacks only a session, so it gets past the signature and is
    // refused for the other reason.
    EXPECT_EQ(Post("/user/current", guest.MasterAuthority().Authorise("{}")), refusals::kInvalidSession);
    EXPECT_EQ(Post("/user/currently", good), refusals::kUnknownEndpoint);
}

// A third is damaged on its way; the others are signed well, so that they reach the handlers.
TEST_F(BadInputTest, AHundredThousandDamagedCallsGetAnswersOrTypedRefusals) {
    // The lobby and the code really exist, so calls that stay whole get past the lookup and into
    // the work behind it.
    const std::string lobby = Await(annsApi.Matchmaking.Create.Call("b", 4, std::chrono::hours(1))).ID;
    const std::string code = Await(ann->Utils_ESCreate.Call("challenges", Value::Object(), "text")).ID;
    // match has no closing brace; the rows that use it add their last member and the brace.
    const std::string own = '"' + ann->ID + '"', match = R"({"matchID":")" + lobby + '"';
    const std::pair<std::string, std::string> calls[] = {
        {"/user/create/plumo", R"({"username":"n","email":"e@f","password":"long enough"})"},
        {"/user/login/plumo", R"({"email":"bob@example.org","password":"wrong"})"},
        {"/user/password", R"({"password":"wrong","newPassword":"long enough"})"},
        {"/user/update", R"({"age":1,"displayName":"n","country":"c"})"},
        {"/user/search", R"({"method":"txapiID","keys":[)" + own + "]}"},
        {"/user/online/singleSession", R"({"duration":5,"gamestate":"g","makeCurrent":true})"},
        {"/storage/save", R"({"filename":"f","data":"d","options":{"metadata":"m","isPublic":true,"expiresIn":1}})"},
        {"/storage/load", R"({"filename":"f","includeBody":true,"owner":)" + own + "}"},
        {"/bank/update", R"({"wallets":{"w":{"c":1}},"accountHolder":)" + own + "}"},
        {"/bank/balances", R"({"wallets":["w"],"accountHolder":)" + own + "}"},
        {"/leaderboard/set", R"({"leaderboardID":"b","score":1,"metadata":"m","setModifier":"NO_DECREASE"})"},
        {"/leaderboard/neighbours", R"({"leaderboardID":"b","limit":3})"},
        {"/pubsub/user/read", R"({"channel":"inbox","lastUpdated":0})"},
        {"/utility/es/create", R"({"index":"challenges","payload":{"a":1},"data":"d"})"},
        {"/utility/es/update", R"({"index":"challenges","modify":{"a.b":"set:c"},"id":")" + code + "\"}"},
        {"/utility/es/search", R"({"index":"challenges","limit":1,"offset":0,"query":"id:)" + code + "\"}"},
        {"/matchmaking/create", R"({"maxPlayers":2,"bucket":"b","metadata":{"a":"b"},"expiresIn":1000})"},
        {"/matchmaking/find", R"({"buckets":["b"],"excludeMatches":[],"metadataFilter":[{"parameter":"a"}]})"},
        {"/matchmaking/join", match + R"(,"leaveMatchIn":1000})"},
        {"/matchmaking/leave", match + R"(,"playerGlobalID":"g"})"},
    };
    const util::CapturedLog log;
    std::map<std::string, int> outcomes;
    for (int i = 0; i < 100'000; ++i) {
        const auto& [path, arguments] = calls[random() % std::size(calls)];
        std::string data = arguments;
        // By i % 3, the arguments are damaged as text before signing, made odd but still valid
        // JSON before signing, or signed well and damaged afterwards. Each kind gets about 33,333
        // calls.
        if (i % 3 == 0) Damage(data);
        if (i % 3 == 1) {
            Value value = json::Parse(data);
            Confuse(value);
            data = json::Write(value);
        }
        std::string body = annsApi.MasterAuthority().Authorise(data);
        if (i % 3 == 2) Damage(body);
        ++outcomes[Post(path, body)];
    }
    // The message is built only when the check fails, so front() is not reached on an empty log
    // when all is well.
    EXPECT_EQ(outcomes[refusals::kInternal], 0) << log.Entries().front().message;
    EXPECT_EQ(outcomes[""], 0);
    // Guards the test itself: if nearly all calls were stopped at the signature, the handlers
    // would hardly have been tried.
    EXPECT_GT(outcomes[refusals::kInvalidParameter], 10'000);
    // Some of the calls tried to log in as bob, and those that rename an account were signed for
    // ann, so his must be unchanged.
    EXPECT_EQ(Await(bob->User_Current.Call()).displayName, "bob");
}

TEST_F(BadInputTest, WhatIsNoProperHttpEndsItsConnectionAndNothingElse) {
    host.PublishFile("/page.html", std::string(1000, 'x'));
    const std::string post = "POST /utility/time HTTP/1.1\r\n", get = "GET /page.html HTTP/1.1\r\n";
    std::string ranges = "0-";
    for (int i = 0; i < 1000; ++i) ranges += ",0-";
    // The 1001 ranges each ask for the whole page of 1000 bytes. Serving them all would take over
    // a million bytes; under 2000 leaves room for one copy and the headers.
    EXPECT_LT(Exchange(get + "Range: bytes=" + ranges + "\r\n\r\n").size(), 2000u);
    EXPECT_THAT(Exchange(post + "\r\n"), HasSubstr(refusals::kInvalidRequest));
    EXPECT_THAT(Exchange(post + "Content-Length: 99999999999999\r\n\r\nab"), HasSubstr(refusals::kInvalidRequest));
    // The host must take the body as it stands, whatever these headers say of it: "{}" gets as far
    // as the signature check, which it fails.
    EXPECT_THAT(Exchange(post + "Content-Type: multipart/form-data; boundary=a\r\nContent-Encoding: br\r\n"
                                "Content-Length: 2\r\n\r\n{}"),
                HasSubstr(refusals::kInvalidSignature));
    EXPECT_THAT(Exchange("GET /" + std::string(8000, 'a') + " HTTP/1.1\r\n\r\n"), HasSubstr("404"));
    EXPECT_THAT(Exchange(get + "X: " + std::string(1 << 20, 'y') + "\r\n\r\n"), testing::Not(HasSubstr("200 OK")));

    const std::string call = guest.MasterAuthority().Authorise("{}");
    for (int i = 0; i < 2000; ++i) {
        std::string request = post + "Content-Length: " + std::to_string(call.size()) + "\r\n\r\n" + call;
        // The damage can hit the request line, a header, the length or the body. The answers are
        // not looked at, since some damaged requests may still be good.
        Damage(request);
        Exchange(request);
    }
    EXPECT_NEAR(Await(guest.Utils_GetTime.Call()), kNewYear2030, kHour);
}

TEST_F(BadInputTest, UnfinishedRequestsGiveTheirThreadsToWhoeverWaits) {
    std::vector<int> connections;
    // The blank line that ends the headers is missing and, unlike in Exchange, the sending half
    // stays open, so the host cannot tell that nothing more will come.
    for (int i = 0; i < 150; ++i) connections.push_back(Send("POST /utility/time HTTP/1.1\r\n"));
    services::Context newcomer(host.Settings());
    // The 150 connections are closed only after this answer, so the host has to free a thread by
    // itself.
    EXPECT_NEAR(Await(services::Api(newcomer).Utils_GetTime.Call()), kNewYear2030, kHour);
    for (const int connection : connections) close(connection);
}

}  // namespace
}  // namespace host
