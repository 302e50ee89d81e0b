#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "util/Log.h"

namespace util {

// Collects what is logged during its life instead of printing it: for tests, and for tools that count faults. Of
// several, the latest one collects, so they must go in the opposite order.
class CapturedLog final : LogHook {
public:
    struct Entry {
        LogLevel level;
        std::string message;
    };

    CapturedLog() : former_(SetLogHook(this)) {}
    ~CapturedLog() { SetLogHook(former_); }
    CapturedLog(const CapturedLog&) = delete;
    CapturedLog& operator=(const CapturedLog&) = delete;

    const std::vector<Entry>& Entries() const { return entries_; }
    int Count(LogLevel level) const {
        int count = 0;
        for (const Entry& entry : entries_) count += entry.level == level;
        return count;
    }
    int CountOf(std::string_view part) const {
        int count = 0;
        for (const Entry& entry : entries_) count += entry.message.find(part) != std::string::npos;
        return count;
    }

private:
    void OnLog(LogLevel level, std::string_view message) override { entries_.push_back({level, std::string(message)}); }

    std::vector<Entry> entries_;
    LogHook* former_;
};

}  // namespace util
