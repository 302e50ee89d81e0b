#pragma once

#include "util/Ref.h"
#include "util/SizedList.h"

namespace simulation {

using namespace util;

// The units that a shot has hit, by layer id. Shots may share a list: then what one of them hits the others spare as
// well. Each lets go of it at the end of its life, and nobody clears what another still uses, unless that is what is
// asked for.
class HitList {
public:
    HitList() = default;
    HitList(const HitList&) = delete;
    // A new life has hit nothing.
    HitList& operator=(const HitList&) {
        Renew();
        return *this;
    }

    int Count() const { return shared_ ? shared_->layerIds.Count() : 0; }
    bool IsEmpty() const { return Count() == 0; }
    int operator[](int i) const { return shared_->layerIds[i]; }
    bool Contains(int layerId) const { return shared_ && shared_->layerIds.Contains(layerId); }
    bool ContainsAny(const SizedList<int>& lineage) const {
        if (IsEmpty()) return false;
        for (int layerId : lineage)
            if ((shared_->sieve & Bit(layerId)) && shared_->layerIds.Contains(layerId)) return true;
        return false;
    }

    void Add(int layerId) {
        Ids().Add(layerId);
        shared_->sieve |= Bit(layerId);
    }
    void Add(const HitList& other) {
        if (other.shared_ == shared_) return;
        for (int i = 0; i < other.Count(); ++i) Add(other[i]);
    }
    void ClearForAll() {
        if (!shared_) return;
        shared_->layerIds.Clear();
        shared_->sieve = 0;
    }
    void Share(HitList& with) {
        with.Ids();
        shared_ = with.shared_;
    }
    // An empty list of its own. The storage stays where nobody else uses it.
    void Renew() {
        if (shared_ && shared_->References() > 1) shared_ = nullptr;
        ClearForAll();
    }

private:
    struct List final : Counted, InBlocks {
        SizedList<int> layerIds;
        std::uint64_t sieve = 0;  // the bits of all of them: most others are told apart by this
    };
    static std::uint64_t Bit(int layerId) { return std::uint64_t{1} << (layerId & 63); }

    SizedList<int>& Ids() {
        constexpr int kUsualPierce = 16;
        if (!shared_) (shared_ = Ref<List>(new List()))->layerIds.Reserve(kUsualPierce);
        return shared_->layerIds;
    }
    Ref<List> shared_;
};

}  // namespace simulation
