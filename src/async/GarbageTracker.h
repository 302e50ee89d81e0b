#pragma once

#include <string>
#include <vector>

#include "async/Living.h"

namespace async {

// For hunting leaks: note objects as they are made, and ask later which of them are still there. Reports go to the log,
// with a line for each object when `fullList` is set.
class GarbageTracker {
public:
    static constexpr char DefaultKey[] = "__Default_Key";

    void Track(const Living& target, std::string name) { Track(DefaultKey, target, std::move(name)); }
    void Track(std::string key, const Living& target, std::string name);
    std::vector<Living*> GetAlive(const std::string& key) const;

    void ReportAllTracked(bool fullList) const;
    void ReportAlive(bool fullList) const;
    void ReportDestroyed(bool fullList) const;
    void ReportDuplicateEntries(bool fullList) const;

    void ReportTracked(const std::string& key, bool fullList) const;
    void ReportAlive(const std::string& key, bool fullList) const;
    void ReportDestroyed(const std::string& key, bool fullList) const;
    void ReportDuplicateEntries(const std::string& key, bool fullList) const;

    struct TrackedGarbageEntry {
        std::string name, group;
        WeakLiving target;
    };

private:
    // Logs that there are none.
    std::vector<TrackedGarbageEntry> EntriesOf(const std::string& key, const char* quote = "") const;

    std::vector<TrackedGarbageEntry> allTracked_;
};

}  // namespace async
