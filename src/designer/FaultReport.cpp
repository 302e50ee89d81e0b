/*
 * Turns raw faults into the short list of lines that a designer reads. ToRead drops the echoes,
 * gathers what is left by innermost place and text, and picks for each fault the place to look at.
 * Shorten then lets one line speak for many like it, and JoinAlike merges lines that differ in a
 * single word. The groups must be complete before a place is asked of them, and the lines point
 * into the faults passed in, which have to outlive them.
 */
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
#include "designer/Echoes.h"
#include "designer/Session.h"
#include "designer/Spelling.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

// The same fault at the same place, for several users of the template.
struct Group {
    // Keeps in shared the beginning that all chains of places have in common. After t:4, u:9, a:2
    // and t:4, u:9, b:7 it holds t:4, u:9. ToRead groups by the first place, so at least that one
    // remains, and PlaceOf can take the last.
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

    // The distinct places of Own, so that several faults below one use count as one user.
    std::set<std::string_view> users;
    std::vector<std::string_view> shared;
};

// One fault with the place chosen for it; told is the whole text, to which Shorten may still
// append.
struct Line {
    std::string_view place;
    const Fault* fault;
    std::string told;

    // The same but for the names in it, as of all sprites of one sheet.
    std::string Pattern() const {
        std::string pattern(place);
        // Pieces at odd positions stand between quotes and are left out: "no 'a' here" keeps "no "
        // and " here". The place comes first, so only faults at the same place get the same
        // pattern.
        const std::vector<std::string_view> pieces = util::Split(fault->text, '\'');
        for (std::size_t i = 0; i < pieces.size(); i += 2) pattern += pieces[i];
        return pattern;
    }
};

// " (also lines 9, 12 and OtherUI.xml:5, 7)"
std::string ToOthers(const std::vector<std::string_view>& places) {
    // The first place is the one already told, so places must not be empty and counting starts at
    // 1. Of 15 places, 12 are listed and "and 2 more" follows.
    constexpr std::size_t kMost = 12;
    std::string told;
    std::string_view file = places[0].substr(0, places[0].rfind(':'));
    for (std::size_t i = 1; i < std::min(places.size(), kMost + 1); ++i) {
        const std::size_t colon = places[i].rfind(':');
        const std::string_view other = places[i].substr(0, colon), line = places[i].substr(colon + 1);
        if (other != file)
            told += fmt::format("{}{}:{}", i > 1 ? " and " : "", other.substr(other.rfind('/') + 1), line);
        else told += fmt::format("{}{}", i > 1 ? ", " : "lines ", line);
        // The file is named only where it changes, so places of one file have to stand next to
        // each other to share its name.
        file = other;
    }
    if (places.size() > kMost + 1) told += fmt::format(" and {} more", places.size() - kMost - 1);
    return fmt::format(" (also {})", told);
}

// Of many such faults in one place, and of one fault in many places, the first speaks for all.
std::vector<Line> Shorten(const std::vector<Line>& lines) {
    constexpr int kFew = 4;  // that may each have their own cause
    std::map<std::string, int> countOfPattern;
    std::map<std::string_view, std::vector<std::string_view>> placesOfText;
    // Counts everything first, because the first line of a kind must already know how many follow
    // it.
    for (const Line& line : lines) {
        ++countOfPattern[line.Pattern()];
        placesOfText[line.fault->text].push_back(line.place);
    }
    std::vector<Line> told;
    for (const Line& line : lines) {
        int& alike = countOfPattern[line.Pattern()];
        std::vector<std::string_view>& places = placesOfText[line.fault->text];
        // Zero or empty is the mark that an earlier line has spoken for this one. Both are
        // references into the maps, so what is reset below is seen by the later lines.
        const bool isSpokenFor = alike == 0 || places.empty();
        if (isSpokenFor) continue;
        told.push_back(line);
        if (line.fault->place.line == 0 || line.fault->kind == FaultKind::unknownText)
            continue;  // each is to be written
        // The same text in many places goes before many patterns in one place, and a line gets
        // only one of the two endings. Five alike lines become one with "and 4 more", while four
        // are all told.
        if (std::ssize(places) > kFew) told.back().told += ToOthers(std::exchange(places, {}));
        else if (alike > kFew)
            told.back().told += fmt::format(" (and {} more like this here)", std::exchange(alike, 0) - 1);
    }
    return told;
}

// From the first quote on, where it is not part of a longer one.
void ReplaceWord(std::string& text, std::string_view word, char with) {
    // At the very start of the text, at - 1 wraps to the largest size_t, which the bounds check
    // turns into "not of a word".
    const auto isOfWord = [&](std::size_t at) {
        return at < text.size() && std::isalnum(static_cast<unsigned char>(text[at])) != 0;
    };
    // Without a quote the search starts at npos and finds nothing. The word must not be empty, or
    // it would match everywhere; JoinAlike checks that. A 'title' within 'titles' stays as it is.
    for (std::size_t at = text.find('\''); (at = text.find(word, at)) != text.npos; ++at)
        if (!isOfWord(at - 1) && !isOfWord(at + word.size())) text.replace(at, word.size(), 1, with);
}

// "a.xml:4: Popup looks below itself for 'title'", and the same for 'body', become one line.
std::vector<std::string> JoinAlike(const std::vector<Line>& lines) {
    constexpr char kWord = '\1';
    std::vector<std::pair<std::string, std::vector<std::string>>> joined;  // with that in place of the words
    for (const auto& [place, fault, told] : lines) {
        constexpr FaultKind kAlike[] = {FaultKind::missingObject, FaultKind::unknownField, FaultKind::unknownText};
        const bool mayJoin = std::ranges::count(kAlike, fault->kind) > 0;
        // The pattern is the whole line with its place and advice, so two words with different
        // advice stay on separate lines.
        std::string pattern = told;
        if (mayJoin && !fault->word.empty()) ReplaceWord(pattern, fault->word, kWord);
        const auto alike = std::ranges::find(joined, pattern, [](const auto& other) { return other.first; });
        if (mayJoin && alike != joined.end()) alike->second.push_back(fault->word);
        else joined.push_back({pattern, {fault->word}});
    }
    std::vector<std::string> result;
    for (auto& [line, words] : joined) {
        // The words title, body and icon become 'title', 'body' and 'icon': the outer quotes are
        // already in the line. The first word is copied before the list is changed, as the loop
        // below still needs it.
        const std::string first = words[0], last = words.size() > 1 ? "' and '" + words.back() : "";
        if (!last.empty()) words.pop_back();
        if (const std::size_t at = line.find(kWord); at != line.npos)
            line.replace(at, 1, fmt::format("{}{}", fmt::join(words, "', '"), last));
        // Only the first mark gets the whole list. Later ones, as in the advice, get the first
        // word, so that no mark is left in the output.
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
    // Each step may find nothing, and then the rest of the chain stays null and there is no
    // upgrade to name.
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
    const Spelling spelling(session);
    DropEchoes(faults, spelling);
    std::map<std::pair<std::string_view, std::string_view>, Group> groups;
    // A separate pass, since PlaceOf changes its answer once a third user is added.
    for (const Found& found : faults) groups[{found.places[0], found.fault->text}].Add(found);

    std::vector<Line> lines;
    std::set<std::pair<std::string_view, std::string_view>> known;
    for (const Found& found : faults) {
        const Fault& fault = *found.fault;
        const std::string_view place = groups[{found.places[0], fault.text}].PlaceOf(found);
        // Faults of several users may now have the same place. The state is not part of the key,
        // so the line names that of the first.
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
