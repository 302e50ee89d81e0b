#include "balancing/Measures.h"

#include <cmath>
#include <functional>

#include "balancing/Bout.h"
#include "bridge/handles/TowerToSimulation.h"
#include "models/abilities/AbilityModel.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/QuorbChangeModels.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/StatBuffModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/ZoneModels.h"
#include "simulation/units/Quorb.h"

namespace balancing {
namespace {

using simulation::Quorb;

// Scarecrows, tempers and thickets take a while to get going.
constexpr int kWarmUpSeconds = 14, kMeasuredSeconds = 36;
constexpr int kStreamRate = 8;  // units a second
constexpr float kStreamOffered = kStreamRate * Arena::kHealthOfDummy;
constexpr int kSecondsBetweenBunches = 12;
constexpr float kBendBegins = Arena::kToApex - 40, kBendEnds = Arena::kToApex + 40;

// Counts the health that goes onto the road and comes off it again: what is missing, the towers have taken.
class Traffic {
public:
    explicit Traffic(Arena& arena) : arena_(arena) {}

    void Send(Text unit, float distance) { balance_ += HealthOf(arena_.Send(unit, distance)); }

    // Returns how many are left.
    int TakeOff(const std::function<bool(const Quorb&)>& leaves) {
        int left = 0;
        for (Quorb* unit : arena_.Units()) {
            if (!leaves(*unit)) {
                ++left;
                continue;
            }
            balance_ -= HealthOf(*unit);
            unit->Destroy();
        }
        return left;
    }

    double DamageASecond(const std::function<void(int tick)>& steer) {
        double before = 0;
        for (int tick = 0; tick < (kWarmUpSeconds + kMeasuredSeconds) * kTicksPerSecond; ++tick) {
            if (tick == kWarmUpSeconds * kTicksPerSecond) before = Damage();
            steer(tick);
            arena_.Run(1);
        }
        return (Damage() - before) / kMeasuredSeconds;
    }

    double Damage() const {
        double damage = balance_;
        for (const Quorb* unit : arena_.Units()) damage -= HealthOf(*unit);
        return damage;
    }

private:
    Arena& arena_;
    double balance_ = 0;
};

// They come for one second out of every `period`.
float StreamDamage(Arena& arena, Text unit, int period = 1, float end = Arena::kExit) {
    Traffic traffic(arena);
    return static_cast<float>(traffic.DamageASecond([&](int tick) {
        const bool isDue = (tick + 1) * kStreamRate / kTicksPerSecond > tick * kStreamRate / kTicksPerSecond;
        if (!isDue) return;
        if (tick / kTicksPerSecond % period == 0) traffic.Send(unit, Arena::kEntrance);
        traffic.TakeOff([&](const Quorb& walker) { return walker.distanceTraveled > end; });
    }));
}

// A tower that thins the stream out has not shown what it can do, so it gets one of harder units.
float UnlessThinned(float offered, Text armour, const std::function<float(Text unit)>& measure) {
    const float damage = measure(Arena::kDummy + armour);
    return damage < 0.6f * offered ? damage : measure(Arena::kHardDummy + armour);
}

float MeasureStream(GameModel& data, TowerModel& state, Text armour = "") {
    return UnlessThinned(kStreamOffered, armour, [&](Text unit) {
        Arena arena(data, state, Arena::Rounds::Endless);
        arena.Build(state);
        return StreamDamage(arena, unit);
    });
}

// It walks round the bend, and when it is popped or past, the next one does.
float MeasureCarrier(GameModel& data, TowerModel& state) {
    Arena arena(data, state, Arena::Rounds::Endless);
    arena.Build(state);
    Traffic traffic(arena);
    return static_cast<float>(traffic.DamageASecond([&](int) {
        const auto leaves = [](const Quorb& unit) { return !unit.HasTag("Rir") || unit.distanceTraveled > kBendEnds; };
        if (traffic.TakeOff(leaves) == 0) traffic.Send("Rir", kBendBegins);
    }));
}

// They turn back before they come near. A tower that is told where to shoot is told to shoot there, and a dart on the
// spot shows them to those that fire at what others see.
float MeasureAfar(GameModel& data, TowerModel& state) {
    constexpr float kWay = 60;
    constexpr Vector2 kThere{kWay / 2 + Arena::kEntrance - Arena::kLeg, -Arena::kBend};
    constexpr Vector2 kBesideIt{kThere.x, kThere.y - 18};
    const auto measure = [&](Text unit, bool withTower) {
        Arena arena(data, state, Arena::Rounds::Endless);
        arena.Build(*data.GetTower("DartVezado"), kBesideIt);
        if (withTower) {
            const TowerHandle tower = arena.Build(state);
            const TargetType aim = tower->TargetType();
            if (aim.actionOnCreate) arena.Match().ApplyTargetTypeData(tower->id(), aim, kThere);
        }
        return StreamDamage(arena, unit, 1, Arena::kEntrance + kWay);
    };
    return UnlessThinned(kStreamOffered, "", [&](Text unit) { return measure(unit, true) - measure(unit, false); });
}

// In a steady stream there are the more on the road, the longer each of them stays.
float MeasureHold(GameModel& data, TowerModel& state, Text unit, int ticksBetween) {
    const auto measure = [&](bool isHeld) {
        Arena arena(data, state, Arena::Rounds::Endless);
        if (isHeld) arena.Build(state);
        Traffic traffic(arena);
        double present = 0;
        traffic.DamageASecond([&](int tick) {
            if (tick % ticksBetween == 0) traffic.Send(unit, Arena::kEntrance);
            const int left =
                traffic.TakeOff([](const Quorb& walker) { return walker.distanceTraveled > Arena::kExit; });
            if (tick >= kWarmUpSeconds * kTicksPerSecond) present += left;
        });
        return present;
    };
    return static_cast<float>(measure(true) / measure(false) - 1);
}

template <class... Parts>
bool HasAny(const TowerModel& state) {
    return (state.GetDescendant<Parts>() || ...);
}

// What gives others more time, better shots, or units that take more damage.
bool Helps(const TowerModel& state) {
    return HasAny<SlowModel, SlowQuorbsZoneModel, SupportModel, AddAcidicMixtureToProjectileModel,
                  AddBerserkerBrewToProjectileModel, AddbehaviorToWeaponModel, DamageTypeTowersModel,
                  DamageUpTowersModel, HeatItUpDamageBuffModel, PierceUpTowersModel, RangeUpTowersModel,
                  SpeedUpTowersModel, DamageTypeImunityModel>(state);
}

// What lets others see or hurt units that they could not.
bool LaysBare(const TowerModel& state) {
    return HasAny<IgnoreDmgImmunityModel, ModifyQuorbImmunityModel, RemoveDamageTypeModifierModel,
                  RemoveQuorbModifiersModel>(state);
}

// In bunches, since a slow is worth nothing to towers that always have a target.
float MeasureHelp(GameModel& data, TowerModel& state) {
    const auto measure = [&](bool isHelped) {
        Arena arena(data, state, Arena::Rounds::Endless);
        for (const Vector2 at : Arena::kNeighbours) arena.Build(*data.GetTower("DartVezado", 2, 2, 0), at);
        if (isHelped) arena.Build(state);
        return StreamDamage(arena, Arena::kDummy, kSecondsBetweenBunches);
    };
    return measure(true) - measure(false);
}

// What it adds to four grown darts, which see neither Camo nor hurt Lead.
float MeasureSupport(GameModel& data, TowerModel& state, Text armour = "") {
    const auto measure = [&](bool hasDarts, bool isHelped) {
        Arena arena(data, state, Arena::Rounds::Endless);
        if (isHelped) arena.Build(state);
        if (hasDarts)
            for (const Vector2 at : Arena::kNeighbours) arena.Build(*data.GetTower("DartVezado", 0, 4, 0), at);
        return StreamDamage(arena, Arena::kHardDummy + armour);
    };
    return measure(true, true) - measure(true, false) - measure(false, true);
}

}  // namespace

Power MeasurePower(GameModel& data, TowerModel& state) {
    return {.stream = MeasureStream(data, state),
            .carrier = MeasureCarrier(data, state),
            .help = Helps(state) ? MeasureHelp(data, state) : 0};
}

float MeasureAmbush(GameModel& data, TowerModel& state) {
    constexpr int kSecondsOfRest = 60, kSeconds = 20, kUnits = 24, kTicksBetween = 5;
    return UnlessThinned(kUnits * Arena::kHealthOfDummy / kSeconds, "", [&](Text unit) {
        Arena arena(data, state, Arena::Rounds::Endless);
        arena.Build(state);
        arena.Run(kSecondsOfRest * kTicksPerSecond);
        Traffic traffic(arena);
        for (int tick = 0; tick < kSeconds * kTicksPerSecond; ++tick) {
            if (tick % kTicksBetween == 0 && tick < kUnits * kTicksBetween) traffic.Send(unit, Arena::kEntrance);
            traffic.TakeOff([](const Quorb& walker) { return walker.distanceTraveled > Arena::kExit; });
            arena.Run(1);
        }
        return static_cast<float>(traffic.Damage() / kSeconds);
    });
}

// A base tower does so much damage a second for its price, and what is spent on it pays a little better than that.
constexpr float kPowerPerCash = 0.012f, kReturnOnUpgrades = 1.1f;

float PlannedPower(const GameModel& data, const TowerModel& state) {
    const float growth = WorthOf(data, state) / state.cost;
    return kPowerPerCash * state.cost * (state.IsHero() ? growth : std::pow(growth, kReturnOnUpgrades));
}

float PlannedUse(const GameModel& data, const TowerModel& state, Use use) {
    if (use == Use::Hold || use == Use::HoldCarriers) return 1;
    if (use == Use::Income || use == Use::IdleIncome) return WorthOf(data, state) / kRoundsToPayBack;
    return PlannedPower(data, state);
}

bool MayEarnCash(const TowerModel& state) {
    return state.GetDescendant<CashModel>() || state.GetDescendant<PerRoundCashBonusTowerModel>();
}

Profile MeasureProfile(GameModel& data, TowerModel& state) {
    std::vector<Text> abilities;
    for (const AbilityModel& ability : state.GetDescendants<AbilityModel>()) abilities.push_back(ability.displayName);
    const Bout without = Bout::Play(data, state, Bout::Subject::Absent);
    const Bout with = Bout::Play(data, state, Bout::Subject::Present, abilities);
    const auto support = [&](Text armour) {
        return Helps(state) || (armour != "" && LaysBare(state)) ? MeasureSupport(data, state, armour) : 0;
    };
    Profile profile{};
    const auto of = [&](Use use) -> float& { return profile[static_cast<std::size_t>(use)]; };
    of(Use::Crowd) = MeasureStream(data, state);
    of(Use::Carrier) = MeasureCarrier(data, state);
    of(Use::Ambush) = MeasureAmbush(data, state);
    of(Use::Afar) = MeasureAfar(data, state);
    of(Use::Camo) = MeasureStream(data, state, Arena::kCamo);
    of(Use::Lead) = MeasureStream(data, state, Arena::kLead);
    of(Use::Purple) = MeasureStream(data, state, Arena::kPurple);
    of(Use::Rounds) = (without.leaked - with.leaked) / without.seconds;
    of(Use::Help) = support("");
    of(Use::HelpWithCamo) = support(Arena::kCamo);
    of(Use::HelpWithLead) = support(Arena::kLead);
    of(Use::Hold) = MeasureHold(data, state, Arena::kWalker, kTicksPerSecond / 4);
    of(Use::HoldCarriers) = MeasureHold(data, state, Arena::kLargeWalker, 2 * kTicksPerSecond);
    of(Use::Income) = (with.cash - without.cash) / Bout::kRounds;
    of(Use::IdleIncome) = MayEarnCash(state) ? MeasureIncome(data, state, false) : 0;
    return profile;
}

float MeasureIncome(GameModel& data, TowerModel& state, bool isAttended) {
    constexpr int kRounds = 4;
    const auto measure = [&](bool withTower) {
        Arena arena(data, state, Arena::Rounds::Played);
        const TowerHandle tower = withTower ? arena.Build(state) : nullptr;
        if (isAttended) arena.Attend();
        const double before = arena.Match().GetCash();
        arena.PlayRounds(1, kRounds, [&] {
            for (Quorb* unit : arena.Units()) unit->Destroy();  // pops are not the tower's income
        });
        if (tower && !isAttended) tower->CollectFromBank();
        return arena.Match().GetCash() - before;
    };
    return static_cast<float>((measure(true) - measure(false)) / kRounds);
}

}  // namespace balancing
