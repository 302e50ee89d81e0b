#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

namespace host {

// Slows guessing: after its free tries a key waits a second before the next, then two, four, and so on up to five
// minutes. A try counts before its outcome is known, so that many at once gain nothing.
class Throttle {
public:
    explicit Throttle(int freeTries) : freeTries_(freeTries) {}

    // Throws a Refusal while the key has to wait.
    void Try(const std::string& key, std::int64_t now);
    // The last try does not count; or none does.
    void Excuse(const std::string& key);
    void Forget(const std::string& key);

private:
    struct Tries {
        int count = 0;
        std::int64_t last = 0;
    };

    int freeTries_;
    std::mutex mutex_;
    std::unordered_map<std::string, Tries> tries_;
    std::int64_t nextSweep_ = 0;
};

}  // namespace host
