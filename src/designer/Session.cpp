/*
 * Loads a content folder once and answers questions about it from memory. The constructor measures
 * the pictures and then builds the game from the project; documents, texts and the list of
 * components are read when first asked for and kept in the session.
 */
#include "designer/Session.h"

#include "models/game/GameModel.h"

namespace designer {

Session::Session(const std::string& folder) : library(folder), pictures(library) {
    pictures.Measure(project);
    game = BuildContent(project, library);
}

Session::~Session() = default;

const std::vector<Document>& Session::Documents(std::string_view subfolder) {
    // The entry is made before the files are read, so a subfolder without files is remembered too.
    // Entries of a std::map stay where they are, so references given out earlier outlast later
    // calls.
    const auto [known, isNew] = documents_.try_emplace(std::string(subfolder));
    if (isNew)
        for (const std::string& file : library.List(subfolder))
            known->second.push_back({file, library.Expand(file, faults.refused)});
    return known->second;
}

std::set<std::string, std::less<>> Session::Maps() {
    std::set<std::string, std::less<>> ids;
    for (const Document& document : Documents("maps"))
        ForEachElement(document.root, [&](const Node& node) {
            if (node.name == "MapDetails") ids.emplace(node.Get("id"));
        });
    return ids;
}

const TextTable& Session::Texts(Text language) {
    const auto [known, isNew] = texts_.try_emplace(language);
    if (isNew)
        ForEachTextLine(library.Folder(), language, [&table = known->second](const TextLine& line) {
            // The first line with a key wins, and a line without a value counts as an empty text.
            table.try_emplace(line.key, Entry{line.place, line.value.value_or("")});
        });
    return known->second;
}

const Items& Session::Everything() {
    if (everything_.empty()) everything_ = project.Everything();
    return everything_;
}

CascadingItem* Session::Find(std::string_view className, std::string_view name) {
    // Several objects can share a name; the first that has the component decides.
    for (const SceneObject* object : project.Named(name))
        if (CascadingItem* item = object->Get(className)) return item;
    return nullptr;
}

}  // namespace designer
