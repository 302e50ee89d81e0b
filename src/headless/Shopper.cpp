/*
 * Draws a random purchase that is affordable now or soon and holds on to it until it has been run.
 * Wish sets a limit from the cash and the worth of the towers, gathers upgrades or towers within
 * it and picks one; HasRun ends the wish so that the next can be drawn. The wishes have the form
 * of script lines, so the player runs them through the same methods as his own.
 */
#include "headless/Shopper.h"

#include <fmt/format.h>

#include <algorithm>

#include "bridge/VistaToSimulation.h"
#include "headless/Newcomer.h"
#include "headless/TowerLabels.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/towers/TowerModel.h"
#include "simulation/towers/Tower.h"
#include "util/Constants.h"

namespace headless {

using namespace models;
using Kind = MatchScript::Kind;

namespace {

// Of what his towers are worth, so much may be missing for the next thing: it comes in within a few rounds.
constexpr float kPatience = 1.0f / 6;

constexpr int kWishesToATower = 7;  // the others are upgrades

MatchScript::Action WishFor(Kind kind, std::string text) {
    MatchScript::Action line{};
    line.tick = MatchScript::kNever;
    line.kind = kind;
    line.text = std::move(text);
    return line;
}

}  // namespace

void Shopper::AddTowers(Newcomer* newcomer, float most, std::vector<Line>& wishes) const {
    for (const TowerDetailsModel* entry : match_.Model().towerSet) {
        const TowerModel& tower = *match_.Model().GetTower(entry->towerId);
        if (!match_.HasTowerInventory(tower) || match_.GetTowerCost(tower) > most) continue;
        if (std::ranges::count(homeless_, tower.baseId) > 0 || (newcomer && !newcomer->MayHave(tower))) continue;
        // Each granted wish adds one line and none is removed, so the number is new each time:
        // after 4 lines the next tower's label ends in 5. Candidates of one draw may share it, as
        // only one is kept.
        const std::string label = fmt::format("{}{}", tower.baseId.View(), lines_.size() + 1);
        Line line = WishFor(Kind::Place, fmt::format("place {} as {}", tower.baseId.View(), label));
        line.name = tower.baseId;
        line.label = label;
        wishes.push_back(std::move(line));
    }
}

void Shopper::AddUpgrades(Newcomer* newcomer, float most, std::vector<Line>& wishes) const {
    for (const bridge::TowerHandle& tower : match_.GetAllTowers()) {
        const Text label = labels_.LabelOf(*tower);
        // A line can name a tower only by its label, and heroes are not levelled up here.
        if (!label || tower->hero) continue;
        for (int path = 0; path < Constants::pathCount; ++path) {
            const UpgradeModel* upgrade = tower->GetSimTower()->GetUpgrade(path);
            const int tier = tower->Def()->tiers[path] + 1;
            if (!upgrade || tower->IsUpgradeLocked(path, tier) || tower->IsUpgradeBlocked(path, tier)) continue;
            if (tower->GetUpgradeCost(path, tier) > most) continue;
            if (newcomer && !newcomer->MayHave(*tower->Root(), upgrade->name)) continue;
            Line line = WishFor(Kind::Upgrade, fmt::format("upgrade {} {}", label.View(), path));
            line.label = label;
            line.number = path;
            wishes.push_back(std::move(line));
        }
    }
}

const Shopper::Line* Shopper::Wish(Newcomer* newcomer) {
    if (isWishing_) return &lines_.back();
    float worth = 0;
    for (const bridge::TowerHandle& tower : match_.GetAllTowers()) worth += tower->worth();
    // With 300 in cash and towers worth 1200, the limit is 300 + 1200 / 6 = 500.
    const float most = static_cast<float>(match_.GetCash()) + kPatience * worth;

    std::vector<Line> wishes;
    // Next(7) gives 0 to 6, and only 0 skips the upgrades. Towers are also the way out when no
    // upgrade can be had, as at the start when none stands.
    if (random_.Next(kWishesToATower) > 0) AddUpgrades(newcomer, most, wishes);
    if (wishes.empty()) AddTowers(newcomer, most, wishes);
    if (wishes.empty()) return nullptr;
    lines_.push_back(std::move(wishes[random_.Next(static_cast<int>(wishes.size()))]));
    isWishing_ = true;
    return &lines_.back();
}

void Shopper::HasRun(const Line& line) {
    isWishing_ = false;
    // AddTowers leaves out whatever is listed here, so the same tower is not wished for again and
    // again.
    if (line.kind == Kind::Place && !labels_.Standing(line.label)) homeless_.push_back(line.name);
}

}  // namespace headless
