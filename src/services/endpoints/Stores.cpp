// What the host keeps for the game: wallets, messages, scores, files and documents.
#include "services/Hashes.h"
#include "services/endpoints/Message.h"

namespace services::endpoints {
namespace {

// The key "wallets" carries the balances out and a plain bool back, so the request and the answer
// must not be read with the same type.
Task<bool> WriteWallets(const Authority& authority, const char* path, Text holder, const Value& wallets) {
    return Message(authority, path, {{"accountHolder", holder}, {"wallets", wallets}}).Member<bool>("wallets");
}

// The ordinary and the global read both end here and differ only in their path. The key "channel"
// holds an ID on the way out and the whole channel model on the way back.
Task<PubSubChannelModel> ReadChannel(const Authority& authority, const char* path, Text channelID,
                                     std::int64_t lastUpdated) {
    return Message(authority, path, {{"channel", channelID}, {"lastUpdated", lastUpdated}})
        .Member<PubSubChannelModel>("channel");
}

// However many channel IDs go out, a single message model is read back. The message is marked
// public in each case, as no option reaches that field.
Task<PubSubMessageModel> SendToChannels(const Authority& authority, const char* path, const Texts& channelIDs,
                                        Text payload, const PubSubOptions& options) {
    // The caller's extra fields are the starting point and the payload joins them, so "payload" is
    // a reserved key within otherMessageData.
    Value messageData = options.otherMessageData;
    messageData.Set("payload", payload);
    return Message(authority, path,
                   {{"channels", channelIDs},
                    {"messageData", messageData},
                    {"expiresIn", options.expiresIn.count()},
                    {"isPublic", true},
                    {"type", options.type}})
        .Member<PubSubMessageModel>("message");
}

// Parses the entire answer as a leaderboard and keeps just its scores.equal list. Whatever else
// the board holds is dropped here, so a caller who needs it must use a method that returns the
// model itself.
std::vector<ScoreModel> ReadEqualScores(const Value& data) {
    return json::FromValue<LeaderboardModel>(data).scores.equal;
}

StorageModel ReadCheckedStorage(const Value& data) {
    StorageModel storage = Get<StorageModel>(data, "storage");
    // The digest only has to occur somewhere in the etag, so an etag with quotes or other
    // characters around the MD5 still matches. An empty body skips the check, which lets an answer
    // without a body through; a mismatch throws, and no damaged data is returned.
    if (!storage.data.empty() && storage.etag.find(HashUtilities::HexMD5(storage.data)) == std::string::npos)
        throw std::runtime_error("etag validation failed");
    return storage;
}

// Both counters must be present in the form Get<int> expects, and the documents keep the order of
// "results".
PagedCollection<ESDocument> ReadDocuments(const Value& data) {
    // These two numbers are taken from the answer and not compared with the items: a page may
    // report a total of 120 and hold 10 documents.
    PagedCollection<ESDocument> page{Get<int>(data, "total"), Get<int>(data, "next")};
    for (const Value& result : MemberOf(data, "results").Items()) page.items.push_back(ESDocument::From(result));
    return page;
}

}  // namespace

// The names only shape the request. The map is built from the answer, so look a wallet up before
// relying on its entry.
Task<Named<WalletModel>> Bank_GetBalances::Call(Text accountHolderID, const Texts& walletNames) const {
    return Message(*authority_, kPath, {{"accountHolder", accountHolderID}, {"wallets", walletNames}})
        .Member<Result>("wallets");
}

Task<bool> Bank_SetBalances::Call(Text accountHolderID, const Value& wallets) const {
    return WriteWallets(*authority_, kPath, accountHolderID, wallets);
}

// The body is identical to that of Bank_SetBalances, so kPath alone tells the host what to do with
// the amounts.
Task<bool> Bank_AddBalances::Call(Text accountHolderID, const Value& wallets) const {
    return WriteWallets(*authority_, kPath, accountHolderID, wallets);
}

Task<PubSubChannelModel> PubSub_Read::Call(Text channelID, std::int64_t lastUpdated) const {
    return ReadChannel(*authority_, kPath, channelID, lastUpdated);
}

Task<PubSubChannelModel> PubSub_Global_Read::Call(Text channelID, std::int64_t lastUpdated) const {
    return ReadChannel(*authority_, kPath, channelID, lastUpdated);
}

Task<PubSubMessageModel> PubSub_Send::Call(const Texts& channelIDs, Text payload, const PubSubOptions& options) const {
    return SendToChannels(*authority_, kPath, channelIDs, payload, options);
}

Task<PubSubMessageModel> PubSub_Global_Send::Call(const Texts& channelIDs, Text payload,
                                                  const PubSubOptions& options) const {
    return SendToChannels(*authority_, kPath, channelIDs, payload, options);
}

// An ID goes out under "message" and a full message model comes back under the same key.
Task<PubSubMessageModel> PubSub_Remove::Call(Text messageID) const {
    return Message(*authority_, kPath, {{"message", messageID}}).Member<Result>("message");
}

Task<bool> PubSub_Global_Wipe::Call(Text channelID) const {
    return Message(*authority_, kPath, {{"channel", channelID}}).Member<bool>("success");
}

// The duration is sent as a bare count, without its unit, so changing the unit of Duration would
// silently change what the host receives. The modifier is passed on unchecked.
Task<std::optional<ScoreModel>> Scores_Set::Call(Text leaderboardID, int score, Text metadata, Text setModifier,
                                                 Duration expiresIn) const {
    return Message(*authority_, kPath,
                   {{"leaderboardID", leaderboardID},
                    {"score", score},
                    {"metadata", metadata},
                    {"setModifier", setModifier},
                    {"expiresIn", expiresIn.count()}})
        .Member<Result>("score");
}

// Names the user in the body, where Scores_Set sends no user at all; the other fields and the
// reading of the answer are the same.
Task<std::optional<ScoreModel>> Scores_Set_Anon::Call(Text leaderboardID, Text userID, int score, Text metadata,
                                                      Text setModifier, Duration expiresIn) const {
    return Message(*authority_, kPath,
                   {{"leaderboardID", leaderboardID},
                    {"userID", userID},
                    {"score", score},
                    {"metadata", metadata},
                    {"setModifier", setModifier},
                    {"expiresIn", expiresIn.count()}})
        .Member<Result>("score");
}

Task<std::optional<RankModel>> Scores_GetRank::Call(Text leaderboardID) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}}).Member<Result>("rank");
}

Task<std::vector<RankModel>> Scores_GetRanks::Call(Text leaderboardID, const Texts& userIDs) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}, {"userIDs", userIDs}})
        .Member<Result>("ranks");
}

// The users asked for come back as a plain list, not keyed by ID, so match rows by their userID
// and not by position.
Task<std::vector<ScoreModel>> Scores_GetScores::Call(Text leaderboardID, const Texts& userIDs) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}, {"userIDs", userIDs}})
        .ReadWith(ReadEqualScores);
}

Task<std::vector<ScoreModel>> Scores_GetTopX::Call(Text leaderboardID, int limit) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}, {"limit", limit}}).ReadWith(ReadEqualScores);
}

// Sends the same fields as Scores_GetTopX but returns the "scores" member as a whole, not only its
// equal list.
Task<ScoreListModel> Scores_GetTopX_Anon::Call(Text leaderboardID, int limit) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}, {"limit", limit}}).Member<Result>("scores");
}

// Here the answer itself is the model, with no member to unwrap, so the caller receives the
// complete leaderboard.
Task<LeaderboardModel> Scores_GetNeighbours::Call(Text leaderboardID, int limit) const {
    return Message(*authority_, kPath, {{"leaderboardID", leaderboardID}, {"limit", limit}})
        .DeserialiseObject<Result>();
}

// The flag is inverted on its way out: metaOnly true becomes includeBody false. The answer passes
// the etag check, so a body that does not fit its etag surfaces as an exception.
Task<StorageModel> Storage_Load::Call(Text filename, Text owner, bool metaOnly) const {
    return Message(*authority_, kPath, {{"filename", filename}, {"owner", owner}, {"includeBody", !metaOnly}})
        .ReadWith(ReadCheckedStorage);
}

Task<StorageModel> Storage_Save::Call(Text filename, Text data, const StorageOptionsModel& options,
                                      bool buffered) const {
    // Buffering is chosen by the path and not by a field: the body stays the same, and only
    // "/buffer" is appended to kPath.
    const std::string path = std::string(kPath) + (buffered ? "/buffer" : "");
    return Message(*authority_, path, {{"filename", filename}, {"data", data}, {"options", options}})
        .Member<Result>("storage");
}

// The time sits one level down, as "time" inside "date", hence a reader of its own instead of
// Member.
Task<std::int64_t> Utils_GetTime::Call() const {
    return Message(*authority_, kPath).ReadWith([](const Value& data) {
        return Get<std::int64_t>(MemberOf(data, "date"), "time");
    });
}

Task<ESDocument> Utils_ESCreate::Call(Text index, const Value& payload, Given data) const {
    // data is optional, so its presence goes along as a third element beside the value. The new
    // document is unwrapped from "document" before ESDocument reads it.
    return Message(*authority_, kPath, {{"index", index}, {"payload", payload}, {"data", data, data.has_value()}})
        .ReadWith([](const Value& answer) { return ESDocument::From(MemberOf(answer, "document")); });
}

// Returns one page at a time. limit and offset are forwarded without a range check, and
// ReadDocuments turns the answer into the items and their counters.
Task<PagedCollection<ESDocument>> Utils_ESSearch::Call(Text index, Text query, int limit, int offset, Text hint,
                                                       const Named<std::string>& options) const {
    return Message(*authority_, kPath,
                   {{"index", index},
                    {"query", query},
                    {"limit", limit},
                    {"offset", offset},
                    {"hint", hint},
                    {"options", options}})
        .ReadWith(ReadDocuments);
}

// Reports only the host's "success" flag; the changed document is not returned, so a caller who
// needs it must fetch it again.
Task<bool> Utils_ESUpdate::Call(Text index, Text id, const Named<std::string>& modify, bool skipQueue) const {
    return Message(*authority_, kPath, {{"index", index}, {"id", id}, {"modify", modify}, {"skipQueue", skipQueue}})
        .Member<bool>("success");
}

}  // namespace services::endpoints
