#pragma once

#include <sys/resource.h>

#include <atomic>
#include <functional>
#include <thread>

#include "host/RawCaller.h"
#include "json/Json.h"
#include "services/Errors.h"

namespace host {

// Guests who do as much harm as a host lets them, each on a connection and a thread of his own, until this ends.
class Siege {
public:
    using Attack = std::function<bool(RawCaller&)>;  // whether it got through

    Siege() = default;
    ~Siege() {
        isOver_ = true;
        for (std::thread& attacker : attackers_) attacker.join();
    }

    // A refusal does not stop them.
    void Begin(int count, const services::Authority& authority, Attack attack) {
        for (int i = 0; i < count; ++i) {
            attackers_.emplace_back([this, authority, attack] {
                setpriority(PRIO_PROCESS, gettid(), 5);  // they would be on a machine of their own
                while (!isOver_) {
                    try {
                        RawCaller caller(authority);
                        while (!isOver_) {
                            ++attempts;
                            try {
                                successes += attack(caller);
                            } catch (const services::InvalidRequestError&) {}
                        }
                    } catch (const std::exception&) { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }
                }
            });
        }
    }

    std::atomic<int> attempts = 0, successes = 0;

private:
    std::atomic<bool> isOver_ = false;
    std::vector<std::thread> attackers_;
};

// The dearest search that a call has room for, and lobbies that are as dear to look through.
namespace dear_search {

inline constexpr int kLobbies = 32;

inline std::string Lobby(int parameters = 1000) {
    json::Value metadata = json::Value::Object();
    for (int i = 0; i < parameters; ++i) metadata.Set(std::to_string(i), "");
    return json::Write(
        json::Value::Object({{"bucket", "trap"}, {"maxPlayers", 4}, {"expiresIn", 3'600'000}, {"metadata", metadata}}));
}

// Only the last rule refuses.
inline std::string Search(int bucketCount = 64, int ruleCount = 127) {
    json::Value buckets = json::Value::Array(), rules = json::Value::Array();
    for (int i = 0; i < bucketCount; ++i) buckets.Add("trap");
    for (int i = 0; i < ruleCount; ++i) {
        const json::Value excluded = i < ruleCount - 1 ? json::Value("x") : json::Value();
        rules.Add(json::Value::Object({{"parameter", "none"}, {"excludedValues", json::Value::Array({excluded})}}));
    }
    return json::Write(json::Value::Object({{"buckets", buckets}, {"metadataFilter", rules}}));
}

}  // namespace dear_search

}  // namespace host
