#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/animation/States.h"
#include "engine/objects/Component.h"

namespace engine {

// Plays the states of a table (States.h) on its object and those below.
//
// A state begins when its parameter takes one of its values, or has it when the object is activated; when its trigger
// is set; or as another's `next`. Parameters are looked at once a frame, after the updates, and work without any table.
// The states of each int or bool parameter run beside those of the others and of the triggers. Where two pose the same,
// the later one has its way; what a state's successor does not pose goes back to rest.
class Animator final : public Component {
public:
    COMPONENT(Animator, Component)
    enum class Clock : std::uint8_t { automatic, real, game };  // automatic: real on a canvas

    void SetInteger(util::Text parameter, int value);
    int GetInteger(util::Text parameter) const;
    void SetBool(util::Text parameter, bool value) { SetInteger(parameter, value); }
    bool GetBool(util::Text parameter) const { return GetInteger(parameter) != 0; }
    void SetFloat(util::Text parameter, float value) { ParameterNamed(parameter).number = value; }  // starts no state
    float GetFloat(util::Text parameter) { return ParameterNamed(parameter).number; }
    void SetTrigger(util::Text trigger);  // waits until a state takes it
    void ResetTrigger(util::Text trigger);

    void Play(util::Text state, float normalizedTime = 0);  // an unknown one: nothing
    void Restart();                                         // as if its object had just been activated
    void Advance(float seconds);                            // by hand, besides what the frame does

    // The last one begun. Its time keeps growing past 1.
    const AnimationState* CurrentState() const { return runs_.empty() ? nullptr : runs_.back().state; }
    bool IsIn(std::string_view state) const { return CurrentState() && CurrentState()->name == state; }
    float NormalizedTime() const;
    bool HasReached(std::string_view state) const { return IsIn(state) && NormalizedTime() > 1; }
    bool IsMoving() const;  // apart from loops

    const std::shared_ptr<const StateTable>& States() const { return states_; }

    // For code that plays states as clips itself, with the animator disabled: shows the weighted mix of these moments.
    struct Moment {
        const AnimationState* state;
        float seconds;
        float weight = 1;
    };
    void Show(std::span<const Moment> moments);
    void RaiseEvents(const AnimationState& state, float fromSeconds, float toSeconds);  // from ≤ at < to

    float speed = 1;
    float delay = 0;  // before the states that begin with its activation
    Clock clock = Clock::automatic;
    util::Event<const AnimationState&> onStateEntered, onStateLeft;

    bool ReadElement(const xml::Node& element, Reading& in) override;
    void CheckDocument() const override;

private:
    struct Parameter {
        util::Text name;
        int value = 0, seen = 0;
        bool isTriggered = false;
        float number = 0;
    };
    struct Run {
        const AnimationState* state;
        util::Text lane;  // the parameter; none for triggers
        float seconds;
        int id;
        bool hasEnded = false;
    };
    // A channel of a target, while a run moves it.
    struct Motion {
        const Track* track;  // none: back to rest
        int target;
        Channel channel;
        int run;
        float from;
        Color fromColor;
        bool isAbrupt;
    };

    void OnEnable() override { Restart(); }
    void OnDestroy() override { Rest(); }
    void Animate() override;

    Parameter& ParameterNamed(util::Text name);
    Object* FindTarget(std::string_view path) const;
    void FindTargets();
    void Rest();
    void BeginAnew();
    void ObeyParameters(bool all);
    void Begin(const AnimationState& state, util::Text lane, float seconds, bool isAbrupt);
    Run* FindRun(int id);
    void AdvanceRun(int id, float seconds);
    void Apply(const Motion& motion, const AnimationState& state, float share, bool hasPlayed);

    std::shared_ptr<const StateTable> states_;
    util::BlockVector<Weak<Object>> targets_;
    util::BlockVector<Parameter> parameters_;
    util::BlockVector<Run> runs_;  // in the order in which they began
    util::BlockVector<Motion> motions_;
    int lastRun_ = 0;
    bool mustBeginAnew_ = true, hasNews_ = false, usesRealTime_ = false;
};

}  // namespace engine
