/*
 * Plays one player's side of a match, tick by tick. Step simulates a tick, AfterTick judges lives,
 * victory and the round limit, and Act then runs the timed lines that are due, goes on with the
 * build list, lets the shopper choose and starts the next round. Both lists share script_.actions:
 * nextLine_ walks the timed lines in front, nextOfList_ the untimed ones behind them. Run hands
 * each line to its method, and a refusal comes back as text at once or later through a callback.
 * The match's events only set fields that the next AfterTick and Act read, except that a round's
 * end also writes the saves.
 */
#include "headless/ScriptedPlayer.h"

#include <fmt/format.h>

#include <algorithm>
#include <system_error>

#include "bridge/NetworkedVistaToSimulation.h"
#include "headless/BestSpot.h"
#include "json/Json.h"
#include "models/abilities/AbilityModel.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/MapSaveDataModel.h"
#include "simulation/match/Simulation.h"
#include "simulation/towers/Tower.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace headless {

using namespace models;
using bridge::TowerHandle;
using bridge::TowerToSimulation;
using Kind = MatchScript::Kind;

namespace {

// At 60 ticks a second this is one second, counted from the end of a round, from the start of the
// player or from a resync.
constexpr int kTicksToNextRound = 60;
constexpr int kLongestRound = 30 * 60 * 60;  // ticks: half an hour

std::string NotEnoughCash(double cash, float cost) {
    return fmt::format("not enough cash: {} of {}", ToGeneral(cash), ToGeneral(cost));
}

}  // namespace

// The initializers rely on the order of the fields: shared_ and labels_ need match_ to be filled
// already. Without a number of rounds roundsLeft_ is -1, which is neither counted down nor equal
// to 0, so the match then ends only when it is decided.
ScriptedPlayer::ScriptedPlayer(std::unique_ptr<bridge::VistaToSimulation> match, int player, const MatchScript& script,
                               std::optional<int> rounds, Audience audience)
    : match_(std::move(match)),
      shared_(dynamic_cast<bridge::NetworkedVistaToSimulation*>(match_.get())),
      player_(player),
      script_(script),
      audience_(audience),
      labels_(script, *match_, audience.events),
      roundsLeft_(rounds.value_or(-1)) {
    // The handlers keep the address of this object, so it must stay where it was built.
    match_->OnRoundStart.Add<&ScriptedPlayer::OnRoundStart>(this);
    match_->OnRoundSave.Add<&ScriptedPlayer::OnRoundSave>(this);
    // Only noted here, for the event may come in the middle of a simulated tick; AfterTick tells
    // it.
    match_->OnVictory.Add([this](bool) { isVictorious_ = true; });
    match_->OnLoose.Add([this] {
        match_->matchLost = true;
        match_->OnDefeat();
    });
    if (shared_) shared_->OnResynced.Add<&ScriptedPlayer::OnResynced>(this);

    // Leaves nextOfList_ at the first line without a tick and nextLine_ at the first timed one
    // that is not past. With lines at 10, 50 and 90 and a match restored at 50, nextLine_ becomes
    // 1 and nextOfList_ 3. This needs the timed lines to be sorted and to stand before the untimed
    // ones.
    for (const Line& line : script.actions) {
        if (line.tick == MatchScript::kNever) break;
        ++nextOfList_;
        // Counts the lines of all players, since Act starts no round by itself before the last
        // scripted one.
        if (line.kind == Kind::Round) lastScriptedRound_ = line.tick;
        nextLine_ += line.tick < match_->GetTime();  // done before the match was saved
    }
    // Must come before Act, whose lines may name towers that stood when the match was saved.
    labels_.FindRestored();
    // A match that was won before it was saved is not announced as won again.
    isVictorious_ = isVictoryTold_ = match_->matchWon;
    // Starting from 0 instead, AfterTick would miss what is lost in the very first tick.
    lives_ = Lives();
    nextRoundAt_ = match_->GetTime() + kTicksToNextRound;
    // Lines due at the present tick run before the first Step.
    Act();
}

// ---- the match as it goes -------------------------------------------------------------------------------------------

float ScriptedPlayer::Lives() const { return Max(match_->GetSim().Health(), 0.0f); }

void ScriptedPlayer::Step() {
    const int before = match_->GetTime();
    match_->Simulate();
    // No tick has passed, so neither checks nor lines nor OnTicked are due, and OnTicked comes
    // once for each tick.
    if (match_->GetTime() == before) return;
    AfterTick();
    // Once the match is over no further line may run.
    if (isOver_) Finish();
    else Act();
    audience_.events.OnTicked(match_->GetTime());
}

// Among peers, victory and defeat come some steps after their cause.
void ScriptedPlayer::AfterTick() {
    const int tick = match_->GetTime();
    // Going from 150 to 140 tells a loss of 10 with 140 left; going up to 145 tells nothing but
    // becomes the new mark.
    const float before = std::exchange(lives_, Lives());
    if (lives_ < before) audience_.events.OnLivesLost(tick, before - lives_, lives_);
    // Needed after each tick, because the labels work out an upgrade's cost from the worth noted
    // last.
    labels_.RememberWorth();
    // Without this, a round that cannot end would keep IsOver false forever.
    if (match_->AreRoundsActive() && tick - lastRoundChange_ > kLongestRound)
        throw PlayError(fmt::format("at {}: a round has lasted for half an hour, and does not end", tick));

    // Lives never gives less than 0, so the exact comparison is enough. As long as matchLost is
    // not set, the next tick asks again.
    if (lives_ == 0) match_->Loose();
    if (match_->matchLost) {
        audience_.events.OnLost(tick);
        isOver_ = true;
        return;
    }
    // isVictorious_ stays true, so the exchange is what keeps the victory from being told each
    // tick.
    if (isVictorious_ && !std::exchange(isVictoryTold_, true)) {
        audience_.events.OnWon(tick);
        if (roundsLeft_ < 0) isOver_ = true;  // else the match goes on in free play
    }
    // If the last round is also the winning one, OnRoundSave sets matchWon first and isVictorious_
    // may follow steps later. Ending between the two would leave the victory untold.
    if (roundsLeft_ == 0 && match_->matchWon == isVictorious_) isOver_ = true;
}

// A save is written when a round ends, so one that still waits at the end of the match has to be
// refused.
void ScriptedPlayer::Finish() {
    for (const Line* line : std::exchange(saves_, {})) Refuse(*line, "no round has ended since");
}

void ScriptedPlayer::OnRoundStart(int round) {
    // Keeps Act from starting another round while this one runs.
    nextRoundAt_ = -1;
    lastRoundChange_ = match_->GetTime();
    // The match counts rounds from 0 and the watcher from 1, so round 0 is told as 1.
    audience_.events.OnRoundStarted(match_->GetTime(), round + 1);
}

void ScriptedPlayer::OnRoundSave(int completedRound, int highestCompletedRound) {
    lastRoundChange_ = match_->GetTime();
    nextRoundAt_ = lastRoundChange_ + kTicksToNextRound;
    // Stops at 0 and leaves -1 alone, which means no limit.
    if (roundsLeft_ > 0) --roundsLeft_;
    audience_.events.OnRoundEnded(match_->GetTime(), completedRound + 1);
    if (!match_->matchWon && highestCompletedRound >= match_->GetEndRound()) {
        // Set before Win, so that a later round in free play does not win the match a second time.
        match_->matchWon = true;
        match_->Win(false);
    }
    if (!saves_.empty()) Save(highestCompletedRound + 1);
}

// The match may now hold other tower objects than those the labels knew, so they are matched
// afresh, as after a restore.
void ScriptedPlayer::OnResynced() {
    labels_.FindRestored();
    nextRoundAt_ = match_->GetTime() + kTicksToNextRound;
}

// All waiting lines get the same text, so two saves asked for in one round give two equal files.
// The list holds pointers into script_, which must outlive this player.
void ScriptedPlayer::Save(int roundUpToo) {
    const std::string text = json::Write(match_->GetSaveData(roundUpToo), {.indented = true}) + "\n";
    for (const Line* line : std::exchange(saves_, {})) {
        // Unlike a refusal, a failed write ends the play, with the line's place in the message.
        try {
            ReplaceFile(std::string(line->name.View()), text);
        } catch (const std::system_error& error) { throw PlayError(fmt::format("{}: {}", line->where, error.what())); }
        audience_.events.OnSaved(match_->GetTime(), line->name);
    }
}

// ---- his lines ------------------------------------------------------------------------------------------------------

void ScriptedPlayer::Act() {
    if (!match_->IsPlayerInGame()) return;
    const int tick = match_->GetTime();
    // The index moves on only past a line that has run or is another player's. A line that must
    // wait stays first and holds up the later ones, so his order is kept.
    for (; nextLine_ < script_.actions.size() && script_.actions[nextLine_].tick <= tick; ++nextLine_) {
        const Line& line = script_.actions[nextLine_];
        if (line.player != player_) continue;
        if (MustWait(line)) break;
        Run(line);
    }
    // Comes after the timed lines, which thus have the first claim on the cash.
    FollowBuildList();
    if (attendant_) attendant_->Step();
    // Only player 1 starts rounds, or each peer would order the same one. He waits for the last
    // scripted round, for the running one to end and for the pause after it.
    if (player_ != 1 || tick < lastScriptedRound_ || nextRoundAt_ < 0 || tick < nextRoundAt_) return;
    // Cleared before the call, for among peers OnRoundStart may come steps later, and each tick
    // until then would order the round again.
    nextRoundAt_ = -1;
    match_->StartRound();
}

// Among peers his cash is known only when what he has ordered has come.
void ScriptedPlayer::FollowBuildList() {
    // With 20 as the limit, he buys for the last time while the current round is 19. This stops
    // the shopper as well.
    if (match_->GetCurrentRound() >= lastRoundOfBuying_) return;
    // Strictly in order: a line that he cannot pay for or unlock yet holds back all that follow.
    for (; nextOfList_ < script_.actions.size(); ++nextOfList_) {
        const Line& line = script_.actions[nextOfList_];
        if (line.player != player_) continue;
        if ((shared_ && shared_->HasOwnActionsPending()) || match_->GetCash() < PriceOf(line)) return;
        // Asked only when the cash is there, because unlocking may spend experience.
        if (newcomer_ && !Unlock(line)) return;
        Run(line);
    }
    // Reached only when the whole build list is done.
    if (shopper_) GoShopping();
}

// One thing a tick.
void ScriptedPlayer::GoShopping() {
    if (shared_ && shared_->HasOwnActionsPending()) return;
    const Line* wish = shopper_->Wish(newcomer_ ? &*newcomer_ : nullptr);
    // Wish gives the same line until HasRun, so leaving here means saving up and asking again in
    // the next tick.
    if (!wish || match_->GetCash() < PriceOf(*wish) || (newcomer_ && !Unlock(*wish))) return;
    Run(*wish);
    shopper_->HasRun(*wish);
}

// True also for whatever needs no unlocking. A missing tower or a path without an upgrade passes
// too, so that Run can refuse it with its reason instead of the list standing still.
bool ScriptedPlayer::Unlock(const Line& line) {
    if (line.kind == Kind::Place) return newcomer_->UnlockTower(*match_->Model().GetTower(line.name));
    const TowerHandle tower = line.kind == Kind::Upgrade ? labels_.Standing(line.label) : nullptr;
    const UpgradeModel* upgrade = tower ? tower->GetSimTower()->GetUpgrade(line.number) : nullptr;
    return !upgrade || newcomer_->UnlockUpgrade(*tower->Root(), upgrade->name);
}

void ScriptedPlayer::Attend() {
    attendant_.emplace(*match_);
    attendant_->OnAbility.Add([this](const TowerToSimulation& tower, const bridge::AbilityToSimulation& ability) {
        // Towers without a label are attended as well, but nothing is told of them.
        if (const Text label = labels_.LabelOf(tower))
            audience_.events.OnAbility(match_->GetTime(), label, ability.model->displayName);
    });
}

// 0 for what no cash would buy: that is refused at once, and the list goes on.
float ScriptedPlayer::PriceOf(const Line& line) const {
    if (line.kind == Kind::Place) {
        TowerModel& tower = *match_->Model().GetTower(line.name);
        return match_->HasTowerInventory(tower) ? match_->GetTowerCost(tower) : 0;
    }
    const TowerHandle tower = line.kind == Kind::Upgrade ? labels_.Standing(line.label) : nullptr;
    if (!tower || !tower->GetSimTower()->GetUpgrade(line.number)) return 0;
    // Must come before the tiers are read: a hero's price is that of his next level, whatever path
    // the line names.
    if (tower->hero) return tower->hero->costToLevelUp();
    // The tiers hold what is already bought, so a path at 2 is asked for the price of 3.
    const int tier = tower->Def()->tiers[line.number] + 1;
    const bool isBarred = tower->IsUpgradeLocked(line.number, tier) || tower->IsUpgradeBlocked(line.number, tier);
    return isBarred ? 0 : tower->GetUpgradeCost(line.number, tier);
}

// Among peers a tower that was ordered is not there yet. Like a person, he waits to see what became of it.
bool ScriptedPlayer::MustWait(const Line& line) {
    // Answering false also marks the label as busy. If one tick has both a placing and an upgrade
    // of the same label, the first goes out and the second waits until none of his actions is
    // pending. Labels are freed all together, not one by one.
    if (!shared_ || !line.label) return false;
    if (!shared_->HasOwnActionsPending()) busyLabels_.clear();
    if (std::ranges::find(busyLabels_, line.label) != busyLabels_.end()) return true;
    busyLabels_.push_back(line.label);
    return false;
}

void ScriptedPlayer::Run(const Line& line) {
    switch (line.kind) {
        case Kind::Round: return match_->StartRound();
        case Kind::Hash: return audience_.answers.OnHash(match_->GetTime(), match_->Fingerprint());
        // Only noted: OnRoundSave writes it when the next round ends.
        case Kind::Save: return saves_.push_back(&line);
        case Kind::Attend: return Attend();
        case Kind::Newcomer: newcomer_.emplace(*match_); return;
        case Kind::Shop: shopper_.emplace(*match_, labels_, line.number); return;
        case Kind::Until: lastRoundOfBuying_ = line.number; return;
        case Kind::Place: return Refuse(line, Place(line));
        case Kind::Power: return Refuse(line, UsePower(line));
        default: return Refuse(line, Command(line));
    }
}

// An empty reason means that nothing was refused at once; a callback may still come here later
// with one.
void ScriptedPlayer::Refuse(const Line& line, const std::string& reason) {
    if (!reason.empty()) audience_.answers.OnRefused(match_->GetTime(), line, reason);
}

std::string ScriptedPlayer::Place(const Line& line) {
    TowerModel* tower = match_->Model().GetTower(line.name);
    std::optional<Vector2> neighbour;
    if (const TowerHandle other = labels_.Standing(line.neighbour)) neighbour = other->GetSimPosition().ToVector2();
    // A place in the line wins. Otherwise a spot is sought, with the neighbour in mind if that
    // tower stands.
    const std::optional<Vector2> at = line.hasPlace ? line.at : FindBestSpot(*match_, *tower, neighbour);
    if (!at) return "there is no room for it";
    // Has to come before CreateTowerAt, since OnTowerCreated looks for an order with exactly this
    // spot and may run within that call.
    labels_.Order(line, *at);
    // The answer may come in a later tick, so the spot is copied, and the line must stay at its
    // address until then.
    match_->CreateTowerAt(at->x, at->y, *tower, false, [this, &line, tower, at](bool isPlaced) {
        if (!isPlaced) Refuse(line, WhyNotPlaced(*tower, *at));
    });
    return "";
}

// Worked out afterwards from the match as it is by then. Cash is what remains when neither the
// spot nor the number allowed explains it.
std::string ScriptedPlayer::WhyNotPlaced(TowerModel& tower, Vector2 at) const {
    if (!match_->CanPlaceTowerAt(at.x, at.y, tower)) return "it cannot stand there";
    if (!tower.isPowerTower && !match_->HasTowerInventory(tower)) return "no more of them are allowed";
    return NotEnoughCash(match_->GetCash(), match_->GetTowerCost(tower));
}

// A script has as many of each as it likes.
std::string ScriptedPlayer::UsePower(const Line& line) {
    PowerModel* power = match_->Model().GetPowerWithName(line.name);
    if (!match_->Model().powersEnabled || power->isDisabledByGameMode) return "it is not allowed in this match";
    if (!power->canBeActivatedBetweenRounds && !match_->AreRoundsActive()) return "it needs a running round";
    const bool fits = match_->CheckPowerLocation(line.at.x, line.at.y, *power);
    // Without a place the line's default spot is tested. That passes only for a power that brings
    // no tower and is accepted there.
    if (!line.hasPlace && (power->tower || !fits)) return "it needs a place";
    if (!fits) return "it cannot be used there";

    // A power with a tower is activated only once that tower stands; the others call this directly
    // with true, so the branch that reads power->tower is never reached without one.
    const auto activate = [this, &line, power](bool isPlaced) {
        if (!isPlaced) return Refuse(line, WhyNotPlaced(*power->tower, line.at));
        match_->ActivatePower(line.at.x, line.at.y, *power);
        audience_.events.OnPower(match_->GetTime(), power->name);
    };
    if (power->tower) match_->CreateTowerAt(line.at.x, line.at.y, *power->tower, power->IsInstaVezado(), activate);
    else activate(true);
    return "";
}

// Makes the checks that upgrading, selling, aiming and abilities share: the tower must stand and
// be his own.
std::string ScriptedPlayer::Command(const Line& line) {
    const TowerHandle tower = labels_.Standing(line.label);
    if (!tower) return "the tower is not there";
    if (tower->owner() != match_->GetInputId()) return fmt::format("it belongs to player {}", tower->owner());
    switch (line.kind) {
        case Kind::Upgrade: return Upgrade(line, tower);
        case Kind::Sell: return Sell(*tower);
        case Kind::Target: return Target(*tower, line.name);
        default: return UseAbility(line, *tower);
    }
}

// A hero's first path is his next level.
std::string ScriptedPlayer::Upgrade(const Line& line, const TowerHandle& tower) {
    if (!tower->GetSimTower()->GetUpgrade(line.number)) return "there is no such upgrade";
    // The handle is captured by value, so the tower can still be asked for the reason if it was
    // destroyed in the meantime.
    const auto done = [this, &line, tower](bool isBought) {
        if (!isBought) Refuse(line, WhyNotUpgraded(*tower, line.number));
    };
    if (tower->hero) tower->hero->PurchaseLevelUp(done);
    else tower->Upgrade(line.number, done);
    return "";
}

// The order matters: a destroyed tower comes first, then the hero, who is not judged by tiers, and
// cash is the answer when nothing else bars the upgrade.
std::string ScriptedPlayer::WhyNotUpgraded(const TowerToSimulation& tower, int path) const {
    if (tower.IsDestroyed()) return "the tower is not there";
    if (tower.hero) return NotEnoughCash(match_->GetCash(), tower.hero->costToLevelUp());
    const int tier = tower.Def()->tiers[path] + 1;
    if (tower.IsUpgradeLocked(path, tier)) return "no more towers may have this upgrade";
    if (const Text lock = tower.IsUpgradeBlocked(path, tier)) return fmt::format("blocked by {}", lock.View());
    return NotEnoughCash(match_->GetCash(), tower.GetUpgradeCost(path, tier));
}

std::string ScriptedPlayer::Sell(const TowerToSimulation& tower) {
    if (!match_->Model().towerSellEnabled) return "towers cannot be sold in this match";
    match_->SellTower(tower.id());
    return "";
}

// With the arrows of the tower's panel, the shorter way round.
std::string ScriptedPlayer::Target(const TowerToSimulation& tower, Text priority) {
    std::vector<std::string_view> offered;
    for (const TargetType& type : tower.Def()->targetTypes) offered.push_back(type.id);
    const auto wanted = std::ranges::find(offered, priority.View());
    if (offered.empty()) return "it aims at nothing";
    if (wanted == offered.end()) return fmt::format("it can only aim at: {}", fmt::join(offered, ", "));

    const auto count = std::ssize(offered);
    // Adding count keeps the difference from being negative. Of four types, going from index 3 to
    // 0 gives (0 - 3 + 4) % 4 = 1 step forward.
    const auto forward = (wanted - std::ranges::find(offered, tower.TargetType().id.View()) + count) % count;
    // From index 0 to 3 of four would be 3 steps forward, more than half, so it becomes 1 step
    // back. Exactly half goes forward, and a tower that aims so already takes no step.
    const bool backwards = forward > count / 2;
    for (auto steps = backwards ? count - forward : forward; steps > 0; --steps) tower.SetNextTargetType(backwards);
    return "";
}

std::string ScriptedPlayer::UseAbility(const Line& line, const TowerToSimulation& tower) {
    std::vector<bridge::AbilityToSimulation> abilities = tower.Abilities();
    // The line's number counts only what is left here: if the first of three abilities is passive,
    // number 0 means the second.
    std::erase_if(abilities, [](const auto& ability) { return ability.model->IsPassive() || !ability.IsEnabled(); });
    if (line.number >= std::ssize(abilities)) return "it has no such ability";
    const bridge::AbilityToSimulation& ability = abilities[line.number];
    if (ability.GetCustomInputClass()) return "it needs a choice that a script cannot make";
    if (!ability.IsReady()) return "it is not ready";
    if (!ability.CanUseAbility()) return "it has nothing to act on";
    // Told before Activate, so the watcher hears of the ability before its effects.
    audience_.events.OnAbility(match_->GetTime(), line.label, ability.model->displayName);
    ability.Activate();
    return "";
}

}  // namespace headless
