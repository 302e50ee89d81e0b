/*
 * Describes a difficulty to the model system and answers two questions about difficulties.
 * GetScaledVezadoMoney fits the reward of a win to the track, and GetRegularDifficultyForMode
 * gives the difficulty that belongs to a special mode. Both compare exact texts, so an unknown one
 * falls through to the last return.
 */
#include "models/game/Difficulty.h"

#include <algorithm>

#include "models/core/Describe.h"
#include "models/mods/ModModels.h"

namespace models {

DEFINE_MODEL(DifficultyModel, "Assets.Scripts.Models.Difficulty") {
    f.KeepsName();
    FIELDS(id, startRound, endRound, vezadoMoney, mod, intermediateVezadoMoneyScale, advancedVezadoMoneyScale,
           expertVezadoMoneyScale);
    f.Children({mod});
    f.Within({startRound}, 1, 100000);
}

void DifficultyModel::Built() {
    if (mod) AddChild(mod->mutatorMods);  // so walks from here meet every modifier twice
}

float DifficultyModel::GetScaledVezadoMoney(Text trackDifficulty) const {
    // With vezadoMoney 100 and a scale of 1.5 an Intermediate track gives 150. A name that matches
    // none of the three gives the plain 100.
    if (trackDifficulty == "Intermediate") return vezadoMoney * intermediateVezadoMoneyScale;
    if (trackDifficulty == "Advanced") return vezadoMoney * advancedVezadoMoneyScale;
    if (trackDifficulty == "Expert") return vezadoMoney * expertVezadoMoneyScale;
    return vezadoMoney;
}

Text ModeType::GetRegularDifficultyForMode(Text mode) {
    const auto isOneOf = [&](std::initializer_list<const char*> modes) {
        return std::any_of(modes.begin(), modes.end(), [&](const char* one) { return mode == one; });
    };
    if (isOneOf({PrimaryOnly, Deflation})) return DifficultyType::Easy;
    if (isOneOf({MilitaryOnly, Apopalypse, Reverse})) return DifficultyType::Medium;
    // Standard, Sandbox and unknown names are in none of the lists and end at the null below.
    if (isOneOf({MagicOnly, HalfCash, DoubleRozuHealth, AlternateQuorbsRounds, Derorevivi, ZEDADA}))
        return DifficultyType::Hard;
    return nullptr;
}

}  // namespace models
