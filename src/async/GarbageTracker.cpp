/*
 * Keeps a list of objects, each with a name and a group, and logs how many are alive, destroyed or
 * entered more than once. Track adds the entries; the reports count over the whole list, or over
 * the copy that EntriesOf filters by key. Nothing here removes an entry, so destroyed objects stay
 * in the totals.
 */
#include "async/GarbageTracker.h"

#include <fmt/core.h>

#include "util/Log.h"

namespace async {
namespace {

using Entry = GarbageTracker::TrackedGarbageEntry;
using Entries = std::vector<Entry>;

// The arguments are taken and formatted as const references, the same types that the format string
// is checked against.
template <class... Arguments>
void Say(fmt::format_string<const Arguments&...> format, const Arguments&... arguments) {
    util::LogInformation(fmt::format(format, arguments...));
}

void LogEntry(const Entry& entry) {
    Say("{} - {} alive: {}", entry.group, entry.name, entry.target ? "True" : "False");
}

// Matching entries are logged while they are counted. Callers log the total after the call, so the
// list comes before it.
int Count(const Entries& entries, bool alive, bool logEach = false) {
    int count = 0;
    for (const Entry& entry : entries) {
        if (bool(entry.target) != alive) continue;
        if (logEach) LogEntry(entry);
        ++count;
    }
    return count;
}

// Two entries of one object count twice: each is a duplicate of the other.
int CountDuplicates(const Entries& entries, bool logEach) {
    int count = 0;
    for (const Entry& entry : entries) {
        for (const Entry& other : entries) {
            // Pairs count in both directions, so three entries of one object give 3 * 2 = 6 and
            // each is logged twice. Entries whose object is gone are left out, so that they do not
            // match each other.
            if (&entry == &other || !other.target || entry.target != other.target) continue;
            if (logEach) LogEntry(entry);
            ++count;
        }
    }
    return count;
}

}  // namespace

void GarbageTracker::Track(std::string key, const Living& target, std::string name) {
    // The entry takes the name before the key. Both are strings, so swapping them would still
    // compile but group by name.
    allTracked_.push_back({std::move(name), std::move(key), &target});
}

Entries GarbageTracker::EntriesOf(const std::string& key, const char* quote) const {
    Entries entries = allTracked_;
    std::erase_if(entries, [&key](const Entry& entry) { return entry.group != key; });
    // Logged here, so that callers need only stop on an empty result.
    if (entries.empty()) Say("no entries for this key: {0}{1}{0}", quote, key);
    return entries;
}

std::vector<Living*> GarbageTracker::GetAlive(const std::string& key) const {
    std::vector<Living*> alive;
    for (const Entry& entry : EntriesOf(key)) {
        // The pointers do not keep the objects alive, and an object tracked twice under the key
        // appears twice.
        if (entry.target) alive.push_back(entry.target.Get());
    }
    return alive;
}

void GarbageTracker::ReportAllTracked(bool fullList) const {
    Say("Tracked (All tracked) **********");
    if (fullList) {
        for (const Entry& entry : allTracked_) LogEntry(entry);
    }
    Say("Total tracked: {}", allTracked_.size());
    Say("Total alive: {}", Count(allTracked_, true));
    Say("Total destroyed: {}", Count(allTracked_, false));
}

void GarbageTracker::ReportAlive(bool fullList) const {
    Say("Tracked (All Alive) **********");
    Say("Total alive (all): {}", Count(allTracked_, true, fullList));
}

void GarbageTracker::ReportDestroyed(bool fullList) const {
    Say("Destroyed  **********");
    Say("Total destroyed: {}", Count(allTracked_, false, fullList));
}

void GarbageTracker::ReportDuplicateEntries(bool fullList) const {
    Say("Total duplicates in all tracked: {}", CountDuplicates(allTracked_, fullList));
}

void GarbageTracker::ReportTracked(const std::string& key, bool fullList) const {
    Say("Tracked (All tracked) **********");
    const Entries entries = EntriesOf(key);
    if (entries.empty()) return;
    // The full list names only the living here; of the destroyed just the number is given.
    const int alive = Count(entries, true, fullList);
    Say("Total tracked for key: {} - {}", key, entries.size());
    Say("Total alive ({}) : {}", key, alive);
    Say("Total destroyed ({}): {}", key, Count(entries, false));
}

void GarbageTracker::ReportAlive(const std::string& key, bool fullList) const {
    Say("Tracked: {} **********", key);
    const Entries entries = EntriesOf(key);
    if (!entries.empty()) Say("Total alive for key {}: {}", key, Count(entries, true, fullList));
}

void GarbageTracker::ReportDestroyed(const std::string& key, bool fullList) const {
    Say("Destroyed: {} **********", key);
    const Entries entries = EntriesOf(key, "`");
    if (!entries.empty()) Say("Total destroyed for key: `{}` : {}", key, Count(entries, false, fullList));
}

void GarbageTracker::ReportDuplicateEntries(const std::string& key, bool fullList) const {
    const Entries entries = EntriesOf(key, "`");
    // An object entered under two different keys is a duplicate in the report over everything, but
    // not in this one.
    if (!entries.empty()) Say("Total duplicates in: {} - {}", key, CountDuplicates(entries, fullList));
}

}  // namespace async
