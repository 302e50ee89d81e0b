#include <fmt/core.h>

#include <cctype>

#include "designer/Session.h"
#include "designer/Sources.h"
#include "designer/Spelling.h"
#include "util/TextFormat.h"

// A component's member that no document can fill compiles, and ends the game when it is used.
namespace designer {
namespace {

bool IsOfAWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// All that the file does with this member is to look into it: it is neither among the FIELDS nor set.
bool IsOnlyRead(std::string_view name, std::string_view source) {
    int reads = 0;
    for (std::size_t at = 1; (at = source.find(name, at)) != source.npos; at += name.size()) {
        const std::string_view after = source.substr(at + name.size());
        const bool isDeclaration = at == static_cast<std::size_t>(name.data() - source.data());
        if (isDeclaration || IsOfAWord(source[at - 1]) || IsOfAWord(after[0])) continue;
        const bool isRead = source[at - 1] == '*' || (source[at - 1] != '.' && after.starts_with("->"));
        if (!isRead) return false;
        ++reads;
    }
    return reads > 0;
}

// The names in "Weak<Label> title, body;".
std::vector<std::string_view> MembersIn(std::string_view line) {
    line = Trim(line);
    if (!line.starts_with("Weak<") || !line.ends_with(';') || line.find_first_of("(={") != line.npos) return {};
    line.remove_suffix(1);
    std::vector<std::string_view> names = Split(line.substr(line.rfind('>') + 1), ',');
    for (std::string_view& name : names) name = Trim(name);
    return names;
}

// Those that a class can override, as "OnWake".
std::set<std::string> VirtualsOf(const Session& session) {
    constexpr std::string_view kVirtual = "virtual void ";
    std::set<std::string> names;
    ForEachSource(session, [&](Text, std::string_view source) {
        for (std::size_t at = 0; (at = source.find(kVirtual, at)) != source.npos;) {
            at += kVirtual.size();
            names.emplace(source.substr(at, source.find('(', at) - at));
        }
    });
    return names;
}

// The name in "void OnAwake() {", if that is all that the file says of it.
std::string_view UncalledMethodIn(std::string_view line, std::string_view source) {
    constexpr std::string_view kVoid = "    void ";
    const bool isVirtual = line.find(" override") != line.npos || line.find(" final") != line.npos;
    if (!line.starts_with(kVoid) || isVirtual) return {};
    const std::string_view name = line.substr(kVoid.size(), line.find('(') - kVoid.size());
    return CountWord(source, name) == 1 ? name : "";
}

std::string AdviseOn(std::string_view method, const std::set<std::string>& virtuals) {
    for (const std::string& name : virtuals)
        if (method != name &&
            (IsSlip(util::ToLower(method), util::ToLower(name)) || name == fmt::format("On{}", method)))
            return fmt::format(": write '{}() override'", name);
    return "";
}

// The name in "util::Event<> onClaimed;", if the file only raises it.
std::string_view UnheardEventIn(std::string_view line, std::string_view source) {
    if (!line.starts_with("    util::Event<") || !line.ends_with(';')) return {};
    for (std::string_view name : Split(line.substr(line.rfind('>') + 1), ',')) {
        name = Trim(name.substr(0, name.find(';')));
        bool isHeard = false;
        for (std::size_t at = 1; (at = source.find(name, at)) != source.npos; at += name.size())
            isHeard |= (source[at - 1] == '.' || source[at - 1] == '>') &&
                       !source.substr(at + name.size()).starts_with(".Raise(");
        if (!isHeard) return name;
    }
    return {};
}

}  // namespace

void CheckMembers(Session& session) {
    CheckRecords(session);
    const std::set<std::string> virtuals = VirtualsOf(session);
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (!file.View().ends_with(".cpp") || source.find(" COMPONENT(") == source.npos) return;
        int number = 0;
        for (const std::string_view line : Split(source, '\n')) {
            ++number;
            if (const std::string_view method = UncalledMethodIn(line, source); !method.empty())
                session.faults.Refuse({file, number},
                                      fmt::format("nobody calls {}{}", method, AdviseOn(method, virtuals)));
            if (const std::string_view event = UnheardEventIn(line, source); !event.empty())
                session.faults.Refuse({file, number}, fmt::format("nobody listens to {}", event));
            for (const std::string_view name : MembersIn(line))
                if (IsOnlyRead(name, source))
                    session.faults.Refuse({file, number},
                                          fmt::format("nothing sets the member {}: write it into FIELDS", name));
        }
    });
}

}  // namespace designer
