/*
 * Checks the names of pictures, sounds, towers, powers and maps that stand as text in the sources
 * and in the documents of scenes, maps and display. The constructor collects what exists, as top
 * folders and as ids, and Run then goes through the text and compares. A name with a known folder
 * has to lead to something (Need), and a literal that nearly equals an id is refused as a slip
 * (FindSlip).
 */
#include <fmt/core.h>

#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"

// What the code shows and plays by name, and what an action of a document is given.
namespace designer {
namespace {

class NamedAssetCheck {
public:
    explicit NamedAssetCheck(Session& session) : session_(session), pictures_(session.pictures) {
        for (const baker::Drawing& drawing : pictures_.Drawings()) AddFolderOf(drawing.name);
        for (const std::string& sound : pictures_.Sounds()) AddFolderOf(sound);
        for (const CascadingItem* tower : session_.project.All("Tower"))
            if (IsBaseTower(*tower)) ids_.emplace(tower->object.name);
        for (const CascadingItem* power : session_.project.All("Power")) ids_.emplace(power->object.name);
        for (const std::string& map : session_.Maps()) ids_.insert(map);
    }

    void Run() {
        ForEachSource(session_, [&](Text file, std::string_view source) {
            if (file.Contains("/models/")) return;  // start values, which each document replaces
            ForEachLiteral(file, source, [&](const Literal& literal) {
                if (!literal.isWhole) return;
                Need(literal.text, literal.place);
                FindSlip(literal);
            });
        });
        for (const char* folder : {"scenes", "maps", "display"}) {
            for (const Document& document : session_.Documents(folder)) {
                ForEachElement(document.root, [&](const engine::xml::Node& node) {
                    for (const auto& attribute : node.attributes) {
                        const std::string_view value = attribute.value;
                        // From the first bracket to one that ends the value: "sprite(ui/star)" has
                        // 15 characters and opens at 6, so the 15 - 6 - 2 = 7 characters after the
                        // bracket are taken, "ui/star".
                        const std::size_t open = value.find('(');
                        if (open != value.npos && value.ends_with(')'))
                            Need(value.substr(open + 1, value.size() - open - 2), node.place);
                    }
                });
            }
        }
    }

private:
    // Keeps the part before the first slash: "ui/icons/star" adds "ui", and a name without a slash
    // adds nothing.
    void AddFolderOf(std::string_view name) {
        if (const std::size_t slash = name.find('/'); slash != name.npos) folders_.emplace(name.substr(0, slash));
    }

    void Need(std::string_view name, const Place& place) {
        const std::size_t slash = name.find('/');
        // Text whose first folder holds no picture or sound is taken for something else and passes
        // without a word.
        if (slash == name.npos || name.ends_with('/') || !folders_.contains(name.substr(0, slash))) return;
        if (!pictures_.HasDisplay(name) && !pictures_.HasSprite(name) && !pictures_.HasSound(name) &&
            !pictures_.HasSpritesIn(std::string(name) + '/'))
            session_.faults.Refuse(
                place, {FaultKind::unknownName, name, fmt::format("there is no picture or sound '{}'", name)});
    }

    // Whatever is done with it: nothing else is called almost like a tower, a power or a map.
    void FindSlip(const Literal& literal) {
        // Stricter than Need, which is content with a sound, too: only a sprite will do here.
        if (literal.before.ends_with("GetSprite(") && !pictures_.HasSprite(literal.text))
            session_.faults.Refuse(literal.place, {FaultKind::unknownSprite, literal.text,
                                                   fmt::format("there is no sprite '{}'", literal.text)});
        // An exact id has to leave before the loop, as it may itself look like a slip of another
        // id.
        if (ids_.contains(literal.text)) return;
        for (const std::string& id : ids_)
            if (IsSlip(literal.text, id))
                session_.faults.Refuse(literal.place,
                                       fmt::format("nothing is called '{}': did you mean '{}'?", literal.text, id));
    }

    Session& session_;
    Pictures& pictures_;
    std::set<std::string, std::less<>> folders_, ids_;  // of pictures and sounds; of towers and the like
};

}  // namespace

void CheckNamedAssets(Session& session) { NamedAssetCheck(session).Run(); }

}  // namespace designer
