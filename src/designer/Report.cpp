#include "designer/Report.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <set>

#include "designer/Advice.h"
#include "designer/Session.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Fault;

// Those of a later turn may only follow from others, and are told when these are mended.
int TurnOf(const Fault& fault) {
    using enum FaultKind;
    return fault.kind == unreadable || fault.kind == unknownFile ? 0 : MayFollow(fault) ? 2 : 1;
}

// A name is missing once, however many ask for it. All else is wrong in one place, which may be a template.
std::string CauseOf(const Fault& fault) {
    return fault.word.empty() ? fault.place.ToString() + fault.text : fault.word;
}

// Whoever does not find the name in his own line has to look into the template that he uses there.
bool IsInTemplate(const std::string& folder, const Fault& fault) {
    using enum FaultKind;
    const bool isOfOther = fault.kind == unknownPicture || fault.kind == unknownSound || fault.kind == unknownText;
    if (fault.word.empty() || isOfOther || !fault.place.use) return false;
    const Place& own = OwnPlace(fault.place);
    const std::string text = util::ReadText(folder + '/' + std::string(own.file));
    return util::Split(text, '\n')[own.line - 1].find(fault.word) == std::string_view::npos;
}

}  // namespace

bool MayFollow(const Fault& fault) { return fault.kind == FaultKind::unknownObject; }

std::vector<std::string> ToRead(const engine::xml::Faults& all, Session& session) {
    const int turn = TurnOf(std::ranges::min(all.All(), {}, TurnOf));
    std::map<std::string, std::set<std::string>> users;  // by cause
    for (const Fault& fault : all.All()) users[CauseOf(fault)].insert(OwnPlace(fault.place).ToString());

    constexpr std::size_t kMany = 3;  // who use a template are not all wrong
    const Advice advice(session);
    std::vector<std::string> lines;
    std::set<std::string> told;  // places, and the includes that they lack
    std::vector<std::string_view> words;
    for (const Fault& fault : all.All()) {
        // "Ceramic" is missing along with "CeramicCamo".
        const auto isPart = [&](std::string_view word) { return fault.word.starts_with(word); };
        if (TurnOf(fault) != turn || std::ranges::any_of(words, isPart)) continue;
        const std::string written = fault.place.ToString(), own = OwnPlace(fault.place).ToString();
        const std::size_t count = users[CauseOf(fault)].size();
        const std::string& place = fault.place.use && count >= kMany ? written : own;
        const std::string hint = advice.For(fault);
        const bool lacksInclude = hint.find("<include") != hint.npos;
        const std::string about = fmt::format("{} {}", place, static_cast<int>(fault.kind));
        if ((fault.place.line > 0 && !told.insert(about).second) ||
            (lacksInclude && !told.insert(std::string(fault.place.file) + hint).second))
            continue;
        if (!fault.word.empty()) words.push_back(fault.word);
        std::string line = fmt::format("{}: {}{}", place, fault.text, hint);
        if (fault.state && fault.state.Contains("-")) line += fmt::format(" (in {})", fault.state.View());
        if (place != written && IsInTemplate(session.library.Folder(), fault))
            line += fmt::format(" (template at {})", written);
        if (place == own && count > 1 && !fault.word.empty()) line += " (and elsewhere)";
        lines.push_back(line);
    }
    return lines;
}

}  // namespace designer
