#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "async/Task.h"
#include "util/Event.h"
#include "util/FunctionRef.h"

namespace async {

// The clocks, and whatever waits for a later frame. The program has one; so has a test, for all of its peers:
//
//     async::Loop loop({.virtualClock = true});
//     const auto profile = loop.Await(service.Load());
//
// The latest one made is the current one. Without any, there is one on the real clock.
class Loop {
public:
    struct Options {
        // Every frame is 1/60 s, however long it takes, and none begins while something is Busy.
        bool virtualClock = false;
        std::optional<std::int64_t> startDate;  // milliseconds since 1970; the machine's if absent
    };

    Loop() : Loop(Options{}) {}
    explicit Loop(Options options);
    ~Loop();  // unwinds every coroutine that still waits
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;
    static Loop& Current();

    // The steps of a frame, between which the engine has its own.
    void BeginFrame();
    void Poll();
    void ResumeWaiting();

    // For tests and tools. On the real clock these sleep a little between frames.
    void RunFrame();
    void RunFor(double seconds);
    bool RunUntil(util::FunctionRef<bool()> condition, double withinSeconds = 30);
    template <class T>
    T Await(const Task<T>& task, double withinSeconds = 30) {
        if (!RunUntil([&] { return !task.IsPending(); }, withinSeconds)) throw std::runtime_error("a task never ended");
        return task.Result();
    }

    // Runs it with the coroutines of the next frame.
    void Post(util::Delegate<void()> action);

    // Unwinds the coroutines that belong to nobody: at a restart, those that would wait for ever.
    static void SweepCoroutines();

    // Held while the outside works for us: a request, a load on another thread. Its end must be found in `onPoll`, and
    // any time-out measured on the machine's clock, for the virtual one stands still.
    class Busy {
    public:
        Busy() { ++count_; }
        Busy(const Busy&) : Busy() {}
        Busy& operator=(const Busy&) = default;
        ~Busy() { --count_; }

    private:
        friend class Loop;
        static inline int count_ = 0;
    };

    // Sockets and transfers are looked after here, at least once a frame.
    util::Event<> onPoll;
    // An exception reached the frame or ended a started routine. It has been logged, with this text.
    util::Event<std::string_view> onException;

    bool HasVirtualClock() const { return options_.virtualClock; }

    // Seconds. Scaled and unscaled time stand still within a frame; real time does only on the virtual clock.
    double Time() const { return time_; }
    float DeltaTime() const { return deltaTime_; }
    double UnscaledTime() const { return unscaledTime_; }
    float UnscaledDeltaTime() const { return unscaledDeltaTime_; }
    double RealTime() const;
    std::int64_t FrameCount() const { return frame_; }
    std::int64_t UnixMilliseconds() const;  // the calendar, which the user may set back
    float TimeScale() const { return timeScale_; }
    void SetTimeScale(float scale);  // 0 to 10; counts from the next frame on

    // For tests on the virtual clock: the next frame is that much longer.
    void Skip(double seconds) { skipped_ += seconds; }

private:
    friend class Coroutine;
    struct Waiting {
        Weak<Coroutine> coroutine;
        Wait wait;
        std::int64_t firstFrame;
        double due;
    };

    void Add(Coroutine& coroutine, Wait wait);
    bool IsOver(const Waiting& waiting) const;
    void Resume(std::vector<Waiting>& list);

    Options options_;
    Loop* former_;
    double began_;
    double time_ = 0, unscaledTime_ = 0, skipped_ = 0;
    float deltaTime_ = 0, unscaledDeltaTime_ = 0, timeScale_ = 1;
    std::int64_t frame_ = 0;
    std::vector<Waiting> waiting_, waitingForOutside_;
    std::vector<util::Delegate<void()>> posted_;
};

// The clocks of the current loop.
inline double Time() { return Loop::Current().Time(); }
inline float DeltaTime() { return Loop::Current().DeltaTime(); }
inline double UnscaledTime() { return Loop::Current().UnscaledTime(); }
inline float UnscaledDeltaTime() { return Loop::Current().UnscaledDeltaTime(); }
inline double RealTime() { return Loop::Current().RealTime(); }
inline std::int64_t FrameCount() { return Loop::Current().FrameCount(); }
inline std::int64_t UnixMilliseconds() { return Loop::Current().UnixMilliseconds(); }

// Logs what nobody caught and raises `onException`. A cancellation is no fault and passes in silence.
void ReportException(const std::exception_ptr& error, std::string_view where);
void Guarded(std::string_view where, util::FunctionRef<void()> action);  // reports what it throws

}  // namespace async
