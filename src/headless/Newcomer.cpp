/*
 * Keeps track of what a new profile has unlocked while a match is played. Experience drained from
 * the match raises the account's rank, and ranks bring heroes or choices of a tower. The MayHave
 * methods take in new experience and answer without spending, while the Unlock methods ask them
 * first and then pay.
 */
#include "headless/Newcomer.h"

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/towers/TowerModel.h"

namespace headless {

using namespace models;

Newcomer::Newcomer(bridge::VistaToSimulation& match) : match_(match) {
    // The first tower and the first hero are there from the start; an empty shop gives nothing.
    for (const Array<TowerDetailsModel>& shop : {match.Model().towerSet, match.Model().heroSet})
        if (shop.Length() > 0) unlocked_.push_back(shop[0]->towerId);
}

bool Newcomer::Has(Text name) const { return std::ranges::count(unlocked_, name) > 0; }

void Newcomer::TakeExperience() {
    const simulation::Xp earned = match_.DrainXp();
    xp_.account += earned.account;
    for (const auto& tower : earned.towers) xp_.AddTowerXp(tower.key, tower.value);

    const Array<RankInfoModel>& ranks = match_.Model().rankInfo;
    // ranksTaken_ persists, so each rank pays out once. With needs of 0, 100 and 300, an account
    // of 150 takes two and stops.
    for (; ranksTaken_ < ranks.Length() && ranks[ranksTaken_]->totalXpNeeded <= xp_.account; ++ranksTaken_) {
        const RankInfoModel& rank = *ranks[ranksTaken_];
        if (rank.HasTower()) choices_.push_back(rank.GetTower());
        if (rank.HasHero()) unlocked_.push_back(rank.GetHero());
    }
}

bool Newcomer::MayHave(const TowerModel& tower) {
    TakeExperience();
    return Has(tower.baseId) || std::ranges::count(choices_, tower.towerSet) > 0;
}

bool Newcomer::MayHave(const TowerModel& tower, Text upgrade) {
    TakeExperience();
    const auto price = static_cast<float>(match_.Model().GetUpgrade(upgrade).xpCost);
    return tower.IsHero() || Has(upgrade) || xp_.towers[tower.baseId] >= price;
}

bool Newcomer::UnlockTower(const TowerModel& tower) {
    if (!MayHave(tower)) return false;
    if (Has(tower.baseId)) return true;
    // MayHave was true and the tower is not unlocked, so a fitting choice must exist. Only one is
    // spent.
    choices_.erase(std::ranges::find(choices_, tower.towerSet));
    unlocked_.push_back(tower.baseId);
    return true;
}

bool Newcomer::UnlockUpgrade(const TowerModel& tower, Text upgrade) {
    if (!MayHave(tower, upgrade)) return false;
    if (tower.IsHero() || Has(upgrade)) return true;
    // Paid from this tower's own experience: 150 buys one upgrade for 100 and leaves 50 towards
    // the next.
    xp_.AddTowerXp(tower.baseId, -static_cast<float>(match_.Model().GetUpgrade(upgrade).xpCost));
    unlocked_.push_back(upgrade);
    return true;
}

}  // namespace headless
