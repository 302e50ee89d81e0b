/*
 * Each Living takes a slot in one global table; a handle names the slot and a life, and is empty
 * once the slot's life has moved on. Connections and coroutines sit in Ties, made on first need.
 * Listen goes through IsListening and Keep, after ForgetEarlier for some handlers of control
 * events. Die empties the handles, drops the connections, then stops hosted coroutines before
 * owned ones.
 */
#include "async/Living.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "async/Loop.h"
#include "async/Task.h"
#include "util/Log.h"

namespace async {
namespace {

// The table is plain memory that is never freed, so statics may hold handles and may be Living themselves.
std::uint32_t slotCount = 1, firstFree = 0;

// Ended coroutines are swept out when the vector is full: with 5 of 8 ended, the new one needs no
// allocation.
void Remember(std::vector<Weak<Coroutine>>& coroutines, Coroutine& coroutine) {
    if (coroutines.size() == coroutines.capacity()) std::erase(coroutines, nullptr);
    coroutines.push_back(coroutine);
}

// Tells one lambda from another, whatever they have captured.
struct CodeOf : util::Closure {
    static const void* Find(const util::Closure& closure) { return closure.*&CodeOf::kind_; }
};

// By value, since unwinding runs destructors that may change the object's own list or end a
// coroutine further on.
void StopAll(std::vector<Weak<Coroutine>> coroutines) {
    for (const Weak<Coroutine>& coroutine : coroutines) {
        if (coroutine) coroutine->Stop();
    }
}

}  // namespace

constinit WeakLiving::Slot WeakLiving::noSlots_{};
constinit WeakLiving::Slot* WeakLiving::slots_ = &noSlots_;

void WeakLiving::ThrowGone() { throw Gone(); }

WeakLiving WeakLiving::Occupy(Living* living) {
    // The first growth goes from 1 slot to 1024 and chains 1 to 1023, whose nextFree of 0 ends the
    // list. Handles hold numbers, not addresses, so they survive the move.
    if (firstFree == 0) {
        const std::uint32_t count = std::max(slotCount * 2, 1024u);
        Slot* grown = new Slot[count]{};
        std::copy_n(slots_, slotCount, grown);
        if (slots_ != &noSlots_) delete[] slots_;
        for (std::uint32_t i = slotCount; i + 1 < count; ++i) grown[i].nextFree = i + 1;
        firstFree = slotCount;
        slots_ = grown;
        slotCount = count;
    }
    WeakLiving handle;
    Slot& slot = slots_[handle.slot_ = firstFree];
    firstFree = slot.nextFree;
    slot.living = living;
    handle.life_ = slot.life;
    return handle;
}

void WeakLiving::Vacate() const {
    // Handles to slot 5 in life 0 turn empty as its life becomes 1. Vacating twice would put the
    // slot into the free list twice, hence the check in Die.
    slots_[slot_] = {nullptr, life_ + 1, firstFree};
    firstFree = slot_;
}

struct Living::Ties {
    struct Heard {
        util::Connection connection;
        std::int64_t sinceFrame;
    };
    std::vector<Heard> connections;
    std::vector<Weak<Coroutine>> owned;   // its own methods
    std::vector<Weak<Coroutine>> hosted;  // started on it
};

Living::~Living() { Die(); }

void Living::Die() {
    if (!IsAlive()) return;
    // First, so that destructors run below find this gone, and Listen and StartRoutine add
    // nothing.
    self_.Vacate();
    const std::unique_ptr<Ties> ties(std::exchange(ties_, nullptr));
    if (!ties) return;
    ties->connections.clear();
    StopAll(std::move(ties->hosted));
    StopAll(std::move(ties->owned));
}

Living::Ties& Living::TiesOfItsOwn() {
    if (!ties_) ties_ = new Ties;
    return *ties_;
}

bool Living::IsListening(const util::EventBase& event, const util::Closure& handler) const {
    return ties_ && std::ranges::any_of(ties_->connections, [&](const Ties::Heard& heard) {
               const util::Closure* own = heard.connection.IsTo(event) ? heard.connection.Handler() : nullptr;
               return own && *own == handler;
           });
}

void Living::Keep(util::Connection connection) {
    std::vector<Ties::Heard>& connections = TiesOfItsOwn().connections;
    std::erase_if(connections, [](const Ties::Heard& heard) { return !heard.connection.Handler(); });
    connections.push_back({std::move(connection), FrameCount()});
}

void Living::Disconnect(const util::EventBase& event, const util::Closure* handler) {
    if (!ties_) return;
    std::erase_if(ties_->connections, [&](const Ties::Heard& heard) {
        const util::Closure* own = heard.connection.Handler();
        return heard.connection.IsTo(event) && (!handler || !own || *own == *handler);
    });
}

void Living::ForgetEarlier(const util::EventBase& event, const util::Closure& handler) {
    if (!ties_) return;
    // When a loop adds three lambdas in frame 40, the first call removes those of frame 10, and
    // the next two spare what frame 40 has added.
    std::erase_if(ties_->connections, [&](const Ties::Heard& heard) {
        const util::Closure* own = heard.connection.IsTo(event) ? heard.connection.Handler() : nullptr;
        return own && CodeOf::Find(*own) == CodeOf::Find(handler) && heard.sinceFrame < FrameCount();
    });
}

void Living::ThrowForeign() {
    throw std::logic_error("it listens with the method of another class: write a lambda that calls it");
}

void Living::Own(Coroutine& coroutine) { Remember(TiesOfItsOwn().owned, coroutine); }

RoutineHandle Living::StartRoutine(Routine routine) {
    Coroutine* coroutine = routine.Release();
    if (!coroutine) return {};
    if (!IsAlive() || !CanHostRoutines()) {
        util::LogWarning("A routine was not started: its host is inactive or gone");
        coroutine->Stop();
        return {};
    }
    // Before the first step, for that may already stop the routines or end this host.
    Remember(TiesOfItsOwn().hosted, *coroutine);
    return coroutine->StartAlone();
}

void Living::StopAllRoutines() {
    if (ties_) StopAll(std::move(ties_->hosted));
}

}  // namespace async
