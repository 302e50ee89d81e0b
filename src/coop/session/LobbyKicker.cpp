#include "coop/session/LobbyKicker.h"

#include <fmt/core.h>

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
        : event_(event), culprit_(culprit), endTime_(RealTime() + seconds) {}

    void ExtendTo(double secondsLeft) { endTime_ = std::max(endTime_, RealTime() + secondsLeft); }

    bool Run() {
        const TimeSpan left = TimeSpan::FromSeconds(endTime_ - RealTime());
        if (left.ticks <= 0) return false;
        const double seconds = std::ceil(left.TotalSeconds());
        if (std::exchange(previousSeconds_, seconds) != seconds) event_.Raise(culprit_, left);
        return true;
    }

private:
    util::Event<int, TimeSpan>& event_;
    int culprit_;
    double endTime_, previousSeconds_ = 0;
};

}  // namespace

LobbyKicker::LobbyKicker(const Session& session, player::Coop::KickingSettings settings)
    : session_(session), settings_(settings), activateTime_(RealTime()) {}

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
    for (const auto& [culprit, pause] : pauses_) pause.canceller.Cancel();
}

// ---- watching -------------------------------------------------------------------------------------------------------

void LobbyKicker::Update() {
    CheckForAppFrozen();
    DecrementPlayerLagCounts();
}

void LobbyKicker::CheckForAppFrozen() {
    const double now = RealTime();
    const double elapsed = now - std::exchange(lastUpdateTime_, now).value_or(now);
    if (elapsed > settings_.appBackgroundThresholdTimeSeconds && !std::exchange(appWasFrozen_, true))
        GiveSelfStrike(fmt::format("frozen({}ms)", TimeSpan::FromSeconds(elapsed).ticks / TimeSpan::kMillisecond));
}

void LobbyKicker::DecrementPlayerLagCounts() {
    for (auto& [playerNumber, count] : lagCounts_) count = std::max(count - 1, 0);
}

void LobbyKicker::WaitingForPlayer(int playerNumber, int lagAmount) {
    if (!StillSettlingDown()) lagCounts_[playerNumber] += lagAmount;
}

// Whose own connection is bad, if only for the moment, cannot tell whether another's is.
void LobbyKicker::PeriodicCheck(const LatencyStats& stats) {
    if (std::exchange(appWasFrozen_, false)) return;
    const TimeSpan latency = stats.ShortTermMedian;
    if (!stats.Latest.Success() || IsSlow(*stats.Latest.Result)) lagCounts_.Clear();
    if (!stats.Latest.Success() || IsSlow(latency))
        GiveSelfStrike(fmt::format("latency({}ms)", latency.ticks / TimeSpan::kMillisecond));
    else if (nvts_ && !IsPaused()) StrikeSlowestPeer();
}

bool LobbyKicker::IsSlow(TimeSpan latency) const {
    return latency.TotalMilliseconds() > settings_.latencyWarningThresholdTimeMs;
}

void LobbyKicker::StrikeSlowestPeer() {
    int slowest = 0, highest = 0;
    for (const auto& [playerNumber, count] : lagCounts_) {
        if (playerNumber == session_.Self().playerNumber || count < highest) continue;
        slowest = playerNumber;
        highest = count;
    }
    if (slowest != 0 && highest > settings_.lagThresholdSteps) GiveOtherPlayerStrike(slowest, "sim pause");
}

void LobbyKicker::GiveSelfStrike(std::string reason) {
    if (StillSettlingDown()) return;
    records_[session_.Self().playerNumber].Strikes.push_back({std::move(reason)});
    StrikeEvent.Raise();
}

// While anybody may still come back, nobody is to blame: the one who is slow may be waiting for him.
void LobbyKicker::GiveOtherPlayerStrike(int playerNumber, std::string reason) {
    if (StillSettlingDown()) return;
    std::vector<Strike>& strikes = records_[playerNumber].Strikes;
    const bool isInLimbo = timeLeftInLimbo() > 0;
    if (!isInLimbo) strikes.push_back({std::move(reason), nvts_->LastKnownStep(playerNumber)});
    if (isInLimbo || std::ssize(strikes) < settings_.disconnectThresholdStrikes) PauseAndBroadcast(playerNumber);
    else Boot(playerNumber, "he has lagged too often");
}

void LobbyKicker::Boot(int playerNumber, std::string_view reason) {
    util::LogInformation(
        fmt::format("Player {} removes player {}: {}", session_.Self().playerNumber, playerNumber, reason));
    if (nvts_) nvts_->Boot(playerNumber);
}

// What has looked like lag since the match last moved was a broken connection.
void LobbyKicker::WithdrawLatestStrikes() {
    if (!nvts_) return;
    lagCounts_.Clear();
    for (auto& [playerNumber, record] : records_) {
        const std::optional<int> step = nvts_->LastKnownStep(playerNumber);
        std::erase_if(record.Strikes, [&](const Strike& strike) { return step && strike.step == step; });
    }
}

// A pause would run out on somebody who has long been back.
void LobbyKicker::OnOwnConnectionLost() {
    WithdrawLatestStrikes();
    for (const auto& [culprit, pause] : pauses_) pause.canceller.Cancel();
}

void LobbyKicker::OnPlayerDisconnected(int playerNumber) {
    records_[playerNumber].Disconnected = bool(nvts_);
    EndPause(playerNumber);
    lagCounts_.Remove(playerNumber);
    if (nvts_) Boot(playerNumber, "he has gone");
}

// ---- pauses ---------------------------------------------------------------------------------------------------------

Task<> LobbyKicker::PauseAndBroadcast(int culpritPlayerNumber) {
    nvts_->Pause(culpritPlayerNumber);
    co_await Pause(culpritPlayerNumber);
    if (nvts_) nvts_->Resume(culpritPlayerNumber);
}

// Several peers may declare one for the same culprit.
Task<> LobbyKicker::Pause(int culpritPlayerNumber) {
    if (TimerIsRunningForPlayer(culpritPlayerNumber)) return pauses_[culpritPlayerNumber].end;
    const Canceller canceller;
    pauses_[culpritPlayerNumber] = {canceller, Task<>::Resolved()};
    const Task<> end = RunPause(culpritPlayerNumber, canceller);
    return pauses_[culpritPlayerNumber].end = end;
}

Task<> LobbyKicker::RunPause(int culprit, Canceller canceller) {
    ++runningPauses_;
    const bool isHopeless = co_await WaitForCulprit(culprit, canceller);
    if (isHopeless) Boot(culprit, "the pause has not helped");
    canceller.Cancel();
    --runningPauses_;
    lagCounts_.Clear();
    ResumeEvent.Raise();
}

Task<bool> LobbyKicker::WaitForCulprit(int culprit, Canceller canceller) {
    constexpr double kTimeToCatchUp = 2;  // seconds, for one who has only been waiting for the dropped one
    const auto stepOfCulprit = [&] { return nvts_ ? nvts_->LastKnownStep(culprit) : std::nullopt; };
    const std::optional<int> startStep = stepOfCulprit();
    // The pause holds him too: one who had caught up before it began has no step to make.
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
    if (pauses_.contains(culpritPlayerNumber)) pauses_[culpritPlayerNumber].canceller.Cancel();
}

bool LobbyKicker::TimerIsRunningForPlayer(int playerNumber) const {
    return pauses_.contains(playerNumber) && !pauses_.at(playerNumber).canceller.IsCancelled();
}

}  // namespace coop
