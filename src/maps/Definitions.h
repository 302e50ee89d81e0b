#pragma once

#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/objects/Component.h"
#include "models/core/Model.h"

// What the components of a map share in making their definitions. Each has a `Def` that builds one when first asked.
namespace maps {

using async::Weak;
using engine::Component;
using engine::Object;
using models::Array;
using util::Ref;
using util::Text;
using util::Vector2;
using util::Vector3;

// A map cannot be played as it is written.
class MapError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
    MapError(const Object& at, std::string_view what);  // "maps/MillPond.xml:7: what"
};

// What a field of `owner` refers to; a MapError if that is nothing.
template <class T>
T& Required(const Weak<T>& reference, const Component& owner, std::string_view field) {
    if (!reference) throw MapError(owner.GetObject(), std::string(field) + " is not set");
    return *reference;
}

template <class T>
Array<T> ToArray(const std::vector<Ref<T>>& definitions) {
    Array<T> array(static_cast<int>(definitions.size()));
    for (int i = 0; i < array.Length(); ++i) array.Set(i, definitions[i].Get());
    return array;
}

template <class Values>
auto ToValueArray(const Values& values) {
    Array<typename Values::value_type> array(static_cast<int>(values.size()));
    for (int i = 0; i < array.Length(); ++i) array[i] = values[i];
    return array;
}

// The definitions of those that are enabled and have one. Without any components there is no array.
template <class T, class Components>
Array<T> ToDefArray(const Components& components) {
    if (components.empty()) return nullptr;
    std::vector<Ref<T>> definitions;
    for (const auto& component : components) {
        if (!component || !component->IsEnabled()) continue;
        if (Ref<T> definition = component->Def()) definitions.push_back(definition);
    }
    return ToArray(definitions);
}

}  // namespace maps
