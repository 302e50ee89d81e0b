/*
 * Goes through all documents once, in the constructor, and keeps which templates and styles they
 * define and who includes them. The other methods only look things up in these tables, to tell
 * which document to include or which template brings a name. Nothing changes after the
 * constructor, so the views handed out hold as long as this object and the session's documents do.
 */
#include "designer/Templates.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>

#include "designer/Session.h"

namespace designer {

namespace fs = std::filesystem;
using engine::xml::Node;

Templates::Templates(Session& session) {
    // All names are needed before the main loop, as a document may include one that comes later.
    std::set<std::string, std::less<>> files;
    for (const Document& document : session.AsWritten()) files.insert(document.file);
    for (const auto& [file, root] : session.AsWritten()) {
        // Whoever includes any other document gets a second one of all that it holds.
        const bool onlyDefines = std::ranges::all_of(root.children, [](const Node& node) {
            return node.name == "template" || node.name == "include" || node.name == "style" || node.name == "states";
        });
        ForEachElement(root, [&](const Node& node) {
            if (node.name == "template") Read(file, node);
            if (onlyDefines && node.name == "template")
                documents_[std::string(ClassIn(node.Get("name")))].push_back(file);
            if (onlyDefines && node.name == "style") documents_[StyleName(node.Get("name"))].push_back(file);
            if (node.name != "include") return;
            // From "ui/shop/A.xml" the file "../common.xml" becomes "ui/common.xml". If no such
            // document exists, the path is taken as written, from the root of the content.
            const std::string beside = (fs::path(file).parent_path() / node.Get("file")).lexically_normal();
            users_[files.contains(beside) ? beside : std::string(node.Get("file"))].push_back(file);
        });
    }
}

void Templates::Read(const std::string& file, const Node& definition) {
    // ofDocument_ and with_ go by the name that ClassIn() gives, as documents_ does. The other
    // tables keep the name as written, since that is what a hint should show.
    const std::string name(ClassIn(definition.Get("name")));
    ForEachElement(definition, [&](const Node& node) {
        // The first template that declares a variable stays its source; emplace() does not replace
        // it.
        if (node.name.View().ends_with("Variable")) declaring_.emplace(node.Get("id"), definition.Get("name"));
    });
    ++ofDocument_[file][name];
    if (name != definition.Get("name")) with_.insert(name);
    if (file.starts_with("ui/") && !definition.children.empty())
        making_.emplace(definition.children.front().name, definition.Get("name"));
    // Only documents directly in ui/ count: "ui/common.xml" does, "ui/shop/A.xml" does not.
    if (fs::path(file).parent_path() == "ui")
        for (const auto& parameter : definition.attributes)
            parameters_[std::string(parameter.name)].emplace(definition.Get("name"));
}

// The prefix keeps a style "Lead" apart from a template "Lead" in documents_.
std::string Templates::StyleName(std::string_view style) { return fmt::format("style {}", style); }

std::string_view Templates::Declaring(std::string_view variable) const {
    const auto found = declaring_.find(variable);
    return found == declaring_.end() ? std::string_view() : found->second;
}

std::vector<std::string_view> Templates::UsersOf(std::string_view document) const {
    const auto users = users_.find(document);
    return users == users_.end() ? std::vector<std::string_view>()
                                 : std::vector<std::string_view>(users->second.begin(), users->second.end());
}

// Climbs from the document to those that include it, then to their users. With one step only a
// direct include counts, and the limit also ends the search where documents include each other in
// a circle.
bool Templates::Includes(std::string_view user, std::string_view document, int steps) const {
    return std::ranges::any_of(UsersOf(document), [&](std::string_view other) {
        return other == user || (steps > 1 && Includes(user, other, steps - 1));
    });
}

// Takes the document of a fitting kind that shares the longest start of its path with the user,
// and the first of equals. At last a document in ui/ that includes the chosen one replaces it if
// more documents use it.
std::string_view Templates::DocumentWith(std::string_view name, std::string_view user) const {
    std::string_view nearest;
    std::ptrdiff_t longest = 0;
    const auto known = documents_.find(name);
    if (known == documents_.end()) return nearest;
    for (const std::string_view document : known->second) {
        // For the user "ui/shop/B.xml", "ui/shop/A.xml" shares 8 characters and "ui/common.xml" 3,
        // so the first is nearer.
        const std::ptrdiff_t shared = std::ranges::mismatch(document, user).in1 - document.begin();
        // A document under game/ is offered only those whose path starts with "game", while others
        // may also take from ui/.
        const bool isOfKind = document.starts_with(user.substr(0, user.find('/'))) ||
                              (document.starts_with("ui/") && !user.starts_with("game/"));
        if (!isOfKind || (!nearest.empty() && shared <= longest)) continue;
        nearest = document;
        longest = shared;
    }
    // Better the one by which most others get it, as ui/common.xml.
    for (const std::string_view document : UsersOf(nearest))
        if (document.starts_with("ui/") && UsersOf(document).size() > UsersOf(nearest).size()) nearest = document;
    return nearest;
}

const Names& Templates::In(std::string_view document) const {
    // Static, because a reference to it is returned where the document defines no template.
    static const Names none;
    const auto own = ofDocument_.find(document);
    return own == ofDocument_.end() ? none : own->second;
}

Names Templates::OfTowers() const {
    Names names;
    for (const auto& [name, documents] : documents_)
        if (documents[0].starts_with("game/")) names[name] = 1;
    return names;
}

std::string_view Templates::Making(std::string_view className) const {
    const auto made = making_.find(className);
    return made == making_.end() ? "" : std::string_view(made->second);
}

std::string_view Templates::OnlyWith(std::string_view parameter) const {
    const auto templates = parameters_.find(parameter);
    // With two or more templates the parameter points to none of them, so there is no answer.
    const bool isOne = templates != parameters_.end() && templates->second.size() == 1;
    return isOne ? std::string_view(*templates->second.begin()) : "";
}

}  // namespace designer
