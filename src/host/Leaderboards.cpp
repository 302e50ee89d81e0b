// Higher is better, and of two equal scores the earlier one. Scores outlast their `expiresIn`: the prize of a race is
// worked out from the rank whenever its player comes back.
#include <algorithm>
#include <limits>

#include "host/Call.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "services/endpoints/Endpoints.h"

namespace host {
namespace {

using json::Value;

constexpr int kMostScores = 1000;  // of one owner; his oldest go
constexpr int kLongestMetadata = 512, kLongestList = 100;

Value Score(const std::string& user, std::int64_t score, const std::string& metadata, bool isNew = false) {
    return Value::Object({{"userID", user}, {"score", score}, {"isNew", isNew}, {"metadata", metadata}});
}

// The columns are user, score and metadata.
Value ScoreList(Database::Rows&& rows) {
    Value list = Value::Array();
    while (rows.Next()) list.Add(Score(rows.Text(0), rows.Number(1), rows.Text(2)));
    return list;
}

Value Places(Database& database, const std::string& board, std::int64_t first, std::int64_t count) {
    return ScoreList(database.Query(
        "SELECT user, score, metadata FROM scores WHERE board = ? ORDER BY score DESC, number LIMIT ? OFFSET ?",
        {board, count, first}));
}

Value ScoreOf(Database& database, const std::string& board, const std::string& user) {
    auto row = database.Query("SELECT score, metadata FROM scores WHERE board = ? AND user = ?", {board, user});
    return row.Next() ? Score(user, row.Number(0), row.Text(1)) : Value();
}

Value Rank(Database& database, const std::string& board, const std::string& user) {
    std::int64_t rank = -1, score = 0;
    auto own = database.Query("SELECT score, number FROM scores WHERE board = ? AND user = ?", {board, user});
    if (own.Next()) {
        score = own.Number(0);
        rank = database.Number(
            "SELECT count(*) FROM scores WHERE board = ?1 AND score >= ?2 "
            "AND (score > ?2 OR number < ?3)",
            {board, score, own.Number(1)});
    }
    const std::int64_t total = database.Number("SELECT count(*) FROM scores WHERE board = ?", {board});
    return Value::Object(
        {{"leaderboardID", board}, {"userID", user}, {"rank", rank}, {"total", total}, {"score", score}});
}

Value Leaderboard(const std::string& board, Value equal, Value above = Value::Array(), Value below = Value::Array()) {
    return Value::Object(
        {{"leaderboardID", board}, {"scores", Value::Object({{"above", above}, {"equal", equal}, {"below", below}})}});
}

std::int64_t Limit(const Call& call) {
    return std::min<std::int64_t>(call.Number("limit", 0, std::numeric_limits<int>::max()), kLongestList);
}

Value Set(Database& database, const Call& call, const std::string& user, const std::string& owner) {
    const std::string& board = call.Name("leaderboardID");
    const std::string& metadata = call.Text("metadata", kLongestMetadata);
    const std::int64_t score = call.Number("score", std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    const bool keepsHigher = call.Text("setModifier", Call::kLongestName) == "NO_DECREASE";

    Database::Transaction transaction(database);
    if (database.Number("SELECT owner != ? FROM scores WHERE board = ? AND user = ?", {owner, board, user}))
        throw Refusal(refusals::kNotYours, "that score is somebody else's");
    const Value former = ScoreOf(database, board, user);
    if (keepsHigher && !former.IsNull() && former["score"].AsInt64() >= score)
        return Value::Object({{"score", former}});
    database.Run("REPLACE INTO scores (board, user, owner, score, metadata) VALUES (?, ?, ?, ?, ?)",
                 {board, user, owner, score, metadata});
    database.Run(
        "DELETE FROM scores WHERE number IN "
        "(SELECT number FROM scores WHERE owner = ? ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {owner, kMostScores});
    transaction.Commit();
    return Value::Object({{"score", Score(user, score, metadata, true)}});
}

Value SetOwn(Database& database, const Call& call) { return Set(database, call, call.account, call.account); }

// A guest is known only by his address, and may not take the name of an account.
Value SetAsGuest(Database& database, const Call& call) {
    const std::string& user = call.Name("userID");
    if (database.Number("SELECT 1 FROM accounts WHERE id = ?", {user}))
        throw Refusal(refusals::kNotYours, "that score is somebody else's");
    return Set(database, call, user, "guest at " + call.peerAddress);
}

Value GetTop(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    return Leaderboard(board, Places(database, board, 0, Limit(call)));
}

Value GetRank(Database& database, const Call& call) {
    return Value::Object({{"rank", Rank(database, call.Name("leaderboardID"), call.account)}});
}

Value GetRanks(Database& database, const Call& call) {
    Value ranks = Value::Array();
    for (const std::string& user : call.Names("userIDs", kLongestList))
        ranks.Add(Rank(database, call.Name("leaderboardID"), user));
    return Value::Object({{"ranks", ranks}});
}

Value GetScores(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    Value scores = Value::Array();
    for (const std::string& user : call.Names("userIDs", kLongestList)) {
        if (Value score = ScoreOf(database, board, user); !score.IsNull()) scores.Add(std::move(score));
    }
    return Leaderboard(board, scores);
}

Value GetNeighbours(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    const std::int64_t rank = Rank(database, board, call.account)["rank"].AsInt64();
    if (rank < 0) return Leaderboard(board, Value::Array());
    const std::int64_t above = std::min(rank, Limit(call));
    return Leaderboard(board, Places(database, board, rank, 1), Places(database, board, rank - above, above),
                       Places(database, board, rank + 1, Limit(call)));
}

}  // namespace

void ServeLeaderboards(Routes& routes, Database& database) {
    using namespace services::endpoints;
    const auto with = [&](auto handler) { return std::bind_front(handler, std::ref(database)); };
    routes.ForAccounts(Scores_Set::kPath, with(SetOwn));
    routes.ForAnyone(Scores_Set_Anon::kPath, with(SetAsGuest));
    routes.ForAccounts(Scores_GetTopX::kPath, with(GetTop));
    routes.ForAnyone(Scores_GetTopX_Anon::kPath, with(GetTop));
    routes.ForAccounts(Scores_GetRank::kPath, with(GetRank));
    routes.ForAccounts(Scores_GetRanks::kPath, with(GetRanks));
    routes.ForAccounts(Scores_GetScores::kPath, with(GetScores));
    routes.ForAccounts(Scores_GetNeighbours::kPath, with(GetNeighbours));
}

}  // namespace host
