#include <fmt/core.h>

#include <algorithm>
#include <map>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "authoring/expander/Expander.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

constexpr int kPaths = Constants::pathCount, kTiers = Constants::tierCount;
constexpr int kHighestSideTier = 2;
constexpr int kLevels = 20;

// What an upgrade costs unless it says so, by tier: times the tower's price, and in experience.
constexpr double kPriceFactors[kTiers] = {0.4, 0.8, 3, 10, 50};
constexpr int kExperience[kTiers] = {80, 400, 1500, 5000, 60000};
int ExperienceForLevel(int level) { return 15 * (level * level * level - (level - 1) * (level - 1) * (level - 1)); }

// The parent has applied these texts already: in the copy they would count twice.
void BlankWhatUsesTheParent(SceneObject& copy) {
    for (CascadingItem* item : copy.Find("Component", Scope::BelowWithInactive)) {
        if (item->explicitParent) continue;
        for (std::size_t i = 0; i < item->slots.size(); ++i)
            if (UsesParent(item->type.fields[i], item->slots[i].text)) item->slots[i].text = "";
    }
}

class Family {
public:
    Family(Reader& reader, SceneObject& object, SceneObject& base)
        : reader_(reader), faults_(reader.project.faults), object_(object), base_(base), id_(base.name) {
        base_.isState = true;
        states_[Tiers{}] = &base_;
    }

    void ExpandUpgrades(const std::vector<const Node*>& nodes) {
        for (const Node* node : nodes)
            if (!ReadUpgrade(*node)) return;  // the tiers above it would only miss it
        tiersObject_ = &object_.AddChild("Tiers");
        // In this order a parent comes before its children.
        for (int i = 1; i < (kTiers + 1) * (kTiers + 1) * (kTiers + 1); ++i) {
            const Tiers tiers{i / (kTiers + 1) / (kTiers + 1), i / (kTiers + 1) % (kTiers + 1), i % (kTiers + 1)};
            if (IsAllowed(tiers)) AddState(tiers);
        }
        AddOtherOrders();
        for (const auto& [tiers, state] : states_) AddPaths(tiers, *state);
    }

    void ExpandLevels(const std::vector<const Node*>& nodes) {
        std::multimap<int, const Node*> byLevel;
        for (const Node* node : nodes)
            for (int level : LevelsOf(*node)) byLevel.emplace(level, node);
        base_.Get("Tower")->State("tiers", "1");
        tiersObject_ = &object_.AddChild("Tiers");

        SceneObject* previous = &base_;
        for (int level = 2; !byLevel.empty() && level <= byLevel.rbegin()->first; ++level) {
            CascadingItem& upgrade = AddLevel(level);
            SceneObject& state = CopyOf(*previous, fmt::format("{} {}", id_.View(), level), *tiersObject_);
            state.Get("Tower")->State("tiers", std::to_string(level));
            for (auto [at, end] = byLevel.equal_range(level); at != end; ++at) {
                SetFieldsOfLevel(*at->second, upgrade);
                ApplyEdits(reader_, *at->second, state, {level, 0, 0}, upgrade);
            }
            AddPath(*previous, upgrade, &state);
            previous = &state;
        }
    }

private:
    struct Upgrade {
        const Node* edits = nullptr;
        CascadingItem* item = nullptr;
    };

    // ---- upgrades ---------------------------------------------------------------------------------------------------

    bool ReadUpgrade(const Node& node) {
        const auto refuse = [&](const std::string& what) {
            faults_.Refuse(node.place, what);
            return false;
        };
        const int path = ParseNumber<int>(node.Get("path")).value_or(0);
        const int tier = ParseNumber<int>(node.Get("tier")).value_or(0);
        if (path < 1 || path > kPaths || tier < 1 || tier > kTiers || !node.Find("name"))
            return refuse("an Upgrade needs a name, a path from 1 to 3 and a tier from 1 to 5");
        const std::string_view name = node.Get("name");
        if (name.find(',') != name.npos)
            return refuse(
                fmt::format("'{}' has a comma, where the keys of texts end: only its text may have one", name));
        if (node.Find("description"))
            return refuse(
                fmt::format("nobody would read this description: write it into texts/English/towers.txt, after "
                            "\"{} Description,\"",
                            name));
        Upgrade& upgrade = upgrades_[path - 1][tier - 1];
        if (upgrade.item) return refuse(fmt::format("path {} has a tier {} already", path, tier));
        if (tier > 1 && !upgrades_[path - 1][tier - 2].item)
            return refuse(fmt::format("tier {} of path {} must come before this", tier - 1, path));

        const Node head{.name = node.name, .attributes = node.attributes, .place = node.place};
        upgrade = {&node, reader_.ReadObject(head, object_)->Get("Upgrade")};
        upgrade.item->StateIfNot("cost", fmt::format("round(({})*{}/5)*5", Price(), kPriceFactors[tier - 1]));
        upgrade.item->StateIfNot("xpCost", std::to_string(kExperience[tier - 1]));
        upgrade.item->StateIfNot("description", upgrade.item->object.name + " Description");
        upgrade.item->StateIfNot("icon", fmt::format("Upgrades/{}/{}{}", id_.View(), path, tier));
        return true;
    }

    // If the price has a fault, another one takes its place, so that the fault is told once and not for every upgrade.
    std::string_view Price() const {
        constexpr const char* kAny = "100";
        const Text price = base_.Get("Tower")->GetExpression("cost").text;
        if (!price || price == "") return kAny;
        try {
            const bool isPlain = price.View().find_first_of("{#") == std::string_view::npos;
            if (isPlain && Evaluate(price, [](std::string_view) { return 1; }) <= 0) return kAny;
        } catch (const ExpressionError&) { return kAny; }
        return price;
    }

    bool IsAllowed(const Tiers& tiers) const {
        for (int path = 0; path < kPaths; ++path)
            if (tiers[path] > kTiers || (tiers[path] > 0 && !upgrades_[path][tiers[path] - 1].item)) return false;
        const auto isHigh = [](int tier) { return tier > kHighestSideTier; };
        return GetNumberOfPathsUsed(tiers) < kPaths && std::ranges::count_if(tiers, isHigh) <= 1;
    }

    // The side path comes last, so that its upgrades act on what the high tiers have put in.
    static int LastPathOf(const Tiers& tiers) {
        for (int path = 0; path < kPaths; ++path)
            if (tiers[path] > 0 && path != MainPathOf(tiers)) return path;
        return MainPathOf(tiers);
    }

    Text NameOf(const Tiers& tiers) const { return fmt::format("{}-{}{}{}", id_.View(), tiers[0], tiers[1], tiers[2]); }

    SceneObject& Upgraded(Tiers tiers, int path, Text name, SceneObject& under) {
        const Upgrade& upgrade = upgrades_[path][tiers[path] - 1];
        Tiers before = tiers;
        --before[path];
        SceneObject& state = CopyOf(*states_.at(before), name, under);
        ApplyEdits(reader_, *upgrade.edits, state, tiers, *upgrade.item);
        return state;
    }

    void AddState(const Tiers& tiers) {
        states_[tiers] = &Upgraded(tiers, LastPathOf(tiers), NameOf(tiers), *tiersObject_);
    }

    // 220 is made from 210, but players also come from 120. That way is written out too, only to be compared.
    void AddOtherOrders() {
        SceneObject& others = object_.AddChild("OtherOrders");
        others.isActive = false;
        for (const auto& [tiers, state] : states_) {
            if (std::ranges::count(tiers, kHighestSideTier) != 2) continue;
            Tiers before = tiers;
            --before[MainPathOf(tiers)];
            SceneObject& other = Upgraded(tiers, MainPathOf(tiers), NameOf(before) + " upgraded", others);
            other.Get("Tower")->explicitParent = NameOf(before);
            reader_.project.mustAgree.emplace_back(state, &other);
        }
    }

    void AddPaths(const Tiers& tiers, SceneObject& state) {
        for (int path = 0; path < kPaths; ++path) {
            Tiers next = tiers;
            ++next[path];
            if (IsAllowed(next))
                AddPath(state, *upgrades_[path][tiers[path]].item,
                        LastPathOf(next) == path ? states_.at(next) : nullptr);
        }
    }

    // ---- levels -----------------------------------------------------------------------------------------------------

    // "3", "2-20", "5 8 11".
    std::vector<int> LevelsOf(const Node& node) {
        std::vector<int> levels;
        for (std::string_view word : engine::xml::Words(node.Get("n"))) {
            const std::size_t dash = word.find('-');
            const int first = ParseNumber<int>(word.substr(0, dash)).value_or(0);
            const int last = ParseNumber<int>(word.substr(dash + 1)).value_or(0);
            if (first < 2 || last < first || last > kLevels) {
                levels.clear();
                break;
            }
            for (int level = first; level <= last; ++level) levels.push_back(level);
        }
        if (levels.empty())
            faults_.Refuse(node.place, "a Level's n is like \"3\", \"2-20\" or \"5 8 11\", from 2 to 20");
        return levels;
    }

    CascadingItem& AddLevel(int level) {
        SceneObject& object = object_.AddChild(fmt::format("{} Level {}", id_.View(), level));
        CascadingItem& upgrade = object.AddItem(ItemClass::Named("Upgrade"), object.place);
        upgrade.State("path", "1");
        upgrade.State("tier", std::to_string(level));
        upgrade.State("xpCost", std::to_string(ExperienceForLevel(level)));
        upgrade.State("description", object.name + " Description");
        upgrade.State("icon", fmt::format("Portraits/{}/{}", id_.View(), LookOf({level, 0, 0}, true)));
        return upgrade;
    }

    void SetFieldsOfLevel(const Node& node, CascadingItem& upgrade) {
        for (const Attribute& attribute : node.attributes) {
            if (attribute.name != "n" && !reader_.SetOn(upgrade, attribute, node.place))
                reader_.RefuseAttribute(&upgrade.type, attribute, node.place);
        }
    }

    // ---- both -------------------------------------------------------------------------------------------------------

    static SceneObject& CopyOf(const SceneObject& parentState, Text name, SceneObject& under) {
        SceneObject& state = under.Add(parentState.Copy());
        state.name = name;
        BlankWhatUsesTheParent(state);
        return state;
    }

    // Without a target it is weak.
    static void AddPath(SceneObject& from, const CascadingItem& upgrade, const SceneObject* to) {
        CascadingItem& path = from.AddItem(ItemClass::Named("UpgradePath"), upgrade.place);
        path.Refer("upgrade", upgrade);
        if (to) path.Refer("tower", *to->Get("Tower"));
    }

    Reader& reader_;
    Refusals& faults_;
    SceneObject& object_;
    SceneObject& base_;
    SceneObject* tiersObject_ = nullptr;
    Text id_;
    Upgrade upgrades_[kPaths][kTiers];
    std::map<Tiers, SceneObject*> states_;
};

}  // namespace

void ExpandFamily(Reader& reader, const Node& node, SceneObject& parent) {
    Refusals& faults = reader.project.faults;
    const std::size_t faultsBefore = faults.Count();
    SceneObject& object = parent.Add(std::make_unique<SceneObject>(reader.project, "Family", node.place));
    for (const Attribute& attribute : node.attributes) reader.RefuseAttribute(nullptr, attribute, node.place);
    SceneObject* base = nullptr;
    std::vector<const Node*> upgrades, levels;
    for (const Node& child : node.children) {
        if (child.name == "Upgrade") upgrades.push_back(&child);
        else if (child.name == "Level") levels.push_back(&child);
        else if (child.name == "Tower" && child.Get("name").empty()) faults.Refuse(child.place, "a tower needs a name");
        else if (child.name == "Tower" && !base) base = reader.ReadObject(child, object);
        else reader.ReadChild(child, object);
    }
    // An upgrade would not find what is missing now.
    if (faults.Count() > faultsBefore) return;
    if (!base) return faults.Refuse(node.place, "a Family needs a Tower");
    object.name = base->name + " Family";
    if (std::ranges::any_of(base->name.View(), [](char letter) { return letter >= '0' && letter <= '9'; }))
        return faults.Refuse(base->place,
                             fmt::format("'{}' has a digit in its name: digits are read as tiers", base->name.View()));

    if (base->name.Contains(" "))
        return faults.Refuse(base->place, fmt::format("'{}' has a blank in its name, and lists end there: the blank "
                                                      "belongs into its text",
                                                      base->name.View()));

    const bool isHero = base->Get("Hero");
    if (!(isHero ? upgrades : levels).empty())
        return faults.Refuse(node.place, "a tower with a Hero has Levels, any other Upgrades");
    Family family(reader, object, *base);
    if (isHero) family.ExpandLevels(levels);
    else family.ExpandUpgrades(upgrades);
}

int MainPathOf(const Tiers& tiers) { return static_cast<int>(std::ranges::max_element(tiers) - tiers.begin()); }

std::string LookOf(const Tiers& tiers, bool isHero) {
    const int tier = GetTier(tiers);
    if (isHero) return tier >= 20 ? "20" : tier >= 10 ? "10" : "1";
    return fmt::format("{}{}", tier == 0 ? 0 : MainPathOf(tiers) + 1, tier);
}

}  // namespace authoring
