/*
 * Turns an authored tower into a TowerModel and registers the rows for towers, sub-towers,
 * upgrades, upgrade paths and added display objects. GetTiers supplies the tiers on which the
 * choice of base, the portraits and the upgrade records depend. A tower inherits from the one
 * before it on the upgrade path; a sub-tower looks first for its counterpart under the parent of
 * an enclosing tower. BuildTower does the conversion, with a Disabling guard that must outlive the
 * gathering of behaviors.
 */
#include "authoring/components/Towers.h"

#include <fmt/core.h>

#include <algorithm>

#include "authoring/cascade/Project.h"
#include "authoring/cascade/UpgradePaths.h"
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "engine/xml/FaultKinds.h"
#include "models/display/DisplayModels.h"
#include "models/mods/ModModels.h"
#include "models/towers/FootprintModels.h"
#include "models/towers/TowerModel.h"
#include "util/TextFormat.h"

namespace authoring {

// ---- tiers ----------------------------------------------------------------------------------------------------------

static Tiers HeroTiers(const CascadingItem& hero) {
    const std::string_view name = hero.object.name;
    // The level is the last two characters: for "Hero12" the start is 4 and the level 12. Taking
    // the maximum first keeps the unsigned subtraction from wrapping on names shorter than two.
    const std::optional<int> level = ParseNumber<int>(name.substr(std::max<std::size_t>(name.size(), 2) - 2));
    if (!level) hero.Refuse(fmt::format("Could not get a valid hero tier number for gameObject name: {}", name));
    // The level fills the first tier, so GetTier returns it; 0 stands in when the name holds no
    // number.
    return {level.value_or(0), 0, 0};
}

// Authored tiers come first, then a hero's level, then the digits of the name. "Dart203" gives {2,
// 0, 3} and "Dart2" gives {2, 0, 0}; digits from 6 to 9 are passed over, and a name without digits
// gives zeros.
Tiers GetTiers(CascadingItem& tower) {
    std::vector<float> numbers = tower.Numbers("tiers");
    if (numbers.empty() && tower.object.Get("Hero")) return HeroTiers(tower);
    if (numbers.empty()) {
        for (char letter : tower.object.name.View())
            if (letter >= '0' && letter <= '5') numbers.push_back(static_cast<float>(letter - '0'));
    }
    Tiers tiers{};
    // The check also keeps the transform from writing past the three tiers. A refused tower gets
    // zeros.
    if (numbers.size() > tiers.size())
        tower.Refuse(
            fmt::format("'{}' has more than three tiers: each digit from 0 to 5 is one", tower.object.name.View()));
    else std::transform(numbers.begin(), numbers.end(), tiers.begin(), [](float tier) { return TruncToInt(tier); });
    return tiers;
}

// The highest of the three, so {2, 0, 3} is tier 3, with two paths used.
int GetTier(const Tiers& tiers) { return *std::max_element(tiers.begin(), tiers.end()); }
int GetNumberOfPathsUsed(const Tiers& tiers) {
    return static_cast<int>(std::count_if(tiers.begin(), tiers.end(), [](int tier) { return tier > 0; }));
}

// ---- disablers ------------------------------------------------------------------------------------------------------

static CascadingItem* ComponentToDisable(CascadingItem& disabler) {
    // A direct reference wins over an id. An id is read from a DisablerTower alone, and an empty
    // one means there is nothing to disable.
    if (CascadingItem* named = disabler.Reference("component")) return named;
    const Text id = disabler.Is("DisablerTower") ? disabler.String("disableComponentById") : Text();
    if (id.IsNullOrEmpty()) return nullptr;
    for (CascadingItem* item : disabler.object.Find("Component", Scope::Below))
        if (item->id == id) return item;
    disabler.Refuse(
        {FaultKind::unknownName, id, fmt::format("there is no component with the id '{}' to disable", id.View())});
    return nullptr;
}

// Switches components off for the lifetime of this object and remembers them for the destructor.
Disabling::Disabling(const SceneObject& object) {
    for (CascadingItem* disabler : object.Find("Disabler", Scope::Below)) {
        CascadingItem* component = disabler->Bool("isDisabled") ? ComponentToDisable(*disabler) : nullptr;
        // Components that were already off are not remembered, so the destructor does not switch
        // them on. This also keeps one named by two disablers from being listed twice.
        if (!component || !component->enabled) continue;
        component->enabled = false;
        component->wasRead = true;
        disabled_.push_back(component);
    }
}

Disabling::~Disabling() {
    for (CascadingItem* component : disabled_) component->enabled = true;
}

namespace {

// ---- relatives ------------------------------------------------------------------------------------------------------

CascadingItem* ParentOfSubTower(CascadingItem& subTower) {
    // Climbs to an enclosing tower that has a parent, and takes that parent's sub-tower with the
    // same name and id, even an inactive one. Without a match the climb goes on.
    for (const SceneObject* above = subTower.object.parent; above; above = above->parent) {
        CascadingItem* tower = above->Get("Tower");
        if (!tower || !tower->Parent()) continue;
        for (CascadingItem* other : tower->Parent()->object.Find("SubTower", Scope::BelowWithInactive))
            if (other->object.name == subTower.object.name && other->id == subTower.id) return other;
    }
    return ParentByUpgradePath(subTower);
}

bool IsCrossPathed(const Tiers& tiers) { return GetNumberOfPathsUsed(tiers) > 1; }

// The tower that a side path starts from; for the first two tiers of a single path, the base.
CascadingItem* GetNewBase(CascadingItem& tower) {
    CascadingItem* parent = tower.Parent();
    if (!parent) return nullptr;
    const Tiers tiers = GetTiers(tower);
    // A cross-pathed tower asks its parent in turn. If 3-0-2 comes from 3-0-1 and that from 3-0-0,
    // the last has no new base, so both side steps start from 3-0-0.
    if (IsCrossPathed(tiers)) {
        CascadingItem* inherited = GetNewBase(*parent);
        return inherited ? inherited : parent;
    }
    return GetTier(tiers) == 1 || GetTier(tiers) == 2 ? tower.GetBase() : nullptr;
}

// ---- the definition -------------------------------------------------------------------------------------------------

void GatherBehaviors(CascadingItem& tower, TowerModel& m) {
    m.behaviors = ToDefArray<Model>(StripTowerBehavoiurs(tower, "Tower"));
    // Uses m.display, which must therefore be set before this function is called.
    m.behaviors = AddElementToArray(m.behaviors, Display("TowerDisplay", m.display, -1));
    for (CascadingItem* added : tower.object.Find("AddDisplayObject", Scope::Own))
        m.behaviors = AddElementToArray(m.behaviors, DefOf<Model>(*added));
}

Array<ApplyModModel> GatherTowerMods(CascadingItem& tower) {
    Project& project = tower.object.project;
    // The order of the result is the tower's own mods, those of its line of parents, the
    // documents' and the subscribed ones. Duplicates are kept.
    Items mods = tower.object.Find("ApplyMod", Scope::Below);
    const auto add = [&](const Items& more) { mods.insert(mods.end(), more.begin(), more.end()); };
    for (CascadingItem* at = &tower; at; at = at->Parent()) {
        for (CascadingItem* variables : at->object.Find("ModVariables", Scope::Own)) {
            // A ModVariables copied from the parent is skipped, because this walk reaches the
            // parent and would add the same mods again.
            const SceneObject* from = variables->IsCopyOfParent() ? nullptr : variables->ObjectIn("from");
            if (from) add(from->Find("ApplyMod", Scope::Own));
        }
    }
    for (const auto& document : project.documents) add(document->Find("ApplyMod", Scope::Own));
    add(Subscriptions(project, "towers", {tower.String("baseId"), tower.String("towerSet")}));
    return OrEmpty(ToDefArray<ApplyModModel>(mods));
}

Ref<FootprintModel> FootprintOf(CascadingItem& tower) {
    // A footprint on the tower's own object takes precedence; otherwise the tower's radius makes a
    // circle.
    if (CascadingItem* own = tower.object.Get("Footprint")) return DefOf<FootprintModel>(*own);
    const auto circle =
        Make<CircleFootprintModel>("Circle Footprint", [&](auto& m) { m.radius = tower.Float("radius"); });
    return Ref<FootprintModel>(circle.Get());
}

// The pictures of the family's state with these tiers; both are empty if there is none.
Text GetCorrectTierTwoPortrait(const CascadingItem& tower, const Tiers& tiers, Text& instaIcon) {
    instaIcon = "";
    const SceneObject* states = tower.object.parent;
    if (!states || states->name != "Tiers") return "";
    for (CascadingItem* other : states->GetComponentsInImediateChildren("Tower")) {
        if (GetTiers(*other) != tiers) continue;
        instaIcon = other->Asset("instaIcon");
        return other->Asset("portrait");
    }
    return "";
}

// Three of the states with both tiers low show the portrait of their second tier.
void SetPortraits(const CascadingItem& tower, const Tiers& tiers, TowerModel& m) {
    // Both pictures are overwritten in these three cases: 0-1-2 and 1-0-2 take those of 0-0-2, and
    // 2-1-0 those of 2-0-0. For other tiers the model is left as it is.
    if (tiers == Tiers{0, 1, 2} || tiers == Tiers{1, 0, 2})
        m.portrait = GetCorrectTierTwoPortrait(tower, {0, 0, 2}, m.instaIcon);
    else if (tiers == Tiers{2, 1, 0}) m.portrait = GetCorrectTierTwoPortrait(tower, {2, 0, 0}, m.instaIcon);
}

Array<Text> GatherAppliedUpgrades(const CascadingItem& tower) {
    std::vector<Text> names;
    const UpgradePaths& paths = tower.object.project.Paths();
    Items seen;
    // Walks back from the tower to its start, inserting at the front so that the earliest upgrade
    // comes first. The list of seen paths ends the walk if the paths form a loop.
    for (CascadingItem* path = paths.GetParentUpgradePath(tower); path && std::ranges::count(seen, path) == 0;) {
        seen.push_back(path);
        if (const CascadingItem* upgrade = path->Reference("upgrade"))
            names.insert(names.begin(), upgrade->object.name);
        path = paths.GetParentUpgradePath(Beside(*path, "Tower"));
    }
    return Array<Text>(names);
}

Array<UpgradePathModel> GatherUpgrades(const CascadingItem& tower) {
    Array<UpgradePathModel> upgrades(0);
    for (CascadingItem* path : tower.object.Find("UpgradePath", Scope::Own)) {
        CascadingItem* upgrade = path->Reference("upgrade");
        CascadingItem* target = tower.object.project.Paths().Get(*path);
        // An upgrade without a tower is refused, whereas a path without an upgrade is skipped
        // silently.
        if (upgrade && !target) path->Refuse(fmt::format("'{}' leads to no tower", upgrade->object.name.View()));
        if (!upgrade || !target) continue;
        const auto step = MakeRecord<UpgradePathModel>([&](UpgradePathModel& m) {
            m.upgrade = upgrade->object.name;
            m.tower = target->object.name;
            m.numberOfPathsUsed = GetNumberOfPathsUsed(GetTiers(*target));
            // The tier is stored as authored, while UpgradeModel holds one less: an authored 3 is
            // 3 here and 2 there.
            m.tier = upgrade->Int("tier");
        });
        upgrades = AddElementToArray(upgrades, step);
    }
    return upgrades;
}

void BuildTower(CascadingItem& tower, TowerModel& m) {
    // Declared first so that disabled components stay off during all the steps below and are
    // switched back on when the function ends.
    const Disabling disabling(tower.object);
    const Tiers tiers = GetTiers(tower);
    m.display = GetGraphicPath(tower, tower.Asset("display"));
    GatherBehaviors(tower, m);
    m.mods = GatherTowerMods(tower);
    m.footprint = FootprintOf(tower);
    m.tiers = {tiers[0], tiers[1], tiers[2]};
    m.tier = GetTier(tiers);
    SetPortraits(tower, tiers, m);
    m.appliedUpgrades = GatherAppliedUpgrades(tower);
    m.upgrades = GatherUpgrades(tower);
    m.isSubTower = tower.Is("SubTower");
    // A power tower is recognised by the Power on the object directly above it.
    m.isPowerTower = tower.object.parent && tower.object.parent->Get("Power");
    m.isBakable = !tower.object.Find("VezadoAnimationController", Scope::Below).empty();
}

}  // namespace

void AddTowers(Catalogue& c) {
    c.Add("Tower", "Upgradeable")
        .CascadeProxyAnchor(ParentByUpgradePath, GetNewBase)
        .Copy("baseId")
        .List("placeableArea")
        .Copy("ignoreTower", "ignoreTowerForSelection")
        .Has(Kind::Numbers, {"tiers"})
        .Has(Kind::Asset, {"display"})
        .Paths({"icon", "portrait", "instaIcon"})
        .Leaves({"animationSpeed"})
        .Then<TowerModel>({"display", "tier", "isSubTower", "isPowerTower", "isBakable"},
                          [](CascadingItem& item, TowerModel& m) { BuildTower(item, m); });
    // Builds the same TowerModel as a Tower; what differs is how its parent is found.
    c.Add("SubTower", "Tower").Defines("TowerModel").CascadeProxyAnchor(ParentOfSubTower, GetNewBase);

    c.Add("Upgrade", "Component")
        .Named(Naming::Object)
        .Caches()
        .Has(Kind::Int, {"path", "tier"})
        .Path("icon")
        .Then<UpgradeModel>({"path", "tier"}, [](CascadingItem& item, UpgradeModel& m) {
            // Paths and tiers are authored from 1 and stored from 0.
            m.path = item.Int("path") - 1;
            m.tier = item.Int("tier") - 1;
            // An upgrade without an icon of its own uses the path of its object.
            if (!m.icon) m.icon = item.object.GetGameObjectPath();
        });
    c.Helper("QuorbUpgrade");
    c.Base("UpgradePathGeneric", "Component");
    c.Helper("UpgradePath", "UpgradePathGeneric")
        .Refers(Kind::Component, "tower", "Tower")
        .Refers(Kind::Component, "upgrade", "Upgrade");
    c.Helper("QuorbUpgradePath", "UpgradePathGeneric")
        .Refers(Kind::Component, "quorb", "Quorb")
        .Refers(Kind::Component, "upgrade", "QuorbUpgrade");

    c.Add("AddDisplayObject", "CascadingItemProxy")
        .Needs({"display"})
        .Defines("DisplayModel")
        .Named(Naming::Object)
        .Path("display")
        .Start("scale", "1")
        .Has(Kind::Float, {"offsetX", "offsetY", "offsetZ"})
        .Then<DisplayModel>({"layer", "ignoreRotation"}, [](CascadingItem& item, DisplayModel& m) {
            // Three separately authored numbers become one vector.
            m.positionOffset = {item.Float("offsetX"), item.Float("offsetY"), item.Float("offsetZ")};
        });
}

}  // namespace authoring
