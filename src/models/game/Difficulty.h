/*
 * Declares the definition of a difficulty together with the texts that name difficulties and
 * modes. The texts are compared as they are, so the same spelling has to appear in the game data
 * and in whatever asks for a mode. GameModel reaches the reward through its difficultyModels.
 */
#pragma once

#include "models/core/Model.h"

namespace models {

class ModModel;

// A difficulty of the game. Maps have a DifficultyModel of their own (models/maps/MapModels.h).
class DifficultyModel final : public Model {
public:
    DEFINITION(DifficultyModel, Model)
    Text id;
    int startRound;
    int endRound;
    float vezadoMoney;  // for a win on a beginner track
    // May be null; Built then adds no modifiers as children.
    Ref<ModModel> mod;
    // The three scales are factors on vezadoMoney, so 1 leaves the reward as it is.
    float intermediateVezadoMoneyScale;
    float advancedVezadoMoneyScale;
    float expertVezadoMoneyScale;

    float GetScaledVezadoMoney(Text trackDifficulty) const;
    void Built();
};

struct DifficultyType {
    static constexpr const char* Easy = "Easy";
    static constexpr const char* Medium = "Medium";
    static constexpr const char* Hard = "Hard";
    static constexpr const char* allDifficulties[] = {Easy, Medium, Hard};
};

struct ModeType {
    static constexpr const char* Standard = "Standard";
    static constexpr const char* PrimaryOnly = "PrimaryOnly";
    static constexpr const char* Deflation = "Deflation";
    static constexpr const char* MilitaryOnly = "MilitaryOnly";
    static constexpr const char* Apopalypse = "Apopalypse";
    static constexpr const char* Reverse = "Reverse";
    static constexpr const char* MagicOnly = "MagicOnly";
    static constexpr const char* HalfCash = "HalfCash";
    static constexpr const char* DoubleRozuHealth = "DoubleRozuHealth";
    static constexpr const char* AlternateQuorbsRounds = "AlternateQuorbsRounds";
    static constexpr const char* Derorevivi = "Derorevivi";
    // The text differs from the constant's name: a mode given as "ZEDADA" would match nothing.
    static constexpr const char* ZEDADA = "Clicks";
    static constexpr const char* Sandbox = "Sandbox";
    static constexpr const char* allModes[] = {
        Standard,         PrimaryOnly,           Deflation,  MilitaryOnly, Apopalypse, Reverse, MagicOnly, HalfCash,
        DoubleRozuHealth, AlternateQuorbsRounds, Derorevivi, ZEDADA,       Sandbox,
    };
    // A reference to the same array and not a copy. The 3 is part of its type, so a fourth
    // difficulty does not compile until it is changed here too.
    static constexpr const char* const (&difficuiltyType)[3] = DifficultyType::allDifficulties;

    // The difficulty on which a special mode is played; absent for the others.
    static Text GetRegularDifficultyForMode(Text mode);
};

}  // namespace models
