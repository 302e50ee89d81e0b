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
        place = own = line.substr(0, colon);
        if (colon != line.npos) what = line.substr(colon + 2);
        if (const std::size_t at = what.rfind(kState); at != what.npos && what.ends_with(')')) {
            state = what.substr(at);
            what = what.substr(0, at);
        }
        for (const std::string_view user : util::Split(users, ','))
            if (!user.empty() && !own.starts_with(kLayouts)) own = util::Trim(user);
    }

    // The layout of a map is its own, though it is written in templates.
    static constexpr std::string_view kLayouts = "maps/layouts/";

    std::string_view place, what, state;
    std::string_view own;  // where the designer wrote what led to it: the outermost use of a template
};

constexpr std::size_t kOfATemplate = 3;  // so many users cannot all be wrong
constexpr int kOfOneLine = 4;
constexpr std::string_view kMissingText = "there is no English text";  // each of them is to be written

}  // namespace

std::vector<std::string> ToRead(const std::vector<std::string>& lines, Session& session) {
    std::vector<Fault> faults(lines.begin(), lines.end());
    // Whatever is missing altogether has no line, and may be missing because of the others.
    std::ranges::stable_partition(faults, [](const Fault& fault) { return fault.place.find(':') != fault.place.npos; });
    std::map<std::pair<std::string_view, std::string_view>, std::set<std::string_view>> users;
    for (const Fault& fault : faults) users[{fault.place, fault.what}].insert(fault.own);

    std::optional<Spelling> spelling;
    std::vector<std::string> told;
    std::set<std::pair<std::string_view, std::string_view>> known;
    std::map<std::string_view, int> countOfLine;
    for (const Fault& fault : faults) {
        const bool isOfTemplate = users[{fault.place, fault.what}].size() >= kOfATemplate;
        const std::string_view place = isOfTemplate ? fault.place : fault.own;
        if (!known.emplace(place, fault.what).second) continue;
        const bool mayBeEcho = place.find(':') != place.npos && fault.what.find(kMissingText) == fault.what.npos;
        if (mayBeEcho && ++countOfLine[place] > kOfOneLine) continue;
        if (!spelling) spelling.emplace(session);
        told.push_back(fmt::format("{}: {}{}{}", place, fault.what, spelling->Advise(place, fault.what), fault.state));
        if (place != fault.place) told.back() += fmt::format(" (template at {})", fault.place);
    }
    for (const auto& [place, count] : countOfLine)
        if (count > kOfOneLine) told.push_back(fmt::format("{}: and {} more like these", place, count - kOfOneLine));
    return told;
}

}  // namespace designer
