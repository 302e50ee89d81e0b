/*
 * Keeps the texts of one component and works out its parent, its values and its definition on
 * demand. Texts go in first, through State, Refer and CopyTexts; Parent and Calculated then
 * remember what they find, so a text changed later does not reach results already taken from it.
 * Build calculates the fields, which may draw in fields of related components, then runs feeds and
 * steps over a new definition. Faults go to the project's list and the work continues, with null
 * or an Invalid slot as the answer.
 */
#include "authoring/cascade/CascadingItem.h"

#include <fmt/core.h>

#include <cassert>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "authoring/cascade/References.h"
#include "util/Numbers.h"

namespace authoring {

CascadingItem::CascadingItem(const ItemClass& type, SceneObject& object, Place place)
    : type(type), object(object), place(place), slots(type.fields.size()) {}

void CascadingItem::Refuse(const Fault& fault) const { object.project.faults.Refuse(place, fault, object.StateName()); }

// ---- texts ----------------------------------------------------------------------------------------------------------

Slot& CascadingItem::GetExpression(std::string_view field) {
    const int index = type.FieldIndex(field);
    assert(index >= 0);
    return slots[index];
}

void CascadingItem::State(std::string_view field, Text text) {
    // The whole slot is replaced, so an earlier result is dropped together with the text.
    GetExpression(field) = {.text = text, .place = place, .isFresh = true};
}

void CascadingItem::StateIfNot(std::string_view field, Text text) {
    if (!IsStated(field)) State(field, text);
}

void CascadingItem::Refer(std::string_view field, const CascadingItem& target) {
    // State has to come first, as it clears the slot. Marked Valid, the slot is then returned by
    // Calculated as it is, and the name is not looked up.
    State(field, target.object.name);
    GetExpression(field).state = Slot::State::Valid;
    GetExpression(field).targets = {const_cast<CascadingItem*>(&target)};
}

void CascadingItem::CopyTexts(const CascadingItem& from) {
    id = from.id;
    explicitParent = from.explicitParent;
    only = from.only;
    enabled = from.enabled;
    isElement = from.isElement;
    // Slots are matched by index, so both components must be of the same class. Results stay
    // behind, and isFresh goes back to false.
    for (std::size_t i = 0; i < slots.size(); ++i)
        slots[i] = {.text = from.slots[i].text, .place = from.slots[i].place};
}

// ---- relatives ------------------------------------------------------------------------------------------------------

CascadingItem* CascadingItem::Parent() {
    if (parent_) return *parent_;
    // Unset means not asked yet, null means no parent. Null goes in before the search, so that a
    // search that comes back here finds no parent and does not recurse.
    parent_ = nullptr;
    CascadingItem* found = GetParent();
    parent_ = found;
    // The link is stored before this walk so that a loop can be seen. If A and B name each other
    // and A is asked first, B's own walk meets B again, refuses it and cuts B's link; A keeps B as
    // its parent.
    for (CascadingItem* ancestor = found; ancestor; ancestor = ancestor->Parent()) {
        if (ancestor != this) continue;
        Refuse(fmt::format("{} is among its own parents", type.name));
        parent_ = nullptr;
        break;
    }
    return *parent_;
}

CascadingItem* CascadingItem::GetParent() {
    if (explicitParent) {
        try {
            return &FindComponent(object, explicitParent, &type);
        } catch (const ExpressionError& error) {
            // A parent that was named but not found is refused, and nothing else is tried in its
            // place.
            Refuse({error.kind, error.word,
                    fmt::format("{} parent=\"{}\": {}", type.name, explicitParent.View(), error.what()), error.owner});
            return nullptr;
        }
    }
    if (isAdded) return nullptr;
    if (type.getParent) return type.getParent(*this);
    CascadingItem* anchor = type.isProxy ? Anchor() : nullptr;
    // A proxy's parent sits at the same path below the anchor's parent as the proxy does below its
    // own anchor.
    return anchor && anchor->Parent() ? GetFromPath(*anchor->Parent()) : nullptr;
}

CascadingItem* CascadingItem::GetBase() {
    CascadingItem* base = Parent();
    while (base && base->Parent()) base = base->Parent();
    return base;
}

CascadingItem* CascadingItem::InNewBase() {
    CascadingItem* anchor = type.isProxy || type.isAnchor ? Anchor() : nullptr;
    CascadingItem* newBase = anchor && anchor->type.getNewBase ? anchor->type.getNewBase(*anchor) : nullptr;
    return newBase ? GetFromPath(*newBase) : nullptr;
}

bool CascadingItem::IsCopyOfParent() { return Parent() && KeyOf(Parent()->place) == KeyOf(place); }

CascadingItem* CascadingItem::Anchor() const {
    for (const SceneObject* at = &object; at; at = at->parent) {
        for (const auto& item : at->items)
            if (item->type.isAnchor) return item.get();
    }
    return nullptr;
}

static const SceneObject* Counterpart(const SceneObject& object, const SceneObject& top, const SceneObject& otherTop) {
    if (&object == &top) return &otherTop;
    // Climbs to `top`, then goes down again by name: a/b below one top leads to a/b below the
    // other, or to null where a name is missing. `object` must lie at or below `top`.
    const SceneObject* above = Counterpart(*object.parent, top, otherTop);
    return above ? above->Child(object.name) : nullptr;
}

CascadingItem* CascadingItem::GetFromPath(const CascadingItem& otherAnchor) const {
    // Both callers have made sure that there is an anchor before they come here.
    const SceneObject* there = Counterpart(object, Anchor()->object, otherAnchor.object);
    if (!there) return nullptr;
    for (const auto& item : there->items)
        if (item->type.IsA(type) && item->id == id) return item.get();
    return nullptr;
}

// ---- values ---------------------------------------------------------------------------------------------------------

Slot& CascadingItem::Calculated(int index) {
    Slot& slot = slots[index];
    // A slot still under way is returned as it is; the expression that asked takes that for a
    // circle.
    if (slot.state != Slot::State::Unknown) return slot;
    slot.state = Slot::State::Calculating;
    slot.value = "";
    try {
        Calculate(*this, index);
        slot.state = Slot::State::Valid;
    } catch (const ExpressionError& error) {
        slot.state = Slot::State::Invalid;
        const std::string what =
            fmt::format("{} {}=\"{}\": {}", type.name, type.fields[index].name, slot.text.View(), error.what());
        object.project.faults.Refuse(slot.text ? slot.place : place, {error.kind, error.word, what, error.owner},
                                     object.StateName());
    } catch (const SourceFailed&) { slot.state = Slot::State::Invalid; }
    return slot;
}

Slot& CascadingItem::Calculated(std::string_view field) {
    return Calculated(static_cast<int>(&GetExpression(field) - slots.data()));
}

float CascadingItem::Float(std::string_view field) { return static_cast<float>(Calculated(field).number); }
int CascadingItem::Int(std::string_view field) { return TruncToInt(Calculated(field).number); }
bool CascadingItem::Bool(std::string_view field) { return Calculated(field).number != 0; }
Text CascadingItem::String(std::string_view field) { return Calculated(field).value; }

std::vector<float> CascadingItem::Numbers(std::string_view field) {
    return ParseNumbers(String(field)).value_or(std::vector<float>());
}

template <class T>
static std::vector<T*> Targets(const Slot& slot) {
    std::vector<T*> targets;
    // T must be the type that Resolve stored for this kind of field, as the cast from void* relies
    // on it.
    for (void* target : slot.targets) targets.push_back(static_cast<T*>(target));
    return targets;
}

Items CascadingItem::References(std::string_view field) { return Targets<CascadingItem>(Calculated(field)); }
std::vector<SceneObject*> CascadingItem::ObjectsIn(std::string_view field) {
    return Targets<SceneObject>(Calculated(field));
}

CascadingItem* CascadingItem::Reference(std::string_view field) {
    const Items all = References(field);
    return all.empty() ? nullptr : all[0];
}

SceneObject* CascadingItem::ObjectIn(std::string_view field) {
    const std::vector<SceneObject*> all = ObjectsIn(field);
    return all.empty() ? nullptr : all[0];
}

// ---- the definition -------------------------------------------------------------------------------------------------

Ref<Object> CascadingItem::Def() {
    wasRead = true;
    if (def_ || !type.definition) return def_;
    // A definition that is made anew each time may come once within itself: a shot that is already known may end that.
    if (buildsUnderWay_ > (type.caches ? 0 : 1)) {
        Refuse(fmt::format("{} '{}' is part of itself", type.name, object.name.View()));
        return nullptr;
    }
    ++buildsUnderWay_;
    Ref<Object> built;
    try {
        built = Build();
    } catch (const BuildFailed&) { def_ = nullptr; }
    // Reached after a BuildFailed too, or a later call would be taken for nesting. By then def_
    // has been cleared, as a later step may fail when the definition is already stored.
    --buildsUnderWay_;
    return built;
}

static Text NameOfDefinition(const CascadingItem& item) {
    switch (item.type.naming) {
        case Naming::Id: return item.id;
        case Naming::Object: return item.object.name;
        case Naming::ObjectAndId: return item.object.name + "_" + item.id;
    }
    return nullptr;
}

Ref<Object> CascadingItem::Build() {
    bool isWhole = true;
    // `&=` does not stop at the first failure, so each field is calculated and its fault told in
    // one run.
    for (int i = 0; i < static_cast<int>(slots.size()); ++i) isWhole &= Calculated(i).state == Slot::State::Valid;

    const Ref<Object> definition = Kernel::Begin(*type.definition);
    if (Model* model = As<Model>(definition)) model->name = NameOfDefinition(*this);
    // Every feed is tried, so that the faults of all that this one gathers are found in the same run.
    for (const Feed& feed : type.feeds) {
        try {
            feed.convert(*this, feed, *definition);
        } catch (const BuildFailed&) { isWhole = false; }
    }
    if (!isWhole) throw BuildFailed();
    for (ItemClass::Step step : type.steps) step(*this, *definition);
    Kernel::Finish(*definition);

    // Stored before the later steps, so that a step that leads back to this component gets this
    // definition and does not start a second build.
    if (type.caches) def_ = definition;
    for (ItemClass::Step step : type.laterSteps) step(*this, *definition);
    return definition;
}

}  // namespace authoring
