#pragma once

#include <optional>
#include <semaphore>
#include <string>

#include "host/Call.h"
#include "host/Clock.h"
#include "host/Throttle.h"

namespace host {

class Database;

// Accounts by e-mail address, their sessions, and which of these is playing.
class Accounts {
public:
    // Only the account page calls it, so the game's table of endpoints does not have it.
    static constexpr char kPasswordPath[] = "/user/password";
    static constexpr int kUsualPasswordMemory = 19 << 10;

    // `passwordMemory`: what hashing one password takes, in KiB.
    Accounts(Database& database, Routes& routes, int passwordMemory);

    // Fills in the call's account when the session is one of ours.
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
    std::string NewSession(const std::string& account);
    std::string HashPassword(const std::string& password);
    bool IsPasswordOf(const std::string& account, const std::string& password);

    Database& database_;
    int passwordMemory_;
    std::counting_semaphore<> hashers_{2};  // bounds the memory
    // Strangers must not make an account's owner wait, so what counts is who tries.
    Throttle logins_{30, 5 * kMinute}, loginsOfAccount_{5, 5 * kMinute}, creations_{20, 5 * kMinute};
};

std::optional<std::string> FindAccountByEmail(Database& database, const std::string& email);

// For who has forgotten his: gives the account a random password, which is returned, and ends all its sessions. Throws
// a Refusal when there is no such account.
std::string ResetPassword(Database& database, const std::string& email);

}  // namespace host
