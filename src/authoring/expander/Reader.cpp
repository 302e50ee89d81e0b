#include "authoring/expander/Reader.h"

#include <fmt/core.h>

#include <algorithm>
#include <filesystem>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/Project.h"
#include "authoring/expander/Expander.h"
#include "engine/xml/FaultKinds.h"
#include "engine/xml/Library.h"
#include "util/TextFormat.h"

namespace authoring {

static constexpr std::string_view kWith = "with.";

// Told before anything is read: an Upgrade behind its Family, for instance, would be missing there.
static void RefuseMisplaced(const Node& node, Refusals& faults) {
    static constexpr struct {
        std::string_view element, into, orInto;
    } homes[] = {{"Upgrade", "Family"},
                 {"Level", "Family"},
                 {"Set", "Upgrade", "Level"},
                 {"Add", "Upgrade", "Level"},
                 {"Remove", "Upgrade", "Level"}};
    for (const Node& child : node.children) {
        for (const auto& [element, into, orInto] : homes) {
            const bool isEdit = element != "Upgrade" || !child.children.empty();
            if (child.name != element || !isEdit || node.name == into || node.name == orInto) continue;
            faults.Refuse(child.place,
                          fmt::format("<{}> belongs directly into <{}>{}, and here it stands in <{}>", element, into,
                                      orInto.empty() ? "" : " or <Level>", node.name.View()));
        }
        RefuseMisplaced(child, faults);
    }
}

void ReadDocuments(Project& project, engine::xml::Library& library, std::string_view folder) {
    Reader reader(project);
    for (const std::string& file : library.List(folder)) {
        const std::size_t faultsBefore = project.faults.Count();
        const Node root = library.Expand(file, project.faults.refused);
        if (root.name != "document" && root.IsElement())
            project.faults.Refuse(root.place,
                                  fmt::format("this begins with <{}>, and not with <document>", root.name.View()));
        RefuseMisplaced(root, project.faults);
        if (project.faults.Count() > faultsBefore) continue;  // what is left of it would only raise more
        const Text name = std::filesystem::path(file).stem().string();
        reader.ReadChildren(root,
                            *project.documents.emplace_back(std::make_unique<SceneObject>(project, name, root.place)));
    }
    ExpandVariants(reader.units);
    for (CascadingItem* item : project.Everything()) GiveDefaults(*item);
    project.isWhole = project.faults.Count() == reader.idleEdits;
}

// ---- elements -------------------------------------------------------------------------------------------------------

void Reader::ReadChildren(const Node& node, SceneObject& into) {
    for (const Node& child : node.children) ReadChild(child, into);
}

void Reader::ReadChild(const Node& node, SceneObject& into) {
    if (!node.IsElement()) project.faults.Refuse(node.place, "text between elements means nothing here");
    else if (node.name.StartsWith(kWith)) ReadComponent(node, into);
    else if (node.name == "Family") ExpandFamily(*this, node, into);
    else ReadObject(node, into);
}

const ItemClass* Reader::ClassOf(std::string_view name, const Place& place) {
    const ItemClass* type = ItemClass::Find(name);
    if (type && !type->isAbstract) return type;
    if (type) project.faults.Refuse(place, fmt::format("{} is a family: take one of its members", name));
    else
        project.faults.Refuse(
            place, {FaultKind::unknownElement, name, fmt::format("there is no component or template '{}'", name)});
    return nullptr;
}

// An object without a name goes by its class, the second such by its class and 2.
Text Reader::FreeName(const Node& node, const SceneObject& parent) {
    if (const std::string* stated = node.Find("name")) {
        if (parent.Child(*stated))
            project.faults.Refuse(node.place, fmt::format("a sibling is called '{}' too", *stated));
        return *stated;
    }
    Text name = node.name;
    for (int number = 2; parent.Child(name); ++number) name = node.name + std::to_string(number);
    return name;
}

SceneObject* Reader::ReadObject(const Node& node, SceneObject& parent) {
    const ItemClass* type = node.name == "Object" ? nullptr : ClassOf(node.name, node.place);
    if (!type && node.name != "Object") return nullptr;
    SceneObject& object = parent.Add(std::make_unique<SceneObject>(project, FreeName(node, parent), node.place));
    CascadingItem* item = type ? &object.AddItem(*type, node.place) : nullptr;
    if (item) item->isElement = true;

    const bool isUnit = item && item->Is("Quorb");
    if (isUnit) units.push_back({&object, CommaSeperatedListToStringArray(node.Get("variants"))});
    for (const Attribute& attribute : node.attributes) {
        if (attribute.name == "name" || (isUnit && attribute.name == "variants")) continue;
        const bool isField = item && attribute.name != "only" && SetOn(*item, attribute, node.place);
        if (!isField && !SetOn(object, attribute, node.place)) RefuseAttribute(type, attribute, node.place);
    }
    ReadChildren(node, object);
    KeepLastEmission(object);
    if (item) Prepare(*item);
    return &object;
}

// Several templates on one object may bring the same filter.
static void DropFilterThatIsThere(SceneObject& object) {
    const CascadingItem& last = *object.items.back();
    if (last.type.name.find("Filter") == std::string_view::npos) return;
    const auto isSame = [&](const auto& other) {
        return other.get() != &last && &other->type == &last.type && other->id == last.id && other->only == last.only &&
               other->enabled == last.enabled &&
               std::ranges::equal(other->slots, last.slots, {}, &Slot::text, &Slot::text);
    };
    if (std::ranges::any_of(object.items, isSame)) object.Remove(last);
}

void Reader::ReadComponent(const Node& node, SceneObject& on) {
    const ItemClass* type = ClassOf(node.name.View().substr(kWith.size()), node.place);
    if (!type) return;
    CascadingItem& item = on.AddItem(*type, node.place);
    if (!node.children.empty() || (node.Find("name") && type->FieldIndex("name") < 0))
        return project.faults.Refuse(
            node.place, fmt::format("only an object has a name and children: write <{}>, without 'with.'", type->name));
    for (const Attribute& attribute : node.attributes)
        if (!SetOn(item, attribute, node.place)) RefuseAttribute(type, attribute, node.place);
    DropFilterThatIsThere(on);
}

void Reader::KeepLastEmission(SceneObject& object) {
    const Items emissions = object.Find("Emission", Scope::Own);
    for (const CascadingItem* emission : emissions)
        if (emission != emissions.back() && !emission->isElement && emission->id == emissions.back()->id)
            object.Remove(*emission);
}

// ---- attributes -----------------------------------------------------------------------------------------------------

void Reader::RefuseAttribute(const ItemClass* type, const Attribute& attribute, const Place& place, Text state) {
    const std::string_view owner = type ? type->name : "Object";
    project.faults.Refuse(place,
                          {FaultKind::unknownField, attribute.name,
                           fmt::format("{} has no field '{}'", owner, attribute.name.View()), owner},
                          state);
}

bool Reader::Flag(const Attribute& attribute, const Place& place) {
    if (attribute.value != "true" && attribute.value != "false")
        project.faults.Refuse(place, fmt::format("'{}' is 'true' or 'false'", attribute.name.View()));
    return attribute.value != "false";
}

bool Reader::SetOn(SceneObject& object, const Attribute& attribute, const Place& place) {
    if (attribute.name == "active") object.isActive = Flag(attribute, place);
    else if (attribute.name == "tag") object.tag = attribute.value;
    else if (attribute.name == "asset") object.asset = attribute.value;
    else if (attribute.name == "only") object.only = attribute.value;
    else if (attribute.name == "position" || attribute.name == "scale") {
        const std::vector<float> n = ParseNumbers(attribute.value).value_or(std::vector<float>());
        Vector3& vector = attribute.name == "scale" ? object.scale : object.position;
        if (n.size() == 3) vector = {n[0], n[1], n[2]};
        else project.faults.Refuse(place, fmt::format("'{}' is three numbers", attribute.name.View()));
    } else return false;
    return true;
}

// The text that takes the place of `x` when the value before is not the parent's: that of an earlier edit of the same
// upgrade, or of a component that the upgrade has just added or that has a parent of its own.
static std::optional<std::string_view> TextBefore(const CascadingItem& item, const Field& field, const Slot& slot) {
    if (slot.isFresh || (item.explicitParent && !slot.text.IsNullOrEmpty())) return slot.text;
    if (!item.isAdded || item.explicitParent) return std::nullopt;
    return field.start.empty() && field.IsFormula() ? "0" : field.start;
}

bool Reader::SetOn(CascadingItem& item, const Attribute& attribute, const Place& place) {
    if (const int index = item.type.FieldIndex(attribute.name); index >= 0) {
        const Field& field = item.type.fields[index];
        std::string text = attribute.value;
        if (text.empty() && !field.IsFormula() && !field.IsReference()) text = "{empty}";  // not "the parent's"
        const auto before = UsesParent(field, text) ? TextBefore(item, field, item.slots[index]) : std::nullopt;
        if (before) text = Compose(field, text, *before);
        item.slots[index] = {.text = text, .place = place, .isFresh = true};
    } else if (attribute.name == "id") item.id = attribute.value;
    else if (attribute.name == "parent") item.explicitParent = attribute.value;
    else if (attribute.name == "enabled") item.enabled = Flag(attribute, place);
    else if (attribute.name == "only") item.only = attribute.value;
    else return false;
    return true;
}

}  // namespace authoring
