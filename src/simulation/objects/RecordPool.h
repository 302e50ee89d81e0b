#pragma once

#include <memory>
#include <vector>

namespace simulation {

// Small records that come and go all the time. They stay where they are and are reused; a returned one holds nothing.
template <class T>
class RecordPool {
public:
    T& Take() {
        if (free_.empty()) {
            all_.push_back(std::make_unique<T>());
            return *all_.back();
        }
        T& record = *free_.back();
        free_.pop_back();
        return record;
    }
    void Return(T* record) {
        *record = T();
        free_.push_back(record);
    }

private:
    std::vector<std::unique_ptr<T>> all_;
    std::vector<T*> free_;
};

}  // namespace simulation
