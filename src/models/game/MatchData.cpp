/*
 * Builds the data of one match from the shared game data. ChosenMods turns the active names into
 * an ordered list of bundles, which then changes the starting cash, the single towers, units,
 * powers and tower details, and at last the game as a whole. Single definitions are changed only
 * by bundles they subscribe to through an ApplyModModel, while MutateGame runs for every modifier
 * of every chosen bundle. The shared data is only read, as all changes go to clones.
 */
#include <algorithm>

#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerModel.h"
#include "util/Numbers.h"

// From the shared game data to that of one match. The order of every step is a rule of the game: modifiers rely on it.
namespace models {
namespace {

using Mods = std::vector<Ref<ModModel>>;

// The bundles that the names switch on, in the order of the names, each once. They are the match's own copies, since
// modifiers put some of their definitions into the match as they are.
Mods ChosenMods(const GameModel& shared, const std::vector<Text>& activeMods, const Mods& ownMods,
                MatchCopies& copies) {
    std::vector<const ModModel*> candidates;
    for (ModModel& mod : shared.GetDescendants<ModModel>()) candidates.push_back(&mod);
    std::vector<const ModModel*> chosen;
    // The names are the outer loop, so their order decides and not that of the game data. A bundle
    // with two active toggles takes the place of the first.
    for (Text active : activeMods) {
        for (const ModModel* mod : candidates) {
            if (mod->toggles.Contains(active) && std::find(chosen.begin(), chosen.end(), mod) == chosen.end())
                chosen.push_back(mod);
        }
    }
    Mods result;
    for (const ModModel* mod : chosen) {
        // The shared bundle's toggles have already decided that it is on; a match's own bundle of
        // the same name only takes over its content.
        const auto own =
            std::find_if(ownMods.begin(), ownMods.end(), [&](const Ref<ModModel>& m) { return m->name == mod->name; });
        result.push_back(copies.Of(own == ownMods.end() ? *mod : **own));
    }
    for (const Ref<ModModel>& own : ownMods) {
        const auto isNamesake = [&](const ModModel* mod) { return mod->name == own->name; };
        // An own bundle without a shared namesake is always on, whatever the active names are. If
        // there is a namesake that was not switched on, the own one stays out as well.
        if (std::none_of(candidates.begin(), candidates.end(), isNamesake)) result.push_back(copies.Of(*own));
    }
    return result;
}

float CalcStartingCash(float cash, const Mods& mods) {
    // Collected first, so that the result does not depend on how bundles mix the three kinds:
    // base, then sums, then factors. With 650, an addition of 200 and a multiplier of 0.5 the
    // result is 425.
    std::vector<float> additions, multipliers;
    for (const Ref<ModModel>& mod : mods) {
        for (MutatorModModel* entry : mod->mutatorMods) {
            const auto* rule = As<StartingCashModModel>(entry);
            if (!rule) continue;
            // Replaces the base, so the last bundle that sets one wins.
            if (rule->changeBase > 0) cash = rule->changeBase;
            if (rule->addition != 0) additions.push_back(rule->addition);
            // Both 0 and 1 stand for no change, so a multiplier of 0 does not take the cash away.
            if (rule->multiplier != 0 && rule->multiplier != 1) multipliers.push_back(rule->multiplier);
        }
    }
    for (float addition : additions) cash += addition;
    // Stops at 0 before the factors apply: 650 with an addition of -1000 stays 0 whatever the
    // multipliers are.
    cash = Max(cash, 0.0f);
    for (float multiplier : multipliers) cash += cash * (multiplier - 1);
    return Max(cash, 0.0f);
}

// Says which Mutate method of a modifier to call, so that Apply can serve towers, units, powers
// and tower details alike.
template <class T>
using Mutation = void (MutatorModModel::*)(T&, Text);

// Every modifier of every chosen bundle that the subscription names.
template <class T>
void Apply(const ApplyModModel& subscription, const Mods& mods, Mutation<T> mutate, T& definition) {
    for (const Ref<ModModel>& mod : mods) {
        if (mod->name != subscription.mod) continue;
        // The target of the subscription is handed to the modifier along with the definition.
        for (MutatorModModel* entry : mod->mutatorMods) (entry->*mutate)(definition, subscription.target);
    }
}

// Applies all subscriptions below a definition as if they were its own. Towers are different: only those in
// TowerModel::mods count.
template <class T>
void ApplySubscriptions(const Mods& mods, Mutation<T> mutate, T& definition) {
    for (ApplyModModel& subscription : definition.template GetDescendants<ApplyModModel>())
        Apply(subscription, mods, mutate, definition);
}

}  // namespace

Ref<GameModel> GameModel::CreateModded(const std::vector<Text>& activeMods, MapModel* forMap,
                                       const MatchRules& rules) const {
    MatchCopies copies;
    // The qualified name is needed because the member Clone would hide the free function here.
    const Ref<GameModel> game = models::Clone(*this, CopyFor::NewMatch);
    if (forMap) {
        // The map is put in as it was passed, without cloning, and before the modifiers run, so
        // that MutateGame already finds it.
        game->map = forMap;
        game->AddChildDependant(forMap);
    }
    const Mods mods = ChosenMods(*this, activeMods, rules.ownMods, copies);
    // The clone's cash is back at its start value, so the calculation does not begin with an
    // amount from the shared data.
    game->cash = CalcStartingCash(game->cash, mods);

    for (TowerModel& tower : game->GetDescendants<TowerModel>()) {
        for (ApplyModModel* subscription : tower.mods) Apply(*subscription, mods, &MutatorModModel::MutateTower, tower);
    }
    for (QuorbModel& quorb : game->GetDescendants<QuorbModel>())
        ApplySubscriptions(mods, &MutatorModModel::MutateQuorb, quorb);
    for (PowerModel& power : game->GetDescendants<PowerModel>())
        ApplySubscriptions(mods, &MutatorModModel::MutatePower, power);
    for (TowerDetailsModel& details : game->GetDescendants<TowerDetailsModel>())
        ApplySubscriptions(mods, &MutatorModModel::MutateTowerDetails, details);

    // Modifiers of the game mode wait until the others are done, so they see and can override the
    // results. Among themselves they keep the order of the bundles.
    std::vector<MutatorModModel*> last;
    for (const Ref<ModModel>& mod : mods) {
        for (MutatorModModel* entry : mod->mutatorMods) {
            if (entry->IsGameModeMod()) last.push_back(entry);
            else entry->MutateGame(*game, *this);
        }
    }
    for (MutatorModModel* entry : last) entry->MutateGame(*game, *this);
    return game;
}

std::vector<Ref<PowerModel>> GameModel::GetModdedPowers(const std::vector<Text>& activeMods) const {
    MatchCopies copies;
    const Mods mods = ChosenMods(*this, activeMods, {}, copies);
    std::vector<Ref<PowerModel>> result;
    for (PowerModel* power : powers) {
        // Only the powers are cloned, which spares a copy of the whole game. MutatePower is the
        // one kind of change that runs here, with no bundles of a match's own.
        result.push_back(models::Clone(*power, CopyFor::NewMatch));
        ApplySubscriptions(mods, &MutatorModModel::MutatePower, *result.back());
    }
    return result;
}

}  // namespace models
