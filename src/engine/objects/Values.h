#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/Object.h"
#include "util/Blocks.h"

// Kinds of fields that have no better home.
namespace engine {

class ComponentClass;

// A number over time, straight between its keys and level beyond them. In a document: "0 1 0" are even keys from time 0
// to 1, "0 0, 0.2 1, 2 0" pairs of time and value.
struct Curve {
    struct Key {
        float time, value;
    };
    util::BlockVector<Key> keys;

    float At(float time) const;  // 0 without keys
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }
};

// What a document tells a component to do: `Class.Operation` or `Class.Operation(argument)`, several with ";" between.
// It is told to the nearest component of that class on the object or above it, else to the only one that there is.
class Action {
public:
    explicit operator bool() const { return !calls_.empty(); }

    // If an operation takes an argument and the document gives none, it gets `value`: a toggle's state, a field's text.
    void Invoke(const Object& from, std::string_view value = {}) const;

    struct Call {
        const ComponentClass* receiver;
        void (*operation)(Component& receiver, std::string_view argument);
        std::string argument;
        bool hasArgument;
        std::string_view name;  // of the operation
    };
    const std::vector<Call>& Calls() const { return calls_; }
    void Add(Call call) { calls_.push_back(std::move(call)); }

private:
    std::vector<Call> calls_;
};

}  // namespace engine
