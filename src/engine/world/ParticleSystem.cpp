/*
 * Emits, ages and draws particles. Advance ages the living, removes the dead and lets EmitBetween
 * bring forth those due in the time just passed, with the age they have already reached. A
 * particle keeps only its values at birth; Draw works out its place from these and its age through
 * Flight. The public controls act on the systems that ForEachSystem finds, and a held system
 * stands still until Play or Stop lets it go.
 */
#include "engine/world/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/draw/DrawList.h"
#include "engine/objects/Describe.h"
#include "engine/world/Projection.h"

namespace engine {
namespace {

// A round of length 0 would never use up the time in Advance, and a looping system would go round
// for ever.
constexpr float kShortestRound = 0.01f;

Vector2 Towards(float degrees) { return Affine::Turn(-degrees).yAxis; }

float FactorAt(const Curve& curve, float share) { return curve.keys.empty() ? 1 : curve.At(share); }

// Motion under drag is worked out from a particle's age, so it is the same at any frame rate.
struct Flight {
    float speedLeft, way;     // of a speed of 1 at the start
    float fallSpeed, fallen;  // under a gravity of 1

    // Set for no drag: the way is the age and the fall half its square. With a drag of 2 and an
    // age of 1, speedLeft is about 0.135, way 0.432 and fallen 0.284.
    Flight(float age, float drag) : speedLeft(1), way(age), fallSpeed(age), fallen(age * age / 2) {
        // The formulas below divide by the drag, so a tiny one is treated as none.
        if (drag < 0.01f) return;
        speedLeft = std::exp(-drag * age);
        way = fallSpeed = (1 - speedLeft) / drag;
        fallen = (age - way) / drag;
    }
};

}  // namespace

DEFINE_COMPONENT(ParticleSystem) {
    FIELDS(sprites, playOnEnable, delay, duration, loop, burst, rate, cap, disc, direction, cone, life, speed, size);
    FIELDS(turn, spin, pointsAhead, gravity, drag, colour, endColour, sizeOverLife, alphaOverLife, additive);
    ACTION(Play);
    ACTION(Stop);
}

template <class Visit>
void ParticleSystem::ForEachSystem(Visit visit) const {
    GetObject().Search(Reach::active, [&](Object& object) {
        for (Component* component : object.Components()) {
            // The class check makes this cast valid, for derived classes as well.
            if (component->Class().IsA(componentClass)) visit(static_cast<ParticleSystem&>(*component));
        }
        return false;
    });
}

void ParticleSystem::Play() {
    ForEachSystem([](ParticleSystem& system) {
        system.isHeld_ = false;
        // One that still emits, also after Simulate, just runs on. Restart does not clear the
        // particles, so earlier ones fly on beside the new.
        if (!system.isEmitting_) system.Restart();
    });
}

void ParticleSystem::Stop() {
    // Particles stay, and with the hold gone LateUpdate goes on ageing them until they die.
    ForEachSystem([](ParticleSystem& system) { system.isEmitting_ = system.isHeld_ = false; });
}

bool ParticleSystem::IsAlive() const {
    bool isAlive = false;
    ForEachSystem([&](const ParticleSystem& system) { isAlive |= system.isEmitting_ || !system.particles_.empty(); });
    return isAlive;
}

void ParticleSystem::Simulate(float seconds) {
    ForEachSystem([&](ParticleSystem& system) {
        system.particles_.clear();
        system.Restart();
        // A single step is enough for any length of time, because particles are born with their
        // proper age and those already past their life are not made.
        system.Advance(seconds);
        system.isHeld_ = true;
    });
}

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    // The lowest bit is set, so the seed is never 0.
    random_.SetSeed(Serial() * 2654435761u | 1);  // neighbouring seeds would begin alike
    if (playOnEnable) Restart();
}

void ParticleSystem::OnDisable() {
    particles_.clear();
    isEmitting_ = isHeld_ = false;
}

// Late, so that what is born begins where the emitter has just been put.
void ParticleSystem::LateUpdate() {
    if (!isHeld_) Advance(async::DeltaTime());
}

void ParticleSystem::Restart() {
    // Time below 0 is the delay: Advance emits nothing until it has passed 0.
    time_ = -delay;
    isEmitting_ = true;
}

void ParticleSystem::Advance(float seconds) {
    if (!(seconds > 0)) return;
    // Before the emission, as newborn particles already have their age and would otherwise be aged
    // twice.
    for (Particle& particle : particles_) particle.age += seconds;
    std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
    if (!isEmitting_) return;

    const float round = std::max(duration, kShortestRound);
    float from = time_;
    // A step may cross the end of a round. With a looping round of 1, time 0.9 and a step of 0.3,
    // it emits from 0.9 to 1, then takes off the round and emits from 0 to 0.2. Without loop,
    // emission ends after the first part.
    for (time_ += seconds; isEmitting_ && time_ > 0; from = 0) {
        EmitBetween(from, std::min(time_, round));
        if (time_ <= round) break;
        isEmitting_ = loop;
        time_ -= round;
    }
}

void ParticleSystem::EmitBetween(float from, float to) {
    // A from of 0 or less marks the beginning of a round. The time since then, time_, is the age
    // of the whole burst.
    for (int i = 0; from <= 0 && i < burst; ++i) Emit(time_);
    if (rate <= 0) return;
    // Births fall on multiples of 1 / rate, with the end left out so that none comes twice. At a
    // rate of 10, the span from 0.25 to 0.5 gives births at 0.3 and 0.4; the one at 0.5 belongs to
    // the next span.
    for (float number = std::ceil(std::max(from, 0.f) * rate); number < to * rate; ++number)
        Emit(time_ - number / rate);
}

void ParticleSystem::Emit(float age) {
    const float lifetime = Pick(life);
    if (age >= lifetime || ParticleCount() >= cap) return;
    const Sprite* sprite = sprites.empty() ? nullptr : sprites[random_.Next() % sprites.size()];
    // The root spreads them evenly over the area; without it they would crowd at the centre.
    const Vector2 start = Towards(Pick({0, 360})) * (disc * std::sqrt(random_.NextFloat()));
    const Vector2 heading = Towards(direction + Pick({-cone / 2, cone / 2}));
    constexpr int kUsualCount = 16;
    // The cap is above 0 here, since the test above has returned otherwise.
    particles_.reserve(std::min(cap, kUsualCount));
    particles_.push_back({sprite, Project(GetObject().WorldMatrix().origin), start, heading * Pick(speed), age,
                          lifetime, Pick(size), Pick(turn), Pick(spin)});
}

void ParticleSystem::Draw(DrawList& list, const Placement& placement) {
    const Affine& place = placement.toPixels;
    const Vector2 emitter = Project(GetObject().WorldMatrix().origin);
    // Cards have one scale for both directions, so under an uneven stretch they take the larger.
    const float scale = std::max(place.xAxis.Magnitude(), place.yAxis.Magnitude());
    // Scaled with the emitter but not turned with it, so the fall is always down the screen.
    const Vector2 down{0, -gravity * scale};
    for (const Particle& particle : particles_) {
        if (!particle.sprite) continue;
        const Flight flight(particle.age, drag);
        // The placement moves with the emitter, and the last term takes that back: if the emitter
        // has gone 10 to the right since the birth, it adds 10 to the left.
        const Vector2 position = place(particle.start + particle.velocity * flight.way) + down * flight.fallen +
                                 placement.view.Direction(particle.emitter - emitter);
        float degrees = particle.turn + particle.spin * particle.age;
        if (pointsAhead) {
            // The direction of the present velocity, fall included; turn and spin are added on
            // top.
            degrees += (place.Direction(particle.velocity) * flight.speedLeft + down * flight.fallSpeed).Rotation();
        }

        // Emit refuses an age that has reached the lifetime and Advance removes such particles, so
        // the share stays below 1.
        const float share = particle.age / particle.life;
        const float factor = scale * particle.size * FactorAt(sizeOverLife, share);
        const Color color = Color::Lerp(colour, endColour.value_or(colour), share);
        list.AddSprite(*particle.sprite,
                       Affine::Shift(position) * Affine::Turn(-degrees) * Affine::Scale({factor, factor}),
                       Paint{color.Faded(placement.alpha * FactorAt(alphaOverLife, share)), Shade::plain, additive});
    }
}

}  // namespace engine
