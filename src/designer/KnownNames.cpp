#include "designer/KnownNames.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>

#include "authoring/cascade/ComponentClass.h"
#include "designer/Elements.h"
#include "designer/Session.h"
#include "designer/Sources.h"
#include "designer/Towers.h"
#include "engine/objects/Component.h"
#include "player/texts/LocalizationManager.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Node;

// It, and the pieces of a list.
void AddWords(const std::string& value, Names& words) {
    if (value.find('=') != value.npos) return;  // a condition
    ++words[value];
    for (const char separator : {' ', ','})
        for (const std::string_view word : util::Split(value, separator))
            if (word.size() < value.size()) ++words[std::string(word)];
}

}  // namespace

std::string KnownNames::OfStyle(std::string_view name) { return fmt::format("style {}", name); }

std::string_view KnownNames::LayerOf(std::string_view file) {
    const std::size_t layer = file.find("src/") + 4;
    return file.substr(0, file.find('/', layer));
}

KnownNames::KnownNames(Session& session) {
    ReadDocuments(session);
    for (const authoring::ComponentClass* type : authoring::ComponentClass::All())
        elements[std::string(type->name)] += kSure;
    ReadClasses(session);
    for (const baker::Drawing& drawing : session.pictures.Drawings())
        words[drawing.name] = pictures[drawing.name] = kSure;
    for (const auto& [name, value] : session.pictures.Art().palette)
        palette.emplace(name, engine::Color::FromHex(value).value_or(engine::Color()));
    for (const std::string& sound : session.pictures.Sounds()) words[sound] = sounds[sound] = kSure;
    for (const CascadingItem* tower : session.project.All("Tower"))
        if (IsBaseTower(*tower)) towers[std::string(tower->object.name)] = kSure;
    ReadTexts(session);
}

void KnownNames::ReadDocuments(Session& session) {
    engine::xml::Faults toldAlready;
    for (const char* ending : {".xml", ".svg"})
        for (const std::string& file : session.library.List("", ending)) files.insert(file);
    for (const std::string& file : files) {
        words[std::filesystem::path(file).stem()] += kSure;  // of a screen, a map
        const Node document =
            engine::xml::Parse(util::ReadText(session.library.Folder() + '/' + file), file, toldAlready);
        // Whoever includes any other document gets a second one of all that it holds.
        const bool onlyDefines = std::ranges::all_of(document.children, [](const Node& node) {
            return node.name == "template" || node.name == "include" || node.name == "style" || node.name == "states";
        });
        ForEachElement(document, [&](const Node& node) {
            const std::string name(ClassIn(node.name == "template" ? node.Get("name") : node.name.View()));
            ++elements[name];
            if (node.name == name) asElements.insert(name);
            if (node.name == "template") {
                ++ownTemplates[file][name];
                ReadTemplate(file, node);
            }
            if (onlyDefines && node.name == "template") templates[name].push_back(file);
            if (onlyDefines && node.name == "style") templates[OfStyle(node.Get("name"))].push_back(file);
            if (node.name == "include") {
                const std::string beside =
                    (std::filesystem::path(file).parent_path() / node.Get("file")).lexically_normal();
                users[files.contains(beside) ? beside : std::string(node.Get("file"))].push_back(file);
            }
            const std::string here = fmt::format("{} {}", node.place.ToString(), ClassIn(node.name));
            written.insert(here);
            if (node.children.empty() && !node.name.StartsWith("with.")) bare.insert(here);
            ReadAttributes(file, node);
        });
    }
}

void KnownNames::ReadTemplate(std::string_view file, const Node& definition) {
    const std::string_view name = definition.Get("name");
    if (name.starts_with("with.")) withTemplates.emplace(ClassIn(name));
    if (file.starts_with("ui/") && !definition.children.empty()) madeBy.emplace(definition.children.front().name, name);
    if (std::filesystem::path(file).parent_path() == "ui")
        for (const auto& parameter : definition.attributes) takenBy[std::string(parameter.name)].emplace(name);
}

void KnownNames::ReadAttributes(const std::string& file, const Node& node) {
    const bool isOfScreens = !file.starts_with("display/") && !file.starts_with("art/");
    for (const auto& [name, value] : node.attributes) {
        ++fields[std::string(ClassIn(node.name))][std::string(name.View())];
        AddWords(value, words);
        AddWords(value, wordsOf[file]);
        if (name == "colour" && isOfScreens) ++colours[value];
        if (name == "id" && node.name.View().ends_with("Variable")) ++variables[value];
        else if (name == "name" || name == "id") ++namesOf[file][value];
    }
}

// As "Weak<Label> title, body_;".
void KnownNames::ReadMembers(std::string_view source) {
    constexpr std::string_view kClass = "    COMPONENT(", kMember = "    Weak<";
    std::string_view owner;
    for (const std::string_view line : util::Split(source, '\n')) {
        if (line.starts_with(kClass)) owner = line.substr(kClass.size(), line.find(',') - kClass.size());
        if (line.starts_with("};")) owner = {};
        if (owner.empty() || !line.starts_with(kMember) || line.find('>') == line.npos) continue;
        const std::string_view type = line.substr(kMember.size(), line.find('>') - kMember.size());
        for (std::string_view name : util::Split(line.substr(line.find('>') + 1), ',')) {
            name = util::Trim(name.substr(0, name.find(';')));
            if (name.ends_with('_')) name.remove_suffix(1);
            wanted.emplace(fmt::format("{}.{}", owner, name), type.substr(type.rfind(':') + 1));
        }
    }
}

void KnownNames::ReadClasses(Session& session) {
    ForEachSource(session, [&](Text file, std::string_view source) {
        const auto collect = [&](std::string_view call, auto read) {
            for (std::size_t at = 0; (at = source.find(call, at)) != source.npos;) {
                at += call.size();
                read(std::string(source.substr(at, source.find_first_of(",)", at) - at)));
            }
        };
        collect(" COMPONENT(", [&](const std::string& name) { declared.insert(name); });
        ReadMembers(source);
        collect("DEFINE_COMPONENT(", [&](const std::string& name) {
            defined.emplace(name, file);
            if (engine::ComponentClass::Find(name)) layers.emplace(LayerOf(file));
        });
    });
    for (const std::string& name : declared) elements[name] += kSure;
}

void KnownNames::ReadTexts(Session& session) {
    using player::LocalizationManager;
    for (const std::string& file :
         LocalizationManager::FilesOf(session.library.Folder(), LocalizationManager::kEnglish)) {
        tables.insert(std::filesystem::path(file).stem());
        const std::string table = util::ReadText(file);
        for (const auto& line : LocalizationManager::ReadLines(table, true)) {
            textKeys[line.key] += kSure;
            if (line.value) keysOf.emplace(*line.value, line.key);
        }
    }
}

}  // namespace designer
