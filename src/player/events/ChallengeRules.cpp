/*
 * Carries a challenge into the game data of its match in two steps. PreApplyDC works on the mods:
 * it names the DailyChallenge bundle and adds a copy of it that holds the challenge's cash.
 * ApplyDCToGameModel writes limits, factors, unit forms and start rules straight into the model it
 * gets. That model must belong to one match and be treated once, for a second pass would multiply
 * the factors again.
 */
#include <algorithm>
#include <cmath>

#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "player/events/DailyChallengeModel.h"
#include "util/Log.h"

// What a challenge does to the data of its match.
namespace player {
namespace {

using models::GameModel;
using models::QuorbModel;

// A tower that the challenge does not name gets 0. If it is named twice, the last entry counts,
// and -1 goes in as it is.
void LimitTowers(const DailyChallengeModel& challenge, GameModel& game) {
    for (const auto& set : {game.towerSet, game.heroSet}) {
        for (models::TowerDetailsModel* details : set) {
            details->towerCount = 0;
            for (const TowerData& entry : challenge.towers) {
                if (entry.tower == details->towerId) details->towerCount = entry.max;
            }
        }
    }
    game.usePreSelectedHeroes = std::ranges::none_of(challenge.towers, [](const TowerData& entry) {
        return entry.tower == DailyChallengeModel::CHOSENPRIMARYHERO && entry.max != 0;
    });
    if (challenge.maxTowers > 0) game.maxTowerCount = challenge.maxTowers;
}

// Zero, negative, infinite and NaN factors count as no change; for NaN the first comparison is
// already false.
bool Changes(float factor) { return factor > 0 && factor != 1 && std::isfinite(factor); }

void ScaleSpeed(QuorbModel& unit, float factor) {
    if (!Changes(factor)) return;
    const float speed = unit.speed * factor;
    unit.SetSpeed(speed > 0 ? speed : 1);
}

void ScaleHealth(QuorbModel& unit, float factor) {
    // Health stays whole and at least 1: 10 * 0.25 gives 2, and 1 * 0.5 gives 1.
    if (Changes(factor)) unit.maxHealth = std::max(std::floor(unit.maxHealth * factor), 1.0f);
}

// Units come from the children of Rozu units and from the groups of the rounds, so both are
// renamed. With allCamo, a group of Red becomes RedCamo if the game has that unit.
void MakeCamoOrRegrowing(const QuorbModifiers& modifiers, GameModel& game) {
    // A unit of which the game has no such form stays as it is.
    const auto convert = [&](Text id) {
        const Text converted =
            DailyChallengeModel::AddCamoRegenToQuorbString(id, modifiers.allCamo, modifiers.allRegen);
        return game.quorbsByName.Find(converted) ? converted : id;
    };
    for (QuorbModel* unit : game.quorbs) {
        auto* spawn = unit->HasTag("Rozu") ? unit->GetDescendant<models::SpawnChildrenModel>() : nullptr;
        if (!spawn || spawn->children.Length() == 0) continue;
        const Text child = convert(spawn->children[0]);
        spawn->children = {child, child, child, child};
        unit->UpdateChildQuorbModels();
    }
    for (models::RoundSetModel* set : game.roundSets) {
        for (models::RoundModel* round : set->rounds) {
            for (models::QuorbGroupModel* group : round->groups) group->quorb = convert(group->quorb);
            round->emissions_ = nullptr;  // worked out anew from the groups
        }
    }
}

void ApplyStartRules(const StartRules& rules, GameModel& game) {
    if (rules.lives >= 1) game.startingHealth = static_cast<float>(rules.lives);
    if (rules.maxLives >= 1) game.maxHealth = static_cast<float>(rules.maxLives);
    // Has to follow both assignments: with maxLives 1 and the game's own lives, the start drops to
    // 1, and 200 lives under a game maximum of 150 become 150.
    if (rules.lives >= 1 || rules.maxLives >= 1) game.startingHealth = std::min(game.startingHealth, game.maxHealth);
    for (models::DifficultyModel* difficulty : game.difficultyModels) {
        // Each difficulty is changed, so it does not matter which one the match uses.
        if (rules.round >= 0) difficulty->startRound = rules.round;
        if (rules.endRound >= 0) difficulty->endRound = rules.endRound;
    }
}

bool RemoveFirst(std::string& text, std::string_view part) {
    const std::size_t at = text.find(part);
    if (at != std::string::npos) text.erase(at, part.size());
    return at != std::string::npos;
}

}  // namespace

bool DailyChallengeModel::PreApplyDC(const DailyChallengeModel& dcm, const GameModel& shared,
                                     std::vector<Text>& activeMods, models::MatchRules& rules) {
    activeMods.push_back("DailyChallenge");
    if (const models::ModModel* bundle = shared.GetModModel("DailyChallenge")) {
        // The cash is written to a clone, so the bundle in shared keeps its own value. A cash of
        // -1 is passed on as it is.
        const util::Ref<models::ModModel> own = models::Clone(*bundle, models::CopyFor::NewMatch);
        for (models::MutatorModModel* entry : own->mutatorMods) {
            auto* cash = models::As<models::StartingCashModModel>(entry);
            if (cash) cash->changeBase = static_cast<float>(dcm.startRules.cash);
        }
        rules.ownMods.push_back(own);
    } else {
        util::LogError("The game data has no bundle DailyChallenge: the challenge starts with the usual cash");
    }
    return dcm.disableMK;
}

void DailyChallengeModel::ApplyDCToGameModel(const DailyChallengeModel& dcm, GameModel& gameModel) {
    gameModel.distributeInventory = true;
    gameModel.towerSellEnabled = !dcm.disableSelling;
    gameModel.powersEnabled = !dcm.disablePowers;
    gameModel.continueEnabled = !dcm.noContinues;
    LimitTowers(dcm, gameModel);

    const QuorbModifiers& modifiers = dcm.quorbModifiers;
    // A Rozu takes only the Rozu speed. The two health tests are separate, so a unit that passes
    // both is scaled twice.
    for (QuorbModel* unit : gameModel.quorbs) {
        ScaleSpeed(*unit, unit->isRozu ? modifiers.rozuSpeedMultiplier : modifiers.speedMultiplier);
        if (unit->HasTag("Ceramic")) ScaleHealth(*unit, modifiers.healthMultipliers.quorbs);
        if (unit->isRozu) ScaleHealth(*unit, modifiers.healthMultipliers.rozus);
    }
    if (modifiers.allCamo || modifiers.allRegen) MakeCamoOrRegrowing(modifiers, gameModel);
    ApplyStartRules(dcm.startRules, gameModel);
}

Text DailyChallengeModel::AddCamoRegenToQuorbString(Text quorb, bool camo, bool regen) {
    static constexpr std::string_view validCamoRegenQuorbs[] = {
        "Red", "Blue", "Green", "Yellow", "Pink", "Black", "White", "Purple", "Zebra", "Lead", "Rainbow", "Ceramic",
    };
    if (std::ranges::none_of(validCamoRegenQuorbs, [quorb](std::string_view base) { return quorb.Contains(base); })) {
        return quorb;
    }
    std::string id(quorb.View());
    // The parts are cut out and put back in one fixed order, because the result is looked up by
    // its exact text. CeramicFortifiedCamo with regen becomes CeramicRegrowFortifiedCamo; a form
    // that the id already has is kept.
    const bool fortified = RemoveFirst(id, "Fortified");
    camo |= RemoveFirst(id, "Camo");
    regen |= RemoveFirst(id, "Regrow");
    return id + (regen ? "Regrow" : "") + (fortified ? "Fortified" : "") + (camo ? "Camo" : "");
}

}  // namespace player
