/*
 * Counts tries for each key and refuses further ones until a wait that doubles has passed. Public
 * methods lock mutex_; CheckLocked and CountLocked expect it held, which lets Try do both under
 * one lock.
 */
#include "host/Throttle.h"

#include <fmt/core.h>

#include <algorithm>

#include "host/Call.h"
#include "host/Clock.h"

namespace host {
namespace {

constexpr std::int64_t kForgottenAfter = kHour;
constexpr std::size_t kMostKeys = 50'000;

// Rounds up, so that nobody is told to come back too early: 1,001 ms becomes 2 s.
[[noreturn]] void RefuseFor(std::int64_t milliseconds) {
    const std::int64_t seconds = (milliseconds + kSecond - 1) / kSecond;
    throw Refusal(refusals::kTooManyTries, fmt::format("Too many tries. Wait {} s and try again.", seconds));
}

}  // namespace

void Throttle::Check(const std::string& key, std::int64_t now) {
    const std::lock_guard lock(mutex_);
    CheckLocked(key, now);
}

void Throttle::Count(const std::string& key, std::int64_t now) {
    const std::lock_guard lock(mutex_);
    CountLocked(key, now);
}

void Throttle::Try(const std::string& key, std::int64_t now) {
    const std::lock_guard lock(mutex_);
    CheckLocked(key, now);
    CountLocked(key, now);
}

// Only one earlier time is remembered, so a second Excuse in a row lowers the count but leaves the
// time as it is.
void Throttle::Excuse(const std::string& key) {
    const std::lock_guard lock(mutex_);
    const auto found = tries_.find(key);
    if (found == tries_.end()) return;
    Tries& tries = found->second;
    tries = {tries.count - 1, tries.lastButOne, tries.lastButOne};
    if (tries.count == 0) tries_.erase(found);
}

void Throttle::Forget(const std::string& key) {
    const std::lock_guard lock(mutex_);
    tries_.erase(key);
}

void Throttle::CheckLocked(const std::string& key, std::int64_t now) const {
    const auto found = tries_.find(key);
    if (found == tries_.end() || found->second.count < freeTries_) return;
    const Tries& tries = found->second;
    // With 5 free tries and 7 counted, the wait is 1 s shifted by 2, or 4 s. The cap of 20 keeps
    // the shift from overflowing before longestWait_ applies.
    const std::int64_t wait = std::min(kSecond << std::min(tries.count - freeTries_, 20), longestWait_);
    if (now < tries.last + wait) RefuseFor(tries.last + wait - now);
}

void Throttle::CountLocked(const std::string& key, std::int64_t now) {
    // A sweep visits every key, so it runs at most once a minute.
    if (now >= nextSweep_) {
        std::erase_if(tries_, [&](const auto& entry) { return now - entry.second.last > kForgottenAfter; });
        nextSweep_ = now + kMinute;
    }
    if (tries_.size() >= kMostKeys) tries_.clear();  // whoever has that many addresses must not shut out the others
    Tries& tries = tries_[key];
    // The right side is built first, so tries.last is still the previous time here.
    tries = {tries.count + 1, now, tries.last};
}

}  // namespace host
