/*
 * Joins the relay connection, the message stream, the roster of players and the watch over lag
 * into one co-op session. Update drives it in every frame: frames from the relay go through the
 * stream to Receive, which gives the session's own codes to the roster and queues the rest in
 * ParsedMessages for the bridge. A lost relay or a run of failed latency checks leads to
 * ReConnect, and that ends in Reconnected or in GiveUp. Dispose sets isDisposed_, which ends the
 * pending waits and turns Broadcast, Receive and Update into no-ops.
 */
#include "coop/KavuLobby.h"

#include <fmt/core.h>

#include <algorithm>

#include "async/Loop.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"
#include "util/Log.h"

namespace coop {
namespace {

using async::RealTime;
using async::Task;
using util::TimeSpan;

// Seconds: how long a player tries to come back, and how long the others wait for him.
int TimeTillGiveUp(const player::TimerSkuSettings& timers) {
    // Counts only the pauses between attempts: an interval of 5 seconds and 6 attempts give 30,
    // however long the attempts themselves take.
    return timers.reconnectIntervalSeconds * timers.maxReconnectAttempts;
}
// The 2 extra seconds let the player give up before the others drop him: 32 seconds against 30 in
// the example above.
int DisconnectWaitTime(const player::TimerSkuSettings& timers) { return TimeTillGiveUp(timers) + 2; }

// Nobody tells the others of a line that has only fallen silent. They pause for him as for one who lags, and begin with
// that before he notices.
int WaitTimeAfterSilence(const player::Coop& settings) {
    const player::TimerSkuSettings& timers = settings.timerSettings;
    // The time that passes before he notices. With 3 failures and a period of 2 seconds that is (3
    // + 1) * 2 = 8; if the two pauses last 10 and 30 seconds, the others still wait for 10 + 30 -
    // 8 = 32.
    const int silence = (timers.latencyFailsBeforeReconnect + 1) * timers.latencyCheckPeriodSeconds;
    return settings.kickingSettings.pauseForSyncTimeSeconds + settings.kickingSettings.pauseForLongTimeSeconds -
           silence;
}

}  // namespace

// The members are built in the order of their declaration in the header, and each step leans on
// the one before: Parameters and stream_ read Lobby, while roster_ also reads Parameters and
// settings_. Moving one of these fields would have it read before it exists.
KavuLobby::KavuLobby(const player::GameContext& context, std::shared_ptr<coop::Lobby> lobby, PlayerInfo self)
    : Lobby(std::move(lobby)),
      Parameters(LobbyParameters::FromMetadata(Lobby->ZelkLobby->MetaData())),
      settings_(context.sku.Instance()->settings.coop),
      stream_(Lobby->TxGI),
      roster_(*this, context, std::move(self), std::min(Parameters.MaxPlayers, kMostPlayers),
              DisconnectWaitTime(settings_.timerSettings)),
      kicker_(*this, settings_.kickingSettings) {
    TXMultiGameInterface& line = Lobby->TxGI;
    line.LatencyCheckPeriod = settings_.timerSettings.latencyCheckPeriodSeconds;
    line.LatencyCheckTimeout = settings_.timerSettings.latencyCheckTimeoutSeconds;
    Listen(line.PeerConnectedEvent, [this](int peer) { roster_.NewPlayerConnected(peer); });
    Listen(line.PeerConnectedEvent, [this] { kicker_.OnPlayerReconnected(); });
    Listen(line.PeerDisconnectedEvent, [this](int peer) { roster_.PlayerDisconnected(peer); });
    Listen(line.LatencyUpdateEvent, &KavuLobby::OwnLatencyUpdated);

    Listen(roster_.PlayerDisconnectedEvent, [this](int peer) { kicker_.OnPlayerDisconnected(peer); });
    kicker_.timeLeftInLimbo = [this] { return roster_.TimeLeftInLimbo(); };

    Listen(stream_.OnMessage, &KavuLobby::Receive);
    Listen(stream_.OnHeardFrom, [this](int peer) { roster_.HeardFrom(peer); });
    Listen(stream_.OnHeardFrom, [this](int peer) { kicker_.OnHeardFrom(peer); });
    Listen(stream_.OnPeerReconnected, [this](int peer) { OtherPlayerReconnectedEvent.Raise(peer); });
    // A line that cannot be resumed costs the session only if the fault is on this side; otherwise
    // just that peer leaves the roster.
    Listen(stream_.OnLost, [this](int peer, bool isOwnFault) { isOwnFault ? GiveUp() : roster_.RemovePlayer(peer); });
    Listen(stream_.MessageEncodedEvent, [this](int code, std::size_t bytes) { kicker_.CountSent(code, bytes); });
    Listen(stream_.OnOverflow, [this](std::int64_t bytes) {
        NetworkingErrorEvent.Raise("MessageBufferHugeReceive", std::to_string(bytes), nullptr);
    });
    Listen(stream_.MessageDecodedEvent, [this](int code, std::size_t bytes) { kicker_.CountReceived(code, bytes); });
    // Before the start, a peer outside the roster may be a newcomer and does not count as away.
    // After it, he does.
    stream_.isAway = [this](int peer) { return roster_.IsInLimbo(peer) || (IsStarted() && !roster_.Contains(peer)); };
    // The match list is empty until the start, so a number is free again as soon as its player
    // leaves the lobby. Later it stays taken for the whole match, even if he has gone.
    stream_.isSeatOpen = [this](int peer) { return !roster_.Contains(peer) && !PlaysInMatch(peer); };
}

KavuLobby::~KavuLobby() {
    // A session that is dropped without Dispose still gives up its seat here. After an earlier
    // Dispose, the second call only returns the stored task.
    Die();
    Dispose();
}

// ---- from the lobby to the end --------------------------------------------------------------------------------------

Task<> KavuLobby::Join() {
    roster_.Join(Lobby->ZelkLobby->IsOwnCreation);
    co_await async::Until([this] { return roster_.HasJoined() || isDisposed_; });
    // The refusal is tested before isDisposed_, because Update disposes a refused session at once.
    // The other way round, the caller would get Cancelled instead of GameUnavailableException.
    if (roster_.IsRefused()) throw GameUnavailableException();
    if (isDisposed_) throw async::Cancelled();
}

void KavuLobby::Start() {
    // The lobby is deleted only if roster_ has really started the match. A failed deletion is
    // ignored, since the match goes on without it.
    if (!isDisposed_ && roster_.Start()) Lobby->ZelkLobby->Delete().IgnoreErrors();
}

Task<> KavuLobby::WaitForStarted() {
    co_await async::Until([this] { return IsStarted() || isDisposed_; });
    // Tests the start and not isDisposed_, so a session that started first does not report a
    // cancelled wait.
    if (!IsStarted()) throw async::Cancelled();
}

Task<> KavuLobby::WaitForSimulationReady() {
    co_await async::Until([this] { return kicker_.HasMatch() || isDisposed_; });
    if (!kicker_.HasMatch()) throw async::Cancelled();
}

Task<> KavuLobby::WaitTillDisposed() {
    co_await async::Until([this] { return isDisposed_; });
}

// Players who left during the loading are in the match on every peer. They leave it by an action, like anybody else.
void KavuLobby::SetNvts(LockstepMatch& bridge) {
    // The kicker needs the match before it hears of the missing players. If the match began with
    // 1, 2 and 3 and the roster now holds 1 and 3, it is told of 2.
    kicker_.SetNvts(bridge);
    for (const PlayerInfo& player : AllPlayersEver()) {
        if (!roster_.Contains(player.playerNumber)) kicker_.OnPlayerDisconnected(player.playerNumber);
    }
}

Task<> KavuLobby::Dispose(std::string_view reason) {
    if (isDisposed_) return disposeTask_;
    if (!reason.empty()) util::LogInformation(fmt::format("Leaving the co-op lobby: {}", reason));
    // From here on no listener hears about the connection. GiveUp therefore raises
    // DisconnectedEvent before it calls Dispose.
    ReconnectingEvent.Clear();
    ReconnectedEvent.Clear();
    DisconnectedEvent.Clear();
    // Must come before the flag is set: Broadcast drops whatever is sent after that.
    roster_.Quit();
    isDisposed_ = true;
    kicker_.Dispose();
    // The attempt under way holds a copy that shares this flag, so it stops at its next look.
    if (reconnectionInProgress_) reconnectionInProgress_->Cancel();
    return disposeTask_ = Lobby->Leave();
}

bool KavuLobby::IsPublic() const {
    // An explicit choice or a finished migration outweighs the type that the lobby was created
    // with.
    return isDefinitelyPublic_.value_or(Parameters.TypeWhenCreated == LobbyParameters::PUBLIC);
}

Task<> KavuLobby::SwitchToPublic() {
    if (!PublicBucketName) throw std::invalid_argument("public bucket name");
    co_await Lobby->ZelkLobby->Migrate(*PublicBucketName);
    isDefinitelyPublic_ = true;
}

// ---- messages -------------------------------------------------------------------------------------------------------

void KavuLobby::Update() {
    if (isDisposed_ || reconnectionInProgress_) return;
    const auto self = weak_from_this().lock();  // a handler may let go of the session
    kicker_.Update();
    try {
        Lobby->TxGI.Update(
            [this](const relay::Message& frame, bool isTargeted) { stream_.Receive(frame, isTargeted); });
    } catch (const std::exception& error) {
        // If the relay is still connected, the exception came out of a handler and belongs to the
        // caller. Only a dead connection is answered with ReConnect.
        if (Lobby->TxGI.IsConnected()) throw;  // a handler's
        util::LogInformation(fmt::format("The relay is lost: {}", error.what()));
        ReConnect();
    }
    // Tested again, because a handler may have disposed of the session and the catch above may
    // have begun a reconnection. The stream and the roster must rest in both cases.
    if (isDisposed_ || reconnectionInProgress_) return;
    stream_.Update();
    roster_.Update();
    if (roster_.IsRefused()) Dispose("the match has begun without this player");
}

void KavuLobby::Broadcast(KavuMessage message) {
    constexpr std::size_t kHuge = 65536;
    if (isDisposed_) return;
    // Only reports the size; the message is sent all the same. With the header of 7 bytes, a
    // content of 65529 bytes passes quietly and one of 65530 is reported.
    if (const std::size_t size = KavuMessage::kHeaderSize + message.content.size(); size > kHuge) {
        NetworkingErrorEvent.Raise("MessageBufferHugeSend", std::to_string(size),
                                   std::to_string(message.code) + message.GetActionName());
    }
    stream_.Send(std::move(message));
}

// A WireError from any branch, the budget in Queue included, becomes a complaint about the sender
// and does not reach Update. The handler can still read peerFrom after the message has been moved
// from, as a move leaves an int unchanged.
void KavuLobby::Receive(KavuMessage& message) try {
    if (isDisposed_) return;
    switch (static_cast<Codes>(message.code)) {
        case Codes::playerInfo: return roster_.ReceivePlayerInfoMessage(message);
        case Codes::start: return roster_.ReceiveStartMessage(message);
        case Codes::chainOfCommand: return roster_.ReceiveChainOfCommandMessage(message);
        case Codes::quit: return roster_.ReceiveQuitMessage(message);
        case Codes::peerLatency: return roster_.ReceivePeerLatencyMessage(message);
        case Codes::freeplay: return ReceiveFreeplayMessage(message);
        default: return Queue(std::move(message));
    }
} catch (const WireError& error) { stream_.Complain(message.peerFrom, error.what()); }

void KavuLobby::ReceiveFreeplayMessage(const KavuMessage& message) {
    if (!IsStarted() || !roster_.Contains(message.peerFrom)) return;
    playingOn_.insert(message.peerFrom);
    FreeplayEvent.Raise();
}

// The bridge empties the queue in every frame. Until there is one, each sender has a budget.
void KavuLobby::Queue(KavuMessage message) {
    constexpr std::size_t kBudget = 16 << 20;
    // Before the start the match list is empty and would turn everybody away, so it is consulted
    // only afterwards.
    if (IsStarted() && !PlaysInMatch(message.peerFrom)) return;
    // Adding sizeof message makes empty messages use up the budget of 16 MiB too. The sum is
    // raised before the test, so the message that exceeds it is not queued. Once there is a match,
    // nothing is counted.
    if (!kicker_.HasMatch() && (bytesForBridge_[message.peerFrom] += sizeof message + message.content.size()) > kBudget)
        throw WireError("too much has come before the match");
    ParsedMessages.push_back(std::move(message));
}

bool KavuLobby::PlaysInMatch(int playerNumber) const {
    return std::ranges::count(AllPlayersEver(), playerNumber, &PlayerInfo::playerNumber) > 0;
}

// ---- lag ------------------------------------------------------------------------------------------------------------

const util::OrderedMap<int, PlayerLatencyStats>& KavuLobby::PlayerLatencies() const { return roster_.PlayerLatencies; }

std::optional<TimeSpan> KavuLobby::OwnLatency() const {
    const std::optional<LatencyStats>& stats = Lobby->TxGI.Latency;
    return stats ? std::optional(stats->ShortTermMedian) : std::nullopt;
}

const std::string& KavuLobby::StatBarText() {
    kicker_.UpdateMessageEvery(1);
    return kicker_.StatBarText();
}

bool KavuLobby::HasLowConnectivity(int playerNumber) const {
    const PlayerLatencyStats* report = PlayerLatencies().Find(playerNumber);
    // A player who has not reported yet does not count as slow.
    return roster_.IsInLimbo(playerNumber) ||
           (report && (!report->Success() || kicker_.IsSlow(report->ShortTermMedian)));
}

// While the own connection is down, and until this peer has caught up, nobody else is to blame.
void KavuLobby::WaitingForPlayer(int playerNumber, int stepsBehind) {
    if (!reconnectionInProgress_ && !stream_.IsCatchingUpWith(playerNumber))
        kicker_.WaitingForPlayer(playerNumber, stepsBehind);
}

void KavuLobby::PauseForPlayer(int playerNumber, int declarer) {
    if (isDisposed_) return;
    // The declaration is noted even for a player who has left; the pause itself begins only for
    // one in the roster.
    kicker_.OnPauseDeclared(playerNumber, declarer);
    if (roster_.Contains(playerNumber)) kicker_.Pause(playerNumber);
}

void KavuLobby::PlayerAccused(int playerNumber) {
    if (!roster_.Contains(playerNumber)) return;
    roster_.PlayerAccused(playerNumber);
    kicker_.OnPlayerAccused(playerNumber);
}

void KavuLobby::CancelPauseForPlayer(int playerNumber) { kicker_.EndPause(playerNumber); }
void KavuLobby::PlayerLeftMatch(int playerNumber) { roster_.RemovePlayer(playerNumber); }

void KavuLobby::BootSelf(const std::string& reason) {
    // Listeners may release the last reference to the session, and this one keeps it alive until
    // Dispose has run.
    const auto self = weak_from_this().lock();
    StruckOutEvent.Raise();
    Dispose("boot self: " + reason);
}

void KavuLobby::OwnLatencyUpdated(const LatencyStats& stats) {
    kicker_.PeriodicCheck(stats);
    roster_.OwnLatencyUpdated(stats);
    // Failures in the lobby are not counted, so they start no reconnection.
    if (!kicker_.HasMatch()) return;
    // Only failures in a row count: with a limit of 3, two failures and a success begin again from
    // 0. The count is left standing for ReConnect, which reads it to tell a silent line from a
    // broken one.
    if (stats.Latest.Success()) latencyTimeoutCounter_ = 0;
    else if (++latencyTimeoutCounter_ >= settings_.timerSettings.latencyFailsBeforeReconnect) ReConnect();
}

// ---- reconnection ---------------------------------------------------------------------------------------------------

Task<> KavuLobby::ReConnect() try {
    // Both Update and OwnLatencyUpdated can call this; the second caller leaves the running loop
    // alone.
    if (isDisposed_ || reconnectionInProgress_) co_return;
    const bool isLeftAlone = IsStarted() && roster_.Players().size() == 1;
    if (isLeftAlone) co_return Lobby->TxGI.Disconnect();  // he plays on without the relay
    // From here until Reconnected resets it, Update does nothing and nobody else is blamed for
    // lag.
    reconnectionInProgress_.emplace();
    kicker_.OnOwnConnectionLost();
    const player::TimerSkuSettings& timers = settings_.timerSettings;
    const double deadline = RealTime() + DisconnectWaitTime(timers);
    const bool isSilent = latencyTimeoutCounter_ >= timers.latencyFailsBeforeReconnect;
    // On a silent line the others began to wait before this player noticed, so their time is
    // counted separately from his own deadline.
    const double othersWaitUntil = isSilent ? RealTime() + WaitTimeAfterSilence(settings_) : deadline;
    for (int retries = 0;;) {
        const double secondsLeft = deadline - RealTime();
        // With 6 attempts, 5 seconds apart, two failed ones leave 30 - 10 = 20 seconds. Listeners
        // get this or the others' remaining patience, whichever is shorter.
        const int totalTimeTillGiveUp = TimeTillGiveUp(timers) - retries * timers.reconnectIntervalSeconds;
        const double othersWait = othersWaitUntil - RealTime();
        ReconnectingEvent.Raise(TimeSpan::FromSeconds(std::min<double>(totalTimeTillGiveUp, othersWait)));
        // Lets the relay callback or Update that led here return before the connection is
        // replaced.
        co_await async::NextFrame();
        const bool isBack = co_await TryToReConnect(std::min(secondsLeft, TXMultiConnector::kTimeout));
        if (isDisposed_) co_return;
        if (isBack) co_return Reconnected();
        // Gives up early if the next attempt could not begin before the deadline: 28 seconds into
        // a limit of 32, a pause of 5 would end at 33.
        if (++retries >= timers.maxReconnectAttempts || RealTime() + timers.reconnectIntervalSeconds >= deadline)
            co_return GiveUp();
        co_await async::RealSeconds(timers.reconnectIntervalSeconds);
    }
} catch (const TXMultiGameInterface::SeatUnknownException&) { GiveUp(kSeatUnknown); }

Task<bool> KavuLobby::TryToReConnect(double timeout) try {
    // Catches a Dispose that came during the pause between two attempts, before the relay is
    // called again.
    reconnectionInProgress_->ThrowIfCancelled();
    // Other runtime errors count as one failed attempt. An unknown seat is passed on to ReConnect,
    // which gives up at once, since no further attempt would bring the seat back.
    co_await Lobby->TxGI.ReConnect(*reconnectionInProgress_, timeout);
    co_return true;
} catch (const TXMultiGameInterface::SeatUnknownException&) { throw; } catch (const std::runtime_error&) {
    co_return false;
}

void KavuLobby::Reconnected() {
    const auto self = weak_from_this().lock();
    // Comes first, so that whatever the calls below set off already finds the session connected.
    // The event is raised last, when stream and roster have resumed.
    reconnectionInProgress_.reset();
    stream_.Reconnected();
    roster_.Rejoin();
    kicker_.EraseCurrentSuspicionsButDoNotForgiveThePast();
    ReconnectedEvent.Raise();
}

void KavuLobby::GiveUp(util::Text reason) {
    const auto self = weak_from_this().lock();
    // Has to precede Dispose, which clears the listeners of this event.
    DisconnectedEvent.Raise(reason);
    Dispose(reason);
}

}  // namespace coop
