/*
 * Looks through the documents for neighbours that show the same or do the same when clicked, then
 * through the sources for private operations that nothing calls. One walk over the documents
 * serves both: it gathers the classes they use and the operations they name while it compares the
 * children of each element. The sources come last, because they are judged against those names,
 * which are complete only once all folders have been read. A single twin is enough to leave the
 * sources out.
 */
#include <fmt/core.h>

#include <algorithm>
#include <map>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/xml/FaultKinds.h"

// What was copied and only half adapted: it loads, and shows or does the same as its model.
namespace designer {
namespace {

using engine::ComponentClass;
using engine::xml::Node;

class TwinCheck {
public:
    explicit TwinCheck(Session& session) : session_(session) {}

    void Run() {
        for (const char* folder : {"scenes", "display", "maps"}) {
            for (const auto& [file, document] : session_.Documents(folder)) {
                ForEachElement(document, [&](const Node& node) {
                    if (const ComponentClass* type = ComponentClass::Find(ClassIn(node.name))) classes_.insert(type);
                    for (const auto& attribute : node.attributes) ReadCalls(attribute.value);
                });
                // A showcase is not searched for copies, yet the calls in it still count as uses.
                if (!file.starts_with(kShowcase)) Compare(document);
            }
        }
        if (hasTwins_) return;  // one of which should call something else
        ForEachSource(session_, [&](Text file, std::string_view source) { FindUncalled(file, source); });
    }

private:
    // The operations in "Popup.Close, Animator.SetTrigger(Go)".
    void ReadCalls(std::string_view value) {
        // Every dot counts, in whatever attribute. The example gives Close and SetTrigger; a value
        // like 0.5 adds a 5, which can only keep an operation from being reported. The class
        // before the dot is dropped, so a namesake in another class counts as called too.
        for (std::size_t dot = value.find('.'); dot != value.npos; dot = value.find('.', dot + 1)) {
            const std::string_view name = value.substr(dot + 1);
            called_.emplace(name.substr(0, name.find_first_of("(, ")));
        }
    }

    void Compare(const Node& parent) {
        if (IsForDevelopers(parent)) return;
        // New for each parent, so that only its direct children are compared with one another.
        Siblings looks, clicks;
        for (const Node& child : parent.children) {
            Compare(child);
            // A child refused for its looks is not asked for its click, so it gets one message at
            // most.
            if (!RefuseCopy(child, "shows", LookOf(child), looks)) RefuseCopy(child, "does", ClickOf(child), clicks);
        }
    }

    using Siblings = std::map<std::string, const Node*>;
    bool RefuseCopy(const Node& node, std::string_view verb, const std::string& what, Siblings& siblings) {
        if (what.empty()) return false;
        // The map keeps the node that came first, so a third copy is measured against the first. A
        // node without a model finds itself here, and the equal lines end the matter below.
        const std::string model = OwnLine(siblings.emplace(what, &node).first->second->place);
        if (OwnLine(node.place) == model) return false;  // a <repeat> makes several of one line
        session_.faults.Refuse(node.place, fmt::format("this {} the same as {} beside it: is it a copy?", verb, model));
        hasTwins_ = true;
        return true;
    }

    static std::string ClickOf(const Node& control) {
        const std::string_view click = control.IsElement() ? control.Get("click") : "";
        const ComponentClass* receiver = ComponentClass::Find(click.substr(0, click.find('.')));
        // Two controls with the same click text do different things if each brings the receiver
        // itself. The empty string keeps them from being compared.
        const bool callsItself = receiver && Brings(control, *receiver);
        return callsItself ? "" : std::string(click);
    }

    // By what a player tells a control that has a text from those beside it.
    static std::string LookOf(const Node& control) {
        std::string keys, sprites;
        if (!control.IsElement() || !Brings(control, engine::Control::componentClass)) return keys;
        // Sprites decide only for a button with neither keys nor a Label. Other controls start as
        // if they had one, and a button whose Label has no key gives an empty string.
        bool hasLabel = !Brings(control, engine::Button::componentClass);
        ForEachElement(control, [&](const Node& node) {
            if (!node.Get("key").empty()) keys += fmt::format("{}\n", node.Get("key"));
            if (!node.Get("sprite").empty()) sprites += fmt::format("{}\n", node.Get("sprite"));
            hasLabel |= node.name == "Label";
        });
        return keys.empty() && !hasLabel ? sprites : keys;
    }

    // A private operation that neither a document nor its own class calls: what should call it may call another.
    void FindUncalled(Text file, std::string_view source) {
        ForEachAfter(source, "DEFINE_COMPONENT(", [&](std::string_view definition) {
            const ComponentClass* own = ComponentClass::Find(SplitCode(definition)[0]);
            if (!own || !classes_.contains(own)) return;
            const std::string_view body = Between(source, fmt::format("\nclass {} ", own->name.View()), "\n};");
            definition = definition.substr(0, definition.find("\n}"));
            ForEachAfter(definition, " ACTION(", [&](std::string_view action) {
                for (const std::string_view operation : SplitCode(action)) {
                    const std::size_t method = body.find(fmt::format(" {}(", operation));
                    // Without a private section find gives npos, which is greater than any
                    // position, so the operation is passed over like a public one. The declaration
                    // is the first mention in the body; a second means that the class uses it
                    // itself.
                    if (called_.contains(operation) || method == body.npos || body.find("\nprivate:") > method ||
                        CountWord(body, operation) > 1)
                        continue;
                    session_.faults.Refuse({file, LineOf(action, source)},
                                           {FaultKind::unusedAction, operation,
                                            fmt::format("no document calls {}.{}: a copied line may still call another",
                                                        own->name.View(), operation)});
                }
            });
        });
    }

    // The result starts with begin itself and stops before end, or runs to the end of the text if
    // end is missing. A class that is not written in the source gives an empty body, and so no
    // report.
    static std::string_view Between(std::string_view text, std::string_view begin, std::string_view end) {
        const std::size_t at = text.find(begin);
        return at == text.npos ? "" : text.substr(at, text.find(end, at) - at);
    }

    Session& session_;
    std::set<const ComponentClass*> classes_;    // in the documents
    std::set<std::string, std::less<>> called_;  // operations
    bool hasTwins_ = false;
};

}  // namespace

void CheckTwins(Session& session) { TwinCheck(session).Run(); }

}  // namespace designer
