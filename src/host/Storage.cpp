#include "host/Call.h"
#include "host/Database.h"
#include "host/Stores.h"
#include "json/Json.h"
#include "services/Hashes.h"
#include "services/endpoints/Endpoints.h"

namespace host {
namespace {

using json::Value;
using services::StorageModel;
using services::StorageOptionsModel;

constexpr std::int64_t kMostFiles = 32, kMostBytes = 1 << 20;  // of one account
constexpr std::int64_t kLongestFile = kMostBytes, kSmallFile = 64 << 10, kLongestOptions = 2048;

Value Answer(const StorageModel& storage) { return Value::Object({{"storage", json::ToValue(storage)}}); }

// Files stay whatever their `expiresIn`: the game sends an hour with its cloud save.
Value Save(Database& database, const Call& call) {
    const std::string& name = call.Name("filename");
    const std::string& data = call.Text("data", kLongestFile);
    const auto options = json::FromValue<StorageOptionsModel>(call.Object("options", kLongestOptions));
    const std::string optionsText = json::Write(options), etag = '"' + services::HashUtilities::HexMD5(data) + '"';

    Database::Transaction transaction(database);
    // Accounts from before this bound may have more. They can still save a profile.
    const bool mayExceed =
        data.size() <= kSmallFile &&
        database.Number("SELECT sum(size) > ? FROM files WHERE owner = ?", {kMostBytes, call.account});
    // The options count too: after a download a device uploads the same data, to put its own id into the metadata.
    if (database.Number("SELECT 1 FROM files WHERE owner = ? AND name = ? AND options = ? AND etag = ? AND data = ?",
                        {call.account, name, optionsText, etag, data}))
        throw Refusal(refusals::kFileIdentical, "the file is stored already");
    database.Run("REPLACE INTO files VALUES (?, ?, ?, ?, ?, ?, ?)",
                 {call.account, name, options.isPublic, data.size(), etag, optionsText, data});
    if (database.Number("SELECT count(*) > ? OR (sum(size) > ? AND NOT ?) FROM files WHERE owner = ?",
                        {kMostFiles, kMostBytes, mayExceed, call.account}))
        throw Refusal(refusals::kLimitReached, "the account's storage is full");
    transaction.Commit();
    return Answer({.success = true, .filename = name, .etag = etag, .storageOptions = options});
}

// One's own file that is not there is no error: that is how a first sync begins.
Value Load(Database& database, const Call& call) {
    const std::string& name = call.Name("filename");
    const std::string& owner = call.Name("owner");
    auto file = database.Query(
        "SELECT etag, options, iif(?, data, '') FROM files WHERE owner = ? AND name = ? AND (isPublic OR owner = ?)",
        {call.Flag("includeBody"), owner, name, call.account});
    if (!file.Next()) {
        if (owner != call.account) throw Refusal(refusals::kNotYours, "there is no public file of that name");
        return Answer({.filename = name});
    }
    return Answer({.success = true,
                   .filename = name,
                   .data = file.Text(2),
                   .etag = file.Text(0),
                   .storageOptions = json::Read<StorageOptionsModel>(file.Text(1))});
}

}  // namespace

void ServeStorage(Routes& routes, Database& database) {
    using namespace services::endpoints;
    const std::string savePath = Storage_Save::kPath;
    routes.ForAccounts(savePath, std::bind_front(Save, std::ref(database)));
    routes.ForAccounts(savePath + "/buffer", std::bind_front(Save, std::ref(database)));
    routes.ForAccounts(Storage_Load::kPath, std::bind_front(Load, std::ref(database)));
}

}  // namespace host
