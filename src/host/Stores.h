#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the host keeps for its accounts: files, money, leaderboards, messages, challenges. Each has a .cpp of its own,
// with its limits at the top, and keeps everything in the database.
namespace host {

class Database;
class Routes;

void ServeStorage(Routes& routes, Database& database);
void ServeBank(Routes& routes, Database& database, int appID);
void ServeLeaderboards(Routes& routes, Database& database);

void ServeMessages(Routes& routes, Database& database);
// Throws a Refusal if the game would not understand a part of this loot text.
void CheckLoot(const std::string& loot);
// Puts a gift into the inbox of the account with that address. Throws a Refusal if there is no such account, or for bad
// loot text.
void SendGift(Database& database, const std::string& email, const std::string& loot, const std::string& message,
              std::int64_t now);

void ServeChallenges(Routes& routes, Database& database);
std::optional<std::string> ChallengeText(Database& database, const std::string& code);

// Only the newest events are kept. `source`: whether the game or the services sent it.
void RecordAnalyticsEvent(Database& database, const std::string& source, const std::string& name,
                          const std::string& form, bool doNotTrack, std::int64_t now);

}  // namespace host
