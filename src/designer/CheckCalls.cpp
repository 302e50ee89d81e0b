/*
 * Searches the text of components for certain words and judges what stands around them, without
 * parsing the code. CheckCalls makes a CallCheck for a source, and its Run pairs words with a
 * judge. ForEach calls the judge at each place where the words stand, and turns a message into a
 * refusal at that line. An empty message means that nothing is wrong.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Sources.h"

// Slips in the code of screens that compile, and show only when somebody clicks.
namespace designer {
namespace {

// "[this, tower]", if one of the arguments is such a lambda.
std::string_view CapturesIn(std::string_view call) {
    // Question(text, [this, tower] { ... }) gives "[this, tower]". A lambda inside another call,
    // as in WhileAlive(this, [this] { ... }), does not count, as that argument begins with the
    // call's name.
    for (const std::string_view argument : SplitCode(call))
        if (argument.starts_with('[')) return argument.substr(0, argument.find(']') + 1);
    return "";
}

class CallCheck {
public:
    CallCheck(Session& session, Text file, std::string_view source) : session_(session), file_(file), source_(source) {}

    void Run() const {
        for (const char* keeping : {"Listen(", "WhileAlive(", "Question(", "Finally("})
            ForEach(keeping, &CallCheck::JudgeReferences);
        for (const char* asking : {"Question(", "Callback = "}) ForEach(asking, &CallCheck::JudgeAnswer);
        // Here the words alone are the fault, so JudgeHandler refuses without a look at the rest.
        for (const char* adding : {".Add([this", ".Add<&"}) ForEach(adding, &CallCheck::JudgeHandler);
        ForEach(" = Profile().", &CallCheck::JudgeCopy);
        ForEach("->Instantiate(", &CallCheck::JudgePattern);
    }

private:
    // They get what stands before and after the words, and say what is wrong, if anything.
    using Judge = std::string (CallCheck::*)(std::string_view before, std::string_view call) const;
    void ForEach(std::string_view words, Judge judge) const {
        ForEachAfter(source_, words, [&](std::string_view call) {
            // call has to be a view into source_, as its address gives the offset. If "Listen("
            // begins at 100, call begins at 107, and taking off 7 leaves the first 100 letters.
            // The empty view at the end of before then marks the place for LineOf.
            const std::string_view before = source_.substr(0, call.data() - words.size() - source_.data());
            const std::string fault = (this->*judge)(before, call);
            if (!fault.empty()) session_.faults.Refuse({file_, LineOf(before.substr(before.size()), source_)}, fault);
        });
    }

    // "[&]", or "[this, &tower]" where the tower is no reference itself.
    std::string JudgeReferences(std::string_view, std::string_view call) const {
        const std::string_view captures = CapturesIn(call);
        // npos is the largest value, so min picks the one that was found. In "[this, &tower]" that
        // is ", &", and the name becomes "tower". It passes if the source says "& tower ", as in
        // "Tower& tower = ...". "[&]" gives no name and is refused.
        const std::size_t reference = std::min(captures.find("[&"), captures.find(", &"));
        if (reference == captures.npos) return "";
        std::string_view name = captures.substr(captures.find('&', reference) + 1);
        name = name.substr(0, name.find_first_of(",]"));
        if (!name.empty() && source_.find(fmt::format("& {} ", name)) != source_.npos) return "";
        return fmt::format("when this is called, what {} refers to is gone: capture values, as in [this, tower]",
                           captures);
    }

    std::string JudgeAnswer(std::string_view, std::string_view call) const {
        return CapturesIn(call).starts_with("[this")
                   ? "the screen may be gone when the player answers: write WhileAlive(this, [this] { ... })"
                   : "";
    }

    std::string JudgeHandler(std::string_view, std::string_view) const {
        return "this would be called when the component is gone: write Listen(EVENT, ...)";
    }

    // "auto letters = Profile().letters;", to which something is then added.
    std::string JudgeCopy(std::string_view before, std::string_view call) const {
        const std::string_view name = LastWordOf(before), body = call.substr(0, call.find("\n    }"));
        // "auto& letters" does not end in " auto letters" and passes. The first of the three signs
        // must be the semicolon: "letters;" is a copy of the member, while "letters.size();" is
        // something else.
        const bool isCopy =
            before.ends_with(fmt::format(" auto {}", name)) && call.find_first_of(";.(") == call.find(';');
        const auto says = [&](const std::string& words) { return body.find(words) != body.npos; };
        const auto changes = [&](const char* how) { return says(fmt::format(" {}.{}", name, how)); };
        constexpr const char* kWays[] = {"push_back(", "emplace_back(", "erase(", "clear("};
        // A copy may be changed if it is not meant to be kept. So the text up to the method's end
        // must also say Save(), and must not write the copy back with "= letters".
        return isCopy && says("Save()") && !says(fmt::format("= {}", name)) && std::ranges::any_of(kWays, changes)
                   ? fmt::format("the profile keeps its own, as this changes a copy: write auto& {}", name)
                   : "";
    }

    std::string JudgePattern(std::string_view before, std::string_view) const {
        const std::string_view pattern = LastWordOf(before);
        // The space or bracket before the name keeps "arrow->Get<" from being taken for
        // "row->Get<".
        for (const char* search : {"->FindBelow<", "->Require<", "->Get<", "->FindChild("})
            for (const char first : {' ', '('})
                if (source_.find(fmt::format("{}{}{}", first, pattern, search)) != source_.npos)
                    return fmt::format(
                        "'{}' is only the pattern, which nobody sees: fill in and listen to the copy that "
                        "Instantiate gives",
                        pattern);
        return "";
    }

    Session& session_;
    const Text file_;
    const std::string_view source_;
};

}  // namespace

void CheckCalls(Session& session) {
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (file.View().ends_with(".cpp") && source.find(" COMPONENT(") != source.npos)
            CallCheck(session, file, source).Run();
    });
}

}  // namespace designer
