#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the host keeps for its accounts. Each has its .cpp, with its bounds at the top, and no state but the database.
namespace host {

class Database;
class Routes;

void ServeStorage(Routes& routes, Database& database);
void ServeBank(Routes& routes, Database& database, int appID);
void ServeLeaderboards(Routes& routes, Database& database);

void ServeMessages(Routes& routes, Database& database);
// Throws a Refusal for a text in which the game would not find all that it promises.
void CheckLoot(const std::string& loot);
// Into the inbox of the account with that address. Throws a Refusal when there is none, too.
void SendGift(Database& database, const std::string& email, const std::string& loot, const std::string& message,
              std::int64_t now);

void ServeChallenges(Routes& routes, Database& database);
std::optional<std::string> ChallengeText(Database& database, const std::string& code);

// Keeps the newest ones. `source` tells the game's own from those of the services.
void RecordAnalyticsEvent(Database& database, const std::string& source, const std::string& name,
                          const std::string& form, bool doNotTrack, std::int64_t now);

}  // namespace host
