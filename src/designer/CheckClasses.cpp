/*
 * Compares the classes that the code declares, adds and looks for with those written in the
 * documents of scenes. ClassCheck first reads the sources, and Tell comes last, since an Add< in
 * one file excuses a search in another. The sets hold views into the sources and documents, which
 * therefore have to outlive the check.
 */
#include <fmt/core.h>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/xml/FaultKinds.h"

// Classes of the code that no document has: what they do never happens, and who looks for one ends the game.
namespace designer {
namespace {

class ClassCheck {
public:
    void Read(Text file, std::string_view source) {
        ForEachAfter(source, " COMPONENT(", [&](std::string_view rest) {
            // The first argument is the class and the last its base. With a single argument the
            // name goes into both sets, and Tell then passes over it.
            const std::vector<std::string_view> classes = SplitCode(rest);
            declared_.insert(classes[0]);
            bases_.insert(classes.back());
            if (classes[0].ends_with("Screen")) screens_.emplace(classes[0], Place{file, LineOf(rest, source)});
        });
        ForEachAfter(source, "Add<", [&](std::string_view rest) { made_.insert(ClassBefore(rest)); });
        if (!file.Contains("src/app/")) return;  // others look for the match's things
        // Ends of names are enough: "Below<" also meets FindBelow< and FindAllBelow<.
        for (const char* search : {"Require<", "Get<", "Above<", "Below<", "GetAllComponents<"})
            ForEachAfter(source, search, [&](std::string_view rest) {
                if (!required_.contains(ClassBefore(rest)))
                    required_.emplace(ClassBefore(rest), Place{file, LineOf(rest, source)});
            });
    }

    void Tell(Session& session, const std::set<std::string_view>& written) const {
        const auto refuse = [&](std::string_view name, const Place& place, const std::string& what) {
            // A base needs no element of its own, as a derived class may stand in the document.
            if (!written.contains(name) && !bases_.contains(name))
                session.faults.Refuse(place, {FaultKind::unusedClass, name, what});
        };
        for (const auto& [name, place] : screens_)
            refuse(name, place, fmt::format("no screen has this class: write <with.{}/> into its document", name));
        for (const auto& [name, place] : required_)
            if (declared_.contains(name) && !made_.contains(name))
                refuse(name, place,
                       fmt::format("no object has a {0}: write <with.{0}/> into the one that is meant here", name));
    }

private:
    static std::string_view ClassBefore(std::string_view rest) { return rest.substr(0, rest.find('>')); }

    std::set<std::string_view> declared_, bases_;
    std::set<std::string_view> made_;            // the code itself adds these to objects
    std::map<std::string_view, Place> screens_;  // by their names
    std::map<std::string_view, Place> required_;
};

}  // namespace

void CheckClasses(Session& session) {
    ClassCheck check;
    std::set<std::string_view> written;
    ForEachSource(session, [&](Text file, std::string_view source) { check.Read(file, source); });
    for (const auto& [file, document] : session.Documents("scenes"))
        if (!file.starts_with(kShowcase))
            ForEachElement(document, [&](const engine::xml::Node& node) { written.insert(ClassIn(node.name)); });
    check.Tell(session, written);
}

}  // namespace designer
