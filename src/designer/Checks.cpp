#include "designer/Checks.h"

#include "designer/Preview.h"

namespace designer {

void CheckRules(Session& session) {
    // After the first, what is misspelt there is not told again by the others. The last goes by the finished game.
    for (const auto check : {CheckShop, CheckNumbers, CheckFields, CheckTowerNames, CheckIds, CheckReferences,
                             CheckAttacks, CheckFlyers, CheckShots, CheckGame, CheckProgress, CheckUpgrades})
        check(session);
}

void CheckTexts(Session& session) {
    for (const auto check : {CheckTextTables, CheckTextKeys, CheckTowerTexts}) check(session);
}

void CheckScreens(Session& session) {
    if (!session.faults.refused.IsEmpty()) return;  // what nobody finds is not used either
    for (const auto check : {CheckControls, CheckStates, CheckClasses, CheckMembers, CheckCalls, CheckRecords,
                             CheckTwins, CheckWaysOut, CheckNavigation})
        check(session);
    Preview preview(session);
    if (!preview.Code().AreThere()) return;  // which says what it fills in, and what it shows by turns
    CheckBindings(session, preview);
    CheckLooks(session, preview);
}

}  // namespace designer
