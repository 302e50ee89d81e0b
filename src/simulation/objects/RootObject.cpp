/*
 * Carries an object through its life: pausing, extra steps, dependants and its end. Changes that
 * decide whether it may run are passed on to its ProcessList, which keeps its own byte for that.
 * Dependants stores each object with the id of its life, so an entry doesn't mistake a reused
 * object for the one that was added.
 */
#include "simulation/objects/RootObject.h"

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"

namespace simulation {

SimClass RootObject::info("RootObject", nullptr, SimClass::Hooks{}, nullptr);

// Made on first use and kept from life to life; a new life only clears the two events.
struct RootObject::Extras {
    Event<RootObject&> onDestroy;
    Event<int> processInternal;
};

RootObject::~RootObject() { delete extras_; }

FactoryFactory& RootObject::Factory() { return sim_->factory; }
const FactoryFactory& RootObject::Factory() const { return sim_->factory; }

bool RootObject::HasExtraSteps() const { return extras_ && !extras_->processInternal.IsEmpty(); }

// A new life takes the start values, but keeps the class, the places in lists, and the storage of lists.
RootObject& RootObject::operator=(const RootObject&) {
    // Id, isDestroyed_ and processPlace_ are left as they are, and the argument isn't read.
    isPaused_ = false;
    pauseCount_ = 0;
    dependants_.Clear();
    if (extras_) {
        extras_->onDestroy.Clear();
        extras_->processInternal.Clear();
    }
    return *this;
}

void RootObject::SetPaused(bool paused) {
    // Independent of the count: SetPaused(false) with pauseCount_ at 1 leaves the object paused.
    isPaused_ = paused;
    sim_->factory.ProcessListOf(*this).Update(*this);
}

void RootObject::ChangePauseCount(int by) {
    // Destroy sets the count to 0, so a late -1 must not reach it.
    if (isDestroyed_) return;
    pauseCount_ += by;
    sim_->factory.ProcessListOf(*this).Update(*this);
}

void RootObject::Destroy() {
    if (isDestroyed_) return;
    // Set before anything else, so that a dependant leading back here ends at the check above
    // instead of recursing forever.
    isDestroyed_ = true;
    isPaused_ = true;
    sim_->factory.ProcessListOf(*this).Update(*this);
    {
        // While the walk is open, Remove only blanks entries, so the indices hold even when a
        // dying dependant takes itself or others out.
        const Dependants::Walk walk(dependants_);
        const int count = dependants_.Count();
        for (int i = 0; i < count; ++i)
            if (RootObject* dependant = dependants_.Alive(i)) dependant->Destroy();
    }
    dependants_.Clear();
    pauseCount_ = 0;
    if (extras_) {
        // Listeners hear of the end after the dependants are gone, but before the class's own
        // destroy hook runs.
        extras_->onDestroy.Raise(*this);
        extras_->onDestroy.Clear();
    }
    if (const auto destroy = Class().Does().destroy) destroy(*this);
}

void RootObject::AddDependant(RootObject& dependant) {
    if (isDestroyed_) dependant.Destroy();
    else dependants_.Add(dependant, false);
}

Event<RootObject&>& RootObject::OnDestroyEvent() {
    if (!extras_) extras_ = new Extras();
    return extras_->onDestroy;
}

void RootObject::AddProcess(ProcessDelegate step) {
    if (!extras_) extras_ = new Extras();
    extras_->processInternal.Add(std::move(step));
    // Joining again makes the list choose RunExtraSteps for this object. A destroyed object only
    // stores the step, and its next life clears it.
    if (!isDestroyed_) sim_->factory.ProcessListOf(*this).Join(*this);
}

void RootObject::RunExtraSteps(int elapsed) {
    if (const auto process = Class().Does().process) process(*this, elapsed);
    // The class's own step may have destroyed the object, and then the extra ones are skipped.
    if (!isDestroyed_) extras_->processInternal.Raise(elapsed);
}

void RootObject::RemoveProcess(const ProcessDelegate& step) {
    // The list isn't told: the place goes on calling RunExtraSteps, which still runs the class's
    // own step, until a later Join chooses anew.
    if (extras_) extras_->processInternal.Remove(step);
}

void RootObject::State(MatchState& state) {
    state.Add("isPaused", isPaused_);
    state.Add("pauseCount", pauseCount_);
}

void Dependants::Add(RootObject& object, bool isBehavior) {
    if (count_ == capacity_) {
        // Effects and shots come and go by the thousand on one owner: first drop what has ended.
        if (walks_ == 0) CloseGaps();
        // Grows unless dropping freed more than a quarter, or a nearly full list would be swept
        // again after a few additions. At capacity 16, 12 left means growing to 32, while 11
        // stays. During a walk nothing was dropped, so it grows.
        if (count_ * 4 >= capacity_ * 3) {
            // An entity may serve an effect in this life and a unit in the next. So it starts with room for either.
            const std::uint32_t capacity = capacity_ ? capacity_ * 2 : isBehavior ? 16 : 2;
            Entry* larger = BlockAllocator<Entry>().allocate(capacity);
            for (std::uint32_t i = 0; i < count_; ++i) larger[i] = entries_[i];
            ReturnBlock(entries_, capacity_ * sizeof(Entry));
            entries_ = larger;
            capacity_ = capacity;
        }
    }
    entries_[count_++] = {&object, object.Id, static_cast<std::uint16_t>(object.ClassNumber()), isBehavior};
}

void Dependants::Remove(const RootObject& object) {
    for (std::uint32_t i = 0; i < count_; ++i) {
        // The id must match too, so an entry from an earlier life of the same object is passed
        // over.
        if (entries_[i].object != &object || entries_[i].id != object.Id) continue;
        entries_[i].object = nullptr;
        if (walks_) hasGaps_ = 1;
        else CloseGaps();
        return;
    }
}

void Dependants::CloseGaps() {
    hasGaps_ = 0;
    std::uint32_t kept = 0;
    // Drops entries whose life is over as well as blanked ones, and keeps the order. This shifts
    // indices, so no walk may be open.
    for (std::uint32_t i = 0; i < count_; ++i)
        if (Alive(static_cast<int>(i))) entries_[kept++] = entries_[i];
    count_ = kept;
}

}  // namespace simulation
