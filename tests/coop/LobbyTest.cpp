/*
 * Takes lobbies from the first request to a seated player and checks who gets in, who is refused
 * and for what reason. Each test makes its players with NewPlayer, gets a PendingLobby for them
 * from Lobby or from QuickMatchOf, and then either seats the player with it or awaits the failure.
 * Nothing moves on until the loop is run, so a test decides the order of events by when it awaits.
 */
#include <gmock/gmock.h>

#include "coop/Table.h"
#include "coop/lobby/QuickMatch.h"

namespace coop {
namespace {

using testing::ElementsAre;

struct Lobbies : testing::Test, Table {
    template <class Failure>
    void ExpectFailure(const PendingLobby& pending) {
        // EXPECT_THROW matches by type, so a lobby that is found after all fails the test just as
        // another kind of exception does.
        EXPECT_THROW(loop.Await(pending.WaitForLobby), Failure);
    }
    // Returns while the search is still pending, so a test can have several under way before it
    // awaits the first.
    PendingLobby QuickMatchOf(TestPlayer& player, std::string_view bucket = "Quick") {
        const auto wanted = player.Wanted(TestPlayer::Usual(2));
        wanted->SetPublicBucket(bucket);
        return Lobby::FindOrCreate(player.api, wanted);
    }
};

TEST_F(Lobbies, ACodeLeadsToTheLobbyOrToTheReasonWhyNot) {
    TestPlayer &ann = NewPlayer(), &ben = NewPlayer(), &cleo = NewPlayer();
    ann.Enter(Lobby::Create(ann.api, ann.Wanted(TestPlayer::Usual(2))));
    ExpectFailure<Lobby::NotFoundException>(Lobby::Join(ben.api, ben.Wanted(), "NOSUCH"));
    // Only the hash differs in this attempt. It is put back below, so that the same player and the
    // same code then succeed.
    ben.context.gameDataHash = "other data";
    ExpectFailure<Lobby::NotCompatibleException>(Lobby::Join(ben.api, ben.Wanted(), ann->ID()));

    ben.context.gameDataHash = ann.context.gameDataHash;
    ben.Join(ann->ID());
    EXPECT_EQ(ben->Parameters.Map, "Meadow");
    EXPECT_EQ(ben->Parameters.MaxPlayers, 2);
    EXPECT_THAT(ben.Roster(), ElementsAre(1, 2));
    // The lobby is for two, and ann and ben fill it. Once ben has left, the same request by cleo
    // succeeds.
    ExpectFailure<Lobby::FullException>(Lobby::Join(cleo.api, cleo.Wanted(), ann->ID()));

    loop.Await(ben->Dispose());
    cleo.Join(ann->ID());
    ann->Start();
    loop.Await(cleo->WaitForStarted());
    loop.RunFor(0.1);
    // Both seats are taken again, yet the reason must be that the lobby is not found, because it
    // has started, and not that it is full.
    ExpectFailure<Lobby::NotFoundException>(Lobby::Join(ben.api, ben.Wanted(), ann->ID()));
}

TEST_F(Lobbies, QuickMatchFindsItsOwnBucketAndPassesOverWhatItCannotPlay) {
    TestPlayer &rogue = NewPlayer(), &ann = NewPlayer(), &ben = NewPlayer(), &cleo = NewPlayer();
    const auto lure = rogue.Wanted({"Easy", "../Main", "Standard", "Beginner", 4});
    lure->SetPublicBucket("Quick");
    // 63 lobbies made here and the one entered below give 64 in the bucket, all on a map that ann
    // cannot play and all older than her search.
    for (int i = 1; i < 64; ++i) loop.Await(rogue.api.Matchmaking.Create.Call(*lure));
    rogue.Enter(Lobby::Create(rogue.api, lure));

    ann.Enter(QuickMatchOf(ann));
    // Ben searches before cleo, while ann's second seat is still free, so it is the bucket alone
    // that keeps him out of her lobby.
    ben.Enter(QuickMatchOf(ben, "Long"));
    cleo.Enter(QuickMatchOf(cleo));
    EXPECT_NE(ann->ID(), rogue->ID());
    EXPECT_NE(ben->ID(), ann->ID());
    EXPECT_EQ(cleo->ID(), ann->ID());
}

TEST_F(Lobbies, WhoSearchAtTheSameMomentMeet) {
    // NewPlayer raises Count, which ends the loop at four. No search is awaited in between, so
    // none has a finished lobby to find.
    std::vector<PendingLobby> searches;
    while (Count() < 4) searches.push_back(QuickMatchOf(NewPlayer()));
    std::map<std::string, int> players;  // of each lobby, which is for two
    for (int place = 1; place <= 4; ++place) {
        P(place).Seat(searches[place - 1]);
        ++players[P(place)->ID()];
    }
    // Who meets whom is left open. There must be two lobbies with two players each, not four with
    // one.
    EXPECT_THAT(players, ElementsAre(testing::Pair(testing::_, 2), testing::Pair(testing::_, 2)));
}

TEST_F(Lobbies, ASearchWidensOverCompatibleDevices) {
    TestPlayer &ann = NewPlayer(), &ben = NewPlayer();
    for (TestPlayer* player : {&ann, &ben}) {
        player->context.sku.Use(R"({"settings": {"coop": {"compatibleVersions": ["9.1", "10.0"], "quickMatch":
            {"matchByDeviceSpec": true, "compatibleSpecs": {"low": ["medium", "high"]}}}}})");
    }
    // The versions stand in the order of strings, so 10.0 comes before 9.1 although the settings
    // name 9.1 first.
    EXPECT_THAT(KavuMatchMakingParameters::GeneratePublicBucketName(ann.context, "Long"),
                testing::MatchesRegex(R"([0-9]+:.*10\.0_9\.1\+[0-9a-f]{8}:Long-high)"));
    // Ann's lobby is listed under "high". Ben finds it because the settings name "high" among the
    // specs that suit "low".
    ben.context.deviceSpec = "low";
    ann.Enter(QuickMatchOf(ann));
    ben.Enter(QuickMatchOf(ben));
    EXPECT_EQ(ben->ID(), ann->ID());
}

TEST_F(Lobbies, APrivateOneIsPublicOnlyOnceItHasMoved) {
    Gather(1);
    TestPlayer &ann = P(1), &ben = NewPlayer();
    // It has no bucket name yet, so the switch is refused before the network matters.
    EXPECT_THROW(loop.Await(ann->SwitchToPublic()), std::invalid_argument);
    ann->PublicBucketName = KavuMatchMakingParameters::GeneratePublicBucketName(ann.context, "Quick");
    ann.device.online.network.isOffline = true;
    EXPECT_THROW(loop.Await(ann->SwitchToPublic()), services::NetworkError);
    // A switch that failed on the way must leave the lobby private, or its owner would wait for
    // guests who cannot find it.
    EXPECT_FALSE(ann->IsPublic());

    ann.device.online.network.isOffline = false;
    loop.Await(ann->SwitchToPublic());
    EXPECT_TRUE(ann->IsPublic());
    ben.Enter(QuickMatchOf(ben));
    EXPECT_EQ(ben->ID(), ann->ID());
}

TEST_F(Lobbies, WhoGivesUpOrCannotReachTheRelayGivesHisSeatBack) {
    TestPlayer &ann = NewPlayer(), &ben = NewPlayer();
    const auto wanted = ben.Wanted();
    wanted->SetPublicBucket("Quick");
    const PendingLobby cancelled = Lobby::Create(ben.api, wanted);
    cancelled.Cancel();
    ExpectFailure<async::Cancelled>(cancelled);
    // The search uses the very parameters of the cancelled lobby, so one left behind would be
    // found here.
    ExpectFailure<Lobby::NotFoundException>(Lobby::Find(ben.api, wanted));

    ann.Enter(Lobby::Create(ann.api, ann.Wanted(TestPlayer::Usual(2))));
    // Ann holds seat 1, so ben will be player 2. The proxy keeps faults by number, which lets this
    // one be set before he connects.
    proxy.Set(2, FaultyProxy::Fault::Down);
    ExpectFailure<relay::SocketError>(Lobby::Join(ben.api, ben.Wanted(), ann->ID()));
    proxy.Set(2, FaultyProxy::Fault::None);
    // With two seats in all, this would fail as full if the broken attempt had kept the second.
    ben.Join(ann->ID());
}

TEST_F(Lobbies, ARandomOneFitsItsKind) {
    using namespace QuickMatch;
    player::GameContext& context = NewPlayer().context;
    context.sku.Use(R"({"settings": {"coop": {"quickMatch": {"buckets": {
        "Odd": {"trackTypes": {"beginner": true}, "players": {"two": true, "four": true},
                "difficulties": {"easy": true}, "modes": {"standard": true}},
        "MediumGame": {"trackTypes": {"beginner": true}, "players": {"two": true, "four": true},
                       "difficulties": {"easy": true}, "modes": {"standard": true}}}}}}})");
    for (int i = 0; i < 20; ++i) {
        const LobbyParameters lobby = GetRandomLobby(context, Bucket::Medium);
        EXPECT_EQ(lobby.Map, "Meadow");  // the other is not available
        // "Odd" admits the same lobbies as "MediumGame", but only the latter stands for a bucket
        // that can be returned.
        EXPECT_THAT(GetMatchingBuckets(context, lobby), ElementsAre(Bucket::Medium));
    }
    // The settings allow two or four players, so three match nothing. Quick has no entry in them
    // at all, hence the exception.
    EXPECT_FALSE(PrivateGameMatchesABucket(context, Bucket::Medium, TestPlayer::Usual(3)));
    EXPECT_THROW(GetRandomLobby(context, Bucket::Quick), std::out_of_range);
}

}  // namespace
}  // namespace coop
