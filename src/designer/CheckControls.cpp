#include <fmt/core.h>

#include <algorithm>
#include <map>

#include "designer/Session.h"
#include "designer/Sources.h"
#include "engine/draw/Color.h"
#include "engine/objects/Component.h"
#include "engine/ui/Controls.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

// What loads and looks right, and yet a player could not use it.
namespace designer {
namespace {

using engine::xml::Node;
using NameSet = std::set<std::string, std::less<>>;

void AddAll(std::string_view list, char separator, NameSet& names) {
    for (const std::string_view name : Split(list, separator)) names.emplace(Trim(name));
}

// What the code knows of the documents.
struct Code {
    explicit Code(const Session& session) {
        isThere = ForEachSource(session, [this](Text file, std::string_view text) {
            ForEachLiteral(file, text, [this](const Literal& literal) {
                if (literal.text.find(' ') == std::string_view::npos) AddAll(literal.text, '/', names);
                if (!literal.isWhole) beginnings.emplace(literal.text);
            });
            ForEachCall(text, "FIELDS(", [this](std::string_view fields, int) { AddAll(fields, ',', names); });
            ForEachCall(text, " COMPONENT(", [&, this](std::string_view classes, int line) {
                const std::size_t comma = std::min(classes.find(','), classes.size() - 1);
                bases.emplace(Trim(classes.substr(comma + 1)));
                components.emplace(classes.substr(0, comma));
                if (classes.substr(0, comma).ends_with("Screen"))
                    screens.emplace(classes.substr(0, comma), Place{file, line});
            });
            ForEachCall(text, "Play(\"",
                        [this](std::string_view call, int) { played.emplace(call.substr(0, call.find('"'))); });
            ForEachCall(text, "Add<", [this](std::string_view call, int) { made.emplace(NameIn(call)); });
            if (file.View().find("src/app/") == std::string_view::npos) return;  // others look for the match's things
            for (const char* search : {"Require<", "Get<", "Above<", "Below<", "GetAllComponents<"})
                ForEachCall(text, search, [&, this](std::string_view call, int line) {
                    required.emplace(NameIn(call), Place{file, line});
                });
        });
    }

    template <class Read>
    static void ForEachCall(std::string_view text, std::string_view call, const Read& read) {
        ForEachAfter(text, call, [&](std::string_view rest) {
            const auto line = 1 + std::count(text.data(), rest.data(), '\n');
            read(rest.substr(0, rest.find(')')), static_cast<int>(line));
        });
    }

    static std::string_view NameIn(std::string_view call) { return call.substr(0, call.find('>')); }

    bool Sets(std::string_view name) const {
        constexpr std::size_t kShortest = 4;
        for (std::size_t length = kShortest; length < name.size(); ++length)
            if (beginnings.contains(name.substr(0, length))) return true;
        return names.contains(name);
    }

    bool isThere = false;
    NameSet names;       // of objects and parameters: fields, and texts of one word
    NameSet beginnings;  // of names that it puts together
    NameSet components, bases;
    NameSet played;                         // states of animators
    NameSet made;                           // components that the code itself adds to objects
    std::map<std::string, Place> screens;   // the classes of that name
    std::map<std::string, Place> required;  // what an object must have, by the code
};

class ControlCheck {
public:
    explicit ControlCheck(Session& session) : session_(session), code_(session) {}

    void Run() {
        for (const auto& [file, document] : session_.Documents("scenes")) {
            if (file.starts_with(kShowcase)) continue;
            ForEachElement(document, [&](const Node& node) {
                const std::string_view name = node.name;
                classes_.emplace(ClassIn(name));
                if (name == "with.CommonPanel") CheckHeader(node);
                if (name == "ScrollView") CheckList(node);
                if (name == "Grid" && node.Get("cell").empty())
                    session_.faults.Refuse(node.place, "a Grid needs the size of its cells: cell=\"600 400\"");
                if (name == "Label") (node.Find("font") ? styled_ : unstyled_).push_back(node.place);
                CheckDialog(node);
                CheckValues(node);
                CheckStates(node);
                if (name == "state") ReadCondition(node);
                else
                    for (const auto& attribute : node.attributes) values_.insert(attribute.value);
            });
        }
        for (const Place& place : unstyled_)
            if (!styled_.empty())
                session_.faults.Refuse(place, {FaultKind::unstyled, "",
                                               "a Label needs a style, like style=\"Lead\": ui/styles.xml has them"});
        if (!code_.isThere) return;
        CheckConditions();
        CheckClasses();
    }

private:
    void CheckHeader(const Node& panel) {
        if (panel.Get("backClicked").empty() && panel.Get("showBackButton") != "false")
            session_.faults.Refuse(panel.place,
                                   "this screen has no way back: write "
                                   "back=\"UiScreen.CloseAndTransitionTo(HomeScreen)\", or showBack=\"false\"");
        if ((panel.Get("showChangeHeroButton") == "true") == panel.Get("changeHeroClicked").empty())
            session_.faults.Refuse(panel.place,
                                   "hero=\"true\" shows the hero, and changeHero= is what a click on him "
                                   "does: neither works alone");
    }

    // Made of the template Dialog. With something to choose or to type, one button is not enough.
    void CheckDialog(const Node& dialog) {
        const auto isSheet = [](const Node& child) { return child.Get("name") == "sheet"; };
        if (std::ranges::none_of(dialog.children, isSheet)) return;
        int buttons = 0, choices = 0;
        ForEachElement(dialog, [&](const Node& node) {
            const engine::ComponentClass* type = engine::ComponentClass::Find(ClassIn(node.name));
            if (!type || !type->IsA(engine::Control::componentClass)) return;
            ++(type->IsA(engine::Button::componentClass) ? buttons : choices);
        });
        if (buttons == 0 || (buttons == 1 && choices > 0))
            session_.faults.Refuse(dialog.place,
                                   {FaultKind::noWayOut, "",
                                    "nobody can leave this dialog with all as it was: add <TextButton slot=\"buttons\" "
                                    "name=\"Cancel\" key=\"Cancel\" click=…/>"});
    }

    void CheckValues(const Node& node) {
        for (const auto& [name, value] : node.attributes) {
            if (value.empty())
                session_.faults.Refuse(
                    node.place, fmt::format("{}=\"\" says nothing: give it a value, or leave it out", name.View()));
            if (name == "gap" && value.starts_with('-'))
                session_.faults.Refuse(node.place, "with a gap below 0 they lie over each other");
            if (engine::Color::FromHex(value.substr(0, value.find(' '))))
                session_.faults.Refuse(node.place,
                                       {FaultKind::unknownColour, value,
                                        fmt::format("{}: '{}' is not a colour of the palette", name.View(), value)});
        }
    }

    // One without `when` begins with its animator if it is the first, else as another's `next`.
    void CheckStates(const Node& parent) {
        const auto isState = [](const Node& child) { return child.name == "state"; };
        const auto first = std::ranges::find_if(parent.children, isState);
        for (const Node& state : parent.children) {
            const std::string_view name = state.Get("name");
            const auto leadsHere = [&](const Node& other) { return !name.empty() && other.Get("next") == name; };
            if (isState(state) && &state != &*first && state.Get("when").empty() && !code_.played.contains(name) &&
                std::ranges::none_of(parent.children, leadsHere))
                session_.faults.Refuse(state.place, "nothing ever begins this state: it needs a when=");
        }
    }

    void CheckList(const Node& view) {
        for (const Node& child : view.children) {
            const bool isList = child.name == "Column" || child.name == "Row" || child.name == "Grid";
            if (isList && child.Get("fit") != "true")
                session_.faults.Refuse(child.place,
                                       "a list that scrolls needs fit=\"true\": it is as long as its lines");
        }
    }

    // A parameter of the animator, or a trigger.
    void ReadCondition(const Node& state) {
        const std::string_view when = state.Get("when");
        const std::string_view parameter = Trim(when.substr(0, when.find_first_of("=<>! ")));
        if (!parameter.empty()) conditions_.emplace_back(parameter, state.place);
    }

    void CheckConditions() {
        for (const auto& [parameter, place] : conditions_)
            if (!code_.Sets(parameter) && !values_.contains(parameter))
                session_.faults.Refuse(place,
                                       {FaultKind::unknownName, parameter,
                                        fmt::format("nothing sets '{}', which this state waits for", parameter)});
    }

    void CheckClasses() {
        for (const auto& [name, place] : code_.screens)
            if (!classes_.contains(name) && !code_.bases.contains(name))
                session_.faults.Refuse(
                    place, {FaultKind::unusedClass, name,
                            fmt::format("no screen has this class: write <with.{}/> into its document", name)});
        for (const auto& [name, place] : code_.required)
            if (code_.components.contains(name) && !code_.bases.contains(name) && !code_.made.contains(name) &&
                !classes_.contains(name))
                session_.faults.Refuse(
                    place,
                    {FaultKind::unusedClass, name,
                     fmt::format("no object has a {0}: write <with.{0}/> into the one that is meant here", name)});
    }

    Session& session_;
    const Code code_;
    std::vector<Place> styled_, unstyled_;  // labels
    NameSet classes_, values_;              // in the documents: of components, and of attributes
    std::vector<std::pair<std::string, Place>> conditions_;
};

}  // namespace

void CheckControls(Session& session) { ControlCheck(session).Run(); }

}  // namespace designer
