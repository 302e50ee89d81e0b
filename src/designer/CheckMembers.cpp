#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <cctype>

#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Sources.h"
#include "engine/objects/Component.h"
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

// A label that was forgotten stays empty.
bool IsOnlyBound(std::string_view name, std::string_view source) {
    int count = 1;  // where it is declared
    ForEachAfter(source, "FIELDS(",
                 [&](std::string_view fields) { count += CountWord(fields.substr(0, fields.find(')')), name); });
    return CountWord(source, name) == count;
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

// Those that a class of the layers with this in their path can override, as "OnWake".
std::set<std::string> VirtualsOf(const Session& session, const char* layers) {
    constexpr std::string_view kVirtual = "virtual void ";
    std::set<std::string> names;
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (!file.Contains(layers)) return;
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
        if (IsSlip(util::ToLower(method), util::ToLower(name)) || name == fmt::format("On{}", method) ||
            IsSlip(fmt::format("on{}", util::ToLower(method)), util::ToLower(name)))  // Awake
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

// "[&]", or "[this, &tower]" where the tower is no reference itself, if the call gets such a lambda.
std::string_view ReferringLambdaIn(std::string_view call, std::string_view source) {
    call = call.substr(0, call.find_first_of("{;"));
    const std::size_t captures = call.rfind('[');
    if (captures == call.npos) return {};
    call = call.substr(captures, call.find(']', captures) - captures + 1);
    if (call == "[&]") return call;
    const std::size_t reference = std::min(call.find("[&"), call.find(", &"));
    if (reference == call.npos) return {};
    const std::string_view name = call.substr(call.find('&', reference) + 1);
    return source.find(fmt::format("& {} ", name.substr(0, name.find_first_of(",]")))) == source.npos ? call : "";
}

// The last word of "    Object& entry = line".
std::string_view LastWordOf(std::string_view text) {
    std::size_t begin = text.size();
    while (begin > 0 && IsOfAWord(text[begin - 1])) --begin;
    return text.substr(begin);
}

// Slips that compile, and show only when somebody clicks.
class CallCheck {
public:
    CallCheck(Session& session, Text file, std::string_view source) : session_(session), file_(file), source_(source) {}

    void Run() {
        for (const std::string_view keeping : {"Listen(", "WhileAlive(", "Question(", "ShowPopup(", "Finally("})
            ForEach(keeping, [this](std::string_view, std::string_view call) {
                const std::string_view lambda = ReferringLambdaIn(call, source_);
                return lambda.empty() ? ""
                                      : fmt::format(
                                            "when this is called, what {} refers to is gone: capture values, as "
                                            "in [this, tower]",
                                            lambda);
            });
        for (const std::string_view adding : {".Add([this", ".Add<&"})
            ForEach(adding, [](std::string_view, std::string_view) {
                return "this would be called when the component is gone: write Listen(EVENT, ...)";
            });
        for (const std::string_view asking : {"Question(", "Callback = "})
            ForEach(asking, [](std::string_view, std::string_view call) {
                call = call.substr(0, call.find_first_of("{;"));
                return call.find("[this") == call.npos || call.find("WhileAlive(") != call.npos
                           ? ""
                           : "the screen may be gone when the player answers: write WhileAlive(this, [this] { ... })";
            });
        ForEach(" = Profile().", [](std::string_view before, std::string_view call) {
            const std::string name(LastWordOf(before));
            call = call.substr(0, call.find("\n    }"));
            const auto changes = [&](const char* how) {
                return call.find(fmt::format(" {}.{}", name, how)) != call.npos;
            };
            const bool isCopy =
                before.ends_with(fmt::format(" auto {}", name)) && call.find_first_of(";.(") == call.find(';');
            return isCopy && call.find("Save()") != call.npos && call.find(fmt::format("= {}", name)) == call.npos &&
                           std::ranges::any_of(std::array{"push_back(", "emplace_back(", "erase(", "clear("}, changes)
                       ? fmt::format("the profile keeps its own, as this changes a copy: write auto& {}", name)
                       : "";
        });
        ForEach("->Instantiate(", [this](std::string_view before, std::string_view) {
            const std::string_view pattern = LastWordOf(before);
            for (const std::string_view search : {"->FindBelow<", "->Require<", "->Get<", "->FindChild("})
                for (const char first : {' ', '('})
                    if (source_.find(fmt::format("{}{}{}", first, pattern, search)) != source_.npos)
                        return fmt::format(
                            "'{}' is only the pattern, which nobody sees: fill in and listen to the copy "
                            "that Instantiate gives",
                            pattern);
            return std::string();
        });
    }

private:
    // `judge` gets what stands before and after the words, and says what is wrong, if anything.
    void ForEach(std::string_view words, auto judge) {
        for (std::size_t at = 0; (at = source_.find(words, at)) != source_.npos; at += words.size()) {
            const std::string_view before = source_.substr(0, at);
            const std::string fault(judge(before, source_.substr(at + words.size())));
            const int line = 1 + static_cast<int>(std::ranges::count(before, '\n'));
            if (!fault.empty()) session_.faults.Refuse({file_, line}, fault);
        }
    }

    Session& session_;
    const Text file_;
    const std::string_view source_;
};

// "Label" of a member "Label* chosen = nullptr;" or "std::vector<Label*> chosen;".
std::string_view PointedToIn(std::string_view line) {
    const std::size_t star = line.find('*');
    if (star == line.npos || !line.ends_with(';')) return {};
    const std::string_view type = LastWordOf(line.substr(0, star));
    const std::string_view before = Trim(line.substr(0, star - type.size()));
    const bool isOfScene = type == "Object" || engine::ComponentClass::Find(type);
    return isOfScene && (before.empty() || before == "std::vector<") ? type : "";
}

// "COMPONENT(PantryLine, Component)", and no class of the game's own as a base.
bool HasOnlyPlainComponents(std::string_view source) {
    constexpr std::string_view kClass = " COMPONENT(";
    for (std::size_t at = 0; (at = source.find(kClass, at)) != source.npos; at += kClass.size())
        if (!source.substr(0, source.find(')', at)).ends_with(", Component")) return false;
    return true;
}

}  // namespace

void CheckMembers(Session& session) {
    CheckRecords(session);
    const std::set<std::string> all = VirtualsOf(session, "src/"), ofEngine = VirtualsOf(session, "src/engine/");
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (!file.View().ends_with(".cpp") || source.find(" COMPONENT(") == source.npos) return;
        CallCheck(session, file, source).Run();
        const std::set<std::string>& virtuals = HasOnlyPlainComponents(source) ? ofEngine : all;
        int number = 0;
        bool isInClass = false;
        for (const std::string_view line : Split(source, '\n')) {
            ++number;
            isInClass = line.starts_with("    COMPONENT(") || (isInClass && !line.starts_with('}'));
            const bool isMember = isInClass && line.starts_with("    ") && !line.starts_with("     ");
            if (const std::string_view type = PointedToIn(line); isMember && !type.empty())
                session.faults.Refuse({file, number},
                                      fmt::format("this may point to what is gone: write Weak<{}>", type));
            const std::string method(UncalledMethodIn(line, source));
            if (!method.empty() && !virtuals.contains(method))  // where `override` is missing, the compiler says so
                session.faults.Refuse({file, number},
                                      fmt::format("nobody calls {}{}", method, AdviseOn(method, virtuals)));
            if (const std::string_view event = UnheardEventIn(line, source); !event.empty())
                session.faults.Refuse({file, number}, fmt::format("nobody listens to {}", event));
            for (const std::string_view name : MembersIn(line)) {
                if (IsOnlyRead(name, source))
                    session.faults.Refuse({file, number},
                                          fmt::format("nothing sets the member {}: write it into FIELDS", name));
                if (IsOnlyBound(name, source))
                    session.faults.Refuse({file, number}, fmt::format("nothing uses the member {}", name));
            }
        }
    });
}

}  // namespace designer
