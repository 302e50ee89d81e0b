#pragma once

#include <memory>
#include <optional>

#include "headless/Attendant.h"
#include "headless/Newcomer.h"
#include "headless/Shopper.h"
#include "headless/TowerLabels.h"

namespace bridge {
class NetworkedVistaToSimulation;
}

namespace headless {

// One player with his own end of a match. He does his lines of a script, and what the game does around a player: the
// next round, victory, defeat. What the rules refuse is told and the match goes on.
class ScriptedPlayer {
public:
    struct Audience {
        MatchWatcher& events;
        MatchWatcher& answers;  // to his own lines
    };
    // The match has begun, or is restored. It ends after so many rounds, or without a number when it is decided.
    ScriptedPlayer(std::unique_ptr<bridge::VistaToSimulation> match, int player, const MatchScript& script,
                   std::optional<int> rounds, Audience audience);

    bridge::VistaToSimulation& Match() const { return *match_; }
    const TowerLabels& Labels() const { return labels_; }
    float Lives() const;
    bool IsOver() const { return isOver_; }

    void Step();  // one tick, unless he has to wait for others, and what he does after it

private:
    using Line = MatchScript::Action;

    void AfterTick();
    void Finish();
    void Act();
    void FollowBuildList();
    void GoShopping();
    float PriceOf(const Line& line) const;
    bool Unlock(const Line& line);
    void Attend();
    bool MustWait(const Line& line);
    void Run(const Line& line);
    void Refuse(const Line& line, const std::string& reason);

    // Each of these returns why it was refused at once, or nothing.
    std::string Place(const Line& line);
    std::string UsePower(const Line& line);
    std::string Command(const Line& line);
    std::string Upgrade(const Line& line, const bridge::TowerHandle& tower);
    std::string Sell(const bridge::TowerToSimulation& tower);
    std::string Target(const bridge::TowerToSimulation& tower, Text priority);
    std::string UseAbility(const Line& line, const bridge::TowerToSimulation& tower);
    std::string WhyNotPlaced(TowerModel& tower, Vector2 at) const;
    std::string WhyNotUpgraded(const bridge::TowerToSimulation& tower, int path) const;

    void OnRoundStart(int round);
    void OnRoundSave(int completedRound, int highestCompletedRound);
    void OnResynced();
    void Save(int roundUpToo);

    std::unique_ptr<bridge::VistaToSimulation> match_;
    bridge::NetworkedVistaToSimulation* shared_;  // the same, or null
    const int player_;
    const MatchScript& script_;
    Audience audience_;
    TowerLabels labels_;
    std::optional<Attendant> attendant_;
    std::optional<Newcomer> newcomer_;
    std::optional<Shopper> shopper_;

    std::size_t nextLine_ = 0, nextOfList_ = 0;
    std::vector<Text> busyLabels_;  // towers to which an action is on its way
    std::vector<const Line*> saves_;
    int lastScriptedRound_ = -1;  // tick
    int nextRoundAt_ = 0;         // tick; below 0 while one runs
    int lastRoundChange_ = 0;     // tick in which one began or ended
    int roundsLeft_;
    int lastRoundOfBuying_ = MatchScript::kNever;
    float lives_ = 0;
    bool isVictorious_ = false;
    bool isVictoryTold_ = false;
    bool isOver_ = false;
};

}  // namespace headless
