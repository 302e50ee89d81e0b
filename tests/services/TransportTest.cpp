/*
 * Checks how requests to the game's host are signed, sent and judged, from the envelope around a
 * call down to time-outs and lost connections. Most tests script an answer, make a call and
 * compare either the noted request or the text of the failure. Since whole failure texts are
 * compared, the wording and order of their parts are fixed here too. The tests of hanging hosts
 * use a SilentHost and depend on real time, even where the loop's clock is virtual.
 */
#include "services/Hashes.h"
#include "services/ScriptedHost.h"
#include "util/CapturedLog.h"

namespace services {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;
using TransportTest = ClientTest;

TEST_F(TransportTest, TheEnvelopeIsSignedOverSessionConstantDataAndNonce) {
    host.Answer("{}");
    // Rebuilds the envelope around the nonce that was sent and compares the whole body, so the
    // order of the fields counts. The signature is the MD5 of session, constant, data and nonce
    // joined without separators. A missing session is signed as an empty text but written as null.
    const auto expectEnvelope = [&](const std::string& session, const std::string& sessionAsJson) {
        const std::string body = host.LastRequest().body, nonce = json::Parse(body)["Nonce"].AsString();
        EXPECT_THAT(nonce, testing::MatchesRegex("[0-9]{19}"));
        const std::string sig = HashUtilities::HexMD5(session + device.settings.skuSignature + "{}" + nonce);
        EXPECT_EQ(body, R"({"Data":"{}","Auth":{"Session":)" + sessionAsJson + R"(,"AppID":11,"SkuID":33},"Sig":")" +
                            sig + R"(","Nonce":")" + nonce + "\"}");
    };
    // The fixture's api was told not to take over the account's session, so its own calls go out
    // without one.
    Await(api.Utils_GetTime.Call());
    expectEnvelope("", "null");
    Await(account->User_Current.Call());
    expectEnvelope("ann-session", "\"ann-session\"");

    // With the default options, creating an account also gives its session to the api.
    Api sharing(device);
    sharing.CreateZelkAccount(Ann());
    Await(sharing.Utils_GetTime.Call());
    expectEnvelope("ann-session", "\"ann-session\"");
}

TEST_F(TransportTest, EveryBadAnswerIsOneOfTheThreeErrors) {
    // Answers are signed in another way than requests: an HMAC-SHA1 over the data alone, in
    // lower-case hex. The same digits in upper case count as invalid.
    const std::string sig = HashUtilities::HexHmacSha1(device.settings.skuSignature, "{}");
    std::string upperCase = sig;
    for (char& c : upperCase) c = static_cast<char>(std::toupper(c));
    const std::string url = '"' + host.Url() + "/utility/time\"";
    const std::string invalid = "InvalidResponseError from " + url + " - ", refused = "InvalidRequestError to " + url;
    // Each row is one answer and the failure it must lead to. Among the invalid ones are 100,000
    // nested brackets, which must not exhaust the stack, and a body of 33 << 20 = 34,603,008
    // blanks, which is over the length limit. A refusal is recognised under status 200 as well as
    // 500, fields it lacks are printed empty, and the description "[object Object]" is left out.
    const struct {
        int status;
        std::string body, failure;
    } cases[] = {
        {502, "", "NetworkError from " + url + " - status 502"},
        {302, "", "NetworkError from " + url + " - status 302"},
        {200, R"({"sig":")" + upperCase + R"(","data":"{}"})", invalid + "response had invalid signature"},
        {200, R"({"data":"{}"})", invalid + "response had invalid signature"},
        {200, R"({"sig":")" + sig + R"(","data":{}})", invalid},
        {200, "<html>", invalid},
        {200, std::string(100'000, '['), invalid},
        {200, std::string(33 << 20, ' '), invalid + "the answer is too long"},
        {200, SignDocument("[1", device.settings.skuSignature), invalid},
        {200, SignDocument(R"({"date":{"time":"noon"}})", device.settings.skuSignature), invalid},
        {500, R"({"error":"oops"})", invalid},
        {500, R"({"error":{"type":"T","description":"[object Object]"}})", refused + "\n - type: T\n - account: "},
        {200,
         R"({"error":{"type":"T","account":"A","description":"D","details":{"REASON":"R"},
                      "issues":[{"parameter":"p","message":"m"},{}]}})",
         refused + "\n - type: T\n - account: A\n - reason: R\n - fix: \n - issues: "
                   "[ Parameter: p, Message: m, Parameter: , Message:  ]\n - description: D"},
    };
    for (const auto& c : cases) {
        host.Respond({c.status, c.body});
        const std::string failure = FailureOf(api.Utils_GetTime.Call());
        // Rows with the bare prefix leave open what follows it; all others must match in full.
        // Only 60 characters of the body are printed, since some are huge.
        if (c.failure == invalid) EXPECT_THAT(failure, StartsWith(invalid)) << c.body.substr(0, 60);
        else EXPECT_EQ(failure, c.failure);
    }
    EXPECT_EQ(host.TakeRequests().size(), std::size(cases));  // none was tried again
}

TEST_F(TransportTest, AGetCarriesItsHeadersAndAnyStatusComesBack) {
    // The weak mark W/ is taken off the tag, and the header's name is matched whatever its case.
    // Status 304 is a plain result here, whereas the Api calls above turn 302 into an error.
    host.Respond({304, "", "text/plain", {{"ETAG", "W/\"7\""}}});
    VwrHttpRequestFactory requests(device.network);
    const HttpResponse response = Await(requests.Get(host.Url() + "/a", "\"7\""));
    EXPECT_EQ(response.StatusCode, 304);
    EXPECT_EQ(response.Etag, "\"7\"");
    using Headers = std::map<std::string, std::string>;
    EXPECT_EQ(host.LastRequest().headers,
              (Headers{{"User-Agent", "Zelk-Vista-32.4.0"}, {"If-None-Match", "\"7\""}, {"Accept", ""}}));

    host.Respond({200, "a text", "text/plain"});
    // Changed after the factory was made, yet it shows in the next request, so the agent is read
    // anew each time.
    device.network.USER_AGENT = "kavu-linux-1.0.0";
    requests.SetUp(ContentEncoding::ANY, ContentEncoding::TEXT, true, 10);
    EXPECT_EQ(Await(requests.Head(host.Url())).Data, "");
    // Sent as it is, the line break would start a second header. The host sees an empty
    // If-None-Match, and Accept keeps the value from SetUp.
    EXPECT_EQ(Await(requests.Get(host.Url(), "1\r\nAccept: smuggled")).Data, "a text");
    EXPECT_EQ(host.LastRequest().headers,
              (Headers{{"User-Agent", "kavu-linux-1.0.0"}, {"If-None-Match", ""}, {"Accept", "text/plain"}}));
}

TEST_F(TransportTest, WithoutAHostRequestsFailAsNetworkErrors) {
    const VwrHttpRequestFactory requests(device.network);
    // The temporary host is destroyed at the end of this statement, which leaves the address of a
    // port that was just closed.
    const std::string closedPort = SilentHost().url;
    EXPECT_THAT(FailureOf(requests.Get(closedPort)), HasSubstr("\" - (0) "));
    EXPECT_THAT(FailureOf(requests.Get("file:///etc/passwd")), StartsWith("NetworkError"));
    device.network.isOffline = true;
    EXPECT_THAT(FailureOf(api.Utils_GetTime.Call()), StartsWith("NetworkError"));
    // The offline call was the only one aimed at this host, and it failed before anything was
    // sent.
    EXPECT_TRUE(host.TakeRequests().empty());
}

TEST_F(TransportTest, OnlyAMissingNetworkAndAClosedHostCanBeIgnored) {
    // An empty text means that the error was swallowed and the task succeeded.
    const auto failureAfter = [&](auto error) {
        return FailureOf(IgnoreNetworkErrors(async::Task<>::Rejected(std::move(error))));
    };
    const auto refusal = [](const char* type) {
        return InvalidRequestError("", json::Value::Object({{"type", type}}));
    };
    EXPECT_EQ(failureAfter(NetworkError("", "Timeout")), "");
    // Of the refusals only this type is ignored; another type, or a garbled answer, still reaches
    // the caller.
    EXPECT_EQ(failureAfter(refusal(refusals::kNotAvailable)), "");
    EXPECT_THAT(failureAfter(refusal(refusals::kNoMatch)), StartsWith("InvalidRequestError"));
    EXPECT_THAT(failureAfter(InvalidResponseError("", "garbled")), StartsWith("InvalidResponseError"));
}

TEST_F(TransportTest, TheVirtualClockStandsStillUntilAHostThatHangsHasTimedOut) {
    const SilentHost silent;
    const std::int64_t frame = loop.FrameCount();
    EXPECT_THAT(FailureOf(device.network.Send({.url = silent.url, .timeoutSeconds = 0.1})), EndsWith(" - Timeout"));
    // The wait takes 0.1 seconds of real time but a single frame, so virtual time does not run
    // ahead while a request is open.
    EXPECT_EQ(loop.FrameCount(), frame + 1);
}

TEST_F(TransportTest, OneTimeOutIsEnoughUntilTheHostCanBeAskedAgain) {
    auto silent = std::make_unique<SilentHost>();
    const std::string url = silent->url;
    const VwrHttpRequestFactory requests(device.network);
    // Only the time-out itself matters here: it marks the host as one that hangs.
    FailureOf(device.network.Send({.url = url, .timeoutSeconds = 0.1}));
    const auto began = std::chrono::steady_clock::now();
    for (int i = 0; i < 5; ++i) EXPECT_THAT(FailureOf(requests.Get(url)), EndsWith(" - Timeout"));
    // Measured in real time: five requests in under five seconds, so on average each fails in less
    // than one.
    EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(5));
    host.Answer("{}");
    EXPECT_EQ(Await(requests.Get(host.Url())).StatusCode, 200);  // another host is none the worse for it

    silent.reset();  // now connections are refused, and that is known at once
    const auto failsOtherwise = [&] { return FailureOf(requests.Get(url)).find("Timeout") == std::string::npos; };
    // The host is not asked again at once, so this tries for at least 1000 x 10 ms = 10 seconds
    // before giving up.
    for (int tries = 0; tries < 1000 && !failsOtherwise(); ++tries) usleep(10'000);
    EXPECT_TRUE(failsOtherwise());
}

TEST(Transport, FramesGoOnWhileAHostHangsAndTheNetworkMayGoFirst) {
    // A loop without the virtual clock, so frames pass while the request is still open.
    async::Loop loop;
    const SilentHost silent;
    auto network = std::make_unique<Network>();
    const VwrHttpRequestFactory requests(*network);
    const auto request = requests.Get(silent.url);
    for (int frame = 0; frame < 50; ++frame) loop.RunFrame();
    EXPECT_TRUE(request.IsPending());
    // Destroying the network cancels the open request, and the factory that was built on it still
    // answers, with a NetworkError.
    network.reset();
    EXPECT_THROW(loop.Await(request), async::Cancelled);
    EXPECT_THROW(loop.Await(requests.Get(silent.url)), NetworkError);
}

TEST_F(TransportTest, OnlyASuccessfulAnswerOfDisabledStopsAnAnalyticsEvent) {
    // Scripts the answer, sends one event, runs one frame and returns what reached the host, so an
    // empty list means the event was held back.
    const auto send = [&](const AnalyticsEvent& event, int status, const char* answer) {
        host.Respond({status, answer});
        device.analytics.Send(event);
        loop.RunFrame();
        return host.TakeRequests();
    };
    const AnalyticsEvent damage = DataCorruptionEvent("Profile", ".Save");
    const auto first = send(damage, 500, R"({"error":"disabled"})").at(0);
    EXPECT_EQ(first.path, "/zelk/mobile/vistareadfile");
    EXPECT_EQ(first.body, "filename=Profile&filetype=.Save&platform=linux&app=Vezado%20Defence&version=1.0.0");
    const util::CapturedLog log;
    // The "disabled" before this came with status 500 and therefore did not stop the event. An
    // unreadable answer does not stop it either, but is logged as an error.
    EXPECT_EQ(send(damage, 200, "<html>").size(), 1u);
    EXPECT_EQ(log.Count(util::LogLevel::Error), 1);
    // The word must match in case as well, so "Disabled" changes nothing.
    EXPECT_EQ(send(damage, 200, R"({"error":"Disabled"})").size(), 1u);
    // This event still goes out; its answer stops the next one of its kind, while the other kind
    // below is sent as before.
    EXPECT_EQ(send(damage, 200, R"({"error":"disabled"})").size(), 1u);
    EXPECT_EQ(send(damage, 200, "{}").size(), 0u);
    EXPECT_EQ(send(IgnoreFailedReadEvent("Profile.Save"), 200, "{}").size(), 1u);
}

}  // namespace
}  // namespace services
