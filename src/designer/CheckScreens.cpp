#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>

#include "designer/Session.h"
#include "designer/Sources.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"

namespace designer {
namespace {

using engine::xml::Node;
using engine::xml::Words;

constexpr std::string_view kShowcase = "scenes/dev/";  // for developers: these are opened by an option, and do nothing
constexpr std::string_view kOpening[] = {"TransitionTo(", "TransitionToSeq(", "CloseScreen("};

// Every name by which the documents or the code open a screen must be that of a document below `scenes/`, or of a
// screen that stays loaded.
class ScreenCheck {
public:
    explicit ScreenCheck(Session& session) : session_(session) {}

    void Run() {
        engine::xml::Faults notOurs;
        for (const std::string& file : session_.library.List("scenes")) {
            const std::string scene = std::filesystem::path(file).stem();
            screens_.insert(scene);
            files_.emplace(scene, file);
            const Node document = session_.library.Expand(file, notOurs);
            const Node* own = OwnScreen(document);
            if (own) openedAs_.emplace(own->Get("name"), scene);
            else withoutScreen_.emplace(scene, document.place);
            ForEachElement(document, [&](const Node& node) {
                if (&node != own && IsScreen(node)) screens_.emplace(node.Get("name"));
                carried_.emplace(node.name.View().substr(node.name.StartsWith(kAdded) ? kAdded.size() : 0));
                ReadActions(node);
                if (!file.starts_with(kShowcase)) ReadButton(node);
                ReadWayBack(node);
                if (node.name == "CommonBackgroundScreen") ReadWalls(node);
            });
        }
        ForEachSource(session_, [&](Text file, std::string_view text) { ReadCode(file, text); });
        CheckButtons();
        if (session_.faults.refused.IsEmpty()) CheckClasses();  // a misspelt one is missing too
        ReportUnopened();
        for (const auto& [name, place] : opened_)
            if (!screens_.contains(name)) Report(name, place);
        for (const std::string& name : navigated_)
            if (const auto scene = withoutScreen_.find(name); scene != withoutScreen_.end())
                session_.faults.Refuse(scene->second,
                                       "this is opened as a screen, but the first child of its first "
                                       "root has no ScreenTransition (MenuScreen has one)");
    }

private:
    void Open(std::string_view name, const Place& place) { opened_.try_emplace(std::string(name), place); }
    void Navigate(std::string_view name, const Place& place) {
        Open(name, place);
        navigated_.emplace(name);
    }

    static bool IsTransition(std::string_view className) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(className);
        return type && type->IsA(widgets::ScreenTransition::componentClass);
    }
    static constexpr std::string_view kAdded = "with.";
    static bool IsScreen(const Node& node) {
        return IsTransition(node.name) || std::ranges::any_of(node.children, [&](const Node& child) {
                   return child.name.StartsWith(kAdded) && IsTransition(child.name.View().substr(kAdded.size()));
               });
    }

    // What the Navigator takes out of the scene: the first child of the first root.
    static const Node* OwnScreen(const Node& document) {
        const auto firstObject = [](const Node* parent) -> const Node* {
            if (!parent) return nullptr;
            const auto isObject = [](const Node& node) { return node.name && std::isupper(node.name.View()[0]); };
            const auto found = std::ranges::find_if(parent->children, isObject);
            return found == parent->children.end() ? nullptr : &*found;
        };
        const Node* screen = firstObject(firstObject(&document));
        return screen && IsScreen(*screen) ? screen : nullptr;
    }

    void ReadActions(const Node& node) {
        for (const auto& [name, value] : node.attributes) {
            for (const std::string_view call : kOpening) {
                const std::size_t at = value.find(call);
                if (at == value.npos) continue;
                const std::string_view argument = std::string_view(value).substr(at + call.size());
                Navigate(argument.substr(0, argument.find(')')), node.place);
            }
        }
    }

    void ReadWalls(const Node& background) {
        for (const Node& wall : background.children)
            for (const std::string_view name : Words(wall.Get("screenName"))) Open(name, wall.place);
    }

    // A literal that is the first argument of such a call, and every other word that ends in "UI".
    void ReadCode(Text file, std::string_view text) {
        hasCode_ = true;
        ForEachLiteral(file, text, [&](const Literal& literal) {
            const auto isBefore = [&](std::string_view call) { return literal.before.ends_with(call); };
            const bool isWord = literal.text.find(' ') == text.npos;
            if (isWord) AddNames(literal.text, '/');
            if (literal.isWhole && std::ranges::any_of(kOpening, isBefore)) Navigate(literal.text, literal.place);
            else if (literal.isWhole && isWord && literal.text.ends_with("UI")) Open(literal.text, literal.place);
            else pieces_.emplace(literal.text);
        });
        int number = 0;
        for (const std::string_view line : Split(text, '\n')) {
            ++number;
            if (const std::string_view fields = Between(line, "FIELDS(", ")"); !fields.empty()) AddNames(fields, ',');
            const std::string_view component = Between(line, "COMPONENT(", ")");
            const std::string_view name = component.substr(0, component.find(','));
            if (name.size() == component.size()) continue;              // it only gives the fields
            carried_.emplace(Trim(component.substr(name.size() + 1)));  // by those that derive from it
            if (name.ends_with("Screen")) classes_.emplace(name, Place{file, number});
        }
    }

    static std::string_view Between(std::string_view line, std::string_view opening, std::string_view closing) {
        const std::size_t at = line.find(opening);
        if (at == line.npos) return {};
        line.remove_prefix(at + opening.size());
        return line.substr(0, line.find(closing));
    }

    void AddNames(std::string_view list, char separator) {
        for (const std::string_view name : Split(list, separator)) namesInCode_.emplace(Trim(name));
    }

    // ---- what a player could not use --------------------------------------------------------------------------------

    // Whoever listens to a button lies on it, or names it.
    void ReadButton(const Node& node) {
        const auto listens = [](const Node& child) {
            return child.name.StartsWith(kAdded) && child.name != "with.Animator" && child.name != "with.Foresight";
        };
        if (node.name == "Button" && node.Get("click").empty() && std::ranges::none_of(node.children, listens))
            silentButtons_.emplace_back(node.Get("name"), node.place);
    }

    void ReadWayBack(const Node& node) {
        if (node.name == "with.CommonPanel" && node.Get("backClicked").empty() && node.Get("showBackButton") != "false")
            session_.faults.Refuse(
                node.place,
                "this screen has no way back: write back=\"UiScreen.CloseAndTransitionTo(HomeScreen)\", or "
                "showBack=\"false\"");
    }

    void CheckButtons() {
        for (const auto& [name, place] : silentButtons_)
            if (hasCode_ && !namesInCode_.contains(name))
                session_.faults.Refuse(place, "a click on this button does nothing: it needs a click=");
    }

    void CheckClasses() {
        for (const auto& [name, place] : classes_)
            if (!carried_.contains(name))
                session_.faults.Refuse(
                    place, fmt::format("no screen has this class: write <with.{}/> into its document", name));
    }

    // The code puts some names together.
    void ReportUnopened() {
        const auto isMentioned = [&](std::string_view scene) {
            return opened_.contains(scene) || std::ranges::any_of(pieces_, [&](std::string_view piece) {
                       return piece.size() > 2 && (scene == piece || scene.ends_with(piece));
                   });
        };
        for (const auto& [scene, file] : files_)
            if (hasCode_ && !file.starts_with(kShowcase) && !isMentioned(scene))
                session_.faults.Report({file, 1}, fmt::format("nothing opens the screen '{}'", scene));
    }

    void Report(const std::string& name, const Place& place) {
        const auto opened = openedAs_.find(name);
        if (opened != openedAs_.end())
            session_.faults.Refuse(place, fmt::format("the screen '{}' is opened as '{}', by the name of its document",
                                                      name, opened->second));
        else
            session_.faults.Refuse(
                place, fmt::format("there is no screen '{0}': scenes/ has no {0}.xml, and none that stays loaded has "
                                   "this name",
                                   name));
    }

    Session& session_;
    std::set<std::string, std::less<>> screens_;
    std::map<std::string, std::string, std::less<>> openedAs_;  // by the name of its object
    std::map<std::string, Place, std::less<>> withoutScreen_;   // scenes
    std::set<std::string, std::less<>> navigated_;              // the names that the Navigator is given
    std::map<std::string, Place, std::less<>> opened_;          // where first
    std::map<std::string, std::string> files_;                  // of the scenes
    std::vector<std::pair<std::string, Place>> silentButtons_;
    std::set<std::string, std::less<>> carried_;               // component classes that some document has
    std::set<std::string, std::less<>> namesInCode_, pieces_;  // of objects; other texts
    std::map<std::string, Place> classes_;
    bool hasCode_ = false;
};

}  // namespace

void CheckScreens(Session& session) { ScreenCheck(session).Run(); }

}  // namespace designer
