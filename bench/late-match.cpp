// The heaviest moment of a long match, always the same, so that its figures compare: 1,500 units, a tenth of them of
// the large class, each with a dozen objects; 3,000 shots; 100 towers with 60 objects each; in every tick 200 to 300
// hits, 50 pops and 600 births. Fast forward runs three ticks in a frame of 16.7 ms and leaves room for drawing: a tick
// must stay below 3 ms.
//
// Prints what a tick costs at half, full and double the load, or with the argument "plain" or "lively" where the time
// goes. In those rows units and shots crawl; in the row "lively" they have their usual speeds, shots home and slow, and
// every tower supports its neighbours in two ways. That must stay below 2 ms, the plain full load below 1 ms. The exit
// status is 1 when steady ticks allocate; times are only told, since they depend on the machine.
#include <cmath>
#include <cstdlib>

#include "Profile.h"
#include "models/attacks/AttackBehaviorModels.h"
#include "models/attacks/TargetSupplierModels.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/filters/FilterModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/towers/SupportModels.h"
#include "models/weapons/WeaponModel.h"
#include "simulation/SmallMatch.h"
#include "simulation/objects/MatchState.h"
#include "simulation/projectiles/Projectile.h"
#include "simulation/units/QuorbManager.h"
#include "simulation/units/Spawner.h"

namespace simulation {
namespace {

// Builds a match out of models made in code, holds it at a steady load and measures its ticks.
// LateMatch lays the track, fills it with units and sets up the towers, then ticks until the
// numbers have settled. Each tick first puts back the units that were popped or have leaked, then
// runs the simulation, so the load stays the same however long the measuring goes on. Measure
// reads clock and allocation counter around these ticks; PrintCosts does so for a new match in
// each row, PrintProfile for a single one with a profiler running.
constexpr int kUnits = 1500, kTowers = 100;

// ---- what is on the field -------------------------------------------------------------------------------------------

Array<Model> List(std::initializer_list<Model*> models) {
    Array<Model> list(0);
    for (Model* model : models) list = AddElementToArray(list, model);
    return list;
}
template <class T, class Init>
Model* New(Init&& init) {
    // Each kind of model and initialiser has its own list here, which lives until the program
    // ends. It owns a reference to every model made, so the raw pointer handed back stays valid
    // although no caller takes ownership. When the vector grows, only the references move, not the
    // models.
    static std::vector<Ref<Model>> kept;
    kept.push_back(Ref<Model>(Make<T>("", init).Get()));
    return kept.back().Get();
}
template <class T>
Model* New() {
    return New<T>([](T&) {});
}

// A layer of a unit: a dozen objects with the entity, its place and the unit itself.
Ref<QuorbModel> Layer(Text id, int rank, float health, Text child, float speed) {
    return Unit(id, [&](QuorbModel& m) {
        m.layerNumber = rank;
        m.danger = static_cast<float>(rank);
        m.maxHealth = health;
        // The comparison comes first, so both flags are true for "Large" alone. LateMatch counts
        // its large units by isRozu, so the flag has to stay tied to that id.
        m.isRozu = m.rotateToFollowPath = id == "Large";
        m.radius = m.isRozu ? 12 : 5;
        m.SetSpeed(speed);
        m.behaviors = List({
            New<DisplayModel>([&](auto& d) { d.display = id; }),
            New<DistributeCashModel>([](auto& d) { d.cash = 1; }),
            New<SpawnChildrenModel>([&](auto& d) {
                // "Large" and "One" come with a null child and get no children here: a pop of
                // either takes the unit off the field, and Fill puts in a new one.
                if (child) d.children = {child};
            }),
            New<PopEffectModel>([](auto& d) { d.displayAssetId = "Pop"; }),
            New<CreateSoundOnDamageQuorbModel>(),
            New<MutationImunityDef>([](auto& d) {
                d.mutationIds = {"Freeze"};
                d.effectScale = d.durationScale = 1;
            }),
            New<GrowModel>([](auto& d) {
                d.rate = 3;
                d.growToId = "";
            }),
            New<GiveLifeModel>(),
            New<EffectOnPopModel>([](auto& d) {
                d.effect = Make<EffectModel>("", [](auto& effect) {
                    effect.assetId = "Splash";
                    effect.lifespan = 0.3f;
                });
            }),
        });
    });
}

Ref<ProjectileModel> Shot(bool isLively) {
    return Make<ProjectileModel>("", [&](ProjectileModel& m) {
        m.id = "Shot";
        m.pierce = 6;
        m.ignorePierceExhaustion = true;  // flies on until its time is over
        m.radius = 4;
        m.behaviors = List({
            New<TravelStraitModel>([&](auto& travel) {
                travel.speed = isLively ? 100 : 3;
                travel.lifespan = 1;
            }),
            New<DamageModel>([](auto& damage) {
                damage.damage = 1;
                damage.damageTypes = {"Sharp"};
            }),
            New<ProjectileFilterModel>([](auto& filter) {
                filter.filters = {
                    Ref<FilterModel>(Make<FilterInvisibleModel>("", [](auto& f) { f.isActive = true; }).Get())};
            }),
        });
        if (isLively) {
            const auto homing = New<TrackTargetModel>([](auto& homing) {
                homing.distance = 40;
                homing.trackNewTargets = true;
                homing.maxSeekAngle = 270;
                homing.turnRate = 360;
            });
            const auto slow = New<SlowModel>([](auto& slow) {
                slow.mutationId = "Slow";
                slow.multiplier = 0.5f;
                slow.isUnique = true;
                slow.layers = 2;
                slow.SetLifespan(1);
            });
            m.behaviors = CombineArrays(m.behaviors, {homing, slow});
        }
        m.UpdateCollisionPassList();
    });
}

Model* Attack(const Ref<ProjectileModel>& shot, int weapons) {
    return New<AttackModel>([&](AttackModel& m) {
        m.range = 45;
        m.weapons = Array<WeaponModel>(weapons);
        for (int i = 0; i < weapons; ++i) {
            m.weapons.Set(i, Make<WeaponModel>("", [&](WeaponModel& weapon) {
                                 weapon.rate = 1;
                                 weapon.animationOffset = 0;
                                 weapon.emission = Ref<EmissionModel>(Make<ArcEmissionModel>("", [](auto& arc) {
                                                                          arc.angle = 360;
                                                                          // Makes the 3,000 shots of the plain full load: 100
                                                                          // towers with 5 weapons each fire 6 shots at a rate
                                                                          // of 1, and a shot has a lifespan of 1. Changing one
                                                                          // of these numbers changes the load.
                                                                          arc.Count = 6;
                                                                      }).Get());
                                 weapon.projectile = shot;
                             }).Get());
        }
        m.behaviors = List({
            New<RotateToTargetModel>(),
            New<AttackFilterModel>([](auto& filter) {
                filter.filters = {
                    Ref<FilterModel>(Make<FilterInvisibleModel>("", [](auto& f) { f.isActive = true; }).Get())};
            }),
            New<TargetFirstModel>([](auto& t) { t.isSelectable = true; }),
            New<TargetLastModel>([](auto& t) { t.isSelectable = true; }),
            New<TargetCloseModel>([](auto& t) { t.isSelectable = true; }),
            New<TargetStrongModel>([](auto& t) { t.isSelectable = true; }),
        });
    });
}

Ref<TowerModel> Battery(bool isLively) {
    const Ref<ProjectileModel> shot = Shot(isLively);
    return TowerOf("Battery", [&](TowerModel& m) {
        m.range = 45;
        m.behaviors = List({
            New<DisplayModel>([](auto& display) { display.display = "Battery"; }),
            Attack(shot, 1),
            Attack(shot, 1),
            Attack(shot, 1),
            Attack(shot, 2),
        });
        if (!isLively) return;
        const auto rate = New<RateSupportModel>([](auto& support) {
            support.multiplier = 0.9f;
            support.mutatorId = "Rate";
            support.isUnique = true;
        });
        const auto pierce = New<PierceSupportModel>([](auto& support) {
            support.pierce = 1;
            support.mutatorId = "Pierce";
            support.isUnique = true;
        });
        m.behaviors = CombineArrays(m.behaviors, {rate, pierce});
    });
}

// Up and down the whole field, in twelve columns.
constexpr int kColumns = 12;
constexpr float kColumnLength = 212, kColumnGap = 24;
// 12 * 236 - 48 = 2784, while the way along the points of a path is 12 * 212 + 11 * 24 = 2808.
// Fill draws its distances below this, so a new unit has at least one gap of 24 to go before the
// end.
constexpr float kTrackLength = kColumns * (kColumnLength + kColumnGap) - 2 * kColumnGap;

// Each column starts at the height where the one before ended, so the way between them is level:
// even columns run from -106 to 106, odd ones from 106 to -106.
Ref<PathModel> Winding(Text name, float shift) {
    std::vector<Vector3> points;
    for (int column = 0; column < kColumns; ++column) {
        // With a shift of 6 the columns stand at -138, -114 and so on to 126, with a shift of 18
        // at -126 to 138: the two paths run side by side, 12 apart.
        const float x = (static_cast<float>(column) - kColumns / 2) * kColumnGap + shift,
                    end = column % 2 ? -kColumnLength / 2 : kColumnLength / 2;
        points.push_back({x, -end, 0});
        points.push_back({x, end, 0});
    }
    return Track(name, points);
}

// A match that refills itself. Between ticks large_ must equal the number of large units on the
// field: Fill raises it, and the handlers of pops and leaks lower it. The constructor does the
// whole warm-up, so a new object is ready to be measured.
class LateMatch {
public:
    // Rounds down: half load gives 750 units and 50 towers. The load must leave at least one unit,
    // since objectsOfUnit is divided by this number.
    LateMatch(double load, bool isLively) : units_(static_cast<int>(kUnits * load)) {
        match.map->paths = {Winding("one", 6), Winding("two", 18)};
        const float speed = isLively ? 50 : 3;
        // The chain from "Six" down to "One" takes 3 + 2 + 3 + 2 + 3 + 2 = 15 damage, one layer
        // after the other. "Large" stands alone with a million health.
        match.SetUnits({Layer("Large", 7, 1e6f, nullptr, speed), Layer("Six", 6, 3, "Five", speed),
                        Layer("Five", 5, 2, "Four", speed), Layer("Four", 4, 3, "Three", speed),
                        Layer("Three", 3, 2, "Two", speed), Layer("Two", 2, 3, "One", speed),
                        Layer("One", 1, 2, nullptr, speed)});
        match.Begin();
        match.sim.SandboxModifyHealth(1e9f);
        ++match.sim.immunity;
        match.sim.map->spawner->SetSandbox(true);
        // Attached before the first Fill, so that no pop or leak escapes large_. The handlers keep
        // a pointer to this object, which therefore must stay where it was built.
        match.sim.quorbManager->OnQuorbDegrade.Add<&LateMatch::OnPop>(this);
        match.sim.quorbManager->OnQuorbLeaked.Add<&LateMatch::OnLeak>(this);
        const int before = LiveObjects();
        Fill();
        objectsOfUnit = (LiveObjects() - before) / units_;

        const Ref<TowerModel> battery = Battery(isLively);
        const int towers = static_cast<int>(kTowers * load);
        for (int i = 0; i < towers;
             ++i) {  // evenly over the field, and one after the other, so that they don't fire all at once
            // Steps by the golden ratio and keeps the fraction, which spreads any number of towers
            // evenly across: x is -140 for the first, 33 for the second and -74 for the third,
            // while y climbs in equal steps from near -108 to near 108.
            const float turn = static_cast<float>(i) * 0.618034f;
            const Vector2 at{(turn - std::floor(turn)) * 280 - 140,
                             (static_cast<float>(i) + 0.5f) / static_cast<float>(towers) * 216 - 108};
            const int withoutIt = LiveObjects();
            match.Place(*battery, at);
            // Taken before the tick, whose shots would count as well. Each tower overwrites the
            // figure, so that of the last one remains.
            objectsOfTower = LiveObjects() - withoutIt;
            Tick();
        }
        for (int i = 0; i < 3000; ++i) Tick();  // until nothing grows any more
    }

    void Tick() {
        Fill();
        match.Run();
    }

    int Shots() { return match.sim.factory.GetCount<Projectile>(); }
    int LiveObjects() {
        int count = 0;
        for (const Pool* pool : match.sim.factory.Pools()) {
            for (const RootObject* object : pool->Up()) count += !object->IsDestroyed();
        }
        return count;
    }

    SmallMatch match;
    int objectsOfTower = 0, objectsOfUnit = 0;
    long pops = 0, unitsBorn = 0;
    long Hits() {  // each does one damage
        long damage = 0;
        for (Tower& tower : match.sim.factory.GetUncast<Tower>()) damage += tower.damageDealt;
        return damage;
    }

private:
    // What is gone comes back somewhere.
    void Fill() {
        for (int i = match.sim.factory.GetCount<Quorb>(); i < units_; ++i) {
            ++unitsBorn;
            // At full load the first 150 of 1,500 are large and the other 1,350 are "Six". Later a
            // large unit is put in only after one has gone, which keeps their share at a tenth.
            const bool isLarge = large_ < units_ / 10;
            large_ += isLarge;
            const float distance = static_cast<float>(random_.NextDouble()) * kTrackLength;
            match.Put(match.game->GetQuorb(isLarge ? "Large" : "Six"), distance, i % 2);
        }
    }
    void OnPop(Quorb& unit, Tower*) {
        pops += unit.damageResult.numOfDegrades;
        large_ -= unit.Definition().isRozu;
    }

    // A unit that leaks leaves without a pop. If it weren't taken off here, large_ would stay too
    // high and Fill would put a "Six" in its place.
    void OnLeak(Quorb& unit) { large_ -= unit.Definition().isRozu; }

    int units_;
    int large_ = 0;
    // The fixed seed gives every run the same row of distances.
    MatchRandom random_{1};
};

// ---- the figures ----------------------------------------------------------------------------------------------------

struct Cost {
    double milliseconds, worst;
    double allocations;
    int allocatingTicks;
};

using bench::allocations;
using bench::Milliseconds;
using bench::Profile;

// The number of ticks has to be above zero, as the means divide by it. Three allocations in a
// single tick out of 600 give allocations of 0.005 and one allocating tick.
Cost Measure(LateMatch& late, int ticks) {
    Cost cost{};
    const long allocationsBefore = allocations;
    for (int i = 0; i < ticks; ++i) {
        const double start = Milliseconds();
        const long beforeTick = allocations;
        late.Tick();
        cost.allocatingTicks += allocations > beforeTick;
        const double time = Milliseconds() - start;
        cost.milliseconds += time / ticks;
        cost.worst = std::max(cost.worst, time);
    }
    cost.allocations = static_cast<double>(allocations - allocationsBefore) / ticks;
    return cost;
}

constexpr int kTicks = 600;

// False if more than one tick in a hundred allocates: a pool that is fuller than ever is rarer than that.
bool PrintCosts() {
    bool isSteady = true;
    fmt::print(
        "  load   ms a tick   worst   ticks in real time   allocating ticks   units   shots   hits   pops   births\n");
    for (const auto [load, isLively] : {std::pair(0.5, false), {1, false}, {2, false}, {1, true}}) {
        LateMatch late(load, isLively);
        Simulation& sim = late.match.sim;
        // The constructor has counted its own warm-up in these; only the measured ticks shall
        // count.
        late.pops = late.unitsBorn = 0;
        const long hitsBefore = late.Hits();
        const int idsBefore = sim.idNext;
        const Cost cost = Measure(late, kTicks);
        // If 400,000 ids were taken, 30,000 of them for popped layers and 5,000 for refilled
        // units, 365,000 are left, which prints as 608 births a tick.
        const long births = sim.idNext - idsBefore - late.pops - late.unitsBorn;  // each new layer takes an id too
        fmt::print("{:>6}   {:>9.3f}   {:>5.2f}   {:>18.1f}   {:>16}   {:>5}   {:>5}   {:>4}   {:>4}   {:>6}\n",
                   isLively ? "lively" : fmt::format("{}", load), cost.milliseconds, cost.worst,
                   1000 / 60.0 / cost.milliseconds, cost.allocatingTicks, sim.factory.GetCount<Quorb>(), late.Shots(),
                   (late.Hits() - hitsBefore) / kTicks, late.pops / kTicks, births / kTicks);
        // Six ticks out of 600 may allocate. A row above that makes the result false for good, but
        // the rows after it are still printed.
        isSteady &= cost.allocatingTicks <= kTicks / 100;
        if (load != 1 || isLively) continue;
        fmt::print("       {} objects a tower, {} a unit\n", late.objectsOfTower, late.objectsOfUnit);
    }
    return isSteady;
}

void PrintProfile(bool isLively) {
    LateMatch late(1, isLively);
    Profile profile;
    profile.Start();
    const Cost cost = Measure(late, 5 * kTicks);
    profile.Stop();
    // Taken before the second run below, since more ticks change the state. Two fingerprints
    // compare only after the same number of ticks with the same argument.
    MatchState state;  // what only saves time leaves it as it was
    late.match.sim.State(state);
    fmt::print("{:.3f} ms a tick, {:.2f} allocations, fingerprint {:016x}\n", cost.milliseconds, cost.allocations,
               state.Hash());
    Profile::Print("by step of the tick", profile.CalledFrom("Simulation::Simulate"), cost.milliseconds, "ms");
    Profile::Print("by class", profile.CalledFrom("ProcessList::Run"), cost.milliseconds, "ms");
    Profile::Print("by function, without what it calls", profile.CalledFrom(""), cost.milliseconds, "ms");

    Profile allocating;
    allocating.StartOnAllocations();
    const Cost later = Measure(late, kTicks);
    allocating.Stop();
    Profile::Print("allocations, after that", allocating.Origins(), later.allocations, "a tick");
}

}  // namespace
}  // namespace simulation

int main(int count, char** arguments) {
    if (count == 1) return simulation::PrintCosts() ? 0 : 1;
    // Any argument other than "lively" gives the plain profile, and the exit status is then 0.
    simulation::PrintProfile(arguments[1] == std::string_view("lively"));
}
