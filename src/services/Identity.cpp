/*
 * Builds an identity from a user model with a session, or from an account, compares two of them,
 * and names their fields for JSON.
 */
#include "services/Identity.h"

#include <tuple>

#include "json/Json.h"
#include "services/Api.h"

namespace services {

Identity Identity::CreateNew(const UserModel& user, const SessionModel& session) {
    return CreateNew(user, session.sessionID);
}

Identity Identity::CreateNew(const UserModel& user, std::string sessionID) {
    // Filled by position in the order of AccountInfo. Neighbours of one type, such as age and
    // clan, could be swapped without a compile error.
    const AccountInfo info{user.shortcode, user.email,  user.age,    user.clan,      user.country,
                           user.continent, user.avatar, user.online, user.onlineApp, user.providersAvailable};
    return {info, user.txapiID, std::move(sessionID), user.displayName};
}

Identity Identity::CreateNew(const ZelkAccount& account) {
    return {account.Info, account.ID, account.SessionID, account.DisplayName};
}

bool Identity::Equals(const Identity& other) const {
    const auto compared = [](const Identity& i) {
        // Ties references, so nothing is copied. A new field has to be added here to count, and in
        // Describe to be named.
        return std::tie(i.ZelkID, i.SessionID, i.DisplayName, i.ShortCode, i.Email, i.Age, i.Clan, i.Country,
                        i.Continent, i.Avatar, i.Online, i.OnlineApp);
    };
    return compared(*this) == compared(other) && providerArraysAreEqual(ProvidersAvailable, other.ProvidersAvailable);
}

bool Identity::providerArraysAreEqual(const std::optional<std::vector<std::string>>& a,
                                      const std::optional<std::vector<std::string>>& b) {
    // A missing list equals only another missing one, not an empty one.
    return a && b ? a->size() == b->size() : !a && !b;
}

void Identity::Describe(json::Fields& f) {
    FIELDS(ZelkID, SessionID, DisplayName, ShortCode, Email, Age, Clan, Country, Continent, Avatar, Online, OnlineApp,
           ProvidersAvailable);
}

}  // namespace services
