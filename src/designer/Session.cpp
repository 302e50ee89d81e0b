#include "designer/Session.h"

#include <filesystem>

#include "authoring/Content.h"
#include "models/game/GameModel.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {

namespace fs = std::filesystem;

Session::Session(const std::string& folder) : library(folder), pictures(library) {
    pictures.Measure(project);
    game = BuildContent(project, library);
}

Session::~Session() = default;

const std::vector<Document>& Session::Documents(std::string_view subfolder) {
    const auto [known, isNew] = documents_.try_emplace(std::string(subfolder));
    engine::xml::Faults toldElsewhere;
    if (isNew)
        for (const std::string& file : library.List(subfolder))
            known->second.push_back({file, library.Expand(file, toldElsewhere)});
    return known->second;
}

const std::vector<Document>& Session::AsWritten() {
    if (!written_.empty()) return written_;
    for (const char* ending : {".xml", ".svg"})
        for (const std::string& file : library.List("", ending))
            written_.push_back(
                {file, engine::xml::Parse(util::ReadText(library.Folder() + '/' + file), file, unreadable)});
    return written_;
}

std::set<std::string, std::less<>> Session::Maps() {
    std::set<std::string, std::less<>> ids;
    for (const Document& document : Documents("maps"))
        ForEachElement(document.root, [&](const engine::xml::Node& node) {
            if (node.name == "MapDetails") ids.emplace(node.Get("id"));
        });
    return ids;
}

const TextTable& Session::Texts(Text language) {
    const auto [known, isNew] = texts_.try_emplace(language);
    if (isNew)
        ForEachTextLine(*this, language, [&table = known->second](const TextLine& line) {
            table.try_emplace(std::string(Trim(line.key)), Entry{line.place, line.value.value_or("")});
        });
    return known->second;
}

const std::vector<SourceFile>& Session::Sources() const {
    if (sources_) return *sources_;
    sources_.emplace();
    const fs::path content = library.Folder();
    std::error_code noSources;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(content / ".." / "src", noSources)) {
        if (!file.is_regular_file() || file.path().parent_path().filename() == "designer") continue;
        sources_->push_back({file.path().lexically_relative(content).string(), util::ReadText(file.path())});
    }
    return *sources_;
}

const Items& Session::Everything() {
    if (everything_.empty()) everything_ = project.Everything();
    return everything_;
}

CascadingItem* Session::Find(std::string_view className, std::string_view name) {
    for (const SceneObject* object : project.Named(name))
        if (CascadingItem* item = object->Get(className)) return item;
    return nullptr;
}

}  // namespace designer
