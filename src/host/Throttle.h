#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

namespace host {

// Slows guessing: after its free tries a key waits a second before the next, then two, four, and so on up to the
// longest wait. An hour without a try makes up for all.
class Throttle {
public:
    Throttle(int freeTries, std::int64_t longestWait) : freeTries_(freeTries), longestWait_(longestWait) {}

    // Throws a Refusal while the key has to wait.
    void Check(const std::string& key, std::int64_t now);
    void Count(const std::string& key, std::int64_t now);
    // Both at once, for a try whose outcome takes its time: many side by side gain nothing.
    void Try(const std::string& key, std::int64_t now);
    // The last try does not count; or none does.
    void Excuse(const std::string& key);
    void Forget(const std::string& key);

private:
    struct Tries {
        int count = 0;
        std::int64_t last = 0, lastButOne = 0;
    };

    void CheckLocked(const std::string& key, std::int64_t now) const;
    void CountLocked(const std::string& key, std::int64_t now);

    int freeTries_;
    std::int64_t longestWait_;
    std::mutex mutex_;
    std::unordered_map<std::string, Tries> tries_;
    std::int64_t nextSweep_ = 0;
};

}  // namespace host
