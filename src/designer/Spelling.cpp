/*
 * Turns a fault found in the content into a short hint that completes its message. Advise() takes
 * the file from the fault's place, asks MissingDocument() whether an include would mend it, and
 * otherwise goes by the kind of fault to a helper here or to one of the advisers that Spelling
 * holds. Many helpers gather the names that exist in a Names table, pick one with Nearest() and
 * word it with Ask(). An empty text means that nothing is known, so the helpers try exact
 * explanations first and a likeness only after them.
 */
#include "designer/Spelling.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "authoring/cascade/ComponentClass.h"
#include "designer/Sources.h"
#include "engine/xml/FaultKinds.h"
#include "player/texts/LocalizationManager.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Node;

// What other kits call it.
constexpr std::pair<std::string_view, std::string_view> kElements[] = {
    {"Text", "Label"},    {"TextBlock", "Label"}, {"Panel", "Image sprite=\"panel\""}, {"Icon", "Image"},
    {"Picture", "Image"}, {"Input", "TextField"}, {"TextInput", "TextField"},          {"List", "Scroller"},
};

// The choices come as one text, so "left, right" is split at the comma and trimmed to "left" and
// "right". Each gets the count 1, so that none outweighs another.
std::string AdviseOnChoice(std::string_view word, std::string_view choices) {
    Names names;
    for (const std::string_view choice : Split(choices, ',')) names.emplace(Trim(choice), 1);
    return Ask(Nearest(word, names).name);
}

// The names of such elements as <style name="Lead">.
Names NamesOf(std::string_view element, const Node& within) {
    Names names;
    ForEachElement(within, [&](const Node& node) {
        // An element without a name is left out, as an empty name would be no advice. The count
        // says how often a name is given.
        if (node.name == element && !node.Get("name").empty()) ++names[std::string(node.Get("name"))];
    });
    return names;
}

// The nearest; if none is near, all, as far as they are few.
std::string AdviseAmong(const Names& names, std::string_view word) {
    // With up to 12 names and none near, the hint lists them, as in ": there are Lead, Note". From
    // 13 on it stays with Ask(), which gets an empty name then.
    constexpr std::size_t kFew = 12;
    const std::string_view near = Nearest(word, names).name;
    const bool mayList = near.empty() && !names.empty() && names.size() <= kFew;
    return mayList ? fmt::format(": there are {}", fmt::join(names | std::views::keys, ", ")) : Ask(near);
}

// In the own document, and in those of a folder.
std::string AdviseAmong(Session& session, std::string_view word, std::string_view element, std::string_view own,
                        std::string_view folder) {
    // Any text starts with an empty one, so an empty folder takes in all documents; brokenStates
    // relies on this. merge() leaves a name that is already there as it is, so counts from several
    // documents are not added up.
    Names names;
    for (const Document& document : session.AsWritten())
        if (document.file == own || document.file.starts_with(folder)) names.merge(NamesOf(element, document.root));
    return AdviseAmong(names, word);
}

// Only slots within templates of the name `used` count, since a slot of another template would not
// help here. If several documents define that template, their slots are taken together.
std::string AdviseOnSlot(Session& session, std::string_view word, std::string_view used) {
    Names names;
    for (const Document& document : session.AsWritten())
        ForEachElement(document.root, [&](const Node& node) {
            if (node.name == "template" && node.Get("name") == used) names.merge(NamesOf("slot", node));
        });
    return AdviseAmong(names, word);
}

// <canvas>
std::string AdviseOnCapitals(std::string_view word, const Names& elements) {
    // The word itself is passed over: a name that is right already must not be suggested in its
    // own place. So "canvas" finds "Canvas", but "Canvas" finds nothing unless another spelling of
    // it exists.
    const auto isMeant = [&](const auto& one) {
        return one.first != word && util::IsSameIgnoringCase(one.first, word);
    };
    const auto meant = std::ranges::find_if(elements, isMeant);
    return meant == elements.end() ? "" : Ask(meant->first);
}

// The search is for the macro's text, such as " COMPONENT(Label,". The comma ends the name, so
// that "Label" is not found in a longer "LabelGroup", and the space keeps out macros whose names
// merely end in COMPONENT.
bool IsDeclared(const Session& session, std::string_view className) {
    return FileWith(session, fmt::format(" COMPONENT({},", className));
}

}  // namespace

// Members are made in the order in which the class declares them, whatever the order here. known_,
// templates_ and writing_ must stay declared above the advisers that are given them, or these
// would get objects that do not exist yet.
Spelling::Spelling(Session& session)
    : session_(session),
      known_(session),
      templates_(session),
      assets_(known_),
      screen_(session, known_, templates_),
      writing_(session),
      fields_(session, writing_),
      selectors_(session, writing_) {}

// Names of things come before mere words, because a near name is the better guess.
std::string Spelling::AdviseOnName(std::string_view word, std::string_view file) const {
    if (const std::string_view name = known_.NearestName(word, file); !name.empty()) return Ask(name);
    // A word with '#' can only mean a name, so it gets no second guess among the words.
    return word.starts_with('#') ? "" : Ask(known_.NearestWord(word, file));
}

std::string Spelling::AdviseOnTower(std::string_view word) const {
    // Of "Pea-302" this leaves "Pea"; without a '-' the whole word stays. If that tower exists,
    // the fault lies in the rest, so the hint explains how states are written instead of guessing
    // a tower.
    const std::string_view tower = word.substr(0, word.find('-'));
    if (known_.towers.contains(tower))
        return fmt::format(": a state is called like '{}-302', with up to five tiers on one path and two on another",
                           tower);
    return Ask(Nearest(tower, known_.towers).name);
}

// ---- elements and components ----------------------------------------------------------------------------------------

std::string Spelling::AdviseOnElement(std::string_view word, std::string_view file) const {
    // A class that the code declares is spelled rightly, so it is asked for before any guess by
    // likeness could lead away from it.
    if (IsDeclared(session_, word)) return screen_.OnNewClass(word);
    for (const auto& [habit, right] : kElements)
        if (habit == word) return fmt::format(": write <{}>", right);
    // The template is included already and still not found, so only the form can be wrong: 'with.'
    // is missing or is one too many. Templates that are not included never come here from
    // Advise(), as MissingDocument() has answered for them.
    if (templates_.Includes(file, templates_.DocumentWith(word, file)))
        return templates_.IsWrittenWith(word) ? fmt::format(": write <with.{}>", word)
                                              : fmt::format(": write <{}>, without 'with.'", word);
    // What the document defines itself is nearer than anything of the whole content.
    if (const Guess near = Nearest(word, templates_.In(file)); !near.name.empty()) return Ask(near.name);
    // The class of the screen from which this one was copied.
    const std::string stem = std::filesystem::path(file).stem();
    // "ShopUI.xml" gives "Shop" and so "ShopScreen". A stem without "UI" is kept whole, since
    // rfind() then gives npos.
    const std::string screen = fmt::format("{}Screen", stem.substr(0, stem.rfind("UI")));
    if (word.ends_with("Screen") && IsDeclared(session_, screen)) return Ask(screen);
    const std::string_view near = Nearest(word, known_.elements).name;
    // Under "game/" a near name helps only if it is a component or a template that can be had
    // there. A near element of the screens would mislead, so GuessComponent() takes over.
    const bool isOfTowers = ComponentClass::Find(near) || !templates_.DocumentWith(near, file).empty();
    return file.starts_with("game/") && !isOfTowers ? GuessComponent(word) : Ask(near);
}

// "CashPerRound", of whoever has not looked what there is.
std::string Spelling::GuessComponent(std::string_view word) const {
    // A copy is kept beside `names`, because later it must still be clear which of the names are
    // templates and which are components.
    const Names templates = templates_.OfTowers();
    Names names = templates, asElements;
    for (const ComponentClass* type : ComponentClass::All())
        if (!type->isAbstract && !type->IsA("MutatorMod")) names[std::string(type->name)] = 0;
    // The 1 and 0 from above only hold the place. The counts come from known_.elements, which has
    // to know each of these templates and components.
    for (auto& [name, count] : names) count = known_.elements.find(name)->second;
    // Counts how elements are really written in the content, which decides below between the two
    // forms of a component.
    for (const Document& document : session_.AsWritten())
        ForEachElement(document.root, [&](const Node& node) { ++asElements[std::string(node.name)]; });
    const Kin kin = FindKin(word, names);
    std::string found;
    for (const std::string_view name : kin.names) {
        // A template says it by its name, and a component is written as most do.
        const bool isWith = templates_.IsWrittenWith(name) || !(templates.contains(name) || asElements.contains(name));
        // Two kin may thus give ": is it <with.Cash> or <Bonus>?".
        found += fmt::format("{}<{}{}>", found.empty() ? "" : " or ", isWith ? "with." : "", name);
    }
    if (found.empty()) return ": `content components` lists all";
    return fmt::format(": is it {}?{}", found,
                       kin.word.empty() ? "" : fmt::format(" `content components {}` lists more", kin.word));
}

// Of the word's own class, or any name that is like it.
// Where all of a class stand in one document, the others choose from these.
std::string Spelling::ListShared(std::string_view className) const {
    std::set<std::string_view> names;
    // With no items the loop does not run, so all[0] is read only where there is one. A single
    // item from another document ends it with no advice, since then no one place could be named.
    const Items& all = session_.project.All(className);
    for (const CascadingItem* item : all) {
        if (&item->object.Document() != &all[0]->object.Document()) return "";
        names.insert(item->object.name);
    }
    return names.empty() ? ""
                         : fmt::format(": {} has '{}'", OwnPlace(all[0]->place).ToString(), fmt::join(names, "', '"));
}

// For an unknown component the owner is the class that was wanted. There are four cases, in this
// order: the word is itself such a class and can be added; no class is known by the owner's name;
// the object exists but lacks the component; or the name is wrong, and then a near one is sought
// before ListShared() shows the choice.
std::string Spelling::AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const {
    const ComponentClass *type = ComponentClass::Find(word), *wanted = ComponentClass::Find(owner);
    if (type && wanted && type->IsA(*wanted)) return fmt::format(": <with.{}/> adds one", word);
    if (!wanted) return AdviseOnName(word, file);
    if (known_.In(file).contains(word))
        return fmt::format(": put <with.{}/> onto '{}'", owner == "Emission" ? "SingleEmission" : owner, word);
    const std::string near = Ask(known_.NearestName(word, file));
    return near.empty() ? ListShared(owner) : near;
}

// Of an edit.
std::string Spelling::AdviseOnSelector(std::string_view word, std::string_view file) const {
    // Reached only if selectors_ had nothing to say. A class name here means that the edit looks
    // for a component that is not there yet.
    if (ComponentClass::Find(word)) return fmt::format(": <with.{}/> adds one", word);
    if (const std::string_view name = known_.NearestName(word, file); !name.empty()) return Ask(name);
    // The '#' is cut off because the variables are kept without it.
    return word.starts_with('#') ? AdviseOnVariable(word.substr(1)) : Ask(Nearest(word, known_.In(file)).name);
}

std::string Spelling::AdviseOnVariable(std::string_view word) const {
    if (const std::string_view name = templates_.Declaring(word); !name.empty())
        return fmt::format(": <{}> brings it", name);
    // For "rate2" this is 4, the length of "rate", and if that is a variable the hint is "rate*2".
    // A word of digits alone gives 0, as npos + 1 wraps around, and one without digits at its end
    // gives its full length and skips the step.
    const std::size_t digits = word.find_last_not_of("0123456789") + 1;
    if (digits < word.size() && known_.variables.contains(word.substr(0, digits)))
        return Ask(fmt::format("{}*{}", word.substr(0, digits), word.substr(digits)));
    return Ask(Nearest(word, known_.variables).name);
}

// ---- documents and texts --------------------------------------------------------------------------------------------

std::string_view Spelling::MissingDocument(const Fault& fault, std::string_view file) const {
    // Styles share a table with templates and are told apart by the key that StyleName() makes.
    if (fault.kind == FaultKind::unknownStyle) return templates_.DocumentWith(Templates::StyleName(fault.word), file);
    if (fault.kind != FaultKind::unknownElement || IsDeclared(session_, fault.word)) return "";
    const std::string_view document = templates_.DocumentWith(fault.word, file);
    // If the document is included already, another include would change nothing, so the other
    // advice gets its turn.
    return templates_.Includes(file, document) ? "" : document;
}

// Its folder may be missing, or given as seen from elsewhere.
std::string Spelling::AdviseOnFile(std::string_view word, std::string_view file) const {
    if (word.empty()) return ": write <include file=\"ui/common.xml\"/>";
    // "../rules/pen.xml" is right for those a folder deeper.
    const std::string folder(file.substr(0, file.rfind('/') + 1));
    // In "game/A.xml" the word "../rules/pen.xml" is tried as "game/rules/pen.xml". If
    // "game/towers/B.xml" uses that one, the path is right from its folder, and the hint is to
    // move this document into "game/towers/".
    if (word.starts_with("../"))
        for (const std::string_view user : templates_.UsersOf(folder + std::string(word.substr(3))))
            if (user.find('/', folder.size()) != user.npos)
                return fmt::format(": this document belongs into {}, like others that use it",
                                   user.substr(0, user.rfind('/') + 1));
    const std::string_view name = word.substr(word.rfind('/') + 1);
    const auto find = [&](const auto& isIt) {
        const auto found = std::ranges::find_if(session_.AsWritten(), isIt, &Document::file);
        return found == session_.AsWritten().end() ? "" : std::string_view(found->file);
    };
    // From the surest guess to the weakest: a document whose full path ends the word, as
    // "ui/common.xml" ends "content/ui/common.xml"; one of the same name directly in ui/; and one
    // of that name anywhere, if others include it already. The word itself is excluded, as it has
    // just failed.
    for (const std::string_view likely :
         {find([&](std::string_view one) { return one != word && word.ends_with('/' + std::string(one)); }),
          find([&](std::string_view one) { return one == "ui/" + std::string(name); }), find([&](std::string_view one) {
              return one != word && one.ends_with('/' + std::string(name)) && !templates_.UsersOf(one).empty();
          })})
        if (!likely.empty()) return Ask(likely);
    return "";
}

// Some write the text itself where its key belongs. One that is missing has its place: "game/towers/PeaVezado.xml" has
// its texts in towers.txt.
std::string Spelling::AdviseOnText(std::string_view key, std::string_view file) const {
    const TextTable& english = session_.Texts(player::LocalizationManager::kEnglish);
    // These guesses are for screens only. Documents under "game/" go straight on to where a new
    // text belongs.
    if (!file.starts_with("game/")) {
        if (key.starts_with('$')) return fmt::format(": write $({})", key.substr(1));
        // Looks by value and not by key, for a text written out where its key should stand. It
        // needs an exact match.
        const auto same = std::ranges::find(english, key, [](const auto& entry) { return entry.second.value; });
        if (same != english.end()) return fmt::format(": it is the text of '{}', so write that", same->first);
        if (const std::string_view near = Nearest(key, known_.textKeys).name; !near.empty()) return Ask(near);
    }
    // The names of the text files in use, without folder and ending: "towers" for towers.txt.
    std::set<std::string, std::less<>> tables;
    for (const auto& [known, entry] : english) tables.insert(std::filesystem::path(entry.place.file.View()).stem());
    // The first part of the path that is such a name wins, from the left, so a folder goes before
    // the document's own name.
    for (const std::string_view part : Split(file.substr(0, file.rfind('.')), '/'))
        if (tables.contains(part)) return fmt::format(": add it to texts/English/{}.txt", part);
    return ": add it to texts/English";
}

std::string Spelling::Advise(const Fault& fault, std::string_view place) const {
    // "ui/shop.xml:12" becomes "ui/shop.xml". These are views into the arguments, so they serve
    // only during this call.
    const std::string_view file = place.substr(0, place.rfind(':')), word = fault.word, owner = fault.owner;
    // Goes first because the name may be right and only its document missing; a likeness would
    // then replace a good name.
    if (const std::string_view document = MissingDocument(fault, file); !document.empty())
        return fmt::format(": write <include file=\"{}\"/>, which has it", document);
    using enum FaultKind;
    switch (fault.kind) {
        case brokenStates:  // the owner is the one name that is wrong
            return templates_.DocumentWith(owner, file).empty()
                       ? AdviseAmong(session_, owner, "states", file, "")
                       : fmt::format(", but a template: write <with.Animator><{}/></with.Animator>", owner);
        // "game/towers/A.xml" gives "game": states are sought in the whole top folder and not only
        // beside the document.
        case unknownState: return AdviseAmong(session_, word, "state", file, file.substr(0, file.find('/')));
        case unknownStyle: return AdviseAmong(session_, word, "style", file, "ui/");
        case unknownSlot: return AdviseOnSlot(session_, word, owner);
        case unknownPose: return Ask(known_.NearestName(word, file));
        case unknownName:
        case unseenObject: return AdviseOnName(word, file);
        case misplaced: return AdviseOnCapitals(word, known_.elements);
        case missingObject: return screen_.OnMissingObject(fault, place);
        case unknownAction:
        case unknownReceiver: return screen_.OnAction(word, file);
        case noReceiver: return screen_.OnReceiver(word, file);
        // Here the owner is no object but the list of allowed values.
        case unknownChoice: return AdviseOnChoice(word, owner);
        case unknownColour: return screen_.OnColour(word);
        case unknownComponent: return AdviseOnComponent(word, owner, file);
        case unknownEdit: return Ask(Nearest(word, known_.elements).name);
        case unknownElement: return AdviseOnElement(word, file);
        case unknownField: return file.starts_with("game/") ? fields_.On(fault) : screen_.OnField(word, owner);
        case unknownFile: return AdviseOnFile(word, file);
        case unknownPart: return assets_.OnPart(word, owner);
        case unknownPicture:
        case unknownSprite: return assets_.OnPicture(word, file);
        case unknownSound: return assets_.OnSound(word);
        case unknownText: return AdviseOnText(word, file);
        case unknownTower: return Ask(Nearest(word, known_.towers).name);
        case unknownVariable: return AdviseOnVariable(word);
        case unmatchedEdit: {
            const std::string advice = selectors_.On(fault);
            return advice.empty() ? AdviseOnSelector(word, file) : advice;
        }
        // A kind without a case gets no hint, and its message stands alone.
        default: return "";
    }
}

}  // namespace designer
