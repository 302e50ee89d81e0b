/*
 * Ties the records to their JSON form. Each Describe lists the members of a record to a
 * json::Fields, and the same list serves for reading and for writing. Where the wire form differs
 * from the record, Property or a function of its own converts it, as for lobby metadata, guild
 * permissions and invites. What cannot be read is thrown, and Message::Receive turns that into an
 * InvalidResponseError. The setters of MatchMakingParameters return the object itself, so they can
 * be chained.
 */
#include "services/endpoints/Records.h"

#include <fmt/core.h>

#include <algorithm>

#include "json/Json.h"
#include "services/Encodings.h"
#include "services/Settings.h"
#include "util/TextFormat.h"

// The host may spell a name in any case.
#define WIRE_FIELDS(...) (f.IgnoreCase(), FIELDS(__VA_ARGS__))

namespace services {
namespace {

using json::Value;

// The index is unsigned, so a value below `first` wraps round to a huge one and a single
// comparison covers both ends. With first = 1 and four names, 1 gives the first name, while 0 and
// 5 give "0" and "5".
template <class Enum, std::size_t N>
std::string NameOrNumber(Enum value, int first, const char* const (&names)[N]) {
    const std::size_t index = static_cast<std::size_t>(value) - first;
    return index < N ? names[index] : std::to_string(static_cast<int>(value));
}

// For parts that an answer can do without. Only json::Error is caught; other exceptions pass
// through.
template <class T>
std::optional<T> ReadIfPossible(const Value& value) {
    try {
        return json::FromValue<std::optional<T>>(value);
    } catch (const json::Error&) { return std::nullopt; }
}

void Append(Texts& list, const Texts& more) { list.insert(list.end(), more.begin(), more.end()); }

// A new one when that parameter has none yet.
MatchMakingRule& RuleFor(const std::string& name, std::vector<MatchMakingRule>& rules) {
    // Names are compared exactly, case included. The result points into the vector, so it must be
    // used before another rule is added.
    const auto rule = std::ranges::find(rules, name, &MatchMakingRule::ParameterName);
    return rule != rules.end() ? *rule : rules.emplace_back(MatchMakingRule{.ParameterName = name});
}

}  // namespace

// The result refers into `object` and lasts no longer than that does. kMissing is static so that
// the null for a missing key can be returned by reference too.
const Value& MemberOf(const Value& object, std::string_view key) {
    static const Value kMissing;
    json::Fields members(object);
    members.IgnoreCase();
    const Value* member = members.Find(key);
    return member ? *member : kMissing;
}

std::string NameOf(AuthProviderType type) {
    return NameOrNumber(type, 0, {"FACEBOOK", "GAMECENTRE", "GOOGLEPLAY", "TXWEBSITE", "KONG", "EMAIL", "STEAM"});
}

void UserModel::Describe(json::Fields& f) {
    WIRE_FIELDS(txapiID, displayName, email, age, clan, country, continent, avatar, online, onlineApp,
                providersAvailable, access, shortcode);
}

void SessionModel::Describe(json::Fields& f) { WIRE_FIELDS(sessionID, expires); }

void LoginResponseModel::Describe(json::Fields& f) { WIRE_FIELDS(user, session); }

// Each half is judged by its ID alone, and an empty ID counts as missing.
LoginResponseModel ReadLogin(const Value& data) {
    auto login = json::FromValue<LoginResponseModel>(data);
    if (login.user.txapiID.empty() || login.session.sessionID.empty()) throw json::Error("no user or no session");
    return login;
}

void WalletModel::Describe(json::Fields& f) { WIRE_FIELDS(appID, txapiID, walletName, currencies); }

// ZelkID has another name on the wire, so it gets a key of its own. It comes after WIRE_FIELDS,
// which has already made `f` ignore case.
void FriendModel::Describe(json::Fields& f) {
    WIRE_FIELDS(Status, DisplayName, GameState);
    f.Key("txapiID", ZelkID);
}

void FriendsListResponse::Describe(json::Fields& f) {
    WIRE_FIELDS(Settings);
    f.Key("friendsList", Friends);
}

// Without WIRE_FIELDS the case has to be ignored explicitly, before the first key.
void OauthTokensModel::Describe(json::Fields& f) {
    f.IgnoreCase();
    f.Key("fb", Facebook);
    f.Key("tw", Twitch);
}

// The statuses count from 1, so CLOSED, which is 3, is found at index 2.
std::string NameOf(GuildStatus status) { return NameOrNumber(status, 1, {"OPEN", "FILTERED", "CLOSED", "DISBANDED"}); }

GuildMembershipState ReadMembershipState(const Value& value) {
    // NONE, then a name for each bit.
    constexpr std::string_view kNames =
        "NONE, JOIN_REJECTED, JOIN_BLOCKED, JOIN_PENDING, IS_MEMBER, CAN_ACCEPT_PENDING_MEMBERS, CAN_REMOVE_MEMBERS, "
        "STATE_IS_LOCKED, CAN_REVOKE_MEMBER_PERMISSIONS, CAN_GRANT_MEMBER_PERMISSIONS, CAN_MODIFY_GUILD_INFO";
    // A string that holds a number is read as that number, not as a name.
    if (!value.IsString() || util::ParseNumber<int>(value.AsString())) return GuildMembershipState(value.AsInt());
    int bits = 0;
    for (const std::string_view name : util::Split(value.AsString(), ',')) {
        const int index = json::detail::IndexOfName(kNames, util::Trim(name));
        // One unknown name fails the whole value, so that no permission is dropped unnoticed.
        if (index < 0) throw json::Error("is no membership state");
        // The extra shift to the right makes NONE, at index 0, add no bit. JOIN_PENDING at index 3
        // gives 4 and IS_MEMBER at index 4 gives 8, so both together are 12.
        bits |= (1 << index) >> 1;
    }
    return GuildMembershipState(bits);
}

void GuildResponseModelStatus::Describe(json::Fields& f) { WIRE_FIELDS(id); }

void GuildResponseModel::Describe(json::Fields& f) {
    WIRE_FIELDS(guildID, name, owner, numMembers, numMembersPending, full, maximumMembers, tagline, statusInfo);
}

// The values are matched by position, in the order of GuildModel, which has the tagline before the
// maximum; the response has them the other way round.
GuildModel GuildResponseModel::toGuildModel() const {
    if (!statusInfo) throw json::Error("is missing", "statusInfo");
    return {guildID, name, owner, numMembers, numMembersPending, full, tagline, maximumMembers, statusInfo->id};
}

void GuildMemberModel::Describe(json::Fields& f) {
    WIRE_FIELDS(txapiID);
    // Written as a number, but read from a number or from names.
    f.Property(
        "permissions", [&] { return Value(int(permissions)); },
        [&](const Value& state) { permissions = ReadMembershipState(state); });
}

void RelayDetails::Describe(json::Fields& f) {
    WIRE_FIELDS(Ip, Port, Region, ExpiresAt, Load, Metadata, Draining, DnsResolved, IsBackup, RedisSetKey,
                RedisRelayKey, Loaded);
}

void RelayInfo::Describe(json::Fields& f) {
    f.IgnoreCase();
    f.Key("relay_server_ip", Ip);
    f.Key("relay_server_port", Port);
    f.Key("relay_server_protocol", Protocol);
}

// Anything but an object is refused before the lobby is changed. The relay must be read before its
// keys are removed. When no relay can be read, RelayInfo stays as it was, and the keys go all the
// same. Details that cannot be read are left empty without losing the address.
void LobbyModel::SetRawMetadata(Value metadata) {
    if (!metadata.IsObject()) throw json::Error("is no object", "metadata");
    MetaData = std::move(metadata);
    if (auto relay = ReadIfPossible<services::RelayInfo>(MetaData)) RelayInfo = std::move(relay);
    if (RelayInfo) RelayInfo->Details = ReadIfPossible<RelayDetails>(MetaData["relay"]);
    for (const char* key : {"relay_server_ip", "relay_server_port", "relay_server_protocol", "relay"})
        MetaData.Remove(key);
}

void LobbyModel::Describe(json::Fields& f) {
    WIRE_FIELDS(PlayerCount, MaxPlayers, PlayerGlobalID, PlayerLocalID);
    f.Key("matchID", ID);
    f.Key("matchName", Name);
    // Reading goes through SetRawMetadata, which also fills RelayInfo. Writing gives MetaData
    // alone, so the relay is not written back.
    f.Property("metadata", [&] { return MetaData; }, [&](Value metadata) { SetRawMetadata(std::move(metadata)); });
}

void Matchmaking_Find_Response::Describe(json::Fields& f) {
    f.IgnoreCase();
    f.Key("foundMatch", Success);
    f.Key("matchID", LobbyID);
}

// Flattens two levels: "invites" lists recipients, and each of these has its own "invites". The
// recipient's ID and type are repeated in each of its invites, so recipients with two, one and no
// invites give three entries. An unknown type throws and loses the whole list.
std::vector<LobbyInviteModel> LobbyInviteModel::DeserialiseZelkResponse(const Value& data) {
    std::vector<LobbyInviteModel> invites;
    for (const Value& recipient : MemberOf(data, "invites").Items()) {
        for (const Value& invite : MemberOf(recipient, "invites").Items()) {
            const Value& lobby = MemberOf(invite, "memberData");
            invites.push_back({
                .LobbyID = MemberOf(lobby, "matchID").AsString(),
                .Metadata = MemberOf(lobby, "metadata").AsString(),
                .CreatedAt = std::chrono::sys_time<Duration>(Duration(MemberOf(invite, "createdAt").AsInt64())),
                .RecipientProviderID = MemberOf(recipient, "providerId").AsString(),
                .Type = ToLobbyInviteType(MemberOf(recipient, "type").AsString()),
            });
        }
    }
    return invites;
}

std::string ToStringOverride(LobbyInviteModel::InviteType type) {
    if (type == LobbyInviteModel::InviteType::PRIVATE) return "private";
    if (type == LobbyInviteModel::InviteType::PUBLIC) return "public";
    throw std::invalid_argument(fmt::format("invalid invite type: \"{}\"", int(type)));
}

// The case matters here, unlike in field names: "Private" is refused.
LobbyInviteModel::InviteType ToLobbyInviteType(std::string_view text) {
    if (text == "private") return LobbyInviteModel::InviteType::PRIVATE;
    if (text == "public") return LobbyInviteModel::InviteType::PUBLIC;
    throw std::invalid_argument(fmt::format("invalid invite type: \"{}\"", text));
}

void MatchMakingRule::Describe(json::Fields& f) {
    f.Key("parameter", ParameterName);
    f.Key("excludedValues", MustNotMatch);
    f.Key("allowedValues", MustMatch);
}

// A later value for the same name replaces the earlier one.
MatchMakingParameters& MatchMakingParameters::SetParameter(const std::string& name, std::string value) {
    LobbyParameters[name] = std::move(value);
    return *this;
}

// Replaces the search buckets, so AddSearchBuckets has to come after it. SetBucket("a") and then
// adding "b" searches both; the other way round only "a" is left.
MatchMakingParameters& MatchMakingParameters::SetBucket(const std::string& bucket) {
    Bucket = bucket;
    SearchBuckets = {bucket};
    return *this;
}

// Values add up: "x" and then "y" for one name make a single rule that allows both. MustNotMatch
// uses that same rule, so a name has one rule with two lists.
MatchMakingParameters& MatchMakingParameters::MustMatch(const std::string& name, const Texts& values) {
    Append(RuleFor(name, SearchRules).MustMatch, values);
    return *this;
}

MatchMakingParameters& MatchMakingParameters::MustNotMatch(const std::string& name, const Texts& values) {
    Append(RuleFor(name, SearchRules).MustNotMatch, values);
    return *this;
}

// Adds to what is there and keeps duplicates.
MatchMakingParameters& MatchMakingParameters::AddSearchBuckets(const Texts& buckets) {
    Append(SearchBuckets, buckets);
    return *this;
}

// A payload that is text is taken as it is, and any other is written out as JSON. When it is null,
// Payload keeps its value. `payload` refers into MessageData, so it has to be copied before the
// key is removed.
void PubSubMessageModel::SetRawMessageData(Value data) {
    MessageData = std::move(data);
    const Value& payload = MessageData["payload"];
    if (payload.IsNull()) return;
    Payload = payload.IsString() ? payload.AsString() : json::Write(payload);
    MessageData.Remove("payload");
}

void PubSubMessageModel::Describe(json::Fields& f) {
    WIRE_FIELDS(Id, Sender, CreatedAt, ExpiresIn, ExpiresAt, IsPublic, Type);
    f.Property("messageData", [&] { return MessageData; }, [&](Value data) { SetRawMessageData(std::move(data)); });
}

void PubSubChannelModel::Describe(json::Fields& f) {
    WIRE_FIELDS(channel, accessLevelRequired, messages, latestMessageCreatedAt, serverTime);
}

void ScoreModel::Describe(json::Fields& f) { WIRE_FIELDS(userID, score, isNew, metadata); }

void ScoreListModel::Describe(json::Fields& f) { WIRE_FIELDS(above, equal, below); }

void LeaderboardModel::Describe(json::Fields& f) { WIRE_FIELDS(leaderboardID, scores); }

void RankModel::Describe(json::Fields& f) { WIRE_FIELDS(leaderboardID, userID, rank, total, score); }

// Writing skips the reset, which would otherwise wipe the options that a save was given.
void StorageOptionsModel::Describe(json::Fields& f) {
    // What an answer leaves out is off, not what a save would have asked for.
    if (f.IsReading()) *this = {.isPublic = false, .expiresIn = 0, .render = "", .contentType = ""};
    WIRE_FIELDS(metadata, isPublic, compress, decode, reducedRedundancy, expiresIn, render, contentType, dravin);
}

void StorageModel::Describe(json::Fields& f) { WIRE_FIELDS(success, filename, data, url, etag, storageOptions); }

// The date is required. Document keeps the whole value, the ID and the date included.
ESDocument ESDocument::From(const Value& document) {
    if (document["createdAt"].IsNull()) throw json::Error("is missing", "createdAt");
    return {json::FromValue<std::string>(document["id"]), document["createdAt"].AsInt64(), document};
}

std::string ESDocument::GetDataURL(const ServicesSettings& settings, Environments environment,
                                   std::string_view index) const {
    // The index and the ID are encoded because each becomes one part of the path.
    return fmt::format("{}/appdocs/{}/es/{}/{}", settings.CdnUrl(environment), settings.appID, PercentEncode(index),
                       PercentEncode(ID));
}

// The ID is text here, while that of MyTX_ItemModel is a number.
void MyTX_ReceiptModel::Describe(json::Fields& f) {
    f.IgnoreCase();
    f.Key("itemid", id);
    f.Key("itemuuid", uuid);
    f.Key("itemtag", tag);
    f.Key("itemcost", cost);
}

}  // namespace services
