#include "headless/BestSpot.h"

#include <algorithm>

#include "bridge/VistaToSimulation.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "simulation/track/Map.h"
#include "simulation/track/Path.h"
#include "simulation/track/PathManager.h"

namespace headless {
namespace {

using namespace simulation;

constexpr int kHalfWidth = 144, kHalfHeight = 108, kGrid = 3;
constexpr float kEyeHeight = 7;
constexpr float kRangeOfGlobalTowers = 60;  // they still need to see the road, and aircraft circle their pad
constexpr float kShareOfEachGuard = 0.3f;   // for each tower that already sees the road, it counts less
constexpr float kNear = 34, kSplash = 22;

struct Stretch {
    Vector3 point;
    float worth;
};

float RangeOf(const models::TowerModel& tower) {
    return ReachesTheWholeMap(tower) ? kRangeOfGlobalTowers : tower.range;
}

std::vector<Stretch> RoadOf(const bridge::VistaToSimulation& match) {
    const std::vector<bridge::TowerHandle> towers = match.GetAllTowers();
    std::vector<Stretch> road;
    for (const Ref<Path>& path : match.GetSim().map->pathManager->paths) {
        for (const PathSegment& segment : path->segments) {
            if (!path->isActive || segment.quorbsInvulnerable || !Map::IsPointOnMap(segment.point)) continue;
            const auto guards = std::ranges::count_if(towers, [&](const bridge::TowerHandle& tower) {
                return segment.IsInRange(tower->GetSimPosition().ToVector2(), tower->Def()->range);
            });
            road.push_back({segment.point, 1 / (1 + kShareOfEachGuard * static_cast<float>(guards))});
        }
    }
    return road;
}

// Without a map, as if nothing stood in the line of sight.
float WorthOf(Vector2 at, float range, const std::vector<Stretch>& road, const Map* map = nullptr) {
    const Vector3 eye{at.x, at.y, map ? map->GetTerainHeight(at) + kEyeHeight : 0};
    float worth = 0;
    for (const Stretch& stretch : road)
        if (stretch.point.DistanceSquared2(at) < range * range && (!map || map->IsTargetLineClear(eye, stretch.point)))
            worth += stretch.worth;
    return worth;
}

bool IsFarm(const models::TowerModel& tower) {
    return tower.GetDescendant<models::CashModel>() && !tower.GetDescendant<models::DamageModel>();
}

}  // namespace

// What shoots over everything, mortar and aircraft, also reaches far beyond the range that it shows.
bool ReachesTheWholeMap(const models::TowerModel& tower) { return tower.isGlobalRange || tower.ignoreBlockers; }

std::optional<Vector2> FindBestSpot(const bridge::VistaToSimulation& match, models::TowerModel& tower,
                                    std::optional<Vector2> neighbour) {
    const std::vector<Stretch> road = RoadOf(match);
    const float range = RangeOf(tower);
    const bool isFarm = IsFarm(tower);
    std::optional<Vector2> best;
    float mostWorth = 0;
    for (int y = -kHalfHeight; y <= kHalfHeight; y += kGrid) {
        for (int x = -kHalfWidth; x <= kHalfWidth; x += kGrid) {
            const Vector2 at{static_cast<float>(x), static_cast<float>(y)};
            if (neighbour && at.Distance(*neighbour) > kNear) continue;
            // It takes long to check the lines of sight, and they can only lower the worth. So they come last.
            float worth = isFarm ? 1 / (1 + WorthOf(at, kRangeOfGlobalTowers, road)) : WorthOf(at, range, road);
            if (worth <= mostWorth || !match.CanPlaceTowerAt(at.x, at.y, tower)) continue;
            if (!isFarm) worth = WorthOf(at, range, road, &*match.GetSim().map);
            if (worth <= mostWorth) continue;
            best = at;
            mostWorth = worth;
        }
    }
    return best;
}

Vector2 FindBusiestRoad(const bridge::VistaToSimulation& match) {
    const std::vector<Stretch> road = RoadOf(match);
    const auto traffic = [&](const Stretch& stretch) { return WorthOf(stretch.point.ToVector2(), kSplash, road); };
    return road.empty() ? Vector2{} : std::ranges::max(road, {}, traffic).point.ToVector2();
}

}  // namespace headless
