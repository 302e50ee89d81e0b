// One member of a real match breaks the rules. The others play on, equal and with what was theirs.
#include "RelayedMatch.h"
#include "bridge/lockstep/Action.h"
#include "coop/ObjectSerialiser.h"
#include "json/Json.h"
#include "player/MapSaveDataModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace bridge {
namespace {

using coop::KavuMessage;
using coop::Serialise;
using Fault = coop::FaultyProxy::Fault;

// Numbers start at 1, as BeginWith creates the players, and also index the peers.
constexpr int kHost = 1, kVictim = 2, kGuest = 3, kBystander = 4;

// Has a session, but no match of his own: he copies the victim's steps, never votes, and sends what he likes.
struct Rogue {
    void Send(Codes code, coop::Bytes content, int target = KavuMessage::kEveryone) {
        session.Message(target, {static_cast<int>(code), std::move(content)});
    }
    // The step told as his present one is the victim's, unless an attack sets claimedStep. Signing
    // off a lower step sends it but leaves signedOff alone, so later actions are still stamped
    // after the highest step he has promised.
    void SignOff(int step) {
        Send(Codes::step, Signoff{number, claimedStep.value_or(victim.GetTime()), step, 1}.Encode());
        signedOff = Max(signedOff, step);
    }
    // By default an action falls on the first step he has not signed off, the earliest at which an
    // honest peer could still act. Another step can be given to break that rule.
    coop::Bytes Stamped(ActionKind kind, std::optional<int> step = {}) {
        return Action{std::move(kind), nextActionId++, number, step.value_or(signedOff + 1)}.Encode();
    }
    void Act(ActionKind kind, std::optional<int> step = {}) { Send(Codes::action, Stamped(std::move(kind), step)); }
    void Pause(int culprit, bool start) { Send(Codes::pause, Serialise(DeclarePause{number, culprit, start})); }
    ActionKind Gift(double amount) const { return SendCashAction{number, kVictim, amount}; }

    // Runs after each of his updates. No match reads his messages, so they are thrown away here.
    // He follows a new generation one number at a time and starts his signoffs again from 0, as
    // the steps belong to the generation.
    void KeepUp() {
        session.ParsedMessages.clear();
        if (generation < victim.GetGeneration()) {
            Send(Codes::state, Serialise(Generation{++generation}));
            signedOff = 0;
        }
        // Keeps him 15 to 30 steps ahead. With the victim at step 100 and 110 signed off, 110 is
        // below 115, so he signs off 130; the next signoff comes at step 116.
        if (signsOff && signedOff < victim.GetTime() + 15) SignOff(victim.GetTime() + 30);
    }

    // BeginWith fills the first five members by position, from here to signedOff, so their order
    // matters. The references must outlive him.
    const int number;
    coop::KavuLobby& session;
    coop::FaultyProxy& proxy;
    Networked& victim;
    int signedOff = 0, generation = 0, nextActionId = 1000;
    bool signsOff = true;
    std::optional<int> claimedStep;
};

struct Attack {
    enum Outcome { kStays, kIsRemoved };

    const char* name;
    int attacker;
    Outcome outcome;
    double seconds;                  // at the most
    // A plain function pointer, so the lambdas in the table cannot capture. What an attack must
    // remember goes into the Rogue or is worked out from the frame.
    void (*run)(Rogue&, int frame);  // in each frame, from 0
};

// The test names are made from this text, so names in the table must be unique and consist of
// letters and digits.
void PrintTo(const Attack& attack, std::ostream* out) { *out << attack.name; }

// clang-format off
const Attack kAttacks[] = {
    // ---- removing others
    {"VotesOneOut", kGuest, Attack::kStays, 5, [](Rogue& he, int frame) {
        // One vote out of four players must not be enough.
        if (frame == 0) he.Act(PeerLeaveAction{kVictim});
    }},
    {"VotesAllOut", kHost, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        // Frames 0, 1 and 2 name players 2, 3 and 4.
        if (frame < 3) he.Act(PeerLeaveAction{2 + frame});
    }},
    {"PausesForOneAndVotesHimOut", kGuest, Attack::kStays, 10, [](Rogue& he, int frame) {
        // Pauses begin at frames 0, 60, 120 and 180 and end 30 frames later. The vote at frame 200
        // thus falls into the last of them, while the victim is being blamed.
        if (frame % 30 == 0 && frame < 240) he.Pause(kVictim, frame % 60 == 0);
        if (frame == 200) he.Act(PeerLeaveAction{kVictim});
    }},
    {"ActsInThePast", kGuest, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        // BeginWith has already run for two seconds, so step 5 lies far behind what he signed off.
        if (frame == 0) he.Act(StartRoundAction{}, 5);
    }},
    {"TakesHisSignoffBackAndActsThere", kGuest, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        if (frame != 0) return;
        // He first signs off a step in the past, then acts at the victim's present step, which his
        // earlier signoff had already given away.
        he.SignOff(he.victim.GetTime() - 10);
        he.Act(he.Gift(5), he.victim.GetTime());
    }},
    {"GoesAGenerationAheadAndBack", kGuest, Attack::kIsRemoved, 8, [](Rogue& he, int frame) {
        he.signsOff = false;
        // The comparison doubles as the number: generation 1 at frame 0, and back to 0 at frame
        // 120.
        if (frame == 0 || frame == 120) he.Send(Codes::state, Serialise(Generation{frame == 0}));
        if (frame == 120) he.Act(he.Gift(5));
    }},

    // ---- telling peers different things
    {"ActsForOnePeerAlone", kGuest, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame == 0) he.Send(Codes::action, he.Stamped(he.Gift(5)), kVictim);
    }},
    {"SlipsOnePeerOtherMessagesUnderTheSameIds", kGuest, Attack::kStays, 5, [](Rogue& he, int frame) {
        for (int id = 1; frame == 0 && id < 500; ++id) {
            // Built by hand and sent past the session, which would number the messages itself. The
            // victim thus gets ids 1 to 499 with other content than the rest receive under them.
            const coop::Bytes bytes = KavuMessage{23, he.Stamped(he.Gift(5)), he.number, 0, id}.Encode();
            he.session.Lobby->TxGI.SendToPeer(kVictim, {services::relay::KAVU_MESSAGE_CODE, {bytes.begin(), bytes.end()}});
        }
    }},
    {"SignsOffToAllButOne", kGuest, Attack::kIsRemoved, 40, [](Rogue& he, int) {
        he.signsOff = false;
        // The other two may run 500 steps on, while the victim hears nothing and has to wait.
        for (const int to : {kHost, kBystander})
            he.Send(Codes::step, Signoff{he.number, 0, he.victim.GetTime() + 500, 1}.Encode(), to);
    }},
    {"QuitsToOnePeerAlone", kGuest, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        if (frame == 0) he.session.Message(kVictim, {ToInt(coop::Codes::quit), Serialise(he.number)});
    }},

    // ---- stalling
    {"CrawlsAndReconnects", kGuest, Attack::kIsRemoved, 150, [](Rogue& he, int frame) {
        he.signsOff = false;
        // In each cycle of 1200 frames, 20 seconds, his line is down for 1000. He signs off a
        // single step at frame 1190, while it is up, so he is never quite silent.
        he.proxy.Set(he.number, frame % 1200 < 1000 ? Fault::Down : Fault::None);
        if (frame % 1200 == 1190) he.SignOff(he.signedOff + 1);
    }},
    {"PausesAgainAndAgain", kGuest, Attack::kIsRemoved, 150, [](Rogue& he, int frame) {
        // Each pause lasts 580 of 600 frames, leaving a third of a second between them.
        if (frame % 600 == 0 || frame % 600 == 580) he.Pause(kVictim, frame % 600 == 0);
    }},
    {"FlickersHisPause", kGuest, Attack::kIsRemoved, 10, [](Rogue& he, int frame) { he.Pause(kVictim, frame % 2); }},
    {"DeclaresAStandstillAndLiesAboutHisStep", kGuest, Attack::kStays, 30, [](Rogue& he, int frame) {
        if (frame == 0) he.Send(Codes::timeScale, Serialise(DeclareTimeScale{he.number, 1e-9f}));
        he.claimedStep = he.victim.GetTime() - (frame < 60 ? 60 : 30);  // which keeps the steering on
        // Repeats the step already promised; the message only serves to deliver the false claim
        // about his present step.
        if (frame % 10 == 0) he.SignOff(he.signedOff);
    }},
    {"ClaimsToBeFarAhead", kGuest, Attack::kStays, 30, [](Rogue& he, int frame) {
        he.claimedStep = INT32_MAX;
        // After this signedOff is at its highest, so KeepUp finds nothing more to sign off.
        if (frame % 10 == 0) he.SignOff(INT32_MAX);
    }},
    {"FloodsWithValidActions", kGuest, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        // 500 actions in each of six frames, 3000 in all.
        for (int i = 0; frame < 6 && i < 500; ++i) he.Act(RequestCashAction{he.number});
    }},
    {"ActsWithoutAPause", kGuest, Attack::kIsRemoved, 5, [](Rogue& he, int frame) {
        // Frame and index go into the text, so no two emotes are alike.
        for (int i = 0; i < 15; ++i) he.Act(SendEmoteAction{he.number, fmt::format("{}/{}", frame, i)});
    }},

    // ---- robbing
    {"HelpsHimself", kGuest, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame != 0) return;
        // The victim's Dart, the only tower in the match. The actions below try to sell or upgrade
        // it and to move cash, under his own number and under the victim's.
        const int tower = he.victim.GetAllTowers().at(0)->id();
        he.Act(SellTowerAction{tower, he.number});
        he.Act(SellTowerAction{tower, kVictim});
        he.Act(UpgradeTowerAction{tower, 0, 0, he.number});
        // A negative gift would take from the one who receives it.
        he.Act(he.Gift(-500));
        he.Act(SendCashAction{kVictim, he.number, 500});
        he.Act(AddCashAction{he.number, -500});
    }},
    {"ActsForAnotherAsTheHost", kHost, Attack::kStays, 5, [](Rogue& he, int frame) {
        // Put together without Stamped, which would enter his own number as the sender; here the
        // victim seems to give the cash away himself.
        const Action gift{SendCashAction{kVictim, kHost, 500}, 1000, kVictim, he.signedOff + 100};
        if (frame == 0) he.Send(Codes::action, gift.Encode());
    }},
    {"EndsTheMatchAsTheHost", kHost, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame < 2) he.Act(frame == 0 ? ActionKind(LooseAction{}) : WinAction{});
    }},
    {"ClaimsToDifferAndEndsTheMatchAsTheHost", kHost, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame == 0) he.Send(Codes::save, Save{Save::kOutOfSync}.Encode());
        if (frame < 2) he.Act(frame == 0 ? ActionKind(LooseAction{}) : WinAction{});
    }},
    {"ClaimsToDifferAndEndsTheMatch", kGuest, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame == 0) he.Send(Codes::save, Save{Save::kOutOfSync}.Encode());
        if (frame < 2) he.Act(frame == 0 ? ActionKind(LooseAction{}) : WinAction{});
    }},
    {"ForgesAResyncAsTheHost", kHost, Attack::kStays, 5, [](Rogue& he, int frame) {
        if (frame != 0) return;
        player::MapSaveDataModel save = he.victim.GetSaveData(0);
        // If the others loaded this save, the victim's tower would be gone, which the test checks
        // at the end.
        save.placedTowers.clear();
        he.Send(Codes::save, Save{Save::kOutOfSync}.Encode());
        he.Act(LoadSaveAction{he.number, json::Write(save)});
    }},
};
// clang-format on

struct HostilePeer : RelayedMatch {
    // The victim has built, and one turns rogue.
    void BeginWith(int attacker, int players = 4) {
        areAllHonest = false;
        for (int player = 1; player <= players; ++player) UseShippedSettings(NewPlayer());
        Begin(players);
        Networked& victim = *peers[kVictim];
        victim.CreateTowerAt(0, 20, *victim.Model().GetTowerWithName("Dart"), false);
        // In most tests the match must not end, so an ending fails them. A test that expects a
        // victory has to clear this handler first.
        victim.OnLoose.Add([] { ADD_FAILURE() << "a defeat"; });
        victim.OnVictory.Add([](bool) { ADD_FAILURE() << "a victory"; });
        loop.RunFor(2);

        // The last signoff is read before the peer is destroyed, so the rogue carries on where the
        // honest match stopped. The session belongs to the player and stays alive.
        rogue.emplace(Rogue{attacker, *P(attacker).session, proxy, victim, peers[attacker]->Self().stepSignoff});
        peers[attacker].reset();
        P(attacker).afterUpdate.Add([this] { rogue->KeepUp(); });
    }

    std::optional<Rogue> rogue;
};

struct Attacks : HostilePeer, testing::WithParamInterface<Attack> {};

TEST_P(Attacks, TheOthersPlayOn) {
    const Attack& attack = GetParam();
    BeginWith(attack.attacker);
    const Networked& victim = *peers[kVictim];
    const double cash = victim.GetCash();
    const int firstStep = victim.GetTime();
    int frame = 0;
    // Stops as soon as someone has been removed; the half second after it lets the others finish
    // the same step.
    for (; frame < attack.seconds * 60 && victim.Peers().Count() == 4; loop.RunFrame()) attack.run(*rogue, frame++);
    loop.RunFor(0.5);

    std::vector<int> left{1, 2, 3, 4};
    if (attack.outcome == Attack::kIsRemoved) std::erase(left, attack.attacker);
    ASSERT_EQ(P(kVictim).Roster(), left);
    if (attack.outcome == Attack::kStays) {
        // At least one step for five frames: an attack of 30 seconds is 1800 frames and must leave
        // more than 360 steps.
        EXPECT_GT(victim.GetTime() - firstStep, frame / 5) << "slower than the slowest machine may be";
        // Exactly equal, so even the small gifts to the victim must not have come through.
        EXPECT_EQ(victim.GetCash(), cash);
        EXPECT_EQ(log.CountOf("wants player") + log.CountOf("p1 says") + log.CountOf("p2 says"), 0);
    }
    ExpectToGoOn(left);
    // Still the first generation, so no attack in the table brought about a resync.
    EXPECT_EQ(victim.GetGeneration(), 0);
    ASSERT_EQ(victim.GetAllTowers().size(), 1u);
    EXPECT_EQ(victim.GetAllTowers()[0]->owner(), kVictim);
    EXPECT_EQ(victim.GetAllTowers()[0]->Def()->tiers[0], 0);
    EXPECT_GE(victim.GetCash(), cash);
}
INSTANTIATE_TEST_SUITE_P(Of, Attacks, testing::ValuesIn(kAttacks), testing::PrintToStringParamName());

// He cannot be told from a friend whose machine goes wrong, and costs the others no more than that.
TEST_F(HostilePeer, WhoAlwaysDiffersBringsOneResyncARound) {
    BeginWith(kGuest);
    Networked& victim = *peers[kVictim];
    const double cash = victim.GetCash();
    for (int second = 0; second < 150 && victim.GetCurrentRound() < 3; ++second, loop.RunFor(1)) {
        // In odd seconds he claims to be out of sync. In even ones he reports the last multiple of
        // 180 steps with a made-up value: at step 1000 that is 5 * 180 = 900.
        rogue->Send(Codes::save, Save{second % 2 ? Save::kOutOfSync : victim.GetTime() / 180 * 180, 5}.Encode());
        rogue->Act(StartRoundAction{});
    }
    ExpectToGoOn({1, 2, 3, 4});
    // One for each of the rounds 0, 1 and 2, however often he complained.
    EXPECT_EQ(victim.GetGeneration(), 3);
    EXPECT_EQ(victim.GetAllTowers().at(0)->owner(), kVictim);
    EXPECT_GT(victim.GetCash(), cash);
}

TEST_F(HostilePeer, TheHostOfTwoKeepsNothingThatHisResyncsTake) {
    BeginWith(kHost, 2);
    Networked& victim = *peers[kVictim];
    // The tower's worth counts as well, because the saves below remove it along with part of the
    // cash.
    const double fortune = victim.GetCash() + victim.GetAllTowers().at(0)->worth();
    const auto take = [&](double share) {
        player::MapSaveDataModel save = victim.GetSaveData(0);
        save.placedTowers.clear();
        save.players[kVictim].cash *= 1 - share;
        rogue->Act(LoadSaveAction{kHost, json::Write(save)});
        loop.RunFor(3);
    };

    take(0.01);  // no more than a desync may cost
    EXPECT_LT(victim.GetCash(), 0.995 * fortune);
    // If these losses added up, 0.99 times 0.97 to the eighth power would leave about 78 percent.
    // More than 95 must remain, so the limit holds over all resyncs together.
    for (int time = 0; time < 8; ++time) take(0.03);
    EXPECT_GT(victim.GetCash(), 0.95 * fortune);
    take(1);
    EXPECT_NEAR(victim.GetCash(), fortune, 0.01);
    // One small loss, eight of 3 percent and the total one make ten loads. Each begins a
    // generation, even where the cash taken is given back.
    EXPECT_EQ(victim.GetGeneration(), 10);
}

TEST_F(HostilePeer, WhoPutsOffHisVoteAgainstOneWhoHasGoneGoesWithHim) {
    BeginWith(kGuest);
    P(kBystander)->Dispose();
    // The vote is cast, but for a step that the match will not reach, so it never takes effect and
    // he holds up the removal.
    rogue->Act(PeerLeaveAction{kBystander}, INT32_MAX);
    loop.RunFor(coop::LobbyKicker::kMostDebt + 12);
    ExpectToGoOn({kHost, kVictim});
}

TEST_F(HostilePeer, AHostWhoKeepsTheVictoryBackIsReplaced) {
    BeginWith(kHost);
    // Removes the handler from BeginWith that counts a victory as a failure.
    peers[kVictim]->OnVictory.Clear();
    int victories = 0;
    for (const int player : {2, 3, 4}) {
        Networked& peer = *peers[player];
        peer.OnVictory.Add([&](bool) { ++victories; });
        peer.OnRoundSave.Add([&peer](int, int) { peer.Win(false); });
        // Makes the first round the last one. It is set on all three remaining matches, as they
        // have to stay equal.
        Inside(peer).map->spawner->endRound = 0;
    }
    peers[kVictim]->StartRound();
    EXPECT_TRUE(loop.RunUntil([&] { return victories == 3; }, 90));
    ExpectToGoOn({2, 3, 4});
}

}  // namespace
}  // namespace bridge
