/*
 * Walks from a root through elements and reference fields, collecting each object once, then nulls
 * the reference fields of all it found. Clearing waits for the end of the walk, since it cuts the
 * very links the walk follows.
 */
#pragma once

#include <set>

#include "loader/Graph.h"

namespace loader {

// Lets go of a graph that may contain circles, which references alone would keep alive.
inline void TakeApart(const Ref<Object>& root) {
    std::set<Ref<Object>,
             decltype([](const Ref<Object>& a, const Ref<Object>& b) { return a.Address() < b.Address(); })>
        found;
    std::vector<Ref<Object>> open{root};
    StoredFields fields;
    while (!open.empty()) {
        const Ref<Object> object = open.back();
        open.pop_back();
        if (!object || !found.insert(object).second) continue;
        for (int i = 0; i < ElementCount(*object); ++i) open.push_back(ElementAt(*object, i));
        for (const FieldInfo* field : fields.Of(object->Class()))
            if (field->IsReference()) open.push_back(field->Reference(*object));
    }
    // The set holds references of its own, so no object dies while its fields are still being
    // cleared.
    for (const Ref<Object>& object : found) {
        for (const FieldInfo* field : fields.Of(object->Class()))
            if (field->IsReference()) field->Reference(*object) = nullptr;
    }
}

}  // namespace loader
