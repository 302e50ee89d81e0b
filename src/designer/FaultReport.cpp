#include "designer/FaultReport.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "authoring/cascade/UpgradePaths.h"
#include "designer/Session.h"
#include "designer/Spelling.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

struct Fault {
    explicit Fault(const engine::xml::Fault& found) : what(found.text), state(found.state) {
        for (const Place* place = &found.place; place; place = place->use.get())
            places.push_back(Text(place->ToString()));
    }

    bool HasLine() const { return places[0].find(':') != std::string_view::npos; }

    // "PeaVezado-003"; a hero's levels follow a blank.
    std::string_view State() const { return state; }
    std::string_view Tower() const { return State().substr(0, State().find_first_of("- ")); }

    // What a tower lacks from the start, its later states lack too. And an edit that finds nothing leaves out the rest.
    auto Cause() const {
        const std::string_view tiers = State().substr(Tower().size());
        int steps = 0;
        for (const char digit : tiers) steps += digit >= '0' && digit <= '9' ? digit - '0' : 0;
        return std::pair(steps, what.find("matches nothing") == what.npos);
    }

    // The last one: 'coats', also in '#coats'.
    std::string_view QuotedWord() const {
        const std::size_t end = what.rfind('\''), begin = end == what.npos ? end : what.rfind('\'', end - 1);
        if (begin == what.npos) return "";
        const std::string_view word = what.substr(begin + 1, end - begin - 1);
        return word.substr(word.find_first_not_of('#') == word.npos ? 0 : word.find_first_not_of('#'));
    }

    // "PeaVezado-103" has all that "PeaVezado-003" has.
    bool Follows(const Fault& other) const {
        const std::string_view tiers = State().substr(Tower().size()), before = other.State().substr(Tower().size());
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

    std::vector<std::string_view> places;  // its own, then the uses of templates that brought it, from within
    std::string_view what, state;
};

// The same fault at the same place, for several users of the template.
struct Group {
    void Add(const Fault& fault) {
        users.insert(fault.Own());
        if (shared.empty()) shared = fault.places;
        const auto differ = std::ranges::mismatch(shared, fault.places).in1;
        shared.erase(differ, shared.end());
    }

    // So many users cannot all be wrong: then it is where their ways part.
    std::string_view PlaceOf(const Fault& fault) const {
        constexpr std::size_t kMany = 3;
        return users.size() >= kMany ? shared.back() : fault.Own();
    }

    std::set<std::string_view> users;
    std::vector<std::string_view> shared;
};

// The faults of one tower change places among themselves, so that the first is the cause of others.
void PutCausesFirst(std::vector<Fault>& faults) {
    std::map<std::string_view, std::vector<Fault>> ofTower;
    for (const Fault& fault : faults)
        if (!fault.state.empty()) ofTower[fault.Tower()].push_back(fault);
    for (auto& [tower, own] : ofTower) {
        std::ranges::stable_sort(own, {}, &Fault::Cause);
        std::ranges::reverse(own);
    }
    for (Fault& fault : faults) {
        if (fault.state.empty()) continue;
        std::vector<Fault>& own = ofTower[fault.Tower()];
        fault = own.back();
        own.pop_back();
    }
}

// The upgrade that leads to the state, if the fault lies outside of it: the line was right until then.
std::optional<Place> UpgradeThatBrought(const Fault& fault, std::string_view place, Session& session) {
    const SceneObject* state = nullptr;
    if (session.project.isWhole && !fault.state.empty())
        for (const SceneObject* object : session.project.Named(fault.State())) state = object;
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

// What a tower lacks in one state, it lacks in all that follow. Of these, which often come together, only the first is
// told.
void DropWhatFollows(std::vector<Fault>& faults) {
    constexpr std::string_view kStructure[] = {" matches nothing", "nothing gathers this ", " needs an emission",
                                               "this attack has no weapon"};
    std::vector<Fault> causes;
    std::erase_if(faults, [&](const Fault& fault) {
        const auto isIn = [&](std::string_view words) { return fault.what.find(words) != fault.what.npos; };
        if (fault.state.empty() || std::ranges::none_of(kStructure, isIn)) return false;
        if (std::ranges::any_of(causes, [&](const Fault& cause) { return fault.Follows(cause); })) return true;
        causes.push_back(fault);
        return false;
    });
}

// Where an element or a parameter is unknown, what it would have brought is missing for others, too.
void DropEchoes(std::vector<Fault>& faults) {
    const auto says = [](const Fault& fault, std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words, [&](std::string_view word) { return fault.what.find(word) != word.npos; });
    };
    const auto isCause = [&](const Fault& fault) {
        return says(fault, {" cannot stand here", "no class or template ", "no parameter ", " has no slot "});
    };
    if (std::ranges::any_of(faults, isCause))
        std::erase_if(faults, [&](const Fault& fault) {
            return says(fault, {" is not the name of ", " of that name", " to pose", " there is no such class"});
        });
    constexpr std::pair<std::string_view, std::string_view> kEchoes[] = {
        {" is already defined at ", " has no field "},
        {"the game looks for the screen ", "no screen has this class"},
        {"the game looks for the screen ", "no object has a "},
        {"no screen has this class", " finds none: write <with."},
        {"no object has a ", " finds none: write <with."},
        {"no object has a ", " looks on each copy of "},
        {"no object has a ", "nothing ever writes into "},
        {"no screen has this class", "a click on this button does nothing"},
        {"no screen has this class", "nothing ever writes into "},
        {"no screen has this class", "has no sprite, and nothing gives "},
        {"this does the same as ", "no document calls "},
        {"a click on this button does nothing", "no document calls "},
        {"no screen has this class", " looks on each copy of "},
        {"no screen has this class", " looks below each copy of "},
        {" has no field 'id'", " of that name"},
        {" one object alone", " of that name"},
        {" looks on each copy of ", "a Label needs a style"},
        {" looks below each copy of ", "nobody sees this control"},
        {": write {0} where it belongs", " has other {0} places than "},
        {"' is not in English", "' is not in German"},
        {"nobody can leave this dialog ", "no document calls "},
        {"no object has a ", "has no sprite, and nothing gives "},
        {" belongs into an <Add>", " matches nothing"},
        {"nothing gathers this ", "this tower does nothing"},
        {" stands in the list of heroes: ", "a hero "},
        {" is not a sprite", "no display shows the drawings "},
        {"there are no drawings of ", " is not a sprite"},
        {"the tower at ", "there is no tower "},
        {" are locked at first, and the ranks unlock ", " towers are unlocked: leave its "},
        {"an ability needs a name", " matches nothing"},
        {"only an object has a name and children", " matches nothing"},
        {"an ability needs a name", " text 'Ability Ability"},
        {" is not a list of tables of states", "the animator has no state "},
        {"there is no part 'tool-", "there is no part 'icon-tool-"},
        {"there is no part 'hat-", "there is no part 'icon-hat-"},
        {"there is no part 'back-", "there is no part 'icon-back-"},
    };
    for (const auto& [cause, echo] : kEchoes)
        if (std::ranges::any_of(faults, [&](const Fault& fault) { return says(fault, {cause}); }))
            std::erase_if(faults, [&](const Fault& fault) { return says(fault, {echo}); });
    // A template puts a sprite's name together for each look.
    std::set<std::string_view> withoutSprite;
    std::erase_if(faults, [&](const Fault& fault) {
        return fault.places.size() > 1 && says(fault, {"' is not a sprite"}) &&
               !withoutSprite.insert(fault.Own()).second;
    });
    // A group that is none is named by each of its members.
    std::set<std::pair<std::string_view, std::string_view>> ofNoClass;
    std::erase_if(faults, [&](const Fault& fault) {
        const std::string_view file = fault.Own().substr(0, fault.Own().rfind(':'));
        return fault.what.ends_with(" with a component of the field's class") &&
               !ofNoClass.emplace(file, fault.what).second;
    });
    // The key of a copied line is there twice, and the one that it should have is missing.
    const auto isTwice = [&](const Fault& fault) {
        return fault.what.ends_with(" already") && says(fault, {"' is at "});
    };
    const auto isMissing = [&](const Fault& fault) { return says(fault, {"there is no English text "}); };
    if (std::ranges::count_if(faults, isTwice) == 1 && std::ranges::count_if(faults, isMissing) == 1)
        std::erase_if(faults, isMissing);
    // What was written in place of a parameter is no field either.
    std::set<std::string_view> withoutParameter, wantedNames;
    for (const Fault& fault : faults)
        if (fault.what.ends_with('\'') && says(fault, {" needs '"})) withoutParameter.insert(fault.Own());
    std::erase_if(faults, [&](const Fault& fault) {
        return says(fault, {" has no field "}) && withoutParameter.contains(fault.Own());
    });
    // Of several who look for one name, the last is the nearest to where it belongs.
    for (std::size_t i = faults.size(); i-- > 0;) {
        const std::string_view what = faults[i].what;
        if (what.ends_with(" of that name") && !wantedNames.insert(what.substr(what.find('\''))).second)
            faults.erase(faults.begin() + static_cast<std::ptrdiff_t>(i));
    }
    // A number may come from a variable, and that is wrong wherever it is used.
    std::set<std::pair<std::string_view, std::string_view>> sources;
    std::erase_if(faults, [&](const Fault& fault) {
        const std::size_t source = fault.what.find("here it comes from ");
        return source != fault.what.npos &&
               !sources.emplace(fault.Tower(), fault.what.substr(fault.what.find('=', source))).second;
    });
    // Whatever is not there at all is missed wherever it is used.
    std::set<std::pair<std::string_view, std::string_view>> missed;
    std::erase_if(faults, [&](const Fault& fault) {
        const bool isMissed = says(fault, {" there is no ", "nothing is called ", " matches nothing"});
        return isMissed && !fault.state.empty() && !missed.emplace(fault.Tower(), fault.QuotedWord()).second;
    });
    // What one template lacks, those lack that it hands the parameter to.
    std::set<std::pair<std::string_view, std::string_view>> lacked;
    std::erase_if(faults, [&](const Fault& fault) {
        const std::size_t parameter = fault.what.find(" needs '");
        return parameter != fault.what.npos && fault.what.ends_with('\'') &&
               !lacked.emplace(fault.Own(), fault.what.substr(parameter)).second;
    });
}

// Without a document that it includes, much of another is not there. Of that only the cause is told.
void KeepMissingDocuments(std::vector<Fault>& faults, const Spelling& spelling) {
    const auto isNoFile = [](const Fault& fault) { return fault.what.starts_with("there is no file "); };
    if (std::ranges::any_of(faults, isNoFile)) {
        std::erase_if(faults, std::not_fn(isNoFile));
        return;
    }
    constexpr std::size_t kMost = 4;  // more lack it only because a document that they share has lost it
    const auto fileOf = [](std::string_view place) { return place.substr(0, place.rfind(':')); };
    std::map<std::string_view, const Fault*> causes;  // by document
    std::map<std::string, std::size_t> countOf;       // of documents, by what they lack
    for (const Fault& fault : faults) {
        const std::string advice = spelling.Advise(fault.places[0], fault.what);
        if (!fault.HasLine() || advice.find("<include ") == advice.npos) continue;
        const auto [cause, isNew] = causes.try_emplace(fileOf(fault.places[0]), &fault);
        if (isNew && ++countOf[advice] > kMost) cause->second = nullptr;
    }
    std::vector<Fault> kept;
    for (const Fault& fault : faults) {
        const auto isOfCause = [&](std::string_view place) { return causes.contains(fileOf(place)); };
        const auto cause = causes.find(fileOf(fault.places[0]));
        if (std::ranges::none_of(fault.places, isOfCause) || (cause != causes.end() && cause->second == &fault))
            kept.push_back(fault);
    }
    faults = std::move(kept);
}

// "a.xml:4: Popup looks below itself for 'title'", and the same for 'body', become one line.
std::vector<std::string> JoinAlike(const std::vector<std::string>& lines) {
    constexpr char kName = '\1';
    std::vector<std::pair<std::string, std::vector<std::string>>> joined;  // with that in place of the quoted word
    for (std::string line : lines) {
        const std::size_t begin = line.find('\'') + 1, end = line.find('\'', begin);
        const bool isOfKind =
            line.find(" looks below itself for '") != line.npos || line.find(" has no field '") != line.npos;
        const std::string word = isOfKind ? line.substr(begin, end - begin) : "";
        const auto isOfWord = [&](std::size_t at) { return std::isalnum(static_cast<unsigned char>(line[at])) != 0; };
        for (std::size_t at = begin; !word.empty() && (at = line.find(word, at)) != line.npos; ++at)
            if (!isOfWord(at - 1) && !isOfWord(at + word.size())) line.replace(at, word.size(), 1, kName);
        const auto alike = std::ranges::find(joined, line, [](const auto& other) { return other.first; });
        if (alike != joined.end() && !word.empty()) alike->second.push_back(word);
        else joined.push_back({line, {word}});
    }
    std::vector<std::string> told;
    for (auto& [line, words] : joined) {
        const std::string last = words.size() > 1 ? words.back() : "";
        if (!last.empty()) words.pop_back();
        const std::string all = fmt::format("{}{}", fmt::join(words, "', '"), last.empty() ? "" : "' and '" + last);
        for (std::size_t at, count = 0; (at = line.find(kName)) != line.npos; ++count)
            line.replace(at, 1, count == 0 ? all : words[0]);
        told.push_back(line);
    }
    return told;
}

constexpr int kFew = 4;                                                // that may each have their own cause
constexpr std::string_view kMissingText = "there is no English text";  // each of them is to be written

struct Line {
    std::string_view place, what;
    std::string told;

    // The same but for the names in it, as of all sprites of one sheet.
    std::string Kind() const {
        std::string kind(place);
        const std::vector<std::string_view> pieces = util::Split(what, '\'');
        for (std::size_t i = 0; i < pieces.size(); i += 2) kind += pieces[i];
        return kind;
    }
};

// Of many such faults in one place, and of one fault in many places, the first speaks for all.
std::vector<std::string> Shorten(const std::vector<Line>& lines) {
    std::map<std::string, int> countOfKind;
    std::map<std::string_view, int> countOfFault;
    for (const Line& line : lines) ++countOfKind[line.Kind()], ++countOfFault[line.what];
    std::vector<std::string> told;
    for (const Line& line : lines) {
        int &alike = countOfKind[line.Kind()], &places = countOfFault[line.what];
        const bool isSpokenFor = alike == 0 || places == 0;
        if (isSpokenFor) continue;
        told.push_back(line.told);
        const bool isOfItsOwn =
            line.place.find(':') == line.place.npos || line.what.find(kMissingText) != line.what.npos;
        if (isOfItsOwn) continue;
        if (places > kFew) told.back() += fmt::format(" (as at {} places in all)", std::exchange(places, 0));
        else if (alike > kFew) told.back() += fmt::format(" (and {} more like this here)", std::exchange(alike, 0) - 1);
    }
    return told;
}

}  // namespace

std::vector<std::string> ToRead(const engine::xml::Faults& found, Session& session) {
    if (found.IsEmpty()) return {};
    std::vector<Fault> faults(found.All().begin(), found.All().end());
    // Whatever is missing altogether has no line, and may be missing because of the others.
    std::ranges::stable_partition(faults, &Fault::HasLine);
    PutCausesFirst(faults);
    const Spelling spelling(session);
    KeepMissingDocuments(faults, spelling);
    DropWhatFollows(faults);
    DropEchoes(faults);
    std::map<std::pair<std::string_view, std::string_view>, Group> groups;
    for (const Fault& fault : faults) groups[{fault.places[0], fault.what}].Add(fault);

    std::vector<Line> lines;
    std::set<std::pair<std::string_view, std::string_view>> known;
    for (const Fault& fault : faults) {
        const std::string_view place = groups[{fault.places[0], fault.what}].PlaceOf(fault);
        if (!known.emplace(place, fault.what).second) continue;
        const std::optional<Place> upgrade = UpgradeThatBrought(fault, place, session);
        std::string told = fmt::format("{}: {}{}{}", upgrade ? upgrade->ToString() : place, fault.what,
                                       spelling.Advise(place, fault.what),
                                       fault.state.empty() ? "" : fmt::format(" (in {})", fault.state));
        if (upgrade) told += fmt::format(" (written at {})", place);
        if (place != fault.places[0]) told += fmt::format(" (template at {})", fault.places[0]);
        lines.push_back({place, fault.what, told});
    }
    return JoinAlike(Shorten(lines));
}

}  // namespace designer
