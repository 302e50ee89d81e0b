#pragma once

#include <utility>
#include <vector>

namespace util {

// Spare vectors of one element type, one pool a thread. They come back as they were returned: empty them first.
template <class T>
class ListCache {
public:
    static std::vector<T> Borrow() {
        if (lists_.empty()) return {};
        std::vector<T> list = std::move(lists_.back());
        lists_.pop_back();
        return list;
    }
    static void Return(std::vector<T> list) { lists_.push_back(std::move(list)); }

private:
    static inline thread_local std::vector<std::vector<T>> lists_;
};

}  // namespace util
