#include "coop/session/PlayerLobby.h"

#include <fmt/format.h>

#include <algorithm>

#include "async/Loop.h"
#include "coop/ObjectSerialiser.h"
#include "coop/session/Codes.h"
#include "coop/session/Vetting.h"
#include "util/Log.h"

namespace coop {
namespace {

using async::RealTime;
using util::TimeSpan;

// Seconds. Who knows of no smaller number than his own after that long leads the lobby; who is not introduced to all
// cannot play.
constexpr double kTimeToBeAnswered = 5, kTimeToBeIntroduced = 10;
constexpr TimeSpan kFailedCheck{-1}, kLongestLatency{10 * TimeSpan::kSecond};

void Require(bool condition, const char* fault) {
    if (!condition) throw WireError(fault);
}

// Once a second. The relay lets each peer send only so much, and nobody must use up another's share by asking.
bool IsDue(double& nextTime) {
    if (RealTime() < nextTime) return false;
    nextTime = RealTime() + 1;
    return true;
}

}  // namespace

PlayerLobby::PlayerLobby(Session& session, const player::GameContext& context, PlayerInfo self, int maxPlayers,
                         double disconnectWaitTime)
    : session_(session),
      context_(context),
      self_(Vetted(std::move(self), context)),
      maxPlayers_(maxPlayers),
      disconnectWaitTime_(disconnectWaitTime),
      players_{{self_.playerNumber, self_}},
      introduced_(players_) {}

std::vector<PlayerInfo> PlayerLobby::Players() const {
    std::vector<PlayerInfo> players;
    for (const auto& [number, player] : players_) players.push_back(player);
    return players;
}

bool PlayerLobby::IsInChain(int playerNumber) const { return std::ranges::count(chainOfCommand_, playerNumber) > 0; }

void PlayerLobby::Update() {
    ReadIntroductions();
    const double now = RealTime();
    if (asksAgainAt_ && now >= *asksAgainAt_ && !startHeardAt_) {
        asksAgainAt_.reset();
        if (hasJoined_) Introduce(KavuMessage::kEveryone);
        else if (players_.begin()->first == self_.playerNumber) CompleteJoin();
        else Join(false);
    }
    if (startHeardAt_ && !IsStarted() && now - *startHeardAt_ > kTimeToBeIntroduced) isRefused_ = true;
    for (const auto& [playerNumber, end] : std::map(playersInReconnectLimbo_)) {
        if (now >= end) RemovePlayer(playerNumber);
    }
}

// ---- coming ---------------------------------------------------------------------------------------------------------

// Only the creator is in at once. A later owner of the first seat waits like everybody else: the match may have begun
// while the seat was empty.
void PlayerLobby::Join(bool hasCreatedLobby) {
    Introduce(KavuMessage::kEveryone);
    asksAgainAt_ = RealTime() + kTimeToBeAnswered;
    if (hasCreatedLobby) CompleteJoin();
}

// Anybody may have come or gone meanwhile. In a match each counts as dropped until he is heard; in a lobby those who
// are there introduce themselves again.
void PlayerLobby::Rejoin() {
    for (const auto& [number, player] : players_) {
        if (IsStarted() && number != self_.playerNumber)
            playersInReconnectLimbo_[number] = RealTime() + disconnectWaitTime_;
    }
    unheardSinceRejoin_.set();
    if (startHeardAt_) return Introduce(KavuMessage::kEveryone);
    ReadIntroductions(true);
    nextReadingTime_.clear();
    hasJoined_ = false;
    players_ = {{self_.playerNumber, self_}};
    Join(false);
    PlayersChangedEvent.Raise(Players());
}

void PlayerLobby::Introduce(int onlyTo) { session_.Message(onlyTo, {ToInt(Codes::playerInfo), Serialise(self_)}); }

void PlayerLobby::CompleteJoin() {
    hasJoined_ = true;
    asksAgainAt_.reset();
    PromoteNewAuthority();
    if (IsOwnAuthority()) PublishChain();
    PlayersChangedEvent.Raise(Players());
}

void PlayerLobby::NewPlayerConnected(int playerNumber) {
    playersInReconnectLimbo_.erase(playerNumber);
    if (!IsStarted() || IsDue(nextIntroductionTime_[playerNumber])) Introduce(playerNumber);
}

void PlayerLobby::ReceivePlayerInfoMessage(const KavuMessage& message) {
    const int number = message.peerFrom;
    Require(number <= maxPlayers_, "the lobby has no such seat");
    const bool isForAll = message.peerTarget == KavuMessage::kEveryone;
    // Whoever knocks at a match that has begun learns who plays in it. He may be one of them, back from a break.
    if (IsStarted()) {
        if (IsOwnAuthority() && isForAll && IsDue(nextAnnouncementTime_[number])) AnnounceStart(number);
        return;
    }
    Introduction& latest = unread_[number];
    latest.content = message.content;
    latest.isForSelf |= isForAll || message.peerTarget == self_.playerNumber;
    ReadIntroductions();
}

// Of each player the latest, once a second: a stranger may send thousands. At the start none may be left, or the new
// owner of a seat would play here as the old one.
void PlayerLobby::ReadIntroductions(bool allAtOnce) {
    for (int number = 1; number <= maxPlayers_ && !IsStarted(); ++number) {
        if (!unread_.contains(number) || (!allAtOnce && !IsDue(nextReadingTime_[number]))) continue;
        const auto unread = unread_.extract(number);
        Read(number, unread.mapped());
    }
}

void PlayerLobby::Read(int sender, const Introduction& introduction) try {
    const PlayerInfo player = Deserialise<PlayerInfo>(introduction.content);
    Require(player.playerNumber == sender, "it speaks for another player");
    introduced_[sender] = Vetted(player, context_);
    if (startHeardAt_) BeginMatchOnceAllAreKnown();
    else if (introduction.isForSelf) AddPlayer(introduced_[sender]);
} catch (const WireError& error) {
    util::LogWarning(fmt::format("An introduction of player {} is dropped: {}", sender, error.what()));
}

// Also one who is there already.
void PlayerLobby::AddPlayer(const PlayerInfo& newPlayer) {
    const bool wasAuthority = IsOwnAuthority();  // then the newcomer waits for his list, even if he takes over
    players_[newPlayer.playerNumber] = newPlayer;
    PlayerLatencies.Remove(newPlayer.playerNumber);
    PromoteNewAuthority();
    if (wasAuthority || IsOwnAuthority()) PublishChain();
    PlayersChangedEvent.Raise(Players());
}

// ---- going ----------------------------------------------------------------------------------------------------------

void PlayerLobby::Quit() { session_.Broadcast({ToInt(Codes::quit), Serialise(self_.playerNumber)}); }

void PlayerLobby::ReceiveQuitMessage(const KavuMessage& message) {
    Require(Deserialise<int>(message.content) == message.peerFrom, "it speaks for another player");
    RemovePlayer(message.peerFrom);
}

void PlayerLobby::PlayerDisconnected(int playerNumber) {
    if (!IsStarted()) RemovePlayer(playerNumber);
    else if (Contains(playerNumber))
        playersInReconnectLimbo_.try_emplace(playerNumber, RealTime() + disconnectWaitTime_);
}

void PlayerLobby::HeardFrom(int playerNumber) {
    playersInReconnectLimbo_.erase(playerNumber);
    unheardSinceRejoin_.reset(playerNumber);
}

// Others want to remove a player whom this peer has not heard since its own break. Perhaps he went during the break. So
// this peer does not wait its full time for him, which would hold up all the others.
void PlayerLobby::PlayerAccused(int playerNumber) {
    if (!IsInLimbo(playerNumber) || !unheardSinceRejoin_[playerNumber]) return;
    double& end = playersInReconnectLimbo_[playerNumber];
    end = std::min(end, RealTime() + kTimeToBeAnswered);
}

double PlayerLobby::TimeLeftInLimbo() const {
    double most = 0;
    for (const auto& [playerNumber, end] : playersInReconnectLimbo_) most = std::max(most, end - RealTime());
    return most;
}

void PlayerLobby::RemovePlayer(int playerNumber) {
    playersInReconnectLimbo_.erase(playerNumber);
    if (unread_.contains(playerNumber)) unread_[playerNumber].isForSelf = false;
    if (playerNumber == self_.playerNumber || !players_.erase(playerNumber)) return;
    PlayerLatencies.Remove(playerNumber);
    PromoteNewAuthority();
    if (IsOwnAuthority() && !startHeardAt_) PublishChain();
    PlayerDisconnectedEvent.Raise(playerNumber);
    PlayersChangedEvent.Raise(Players());
}

// ---- the authority --------------------------------------------------------------------------------------------------

void PlayerLobby::PromoteNewAuthority() {
    if (hasJoined_) expectedAuthorityPlayerNumber_ = players_.begin()->first;
}

void PlayerLobby::PublishChain() {
    chainSender_ = self_.playerNumber;
    chainOfCommand_.clear();
    for (const auto& [number, player] : players_) chainOfCommand_.push_back(number);
    session_.Broadcast({ToInt(Codes::chainOfCommand), Serialise(chainOfCommand_)});
}

// A newcomer listens to everybody, since he does not know yet who leads. The former leader is heard until his successor
// has spoken.
bool PlayerLobby::MayCommand(int playerNumber) const {
    return !hasJoined_ || IsAuthority(playerNumber) || (playerNumber == chainSender_ && Contains(playerNumber));
}

void PlayerLobby::ReceiveChainOfCommandMessage(const KavuMessage& message) {
    std::vector<int> chain = Deserialise<std::vector<int>>(message.content);
    std::ranges::sort(chain);
    Require(!chain.empty() && chain.front() >= 1 && chain.back() <= maxPlayers_, "the lobby has no such seat");
    Require(std::ranges::adjacent_find(chain) == chain.end(), "it names a player twice");
    if (startHeardAt_ || !MayCommand(message.peerFrom)) return;
    chainOfCommand_ = std::move(chain);
    chainSender_ = message.peerFrom;
    if (hasJoined_ || !IsInChain(self_.playerNumber)) return;
    ReadIntroductions(true);  // else he might take himself for the authority, and ignore the start
    if (Contains(chainSender_)) CompleteJoin();
}

// ---- the start ------------------------------------------------------------------------------------------------------

bool PlayerLobby::Start() {
    ReadIntroductions(true);
    if (!IsOwnAuthority() || startHeardAt_) return false;
    PublishChain();
    session_.Broadcast({ToInt(Codes::start), Serialise(self_.playerNumber)});
    startHeardAt_ = RealTime();
    BeginMatchOnceAllAreKnown();
    return true;
}

void PlayerLobby::AnnounceStart(int onlyTo) {
    session_.Message(onlyTo, {ToInt(Codes::chainOfCommand), Serialise(chainOfCommand_)});
    session_.Message(onlyTo, {ToInt(Codes::start), Serialise(self_.playerNumber)});
}

// The message is ignored if the list of players has not come before it, or not from whom this player takes for the
// authority. In case he is the one who errs, he introduces himself again: the authority then sends him both anew.
void PlayerLobby::ReceiveStartMessage(const KavuMessage& message) {
    if (startHeardAt_) return;
    if (message.peerFrom != chainSender_ || !MayCommand(message.peerFrom)) {
        if (!asksAgainAt_) asksAgainAt_ = RealTime() + 1;  // when he has read all introductions
        return;
    }
    ReadIntroductions(true);
    startHeardAt_ = RealTime();
    if (IsInChain(self_.playerNumber)) BeginMatchOnceAllAreKnown();
    else isRefused_ = true;
}

// A player whom this peer has seen leave may still be on the authority's list. Then he is in the match here too, as on
// every peer, and leaves it again.
void PlayerLobby::BeginMatchOnceAllAreKnown() {
    if (isRefused_ || !std::ranges::all_of(chainOfCommand_, [&](int number) { return introduced_.contains(number); }))
        return;
    const std::map<int, PlayerInfo> before = std::exchange(players_, {});
    bool isChanged = before.size() != chainOfCommand_.size();
    for (const int number : chainOfCommand_) {
        matchPlayers_.push_back(players_[number] = introduced_[number]);
        if (before.contains(number)) continue;
        PlayerDisconnected(number);
        isChanged = true;
    }
    for (const auto& [number, player] : before) {
        if (!Contains(number)) PlayerLatencies.Remove(number);
    }
    hasJoined_ = true;
    PromoteNewAuthority();
    if (isChanged) PlayersChangedEvent.Raise(Players());
}

// ---- latency --------------------------------------------------------------------------------------------------------

void PlayerLobby::OwnLatencyUpdated(const LatencyStats& stats) {
    const auto capped = [](TimeSpan span) { return std::min(span, kLongestLatency); };
    const PlayerLatencyStats report{self_.playerNumber, util::DateTime::FromUnixMilliseconds(async::UnixMilliseconds()),
                                    capped(stats.LongTermMedian), capped(stats.ShortTermMedian),
                                    capped(stats.Latest.Result.value_or(kFailedCheck))};
    PlayerLatencies[self_.playerNumber] = report;
    session_.Broadcast({ToInt(Codes::peerLatency), report.Encode()});
}

void PlayerLobby::ReceivePeerLatencyMessage(const KavuMessage& message) {
    const PlayerLatencyStats report = PlayerLatencyStats::Decode(message.content);
    Require(report.PlayerNumber == message.peerFrom, "it speaks for another player");
    for (const TimeSpan span : {report.LongTermMedian, report.ShortTermMedian, report.Latest})
        Require(span >= kFailedCheck && span <= kLongestLatency, "a latency is out of bounds");
    if (Contains(report.PlayerNumber)) PlayerLatencies[report.PlayerNumber] = report;
}

}  // namespace coop
