#pragma once

#include <vector>

#include "models/game/GameType.h"
#include "models/game/PlayerInfo.h"

namespace simulation {

using models::GameType;
using models::kSinglePlayer;
using models::PlayerInfo;
using util::Text;

// What a match asks the outside. The answers differ from peer to peer, so none of them may change simulated state. This
// one stands for nobody watching and serves headless runs.
class MatchHost {
public:
    virtual int LocalInputId() const { return kSinglePlayer; }
    virtual bool IsCoop() const { return false; }
    virtual std::vector<PlayerInfo> Players() const { return {}; }  // of a co-op match

    virtual float MusicModifier() const { return 1; }
    virtual bool IsHeroVoiceActive() const { return true; }
    virtual bool IsFastForward() const { return false; }

    virtual void XpChanged() {}

    static MatchHost& Nobody() {
        static MatchHost nobody;
        return nobody;
    }

protected:
    ~MatchHost() = default;
};

}  // namespace simulation
