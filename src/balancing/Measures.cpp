#include "balancing/Measures.h"

#include <cmath>
#include <functional>

#include "bridge/handles/TowerToSimulation.h"
#include "models/projectiles/SlowModels.h"
#include "models/projectiles/ThrownBuffModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerLifeModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/FiringModels.h"
#include "simulation/units/Quorb.h"

namespace balancing {
namespace {

using simulation::Quorb;

// Scarecrows, tempers and thickets take a while to get going.
constexpr int kWarmUpSeconds = 14, kMeasuredSeconds = 36;
constexpr int kStreamRate = 8;  // units a second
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

private:
    double Damage() const {
        double damage = balance_;
        for (const Quorb* unit : arena_.Units()) damage -= HealthOf(*unit);
        return damage;
    }

    Arena& arena_;
    double balance_ = 0;
};

// They come for one second out of every `period`.
float StreamDamage(Arena& arena, Text unit, int period = 1) {
    Traffic traffic(arena);
    return static_cast<float>(traffic.DamageASecond([&](int tick) {
        const bool isDue = (tick + 1) * kStreamRate / kTicksPerSecond > tick * kStreamRate / kTicksPerSecond;
        if (!isDue) return;
        if (tick / kTicksPerSecond % period == 0) traffic.Send(unit, Arena::kEntrance);
        traffic.TakeOff([](const Quorb& walker) { return walker.distanceTraveled > Arena::kExit; });
    }));
}

float MeasureStream(GameModel& data, TowerModel& state) {
    const auto measure = [&](Text unit) {
        Arena arena(data, state, Arena::Rounds::Endless);
        arena.Build(state);
        return StreamDamage(arena, unit);
    };
    // A tower that thins the stream out has not shown what it can do.
    const float damage = measure(Arena::kDummy), offered = kStreamRate * data.GetQuorb(Arena::kDummy).maxHealth;
    return damage < 0.6f * offered ? damage : measure(Arena::kHardDummy);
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

bool Helps(const TowerModel& state) {
    return state.GetDescendant<SupportModel>() || state.GetDescendant<SlowModel>() ||
           state.GetDescendant<SlowQuorbsZoneModel>() || state.GetDescendant<AddAcidicMixtureToProjectileModel>();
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

}  // namespace

Power MeasurePower(GameModel& data, TowerModel& state) {
    return {.stream = MeasureStream(data, state),
            .carrier = MeasureCarrier(data, state),
            .help = Helps(state) ? MeasureHelp(data, state) : 0};
}

// A base tower does so much damage a second for its price, and what is spent on it pays a little better than that.
float PlannedPower(const GameModel& data, const TowerModel& state) {
    constexpr float kPowerPerCash = 0.012f, kReturnOnUpgrades = 1.1f;
    const float growth = WorthOf(data, state) / state.cost;
    return kPowerPerCash * state.cost * (state.IsHero() ? growth : std::pow(growth, kReturnOnUpgrades));
}

bool EarnsCash(const TowerModel& state) {
    return state.GetDescendant<EmissionsPerRoundFilterModel>() || state.GetDescendant<PerRoundCashBonusTowerModel>();
}

float MeasureIncome(GameModel& data, TowerModel& state) {
    constexpr int kRounds = 4;
    const auto measure = [&](bool withTower) {
        Arena arena(data, state, Arena::Rounds::Played);
        if (withTower) arena.Build(state);
        arena.Attend();
        const double before = arena.Match().GetCash();
        arena.PlayRounds(1, kRounds, [&] {
            for (Quorb* unit : arena.Units()) unit->Destroy();  // pops are not the tower's income
        });
        return arena.Match().GetCash() - before;
    };
    return static_cast<float>((measure(true) - measure(false)) / kRounds);
}

}  // namespace balancing
