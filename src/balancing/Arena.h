#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "bridge/VistaToSimulation.h"
#include "headless/Attendant.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"

namespace balancing {

using namespace models;
using bridge::TowerHandle;

inline constexpr int kTicksPerSecond = 60;

// The same ground for every tower: a hairpin road without walls, and the tower under test inside its bend. Cash and
// lives never run out.
class Arena {
public:
    static constexpr float kBend = 18;  // radius of the bend, around the middle of the map
    static constexpr Vector2 kApex{kBend, 0};
    static constexpr float kLeg = 170;
    static constexpr float kToApex = kLeg + 3.1416f * kBend / 2;      // along the road
    static constexpr float kEntrance = 22, kExit = 2 * kToApex - 32;  // just inside the map

    // Beside the tower under test, within the reach of any support, and each within reach of the road.
    static constexpr Vector2 kNeighbours[] = {{-19, 0}, {36, 0}, {18, 34}, {18, -34}};

    static constexpr Vector2 kFarm{-12, -36};

    // Units of the arena's own, as large and as fast as a Ceramic, with all their health in one layer. On real ones
    // a hit counts many times over once it reaches the children, and one more point of damage can treble a measure.
    static constexpr const char* kDummy = "Dummy";
    static constexpr float kHealthOfDummy = 100;
    static constexpr const char* kHardDummy = "HardDummy";
    // Both also come hidden, or with this armour: "DummyCamo", "HardDummyLead".
    static constexpr const char *kCamo = "Camo", *kLead = "Lead", *kPurple = "Purple";
    // For what holds back: nothing pops them.
    static constexpr const char *kWalker = "Walker", *kLargeWalker = "LargeWalker";

    // The data of its matches. Making it takes as long as hundreds of matches, so they share it.
    static Ref<GameModel> DataFrom(const GameModel& shipped, Text bundle = "");

    enum class Rounds { Played, Endless };
    // The ground in the middle is water if `subject` cannot stand on land.
    Arena(GameModel& data, TowerModel& subject, Rounds rounds, const player::MapSaveDataModel* saved = nullptr,
          int seed = 1);
    ~Arena();

    bridge::VistaToSimulation& Match() { return *match_; }
    void Run(int ticks);
    // From now on somebody picks up the cash, and uses the abilities of these names.
    void Attend(std::vector<Text> abilities = {});
    // So many rounds of the game, from this one on (counted from 1), with a short rest after each.
    void PlayRounds(int first, int count, FunctionRef<void()> eachTick = [] {});

    // Places the base tower and buys its way up to this state. Throws std::runtime_error when the match refuses.
    TowerHandle Build(const TowerModel& state, Vector2 at = {0, 0});
    // One unit, so far along the road.
    simulation::Quorb& Send(Text unit, float distance);
    std::vector<simulation::Quorb*> Units();

private:
    void BuyUpgrades(bridge::TowerToSimulation& tower, const TowerModel& state);

    std::unique_ptr<bridge::VistaToSimulation> match_;
    std::optional<headless::Attendant> attendant_;
};

// What is left of it, with all that is inside.
double HealthOf(const simulation::Quorb& unit);

// All states of a tower of the shop, or all levels of a hero, the base first.
std::vector<TowerModel*> StatesOf(const GameModel& data, Text baseId);
// From the base on, one after each of these upgrades.
std::vector<TowerModel*> FormsUpTo(const GameModel& data, Text baseId, const std::vector<Text>& upgrades);
std::vector<Text> TowersAndHeroes(const GameModel& data);
inline int LevelOf(const TowerModel& hero) { return hero.appliedUpgrades.Length() + 1; }
// What has been paid for it. A hero's experience counts as some cash.
float WorthOf(const GameModel& data, const TowerModel& state);

}  // namespace balancing
