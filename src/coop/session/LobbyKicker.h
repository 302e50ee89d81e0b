#pragma once

#include <map>
#include <string>
#include <vector>

#include "coop/Canceller.h"
#include "coop/LockstepMatch.h"
#include "coop/Session.h"
#include "coop/relay/Latency.h"
#include "player/settings/CoopSettings.h"

namespace coop {

// Watches a match's lag. A peer who keeps the local one waiting gets a strike, and all pause for him: briefly, then
// longer. When that does not help, or at his last strike, he is removed. The local player's own strikes only warn him.
// A broken connection that is mended in time leaves no strike.
//
// Whatever its excuse, all standstill is also charged to whoever causes it, and play pays the debt off. So nobody can
// hold a match for minutes, or in the long run for more than a third of the time.
//
// To remove a player is to vote against him: he goes when all the others have seen grounds of their own.
class LobbyKicker final : public async::Living {
public:
    static constexpr double kMostDebt = 120;  // seconds of standstill

    LobbyKicker(const Session& session, player::Coop::KickingSettings settings);
    ~LobbyKicker() override { Die(); }

    void SetNvts(LockstepMatch& bridge);  // and leaves it time to settle
    void DeactivateForAWhile();
    bool HasMatch() const { return bool(nvts_); }
    bool StillSettlingDown() const;
    bool IsPaused() const { return runningPauses_ > 0; }

    bool HasHadTrouble() const;
    bool IsSlow(util::TimeSpan latency) const;

    void Update();
    void PeriodicCheck(const LatencyStats& stats);
    void WaitingForPlayer(int playerNumber, int lagAmount);
    async::Task<> Pause(int culpritPlayerNumber);
    void EndPause(int culpritPlayerNumber);
    bool TimerIsRunningForPlayer(int playerNumber) const;
    void OnPauseDeclared(int culpritPlayerNumber, int declarer);
    void OnPlayerAccused(int playerNumber);
    void OnHeardFrom(int playerNumber);
    void OnPlayerDisconnected(int playerNumber);
    void OnPlayerReconnected() { WithdrawLatestStrikes(); }
    void OnOwnConnectionLost();
    void EraseCurrentSuspicionsButDoNotForgiveThePast() { playerLagCounts_.Clear(); }
    void Dispose();

    // ---- for the statistics bar (LobbyKickerText.cpp) ---------------------------------------------------------------

    void CountSent(int code, std::size_t bytes) { Count(messageSendStats_, code, bytes); }
    void CountReceived(int code, std::size_t bytes) { Count(messageReceiveStats_, code, bytes); }
    const std::string& StatBarText() const { return statBarText_; }  // as of the last update
    void UpdateMessage();
    void UpdateMessageEvery(double seconds);
    std::string GetNetworkStatsBriefTotal() const;
    std::string CalculateDetailedMessageStats() const;

    util::Event<> StrikeEvent, StruckOutEvent, ResumeEvent;
    util::Event<int, util::TimeSpan> ShortPauseEvent, LongPauseEvent;  // the culprit and the time left, once a second

    // Seconds for which any dropped player may still come back; the long pause lasts as long.
    util::Delegate<double()> timeLeftInLimbo = [] { return 0.0; };

private:
    struct MessageStats {
        std::string Name;
        std::uint64_t Count = 0, Bytes = 0;

        MessageStats& IncrementCount();
        MessageStats& AddBytes(std::uint64_t bytes);
        std::string ToString() const;
    };
    using Traffic = std::map<std::string, MessageStats>;  // by the name of the messages' code
    // A player's row in the statistics bar. He keeps it when he has gone.
    struct PlayerInfo {
        int PlayerNumber = 0;
        util::TimeSpan LatencyLatest, LatencyShortTerm, LatencyLongTerm, LatencyAge;
        int Step = 0, StepLag = 0;
        bool Disconnected = false;
        std::size_t NumStrikes = 0;

        void Update(const PlayerLatencyStats& report);
        std::string ToString(bool isSelf) const;
    };
    struct RunningPause {
        Canceller canceller;
        async::Task<> end;
        double beganAt = 0;
    };
    struct Strike {
        std::string reason;
        std::optional<int> step;  // the last that was known of another player
    };
    struct Record {
        std::vector<Strike> Strikes;
        std::vector<Strike> witnessed;  // given by others for a lag that was felt here too
        double debt = 0, heardAt = 0;   // seconds
        bool Disconnected = false, isVotedAgainst = false;
    };

    static void Count(Traffic& traffic, int code, std::size_t bytes);
    void CheckForAppFrozen(double elapsed);
    void DecrementPlayerLagCounts();
    void ChargeStandstill(double seconds);
    void Charge(int playerNumber, double seconds);
    bool IsLagging(int playerNumber) const;
    void ExcusePauseFor(int culprit);
    void StrikeSlowestPeer();
    void GiveSelfStrike(std::string reason);
    void GiveOtherPlayerStrike(int playerNumber, std::string reason);
    void Boot(int playerNumber, std::string_view reason);
    bool IsAWholePauseAgo(double time) const;
    bool IsSilent(int playerNumber) const;
    void GiveUpOn(int culprit);
    void WithdrawLatestStrikes();
    async::Task<> PauseAndBroadcast(int culpritPlayerNumber);
    async::Task<> RunPause(int culprit, Canceller canceller);
    async::Task<bool> WaitForCulprit(int culprit, Canceller canceller);  // true when it was in vain
    Record RecordOf(int playerNumber) const;
    const PlayerInfo& UpdateDebugInfo(int playerNumber);

    const Session& session_;
    const player::Coop::KickingSettings settings_;
    async::Weak<LockstepMatch> nvts_;

    double activateTime_;
    std::optional<double> lastUpdateTime_;
    bool appWasFrozen_ = false;
    std::optional<double> ownTroubleAt_;
    int excusedCulprit_ = 0;  // of a pause that this peer has seen the grounds for
    double excusedUntil_ = 0;
    util::OrderedMap<int, int> playerLagCounts_;
    std::map<int, Record> records_;
    std::map<int, RunningPause> timersForPlayers_;  // by culprit
    int runningPauses_ = 0;

    Traffic messageSendStats_, messageReceiveStats_;
    std::map<int, PlayerInfo> playersDebugInfo_;
    std::string statBarText_;
    double lastMessageUpdateTime_;
};

}  // namespace coop
