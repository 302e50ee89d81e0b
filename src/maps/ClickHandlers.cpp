// Props of a map that answer a click. Their object is on the layer "Props", and has a collider.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "async/Loop.h"
#include "engine/Input.h"
#include "engine/Random.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/world/ParticleSystem.h"
#include "maps/Surroundings.h"

namespace maps {
namespace {

using async::Weak;
using engine::Object;
using engine::ParticleSystem;
using engine::Rotation;

class OnClickHandler : public engine::Component {
public:
    COMPONENT(OnClickHandler, engine::Component)

protected:
    virtual void OnActivate() {}
    virtual void Process() {
        const auto& propAtPointer = Surroundings::Get().propAtPointer;
        if (!propAtPointer || !engine::Input::Current().WasPressed(engine::PointerButton::left)) return;
        if (propAtPointer() == &GetObject()) Clicked();
    }

private:
    void Update() final { Process(); }
    void Clicked() {
        const double now = async::RealTime();
        if (currentLockTime_ && now - *currentLockTime_ < activationLockTime) return;
        if (clickInterval > 0 && now - currentTime_ > clickInterval) currentClicks = 0;
        if (currentClicks == 0) currentTime_ = now;
        if (++currentClicks < clicksBeforeActivate) return;

        currentLockTime_ = now;
        currentClicks = 0;
        OnActivate();
        if (++currentActivations == activationsTillDestroy) Destroy();
    }

    int clicksBeforeActivate = 0;
    int activationsTillDestroy = -1;
    float clickInterval = -1;       // seconds of real time within which those clicks must fall
    float activationLockTime = -1;  // and for which it takes none afterwards

    int currentClicks = 0, currentActivations = 0;
    double currentTime_ = 0;                 // of the first click that is counted
    std::optional<double> currentLockTime_;  // of the last activation
};
DEFINE_COMPONENT(OnClickHandler) {
    FIELDS(clicksBeforeActivate, activationsTillDestroy, clickInterval, activationLockTime);
}

class PlayAnimationOnClick final : public OnClickHandler {
public:
    COMPONENT(PlayAnimationOnClick, OnClickHandler)

private:
    void OnActivate() override {
        for (engine::Animator* animator : GetObject().FindAllBelow<engine::Animator>()) animator->SetTrigger(trigger);
    }

    util::Text trigger = "";
};
DEFINE_COMPONENT(PlayAnimationOnClick) { FIELDS(trigger); }

class PlayEffectOnClick final : public OnClickHandler {
public:
    COMPONENT(PlayEffectOnClick, OnClickHandler)

private:
    void OnActivate() override {
        ParticleSystem* burst = GetInactiveEffect();
        if (!burst) return;
        burst->Simulate(0);
        burst->Play();
    }

    // The copies stay below the prop, and so go with the map.
    ParticleSystem* GetInactiveEffect() {
        const auto spent = std::ranges::find_if(particles, [](const auto& burst) { return !burst->IsAlive(); });
        if (spent != particles.end()) {
            std::rotate(spent, spent + 1, particles.end());
            return particles.back().Get();
        }
        if (!effect) return nullptr;
        Object& copy = effect->Instantiate(effect->name, GetObject());
        copy.SetWorldPosition(GetObject().WorldPosition());
        ParticleSystem* burst = copy.FindBelow<ParticleSystem>();
        if (burst) particles.push_back(burst);
        return burst;
    }

    Weak<Object> effect;
    std::vector<Weak<ParticleSystem>> particles;
};
DEFINE_COMPONENT(PlayEffectOnClick) { OPTIONAL_FIELDS(effect); }

// By the shorter way, at an even speed.
Rotation Blend(Rotation from, Rotation to, float share) {
    const Rotation turn = to * from.Inverse();
    const float sign = turn.w < 0 ? -1 : 1;
    const float sine = std::sqrt(turn.x * turn.x + turn.y * turn.y + turn.z * turn.z);
    if (sine < 1e-6f) return to;
    const float degrees = 2 * std::atan2(sine, turn.w * sign) * 180 / std::numbers::pi_v<float>;
    return Rotation::About(engine::Vector3{turn.x, turn.y, turn.z} * (sign / sine), degrees * share) * from;
}

class RotateObjectOnClick final : public OnClickHandler {
public:
    COMPONENT(RotateObjectOnClick, OnClickHandler)

private:
    void OnActivate() override {
        current = 0;
        currentAngle += angle;
        previous = GetObject().WorldRotation();
    }
    void Process() override {
        OnClickHandler::Process();
        if (!previous) return;
        current += async::DeltaTime() * speed;
        const float share = std::clamp(curve.At(current), 0.0f, 1.0f);
        GetObject().SetWorldRotation(Blend(*previous, Rotation::About(axis, currentAngle), share));
    }

    engine::Vector3 axis{0, 1, 0};  // of length 1
    float angle = 90, speed = 1;
    engine::Curve curve{{{0, 0}, {1, 1}}};

    float currentAngle = 0, current = 0;
    std::optional<Rotation> previous;  // until the first click it stands as its document says
};
DEFINE_COMPONENT(RotateObjectOnClick) { FIELDS(axis, angle, speed, curve); }

class PlaySoundOnMapInteractableClick final : public OnClickHandler {
public:
    COMPONENT(PlaySoundOnMapInteractableClick, OnClickHandler)

private:
    void OnWake() override {
        if (Surroundings::Get().isLowQuality) SetEnabled(false);
    }
    void OnActivate() override {
        const engine::AudioClip* clips[] = {soundClip1, soundClip2, soundClip3};
        const engine::AudioClip* clip = clips[engine::Random::Range(0, 3)];
        if (clip) Surroundings::Get().onSound.Raise({.clip = clip, .groupId = "MapInteractableSound", .groupLimit = 1});
    }

    const engine::AudioClip *soundClip1{}, *soundClip2{}, *soundClip3{};
};
DEFINE_COMPONENT(PlaySoundOnMapInteractableClick) { FIELDS(soundClip1, soundClip2, soundClip3); }

}  // namespace
}  // namespace maps
