#pragma once

#include <optional>
#include <string>
#include <vector>

#include "json/Value.h"

namespace services {

class ZelkAccount;
struct SessionModel;
struct UserModel;

struct AccountInfo {
    std::string ShortCode, Email;
    int Age = 0, Clan = 0;
    std::string Country, Continent;
    int Avatar = 0;
    bool Online = false;
    int OnlineApp = 0;
    std::optional<std::vector<std::string>> ProvidersAvailable;
};

// Who the player is to one host, as his identity file keeps it.
struct Identity : AccountInfo {
    static Identity CreateNew(const UserModel& user, const SessionModel& session);
    static Identity CreateNew(const UserModel& user, std::string sessionID);
    static Identity CreateNew(const ZelkAccount& account);

    bool isValid() const { return ZelkID && SessionID && DisplayName; }
    // Of the providers only the number counts.
    bool Equals(const Identity& other) const;
    static bool providerArraysAreEqual(const std::optional<std::vector<std::string>>& a,
                                       const std::optional<std::vector<std::string>>& b);

    void Describe(json::Fields& f);

    std::optional<std::string> ZelkID, SessionID, DisplayName;
};

}  // namespace services
