/*
 * Finds out which screens the scene documents and the source code open, and whether such screens
 * exist. A screen is known by its document's file name without extension, so the documents are
 * read first, then the literals of the code, both into shared maps of names, places and openers.
 * Only then are these compared, because a screen may be opened from a document read later or from
 * the code. Some faults that one document shows by itself are refused while it is read.
 * CheckScreens is the entry: it runs this between other checks and stops early where their ground
 * is missing.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>

#include "designer/Preview.h"
#include "designer/Sources.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"

namespace designer {
namespace {

using engine::xml::Node;
using engine::xml::Words;

// The opening parenthesis belongs to the call: it keeps "TransitionTo(" from matching
// "TransitionToSeq(", and the argument begins right behind it.
constexpr std::string_view kOpening[] = {"TransitionTo(", "TransitionToSeq(", "CloseScreen("};

// Every name by which the documents or the code open a screen must be that of a document below `scenes/`, or of a
// screen that stays loaded.
class ScreenCheck {
public:
    explicit ScreenCheck(Session& session) : session_(session) {}

    // The loops over documents and sources must both be done before the Find and Report steps,
    // which ask whether anything at all opens a screen or bears its name.
    void Run() {
        for (const auto& [file, document] : session_.Documents("scenes")) {
            const std::string scene = std::filesystem::path(file).stem();
            // The name counts even if the document has no element, so opening it is not reported
            // as an unknown screen.
            screens_.insert(scene);
            files_.emplace(scene, file);
            if (!document.IsElement()) continue;
            const Node* own = OwnScreen(document);
            // A scene without a screen of its own is no fault yet. It becomes one in
            // ReportWithoutScreen, if something navigates to it.
            if (own) ReadScreen(scene, *own);
            else withoutScreen_.emplace(scene, document.place);
            if (own) FindLeftBehind(scene, document, *own);
            ForEachElement(document, [&](const Node& node) {
                if (&node != own && IsScreen(node)) {
                    // A further screen has no document of its own, so it is known by the name of
                    // its object. within_ leads from that name back to the scene.
                    screens_.emplace(node.Get("name"));
                    within_[scene].emplace(node.Get("name"));
                }
                // What a showcase opens does not count: otherwise a screen reachable only from
                // there would pass as opened.
                if (!file.starts_with(kShowcase)) ReadActions(node, scene);
                if (node.name == "CommonBackgroundScreen") ReadWalls(node);
            });
        }
        ForEachSource(session_, [&](Text file, std::string_view text) { ReadCode(file, text); });
        FindCopies();
        FindWrongWaysBack();
        ReportUnopened();
        for (const auto& [name, place] : opened_)
            if (!screens_.contains(name)) Report(name, place);
        ReportWithoutScreen();
        // Things beside the screen matter only where the scene is opened; a document that nobody
        // opens may hold several.
        for (const auto& [scene, place] : leftBehind_)
            if (opened_.contains(scene))
                session_.faults.Refuse(place,
                                       "only the first child of the first root becomes the screen: put this into it");
    }

private:
    // The first place stays, and since documents are read before code, a name found in both is
    // reported at its document.
    void Open(std::string_view name, const Place& place) { opened_.try_emplace(std::string(name), place); }
    // Opens the name too, so whatever is in navigated_ is also in opened_. ReportWithoutScreen
    // relies on that.
    void Navigate(std::string_view name, const Place& place) {
        Open(name, place);
        navigated_.emplace(name);
    }

    static bool IsTransition(std::string_view className) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(className);
        return type && type->IsA(widgets::ScreenTransition::componentClass);
    }
    // Either the object is a transition itself, or one is attached to it as a "with." child.
    static bool IsScreen(const Node& node) {
        return IsTransition(node.name) || std::ranges::any_of(node.children, [](const Node& child) {
                   return child.name.StartsWith("with.") && IsTransition(ClassIn(child.name));
               });
    }

    // Objects begin with a capital letter; children such as "states" or "with.CommonPanel" are
    // passed over. Null gives null, so that calls can be nested.
    static const Node* FirstObject(const Node* parent) {
        if (!parent) return nullptr;
        const auto isObject = [](const Node& node) { return node.name && std::isupper(node.name.View()[0]); };
        const auto found = std::ranges::find_if(parent->children, isObject);
        return found == parent->children.end() ? nullptr : &*found;
    }

    // What the Navigator takes out of the scene: the first child of the first root. The rest of that root goes.
    static const Node* OwnScreen(const Node& document) {
        const Node* screen = FirstObject(FirstObject(&document));
        return screen && IsScreen(*screen) ? screen : nullptr;
    }
    // Needs a document for which OwnScreen found something, or the first root could be null. Of
    // several things left behind, the place of the first is kept.
    void FindLeftBehind(const std::string& scene, const Node& document, const Node& own) {
        for (const Node& node : FirstObject(&document)->children)
            if (&node != &own && node.name != "states") leftBehind_.emplace(scene, node.place);
    }

    void ReadActions(const Node& node, const std::string& scene) {
        for (const auto& [name, value] : node.attributes) {
            for (const std::string_view call : kOpening) {
                const std::size_t at = value.find(call);
                if (at == value.npos) continue;
                // "CloseScreen(DiaryUI)" gives the argument "DiaryUI)" and the target "DiaryUI".
                // Without a closing parenthesis the rest of the value is the target.
                const std::string argument = value.substr(at + call.size()),
                                  target = argument.substr(0, argument.find(')'));
                Navigate(target, node.place);
                // A way back opens its target, but does not make this scene one of its openers.
                // Otherwise two screens that merely lead back to each other would vouch for one
                // another in FindWrongWaysBack.
                if (name == "backClicked") own_[scene].back = target;
                else openers_[target].insert(scene);
            }
        }
    }

    // One wall may name several screens. They are opened but not navigated to, so
    // ReportWithoutScreen does not ask for a screen in their documents.
    void ReadWalls(const Node& background) {
        for (const Node& wall : background.children)
            for (const std::string_view name : Words(wall.Get("screenName"))) Open(name, wall.place);
    }

    void ReadScreen(const std::string& scene, const Node& own) {
        openedAs_.emplace(own.Get("name"), scene);
        own_[scene].place = own.place;
        own_[scene].name = own.Get("name");
        bool canLeave = false;
        // A panel is enough as a way out, and so is any attribute value that contains one of the
        // words below, whatever the attribute is called.
        ForEachElement(own, [&](const Node& node) {
            canLeave |= node.name == "with.CommonPanel";
            if (node.name == "with.CommonPanel") own_[scene].heading = node.Get("locHeading");
            for (const auto& [name, value] : node.attributes) {
                for (const std::string_view word : {"Close", "Transition", "Back"})
                    canLeave |= value.find(word) != value.npos;
                // The closing parenthesis makes the match exact: in DiaryUI,
                // "TransitionTo(DiaryUI)" is refused, but "TransitionTo(DiaryUI2)" is not.
                for (const std::string_view call : kOpening)
                    if (value.find(fmt::format("{}{})", call, scene)) != value.npos)
                        session_.faults.Refuse(node.place,
                                               fmt::format("this opens {}, the screen on which it stands", scene));
            }
        });
        if (!canLeave)
            session_.faults.Refuse(own.place, "this screen has no way back: MenuScreen gives it one, with its heading");
    }

    // Who copies a screen may forget to adapt its name or its heading. The copy is the one whose document is called
    // otherwise.
    void FindCopies() {
        // So many letters have to agree before a heading is taken to speak of a scene.
        constexpr std::ptrdiff_t kWord = 4;
        // The length of the common beginning: 5 for "DiaryTitle" and "DiaryUI".
        const auto likeness = [](std::string_view a, std::string_view b) {
            return std::ranges::mismatch(a, b).in1 - a.begin();
        };
        for (const auto& [scene, copy] : own_) {
            for (const auto& [other, model] : own_) {
                if (scene == other) continue;
                // Each pair comes up twice, with the roles exchanged, and this holds for just one
                // of them if the names are equal. If DiaryUI and QuestUI both call their screen
                // "DiaryUI", QuestUI is the copy, as (0, "DiaryUI") is less than (7, "QuestUI").
                // On equal likeness the scene later in the alphabet is the copy.
                const bool isCopy =
                    std::pair(likeness(copy.name, scene), other) < std::pair(likeness(copy.name, other), scene);
                if (copy.name == model.name && isCopy)
                    session_.faults.Refuse(copy.place,
                                           fmt::format("the screen of {} is called '{}', too: give this one "
                                                       "a name of its own",
                                                       other, copy.name));
                // The heading "DiaryTitle" in QuestUI shares 0 letters with its own scene but 5
                // with DiaryUI, so it is reported. Two missing headings are equal as well, but
                // have likeness 0 and stay quiet.
                if (copy.heading == model.heading && likeness(copy.heading, scene) < kWord &&
                    likeness(copy.heading, other) >= kWord)
                    session_.faults.Report(copy.place, fmt::format("this has the heading of {}, '{}': is it copied?",
                                                                   other, copy.heading));
            }
        }
    }

    // The code may lead anywhere.
    void FindWrongWaysBack() {
        // openers_ holds scenes, while a way back may name a further screen within one, so that is
        // first translated into its scene. Any other name stands for itself.
        const auto sceneOf = [&](const std::string& screen) {
            const auto isWithin = [&](const auto& scene) { return scene.second.contains(screen); };
            const auto found = std::ranges::find_if(within_, isWithin);
            return found == within_.end() ? screen : found->first;
        };
        for (const auto& [scene, screen] : own_) {
            const auto openers = openers_.find(scene);
            // Nothing can be said without a way back or a known opener, nor if the code is among
            // the openers.
            if (screen.back.empty() || openers == openers_.end() || openers->second.contains(kCode) ||
                openers->second.contains(sceneOf(screen.back)))
                continue;
            session_.faults.Report(
                screen.place, fmt::format("this leads back to {}, and is opened from {}: is it copied?", screen.back,
                                          *openers->second.begin()));
        }
    }

    // A literal that is the first argument of such a call, and every other word that ends in "UI".
    void ReadCode(Text file, std::string_view text) {
        // Without any source, ReportUnopened keeps silent, since the code might open what no
        // document does.
        hasCode_ = true;
        ForEachLiteral(file, text, [&](const Literal& literal) {
            const auto isBefore = [&](std::string_view call) { return literal.before.ends_with(call); };
            const bool isName = literal.text.ends_with("UI") && literal.text.find(' ') == text.npos;
            if (literal.isWhole && std::ranges::any_of(kOpening, isBefore)) Navigate(literal.text, literal.place);
            else if (literal.isWhole && isName) Open(literal.text, literal.place);
            // Whatever is not a whole name may be part of one that the code puts together, so it
            // is kept for ReportUnopened.
            if (literal.isWhole && isName) openers_[std::string(literal.text)].emplace(kCode);
            else pieces_.emplace(literal.text);
        });
    }

    // Or the name of a screen that stays loaded was meant, and not that of its document.
    void ReportWithoutScreen() {
        for (const std::string& name : navigated_) {
            const auto scene = withoutScreen_.find(name);
            if (scene == withoutScreen_.end()) continue;
            const Place& opener = opened_.at(name);
            // If the document holds a further screen that is navigated to elsewhere, the opener
            // probably used the wrong name and is refused; otherwise the document is.
            const auto within = std::ranges::find_if(
                within_[name], [this](const std::string& screen) { return navigated_.contains(screen); });
            if (within != within_[name].end())
                session_.faults.Refuse(opener,
                                       fmt::format("{} is no screen: open {}, which stands in it", name, *within));
            else
                session_.faults.Refuse(scene->second,
                                       fmt::format("{} opens this as a screen, so a MenuScreen has to be "
                                                   "the first child of its first Canvas",
                                                   OwnLine(opener)));
        }
    }

    // The code puts some names together.
    void ReportUnopened() {
        // A piece counts only as the end of a name: "MapUI" mentions TownMapUI. Pieces of up to
        // two letters are ignored, or a mere "UI" would mention every screen that ends in it.
        const auto isMentioned = [&](std::string_view scene) {
            return opened_.contains(scene) || std::ranges::any_of(pieces_, [&](std::string_view piece) {
                       return piece.size() > 2 && (scene == piece || scene.ends_with(piece));
                   });
        };
        for (const auto& [scene, file] : files_)
            if (hasCode_ && !file.starts_with(kShowcase) && !isMentioned(scene))
                session_.faults.Report({file, 1}, fmt::format("nothing opens the screen '{}'", scene));
    }

    // A document of that name elsewhere.
    std::string Astray(std::string_view name) const {
        // The first match is enough; an empty result means that there is none.
        for (const std::string& file : session_.library.List(""))
            if (std::filesystem::path(file).stem() == name) return file;
        return "";
    }

    // Goes from the likeliest slip to the plainest message: a path or quotes around a known name,
    // the name of the object instead of its document, a document in the wrong folder, and at last
    // no such screen.
    void Report(std::string_view name, const Place& place) {
        // 'menus/DiaryUI.xml'
        const std::string_view file = name.substr(name.find_last_of("/'\"", name.size() - 2) + 1);
        // The search above starts before the last character, so a closing quote does not count as
        // the separator. From the example it leaves "DiaryUI.xml'", and the cut at the first dot
        // gives "DiaryUI". With no separator, npos + 1 is 0 and the whole name is kept.
        const std::string plain(file.substr(0, file.find_first_of(".'\"")));
        if (plain != name && screens_.contains(plain)) {
            session_.faults.Refuse(place, fmt::format("{} is opened by its name alone: write {}", plain, plain));
            return;
        }
        const auto opened = openedAs_.find(name);
        if (opened != openedAs_.end())
            session_.faults.Refuse(place, fmt::format("the screen '{}' is opened as '{}', by the name of its document",
                                                      name, opened->second));
        else if (const std::string file = Astray(name); !file.empty())
            session_.faults.Refuse({file, 1}, fmt::format("the game looks for the screen {} below scenes/", name));
        else
            session_.faults.Refuse(
                place, fmt::format("there is no screen '{0}': scenes/ has no {0}.xml, and none that stays loaded has "
                                   "this name",
                                   name));
    }

    // Stands in openers_ among the names of scenes, as the opener for whatever the code names.
    static constexpr const char* kCode = "the code";
    // ReadScreen fills in place, name and heading; back comes from ReadActions.
    struct OwnOfScene {
        Place place;
        std::string name, heading, back;
    };

    Session& session_;
    std::map<std::string, OwnOfScene> own_;                 // by scene
    std::map<std::string, std::set<std::string>> openers_;  // the scenes whose documents open one
    // The names of documents and of the further screens within them. Here and below, std::less<>
    // allows looking up a string_view without making a string of it.
    std::set<std::string, std::less<>> screens_;
    std::map<std::string, std::string, std::less<>> openedAs_;  // by the name of its object
    std::map<std::string, Place, std::less<>> withoutScreen_;   // scenes
    std::map<std::string, std::set<std::string>> within_;       // a scene's further screens
    std::map<std::string, Place> leftBehind_;                   // what stands beside a scene's own screen
    std::set<std::string, std::less<>> navigated_;              // the names that the Navigator is given
    std::map<std::string, Place, std::less<>> opened_;          // where first
    std::map<std::string, std::string> files_;                  // of the scenes
    std::set<std::string, std::less<>> pieces_;                 // of names, in the code
    bool hasCode_ = false;
};

}  // namespace

// The checks that need only the documents and sources come first; those of bindings and looks also
// need the preview's code and are left out without it.
void CheckScreens(Session& session) {
    if (!session.faults.refused.IsEmpty()) return;  // what nobody finds is not used either
    CheckControls(session);
    CheckMembers(session);
    CheckTwins(session);
    ScreenCheck(session).Run();
    Preview preview(session);
    if (!preview.Code().AreThere()) return;  // which says what it fills in, and what it shows by turns
    CheckBindings(session, preview);
    CheckLooks(session, preview);
}

}  // namespace designer
