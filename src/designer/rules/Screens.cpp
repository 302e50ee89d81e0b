/*
 * Checks the ways between screens in two passes over the scenes. The first notes what each
 * document offers as a screen and refuses screens that cannot be left. The second follows each
 * call that opens a screen to its target. They cannot be one, since a call may name a document
 * that comes later.
 */
#include <fmt/core.h>

#include <filesystem>
#include <map>

#include "designer/rules/Rules.h"
#include "engine/objects/Component.h"
#include "util/TextFormat.h"
#include "widgets/screens/HandedScreen.h"
#include "widgets/screens/Navigator.h"

// That each control which opens a screen opens one, and that the player can leave it again.
namespace designer {
namespace {

using engine::ComponentClass;

// The first child whose name starts with a capital; others, like `with.CommonPanel`, are no
// objects. Null gives null, so that calls can be nested.
const Node* FirstObject(const Node* parent) {
    if (!parent) return nullptr;
    const auto isObject = [](const Node& node) { return node.name && std::isupper(node.name.View()[0]); };
    const auto found = std::ranges::find_if(parent->children, isObject);
    return found == parent->children.end() ? nullptr : &*found;
}

// click="UiScreen.CloseAndTransitionTo(DiaryUI)"
struct Call {
    // Never null: CallsOf keeps only calls whose class it has found.
    const ComponentClass* receiver;
    std::string_view operation, argument;

    bool OpensScreen() const {
        constexpr std::string_view kOpening[] = {"CloseAndTransitionTo", "CloseAndTransitionToSeq", "TransitionTo"};
        return receiver->IsA(widgets::Navigator::componentClass) && std::ranges::count(kOpening, operation) > 0;
    }
};

// Reads calls out of all attributes, several in one value being parted by ';'. TakeUntil eats the
// text from the front, so class, operation and argument have to be taken in this order. Plain text
// drops out, as no class is found before its first dot.
std::vector<Call> CallsOf(const Node& node) {
    std::vector<Call> calls;
    for (const auto& [name, value] : node.attributes)
        for (std::string_view text : util::Split(value, ';')) {
            const ComponentClass* receiver = ComponentClass::Find(util::Trim(util::TakeUntil(text, '.')));
            const std::string_view operation = util::TakeUntil(text, '(');
            if (receiver && !operation.empty()) calls.push_back({receiver, operation, util::TakeUntil(text, ')')});
        }
    return calls;
}

// By the arrow of its header; without one by a control that opens another, or that tells the screen's own class.
bool CanBeLeft(const Node& screen) {
    // The header has to be a direct child. If it shows its arrow, that alone decides: without a
    // backClicked the screen is refused, even if another control leads away.
    const auto header = std::ranges::find(screen.children, "with.CommonPanel", &Node::name);
    if (header != screen.children.end() && header->Get("showBackButton") != "false")
        return !header->Get("backClicked").empty();
    bool canLeave = false;
    ForEachElement(screen, [&](const Node& node) {
        // Close counts as well, and so does any call to a class that the screen itself brings,
        // since its code may then do the leaving.
        for (const Call& call : CallsOf(node))
            canLeave |= call.OpensScreen() || call.operation == "Close" || Brings(screen, *call.receiver);
    });
    return canLeave;
}

// The pointers lead into the documents of the session, which have to stay in place until the
// second pass is over. A null pointer means a document without such a child. std::less<> allows a
// search by string_view.
struct Screens {
    std::map<std::string, const Node*, std::less<>> ofDocument;  // the first child of its first root
    std::set<std::string, std::less<>> loaded;                   // those that stay loaded have a name of their own
};

// The order of the cases matters: a loaded screen needs no document, and only a target that is
// found and not null may be asked what it brings.
void CheckTarget(Session& session, const Screens& screens, std::string_view name, const Place& place) {
    if (screens.loaded.contains(name)) return;
    const auto found = screens.ofDocument.find(name);
    if (found == screens.ofDocument.end())
        session.faults.Refuse(place, {FaultKind::unknownName, name,
                                      fmt::format("there is no screen '{0}': scenes/ has no {0}.xml", name)});
    else if (!found->second || !Brings(*found->second, widgets::ScreenTransition::componentClass))
        session.faults.Refuse(
            place, fmt::format("{} is no screen: a MenuScreen has to be the first child of its first Canvas", name));
    else if (Brings(*found->second, widgets::HandedScreen::componentClass))
        session.faults.Refuse(place,
                              fmt::format("{} has to be told what to show: open it in code, with WhenOpen(…)", name));
}

}  // namespace

void CheckScreens(Session& session) {
    Screens screens;
    for (const auto& [file, document] : session.Documents("scenes")) {
        const Node* own = FirstObject(FirstObject(&document));
        // Only the stem counts: scenes/heroes/FerrinUnlockUI.xml is opened as `FerrinUnlockUI`. Of
        // two documents with the same stem, the later one stays.
        screens.ofDocument[std::filesystem::path(file).stem()] = own;
        ForEachElement(document, [&](const Node& node) {
            if (!Brings(node, widgets::ScreenTransition::componentClass)) return;
            // A screen anywhere else in a document is known by its name attribute, and is not
            // asked for a way back.
            if (&node != own) screens.loaded.emplace(node.Get("name"));
            else if (!CanBeLeft(node))
                session.faults.Refuse(node.place,
                                      "this screen has no way back: write back=\"UiScreen.CloseAndTransitionTo(…)\"");
        });
    }
    for (const auto& [file, document] : session.Documents("scenes"))
        ForEachElement(document, [&](const Node& node) {
            for (const Call& call : CallsOf(node))
                if (call.OpensScreen()) CheckTarget(session, screens, call.argument, node.place);
        });
}

}  // namespace designer
