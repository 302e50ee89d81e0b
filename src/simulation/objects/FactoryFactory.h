#pragma once

#include <memory>
#include <vector>

#include "simulation/objects/ProcessList.h"
#include "simulation/objects/RootObject.h"
#include "simulation/space/Places.h"
#include "util/Ref.h"
#include "util/SizedList.h"

namespace simulation {

// All objects of one class that a match ever made. A destroyed one can be handed out again after the next flush; the
// one constructed last comes first.
class Pool {
public:
    Pool(const SimClass& info, Simulation& sim, bool isLocal) : info_(info), sim_(sim), isLocal_(isLocal) {}
    ~Pool();
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    const SimClass& Info() const { return info_; }
    RootObject& Take();
    void HandOut(RootObject& object);  // now that it lives
    void Flush();
    void Reclaim(RootObject& object);  // it is free no longer
    // In construction order after a flush, then in the order of being handed out. Holds the destroyed until the next
    // flush.
    const std::vector<RootObject*>& Up() const { return up_; }
    const std::vector<RootObject*>& All() const { return all_; }

    // Lists that receive every object handed out from now on.
    std::vector<SizedList<Handle<RootObject>>*> sampleCreatedTo;

    Places places{all_};

private:
    static constexpr int kChunk = 64;
    const SimClass& info_;
    Simulation& sim_;
    bool isLocal_;
    std::vector<void*> chunks_;
    std::vector<RootObject*> all_;
    std::vector<RootObject*> free_;
    std::vector<RootObject*> up_;
};

// Walks a list up to the count that it began with and leaves out the destroyed. The list may grow meanwhile.
template <class T>
class Living {
public:
    Living(const std::vector<RootObject*>& objects, Ref<Counted> owner = nullptr)
        : objects_(&objects), owner_(std::move(owner)) {}

    struct End {};
    class Iterator {
    public:
        Iterator(const std::vector<RootObject*>& objects) : objects_(objects), count_(objects.size()) {
            SkipDestroyed();
        }
        T& operator*() const { return *static_cast<T*>(objects_[at_]); }
        Iterator& operator++() {
            ++at_;
            SkipDestroyed();
            return *this;
        }
        bool operator==(End) const { return at_ >= count_; }

    private:
        void SkipDestroyed() {
            while (at_ < count_ && objects_[at_]->IsDestroyed()) ++at_;
        }
        const std::vector<RootObject*>& objects_;
        std::size_t count_, at_ = 0;
    };
    Iterator begin() const { return Iterator(*objects_); }
    End end() const { return {}; }

private:
    const std::vector<RootObject*>* objects_;
    Ref<Counted> owner_;
};

// Makes and finds every object of a match. What exists on this peer only has pools and a process list of its own:
// otherwise a preview would change which object, and which place, a later shared one gets.
class FactoryFactory {
public:
    explicit FactoryFactory(Simulation& sim);
    ~FactoryFactory();

    template <class T>
    T& Create(RootObject* owner = nullptr) {
        return static_cast<T&>(Create(T::info, owner));
    }
    RootObject& Create(const SimClass& info, RootObject* owner);
    // On a new entity that belongs to nobody (Entity.h). Null when what runs the definition is no B.
    template <class B>
    B* CreateEntityWithBehavior(Model& definition);
    template <class B>
    B& CreateEntityWithBehavior();

    // Live objects of T and every class below it, as they stood when this was first asked in a tick. What is made later
    // comes next tick; what has died since is left out.
    template <class T>
    Living<T> Get() {
        const Ref<EnumerableSequence> collection = Collect(T::info);
        return Living<T>(collection->objects, collection);
    }
    // As things stand now.
    int Count(const SimClass& info) const;
    template <class T>
    int GetCount() const {
        return Count(T::info);
    }
    template <class T>
    bool Any() const {
        return Count(T::info) > 0;
    }
    // For questions that one peer alone may ask: they leave no trace in what the tick remembers.
    template <class T, class Callback>
    void ForEachLive(Callback&& callback) const {
        ForEachFactory(T::info, [&](const Pool& pool) {
            for (T& object : Living<T>(pool.Up())) callback(object);
        });
    }
    // Of exactly this class, as things stand now.
    template <class T>
    Living<T> GetUncast() const {
        return Living<T>(PoolOf(T::info, false).Up());
    }
    template <class T>
    bool AnyUncast() const {
        const Living<T> living = GetUncast<T>();
        return living.begin() != living.end();
    }
    // Those that have ended, and are not yet free to be somebody else.
    template <class T>
    std::vector<const RootObject*> GetUncastCached() const {
        std::vector<const RootObject*> ended;
        for (const RootObject* object : GetRaw<T>())
            if (object->IsDestroyed()) ended.push_back(object);
        return ended;
    }
    // With the destroyed ones.
    template <class T>
    const std::vector<RootObject*>& GetRaw() const {
        return PoolOf(T::info, false).Up();
    }
    template <class T>
    Places& GetPlaces() {
        return PoolOf(T::info, false).places;
    }
    template <class T>
    T* GetWithId(int id) const {
        for (T& object : GetUncast<T>())
            if (object.Id == id) return &object;
        return nullptr;
    }
    // Objects that this peer alone has.
    template <class T>
    Living<T> GetLocal() const {
        return Living<T>(PoolOf(T::info, true).Up());
    }

    // Puts each new object of exactly this class into the list until EndSampleCreated; the second form the present ones
    // first.
    template <class T>
    void SampleCreated(SizedList<Handle<RootObject>>& list) {
        PoolOf(T::info, false).sampleCreatedTo.push_back(&list);
    }
    template <class T>
    void SampleCreatedAll(SizedList<Handle<RootObject>>& list) {
        SampleCreatedAll(T::info, list);
    }
    template <class T>
    void EndSampleCreated(SizedList<Handle<RootObject>>& list) {
        EndSampleCreated(T::info, list);
    }

    void Process();  // once a tick: a flush every 60th time
    void Flush();
    void ClearCache() { ++cacheAge_; }  // after changes from outside the tick

    ProcessList& ProcessListOf(const RootObject& object) { return object.IsLocal() ? localProcess : process; }
    ProcessList process;
    ProcessList localProcess;

    // The shared pools, in the order of their first objects: all, or those of a class and of the classes below it.
    const std::vector<Pool*>& Pools() const { return factories_; }
    template <class Callback>
    void ForEachFactory(const SimClass& info, Callback&& callback) const {
        for (const Pool* pool : factories_)
            if (info.Covers(pool->Info().Number())) callback(*pool);
    }

private:
    struct EnumerableSequence final : Counted {
        std::vector<RootObject*> objects;
        int tick = -1;
        int cacheAge = -1;
    };
    Pool& PoolOf(const SimClass& info, bool isLocal) const;
    Ref<EnumerableSequence> Collect(const SimClass& info);

    void SampleCreatedAll(const SimClass& info, SizedList<Handle<RootObject>>& list);
    void EndSampleCreated(const SimClass& info, SizedList<Handle<RootObject>>& list);

    Simulation& sim_;
    mutable std::vector<std::unique_ptr<Pool>> shared_;  // by class number; a question may come before the first object
    mutable std::vector<std::unique_ptr<Pool>> local_;
    std::vector<Pool*> factories_;  // in which their first objects were made
    std::vector<Pool*> localFactories_;
    std::vector<Ref<EnumerableSequence>> getCache_;  // by class number
    int cacheAge_ = 0;
    int elapsedSinceFlush_ = 0;
};

template <class T>
T& RootObject::CreateDependant() {
    return Factory().template Create<T>(this);
}

}  // namespace simulation
