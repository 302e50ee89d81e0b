#pragma once

#include "bridge/VistaToSimulation.h"
#include "headless/MatchWatcher.h"

namespace headless {

// Which tower a script means by a label, and what becomes of these towers. Ids differ after a restore and are not known
// in advance among peers, so a tower is known by who put what where.
class TowerLabels {
public:
    TowerLabels(const MatchScript& script, bridge::VistaToSimulation& match, MatchWatcher& watcher);

    struct Score {
        Text label;
        int pops;
    };
    std::vector<Score> Scores() const;                           // of every label, standing or not
    bridge::TowerHandle Standing(Text label) const;              // null when it is not there
    Text LabelOf(const bridge::TowerToSimulation& tower) const;  // null for one that no line has placed

    void Order(const MatchScript::Action& line, Vector2 at);  // before the tower of that line is asked for
    void FindRestored();
    void RememberWorth();  // an upgrade costs what it adds to that

private:
    struct Placed {
        const MatchScript::Action* line;
        int orderedAt;  // tick
        Vector2 at;
        bridge::TowerHandle tower;
        models::Ref<TowerModel> form;
        float worth = 0;
        int pops = 0;  // of one that is gone
    };
    Placed* Claim(const bridge::TowerHandle& tower);
    Placed* Find(const bridge::TowerHandle& tower);
    void OnTowerCreated(const bridge::TowerHandle& tower);
    void OnTowerUpgraded(const bridge::TowerHandle& tower);
    void OnTowerSold(const bridge::TowerHandle& tower);
    void OnTowerDestroyed(const bridge::TowerHandle& tower);

    bridge::VistaToSimulation& match_;
    MatchWatcher& watcher_;
    std::vector<Placed> placed_;
};

}  // namespace headless
