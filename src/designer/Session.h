#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "designer/Pictures.h"
#include "util/DateTime.h"

namespace models {
class GameModel;
}

namespace designer {

using namespace authoring;

// A document with its templates written out, or a C++ file of the game.
struct Document {
    std::string file;
    engine::xml::Node root;
};
struct SourceFile {
    Text name;  // as seen from the content folder
    std::string text;
};

// One content folder, read and built.
struct Session {
    explicit Session(const std::string& folder);
    ~Session();

    // Those below "scenes", "maps" and the like. Whoever makes their objects tells of their faults.
    const std::vector<Document>& Documents(std::string_view subfolder);
    // Empty if they do not lie beside the content.
    const std::vector<SourceFile>& Sources() const;

    engine::xml::Library library;
    Pictures pictures;
    Project project;
    Faults& faults = project.faults;
    Ref<GameModel> game;   // none after a fault
    util::DateTime today;  // decides whether the calendar reaches far enough

    // The component of that class on the object of that name; none if there is none.
    CascadingItem* Find(std::string_view className, std::string_view name);

private:
    std::map<std::string, std::vector<Document>, std::less<>> documents_;  // by subfolder
    mutable std::optional<std::vector<SourceFile>> sources_;
};

// The subjects of `content check`. Each goes by the components, so it has something to say even when nothing was built.
void CheckRules(Session& session);  // what the code of the game relies on
void CheckAssets(Session& session);
void CheckTexts(Session& session);
void CheckMaps(Session& session);
void CheckScreens(Session& session);  // that every screen which is opened is there
void CheckSettings(Session& session);
void ReportOddities(Session& session);
void ReportOutliers(Session& session);

// Of the rules: the names and ids by which a match finds something in a tower.
void CheckTowerNames(Session& session);
// Of the rules: numbers that were forgotten, or given in another unit.
void CheckNumbers(Session& session);
// Of the rules: that each field which is written means something.
void CheckFields(Session& session);
// Of the rules: that shots fly to their targets, and figures and craft move.
void CheckShots(Session& session);
// Of the rules: that each upgrade is worth buying.
void CheckUpgrades(Session& session);
// Of the screens: that each has a way back, and its buttons do something.
void CheckControls(Session& session);
// Of the screens: what was copied, and not adapted.
void CheckTwins(Session& session);
// Of the screens: that what stands in them is filled in and heard, and that a player sees and reaches it.
class Preview;
void CheckBindings(Session& session, Preview& preview);
void CheckLooks(Session& session, Preview& preview);
// Of the screens: that their classes get the objects that they use.
void CheckMembers(Session& session);
// Of the screens: that the profile keeps what it holds.
void CheckRecords(Session& session);
// Of the assets: that every scene and display can be made.
void CheckDocuments(Session& session);
bool IsBaseTower(const CascadingItem& item);  // of a Family, and not one that a tower makes
// That it gives something, and only powers and towers that there are.
void CheckLoot(Session& session, std::string_view loot, const Place& place);

}  // namespace designer
