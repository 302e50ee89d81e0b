#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "engine/objects/Component.h"
#include "util/TextFormat.h"

// Members of components that no document can fill, and methods that nobody calls: they compile, and the first ends the
// game when it is used.
namespace designer {
namespace {

// All that the file does with this member is to look into it: it is neither among the FIELDS nor set.
bool IsOnlyRead(std::string_view name, std::string_view source) {
    int reads = 0, others = 0;
    ForEachWord(source, name, [&](std::string_view before, std::string_view after) {
        if (after.data() == name.data() + name.size()) return;  // its declaration
        const bool isRead = before.ends_with('*') || (!before.ends_with('.') && after.starts_with("->"));
        ++(isRead ? reads : others);
    });
    return reads > 0 && others == 0;
}

// A label that was forgotten stays empty.
bool IsOnlyBound(std::string_view name, std::string_view source) {
    int count = 1;  // where it is declared
    ForEachAfter(source, "FIELDS(",
                 [&](std::string_view fields) { count += CountWord(fields.substr(0, fields.find(')')), name); });
    return CountWord(source, name) == count;
}

bool IsHeard(std::string_view event, std::string_view source) {
    bool isHeard = false;
    ForEachWord(source, event, [&](std::string_view before, std::string_view after) {
        isHeard |= (before.ends_with('.') || before.ends_with("->")) && !after.starts_with(".Raise(");
    });
    return isHeard;
}

// "Label" of a member "Label* chosen = nullptr;" or "std::vector<Label*> chosen;".
std::string_view PointedToIn(std::string_view line) {
    const std::size_t star = line.find('*');
    if (star == line.npos || !line.ends_with(';')) return {};
    const std::string_view type = LastWordOf(line.substr(0, star));
    const std::string_view before = Trim(line.substr(0, star - type.size()));
    const bool isOfScene = type == "Object" || engine::ComponentClass::Find(type);
    return isOfScene && (before.empty() || before == "std::vector<") ? type : "";
}

// The name in "void OnAwake() {", if that is all that the file says of it.
std::string_view UncalledMethodIn(std::string_view line, std::string_view source) {
    constexpr std::string_view kVoid = "    void ";
    const bool isVirtual = line.find(" override") != line.npos || line.find(" final") != line.npos;
    if (!line.starts_with(kVoid) || isVirtual) return {};
    const std::string_view name = line.substr(kVoid.size(), line.find('(') - kVoid.size());
    return CountWord(source, name) == 1 ? name : "";
}

// Those that a class of the layers with this in their path can override, as "OnWake".
std::set<std::string_view> VirtualsOf(const Session& session, const char* layers) {
    std::set<std::string_view> names;
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (file.Contains(layers))
            ForEachAfter(source, "virtual void ",
                         [&](std::string_view rest) { names.insert(rest.substr(0, rest.find('('))); });
    });
    return names;
}

// 'Awake' and 'OnAwake' for OnWake.
std::string AdviseOn(std::string_view method, const std::set<std::string_view>& virtuals) {
    for (const std::string_view name : virtuals)
        for (const std::string& likely : {std::string(method), fmt::format("On{}", method)})
            if (likely == name || IsSlip(util::ToLower(likely), util::ToLower(name)))
                return fmt::format(": write '{}() override'", name);
    return "";
}

// "COMPONENT(PantryLine, Component)", and no class of the game's own as a base.
bool HasOnlyPlainComponents(std::string_view source) {
    bool isPlain = true;
    ForEachAfter(source, " COMPONENT(",
                 [&](std::string_view rest) { isPlain &= SplitCode(rest).back() == "Component"; });
    return isPlain;
}

std::vector<std::string> FaultsIn(std::string_view line, std::string_view source,
                                  const std::set<std::string_view>& virtuals) {
    std::vector<std::string> faults;
    const std::string_view method = UncalledMethodIn(line, source), code = Trim(line);
    if (!method.empty() && !virtuals.contains(method))  // where `override` is missing, the compiler says so
        faults.push_back(fmt::format("nobody calls {}{}", method, AdviseOn(method, virtuals)));
    for (const std::string_view name : DeclarationIn(code).names) {
        if (code.starts_with("util::Event<") && !IsHeard(name, source))
            faults.push_back(fmt::format("nobody listens to {}", name));
        if (!code.starts_with("Weak<") || code.find_first_of("={") != code.npos) continue;
        if (IsOnlyRead(name, source))
            faults.push_back(fmt::format("nothing sets the member {}: write it into FIELDS", name));
        if (IsOnlyBound(name, source)) faults.push_back(fmt::format("nothing uses the member {}", name));
    }
    return faults;
}

}  // namespace

void CheckMembers(Session& session) {
    const std::set<std::string_view> all = VirtualsOf(session, "src/"), ofEngine = VirtualsOf(session, "src/engine/");
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (!file.View().ends_with(".cpp") || source.find(" COMPONENT(") == source.npos) return;
        const std::set<std::string_view>& virtuals = HasOnlyPlainComponents(source) ? ofEngine : all;
        bool isInClass = false;
        for (const std::string_view line : Split(source, '\n')) {
            const auto refuse = [&](const std::string& what) {
                session.faults.Refuse({file, LineOf(line, source)}, what);
            };
            isInClass = line.starts_with("    COMPONENT(") || (isInClass && !line.starts_with('}'));
            const bool isMember = isInClass && line.starts_with("    ") && !line.starts_with("     ");
            if (const std::string_view type = PointedToIn(line); isMember && !type.empty())
                refuse(fmt::format("this may point to what is gone: write Weak<{}>", type));
            for (const std::string& fault : FaultsIn(line, source, virtuals)) refuse(fault);
        }
    });
}

}  // namespace designer
