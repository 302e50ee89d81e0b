#include "designer/FaultReport.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "designer/Session.h"
#include "designer/Spelling.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

// "parts.xml:9: what (in DartVezado) (used at arms.xml:4, DartVezado.xml:12)", as engine::xml::Faults writes it.
struct Fault {
    explicit Fault(std::string_view line) {
        constexpr std::string_view kUse = " (used at ", kState = " (in ";
        std::string_view users;
        if (const std::size_t use = line.rfind(kUse); use != line.npos) {
            users = line.substr(use + kUse.size(), line.size() - use - kUse.size() - 1);
            line = line.substr(0, use);
        }
        const std::size_t colon = line.find(": ");
        places.push_back(line.substr(0, colon));
        if (colon != line.npos) what = line.substr(colon + 2);
        if (const std::size_t at = what.rfind(kState); at != what.npos && what.ends_with(')')) {
            state = what.substr(at);
            what = what.substr(0, at);
        }
        for (const std::string_view user : util::Split(users, ','))
            if (!user.empty()) places.push_back(util::Trim(user));
    }

    bool HasLine() const { return places[0].find(':') != std::string_view::npos; }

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

constexpr int kOfOneLine = 4;
constexpr std::size_t kOfOneKind = 4;
constexpr std::string_view kMissingText = "there is no English text";  // each of them is to be written

}  // namespace

std::vector<std::string> ToRead(const std::vector<std::string>& lines, Session& session) {
    std::vector<Fault> faults(lines.begin(), lines.end());
    // Whatever is missing altogether has no line, and may be missing because of the others.
    std::ranges::stable_partition(faults, &Fault::HasLine);
    std::map<std::pair<std::string_view, std::string_view>, Group> groups;
    for (const Fault& fault : faults) groups[{fault.places[0], fault.what}].Add(fault);

    std::optional<Spelling> spelling;
    std::vector<std::string> told;
    std::set<std::pair<std::string_view, std::string_view>> known;
    std::map<std::string_view, int> countOfLine;
    std::map<std::string_view, std::vector<std::string_view>> placesOfKind;
    for (const Fault& fault : faults) {
        const std::string_view place = groups[{fault.places[0], fault.what}].PlaceOf(fault);
        if (!known.emplace(place, fault.what).second) continue;
        const bool mayBeEcho = fault.HasLine() && fault.what.find(kMissingText) == fault.what.npos;
        if (mayBeEcho) placesOfKind[fault.what].push_back(place);
        if (mayBeEcho && placesOfKind[fault.what].size() > kOfOneKind) continue;
        if (mayBeEcho && ++countOfLine[place] > kOfOneLine) continue;
        if (!spelling) spelling.emplace(session);
        told.push_back(fmt::format("{}: {}{}{}", place, fault.what, spelling->Advise(place, fault.what), fault.state));
        if (place != fault.places[0]) told.back() += fmt::format(" (template at {})", fault.places[0]);
    }
    for (const auto& [place, count] : countOfLine)
        if (count > kOfOneLine) told.push_back(fmt::format("{}: and {} more like these", place, count - kOfOneLine));
    for (const auto& [what, places] : placesOfKind) {
        if (places.size() <= kOfOneKind) continue;
        told.push_back(fmt::format("{}: {}, as at {} places in all", places[kOfOneKind], what, places.size()));
    }
    return told;
}

}  // namespace designer
