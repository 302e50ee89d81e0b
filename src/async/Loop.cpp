/*
 * Keeps the clocks and resumes waiting coroutines frame by frame: BeginFrame moves time, Poll
 * raises onPoll and resumes what waits for the outside, ResumeWaiting runs the posted actions and
 * then resumes the rest. RunFrame calls them in this order; RunFor and RunUntil repeat it. Add
 * puts a suspended coroutine into one of two lists, which Resume goes through. Loops nest: the
 * destructor makes the former one current again.
 */
#include "async/Loop.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "util/Log.h"

namespace async {
namespace {

constexpr double kVirtualFrame = 1.0 / 60;
// After a longer hitch game time goes on as if it had been this short.
constexpr double kLongestScaledFrame = 1.0 / 3;
// Sums of frames fall a little short of the whole seconds that they mean.
constexpr double kRounding = 1e-6;

Loop* current = nullptr;

double MachineSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::int64_t MachineDate() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Nap() { std::this_thread::sleep_for(std::chrono::microseconds(250)); }

}  // namespace

Loop::Loop(Options options) : options_(options), former_(std::exchange(current, this)), began_(MachineSeconds()) {
    if (options_.virtualClock && !options_.startDate) options_.startDate = MachineDate();
}

Loop::~Loop() {
    // While this loop is still current: cancelled outcomes post to it, and what they post is then
    // dropped unrun.
    Coroutine::StopAll(false);
    posted_.clear();
    current = former_;
}

Loop& Loop::Current() {
    if (!current) {
        static Loop* const standIn = new Loop;
        current = standIn;
    }
    return *current;
}

void Loop::SweepCoroutines() { Coroutine::StopAll(true); }

double Loop::RealTime() const { return options_.virtualClock ? unscaledTime_ : MachineSeconds() - began_; }

std::int64_t Loop::UnixMilliseconds() const {
    if (!options_.startDate) return MachineDate();
    // Without the rounding, 0.9999999999 s would be cut to 999 ms; with it they are 1000.
    return *options_.startDate + static_cast<std::int64_t>((RealTime() + kRounding) * 1000);
}

void Loop::SetTimeScale(float scale) { timeScale_ = std::clamp(scale, 0.0f, 10.0f); }

void Loop::BeginFrame() {
    // After a hitch of 2 s at scale 0.5, unscaled time gains 2 s and game time 1/6 s. A Skip on
    // the virtual clock is cut for game time in the same way.
    const double passed =
        options_.virtualClock ? kVirtualFrame + std::exchange(skipped_, 0) : RealTime() - unscaledTime_;
    const double scaled = std::min(passed, kLongestScaledFrame) * timeScale_;
    ++frame_;
    unscaledTime_ += passed;
    time_ += scaled;
    unscaledDeltaTime_ = static_cast<float>(passed);
    deltaTime_ = static_cast<float>(scaled);
}

void Loop::Poll() {
    for (;;) {
        Guarded("the network", [this] { onPoll.Raise(); });
        Resume(waitingForOutside_);
        // On the virtual clock the frame stays here, its time standing still, until nothing is
        // Busy and the outside list is empty; the real clock polls once.
        if (!options_.virtualClock || (Busy::count_ == 0 && waitingForOutside_.empty())) return;
        Nap();
    }
}

void Loop::ResumeWaiting() {
    if (!posted_.empty()) {
        // Taken out first, so an action posted by one of these runs in the next frame.
        for (const auto& action : std::exchange(posted_, {})) Guarded("a posted action", action);
    }
    Resume(waiting_);
}

void Loop::Post(util::Delegate<void()> action) { posted_.push_back(std::move(action)); }

void Loop::Add(Coroutine& coroutine, Wait wait) {
    const double due = wait.seconds + (wait.kind == Wait::Kind::Seconds ? Time() : RealTime()) - kRounding;
    const std::int64_t firstFrame = frame_ + wait.frames;
    auto& list = wait.kind == Wait::Kind::Outside ? waitingForOutside_ : waiting_;
    list.push_back({coroutine, std::move(wait), firstFrame, due});
}

bool Loop::IsOver(const Waiting& waiting) const {
    if (frame_ < waiting.firstFrame) return false;
    switch (waiting.wait.kind) {
        case Wait::Kind::Frames: return true;
        case Wait::Kind::Seconds: return Time() >= waiting.due;
        case Wait::Kind::RealSeconds: return RealTime() >= waiting.due;
        case Wait::Kind::Until:
        case Wait::Kind::Outside: break;
    }
    const util::Delegate<bool()> condition = waiting.wait.condition;  // the list may move while it runs
    return condition();
}

// In the order in which they began to wait. Those that begin meanwhile join at the end and are not looked at.
void Loop::Resume(std::vector<Waiting>& list) {
    // By index and with the count fixed, for a resumed coroutine may add to this list and move it.
    for (std::size_t i = 0, count = list.size(); i < count; ++i) {
        const Weak<Coroutine> coroutine = list[i].coroutine;
        if (!coroutine) continue;
        std::exception_ptr error;
        try {
            if (!IsOver(list[i])) continue;
        } catch (...) { error = std::current_exception(); }
        // Cleared before resuming, since the coroutine may wait again under a new entry. What the
        // condition threw is passed on and comes out of its co_await.
        list[i].coroutine = nullptr;
        if (coroutine) coroutine->Resume(error);
    }
    std::erase_if(list, [](const Waiting& waiting) { return !waiting.coroutine; });
}

void Loop::RunFrame() {
    if (!options_.virtualClock) Nap();
    BeginFrame();
    Poll();
    ResumeWaiting();
}

void Loop::RunFor(double seconds) {
    RunUntil([] { return false; }, seconds);
}

bool Loop::RunUntil(util::FunctionRef<bool()> condition, double withinSeconds) {
    // RunFor(1) from 0 on the virtual clock makes 60 frames: their sum may fall short of 1, but
    // not of 1 - 1e-6.
    const double end = RealTime() + withinSeconds - kRounding;
    while (!condition()) {
        if (RealTime() >= end) return false;
        RunFrame();
    }
    return true;
}

void Guarded(std::string_view where, util::FunctionRef<void()> action) {
    try {
        action();
    } catch (...) { ReportException(std::current_exception(), where); }
}

void ReportException(const std::exception_ptr& error, std::string_view where) {
    if (IsCancellation(error)) return;
    const std::string text = fmt::format("Exception in {}: {}", where, MessageOf(error));
    util::LogError(text);
    Loop::Current().onException.Raise(text);
}

}  // namespace async
