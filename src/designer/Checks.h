#pragma once

#include <string_view>

#include "designer/Session.h"

namespace engine {
class Scene;
}

// What `content check` finds out. Each check asks the components and the documents, so it has something to say even
// when no game data was built. What it is about stands at the head of its file.
namespace designer {

class Preview;

// The subjects that one can ask for.
void CheckRules(Session& session);
void CheckAssets(Session& session);
void CheckTexts(Session& session);
void CheckMaps(Session& session);
void CheckScreens(Session& session);
void CheckSettings(Session& session);
void ReportOddities(Session& session);

void CheckFiles(Session& session);  // before all others

// Of the rules
void CheckShop(Session& session);
void CheckNumbers(Session& session);
void CheckFields(Session& session);
void CheckTowerNames(Session& session);
void CheckIds(Session& session);
void CheckReferences(Session& session);
void CheckAttacks(Session& session);
void CheckFlyers(Session& session);
void CheckShots(Session& session);
void CheckGame(Session& session);
void CheckProgress(Session& session);
void CheckUpgrades(Session& session);

// Of the assets
void CheckDocuments(Session& session);
void CheckNamedAssets(Session& session);

// Of the texts
void CheckTextTables(Session& session);
void CheckTextKeys(Session& session);
void CheckTowerTexts(Session& session);

// Of the screens
void CheckControls(Session& session);
void CheckStates(Session& session);
void CheckClasses(Session& session);
void CheckMembers(Session& session);
void CheckCalls(Session& session);
void CheckRecords(Session& session);
void CheckTwins(Session& session);
void CheckWaysOut(Session& session);
void CheckNavigation(Session& session);
void CheckBindings(Session& session, Preview& preview);
void CheckPatterns(const Preview& preview, engine::Scene& scene);
void CheckToggles(const Preview& preview, engine::Scene& scene);
void CheckLooks(Session& session, Preview& preview);

// Of the oddities
void ReportOutliers(Session& session);

// Each tower is of one.
inline constexpr std::string_view kTowerSets[] = {"Primary", "Military", "Magic", "Support"};

// That it gives something, and only powers and towers that there are.
void CheckLoot(Session& session, std::string_view loot, const Place& place);

}  // namespace designer
