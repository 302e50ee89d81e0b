#include "balancing/Measures.h"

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
constexpr float kEntrance = 22, kExit = Arena::kLength - 32;  // just inside the map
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
    static double HealthOf(const Quorb& unit) {
        return static_cast<double>(static_cast<float>(unit.GetEffectiveHealth()) - unit.quorbModel->maxHealth +
                                   unit.health);
    }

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
        if (tick / kTicksPerSecond % period == 0) traffic.Send(unit, kEntrance);
        traffic.TakeOff([](const Quorb& walker) { return walker.distanceTraveled > kExit; });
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

double CashFromRounds(Arena& arena, int rounds) {
    constexpr int kTicksAfterRound = 3 * kTicksPerSecond;
    bridge::VistaToSimulation& match = arena.Match();
    const double before = match.GetCash();
    for (int round = 0; round < rounds; ++round) {
        match.StartRound();
        for (int idle = 0; idle < kTicksAfterRound; idle += !match.AreRoundsActive()) {
            for (Quorb* unit : arena.Units()) unit->Destroy();  // pops are not the tower's income
            arena.PickUpDrops();
            arena.Run(1);
        }
    }
    match.CollectFromAllBanks();
    arena.Run(1);
    return match.GetCash() - before;
}

}  // namespace

Power MeasurePower(GameModel& data, TowerModel& state) {
    return {.stream = MeasureStream(data, state),
            .carrier = MeasureCarrier(data, state),
            .help = Helps(state) ? MeasureHelp(data, state) : 0};
}

bool EarnsCash(const TowerModel& state) {
    return state.GetDescendant<EmissionsPerRoundFilterModel>() || state.GetDescendant<PerRoundCashBonusTowerModel>();
}

float MeasureIncome(GameModel& data, TowerModel& state) {
    constexpr int kRounds = 4;
    const auto measure = [&](bool withTower) {
        Arena arena(data, state, Arena::Rounds::Played);
        if (withTower) arena.Build(state);
        return CashFromRounds(arena, kRounds);
    };
    return static_cast<float>((measure(true) - measure(false)) / kRounds);
}

}  // namespace balancing
