// Only accounts have scores: a race gives prizes. Higher is better, and of two equal scores the earlier one. Scores
// outlast their `expiresIn`: the prize of a race is worked out from the rank whenever its player comes back.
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

// A null Value when the user has no score on the board.
Value ScoreOf(Database& database, const std::string& board, const std::string& user) {
    auto row = database.Query("SELECT score, metadata FROM scores WHERE board = ? AND user = ?", {board, user});
    return row.Next() ? Score(user, row.Number(0), row.Text(1)) : Value();
}

// Adds up the sizes of the large parts, which is far less to read than the scores themselves.
std::int64_t Total(Database& database, const std::string& board) {
    return database.Number("SELECT sum(size) FROM scoreCounts WHERE board = ? AND level = 2", {board});
}

// How many scores there are above a place: large parts of the board, then small ones, then the scores of one part.
std::int64_t CountAbove(Database& database, const std::string& board, std::int64_t place) {
    // Where the part of that level begins that contains the place: the greatest beginning that is
    // not beyond it.
    const auto beginOfPart = [&](int level) {
        return database.Number("SELECT max(first) FROM scoreCounts WHERE board = ? AND level = ? AND first <= ?",
                               {board, level, place});
    };
    const std::int64_t large = beginOfPart(2), small = beginOfPart(1);
    // Say large parts span 1000 places, small ones 100, and the place is 1234. Then large is 1000
    // and small 1200: the sum takes the large parts before 1000, the small ones from 1000 up to
    // 1200, and counts single scores from 1200 to 1233. The place itself is left out, so the best
    // score has 0 above it.
    return database.Number("SELECT sum(size) FROM scoreCounts WHERE board = ? AND level = 2 AND first < ?",
                           {board, large}) +
           database.Number(
               "SELECT sum(size) FROM scoreCounts WHERE board = ? AND level = 1 AND first >= ? AND first < ?",
               {board, large, small}) +
           database.Number("SELECT count(*) FROM scores WHERE board = ? AND place >= ? AND place < ?",
                           {board, small, place});
}

// Without a score the rank is -1 and the score 0; the best rank is 0. The caller passes the total,
// so that a list of users needs it worked out just once.
Value Rank(Database& database, const std::string& board, const std::string& user, std::int64_t total) {
    std::int64_t rank = -1, score = 0;
    auto own = database.Query("SELECT score, place FROM scores WHERE board = ? AND user = ?", {board, user});
    if (own.Next()) {
        score = own.Number(0);
        rank = CountAbove(database, board, own.Number(1));
    }
    return Value::Object(
        {{"leaderboardID", board}, {"userID", user}, {"rank", rank}, {"total", total}, {"score", score}});
}

// Lists that a caller leaves out are sent as empty arrays, so each answer has the same shape.
Value Leaderboard(const std::string& board, Value equal, Value above = Value::Array(), Value below = Value::Array()) {
    return Value::Object(
        {{"leaderboardID", board}, {"scores", Value::Object({{"above", above}, {"equal", equal}, {"below", below}})}});
}

// A number above 100 is cut and not refused: 5000 gives 100.
std::int64_t Limit(const Call& call) {
    return std::min<std::int64_t>(call.Number("limit", 0, std::numeric_limits<int>::max()), kLongestList);
}

Value Set(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    const std::string& metadata = call.Text("metadata", kLongestMetadata);
    const std::int64_t score = call.Number("score", std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    // With any other modifier the new score replaces the old one, even a higher one.
    const bool keepsHigher = call.Text("setModifier", Call::kLongestName) == "NO_DECREASE";

    // Holds the look at the former score and its replacement together, so that no other write
    // comes between them.
    Database::Transaction transaction(database);
    const Value former = ScoreOf(database, board, call.account);
    // An equal score changes nothing either, so the former keeps its earlier place: 500 after 500
    // returns the old entry, with isNew false. Nothing has been written by then, so there is
    // nothing to commit.
    if (keepsHigher && !former.IsNull() && former["score"].AsInt64() >= score)
        return Value::Object({{"score", former}});
    // Deleted and inserted again instead of updated, so that the row counts as the owner's newest
    // when the oldest are dropped below.
    database.Run("DELETE FROM scores WHERE board = ? AND user = ?", {board, call.account});
    // The account is bound once, and ?2 puts it in both user and owner.
    database.Run("INSERT INTO scores (board, user, owner, score, metadata) VALUES (?1, ?2, ?2, ?3, ?4)",
                 {board, call.account, score, metadata});
    // Skips the owner's 1000 newest rows on all boards and deletes the rest; with 1001 rows the
    // oldest goes. In SQLite an OFFSET needs a LIMIT, and -1 means none.
    database.Run(
        "DELETE FROM scores WHERE number IN "
        "(SELECT number FROM scores WHERE owner = ? ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {call.account, kMostScores});
    transaction.Commit();
    return Value::Object({{"score", Score(call.account, score, metadata, true)}});
}

// A smaller place is a better one, so ascending order puts the best first. The list goes out as
// `equal`.
Value GetTop(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    return Leaderboard(board, ScoreList(database.Query(
                                  "SELECT user, score, metadata FROM scores WHERE board = ? ORDER BY place LIMIT ?",
                                  {board, Limit(call)})));
}

Value GetRank(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    return Value::Object({{"rank", Rank(database, board, call.account, Total(database, board))}});
}

Value GetRanks(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    const Database::Transaction atOneTime(database);  // and in half the time
    const std::int64_t total = Total(database, board);
    Value ranks = Value::Array();
    // A user without a score still gets an entry, with rank -1.
    for (const std::string& user : call.Names("userIDs", kLongestList)) ranks.Add(Rank(database, board, user, total));
    return Value::Object({{"ranks", ranks}});
}

Value GetScores(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    Value scores = Value::Array();
    for (const std::string& user : call.Names("userIDs", kLongestList)) {
        // Here users without a score are left out, so the answer can be shorter than the question.
        if (Value score = ScoreOf(database, board, user); !score.IsNull()) scores.Add(std::move(score));
    }
    return Leaderboard(board, scores);
}

Value GetNeighbours(Database& database, const Call& call) {
    const std::string& board = call.Name("leaderboardID");
    const std::int64_t limit = Limit(call);
    const Value own = ScoreOf(database, board, call.account);
    // Without a score of his own the caller has no neighbours, and all three lists are empty.
    if (own.IsNull()) return Leaderboard(board, Value::Array());
    const std::int64_t place =
        database.Number("SELECT place FROM scores WHERE board = ? AND user = ?", {board, call.account});
    // The inner query walks away from the caller to find the nearest, and the outer one restores
    // the board's order. With places 10, 20 and 30 above 40 and a limit of 2, it takes 30 and 20
    // and returns 20, 30. The extra column is not read by ScoreList.
    return Leaderboard(
        board, Value::Array({own}),
        ScoreList(database.Query("SELECT * FROM (SELECT user, score, metadata, place FROM scores "
                                 "WHERE board = ? AND place < ? ORDER BY place DESC LIMIT ?) ORDER BY place",
                                 {board, place, limit})),
        ScoreList(database.Query("SELECT user, score, metadata FROM scores "
                                 "WHERE board = ? AND place > ? ORDER BY place LIMIT ?",
                                 {board, place, limit})));
}

}  // namespace

void ServeLeaderboards(Routes& routes, Database& database) {
    using namespace services::endpoints;
    // The handlers keep a reference, so the database has to outlive the routes.
    const auto with = [&](auto handler) { return std::bind_front(handler, std::ref(database)); };
    routes.ForAccounts(Scores_Set::kPath, with(Set));
    routes.ForAccounts(Scores_GetTopX::kPath, with(GetTop));
    // GetTop does not look at the caller's account, so one handler does for both routes.
    routes.ForAnyone(Scores_GetTopX_Anon::kPath, with(GetTop));
    routes.ForAccounts(Scores_GetRank::kPath, with(GetRank));
    routes.ForAccounts(Scores_GetRanks::kPath, with(GetRanks));
    routes.ForAccounts(Scores_GetScores::kPath, with(GetScores));
    routes.ForAccounts(Scores_GetNeighbours::kPath, with(GetNeighbours));
}

}  // namespace host
