/*
 * Puts a tower in one state of its upgrades through fights in an Arena. Try asks whether anything
 * breaks: a Trial builds it, fights, saves, restores, fights again and sells it. The first step
 * that fails throws, and Try lists that next to the warnings and errors logged meanwhile.
 * CourseOfAFight asks how it fights, and boils half a minute down to one number. Both press
 * abilities through UseAbilities, which strikes the used names from a set that AbilitiesOf has
 * filled.
 */
#include "balancing/Trial.h"

#include <fmt/core.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "authoring/DeepCompare.h"
#include "bridge/handles/AbilityToSimulation.h"
#include "bridge/handles/TowerToSimulation.h"
#include "json/Json.h"
#include "models/abilities/AbilityModel.h"
#include "models/projectiles/ProjectileModel.h"
#include "player/MapSaveDataModel.h"
#include "simulation/units/Quorb.h"
#include "util/CapturedLog.h"

namespace balancing {
namespace {

constexpr const char* kWave[] = {"Red",   "PinkCamo", "GreenRegrow",      "Black",   "White", "Purple",  "Lead",
                                 "Zebra", "Rainbow",  "CeramicFortified", "Ceramic", "Rozu",  "ZozCamo", "Rir",
                                 "Vizi",  "Dud"};
constexpr int kFightSeconds = 8;
constexpr Vector2 kCarryTo{70, 60};

// Some abilities act on other towers: on artillery, on a farm, on anything that shoots.
constexpr const char* kCompany[] = {"DartVezado", "BombShooter", "MelonFarm"};

void Require(bool holds, std::string_view otherwise) {
    if (!holds) throw std::runtime_error(std::string(otherwise));
}

bool IsForThePlayer(const bridge::AbilityToSimulation& ability) {
    return !ability.model->IsPassive() && ability.IsEnabled();
}

// Called once a second. An ability that cannot be used yet keeps its name in `unused` and gets
// another chance at the next call; passive and disabled ones were left out by AbilitiesOf. Two
// with the same display name count as one.
void UseAbilities(const bridge::TowerToSimulation& tower, std::set<std::string>& unused) {
    for (const bridge::AbilityToSimulation& ability : tower.Abilities()) {
        const std::string name(ability.model->displayName.View());
        if (!unused.contains(name)) continue;
        ability.ResetCooldown();
        if (!ability.IsReady() || !ability.CanUseAbility()) continue;
        // Some have to be told a tower, or a tower and a place, and get that instead of Activate.
        // The last of the valid towers is taken.
        const AbilityInputData question = ability.GetCustomInputData();
        if (const auto* choice = std::get_if<OverclockCIData>(&question))
            ability.ApplyCustomInputData(choice->validTowerIds.back());
        else if (const auto* cargo = std::get_if<RedeployCIData>(&question))
            ability.ApplyCustomInputData(RedeployCIResultData{cargo->validTowerIds.back(), kCarryTo});
        else ability.Activate();
        unused.erase(name);
    }
}

std::set<std::string> AbilitiesOf(const bridge::TowerToSimulation& tower) {
    std::set<std::string> names;
    for (const bridge::AbilityToSimulation& ability : tower.Abilities())
        if (IsForThePlayer(ability)) names.emplace(ability.model->displayName.View());
    return names;
}

class Trial {
public:
    Trial(GameModel& data, TowerModel& state) : data_(data), state_(state) {}

    void Run() {
        player::MapSaveDataModel saved;
        Ref<TowerModel> root;
        std::vector<Ref<ProjectileModel>> shots;
        {
            // Ends with its block, so the first match is gone before the second is restored. What
            // is compared later is held outside.
            Arena arena(data_, state_, Arena::Rounds::Played);
            const TowerHandle tower = arena.Build(state_);
            Require(tower->Root()->name == state_.name,
                    fmt::format("its upgrades lead to {}", tower->Root()->name.View()));
            for (std::size_t i = 0; i < std::size(kCompany); ++i)
                arena.Build(*data_.GetTower(kCompany[i]), Arena::kNeighbours[i + 1]);
            // Here each ability has to be used. The second fight need only end its round, as its
            // result is dropped.
            const std::set<std::string> unused = Fight(arena, *tower);
            if (!unused.empty()) throw std::runtime_error(fmt::format("it could not use '{}'", *unused.begin()));
            // Goes through text and back, so that what JSON does not carry is missing in the
            // second match and can show in the comparisons.
            saved = json::Read<player::MapSaveDataModel>(json::Write(arena.Match().GetSaveData(1)));
            root = tower->Root();
            shots = LastingShots(arena);
        }
        Arena arena(data_, state_, Arena::Rounds::Played, &saved);
        const std::vector<Ref<ProjectileModel>> restoredShots = LastingShots(arena);
        Require(restoredShots.size() == shots.size(), "not all of its shots are restored");
        for (std::size_t i = 0; i < shots.size(); ++i) RequireSame(*shots[i], *restoredShots[i], "shot");
        const TowerHandle tower = Restored(arena, *root);
        Fight(arena, *tower);
        Sell(arena, *tower);
    }

private:
    // All kinds come into the bend at once, the slowest first. Returns the abilities that could not be used.
    static std::set<std::string> Fight(Arena& arena, const bridge::TowerToSimulation& tower) {
        constexpr float kSpacing = 6;
        bridge::VistaToSimulation& match = arena.Match();
        std::set<std::string> unused = AbilitiesOf(tower);

        arena.Attend();
        match.StartRound();
        // Sixteen kinds, 6 apart: Red starts 90 before the apex, and Dud, the last, on it.
        float distance = Arena::kToApex - kSpacing * std::size(kWave);
        for (const char* unit : kWave) arena.Send(unit, distance += kSpacing);
        for (int second = 0; second < kFightSeconds; ++second) {
            UseAbilities(tower, unused);
            arena.Run(kTicksPerSecond);
            // One more each second, so that a tower which has already cleared the wave still finds
            // something to hit.
            arena.Send("Ceramic", Arena::kToApex - 30);
        }
        EndRound(arena);
        return unused;
    }

    // Some shots and abilities hold a round open for a while.
    static void EndRound(Arena& arena) {
        constexpr int kLongestWait = 30;
        // Cleared anew each second, as more quorbs may turn up while the round is held open. A
        // round that is already over costs no time here.
        for (int second = 0; second < kLongestWait && arena.Match().AreRoundsActive(); ++second) {
            arena.Match().ClearQuorbs();
            arena.Run(kTicksPerSecond);
        }
        Require(!arena.Match().AreRoundsActive(), "its round does not end");
    }

    static void RequireSame(const Model& before, const Model& after, std::string_view what) {
        // `a` is from before and `b` restored. The first difference throws, so the walk goes no
        // further.
        authoring::DeepCompare().VisitDifferences(&before, &after, [&](const auto& difference) -> bool {
            throw std::runtime_error(fmt::format("restored, the {} of its {} is {}, not {}", difference.path, what,
                                                 difference.b, difference.a));
        });
    }

    // Those that a saved match keeps, oldest first.
    static std::vector<Ref<ProjectileModel>> LastingShots(Arena& arena) {
        std::vector<bridge::ProjectileToSimulation> saved = arena.Match().GetProjectilesToSave();
        // Run compares the shots of both matches by position, so their order must not hang on how
        // a match hands them out.
        std::ranges::sort(saved, {}, &bridge::ProjectileToSimulation::id);
        std::vector<Ref<ProjectileModel>> shots;
        for (const bridge::ProjectileToSimulation& shot : saved) shots.push_back(shot.Def);
        return shots;
    }

    TowerHandle Restored(Arena& arena, const TowerModel& before) const {
        for (const TowerHandle& tower : arena.Match().GetAllTowers()) {
            // The tower is known by its place, within 1 of the origin, which tells it from its
            // company; sub-towers may stand there too and are passed over.
            if (tower->GetSimPosition().ToVector2().Magnitude() > 1 || tower->Root()->isSubTower) continue;
            RequireSame(before, *tower->Root(), "definition");
            return tower;
        }
        throw std::runtime_error("it is not in the restored match");
    }

    static void Sell(Arena& arena, const bridge::TowerToSimulation& tower) {
        bridge::VistaToSimulation& match = arena.Match();
        const double before = match.GetCash();
        match.SellTower(tower.id());
        // The sale gets a second to take effect, on the tower and on the sub-towers that have to
        // go with it.
        arena.Run(kTicksPerSecond);
        Require(tower.IsDestroyed() && match.GetCash() > before, "it cannot be sold");
        for (const TowerHandle& other : match.GetAllTowers())
            Require(!other->Root()->isSubTower,
                    fmt::format("its {} stays when it is sold", other->Root()->name.View()));
    }

    GameModel& data_;
    TowerModel& state_;
};

}  // namespace

// States that fight alike give the same number. std::hash promises that only within one run of the
// program, so the number is not one to store.
std::size_t CourseOfAFight(GameModel& data, TowerModel& state) {
    constexpr int kSeconds = 30, kSecondsBetweenWaves = 5;
    Arena arena(data, state, Arena::Rounds::Endless);
    const TowerHandle tower = arena.Build(state);
    for (std::size_t i = 0; i < std::size(kCompany); ++i)
        arena.Build(*data.GetTower(kCompany[i]), Arena::kNeighbours[i + 1]);
    std::set<std::string> unused = AbilitiesOf(*tower);
    arena.Run(kTicksPerSecond);  // else the one that was bought last would shoot later
    // Taken after the purchases, so the course holds what the fight brings and not what the towers
    // cost.
    const double paid = arena.Match().GetCash();
    std::string course;
    for (const bridge::AbilityToSimulation& ability : tower->Abilities())
        course += fmt::format("{} ", ability.model->cooldown);  // each is pressed only once
    for (int second = 0; second < kSeconds; ++second) {
        if (second % kSecondsBetweenWaves == 0) {
            // At seconds 0, 5 and so on to 25. Three passes put 48 quorbs at 1 to 48 past the
            // entrance, and the four dummies follow at 54, 60, 66 and 72.
            float distance = Arena::kEntrance;
            for (int pass = 0; pass < 3; ++pass)  // a crowd, for those that hit many
                for (const char* unit : kWave) arena.Send(unit, distance += 1);
            for (const char* armour : {"", Arena::kCamo, Arena::kLead, Arena::kPurple})
                arena.Send(Text(Arena::kHardDummy) + armour, distance += 6);
        }
        UseAbilities(*tower, unused);
        arena.Run(kTicksPerSecond);
        std::vector<std::pair<float, double>> units;
        for (const simulation::Quorb* unit : arena.Units()) units.emplace_back(unit->distanceTraveled, HealthOf(*unit));
        // Sorted by distance and then health, so that the order in which the arena lists its units
        // does not change the hash.
        std::ranges::sort(units);
        for (const auto& [distance, health] : units) course += fmt::format("{} {} ", distance, health);
        course += fmt::format("{}\n", arena.Match().GetCash() - paid);
    }
    return std::hash<std::string>()(course);
}

std::vector<std::string> Try(GameModel& data, TowerModel& state) {
    std::vector<std::string> faults;
    // Stands before the Trial, to catch what it logs from the start. After a throw the entries
    // made so far are still reported, behind the exception's text.
    const CapturedLog log;
    try {
        Trial(data, state).Run();
    } catch (const std::exception& error) { faults.push_back(error.what()); }
    for (const CapturedLog::Entry& entry : log.Entries())
        if (entry.level == LogLevel::Error || entry.level == LogLevel::Warning) faults.push_back(entry.message);
    return faults;
}

}  // namespace balancing
