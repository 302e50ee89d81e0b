#include <fmt/core.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>

#include "async/Loop.h"
#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/xml/FaultKinds.h"

namespace designer {

namespace {

// The game finds a display by its resource, which the templates bring. A misspelt one brings none.
void CheckResources(Session& session) {
    for (const Document& document : session.Documents("display")) {
        for (const engine::xml::Node& root : document.root.children) {
            if (root.Find("resource") || root.name == "states") continue;
            const bool isKnown = root.name == "Object" || engine::ComponentClass::Find(ClassIn(root.name));
            if (isKnown)
                session.faults.Refuse(root.place,
                                      fmt::format("nothing can show this {}: it has no resource", root.name.View()));
            else
                session.faults.Refuse(root.place,
                                      {FaultKind::unknownElement, root.name,
                                       fmt::format("there is no class or template '{}'", root.name.View())});
        }
    }
}

// Some faults have their cause in another line, and one line tells of all that follow from it.
class Causes {
public:
    explicit Causes(Session& session) {
        for (const Document& document : session.Documents("scenes"))
            ForEachElement(document.root, [this](const engine::xml::Node& node) {
                classes_.insert(ClassIn(node.name));
                for (const engine::xml::Node& child : node.children) {
                    const auto isGroup = [](const engine::xml::Node& one) { return one.name == "with.ToggleGroup"; };
                    if (child.Find("group") && std::ranges::any_of(node.children, isGroup))
                        groups_.emplace(OwnLine(child.place), &node);
                }
            });
    }

    Fault Of(const Fault& fault) const {
        const auto tell = [&](const Place& place, const std::string& text) {
            Fault cause(text);
            cause.place = place;
            return cause;
        };
        const std::string line = OwnLine(fault.place);
        const auto group = groups_.find(line);
        if (fault.kind == FaultKind::unseenObject && fault.owner == "Toggle.group" && group != groups_.end())
            return tell(group->second->place,
                        fmt::format("the toggles in this group look for '{0}': write name=\"{0}\"", fault.word));
        // DiaryUI.xml is a copy, and has the class of its model.
        const std::string_view owner = std::string_view(fault.owner).substr(0, fault.owner.find('.'));
        std::string own = std::filesystem::path(line.substr(0, line.find(':'))).stem();
        if (own.ends_with("UI")) own.replace(own.size() - 2, 2, "Screen");
        if (fault.kind == FaultKind::missingObject && owner.ends_with("Screen") && !classes_.contains(own) &&
            engine::ComponentClass::Find(own))
            return tell(fault.place, fmt::format("this screen has a class of its own: write <with.{}/>", own));
        return fault;
    }

private:
    std::set<std::string_view> classes_;
    std::map<std::string, const engine::xml::Node*> groups_;  // by the lines of their toggles
};

}  // namespace

// Makes every scene and every display as the game would: so a wrong word in one is told here, and not by a button that
// does nothing or a tower that stays invisible.
void CheckDocuments(Session& session) {
    CheckResources(session);
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    engine::xml::Faults faults;
    stage.GetDocuments().CheckAll(faults);
    if (faults.IsEmpty()) return;
    const Causes causes(session);
    for (const Fault& fault : faults.All()) session.faults.refused.Add(causes.Of(fault));
}

}  // namespace designer
