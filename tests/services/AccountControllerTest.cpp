/*
 * Logs players in through the account controller while a scripted host plays the server, and
 * checks what the controller keeps, announces and refuses. A login sends requests through the Api,
 * sets ZelkAccount, waits for the take-over handlers and then fires the new-account event. Results
 * are read from the error of a task, from ZelkAccount, and from the list that the two listeners
 * fill in the order in which they are called. Scripted answers stay in force until they are
 * replaced, so the order of the host lines within a test matters.
 */
#include "services/ScriptedHost.h"
#include "services/accounts/AccountController.h"
#include "services/accounts/PlatformLogins.h"

namespace services {
namespace {

using async::Task;
using testing::HasSubstr;
using testing::StartsWith;
using testing::ThrowsMessage;

class AccountControllerTest : public ClientTest {
protected:
    AccountControllerTest() {
        host.Answer(R"({"user":{"txapiID":"ann-id","displayName":"Ann"},"session":{"sessionID":"s"}})");
        controller.NewZelkAccountEvent.Add(
            [this](const auto& account) { heard.push_back("new " + account->DisplayName); });
        controller.IdentityUpdatedEvent.Add([this](const Identity& identity) {
            heard.push_back("now " + *identity.DisplayName);
            // The entry is pushed before the throw, so the tests see both that the listener ran
            // and that its exception does not come out of the call that fired the event.
            throw std::runtime_error("a faulty listener");
        });
    }
    Task<> LogIn() { return controller.LoginWithEmail("Ann", "ann@example.org", "secret"); }

    ZelkAccountController controller{api, nullptr};
    Texts heard;
};

TEST_F(AccountControllerTest, LoggingInGoesOnOnlyWhenTheAccountMayExist) {
    const std::string creation = "/user/create/plumo";
    host.Respond({502}, creation);
    EXPECT_THAT(FailureOf(LogIn()), StartsWith("NetworkError"));
    host.Refuse("ERR_INVALID_PARAMETER", creation);
    EXPECT_THAT(FailureOf(LogIn()), StartsWith("InvalidRequestError"));
    EXPECT_EQ(controller.ZelkAccount, nullptr);

    // A taken address is the refusal after which the login goes on to an existing account; the 502
    // and the invalid parameter above end it and leave ZelkAccount null.
    host.Refuse(refusals::kEmailAlreadyTaken, creation);
    Await(LogIn());
    EXPECT_EQ(controller.ZelkAccount->SessionID, "s");
    host.Respond({200, "unreadable"}, creation);
    // With Ann still set, a further login fails for that reason rather than for the unreadable
    // body, and adds no second entry to the list.
    EXPECT_EQ(FailureOf(LogIn()), "ZelkAccountController:: ZelkAccount is already defined");
    EXPECT_EQ(heard, Texts{"new Ann"});
}

TEST_F(AccountControllerTest, TheAccountIsAnnouncedOnlyAfterThePlayerTookItOver) {
    // Copies of a Task share their state: the handler hands out a copy, and rejecting the original
    // below still fails the login that waits for it.
    const Task<> takeOver = Task<>::Pending();
    controller.loadNewZelkAccountEvent.push_back([&](const auto&) { return takeOver; });
    const Task<> login = LogIn();
    loop.RunFor(0.2);
    ASSERT_NE(controller.ZelkAccount, nullptr);
    takeOver.Reject(std::runtime_error("the disk is full"));
    EXPECT_EQ(FailureOf(login), "the disk is full");
    // The account is set before the handlers have finished and stays set when one fails; just the
    // announcement is withheld.
    EXPECT_NE(controller.ZelkAccount, nullptr);
    EXPECT_TRUE(heard.empty());
}

TEST_F(AccountControllerTest, OnlyDetailsThatDifferAreAnnounced) {
    // Without an account there is nothing to refresh, so the task succeeds and sends no request.
    Await(controller.UpdateZelkAccount());
    EXPECT_TRUE(host.TakeRequests().empty());
    Await(LogIn());
    Await(controller.UpdateZelkAccount());
    controller.LoadNewZelkAccountDetails(
        {.txapiID = "ann-id", .displayName = "Annie", .providersAvailable = Texts{"a"}});
    // Nothing but the providers changes from a to b here, which adds no second "now Annie".
    controller.LoadNewZelkAccountDetails(
        {.txapiID = "ann-id", .displayName = "Annie", .providersAvailable = Texts{"b"}});
    EXPECT_THAT([&] { controller.LoadNewZelkAccountDetails({.txapiID = "bob-id"}); },
                ThrowsMessage<std::logic_error>("Zelk Account doesn't match new details"));
    // A refresh that the host fails neither throws nor alters the account.
    host.Respond({502});
    Await(controller.UpdateZelkAccount());
    EXPECT_EQ(heard, (Texts{"new Ann", "now Annie"}));

    const Identity stored = json::Read<Identity>(json::Write(Identity::CreateNew(*controller.ZelkAccount)));
    EXPECT_TRUE(stored.isValid() && stored.Equals(Identity::CreateNew(*controller.ZelkAccount)));
    EXPECT_FALSE(json::Read<Identity>(R"({"ZelkID":"a","SessionID":"s"})").isValid());
}

TEST_F(AccountControllerTest, ProvidersThatCannotAnswerFailTheTask) {
    EXPECT_EQ(FailureOf(controller.LinkToAuthProvider(AuthProviderType::STEAM)),
              "Zelk account is null, can't link to another provider");
    EXPECT_EQ(FailureOf(controller.LoginToAuthProvider(AuthProviderType(9))), "undefined authentication provider 9");
    EXPECT_THAT(FailureOf(controller.LoginToAuthProvider(AuthProviderType::STEAM)), HasSubstr("STEAM"));
}

TEST_F(AccountControllerTest, CredentialsAtHandReachTheirOwnEndpointAndLeaveTheSlotsAlone) {
    // With 502 for an answer no login succeeds, so ZelkAccount stays null and the next one can
    // start on the same controller.
    host.Respond({502});
    const auto social = controller.AuthenticationProviders.Facebook = std::make_shared<FacebookLogin>(device);
    const auto expectSent = [&](const Task<>& login, const std::string& path, const std::string& part) {
        FailureOf(login);
        const ScriptedHost::Asked asked = host.LastRequest();
        EXPECT_EQ(asked.path, "/user/create/" + path);
        EXPECT_THAT(asked.Data(), testing::AllOf(HasSubstr(part), HasSubstr("Ann")));
    };
    expectSent(controller.LoginWithFacebook("Ann", "t"), "facebook", R"("accessToken":"t")");
    expectSent(controller.LoginWithGameCenter("Ann", "i"), "gamecenter", R"("identifier":"i")");
    expectSent(controller.LoginWithGooglePlay("Ann", "i"), "googleplay", R"("identifier":"i")");
    expectSent(controller.LoginWithSteam("Ann", "i"), "steam", R"("identifier":"i")");
    expectSent(controller.LoginWithKong("Ann", "u", "t"), "kongregate", R"("userid":"u","token":"t")");
    expectSent(controller.LoginWithTXWebsite("Ann", "u", "t"), "mytx", R"("u","displayName":"Ann","token":"t")");
    EXPECT_EQ(controller.AuthenticationProviders.Facebook, social);
    EXPECT_EQ(controller.AuthenticationProviders.Steam, nullptr);
}

TEST_F(AccountControllerTest, OnceDeactivatedItTellsNobodyAndRefusesAll) {
    const Task<> underWay = LogIn();
    // The login is still on its way. It may finish and set the account, but the listeners are no
    // longer called.
    controller.Deactivate();
    Await(underWay);
    EXPECT_NE(controller.ZelkAccount, nullptr);
    EXPECT_TRUE(heard.empty());
    // These two throw from the call itself, whereas UpdateZelkAccount reports through the task it
    // returns.
    EXPECT_THROW(LogIn(), std::logic_error);
    EXPECT_THROW(controller.LogPlayerIn({}), std::logic_error);
    EXPECT_EQ(FailureOf(controller.UpdateZelkAccount()), "ZelkAccountController:: already deactivated");
}

}  // namespace
}  // namespace services
