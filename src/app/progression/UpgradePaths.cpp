/*
 * Walks a tower's upgrade paths through the game data by following, from each form, the offer on
 * the wanted path to the form it leads to.
 */
#include "app/progression/UpgradePaths.h"

#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"

namespace app {
namespace {

const models::UpgradePathModel* FindOffer(const models::GameModel& game, const models::TowerModel& form, int path) {
    for (const models::UpgradePathModel* offer : form.upgrades) {
        // The name is tested first, so that a blank offer is never looked up.
        if (!offer->upgrade.IsNullOrEmpty() && game.GetUpgrade(offer->upgrade).path == path) return offer;
    }
    return nullptr;
}

}  // namespace

models::UpgradeModel* NextOnPath(const models::GameModel& game, const models::TowerModel& form, int path) {
    const models::UpgradePathModel* offer = FindOffer(game, form, path);
    return offer ? &game.GetUpgrade(offer->upgrade) : nullptr;
}

std::vector<UpgradeStep> StepsOfPath(const models::GameModel& game, Text towerId, int path) {
    std::vector<UpgradeStep> steps;
    const models::TowerModel* form = game.GetTowerFromId(towerId);
    while (form && std::ssize(steps) < util::Constants::tierCount) {
        const models::UpgradePathModel* offer = FindOffer(game, *form, path);
        // Each offer is sought in the form that the last step led to, so the chain ends early when
        // there is no offer or no such form. Where two tiers are linked, the third search finds
        // none and two steps come back.
        form = offer ? game.GetTowerFromId(offer->tower) : nullptr;
        if (form) steps.push_back({game.GetUpgrade(offer->upgrade), *form});
    }
    return steps;
}

bool IsNewToUnlock(Text towerId, const models::UpgradeModel* next) {
    return next && CurrentPlayer().CanAcquireUpgrade(towerId, next->xpCost) &&
           !CurrentPlayer().HasSeenUpgrade(next->name);
}

}  // namespace app
