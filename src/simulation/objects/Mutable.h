#pragma once

#include <vector>

#include "models/core/BehaviorMutator.h"
#include "simulation/objects/RootBehavior.h"
#include "util/SortedSizedList.h"

namespace simulation {

// How long a mutator stays, and what its time depends on.
struct MutatorTime {
    int time = -1;                       // ticks; below 0 for good
    bool updateDuration = true;          // ask the object's filters, which may shorten it or refuse the mutator
    bool applyMutation = true;           // recompute at once; false when more changes follow
    bool onlyTimeoutWhenActive = false;  // stands still while another one acts in its place
    bool useRoundTime = false;           // stands still between rounds
    bool cascadeMutators = false;        // refresh one of the same id that is there instead of stacking another
    bool includeSubTowers = false;       // towers that this one makes get it too
};

struct TimedMutator {
    Ref<BehaviorMutator> mutator;
    int removeAt = -1;  // ticks left
    int totalDuration = -1;
    bool onlyTimeoutWhenActive = false;
    bool useRoundTime = false;
    bool includeSubTowers = false;
    bool isLeaving = false;  // its removal is under way
};

// A behaviour whose definition is its root definition with its buffs and status effects applied, the highest priority
// first. Nothing edits a definition in place; each mutator turns one into a changed copy and remembers it, so an
// unchanged stack gives the very same objects again.
class Mutable : public RootBehavior {
public:
    SIMULATED(Mutable, RootBehavior)

    Ref<Model> rootModel;
    int highestGlueLevel = 0;  // among the mutators that act

    // Towers and units add their own rules around this.
    virtual void AddMutator(BehaviorMutator& mutator, const MutatorTime& time);
    void AddMutators(const std::vector<Ref<BehaviorMutator>>& mutators, int time);
    void CopyMutatorsFrom(const Mutable& from);

    void RemoveMutator(const BehaviorMutator& mutator);
    void RemoveMutatorsById(Text id);
    void RemoveMutatorsByKey(std::string_view key);  // the id contains it
    void RemoveMutatorsByKeys(const Array<Text>& keys);
    void RemoveAllMutators();

    void UpdateRootModel(Model& root);
    void UpdateModelIfDifferent(Model& definition);
    void ApplyMutationNonRecursive();

    bool IsMutatedBy(Text id) const;  // or the first parts of an id, see BehaviorMutator::Match
    template <class T>
    bool IsMutatedBy() const {
        for (const TimedMutator* held : mutators_)
            if (held->mutator->ClassNumber() == T::info.Number()) return true;
        return false;
    }
    bool IsCurrentlyMutatedBy(const BehaviorMutator& mutator) const;
    BehaviorMutator* GetMutator(Text id) const;
    template <class T>
    T* GetMutator() const {
        for (const TimedMutator* held : mutators_)
            if (T* found = models::As<T>(held->mutator)) return found;
        return nullptr;
    }
    BehaviorMutator* GetMutatorByKey(std::string_view key) const;
    TimedMutator* GetTimedMutator(Text id) const;
    // In place of what the list held.
    void GetMutatorsById(Text id, SizedList<TimedMutator*>& list) const;
    void GetMutatorsByKey(std::string_view key, SizedList<TimedMutator*>& list) const;
    // Highest priority first. Between mutators of one priority the order is that of SortedSizedList, and a rule of the
    // game.
    const SortedSizedList<TimedMutator*>& GetMutators() const { return mutators_; }
    const BlockVector<Ref<BehaviorMutator>>& MutatedWith() const { return mutatedWith_; }

    void Process(int elapsed);
    void OnInitialise();
    void OnUpdatedModel();
    void OnDestroy();
    void State(MatchState& state);

protected:
    // False refuses the mutator; filters bend its effect or its duration.
    virtual bool FilterMutation(const BehaviorMutator&, std::vector<BehaviorMutatorFilter>&) { return true; }
    virtual void RemovedMutator(BehaviorMutator&) {}
    // The definition has been worked out, and the object runs on it: what had to wait for that can go on.
    virtual void MutationApplied() {}

private:
    friend class Simulation;
    void ApplyMutation();
    void MutatorsChanged();
    void RemoveExpiredMutators(bool roundTimeElapsedChanged);

    template <class Leaves>
    void RemoveIf(Leaves leaves);
    void KeepResults(MutationMemory& memory) const;

    static int ByPriority(TimedMutator* a, TimedMutator* b) {
        return b->mutator->priority > a->mutator->priority ? 1 : b->mutator->priority < a->mutator->priority ? -1 : 0;
    }

    SortedSizedList<TimedMutator*> mutators_{ByPriority};
    BlockVector<Ref<BehaviorMutator>> mutatedWith_;  // in the order they acted
    std::vector<BehaviorMutatorFilter> filters_;
    bool activeMutation_ = false;       // a recomputation hands out definitions, which must not start another one
    bool haveMutatorsChanged_ = false;  // since it began
    int lastRoundTimeElapsed_ = 0;
};

}  // namespace simulation
