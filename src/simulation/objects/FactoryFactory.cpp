/*
 * Creates the match's objects from pools, one for each class and separately for shared and local
 * objects, and reuses their storage. Create takes an object from a pool, starts its life, gives it
 * an id and hands it out. A destroyed object stays among those that are up, only marked, until
 * Flush moves it to the free list; until then its storage is not given to another. Readers of the
 * pools therefore have to skip destroyed objects, and Collect shares one list of the living within
 * a tick.
 */
#include "simulation/objects/FactoryFactory.h"

#include <sanitizer/asan_interface.h>

#include "simulation/match/Simulation.h"
#include "util/Prefetch.h"

namespace simulation {

// ---- pools ----------------------------------------------------------------------------------------------------------

Pool::~Pool() {
    // All objects are destructed before any chunk is released. They were constructed in place, so
    // freeing the chunks alone would not run their destructors.
    for (RootObject* object : all_) info_.Does().destruct(*object);
    for (void* chunk : chunks_) ::operator delete(chunk, std::align_val_t(info_.Does().alignment));
}

RootObject& Pool::Take() {
    RootObject* object;
    if (!free_.empty()) {
        // A reused object is not constructed again; Create resets it through startLife. Its class,
        // locality and place in the pool stay valid from the first time.
        object = free_.back();
        free_.pop_back();
        if (!free_.empty()) Prefetch(free_.back(), info_.Does().size);  // untouched for a second or more
        Reclaim(*object);
    } else {
        const SimClass::Hooks& does = info_.Does();
        // Storage comes in chunks that never move, so pointers to objects stay good as the pool
        // grows. Once all_ holds exactly kChunk objects, place is 0 again and a second chunk is
        // begun.
        const std::size_t place = all_.size() % kChunk;
        if (place == 0) chunks_.push_back(::operator new(does.size * kChunk, std::align_val_t(does.alignment)));
        object = does.construct(static_cast<char*>(chunks_.back()) + does.size * place);
        object->sim_ = &sim_;
        object->classNumber_ = static_cast<std::uint16_t>(info_.Number());
        object->isLocal_ = isLocal_;
        object->poolPlace_ = static_cast<int>(all_.size());
        all_.push_back(object);
    }
    return *object;
}

void Pool::HandOut(RootObject& object) {
    up_.push_back(&object);
    for (SizedList<Handle<RootObject>>* sampler : sampleCreatedTo) sampler->Add(&object);
}

void Pool::Flush() {
    free_.clear();
    up_.clear();
    // Both lists are rebuilt in the order of all_, so after a flush the objects that are up no
    // longer stand in the order they were handed out.
    for (RootObject* object : all_) {
        (object->isDestroyed_ ? free_ : up_).push_back(object);
        if (!kFindsStalePointers || !object->isDestroyed_) continue;
        object->isFree_ = true;
        // The RootObject part stays readable, because isDestroyed_ and isFree_ are still read and
        // written on free objects. Only what the derived class adds is closed off.
        ASAN_POISON_MEMORY_REGION(object + 1, info_.Does().size - sizeof(RootObject));
    }
}

void Pool::Reclaim(RootObject& object) {
    object.isFree_ = false;
    ASAN_UNPOISON_MEMORY_REGION(&object, info_.Does().size);
}

// ---- the match's objects --------------------------------------------------------------------------------------------

FactoryFactory::FactoryFactory(Simulation& sim)
    : sim_(sim), shared_(SimClass::All().size()), local_(SimClass::All().size()), getCache_(SimClass::All().size()) {}

// An object may hold something of another one, a pause for instance. All let go before the first is gone.
FactoryFactory::~FactoryFactory() {
    // The first pass opens the storage of every object in every pool. Only then may the second
    // pass start, as startLife makes an object let go of others that may lie in any pool.
    for (const auto* pools : {&factories_, &localFactories_}) {
        for (Pool* pool : *pools) {
            for (RootObject* object : pool->All()) {
                pool->Reclaim(*object);
                object->isDestroyed_ = true;
            }
        }
    }
    for (const auto* pools : {&factories_, &localFactories_}) {
        for (const Pool* pool : *pools)
            for (RootObject* object : pool->All()) pool->Info().Does().startLife(*object);
    }
}

Pool& FactoryFactory::PoolOf(const SimClass& info, bool isLocal) const {
    std::unique_ptr<Pool>& pool = (isLocal ? local_ : shared_)[info.Number()];
    if (!pool) pool = std::make_unique<Pool>(info, sim_, isLocal);
    return *pool;
}

RootObject& FactoryFactory::Create(const SimClass& info, RootObject* owner) {
    const bool isLocal = sim_.useLocalIds > 0;
    Pool& pool = PoolOf(info, isLocal);
    // Has to be asked before Take adds the first object. A pool is listed once, when it gets that
    // object, so one that exists only because somebody samples it is not listed yet.
    if (pool.All().empty()) (isLocal ? localFactories_ : factories_).push_back(&pool);
    RootObject& object = pool.Take();
    info.Does().startLife(object);
    object.isDestroyed_ = false;
    // Local ids count down from the largest int and leave the shared sequence untouched. With
    // localIdNext at 5 the object gets 2147483642 and the counter goes to 6.
    object.Id = isLocal ? 2147483647 - sim_.localIdNext++ : sim_.idNext++;
    ProcessListOf(object).Join(object);
    if (owner) owner->AddDependant(object);
    // Comes last, so that whoever samples the pool receives an object that already has its id and
    // its owner.
    pool.HandOut(object);
    return object;
}

int FactoryFactory::Count(const SimClass& info) const {
    int count = 0;
    ForEachFactory(info, [&](const Pool& pool) {
        for (const RootObject* object : pool.Up()) count += !object->IsDestroyed();
    });
    return count;
}

Ref<FactoryFactory::EnumerableSequence> FactoryFactory::Collect(const SimClass& info) {
    Ref<EnumerableSequence>& collection = getCache_[info.Number()];
    // Valid for one tick and one cacheAge_. An object destroyed after the list was made can still
    // be in it, so callers have to check.
    if (collection && collection->tick == sim_.time.elapsed && collection->cacheAge == cacheAge_) return collection;
    // Somebody may still be walking the old one.
    if (!collection || collection->References() > 1) collection = Ref<EnumerableSequence>(new EnumerableSequence());
    collection->tick = sim_.time.elapsed;
    collection->cacheAge = cacheAge_;
    collection->objects.clear();
    ForEachFactory(info, [&](const Pool& pool) {
        for (RootObject* object : pool.Up())
            if (!object->IsDestroyed()) collection->objects.push_back(object);
    });
    return collection;
}

void FactoryFactory::SampleCreatedAll(const SimClass& info, SizedList<Handle<RootObject>>& list) {
    Pool& pool = PoolOf(info, false);
    // Objects already up go in first, then new ones follow as they are handed out. The pool keeps
    // a pointer to the list, so the list must outlive the sampling until EndSampleCreated. Local
    // objects are not sampled.
    for (RootObject* object : pool.Up()) list.Add(object);
    pool.sampleCreatedTo.push_back(&list);
}

void FactoryFactory::EndSampleCreated(const SimClass& info, SizedList<Handle<RootObject>>& list) {
    std::erase(PoolOf(info, false).sampleCreatedTo, &list);
}

void FactoryFactory::Process() {
    // The counter is 0 after a flush, so the 60th call after it flushes again.
    if (++elapsedSinceFlush_ > 59) Flush();
}

void FactoryFactory::Flush() {
    // The list of rules may still hold rules that ended in this tick. From here on their objects may be reused.
    sim_.ForgetEndedRules();
    // Destroyed objects leave the cached lists before the pools free them. Otherwise a list could
    // show an object that has since begun another life.
    for (const Ref<EnumerableSequence>& collection : getCache_) {
        if (collection)
            std::erase_if(collection->objects, [](const RootObject* object) { return object->isDestroyed_; });
    }
    for (Pool* pool : factories_) pool->Flush();
    for (Pool* pool : localFactories_) pool->Flush();
    elapsedSinceFlush_ = 0;
    sim_.ForgetUnusedResults();
}

}  // namespace simulation
