/*
 * Finds the object or component that a field names. Nearest walks from the field's object outwards
 * and lets a callback collect matches from each start that fits the first name; the callback
 * follows the rest of the path. TheOne then turns the list into one result or an ExpressionError.
 * For components, ComponentSearch also filters by class and id, and FindComponent may search
 * twice.
 */
#include "authoring/cascade/References.h"

#include <fmt/core.h>

#include <optional>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "engine/xml/FaultKinds.h"

namespace authoring {
namespace {

constexpr auto kNowhere = std::string_view::npos;

// Searches outwards, and stops at the first ring that holds anything. Without a first name every object is a start.
template <class T, class Collect>
std::vector<T*> Nearest(SceneObject& from, std::string_view firstName, Collect&& collect) {
    std::vector<T*> found;
    const auto visit = [&](const auto& self, SceneObject& object, const SceneObject* searched, bool isTop) -> void {
        if (firstName.empty() || object.name == firstName) collect(object, found);
        // Without a first name, an object that has a match itself is nearer than what lies below
        // it, so the search ends there. A state is entered only as the top of a ring, which means
        // that the search began inside it.
        if ((isTop && !found.empty() && firstName.empty()) || (object.isState && !isTop)) return;
        for (const auto& child : object.children)
            if (child.get() != searched) self(self, *child, nullptr, false);
    };
    if (firstName == ".") collect(from, found);
    const SceneObject* searched = nullptr;
    // Each ring is searched to its end, so a child and a grandchild of the same name both count
    // and are ambiguous. The ring before held nothing, so it is left out.
    for (SceneObject* at = &from; at && found.empty(); searched = at, at = at->parent)
        visit(visit, *at, searched, true);
    if (found.empty()) {
        for (SceneObject* object : from.project.Named(firstName)) collect(*object, found);
    }
    return found;
}

template <class T>
T& TheOne(const std::vector<T*>& found, std::string_view what, std::string_view reference) {
    if (found.empty())
        throw ExpressionError(fmt::format("there is no {} '{}'", what, reference), engine::xml::FaultKind::unknownName,
                              reference, what);
    if (found.size() == 1) return *found[0];
    const Place first = found[0]->place, second = found[1]->place;
    throw ExpressionError(fmt::format("'{}' could be {}:{} or {}:{}", reference, first.file.View(), first.line,
                                      second.file.View(), second.line));
}

std::string_view FirstName(std::string_view path) { return path.substr(0, path.find('/')); }
std::string_view AfterFirstName(std::string_view path) {
    return path.find('/') == kNowhere ? "" : path.substr(path.find('/') + 1);
}

struct ComponentSearch {
    std::string_view path;
    const ItemClass* wanted;
    const ItemClass* named;
    std::optional<std::string_view> id;

    bool Accepts(const CascadingItem& item) const {
        return (!wanted || item.type.IsA(*wanted)) && (!named || item.type.IsA(*named)) && (!id || item.id == *id);
    }

    Items From(SceneObject& from) const {
        return Nearest<CascadingItem>(from, FirstName(path), [&](SceneObject& start, Items& found) {
            const SceneObject* object = start.Follow(AfterFirstName(path));
            // A start whose path breaks off adds nothing, so a nearer object of the same first
            // name does not hide a complete path further out.
            if (!object) return;
            for (const auto& item : object->items)
                if (Accepts(*item)) found.push_back(item.get());
        });
    }
};

}  // namespace

SceneObject& FindObject(SceneObject& from, std::string_view reference) {
    const auto follow = [&](SceneObject& start, std::vector<SceneObject*>& found) {
        if (SceneObject* object = start.Follow(AfterFirstName(reference))) found.push_back(object);
    };
    return TheOne(Nearest<SceneObject>(from, FirstName(reference), follow), "object", reference);
}

CascadingItem& FindComponent(SceneObject& from, std::string_view reference, const ItemClass* wanted) {
    const std::size_t hash = reference.find('#');
    ComponentSearch search{.path = reference.substr(0, hash), .wanted = wanted};
    if (hash != kNowhere) search.id = reference.substr(hash + 1);
    Items found = search.From(from);

    // No object of that name: its last part may be a class.
    const std::size_t slash = search.path.rfind('/');
    // Set after the first search, which must not filter by class: an object goes before a class of
    // the same name. In "Blast/ArcEmission" the second search takes Blast as the path; in
    // "ArcEmission" alone, slash + 1 wraps to 0 and the path becomes empty.
    search.named = ItemClass::Find(search.path.substr(slash + 1));
    if (found.empty() && search.named) {
        search.path = slash == kNowhere ? "" : search.path.substr(0, slash);
        found = search.From(from);
    }
    return TheOne(found, wanted ? wanted->name : "component", reference);
}

}  // namespace authoring
