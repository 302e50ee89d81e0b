/*
 * Tests how the host keeps accounts: creating them, logging in, changing passwords and ending
 * sessions. Each test starts from the fixture, where ann and bob are already logged in and guest
 * calls without a session. Calls take one of two ways: through the client, where RefusalOf turns
 * the exception into the refusal's type, or through Post, which signs the arguments and names the
 * address that they come from. Waits and limits run on the host's clock, which the tests skip
 * forward, so the order of tries and skips matters.
 */
#include <filesystem>

#include "host/HostFixture.h"
#include "host/Siege.h"
#include "util/Files.h"

namespace host {
namespace {

using namespace std::chrono_literals;
using json::Value;

using AccountsTest = HostTest;

TEST_F(AccountsTest, AnAccountIsFoundAgainByItsAddressInAnyCaseAndAfterARestart) {
    // The spaces around the name are cut off, while its quotes and umlaut must come back from the
    // database unchanged.
    const services::UserModel changed = Await(ann->User_Update.Call({.age = 1, .displayName = " Änn \"Quill\" "}));
    EXPECT_EQ(changed.displayName, "Änn \"Quill\"");
    host.Stop();
    host.Start();

    // Ann's session dates from before the restart, so sessions have to outlive the process just as
    // accounts do.
    EXPECT_EQ(Await(ann->User_Current.Call()).age, 1);
    const auto login = Await(guest.User_LoginZelk.Call(" Ann@Example.ORG", TestHost::kPassword));
    EXPECT_EQ(login.user.txapiID, ann->ID);
    EXPECT_EQ(login.user.displayName, changed.displayName);
    EXPECT_NE(login.session.sessionID, ann->SessionID);
}

// The first row has an empty password and name too, so the taken address is checked before them.
// The last name takes two bytes a letter in UTF-8, more bytes than the 25 digits refused above it,
// so length cannot be judged in bytes.
TEST_F(AccountsTest, WhatCannotBeAnAccountIsRefused) {
    const struct {
        const char *email, *password, *name, *refusal;
    } cases[] = {
        {"ANN@example.org", "", "", refusals::kEmailAlreadyTaken},
        {"cy", "long enough", "Cy", refusals::kInvalidEmail},
        {"cy@example.org", "short", "Cy", refusals::kPasswordTooShort},
        {"cy@example.org", "long enough", "  ", refusals::kInvalidName},
        {"cy@example.org", "long enough", "Cy,99", refusals::kInvalidName},
        {"cy@example.org", "long enough", "<size=999>", refusals::kInvalidName},
        {"cy@example.org", "long enough", "1234567890123456789012345", refusals::kInvalidName},
        {"cy'); DROP TABLE accounts;--@x", "long enough", "Cy", refusals::kInvalidEmail},
        {"cy');--@example.org", "long enough", "ääääääääääääääääääääääää", "accepted"},
    };
    // Several rows share one address. That works because a refused call leaves no account behind;
    // otherwise the next row would get kEmailAlreadyTaken.
    for (const auto& c : cases)
        EXPECT_EQ(RefusalOf(guest.User_CreateZelk.Call(c.email, c.password, c.name)), c.refusal) << c.email << c.name;
}

TEST_F(AccountsTest, WrongPasswordsAreSlowedForWhoeverTriesThem) {
    const auto login = [&](const char* password, const char* fromAddress = "2001:db8::1") {
        const Value arguments = Value::Object({{"email", "ann@example.org"}, {"password", password}});
        return Post(guest, services::endpoints::User_LoginZelk::kPath, arguments, fromAddress);
    };
    // The first five wrong guesses cost no wait.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(login("a guess"), refusals::kWrongLogin);
    // Each further try doubles the wait: 1, 2, 4 ... 64 seconds.
    for (int i = 0; i < 6; ++i) {
        // The shift gives 1, 2, 4, 8, 16 and 32 seconds, each just enough for one more guess. The
        // eleventh failure in all then leaves a wait of 64 seconds.
        host->clock.Skip(kSecond << i);
        EXPECT_EQ(login("a guess"), refusals::kWrongLogin);
    }
    // During the wait even the right password is refused, so the answer does not tell whether it
    // was right.
    EXPECT_EQ(login(TestHost::kPassword), refusals::kTooManyTries);
    // IPv6 senders are told apart by the first 64 bits. This address differs from the first one in
    // the last 64 and shares its wait; the next differs in the fourth group and does not.
    EXPECT_EQ(login(TestHost::kPassword, "2001:db8::ffff:ffff:ffff:ffff"), refusals::kTooManyTries);
    EXPECT_EQ(login(TestHost::kPassword, "2001:db8:0:1::1"), "accepted");
    EXPECT_EQ(RefusalOf(guest.User_LoginZelk.Call("bob@example.org", TestHost::kPassword)), "accepted");
    // The tries refused meanwhile have not lengthened the wait.
    host->clock.Skip(64 * kSecond);
    EXPECT_EQ(login(TestHost::kPassword), "accepted");
    EXPECT_EQ(login("a guess"), refusals::kWrongLogin);
}

TEST_F(AccountsTest, OneNetworkCanNeitherTryAccountAfterAccountNorMakeThemWithoutEnd) {
    const auto post = [&](const char* path, int number, const char* password, const std::string& fromAddress) {
        // Each number is another account, so the wait for a single account does not come into play
        // and the limit on the sending address is what gets reached.
        const std::string email = std::to_string(number) + "@example.org";
        return Post(guest, path, Value::Object({{"username", "Cy"}, {"email", email}, {"password", password}}),
                    fromAddress);
    };
    const char *login = services::endpoints::User_LoginZelk::kPath,
               *create = services::endpoints::User_CreateZelk::kPath;
    EXPECT_THAT(TriesThatCount([&](int n) { return post(create, n, "long enough", "192.0.2.7"); }),
                testing::AnyOf(20, 21));
    // The neighbouring IPv4 address has its own allowance. Account 50, made here, is the one used
    // for the repeated logins below.
    EXPECT_EQ(post(create, 50, "long enough", "192.0.2.8"), "accepted");
    // Creating tells who has an account, so it counts as logging in.
    EXPECT_THAT(TriesThatCount([&](int n) { return post(n % 2 ? login : create, n, "", "192.0.2.9"); }),
                testing::AnyOf(30, 31));
    // Logins that succeed are not counted, or the friends behind one router would lock each other out. The game tries
    // to create the account before each.
    host->clock.Skip(kSecond);
    // Even numbers create and are refused as taken, odd ones log in. 100 is where TriesThatCount
    // stops by itself, so no try was refused as too many, although this address was cut off a
    // second ago.
    EXPECT_EQ(TriesThatCount([&](int n) { return post(n % 2 ? login : create, 50, "long enough", "192.0.2.9"); }), 100);
    host->clock.Skip(2 * kHour);
    EXPECT_EQ(post(create, 51, "long enough", "192.0.2.7"), "accepted");
}

TEST_F(AccountsTest, ANewPasswordTakesTheOldOneAndEndsTheOtherSessions) {
    const auto elsewhere = LogIn(guest, "ann@example.org");
    const auto change = [&](const services::Api& api, const char* from, const char* to) {
        return Post(api, Accounts::kPasswordPath, Value::Object({{"password", from}, {"newPassword", to}}));
    };
    // The right password is not enough without a session.
    EXPECT_EQ(change(guest, TestHost::kPassword, "acorn caps"), refusals::kInvalidSession);
    EXPECT_EQ(change(annsApi, "a guess", "acorn caps"), refusals::kWrongPassword);
    EXPECT_EQ(change(annsApi, TestHost::kPassword, "acorn"), refusals::kPasswordTooShort);
    // The refused changes must not have ended the other session.
    EXPECT_EQ(RefusalOf(elsewhere->User_Current.Call()), "accepted");

    EXPECT_EQ(change(annsApi, TestHost::kPassword, "acorn caps"), "accepted");
    EXPECT_EQ(RefusalOf(elsewhere->User_Current.Call()), refusals::kInvalidSession);
    EXPECT_EQ(RefusalOf(ann->User_Current.Call()), "accepted");
    EXPECT_EQ(RefusalOf(bob->User_Current.Call()), "accepted");
    EXPECT_EQ(RefusalOf(guest.User_LoginZelk.Call("ann@example.org", TestHost::kPassword)), refusals::kWrongLogin);
    EXPECT_EQ(RefusalOf(guest.User_LoginZelk.Call("ann@example.org", "acorn caps")), "accepted");
    // A session alone does not allow endless guessing of the password: as with logins, five wrong
    // ones are free.
    EXPECT_THAT(TriesThatCount([&](int) { return change(annsApi, "a guess", "stolen goods"); }), testing::AnyOf(5, 6));
}

// He keeps on logging in, or changing the password to the one that he knows, while the operator gives it a new one.
TEST_F(AccountsTest, ANewPasswordKeepsOutWhoeverTriesTheOldOneJustThen) {
    Database& database = host->database;
    // Both values are kept so that each round below can put the account back as it was.
    const auto oldHash = database.Text("SELECT passwordHash FROM accounts WHERE id = ?", {ann->ID});
    const auto session = database.Text("SELECT hash FROM sessions WHERE account = ?", {ann->ID});
    // One body serves both paths. Logging in uses the address and the password; changing uses both
    // passwords, which are equal, so that a success leaves the old password valid for the next
    // call.
    const std::string old = R"({"email":"ann@example.org","password":"melon seeds","newPassword":"melon seeds"})";
    for (const std::string path : {services::endpoints::User_LoginZelk::kPath, Accounts::kPasswordPath}) {
        for (int i = 0; i < 5; ++i) {
            std::string password;
            {
                // The siege lives only in this block, so it is gone before the sessions are
                // counted. Waiting for a first success makes sure that the old password really was
                // being accepted when the reset came.
                Siege siege;
                siege.Begin(4, annsApi.MasterAuthority(),
                            [&](RawCaller& caller) { return !caller.Call(path, old).empty(); });
                while (siege.successes == 0) std::this_thread::sleep_for(1ms);
                password = ResetPassword(database, "ann@example.org");
            }
            // A login that checked the old hash before the reset but stored its session after it
            // would show up here as a row.
            EXPECT_EQ(database.Number("SELECT count(*) FROM sessions WHERE account = ?", {ann->ID}), 0) << path;
            const Value login = Value::Object({{"email", "ann@example.org"}, {"password", password}});
            // This would fail if a password change begun before the reset had written the old
            // password over the new one.
            EXPECT_EQ(Post(guest, services::endpoints::User_LoginZelk::kPath, login), "accepted") << path;

            // The siege's late calls count as wrong tries, so their waits have to pass before the
            // next round. The reset also ended ann's session, which annsApi still signs with,
            // hence the row put back below.
            host->clock.Skip(2 * kHour);
            database.Run("UPDATE accounts SET passwordHash = ? WHERE id = ?", {oldHash, ann->ID});
            database.Run("INSERT INTO sessions (hash, account) VALUES (?, ?)", {session, ann->ID});
        }
    }
}

TEST_F(AccountsTest, LoggingOutEndsOneSession) {
    const auto elsewhere = LogIn(guest, "ann@example.org");
    // This session takes the play session by force, so ann could not get it without force unless
    // logging out had released it.
    Await(elsewhere->User_CheckAndSetPlaySession.Call(60, "test", true));
    EXPECT_TRUE(Await(elsewhere->User_Logout.Call()));
    EXPECT_EQ(RefusalOf(elsewhere->User_Current.Call()), refusals::kInvalidSession);
    EXPECT_TRUE(Await(ann->User_CheckAndSetPlaySession.Call(60, "test", false)).Success);  // nobody holds it now
}

TEST_F(AccountsTest, NeitherPasswordsNorSessionsAreStored) {
    // The host is stopped first, so that nothing writes to the file while it is read.
    host.Stop();
    const std::string stored = util::ReadText(host.DataFolder() + "/services.sqlite");
    EXPECT_THAT(stored, testing::HasSubstr("$argon2id$"));
    EXPECT_EQ(stored.find(TestHost::kPassword), stored.npos);
    EXPECT_EQ(stored.find(ann->SessionID), stored.npos);
    EXPECT_EQ(std::filesystem::status(host.DataFolder() + "/services.sqlite").permissions(),
              std::filesystem::perms(0600));
}

TEST_F(AccountsTest, WithAnUnknownSessionOneIsAGuest) {
    // The identity is ann's in all but the session, so her ID alone must open nothing: not her
    // account, not her wallets. The time needs no account and is still told.
    services::Identity forged = services::Identity::CreateNew(*ann);
    forged.SessionID = "0123";
    const auto account = annsApi.CreateZelkAccount(forged);
    EXPECT_EQ(RefusalOf(account->User_Current.Call()), refusals::kInvalidSession);
    EXPECT_EQ(RefusalOf(account->Bank_GetBalances.Call(ann->ID, {"w"})), refusals::kNotYours);
    EXPECT_NEAR(Await(annsApi.Utils_GetTime.Call()), kNewYear2030, kMinute);
}

TEST_F(AccountsTest, OthersSeeANameAndNoAddress) {
    const auto users = Await(bobsApi.User_Find.Call({ann->ID, "nobody"}, services::UserFindMethod::Zelk_ID));
    // The unknown ID is left out of the result and does not make the call fail.
    ASSERT_EQ(users.Count(), 1);
    EXPECT_EQ(users.At(0).value.displayName, "ann");
    EXPECT_EQ(users.At(0).value.email, "");
    EXPECT_EQ(RefusalOf(bobsApi.User_Find.Call({"ann@example.org"}, services::UserFindMethod::EMAIL)),
              refusals::kNotServed);
}

TEST_F(AccountsTest, OneDevicePlaysAtATime) {
    const auto second = LogIn(guest, "ann@example.org");
    const auto check = [&](services::ZelkAccount& account, bool force) {
        return Await(account.User_CheckAndSetPlaySession.Call(60, "test", force));
    };
    // Being logged in does not make ann online; holding the play session does.
    EXPECT_FALSE(Await(bob->User_GetOnline.Call(ann->ID)).IsOnline);
    EXPECT_TRUE(check(*ann, false).Success);
    // Whoever holds the play session may renew it without force.
    EXPECT_TRUE(check(*ann, false).Success);
    EXPECT_TRUE(Await(bob->User_GetOnline.Call(ann->ID)).IsOnline);

    const auto other = check(*second, false).OtherSession;
    ASSERT_TRUE(other);
    // The 60 seconds may have run down a little, as the host's clock goes on; 50 to 60 are
    // accepted.
    EXPECT_NEAR(other->ExpiresIn, 55, 5);
    // The refused device learns of the other session, but not by any part of its real ID, which
    // would let it act as that session.
    EXPECT_EQ(ann->SessionID.find(other->SessionID), std::string::npos);

    EXPECT_TRUE(check(*second, true).Success);
    EXPECT_FALSE(check(*ann, false).Success);
    // A minute uses up the 60 seconds that the second device asked for, so ann needs no force.
    host->clock.Skip(kMinute);
    EXPECT_TRUE(check(*ann, false).Success);
}

TEST_F(AccountsTest, PlatformLoginsAndWhatTheGameNeverCallsAreRefused) {
    EXPECT_EQ(RefusalOf(guest.User_CreateSteam.Call("7", "8f14e45fceea167a5a36dedd4bea2543", "x")),
              refusals::kNotServed);
    EXPECT_EQ(RefusalOf(guest.User_LoginGooglePlay.Call("7", "8f14e45fceea167a5a36dedd4bea2543")),
              refusals::kNotServed);
    EXPECT_EQ(RefusalOf(ann->Friends_List.Call()), refusals::kNotServed);
    EXPECT_EQ(RefusalOf(ann->PubSub_Send.Call({"inbox"}, "a gift for myself")), refusals::kNotServed);
    // This call is served, but the account already has an address.
    EXPECT_EQ(RefusalOf(ann->User_LinkEmail.Call("x@example.org", "long enough")), refusals::kProviderAlreadyUsed);
}

}  // namespace
}  // namespace host
