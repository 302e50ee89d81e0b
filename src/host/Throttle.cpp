#include "host/Throttle.h"

#include <fmt/core.h>

#include <algorithm>

#include "host/Call.h"
#include "host/Clock.h"

namespace host {
namespace {

constexpr std::int64_t kLongestWait = 5 * kMinute, kForgottenAfter = kHour;
constexpr std::size_t kMostKeys = 50'000;

[[noreturn]] void RefuseFor(std::int64_t milliseconds) {
    const std::int64_t seconds = (milliseconds + kSecond - 1) / kSecond;
    throw Refusal(refusals::kTooManyTries, fmt::format("Too many tries. Wait {} s and try again.", seconds));
}

}  // namespace

void Throttle::Try(const std::string& key, std::int64_t now) {
    const std::lock_guard lock(mutex_);
    if (now >= nextSweep_) {
        std::erase_if(tries_, [&](const auto& entry) { return now - entry.second.last > kForgottenAfter; });
        nextSweep_ = now + kMinute;
    }
    if (tries_.size() >= kMostKeys && !tries_.contains(key)) RefuseFor(kMinute);
    Tries& tries = tries_[key];
    if (tries.count >= freeTries_) {
        const std::int64_t wait = std::min(kSecond << std::min(tries.count - freeTries_, 20), kLongestWait);
        if (now < tries.last + wait) RefuseFor(tries.last + wait - now);
    }
    tries = {tries.count + 1, now};
}

void Throttle::Excuse(const std::string& key) {
    const std::lock_guard lock(mutex_);
    const auto tries = tries_.find(key);
    if (tries != tries_.end() && --tries->second.count == 0) tries_.erase(tries);
}

void Throttle::Forget(const std::string& key) {
    const std::lock_guard lock(mutex_);
    tries_.erase(key);
}

}  // namespace host
