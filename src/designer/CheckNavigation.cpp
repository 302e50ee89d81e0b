/*
 * Finds names of screens that lead nowhere, and screens that are opened in a wrong way, copied
 * from another or never opened. The constructor reads all documents and then all code into the
 * tables below, and only then does Run compare them, since any source may open any scene. Open
 * asks of a name only that it exists; Navigate also asks that its document is a screen, and what
 * is opened without a second argument must not need one. For an unknown name TellUnknown looks for
 * the likeliest mistake, so that the message says what to write.
 */
#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>
#include <set>

#include "designer/Checks.h"
#include "designer/Scenes.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "engine/xml/FaultKinds.h"

// Every name by which the documents or the code open a screen must be that of a document below `scenes/`, or of a
// screen that stays loaded.
namespace designer {
namespace {

class NavigationCheck {
public:
    explicit NavigationCheck(Session& session) : session_(session), scenes_(ReadScenes(session)) {
        for (const auto& [name, scene] : scenes_) {
            screens_.insert(name);
            screens_.insert(scene.others.begin(), scene.others.end());
            // Names from walls have to exist, but are not held to what Navigate asks of a screen.
            for (const auto& [screen, place] : scene.walls) Open(screen, place);
            for (const auto& [target, place, isBack] : scene.opens) {
                Navigate(target, place);
                emptyHanded_.emplace_back(target, place);
                // A way back is no opener: if it were, the screen that B leads back to would count
                // as opened from B, and CheckWayBack would compare its own way back with B.
                if (!isBack) openers_[target].insert(name);
            }
        }
        // The result is kept because without code Run cannot say that nothing opens a screen: the
        // code might.
        hasCode_ = ForEachSource(session_, [&](Text file, std::string_view text) { ReadCode(file, text); });
    }

    void Run() {
        // One fault for each unknown name, at the place that was read first, however often the
        // name is used.
        for (const auto& [name, place] : opened_)
            if (!screens_.contains(name)) TellUnknown(name, place);
        for (const std::string& name : navigated_) CheckThatItIsAScreen(name);
        for (const auto& [name, place] : emptyHanded_) CheckThatItIsTold(name, place);
        for (const auto& [name, scene] : scenes_) {
            CheckWayBack(name, scene);
            if (scene.leftBehind && opened_.contains(name))
                session_.faults.Refuse(*scene.leftBehind,
                                       "only the first child of the first root becomes the screen: put this into it");
            if (hasCode_ && !scene.file.starts_with(kShowcase) && !IsMentioned(name))
                session_.faults.Report({scene.file, 1}, fmt::format("nothing opens the screen '{}'", name));
        }
    }

private:
    // A later place does not replace the first. As the constructor reads the documents before the
    // code, a name that both use is told at its document.
    void Open(std::string_view name, const Place& place) { opened_.try_emplace(std::string(name), place); }
    // Goes through Open, so that each name in navigated_ is in opened_ as well:
    // CheckThatItIsAScreen relies on this when it calls at().
    void Navigate(std::string_view name, const Place& place) {
        Open(name, place);
        navigated_.emplace(name);
    }

    // A literal that is the first argument of such a call, and every other word that ends in "UI".
    void ReadCode(Text file, std::string_view text) {
        ForEachLiteral(file, text, [&](const Literal& literal) {
            const auto isBefore = [&](std::string_view call) { return literal.before.ends_with(call); };
            const bool isName =
                literal.isWhole && literal.text.ends_with("UI") && literal.text.find(' ') == std::string_view::npos;
            if (literal.isWhole && std::ranges::any_of(kOpening, isBefore)) {
                Navigate(literal.text, literal.place);
                // The text is cut from the quote before the literal, so that the literal is the
                // first argument and what the screen is handed the second. This subtracts
                // pointers, and so needs literal.text to be a view into text, not a copy.
                const auto arguments = SplitCode(text.substr(literal.text.data() - 1 - text.data()));
                if (arguments.size() == 1) emptyHanded_.emplace_back(literal.text, literal.place);
                else AddExample(literal, arguments[1]);
            } else if (isName) {
                Open(literal.text, literal.place);
            }
            // A whole name counts as opened by the code. Any other literal may be the end of a
            // name that is put together, which IsMentioned tries.
            if (isName) openers_[std::string(literal.text)].emplace(kCode);
            else pieces_.emplace(literal.text);
        });
    }

    void AddExample(const Literal& opener, std::string_view hand) {
        // The first example for a screen is kept. A WhenOpen call on a single line is quoted as it
        // stands; anything else would be unwieldy in a message, which then names the line where it
        // is.
        const bool isShort = hand.starts_with("WhenOpen(") && hand.find('\n') == hand.npos;
        examples_.try_emplace(std::string(opener.text),
                              isShort ? std::string(hand) : fmt::format("what {} has", OwnLine(opener.place)));
    }

    // The code puts some names together.
    bool IsMentioned(std::string_view scene) const {
        // With "Screen" among the pieces, "DiaryScreen" counts as mentioned. Pieces of up to two
        // characters are left out, as "UI" alone would excuse every scene that ends in it.
        return opened_.contains(scene) || std::ranges::any_of(pieces_, [&](std::string_view piece) {
                   return piece.size() > 2 && scene.ends_with(piece);
               });
    }

    // The code may lead anywhere.
    void CheckWayBack(const std::string& name, const SceneOutline& scene) {
        // Compares the screen that this one leads back to with those that open it. If the way back
        // names a screen that stays loaded within another scene, that scene is looked for among
        // the openers, because openers_ holds names of documents. The set of an entry is never
        // empty, as each use of openers_[…] adds to it at once, so its begin() can be read for the
        // message.
        const auto openers = openers_.find(name);
        const auto hasBack = [&](const auto& other) { return other.second.others.contains(scene.back); };
        const auto within = std::ranges::find_if(scenes_, hasBack);  // one that stays loaded with another
        const std::string& back = within == scenes_.end() ? scene.back : within->first;
        if (!scene.back.empty() && openers != openers_.end() && !openers->second.contains(kCode) &&
            !openers->second.contains(back))
            session_.faults.Report(
                scene.place, fmt::format("this leads back to {}, and is opened from {}: is it copied?", scene.back,
                                         *openers->second.begin()));
    }

    // Or the name of a screen that stays loaded was meant, and not that of its document.
    void CheckThatItIsAScreen(const std::string& name) {
        const auto found = scenes_.find(name);
        // A name without a document was dealt with by the first loop of Run, or is that of a
        // screen that stays loaded.
        if (found == scenes_.end() || found->second.own || found->second.place.line == 0) return;
        const SceneOutline& scene = found->second;
        const Place& opener = opened_.at(name);
        const auto isOpened = [this](const std::string& screen) { return navigated_.contains(screen); };
        // If the code or a document also navigates to a screen that stands in this scene, that one
        // was probably meant, and the fault belongs to the opener. Otherwise it belongs to the
        // scene, which lacks its MenuScreen.
        const auto meant = std::ranges::find_if(scene.others, isOpened);
        if (meant != scene.others.end())
            session_.faults.Refuse(opener, fmt::format("{} is no screen: open {}, which stands in it", name, *meant));
        else
            session_.faults.Refuse(scene.place, fmt::format("{} opens this as a screen, so a MenuScreen has to be the "
                                                            "first child of its first Canvas",
                                                            OwnLine(opener)));
    }

    // A HandedScreen would not open.
    void CheckThatItIsTold(const std::string& name, const Place& opener) {
        // Runs for every place in emptyHanded_, so a screen that is opened without a hand twice is
        // told twice, each time with an example from another call if there is one.
        const auto found = scenes_.find(name);
        if (found == scenes_.end() || !found->second.isHanded) return;
        const auto example = examples_.find(name);
        session_.faults.Refuse(
            opener, fmt::format("{} has to be told what to show: open it in code, with {} after its name", name,
                                example == examples_.end() ? "WhenOpen(…)" : example->second));
    }

    // ---- what is meant by a name that there is not ------------------------------------------------------------------

    void TellUnknown(std::string_view name, const Place& place) {
        // The guesses are tried in order and the first that fits is the only one told: a path or
        // quotes around a known name, the name of the screen instead of its document, a document
        // with the other ending, a file outside scenes/, and a longer name. Two of them point to
        // the file that has to change instead of the opener.
        const auto isNamed = [&](const auto& entry) { return entry.second.own && entry.second.screen == name; };
        if (const std::string plain = PlainName(name); plain != name && screens_.contains(plain))
            session_.faults.Refuse(place, fmt::format("{0} is opened by its name alone: write {0}", plain));
        else if (const auto meant = std::ranges::find_if(scenes_, isNamed); meant != scenes_.end())
            session_.faults.Refuse(place, fmt::format("the screen '{}' is opened as '{}', by the name of its document",
                                                      name, meant->first));
        else if (const std::string file = MisnamedFile(name); !file.empty())
            session_.faults.Refuse({file, 1},
                                   fmt::format("{0} opens {1}: rename this document to {1}.xml", OwnLine(place), name));
        else if (const std::string astray = FileElsewhere(name); !astray.empty())
            session_.faults.Refuse({astray, 1}, {FaultKind::screenElsewhere, name,
                                                 fmt::format("the game looks for the screen {} below scenes/", name)});
        else if (const std::string_view longer = LongerName(name); !longer.empty())
            session_.faults.Refuse(place, fmt::format("there is no screen '{}'{}", name, Ask(longer)));
        else
            session_.faults.Refuse(
                place, {FaultKind::unknownName, name,
                        fmt::format("there is no screen '{0}': scenes/ has no {0}.xml, and none that stays loaded has "
                                    "this name",
                                    name)});
    }

    // Of 'menus/DiaryUI.xml'
    static std::string PlainName(std::string_view name) {
        // The search starts at the last character but one, so that a closing quote is not taken
        // for the opening one: 'DiaryUI' in quotes gives DiaryUI. Without a slash or quote, npos +
        // 1 is 0 and the whole name stays.
        const std::string_view file = name.substr(name.find_last_of("/'\"", name.size() - 2) + 1);
        return std::string(file.substr(0, file.find_first_of(".'\"")));
    }

    // DiaryUI and DiaryScreen both give "Diary", which is how MisnamedFile matches them. At most
    // one ending is taken off.
    static std::string_view StemOf(std::string_view scene) {
        for (const std::string_view ending : {"UI", "Screen"})
            if (scene.ends_with(ending)) return scene.substr(0, scene.size() - ending.size());
        return scene;
    }

    // DiaryScreen.xml, where DiaryUI is opened.
    std::string MisnamedFile(std::string_view name) const {
        // Only a screen that nothing opens can be the misnamed one; a document that is opened by
        // its name is needed under it.
        for (const auto& [other, scene] : scenes_)
            if (scene.own && !opened_.contains(other) && StemOf(other) == StemOf(name)) return scene.file;
        return "";
    }

    // DifficultySelectUI for DifficultyUI
    std::string_view LongerName(std::string_view name) const {
        // "DifficultyUI" has the stem "Difficulty", of 10 letters, and "DifficultySelectUI" goes
        // on with a capital S at index 10, so a new word begins there. A small letter would mean a
        // different word. The view that is returned points into scenes_, which is const and does
        // not change.
        const std::string_view stem = StemOf(name);
        for (const auto& [other, scene] : scenes_)
            if (scene.own && !stem.empty() && other.starts_with(stem) && other.size() > stem.size() &&
                std::isupper(static_cast<unsigned char>(other[stem.size()])))
                return other;
        return "";
    }

    // Compares the file name without folder and extension, so any kind of file with this name is
    // found.
    std::string FileElsewhere(std::string_view name) const {
        for (const std::string& file : session_.library.List(""))
            if (std::filesystem::path(file).stem() == name) return file;
        return "";
    }

    // Stands in openers_ among the names of scenes. CheckWayBack passes over each screen that has
    // it.
    static constexpr const char* kCode = "the code";

    Session& session_;
    const SceneOutlines scenes_;
    std::set<std::string, std::less<>> screens_;              // all names that can be opened
    std::map<std::string, Place, std::less<>> opened_;        // where first
    std::set<std::string, std::less<>> navigated_;            // those of them that the Navigator is given
    std::map<std::string, std::set<std::string>> openers_;    // the scenes whose documents open one
    std::vector<std::pair<std::string, Place>> emptyHanded_;  // what is opened, and where, without handing it anything
    std::map<std::string, std::string> examples_;             // of how a screen is handed something
    std::set<std::string, std::less<>> pieces_;               // of names, in the code
    bool hasCode_ = false;
};

}  // namespace

void CheckNavigation(Session& session) { NavigationCheck(session).Run(); }

}  // namespace designer
