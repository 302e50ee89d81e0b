/*
 * Finds states in the scenes that have no way to begin. The constructor reads the code and gathers
 * the names it writes and the states it plays. Run then goes through the scenes, tests at once
 * whether each state can be reached, and keeps the conditions for later. They are judged after the
 * last document, because the name that one waits for may stand in any of them.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

// States of animators that nothing ever begins.
namespace designer {
namespace {

using engine::xml::Node;
using NameSet = std::set<std::string, std::less<>>;

void AddAll(const std::vector<std::string_view>& list, NameSet& names) { names.insert(list.begin(), list.end()); }

class StateCheck {
public:
    explicit StateCheck(Session& session) : session_(session) {
        hasCode_ = ForEachSource(session, [this](Text file, std::string_view source) {
            ForEachLiteral(file, source, [this](const Literal& literal) {
                // A literal with a blank is taken for prose and adds no names, while "Panel/Open"
                // adds both Panel and Open.
                if (literal.text.find(' ') == std::string_view::npos) AddAll(Split(literal.text, '/'), names_);
                if (!literal.isWhole) beginnings_.emplace(literal.text);
            });
            ForEachAfter(source, "FIELDS(", [this](std::string_view rest) { AddAll(SplitCode(rest), names_); });
            ForEachAfter(source, "Play(\"",
                         [this](std::string_view rest) { played_.emplace(rest.substr(0, rest.find('"'))); });
        });
    }

    void Run() {
        for (const auto& [file, document] : session_.Documents("scenes")) {
            if (file.starts_with(kShowcase)) continue;
            ForEachElement(document, [&](const Node& node) {
                CheckBeginnings(node);
                // The attributes of a state itself stay out of names_: when="Hurt" would otherwise
                // add Hurt and so answer its own condition.
                if (node.name == "state") ReadCondition(node);
                else
                    for (const auto& attribute : node.attributes) names_.insert(attribute.value);
            });
        }
        for (const auto& [parameter, place] : conditions_)
            if (hasCode_ && !IsSet(parameter))
                session_.faults.Refuse(place,
                                       {FaultKind::unknownName, parameter,
                                        fmt::format("nothing sets '{}', which this state waits for", parameter)});
    }

private:
    // One without `when` begins with its animator if it is the first, else as another's `next`.
    void CheckBeginnings(const Node& parent) {
        bool isFirst = true;
        for (const Node& state : parent.children) {
            const std::string_view name = state.Get("name");
            const auto leadsHere = [&](const Node& other) { return !name.empty() && other.Get("next") == name; };
            // The name of the element is tested first, so isFirst is used up by the first state
            // and not by some other child before it.
            if (state.name != "state" || std::exchange(isFirst, false)) continue;
            if (state.Get("when").empty() && !played_.contains(name) &&
                std::ranges::none_of(parent.children, leadsHere))
                session_.faults.Refuse(state.place, "nothing ever begins this state: it needs a when=");
        }
    }

    // A parameter of the animator, or a trigger.
    void ReadCondition(const Node& state) {
        const std::string_view when = state.Get("when");
        // Both "Speed>3" and "Speed > 3" give Speed; without an operator the whole text is the
        // parameter.
        const std::string_view parameter = Trim(when.substr(0, when.find_first_of("=<>! ")));
        if (!parameter.empty()) conditions_.emplace_back(parameter, state.place);
    }

    bool IsSet(std::string_view parameter) const {
        constexpr std::size_t kShortest = 4;
        // Stops one short of the whole name, which names_ answers: Level3 is tried as Leve and
        // Level. Shorter beginnings are ignored, since they would fit too many names.
        for (std::size_t length = kShortest; length < parameter.size(); ++length)
            if (beginnings_.contains(parameter.substr(0, length))) return true;
        return names_.contains(parameter);
    }

    Session& session_;
    // Stays false without sources. Then no condition is refused, as what the code sets is unknown.
    bool hasCode_ = false;
    NameSet names_;       // that documents and code write anywhere
    NameSet beginnings_;  // of names that the code puts together
    NameSet played_;      // states
    std::vector<std::pair<std::string, Place>> conditions_;
};

}  // namespace

void CheckStates(Session& session) { StateCheck(session).Run(); }

}  // namespace designer
