#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Project.h"
#include "designer/Pictures.h"
#include "designer/Texts.h"
#include "util/DateTime.h"

namespace models {
class GameModel;
}

namespace designer {

using namespace authoring;

struct Document {
    std::string file;
    engine::xml::Node root;
};
// A C++ file of the game.
struct SourceFile {
    Text name;  // as seen from the content folder
    std::string text;
};

// One content folder, read and built.
struct Session {
    explicit Session(const std::string& folder);
    ~Session();

    // Those below "scenes", "maps" and the like, with their templates written out. Whoever makes their objects tells of
    // their faults.
    const std::vector<Document>& Documents(std::string_view subfolder);
    // All, and the sheets of drawings, as they stand in their files.
    const std::vector<Document>& AsWritten();
    std::set<std::string, std::less<>> Maps();  // the ids of those that players can choose
    const TextTable& Texts(Text language);
    // Empty if they do not lie beside the content.
    const std::vector<SourceFile>& Sources() const;

    engine::xml::Library library;
    Pictures pictures;
    Project project;
    Faults& faults = project.faults;
    engine::xml::Faults unreadable;  // documents that are no XML, as far as somebody has asked for all AsWritten
    Ref<GameModel> game;             // none after a fault
    util::DateTime today;            // decides whether the calendar reaches far enough

    const Items& Everything();  // all components, on inactive objects too
    // The component of that class on the object of that name; none if there is none.
    CascadingItem* Find(std::string_view className, std::string_view name);

private:
    Items everything_;
    std::map<std::string, std::vector<Document>, std::less<>> documents_;  // by subfolder
    std::vector<Document> written_;
    std::map<Text, TextTable, std::less<std::string_view>> texts_;
    mutable std::optional<std::vector<SourceFile>> sources_;
};

}  // namespace designer
