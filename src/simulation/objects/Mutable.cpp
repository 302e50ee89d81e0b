/*
 * Keeps a list of timed mutators and works out the definition in force from the root definition
 * and that list. Adding, removing and expiry all end in MutatorsChanged, which runs ApplyMutation
 * until the list has settled. ApplyMutation walks the list in order, lets an IdTally and the
 * object's filters decide which mutators act, and hands the result to UpdatedModel if it differs
 * from the present one. Process counts the durations down. The records and the storage of the list
 * are borrowed from pools in the Simulation and have to go back there.
 */
#include "simulation/objects/Mutable.h"

#include <bit>

#include "models/abilities/OtherTowerAbilityModels.h"
#include "simulation/behaviors/Buff.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "util/Numbers.h"
#include "util/Scope.h"

namespace simulation {

SIMULATION_CLASS(Mutable)

static constexpr std::size_t kUsuallyActing = 16;

// The round clock is read here so that the first Process compares with the moment this life began.
void Mutable::OnInitialise() {
    rootModel = model;
    lastRoundTimeElapsed_ = Sim().roundTime.elapsed;
}

void Mutable::OnUpdatedModel() { ApplyMutationNonRecursive(); }

// Gives the records back before the list that points to them, then resets what the next life of
// this object must not inherit.
void Mutable::OnDestroy() {
    for (TimedMutator* held : mutators_) Sim().timedMutators.Return(held);
    Sim().mutatorLists.Return(mutators_);
    mutatedWith_.clear();
    highestGlueLevel = 0;
    activeMutation_ = false;
}

// ---- adding ---------------------------------------------------------------------------------------------------------

void Mutable::AddMutator(BehaviorMutator& mutator, const MutatorTime& time) {
    // An exclusive mutator is refused while one of its id is in the list, whether or not that one
    // acts.
    if (IsDestroyed() || (mutator.isExclusiveInMutationList && GetMutator(mutator.id))) return;

    // Scales do not multiply, the smallest one below 1 wins: filters with 0.8 and 0.5 give 0.5,
    // and one with 1.5 changes nothing.
    float scale = 1;
    if (time.updateDuration) {
        filters_.clear();
        if (!FilterMutation(mutator, filters_)) return;
        for (const BehaviorMutatorFilter& filter : filters_) {
            if (filter.preventMutation) return;
            if (filter.modifyDurationScale && filter.durationScale < scale) scale = filter.durationScale;
        }
    }
    // Truncation can leave nothing, as with 1 tick at scale 0.5. That is raised to 1, because the
    // countdown subtracts before it tests for 0: a 0 would go to -1, which means for good.
    int duration = TruncToInt(static_cast<float>(time.time) * scale);
    if (duration == 0) duration = 1;

    if (time.cascadeMutators) {
        // The new duration only decides whether to refresh; the held mutator then restarts at its
        // own total. With 20 ticks left of 60, an incoming 40 sets it back to 60, but with 50 left
        // nothing changes.
        if (TimedMutator* held = GetTimedMutator(mutator.id)) {
            if (held->removeAt < duration) held->removeAt = held->totalDuration;
            return;
        }
    }
    TimedMutator& added = Sim().timedMutators.Take();
    // The record is a used one, so all of it is overwritten. isLeaving is not listed and thereby
    // returns to false.
    added = {Ref<BehaviorMutator>(&mutator), duration,          duration,
             time.onlyTimeoutWhenActive,     time.useRoundTime, time.includeSubTowers};
    Sim().mutatorLists.MakeRoom(mutators_, 1);
    mutatedWith_.reserve(kUsuallyActing);
    mutators_.Add(&added);
    // A caller that passes false has to call MutatorsChanged itself after its last change, as the
    // two methods below do.
    if (time.applyMutation) MutatorsChanged();
}

void Mutable::AddMutators(const std::vector<Ref<BehaviorMutator>>& mutators, int time) {
    for (const Ref<BehaviorMutator>& mutator : mutators)
        AddMutator(*mutator, {.time = time, .applyMutation = false, .useRoundTime = true});
    MutatorsChanged();
}

// Copies run for the time that is left, which also becomes their total. Filters are not asked, so
// they neither refuse a copy nor shorten its time again. Copying from itself would lengthen the
// list during the walk.
void Mutable::CopyMutatorsFrom(const Mutable& from) {
    if (&from == this) return;
    for (int i = 0; i < from.mutators_.Count(); ++i) {
        const TimedMutator& held = *from.mutators_[i];
        if (held.mutator->dontCopy) continue;
        AddMutator(*held.mutator,
                   {.time = held.removeAt, .updateDuration = false, .applyMutation = false, .useRoundTime = true});
    }
    MutatorsChanged();
}

// ---- removing -------------------------------------------------------------------------------------------------------

// Whoever is told of a removal may add and remove mutators himself, or end this object. So those that leave are marked
// first: nobody else takes them out, and none is told of twice.
template <class Leaves>
void Mutable::RemoveIf(Leaves leaves) {
    const ScratchList<TimedMutator*> mutatorsToRemove;
    for (TimedMutator* held : mutators_) {
        if (held->isLeaving || !leaves(*held)) continue;
        held->isLeaving = true;
        mutatorsToRemove->Add(held);
    }
    if (mutatorsToRemove->IsEmpty()) return;
    for (TimedMutator* held : *mutatorsToRemove) {
        // Held by a reference of its own, since the record may be given back during the call. The
        // mutator is still in the list at this point, so questions such as IsMutatedBy still find
        // it.
        const Ref<BehaviorMutator> mutator = held->mutator;
        RemovedMutator(*mutator);
        // OnDestroy has returned the records to the pool; going on would return them a second
        // time.
        if (IsDestroyed()) return;  // and has given all of them back
    }
    for (TimedMutator* held : *mutatorsToRemove) {
        mutators_.Remove(held);
        Sim().timedMutators.Return(held);
    }
    MutatorsChanged();
}

// Compares the mutator itself, not its id, and takes out one entry: of three entries with the same
// mutator two remain. Entries already leaving are passed over, so a call from within a removal
// takes the next one.
void Mutable::RemoveMutator(const BehaviorMutator& mutator) {
    if (IsDestroyed()) return;
    bool found = false;
    RemoveIf([&](const TimedMutator& held) { return !found && (found = held.mutator == &mutator); });
}

void Mutable::RemoveMutatorsById(Text id) {
    RemoveIf([&](const TimedMutator& held) { return held.mutator->id == id; });
}

void Mutable::RemoveMutatorsByKey(std::string_view key) {
    RemoveIf([&](const TimedMutator& held) { return held.mutator->id.Contains(key); });
}

void Mutable::RemoveMutatorsByKeys(const Array<Text>& keys) {
    RemoveIf([&](const TimedMutator& held) {
        for (Text key : keys)
            if (held.mutator->id.Contains(key)) return true;
        return false;
    });
}

void Mutable::RemoveAllMutators() {
    RemoveIf([](const TimedMutator&) { return true; });
}

// ---- the definition in force ----------------------------------------------------------------------------------------

void Mutable::UpdateRootModel(Model& root) {
    // The mutators stay and are applied to the new root.
    rootModel = Ref<Model>(&root);
    ApplyMutation();
    MutationApplied();
}

void Mutable::UpdateModelIfDifferent(Model& definition) {
    if (!model || !model->IsEqual(&definition)) UpdatedModel(definition);
}

void Mutable::ApplyMutationNonRecursive() {
    // A nested call may return at once because MutatorsChanged has set haveMutatorsChanged_
    // before, and the loop of the outer call sees that.
    if (activeMutation_) return;
    {
        const ScopedValue active(activeMutation_, true);
        static constexpr int kMostTimes = 10;  // a behaviour may answer every change with one more buff
        // Runs once in any case, then again for as long as a pass has changed the list, up to ten
        // passes in all.
        for (int i = 0; i == 0 || (haveMutatorsChanged_ && i < kMostTimes); ++i) {
            haveMutatorsChanged_ = false;
            ApplyMutation();
        }
    }
    // Called outside the scope of activeMutation_, so that a mutator added by this hook starts a
    // recomputation of its own.
    MutationApplied();
}

// While a definition is worked out, behaviours that take it may give or take buffs. Those are applied right afterwards.
void Mutable::MutatorsChanged() {
    haveMutatorsChanged_ = true;
    ApplyMutationNonRecursive();
}

namespace {

// Follows one walk down a list of mutators, and knows at each which ids came before it and which come behind.
class IdTally {
public:
    // Counts the changes of id between neighbours, which is never less than the number of
    // different ids. For A A B A it gives 3, and a table of bit_ceil(6) = 8 places. The size has
    // to be a power of two for the mask in Of.
    explicit IdTally(const SortedSizedList<TimedMutator*>& mutators) {
        unsigned mostIds = 1;
        for (int i = 1; i < mutators.Count(); ++i)
            mostIds += !(mutators[i]->mutator->id == mutators[i - 1]->mutator->id);
        const unsigned size = std::bit_ceil(2 * mostIds);
        for (unsigned i = 0; i < size; ++i) table_->Add({});
        for (const TimedMutator* held : mutators) {
            Count& count = Of(held->mutator->id);
            count.id = held->mutator->id;
            ++count.all;
            if (!count.strongest || YieldsTo(*count.strongest, *held->mutator)) count.strongest = held->mutator.Get();
        }
    }

    // Of mutators that share a limited id only the first, or the last, so many act; of unique ones the strongest. Those
    // that are kept back count too.
    bool IsKeptBack(const BehaviorMutator& next) const {
        // Looks only at mutators that came earlier in the walk and acted. One with the excluded id
        // further down the list holds nothing back.
        for (Text excluding : next.excludeIfApplied)
            if (Of(excluding).acts) return true;
        for (const MutationLimiter& limit : next.limiters) {
            const Count& count = Of(limit.id);
            // A limit of one on its own id goes by strength instead of position. The strongest may
            // be in the list twice, hence hasStrongestPassed: its second entry is kept back.
            if (limit.count == 1 && limit.id == next.id && !limit.lastAppliesFirst) {
                if (&next != count.strongest || count.hasStrongestPassed) return true;
                continue;
            }
            // With five of one id and a limit of 2, the first two act, having 0 and 1 before them.
            // With lastAppliesFirst they have 4, 3, 2, 1 and 0 behind them, so the last two act.
            // The mutator itself is not counted as behind.
            const int behind = count.all - count.passed - (limit.id == next.id);
            if ((limit.lastAppliesFirst ? behind : count.passed) >= limit.count) return true;
        }
        return false;
    }
    // Has to follow IsKeptBack for each mutator in list order, or the numbers before and behind no
    // longer fit the walk.
    void Pass(const BehaviorMutator& mutator, bool acts) {
        Count& count = Of(mutator.id);
        ++count.passed;
        count.hasStrongestPassed |= &mutator == count.strongest;
        count.acts |= acts;
    }

private:
    struct Count {
        Text id;
        int all = 0;
        int passed = 0;
        bool acts = false;
        const BehaviorMutator* strongest = nullptr;
        bool hasStrongestPassed = false;
    };
    // An id without mutators gets an empty entry. The search for it ends, as half of the table is empty.
    Count& Of(Text id) const {
        // An empty entry is not reused, as its id is not set and proves nothing.
        if (last_ && last_->all > 0 && last_->id == id) return *last_;  // long lists are of one kind
        const unsigned mask = static_cast<unsigned>(table_->Count()) - 1;
        for (unsigned place = id.Hash();; ++place) {
            Count& count = (*table_)[static_cast<int>(place & mask)];
            if (count.all == 0 || count.id == id) return *(last_ = &count);
        }
    }

    const ScratchList<Count> table_;
    mutable Count* last_ = nullptr;
};

}  // namespace

void Mutable::ApplyMutation() {
    if (IsDestroyed()) return;
    mutatedWith_.clear();
    highestGlueLevel = 0;
    Ref<Model> baseModel = rootModel, mutatedModel = rootModel;
    IdTally tally(mutators_);
    for (int i = 0; i < mutators_.Count(); ++i) {
        BehaviorMutator* const mutator = mutators_[i]->mutator.Get();
        filters_.clear();
        // Filters are asked only about mutators that the tally lets through. One that they refuse
        // still uses up a place under a limit, but excludes nobody, since it did not act.
        const bool acts = !tally.IsKeptBack(*mutator) && FilterMutation(*mutator, filters_);
        tally.Pass(*mutator, acts);
        if (!acts) continue;
        // Set for this call only, because the mutator belongs to a definition, which outlives this object.
        auto* filtered = filters_.empty() ? nullptr : models::As<BehaviorMutatorWithFilters>(mutator);
        if (filtered) filtered->filters = &filters_;
        mutatedModel = Ref<Model>(&mutator->MutateFromCache(*baseModel, *mutatedModel, Sim().mutationMemory));
        // The buffs that follow act on the new form, so that is their base.
        if (mutator->Is<MorphTowerModel::MorphMutator>()) baseModel = mutatedModel;
        if (filtered) filtered->filters = nullptr;
        mutatedWith_.emplace_back(mutator);
        highestGlueLevel = Max(highestGlueLevel, mutator->glueLevel);
    }
    // Equal content counts as unchanged even in another object, so the behaviours are not handed a
    // definition that makes no difference.
    if (model == mutatedModel || (model && model->IsEqual(mutatedModel.Get()))) return;
    UpdatedModel(*mutatedModel);
}

// Follows the chain of the last computation through the caches: the result stored for one step is
// the key for the next. Without an entry the next key is unknown, so it stops there.
void Mutable::KeepResults(MutationMemory& memory) const {
    Ref<Model> step = rootModel;
    for (const Ref<BehaviorMutator>& mutator : mutatedWith_) {
        const auto* entry = mutator->resultCache ? mutator->resultCache->Find(*step) : nullptr;
        if (!entry) return;
        memory.Keep(*mutator, *step);
        step = entry->cachedModel;
    }
}

// ---- time -----------------------------------------------------------------------------------------------------------

void Mutable::Process(int) {
    if (mutators_.IsEmpty()) return;
    // However far the round clock has moved since the last call, a mutator on round time loses one
    // tick, and none if it stood still.
    RemoveExpiredMutators(lastRoundTimeElapsed_ < Sim().roundTime.elapsed);
    lastRoundTimeElapsed_ = Sim().roundTime.elapsed;
}

void Mutable::RemoveExpiredMutators(bool roundTimeElapsedChanged) {
    const auto countsDown = [&](const TimedMutator& held) {
        return held.removeAt >= 0 && !held.isLeaving && (!held.useRoundTime || roundTimeElapsedChanged) &&
               (!held.onlyTimeoutWhenActive || IsCurrentlyMutatedBy(*held.mutator));
    };
    bool anyIsOver = false;
    // Counting and removing are separate passes, because the hooks in RemoveIf may change the
    // list. The |= makes the loop reach every mutator; with || it would stop counting after the
    // first that ends. A removeAt of 1 becomes 0 and is over, while -1 is left alone.
    for (TimedMutator* held : mutators_) anyIsOver |= countsDown(*held) && --held->removeAt == 0;
    if (anyIsOver) RemoveIf([&](const TimedMutator& held) { return held.removeAt == 0 && countsDown(held); });
}

void Mutable::State(MatchState& state) {
    state.Add("definition", model ? model->name : Text());
    for (const TimedMutator* held : mutators_) {
        state.Add("mutator", held->mutator->id);
        state.Add("removeAt", held->removeAt);
        state.Add("totalDuration", held->totalDuration);
        state.Add("includeSubTowers", held->includeSubTowers);
    }
    // Process does not keep this up to date while the list is empty, so it is left out then.
    if (!mutators_.IsEmpty()) state.Add("lastRoundTimeElapsed", lastRoundTimeElapsed_);
}

// ---- questions ------------------------------------------------------------------------------------------------------

bool Mutable::IsMutatedBy(Text id) const {
    for (const TimedMutator* held : mutators_)
        if (held->mutator->Match(id)) return true;
    return false;
}

// Asks what acted in the last computation, unlike IsMutatedBy, which also finds mutators that are
// kept back.
bool Mutable::IsCurrentlyMutatedBy(const BehaviorMutator& mutator) const {
    for (const Ref<BehaviorMutator>& acting : mutatedWith_)
        if (acting == &mutator) return true;
    return false;
}

// The first match is the one with the highest priority. The record belongs to the pool and may
// serve another mutator after its removal, so the pointer must not be kept.
TimedMutator* Mutable::GetTimedMutator(Text id) const {
    for (TimedMutator* held : mutators_)
        if (held->mutator->id == id) return held;
    return nullptr;
}

void Mutable::GetMutatorsById(Text id, SizedList<TimedMutator*>& list) const {
    list.Clear();
    for (TimedMutator* held : mutators_)
        if (held->mutator->id == id) list.Add(held);
}

void Mutable::GetMutatorsByKey(std::string_view key, SizedList<TimedMutator*>& list) const {
    list.Clear();
    for (TimedMutator* held : mutators_)
        if (held->mutator->id.Contains(key)) list.Add(held);
}

BehaviorMutator* Mutable::GetMutator(Text id) const {
    const TimedMutator* held = GetTimedMutator(id);
    return held ? held->mutator.Get() : nullptr;
}

BehaviorMutator* Mutable::GetMutatorByKey(std::string_view key) const {
    for (const TimedMutator* held : mutators_)
        if (held->mutator->id.Contains(key)) return held->mutator.Get();
    return nullptr;
}

}  // namespace simulation
