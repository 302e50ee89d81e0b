#pragma once

#include "util/SizedList.h"

namespace util {

// A list that keeps the order of its function: `sortFunction(a, b)` gives 1 or more when a belongs after b, 0 when they
// tie, else a negative number. Only Add sorts; AddRange, Set, writing a slot and the swapping removals are the caller's
// affair.
//
// Where an item goes among its equals is a rule of the game: buffs of one priority apply in the order of this list, and
// adding and multiplying do not commute. It goes directly before the equal that the search below meets first, so five
// equal items A to E end as B, D, E, C, A. No library search does the same.
template <class T>
class SortedSizedList : public SizedList<T> {
public:
    using SortFunction = int (*)(T, T);
    explicit SortedSizedList(SortFunction sortFunction) : sortFunction_(sortFunction) {}

    void Add(T item) {
        const int place = this->IsEmpty() ? 0 : SortedInsert(item);
        SizedList<T>::Add(item);
        for (int i = this->Count() - 1; i > place; --i) this->Item(i) = this->Item(i - 1);
        this->Item(place) = item;
    }
    void InsertRange(int index, const SizedList<T>& items) = delete;
    template <class Comparison>
    void Sort(Comparison&& comparison) = delete;

private:
    int SortedInsert(const T& item) const {
        int minIndex = 0, maxIndex = this->Count();
        for (;;) {
            const int middle = minIndex + (maxIndex - minIndex) / 2;
            const int order = sortFunction_(this->Item(middle), item);
            if (order == 0) return middle;
            const bool isLast = maxIndex - minIndex < 2;
            if (order > 0) {
                if (isLast) return minIndex;
                maxIndex = middle;
            } else {
                if (isLast) return maxIndex;
                minIndex = middle;
            }
        }
    }

    SortFunction sortFunction_;
};

}  // namespace util
