#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "authoring/Content.h"
#include "authoring/cascade/CascadingItem.h"
#include "designer/Elements.h"
#include "designer/Pictures.h"
#include "designer/Texts.h"
#include "engine/xml/Library.h"
#include "util/DateTime.h"

namespace models {
class GameModel;
}

namespace designer {

using namespace authoring;

struct Document {
    std::string file;
    Node root;
};

// One content folder, read and built. All rules ask this, so each thing is read once.
struct Session {
    explicit Session(const std::string& folder);
    ~Session();

    // Those below "scenes", "maps" and the like, with their templates written out.
    const std::vector<Document>& Documents(std::string_view subfolder);
    std::set<std::string, std::less<>> Maps();  // the ids of those that players can choose
    const TextTable& Texts(Text language);

    const Items& Everything();  // all components, on inactive objects too
    // The component of that class on the object of that name; none if there is none.
    CascadingItem* Find(std::string_view className, std::string_view name);

    engine::xml::Library library;
    Pictures pictures;
    Project project;
    Refusals& faults = project.faults;
    Ref<GameModel> game;   // none after a fault
    util::DateTime today;  // decides whether the calendar reaches far enough

private:
    Items everything_;
    std::map<std::string, std::vector<Document>, std::less<>> documents_;  // by subfolder
    std::map<Text, TextTable, std::less<std::string_view>> texts_;
};

}  // namespace designer
