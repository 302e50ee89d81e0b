#pragma once

#include <cstdint>

#include "headless/MatchScript.h"

namespace models {
class TowerModel;
}

namespace headless {

using models::TowerModel;

// Told what happens in a match, at once; in a shared one, as player 1 sees it.
// Ticks count from the start, rounds from 1.
class MatchWatcher {
public:
    virtual ~MatchWatcher() = default;
    virtual void OnRoundStarted(int /*tick*/, int /*round*/) {}
    virtual void OnRoundEnded(int /*tick*/, int /*round*/) {}
    virtual void OnPlaced(int /*tick*/, Text /*label*/, const TowerModel&, float /*cost*/) {}
    virtual void OnUpgraded(int /*tick*/, Text /*label*/, const TowerModel&, int /*path*/, float /*cost*/) {}
    virtual void OnSold(int /*tick*/, Text /*label*/, float /*amount*/) {}
    virtual void OnAbility(int /*tick*/, Text /*label*/, Text /*name*/) {}
    virtual void OnPower(int /*tick*/, Text /*name*/) {}
    virtual void OnSaved(int /*tick*/, Text /*file*/) {}
    virtual void OnLivesLost(int /*tick*/, float /*lost*/, float /*left*/) {}
    virtual void OnWon(int /*tick*/) {}
    virtual void OnLost(int /*tick*/) {}
    virtual void OnTicked(int /*tick*/) {}  // after all of these

    // Of every player's lines.
    virtual void OnRefused(int /*tick*/, const MatchScript::Action&, const std::string& /*reason*/) {}
    virtual void OnHash(int /*tick*/, std::uint64_t) {}
};

}  // namespace headless
