/*
 * Builds the smallest match a simulation test needs, from model definitions made in code. The free
 * functions make models with plain defaults and then run the caller's lines on them, so a test
 * states only what is special about its case. SmallMatch collects such models in game and map, and
 * Begin hands them to the simulation in a fixed order. Definitions are therefore changed before
 * Begin, while units, towers and shots are put on the map after it.
 */
#pragma once

#include <concepts>
#include <initializer_list>
#include <vector>

#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/space/TransformBehavior.h"
#include "simulation/towers/Tower.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/track/Map.h"
#include "simulation/track/PathManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/Spawner.h"

namespace simulation {

// A behaviour without a name.
template <class T, class... Init>
Ref<Model> Does(Init&&... init) {
    return Make<T>("", init...);
}

// The numbers run from 0, so Players(3) gives 0, 1 and 2.
inline std::vector<PlayerInfo> Players(int count) {
    std::vector<PlayerInfo> players(count);
    for (int i = 0; i < count; ++i) players[i].playerNumber = i;
    return players;
}

// A track through these points. The lines given add what is special about it.
template <class Init>
Ref<PathModel> Track(Text id, const std::vector<Vector3>& points, Init&& init) {
    return Make<PathModel>(id, [&](PathModel& m) {
        m.points = Array<PointInfo>(static_cast<int>(points.size()));
        for (std::size_t i = 0; i < points.size(); ++i)
            m.points[i] = {.point = points[i], .quorbScale = 1, .rozuScale = 1};
        // Marked as invalid unless the case sets them; init runs last and can override every value
        // given here.
        m.spawnPoint = m.leakPoint = Vector3::invalid;
        m.isActive = true;
        init(m);
    });
}
inline Ref<PathModel> Track(Text id, const std::vector<Vector3>& points) {
    return Track(id, points, [](PathModel&) {});
}

// T may be another model, as long as it has a member paths that takes this list.
template <class T = SplitterModel>
Ref<T> Junction(Array<Text> paths) {
    return Make<T>("junction", [&](T& m) { m.paths = std::move(paths); });
}

template <class Init>
Ref<AreaModel> Ground(Text name, AreaType type, AABB box, Init&& init) {
    return Make<AreaModel>(name, [&](AreaModel& m) {
        const auto [min, max] = box;
        // The corners go round the box, since any other order would make the edges cross. A box
        // from (0, 0) to (10, 5) gives (0, 0), (0, 5), (10, 5), (10, 0).
        m.polygon = new Polygon({min, {min.x, max.y}, max, {max.x, min.y}});
        m.type = type;
        init(m);
    });
}
inline Ref<AreaModel> Ground(Text name, AreaType type, AABB box) {
    return Ground(name, type, box, [](AreaModel&) {});
}

template <class Init>
Ref<QuorbModel> Unit(Text id, Init&& init) {
    return Make<QuorbModel>(id, [&](QuorbModel& m) {
        // Both ids start out equal; a variant of another unit has to change baseId in init.
        m.id = m.baseId = id;
        m.maxHealth = 1;
        m.radius = 5;
        m.leakDamage = 1;
        m.SetSpeed(60);
        init(m);
    });
}
inline Ref<QuorbModel> Unit(Text id) {
    return Unit(id, [](QuorbModel&) {});
}

// The constraint keeps numbers out: TowerOf("x", 5) would otherwise pick this template as the
// closer match for an int, instead of converting it to the float cost below.
template <std::invocable<TowerModel&> Init>
Ref<TowerModel> TowerOf(Text baseId, Init&& init) {
    return Make<TowerModel>(baseId, [&](TowerModel& m) {
        m.baseId = baseId;
        m.cost = 0;
        m.tiers = {0, 0, 0};
        m.radius = 5;
        init(m);
    });
}
inline Ref<TowerModel> TowerOf(Text baseId, float cost = 0) {
    return TowerOf(baseId, [&](TowerModel& m) { m.cost = cost; });
}

// A layer of a larger unit: worth 1, with these units inside.
inline Ref<QuorbModel> Layer(Text id, int layerNumber, float health, Array<Text> children,
                             const std::vector<Ref<Model>>& more = {}) {
    return Unit(id, [&](QuorbModel& m) {
        m.layerNumber = layerNumber;
        m.maxHealth = health;
        m.distributeDamageToChildren = true;
        m.behaviors = {Make<DistributeCashModel>("", [](DistributeCashModel& cash) { cash.cash = 1; }),
                       Make<SpawnChildrenModel>("", [&](SpawnChildrenModel& spawn) { spawn.children = children; })};
        // Added after the cash and the children, so the behaviours of a case come last in the
        // list.
        for (const Ref<Model>& behavior : more) m.behaviors = AddElementToArray(m.behaviors, behavior);
    });
}

inline Ref<QuorbGroupModel> Group(Text unit, int count, float start = 0, float end = 0) {  // ticks
    return Make<QuorbGroupModel>("", [&](QuorbGroupModel& m) {
        m.quorb = unit;
        m.count = count;
        m.start = start;
        m.end = end;
    });
}

// A shot that does these things.
template <std::invocable<ProjectileModel&> Init>
Ref<ProjectileModel> Shot(const std::vector<Ref<Model>>& behaviors, Init&& init) {
    return Make<ProjectileModel>("Shot", [&](ProjectileModel& m) {
        m.id = "Shot";
        m.radius = 2;
        m.behaviors = Array<Model>(static_cast<int>(behaviors.size()));
        for (std::size_t i = 0; i < behaviors.size(); ++i) m.behaviors.Set(static_cast<int>(i), behaviors[i].Get());
        // Called once the behaviours are in place and before init, which therefore finds the list
        // already built.
        m.UpdateCollisionPassList();
        init(m);
    });
}
// As with TowerOf, the constraint above lets Shot({}, 3) reach this form, with 3 as the pierce.
inline Ref<ProjectileModel> Shot(const std::vector<Ref<Model>>& behaviors = {}, float pierce = 1) {
    return Shot(behaviors, [&](ProjectileModel& m) { m.pierce = pierce; });
}

// A match with just the definitions that a case needs: one player, one straight track of 200 units unless the case says
// more.
class SmallMatch {
public:
    // The definitions stand before sim, so they are destroyed after the simulation that was built
    // from them.
    Ref<GameModel> game = Make<GameModel>("Game");
    Ref<MapModel> map =
        Make<MapModel>("Map", [](MapModel& m) { m.paths = {Track("Path", {{-100, 0, 0}, {100, 0, 0}})}; });
    std::vector<PlayerInfo> players{PlayerInfo()};
    int raceSendRoundDelay = 0;
    // Handed on by Begin, so a case that wants another seed must set it earlier.
    int seed = 1;
    Simulation sim;

    // Leaves the match unstarted, for cases that fill in the definitions step by step and call
    // Begin themselves.
    SmallMatch() = default;
    // The lines given change `game` and `map`; then the match begins.
    template <class Init>
    explicit SmallMatch(Init&& init) {
        init(*this);
        Begin();
    }
    // Starts the match from the fields as they are now. The simulation is initialised from the
    // game first, then cash and inventories are dealt out, then the map is set up, and last each
    // player gets an input and a cash manager under their own number.
    void Begin() {
        // A map without a spawner gets one that splits between its paths. Those with an entryModel
        // are left out, so units do not start on them. A spawner set by the case is kept.
        if (!map->spawner) {
            Array<Text> paths;
            for (const PathModel* path : map->paths)
                if (!path->entryModel) paths = AddElementToArray(paths, path->pathId);
            map->spawner =
                Make<PathSpawnerModel>("", [&](PathSpawnerModel& m) { m.forwardSplitter = Junction(paths); });
        }
        sim.Initialise(*game, seed, raceSendRoundDelay);
        sim.DistributeCash(players);
        sim.DistributeInventory(players);
        sim.DistributePlacementAreaInventory(players);
        sim.InitialiseMap(*map);
        for (const PlayerInfo& player : players) {
            sim.CreateInput(player.playerNumber);
            sim.CreateCashManager(player.playerNumber);
        }
    }
    // The names are updated after the list is replaced, so a later change to quorbs made directly
    // needs the same call.
    void SetUnits(Array<QuorbModel> units) {
        game->quorbs = std::move(units);
        game->UpdateQuorbNames();
    }
    // Each round is a list of groups. To be called before the match begins, and Rounds() after that.
    void SetRounds(const std::vector<std::vector<Ref<QuorbGroupModel>>>& rounds) {
        const auto set = Make<RoundSetModel>("Rounds", [&](RoundSetModel& m) {
            m.sceneName = "Rounds";
            m.rounds = Array<RoundModel>(static_cast<int>(rounds.size()));
            for (int r = 0; r < m.rounds.Length(); ++r) {
                m.rounds.Set(r, Make<RoundModel>("", [&](RoundModel& round) {
                                    // Starts as an empty array, so a round given without groups
                                    // has a list of length zero.
                                    round.groups = Array<QuorbGroupModel>(0);
                                    for (const Ref<QuorbGroupModel>& group : rounds[r])
                                        round.groups = AddElementToArray(round.groups, group);
                                }).Get());
            }
        });
        // The game finds its rounds by name, so the name stored here and the key below must agree.
        // The dictionary is replaced, which leaves this as the only set.
        game->quorbSet = set->sceneName;
        game->roundSetsByName = Dictionary<RoundSetModel>::Make();
        game->roundSetsByName.Set(set->sceneName, set.Get());
    }
    Spawner& Rounds() {
        Spawner& spawner = *sim.map->spawner;
        // The round manager is made on the first call, with both fields sharing one object; later
        // calls find it and keep its progress.
        if (!spawner.roundManager)
            spawner.baseRoundManager = spawner.roundManager = Ref<RoundManager>(new DefaultRoundManager(sim));
        return spawner;
    }
    void Run(int ticks = 1) {
        for (int i = 0; i < ticks; ++i) sim.Simulate();
    }

    // Towers of the shop, as many as one likes, and their first forms.
    void Sell(std::initializer_list<Ref<TowerModel>> towers) {
        for (const Ref<TowerModel>& tower : towers) {
            game->towers = AddElementToArray(game->towers, tower);
            game->towerSet =
                AddElementToArray(game->towerSet, Make<ShopTowerDetailsModel>("", [&](ShopTowerDetailsModel& m) {
                                      m.towerId = tower->baseId;
                                      m.towerCount = -1;
                                  }));
        }
    }
    // Asks the tower manager directly, at height 0. The default player, -1, is none of the numbers
    // that Players gives.
    Tower& Place(TowerModel& type, Vector2 at, int player = -1) {
        return sim.towerManager->CreateTower(type, {at.x, at.y, 0}, player);
    }

    // Covers all that the simulation writes into its state, so two matches can be compared by a
    // single number.
    std::uint64_t Hash() {
        MatchState state;
        sim.State(state);
        return state.Hash();
    }
    template <class T>
    std::vector<T*> All() {
        std::vector<T*> found;
        // Gathers pointers to the live objects, not copies, so a test can change them through the
        // list.
        for (T& one : sim.factory.GetUncast<T>()) found.push_back(&one);
        return found;
    }

    // Something of each shot on the map.
    template <class Value>
    auto OfShots(Value value) {
        // The list takes its element type from what value returns, so value must return a copy: a
        // vector cannot hold references.
        std::vector<decltype(value(std::declval<Projectile&>()))> values;
        for (Projectile* shot : All<Projectile>()) values.push_back(value(*shot));
        return values;
    }

    Path& PathAt(int i) { return *sim.map->pathManager->paths[i]; }
    // Looks the id up in the game's definitions, so the unit has to be in SetUnits first; it goes
    // on path 0.
    Quorb& Put(Text id, float distance) { return Put(game->GetQuorb(id), distance); }
    // Puts a unit on a path at the given distance without the spawner, so no round has to run. The
    // entity gets its transform before the unit's own behaviour.
    Quorb& Put(QuorbModel& type, float distance, int path = 0) {
        Entity& own = sim.factory.Create<Entity>();
        own.AddBehavior<TransformBehavior>();
        // The cast is unchecked and relies on a QuorbModel creating a Quorb.
        auto& unit = static_cast<Quorb&>(*own.AddBehaviorFromModel(type));
        unit.Enter(PathAt(path), PathAt(path), distance);
        return unit;
    }
    // Sets by hand what a shot needs when no weapon fires it: where and when it began, its
    // shooter, direction and target. Without a tower the shooter is null.
    Projectile& Fire(ProjectileModel& type, Vector3 from, Vector3 direction = Vector3::forward,
                     const Target& target = {}, Tower* tower = nullptr) {
        auto& shot = static_cast<Projectile&>(*sim.factory.Create<Entity>().AddBehaviorFromModel(type, true));
        shot.SetPosition(from);
        // Position, start position and emittedFrom all begin at the same point; a test that moves
        // the shot afterwards has to change each one it relies on.
        shot.SetStartPosition(from);
        shot.createdAt = sim.time.elapsed;
        shot.shooter = tower;
        shot.emittedFrom = from;
        shot.direction = direction;
        // Both rotations are derived from the direction, so the three agree at the start.
        shot.SetRotation(direction.Rotation());
        shot.EjectRotation = direction.Rotation();
        shot.SetTarget(target);
        return shot;
    }
};

}  // namespace simulation
