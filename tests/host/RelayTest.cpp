/*
 * Tests the relay from its byte format up to its behaviour under load. The first tests use reader
 * and writer alone; the others connect RawPeers to a running TestHost, with seats that come from
 * real matchmaking calls. Their central tool is Sync, which returns what the relay had sent to a
 * peer before it echoed a ping. Syncing the sender first therefore makes sure that his messages
 * have been handled before the receivers are asked, and makes it possible to check that something
 * did not arrive.
 */
#include <gmock/gmock.h>

#include <chrono>
#include <random>
#include <thread>

#include "coop/Damage.h"
#include "host/RawPeer.h"
#include "host/Siege.h"
#include "host/TestHost.h"

namespace host {
namespace {

using namespace services::relay;
using namespace std::string_literals;

std::string FrameOf(const Message& message) {
    MessageWriter writer;
    writer.Write(message);
    return std::string(writer.Waiting());
}

// The braces make a string of two characters, the byte 22 and the sender's number, and not 22
// copies of the number. Game(3, "step") thus has six bytes, with the sender at index 1, where the
// relay compares it with the seat.
Message Game(int sender, std::string content = "") {
    return {KAVU_MESSAGE_CODE, std::string{22, char(sender)} + content};
}

TEST(RelayFrames, HaveTheirLayoutAndComeInAnyPieces) {
    // The \x18\0 is the length of the body, 24, low byte first: 4 + 3 for the counted code "JSM",
    // 4 for the number, 4 + 2 for "ab" and 4 + 3 for "xyz". The opening, the length itself and the
    // closing "Fn" are not counted.
    const std::string frame = FrameOf(JoinMessage{2, "ab", "xyz"});
    EXPECT_EQ(frame, "TXMlt\1\x18\0\3\0\0\0JSM\2\0\0\0\2\0\0\0ab\3\0\0\0xyzFn"s);
    // A message inside another has no frame of its own, just a length of 10, which is 4 + 4 for
    // the counted code and 2 for "hi".
    EXPECT_EQ(Message(PeerTargetedMessage{3, {"KAVU", "hi"}}).bytes, "\3\0\0\0\x0a\0\0\0\4\0\0\0KAVUhi"s);

    MessageReader reader;
    for (const char byte : frame) {
        EXPECT_FALSE(reader.Read());
        reader.Add({&byte, 1});
    }
    // Added before the first frame has been read, so the reader has to keep the two apart. With 8
    // bytes for the counted code the body comes to 32767, the most that a signed 16-bit length can
    // hold; one byte more must throw.
    reader.Add(FrameOf({"KAVU", std::string(32759, 'x')}));
    EXPECT_EQ(JoinMessage::From(reader.Read().value().bytes).PlayerGlobalID, "xyz");
    EXPECT_EQ(reader.Read().value().bytes.size(), 32759u);
    EXPECT_THROW(FrameOf({"KAVU", std::string(32760, 'x')}), std::length_error);
}

TEST(RelayFrames, DamagedOnesAreRefused) {
    // In turn: a wrong opening, a wrong ending, an impossible length that is refused before any
    // body has come, a body too short for the count of its code, a code longer than the body, and
    // a code length with all bits set. The last literal is split because the F would otherwise be
    // read as part of the hex escape.
    for (const std::string& bad : {"TXMlT\1\4\0\0\0\0\0Fn"s, "TXMlt\1\4\0\0\0\0\0FN"s, "TXMlt\1\xff\xff"s,
                                   "TXMlt\1\3\0\0\0\0Fn"s, "TXMlt\1\4\0\1\0\0\0Fn"s,
                                   "TXMlt\1\4\0\xff\xff\xff\xff"
                                   "Fn"s}) {
        MessageReader reader;
        reader.Add(bad);
        EXPECT_THROW(reader.Read(), FormatError) << bad;
    }
    const Message nested = PeerTargetedMessage{1, Message(PeerTargetedMessage{1, Game(1)})};
    EXPECT_THROW(PeerTargetedMessage::From(nested.bytes), FormatError);

    // It has its default seed, so each run damages the frames in the same way.
    std::minstd_rand random;
    const std::string sound = FrameOf(PeerTargetedMessage{1, JoinMessage{2, "ab", "xyz"}});
    const int count = coop::CountOfDamagedInputs(20'000);
    int refused = 0;
    for (int i = 0; i < count; ++i) {
        MessageReader reader;
        reader.Add(coop::Damaged(sound, random));
        // Another exception than FormatError fails the test. Damage that merely makes the frame
        // look unfinished gives no message and is not counted as refused.
        try {
            if (const auto message = reader.Read())
                JoinMessage::From(PeerTargetedMessage::From(message->bytes).Message.bytes);
        } catch (const FormatError&) { ++refused; }
    }
    EXPECT_GT(refused, count * 4 / 10);  // 25 of its 49 bytes are marks and counts
}

// A lobby with four places and three members. Peer numbers begin at 1, so number 1 is the creator
// in seats[0].
struct Relaying : testing::Test {
    Relaying() {
        seats.push_back(loop.Await(api.Matchmaking.Create.Call("private", 4, std::chrono::minutes(1))));
        while (seats.size() < 3) seats.push_back(loop.Await(api.Matchmaking.Join.Call(seats[0].ID, 4)));
    }
    JoinMessage SeatOf(int number) const { return {number, seats[0].ID, seats[number - 1].PlayerGlobalID}; }
    // The Sync makes sure that the relay has taken the join before the test goes on. It must be
    // empty because a newcomer is not told who is there already; the others hear of him instead.
    RawPeer Joined(int number) {
        RawPeer peer(host->relay.Port());
        peer.Send(SeatOf(number));
        EXPECT_TRUE(peer.Sync().empty());
        return peer;
    }

    async::Loop loop{{.virtualClock = true}};
    // The short time to join lets the relay drop a silent connection well within the five seconds
    // that a RawPeer waits. The huge burst keeps the flood limit out of these tests.
    TestHost host{{.relayLimits{.timeToJoin = std::chrono::milliseconds(1000), .burstOfSeat = INT64_MAX}}};
    services::Context device{host.Settings()};
    services::Api api{device};
    std::vector<services::LobbyModel> seats;
};

TEST_F(Relaying, ForwardsWhatAPeerMaySayAndNothingElse) {
    RawPeer one = Joined(1), two = Joined(2), three = Joined(3);
    const Message toThree = PeerTargetedMessage{3, Game(2, "psst")}, unknown{"NEW", "?"};
    // Of these eleven only the first three may pass. The rest speak in another peer's name,
    // imitate the relay's own messages, name a seat that does not exist or join a second time.
    for (const Message& message :
         {Game(2), toThree, unknown, Game(1), Message{KAVU_PART_CODE, "\x17\1"}, Message(PeerDisconnectedMessage{1}),
          Message(PeerTargetedMessage{3, PeerDisconnectedMessage{1}}), Message(PeerTargetedMessage{3, Game(1)}),
          Message(PeerTargetedMessage{99, Game(2)}), Message(LatencyReportMessage{5}), Message(SeatOf(1))})
        two.Send(message);
    // Sender first: when his ping comes back, the relay has dealt with everything above, and he is
    // still connected in spite of it.
    EXPECT_THAT(two.Sync(), testing::ElementsAre(Message(PeerConnectedMessage{3})));
    EXPECT_EQ(one.Sync(), (std::vector<Message>{PeerConnectedMessage{2}, PeerConnectedMessage{3}, Game(2), unknown}));
    EXPECT_EQ(three.Sync(), (std::vector{Game(2), toThree, unknown}));
}

TEST_F(Relaying, ASecondConnectionReplacesTheFirstInSilence) {
    RawPeer one = Joined(1), two = Joined(2), again = Joined(2);
    EXPECT_TRUE(two.IsClosed());
    again.SendBytes("no frame at all");
    EXPECT_TRUE(again.IsClosed());
    // Peer 2 is announced twice with no parting between. The one parting at the end belongs to the
    // second connection, which broke off by sending nonsense.
    EXPECT_EQ(one.Sync(),
              (std::vector<Message>{PeerConnectedMessage{2}, PeerConnectedMessage{2}, PeerDisconnectedMessage{2}}));
}

TEST_F(Relaying, StrangersAreShutOut) {
    RawPeer one = Joined(1);
    JoinMessage otherNumber = SeatOf(2), otherId = SeatOf(1);
    otherNumber.PeerID = 1;
    otherId.PlayerGlobalID = "guess";
    // The last one is just the beginning of a frame, so here it is the time to join that ends the
    // connection.
    for (const std::string& first : {FrameOf(otherNumber), FrameOf(otherId), FrameOf(JoinMessage{-7, "", ""}),
                                     FrameOf(Game(2)), FrameOf({"JSM", "x"}), "TXMlt"s}) {
        RawPeer stranger(host->relay.Port());
        stranger.SendBytes(first);
        EXPECT_TRUE(stranger.IsClosed());
    }
    // Peer 1 has neither heard of the strangers nor lost his seat to the one who claimed his
    // number.
    EXPECT_TRUE(one.Sync().empty());
}

TEST_F(Relaying, ARefusalSaysWhetherTheSeatIsUnknown) {
    const auto answersTo = [&](const JoinMessage& join) {
        RawPeer peer(host->relay.Port());
        peer.Send(join);
        // Passed in and not returned, so that the answers survive the exception that Sync ends
        // with.
        std::vector<Message> answers;
        EXPECT_THROW(peer.Sync(answers), SocketError);
        return answers;
    };
    const Message unknown = SeatUnknownMessage();
    EXPECT_THAT(answersTo({1, seats[0].ID, "guess"}), testing::ElementsAre(unknown));
    // The restarted host no longer knows the lobby, so a seat that was good before gets the same
    // answer as a guessed one.
    host.Stop();
    host.Start();
    EXPECT_THAT(answersTo(SeatOf(1)), testing::ElementsAre(unknown));
}

TEST_F(Relaying, DamagedFramesCostOnlyTheirSenderHisConnection) {
    RawPeer one = Joined(1), two = Joined(2), rogue = Joined(3);
    const Message sound[] = {Game(3, "step"),
                             {KAVU_PART_CODE, "\x17\3part"},
                             LatencyTestMessage{7, 3},
                             LatencyReportMessage{5},
                             PeerDisconnectedMessage{1},
                             SeatOf(1),
                             PeerTargetedMessage{2, Game(3, "psst")}};
    std::minstd_rand random;
    int forwarded = 0, closed = 0;
    for (int left = coop::CountOfDamagedInputs(2000); left > 0; --left) {
        // Most damage to the frame itself ends the connection, and each new one takes a port for a minute.
        Message message = sound[random() % std::size(sound)];
        const bool isCheckedByRelay = message.Code != KAVU_MESSAGE_CODE && message.Code != KAVU_PART_CODE;
        // Forty-nine times out of fifty the bytes travel as the content of a game message instead,
        // which leaves the connection open.
        if (isCheckedByRelay && random() % 50 != 0) message = Game(3, message.bytes);
        const bool harmsFrame = random() % 200 == 0;
        if (!harmsFrame) message.bytes = coop::Damaged(message.bytes, random);
        rogue.SendBytes(harmsFrame ? coop::Damaged(FrameOf(message), random) : FrameOf(message));
        if (harmsFrame || (message.Code != KAVU_MESSAGE_CODE && message.Code != KAVU_PART_CODE)) {
            // Done whether or not the relay has hung up already. Close waits until it has noted
            // the end, so that the new join does not meet the old connection.
            rogue.Close();
            rogue = Joined(3);
            // Otherwise the peers are synced once in a hundred rounds. The remainder 1 includes
            // the last round, where left is 1, so nothing stays unchecked.
            ++closed;
        } else if (left % 100 != 1) {
            continue;
        }
        // The rogue comes first, so that all he sent has been handled. Peer 1 is synced just to
        // empty his connection.
        rogue.Sync();
        one.Sync();
        for (Message heard : two.Sync()) {
            if (heard.Code == PeerTargetedMessage::CODE) heard = PeerTargetedMessage::From(heard.bytes).Message;
            if (heard.Code == PeerDisconnectedMessage::CODE) ASSERT_EQ(heard, Message(PeerDisconnectedMessage{3}));
            if (heard.Code != KAVU_MESSAGE_CODE && heard.Code != KAVU_PART_CODE) continue;
            // Damage to the content may be passed on, but never under another peer's number.
            ASSERT_EQ(heard.bytes.at(1), 3);
            ++forwarded;
        }
    }
    EXPECT_TRUE(forwarded > 0 && closed > 0);
    one.Send(Game(1, "still here"));
    one.Sync();
    EXPECT_THAT(two.Sync(), testing::Contains(Game(1, "still here")));
}

TEST(Relay, AFloodWaitsInItsSendersSocketAndNoNewConnectionHelpsHim) {
    async::Loop loop{{.virtualClock = true}};
    // At one byte per second next to nothing is regained during the test, so a used-up burst stays
    // used up.
    TestHost host{{.relayLimits{.burstOfSeat = 100'000, .bytesPerSecondOfSeat = 1}}};
    services::Context device{host.Settings()};
    services::Api api{device};
    services::MatchMakingParameters wanted;
    wanted.SetBucket("private");
    const services::LobbyModel first = loop.Await(api.Matchmaking.Create.Call(wanted));
    const services::LobbyModel second = loop.Await(api.Matchmaking.Join.Call(first.ID, wanted));
    RawPeer honest(host->relay.Port()), flooder(host->relay.Port()), again(host->relay.Port());
    honest.Send(JoinMessage{1, first.ID, first.PlayerGlobalID});
    honest.Sync();
    flooder.Send(JoinMessage{2, first.ID, second.PlayerGlobalID});

    const Message big = Game(2, std::string(30'000, 'x'));
    for (int i = 0; i < 3; ++i) flooder.Send(big);  // with his joining, just above the burst
    // Counts just the big messages and so skips the news that peer 2 has joined.
    for (int count = 0; count < 3;) count += honest.Next() == big;
    flooder.Send(Game(2));
    // The same seat on a fresh connection: the allowance belongs to the seat, so this one is
    // closed too.
    again.Send(JoinMessage{2, first.ID, second.PlayerGlobalID});
    std::vector<Message> answers;
    EXPECT_THROW(again.Sync(answers), SocketError);
    EXPECT_THAT(answers, testing::IsEmpty());  // he may come back later
    // Neither the small message nor a parting has come: it is held back, and the flooder still
    // counts as connected.
    EXPECT_THAT(honest.Sync(), testing::IsEmpty());
}

// It asks for a seat whenever somebody comes or goes.
TEST_F(Relaying, DoesNotWaitForSearches) {
    const services::Authority& guest = api.MasterAuthority();
    RawCaller creator(guest);
    for (int i = 0; i < dear_search::kLobbies; ++i)
        creator.Call("/matchmaking/anon/create", dear_search::Lobby(Matchmaking::kMostParameters));
    Siege siege;
    const std::string search = dear_search::Search(Matchmaking::kMostBuckets, Matchmaking::kMostRules / 2);
    siege.Begin(16, guest, [search](RawCaller& caller) { return !caller.Call("/matchmaking/find", search).empty(); });
    // Waits up to about thirty seconds for a first search to get through, so that the joins below
    // really happen during the siege.
    for (int left = 30'000; siege.successes == 0 && left > 0; --left)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_GT(siege.successes, 0);
    // Every join and every parting has to be answered within the five seconds after which a
    // RawPeer gives up.
    for (int i = 0; i < 200; ++i) Joined(2).Close();
}

TEST_F(Relaying, APeerThatDoesNotReadIsDroppedAndTheOthersGoOn) {
    RawPeer deaf = Joined(1), two = Joined(2), three = Joined(3);
    const Message big = Game(2, std::string(32'000, 'x')), gone = PeerDisconnectedMessage{1};
    int count = 0;
    // Peer 1 never reads, so what is meant for him piles up in the relay. The other two are
    // emptied in each round, and peer 3 must get every message exactly once, also in the round
    // that drops the deaf one.
    for (bool isDropped = false; !isDropped; ++count) {
        ASSERT_LT(count, 1000);
        two.Send(big);
        isDropped = std::ranges::count(two.Sync(), gone) > 0;
        ASSERT_EQ(std::ranges::count(three.Sync(), big), 1);
    }
    // He must not be dropped too early: at 32,002 bytes a message, more than the permitted backlog
    // has to have been sent by then.
    EXPECT_GT(count * big.bytes.size(), Relay::Limits().mostWaitingForPeer);
}

}  // namespace
}  // namespace host
