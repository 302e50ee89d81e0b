#include "designer/rules/Rules.h"

namespace designer {

void CheckFiles(Session& session);
void CheckDocuments(Session& session);
void CheckShop(Session& session);
void CheckHeroes(Session& session);
void CheckPrices(Session& session);
void CheckNumbers(Session& session);
void CheckAttacks(Session& session);
void CheckShots(Session& session);
void CheckIds(Session& session);
void CheckReferences(Session& session);
void CheckNeeded(Session& session);
void CheckTextTables(Session& session);
void CheckUpgrades(Session& session);
void CheckRanks(Session& session);
void CheckRewards(Session& session);
void CheckAssets(Session& session);
void CheckLanguages(Session& session);
void CheckTextKeys(Session& session);
void CheckBareTexts(Session& session);
void CheckTextSizes(Session& session);
void CheckScreens(Session& session);
void CheckControls(Session& session);
void CheckMaps(Session& session);
void CheckSettings(Session& session);

std::span<const Rule> Rules() {
    static constexpr Rule all[] = {
        // Whether all can be read and made
        {"files", CheckFiles, 0},
        {"documents", CheckDocuments, 0},
        // Whether each thing is right by itself
        {"shop", CheckShop, 1},
        {"heroes", CheckHeroes, 1},
        {"prices", CheckPrices, 1},
        {"numbers", CheckNumbers, 1},
        {"attacks", CheckAttacks, 1},
        {"shots", CheckShots, 1},
        {"ids", CheckIds, 1},
        {"references", CheckReferences, 1},
        {"needed", CheckNeeded, 1},
        {"tables", CheckTextTables, 1},
        // Whether it has what it needs elsewhere
        {"upgrades", CheckUpgrades, 2},
        {"ranks", CheckRanks, 2},
        {"rewards", CheckRewards, 2},
        {"assets", CheckAssets, 2},
        {"texts", CheckTextKeys, 2},
        {"languages", CheckLanguages, 2},
        {"bare", CheckBareTexts, 2},
        {"sizes", CheckTextSizes, 2},
        {"screens", CheckScreens, 2},
        {"controls", CheckControls, 2},
        {"maps", CheckMaps, 2},
        {"settings", CheckSettings, 2},
    };
    return all;
}

}  // namespace designer
