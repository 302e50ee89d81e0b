#include "maps/CustomAnimators.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/Random.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Look.h"
#include "engine/world/WorldText.h"
#include "maps/Definitions.h"
#include "util/DateTime.h"
#include "util/Log.h"

namespace maps {
namespace {

using engine::Rotation;

void Turn(Object& object, Rotation rotation, bool isLocal) {
    if (isLocal) object.SetLocalRotation(rotation);
    else object.SetWorldRotation(rotation);
}

// An angle that only grows would lose its fractions in a long session.
float Turned(float degrees, float more) { return std::fmod(degrees + more, 360.f); }

double CyclesOfThisFrame(float duration) {
    constexpr float kShortest = 1e-3f;
    return async::DeltaTime() / std::max(duration, kShortest);
}

}  // namespace

void RangeValue::Describe(engine::Fields& f) { FIELDS(min, max); }

// ---- by a curve -----------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(CustomAnimationComponent) {
    OPTIONAL_FIELDS(target);
    FIELDS(duration, curve, isPlaying, loop, disableOnEnd, stopPlayingOnEnd, resetOnEnable, speedMultiplier);
    ACTION(Trigger);
    ACTION(Reset);
}

void CustomAnimationComponent::Trigger() {
    SetEnabled(true);
    Reset();
}

void CustomAnimationComponent::Reset() {
    elapsed_ = 0;
    isPlaying = true;
}

float CustomAnimationComponent::ShareAt(float currentTime) const { return std::clamp(curve.At(currentTime), 0.f, 1.f); }

void CustomAnimationComponent::OnEnable() {
    if (resetOnEnable) Reset();
}

void CustomAnimationComponent::Update() {
    if (!isPlaying) return;
    if (!target) {
        util::LogError("Custom Animator had no target. Disabling: " + GetObject().Path());
        return SetEnabled(false);
    }
    elapsed_ += CyclesOfThisFrame(duration) * speedMultiplier;
    if (loop || elapsed_ < 1) return UpdateAnimation(static_cast<float>(std::fmod(elapsed_, 1)));
    UpdateAnimation(1);
    if (disableOnEnd) SetEnabled(false);
    else if (stopPlayingOnEnd) isPlaying = false;
}

namespace {

class CustomColorAnimator final : public CustomAnimationComponent {
public:
    COMPONENT(CustomColorAnimator, CustomAnimationComponent)

private:
    void UpdateAnimation(float currentTime) override {
        if (auto* look = target->Get<engine::Look>())
            look->SetColor(engine::Color::Lerp(color1, color2, ShareAt(currentTime)));
        else util::LogError("CustomColorAnimator: Missing color target");
    }

    engine::Color color1, color2;
};

DEFINE_COMPONENT(CustomColorAnimator) { FIELDS(color1, color2); }

class CustomMoveAnimator final : public CustomAnimationComponent {
public:
    COMPONENT(CustomMoveAnimator, CustomAnimationComponent)

private:
    void OnStart() override { homePosition_ = GetObject().LocalPosition(); }
    void UpdateAnimation(float currentTime) override {
        target->SetLocalPosition(homePosition_ + Vector3::Lerp(startOffset, endOffset, ShareAt(currentTime)));
    }

    Vector3 startOffset{0, 0, 0}, endOffset{0, 1, 0};
    Vector3 homePosition_{0, 0, 0};
};

DEFINE_COMPONENT(CustomMoveAnimator) { FIELDS(startOffset, endOffset); }

// Across the map, high above it.
class CustomFlyoverAnimator final : public CustomAnimationComponent {
public:
    COMPONENT(CustomFlyoverAnimator, CustomAnimationComponent)

    void Reset() override {
        Base::Reset();
        PutBack();
    }

private:
    void OnWake() override {
        PutBack();
        if (target) target->SetWorldRotation(Rotation::Euler(0, -90, 0));
    }
    void OnDisable() override { PutBack(); }
    void UpdateAnimation(float currentTime) override {
        target->SetLocalPosition(Vector3::Lerp(StartPoint(), EndPoint(), ShareAt(currentTime)));
    }
    void PutBack() {
        if (target) target->SetLocalPosition(StartPoint());
    }

    static constexpr float kHeight = 150;
    Vector3 StartPoint() const { return {0, kHeight, -approachDistance}; }
    Vector3 EndPoint() const { return {0, kHeight, approachDistance}; }

    float approachDistance = 350;
};

DEFINE_COMPONENT(CustomFlyoverAnimator) { FIELDS(approachDistance); }

enum class Axis : std::uint8_t { X, Y, Z };
ENUM_NAMES(Axis, X, Y, Z)

// Its speed multiplier both shortens the cycle and widens the turn.
class CustomRotationAnimator final : public CustomAnimationComponent {
public:
    COMPONENT(CustomRotationAnimator, CustomAnimationComponent)

private:
    void OnStart() override {
        if (randomizeAngle) angleOffset = static_cast<float>(engine::Random::Range(0, 360));
        if (randomizeSpeed) {
            speedMultiplier = engine::Random::Range(randomSpeedMultiplierRange.min, randomSpeedMultiplierRange.max);
        }
    }
    void UpdateAnimation(float currentTime) override {
        constexpr Vector3 kAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        const float degrees = angleOffset + curve.At(currentTime) * rotationsPerDuration * speedMultiplier * 360;
        Turn(*target, Rotation::About(kAxes[static_cast<int>(axis)], degrees), useLocalCoordinateSustem);
    }

    float rotationsPerDuration = 1, angleOffset = 0;
    Axis axis = Axis::Z;
    bool useLocalCoordinateSustem = true, randomizeAngle = false, randomizeSpeed = false;
    RangeValue randomSpeedMultiplierRange{0.8f, 1.2f};
};

DEFINE_COMPONENT(CustomRotationAnimator) {
    FIELDS(rotationsPerDuration, axis, useLocalCoordinateSustem, randomizeAngle, angleOffset, randomizeSpeed,
           randomSpeedMultiplierRange);
}

class CustomScaleAnimator final : public CustomAnimationComponent {
public:
    COMPONENT(CustomScaleAnimator, CustomAnimationComponent)

private:
    void UpdateAnimation(float currentTime) override { target->SetLocalScale(Vector3::one * curve.At(currentTime)); }
};

DEFINE_COMPONENT(CustomScaleAnimator) {}

// The renderer is on while the curve is at 1 or above.
class CustomRendererToggleAnimator final : public Component {
public:
    COMPONENT(CustomRendererToggleAnimator, Component)

private:
    void Update() override {
        if (!renderer) return SetEnabled(false);
        if (!isPlaying) return;
        elapsed_ = std::fmod(elapsed_ + CyclesOfThisFrame(duration), 1);
        renderer->SetEnabled(curve.At(static_cast<float>(elapsed_)) >= 1);
    }

    Weak<engine::Renderer> renderer;
    float duration = 1;
    engine::Curve curve;
    bool isPlaying = true;
    double elapsed_ = 0;
};

DEFINE_COMPONENT(CustomRendererToggleAnimator) {
    OPTIONAL_FIELDS(renderer);
    FIELDS(duration, curve, isPlaying);
}

// ---- clocks ---------------------------------------------------------------------------------------------------------

// The time of the player's own clock. The hands jump.
class ClockTimeAnimator final : public Component {
public:
    COMPONENT(ClockTimeAnimator, Component)

private:
    void Update() override {
        const util::TimeSpan now =
            util::DateTime::FromUnixMilliseconds(async::UnixMilliseconds()).ToLocalTime().TimeOfDay();
        Point(hourHand, now.Hours() % 12 / 12.f);
        Point(minuteHand, now.Minutes() / 60.f);
        Point(secondHand, now.Seconds() / 60.f);
    }
    static void Point(const Weak<Object>& hand, float turns) {
        if (hand) hand->SetLocalRotation(Rotation::Euler(0, 0, -360 * turns));
    }

    Weak<Object> hourHand, minuteHand, secondHand;
};

DEFINE_COMPONENT(ClockTimeAnimator) { OPTIONAL_FIELDS(hourHand, minuteHand, secondHand); }

// Minutes and seconds since it started, in the text beside it.
class DigitalClockFaceAnimator final : public Component {
public:
    COMPONENT(DigitalClockFaceAnimator, Component)

private:
    void Update() override {
        time_ = std::fmod(time_ + async::DeltaTime(), 3600);
        const int whole = static_cast<int>(time_);
        if (std::exchange(shown_, whole) == whole) return;
        GetObject().Require<engine::WorldText>().text = fmt::format("{:02}:{:02}", whole / 60, whole % 60);
    }

    double time_ = 0;
    int shown_ = 0;
};

DEFINE_COMPONENT(DigitalClockFaceAnimator) {}

// ---- spinners -------------------------------------------------------------------------------------------------------

// Steadily about the vertical, whichever way its grandparent faces.
class RotateDisplayModel final : public Component {
public:
    COMPONENT(RotateDisplayModel, Component)

private:
    void Update() override {
        currentRotation = Turned(currentRotation, rotationsPerSecond * 360 * async::DeltaTime());
        const Object* parent = GetObject().Parent();
        const Object* carrier = parent ? parent->Parent() : nullptr;
        const float yaw = carrier ? carrier->WorldRotation().EulerAngles().y : 0;
        GetObject().SetLocalRotation(Rotation::Euler(0, currentRotation - yaw, 0));
    }

    float currentRotation = 0, rotationsPerSecond = 2;
};

DEFINE_COMPONENT(RotateDisplayModel) { FIELDS(currentRotation, rotationsPerSecond); }

// Speeds are degrees a second about each axis. It slows down whenever it is not spinning up.
class SpinUpDisplayModel final : public Component {
public:
    COMPONENT(SpinUpDisplayModel, Component)

    void SpinUp() {
        spinningUp = true;
        autoSpinDownTimer_ = 0;
    }
    void SpinDown() { spinningUp = false; }

private:
    void OnStart() override { axisSpeeds_ = Limited(axisStartingSpeeds); }

    void Update() override {
        const float seconds = async::DeltaTime();
        axisSpeeds_ = Limited(axisSpeeds_ + axisAccelerations * (spinningUp ? seconds : -seconds));
        for (const auto axis : kAxes) axisPositions_.*axis = Turned(axisPositions_.*axis, axisSpeeds_.*axis * seconds);
        GetObject().SetLocalRotation(Rotation::Euler(axisPositions_));
        autoSpinDownTimer_ += seconds;
        if (autoSpinDown && autoSpinDownTimer_ >= autoSpinDownTime) SpinDown();
    }

    Vector3 Limited(Vector3 speeds) const {
        for (const auto axis : kAxes)
            speeds.*axis = std::min(std::max(speeds.*axis, axisMinSpeeds.*axis), axisMaxSpeeds.*axis);
        return speeds;
    }

    static constexpr float Vector3::* kAxes[] = {&Vector3::x, &Vector3::y, &Vector3::z};

    Vector3 axisStartingSpeeds{}, axisMinSpeeds{}, axisMaxSpeeds{}, axisAccelerations{};
    bool spinningUp = false, autoSpinDown = false;
    float autoSpinDownTime = 0;

    Vector3 axisSpeeds_{}, axisPositions_{};
    float autoSpinDownTimer_ = 0;
};

DEFINE_COMPONENT(SpinUpDisplayModel) {
    FIELDS(axisStartingSpeeds, axisMinSpeeds, axisMaxSpeeds, axisAccelerations, spinningUp, autoSpinDown,
           autoSpinDownTime);
    ACTION(SpinUp);
    ACTION(SpinDown);
}

}  // namespace

DEFINE_COMPONENT(CustomRotationSimple) {
    OPTIONAL_FIELDS(target);
    FIELDS(rotationAxis, useLocalCoordinates, speed, minStartingOffset, maxStartingOffset);
}

void CustomRotationSimple::OnStart() {
    if (!target) target = GetObject();
    const auto [least, most] = std::minmax(minStartingOffset, maxStartingOffset);
    startingAngle_ = engine::Random::Range(least, most);
}

void CustomRotationSimple::Update() {
    angle_ = Turned(angle_, async::DeltaTime() * speed * 360);
    if (rotationAxis != Vector3::zero)
        Turn(*target, Rotation::About(rotationAxis.Normalized(), startingAngle_ + angle_), useLocalCoordinates);
}

}  // namespace maps
