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

class Report {
public:
    Report(const engine::xml::Faults& all, Session& session)
        : all_(all.All()), folder_(session.library.Folder()), advice_(session) {
        for (const Fault& fault : all_) users_[CauseOf(fault)].insert(OwnPlace(fault.place).ToString());
    }

    std::vector<std::string> Lines() {
        const int turn = TurnOf(std::ranges::min(all_, {}, TurnOf));
        std::vector<std::string> lines;
        for (const Fault& fault : all_)
            if (TurnOf(fault) == turn && IsNew(fault)) lines.push_back(Tell(fault));
        return lines;
    }

private:
    // What fails in three uses of a template is wrong in the template itself, unless the documents lack an include.
    bool IsOfTemplate(const Fault& fault) const {
        return fault.place.use && users_.at(CauseOf(fault)).size() > 2 && advice_.IncludeFor(fault).empty() &&
               (fault.word.empty() || !IsInOwnLine(fault));
    }

    std::string PlaceOf(const Fault& fault) const {
        return (IsOfTemplate(fault) ? fault.place : OwnPlace(fault.place)).ToString();
    }

    // Only the first is told of one kind in a line, of names that begin alike ("Ceramic", "CeramicCamo"), and of what
    // one include would bring: the others mostly follow from it.
    bool IsNew(const Fault& fault) {
        const auto isPart = [&](std::string_view word) { return fault.word.starts_with(word); };
        if (std::ranges::any_of(words_, isPart)) return false;
        if (!fault.word.empty()) words_.push_back(fault.word);
        const std::string include = advice_.IncludeFor(fault);
        return (include.empty() || told_.insert(std::string(OwnPlace(fault.place).file) + include).second) &&
               (fault.place.line == 0 ||
                told_.insert(fmt::format("{} {}", PlaceOf(fault), static_cast<int>(fault.kind))).second);
    }

    std::string Tell(const Fault& fault) const {
        std::string line = fmt::format("{}: {}{}", PlaceOf(fault), fault.text, advice_.For(fault));
        if (fault.state.View().find_first_of("- ") != std::string_view::npos)  // "PeaVezado-030", "Ferrin 10"
            line += fmt::format(" (in {})", fault.state.View());
        if (IsOfTemplate(fault)) return line;
        if (!IsInOwnLine(fault)) line += fmt::format(" (template at {})", fault.place.ToString());
        if (!fault.word.empty() && users_.at(CauseOf(fault)).size() > 1) line += " (and elsewhere)";
        return line;
    }

    // Whoever does not find the name there has to look into the template that he uses. Some names are put together.
    bool IsInOwnLine(const Fault& fault) const {
        using enum FaultKind;
        if (fault.word.empty() || !fault.place.use || fault.kind == unknownPicture || fault.kind == unknownText)
            return true;
        const Place& own = OwnPlace(fault.place);
        const std::string text = util::ReadText(folder_ + '/' + std::string(own.file));
        return util::Split(text, '\n')[own.line - 1].find(fault.word) != std::string_view::npos;
    }

    const std::vector<Fault>& all_;
    const std::string folder_;
    const Advice advice_;
    std::map<std::string, std::set<std::string>> users_;  // by cause
    std::set<std::string> told_;                          // places, and the includes that they lack
    std::vector<std::string_view> words_;
};

}  // namespace

bool MayFollow(const Fault& fault) { return fault.kind == FaultKind::unknownObject; }

std::vector<std::string> ToRead(const engine::xml::Faults& faults, Session& session) {
    return Report(faults, session).Lines();
}

}  // namespace designer
