#pragma once

#include <string_view>
#include <vector>

#include "models/core/Model.h"

namespace models {

class BehaviorMutator;
class BuffIndicatorModel;
class MutationMemory;

// What a mutator made of each definition that went through it.
class MutationResults final : public Object {
public:
    DEFINITION(MutationResults, Object)
    ~MutationResults() override;

    struct ModelWithData {
        Ref<Model> input;  // held, so that its address cannot come back as another definition
        Ref<Model> cachedModel;
        bool wasModelMutated;
        std::uint32_t sweep;
    };
    ModelWithData* Find(const Model& input) const;
    ModelWithData& Add(const Model& input, Ref<Model> result, bool changed);
    template <class Leaves>
    void RemoveIf(Leaves leaves);
    int Count() const;

private:
    struct Table;
    Table* table_;
};

// At most `count` mutators of this id act; with lastAppliesFirst the last ones held, else the first.
struct MutationLimiter {
    Text id;
    int count;
    bool lastAppliesFirst;
};

// How the holder of a mutator weakens it, by an immunity for instance.
struct BehaviorMutatorFilter {
    float effectScale = 1;
    bool modifyEffectScale = false;
    float durationScale = 1;
    bool modifyDurationScale = false;
    bool preventMutation = false;
};

// A buff or status effect: turns one definition into a changed copy.
//
// The definition that builds a mutator owns it (MutatorSlot): references to the mutator count on the owner too, so the
// way back to the owner is always valid and no circle keeps both alive.
class BehaviorMutator : public Object {
public:
    DEFINITION(BehaviorMutator, Object)

    Text id;
    bool usesSplitId;
    Text idMajor;       // before the first ":"
    Text idMajorMinor;  // before the second ":"
    bool isExclusiveInMutationList;
    int priority;  // the highest acts first
    int glueLevel;
    bool isFreeze;
    bool dontCopy;  // children don't inherit it
    Ref<BuffIndicatorModel> buffIndicator;
    bool includesSubTowers;
    Ref<MutationResults> resultCache;
    std::vector<MutationLimiter> limiters;
    std::vector<Text> excludeIfApplied;

    // Unique: one of this id acts, however many are held. Otherwise up to stackCount, without limit below 1.
    void Initialise(Text id, bool isUnique, int priority = 0, bool lastAppliesFirst = false,
                    Ref<BuffIndicatorModel> buffIndicator = nullptr, int stackCount = -1);
    void SetId(Text newId);
    bool Match(Text checkId) const;
    void AddExclusionIfAlreadyApplied(Text otherId) { excludeIfApplied.push_back(otherId); }

    // Changes the copy, with the unbuffed definition at hand for base values; false when there was nothing to change.
    virtual bool Mutate(const Model& baseModel, Model& model);
    virtual int StackCount() const { return 0; }
    // Only compared: of unique ones with one id and priority the strongest acts.
    virtual float Strength() const { return 0; }

    // The same input gives the very same result object for as long as the match remembers it.
    Model& MutateFromCache(const Model& baseModel, Model& model, MutationMemory& memory);
    bool WasModelMutated(const Model& model) const;

private:
    friend class MutatorSlotBase;
    friend class MutationMemory;
    void AddRefToOwner() const override;
    void ReleaseOwner() const override;

    const Object* owner_;
    bool inSlot_;
    bool remembered_;  // listed in the match's memory
};

// A mutator that reads the filters of the object it acts on.
class BehaviorMutatorWithFilters : public BehaviorMutator {
public:
    DEFINITION(BehaviorMutatorWithFilters, BehaviorMutator)
    const std::vector<BehaviorMutatorFilter>* filters;
};

// A mutator that a unit hands down to its children for a number of layers.
struct ChargedMutator {
    int layerCount;  // charges left
    int initialLayerCount;
    Ref<BehaviorMutator> mutator;
};

// Makes a mutator. `init` fills it, and has to call Initialise.
template <class T, class Init>
Ref<T> MakeMutator(Init&& init) {
    return MakeRecord<T>(std::forward<Init>(init));
}

class MutatorSlotBase {
public:
    MutatorSlotBase() = default;
    MutatorSlotBase(const MutatorSlotBase&) = delete;
    MutatorSlotBase& operator=(const MutatorSlotBase&) = delete;
    ~MutatorSlotBase() { Drop(); }

    explicit operator bool() const { return mutator_; }
    bool IsSameAs(const MutatorSlotBase& other) const { return mutator_ == other.mutator_; }
    void Drop();
    void ShareWith(const MutatorSlotBase& source);

protected:
    void Own(const Object& owner, BehaviorMutator& mutator);
    BehaviorMutator* mutator_ = nullptr;

private:
    bool own_ = false;
};

// Where a definition keeps the mutator that it built on first use, or the one that it shares with the definition it was
// copied from.
template <class T>
class MutatorSlot : public MutatorSlotBase {
public:
    T* Get() const { return static_cast<T*>(mutator_); }
    T* operator->() const { return Get(); }
    // On first use the mutator is made, and `init` fills it.
    template <class Init>
    T& Get(const Object& owner, Init&& init) {
        if (!mutator_) Own(owner, MakeMutator<T>(std::forward<Init>(init)));
        return *Get();
    }
    // Takes a newly made mutator, which from now on belongs to this definition. Whoever holds the old one keeps it.
    void Own(const Object& owner, const Ref<T>& mutator) { MutatorSlotBase::Own(owner, *mutator); }
};

// The mutators that a definition built for single towers (or for numbers of stacks), each under its number. Copies
// within a match share the table. These mutators hold all that they need: a way back to the definition would keep both
// alive.
class MutatorTable final : public Object {
public:
    DEFINITION(MutatorTable, Object)
    ~MutatorTable() override;

    // Call it in Built(), so that copies made before the first use share the table too.
    static void Begin(Ref<MutatorTable>& table) {
        if (!table) table = MakeRecord<MutatorTable>([](MutatorTable&) {});
    }
    // The one under this number, built on first use. Below 0, for towers that are absent or gone, a new one that nobody
    // keeps.
    template <class T, class Build>
    static Ref<T> Get(Ref<MutatorTable>& table, int number, Build&& build) {
        int onlyVersion = 1;
        return Get<T>(table, number, onlyVersion, nullptr, std::forward<Build>(build));
    }
    // For mutators that are made of a definition, `madeOf`, which buffs may change in a copy: a copy with other values
    // gets mutators of its own. `version` is the number of these values. The caller keeps it, and begins with 0.
    template <class T, class Build>
    static Ref<T> Get(Ref<MutatorTable>& table, int number, int& version, const Object* madeOf, Build&& build) {
        if (number < 0) return build();
        Begin(table);
        if (version == 0) version = table->VersionOf(madeOf);
        if (BehaviorMutator* found = table->Find(number, version)) return Ref<T>(static_cast<T*>(found));
        const Ref<T> made = build();
        table->Add(number, version, made);
        return made;
    }

private:
    struct Content;
    BehaviorMutator* Find(int number, int version) const;
    void Add(int number, int version, Ref<BehaviorMutator> mutator);
    int VersionOf(const Object* madeOf);
    Content* content_;
};

// What the mutators of one match remember. What is no longer used is forgotten, or every definition that ever came out
// of a buff would stay.
class MutationMemory {
public:
    MutationMemory() = default;
    MutationMemory(const MutationMemory&) = delete;
    MutationMemory& operator=(const MutationMemory&) = delete;
    ~MutationMemory() { Clear(); }

    // Call these once in a while: BeginSweep, then Keep for every step from a root definition to the one that a live
    // object runs on, then EndSweep. Results that several sweeps in a row did not keep are forgotten. What to keep
    // follows from the match alone: an open menu on one peer must not change which definitions its match makes anew.
    void BeginSweep() { ++sweep_; }
    void Keep(const BehaviorMutator& mutator, const Model& input);
    void EndSweep();

    void PurgeMutatorCacheForQuorbs();
    void Clear();

private:
    friend class BehaviorMutator;
    void Remember(BehaviorMutator& mutator);
    std::vector<Ref<BehaviorMutator>> mutators_;
    std::uint32_t sweep_ = 1;
};

}  // namespace models
