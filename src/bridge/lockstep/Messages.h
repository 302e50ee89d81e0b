#pragma once

#include "coop/Wire.h"
#include "models/game/PlayerInfo.h"

namespace coop {
class Fields;
}

// What the peers of a match tell each other, beside actions. Each Decode throws coop::WireError.
namespace bridge {

enum class Codes { join = 20, greet, step, action, save, state, pause, timeScale };

// To all, in a peer's first frame.
struct Join {
    int id = 0;
    util::Text hero;
    models::SkinChoices selectedTowerSkins;

    static constexpr const char* kType = "Join";
    void Describe(coop::Fields& f);
};

// What is known of one player. His own record is what he greets a newcomer with.
struct Peer {
    int id = 0;
    int lastKnownStep = -1;
    int stepSignoff = 0;  // he has sent all his actions up to this step
    int updatedAt = 0;    // the local step at which he was last heard of
    bool inGame = false;  // this and the next change by actions only: they decide when rounds start
    bool autoPlay = false;
    bool paused = false;
    float declaredTimeScale = 1;  // what he can keep up
    float timeScale = 1;          // what he was measured at

    static constexpr const char* kType = "Peer";
    void Describe(coop::Fields& f);
};

struct Signoff {
    int from = 0;
    int currentStep = 0;
    int signoffStep = 0;
    float timeScale = 1;

    coop::Bytes Encode() const;
    static Signoff Decode(coop::ByteSpan bytes);
};

// A peer's match as one number.
struct Save {
    static constexpr int kOutOfSync = -1;  // in place of a step: the sender knows that it differs, without a hash

    int step = 0;
    double hash = 0;

    bool IsEqualTo(const Save& other) const { return hash - other.hash < 1 && other.hash - hash < 1; }
    coop::Bytes Encode() const;
    static Save Decode(coop::ByteSpan bytes);
};

// Code `state`. Every restart and resync begins a generation, whose steps count anew; all that the sender sends from
// here on belongs to this one.
struct Generation {
    int number = 0;

    static constexpr const char* kType = "Generation";
    void Describe(coop::Fields& f);
};

struct DeclarePause {
    int id = 0;
    int culpritId = 0;
    bool start = false;

    static constexpr const char* kType = "DeclarePause";
    void Describe(coop::Fields& f);
};

struct DeclareTimeScale {
    int id = 0;
    float scale = 1;

    static constexpr const char* kType = "DeclareTimeScale";
    void Describe(coop::Fields& f);
};

}  // namespace bridge
