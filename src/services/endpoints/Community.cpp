// The social network, friends, guilds and the web store. Our own host has none of them.
#include "services/endpoints/Message.h"

namespace services::endpoints {
namespace {

Task<bool> Success(Message message) { return std::move(message).Member<bool>("success"); }

Task<bool> AboutFriend(const Authority& authority, const char* path, Text friendID) {
    return Success({authority, path, {{"friendtxapiID", friendID}}});
}

std::string ProviderName(SocialLeaderboardProvider provider) {
    if (provider == SocialLeaderboardProvider::FACEBOOK) return "fb";
    if (provider == SocialLeaderboardProvider::TWITCH) return "tw";
    throw std::invalid_argument("Social_Reconnect:: undefined provider: " + std::to_string(int(provider)));
}

GuildNameAvailability ReadAvailability(const Value& data) {
    if (Get<bool>(data, "isProfane")) return GuildNameAvailability::PROFANE;
    return Get<bool>(data, "isAvailable") ? GuildNameAvailability::AVAILABLE : GuildNameAvailability::TAKEN;
}

GuildModel ReadGuild(const Value& data) { return Get<GuildResponseModel>(data, "guild").toGuildModel(); }

std::vector<GuildModel> ReadGuilds(const Value& data) {
    std::vector<GuildModel> guilds;
    for (const GuildResponseModel& sent : Get<std::vector<GuildResponseModel>>(data, "guilds"))
        guilds.push_back(sent.toGuildModel());
    return guilds;
}

std::vector<GuildAndScore> ReadGuildsAndScores(const Value& data) {
    const auto scores = Get<std::vector<std::int64_t>>(data, "scores");
    std::vector<GuildAndScore> pairs;
    for (GuildModel& guild : ReadGuilds(data)) {
        if (pairs.size() == scores.size()) throw json::Error("are fewer than the guilds", "scores");
        pairs.push_back({std::move(guild), scores[pairs.size()]});
    }
    return pairs;
}

std::vector<GuildMemberModel> ReadFoundMembers(const Value& data) {
    std::vector<GuildMemberModel> members;
    for (const json::Member& member : MemberOf(data, "members").Members())
        members.push_back(json::FromValue<GuildMemberModel>(member.value));
    return members;
}

PagedCollection<GuildMemberModel> ReadMemberPage(const Value& data) {
    const Value& result = MemberOf(data, "result");
    const int limit = Get<int>(result, "limit");
    const auto next = static_cast<int>(std::int64_t(Get<int>(result, "offset")) + limit);
    return {Get<int>(result, "total"), next, limit, Get<std::vector<GuildMemberModel>>(result, "members")};
}

Task<GuildMembershipState> ChangePermissions(const Authority& authority, const char* path, Text guildID, Text memberID,
                                             GuildMembershipState permissions) {
    return Message(authority, path, {{"guildID", guildID}, {"txapiID", memberID}, {"permissions", permissions}})
        .ReadWith([](const Value& data) {
            if (!Get<bool>(data, "success")) throw std::runtime_error("Zelk couldnt change guild permissions.");
            return ReadMembershipState(MemberOf(data, "newPermission"));
        });
}

std::vector<MyTX_ItemModel> ReadStoreItems(const Value& list, bool isInventory) {
    std::vector<MyTX_ItemModel> items;
    for (const Value& item : list.Items()) {
        items.push_back({
            .id = Get<int>(item, "id"),
            .cost = Get<int>(item, "cost"),
            .name = Get<std::string>(item, isInventory ? "name" : "itemname"),
            .description = Get<std::string>(item, "description"),
            .thumnailUrl = Get<std::string>(item, "thumbnail"),
            .hidden = Get<int>(item, "hidden") != 0,
            .isACombo = Get<int>(item, "iscombo") != 0,
            .maxBuyable = Get<int>(item, "maxbuyable"),
            .maxOwnable = Get<int>(item, "maxquantity"),
            .uuid = isInventory ? Get<std::string>(item, "uuid") : "",
            .tag = isInventory ? Get<std::string>(item, "tag") : "",
        });
    }
    return items;
}

MyTX_UserInfoModel ReadUserInfo(const Value& data) {
    const std::span<const Value> list = MemberOf(data, "info").Items();
    if (list.empty()) throw json::Error("is empty", "info");
    const Value& info = list[0];
    return {Get<int>(info, "active") != 0, Get<int>(info, "admin") != 0, Get<int>(info, "koins"),
            Get<int>(info, "points")};
}

MyTX_SetAchievementResponse ReadAchievement(const Value& data) {
    const Texts consumed = Get<Texts>(data, "consumed");
    if (consumed.size() < 3) throw json::Error("has fewer than three entries", "consumed");
    return {consumed[2] == "u"};
}

}  // namespace

Task<OauthTokensModel> Social_Status::Call() const { return Message(*authority_, kPath).DeserialiseObject<Result>(); }

Task<bool> Social_Reconnect::Call(SocialLeaderboardProvider provider, Text token) const {
    return Message(*authority_, kPath, {{"provider", ProviderName(provider)}, {"accessToken", token}})
        .DeserialiseObject<bool>();
}

Task<std::vector<ScoreModel>> Social_GetLeaderboard::Call(Text type, Text name) const {
    return Message(*authority_, kPath, {{"type", type}, {"leaderboard", name}}).ReadWith([](const Value& data) {
        return Get<bool>(data, "loaded") ? Get<Result>(data, "scores") : Result();
    });
}

Task<bool> Friends_Request::Call(Text friendID) const { return AboutFriend(*authority_, kPath, friendID); }

Task<bool> Friends_Accept::Call(Text friendID) const { return AboutFriend(*authority_, kPath, friendID); }

Task<bool> Friends_Cancel::Call(Text friendID) const { return AboutFriend(*authority_, kPath, friendID); }

Task<bool> Friends_Block::Call(Text friendID) const { return AboutFriend(*authority_, kPath, friendID); }

Task<FriendsListResponse> Friends_List::Call() const { return Message(*authority_, kPath).DeserialiseObject<Result>(); }

Task<bool> Friends_Update::Call(Text friendID, FriendStatus newStatus) const {
    return Success({*authority_, kPath, {{"friendtxapiID", friendID}, {"status", newStatus}}});
}

Task<bool> Friends_SetGameState::Call(const Value& ownGameState, Duration expiresIn) const {
    return Success({*authority_, kPath, {{"status", ownGameState}, {"expiresIn", expiresIn.count()}}});
}

Task<bool> Friends_Settings::Call(Text settingName, FriendSetting value) const {
    const std::string name = value == FriendSetting::on ? "on" : "off";
    return Message(*authority_, kPath, {{"setting", settingName}, {"value", name}}).ReadWith([](const Value& data) {
        return Get<bool>(MemberOf(data, "success"), "success");
    });
}

Task<GuildModel> Guild_Create::Call(Text name, GuildStatus status, int maxMembers, Text tagLine) const {
    return Message(*authority_, kPath,
                   {{"name", name}, {"status", NameOf(status)}, {"maximumMembers", maxMembers}, {"tagline", tagLine}})
        .ReadWith(ReadGuild);
}

Task<GuildModel> Guild_Update::Call(Text guildID, Text newName, GuildStatus newStatus, int newMaxMembers,
                                    Text newTagLine) const {
    return Message(*authority_, kPath,
                   {{"guildID", guildID},
                    {"name", newName},
                    {"status", NameOf(newStatus)},
                    {"maximumMembers", newMaxMembers},
                    {"tagline", newTagLine}})
        .ReadWith(ReadGuild);
}

Task<std::vector<GuildModel>> Guild_GetInfo::Call(const Texts& guildIDs) const {
    return Message(*authority_, kPath, {{"guildIDs", guildIDs}}).ReadWith(ReadGuilds);
}

Task<GuildModel> Guild_GetInfoByName::Call(Text guildName) const {
    return Message(*authority_, kPath, {{"name", guildName}}).ReadWith(ReadGuild);
}

Task<GuildNameAvailability> Guild_CheckName::Call(Text guildName) const {
    return Message(*authority_, kPath, {{"name", guildName}}).ReadWith(ReadAvailability);
}

Task<std::vector<GuildModel>> Guild_Search::Call(Text searchQuery, int limit, int offset) const {
    return Message(*authority_, kPath, {{"searchQuery", searchQuery}, {"limit", limit}, {"offset", offset}})
        .ReadWith(ReadGuilds);
}

Task<std::vector<GuildAndScore>> Guild_ListAll::Call(const std::vector<GuildStatus>& statusFilter,
                                                     bool includeFullGuilds, int maxResults) const {
    Texts names;
    for (const GuildStatus status : statusFilter) names.push_back(NameOf(status));
    return Message(*authority_, kPath,
                   {{"validStatus", names}, {"showFull", includeFullGuilds}, {"maximumGuilds", maxResults}})
        .ReadWith(ReadGuildsAndScores);
}

Task<GuildMembershipState> Guild_Join::Call(Text guildID) const {
    return Message(*authority_, kPath, {{"guildID", guildID}}).ReadWith([](const Value& data) {
        return ReadMembershipState(MemberOf(data, "joinStatus"));
    });
}

Task<bool> Guild_AcceptMember::Call(Text guildID, Text memberID, bool accept) const {
    return Success({*authority_, kPath, {{"guildID", guildID}, {"txapiID", memberID}, {"accept", accept}}});
}

Task<bool> Guild_RemoveMember::Call(Text guildID, Text memberID) const {
    return Success({*authority_, kPath, {{"guildID", guildID}, {"txapiID", memberID}}});
}

Task<std::vector<GuildMemberModel>> Guild_FindMembers::Call(Text guildID, const Texts& memberIDs) const {
    return Message(*authority_, kPath, {{"guildID", guildID}, {"txapiIDs", memberIDs}}).ReadWith(ReadFoundMembers);
}

Task<PagedCollection<GuildMemberModel>> Guild_ListMembers::Call(Text guildID, int limit, int offset) const {
    return Message(*authority_, kPath, {{"guildID", guildID}, {"limit", limit}, {"offset", offset}})
        .ReadWith(ReadMemberPage);
}

Task<PagedCollection<GuildMemberModel>> Guild_ListMembers::Call(Text guildID, int limit, int offset,
                                                                GuildMembershipState minimumPermissions,
                                                                GuildMembershipState maximumPermissions) const {
    return Message(*authority_, std::string(kPath) + "/filter",
                   {{"guildID", guildID},
                    {"limit", limit},
                    {"offset", offset},
                    {"permissionMin", minimumPermissions},
                    {"permissionMax", maximumPermissions}})
        .ReadWith(ReadMemberPage);
}

Task<GuildMembershipState> Guild_UpdatePermissions::Call(Text guildID, Text memberID,
                                                         GuildMembershipState permissions) const {
    return ChangePermissions(*authority_, kPath, guildID, memberID, permissions);
}

Task<GuildMembershipState> Guild_Member_AddPermissions::Call(Text guildID, Text memberID,
                                                             GuildMembershipState permissions) const {
    return ChangePermissions(*authority_, kPath, guildID, memberID, permissions);
}

Task<GuildMembershipState> Guild_Member_RemovePermissions::Call(Text guildID, Text memberID,
                                                                GuildMembershipState permissions) const {
    return ChangePermissions(*authority_, kPath, guildID, memberID, permissions);
}

Task<std::vector<MyTX_ItemModel>> MyTX_GetGameStore::Call(Text gameName) const {
    return Message(*authority_, kPath, {{"gameName", gameName}}).ReadWith([](const Value& data) {
        return ReadStoreItems(MemberOf(data, "store"), false);
    });
}

Task<MyTX_UserInfoModel> MyTX_GetUserInfo::Call(Text userID) const {
    return Message(*authority_, kPath, {{"userid", userID}}).ReadWith(ReadUserInfo);
}

Task<std::vector<MyTX_ItemModel>> MyTX_GetUserInventory::Call(Text userID, Text gameName) const {
    return Message(*authority_, kPath, {{"userid", userID}, {"gameName", gameName}}).ReadWith([](const Value& data) {
        return ReadStoreItems(MemberOf(MemberOf(data, "inventory"), "items"), true);
    });
}

Task<MyTX_ReceiptModel> MyTX_ItemBuy::Call(Text userID, int itemID, Text tag) const {
    return Message(*authority_, kPath, {{"userid", userID}, {"itemid", std::to_string(itemID)}, {"itemtag", tag}})
        .Member<Result>("receipt");
}

Task<bool> MyTX_ItemConsume::Call(Text userID, Text itemUuid) const {
    return Message(*authority_, kPath, {{"userid", userID}, {"itemuuid", itemUuid}}).ReadWith([](const Value& data) {
        return Get<bool>(MemberOf(data, "consumed"), "success");
    });
}

Task<MyTX_SetAchievementResponse> MyTX_SetAchievement::Call(Text userID, int achievementID, Text gameName,
                                                            int percent) const {
    return Message(*authority_, kPath,
                   {{"userid", userID},
                    {"achid", std::to_string(achievementID)},
                    {"gamename", gameName},
                    {"perc", percent}})
        .ReadWith(ReadAchievement);
}

}  // namespace services::endpoints
