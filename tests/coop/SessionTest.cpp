/*
 * Plays whole sessions between several peers in one process and checks who stays, who leads and
 * which messages arrive while connections break or a peer misbehaves. A test usually gathers
 * players in a lobby or starts a match, sets a fault on the proxy or freezes a player, lets the
 * loop run for a while and then compares rosters and events. The proxy knows players by their
 * number in the lobby, P by their place in order of arrival; the two differ once a seat is used
 * again.
 */
#include <gmock/gmock.h>

#include "coop/Damage.h"
#include "coop/ObjectSerialiser.h"
#include "coop/Table.h"
#include "util/CapturedLog.h"

namespace coop {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Fault = FaultyProxy::Fault;

struct Sessions : testing::Test, Table {
    // Whatever a test expects itself, it also fails if an error was logged. Bad input from a peer
    // must therefore be reported at another level.
    void TearDown() override { EXPECT_EQ(log.Count(util::LogLevel::Error), 0); }

    // Lets half a second pass first, so that news on its way can arrive; tests that count time
    // must add it. The numbers must not be empty and must begin with the leader, since front() is
    // checked as the authority.
    void ExpectRoster(std::initializer_list<int> places, const std::vector<int>& numbers) {
        loop.RunFor(0.5);
        for (const int place : places) {
            EXPECT_EQ(P(place).Roster(), numbers) << "on peer " << place;
            EXPECT_TRUE(P(place)->IsAuthority(numbers.front())) << "on peer " << place;
        }
    }

    util::CapturedLog log;
};

TEST(Latency, MediansRoundToEvenAndKeepToTheirWindows) {
    // Halves go to the even neighbour: 3.5 gives 4, 4.5 gives 4 and 5.5 gives 6. Three values need
    // no rounding: 1, 4, 7 gives 4.
    EXPECT_THAT((std::array{Median({3, 4}), Median({4, 5}), Median({5, 6}), Median({7, 1, 4})}),
                ElementsAre(4, 4, 6, 4));
    LatencyStats stats;
    stats.Add({0, util::TimeSpan{100}});
    stats.Add({20, util::TimeSpan{300}});
    // At 20 the sample from 0 has already left the short window, which holds 300 alone, while the
    // long one takes the middle of 100 and 300.
    EXPECT_EQ(std::pair(stats.LongTermMedian.ticks, stats.ShortTermMedian.ticks), std::pair(200L, 300L));
    // A lost ping brings no value but moves the time on. At 310 the sample from 0 is out of the
    // long window and the one from 20 still in it, so its median rises to 300. The short one keeps
    // its last value.
    stats.Add({310, std::nullopt});
    EXPECT_EQ(std::pair(stats.LongTermMedian.ticks, stats.ShortTermMedian.ticks), std::pair(300L, 300L));
}

TEST(Connector, ReachesANameAtItsFirstAddress) {
    async::Loop loop;
    // Port 0 lets the system choose a free one, which the connector is then told. Only the first
    // address is listened on, so a connection to another would not be accepted below.
    const relay::Socket listener = relay::Socket::Listen(relay::Address::LookUp("localhost", 0).at(0));
    const TXMultiConnector connector{"localhost", listener.LocalAddress().Port()};
    const auto connecting = connector.Connect({});
    ASSERT_TRUE(loop.RunUntil([&] { return !connecting.IsPending(); }));
    relay::Address from;
    EXPECT_TRUE(listener.Accept(from));
}

// Lobbies name the address by which the services were reached.
TEST(Connector, PlayersMeetOverIPv6) {
    async::Loop loop{{.virtualClock = true}};
    try {
        // The socket is a temporary and is closed at once; it only shows whether the address can
        // be used here.
        relay::Socket::Listen(relay::Address::OfLiteral("::1", 0).at(0));
    } catch (const std::exception&) { GTEST_SKIP() << "this machine has no IPv6"; }
    host::TestHost host{{.http{.address = "::1"}}};
    TestPlayer one(host.Settings()), two(host.Settings());
    one.Enter(Lobby::Create(one.api, one.Wanted()));
    two.Join(one->ID());
    EXPECT_EQ(two->Lobby->TxGI.RelayHostName, "::1");
    EXPECT_THAT(two.Roster(), ElementsAre(1, 2));
}

TEST_F(Sessions, AllKnowAllAndTheSmallestNumberLeads) {
    Gather(4);
    ExpectRoster({1, 2, 3, 4}, {1, 2, 3, 4});
    loop.RunFor(4);
    EXPECT_EQ(P(4)->PlayerLatencies().Count(), 4);

    // Each departure moves the lead to the smallest number left, from 1 to 2 and then to 3.
    loop.Await(P(1)->Dispose());
    loop.Await(P(2)->Dispose());
    ExpectRoster({3, 4}, {3, 4});
    // The fifth to arrive becomes player 1 and so takes the lead from 3.
    NewPlayer().Join(P(3)->ID());  // into seat 1, counting his messages from 1 again
    ExpectRoster({3, 4, 5}, {1, 3, 4});

    P(3)->Start();
    // Player 3 led until the newcomer came. His call must now have no effect, and the start comes
    // from place 5.
    EXPECT_FALSE(P(3)->IsStarted());
    P(5)->Start();
    loop.Await(P(4)->WaitForStarted());
    // Two people have been player 1, but the number is listed once. Player 2 left before the start
    // and is not listed.
    EXPECT_THAT(TestPlayer::NumbersOf(P(4)->AllPlayersEver()), ElementsAre(1, 3, 4));
}

TEST_F(Sessions, AConnectionIsOkWhileItsNextPingComesBackInTime) {
    Gather(1);
    TXMultiGameInterface& line = P(1)->Lobby->TxGI;
    EXPECT_TRUE(loop.Await(line.IsConnectionOk(100)));
    EXPECT_FALSE(loop.Await(line.IsConnectionOk(0)));
    proxy.Set(1, Fault::SwallowPings);
    // Even a long limit does not help, because the proxy drops each latency test that names a
    // player. Other messages still pass.
    EXPECT_FALSE(loop.Await(line.IsConnectionOk(60'000)));

    const async::Task<> ready = P(1)->WaitForSimulationReady();
    P(1)->Dispose();
    // Whoever waits for a simulation that will never be ready must be released by the disposal,
    // not left hanging.
    EXPECT_THROW(loop.Await(ready), async::Cancelled);
}

TEST_F(Sessions, TrafficIsListedBySizeAndByCount) {
    Gather(1);
    LobbyKicker kicker(*P(1).session, {});
    // 1536 bytes are shown as 2 kB, while twice 256 stay 512 B. The action thus leads by size and
    // the step by count. Code 99 has no name and appears as its number.
    kicker.CountSent(23, 1536);
    for (int i = 0; i < 2; ++i) kicker.CountSent(22, 256);
    kicker.CountReceived(99, 3 << 20);
    EXPECT_EQ(kicker.CalculateDetailedMessageStats(),
              "Sent (by size):\n   2 kB (x1) - action\n   512 B (x2) - step\n"
              "Sent (by count):\n   512 B (x2) - step\n   2 kB (x1) - action\n"
              "Received (by size):\n   3 MB (x1) - 99\nReceived (by count):\n   3 MB (x1) - 99\n");
}

TEST_F(Sessions, ALobbyOutlastsTheBreakOfItsHost) {
    Gather(1);
    proxy.Set(1, Fault::Down);
    NewPlayer().Join(P(1)->ID());  // nobody answers him
    // The first player still has his seat but no connection, so the guest leads a roster of one
    // until the other is back.
    ExpectRoster({2}, {2});
    proxy.Set(1, Fault::None);
    loop.RunFor(3);
    ExpectRoster({1, 2}, {1, 2});

    proxy.Cut(2);
    ExpectRoster({1, 2}, {1, 2});
    // One cut gives one event. Neither his joining nor the return of the other player counts as a
    // reconnection.
    EXPECT_THAT(P(2).events, ElementsAre("reconnected"));
}

TEST_F(Sessions, TheHostsLastListIsEverybodysMatch) {
    Gather(3);
    TestPlayer& late = NewPlayer();
    // He takes his seat while player 3 still holds his own, and so becomes a fourth.
    late.Seat(Lobby::Join(late.api, late.Wanted(), P(1)->ID()));
    P(1).isFrozen = true;  // he sees neither the one go nor the other come
    P(3)->Dispose();
    const async::Task<> joining = late->Join();
    loop.RunFor(0.5);
    // The list he starts with is the one from before the freeze, 1, 2 and 3. It names a player who
    // has gone and lacks the one who is joining.
    P(1)->Start();
    P(1).isFrozen = false;

    EXPECT_THROW(loop.Await(joining), KavuLobby::GameUnavailableException);
    loop.Await(P(2)->WaitForStarted());
    for (const int place : {1, 2}) EXPECT_THAT(TestPlayer::NumbersOf(P(place)->MatchPlayers()), ElementsAre(1, 2, 3));
    // The player who had already left counts as a member of the match at first, and is gone from
    // the roster only after this time.
    loop.RunFor(33);
    ExpectRoster({1, 2}, {1, 2});
}

TEST_F(Sessions, WhoComeAtTheSameMomentPlayThoughTheHostsConnectionBreaksAtTheStart) {
    Gather(1);
    P(1).isFrozen = true;  // he then greets both at once
    std::vector<async::Task<>> joining;
    while (Count() < 3) {
        TestPlayer& guest = NewPlayer();
        guest.Seat(Lobby::Join(guest.api, guest.Wanted(), P(1)->ID()));
        joining.push_back(guest->Join());
    }
    loop.RunFor(0.1);
    P(1).isFrozen = false;
    for (const async::Task<>& task : joining) loop.Await(task);
    ExpectRoster({1, 2, 3}, {1, 2, 3});

    P(1)->Start();
    // The cut comes before the loop runs again. If the start is the only frame waiting, the proxy
    // passes on half of one, which is none, so it has to be sent again over the next connection.
    proxy.Cut(1);
    for (const int place : {2, 3}) loop.Await(P(place)->WaitForStarted());
}

TEST_F(Sessions, AnOwnerOfTheFirstSeatWhoComesAfterTheStartIsTurnedAway) {
    Gather(3);
    loop.Await(P(1)->Dispose());
    TestPlayer& late = NewPlayer();
    late.Seat(Lobby::Join(late.api, late.Wanted(), P(2)->ID()));
    // The test depends on this: as the smallest number he would lead if he were let in, although
    // the match began under player 2.
    ASSERT_EQ(late.self.playerNumber, 1);
    loop.RunFor(0.5);
    P(2)->Start();
    EXPECT_THROW(loop.Await(late->Join()), KavuLobby::GameUnavailableException);
    ExpectRoster({2, 3}, {2, 3});
}

TEST_F(Sessions, AHostWhoWasCutOffDuringTheStartIsTurnedAway) {
    Gather(3);
    proxy.Set(1, Fault::Down);
    // Before the start an absent player is not waited for long. Within this second the lead passes
    // to player 2, whose start would otherwise have no effect.
    loop.RunFor(1);
    P(2)->Start();
    proxy.Set(1, Fault::None);
    loop.Await(P(1)->WaitTillDisposed());
    EXPECT_FALSE(P(1)->IsStarted());
}

TEST_F(Sessions, EveryMessageArrivesOnceAndInOrderWhateverTheConnectionsDo) {
    Start(4);
    proxy.halvesFrames = true;
    // The default seed is fixed, so the same cuts fall in the same frames on each run.
    std::minstd_rand random;
    // The content follows from the count alone, so a receiver can work out what must come next.
    // For count 97 it is 70'000 bytes long, beginning with 251 bytes of 97 and then 251 of 98; for
    // 98 it is ten bytes of 98.
    const auto contentOf = [](int count) {  // some of three parts
        Bytes content(count % 97 == 0 ? 70'000 : 10);
        for (std::size_t i = 0; i < content.size(); ++i) content[i] = static_cast<std::uint8_t>(count + i / 251);
        return content;
    };
    constexpr int kCount = 800;
    for (int count = 0; count < kCount; ++count) {
        for (int place = 1; place <= 4; ++place) P(place)->Broadcast({22, contentOf(count)});
        const int victim = 1 + random() % 4;
        if (random() % 25 == 0) proxy.Cut(victim);
        // At frames 50, 250, 450 and 650 one player loses his connection, and 70 frames later the
        // fault is lifted for all four, since the victim is no longer known by then. He must come
        // back before the others remove him.
        if (count % 200 == 50) proxy.Set(victim, Fault::Down);
        for (int place = 1; place <= 4 && count % 200 == 120; ++place) proxy.Set(place, Fault::None);
        loop.RunFrame();
    }
    // Leaves time for the last reconnections and for what was missed to be sent again.
    loop.RunFor(10);

    for (int place = 1; place <= 4; ++place) {
        std::array<int, 5> counts{};
        // The count for a sender is also the number of the message expected from him next. One
        // that is lost, doubled or out of place thus differs from the expected content.
        for (const KavuMessage& message : P(place)->ParsedMessages)
            ASSERT_TRUE(message.content == contentOf(counts[message.peerFrom]++)) << place;
        // His own entry is simply filled in, so the comparison concerns the other three. Entry 0
        // belongs to no player, as numbers begin at 1.
        counts[place] = kCount;
        EXPECT_THAT(counts, ElementsAre(0, kCount, kCount, kCount, kCount));
        EXPECT_THAT(P(place).events, testing::AllOf(testing::Not(IsEmpty()), testing::Each("reconnected")));
    }
    ExpectRoster({1, 2, 3, 4}, {1, 2, 3, 4});
}

TEST_F(Sessions, WhoStaysAwayGivesUpBeforeTheOthersRemoveHim) {
    Start(3);
    std::vector<int> countdown;
    P(1)->ReconnectingEvent.Add([&](util::TimeSpan left) { countdown.push_back(left.Seconds()); });
    proxy.Set(1, Fault::Down);
    loop.RunFor(31);
    // Fifteen calls, one every two seconds from 30 down to 2. The failure follows before the 31
    // seconds are over.
    EXPECT_THAT(countdown, ElementsAre(30, 28, 26, 24, 22, 20, 18, 16, 14, 12, 10, 8, 6, 4, 2));
    EXPECT_THAT(P(1).events, ElementsAre("reconnectFailed"));
    EXPECT_TRUE(P(1)->IsDisposed());
    // He has given up, but the others still count him in and even take him for the authority. The
    // other order would let him return to a match that had gone on without him.
    ExpectRoster({2, 3}, {1, 2, 3});
    loop.RunFor(4);  // on this clock they may hear of the drop as late as with their next ping
    ExpectRoster({2, 3}, {2, 3});
}

TEST_F(Sessions, ARelayThatWasStartedAnewEndsTheMatchAtOnce) {
    Start(2);
    host.Stop();
    loop.RunFor(5);
    // A relay that does not answer is no reason to give up yet; the players keep trying without an
    // event.
    for (const int place : {1, 2}) EXPECT_THAT(P(place).events, IsEmpty());
    host.Start();
    // The new relay may have another port. The players know only that of the proxy, which stays
    // the same.
    proxy.relayPort = host->relay.Port();
    loop.RunFor(3);
    // The seats were lost with the old relay. The answer must end the match now, eight seconds
    // after the stop, not when the countdown runs out.
    for (const int place : {1, 2}) EXPECT_THAT(P(place).events, ElementsAre(KavuLobby::kSeatUnknown));
}

TEST_F(Sessions, WhoHasMissedMoreThanIsKeptIsOut) {
    Start(2);
    proxy.Set(2, Fault::Down);
    loop.RunFor(0.5);
    // The <= sends one message more than is kept, so just the oldest can no longer be had.
    for (std::size_t i = 0; i <= MessageStream::kMostKept; ++i) P(1)->Broadcast({22});
    loop.RunFor(0.5);
    proxy.Set(2, Fault::None);
    loop.Await(P(2)->WaitTillDisposed());
    // He does reach the relay again, and only then learns that the gap cannot be filled. None of
    // the later messages may be handed on, since they would follow a hole.
    EXPECT_THAT(P(2).events, ElementsAre("reconnected", "reconnectFailed"));
    EXPECT_THAT(P(2)->ParsedMessages, IsEmpty());
}

TEST_F(Sessions, WhoHoldsBackWhatAReturningPlayerHasMissedIsOutHimself) {
    Start(2);
    proxy.Set(1, Fault::Down);
    loop.RunFor(0.5);
    // Player 1 is away and misses this one. Only its sender can supply it, and he is frozen before
    // the other returns.
    P(2)->Broadcast({22});
    loop.RunFor(0.5);
    P(2).isFrozen = true;  // he answers nothing, but goes on talking
    proxy.Set(1, Fault::None);
    loop.RunFor(3);
    P(2)->Broadcast({22});
    // The frozen player does not run his line himself, so it is done here once. The empty handler
    // ignores what came in, the request for the missed message included.
    P(2)->Lobby->TxGI.Update([](const relay::Message&, bool) {});
    loop.RunFor(16);
    EXPECT_THAT(P(1).events, ElementsAre("reconnected"));
    // Being heard from is not enough. A player who withholds a message would hold up the other for
    // ever, so he is dropped and the returned one stays.
    EXPECT_THAT(P(1).Roster(), ElementsAre(1));
}

TEST_F(Sessions, HugeMessagesAreReportedOnBothSides) {
    Start(2);
    std::vector<std::string> reports;
    for (const int place : {1, 2}) {
        P(place)->NetworkingErrorEvent.Add([&](util::Text type, std::string_view info, util::Text url) {
            reports.push_back(std::string(type) + " " + std::string(info) + " " + std::string(url));
        });
    }
    const auto actionOf = [](std::size_t size) {
        Bytes content = Serialise(0);
        content.insert(content.begin(), 0);
        // The size asked for includes the header, so the content is filled up with zeros to the
        // rest.
        content.resize(size - KavuMessage::kHeaderSize);
        return KavuMessage{23, content};
    };
    for (const std::size_t size : {65'536, 6'400'000}) P(1)->Broadcast(actionOf(size));
    loop.RunFor(1);
    // Both players report into one list, the sender first. The message of 65'536 bytes is not
    // reported by either.
    EXPECT_THAT(reports, ElementsAre("MessageBufferHugeSend 6400000 23Value", "MessageBufferHugeReceive 6400000 "));
    EXPECT_EQ(P(2)->ParsedMessages.size(), 1u);
}

TEST_F(Sessions, WhatAPeerSaysOfHimselfIsCutDownToWhatTheGameKnows) {
    Gather(1);
    TestPlayer& rogue = NewPlayer();
    rogue.Seat(Lobby::Join(rogue.api, rogue.Wanted(), P(1)->ID()));
    PlayerInfo claim{2, std::string(200, 'x'), -5, "Nobody", {"Sandbox"}, 99};
    claim.selectedTowerSkins.Add("Nobody", "../skin");
    // Sent without joining first, so the claim reaches the other player just as it was written.
    rogue->Broadcast({ToInt(Codes::playerInfo), Serialise(claim)});
    loop.RunFor(0.5);
    const PlayerInfo seen = P(1)->Players().at(1);
    // The name is cut from 200 characters to 64, the rank raised from -5 to 0 and the medal
    // lowered from 99 to 5. The introduction itself is still accepted.
    EXPECT_EQ(std::tuple(seen.displayName.Size(), seen.rank, seen.medalIndex), std::tuple(64u, 0, 5));
    EXPECT_TRUE(seen.hero != "Nobody" && seen.requestedMods.empty() && seen.selectedTowerSkins.IsEmpty());
}

TEST_F(Sessions, OfAFloodOfIntroductionsOnlyTheLatestIsRead) {
    Gather(2);
    int changes = 0;
    P(1)->PlayersChangedEvent.Add([&](const std::vector<PlayerInfo>&) { ++changes; });
    for (int rank = 1; rank <= 500; ++rank)
        P(2)->Broadcast({ToInt(Codes::playerInfo), Serialise(PlayerInfo{2, "Guest", rank})});
    loop.RunFor(2);
    EXPECT_EQ(P(1)->Players().at(1).rank, 500);
    EXPECT_LE(changes, 2);
}

TEST_F(Sessions, AHostilePeerSpeaksForNobodyAndPartsNobody) {
    Gather(3);
    // Here player 3 speaks in the name of player 1, names a new order of command, starts a match
    // he does not lead, claims an absurd latency and sends a reconnect that cannot be read.
    const KavuMessage forged[] = {
        {ToInt(Codes::quit), Serialise(1)},
        {ToInt(Codes::playerInfo), Serialise(PlayerInfo{1, "Impostor"})},
        {ToInt(Codes::chainOfCommand), Serialise(std::vector{2, 3})},
        {ToInt(Codes::start), Serialise(1)},
        {ToInt(Codes::peerLatency), PlayerLatencyStats{.PlayerNumber = 3, .Latest{2'000'000'000}}.Encode()},
        {ToInt(Codes::reconnect), {1, 2, 3}},
    };
    for (const KavuMessage& message : forged) P(3)->Broadcast(message);
    TXMultiGameInterface& line = P(3)->Lobby->TxGI;
    // Goes straight to the line, past Broadcast, and is too short for a message.
    line.Send({relay::KAVU_MESSAGE_CODE, {4, 3}});
    loop.RunFor(0.5);
    // Five such lines from each of the two receivers, though seven messages were sent: not every
    // one is answered in these words.
    EXPECT_EQ(log.CountOf("of player 3 is dropped"), 2 * 5);
    EXPECT_FALSE(P(2)->IsStarted());
    EXPECT_EQ(P(2)->Players().front().displayName, "Guest");
    // Player 1 still leads, whatever the forged order said, and the sender himself has not been
    // removed.
    ExpectRoster({1, 2}, {1, 2, 3});
}

// Under good ids they reach whoever owns their code. Sent past the stream, they leave gaps that he cannot fill.
TEST_F(Sessions, DamagedMessagesPartNobodyButTheirSender) {
    Gather(3);
    util::OrderedMap<int, int> lastIds;
    lastIds[1] = lastIds[2] = INT_MAX;
    const KavuMessage sound[] = {
        {ToInt(Codes::playerInfo), Serialise(PlayerInfo{3, "Rogue", 7, "Ferrin", {"Thrift"}, 2, 9})},
        {ToInt(Codes::start), Serialise(3)},
        {ToInt(Codes::freeplay), Serialise(3)},
        {ToInt(Codes::chainOfCommand), Serialise(std::vector{1, 2, 3})},
        {ToInt(Codes::quit), Serialise(1)},
        {ToInt(Codes::peerLatency), PlayerLatencyStats{.PlayerNumber = 3}.Encode()},
        {ToInt(Codes::reconnect), Serialise(lastIds)},
    };
    std::minstd_rand random;
    const int count = CountOfDamagedInputs(10'000);
    for (int i = 0; i < count; ++i) {
        // With 10'000 inputs the match starts at 3333, so the same kinds of damage meet both the
        // lobby and the running match.
        if (i == count / 3) P(1)->Start();
        KavuMessage message = sound[random() % std::size(sound)];
        // Up to input 6665 only the content is damaged and Broadcast supplies the rest. From 6666
        // on the whole encoded message is, with its code, sender and id.
        if (i < count * 2 / 3) {
            P(3)->Broadcast({message.code, Damaged(message.content, random)});
        } else {
            message.peerFrom = 3;
            message.messageId = i;
            const bool isPart = random() % 2;
            ByteWriter frame;
            // About half go out as parts: two bytes of the encoded message, then the numbers i, 0
            // and 1, then the message itself. All of it can be damaged.
            if (isPart) {
                frame.Append(ByteSpan(message.Encode()).first(2));
                for (const int number : {i, 0, 1}) frame.Int(number);
            }
            frame.Append(message.Encode());
            const Bytes bytes = Damaged(frame.Take(), random);
            P(3)->Lobby->TxGI.Send(
                {isPart ? relay::KAVU_PART_CODE : relay::KAVU_MESSAGE_CODE, {bytes.begin(), bytes.end()}});
        }
        // Up to 500 messages pile up between frames, so the receivers have to deal with them in
        // bulk.
        if (i % 500 == 0) loop.RunFrame();
    }
    loop.RunFor(20);
    // After all this an ordinary message from player 1 must still get through, and be the last
    // that player 2 has read.
    P(1)->Broadcast({22, {7}});
    loop.RunFor(0.5);
    EXPECT_EQ(P(2)->ParsedMessages.back().peerFrom, 1);
    // Whether the sender is still there depends on the damage, so only the other two are required.
    EXPECT_THAT(P(2).Roster(), testing::IsSupersetOf({1, 2}));
    EXPECT_THAT(P(2).events, IsEmpty());
}

}  // namespace
}  // namespace coop
