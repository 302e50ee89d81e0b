/*
 * Checks the endpoint calls from both sides: the path and JSON a call sends, and what it makes of
 * the host's answer. For requests, Sent runs a call to its end and returns what the host was
 * asked; how the call ended doesn't matter there. For answers, Answer sets a body that serves the
 * calls after it until the next one replaces it. Both swap single and double quotes to keep the
 * JSON readable, so test data can't contain a quote of its own. Bad arguments are expected to
 * throw before anything is sent.
 */
#include "services/ScriptedHost.h"
#include "services/accounts/Tokens.h"

namespace services {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::StartsWith;
using testing::ThrowsMessage;
using Invite = LobbyInviteModel::InviteType;

class EndpointsTest : public ClientTest {
protected:
    // Path and arguments, with ' for ".
    template <class T>
    std::string Sent(const async::Task<T>& call) {
        // Waits for the call to end; its outcome is dropped, since the request has gone out either
        // way.
        FailureOf(call);
        const ScriptedHost::Asked asked = host.LastRequest();
        std::string sent = asked.path + " " + asked.Data();
        std::ranges::replace(sent, '"', '\'');
        return sent;
    }
    void Answer(std::string data) {
        std::ranges::replace(data, '\'', '"');
        host.Answer(data);
    }
};

// Whole texts are compared, so a field that moves, goes missing or changes its default breaks the
// test.
TEST_F(EndpointsTest, RequestsHaveTheirFieldsInOrderWithTheirDefaults) {
    EXPECT_EQ(
        Sent(account->User_Update.Call({.displayName = "n"})),
        "/user/update {'age':null,'gender':null,'country':null,'displayName':'n','continent':null,'avatar':null}");
    EXPECT_EQ(Sent(api.User_Find.Call({"a", "b"}, UserFindMethod::Zelk_ID)),
              "/user/search {'method':'txapiID','keys':['a','b'],'includeOnlineStatus':false}");
    // The duration is given in seconds and sent in milliseconds: 90 becomes 90000.
    EXPECT_EQ(Sent(account->User_CheckAndSetPlaySession.Call(90, "test", true)),
              "/user/online/singleSession {'duration':90000,'gamestate':'test','makeCurrent':true}");
    EXPECT_EQ(
        Sent(account->Storage_Save.Call("f", "d")),
        "/storage/save/buffer {'filename':'f','data':'d','options':{'metadata':null,'isPublic':true,'compress':false,"
        "'decode':false,'reducedRedundancy':false,'expiresIn':3600000,'render':'plain','contentType':'text/plain',"
        "'dravin':false}}");
    EXPECT_EQ(Sent(account->Storage_Load.Call("f", "o")),
              "/storage/load {'filename':'f','owner':'o','includeBody':false}");
    EXPECT_EQ(Sent(account->Utils_ESCreate.Call("i", json::Value::Object())),
              "/utility/es/create {'index':'i','payload':{}}");
    EXPECT_EQ(Sent(api.Utils_ESSearch.Call("i", "q", 1, 0, "h")),
              "/utility/es/search {'index':'i','query':'q','limit':1,'offset':0,'hint':'h','options':{}}");
    // The extra data has a payload as well, but the argument wins: "p" is sent and "q" is lost,
    // while x is kept.
    EXPECT_EQ(Sent(account->PubSub_Send.Call({"c"}, "p", {json::Parse(R"({"payload":"q","x":1})")})),
              "/pubsub/user/send {'channels':['c'],'messageData':{'payload':'p','x':1},'expiresIn':3600000,"
              "'isPublic':true,'type':1000}");
    // A status without a name is sent as its number in text form, here '9', and not refused.
    EXPECT_EQ(Sent(api.Guild_ListAll.Call({GuildStatus::CLOSED, GuildStatus(9)}, true, 5)),
              "/guild/list {'validStatus':['CLOSED','9'],'showFull':true,'maximumGuilds':5}");
    // Permissions go out as numbers: NONE is 0 and IS_MEMBER is 8.
    EXPECT_EQ(
        Sent(account->Guild_ListMembers.Call("g", 1, 2, GuildMembershipState::NONE, GuildMembershipState::IS_MEMBER)),
        "/guild/members/list/filter {'guildID':'g','limit':1,'offset':2,'permissionMin':0,'permissionMax':8}");
    EXPECT_EQ(Sent(api.MyTX_ItemBuy.Call("u", 12, "t")),
              "/mytx/user/item/buy {'userid':'u','itemid':'12','itemtag':'t'}");
}

TEST_F(EndpointsTest, MatchmakingRequests) {
    EXPECT_EQ(Sent(api.Matchmaking.Create.Call("b", 4, 30s)),
              "/matchmaking/anon/create {'maxPlayers':4,'bucket':'b','metadata':{},'expiresIn':30000,'unique':false,"
              "'saveMatch':false,'prettyName':false,'enforcePlayerCount':true}");
    // A separate Api is given the account, so that api stays anonymous for the calls after it. The
    // account decides the path here: create and leave without one go to /matchmaking/anon/, the
    // join with one does not.
    Api loggedIn(device);
    loggedIn.CreateZelkAccount(Ann());
    EXPECT_EQ(
        Sent(loggedIn.Matchmaking.Join.Call("L", 3)),
        "/matchmaking/join {'matchID':'L','maxPlayers':3,'expiresIn':120000,'leaveMatchIn':120000,'saveMatch':false}");
    EXPECT_EQ(Sent(api.Matchmaking.Leave.Call("L")), "/matchmaking/anon/leave {'matchID':'L','playerGlobalID':null}");

    MatchMakingParameters wanted;
    wanted.SetBucket("b").MaxAttempts = 0;
    wanted.SearchRules = {{"map", {"x"}, {}}};
    EXPECT_EQ(Sent(api.Matchmaking.Find.Call(wanted)),
              "/matchmaking/find {'buckets':['b'],'maxPlayers':2,'maxRetries':0,'retryDelay':25,'excludeMatches':[],"
              "'metadataFilter':[{'parameter':'map','excludedValues':['x'],'allowedValues':[]}]}");
    // The request carried 0, yet the object reads 1 once the call has been made, so MaxAttempts
    // can't be read back as the number that was sent.
    EXPECT_EQ(wanted.MaxAttempts, 1);

    // The filter is present but empty. Play sends it as {}, while Cancel leaves it out.
    const QuickMatchOptions all{Texts{"r"}, Named<Texts>(), 3, "f"};
    // A limit of 0 players counts as not set, so the field is missing from the request.
    EXPECT_EQ(Sent(api.Matchmaking_Quick.Play.Call("b", 1, "p", {.maxPlayers = 0})),
              "/matchmaking/play {'bucket':'b','score':1,'identifier':'p'}");
    EXPECT_EQ(
        Sent(account->Matchmaking_Quick.Play.Call("b", 1, all)),
        "/matchmaking/play {'bucket':'b','score':1,'restrictions':['r'],'filter':{},'maxPlayers':3,'faction':'f'}");
    EXPECT_EQ(Sent(account->Matchmaking_Quick.Cancel.Call("b", all)),
              "/matchmaking/play/cancel {'bucket':'b','restrictions':['r'],'maxPlayers':3,'faction':'f'}");
}

TEST_F(EndpointsTest, TokensKnowTheirEndpoints) {
    // The confirmation is the MD5 digest of the identifier, here of "abc". The text ends with the
    // closing brace because it forms the tail of three requests.
    const std::string proof = "'identifier':'abc','confirmation':'900150983cd24fb0d6963f7d28e17f72'}";
    SteamToken store;
    store.SteamID = "abc";
    EXPECT_EQ(Sent(store.CreateZelkAccount(api)), "/user/create/steam {'username':null," + proof);
    EXPECT_EQ(Sent(store.LoginToZelkAccount(api)), "/user/login/steam {" + proof);
    EXPECT_EQ(Sent(store.LinkToZelkAccount(*account)), "/user/link/provider/session {'provider':'steam'," + proof);

    EmailToken email;
    email.Email = "e";
    // Validity is not enforced on sending: the token without a password is invalid, but its login
    // still goes out with null.
    EXPECT_FALSE(email.IsValid());
    EXPECT_EQ(Sent(email.LoginToZelkAccount(api)), "/user/login/plumo {'email':'e','password':null}");

    TXWebsiteToken site;
    site.UserID = "u";
    site.Token = "t";
    site.DisplayName = "n";
    EXPECT_EQ(Sent(site.CreateZelkAccount(api)), "/user/create/mytx {'userid':'u','displayName':'n','token':'t'}");
    EXPECT_THAT(FailureOf(site.LinkToZelkAccount(*account)), HasSubstr("not implemented"));
    // Sent has used up the requests before this, so an empty list means that the failed link sent
    // nothing.
    EXPECT_TRUE(host.TakeRequests().empty());
}

TEST_F(EndpointsTest, BadArgumentsThrowAtOnce) {
    using Bad = std::invalid_argument;
    // The exception comes from the call itself and not from the task, so nothing is awaited in
    // these lambdas.
    EXPECT_THAT([&] { account->User_LinkPlatform.Call(AuthProviderType::FACEBOOK, "i", "c"); },
                ThrowsMessage<Bad>("invalid auth provider for linking: FACEBOOK"));
    EXPECT_THAT([&] { api.Matchmaking.GetInvites.Call({"a"}, Invite(2)); },
                ThrowsMessage<Bad>("invalid invite type: \"2\""));
    EXPECT_THROW(api.User_Find.Call({}, UserFindMethod(4)), Bad);
    EXPECT_THROW(account->Social_Reconnect.Call(SocialLeaderboardProvider(2), "t"), Bad);
    // A request that was merely queued would go out in this frame; without it the check below
    // could pass too early.
    loop.RunFrame();
    EXPECT_TRUE(host.TakeRequests().empty());
}

TEST_F(EndpointsTest, ALobbysRelayIsTakenOutOfItsMetadata) {
    Answer(
        "{'ID':'x','MATCHname':'n','metadata':{'relay_server_ip':'a','relay_server_port':7,'relay':{'port':8},'Difficulty':'Hard'}}");
    const LobbyModel lobby = Await(api.Matchmaking.Join.Call("L", 2));
    // 'ID' doesn't fill the lobby's ID, which stays empty, whereas 'MATCHname' is taken for its
    // name in spite of the capitals.
    EXPECT_EQ(std::tuple(lobby.ID, lobby.Name), std::tuple("", "n"));
    EXPECT_EQ(std::tuple(lobby.RelayInfo->Ip, lobby.RelayInfo->Port, lobby.RelayInfo->Details->Port),
              std::tuple("a", 7, 8));
    // The three relay entries have moved to RelayInfo, and just the remaining entry is left in the
    // metadata.
    EXPECT_EQ(json::Write(lobby.MetaData), R"({"Difficulty":"Hard"})");

    // A port that is a list, with no address beside it, gives a lobby without a relay. Metadata
    // that is null, further down, makes the whole answer invalid.
    Answer("{'metadata':{'relay_server_port':[]}}");
    EXPECT_FALSE(Await(api.Matchmaking.Join.Call("L", 2)).RelayInfo);
    Answer("{'metadata':null}");
    EXPECT_THROW(Await(api.Matchmaking.Join.Call("L", 2)), InvalidResponseError);
}

TEST_F(EndpointsTest, AnswersAreReadOut) {
    // For these two calls an empty object is a valid answer that means no, or no rank.
    Answer("{}");
    EXPECT_FALSE(Await(account->Friends_Accept.Call("f")));
    EXPECT_EQ(Await(account->Scores_GetRank.Call("b")), std::nullopt);
    Answer(
        "{'invites':[{'providerId':'p','type':'public','invites':[{'createdAt':5,'memberData':{'matchID':'A'}},{}]},"
        "{'providerId':'q','type':'private','invites':[{}]}]}");
    const auto invites = Await(api.Matchmaking.GetInvites.Call({"p", "q"}, Invite::PUBLIC));
    // The groups are flattened in their order: two invites of p and one of q make three, and the
    // one at index 2 carries q as its provider.
    ASSERT_EQ(invites.size(), 3u);
    EXPECT_EQ(
        std::tuple(invites[0].LobbyID, invites[0].CreatedAt.time_since_epoch().count(), invites[2].RecipientProviderID),
        std::tuple("A", 5, "q"));
    Answer("{'message':{'id':'m','messageData':{'payload':5,'x':1}}}");
    const PubSubMessageModel message = Await(account->PubSub_Remove.Call("m"));
    // The payload is taken out of the message data and turned into text, so the number 5 becomes
    // "5" and just x remains.
    EXPECT_EQ(message.Payload + json::Write(message.MessageData), R"(5{"x":1})");
    Answer("{'loaded':false,'scores':[{}]}");
    // As 'loaded' is false, the score that came along is ignored.
    EXPECT_TRUE(Await(account->Social_GetLeaderboard.Call("maps", "m")).empty());
    Answer("{'isAvailable':true,'isProfane':true}");
    // Profane outweighs available when the host reports both.
    EXPECT_EQ(Await(api.Guild_CheckName.Call("g")), GuildNameAvailability::PROFANE);
    Answer("{'guilds':[{'maximumMembers':9,'statusInfo':{'id':'CLOSED'}}],'scores':[4,5]}");
    // Guilds and scores are two lists matched by position: the first guild gets 4, and the surplus
    // 5 has no guild to go to.
    const GuildAndScore best = Await(api.Guild_ListAll.Call({}, true, 1)).at(0);
    EXPECT_EQ(std::tuple(best.Guild.maxMembers, best.Guild.status, best.Score), std::tuple(9, GuildStatus::CLOSED, 4));
    EXPECT_TRUE(isActive(best.Guild.status) && !canJoin(best.Guild.status) && !canAutoJoin(GuildStatus::FILTERED));
    Answer(
        "{'result':{'offset':20,'limit':10,'total':35,'members':[{'permissions':'IS_MEMBER, CAN_REMOVE_MEMBERS'}]}}");
    const auto page = Await(account->Guild_ListMembers.Call("g", 10, 20));
    // The next page starts at 20 + 10 = 30, which is still below the total of 35. The two
    // permission names are combined as flags: 8 for IS_MEMBER and 32 for the other give 40.
    EXPECT_EQ(std::tuple(page.nextOffset, page.totalItems, int(page.items.at(0).permissions)), std::tuple(30, 35, 40));
    Answer("{'store':[{'itemname':'hat','hidden':2,'maxquantity':3,'uuid':'u'}]}");
    const MyTX_ItemModel item = Await(api.MyTX_GetGameStore.Call("g")).at(0);
    // A 'hidden' of 2 counts as true, and the 'uuid' in the answer doesn't reach the item's uuid.
    EXPECT_EQ(std::tuple(item.name, item.hidden, item.maxOwnable, item.uuid), std::tuple("hat", true, 3, ""));
    // The etag needs to contain the MD5 digest of the data; the x at either end does no harm.
    Answer("{'storage':{'data':'abc','etag':'x900150983cd24fb0d6963f7d28e17f72x'}}");
    EXPECT_EQ(Await(account->Storage_Load.Call("f", "o", false)).data, "abc");
    EXPECT_EQ(ESDocument{"ABC"}.GetDataURL(device.settings, api.Environment, "challenges"),
              host.Url() + "/appdocs/11/es/challenges/ABC");
}

TEST_F(EndpointsTest, AnswersThatLackWhatTheirResultNeedsAreInvalid) {
    const auto invalid = StartsWith("InvalidResponseError");
    // This is the right digest in capitals, and it is refused: the comparison minds upper and
    // lower case.
    Answer("{'storage':{'data':'abc','etag':'900150983CD24FB0D6963F7D28E17F72'}}");
    EXPECT_THAT(FailureOf(account->Storage_Load.Call("f", "o", false)), testing::EndsWith("etag validation failed"));
    Answer("{'success':true}");
    EXPECT_THAT(FailureOf(account->Friends_Settings.Call("s", FriendSetting::on)), invalid);
    // One answer serves the calls below. They look at different entries of it, and each of those
    // lacks something: the user comes without a session, for example, and the guild is empty.
    Answer(
        "{'user':{'txapiID':'a'},'results':[{'id':'A'}],'guild':{},'guilds':[{'statusInfo':{}}],'info':[],"
        "'consumed':['a','b'],'invites':[{'type':'secret','invites':[{}]}]}");
    EXPECT_THAT(FailureOf(api.User_LoginZelk.Call("e", "p")), invalid);
    EXPECT_THAT(FailureOf(api.Utils_ESSearch.Call("i", "q", 1, 0, "")), invalid);
    EXPECT_THAT(FailureOf(api.Guild_GetInfoByName.Call("g")), invalid);
    EXPECT_THAT(FailureOf(api.Guild_ListAll.Call({}, true, 1)), invalid);
    EXPECT_THAT(FailureOf(api.MyTX_GetUserInfo.Call("u")), invalid);
    EXPECT_THAT(FailureOf(api.MyTX_SetAchievement.Call("u", 1, "g", 100)), invalid);
    EXPECT_THAT(FailureOf(api.Matchmaking.GetInvites.Call({}, Invite::PUBLIC)), invalid);
    EXPECT_THAT(FailureOf(account->Guild_UpdatePermissions.Call("g", "m", {})),
                HasSubstr("couldnt change guild permissions"));
}

}  // namespace
}  // namespace services
