#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

namespace util {

// A map that is walked in the order its keys came; removing one keeps the order of the rest. Looking up compares a
// handful of keys, and hashes above that. Adding and removing move entries: keep no pointer to a value over either.
template <class Key, class Value>
class OrderedMap {
public:
    struct Entry {
        Key key;
        Value value;
    };

    int Count() const { return static_cast<int>(entries_.size()); }
    bool IsEmpty() const { return entries_.empty(); }
    bool Contains(const Key& key) const { return IndexOf(key) >= 0; }

    // Null when the key is missing.
    Value* Find(const Key& key) {
        const int index = IndexOf(key);
        return index < 0 ? nullptr : &entries_[index].value;
    }
    const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }

    // The value of the key; a new key comes last and starts with an empty value.
    Value& operator[](const Key& key) {
        if (Value* value = Find(key)) return *value;
        entries_.push_back({key, Value()});
        Index(Count() - 1);
        return entries_.back().value;
    }

    // False, and nothing changes, when the key is there already.
    bool Add(const Key& key, Value value) {
        if (Contains(key)) return false;
        entries_.push_back({key, std::move(value)});
        Index(Count() - 1);
        return true;
    }

    bool Remove(const Key& key) {
        const int index = IndexOf(key);
        if (index < 0) return false;
        [[maybe_unused]] const Entry removed = std::move(entries_[index]);  // goes last: what it owns may look in here
        entries_.erase(entries_.begin() + index);
        IndexAll();
        return true;
    }
    void Clear() {
        std::vector<Entry> removed;
        removed.swap(entries_);
        places_.clear();
    }

    // Entries by place in the order. Never change a key through them.
    Entry& At(int index) { return entries_[index]; }
    const Entry& At(int index) const { return entries_[index]; }
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    static constexpr int kShort = 8;
    static constexpr std::int32_t kFree = -1;

    int IndexOf(const Key& key) const {
        if (places_.empty()) {
            for (int i = 0; i < Count(); ++i) {
                if (entries_[i].key == key) return i;
            }
            return -1;
        }
        for (std::size_t at = Home(key);; at = (at + 1) & (places_.size() - 1)) {
            const std::int32_t place = places_[at];
            if (place == kFree || entries_[place].key == key) return place;
        }
    }

    std::size_t Home(const Key& key) const {
        std::uint64_t hash;
        if constexpr (requires { key.Hash(); }) hash = key.Hash();
        else hash = std::hash<Key>()(key);
        return (hash * 0x9e3779b97f4a7c15u >> 32) & (places_.size() - 1);
    }

    // At most half of the table is in use.
    void Index(int index) {
        if (Count() <= kShort) return;
        if (places_.size() < 2 * entries_.size()) return IndexAll();
        std::size_t at = Home(entries_[index].key);
        while (places_[at] != kFree) at = (at + 1) & (places_.size() - 1);
        places_[at] = index;
    }
    void IndexAll() {
        if (Count() <= kShort) return places_.clear();
        std::size_t size = 4 * kShort;
        while (size < 2 * entries_.size()) size *= 2;
        places_.assign(size, kFree);
        for (int i = 0; i < Count(); ++i) Index(i);
    }

    std::vector<Entry> entries_;
    std::vector<std::int32_t> places_;  // open addressing into the entries; empty while there are few
};

}  // namespace util
