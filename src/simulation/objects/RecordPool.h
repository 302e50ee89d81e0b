#pragma once

#include <algorithm>
#include <vector>

namespace simulation {

// Small records that come and go all the time. They stay where they are and are reused; a returned one holds nothing.
template <class T>
class RecordPool {
public:
    T& Take() {
        if (free_.empty()) Restock();
        T& record = *free_.back();
        free_.pop_back();
        return record;
    }
    void Return(T* record) {
        *record = T();
        free_.push_back(record);
    }

private:
    // Twice as many as before, side by side.
    void Restock() {
        std::vector<T>& block = blocks_.emplace_back(std::max<std::size_t>(count_, 64));
        count_ += block.size();
        free_.reserve(count_);
        for (T& record : block) free_.push_back(&record);
    }

    std::vector<std::vector<T>> blocks_;
    std::vector<T*> free_;
    std::size_t count_ = 0;
};

}  // namespace simulation
