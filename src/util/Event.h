#pragma once

#include <cstdint>

#include "util/Blocks.h"
#include "util/Delegate.h"
#include "util/Ref.h"

namespace util {

// The handlers of one event, in the order they were added.
class HandlerList final : public Counted, public InBlocks {
public:
    std::uint32_t Add(Closure handler);
    bool Remove(const Closure& handler);
    void Silence(std::uint32_t id);
    const Closure* Find(std::uint32_t id) const;  // null once it was removed
    void Clear();
    void AddAll(const HandlerList& other);
    int Count() const { return count_; }

    // One raise: the handlers that were there when it began, whatever is added or removed on the way.
    class Walk {
    public:
        explicit Walk(HandlerList& handlers);
        ~Walk();
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;
        const Closure* Next();

    private:
        Ref<HandlerList> handlers_;  // a handler may destroy the event
        std::uint32_t began_;
        std::uint32_t next_ = 0, end_;
    };

private:
    static constexpr std::uint32_t kNever = 0xffffffffu;
    struct Entry {
        Closure handler;
        std::uint32_t id;
        std::uint32_t removedAt = kNever;
    };

    void Remove(Entry& entry);
    void Sweep();

    BlockVector<Entry> entries_;
    int count_ = 0;            // of the entries that were not removed
    int raises_ = 0;           // open ones; while there is one, removed entries stay in their place
    std::uint32_t clock_ = 0;  // orders raises and removals among each other
    std::uint32_t lastId_ = 0;
};

class EventBase;

// Takes its handler out of the event when it is dropped, and at once: not even a raise that is under way calls it
// again, for the owner may be gone.
class [[nodiscard("the handler goes with its connection: a component writes Listen(EVENT, HANDLER)")]] Connection {
public:
    Connection() = default;
    Connection(Connection&&) = default;
    Connection& operator=(Connection&& other) noexcept;
    ~Connection() { Disconnect(); }
    void Disconnect();
    explicit operator bool() const { return bool(handlers_); }

    bool IsTo(const EventBase& event) const;
    // Null when the event has dropped it or is gone.
    const Closure* Handler() const { return handlers_ ? handlers_->Find(id_) : nullptr; }

private:
    friend class EventBase;
    Connection(Ref<HandlerList> handlers, std::uint32_t id) : handlers_(std::move(handlers)), id_(id) {}

    Ref<HandlerList> handlers_;
    std::uint32_t id_ = 0;
};

class EventBase {
public:
    EventBase() = default;
    EventBase(const EventBase& other) { *this = other; }
    EventBase(EventBase&&) = default;
    EventBase& operator=(const EventBase& other);  // the same handlers, without their connections; keeps its storage
    EventBase& operator=(EventBase&& other) noexcept;
    ~EventBase() { Clear(); }

    void Clear() {
        if (handlers_) handlers_->Clear();
    }
    int Count() const { return handlers_ ? handlers_->Count() : 0; }
    bool IsEmpty() const { return Count() == 0; }

protected:
    friend class Connection;
    HandlerList& Handlers();
    Connection Connect(Closure handler);

    Ref<HandlerList> handlers_;
};

// An event calls its handlers in the order they were added. Adding or removing one while the event is raised counts
// from the next raise on: a removed handler may still be called once. The same handler may be added twice. Raising
// allocates nothing.
//
//     tower.onSold.Add<&Shop::OnTowerSold>(this);      ...      tower.onSold.Remove<&Shop::OnTowerSold>(this);
//     connection = tower.onSold.Connect([this](float worth) { ... });  // until `connection` is dropped
template <class... Args>
class Event : public EventBase {
public:
    using Handler = Delegate<void(Args...)>;

    void Add(Handler handler) { Handlers().Add(std::move(handler)); }
    template <auto Method, class Object>
    void Add(Object* object) {
        Add(Bind<Method>(object));
    }

    // The first equal one.
    bool Remove(const Handler& handler) { return handlers_ && handlers_->Remove(handler); }
    template <auto Method, class Object>
    bool Remove(Object* object) {
        return Remove(Bind<Method>(object));
    }

    Connection Connect(Handler handler) { return EventBase::Connect(std::move(handler)); }
    template <auto Method, class Object>
    Connection Connect(Object* object) {
        return Connect(Bind<Method>(object));
    }

    void Raise(Args... args) const {
        if (IsEmpty()) return;
        HandlerList::Walk walk(*handlers_);
        while (const Closure* next = walk.Next()) {
            const Handler handler = Handler::From(*next);  // the list may move while it runs
            handler(args...);
        }
    }
};

}  // namespace util
