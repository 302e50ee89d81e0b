// Players read and remove their messages. Only whoever runs the host sends any, or everybody could send himself gifts.
#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <limits>

#include "host/Accounts.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "json/Json.h"
#include "services/endpoints/Endpoints.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/TextFormat.h"

namespace host {
namespace {

using json::Value;

constexpr int kMostMessages = 200;  // of one account; the oldest go

// The kinds of loot that the game knows, and what each needs: a word (w), or a number above 0 (n).
constexpr struct LootKind {
    // The letter at a place in `needs` describes the word at that place after the colon, so "wn"
    // takes TowerXP:Ninja,500 and an empty one asks for no words. `words` is compared with the
    // first word alone.
    std::string_view name, needs, words = "";  // the words that will do, where not any may
} kLootKinds[] = {
    {"BigQuorbsMode", ""},
    {"CollectionEvent", "n"},
    {"DoubleCashMode", ""},
    {"FullTowerUnlock", "w"},
    {"InstaRank", "n"},
    {"InstaVezado", "ww"},
    {"InstaVezadoPacks", "n"},
    {"KnowledgePoints", "n"},
    {"Power", "w"},
    {"PowersPacks", "n"},
    {"RaceBadge", "w", "BlackDiamond RedDiamond BlueDiamond DoubleGold GoldSilver DoubleSilver Silver Bronze"},
    {"RandomPower", "wn", "Attack Best"},
    {"RandomInstaVezado", "nn"},
    {"SmallQuorbsMode", ""},
    {"TowerXP", "wn"},
    {"Trophy", "n"},
    {"VezadoMoney", "n"},
};

// What the game beside this program can give by name, a line each, as in "Power:RoadSpikes". Empty without a game.
std::string NamesInGame() {
    const std::string list = fmt::format("{}/assets/{}", util::ProgramFolder(), util::kLootFile);
    // The newline in front lets IsLoot find an entry as a whole line, the first line included. The
    // file is read again for each check, so a changed list counts from the next gift on.
    return std::filesystem::exists(list) ? "\n" + util::ReadText(list) : "";
}

bool IsLoot(std::string_view entry, const std::string& namesInGame) {
    // Without a colon the name is the whole entry and the list of words is empty. Both cuts are
    // held within the entry's size, as substr throws beyond it.
    const std::size_t colon = std::min(entry.find(':'), entry.size());
    const auto kind = std::ranges::find(kLootKinds, util::Trim(entry.substr(0, colon)), &LootKind::name);
    if (kind == std::end(kLootKinds)) return false;
    std::vector<std::string_view> words = util::Split(entry.substr(std::min(colon + 1, entry.size())), ',');
    // Pads a short list with empty words, so that the loop can index one for each letter of
    // `needs` and refuses what was left out: RandomPower:Attack lacks its number and fails at i =
    // 1.
    words.resize(std::max(words.size(), kind->needs.size()));
    std::string named = "\n" + std::string(kind->name);
    for (std::size_t i = 0; i < kind->needs.size(); ++i) {
        words[i] = util::Trim(words[i]);
        if (words[i].empty()) return false;
        // Numbers under an n stay out of the name that is looked up: TowerXP:Ninja,500 seeks
        // "TowerXP:Ninja", but InstaVezado:Ninja,203 seeks "InstaVezado:Ninja,203". What does not
        // parse as a number counts as 0 and is refused.
        if (kind->needs[i] == 'w') named += fmt::format("{}{}", i == 0 ? ':' : ',', words[i]);
        else if (util::ParseNumber<int>(words[i]).value_or(0) <= 0) return false;
    }
    if (!kind->words.empty()) return std::ranges::count(util::Split(kind->words, ' '), words[0]) > 0;
    // The newlines on both sides demand a whole line, or Power:Road would pass because of
    // Power:RoadSpikes. Without a list from the game, words are taken as they come.
    return !kind->needs.starts_with('w') || namesInGame.empty() || namesInGame.find(named + "\n") != named.npos;
}

// The columns are id, createdAt and payload.
Value Message(const Database::Rows& row) {
    return Value::Object({{"id", row.Text(0)},
                          {"createdAt", row.Number(1)},
                          {"messageData", Value::Object({{"payload", row.Text(2)}})}});
}

Value Read(Database& database, const Call& call) {
    const std::string& channel = call.Name("channel");
    const std::int64_t since = call.Number("lastUpdated", 0, std::numeric_limits<std::int64_t>::max());
    Value messages = Value::Array();
    // Stays 0 where nothing is newer than `lastUpdated`. It is a maximum because the rows come by
    // number, not by time.
    std::int64_t latest = 0;
    auto rows = database.Query(
        "SELECT id, createdAt, payload FROM messages "
        "WHERE account = ? AND channel = ? AND createdAt > ? ORDER BY number",
        {call.account, channel, since});
    while (rows.Next()) {
        messages.Add(Message(rows));
        latest = std::max(latest, rows.Number(1));
    }
    return Value::Object({{"channel", Value::Object({{"channel", channel},
                                                     {"messages", messages},
                                                     {"latestMessageCreatedAt", latest},
                                                     {"serverTime", call.now}})}});
}

Value Remove(Database& database, const Call& call) {
    // With the account in the condition, another player's message gets the same answer as one that
    // does not exist.
    auto removed = database.Query("DELETE FROM messages WHERE id = ? AND account = ? RETURNING id, createdAt, payload",
                                  {call.Name("message"), call.account});
    if (!removed.Next()) throw Refusal(refusals::kNotFound, "you have no such message");
    // Built before the next step, after which there is no row to read. SQLite finishes a DELETE
    // with RETURNING only when it is stepped past its last row.
    const Value message = Message(removed);
    removed.Next();  // commits
    return Value::Object({{"message", message}});
}

}  // namespace

// Both handlers hold a reference to the database, so it must outlive the routes.
void ServeMessages(Routes& routes, Database& database) {
    routes.ForAccounts(services::endpoints::PubSub_Read::kPath, std::bind_front(Read, std::ref(database)));
    routes.ForAccounts(services::endpoints::PubSub_Remove::kPath, std::bind_front(Remove, std::ref(database)));
}

void CheckLoot(const std::string& loot) {
    const std::string namesInGame = NamesInGame();
    for (const std::string_view entry : util::Split(loot, '#')) {
        if (!IsLoot(entry, namesInGame))
            RefuseParameter("loot",
                            fmt::format("has \"{}\", which gives nothing. Write VezadoMoney:500, for instance", entry));
    }
}

void SendGift(Database& database, const std::string& email, const std::string& loot, const std::string& message,
              std::int64_t now) {
    // Loot and address are checked before the transaction begins, so a refused gift writes
    // nothing.
    CheckLoot(loot);
    const auto account = FindAccountByEmail(database, email);
    if (!account) throw Refusal(refusals::kNotFound, "no account has that e-mail address");
    const Value currency = Value::Object({{"name", "RAW"}, {"value", Value::Object({{"contents", loot}})}});
    const std::string gift =
        json::Write(Value::Object({{"message", message}, {"currencies", Value::Array({currency})}}));

    Database::Transaction transaction(database);
    database.Run("INSERT INTO messages (id, account, channel, createdAt, payload) VALUES (?, ?, 'inbox', ?, ?)",
                 {RandomHex(12), *account, now, gift});
    // SQLite takes OFFSET only after a LIMIT, and -1 means no limit: the 200 highest numbers are
    // passed over and the rest go, so of 201 rows one is deleted. The channels of an account count
    // together.
    database.Run(
        "DELETE FROM messages WHERE number IN "
        "(SELECT number FROM messages WHERE account = ? ORDER BY number DESC LIMIT -1 OFFSET ?)",
        {*account, kMostMessages});
    transaction.Commit();
}

}  // namespace host
