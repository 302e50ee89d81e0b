#pragma once

#include "models/core/Model.h"

namespace models {

// What a player's rank takes and gives.
class RankInfoModel final : public Model {
public:
    DEFINITION(RankInfoModel, Model)
    int rank;
    float totalXpNeeded;
    float xpNeededThisLevel;  // without effect
    Text levelUnlockString;   // rewards, separated by commas: "Tower:ID", "Hero:ID", "MM:AMOUNT", "Knowledge"
    Array<Text> levelUnlocks;

    bool HasKnowledge() const { return Has("Knowledge"); }
    bool HasTower() const { return Has("Tower"); }
    bool HasHero() const { return Has("Hero"); }
    bool HasMM() const { return Has("MM"); }
    Text GetTower() const { return ValueOf("Tower", ""); }
    Text GetHero() const { return ValueOf("Hero", ""); }
    Text GetMM() const { return ValueOf("MM", "0"); }
    void Built();

private:
    bool Has(std::string_view kind) const;
    Text ValueOf(std::string_view kind, Text otherwise) const;
};

}  // namespace models
