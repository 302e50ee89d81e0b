#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "simulation/objects/RootObject.h"
#include "util/Text.h"
#include "util/Vectors.h"

namespace simulation {

// Visits what a match is made of at this moment. The same visit gives the fingerprint that peers, recordings and tests
// compare, and a readable dump, so that a mismatch leads to the first value that differs.
//
// A class of simulated objects declares `void State(MatchState& s)` and names the fields that change during its life:
//     s.Add("pierce", pierce);
class MatchState {
public:
    explicit MatchState(std::string* dump = nullptr) : dump_(dump) {}

    std::uint64_t Hash() const { return hash_; }

    void Add(std::string_view name, bool value) { AddBits(name, value, value ? "true" : "false"); }
    void Add(std::string_view name, int value);
    void Add(std::string_view name, float value);
    void Add(std::string_view name, double value);
    void Add(std::string_view name, Text value);
    void Add(std::string_view name, const Vector2& value);
    void Add(std::string_view name, const Vector3& value);
    // Another object: by its id, as long as that life lasts.
    template <class T>
    void Add(std::string_view name, const Handle<T>& value) {
        Add(name, value.Get() ? value.Id() : -1);
    }

    template <class T>
    void Add(std::string_view name, const std::optional<T>& value) {
        Add(name, value.has_value());
        if (value) Add(name, *value);
    }
    template <class List>
        requires requires(const List& list) { list.begin() != list.end(); }
    void Add(std::string_view name, const List& values) {
        int count = 0;
        for (const auto& value : values) {
            Add(name, value);
            ++count;
        }
        Add(name, count);
    }
    template <class T>
        requires requires(const T& value, MatchState& state) { value.State(state); }
    void Add(std::string_view name, const T& value) {
        Begin(name);
        value.State(*this);
    }

    void Begin(std::string_view heading);  // a group of values, an object for instance

private:
    void AddBits(std::string_view name, std::uint64_t bits, std::string_view text);

    std::uint64_t hash_ = 14695981039346656037u;
    std::string* dump_;
};

}  // namespace simulation
