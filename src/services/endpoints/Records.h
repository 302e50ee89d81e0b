#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "json/Value.h"
#include "util/Delegate.h"
#include "util/OrderedMap.h"

// What the endpoints take and give. Their names are matched without regard to case; times are milliseconds, and dates
// count them from 1970.
namespace services {

struct ServicesSettings;
enum class Environments;

using Duration = std::chrono::milliseconds;
using Texts = std::vector<std::string>;
template <class T>
using Named = util::OrderedMap<std::string, T>;

// Null when it is missing. Throws json::Error when `object` is neither an object nor null.
const json::Value& MemberOf(const json::Value& object, std::string_view key);

// One page of a longer list.
template <class T>
struct PagedCollection {
    int totalItems = 0, nextOffset = 0, pageLimit = 0;
    std::vector<T> items;
};

// Users

enum class AuthProviderType { FACEBOOK, GAMECENTRE, GOOGLEPLAY, TXWEBSITE, KONG, EMAIL, STEAM };
std::string NameOf(AuthProviderType type);  // its number when it has none

enum class UserFindMethod { EMAIL, Zelk_ID, PROVIDER_ID, DISPLAY_NAME };

struct UserModel {
    std::string txapiID, displayName, email;
    int age = 0, clan = 0;
    std::string country, continent;
    int avatar = 0;
    bool online = false;
    int onlineApp = 0;
    std::optional<Texts> providersAvailable;
    int access = 0;
    std::string shortcode;
    void Describe(json::Fields& f);
};

// What is absent stays as it is.
struct UserChanges {
    std::optional<int> age, avatar;
    std::optional<std::string> gender, displayName, continent, country;
};

struct SessionModel {
    std::string sessionID;
    std::int64_t expires = 0;
    void Describe(json::Fields& f);
};

struct LoginResponseModel {
    UserModel user;
    SessionModel session;
    void Describe(json::Fields& f);
};

// Throws json::Error without a user or a session: that would be an account that can do nothing, kept for good.
LoginResponseModel ReadLogin(const json::Value& data);

struct OnlineModel {
    bool IsOnline = false;
    std::string PlaySession;
    Duration ExpiresIn{};
};

struct SetPlaySessionResponse {
    struct AnotherSession {
        std::string SessionID;
        int ExpiresIn = 0;  // seconds
    };
    bool Success = false;
    std::optional<AnotherSession> OtherSession;
};

// The bank

struct WalletModel {
    int appID = 0;
    std::string txapiID, walletName;
    Named<std::int64_t> currencies;
    void Describe(json::Fields& f);
};

// Friends

enum class FriendStatus { AWAITING_THEIR_RESPONSE = 1, AWAITING_YOUR_RESPONSE, FRIENDS, BLOCKED };
enum class FriendSetting { on, off };
// A name for each value from 0, to read them by.
constexpr std::string_view JsonNames(FriendStatus) {
    return ", AWAITING_THEIR_RESPONSE, AWAITING_YOUR_RESPONSE, FRIENDS, BLOCKED";
}
constexpr std::string_view JsonNames(FriendSetting) { return "on, off"; }

struct FriendModel {
    std::string ZelkID;
    FriendStatus Status{};
    std::string DisplayName;
    Named<json::Value> GameState;
    void Describe(json::Fields& f);
};

struct FriendsListResponse {
    std::vector<FriendModel> Friends;
    Named<FriendSetting> Settings;
    void Describe(json::Fields& f);
};

enum class SocialLeaderboardProvider { FACEBOOK, TWITCH };

struct OauthTokensModel {
    std::string Facebook, Twitch;
    void Describe(json::Fields& f);
};

// Guilds

enum class GuildNameAvailability { AVAILABLE, TAKEN, PROFANE };

enum class GuildStatus { OPEN = 1, FILTERED, CLOSED, DISBANDED };
constexpr std::string_view JsonNames(GuildStatus) { return ", OPEN, FILTERED, CLOSED, DISBANDED"; }
std::string NameOf(GuildStatus status);  // its number when it has none
constexpr bool isActive(GuildStatus status) { return status < GuildStatus::DISBANDED; }
constexpr bool canJoin(GuildStatus status) { return status < GuildStatus::CLOSED; }
constexpr bool canAutoJoin(GuildStatus status) { return status < GuildStatus::FILTERED; }

enum class GuildMembershipState {
    NONE = 0,
    JOIN_REJECTED = 1,
    JOIN_BLOCKED = 2,
    JOIN_PENDING = 4,
    IS_MEMBER = 8,
    CAN_ACCEPT_PENDING_MEMBERS = 16,
    CAN_REMOVE_MEMBERS = 32,
    STATE_IS_LOCKED = 64,
    CAN_REVOKE_MEMBER_PERMISSIONS = 128,
    CAN_GRANT_MEMBER_PERMISSIONS = 256,
    CAN_MODIFY_GUILD_INFO = 512,
};
constexpr GuildMembershipState plus(GuildMembershipState state, GuildMembershipState toAdd) {
    return GuildMembershipState(int(state) | int(toAdd));
}
constexpr bool includes(GuildMembershipState state, GuildMembershipState toTest) { return int(state) & int(toTest); }
// From its number, or from names with commas between them.
GuildMembershipState ReadMembershipState(const json::Value& value);

struct GuildModel {
    std::string guildID, name, owner;
    int numMembers = 0, numMembersPending = 0;
    bool full = false;
    std::string tagline;
    int maxMembers = 0;
    GuildStatus status{};
};

struct GuildResponseModelStatus {
    GuildStatus id{};
    void Describe(json::Fields& f);
};

// A guild as the host sends it.
struct GuildResponseModel {
    std::string guildID, name, owner;
    int numMembers = 0, numMembersPending = 0;
    bool full = false;
    int maximumMembers = 0;
    std::string tagline;
    std::optional<GuildResponseModelStatus> statusInfo;

    GuildModel toGuildModel() const;  // throws json::Error without a status
    void Describe(json::Fields& f);
};

struct GuildMemberModel {
    std::string txapiID;
    GuildMembershipState permissions{};
    const std::string& ZelkID() const { return txapiID; }
    void Describe(json::Fields& f);
};

struct GuildAndScore {
    GuildModel Guild;
    std::int64_t Score = 0;
};

// Lobbies

struct RelayDetails {
    std::string Ip;
    int Port = 0;
    std::string Region;
    std::int64_t ExpiresAt = 0;
    int Load = 0;
    std::string Metadata;
    bool Draining = false, DnsResolved = false, IsBackup = false;
    std::string RedisSetKey, RedisRelayKey;
    bool Loaded = false;
    void Describe(json::Fields& f);
};

struct RelayInfo {
    std::optional<RelayDetails> Details;
    std::string Ip;
    int Port = 0;
    std::string Protocol;
    void Describe(json::Fields& f);
};

struct LobbyModel {
    std::string ID, Name;
    int PlayerCount = 0, MaxPlayers = 0;
    std::string PlayerGlobalID;
    int PlayerLocalID = 0;
    json::Value MetaData;  // what its creator sent; null when the answer had none
    std::optional<services::RelayInfo> RelayInfo;

    // Takes the relay's address out of it.
    void SetRawMetadata(json::Value metadata);
    void Describe(json::Fields& f);
};

struct Matchmaking_Find_Response {
    bool Success = false;
    std::string LobbyID;
    void Describe(json::Fields& f);
};

struct LobbyInviteModel {
    enum class InviteType { PRIVATE, PUBLIC };
    static std::vector<LobbyInviteModel> DeserialiseZelkResponse(const json::Value& data);

    std::string LobbyID, Metadata;
    std::chrono::sys_time<Duration> CreatedAt;
    std::string RecipientProviderID;
    InviteType Type{};
};
// Both throw std::invalid_argument for what is neither.
std::string ToStringOverride(LobbyInviteModel::InviteType type);
LobbyInviteModel::InviteType ToLobbyInviteType(std::string_view text);

struct MatchMakingRule {
    std::string ParameterName;
    Texts MustNotMatch, MustMatch;
    void Describe(json::Fields& f);
};

// The lobby that is wanted.
struct MatchMakingParameters {
    struct NotCompatibleException : std::runtime_error {  // its text is the reason
        using std::runtime_error::runtime_error;
    };

    virtual ~MatchMakingParameters() = default;
    // Why a lobby that was found by its code may not be joined.
    virtual std::optional<std::string> CheckCompatible(const LobbyModel&) const { return std::nullopt; }
    void ThrowIfNotCompatible(const LobbyModel& lobby) const {
        if (const std::optional<std::string> reason = CheckCompatible(lobby)) throw NotCompatibleException(*reason);
    }

    MatchMakingParameters& SetParameter(const std::string& name, std::string value);
    MatchMakingParameters& SetBucket(const std::string& bucket);  // also the only one that is searched
    MatchMakingParameters& AddSearchBuckets(const Texts& buckets);
    MatchMakingParameters& MustMatch(const std::string& name, const Texts& values);
    MatchMakingParameters& MustNotMatch(const std::string& name, const Texts& values);

    std::optional<std::string> Bucket;
    Duration ExpiresIn = std::chrono::minutes(2);
    bool Unique = false, PrettyName = false;
    Named<std::string> LobbyParameters;
    int MaxPlayers = 2;
    bool EnforceCreatedMaxPlayers = true;
    int MaxAttempts = 5;
    Duration RetryDelay{25};
    Texts SearchBuckets;
    // After a search that found nothing: may add buckets, and says whether to search again.
    util::Delegate<bool(Texts&)> ExpandSearchBuckets = [](Texts&) { return false; };
    std::vector<MatchMakingRule> SearchRules;
    Texts ExcludeLobbyIDs;
    Duration CanBePurgedAfter = std::chrono::minutes(2);
};

// Of the quick-match queue. Only what is given is sent.
struct QuickMatchOptions {
    std::optional<Texts> matchRestrictions;
    std::optional<Named<Texts>> filter;  // not when cancelling
    int maxPlayers = -1;
    std::optional<std::string> faction;
};

// Message channels

struct PubSubMessageModel {
    std::string Id, Sender;
    std::int64_t CreatedAt = 0, ExpiresIn = 0, ExpiresAt = 0;
    bool IsPublic = false;
    int Type = 0;
    json::Value MessageData;
    std::string Payload;

    // Takes the payload out of it.
    void SetRawMessageData(json::Value data);
    void Describe(json::Fields& f);
};

struct PubSubChannelModel {
    std::string channel;
    int accessLevelRequired = 0;
    std::vector<PubSubMessageModel> messages;
    std::int64_t latestMessageCreatedAt = 0, serverTime = 0;
    void Describe(json::Fields& f);
};

struct PubSubOptions {
    json::Value otherMessageData;
    Duration expiresIn = std::chrono::hours(1);
    int type = 1000;
};

// Leaderboards

struct ScoreModel {
    std::string userID;
    int score = 0;
    bool isNew = false;
    std::string metadata;
    void Describe(json::Fields& f);
};

struct ScoreListModel {
    std::vector<ScoreModel> above, equal, below;
    void Describe(json::Fields& f);
};

struct LeaderboardModel {
    std::string leaderboardID;
    ScoreListModel scores;
    void Describe(json::Fields& f);
};

struct RankModel {
    std::string leaderboardID, userID;
    int rank = 0;  // from 0; -1 without a score
    int total = 0, score = 0;
    void Describe(json::Fields& f);
};

// Storage. The defaults are those of a save.

struct StorageOptionsModel {
    std::optional<std::string> metadata;
    bool isPublic = true, compress = false, decode = false, reducedRedundancy = false;
    std::int64_t expiresIn = 3'600'000;
    std::string render = "plain", contentType = "text/plain";
    bool dravin = false;
    void Describe(json::Fields& f);
};

// Of a file that is not there everything is empty.
struct StorageModel {
    bool success = false;
    std::string filename, data, url, etag;
    std::optional<StorageOptionsModel> storageOptions;
    void Describe(json::Fields& f);
};

// The document store

struct ESDocument {
    static ESDocument From(const json::Value& document);
    std::string GetDataURL(const ServicesSettings& settings, Environments environment, std::string_view index) const;

    std::string ID;
    std::int64_t CreatedAt = 0;
    json::Value Document;
};

// The web store

struct MyTX_ItemModel {
    int id = 0, cost = 0;
    std::string name, description, thumnailUrl;
    bool hidden = false, isACombo = false;
    int maxBuyable = 0, maxOwnable = 0;
    std::string uuid, tag;  // of what is in an inventory
};

struct MyTX_ReceiptModel {
    std::string id, uuid, tag;
    int cost = 0;
    void Describe(json::Fields& f);
};

struct MyTX_UserInfoModel {
    bool active = false, admin = false;
    int txCoins = 0, awesome = 0;
};

struct MyTX_SetAchievementResponse {
    bool AchievedNow = false;
};

}  // namespace services
