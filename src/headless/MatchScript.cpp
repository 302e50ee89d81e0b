/*
 * Turns the text of a script into a list of actions that can be run in order. Parse gives each
 * line to a Line, which hands out its words one by one, and the Read functions take them strictly
 * from left to right: tick, player, verb, arguments. A line that fails is refused with a PlayError
 * that carries the file and line number. Once the whole text is read, the actions are sorted by
 * tick, and only then are the labels checked, because a label is known only after its placing.
 */
#include "headless/MatchScript.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "util/TextFormat.h"

namespace headless {
namespace {

using Kind = MatchScript::Kind;

// The words of one line, taken one after the other.
class Line {
public:
    Line(const std::string& text, std::string where) : where_(std::move(where)) {
        // Without a # find returns npos and substr keeps the whole line. A blank line or a pure
        // comment ends up with no words, and Parse skips it.
        std::istringstream words(text.substr(0, text.find('#')));
        for (std::string word; words >> word;) words_.push_back(word);
    }

    bool IsAtEnd() const { return next_ == words_.size(); }
    // The reference stays good as long as the Line does, since words_ no longer changes after the
    // constructor. Refuse does not return, so nothing is read past the end.
    const std::string& Word(const char* what) {
        if (IsAtEnd()) Refuse(fmt::format("{} is missing", what));
        return words_[next_++];
    }
    bool Takes(const char* optional) {
        const bool isThere = !IsAtEnd() && words_[next_] == optional;
        // Moves on by one only if the word matched; otherwise the word stays for the next reader.
        next_ += isThere;
        return isThere;
    }
    void Expect(const char* wanted) {
        const std::string& word = Word(wanted);
        if (word != wanted) Refuse(fmt::format("\"{}\" stands where \"{}\" belongs", word, wanted));
    }
    template <class T>
    T Number(const char* what) {
        const std::string& word = Word(what);
        const std::optional<T> number = ParseNumber<T>(word);
        if (!number) Refuse(fmt::format("{} cannot be \"{}\"", what, word));
        return *number;
    }
    Vector2 Point() {
        // Braces fix the order of evaluation from left to right, so X is read before Y. As
        // arguments of an ordinary function call the two could be read in either order.
        const Vector2 point{Number<float>("X"), Number<float>("Y")};
        if (!std::isfinite(point.x) || !std::isfinite(point.y)) Refuse("X and Y must be finite");
        return point;
    }
    void End() {
        if (!IsAtEnd()) Refuse(fmt::format("\"{}\" is too much", words_[next_]));
    }
    // Consumes nothing, so the words can still be read after it.
    std::string Rest() const { return fmt::format("{}", fmt::join(words_.begin() + next_, words_.end(), " ")); }
    [[noreturn]] void Refuse(const std::string& why) const { throw PlayError(fmt::format("{}: {}", where_, why)); }
    const std::string& Where() const { return where_; }

private:
    std::vector<std::string> words_;
    std::size_t next_ = 0;
    std::string where_;
};

int ReadTick(Line& line) {
    if (line.Takes("then")) return MatchScript::kNever;
    line.Expect("at");
    const int tick = line.Number<int>("the tick");
    // kNever marks the build list, so as a written tick it would turn an `at` line into a `then`
    // line.
    if (tick < 0 || tick == MatchScript::kNever) line.Refuse(fmt::format("the tick cannot be {}", tick));
    return tick;
}

int ReadPath(Line& line) {
    const int path = line.Number<int>("the path");
    if (path < 0 || path > 2) line.Refuse(fmt::format("the path cannot be {}; there are 0, 1, 2", path));
    return path;
}

// Without a label it is called by its kind.
void ReadPlacing(Line& line, MatchScript::Action& action) {
    // Label and name start out equal, and Parse takes that equality as the sign that it may add a
    // number.
    action.name = action.label = line.Word("the tower");
    if (line.IsAtEnd()) return;
    // An `as` right after the tower means neither place nor neighbour: hasPlace stays false and
    // the label follows. Otherwise `near` decides between a neighbour and a point.
    if (!line.Takes("as")) {
        action.hasPlace = !line.Takes("near");
        if (action.hasPlace) action.at = line.Point();
        else action.neighbour = line.Word("the neighbour");
        if (line.IsAtEnd()) return;
        line.Expect("as");
    }
    action.label = line.Word("the label");
}

Kind ReadVerb(Line& line) {
    constexpr std::pair<std::string_view, Kind> kVerbs[] = {
        {"round", Kind::Round},   {"place", Kind::Place},     {"upgrade", Kind::Upgrade},   {"sell", Kind::Sell},
        {"target", Kind::Target}, {"ability", Kind::Ability}, {"power", Kind::Power},       {"save", Kind::Save},
        {"hash", Kind::Hash},     {"attend", Kind::Attend},   {"newcomer", Kind::Newcomer}, {"shop", Kind::Shop},
        {"until", Kind::Until}};
    const std::string& word = line.Word("the action");
    // Gathers the verbs that did not match, so when the loop runs out it holds the full list for
    // the message.
    std::vector<std::string_view> known;
    for (const auto& [verb, kind] : kVerbs) {
        if (verb == word) return kind;
        known.push_back(verb);
    }
    line.Refuse(fmt::format("no action \"{}\"; there are: {}", word, fmt::join(known, ", ")));
}

void ReadArguments(Line& line, MatchScript::Action& action) {
    switch (action.kind) {
        case Kind::Place: ReadPlacing(line, action); break;
        case Kind::Upgrade:
            action.label = line.Word("the label");
            action.number = ReadPath(line);
            break;
        case Kind::Sell: action.label = line.Word("the label"); break;
        case Kind::Target:
            action.label = line.Word("the label");
            action.name = line.Word("the priority");
            break;
        case Kind::Ability:
            action.label = line.Word("the label");
            // Without a number the 0 from ReadAction's empty braces stays, which is the first
            // ability.
            if (!line.IsAtEnd()) action.number = line.Number<int>("the ability");
            if (action.number < 0)
                line.Refuse(fmt::format("the ability cannot be {}; they count from 0", action.number));
            break;
        case Kind::Power:
            action.name = line.Word("the power");
            action.hasPlace = !line.IsAtEnd();
            if (action.hasPlace) action.at = line.Point();
            break;
        case Kind::Save: action.name = line.Word("the file"); break;
        case Kind::Shop: action.number = line.Number<int>("the seed"); break;
        case Kind::Until: action.number = line.Number<int>("the round"); break;
        // These verbs take no arguments. A word too many is refused by End in ReadActions.
        default: break;
    }
}

MatchScript::Action ReadAction(Line& line) {
    MatchScript::Action action{};
    action.where = line.Where();
    action.tick = ReadTick(line);
    // Taken after the tick and before the rest is consumed: "at 60 by 2 sell A" gives "by 2 sell
    // A".
    action.text = line.Rest();
    if (line.Takes("by")) action.player = line.Number<int>("the player");
    action.kind = ReadVerb(line);
    ReadArguments(line, action);
    return action;
}

// An upgrade with several paths is an action for each.
void ReadActions(Line& line, std::vector<MatchScript::Action>& actions) {
    MatchScript::Action action = ReadAction(line);
    // ReadAction has already read the first path, which is required. "upgrade A 0 0 1" becomes
    // three actions with paths 0, 0 and 1 that share tick, text and line number.
    actions.push_back(action);
    while (action.kind == Kind::Upgrade && !line.IsAtEnd()) {
        action.number = ReadPath(line);
        actions.push_back(action);
    }
    line.End();
}

}  // namespace

MatchScript MatchScript::Parse(std::string_view text, const std::string& file) {
    MatchScript script;
    // The braces matter: with parentheses this would declare a function instead of a stream.
    std::istringstream lines{std::string(text)};
    std::string content;
    // Empty lines count too, so the number in a message is the one an editor shows.
    for (int number = 1; std::getline(lines, content); ++number) {
        Line line(content, fmt::format("{}:{}", file, number));
        if (!line.IsAtEnd()) ReadActions(line, script.actions);
    }
    const auto isEarlier = [](const Action& a, const Action& b) { return a.tick < b.tick; };
    // Has to be stable, so that actions of one tick keep the order of the file. kNever is the
    // largest int, which puts the build list last, also in its own order.
    std::stable_sort(script.actions.begin(), script.actions.end(), isEarlier);

    const auto isKnown = [&](Text label) { return std::ranges::count(script.labels, label) > 0; };
    for (Action& action : script.actions) {
        // A placing only needs its neighbour to exist already, as its own label is new; other
        // actions need the tower they name.
        const Text needed = action.kind == Kind::Place ? action.neighbour : action.label;
        if (needed && !isKnown(needed))
            throw PlayError(fmt::format("{}: no tower is called \"{}\" by then", action.where, needed.View()));
        if (action.kind != Kind::Place) continue;
        // Three placings of Dart without labels become Dart, Dart2 and Dart3; a number whose label
        // is taken is passed over. A label that differs from the tower's name is never changed,
        // and a repeated one is refused below.
        if (action.label == action.name)
            for (int number = 2; isKnown(action.label); ++number)
                action.label = fmt::format("{}{}", action.name.View(), number);
        if (isKnown(action.label))
            throw PlayError(fmt::format("{}: a tower is called \"{}\" already", action.where, action.label.View()));
        // Labels are not removed when a tower is sold, so each one belongs to a single placing in
        // the whole script, whichever player it is for.
        script.labels.push_back(action.label);
    }
    return script;
}

}  // namespace headless
