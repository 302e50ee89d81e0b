#include <algorithm>

#include "authoring/DeepCompare.h"
#include "designer/Session.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "util/TextFormat.h"

// Whoever pays for an upgrade gets something for it. `balance` tells whether it is enough.
namespace designer {
namespace {

constexpr std::string_view kMoreIsBetter[] = {"damage", "pierce", "range", "speed", "lifespan", "lifespanFrames"};
constexpr std::string_view kLessIsBetter[] = {"rate", "rateFrames", "cooldown", "cooldownFrames"};

bool IsLoss(const DeepCompare::Difference& difference) {
    const std::string_view field = std::string_view(difference.path).substr(difference.path.rfind('.') + 1);
    const auto before = ParseNumber<double>(difference.a), after = ParseNumber<double>(difference.b);
    if (!before || !after) return false;
    return *after < *before ? std::ranges::count(kMoreIsBetter, field) > 0
                            : std::ranges::count(kLessIsBetter, field) > 0;
}

const char* WhatIsWrong(const TowerModel& from, const TowerModel& to) {
    int changes = 0, losses = 0;
    VisitDifferencesInPlay(from, to, [&](const DeepCompare::Difference& difference) {
        ++changes;
        losses += IsLoss(difference);
        return changes == losses;
    });
    return changes == 0        ? "this upgrade changes nothing"
           : changes == losses ? "this upgrade makes the tower worse"
                               : nullptr;
}

}  // namespace

void CheckUpgrades(Session& session) {
    if (!session.game || !session.faults.refused.IsEmpty()) return;  // those may be why
    for (const TowerModel* from : session.game->towers) {
        for (const UpgradePathModel* step : from->upgrades) {
            const char* wrong = WhatIsWrong(*from, *session.game->GetTowerWithName(step->tower));
            const CascadingItem* upgrade = wrong ? session.Find("Upgrade", step->upgrade) : nullptr;
            if (upgrade) session.faults.Refuse(upgrade->place, wrong, step->tower);
        }
    }
}

}  // namespace designer
