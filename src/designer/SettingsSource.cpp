/*
 * Turns the settings that designers write as XML into JSON for the game. The constructor expands
 * the file, replaces each calendar with the events of its rules, and converts the tree loosely,
 * with numbers still as texts. Reading that into SkuSettings and writing it back gives every value
 * the type that the record has for it. Stated then picks out the members that the XML mentions, so
 * defaults of the record stay out. Problems are gathered in `faults`, and one new entry is enough
 * to leave the JSON empty.
 */
#include "designer/SettingsSource.h"

#include <fmt/core.h>

#include <algorithm>

#include "json/Json.h"
#include "player/settings/SkuSettings.h"
#include "util/DateTime.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

using engine::xml::Faults;
using engine::xml::Node;
using json::Value;
using util::DateTime;
using util::TimeSpan;

// ---- the calendar ---------------------------------------------------------------------------------------------------

// <Rule id type first days> with `everyDays` or `everyMonths`. Its <turn>s take turns: `name` is the event's name, and
// all else its metadata.
class Rule {
public:
    // Reports the first problem only, and then empties first_, which makes AddEvents add nothing.
    // The order of the checks matters: first_ must be known to hold a time before its day is
    // looked at.
    Rule(const Node& rule, Faults& faults)
        : rule_(rule),
          first_(DateTime::Parse(rule.Get("first"))),
          days_(Count("days")),
          everyDays_(Count("everyDays")),
          everyMonths_(Count("everyMonths")) {
        // Days 29 to 31 are missing from some months, and StartOf uses the same day in each month
        // it reaches.
        constexpr int kLastDayOfEveryMonth = 28;
        const char* fault = nullptr;
        if (rule.Get("id").empty() || rule.Get("type").empty()) fault = "a rule needs an id and a type";
        else if (!first_) fault = "`first` is a time like 2030-01-04T08:00";
        else if (days_ < 1) fault = "`days` is how long each event lasts, at least 1";
        else if ((everyDays_ > 0) == (everyMonths_ > 0)) fault = "a rule has either everyDays or everyMonths";
        else if (everyMonths_ > 0 && first_->ToDay().day > kLastDayOfEveryMonth) fault = "not every month has this day";
        else if (rule.children.empty()) fault = "a rule needs a <turn>";
        if (!fault) return;
        faults.Add(rule.place, fault);
        first_.reset();
    }

    // `until` limits the starts, not the ends: an event that begins just before it still runs its
    // full length. The loop comes to an end because a valid rule has a period above zero.
    void AddEvents(DateTime until, std::vector<Node>& events) const {
        for (int number = 0; first_ && StartOf(number) < until; ++number) events.push_back(Event(number));
    }

private:
    // An attribute that is absent or not a number gives 0, which the constructor takes as not
    // given.
    int Count(const char* attribute) const { return util::ParseNumber<int>(rule_.Get(attribute)).value_or(0); }

    // Each start is reckoned from `first` and not from the event before, so a number has the same
    // start however many events are written.
    DateTime StartOf(int number) const {
        if (everyDays_ > 0) return *first_ + TimeSpan::FromDays(static_cast<double>(everyDays_) * number);
        const auto [year, month, day] = first_->ToDay();
        // Months count from 0 here so that division gives the years. From November 2030 with
        // everyMonths 3, event 1 has 10 + 3 = 13, which is year 2030 + 1 and month 13 % 12 + 1 =
        // 2, February 2031.
        const int months = month - 1 + everyMonths_ * number;
        return DateTime::FromDate(year + months / 12, months % 12 + 1, day) + first_->TimeOfDay();
    }

    // Profiles and leaderboards remember the id. It stays the same for as long as `first` and the period do.
    Node Event(int number) const {
        // A copy, as it is changed below and the turn will be used again. With three turns, event
        // 4 takes the one at index 1. The constructor has ruled out a rule without turns, which
        // would divide by zero.
        Node metadata = rule_.children[number % rule_.children.size()];
        Node event{.name = "item", .place = rule_.place};
        const DateTime start = StartOf(number);
        event.Set("id", fmt::format("{}-{:04}", rule_.Get("id"), number));
        event.Set("name", std::string(metadata.Get("name")));
        event.Set("start", std::to_string(start.ToUnixMilliseconds()));
        // The end is the last millisecond that belongs to the event. With 7 days every 7 days, the
        // next one starts a millisecond later and the two don't overlap.
        event.Set("end", std::to_string((start + TimeSpan::FromDays(days_)).ToUnixMilliseconds() - 1));
        event.Set("type", std::string(rule_.Get("type")));
        // The name has already gone to the event above, so it can be removed here; what remains of
        // the turn is pure metadata.
        metadata.name = "metadata";
        metadata.Remove("name");
        event.children.push_back(std::move(metadata));
        return event;
    }

    // Refers to the calendar's own node, so a Rule must not outlive it. EventsOf uses each one as
    // a temporary.
    const Node& rule_;
    std::optional<DateTime> first_;  // none for a rule that makes no sense
    int days_, everyDays_, everyMonths_;
};

Node EventsOf(const Node& calendar, Faults& faults) {
    constexpr int kLatestYear = 2200;
    Node events{.name = "events", .place = calendar.place};
    const std::optional<DateTime> until = DateTime::Parse(calendar.Get("until"));
    // The latest year bounds how many events a rule can write. After a fault the result is still
    // an `events` node, only without children.
    if (!until || until->ToDay().year > kLatestYear) {
        faults.Add(calendar.place, fmt::format("`until` is a date like 2050-01-01, before {}", kLatestYear));
        return events;
    }
    for (const Node& rule : calendar.children) Rule(rule, faults).AddEvents(*until, events.children);
    return events;
}

// ---- elements to JSON -----------------------------------------------------------------------------------------------

bool IsList(const Node& node) {
    // The first child alone decides. An `item` with a `key` is a member of a record under that
    // key, and an element without children is not a list.
    return !node.children.empty() && node.children.front().name == "item" && !node.children.front().Find("key");
}

// `key` is for a name that no element can have.
std::string_view KeyOf(const Node& node) { return node.Get("key", node.name); }

// Numbers stay texts here: only the record knows whether "1.0" is one.
Value LooseValue(const std::string& text) {
    if (text == "true" || text == "false") return text == "true";
    // Text in brackets is taken as JSON, so '[1, 2]' becomes a list of numbers. A json::Error
    // thrown on the way ends in the catch of the constructor.
    return text.starts_with('[') || text.starts_with('{') ? json::Parse(text) : Value(text);
}

Value Loose(const Node& node) {
    // An element with `value` is that plain value, and its other attributes and children are not
    // looked at.
    if (const std::string* only = node.Find("value")) return LooseValue(*only);
    Value value;
    for (const auto& [name, text] : node.attributes)
        if (name != "key") value.Set(name, LooseValue(text));
    for (const Node& child : node.children) {
        if (IsList(node)) value.Add(Loose(child));
        else value.Set(KeyOf(child), Loose(child));
    }
    return value;
}

// Of all that the game has `understood`, what the element states. What the game would pass over is a fault.
Value Stated(const Node& node, const Value& understood, Faults& faults) {
    // The understood value is returned and not the text, which is how "1.0" becomes a number where
    // the record wants one.
    if (node.Find("value")) return understood;
    Value value;
    if (IsList(node)) {
        // Loose added the children in this order, so child i belongs to item i of what was read
        // back.
        for (std::size_t i = 0; i < node.children.size(); ++i)
            value.Add(Stated(node.children[i], understood.Items()[i], faults));
        return value;
    }
    // Gives the understood value for a key, or null if the caller must skip it: the record doesn't
    // have it, or it is already in `value`. Attributes and children go through the same check, so
    // a member stated once as each is also a duplicate.
    const auto member = [&](std::string_view key, const Node& where) {
        const Value* known = understood.Find(key);
        if (!known) faults.Add(where.place, fmt::format("the settings know no '{}' in <{}>", key, node.name.View()));
        else if (value.Find(key)) faults.Add(where.place, fmt::format("'{}' is stated twice", key));
        return value.Find(key) ? nullptr : known;
    };
    for (const auto& attribute : node.attributes)
        if (const Value* known = attribute.name == "key" ? nullptr : member(attribute.name, node))
            value.Set(attribute.name, *known);
    for (const Node& child : node.children)
        if (const Value* known = member(KeyOf(child), child)) value.Set(KeyOf(child), Stated(child, *known, faults));
    return value;
}

}  // namespace

SettingsSource::SettingsSource(engine::xml::Library& content, Faults& faults) {
    // The list may hold faults of other sources already, so only growth from here on counts
    // against these settings.
    const std::size_t faultsBefore = faults.All().size();
    root_ = content.Expand(kSettingsFile, faults);
    // EventsOf reads the section until it returns, and only then does the result replace it.
    for (Node& section : root_.children)
        if (section.name == "calendar") section = EventsOf(section, faults);
    try {
        const auto settings = json::FromValue<player::SkuSettings>(Loose(root_));
        const Value document = Stated(root_, json::ToValue(settings), faults);
        if (faults.All().size() == faultsBefore) json_ = json::Write(document);
    } catch (const json::Error& error) { faults.Add(root_.place, error.what()); }
}

}  // namespace designer
