#pragma once

#include <optional>
#include <semaphore>
#include <string>

#include "host/Call.h"
#include "host/Clock.h"
#include "host/Throttle.h"

namespace host {

class Database;

// Accounts, by e-mail address, and their sessions: one for each machine that a player has logged in on. Only one
// session of an account plays at a time.
class Accounts {
public:
    // The account page calls this path. The game does not, so its table of endpoints lacks it.
    static constexpr char kPasswordPath[] = "/user/password";
    static constexpr int kUsualPasswordMemory = 19 << 10;

    // `passwordMemory`: what hashing one password takes, in KiB.
    Accounts(Database& database, Routes& routes, int passwordMemory);

    // Sets the call's account if there is such a session.
    void Identify(const std::string& sessionID, Call& call) const;

private:
    json::Value Create(const Call& call);
    json::Value Login(const Call& call);
    json::Value Logout(const Call& call);
    json::Value Update(const Call& call);
    json::Value ChangePassword(const Call& call);
    json::Value Search(const Call& call);
    json::Value CheckAndSetPlaySession(const Call& call);
    json::Value CheckOnline(const Call& call);

    json::Value User(const std::string& id, bool isForItsOwner) const;
    std::optional<std::string> NewSession(const std::string& account, const std::string& password);
    std::string HashPassword(const std::string& password);
    // The account's password hash, if it is of this password. That takes a while, and the password may be changed
    // meanwhile: write only where the account still has this hash.
    std::optional<std::string> CheckPassword(const std::string& account, const std::string& password);

    Database& database_;
    int passwordMemory_;
    std::counting_semaphore<> hashers_{2};  // bounds the memory
    // Counted for each network that tries, and not for each account: otherwise strangers could lock out its owner.
    Throttle logins_{30, 5 * kMinute}, loginsOfAccount_{5, 5 * kMinute}, creations_{20, 5 * kMinute};
};

std::optional<std::string> FindAccountByEmail(Database& database, const std::string& email);

// For a player who has forgotten his password: gives the account a random one, returns it, and ends all sessions of the
// account. Throws a Refusal if there is no such account.
std::string ResetPassword(Database& database, const std::string& email);

}  // namespace host
