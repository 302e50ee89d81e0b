#pragma once

#include <cassert>
#include <vector>

#include "models/core/Values.h"
#include "simulation/objects/SimClass.h"
#include "util/Event.h"

namespace simulation {

class Entity;
class FactoryFactory;
class Simulation;

// Pools never give memory back, so by itself no sanitizer sees a pointer that outlives its object. In that build a free
// object is poisoned, all but what a Handle reads.
#if defined(__SANITIZE_ADDRESS__)
inline constexpr bool kFindsStalePointers = true;
#elif defined(__has_feature)
inline constexpr bool kFindsStalePointers = __has_feature(address_sanitizer);
#else
inline constexpr bool kFindsStalePointers = false;
#endif

// An object of a match that may die and come back as somebody else: a pointer with the id of the life that was meant.
// Whoever keeps a reference from one tick to the next keeps one of these.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) : object_(object), id_(object ? object->Id : 0) {}
    Handle(T& object, int id) : object_(&object), id_(id) {}  // of a life that may be over

    T* Get() const { return object_ && object_->LivesAs(id_) ? object_ : nullptr; }
    // The same life, perhaps over: readable until the next flush.
    T* Raw() const { return object_ && object_->Id == id_ ? object_ : nullptr; }
    int Id() const { return id_; }
    bool WasSet() const { return object_; }
    explicit operator bool() const { return Get(); }
    T* operator->() const {
        assert(Raw());
        return object_;
    }
    friend bool operator==(const Handle&, const Handle&) = default;

private:
    T* object_ = nullptr;
    int id_ = 0;
};

// What dies with an object, in the order it was added. Walks go by index up to the count they began with; while one is
// open, removed places stay empty.
class Dependants {
public:
    struct Entry {
        RootObject* object;
        int id;                // of the life that was added
        std::uint16_t number;  // its class
        bool isBehavior;       // one of the behaviours of an entity
    };

    Dependants() = default;
    Dependants(const Dependants&) = delete;
    // A new life begins with none.
    Dependants& operator=(const Dependants&) {
        Clear();
        return *this;
    }
    ~Dependants() { ReturnBlock(entries_, capacity_ * sizeof(Entry)); }

    int Count() const { return count_; }
    const Entry& operator[](int i) const { return entries_[i]; }
    RootObject* Alive(int i) const;
    void Add(RootObject& object, bool isBehavior);
    void Remove(const RootObject& object);
    void Clear() { count_ = 0; }

    class Walk {
    public:
        explicit Walk(Dependants& list) : list_(list) { ++list_.walks_; }
        ~Walk() {
            if (--list_.walks_ == 0 && list_.hasGaps_) list_.CloseGaps();
        }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

    private:
        Dependants& list_;
    };

private:
    void CloseGaps();
    Entry* entries_ = nullptr;
    std::uint32_t count_ = 0;
    std::uint32_t capacity_ : 24 = 0;
    std::uint32_t hasGaps_ : 1 = 0;
    std::uint32_t walks_ : 7 = 0;
};

// Everything that exists inside a match. Objects come from the pool of their class (FactoryFactory), are never freed
// while the match lasts, and begin every life as their class declares them: give each field an initialiser, write no
// resets.
class RootObject {
public:
    using Base = RootObject;
    using RunModel = void;
    static SimClass info;

    using ProcessDelegate = Delegate<void(int)>;
    using DestroiedEventHandler = Delegate<void(RootObject&)>;

    int Id = -1;  // new in every life

    const SimClass& Class() const { return SimClass::Numbered(classNumber_); }
    std::uint32_t ClassNumber() const { return classNumber_; }
    template <class T>
    bool Is() const {
        return T::info.Covers(classNumber_);
    }
    // A const method is a question, which one peer alone may ask: it gets a match in which it can neither draw a number
    // nor make an object.
    Simulation& Sim() { return *sim_; }
    const Simulation& Sim() const { return *sim_; }
    FactoryFactory& Factory();
    const FactoryFactory& Factory() const;

    bool IsDestroyed() const {
        if constexpr (kFindsStalePointers) assert(!isFree_ && "a plain pointer has outlived a flush: keep a Handle");
        return isDestroyed_;
    }
    bool LivesAs(int id) const { return Id == id && !isDestroyed_; }
    bool IsLocal() const { return isLocal_; }     // exists on this peer only
    int PoolPlace() const { return poolPlace_; }  // of the instance, not of this life
    bool IsPaused() const { return isPaused_ || pauseCount_ > 0; }
    void SetPaused(bool paused);

    // Dies, and its dependants before it. Safe to repeat.
    void Destroy();

    void AddDependant(RootObject& dependant);  // which ends at once when this has ended already
    void RemoveDependant(const RootObject& dependant) { dependants_.Remove(dependant); }
    template <class T>
    T& CreateDependant();

    // Called when this life ends. The list begins every life empty.
    Event<RootObject&>& OnDestroyEvent();

    // A step beside the one that the class declares, for as long as the owner wants it. First runs next tick.
    void AddProcess(ProcessDelegate step);
    void RemoveProcess(const ProcessDelegate& step);

    void State(MatchState& state);

protected:
    RootObject() = default;
    RootObject(const RootObject&) = delete;
    RootObject& operator=(const RootObject& pristine);
    virtual ~RootObject();

private:
    friend class FactoryFactory;
    friend class Pool;
    friend class ProcessList;
    friend class PauseHold;
    struct Extras;  // what few objects have
    bool MayRun() const { return !isDestroyed_ && !IsPaused(); }
    void RunExtraSteps(int elapsed);
    bool HasExtraSteps() const;
    void ChangePauseCount(int by);

    int poolPlace_ = 0;
    Simulation* sim_ = nullptr;
    std::uint16_t classNumber_ = 0;
    bool isDestroyed_ = true;
    bool isPaused_ = true;
    bool isLocal_ = false;
    bool isFree_ = false;  // in its pool, to be somebody else
    int pauseCount_ = 0;
    int processPlace_ = -1;  // in the process list; kept from life to life until the list is compacted
    Dependants dependants_;
    Extras* extras_ = nullptr;

    friend class Entity;
};

// How a definition that is made during the match refers to a live object, and what that is now: null once its life is
// over.
inline models::LiveRef Refer(RootObject& object) { return {&object, object.Id}; }
template <class T>
T* Live(const models::LiveRef& reference) {
    auto* object = static_cast<RootObject*>(reference.object);
    return object && object->LivesAs(reference.id) ? static_cast<T*>(object) : nullptr;
}

// Null-safe: the object as a T, if it is one.
template <class T>
T* As(RootObject* object) {
    return object && object->Is<T>() ? static_cast<T*>(object) : nullptr;
}

inline RootObject* Dependants::Alive(int i) const {
    const Entry& entry = entries_[i];
    return entry.object && entry.object->LivesAs(entry.id) ? entry.object : nullptr;
}

// Pauses an object until it is dropped, and undoes exactly its own share, also when that life is over. Objects of a
// match are never dropped: one that holds a pause releases it in OnDestroy.
class PauseHold {
public:
    PauseHold() = default;
    explicit PauseHold(RootObject& object) : object_(&object) { object.ChangePauseCount(1); }
    PauseHold(PauseHold&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    PauseHold& operator=(PauseHold&& other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    // A holder's new life holds nothing.
    PauseHold& operator=(const PauseHold&) {
        assert(!object_ && "a pause has outlived its holder");
        Release();
        return *this;
    }
    PauseHold(const PauseHold&) = delete;
    ~PauseHold() { Release(); }
    void Release() {
        if (RootObject* object = object_.Get()) object->ChangePauseCount(-1);
        object_ = nullptr;
    }
    explicit operator bool() const { return object_.WasSet(); }

private:
    Handle<RootObject> object_;
};

// Several of them, let go together.
class PauseHolds {
public:
    PauseHolds() = default;
    PauseHolds(const PauseHolds&) = delete;
    PauseHolds& operator=(const PauseHolds&) {
        const PauseHold none;
        for (PauseHold& hold : holds_) hold = none;
        Release();
        return *this;
    }
    void Add(RootObject& object) { holds_.emplace_back(object); }
    void Release() { holds_.clear(); }

private:
    std::vector<PauseHold> holds_;
};

}  // namespace simulation
