/*
 * Plays states, each a set of tracks that move channels of target objects. A run is one state
 * being played in a lane, and a lane has one run at a time; a motion ties one channel of one
 * target to the run that drives it. Advance first obeys changed parameters, which may begin runs,
 * then moves each run on, writes its motions and raises its events. Actions called on the way can
 * begin or end runs, so the code finds runs again by number after calling out. Show bypasses the
 * runs and poses a weighted mix directly.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Look.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Canvas.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace engine {

ENUM_NAMES(Animator::Clock, automatic, real, game)

namespace {

constexpr float kLongestWayToRest = 0.15f;  // seconds
constexpr float kLongestStep = 0.1f;        // a hitch must not swallow a whole transition

// A state of no length is over with its first frame.
float LengthOf(const AnimationState& state) { return std::max(state.seconds, 1e-3f); }

// Relies on the order of Channel: all pose channels come before `colour`.
bool IsPose(Channel channel) { return channel < Channel::colour; }

float& ValueOf(Pose& pose, Channel channel) {
    // The order must be that of Channel, whose number is the index here. Turns go z, y, x.
    float* const values[kPoseChannels] = {&pose.shift.x, &pose.shift.y, &pose.shift.z, &pose.turn.z, &pose.turn.y,
                                          &pose.turn.x,  &pose.scale.x, &pose.scale.y, &pose.alpha};
    return *values[static_cast<int>(channel)];
}

float ValueOf(const Object& object, Channel channel) {
    Pose pose = object.GetPose();
    return ValueOf(pose, channel);
}

// Scale and alpha rest at 1, shifts and turns at 0. This too relies on the order of Channel.
float RestOf(Channel channel) { return channel >= Channel::scaleX ? 1 : 0; }

void SetValue(Object& object, Channel channel, float value) {
    Pose pose = object.GetPose();
    ValueOf(pose, channel) = value;
    object.SetPose(pose);
}

float NumberAt(const Track& track, const Object& object, Ease ease, float share) {
    const auto& keys = track.numbers.keys;
    // The first key later than `share`. Before the first key its value holds, and from the last
    // key on the last one's.
    const auto next = std::ranges::upper_bound(keys, share, {}, &Curve::Key::time);
    float value = next == keys.end() ? keys.back().value : next->value;
    if (next != keys.begin() && next != keys.end()) {
        const Curve::Key& last = next[-1];
        // Here last.time <= share < next.time, so the divisor is above zero even if two keys have
        // the same time.
        value = std::lerp(last.value, next->value, Eased(ease, (share - last.time) / (next->time - last.time)));
    }
    if (!track.isShareOfSize) return value;
    // A percentage: 50 on the x channel of an object 200 wide gives 100. Other channels take the
    // height.
    return value / 100 * (track.channel == Channel::x ? object.Size().x : object.Size().y);
}

Color ColorAt(const std::vector<Color>& keys, float share) {
    // With three colours and a share of 0.75 the place is 1.5, halfway between the second and the
    // third. At share 1 the next index is held at the last colour.
    const float place = share * (keys.size() - 1);
    const auto last = static_cast<std::size_t>(place);
    return Color::Lerp(keys[last], keys[std::min(last + 1, keys.size() - 1)], place - last);
}

// Frames have equal shares of the time.
template <class Keys>
auto FrameAt(const Keys& keys, float share) {
    // Of four frames, share 0.5 shows the third. Share 1 would give index 4 and is held at 3.
    return keys[std::min(static_cast<std::size_t>(share * keys.size()), keys.size() - 1)];
}

void Write(const Track& track, Object& object, float share) {
    if (track.channel == Channel::active) return object.SetActive(FrameAt(track.flags, share));
    Look* look = object.Get<Look>();
    if (look && track.channel == Channel::sprite) look->SetSprite(FrameAt(track.sprites, share));
    else if (look) look->SetColor(ColorAt(track.colors, share));
}

}  // namespace

DEFINE_COMPONENT(Animator) {
    FIELDS(states_, speed, delay, clock);
    ACTION(SetTrigger);
    ACTION(Restart);
}

bool Animator::ReadElement(const xml::Node& element, Reading& in) {
    if (element.name != "state") return false;
    // Nobody shares the table while its document is being read.
    if (!states_) states_ = std::make_shared<StateTable>();
    const_cast<StateTable&>(*states_).Read(element, in);
    return true;
}

// AdvanceRun follows `next` without checking that the state exists, so it relies on this check.
// Targets marked optional may be missing; Apply and Show pass over them.
void Animator::CheckDocument() const {
    if (!states_) return;
    for (const StateTable::Target& target : states_->targets) {
        if (!target.isOptional && !FindTarget(target.path))
            throw BadValue(fmt::format("there is no '{}' to pose", target.path), xml::FaultKind::unknownObject,
                           target.path);
    }
    for (const AnimationState& state : states_->states) {
        if (state.next && !states_->Find(state.next))
            throw BadValue(fmt::format("there is no state '{}'", state.next.View()), xml::FaultKind::unknownName,
                           state.next);
    }
}

Animator::Parameter& Animator::ParameterNamed(util::Text name) {
    const auto found = std::ranges::find(parameters_, name, &Parameter::name);
    return found != parameters_.end() ? *found : parameters_.emplace_back(name);
}

void Animator::SetInteger(util::Text parameter, int value) {
    // A value set again is no news, but news that is already waiting is kept.
    hasNews_ |= std::exchange(ParameterNamed(parameter).value, value) != value;
}

int Animator::GetInteger(util::Text parameter) const {
    const auto found = std::ranges::find(parameters_, parameter, &Parameter::name);
    return found == parameters_.end() ? 0 : found->value;
}

void Animator::SetTrigger(util::Text trigger) { hasNews_ = ParameterNamed(trigger).isTriggered = true; }

void Animator::ResetTrigger(util::Text trigger) { ParameterNamed(trigger).isTriggered = false; }

void Animator::Restart() {
    Rest();
    mustBeginAnew_ = true;
}

// Puts back the pose channels that have a motion; colours, sprites and activity stay as last
// written. The runs end without their end actions or onStateLeft.
void Animator::Rest() {
    for (const Motion& motion : motions_) {
        if (Object* target = targets_[motion.target].Get(); target && IsPose(motion.channel)) {
            SetValue(*target, motion.channel, RestOf(motion.channel));
        }
    }
    motions_.clear();
    runs_.clear();
}

Object* Animator::FindTarget(std::string_view path) const {
    Object* target = &GetObject();
    // For `a/b`, looks for `a` at any depth below this object, then for `b` below that. An empty
    // path means this object itself.
    while (target && !path.empty()) {
        const std::string_view name = util::TakeUntil(path, '/');
        target = VistaHelpers::FindDeepChild(*target, name);
    }
    return target;
}

void Animator::FindTargets() {
    targets_.reserve(states_->targets.size());
    // Indices match those in the table. Only targets beyond those already looked up are sought, so
    // one that was not found is not sought here again.
    for (std::size_t i = targets_.size(); i < states_->targets.size(); ++i)
        targets_.push_back(FindTarget(states_->targets[i].path));
}

float Animator::NormalizedTime() const {
    // Of the run begun last. It is 0 during the delay and is not limited to 1: after 3 seconds of
    // a 2-second state it is 1.5.
    return runs_.empty() ? 0 : std::max(runs_.back().seconds, 0.0f) / LengthOf(*runs_.back().state);
}

void Animator::Play(util::Text name, float normalizedTime) {
    const AnimationState* state = states_ ? states_->Find(name) : nullptr;
    if (!state) return;
    // Done first, or the next Advance would begin anew over the state played here.
    if (mustBeginAnew_) BeginAnew();
    // A state chosen by a parameter's values plays in that parameter's lane; the others share the
    // lane without a name.
    Begin(*state, state->values.empty() ? nullptr : state->parameter, normalizedTime * LengthOf(*state), false);
}

void Animator::Animate() {
    if (!states_) return;
    // The frame of its activation shows the first moment, however long it took to load.
    const float seconds = usesRealTime_ ? std::min(async::UnscaledDeltaTime(), kLongestStep) : async::DeltaTime();
    Advance(mustBeginAnew_ ? 0 : speed * seconds);
}

void Animator::Advance(float seconds) {
    if (!states_) return;
    if (mustBeginAnew_) BeginAnew();
    if (hasNews_) ObeyParameters(false);
    // Goes by the numbers of the runs, because their events may begin others, or end them all. What begins now runs
    // from the next frame on.
    for (int id = 0, last = lastRun_;;) {
        // Begin appends runs with rising numbers, so the list stays sorted, and the next run is
        // found even if the one just advanced is gone.
        const auto run = std::ranges::upper_bound(runs_, id, {}, &Run::id);
        if (run == runs_.end() || run->id > last) break;
        AdvanceRun(id = run->id, seconds);
    }
}

void Animator::BeginAnew() {
    mustBeginAnew_ = false;
    // By itself the clock is real for an object that has a size or lies under a Canvas, and the
    // game's for others.
    usesRealTime_ = clock == Clock::real || (clock == Clock::automatic &&
                                             (GetObject().Size() != Vector2::zero || GetObject().FindAbove<Canvas>()));
    const auto table = states_;
    // Starts at minus the delay: with a delay of 0.5 the run shows its first moment until half a
    // second has passed.
    if (!table->states.empty() && !table->states.front().parameter) Begin(table->states.front(), nullptr, -delay, true);
    ObeyParameters(true);
}

void Animator::ObeyParameters(bool all) {
    // Cleared before any state begins, so that news found afterwards comes from their actions.
    hasNews_ = false;
    const auto table = states_;
    for (const AnimationState& state : table->states) {
        // An action may have replaced the table; the rest of the old one is then left alone.
        if (!state.parameter || states_ != table) continue;
        Parameter& parameter = ParameterNamed(state.parameter);
        if (state.values.empty()) {
            // Used up before the state begins, so its action can set the trigger again. The first
            // state that waits for a trigger takes it.
            if (std::exchange(parameter.isTriggered, false)) Begin(state, nullptr, 0, false);
        } else if ((all || parameter.value != parameter.seen) && std::ranges::count(state.values, parameter.value)) {
            // Marked as seen at once: unless all are obeyed, a later state for the same value does
            // not begin too.
            parameter.seen = parameter.value;
            Begin(state, state.parameter, all ? -delay : 0, all);
        }
    }
    if (hasNews_) return;  // a state that began has set parameters: the next frame obeys them
    // Also marks values that no state asked for, so that they do not count as changed next time.
    for (Parameter& parameter : parameters_) parameter.seen = parameter.value;
}

Animator::Run* Animator::FindRun(int id) {
    const auto found = std::ranges::find(runs_, id, &Run::id);
    return found == runs_.end() ? nullptr : &*found;
}

// `isAbrupt`: nothing was shown before, so there is no present value to start from.
void Animator::Begin(const AnimationState& state, util::Text lane, float seconds, bool isAbrupt) {
    // Keeps the table, and with it `state`, alive while listeners and actions run.
    const auto table = states_;
    FindTargets();
    const int id = ++lastRun_;
    const AnimationState* left = nullptr;
    if (const auto former = std::ranges::find(runs_, lane, &Run::lane); former != runs_.end()) {
        left = former->state;
        std::erase_if(motions_,
                      [&](const Motion& motion) { return motion.run == former->id && !IsPose(motion.channel); });
        for (Motion& motion : motions_) {
            // Without a track a motion leads back to rest. The new run takes it over, so channels
            // that the former state moved and this one does not touch return.
            if (motion.run == former->id) motion = {nullptr, motion.target, motion.channel, id};
        }
        runs_.erase(former);
    }
    motions_.reserve(state.tracks.size());
    for (const Track& track : state.tracks) {
        // A channel of a target has one motion, so the state begun last takes it, even from a run
        // in another lane.
        std::erase_if(motions_, [&](const Motion& other) {
            return other.target == track.target && other.channel == track.channel;
        });
        motions_.push_back({&track, track.target, track.channel, id});
    }
    for (Motion& motion : motions_) {
        const Object* target = targets_[motion.target].Get();
        if (motion.run != id || !target) continue;
        motion.isAbrupt = isAbrupt;
        // Read from the object as it is now, so a state that interrupts another goes on from what
        // is seen.
        if (IsPose(motion.channel)) motion.from = ValueOf(*target, motion.channel);
        else if (const Look* look = target->Get<Look>()) motion.fromColor = look->GetColor();
    }
    // Added before anything is raised, so that what the listeners call finds the new run in place.
    runs_.push_back({&state, lane, seconds, id});

    if (left) onStateLeft.Raise(*left);
    onStateEntered.Raise(state);
    state.begin.Invoke(GetObject());
}

void Animator::AdvanceRun(int id, float seconds) {
    // A copy with the time before this step, because actions below may change the list of runs.
    Run run = *FindRun(id);
    const AnimationState& state = *run.state;
    const float length = LengthOf(state), now = run.seconds + seconds;
    const bool ends = !run.hasEnded && now > length;
    FindRun(id)->seconds = now;
    // A finished run stays, and its time still counts up for NormalizedTime.
    if (run.hasEnded && !state.loops) return;
    FindRun(id)->hasEnded |= ends;

    const auto table = states_;
    // A loop of 2 seconds at second 5 has share 0.5. Time below zero, during a delay, gives 0.
    const float share = state.loops && now > 0 ? std::fmod(now, length) / length : std::clamp(now / length, 0.0f, 1.0f);
    // By index and with a copy of the motion, so the list may change while a target is being set.
    for (std::size_t i = 0; i < motions_.size(); ++i) {
        if (motions_[i].run == id)
            Apply(Motion(motions_[i]), state, state.seconds > 0 ? share : 1, run.hasEnded || ends);
    }
    if (!state.events.empty()) RaiseEvents(state, run.seconds, now);
    // Looping states come here too, once, after their first round. The run is looked up again
    // after each call, since an action may have ended it.
    if (!ends || !FindRun(id)) return;
    state.end.Invoke(GetObject());
    if (!state.next || !FindRun(id)) return;
    Begin(*table->Find(state.next), run.lane, 0, false);
    // Shows the first moment of the next state in this same frame; time left over from this one is
    // not carried on.
    if (FindRun(lastRun_)) AdvanceRun(lastRun_, 0);
}

void Animator::Apply(const Motion& motion, const AnimationState& state, float share, bool hasPlayed) {
    Object* target = targets_[motion.target].Get();
    if (!target) return;
    const Track* track = motion.track;
    const float arrival = motion.isAbrupt || hasPlayed ? 1 : Eased(state.ease, share);
    // In a state of 3 seconds, share 0.05 is 0.15 seconds and the channel is already at rest. In
    // one shorter than kLongestWayToRest the share itself leads.
    if (!track) {
        // The way back to rest is quick, also in a long state.
        const float back = motion.isAbrupt || hasPlayed
                               ? 1
                               : std::max(share, std::min(share * state.seconds / kLongestWayToRest, 1.0f));
        SetValue(*target, motion.channel, std::lerp(motion.from, RestOf(motion.channel), Eased(Ease::smooth, back)));
    } else if (IsPose(motion.channel)) {
        const float value = NumberAt(*track, *target, state.ease, share);
        // A single key is a goal, approached from the present value: from 0 to 10 at arrival 0.5
        // gives 5. Several keys set the whole course, and the present value is ignored.
        SetValue(*target, motion.channel,
                 track->numbers.keys.size() > 1 ? value : std::lerp(motion.from, value, arrival));
    } else if (Look* look = track->colors.size() == 1 ? target->Get<Look>() : nullptr) {
        // Limited to 1, so an ease that overshoots can carry a pose past its goal but not a
        // colour.
        look->SetColor(Color::Lerp(motion.fromColor, track->colors[0], std::min(arrival, 1.0f)));
    } else {
        Write(*track, *target, share);
    }
}

void Animator::RaiseEvents(const AnimationState& state, float fromSeconds, float toSeconds) {
    const float length = LengthOf(state);
    for (const AnimationState::Event& event : state.events) {
        float at = event.at * length;
        // Moves the event into the first round that is not over for it: at 0.5 in a loop of 2
        // seconds, a step from 4.4 to 4.6 adds two rounds and finds it at 4.5.
        if (state.loops && at < fromSeconds) at += std::ceil((fromSeconds - at) / length) * length;
        // The start of a step belongs to it and its end to the next, so an event on the border is
        // raised once.
        if (at >= fromSeconds && at < toSeconds) event.action.Invoke(GetObject());
    }
}

void Animator::Show(std::span<const Moment> moments) {
    if (!states_) return;
    // A channel from an earlier call that is not in this mix keeps 0, and so goes back to rest
    // below.
    FindTargets();
    // Each motion's `from` gathers how far the mix is from rest.
    for (Motion& motion : motions_) motion.from = 0;
    const Moment* heaviest = moments.empty() ? nullptr : &*std::ranges::max_element(moments, {}, &Moment::weight);
    for (const Moment& moment : moments) {
        // Held within the state, not wrapped round, for looping states too.
        const float share = std::clamp(moment.seconds / LengthOf(*moment.state), 0.0f, 1.0f);
        for (const Track& track : moment.state->tracks) {
            Object* target = targets_[track.target].Get();
            // Sprites, colours and activity are not mixed: the heaviest moment decides, and the
            // first of equals.
            if (target && !IsPose(track.channel) && &moment == heaviest) Write(track, *target, share);
            if (!target || !IsPose(track.channel)) continue;
            auto motion = std::ranges::find_if(
                motions_, [&](const Motion& m) { return m.target == track.target && m.channel == track.channel; });
            if (motion == motions_.end())
                motion = motions_.insert(motion, {nullptr, track.target, track.channel, 0, 0});
            // A scale of 2 with weight 0.25 adds 0.25, and a scale of 1 adds nothing, so the
            // result is 1.25.
            motion->from +=
                moment.weight * (NumberAt(track, *target, moment.state->ease, share) - RestOf(track.channel));
        }
    }
    for (const Motion& motion : motions_) {
        if (Object* target = targets_[motion.target].Get(); target && IsPose(motion.channel)) {
            SetValue(*target, motion.channel, RestOf(motion.channel) + motion.from);
        }
    }
}

bool Animator::IsMoving() const {
    if (!IsRunning() || !states_) return false;
    // A loop does not count, as it would otherwise be moving for good; a run still in its delay
    // does.
    return mustBeginAnew_ || hasNews_ ||
           std::ranges::any_of(runs_, [](const Run& run) { return !run.hasEnded && !run.state->loops; });
}

}  // namespace engine
