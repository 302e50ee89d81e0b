/*
 * Reads curves and carries out the actions of documents. Invoke looks up the receiver anew for
 * each call, first on the object and its ancestors, then through Stage::Search.
 */
#include "engine/objects/Values.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/objects/Component.h"
#include "engine/objects/Stage.h"
#include "engine/objects/Whereabouts.h"

namespace engine {
namespace {

Component* FindOn(const Object& object, const ComponentClass& wanted) {
    for (Component* component : object.Components()) {
        if (component->Class().IsA(wanted)) return component;
    }
    return nullptr;
}

Component& FindReceiver(const Object& from, const ComponentClass& wanted) {
    for (const Object* object = &from; object; object = object->Parent()) {
        if (Component* found = FindOn(*object, wanted)) return *found;
    }
    std::vector<Component*> found;
    // Inactive objects count only if no active one has the component. The callback returns false
    // to keep the search going, so that several candidates are noticed and refused below.
    for (const Reach reach : {Reach::active, Reach::all}) {
        Stage::Current().Search(reach, [&](Object& object) {
            if (Component* one = FindOn(object, wanted)) found.push_back(one);
            return false;
        });
        if (!found.empty()) break;
    }
    if (found.size() == 1) return *found.front();
    throw std::logic_error(
        fmt::format("an action of {} finds {} {}", Whereabouts(from), found.size(), wanted.name.View()));
}

}  // namespace

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    // Needs keys sorted by time. `next` is strictly later than `time`, so the division below is
    // never by zero: between "0 0" and "0.2 1", time 0.05 gives 0.25.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return next->value;
    const Key& last = next[-1];
    if (next == keys.end()) return last.value;
    return last.value + (next->value - last.value) * (time - last.time) / (next->time - last.time);
}

void Action::Invoke(const Object& from, std::string_view value) const {
    for (const Call& call : calls_) {
        // An earlier call may have destroyed the object; the rest are then skipped.
        if (from.IsAlive())
            call.operation(FindReceiver(from, *call.receiver), call.hasArgument ? call.argument : value);
    }
}

}  // namespace engine
