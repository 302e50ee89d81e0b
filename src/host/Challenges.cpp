// The document store, whose only index is that of shared challenges: a listing that can be found by its code, and the
// challenge itself as a text that the host never looks into.
#include <limits>

#include "host/Call.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "json/Json.h"
#include "services/endpoints/Endpoints.h"

namespace host {
namespace {

using json::Value;

constexpr int kMostChallenges = 100;  // of one account
constexpr std::size_t kLongestListing = 4096, kLongestText = 8 << 10, kDeepestChange = 4, kCodeLength = 7;

void CheckIndex(const Call& call) {
    if (call.Name("index") != "challenges") RefuseParameter("index", "is unknown");
}

Value Create(Database& database, const Call& call) {
    CheckIndex(call);
    Value listing = call.Object("payload", kLongestListing);
    // Set by the host, as is the id below, so whatever the payload held under these names is
    // overwritten.
    listing.Set("createdAt", call.now);
    const std::string& text = call.Text("data", kLongestText);

    Database::Transaction transaction(database);
    // Tested before the insert: with 99 shared, the 100th still passes.
    if (database.Number("SELECT count(*) FROM challenges WHERE owner = ?", {call.account}) >= kMostChallenges)
        throw Refusal(refusals::kLimitReached, "the account has shared too many challenges");
    std::string code;
    // A row whose code is already taken is ignored, and the loop draws another code. The id is set
    // in each round because the stored listing must hold the code of its own row. 32 characters in
    // 7 places give about 34 billion codes, so a second round is rare.
    do {
        code = RandomCode(kCodeLength);
        listing.Set("id", code);
    } while (!database.Run("INSERT OR IGNORE INTO challenges VALUES (?, ?, ?, ?)",
                           {code, call.account, json::Write(listing), text}));
    transaction.Commit();
    return Value::Object({{"document", listing}});
}

Value Search(Database& database, const Call& call) {
    CheckIndex(call);
    const std::string& query = call.Name("query");
    if (!query.starts_with("id:")) RefuseParameter("query", "does not begin with id:");
    const auto listing = database.Text("SELECT listing FROM challenges WHERE code = ?", {query.substr(3)});
    constexpr int kAny = std::numeric_limits<int>::max();
    Value results = Value::Array();
    // A code finds one listing at most, which lies at offset 0. A later offset or a limit of 0
    // gives no results, while the total stays 1. Both numbers are read only if the listing exists.
    if (listing && call.Number("offset", 0, kAny) == 0 && call.Number("limit", 0, kAny) > 0)
        results.Add(json::Parse(*listing));
    return Value::Object({{"total", listing ? 1 : 0}, {"next", 0}, {"results", results}});
}

// What follows set: stays text, so set:5 gives the text 5 and not a number.
Value NewValue(const std::string& change) {
    if (change == "setbool:true") return true;
    if (change == "setbool:false") return false;
    if (change.starts_with("set:")) return change.substr(4);
    RefuseParameter("modify", "has an unknown operation");
}

// `path` is member names with dots between them.
void Change(Value& listing, std::string_view path, Value value) {
    // Goes down one member in each round. For stats.likes in a listing without stats, the first
    // round adds an empty object and the second sets likes in it. A member on the way that is not
    // an object is replaced by an empty one.
    Value* object = &listing;
    for (std::size_t depth = 1;; ++depth) {
        const std::string_view key = path.substr(0, path.find('.'));
        // Only at the top level: the listing's id has to go on matching its code, but meta.id may
        // be changed.
        const bool isOurs = depth == 1 && (key == "id" || key == "createdAt");
        // A leading, trailing or double dot gives an empty key. As for depth, a.b.c.d can be set,
        // while a.b.c.d.e is refused in the fifth round.
        if (isOurs || key.empty() || depth > kDeepestChange) RefuseParameter("modify", "names what cannot be changed");
        if (key == path) return void(object->Set(key, std::move(value)));
        Value* member = object->Find(key);
        object = member && member->IsObject() ? member : &object->Set(key, Value::Object());
        path.remove_prefix(key.size() + 1);
    }
}

Value Update(Database& database, const Call& call) {
    CheckIndex(call);
    const std::string& code = call.Name("id");
    Database::Transaction transaction(database);
    const auto stored =
        database.Text("SELECT listing FROM challenges WHERE code = ? AND owner = ?", {code, call.account});
    // An unknown code and another account's are refused alike. Past this point the caller is the
    // owner, so the UPDATE can go by the code alone.
    if (!stored) throw Refusal(refusals::kNotYours, "you have shared no such challenge");
    Value listing = json::Parse(*stored);
    for (const auto& [path, change] : call.Object("modify", kLongestListing).Members())
        Change(listing, path, NewValue(change.AsString()));
    const std::string changed = json::Write(listing);
    // Each call may add to the listing, so without this bound of 8192 bytes it could grow with
    // every update.
    if (changed.size() > 2 * kLongestListing) throw Refusal(refusals::kLimitReached, "the listing would be too long");
    database.Run("UPDATE challenges SET listing = ? WHERE code = ?", {changed, code});
    transaction.Commit();
    return Value::Object({{"success", true}});
}

}  // namespace

void ServeChallenges(Routes& routes, Database& database) {
    using namespace services::endpoints;
    routes.ForAccounts(Utils_ESCreate::kPath, std::bind_front(Create, std::ref(database)));
    routes.ForAnyone(Utils_ESSearch::kPath, std::bind_front(Search, std::ref(database)));
    routes.ForAccounts(Utils_ESUpdate::kPath, std::bind_front(Update, std::ref(database)));
}

// Needs only the code and no account, and returns nothing if the code is unknown.
std::optional<std::string> ChallengeText(Database& database, const std::string& code) {
    return database.Text("SELECT data FROM challenges WHERE code = ?", {code});
}

}  // namespace host
