#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>
#include <optional>
#include <set>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"
#include "widgets/screens/ScreenTransition.h"

// Every name by which the documents or the code open a screen must be that of a document below `scenes/`, or of a
// screen that stays loaded.
namespace designer {
namespace {

using engine::xml::Node;
using engine::xml::Words;

constexpr std::string_view kOpening[] = {"TransitionTo(", "TransitionToSeq(", "CloseScreen("};

class NavigationCheck {
public:
    explicit NavigationCheck(Session& session) : session_(session) {}

    void Run() {
        for (const auto& [file, document] : session_.Documents("scenes")) {
            const std::string name = std::filesystem::path(file).stem();
            screens_.insert(name);
            Scene& scene = scenes_[name];
            scene.file = file;
            if (!document.IsElement()) continue;
            const Node* own = OwnScreen(document);
            scene.hasScreen = own;
            scene.place = own ? own->place : document.place;
            if (own) ReadScreen(name, *own);
            if (own) FindLeftBehind(scene, document, *own);
            ForEachElement(document, [&](const Node& node) {
                if (&node != own && IsScreen(node)) {
                    screens_.emplace(node.Get("name"));
                    scene.others.emplace(node.Get("name"));
                }
                if (!file.starts_with(kShowcase)) ReadActions(node, name);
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
        for (const auto& [name, scene] : scenes_)
            if (scene.leftBehind && opened_.contains(name))
                session_.faults.Refuse(*scene.leftBehind,
                                       "only the first child of the first root becomes the screen: put this into it");
    }

private:
    struct Scene {
        std::string file;
        Place place;  // of its screen, if it has one; else of the document, unless that is empty
        bool hasScreen = false;
        std::string screen, heading, back;  // its name and heading, and where its back button leads
        std::set<std::string> others;       // further screens, which stay loaded with it
        std::optional<Place> leftBehind;    // what stands beside its screen
    };

    void Open(std::string_view name, const Place& place) { opened_.try_emplace(std::string(name), place); }
    void Navigate(std::string_view name, const Place& place) {
        Open(name, place);
        navigated_.emplace(name);
    }

    static bool IsScreen(const Node& node) { return Brings(node, widgets::ScreenTransition::componentClass); }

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
    static void FindLeftBehind(Scene& scene, const Node& document, const Node& own) {
        for (const Node& node : FirstObject(&document)->children)
            if (&node != &own && node.name != "states" && !scene.leftBehind) scene.leftBehind = node.place;
    }

    void ReadActions(const Node& node, const std::string& scene) {
        for (const auto& [name, value] : node.attributes) {
            for (const std::string_view call : kOpening) {
                const std::size_t at = value.find(call);
                if (at == value.npos) continue;
                const std::string argument = value.substr(at + call.size()),
                                  target = argument.substr(0, argument.find(')'));
                Navigate(target, node.place);
                if (name == "backClicked") scenes_[scene].back = target;
                else openers_[target].insert(scene);
            }
        }
    }

    void ReadWalls(const Node& background) {
        for (const Node& wall : background.children)
            for (const std::string_view name : Words(wall.Get("screenName"))) Open(name, wall.place);
    }

    void ReadScreen(const std::string& scene, const Node& own) {
        scenes_[scene].screen = own.Get("name");
        if (own.Get("name").empty())
            session_.faults.Refuse(
                own.place, "a screen needs a name, by which scripts and walls know it, as in name=\"DiaryScreen\"");
        bool canLeave = false;
        ForEachElement(own, [&](const Node& node) {
            canLeave |= node.name == "with.CommonPanel";
            if (node.name == "with.CommonPanel") scenes_[scene].heading = node.Get("locHeading");
            for (const auto& [name, value] : node.attributes) {
                for (const std::string_view word : {"Close", "Transition", "Back"})
                    canLeave |= value.find(word) != value.npos;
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
        constexpr std::ptrdiff_t kWord = 4;
        const auto likeness = [](std::string_view a, std::string_view b) {
            return std::ranges::mismatch(a, b).in1 - a.begin();
        };
        for (const auto& [scene, copy] : scenes_) {
            for (const auto& [other, model] : scenes_) {
                if (scene == other || !copy.hasScreen || !model.hasScreen) continue;
                const bool isCopy =
                    std::pair(likeness(copy.screen, scene), other) < std::pair(likeness(copy.screen, other), scene);
                if (copy.screen == model.screen && isCopy)
                    session_.faults.Refuse(copy.place,
                                           fmt::format("the screen of {} is called '{}', too: give this one "
                                                       "a name of its own",
                                                       other, copy.screen));
                if (copy.heading == model.heading && likeness(copy.heading, scene) < kWord &&
                    likeness(copy.heading, other) >= kWord)
                    session_.faults.Report(copy.place, fmt::format("this has the heading of {}, '{}': is it copied?",
                                                                   other, copy.heading));
            }
        }
    }

    // The code may lead anywhere.
    void FindWrongWaysBack() {
        const auto sceneOf = [&](const std::string& screen) {
            const auto isWithin = [&](const auto& entry) { return entry.second.others.contains(screen); };
            const auto found = std::ranges::find_if(scenes_, isWithin);
            return found == scenes_.end() ? screen : found->first;
        };
        for (const auto& [name, scene] : scenes_) {
            const auto openers = openers_.find(name);
            if (scene.back.empty() || openers == openers_.end() || openers->second.contains(kCode) ||
                openers->second.contains(sceneOf(scene.back)))
                continue;
            session_.faults.Report(
                scene.place, fmt::format("this leads back to {}, and is opened from {}: is it copied?", scene.back,
                                         *openers->second.begin()));
        }
    }

    // A literal that is the first argument of such a call, and every other word that ends in "UI".
    void ReadCode(Text file, std::string_view text) {
        hasCode_ = true;
        ForEachLiteral(file, text, [&](const Literal& literal) {
            const auto isBefore = [&](std::string_view call) { return literal.before.ends_with(call); };
            const bool isName = literal.text.ends_with("UI") && literal.text.find(' ') == text.npos;
            if (literal.isWhole && std::ranges::any_of(kOpening, isBefore)) Navigate(literal.text, literal.place);
            else if (literal.isWhole && isName) Open(literal.text, literal.place);
            if (literal.isWhole && isName) openers_[std::string(literal.text)].emplace(kCode);
            else pieces_.emplace(literal.text);
        });
    }

    // Or the name of a screen that stays loaded was meant, and not that of its document.
    void ReportWithoutScreen() {
        for (const std::string& name : navigated_) {
            const auto found = scenes_.find(name);
            if (found == scenes_.end() || found->second.hasScreen || found->second.place.line == 0) continue;
            const Scene& scene = found->second;
            const Place& opener = opened_.at(name);
            const auto isOpened = [this](const std::string& screen) { return navigated_.contains(screen); };
            const auto meant = std::ranges::find_if(scene.others, isOpened);
            if (meant != scene.others.end())
                session_.faults.Refuse(opener,
                                       fmt::format("{} is no screen: open {}, which stands in it", name, *meant));
            else
                session_.faults.Refuse(scene.place, fmt::format("{} opens this as a screen, so a MenuScreen has to be "
                                                                "the first child of its first Canvas",
                                                                OwnLine(opener)));
        }
    }

    // The code puts some names together.
    void ReportUnopened() {
        const auto isMentioned = [&](std::string_view scene) {
            return opened_.contains(scene) || std::ranges::any_of(pieces_, [&](std::string_view piece) {
                       return piece.size() > 2 && (scene == piece || scene.ends_with(piece));
                   });
        };
        for (const auto& [name, scene] : scenes_)
            if (hasCode_ && !scene.file.starts_with(kShowcase) && !isMentioned(name))
                session_.faults.Report({scene.file, 1}, fmt::format("nothing opens the screen '{}'", name));
    }

    // DiaryScreen.xml, where DiaryUI is opened.
    const Scene* Misnamed(std::string_view name) const {
        const auto stem = [](std::string_view scene) {
            for (const std::string_view ending : {"UI", "Screen"})
                if (scene.ends_with(ending)) return scene.substr(0, scene.size() - ending.size());
            return scene;
        };
        const auto isIt = [&](const auto& entry) {
            return entry.second.hasScreen && !opened_.contains(entry.first) && stem(entry.first) == stem(name);
        };
        const auto found = std::ranges::find_if(scenes_, isIt);
        return found == scenes_.end() ? nullptr : &found->second;
    }

    // A document of that name elsewhere.
    std::string Astray(std::string_view name) const {
        for (const std::string& file : session_.library.List(""))
            if (std::filesystem::path(file).stem() == name) return file;
        return "";
    }

    void Report(std::string_view name, const Place& place) {
        // 'menus/DiaryUI.xml'
        const std::string_view file = name.substr(name.find_last_of("/'\"", name.size() - 2) + 1);
        const std::string plain(file.substr(0, file.find_first_of(".'\"")));
        if (plain != name && screens_.contains(plain)) {
            session_.faults.Refuse(place, fmt::format("{} is opened by its name alone: write {}", plain, plain));
            return;
        }
        const auto isMeant = [&](const auto& entry) { return entry.second.hasScreen && entry.second.screen == name; };
        if (const auto meant = std::ranges::find_if(scenes_, isMeant); meant != scenes_.end())
            session_.faults.Refuse(place, fmt::format("the screen '{}' is opened as '{}', by the name of its document",
                                                      name, meant->first));
        else if (const Scene* misnamed = Misnamed(name))
            session_.faults.Refuse({misnamed->file, 1}, fmt::format("{} opens {}: rename this document to {}.xml",
                                                                    OwnLine(place), name, name));
        else if (const std::string file = Astray(name); !file.empty())
            session_.faults.Refuse({file, 1}, {FaultKind::screenElsewhere, name,
                                               fmt::format("the game looks for the screen {} below scenes/", name)});
        else
            session_.faults.Refuse(
                place, {FaultKind::unknownName, name,
                        fmt::format("there is no screen '{0}': scenes/ has no {0}.xml, and none that stays loaded has "
                                    "this name",
                                    name)});
    }

    static constexpr const char* kCode = "the code";

    Session& session_;
    std::map<std::string, Scene, std::less<>> scenes_;      // by the name of its document
    std::set<std::string, std::less<>> screens_;            // all names that can be opened
    std::map<std::string, Place, std::less<>> opened_;      // where first
    std::set<std::string, std::less<>> navigated_;          // those of them that the Navigator is given
    std::map<std::string, std::set<std::string>> openers_;  // the scenes whose documents open one
    std::set<std::string, std::less<>> pieces_;             // of names, in the code
    bool hasCode_ = false;
};

}  // namespace

void CheckNavigation(Session& session) { NavigationCheck(session).Run(); }

}  // namespace designer
