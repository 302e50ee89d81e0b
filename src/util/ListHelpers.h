#pragma once

#include "util/SizedList.h"
#include "util/Vectors.h"

namespace util {

// Destroying one object may take others out of the list, so the walk goes over a copy. The list ends up empty.
template <class T>
void DestroyReusables(SizedList<T*>& objects) {
    ScratchList<T*> all;
    all->Set(objects);
    for (T* object : *all) object->Destroy();
    objects.Clear();
}

// Adds the points below the given ones to the second list.
inline void FlattenVector3List(const SizedList<Vector3>& points, SizedList<Vector2>& flattened) {
    for (const Vector3& point : points) flattened.Add(point.ToVector2());
}

}  // namespace util
