/*
 * Serves the calls about accounts: creating them, logging in and out, changing profile and
 * password, finding users and telling who is playing. The constructor binds each path to a
 * handler, open to anyone or only to accounts. Identify turns a session id into the account and
 * session hash on which the latter handlers rely. Passwords are kept as Argon2id hashes and
 * sessions as SHA-256 hashes. Create, Login and ChangePassword count tries, and changes that take
 * several statements run in one transaction.
 */
#include "host/Accounts.h"

#include <argon2.h>

#include <algorithm>

#include "host/Clock.h"
#include "host/Database.h"
#include "services/Hashes.h"
#include "services/endpoints/Endpoints.h"
#include "util/TextFormat.h"
#include "util/Utf8.h"

namespace host {
namespace {

using json::Value;
using services::HashUtilities::HexSha256;
using namespace services::endpoints;

constexpr std::size_t kLongestEmail = 254, kShortestPassword = 8, kLongestPassword = 256;
constexpr std::size_t kLongestDisplayName = 24;  // characters
// The game keeps no password to log in again with, so a session lasts until this many newer ones have pushed it out.
constexpr int kMostSessions = 32;
constexpr std::int64_t kNever = 253'402'300'799'000;  // the end of the calendar

// The unsigned parameter matters: as a plain char, a byte of a UTF-8 letter may be negative and
// would count as below a space.
bool IsControl(unsigned char c) { return c < ' ' || c == 127; }

// Used both for storing and for looking up, so the same address typed with capitals or spaces
// around it finds the same row.
std::string NormalEmail(std::string_view text) { return util::ToLower(util::Trim(text)); }

void CheckEmail(const std::string& email) {
    // Checks only the shape: something before the first @, something after it, and no space or
    // control character.
    const std::size_t at = email.find('@');
    if (at == 0 || at == email.npos || at + 1 == email.size() || email.find(' ') != email.npos ||
        std::ranges::any_of(email, IsControl))
        throw Refusal(refusals::kInvalidEmail, "That does not look like an e-mail address.");
}

// Others see it: on a leaderboard it stands in a list with commas, and labels read < as mark-up.
std::string DisplayName(const Call& call, std::string_view key) {
    const std::string name(util::Trim(call.Text(key, 1024)));
    // Counted in characters after trimming, so 24 letters of two bytes each are still allowed.
    if (name.empty() || util::CountCharacters(name) > kLongestDisplayName)
        throw Refusal(refusals::kInvalidName, "A name has 1 to 24 letters.");
    if (name.find_first_of(",<>") != name.npos || std::ranges::any_of(name, IsControl))
        throw Refusal(refusals::kInvalidName, "A name cannot have a comma, < or > in it.");
    return name;
}

void CheckNewPassword(const std::string& password) {
    if (password.size() < kShortestPassword)
        throw Refusal(refusals::kPasswordTooShort, "A password has at least 8 characters.");
}

// The text holds the salt and the costs too, so these may change without locking anybody out.
std::string EncodedHash(const std::string& password, int memory) {
    constexpr int kPasses = 2, kLanes = 1, kHashLength = 32;
    const std::string salt = services::RandomBytes(16);
    // The encoded text for this salt and hash takes about a hundred characters. If it did not fit,
    // the library would return an error, which is thrown below.
    char encoded[256];
    // The library takes the memory cost in KiB.
    const int status = argon2id_hash_encoded(kPasses, memory, kLanes, password.data(), password.size(), salt.data(),
                                             salt.size(), kHashLength, encoded, sizeof encoded);
    if (status != ARGON2_OK) throw std::runtime_error(argon2_error_message(status));
    return encoded;
}

// Of the tries that one network has at one account.
std::string TryKey(const Call& call, const std::string& account) { return account + ' ' + call.Network(); }

// Enough to tell two sessions apart in a log, and of no use for anything else.
std::string PublicName(const std::string& sessionHash) { return sessionHash.substr(0, 8); }

// Holds one place of the semaphore for as long as it lives, and gives it back when hashing throws
// too. Each hash fills a good deal of memory, so this bounds how many are worked out at once.
class Turn {
public:
    explicit Turn(std::counting_semaphore<>& semaphore) : semaphore_(semaphore) { semaphore_.acquire(); }
    ~Turn() { semaphore_.release(); }

private:
    std::counting_semaphore<>& semaphore_;
};

}  // namespace

Accounts::Accounts(Database& database, Routes& routes, int passwordMemory)
    : database_(database), passwordMemory_(passwordMemory) {
    // The routes keep handlers that point to this object, so it must stay in place as long as
    // calls are served.
    routes.ForAnyone(User_CreateZelk::kPath, std::bind_front(&Accounts::Create, this));
    routes.ForAnyone(User_LoginZelk::kPath, std::bind_front(&Accounts::Login, this));
    routes.ForAccounts(User_Logout::kPath, std::bind_front(&Accounts::Logout, this));
    routes.ForAccounts(User_Update::kPath, std::bind_front(&Accounts::Update, this));
    routes.ForAccounts(kPasswordPath, std::bind_front(&Accounts::ChangePassword, this));
    routes.ForAccounts(User_Find::kPath, std::bind_front(&Accounts::Search, this));
    routes.ForAccounts(User_CheckAndSetPlaySession::kPath, std::bind_front(&Accounts::CheckAndSetPlaySession, this));
    routes.ForAccounts(User_GetOnline::kPath, std::bind_front(&Accounts::CheckOnline, this));
    routes.ForAccounts(User_Current::kPath,
                       [this](const Call& call) { return Value::Object({{"user", User(call.account, true)}}); });
    routes.ForAccounts(User_LinkEmail::kPath, [](const Call&) -> Value {
        throw Refusal(refusals::kProviderAlreadyUsed, "This account has an e-mail address already.");
    });
}

void Accounts::Identify(const std::string& sessionID, Call& call) const {
    // Without a session, or with one that is not in the table, the call simply stays without an
    // account.
    if (sessionID.empty()) return;
    std::string hash = HexSha256(sessionID);
    if (const auto account = database_.Text("SELECT account FROM sessions WHERE hash = ?", {hash})) {
        call.account = *account;
        call.sessionHash = std::move(hash);
    }
}

Value Accounts::Create(const Call& call) {
    const std::string email = NormalEmail(call.Text("email", kLongestEmail));
    const std::string& password = call.Text("password", kLongestPassword);
    // Thrown in two places: when the address is found at once, and when the insert below meets it.
    const Refusal taken(refusals::kEmailAlreadyTaken, "There is an account with this e-mail address already.");
    // This check comes first: the game tries to create an account before every login, and goes on only after this very
    // refusal. The refusal tells who has an account, so it counts as a failed login, unless the password was right.
    logins_.Try(call.Network(), call.now);
    if (const auto account = FindAccountByEmail(database_, email)) {
        if (!password.empty() && CheckPassword(*account, password)) logins_.Excuse(call.Network());
        throw taken;
    }

    // Checked only after the lookup, so somebody who has an account gets the refusal that the game
    // waits for and not one about his name.
    const std::string name = DisplayName(call, "username");
    CheckEmail(email);
    CheckNewPassword(password);
    // Counted after the checks, so a mistyped form does not use up a creation. Calls from this
    // machine are not counted.
    if (!call.IsFromThisMachine()) creations_.Try(call.Network(), call.now);

    const std::string id = RandomHex(12), hash = HashPassword(password);
    // Hashing takes time, and another call may have taken the address since the lookup. The insert
    // then writes nothing, and the answer is the same as for an address found at once.
    if (!database_.Run("INSERT OR IGNORE INTO accounts (id, email, passwordHash, shortcode, displayName, createdAt) "
                       "VALUES (?, ?, ?, ?, ?, ?)",
                       {id, email, hash, RandomCode(10), name, call.now}))
        throw taken;
    // An account that was really created is not held against the network as a failed login.
    logins_.Excuse(call.Network());
    return Value::Object({{"user", User(id, true)}});
}

Value Accounts::Login(const Call& call) {
    const std::string email = NormalEmail(call.Text("email", kLongestEmail));
    const std::string& password = call.Text("password", kLongestPassword);
    const auto id = FindAccountByEmail(database_, email);
    // Counted before the slow check of the password, so calls that run side by side are all
    // counted before any of them is decided. The account's own count needs a known account.
    logins_.Try(call.Network(), call.now);
    if (id) loginsOfAccount_.Try(TryKey(call, *id), call.now);
    const auto sessionID = id ? NewSession(*id, password) : std::nullopt;
    // An unknown address and a wrong password give the same answer, so it does not tell which of
    // the two was wrong.
    if (!sessionID) throw Refusal(refusals::kWrongLogin, "That e-mail address and password do not belong together.");
    logins_.Excuse(call.Network());
    loginsOfAccount_.Forget(TryKey(call, *id));
    const Value session = Value::Object({{"sessionID", *sessionID}, {"expires", kNever}});
    return Value::Object({{"user", User(*id, true)}, {"session", session}});
}

// The account's other sessions stay.
Value Accounts::Logout(const Call& call) {
    // Both rows go together. If the play session stayed, the account would still seem to be
    // playing until that ran out.
    Database::Transaction transaction(database_);
    database_.Run("DELETE FROM sessions WHERE hash = ?", {call.sessionHash});
    database_.Run("DELETE FROM playSessions WHERE sessionHash = ?", {call.sessionHash});
    transaction.Commit();
    return Value::Object({{"success", true}});
}

Value Accounts::Update(const Call& call) {
    // A field that was not sent becomes null or -1, and the statement then keeps the old value. A
    // call with only an avatar of 7 changes nothing else. The range from 0 keeps -1 free for this
    // meaning.
    const auto text = [&](const char* key) { return call.Has(key) ? std::optional(call.Text(key, 64)) : std::nullopt; };
    const auto number = [&](const char* key) { return call.Has(key) ? call.Number(key, 0, 1'000'000) : -1; };
    const auto name = call.Has("displayName") ? std::optional(DisplayName(call, "displayName")) : std::nullopt;
    database_.Run(
        "UPDATE accounts SET displayName = coalesce(?, displayName), country = coalesce(?, country), "
        "continent = coalesce(?, continent), age = coalesce(nullif(?, -1), age), "
        "avatar = coalesce(nullif(?, -1), avatar) WHERE id = ?",
        {name, text("country"), text("continent"), number("age"), number("avatar"), call.account});
    return Value::Object({{"user", User(call.account, true)}});
}

// A session alone will not do: somebody else may be sitting at the player's machine. Whoever got in with the old
// password is out.
Value Accounts::ChangePassword(const Call& call) {
    const std::string& password = call.Text("newPassword", kLongestPassword);
    CheckNewPassword(password);
    // Counted under the same key as a login, so guesses made here and there add up.
    loginsOfAccount_.Try(TryKey(call, call.account), call.now);
    const Refusal wrong(refusals::kWrongPassword, "That is not the account's password.");
    const auto oldHash = CheckPassword(call.account, call.Text("password", kLongestPassword));
    if (!oldHash) throw wrong;
    // Worked out before the transaction begins, so that the slow hash does not hold it open.
    const std::string newHash = HashPassword(password);
    Database::Transaction transaction(database_);
    // Repeats the conditions at the moment of writing. If the password was changed or this session
    // ended while the hashes were worked out, no row fits and the change is refused.
    if (!database_.Run("UPDATE accounts SET passwordHash = ? WHERE id = ? AND passwordHash = ? AND "
                       "EXISTS (SELECT 1 FROM sessions WHERE hash = ?)",
                       {newHash, call.account, *oldHash, call.sessionHash}))
        throw wrong;
    // His own session stays, so he need not log in again.
    database_.Run("DELETE FROM sessions WHERE account = ? AND hash != ?", {call.account, call.sessionHash});
    transaction.Commit();
    loginsOfAccount_.Forget(TryKey(call, call.account));
    return Value::Object({{"success", true}});
}

// Only by id: nobody is to learn who has which address.
Value Accounts::Search(const Call& call) {
    if (call.Name("method") != "txapiID") throw Refusal(refusals::kNotServed, "accounts are found only by their id");
    Value users = Value::Object();
    for (const std::string& id : call.Names("keys", 100)) {
        // An id without an account is left out of the answer and does not make the call fail.
        if (Value user = User(id, false); !user.IsNull()) users.Set(id, std::move(user));
    }
    return Value::Object({{"users", users}});
}

// This answer counts in seconds, the next one in milliseconds.
Value Accounts::CheckAndSetPlaySession(const Call& call) {
    const std::int64_t expiresAt = call.now + call.Number("duration", 0, kDay);
    Database::Transaction transaction(database_);
    // An account has one row here. A second session takes it over only if it asks to be current or
    // the entry has run out; otherwise the row stays, and the answer describes the session that
    // holds it. No duration exceeds a day, so an entry that ends later than a day from now was
    // written under a clock that was ahead, and may be replaced too.
    database_.Run(
        "INSERT INTO playSessions VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE "
        "SET sessionHash = ?2, gameState = ?3, expiresAt = ?4 "
        "WHERE ?5 OR sessionHash = ?2 OR expiresAt <= ?6 OR expiresAt > ?6 + ?7",  // the clock was set back
        {call.account, call.sessionHash, call.Text("gamestate", Call::kLongestName), expiresAt,
         call.Flag("makeCurrent"), call.now, kDay});
    transaction.Commit();
    auto playing =
        database_.Query("SELECT sessionHash, gameState, expiresAt FROM playSessions WHERE account = ?", {call.account});
    playing.Next();
    return Value::Object({{"online", Value::Object({{"currentSessionIsActive", playing.Text(0) == call.sessionHash},
                                                    {"hasSession", true},
                                                    {"sessionID", PublicName(playing.Text(0))},
                                                    {"gamestate", playing.Text(1)},
                                                    {"expiresIn", (playing.Number(2) - call.now) / kSecond}})}});
}

Value Accounts::CheckOnline(const Call& call) {
    auto playing =
        database_.Query("SELECT sessionHash, expiresAt FROM playSessions WHERE account = ? AND expiresAt > ?",
                        {call.Name("txapiID"), call.now});
    Value online = Value::Object({{"hasSession", false}});
    if (playing.Next()) {
        // The cap serves the same case of a clock set back, where the remaining time could exceed
        // the longest duration.
        online = Value::Object({{"hasSession", true},
                                {"sessionID", PublicName(playing.Text(0))},
                                {"expiresIn", std::min(playing.Number(1) - call.now, kDay)}});
    }
    return Value::Object({{"online", online}});
}

// Null when there is no such account.
Value Accounts::User(const std::string& id, bool isForItsOwner) const {
    auto row = database_.Query(
        "SELECT displayName, shortcode, avatar, email, age, country, continent FROM accounts WHERE id = ?", {id});
    if (!row.Next()) return nullptr;
    Value user = Value::Object(
        {{"txapiID", id}, {"displayName", row.Text(0)}, {"shortcode", row.Text(1)}, {"avatar", row.Number(2)}});
    // Other players see only the id, name, shortcode and avatar.
    if (isForItsOwner) {
        user.Set("email", row.Text(3));
        user.Set("age", row.Number(4));
        user.Set("country", row.Text(5));
        user.Set("continent", row.Text(6));
        user.Set("providersAvailable", Value::Array({"email"}));
    }
    return user;
}

// Nothing if the password is wrong. Only the session's hash is kept: who reads the database cannot speak for anybody.
std::optional<std::string> Accounts::NewSession(const std::string& account, const std::string& password) {
    const auto passwordHash = CheckPassword(account, password);
    if (!passwordHash) return std::nullopt;
    const std::string sessionID = RandomHex(24);
    Database::Transaction transaction(database_);
    // Inserts only if the password is still the one just checked. Otherwise a login that overlaps
    // a change of password could add a session after the others were deleted.
    if (!database_.Run("INSERT INTO sessions (hash, account) "
                       "SELECT ?, id FROM accounts WHERE id = ? AND passwordHash = ?",
                       {HexSha256(sessionID), account, *passwordHash}))
        return std::nullopt;
    // Keeps the 32 with the highest numbers, so a 33rd session pushes out the oldest. SQLite takes
    // OFFSET only after a LIMIT, and -1 means no limit.
    database_.Run(
        "DELETE FROM sessions WHERE number IN "
        "(SELECT number FROM sessions WHERE account = ? ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {account, kMostSessions});
    transaction.Commit();
    return sessionID;
}

std::string Accounts::HashPassword(const std::string& password) {
    const Turn turn(hashers_);
    return EncodedHash(password, passwordMemory_);
}

// Gives back the hash it compared with, so callers can require in their own statement that it is
// still the same. The account must exist, or value() throws; callers pass an id that was just
// found or identified.
std::optional<std::string> Accounts::CheckPassword(const std::string& account, const std::string& password) {
    auto hash = database_.Text("SELECT passwordHash FROM accounts WHERE id = ?", {account});
    const Turn turn(hashers_);
    return argon2id_verify(hash.value().c_str(), password.data(), password.size()) == ARGON2_OK ? hash : std::nullopt;
}

std::optional<std::string> FindAccountByEmail(Database& database, const std::string& email) {
    // Normalizing twice changes nothing, and it lets ResetPassword pass an address as it was
    // typed.
    return database.Text("SELECT id FROM accounts WHERE email = ?", {NormalEmail(email)});
}

// Works without an Accounts object, so it uses the usual memory cost; as the text of a hash
// carries its own costs, a later check still fits. All sessions of the account end. The returned
// password is stored only as a hash, so it cannot be read again afterwards.
std::string ResetPassword(Database& database, const std::string& email) {
    const auto account = FindAccountByEmail(database, email);
    if (!account) throw Refusal(refusals::kNotFound, "no account has that e-mail address");
    const std::string password = RandomCode(12);
    const std::string hash = EncodedHash(password, Accounts::kUsualPasswordMemory);
    Database::Transaction transaction(database);
    database.Run("UPDATE accounts SET passwordHash = ? WHERE id = ?", {hash, *account});
    database.Run("DELETE FROM sessions WHERE account = ?", {*account});
    transaction.Commit();
    return password;
}

}  // namespace host
