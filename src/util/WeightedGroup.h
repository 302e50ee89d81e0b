#pragma once

#include <algorithm>
#include <cassert>
#include <utility>
#include <vector>

namespace util {

// Picks one of several by weight. For what is only seen, such as idle animations: the random numbers are the caller's,
// a function that gives a float from 0 to 1, and not those of a match.
template <class T>
class WeightedGroup {
public:
    void Add(T target, float weight) {
        items_.push_back({std::move(target), weight});
        NormalizeWeights();
    }
    int Count() const { return static_cast<int>(items_.size()); }
    void Clear() { items_.clear(); }

    // The first whose share of [0, 1] holds the number, both ends included; the last when rounding left a gap.
    const T& Get(float randomSelector) const {
        assert(!items_.empty());
        randomSelector = std::clamp(randomSelector, 0.0f, 1.0f);
        for (const WeightedItem& item : items_) {
            if (item.rangeLow <= randomSelector && randomSelector <= item.rangeHigh) return item.target;
        }
        return items_.back().target;
    }
    template <class Random>
    const T& GetRandom(Random&& random) const {
        return Get(random());
    }
    template <class Random>
    const T& GetRandomItem(float min, float max, Random&& random) const {
        min = std::clamp(min, 0.0f, 1.0f);
        max = std::clamp(max, 0.0f, 1.0f);
        return Get(min + (max - min) * random());
    }
    template <class Random>
    std::vector<T> GetRandomSet(int howMany, Random&& random, std::vector<T> targetList = {}) const {
        for (int i = 0; i < howMany; ++i) targetList.push_back(GetRandom(random));
        return targetList;
    }

private:
    struct WeightedItem {
        T target;
        float weight;
        float rangeLow = 0, rangeHigh = 0;
    };

    void NormalizeWeights() {
        float sum = 0;
        for (const WeightedItem& item : items_) sum += item.weight;
        if (sum == 0) sum = 0.00001f;
        float total = 0;
        for (WeightedItem& item : items_) {
            const float normalisedWeight = item.weight / sum;
            item.rangeLow = total;
            total += normalisedWeight;
            item.rangeHigh = total;
        }
    }

    std::vector<WeightedItem> items_;
};

}  // namespace util
