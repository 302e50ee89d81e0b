/*
 * Checks the logins, achievement posts and friends lists that rest on services outside the game,
 * with in-memory fakes for those services. The fixture hangs the fakes on the device context,
 * where the login classes find them, while requests to the game's own host go to the scripted one.
 * A test steers a fake by changing its fields and reads the outcome through Await or FailureOf,
 * which run the loop until the task settles. Login objects are mostly made anew for each call, so
 * whatever must last between calls has to live outside them.
 */
#include <fmt/core.h>

#include "services/ScriptedHost.h"
#include "services/accounts/AccountController.h"
#include "services/accounts/PlatformLogins.h"
#include "services/social/FacebookUtil.h"
#include "util/CapturedLog.h"

namespace services {
namespace {

using async::Task;
using testing::HasSubstr;

struct Games : GamesService {
    bool IsAvailable() const override { return true; }
    bool HasLocalUser() const override { return true; }
    bool IsAuthenticated() const override { return isSignedIn; }
    // Leaves a pending task in signIns for each call, so a test decides when and how a sign-in
    // ends, and at(1) throws unless a second one was begun.
    Task<SignIn> Authenticate() override { return signIns.emplace_back(Task<SignIn>::Pending()); }
    User LocalUser() const override { return {"g1", "Gil"}; }
    Task<bool> ReportProgress(const std::string& id, int) override {
        // Noted before the answer is chosen, so a refused id shows up in the list as well.
        reported.push_back(id);
        return Task<bool>::Resolved(id != "80");
    }

    bool isSignedIn = false;
    std::vector<Task<SignIn>> signIns;
    Texts reported;
};

struct Social : SocialClient {
    bool IsAvailable() const override { return true; }
    bool IsInitialized() const override { return true; }
    bool IsLoggedIn() const override { return token.has_value(); }
    std::optional<AccessToken> CurrentAccessToken() const override { return token; }
    Answer LogInWithReadPermissions(const Texts&) override {
        ++prompts;
        // A result without an access token clears the current one, while no result at all leaves
        // it as it was.
        if (login) token = login->accessToken;
        return Answer::Resolved(login);
    }
    Answer Get(const std::string&) override {
        return Answer::Resolved(Result{"", "{}", json::Parse(R"({"name":"Fay"})")});
    }

    std::optional<AccessToken> token;
    // What the next prompt gives. Tests change its fields to make a login fail, or empty it for a
    // client that gives no result.
    std::optional<Result> login = Result{"", "{}", json::Value::Object(), false, AccessToken{"token", "77"}};
    int prompts = 0;
};

struct Player : SocialPlayer {
    std::shared_ptr<ZelkAccount> Account() const override { return account; }
    std::string FriendsAccessToken() const override { return token; }
    bool CancelledFriendsPopup() const override { return cancelled; }
    void SetFriendsAccessToken(const std::string& text) override { token = text; }
    void SetCancelledFriendsPopup(bool flag) override { cancelled = flag; }
    std::vector<BestRound> BestSocialRounds() const override { return rounds; }

    std::shared_ptr<ZelkAccount> account;
    std::string token;
    bool cancelled = false;
    std::vector<BestRound> rounds;
};

class OutsideTest : public ClientTest {
protected:
    // The members exist by now, so the device can share the fakes with the test. Pictures are
    // sought at the scripted host, which lets a test answer "/a/picture". The player holds the
    // same account object as the fixture, so a change made through one is seen through the other.
    OutsideTest() {
        device.outside.games = games;
        device.outside.social = social;
        device.settings.socialPictureUrl = host.Url();
        player.account = account;
    }

    // Every board then has these: id and score.
    void SetBoards(std::initializer_list<std::pair<const char*, int>> entries) {
        json::Value scores = json::Value::Array();
        // The entry {"a", 10} becomes userID "a", score 10 and metadata "fb_a".
        for (const auto& [id, score] : entries)
            scores.Add(json::Value::Object({{"userID", id}, {"score", score}, {"metadata", std::string("fb_") + id}}));
        host.Answer(json::Write(json::Value::Object({{"loaded", true}, {"scores", scores}})), kBoards);
    }
    // Puts a list into one line, as id:difficulty/score with a blank after each row, so that order
    // and content are compared together. No list gives "invalid", which sets it apart from a list
    // without rows.
    std::string Rows(FacebookUtil& friends) {
        const auto list = Await(friends.GetTopScores("Pond"));
        std::string text = list ? "" : "invalid";
        for (const auto& row : list.value_or(TopScores()))
            text += fmt::format("{}:{}/{} ", row->userID, int(row->difficulty), row->score);
        return text;
    }
    // Taking the requests empties the host's notes, so this counts from the last call on, and
    // requests for other paths are dropped along with the counted ones.
    std::ptrdiff_t BoardsAsked() {
        return std::ranges::count(host.TakeRequests(), kBoards, &ScriptedHost::Asked::path);
    }

    const std::string kBoards = endpoints::Social_GetLeaderboard::kPath;
    const util::CapturedLog log;
    std::shared_ptr<Games> games = std::make_shared<Games>();
    std::shared_ptr<Social> social = std::make_shared<Social>();
    Player player;
};

// Built on the plain ClientTest, whose device has had no outside service attached.
TEST_F(ClientTest, OnADesktopThePlatformLoginsFailWithoutARequest) {
    ZelkAccountController controller(api, nullptr);
    PlatformLogins::AttachAuthProviders(controller);
    controller.AuthenticationProviders.GameCenter = std::make_shared<GameCenterLogin>(device);
    EXPECT_FALSE(GooglePlayLogin(device).Available());
    EXPECT_EQ(FailureOf(controller.LoginToAuthProvider(AuthProviderType::FACEBOOK)), "facebook initialisation failed");
    EXPECT_THAT(FailureOf(controller.LoginToAuthProvider(AuthProviderType::GOOGLEPLAY)), HasSubstr("not available"));
    EXPECT_THAT(FailureOf(controller.LoginToAuthProvider(AuthProviderType::GAMECENTRE)), HasSubstr("not available"));
    EXPECT_TRUE(host.TakeRequests().empty());

    // Captures from here on: a device without the social client is an ordinary case, so asking for
    // it must not log a failure.
    const util::CapturedLog log;
    Player player;
    EXPECT_FALSE(FacebookUtil(api, player).Available());
    EXPECT_EQ(log.CountOf("failed"), 0);
}

TEST_F(OutsideTest, AllWhoAskMeanwhileShareOneSignIn) {
    const Task<> first = GooglePlayLogin(device).Authenticate();
    // Two separate login objects hand out the same task, so a sign-in under way is not kept in the
    // object that began it.
    EXPECT_EQ(GooglePlayLogin(device).Authenticate(), first);
    games->signIns.at(0).Resolve(GamesService::SignIn{false, "no"});
    EXPECT_EQ(FailureOf(first), "games service: no");
    EXPECT_FALSE(GooglePlayLogin(device).IsAuthenticating());

    // The refusal has ended the shared sign-in, so this begins a fresh one, at(1), instead of
    // repeating the old failure.
    const auto token = GooglePlayLogin(device).AskForAuthToken();
    games->signIns.at(1).Resolve(GamesService::SignIn{true});
    EXPECT_EQ(Await(token).PlayerID, "g1");
}

TEST_F(OutsideTest, TheOtherGamesServiceAsksItsUserOnlyOnce) {
    // The same fake now plays the second service too, so signIns and isSignedIn count for it.
    device.outside.gameCenter = games;
    GameCenterLogin login(device);
    const auto refused = login.AskForAuthToken();
    games->signIns.at(0).Resolve(GamesService::SignIn{false, "no"});
    EXPECT_EQ(FailureOf(refused), "no");
    // Fails at once from the remembered refusal. A second prompt would leave a pending task that
    // nobody resolves, and FailureOf would wait for it.
    EXPECT_EQ(FailureOf(login.AskForAuthToken()), "Game Centre is disabled");

    // The refusal only rules out prompting: once the service itself reports a signed-in user, the
    // token is given without Authenticate.
    games->isSignedIn = true;
    const GameCenterToken token = Await(login.AskForAuthToken());
    EXPECT_EQ(std::tuple(token.Id, token.DisplayName), std::tuple("g1", "Gil"));
}

TEST_F(OutsideTest, AchievementsArePostedUnderTheirRegisteredIds) {
    // Place 1 holds "1" and place 80 holds "80", so a reported id tells which place was read.
    for (int place = 1; place <= 80; ++place) device.settings.platformAchievementIDs.push_back(std::to_string(place));
    const auto post = [&](int id) { return FailureOf(GooglePlayAchievements(device).PostAchivementComplete(id)); };
    EXPECT_EQ(post(1), "can't post achievement, not authenticated");
    games->isSignedIn = true;
    // Ids without a registered place lie inside the range as well as at its ends: 12 and 79 fail
    // although 13 and 82 are known.
    for (const int id : {0, 12, 79, 83})
        EXPECT_EQ(post(id), fmt::format("can't post achievement, id {} not found", id));
    // Ids and places do not run in step: 13 goes out as "12", 46 as "24", 25 as "25" and 47 as
    // "46".
    for (const int id : {13, 46, 25, 47}) EXPECT_EQ(post(id), "");
    // This one maps to "80", which the fake refuses, so the service's own failure has a message
    // apart from that of an unknown id.
    EXPECT_EQ(post(82), "error posting achievement");
    EXPECT_EQ(games->reported, (Texts{"12", "24", "25", "46", "80"}));
}

TEST_F(OutsideTest, TheSocialLoginNamesWhatWentWrong) {
    const auto failureWith = [&](std::optional<SocialClient::Result> result) {
        social->login = result;
        return FailureOf(FacebookLogin(device).AskForAuthToken());
    };
    const auto good = social->login;
    EXPECT_EQ(failureWith(std::nullopt), "FacebookLogin:: no response");
    // These cases combine reasons to show which is named first: an error goes before a
    // cancellation, and so does an empty response. A cancellation is named only when a response
    // came with it.
    EXPECT_EQ(failureWith({{.error = "e", .cancelled = true}}), "FacebookLogin:: error: e");
    EXPECT_EQ(failureWith({{.cancelled = true}}), "FacebookLogin:: empty response");
    EXPECT_EQ(failureWith({{"", "{}", json::Value::Object(), true}}), "FacebookLogin:: cancelled");
    social->login = good;
    // The token comes from the prompt, the display name from the profile that Get returns.
    const FacebookToken token = Await(FacebookLogin(device).AskForAuthToken());
    EXPECT_EQ(std::tuple(token.DisplayName, token.Token), std::tuple("Fay", "token"));
}

TEST_F(OutsideTest, EveryLoginEndsWithItsFlagClearedAndARefusalIsRemembered) {
    FacebookUtil friends(api, player);
    std::vector<bool> results;
    // Notes false only if the login failed and loggingIn was already cleared, so each false entry
    // checks both.
    friends.OnLoggedIn.Add([&](bool loggedIn) { results.push_back(loggedIn || friends.loggingIn); });
    // Copied before the fields are changed, so the working result can be put back later.
    const auto good = social->login;
    social->login->accessToken.reset();  // a result that cannot be handled
    Await(friends.Login());
    social->login->cancelled = true;
    Await(friends.Login());
    // The player remembers the cancellation, so this login ends without a prompt, yet listeners
    // still hear of it: three results from two prompts.
    Await(friends.Login());
    EXPECT_EQ(social->prompts, 2);

    player.cancelled = false;
    social->login = good;
    host.Answer("false");
    Await(friends.Login());
    EXPECT_EQ(results, (std::vector{false, false, false, true}));
    EXPECT_EQ(player.token, "token");
    // A successful login is not enough: LoggedIn also needs "fb" among the account's providers.
    EXPECT_FALSE(friends.LoggedIn());
    account->Info.ProvidersAvailable = Texts{"fb"};
    EXPECT_TRUE(friends.LoggedIn());
}

TEST_F(OutsideTest, FriendsAreListedOnceWithTheOwnRowMergedIn) {
    FacebookUtil friends(api, player);
    SetBoards({{"a", 10}, {"ann-id", 40}});
    host.Answer(R"({"users":{"a":{"txapiID":"a","displayName":"Al"}}})", "/user/search");
    host.Respond({200, "a picture"}, "/a/picture");
    // Each board answers with the same two rows, yet every id is listed once, at difficulty 3.
    EXPECT_EQ(Rows(friends), "ann-id:3/40 a:3/10 ");
    EXPECT_EQ(BoardsAsked(), 4);
    // The row is listed before it is ready; a little time has to pass for that.
    loop.RunFor(0.2);
    EXPECT_TRUE(Await(friends.GetTopScores("Pond"))->at(1)->IsReady());

    // Difficulty counts before score: 99 on Hard does not replace 40 at difficulty 3, but 41 at
    // that difficulty does.
    player.rounds = {{"Pond", "Hard", 99}};
    EXPECT_EQ(Rows(friends), "ann-id:3/40 a:3/10 ");
    player.rounds = {{"Pond", "DEROREVIVI", 41}};
    EXPECT_EQ(Rows(friends), "ann-id:3/41 a:3/10 ");
    // The own row is merged anew on each call into a list that was kept, so changed rounds show
    // without another request.
    EXPECT_EQ(BoardsAsked(), 0);

    // Two hours are enough for the kept list to be given up.
    loop.Skip(2 * 60 * 60);
    loop.RunFrame();
    SetBoards({{"a", 1}, {"b", 5}, {"c", 4}, {"d", 3}, {"e", 2}, {"f", 9}});
    player.rounds = {{"Pond", "Normal", 7}};
    // Five rows are listed: f, the sixth entry, is missing despite its 9, and the own row stands
    // where a would. With difficulty 1 it comes last, although its 7 beats every score above it.
    EXPECT_EQ(Rows(friends), "b:3/5 c:3/4 d:3/3 e:3/2 ann-id:1/7 ");
    // One board was enough to fill the list this time, where the two-row answers above led to four
    // requests.
    EXPECT_EQ(BoardsAsked(), 1);
}

TEST_F(OutsideTest, AListThatFailedIsAskedForAgain) {
    FacebookUtil friends(api, player);
    host.Respond({502}, kBoards);
    // A failure must not be kept as a good list is, or the next call would give "invalid" again
    // without asking.
    EXPECT_EQ(Rows(friends), "invalid");
    SetBoards({{"a", 10}});
    EXPECT_EQ(Rows(friends), "a:3/10 ");
}

TEST_F(OutsideTest, ThePublicProfileHasALineForEachMap) {
    FacebookUtil friends(api, player);
    player.rounds = {{"Pond", "Hard", 80}, {"Town", "Easy", 3}};
    // There is no friends token yet, so this call sends nothing, and the single request below
    // belongs to the second call.
    friends.UploadPublicProfile();
    player.token = "token";
    friends.UploadPublicProfile();
    loop.RunFrame();
    const auto sent = host.TakeRequests();
    ASSERT_EQ(sent.size(), 1u);
    // The member "data" is a string with JSON text of its own, compared to the letter, including
    // the line breaks and the comma that leads the second entry.
    EXPECT_EQ(json::Parse(sent[0].Data())["data"].AsString(),
              "{\"version\": 1,\"HighestRound\":{\n\"Pond_Hard\" : 80\n,\"Town_Easy\" : 3\n}}");
}

}  // namespace
}  // namespace services
