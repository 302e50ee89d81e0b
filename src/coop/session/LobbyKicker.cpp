#include "coop/session/LobbyKicker.h"

#include <fmt/core.h>

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "util/Log.h"

namespace coop {
namespace {

using async::RealTime;
using async::Task;
using util::TimeSpan;

// Tells the time left whenever its whole seconds change.
class Timer {
public:
    Timer(util::Event<int, TimeSpan>& event, int culprit, double seconds)
        : secondsRemainingChangedEvent_(event), culprit_(culprit), endTime_(RealTime() + seconds) {}

    void ExtendTo(double secondsLeft) { endTime_ = std::max(endTime_, RealTime() + secondsLeft); }

    bool Run() {
        const TimeSpan left = TimeSpan::FromSeconds(endTime_ - RealTime());
        if (left.ticks <= 0) return false;
        const double seconds = std::ceil(left.TotalSeconds());
        if (std::exchange(prevRemainingSeconds_, seconds) != seconds)
            secondsRemainingChangedEvent_.Raise(culprit_, left);
        return true;
    }

private:
    util::Event<int, TimeSpan>& secondsRemainingChangedEvent_;
    int culprit_;
    double endTime_, prevRemainingSeconds_ = 0;
};

}  // namespace

LobbyKicker::LobbyKicker(const Session& session, player::Coop::KickingSettings settings)
    : session_(session), settings_(settings), activateTime_(RealTime()), lastMessageUpdateTime_(RealTime()) {}

void LobbyKicker::SetNvts(LockstepMatch& bridge) {
    DeactivateForAWhile();
    nvts_ = bridge;
}

void LobbyKicker::DeactivateForAWhile() { activateTime_ = RealTime() + settings_.initialSettleTimeSeconds; }

bool LobbyKicker::StillSettlingDown() const { return RealTime() < activateTime_; }

void LobbyKicker::Dispose() {
    StrikeEvent.Clear();
    StruckOutEvent.Clear();
    ShortPauseEvent.Clear();
    LongPauseEvent.Clear();
    ResumeEvent.Clear();
    for (const auto& [culprit, pause] : timersForPlayers_) pause.canceller.Cancel();
}

// ---- watching -------------------------------------------------------------------------------------------------------

void LobbyKicker::Update() {
    constexpr double kLongestFrame = 0.5;  // seconds; a longer one is this machine's own standstill
    const double now = RealTime();
    const double elapsed = now - std::exchange(lastUpdateTime_, now).value_or(now);
    CheckForAppFrozen(elapsed);
    DecrementPlayerLagCounts();
    if (elapsed > kLongestFrame) ownTroubleAt_ = now;
    else if (nvts_ && !StillSettlingDown()) ChargeStandstill(elapsed);
}

void LobbyKicker::CheckForAppFrozen(double elapsed) {
    if (elapsed > settings_.appBackgroundThresholdTimeSeconds && !std::exchange(appWasFrozen_, true))
        GiveSelfStrike(fmt::format("frozen({}ms)", TimeSpan::FromSeconds(elapsed).ticks / TimeSpan::kMillisecond));
}

bool LobbyKicker::HasHadTrouble() const {
    constexpr double kOfLate = 60;  // seconds
    return ownTroubleAt_ && RealTime() - *ownTroubleAt_ < kOfLate;
}

void LobbyKicker::DecrementPlayerLagCounts() {
    for (auto& [playerNumber, count] : playerLagCounts_) count = std::max(count - 1, 0);
}

void LobbyKicker::WaitingForPlayer(int playerNumber, int lagAmount) {
    if (!StillSettlingDown()) playerLagCounts_[playerNumber] += lagAmount;
}

// While the own connection is bad, this peer cannot tell whether another's is.
void LobbyKicker::PeriodicCheck(const LatencyStats& stats) {
    UpdateMessage();
    if (std::exchange(appWasFrozen_, false)) return;
    const TimeSpan latency = stats.ShortTermMedian;
    if (!stats.Latest.Success() || IsSlow(*stats.Latest.Result)) {
        playerLagCounts_.Clear();
        ownTroubleAt_ = RealTime();
    }
    if (!stats.Latest.Success() || IsSlow(latency))
        GiveSelfStrike(fmt::format("latency({}ms)", latency.ticks / TimeSpan::kMillisecond));
    else if (nvts_ && !IsPaused()) StrikeSlowestPeer();
}

bool LobbyKicker::IsSlow(TimeSpan latency) const {
    return latency.TotalMilliseconds() > settings_.latencyWarningThresholdTimeMs;
}

void LobbyKicker::StrikeSlowestPeer() {
    int slowest = 0, highest = 0;
    for (const auto& [playerNumber, count] : playerLagCounts_) {
        if (playerNumber == session_.Self().playerNumber || count < highest) continue;
        slowest = playerNumber;
        highest = count;
    }
    if (IsLagging(slowest)) GiveOtherPlayerStrike(slowest, "sim pause");
}

bool LobbyKicker::IsLagging(int playerNumber) const {
    const int* count = playerLagCounts_.Find(playerNumber);
    return count && *count > settings_.lagThresholdSteps && playerNumber != session_.Self().playerNumber;
}

LobbyKicker::Record LobbyKicker::RecordOf(int playerNumber) const {
    return records_.contains(playerNumber) ? records_.at(playerNumber) : Record();
}

void LobbyKicker::GiveSelfStrike(std::string reason) {
    if (StillSettlingDown()) return;
    records_[session_.Self().playerNumber].Strikes.push_back({std::move(reason)});
    StrikeEvent.Raise();
}

// While a dropped player may still come back, nobody gets a strike: the slow one may be waiting for him.
void LobbyKicker::GiveOtherPlayerStrike(int playerNumber, std::string reason) {
    if (StillSettlingDown()) return;
    std::vector<Strike>& strikes = records_[playerNumber].Strikes;
    const bool isInLimbo = timeLeftInLimbo() > 0;
    if (!isInLimbo) strikes.push_back({std::move(reason), nvts_->LastKnownStep(playerNumber)});
    if (isInLimbo || std::ssize(strikes) < settings_.disconnectThresholdStrikes) PauseAndBroadcast(playerNumber);
    else Boot(playerNumber, "he has lagged too often");
}

void LobbyKicker::Boot(int playerNumber, std::string_view reason) {
    if (!nvts_ || std::exchange(records_[playerNumber].isVotedAgainst, true)) return;
    util::LogInformation(
        fmt::format("Player {} wants player {} out: {}", session_.Self().playerNumber, playerNumber, reason));
    nvts_->Boot(playerNumber);
}

// Another peer votes against this player. The peer that is furthest ahead gives the strikes, and its pause runs out
// first. This peer agrees if it has seen the same.
void LobbyKicker::OnPlayerAccused(int playerNumber) {
    if (!nvts_ || playerNumber == session_.Self().playerNumber || timeLeftInLimbo() > 0) return;
    const Record record = RecordOf(playerNumber);
    const auto earlierLags = std::ssize(record.Strikes) + std::ssize(record.witnessed);
    if (IsLagging(playerNumber) && earlierLags + 1 >= settings_.disconnectThresholdStrikes)
        return Boot(playerNumber, "he has lagged too often");

    if (TimerIsRunningForPlayer(playerNumber) && nvts_->IsWaitingFor(playerNumber) &&
        IsAWholePauseAgo(timersForPlayers_[playerNumber].beganAt))
        Boot(playerNumber, "the pause has not helped");
    else if (IsSilent(playerNumber)) Boot(playerNumber, "he is silent");
}

bool LobbyKicker::IsAWholePauseAgo(double time) const {
    constexpr double kAlmost = 2;  // seconds
    return RealTime() - time >= settings_.pauseForSyncTimeSeconds + settings_.pauseForLongTimeSeconds - kAlmost;
}

bool LobbyKicker::IsSilent(int playerNumber) const {
    return playerNumber != session_.Self().playerNumber && IsAWholePauseAgo(RecordOf(playerNumber).heardAt);
}

// If the culprit is still heard and another player is not, the culprit may only be waiting for that one's last
// messages.
void LobbyKicker::GiveUpOn(int culprit) {
    for (const models::PlayerInfo& player : session_.Players()) {
        const int number = player.playerNumber;
        if (!IsSilent(culprit) && IsSilent(number) && !RecordOf(number).isVotedAgainst)
            return Boot(number, "he is silent");
    }
    Boot(culprit, "the pause has not helped");
}

void LobbyKicker::OnHeardFrom(int playerNumber) { records_[playerNumber].heardAt = RealTime(); }

// Takes back the strikes of the present standstill: it came from a broken connection, and not from lag.
void LobbyKicker::WithdrawLatestStrikes() {
    if (!nvts_) return;
    playerLagCounts_.Clear();
    for (auto& [playerNumber, record] : records_) {
        const std::optional<int> step = nvts_->LastKnownStep(playerNumber);
        for (std::vector<Strike>* strikes : {&record.Strikes, &record.witnessed})
            std::erase_if(*strikes, [&](const Strike& strike) { return step && strike.step == step; });
    }
}

// Without this, a pause could run out, and remove somebody who has long been back.
void LobbyKicker::OnOwnConnectionLost() {
    WithdrawLatestStrikes();
    for (const auto& [culprit, pause] : timersForPlayers_) pause.canceller.Cancel();
}

void LobbyKicker::OnPlayerDisconnected(int playerNumber) {
    records_[playerNumber].Disconnected = bool(nvts_);
    EndPause(playerNumber);
    playerLagCounts_.Remove(playerNumber);
    Boot(playerNumber, "he has gone");
}

// ---- standstill -----------------------------------------------------------------------------------------------------

void LobbyKicker::ChargeStandstill(double seconds) {
    constexpr double kPaidOffPerSecond = 0.5, kLongestSilence = 10;
    constexpr int kLagOfAWait = 3;
    const Standstill standstill = nvts_->GetStandstill();
    PlayerSet debtors = standstill.awaited | standstill.undecided;
    if (standstill.pausers.any()) debtors |= RealTime() < excusedUntil_ ? Only(excusedCulprit_) : standstill.pausers;
    for (const int debtor : Members(debtors)) Charge(debtor, seconds);
    if (debtors.none()) {
        for (auto& [playerNumber, record] : records_)
            record.debt = std::max(record.debt - seconds * kPaidOffPerSecond, 0.0);
    }

    // A player who has not voted yet, but is still heard, may have his reasons. One who is silent is frozen, like the
    // accused.
    for (const int juror : Members(standstill.undecided)) {
        if (RealTime() - records_[juror].heardAt > kLongestSilence) WaitingForPlayer(juror, kLagOfAWait);
    }
}

void LobbyKicker::Charge(int playerNumber, double seconds) {
    if (playerNumber != session_.Self().playerNumber && (records_[playerNumber].debt += seconds) > kMostDebt)
        Boot(playerNumber, "he has held the match up for too long");
}

// ---- pauses ---------------------------------------------------------------------------------------------------------

// Another peer has declared a pause. If the culprit has kept this peer waiting too, the time is charged to him,
// otherwise to the one who declared it.
void LobbyKicker::OnPauseDeclared(int culpritPlayerNumber, int declarer) {
    constexpr double kCostOfDeclaring = 1;  // seconds, however soon he ends it
    if (!IsLagging(culpritPlayerNumber)) return Charge(declarer, kCostOfDeclaring);
    ExcusePauseFor(culpritPlayerNumber);
    Record& record = records_[culpritPlayerNumber];
    const std::optional<int> step = nvts_->LastKnownStep(culpritPlayerNumber);
    const auto has = [&](const auto& strikes) { return std::ranges::count(strikes, step, &Strike::step) > 0; };
    if (timeLeftInLimbo() <= 0 && !has(record.Strikes) && !has(record.witnessed))
        record.witnessed.push_back({.step = step});
}

void LobbyKicker::ExcusePauseFor(int culprit) {
    constexpr double kTimeToResume = 1;  // seconds
    excusedCulprit_ = culprit;
    excusedUntil_ = RealTime() + settings_.pauseForSyncTimeSeconds + kTimeToResume;
}

Task<> LobbyKicker::PauseAndBroadcast(int culpritPlayerNumber) {
    ExcusePauseFor(culpritPlayerNumber);
    nvts_->Pause(culpritPlayerNumber);
    co_await Pause(culpritPlayerNumber);
    if (nvts_) nvts_->Resume(culpritPlayerNumber);
}

// Several peers may declare one for the same culprit.
Task<> LobbyKicker::Pause(int culpritPlayerNumber) {
    if (TimerIsRunningForPlayer(culpritPlayerNumber)) return timersForPlayers_[culpritPlayerNumber].end;
    const Canceller canceller;
    timersForPlayers_[culpritPlayerNumber] = {canceller, Task<>::Resolved(), RealTime()};
    const Task<> end = RunPause(culpritPlayerNumber, canceller);
    return timersForPlayers_[culpritPlayerNumber].end = end;
}

Task<> LobbyKicker::RunPause(int culprit, Canceller canceller) {
    ++runningPauses_;
    const bool isHopeless = co_await WaitForCulprit(culprit, canceller);
    if (isHopeless) GiveUpOn(culprit);
    canceller.Cancel();
    --runningPauses_;
    playerLagCounts_.Clear();
    ResumeEvent.Raise();
}

Task<bool> LobbyKicker::WaitForCulprit(int culprit, Canceller canceller) {
    // Seconds, for one who has only been waiting for the dropped one. He may need five to give that one up himself.
    constexpr double kTimeToCatchUp = 10;
    const auto stepOfCulprit = [&] { return nvts_ ? nvts_->LastKnownStep(culprit) : std::nullopt; };
    const std::optional<int> startStep = stepOfCulprit();
    // The pause stops the culprit as well. If he had caught up before it began, he has no step left to make, so his
    // step alone does not tell whether he is back.
    const auto isMissed = [&] { return nvts_ && (nvts_->IsWaitingFor(culprit) || timeLeftInLimbo() > 0); };
    const auto isOver = [&] { return canceller.IsCancelled() || stepOfCulprit() != startStep || !isMissed(); };

    Timer shortPause(ShortPauseEvent, culprit, settings_.pauseForSyncTimeSeconds);
    while (!canceller.IsCancelled() && shortPause.Run()) co_await async::NextFrame();

    Timer longPause(LongPauseEvent, culprit, settings_.pauseForLongTimeSeconds);
    while (!isOver()) {
        if (const double left = timeLeftInLimbo(); left > 0) longPause.ExtendTo(left + kTimeToCatchUp);
        if (!longPause.Run()) co_return true;
        co_await async::NextFrame();
    }
    co_return false;
}

void LobbyKicker::EndPause(int culpritPlayerNumber) {
    if (timersForPlayers_.contains(culpritPlayerNumber)) timersForPlayers_[culpritPlayerNumber].canceller.Cancel();
}

bool LobbyKicker::TimerIsRunningForPlayer(int playerNumber) const {
    return timersForPlayers_.contains(playerNumber) && !timersForPlayers_.at(playerNumber).canceller.IsCancelled();
}

}  // namespace coop
