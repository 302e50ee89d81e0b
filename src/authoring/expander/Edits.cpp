#include <fmt/core.h>

#include <algorithm>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "authoring/expander/Expander.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

using Objects = std::vector<SceneObject*>;
constexpr auto kNowhere = std::string_view::npos;

// ---- what an edit is about ------------------------------------------------------------------------------------------

// The component that keeps edits out of its object, unless they name the way there.
CascadingItem* FenceOn(const SceneObject& object) {
    CascadingItem* ability = object.Get("Ability");
    return ability ? ability : object.Get("Tower");
}

void FindNamed(SceneObject& object, std::string_view name, bool behindFences, Objects& found) {
    for (const auto& child : object.children) {
        if (child->name == name) found.push_back(child.get());
        if (behindFences || !FenceOn(*child)) FindNamed(*child, name, behindFences, found);
    }
}

// Each name of the path is that of a child or, if there is none, of something further below.
Objects ObjectsAt(SceneObject& state, std::string_view path) {
    if (path.empty() || path == ".") return {&state};
    const std::size_t slash = path.find('/');
    Objects starts, found;
    FindNamed(state, path.substr(0, slash), false, starts);
    if (starts.empty()) FindNamed(state, path.substr(0, slash), true, starts);
    if (slash == kNowhere) return starts;
    const std::string_view rest = path.substr(slash + 1);
    for (SceneObject* start : starts) {
        if (SceneObject* end = start->Follow(rest)) found.push_back(end);
        else std::ranges::copy(ObjectsAt(*start, rest), std::back_inserter(found));
    }
    return found;
}

struct Wanted {
    const ItemClass* type;
    std::optional<std::string_view> id;

    bool Is(const CascadingItem& item) const { return (!type || item.type.IsA(*type)) && (!id || item.id == *id); }

    void On(const SceneObject& object, Items& found) const {
        for (const auto& item : object.items)
            if (Is(*item)) found.push_back(item.get());
    }

    void Below(const SceneObject& object, Items& found) const {
        for (const auto& child : object.children) {
            if (CascadingItem* fence = FenceOn(*child)) {
                if (&fence->type == type && Is(*fence)) found.push_back(fence);
                continue;
            }
            On(*child, found);
            Below(*child, found);
        }
    }
};

}  // namespace

std::vector<Match> Select(SceneObject& state, std::string_view text) {
    const std::size_t hash = text.find('#');
    const std::string_view whole = text.substr(0, hash);
    const std::size_t slash = whole.rfind('/');
    Wanted wanted{ItemClass::Find(whole.substr(slash + 1))};
    if (hash != kNowhere) wanted.id = text.substr(hash + 1);

    std::vector<Match> matches;
    if (!wanted.type && !wanted.id) {
        for (SceneObject* object : ObjectsAt(state, whole)) {
            const bool isElement = !object->items.empty() && object->items.front()->isElement;
            matches.push_back({object, isElement ? object->items.front().get() : nullptr});
        }
        return matches;
    }
    const std::string_view path = !wanted.type ? whole : slash == kNowhere ? "" : whole.substr(0, slash);
    for (const SceneObject* object : ObjectsAt(state, path)) {
        Items found;
        wanted.On(*object, found);
        if (found.empty() || path.empty() || path.ends_with('/')) wanted.Below(*object, found);
        for (CascadingItem* item : found)
            if (std::ranges::count(matches, item, &Match::item) == 0) matches.push_back({&item->object, item});
    }
    return matches;
}

namespace {

// ---- the edits ------------------------------------------------------------------------------------------------------

class Edit {
public:
    Edit(Reader& reader, const Node& node, SceneObject& state, CascadingItem& upgrade)
        : reader_(reader), node_(node), state_(state), upgrade_(upgrade) {}

    // `main` lists the main paths that it is for, `from` is the lowest tier on it.
    bool IsFor(const Tiers& tiers) const {
        const std::vector<std::string_view> paths = engine::xml::Words(node_.Get("main", "1 2 3"));
        const auto isPath = [](std::string_view word) { return word == "1" || word == "2" || word == "3"; };
        if (paths.empty() || !std::ranges::all_of(paths, isPath))
            Refuse("'main' lists paths from 1 to 3, like \"1 3\"");
        const std::optional<int> lowest = ParseNumber<int>(node_.Get("from", "0"));
        if (!lowest) Refuse("'from' is a tier or a level");
        return std::ranges::count(paths, std::to_string(MainPathOf(tiers) + 1)) > 0 && lowest &&
               GetTier(tiers) >= *lowest;
    }

    void Apply() {
        const bool isAdd = node_.name == "Add";
        if (node_.name.StartsWith("with.") && !reader_.ClassOf(node_.name.View().substr(5), node_.place)) return;
        const bool isComponent = node_.name.StartsWith("with.") || ItemClass::Find(node_.name);
        if (isComponent)
            return Refuse(fmt::format("<{}> belongs into an <Add>, within the upgrade", node_.name.View()));
        if (!isAdd && node_.name != "Set" && node_.name != "Remove")
            return Refuse({FaultKind::unknownElement, node_.name,
                           fmt::format("'{}' is neither Set, Add nor Remove, nor a template", node_.name.View())});
        const std::string_view selector = isAdd ? node_.Get("to", ".") : node_.Get("on");
        if (selector.empty()) return Refuse(fmt::format("{} needs 'on'", node_.name.View()));
        if (!isAdd && !node_.children.empty()) return Refuse("only Add has children");

        const std::vector<Match> matches = Select(state_, selector);
        if (matches.empty() && node_.Get("optional") != "true") {
            Refusals& faults = reader_.project.faults;
            const std::size_t before = faults.Count();
            if (node_.name == "Remove" && ItemClass::Find(selector))
                Refuse(fmt::format("there is no {} to remove: leave this out, or write optional=\"true\"", selector));
            else Refuse({FaultKind::unknownObject, selector, fmt::format("'{}' matches nothing", selector)});
            if (!isAdd) reader_.idleEdits += faults.Count() - before;  // others may refer to what it would add
        }
        for (const Attribute& attribute : node_.attributes)
            if (!IsOwn(attribute)) Set(matches, attribute);
        if (isAdd) AddTo(matches);
        if (node_.name == "Remove") Remove(matches);
    }

private:
    void Refuse(const Fault& fault) const { reader_.project.faults.Refuse(node_.place, fault, state_.name); }

    bool IsOwn(const Attribute& attribute) const {
        return attribute.name == (node_.name == "Add" ? "to" : "on") || attribute.name == "main" ||
               attribute.name == "from" || attribute.name == "optional";
    }

    void Set(const std::vector<Match>& matches, const Attribute& attribute) {
        if (attribute.value.starts_with('+'))
            return Refuse(fmt::format("{0}=\"{1}\" sets it to {2}: to add {2}, write {0}=\"x{1}\"",
                                      attribute.name.View(), attribute.value, attribute.value.substr(1)));
        if (node_.name != "Set")
            return Refuse(fmt::format("{} has no '{}'{}", node_.name.View(), attribute.name.View(),
                                      node_.name == "Add" && attribute.name == "on" ? ": write to=" : ""));
        for (const Match& match : matches) {
            const bool isSet = (match.item && reader_.SetOn(*match.item, attribute, node_.place)) ||
                               (match.IsWholeObject() && reader_.SetOn(*match.object, attribute, node_.place));
            if (!isSet)
                reader_.RefuseAttribute(match.item ? &match.item->type : nullptr, attribute, node_.place, state_.name);
        }
    }

    void AddTo(const std::vector<Match>& matches) {
        Objects done;
        for (const Match& match : matches) {
            if (std::ranges::count(done, match.object) > 0) continue;
            done.push_back(match.object);
            const Items before = match.object->Find("Component", Scope::BelowWithInactive);
            reader_.ReadChildren(node_, *match.object);
            for (CascadingItem* item : match.object->Find("Component", Scope::BelowWithInactive))
                if (std::ranges::count(before, item) == 0) MarkAsAdded(*item);
            Reader::KeepLastEmission(*match.object);
        }
    }

    void MarkAsAdded(CascadingItem& item) {
        item.isAdded = true;
        if (!item.Is("Ability")) return;
        item.StateIfNot("addedViaUpgrade", upgrade_.object.name);
        item.StateIfNot("icon", upgrade_.GetExpression("icon").text);
    }

    // Components first, and the deepest objects before the others: an object takes along all that is on and below it.
    void Remove(std::vector<Match> matches) {
        const auto objects = std::stable_partition(matches.begin(), matches.end(),
                                                   [](const Match& match) { return !match.IsWholeObject(); });
        const std::string_view selector = node_.Get("on");
        for (auto match = matches.begin(); match != objects; ++match) {
            if (match->item->Is("Emission") && match->object->Get("Projectile") && selector.find('/') == kNowhere)
                Refuse(fmt::format(
                    "this would also take the emission of the shot '{0}': write on=\"Weapon/{1}\", or leave "
                    "it out, as an added emission takes the place of the one before",
                    match->object->name.View(), selector));
            else match->object->Remove(*match->item);
        }
        for (auto match = matches.rbegin(); match.base() != objects; ++match) {
            if (match->object == &state_) Refuse("the tower itself cannot be removed");
            else match->object->parent->Remove(*match->object);
        }
    }

    Reader& reader_;
    const Node& node_;
    SceneObject& state_;
    CascadingItem& upgrade_;
};

}  // namespace

void ApplyEdits(Reader& reader, const Node& edits, SceneObject& state, const Tiers& tiers, CascadingItem& upgrade) {
    for (const Node& node : edits.children) {
        Edit edit(reader, node, state, upgrade);
        if (edit.IsFor(tiers)) edit.Apply();
    }
}

}  // namespace authoring
