#include "util/Event.h"

#include <algorithm>
#include <cassert>

namespace util {

std::uint32_t HandlerList::Add(Closure handler) {
    assert(handler);
    entries_.push_back({std::move(handler), ++lastId_});
    ++count_;
    return lastId_;
}

bool HandlerList::Remove(const Closure& handler) {
    for (Entry& entry : entries_) {
        if (entry.removedAt == kNever && entry.handler == handler) {
            Remove(entry);
            return true;
        }
    }
    return false;
}

void HandlerList::Remove(Entry& entry) {
    --count_;
    if (raises_) {
        entry.removedAt = ++clock_;
        return;
    }
    // What the handler kept alive dies last: it may come back here.
    const Closure dropped = std::move(entry.handler);
    entries_.erase(entries_.begin() + (&entry - entries_.data()));
}

void HandlerList::Silence(std::uint32_t id) {
    const auto entry = std::lower_bound(entries_.begin(), entries_.end(), id,
                                        [](const Entry& entry, std::uint32_t id) { return entry.id < id; });
    if (entry == entries_.end() || entry->id != id) return;
    if (entry->removedAt == kNever) Remove(*entry);
    if (raises_) entry->removedAt = 0;
}

const Closure* HandlerList::Find(std::uint32_t id) const {
    const auto entry = std::ranges::lower_bound(entries_, id, {}, &Entry::id);
    return entry != entries_.end() && entry->id == id && entry->removedAt == kNever ? &entry->handler : nullptr;
}

void HandlerList::Clear() {
    if (raises_) {
        for (Entry& entry : entries_) {
            if (entry.removedAt == kNever) Remove(entry);
        }
        return;
    }
    count_ = 0;
    const bool owns =
        std::any_of(entries_.begin(), entries_.end(), [](const Entry& entry) { return entry.handler.Owns(); });
    if (!owns) return entries_.clear();
    BlockVector<Entry> dropped;
    dropped.swap(entries_);
}

void HandlerList::AddAll(const HandlerList& other) {
    entries_.reserve(entries_.size() + other.count_);
    for (const Entry& entry : other.entries_) {
        if (entry.removedAt == kNever) Add(entry.handler);
    }
}

// Takes out what was removed while the event was raised.
void HandlerList::Sweep() {
    clock_ = 0;
    if (count_ == static_cast<int>(entries_.size())) return;
    BlockVector<Closure> dropped;
    std::size_t kept = 0;
    for (Entry& entry : entries_) {
        if (entry.removedAt != kNever) {
            if (entry.handler.Owns()) dropped.push_back(std::move(entry.handler));
        } else if (&entry != &entries_[kept++]) {
            entries_[kept - 1] = std::move(entry);
        }
    }
    entries_.erase(entries_.begin() + kept, entries_.end());
}

HandlerList::Walk::Walk(HandlerList& handlers)
    : handlers_(&handlers), began_(++handlers.clock_), end_(static_cast<std::uint32_t>(handlers.entries_.size())) {
    ++handlers.raises_;
}

HandlerList::Walk::~Walk() {
    if (--handlers_->raises_ == 0) handlers_->Sweep();
}

const Closure* HandlerList::Walk::Next() {
    while (next_ < end_) {
        const Entry& entry = handlers_->entries_[next_++];
        if (entry.removedAt > began_) return &entry.handler;
    }
    return nullptr;
}

Connection& Connection::operator=(Connection&& other) noexcept {
    if (this != &other) {
        Disconnect();
        handlers_ = std::move(other.handlers_);
        id_ = other.id_;
    }
    return *this;
}

void Connection::Disconnect() {
    const Ref<HandlerList> handlers = std::move(handlers_);
    if (handlers) handlers->Silence(id_);
}

bool Connection::IsTo(const EventBase& event) const { return handlers_ && handlers_ == event.handlers_; }

EventBase& EventBase::operator=(const EventBase& other) {
    if (this == &other) return *this;
    Clear();
    if (!other.IsEmpty()) Handlers().AddAll(*other.handlers_);
    return *this;
}

EventBase& EventBase::operator=(EventBase&& other) noexcept {
    if (this == &other) return *this;
    Clear();
    if (other.handlers_) handlers_ = std::move(other.handlers_);
    return *this;
}

HandlerList& EventBase::Handlers() {
    if (!handlers_) handlers_ = Ref(new HandlerList);
    return *handlers_;
}

Connection EventBase::Connect(Closure handler) {
    HandlerList& handlers = Handlers();
    const std::uint32_t id = handlers.Add(std::move(handler));
    return {Ref(&handlers), id};
}

}  // namespace util
