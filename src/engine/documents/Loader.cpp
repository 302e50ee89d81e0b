/*
 * Builds in three rounds: first the tree of sleeping objects with their components, then the
 * components' fields, last the components' own checks. The fields wait because a reference may
 * name an object that stands further down in the document. The entries of built_ mirror the object
 * tree, and searches by name walk them; unfilled_ remembers which element gives a component its
 * fields. A value that cannot be read or bound is thrown as a BadValue and becomes a fault where
 * the element is known, after which the work goes on.
 */
#include "engine/documents/Loader.h"

#include <algorithm>
#include <cctype>

#include <fmt/format.h>

#include "engine/documents/Box.h"
#include "engine/objects/Making.h"
#include "engine/ui/Controls.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace engine {
namespace {

using Shape = FieldKind::Shape;
using xml::FaultKind;

// <with.CLASS> adds a component to the object around it, and <field.NAME> gives one field of a
// component or a record.
constexpr std::string_view kWith = "with.", kField = "field.";

xml::Fault Misplaced(const xml::Node& node) {
    if (!node.IsElement()) return "text cannot stand here";
    return {FaultKind::unknownElement, node.name, fmt::format("<{}> cannot stand here", node.name.View())};
}

xml::Fault NoField(std::string_view owner, std::string_view name) {
    return {FaultKind::unknownField, name, fmt::format("{} has no field '{}'", owner, name), owner};
}

// On an element that stands for both an object and its component these go to the object.
// `resource` is let through here too, though ReadObjectAttribute does nothing with it.
bool IsOfObject(std::string_view attribute) {
    for (const std::string_view name :
         {"name", "active", "tag", "layer", "box", "position", "rotation", "scale", "resource"}) {
        if (attribute == name) return true;
    }
    return false;
}

// A capital letter marks an object, which keeps it apart from `with.`, `field.` and `states`. The
// cast is needed because isupper is undefined for negative values.
bool IsObject(const xml::Node& node) {
    return node.IsElement() && std::isupper(static_cast<unsigned char>(node.name.View()[0]));
}

// A component that the user of a template gives to its root takes the place of the template's own.
bool IsReplaced(const xml::Node& component, const xml::Node& object) {
    // The comparison of addresses means "later among the same siblings", so `component` must be an
    // element of `object.children` and not a copy. Two equal components of one scope both stay.
    return std::ranges::any_of(object.children, [&](const xml::Node& other) {
        return other.name == component.name && other.scope != component.scope && &other > &component;
    });
}

// Tables of states are found by the animators that name them.
bool IsDefinition(const xml::Node& node) { return node.name == "states"; }

// A list is judged by its items; a list of records does not count, even if the records hold
// references.
bool HoldsReferences(const FieldKind& kind) {
    return (kind.shape == Shape::list ? *kind.item : kind).shape == Shape::reference;
}

// On a canvas a place has two numbers and a turn one.
Vector3 ReadVector(std::string_view text, Vector3 (*ofOne)(float), float third) {
    // With third = 1, "2 3" gives (2, 3, 1). One number is refused where `ofOne` is null, as for a
    // position.
    const std::vector<float> n = ReadNumbers(text);
    if (n.size() == 1 && ofOne) return ofOne(n[0]);
    if (n.size() != 2 && n.size() != 3) throw BadValue("a vector");
    return {n[0], n[1], n.size() == 3 ? n[2] : third};
}

}  // namespace

Object* Loader::Build(std::span<const xml::Node> roots) {
    // This entry has neither object nor node; climbs through `parent` end at it. built_ is a
    // deque, so references to its entries stay valid while more are added at the end.
    Built& top = built_.emplace_back();
    for (const xml::Node& node : roots) {
        if (IsObject(node)) BuildObject(node, top);
        else if (!IsDefinition(node)) Refuse(node, Misplaced(node));
    }
    // `source` refers to the nodes of `roots` and to entries of built_, so `roots` must live until
    // the end of Build.
    for (const auto& [component, source] : unfilled_) {
        Fields f;
        component->Describe(f);
        Fill(f, source, component);
    }
    // A loop of its own, so that a check can rely on the fields of other components as well.
    for (const auto& [component, source] : unfilled_) {
        try {
            component->CheckDocument();
        } catch (const BadValue& wanted) {
            Refuse(source.node,
                   {FaultKind::unknownObject, wanted.word, fmt::format("{}: {}", source.owner, wanted.what())});
        } catch (const std::runtime_error& error) {
            Refuse(source.node, {FaultKind::unknownObject, "", fmt::format("{}: {}", source.owner, error.what())});
        }
    }
    // Groups may have been asked for their layout before they had their fields, so they are asked again.
    for (const Built& built : built_) {
        if (built.object) built.object->RequestLayout();
    }
    // Null if no root was an object, as with nothing but tables of states.
    return top.children.empty() ? nullptr : top.children.front()->object;
}

// Makes the object, its components and, by recursion, its children. <Foo name="bar"> becomes an
// object "bar" with a Foo component; without the attribute it is called "Foo". <Object> brings no
// component of its own.
void Loader::BuildObject(const xml::Node& node, Built& parent) {
    Object& object = Object::MakeAsleep(parent.object, scene_);
    Built& built = built_.emplace_back(&object, &node, &parent);
    parent.children.push_back(&built);
    object.name = node.name;
    // Follows the uses to the last one, so that an object out of nested templates gets the place
    // of the outermost use as its origin.
    const xml::Place* outermost = &node.place;
    while (outermost->use) outermost = outermost->use.get();
    object.origin = {outermost->file, outermost->line};

    const bool isBare = node.name == "Object";
    // `box` has a turn of its own before the others, because `position` is added to the place the
    // object has by then. The order of attributes in the document thus makes no difference between
    // the two.
    for (const bool isTurnOfBox : {true, false}) {
        for (const xml::Attribute& attribute : node.attributes) {
            if ((attribute.name == "box") != isTurnOfBox) continue;
            try {
                // An attribute that is not the object's is refused here only for <Object>;
                // elsewhere it may be a field of the plain component, and ReadAttributes judges
                // it.
                if (IsOfObject(attribute.name)) ReadObjectAttribute(object, attribute);
                else if (isBare) Refuse(node, NoField("Object", attribute.name));
            } catch (const BadValue& wanted) { Refuse(node, wanted.In(attribute.name, attribute.value)); }
        }
    }
    if (!isBare) AddComponent(node.name, node, built, true);
    // Other children of an element with a plain component are left to Fill. <Object> has no such
    // component, so they are refused here.
    for (const xml::Node& child : node.children) {
        if (IsObject(child)) BuildObject(child, built);
        else if (child.name.StartsWith(kWith)) {
            if (!IsReplaced(child, node)) AddComponent(child.name.View().substr(kWith.size()), child, built, false);
        } else if (isBare && !IsDefinition(child)) Refuse(child, Misplaced(child));
    }
}

// An object at (10, 0, 0) with position="3 4" goes to (13, 4, 0). rotation="90" turns about z, and
// scale="2" scales all three axes where "2 3" leaves z at 1. Bad text throws, and BuildObject adds
// the attribute's name to the fault.
void Loader::ReadObjectAttribute(Object& object, const xml::Attribute& attribute) {
    const auto& [name, text] = attribute;
    if (name == "name") object.name = text;
    else if (name == "active") ReadValue(reading_, text, object.isActiveSelf_);
    else if (name == "tag") object.tag = text;
    else if (name == "layer") object.layer = text;
    else if (name == "box") ApplyBox(text, object);
    else if (name == "position") object.SetLocalPosition(object.LocalPosition() + ReadVector(text, nullptr, 0));
    else if (name == "rotation")
        object.SetLocalRotation(Rotation::Euler(ReadVector(text, [](float z) { return Vector3{0, 0, z}; }, 0)));
    else if (name == "scale") object.SetLocalScale(ReadVector(text, [](float all) { return Vector3::one * all; }, 1));
}

// Adds the component empty and queues it for Build to fill. A class without `make` counts as
// abstract. A skipped unknown class is not queued, so its attributes and fields raise no faults
// either.
void Loader::AddComponent(std::string_view className, const xml::Node& node, const Built& carrier, bool isPlain) {
    const ComponentClass* type = ComponentClass::Find(className);
    if (type && type->make) {
        try {
            unfilled_.push_back({&carrier.object->Adopt(MakeComponent(*type)), {node, carrier, type->name, isPlain}});
        } catch (const std::runtime_error& error) { Refuse(node, error.what()); }
    } else if (type) Refuse(node, fmt::format("{} is abstract", className));
    else if (!skipsUnknownClasses_)
        Refuse(node,
               {FaultKind::unknownElement, className, fmt::format("there is no class or template '{}'", className)});
}

// Serves components and records alike; for a record `component` is null. Attributes come first,
// then child elements, and last a search by name for references that neither of them gave. `given`
// has one flag for each field, at the field's index in f.fields.
void Loader::Fill(const Fields& f, const Source& source, Component* component) {
    std::vector<bool> given(f.fields.size());
    ReadAttributes(f, source, given);
    for (const xml::Node& child : source.node.children) {
        // BuildObject has dealt with these children of a plain element. Under <with.…> or
        // <field.…> nobody has, so there they go on and may be refused.
        if (IsDefinition(child) || (source.isPlain && (IsObject(child) || child.name.StartsWith(kWith)))) continue;
        if (!child.name.StartsWith(kField)) {
            // The component may claim an element as its own before it counts as misplaced.
            if (component && child.IsElement() && component->ReadElement(child, reading_)) continue;
            Refuse(child, Misplaced(child));
        } else if (const Fields::Field* field = f.Find(child.name.View().substr(kField.size()))) {
            // Only the first entry of a list clears it. If an attribute gave the list already, the
            // entries are appended to those items.
            ReadEntry(*field, child, source, !given[field - f.fields.data()]);
            given[field - f.fields.data()] = true;
        } else {
            Refuse(child, NoField(source.owner, child.name.View().substr(kField.size())));
        }
    }
    for (std::size_t i = 0; i < f.fields.size(); ++i) {
        if (!given[i] && HoldsReferences(*f.fields[i].kind)) BindByName(f.fields[i], source);
    }
}

// For a plain component the object's attributes are passed over, unless the class has a field of
// the same name: then it is unclear who is meant. In <with.…> the same attribute is simply the
// field.
void Loader::ReadAttributes(const Fields& f, const Source& source, std::vector<bool>& given) {
    for (const auto& [name, text] : source.node.attributes) {
        const Fields::Field* field = f.Find(name);
        if (source.isPlain && IsOfObject(name)) {
            if (!field) continue;
            Refuse(source.node, fmt::format("'{}' may mean the object or its {}: write <Object><with.{}/></Object>",
                                            name.View(), source.owner, source.owner));
        } else if (!field) {
            Refuse(source.node, NoField(source.owner, name));
        } else {
            // Set before reading, so that a faulty value is reported once and not followed by a
            // search by name.
            given[field - f.fields.data()] = true;
            try {
                ReadField(*field->kind, field->address, text, source);
            } catch (const BadValue& wanted) {
                // Where unknown classes are skipped, an action that cannot be read is passed over
                // without a fault.
                if (skipsUnknownClasses_ && field->kind == &detail::KindOf<Action>::kind) continue;
                Refuse(source.node, wanted.In(fmt::format("{}.{}", source.owner, name.View()), text));
            }
        }
    }
}

void Loader::ReadField(const FieldKind& kind, void* address, std::string_view text, const Source& source) {
    switch (kind.shape) {
        case Shape::value: return kind.read(reading_, text, address);
        case Shape::record: throw BadValue("the way to give a record: write <field.NAME …/>");
        case Shape::reference:
            // Empty text leaves the reference as it is. As the field counts as given, this also
            // turns off the search by name.
            if (!text.empty()) Bind(kind, address, Follow(source.carrier, text), source);
            return;
        case Shape::list:
            // Items that the component put there itself are dropped before those of the document
            // are added.
            kind.clear(address);
            for (const std::string_view item : SplitList(text, kind.item->hasWords)) {
                // One item may add several references, since Bind appends each fitting object of
                // that name.
                if (HoldsReferences(kind)) Bind(kind, address, Follow(source.carrier, item), source);
                else ReadField(*kind.item, kind.append(address), item, source);
            }
    }
}

// <field.NAME …/> gives a record, or one more item of a list: a record by its attributes, anything else by `value`.
void Loader::ReadEntry(const Fields::Field& field, const xml::Node& entry, const Source& source, bool isFirst) {
    const bool isList = field.kind->shape == Shape::list;
    if (isList && isFirst) field.kind->clear(field.address);
    const FieldKind& kind = isList ? *field.kind->item : *field.kind;
    Fields::Field item = field;
    // A record describes its own fields, and anything else is made to look like a record with the
    // one field `value`, so that Fill can read both.
    item.kind = &kind;
    item.address = isList ? field.kind->append(field.address) : field.address;
    item.names = "value";
    item.index = 0;

    Fields f;
    if (kind.shape == Shape::record) kind.describe(item.address, f);
    else f.fields.push_back(item);
    // Not plain, so `name` or `scale` here are fields of the entry. The carrier stays the
    // component's object, and paths in the entry start from there.
    Fill(f, {entry, source.carrier, field.Name(), false}, nullptr);
}

// Binds a reference that the document left out to what is called like the field: `title` takes the
// object "title" below the carrier. An optional field looks only at what is seen without entering
// templates.
void Loader::BindByName(const Fields::Field& field, const Source& source) {
    std::vector<const Built*> candidates = Below(source.carrier, field.Name());
    if (candidates.empty() && !field.isOptional) {
        // Now looks into templates too: at the heading of a Dialog, say. But the text of a button belongs to that
        // button.
        candidates = Below(source.carrier, field.Name(), Sight::whole);
        // Climbs from the candidate's parent to the carrier, which is not tested itself. A
        // candidate that is a Control stays; one inside another Control goes.
        std::erase_if(candidates, [&](const Built* built) {
            while ((built = built->parent) != &source.carrier)
                if (built->object->Get<Control>()) return true;
            return false;
        });
    }
    if (candidates.empty()) {
        if (!field.isOptional)
            Refuse(source.node, {FaultKind::unknownObject, field.Name(),
                                 fmt::format("{} looks below itself for '{}', and sees no object of that name",
                                             source.owner, field.Name()),
                                 fmt::format("{}.{}", source.owner, field.Name())});
        return;
    }
    try {
        Bind(*field.kind, field.address, candidates, source);
    } catch (const BadValue& wanted) {
        // The document holds no text to quote, so the fault tells of the search instead.
        Refuse(source.node, {wanted.kind, field.Name(),
                             fmt::format("{0} looks below itself for '{1}', which is not {2}", source.owner,
                                         field.Name(), wanted.what()),
                             fmt::format("{}.{}", source.owner, field.Name())});
    }
}

// What a template brought is seen from its own root and from within, not from above.
std::vector<const Loader::Built*> Loader::Below(const Built& top, std::string_view name, Sight sight) {
    // Finds at any depth, in document order, without `top` itself. `hidden` is a stack of the
    // scopes opened between `top` and the current entry.
    std::vector<const Built*> found;
    std::vector<int> hidden;
    const auto search = [&](const auto& search, const Built& parent) -> void {
        for (const Built* child : parent.children) {
            const xml::Node& node = *child->node;
            // Tested before its own scopes are hidden, so a template's root is seen from above
            // while its inside is not. The scopes that `top` opened are not added, so a template's
            // root sees its own parts.
            if (child->object->name == name && std::ranges::find(hidden, node.scope) == hidden.end())
                found.push_back(child);
            const std::size_t before = hidden.size();
            if (sight == Sight::own) hidden.insert(hidden.end(), node.opens.begin(), node.opens.end());
            search(search, *child);
            // Siblings must not inherit what this child has hidden.
            hidden.resize(before);
        }
    };
    search(search, top);
    return found;
}

// Each name may lie at any depth below the one before it. Only the first part of a path also
// climbs, up to the entry above the roots. "title" may thus find an object beside an ancestor, but
// "./title" looks below `from` alone, because "." has used up the first turn.
std::vector<const Loader::Built*> Loader::Follow(const Built& from, std::string_view path) {
    std::vector<const Built*> found{&from};
    for (bool isFirst = true; !path.empty(); isFirst = false) {
        const std::string_view name = util::TakeUntil(path, '/');
        if (name == ".") continue;
        std::vector<const Built*> next;
        for (const Built* start : found) {
            if (name == "..") {
                // Above a root there is no object, so ".." leads nowhere from there.
                if (start->parent->object) next.push_back(start->parent);
                continue;
            }
            std::vector<const Built*> below = Below(*start, name);
            // Looks into the templates below before it looks further up, where the same name means another object.
            if (below.empty()) below = Below(*start, name, Sight::whole);
            while (isFirst && below.empty() && (start = start->parent)) below = Below(*start, name);
            next.insert(next.end(), below.begin(), below.end());
        }
        found = std::move(next);
    }
    return found;
}

// A button or a ribbon may be named where its label is meant.
void Loader::TakeOnlyPart(const FieldKind& reference, std::vector<const Built*>& candidates) {
    // A candidate gives way only if exactly one object below it fits; with none or several it
    // stays, and Bind drops it.
    for (const Built*& candidate : candidates) {
        std::vector<const Built*> parts;
        const auto search = [&](const auto& search, const Built& parent) -> void {
            for (const Built* child : parent.children) {
                if (reference.pick(*child->object)) parts.push_back(child);
                search(search, *child);
            }
        };
        search(search, *candidate);
        if (parts.size() == 1) candidate = parts.front();
    }
}

// A path that tells the object from others of its name, such as "story/heading". It begins with the nearest object
// above that was written in the same document or template as `source`.
std::string Loader::PathTo(const Built& built, std::string_view name, const Source& source) {
    // The entry above the roots has no node, so the climb must test for its object first.
    const Built* above = built.parent;
    while (above->object && above != &source.carrier && above->node->scope != source.node.scope) above = above->parent;
    // With nothing to put in front, both of two rivals may get the same path; Bind then leaves out
    // the advice.
    const bool isAlone = !above->object || above == &source.carrier;
    return (isAlone ? "" : std::string(above->object->name) + "/") + std::string(name);
}

// A list takes all candidates, a reference the one that was written in the same document or template as `source`.
void Loader::Bind(const FieldKind& kind, void* address, std::vector<const Built*> candidates, const Source& source) {
    // Throws a BadValue if nothing fits or a single reference stays ambiguous. It does not clear a
    // list; that is the caller's task.
    const FieldKind& reference = kind.shape == Shape::list ? *kind.item : kind;
    if (candidates.empty()) throw BadValue("the name of an object that it can see", FaultKind::unknownObject);
    // Taken before TakeOnlyPart may put a part in the place of the object that was named.
    const util::Text name = candidates.front()->object->name;
    const auto lacksIt = [&](const Built* built) { return !reference.pick(*built->object); };
    // One candidate that fits by itself is enough to leave the others' parts alone.
    if (std::ranges::all_of(candidates, lacksIt)) TakeOnlyPart(reference, candidates);
    std::erase_if(candidates, lacksIt);
    if (candidates.empty())
        throw BadValue(fmt::format("the name of an object that is or has a {}", reference.wanted()),
                       FaultKind::unknownObject);
    if (kind.shape == Shape::reference && candidates.size() > 1) {
        const Object &first = *candidates[0]->object, &second = *candidates[1]->object;
        // Worked out before the next step, which may remove these two from the list.
        const std::string path = PathTo(*candidates[0], name, source), other = PathTo(*candidates[1], name, source);
        // Of two objects "title", one from a template and one written beside the source, the
        // latter wins. If none or several are left, the name is refused.
        std::erase_if(candidates, [&](const Built* built) { return built->node->scope != source.node.scope; });
        if (candidates.size() != 1)
            throw BadValue(
                fmt::format("the name of one object alone: {}:{} has it, and {}:{}{}", first.origin.file.View(),
                            first.origin.line, second.origin.file.View(), second.origin.line,
                            path == other ? "" : fmt::format(": write \"{}\" or \"{}\"", path, other)),
                FaultKind::plain);
    }
    for (const Built* built : candidates) {
        void* slot = kind.shape == Shape::list ? kind.append(address) : address;
        *static_cast<async::WeakLiving*>(slot) = reference.pick(*built->object);
    }
}

}  // namespace engine
