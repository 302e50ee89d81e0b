#include <fmt/core.h>

#include <unordered_set>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "util/TextFormat.h"

// Some fields are only there because the game data has them: no rule of a match looks at them.
namespace designer {
namespace {

// All names in the code, but for where the definitions list their fields and where documents are read into them.
class NamesInUse {
public:
    explicit NamesInUse(const Session& session) {
        ForEachSource(session, [this](Text file, std::string_view source) {
            if (file.Contains("src/authoring/") || file.Contains("src/loader/")) return;
            const bool isModel = file.Contains("src/models/");
            bool isList = false;
            for (const std::string_view line : Split(source, '\n')) {
                const std::string_view code = Trim(line.substr(0, line.find("//")));
                isList |= isModel && (code.starts_with("FIELDS(") || code.starts_with("f."));
                const bool isMember = isModel && file.View().ends_with(".h") && code.find('(') == code.npos;
                if (!isList && !isMember) Add(code);
                if (code.ends_with(';')) isList = false;
            }
        });
    }

    // A time is stored in seconds, and mostly read in ticks.
    bool Contain(std::string_view field) const {
        return names_.contains(field) || names_.contains(fmt::format("{}Frames", field));
    }
    bool AreThere() const { return !names_.empty(); }

private:
    void Add(std::string_view code) {
        for (std::size_t begin = 0, end; begin < code.size(); begin = end + 1) {
            for (end = begin; end < code.size() && IsOfAWord(code[end]);) ++end;
            if (end > begin) names_.insert(code.substr(begin, end - begin));
        }
    }

    std::unordered_set<std::string_view> names_;  // within the sources
};

}  // namespace

void CheckFields(Session& session) {
    const NamesInUse names(session);
    if (!names.AreThere()) return;
    for (const CascadingItem* item : session.Everything()) {
        if (!item->object.StateName() || !item->object.GetInParents("Tower")) continue;
        for (const Feed& feed : item->type.feeds) {
            const int index = item->type.FieldIndex(feed.from);
            if (index < 0 || item->type.fields[index].kind >= Kind::Asset || item->slots[index].text.IsNullOrEmpty())
                continue;
            if (!names.Contain(feed.to))
                session.faults.Refuse(
                    item->slots[index].place,
                    fmt::format("{} {} does nothing: no rule of the game reads it", item->type.name, feed.from),
                    item->object.StateName());
        }
    }
}

}  // namespace designer
