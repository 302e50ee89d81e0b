/*
 * Ties the labels of place lines to the towers of the match and tells the watcher what becomes of
 * them. Each place line has an entry. Order notes when and where its tower was asked for, and
 * Claim gives a created or restored tower to the entry that fits its player, kind and spot; later
 * events find the entry by the tower. Order must precede the creation, and RememberWorth must run
 * between upgrades, or costs come out wrong.
 */
#include "headless/TowerLabels.h"

#include <algorithm>

#include "models/towers/TowerModel.h"

namespace headless {

using bridge::TowerHandle;

TowerLabels::TowerLabels(const MatchScript& script, bridge::VistaToSimulation& match, MatchWatcher& watcher)
    : match_(match), watcher_(watcher) {
    // A timed line counts as ordered from its tick on, an untimed one not before Order. The
    // entries point to the script's lines, so the script must outlive them.
    for (const MatchScript::Action& line : script.actions)
        if (line.kind == MatchScript::Kind::Place) placed_.push_back({&line, line.tick, line.at});
    match.OnTowerCreated.Add<&TowerLabels::OnTowerCreated>(this);
    match.OnTowerUpgraded.Add<&TowerLabels::OnTowerUpgraded>(this);
    match.OnTowerSold.Add<&TowerLabels::OnTowerSold>(this);
    match.OnTowerDestroyed.Add<&TowerLabels::OnTowerDestroyed>(this);
}

std::vector<TowerLabels::Score> TowerLabels::Scores() const {
    std::vector<Score> scores;
    for (const Placed& placed : placed_) {
        // A standing tower is asked for its count; for one that is gone the number kept at its
        // destruction serves.
        const bool isStanding = placed.tower && !placed.tower->IsDestroyed();
        scores.push_back({placed.line->label, isStanding ? placed.tower->pops() : placed.pops});
    }
    return scores;
}

TowerHandle TowerLabels::Standing(Text label) const {
    for (const Placed& placed : placed_)
        if (placed.line->label == label && placed.tower && !placed.tower->IsDestroyed()) return placed.tower;
    return nullptr;
}

// Unlike Standing, this also knows a tower that is already destroyed, as it compares the object
// itself.
Text TowerLabels::LabelOf(const bridge::TowerToSimulation& tower) const {
    for (const Placed& placed : placed_)
        if (placed.tower.get() == &tower) return placed.line->label;
    return nullptr;
}

// Finds the line that has asked for this tower. Of several, it is the latest: the earlier ones were refused, or their
// towers are gone.
TowerLabels::Placed* TowerLabels::Claim(const TowerHandle& tower) {
    const Vector3 at = tower->GetSimPosition();
    const int player = match_.IsCoop() ? tower->owner() : 1;
    Placed* latest = nullptr;
    for (Placed& placed : placed_) {
        const MatchScript::Action& line = *placed.line;
        // When and where another player's build list has come to a line, only he knows.
        const bool isForeign = match_.IsCoop() && line.player != match_.GetInputId();
        // kNever lies after every tick, so his own untimed line is not due until Order has run.
        const bool isDue = placed.orderedAt <= match_.GetTime() || (isForeign && line.tick == MatchScript::kNever);
        const bool isThere = placed.at == at.ToVector2() || (isForeign && !line.hasPlace);
        const bool isSame = isDue && isThere && line.player == player && line.name == tower->Root()->baseId;
        // An entry that holds a tower is not given a second one. With lines ordered at 100 and 400
        // for the same spot, a tower found at 500 goes to the second; at equal ticks the first in
        // the list wins.
        if (isSame && !placed.tower && (!latest || placed.orderedAt > latest->orderedAt)) latest = &placed;
    }
    // Form and worth are the base from which the next upgrade is measured.
    if (latest) *latest = {latest->line, latest->orderedAt, latest->at, tower, tower->Root(), tower->worth()};
    return latest;
}

void TowerLabels::Order(const MatchScript::Action& line, Vector2 at) {
    // Compared by address, not by content, so two equal lines keep separate entries.
    auto placed = std::ranges::find(placed_, &line, &Placed::line);
    if (placed == placed_.end())
        placed = placed_.insert(placed_.end(), {&line, MatchScript::kNever, at});  // of no script
    // The time can only move earlier: kNever becomes now, while a line for tick 100 that had to
    // wait until 130 stays at 100.
    placed->orderedAt = Min(placed->orderedAt, match_.GetTime());
    placed->at = at;
}

void TowerLabels::FindRestored() {
    // Handles of towers that were not destroyed are dropped and claimed anew below. A destroyed
    // one stays, which keeps its count and bars its entry from claiming another tower.
    for (Placed& placed : placed_)
        if (placed.tower && !placed.tower->destroyed) placed.tower = nullptr;
    for (const TowerHandle& tower : match_.GetAllTowers()) Claim(tower);
}

void TowerLabels::RememberWorth() {
    for (Placed& placed : placed_)
        if (placed.tower) placed.worth = placed.tower->worth();
}

TowerLabels::Placed* TowerLabels::Find(const TowerHandle& tower) {
    const auto placed = std::ranges::find(placed_, tower, &Placed::tower);
    return placed == placed_.end() ? nullptr : &*placed;
}

void TowerLabels::OnTowerCreated(const TowerHandle& tower) {
    if (const Placed* placed = Claim(tower))
        watcher_.OnPlaced(match_.GetTime(), placed->line->label, *tower->Def(), placed->worth);
}

void TowerLabels::OnTowerUpgraded(const TowerHandle& tower) {
    Placed* placed = Find(tower);
    if (!placed) return;
    const models::Ref<TowerModel> before = std::exchange(placed->form, tower->Root());
    // Path 0 is the answer when no other path has changed: from 0-2-0 to 0-3-0 gives 1, from 2-0-0
    // to 3-0-0 gives 0.
    int path = 0;
    for (int other = 1; other < before->tiers.Length(); ++other)
        if (placed->form->tiers[other] != before->tiers[other]) path = other;
    // A tower that was worth 500 and is now worth 850 has had an upgrade for 350.
    const float cost = tower->worth() - placed->worth;
    placed->worth = tower->worth();
    watcher_.OnUpgraded(match_.GetTime(), placed->line->label, *tower->Def(), path, cost);
}

void TowerLabels::OnTowerSold(const TowerHandle& tower) {
    if (const Placed* placed = Find(tower)) watcher_.OnSold(match_.GetTime(), placed->line->label, tower->sellFor());
}

void TowerLabels::OnTowerDestroyed(const TowerHandle& tower) {
    if (Placed* placed = Find(tower)) placed->pops = tower->pops();
}

}  // namespace headless
