#pragma once

#include <vector>

#include "engine/objects/Values.h"
#include "engine/world/Renderer.h"
#include "util/SeededRandom.h"

namespace engine {

struct Sprite;

// One emitter of cards, on game time. They fly in its plane, fall down the screen, and stay behind when it moves on.
// Angles are clockwise from up. A pair of numbers is a range from which each particle draws its own.
class ParticleSystem : public Renderer {
public:
    COMPONENT(ParticleSystem, Renderer)
    ParticleSystem() { band = Band::air; }

    std::vector<const Sprite*> sprites;  // each particle is one of them
    bool playOnEnable = true;
    float delay = 0, duration = 1;  // seconds
    bool loop = false;
    int burst = 0;   // at the beginning of each round
    float rate = 0;  // a second
    int cap = 100;   // alive at a time

    float disc = 0;  // the radius within which they begin
    float direction = 0, cone = 360;
    Vector2 life{1, 1}, speed{0, 0}, size{1, 1};
    Vector2 turn{0, 0}, spin{0, 0};  // at birth; a second
    bool pointsAhead = false;        // its nose is the way it flies
    float gravity = 0, drag = 0;

    Color colour;
    std::optional<Color> endColour;
    Curve sizeOverLife, alphaOverLife;  // factors from 0 to 1 of its life; none without keys
    bool additive = false;

    // All of these take in the systems below it.
    void Play();                   // from the beginning, unless it is emitting or was held by Simulate
    void Stop();                   // those that fly go on
    bool IsAlive() const;          // emitting, or some still fly; whether it exists is for a Weak to say
    void Simulate(float seconds);  // from the beginning to that time, where it is held

    int ParticleCount() const { return static_cast<int>(particles_.size()); }
    void Draw(DrawList& list, const Placement& placement) override;

private:
    struct Particle {
        const Sprite* sprite;
        Vector2 emitter;  // where that was in the picture
        Vector2 start, velocity;
        float age, life, size, turn, spin;
    };

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    template <class Visit>
    void ForEachSystem(Visit visit) const;
    void Restart();
    void Advance(float seconds);
    void EmitBetween(float from, float to);
    void Emit(float age);
    float Pick(Vector2 range) { return range.x + (range.y - range.x) * random_.NextFloat(); }

    util::BlockVector<Particle> particles_;
    util::SeededRandom random_{1};
    float time_ = 0;  // into the round; below 0 during the delay
    bool isEmitting_ = false, isHeld_ = false;
};

}  // namespace engine
