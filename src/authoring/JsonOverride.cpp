/*
 * Applies a JSON document to live game objects by walking the document and the object graph side
 * by side. ProcessObjectNode sends each property on according to its owner: to a dictionary entry,
 * to an element of a collection or to a field, whose objects and arrays can lead back to it. path_
 * grows with each level and shrinks again through ScopedValue, so messages can name their place. A
 * part that fails is reported and skipped, and changes already made remain. Properties are applied
 * in document order, which matters where one field chooses the class of another.
 */
#include "authoring/JsonOverride.h"

#include <fmt/format.h>

#include <cmath>
#include <optional>
#include <utility>

#include "authoring/GraphText.h"
#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "models/game/GameModel.h"
#include "util/Log.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

std::string PathOfField(const std::string& owner, const std::string& name) {
    return owner.empty() ? name : owner + "." + name;
}

std::string PathOfElement(const std::string& collection, const std::string& selector) {
    // A selector that brings its own brackets keeps them, so DartVezado and [3] both give the form
    // of a dump: towers[DartVezado] and towers[3].
    return collection + (selector.starts_with('[') ? selector : "[" + selector + "]");
}

template <class T>
std::optional<T> ConvertNumber(const JsonNode& node) {
    // A number written as text is accepted too, so "40" works like 40.
    if (const auto* text = std::get_if<std::string>(&node.value)) return ParseNumber<T>(*text);
    const auto* whole = std::get_if<std::int64_t>(&node.value);
    const auto* fraction = std::get_if<double>(&node.value);
    if constexpr (std::is_floating_point_v<T>) {
        if (whole) return static_cast<T>(*whole);
        if (fraction) return static_cast<T>(*fraction);
    } else if (whole) {
        if (std::in_range<T>(*whole)) return static_cast<T>(*whole);
    } else if (fraction) {
        const double rounded = std::nearbyint(*fraction);  // halves to the even neighbour
        // Rounding comes before the range check, so 2147483647.4 still fits while 2147483647.5
        // goes to 2147483648 and is refused; casting a value outside the range of an int would be
        // undefined.
        if (rounded >= -0x1p31 && rounded < 0x1p31) return static_cast<T>(rounded);
    }
    return std::nullopt;
}

// Nothing for a value of another type, or one that does not fit.
template <class T>
std::optional<T> ConvertValue(const JsonNode& node) {
    if constexpr (std::is_same_v<T, Text>) {
        if (const auto* text = std::get_if<std::string>(&node.value)) return Text(*text);
    } else if constexpr (std::is_same_v<T, bool>) {
        if (const bool* flag = std::get_if<bool>(&node.value)) return *flag;
    } else if constexpr (std::is_enum_v<T>) {
        if (const std::optional<int> number = ConvertNumber<int>(node)) return static_cast<T>(*number);
    } else {
        return ConvertNumber<T>(node);
    }
    return std::nullopt;
}

}  // namespace

JsonInheritClass& JsonOverride::AddInheritance(const ClassInfo& baseClass, std::string classTypeFieldName) {
    // A second call for the same class replaces the first with an empty choice. The reference
    // stays good while other classes are added, as std::map does not move its entries.
    return inherited_[&baseClass] = {std::move(classTypeFieldName), {}};
}

std::vector<std::string> JsonOverride::Override(Object& gameModel, std::string_view json) {
    // The reader's messages go to a list of their own first, so that LogError can pass them to the
    // log and to OnError; through the connection below they then reach errors once.
    std::vector<std::string> errors, unreadable;
    const Connection collecting = OnError.Connect([&](const std::string& message) { errors.push_back(message); });
    futile_.clear();
    JsonNodeTree tree;
    tree.BuildNodes(json, unreadable);
    for (const std::string& message : unreadable) LogError(message);
    if (!tree.rootNode) return errors;
    if (tree.rootNode->type == JsonNodeType::Object) ProcessObjectNode(*tree.rootNode, gameModel);
    else LogError("the document is no object");
    return errors;
}

void JsonOverride::LogError(const std::string& message) {
    util::LogError(message);
    OnError.Raise(message);
}

// The result has to be kept in a named variable for as long as the index is meant, as a temporary
// would put the old path back at once.
ScopedValue<std::string> JsonOverride::AtIndex(int index) { return {path_, fmt::format("{}[{}]", path_, index)}; }

void JsonOverride::ProcessObjectNode(const JsonNode& node, Object& owner) {
    for (const auto& property : node.childNodes) {
        if (property->childNodes.empty()) continue;  // the document broke off
        const JsonNode& value = *property->childNodes[0];
        const std::string& name = property->Name();
        // A class of size 0 marks a collection, so names in the document pick elements there
        // instead of fields.
        const bool isElement = owner.Class().Size() == 0;
        const ScopedValue<std::string> place(path_, isElement ? PathOfElement(path_, name) : PathOfField(path_, name));
        // Null is refused before the kind of owner is looked at, so a document cannot clear a
        // reference with it.
        if (value.type == JsonNodeType::Null) {
            LogError("Unknown type: Null at " + path_);
        } else if (auto* dictionary = As<ObjectDictionary>(&owner)) {
            // Dictionaries come before the lookup because a key that is not there yet gets an
            // entry, while a lookup can only report it.
            ApplyToDictionary(value, name, *dictionary);
        } else if (isElement) {
            ProcessLookup(value, name, owner);
        } else {
            const FieldInfo* field = owner.Class().Field(name);
            if (field && field->storing == Storing::Stored) ApplyToField(value, *field, owner);
            else LogError("Property not found: Skipping " + path_);
            if (field && owner.Is<GameModel>() && field->copying == Copying::Forgotten && !field->IsReference())
                futile_.push_back(path_);
        }
    }
}

// An entry is always made anew.
void JsonOverride::ApplyToDictionary(const JsonNode& node, std::string_view key, ObjectDictionary& dictionary) {
    // Both checks come before Set, so a refused value leaves the old entry in place.
    if (node.type != JsonNodeType::Object) return LogError("an object belongs here: " + path_);
    if (dictionary.ValueClass().IsAbstract())
        return LogError(fmt::format("no {} can be made: {}", dictionary.ValueClass().Name(), path_));
    const Ref<Object> value = Kernel::Begin(dictionary.ValueClass());
    Kernel::Finish(*value);
    dictionary.Set(Text(key), value.Get());
    ProcessObjectNode(node, *value);
}

void JsonOverride::ProcessLookup(const JsonNode& node, std::string_view selector, Object& collection) {
    if (node.type != JsonNodeType::Object) return LogError("an object belongs here: " + path_);
    // Without brackets a number is a name: "3" looks for an element called 3, "[3]" for the one at
    // position 3. A lone bracket cannot pass both tests, so the size less 2 does not go below
    // zero.
    const bool isIndex = selector.starts_with('[') && selector.ends_with(']');
    const int index = isIndex ? FindElement(collection, Trim(selector.substr(1, selector.size() - 2)))
                              : FindNamedElement(collection, selector);
    Object* element = index < 0 ? nullptr : ElementAt(collection, index);
    if (element) ProcessObjectNode(node, *element);
    else LogError("Couldn't find: " + path_);
}

template <class T>
bool JsonOverride::ProcessValueNode(const JsonNode& node, T& result) {
    const bool isValue = node.type == JsonNodeType::Value;
    const std::optional<T> converted = isValue ? ConvertValue<T>(node) : std::nullopt;
    // A failed conversion leaves the old value as it was.
    if (converted) result = *converted;
    else LogError((isValue ? "a value of another type belongs here: " : "a value belongs here: ") + path_);
    return converted.has_value();
}

void JsonOverride::ApplyToField(const JsonNode& node, const FieldInfo& field, Object& owner) {
    switch (field.kind) {
        case FieldKind::Int: ProcessValueNode(node, field.In<int>(owner)); return;
        case FieldKind::Float: ProcessValueNode(node, field.In<float>(owner)); return;
        case FieldKind::Bool: ProcessValueNode(node, field.In<bool>(owner)); return;
        case FieldKind::Text: ProcessValueNode(node, field.In<Text>(owner)); return;
        case FieldKind::Date: ProcessValueNode(node, field.In<std::int64_t>(owner)); return;
        case FieldKind::Vector3:
        case FieldKind::TargetType: return ApplyToParts(node, field, owner);
        default: break;
    }
    if (!field.IsReference()) return LogError("Property not found: Skipping " + path_);
    if (node.type == JsonNodeType::Array) return ProcessArrayNode(node, field, owner);
    if (node.type != JsonNodeType::Object) return LogError("an object belongs here: " + path_);
    Ref<Object>& value = field.Reference(owner);
    // A present object is changed where it stands; only an absent one is made. An absent array
    // cannot be made from a JSON object: CreateObj reports it, and the field stays null.
    if (!value) value = CreateObj(field, owner);
    if (value) ProcessObjectNode(node, *value);
}

// Small values that are objects in the document: {"x": 1, "z": 2}.
void JsonOverride::ApplyToParts(const JsonNode& node, const FieldInfo& field, Object& owner) {
    if (node.type != JsonNodeType::Object) return LogError("an object belongs here: " + path_);
    for (const auto& property : node.childNodes) {
        if (property->childNodes.empty()) continue;
        const JsonNode& value = *property->childNodes[0];
        const std::string& name = property->Name();
        const ScopedValue<std::string> place(path_, PathOfField(path_, name));
        // A part that is not named keeps its value: {"x": 1, "z": 2} leaves y alone.
        if (field.kind == FieldKind::Vector3 && (name == "x" || name == "y" || name == "z")) {
            Vector3& vector = field.In<Vector3>(owner);
            ProcessValueNode(value, name == "x" ? vector.x : name == "y" ? vector.y : vector.z);
        } else if (field.kind == FieldKind::TargetType && name == "id") {
            TargetType& type = field.In<TargetType>(owner);
            Text id;
            // The id is exchanged by building a new TargetType from it and the two other members,
            // which keep their values.
            if (ProcessValueNode(value, id)) type = TargetType(id, type.isActionable, type.actionOnCreate);
        } else if (field.kind == FieldKind::TargetType && name == "isActionable") {
            ProcessValueNode(value, field.In<TargetType>(owner).isActionable);
        } else {
            LogError("Property not found: Skipping " + path_);
        }
    }
}

Ref<Object> JsonOverride::CreateRecord(const ClassInfo& info) {
    if (!info.IsAbstract()) return info.CreateRaw();
    LogError(fmt::format("no {} can be made: {}", info.Name(), path_));
    return nullptr;
}

Ref<Object> JsonOverride::CreateObj(const FieldInfo& field, const Object& owner) {
    if (field.kind == FieldKind::List) return ObjectList::Make(*field.target, 0);
    if (field.kind == FieldKind::Dictionary) return ObjectDictionary::Make(*field.target);
    if (field.kind != FieldKind::Object) {
        LogError("Couldn't find: " + path_);
        return nullptr;
    }
    const ClassInfo* info = field.target;
    if (const auto inherited = inherited_.find(info); inherited != inherited_.end()) {
        const JsonInheritClass& choice = inherited->second;
        // The class is chosen by the text that the owner holds at this moment. In the document
        // that field therefore has to stand before the member it decides on, unless the owner
        // already has the right text.
        const FieldInfo* type = owner.Class().Field(choice.classTypeFieldName);
        const auto chosen = type && type->kind == FieldKind::Text ? choice.classes.find(type->In<Text>(owner).View())
                                                                  : choice.classes.end();
        // The chosen class must be the declared one or derive from it, or the field would refer to
        // an object of a foreign type.
        if (chosen == choice.classes.end() || !chosen->second->IsA(*info)) {
            LogError(fmt::format("{} names no class: {}", choice.classTypeFieldName, path_));
            return nullptr;
        }
        info = chosen->second;
    }
    return CreateRecord(*info);
}

void JsonOverride::ProcessArrayNode(const JsonNode& node, const FieldInfo& field, Object& owner) {
    Ref<Object>& place = field.Reference(owner);
    if (field.kind == FieldKind::List) {
        if (!place) place = ObjectList::Make(*field.target, static_cast<int>(node.childNodes.size()));
        const Ref<Object> list = place;
        for (int i = 0; const auto& element : node.childNodes) {
            const auto at = AtIndex(i++);
            // An element that cannot be made is left out of the list, while the index in the path
            // still counts places in the document.
            if (const Ref<Object> made = ApplyElement(*element, *field.target))
                static_cast<ObjectList&>(*list).Add(made.Get());
        }
    } else if (field.kind == FieldKind::Array) {
        // A new one in any case: the old array may stand in other definitions too.
        const Ref<ObjectArray> array = ObjectArray::Make(*field.target, static_cast<int>(node.childNodes.size()));
        for (int i = 0; i < array->Length(); ++i) {
            const auto at = AtIndex(i);
            // Here a failed element stays null, so the others keep their positions.
            array->Set(i, ApplyElement(*node.childNodes[i], *field.target).Get());
        }
        place = array;
    } else if (field.target == &ValueArray<int>::info) {
        // The types are told apart by the address of their info object, and a plain collection
        // without a branch here ends in the message below.
        ApplyValues(node, field.In<Array<int>>(owner));
    } else if (field.target == &ValueArray<float>::info) {
        ApplyValues(node, field.In<Array<float>>(owner));
    } else if (field.target == &ValueArray<Text>::info) {
        ApplyValues(node, field.In<Array<Text>>(owner));
    } else if (field.target == &ValueList<Text>::info) {
        AddValues(node, field.In<List<Text>>(owner));
    } else if (field.target == &ValueList<StoreFilter>::info) {
        AddValues(node, field.In<List<StoreFilter>>(owner));
    } else {
        LogError(fmt::format("ProcessObjectNode unknown field type {}: {}", field.target->Name(), path_));
    }
}

Ref<Object> JsonOverride::ApplyElement(const JsonNode& node, const ClassInfo& info) {
    if (node.type != JsonNodeType::Object) {
        LogError("an object belongs here: " + path_);
        return nullptr;
    }
    // The element is made of the declared class itself; the choices from AddInheritance are not
    // asked here.
    Ref<Object> element = CreateRecord(info);
    if (element) ProcessObjectNode(node, *element);
    return element;
}

template <class V>
void JsonOverride::ApplyValues(const JsonNode& node, Array<V>& array) {
    // The values go into a new array, and the field changes over to it at the end. A value that
    // fails is reported, and its place keeps what the new array started with, not the old array's
    // value.
    Array<V> values(static_cast<int>(node.childNodes.size()));
    for (int i = 0; i < values.Length(); ++i) {
        const auto at = AtIndex(i);
        ProcessValueNode(*node.childNodes[i], values[i]);
    }
    array = values;
}

template <class V>
void JsonOverride::AddValues(const JsonNode& node, List<V>& list) {
    if (!list) list = List<V>::Make();
    for (int i = 0; const auto& child : node.childNodes) {
        const auto at = AtIndex(i++);
        V value{};
        // Failed values are left out: ["a", {}, "b"] adds a and b and reports the place [1].
        if (ProcessValueNode(*child, value)) list.Add(value);
    }
}

}  // namespace authoring
