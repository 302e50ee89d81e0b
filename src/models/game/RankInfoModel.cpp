/*
 * Splits a rank's comma-separated rewards into levelUnlocks once, when the definition is built;
 * the questions about rewards then search that array.
 */
#include "models/game/RankInfoModel.h"

#include "models/core/Describe.h"
#include "util/TextFormat.h"

namespace models {

DEFINE_MODEL(RankInfoModel, "Assets.Scripts.Models") {
    f.KeepsName();
    FIELDS(rank, totalXpNeeded, xpNeededThisLevel, levelUnlockString, levelUnlocks);
    f.Computes({levelUnlocks});
}

void RankInfoModel::Built() { levelUnlocks = Array<Text>(CommaSeperatedListToStringArray(levelUnlockString)); }

bool RankInfoModel::Has(std::string_view kind) const {
    // Compares only the beginning, so "Hero" finds "Hero:ID".
    for (Text unlock : levelUnlocks)
        if (unlock.StartsWith(kind)) return true;
    return false;
}

Text RankInfoModel::ValueOf(std::string_view kind, Text otherwise) const {
    for (Text unlock : levelUnlocks) {
        const std::size_t colon = unlock.View().find(':');
        // "MM:50" gives "50". An entry without a colon is passed over, and the fallback is
        // returned if no other fits.
        if (unlock.StartsWith(kind) && colon != std::string_view::npos) return unlock.View().substr(colon + 1);
    }
    return otherwise;
}

}  // namespace models
