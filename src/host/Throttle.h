#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

namespace host {

// Makes guessing slow. It counts tries for each key, such as the address that they come from. After `freeTries` the
// next try has to wait a second, the one after it two, then four, up to `longestWait`. After an hour without a try, the
// count begins anew.
class Throttle {
public:
    Throttle(int freeTries, std::int64_t longestWait) : freeTries_(freeTries), longestWait_(longestWait) {}

    // Throws a Refusal if the key has to wait. Count adds a try.
    void Check(const std::string& key, std::int64_t now);
    void Count(const std::string& key, std::int64_t now);
    // Check and Count in one step. Use it if it takes a while to find out whether a try succeeds: otherwise many tries
    // at the same time would all pass Check.
    void Try(const std::string& key, std::int64_t now);
    // Excuse takes back the latest try, Forget all of them.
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
