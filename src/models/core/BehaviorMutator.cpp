/*
 * Turns definitions into buffed copies, remembers the results and controls how long mutators live.
 * MutateFromCache looks a definition up in the mutator's own MutationResults and only clones and
 * changes it on a miss. It then enters the mutator in the MutationMemory, whose sweeps drop
 * results that went unused. A MutatorSlot ties a mutator to the definition that built it by
 * counting references on both, while a MutatorTable simply holds its mutators under a number and a
 * version.
 */
#include "models/core/BehaviorMutator.h"

#include <algorithm>
#include <unordered_map>

#include "models/core/Describe.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/QuorbModel.h"

namespace models {

DEFINE_MODEL(MutationResults, "Assets.Scripts.Simulation.Objects") { FIELDS(table_); }

DEFINE_MODEL(BehaviorMutator, "Assets.Scripts.Simulation.Objects") {
    f.Abstract();
    FIELDS(id, usesSplitId, idMajor, idMajorMinor, isExclusiveInMutationList, priority, glueLevel, isFreeze, dontCopy,
           buffIndicator, includesSubTowers, resultCache, limiters, excludeIfApplied, owner_, inSlot_, remembered_);
    f.StoredAsStartValue({resultCache});
    // Neither stored, copied nor compared. A copied mutator therefore does not take over the owner
    // or the slot of the one it came from.
    f.RunTimeOnly({limiters, excludeIfApplied, owner_, inSlot_, remembered_});
}

DEFINE_MODEL(BehaviorMutatorWithFilters, "Assets.Scripts.Simulation.Objects") {
    f.Abstract();
    FIELDS(filters);
}

// ---- results --------------------------------------------------------------------------------------------------------

struct MutationResults::Table : InBlocks {
    using Key = const Model*;
    std::unordered_map<Key, ModelWithData, std::hash<Key>, std::equal_to<>,
                       BlockAllocator<std::pair<const Key, ModelWithData>>>
        entries;
};

MutationResults::~MutationResults() { delete table_; }

// Looks up by address, not by content: an equal definition at another address is a miss. The
// pointer stays good while other entries are added, until its own entry is removed.
MutationResults::ModelWithData* MutationResults::Find(const Model& input) const {
    if (!table_) return nullptr;
    const auto found = table_->entries.find(&input);
    return found == table_->entries.end() ? nullptr : &found->second;
}

MutationResults::ModelWithData& MutationResults::Add(const Model& input, Ref<Model> result, bool changed) {
    if (!table_) table_ = new Table();
    // An entry for the same input is replaced. The sweep starts at 0, so the caller has to stamp
    // it: with the memory at sweep 25, an unstamped entry would count as 25 sweeps old and go at
    // the next EndSweep.
    return table_->entries[&input] = {Ref<Model>(const_cast<Model*>(&input)), std::move(result), changed, 0};
}

template <class Leaves>
void MutationResults::RemoveIf(Leaves leaves) {
    if (table_) std::erase_if(table_->entries, [&](const auto& entry) { return leaves(entry.second); });
}

int MutationResults::Count() const { return table_ ? static_cast<int>(table_->entries.size()) : 0; }

// ---- the mutator ----------------------------------------------------------------------------------------------------

void BehaviorMutator::Initialise(Text newId, bool isUnique, int newPriority, bool lastAppliesFirst,
                                 Ref<BuffIndicatorModel> indicator, int stackCount) {
    SetId(newId);
    priority = newPriority;
    buffIndicator = std::move(indicator);
    // A unique mutator gets 1 whatever stackCount says; otherwise 3 gives 3, and 0 or -1 gives -1,
    // which adds no limiter.
    const int limit = isUnique ? 1 : stackCount >= 1 ? stackCount : -1;
    if (limit > 0) limiters.push_back({newId, limit, lastAppliesFirst});
}

// "a:b:c" gives the major id "a" and the major-minor id "a:b". For "a:b" there is no second colon,
// so the major-minor id is the whole text. Without an id usesSplitId stays false, which keeps
// Match away from the parts.
void BehaviorMutator::SetId(Text newId) {
    id = newId;
    usesSplitId = false;
    if (!newId) return;
    const std::string_view text = newId.View();
    const std::size_t first = text.find(':');
    usesSplitId = true;
    idMajor = Text(text.substr(0, first));
    if (first != std::string_view::npos) idMajorMinor = Text(text.substr(0, text.find(':', first + 1)));
}

bool BehaviorMutator::Match(Text checkId) const {
    return id == checkId || (usesSplitId && (idMajor == checkId || idMajorMinor == checkId));
}

// Returning false makes MutateFromCache use the input itself as the result.
bool BehaviorMutator::Mutate(const Model&, Model&) { return false; }

// The cache goes by model alone, so a later call with the same model gets the first result,
// whatever baseModel it passes. A hit does not renew the sweep of the entry; only Keep does that.
Model& BehaviorMutator::MutateFromCache(const Model& baseModel, Model& model, MutationMemory& memory) {
    if (resultCache) {
        if (const MutationResults::ModelWithData* entry = resultCache->Find(model)) return *entry->cachedModel;
    } else {
        resultCache = MakeRecord<MutationResults>([](MutationResults&) {});
    }
    Ref<Model> copy = model.Clone();
    // When nothing changed, the clone is dropped and the input becomes its own result, so an
    // ineffective buff does not produce a new definition.
    const bool changed = copy && Mutate(baseModel, *copy);
    // From here on the sweeps reach this cache. Without it the results would stay for as long as
    // the mutator does.
    memory.Remember(*this);
    MutationResults::ModelWithData& entry = resultCache->Add(model, changed ? copy : Ref<Model>(&model), changed);
    entry.sweep = memory.sweep_;
    return *entry.cachedModel;
}

// Also false for a model that never went through this mutator or whose result was forgotten.
bool BehaviorMutator::WasModelMutated(const Model& model) const {
    const MutationResults::ModelWithData* entry = resultCache ? resultCache->Find(model) : nullptr;
    return entry && entry->wasModelMutated;
}

void BehaviorMutator::AddRefToOwner() const {
    ++references_;
    owner_->AddRef();
}

void BehaviorMutator::ReleaseOwner() const {
    // Read first, because Destroy may end this object. The owner is released last, since that can
    // end the owner together with its slot.
    const Object* owner = owner_;
    // A mutator that its definition no longer keeps ends with the last reference to it.
    if (--references_ == kCountsOnOwner && !inSlot_) Destroy();
    owner->Release();
}

// Takes over a mutator without holding a reference to it. One fresh from MakeMutator has a single
// reference, so the owner gets one too; when that temporary goes, both are taken back and the
// mutator stays in the slot with none.
void MutatorSlotBase::Own(const Object& owner, BehaviorMutator& mutator) {
    assert(!mutator.owner_ && "a mutator belongs to one definition");
    Drop();
    mutator_ = &mutator;
    own_ = true;
    mutator.owner_ = &owner;
    mutator.inSlot_ = true;
    // Each reference to the mutator also counts on the owner, and is taken off there when it is released. So the owner
    // gets one for each that exists already.
    for (std::uint32_t i = mutator.references_; i > 0; --i) owner.AddRef();
    // The flag shares references_ with the count, so it is set only after the loop has read the
    // plain number.
    mutator.references_ |= BehaviorMutator::kCountsOnOwner;
}

void MutatorSlotBase::ShareWith(const MutatorSlotBase& source) {
    // Taken before Drop, which might otherwise release the last reference to the same mutator.
    // Unlike an owning slot, a sharing one holds a real reference, and through it keeps the owner
    // alive.
    if (source.mutator_) source.mutator_->AddRef();
    Drop();
    mutator_ = source.mutator_;
}

void MutatorSlotBase::Drop() {
    BehaviorMutator* mutator = mutator_;
    mutator_ = nullptr;
    if (!mutator) return;
    if (!own_) return mutator->Release();
    own_ = false;
    // Whoever still holds the mutator now ends it with the last release. If nobody does, that
    // release will not come, so it is destroyed here.
    mutator->inSlot_ = false;
    if (mutator->References() == 0) mutator->Destroy();
}

DEFINE_MODEL(MutatorTable, "Assets.Scripts.Simulation.Objects") { FIELDS(content_); }

struct MutatorTable::Content {
    struct Entry {
        int number;
        int version;
        Ref<BehaviorMutator> mutator;
    };
    std::vector<Entry> entries;
    std::vector<Ref<Object>> versions;  // what each was made of, from 1
};

MutatorTable::~MutatorTable() { delete content_; }

BehaviorMutator* MutatorTable::Find(int number, int version) const {
    if (content_)
        for (const Content::Entry& entry : content_->entries)
            if (entry.number == number && entry.version == version) return entry.mutator.Get();
    return nullptr;
}

void MutatorTable::Add(int number, int version, Ref<BehaviorMutator> mutator) {
    if (!content_) content_ = new Content();
    content_->entries.push_back({number, version, std::move(mutator)});
}

int MutatorTable::VersionOf(const Object* madeOf) {
    if (!content_) content_ = new Content();
    std::vector<Ref<Object>>& versions = content_->versions;
    const auto known = std::find_if(versions.begin(), versions.end(),
                                    [&](const Ref<Object>& other) { return HaveSameValues(other.Get(), madeOf); });
    // Versions count from 1, as 0 means that the caller has not asked yet. With two known, a match
    // with the second gives 2 and no match gives 3, the place where the new one is appended. This
    // is worked out before emplace_back, which invalidates the iterator.
    const int version = static_cast<int>(known - versions.begin()) + 1;
    if (known == versions.end()) versions.emplace_back(const_cast<Object*>(madeOf));
    return version;
}

// ---- what a match remembers -----------------------------------------------------------------------------------------

void MutationMemory::Remember(BehaviorMutator& mutator) {
    // The flag sits in the mutator, so being listed once costs no search of the list.
    if (mutator.remembered_) return;
    mutator.remembered_ = true;
    mutators_.push_back(Ref<BehaviorMutator>(&mutator));
}

// Renews the stamp of a result that is in use. Does nothing if there is no result for this input.
void MutationMemory::Keep(const BehaviorMutator& mutator, const Model& input) {
    if (MutationResults::ModelWithData* entry = mutator.resultCache ? mutator.resultCache->Find(input) : nullptr)
        entry->sweep = sweep_;
}

void MutationMemory::EndSweep() {
    // In sweeps. A changed copy of a tower is hundreds of objects, and a potion that wears off comes again within
    // seconds, so these copies are kept for longer. Those of units are small, and late rounds make thousands of them.
    constexpr std::uint32_t kSweepsUnused = 20, kSweepsUnusedByUnits = 3;
    // Holds these mutators until the list is whole again: a definition may go with its last mutator, and take others
    // along.
    std::vector<Ref<BehaviorMutator>> leaving;
    for (const Ref<BehaviorMutator>& mutator : mutators_) {
        // A listed mutator has a cache, since MutateFromCache makes it before calling Remember. A
        // unit's result stamped in sweep 10 survives sweep 13 and goes in 14; that of a tower
        // survives 30 and goes in 31.
        mutator->resultCache->RemoveIf([&](const MutationResults::ModelWithData& entry) {
            return sweep_ - entry.sweep > (entry.input->Is<QuorbModel>() ? kSweepsUnusedByUnits : kSweepsUnused);
        });
        if (mutator->resultCache->Count() > 0) continue;
        mutator->remembered_ = false;
        leaving.push_back(mutator);
    }
    std::erase_if(mutators_, [](const Ref<BehaviorMutator>& mutator) { return !mutator->remembered_; });
}

// Mutators whose cache becomes empty here stay listed until the next EndSweep takes them out.
void MutationMemory::PurgeMutatorCacheForQuorbs() {
    for (const Ref<BehaviorMutator>& mutator : mutators_) {
        mutator->resultCache->RemoveIf(
            [](const MutationResults::ModelWithData& entry) { return entry.input->Is<QuorbModel>(); });
    }
}

void MutationMemory::Clear() {
    for (const Ref<BehaviorMutator>& mutator : mutators_) {
        // A mutator can outlive the match. With the flag still set, the next memory would not list
        // it, and its results would escape the sweeps.
        mutator->remembered_ = false;
        mutator->resultCache = nullptr;
    }
    mutators_.clear();
}

}  // namespace models
