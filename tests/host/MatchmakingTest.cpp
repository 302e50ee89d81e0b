/*
 * Tests the lobbies through which players find each other, and the seats that they hold in them.
 * Players create, join, search and leave through the client or Post, while Connect and Disconnect
 * tell host->seats directly what becomes of a seat at the relay. A seat goes through stages that
 * the tests follow by skipping the clock: taken, connected, dropped and freed. Who makes a call
 * matters as well: ann and bob have sessions, while a guest is known by the address that he calls
 * from or by the seat's PlayerGlobalID.
 */
#include "host/HostFixture.h"
#include "host/Siege.h"

namespace host {
namespace {

using namespace std::chrono_literals;
using services::LobbyModel;
using services::MatchMakingParameters;

class MatchmakingTest : public HostTest {
protected:
    LobbyModel Create(services::Api& api, const std::string& bucket, int size, const std::string& map = "MillPond") {
        MatchMakingParameters wanted;
        wanted.SetBucket(bucket).SetParameter("map", map).MaxPlayers = size;
        // SeatsAreFreedWhenTheirPlayersStayAway counts on these 30 minutes to see a lobby run out.
        wanted.ExpiresIn = 30min;
        return Await(api.Matchmaking.Create.Call(wanted));
    }
    LobbyModel Join(services::Api& api, const LobbyModel& lobby) {
        return Await(api.Matchmaking.Join.Call(lobby.ID, 4));
    }
    std::string Find(MatchMakingParameters wanted) {
        // One attempt is enough, as nothing changes while the test waits. An empty LobbyID means
        // that none was found.
        wanted.MaxAttempts = 1;
        return Await(guest.Matchmaking.Find.Call(wanted)).LobbyID;
    }
    std::string Find(const services::Texts& buckets) { return Find(MatchMakingParameters().AddSearchBuckets(buckets)); }
    int Players(const LobbyModel& lobby) { return Await(guest.Matchmaking.GetInfo.Call(lobby.ID)).PlayerCount; }
    bool Connect(const LobbyModel& seat) {
        // All three values must belong together: the lobby, the number of the seat and the secret
        // ID given to whoever took it.
        return host->seats.ConnectSeat(seat.ID, seat.PlayerLocalID, seat.PlayerGlobalID);
    }
    void Disconnect(const LobbyModel& seat) { host->seats.DisconnectSeat(seat.ID, seat.PlayerGlobalID); }
};

TEST_F(MatchmakingTest, PlayersGetTheLowestFreeSeatUpToTheCreatorsSize) {
    const LobbyModel lobby = Create(guest, "private", 3);
    EXPECT_THAT(lobby.ID, testing::MatchesRegex("[A-HJ-NP-Z2-9]{6}"));
    EXPECT_EQ(lobby.PlayerLocalID, 1);
    EXPECT_EQ(json::Write(lobby.MetaData), R"({"map":"MillPond"})");
    EXPECT_EQ(lobby.RelayInfo->Ip, "127.0.0.1");

    const LobbyModel second = Join(annsApi, lobby);
    EXPECT_EQ(Join(guest, lobby).PlayerLocalID, 3);
    // The creator's 3 is what counts, although those who join pass 4.
    EXPECT_EQ(RefusalOf(bobsApi.Matchmaking.Join.Call(lobby.ID, 4)), refusals::kMatchIsFull);
    EXPECT_EQ(RefusalOf(bobsApi.Matchmaking.Join.Call("AAAAAA", 4)), refusals::kNoMatch);
    EXPECT_TRUE(Await(annsApi.Matchmaking.Leave.Call(lobby.ID, second.PlayerGlobalID)));
    // Seat 2 was freed while 3 is still taken, so the lowest gap is filled.
    EXPECT_EQ(Join(bobsApi, lobby).PlayerLocalID, 2);

    host->matchmaking.SetRelayAddress({"192.0.2.7", 99});
    // The new relay address reaches lobbies made before it. The seat's secret ID stays empty for
    // someone who merely looks.
    const LobbyModel seen = Await(guest.Matchmaking.GetInfo.Call(lobby.ID));
    EXPECT_EQ(std::tuple(seen.PlayerGlobalID, seen.RelayInfo->Ip, seen.RelayInfo->Port),
              std::tuple("", "192.0.2.7", 99));
}

TEST_F(MatchmakingTest, ASearchGoesByBucketsAndRulesAndNotBySize) {
    EXPECT_EQ(Find({"quick"}), "");
    Create(guest, "quick", 1);  // full
    const LobbyModel older = Create(guest, "quick", 4, "Terraces");
    // Sets the two apart in age, since the search prefers the older.
    host->clock.Skip(kSecond);
    const LobbyModel newer = Create(guest, "quick", 3), hidden = Create(annsApi, "private", 2);
    // The private lobby is not found even by a search that names its bucket.
    EXPECT_EQ(Find({"long", "quick", "private"}), older.ID);

    MatchMakingParameters wanted;
    // In a rule the first list holds the values to avoid, the second those of which one must
    // match. Avoiding Terraces leaves the newer lobby, and asking for it gives the older.
    wanted.SetBucket("quick").SearchRules = {{"map", {"Terraces"}, {}}};
    EXPECT_EQ(Find(wanted), newer.ID);
    wanted.SearchRules = {{"map", {}, {"Terraces", "Workshop"}}};
    EXPECT_EQ(Find(wanted), older.ID);
    wanted.ExcludeLobbyIDs = {older.ID};
    EXPECT_EQ(Find(wanted), "");

    EXPECT_EQ(Find({"private"}), "");
    EXPECT_TRUE(Await(annsApi.Matchmaking.Migrate.Call(hidden.ID, "private", "long")));
    // Migrating made it public. It is found before the older ones in "quick" because "long" is
    // named first, so the order of the buckets goes before age.
    EXPECT_EQ(Find({"long", "quick"}), hidden.ID);
}

TEST_F(MatchmakingTest, NobodyActsForAnothersSeatOrLobby) {
    const LobbyModel lobby = Create(annsApi, "private", 4);
    for (services::Api* stranger : {&bobsApi, &guest}) {
        EXPECT_EQ(RefusalOf(stranger->Matchmaking.Leave.Call(lobby.ID)), refusals::kNotYours);
        EXPECT_EQ(RefusalOf(stranger->Matchmaking.Leave.Call(lobby.ID, "guessed")), refusals::kNotYours);
        EXPECT_EQ(RefusalOf(stranger->Matchmaking.Delete.Call(lobby.ID)), refusals::kNotYours);
        EXPECT_EQ(RefusalOf(stranger->Matchmaking.Migrate.Call(lobby.ID, "private", "quick")), refusals::kNotYours);
    }
    // The ID is real, but it belongs to seat 1 and opens no other.
    EXPECT_FALSE(host->seats.ConnectSeat(lobby.ID, 2, lobby.PlayerGlobalID));

    // Without its id a guest frees only a seat that was taken from his address, and has not reached the relay.
    const LobbyModel connected = Join(guest, lobby);
    // A second seat from the same address, which stays unconnected and is therefore the one that
    // leaving without an ID may free.
    Join(guest, lobby);
    ASSERT_TRUE(Connect(connected));
    EXPECT_EQ(Post(guest, "/matchmaking/anon/leave", json::Value::Object({{"matchID", lobby.ID}})),
              refusals::kNotYours);
    EXPECT_EQ(RefusalOf(guest.Matchmaking.Leave.Call(lobby.ID)), "accepted");
    // Only the connected seat is left to this guest, and that is not freed without its ID. With
    // ann's it makes the two players counted below.
    EXPECT_EQ(RefusalOf(guest.Matchmaking.Leave.Call(lobby.ID)), refusals::kNotYours);
    EXPECT_EQ(Players(lobby), 2);

    MatchMakingParameters lure;
    // A creator may not set the relay's address through the metadata.
    lure.SetParameter("Relay_Server_IP", "192.0.2.1");
    EXPECT_EQ(RefusalOf(guest.Matchmaking.Create.Call(lure)), refusals::kInvalidParameter);
}

TEST_F(MatchmakingTest, OnlyItsCreatorAndWhoeverIsConnectedChangeALobby) {
    const LobbyModel lobby = Create(annsApi, "private", 4), seat = Join(bobsApi, lobby);
    // The same call is made twice. Bob's seat alone does not entitle him to it; being connected
    // does.
    const auto move = [&] { return RefusalOf(bobsApi.Matchmaking.Migrate.Call(lobby.ID, "private", "quick")); };
    EXPECT_EQ(move(), refusals::kNotYours);
    EXPECT_EQ(RefusalOf(bobsApi.Matchmaking.Delete.Call(lobby.ID)), refusals::kNotYours);
    ASSERT_TRUE(Connect(seat));
    EXPECT_EQ(move(), "accepted");
    EXPECT_EQ(Find({"quick"}), lobby.ID);
    // Ann never connected; having created the lobby is enough.
    EXPECT_EQ(RefusalOf(annsApi.Matchmaking.Delete.Call(lobby.ID)), "accepted");
}

TEST_F(MatchmakingTest, CodesAreGuessedSlowlyAndFriendsBehindOneRouterDoNotNotice) {
    const LobbyModel lobby = Create(annsApi, "private", 4);
    const auto ask = [&](const std::string& code, const char* call = "get", const char* from = "192.0.2.1") {
        return Post(guest, std::string("/matchmaking/") + call, json::Value::Object({{"matchID", code}}), from);
    };
    // Looking at a lobby and joining it draw on one allowance of wrong codes, so switching between
    // them gains nothing.
    for (int typo = 0; typo < 12; ++typo) EXPECT_EQ(ask("AAAAAA", typo % 2 ? "get" : "anon/join"), refusals::kNoMatch);
    for (int friends = 0; friends < 3; ++friends) {
        EXPECT_EQ(ask(lobby.ID), "accepted");
        EXPECT_EQ(ask(lobby.ID, "anon/join"), "accepted");
    }
    // These 8 come on top of the 12 typos, so 20 wrong codes are allowed in all. The six right
    // ones in between used up nothing.
    EXPECT_THAT(TriesThatCount([&](int n) { return ask("AAAAAA", n % 2 ? "get" : "anon/join"); }),
                testing::AnyOf(8, 9));
    for (int i = 0; i < 3; ++i) {
        // One more wrong code is allowed about each 4 seconds.
        host->clock.Skip(4 * kSecond);
        EXPECT_EQ(ask("AAAAAA"), refusals::kNoMatch);
    }
    // With the allowance used up a right code is refused too, or guessing could go on at full
    // speed.
    EXPECT_EQ(ask(lobby.ID), refusals::kTooManyTries);
    EXPECT_EQ(ask(lobby.ID, "get", "192.0.2.2"), "accepted");
    // What else takes a code tells nothing about it.
    for (const char* call : {"anon/leave", "remove"}) {
        // The answer is the same for a lobby that exists and for one that does not.
        EXPECT_EQ(ask(lobby.ID, call, "192.0.2.2"), refusals::kNotYours);
        EXPECT_EQ(ask("AAAAAA", call, "192.0.2.2"), refusals::kNotYours);
    }
    host->clock.Skip(4 * kSecond);
    EXPECT_EQ(ask(lobby.ID), "accepted");
    // Both calls fit into the 4 seconds just skipped, as a right code costs nothing. The lobby is
    // full because ann and the three friends hold its four seats.
    EXPECT_EQ(ask(lobby.ID, "anon/join"), refusals::kMatchIsFull);
}

TEST_F(MatchmakingTest, NobodyHoldsManySeatsWithoutUsingThem) {
    std::vector<LobbyModel> lobbies;
    for (int i = 0; i < 5; ++i) lobbies.push_back(Create(annsApi, "quick", 4));
    const auto take = [&](int number, const char* from) {
        // Ann holds one seat in each lobby, which leaves three: numbers 0 to 2 go to the first
        // lobby, 3 to 5 to the second, and so on. The 15 tries therefore never meet a full one.
        return Post(guest, "/matchmaking/anon/join", json::Value::Object({{"matchID", lobbies[number / 3].ID}}), from);
    };
    // Eight unconnected seats are the limit for one network. As with logins, IPv6 addresses count
    // together when their first 64 bits agree.
    for (int i = 0; i < 15; ++i) EXPECT_EQ(take(i, "2001:db8::1"), i < 8 ? "accepted" : refusals::kLimitReached);
    EXPECT_EQ(take(14, "2001:db8::2"), refusals::kLimitReached);
    EXPECT_EQ(take(14, "2001:db8:0:1::1"), "accepted");
    // Connecting ann's own seats keeps them when the unused ones run out after 30 seconds, so one
    // player is left in the first lobby.
    for (const LobbyModel& lobby : lobbies) ASSERT_TRUE(Connect(lobby));
    host->clock.Skip(30 * kSecond);
    EXPECT_EQ(Players(lobbies[0]), 1);
    EXPECT_EQ(take(0, "2001:db8::1"), "accepted");
}

TEST_F(MatchmakingTest, ASearchAndALobbyAreShort) {
    namespace dear = dear_search;
    // These go through Post as plain JSON, so that the host's own limits are tested and not the
    // client's.
    EXPECT_EQ(Post(guest, "/matchmaking/anon/create", json::Parse(dear::Lobby())), refusals::kInvalidParameter);
    EXPECT_EQ(Post(guest, "/matchmaking/find", json::Parse(dear::Search())), refusals::kInvalidParameter);
}

TEST_F(MatchmakingTest, SeatsAreFreedWhenTheirPlayersStayAway) {
    const LobbyModel lobby = Create(guest, "quick", 4), dropped = Join(annsApi, lobby), late = Join(bobsApi, lobby);
    ASSERT_TRUE(Connect(lobby) && Connect(dropped));
    host->clock.Skip(20 * kSecond);
    Disconnect(dropped);
    EXPECT_EQ(Players(lobby), 3);
    // 31 seconds after joining, the seat that never connected is gone. The one dropped 11 seconds
    // ago is still kept.
    host->clock.Skip(11 * kSecond);
    EXPECT_EQ(Players(lobby), 2);
    EXPECT_FALSE(Connect(late));
    // 51 seconds after the drop the seat is still held; the next skip makes it 61, past the minute
    // allowed for coming back.
    host->clock.Skip(40 * kSecond);
    EXPECT_EQ(Players(lobby), 2);
    host->clock.Skip(10 * kSecond);
    EXPECT_EQ(Players(lobby), 1);
    // The lobby runs out at its 30 minutes although its creator is still connected.
    host->clock.Skip(30 * kMinute);
    EXPECT_EQ(RefusalOf(guest.Matchmaking.GetInfo.Call(lobby.ID)), refusals::kNoMatch);
}

TEST_F(MatchmakingTest, AMatchThatHasBegunLivesOnForTheRelayAlone) {
    const LobbyModel lobby = Create(guest, "quick", 3), second = Join(annsApi, lobby);
    ASSERT_TRUE(Connect(lobby) && Connect(second));
    // Deleting a lobby with connected players hides it from searches and joins, but leaves its
    // seats valid at the relay.
    EXPECT_TRUE(Await(guest.Matchmaking.Delete.Call(lobby.ID)));
    EXPECT_EQ(Find({"quick"}), "");
    EXPECT_EQ(RefusalOf(bobsApi.Matchmaking.Join.Call(lobby.ID, 4)), refusals::kNoMatch);

    Disconnect(second);
    host->clock.Skip(2 * kHour);
    // Neither the minute for a dropped seat nor the lobby's 30 minutes applies while another
    // player of the begun match stays connected.
    EXPECT_TRUE(Connect(second));
    Disconnect(second);
    Disconnect(lobby);
    // Now nobody is connected, and after a minute the match itself is gone, along with the
    // creator's seat.
    host->clock.Skip(61 * kSecond);
    EXPECT_FALSE(Connect(lobby));
}

}  // namespace
}  // namespace host
