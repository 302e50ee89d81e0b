#pragma once

#include <map>
#include <optional>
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
    const TextTable& Texts(Text language);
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
    std::map<Text, TextTable, std::less<std::string_view>> texts_;
    mutable std::optional<std::vector<SourceFile>> sources_;
};

}  // namespace designer
