#pragma once

#include <map>
#include <ostream>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "balancing/Measures.h"
#include "balancing/Origins.h"

namespace util {
class BuildCache;
}

namespace balancing {

// Why something may lie outside its band. A line is "CHECK PATTERN...: why", with ? and * as in file names.
class Reasons {
public:
    // Throws std::runtime_error for a line of another form, or of a check that there is not.
    explicit Reasons(std::string_view text, const std::string& file = "balance.txt");
    const std::string* For(std::string_view check, const std::string& subject);
    // A fault for each pattern of this check that nobody has asked for. With towers, of theirs only.
    std::vector<std::string> Unneeded(std::string_view check, const std::vector<Text>& towers = {}) const;

private:
    struct Reason {
        std::string check, pattern, why, place;
        bool isNeeded = false;
        std::string like;  // the last subject of that check and tower
    };
    std::vector<Reason> reasons_;
};

// The checks of the towers' numbers. Each writes what it measures to `table`, and adds to Faults() what is out of
// order without a reason.
class Checks {
public:
    Checks(const GameModel& shipped, Reasons reasons, std::ostream& table, Origins origins = {});

    GameModel& Data() { return *data_; }
    const std::vector<std::string>& Faults() const { return faults_; }

    // After a check of all or these towers: a reason that it did not need is at fault, too.
    void ReasonsAreNeeded(std::string_view check, const std::vector<Text>& towers = {});

    void TryState(TowerModel& state);
    void TryAll(Text baseId);
    void StepsChangeSomething(Text baseId);
    void StepsKeepPower(Text baseId);
    void PowerFitsPrice(Text baseId);
    void BundlesChangeSomething();

    // Income.cpp
    void IncomeFitsPrice(Text baseId);

    // Among these kinds of the shop (Uses.cpp). Tells only what concerns those that were asked about, if there are any.
    void EachHasItsUse(const std::vector<Text>& kinds, int jobs, const std::vector<Text>& asked = {},
                       const util::BuildCache* known = nullptr);

    // In the rounds of the game (RoundChecks.cpp).
    void AbilitiesAreWorthPressing(Text baseId);
    void HeroGrowsInTime(Text baseId);
    void KnowledgeHelps();
    void SetsHaveAnswers();
    void FreePlayFillsItsBudget();

    // In whole matches, so many of them on each map and difficulty (Tension.cpp).
    void MatchesAreExciting(int seeds, int jobs);

    // Between matches, over ninety days (Weeks.cpp).
    void WeeksStayInteresting();

private:
    const Power& PowerOf(TowerModel& state);
    float IncomeOf(TowerModel& state);
    TowerModel& BestState(Text baseId, int path, int tier);
    bool ASideTakesPowerAway(TowerModel& base);
    void ComparePower(const std::string& subject, TowerModel& state);
    void CompareAbility(TowerModel& state, Text ability);
    struct Rival {
        std::string name;  // "PeaVezado/24"
        Text kind;
    };
    std::string FlagUse(const std::string& subject, const std::string& what, const Rival& better, const Rival& worse,
                        std::string_view use, const std::vector<Text>& asked);
    float GainOf(GameModel& learned, const std::vector<TowerModel*>& states);
    void SetsHaveAnswers(Text mode);
    // Of "DartVezado/12", "DartVezado-020" and "Ferrin/10"; null for other subjects.
    TowerModel* StateOf(std::string_view subject) const;
    // The upgrade that leads there, else the tower.
    Text OriginOf(std::string_view subject) const;
    float ShareOf(TowerModel& state);  // of the power that its price asks
    std::string FlagPower(const std::string& subject, TowerModel& state, const std::string& what);

    // A fault, unless there is a reason for it. `origin` is the upgrade or tower whose line is told, by default that of
    // the subject. Returns what to write behind the measure.
    std::string Flag(std::string_view check, const std::string& subject, const std::string& what,
                     Text origin = nullptr);
    // For what has one cause in many states, by default the upgrade: only the first is told.
    std::string FlagOnce(std::string_view check, const std::string& subject, const std::string& what, Text origin,
                         Text cause = nullptr);

    const GameModel& shipped_;
    Ref<GameModel> data_;
    Reasons reasons_;
    Origins origins_;
    std::ostream& table_;
    std::map<const TowerModel*, Power> powers_;
    std::map<const TowerModel*, float> incomes_;
    std::set<std::pair<std::string, std::string>> told_;  // the check and the cause of each fault
    std::vector<std::string> faults_;
};

}  // namespace balancing
