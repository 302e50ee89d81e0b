#include "designer/FaultReport.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "authoring/cascade/UpgradePaths.h"
#include "designer/Session.h"
#include "designer/Spelling.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

std::string_view FileOf(std::string_view place) { return place.substr(0, place.rfind(':')); }

// A fault of the content, with the lines that lead to it.
struct Found {
    explicit Found(const Fault& fault) : fault(&fault) {
        for (const Place* place = &fault.place; place; place = place->use.get())
            places.push_back(Text(place->ToString()));
    }

    bool IsOneOf(std::initializer_list<FaultKind> kinds) const { return std::ranges::count(kinds, fault->kind) > 0; }
    bool HasLine() const { return fault->place.line > 0; }

    // Of "PeaVezado-003" or "Ferrin 12".
    std::string_view Tower() const { return fault->state.View().substr(0, fault->state.View().find_first_of("- ")); }
    std::string_view Tiers() const { return fault->state.View().substr(Tower().size()); }

    // "PeaVezado-103" has all that "PeaVezado-003" has.
    bool Follows(const Found& other) const {
        const std::string_view tiers = Tiers(), before = other.Tiers();
        return Tower() == other.Tower() &&
               (before.empty() ||
                (tiers.size() == before.size() && std::ranges::equal(tiers, before, std::greater_equal())));
    }

    // Where the designer wrote what led to it: the outermost use of a template. But the layout of a map is its own,
    // though it is written in templates.
    std::string_view Own() const {
        const auto isOfLayout = [](std::string_view place) { return place.starts_with("maps/layouts/"); };
        const auto layout = std::ranges::find_if(places, isOfLayout);
        return layout == places.end() ? places.back() : *layout;
    }

    const Fault* fault;
    std::vector<std::string_view> places;  // its own, then the uses of templates that brought it, from within
};

// The same fault at the same place, for several users of the template.
struct Group {
    void Add(const Found& found) {
        users.insert(found.Own());
        if (shared.empty()) shared = found.places;
        const auto differ = std::ranges::mismatch(shared, found.places).in1;
        shared.erase(differ, shared.end());
    }

    // So many users cannot all be wrong: then it is where their ways part.
    std::string_view PlaceOf(const Found& found) const {
        constexpr std::size_t kMany = 3;
        return users.size() >= kMany ? shared.back() : found.Own();
    }

    std::set<std::string_view> users;
    std::vector<std::string_view> shared;
};

// ---- what only follows from another ---------------------------------------------------------------------------------

// What a tower lacks from the start, its later states lack too. And an edit that finds nothing leaves out the rest.
auto OrderOfCauses(const Found& found) {
    int steps = 0;
    for (const char digit : found.Tiers()) steps += digit >= '0' && digit <= '9' ? digit - '0' : 0;
    return std::pair(steps, found.fault->kind != FaultKind::unmatchedEdit);
}

// The faults of one tower change places among themselves, so that the first is the cause of others.
void PutCausesFirst(std::vector<Found>& faults) {
    std::map<std::string_view, std::vector<Found>> ofTower;
    for (const Found& found : faults)
        if (found.fault->state) ofTower[found.Tower()].push_back(found);
    for (auto& [tower, own] : ofTower) {
        std::ranges::stable_sort(own, {}, OrderOfCauses);
        std::ranges::reverse(own);
    }
    for (Found& found : faults) {
        if (!found.fault->state) continue;
        std::vector<Found>& own = ofTower[found.Tower()];
        found = own.back();
        own.pop_back();
    }
}

// Without a document that it includes, much of another is not there. Of that only the cause is told.
void KeepMissingDocuments(std::vector<Found>& faults, const Spelling& spelling) {
    const auto isNoFile = [](const Found& found) { return found.fault->kind == FaultKind::unknownFile; };
    if (std::ranges::any_of(faults, isNoFile)) {
        std::erase_if(faults, std::not_fn(isNoFile));
        return;
    }
    constexpr std::size_t kMost = 4;  // more lack it only because a document that they share has lost it
    std::map<std::string_view, const Fault*> causes;  // by document
    std::map<std::string, std::size_t> countOf;       // of documents, by what they lack
    for (const Found& found : faults) {
        const std::string missing(spelling.MissingDocument(*found.fault, FileOf(found.places[0])));
        if (!found.HasLine() || missing.empty()) continue;
        const auto [cause, isNew] = causes.try_emplace(FileOf(found.places[0]), found.fault);
        if (isNew && ++countOf[missing] > kMost) cause->second = nullptr;
    }
    std::erase_if(faults, [&](const Found& found) {
        const auto cause = causes.find(FileOf(found.places[0]));
        const bool isCause = cause != causes.end() && cause->second == found.fault;
        return !isCause &&
               std::ranges::any_of(found.places, [&](auto place) { return causes.contains(FileOf(place)); });
    });
}

// What a tower lacks in one state, it lacks in all that follow. Of these, which often come together, only the first is
// told.
void DropWhatFollows(std::vector<Found>& faults) {
    using enum FaultKind;
    std::vector<Found> causes;
    std::erase_if(faults, [&](const Found& found) {
        if (!found.fault->state || !found.IsOneOf({unmatchedEdit, idleComponent, noEmission, noWeapon})) return false;
        if (std::ranges::any_of(causes, [&](const Found& cause) { return found.Follows(cause); })) return true;
        causes.push_back(found);
        return false;
    });
}

// As long as there is a fault of the first kind, none of the others is told: mending it mostly mends them.
struct Echoes {
    FaultKind cause;
    std::vector<FaultKind> echoes;
};
const std::vector<Echoes>& AllEchoes() {
    using enum FaultKind;
    // Where an element or a parameter is unknown, what it would have brought is missing for others, too.
    static const std::vector<FaultKind> unbound{missingObject,   unseenObject, wrongObject,
                                                ambiguousObject, unknownPose,  unknownReceiver};
    static const std::vector<Echoes> all{
        {misplaced, unbound},
        {unknownElement, unbound},
        {unknownParameter, unbound},
        {unknownSlot, unbound},
        {unknownField, {missingObject}},  // as id="title" for name="title"
        {ambiguousObject, {missingObject}},
        {nameTaken, {unknownField, unknownTower}},
        {brokenStates, {unknownState}},
        // Towers
        {componentOutsideAdd, {unmatchedEdit}},
        {componentWithChildren, {unmatchedEdit}},
        {namelessAbility, {unmatchedEdit}},
        {idleComponent, {idleTower}},
        {undrawn, {unknownSprite}},
        {unknownSprite, {undisplayed}},
        // Texts
        {placeMissing, {placesDiffer}},
        // Screens
        {screenElsewhere, {unusedClass}},
        {unusedClass, {noReceiver, emptyPattern, unfilled, idleButton}},
        {idleButton, {unusedAction}},
        {noWayOut, {unusedAction}},
        {emptyPattern, {unstyled, unseen}},
    };
    return all;
}

void DropEchoes(std::vector<Found>& faults) {
    for (const auto& [cause, echoes] : AllEchoes())
        if (std::ranges::any_of(faults, [&](const Found& found) { return found.fault->kind == cause; }))
            std::erase_if(faults,
                          [&](const Found& found) { return std::ranges::count(echoes, found.fault->kind) > 0; });
}

// Faults of one kind that are about the same word have one cause, as far as it reaches: within a line, a document or a
// tower. Empty for all others.
std::string_view ReachOf(const Found& found) {
    using enum FaultKind;
    switch (found.fault->kind) {
        case missingParameter: return found.Own();                              // the template hands it on to others
        case unknownSprite: return found.places.size() > 1 ? found.Own() : "";  // it puts several names together
        case unknownPart:
        case wrongObject: return FileOf(found.Own());  // a group that is none is named by each of its members
        case valueOfFormula:
        case unknownComponent:
        case unknownName:
        case unknownVariable:
        case unmatchedEdit: return found.Tower();
        default: return "";
    }
}

// A template puts the names of several sprites together, and an icon shows a part of the figure.
std::string_view SharedWord(const Fault& fault) {
    std::string_view word = fault.word;
    if (fault.kind == FaultKind::unknownSprite) return "";
    for (const std::string_view prefix : {"#", "icon-"})
        if (word.starts_with(prefix)) word.remove_prefix(prefix.size());
    return word;
}

void DropRepeats(std::vector<Found>& faults) {
    std::set<std::pair<std::string_view, std::string_view>> told;
    std::set<std::string_view> withoutParameter;
    std::map<std::string_view, const Fault*> lastToMiss;
    std::erase_if(faults, [&](const Found& found) {
        const std::string_view reach = ReachOf(found);
        return !reach.empty() && !told.emplace(reach, SharedWord(*found.fault)).second;
    });
    for (const Found& found : faults) {
        if (found.fault->kind == FaultKind::missingParameter) withoutParameter.insert(found.Own());
        if (found.fault->kind == FaultKind::missingObject) lastToMiss[found.fault->word] = found.fault;
    }
    std::erase_if(faults, [&](const Found& found) {
        // What was written in place of a parameter is no field either.
        if (found.fault->kind == FaultKind::unknownField) return withoutParameter.contains(found.Own());
        // Of several who look for one name, the last is the nearest to where it belongs.
        return found.fault->kind == FaultKind::missingObject && lastToMiss[found.fault->word] != found.fault;
    });
}

// ---- one line for several -------------------------------------------------------------------------------------------

struct Line {
    std::string_view place;
    const Fault* fault;
    std::string told;

    // The same but for the names in it, as of all sprites of one sheet.
    std::string Pattern() const {
        std::string pattern(place);
        const std::vector<std::string_view> pieces = util::Split(fault->text, '\'');
        for (std::size_t i = 0; i < pieces.size(); i += 2) pattern += pieces[i];
        return pattern;
    }
};

// Of many such faults in one place, and of one fault in many places, the first speaks for all.
std::vector<Line> Shorten(const std::vector<Line>& lines) {
    constexpr int kFew = 4;  // that may each have their own cause
    std::map<std::string, int> countOfPattern;
    std::map<std::string_view, int> countOfText;
    for (const Line& line : lines) ++countOfPattern[line.Pattern()], ++countOfText[line.fault->text];
    std::vector<Line> told;
    for (const Line& line : lines) {
        int &alike = countOfPattern[line.Pattern()], &places = countOfText[line.fault->text];
        const bool isSpokenFor = alike == 0 || places == 0;
        if (isSpokenFor) continue;
        told.push_back(line);
        if (line.fault->place.line == 0 || line.fault->kind == FaultKind::unknownText)
            continue;  // each is to be written
        if (places > kFew) told.back().told += fmt::format(" (as at {} places in all)", std::exchange(places, 0));
        else if (alike > kFew)
            told.back().told += fmt::format(" (and {} more like this here)", std::exchange(alike, 0) - 1);
    }
    return told;
}

// From the first quote on, where it is not part of a longer one.
void ReplaceWord(std::string& text, std::string_view word, char with) {
    const auto isOfWord = [&](std::size_t at) {
        return at < text.size() && std::isalnum(static_cast<unsigned char>(text[at])) != 0;
    };
    for (std::size_t at = text.find('\''); (at = text.find(word, at)) != text.npos; ++at)
        if (!isOfWord(at - 1) && !isOfWord(at + word.size())) text.replace(at, word.size(), 1, with);
}

// "a.xml:4: Popup looks below itself for 'title'", and the same for 'body', become one line.
std::vector<std::string> JoinAlike(const std::vector<Line>& lines) {
    constexpr char kWord = '\1';
    std::vector<std::pair<std::string, std::vector<std::string>>> joined;  // with that in place of the words
    for (const auto& [place, fault, told] : lines) {
        const bool mayJoin = fault->kind == FaultKind::missingObject || fault->kind == FaultKind::unknownField;
        std::string pattern = told;
        if (mayJoin && !fault->word.empty()) ReplaceWord(pattern, fault->word, kWord);
        const auto alike = std::ranges::find(joined, pattern, [](const auto& other) { return other.first; });
        if (mayJoin && alike != joined.end()) alike->second.push_back(fault->word);
        else joined.push_back({pattern, {fault->word}});
    }
    std::vector<std::string> result;
    for (auto& [line, words] : joined) {
        const std::string first = words[0], last = words.size() > 1 ? "' and '" + words.back() : "";
        if (!last.empty()) words.pop_back();
        if (const std::size_t at = line.find(kWord); at != line.npos)
            line.replace(at, 1, fmt::format("{}{}", fmt::join(words, "', '"), last));
        for (std::size_t at; (at = line.find(kWord)) != line.npos;) line.replace(at, 1, first);
        result.push_back(line);
    }
    return result;
}

// The upgrade that leads to the state, if the fault lies outside of it: the line was right until then.
std::optional<Place> UpgradeThatBrought(const Fault& fault, std::string_view place, Session& session) {
    const SceneObject* state = nullptr;
    if (session.project.isWhole && fault.state)
        for (const SceneObject* object : session.project.Named(fault.state)) state = object;
    const CascadingItem* tower = state ? state->Get("Tower") : nullptr;
    CascadingItem* path = tower ? session.project.Paths().GetParentUpgradePath(*tower) : nullptr;
    const CascadingItem* upgrade = path ? path->Reference("upgrade") : nullptr;
    if (!upgrade || !upgrade->isElement) return std::nullopt;
    const auto isBehind = [&](const Place& other, int line) {
        return other.file == upgrade->place.file && other.line > line;
    };
    const int line = util::ParseNumber<int>(place.substr(place.find(':') + 1)).value_or(0);
    int end = std::numeric_limits<int>::max();
    for (const CascadingItem* other : session.project.All("Upgrade"))
        if (isBehind(other->place, upgrade->place.line)) end = std::min(end, other->place.line);
    const bool isWithin = place.starts_with(upgrade->place.file.View()) && line >= upgrade->place.line && line < end;
    return isWithin ? std::nullopt : std::optional(upgrade->place);
}

}  // namespace

std::vector<std::string> ToRead(const engine::xml::Faults& all, Session& session) {
    if (all.IsEmpty()) return {};
    std::vector<Found> faults(all.All().begin(), all.All().end());
    // Whatever is missing altogether has no line, and may be missing because of the others.
    std::ranges::stable_partition(faults, &Found::HasLine);
    PutCausesFirst(faults);
    const Spelling spelling(session);
    KeepMissingDocuments(faults, spelling);
    DropWhatFollows(faults);
    DropEchoes(faults);
    DropRepeats(faults);
    std::map<std::pair<std::string_view, std::string_view>, Group> groups;
    for (const Found& found : faults) groups[{found.places[0], found.fault->text}].Add(found);

    std::vector<Line> lines;
    std::set<std::pair<std::string_view, std::string_view>> known;
    for (const Found& found : faults) {
        const Fault& fault = *found.fault;
        const std::string_view place = groups[{found.places[0], fault.text}].PlaceOf(found);
        if (!known.emplace(place, fault.text).second) continue;
        const std::optional<Place> upgrade = UpgradeThatBrought(fault, place, session);
        std::string told =
            fmt::format("{}: {}{}", upgrade ? upgrade->ToString() : place, fault.text, spelling.Advise(fault, place));
        if (fault.state) told += fmt::format(" (in {})", fault.state.View());
        if (upgrade) told += fmt::format(" (written at {})", place);
        if (place != found.places[0]) told += fmt::format(" (template at {})", found.places[0]);
        lines.push_back({place, &fault, told});
    }
    return JoinAlike(Shorten(lines));
}

}  // namespace designer
