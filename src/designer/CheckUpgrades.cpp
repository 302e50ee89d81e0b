/*
 * Compares the states of a tower along its upgrade paths and tells of upgrades that weaken it,
 * change nothing or leave a number behind. A first pass over the components tells of weaker values
 * and wrong ranges, and counts which fields use which formula. A second pass compares the finished
 * models step by step, and the last one compares prices. The passes share told_ and usesOf_: the
 * second relies on what the first has put there, so their order must stay. An upgrade that is
 * already in told_ gets no general verdict afterwards.
 */
#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <set>

#include "authoring/DeepCompare.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/UpgradePaths.h"
#include "authoring/checks/Checks.h"
#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Towers.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "util/TextFormat.h"

// Whoever pays for an upgrade gets something for it. `balance` tells whether it is enough.
namespace designer {
namespace {

// These two lists serve the comparison of finished models. A field in neither of them is never a
// loss, so a step that changes such a field is not called worse.
constexpr std::string_view kMoreIsBetter[] = {"damage", "pierce", "range", "speed", "lifespan", "lifespanFrames"};
constexpr std::string_view kLessIsBetter[] = {"rate", "rateFrames", "cooldown", "cooldownFrames"};

// Whether an upgrade makes a number better when it makes it larger. What is not here may go either way. The first that
// fits counts.
struct Direction {
    std::string_view field;
    const char* className;
    bool isMoreBetter;
};
// The rows for single classes must stand before the one for Component. A Slow whose multiplier
// goes from 0.5 to 0.7 meets its own row first and counts as weaker; by the row for Component it
// would count as better.
constexpr Direction kDirections[] = {
    {"multiplier", "Slow", false},
    {"multiplier", "SlowMaimRozu", false},
    {"multiplier", "RateSupport", false},
    {"multiplier", "RateSupportExplosive", false},
    {"multiplier", "SupportShinobiTactics", false},
    {"multiplier", "ReloadTimeTowerMutator", false},
    {"multiplier", "Turbo", false},
    {"multiplier", "Component", true},
    {"discountMultiplier", "Component", true},
    {"sellMultiplier", "Component", true},
    {"additive", "Component", true},
    {"damage", "Component", true},
    {"pierce", "Component", true},
    {"lifespan", "Component", true},
    {"cashPerRound", "Component", true},
    {"increase", "Component", true},
    {"cooldown", "Component", false},
    {"interval", "Component", false},
    {"speedScale", "Component", false},
};

// 1.5 for "1.4999999".
std::string Short(const std::string& value) {
    // Four significant digits hide the rounding. A value that is no number is shown as it stands.
    const auto number = ParseNumber<double>(value);
    return number ? fmt::format("{:.4g}", *number) : value;
}

// Without a dot, rfind gives npos, and npos + 1 is 0, so the whole path is the field.
std::string_view FieldIn(std::string_view path) { return path.substr(path.rfind('.') + 1); }

// The direction of the change chooses the list: damage from 2 to 1 is looked up among the fields
// where more is better, rate from 1 to 1.5 among those where less is. If either value is no
// number, it is no loss.
bool IsLoss(const DeepCompare::Difference& difference) {
    const std::string_view field = FieldIn(difference.path);
    const auto before = ParseNumber<double>(difference.a), after = ParseNumber<double>(difference.b);
    if (!before || !after) return false;
    return *after < *before ? std::ranges::count(kMoreIsBetter, field) > 0
                            : std::ranges::count(kLessIsBetter, field) > 0;
}

// Times are the easiest to get wrong: a factor of 20 is not 20 %.
bool IsLeap(const DeepCompare::Difference& difference) {
    // A rate from 2 to 0.1 is told, as 2 is more than 10 * 0.1; one from 2 to 0.5 is not.
    constexpr double kMost = 10;
    const auto before = ParseNumber<double>(difference.a), after = ParseNumber<double>(difference.b);
    return FieldIn(difference.path) == "rate" && before && after && *before > kMost * *after;
}

// Whoever writes rate="x*2" may mean twice as fast.
bool IsHalt(const DeepCompare::Difference& difference) {
    // A little below 2, so that a doubled rate is still found after rounding.
    constexpr double kLeast = 1.9;
    const auto before = ParseNumber<double>(difference.a), after = ParseNumber<double>(difference.b);
    return FieldIn(difference.path) == "rate" && before && after && *after >= kLeast * *before;
}

// CheckVariables takes a variable as unchanged only if both parts agree. FindSameRadius needs the
// number alone.
auto ValueOf(CascadingItem& variable) {
    const Slot& value = variable.Calculated(variable.type.FieldIndex("value"));
    return std::pair(value.number, value.value.View());
}

class UpgradeCheck {
public:
    explicit UpgradeCheck(Session& session) : session_(session), faults_(session.faults) {}

    void Run() {
        for (CascadingItem* item : session_.Everything()) {
            // Only what stands in a state of a tower can be compared with the state before it.
            if (!item->object.StateName() || !item->object.GetInParents("Tower")) continue;
            ReportWeaker(*item);
            if (item->Is("Attack")) ReportWrongCircle(*item);
            if (item->Is("Tower")) ReportHardlyFarther(*item);
            // Counts, for each whole formula text, the fields that have it. Slots and fields go by
            // the same index. Variables and the tower's own fields are left out, so that
            // UsualUseOf finds what the components below do with a variable. The comparison with
            // Kind::Int relies on the order of that enumeration.
            if (!item->Is("Variable"))
                for (std::size_t i = 0; i < item->slots.size(); ++i)
                    if (!item->slots[i].text.IsNullOrEmpty() && item->type.fields[i].kind <= Kind::Int &&
                        !item->Is("Tower"))
                        ++usesOf_[item->slots[i].text][{&item->type, static_cast<int>(i)}];
        }
        for (const TowerModel* from : session_.game->towers)
            for (const UpgradePathModel* step : from->upgrades) CheckStep(*from, *step);
        ReportPrices();
    }

private:
    using FieldOfClass = std::pair<const ComponentClass*, int>;

    // Goes from the state that the item belongs to, over the path that leads there, to the upgrade
    // of that path. Gives null if the state is not found or no path leads to it.
    const CascadingItem* UpgradeTo(const CascadingItem& item) {
        const CascadingItem* state = session_.Find("Tower", item.object.StateName());
        CascadingItem* path = state ? session_.project.Paths().GetParentUpgradePath(*state) : nullptr;
        return path ? path->Reference("upgrade") : nullptr;
    }

    // Most likely it has the wrong number.
    void ReportWeaker(CascadingItem& item) {
        constexpr double kFarTooMuch = 100;
        CascadingItem* before = item.Parent();
        // The parent holds the values from before; without one there is nothing to compare.
        if (!before || !item.wasRead) return;
        for (const Field& field : item.type.fields) {
            const auto isOfIt = [&](const Direction& one) { return one.field == field.name && item.Is(one.className); };
            const auto direction = std::ranges::find_if(kDirections, isOfIt);
            if (direction == std::end(kDirections)) continue;
            const double was = before->Float(field.name), is = item.Float(field.name);
            // What was 0 had nothing to lose, and a 0 where less is better may have meant that
            // there was none, so neither is told.
            const bool isWeaker = was != 0 && (direction->isMoreBetter ? is < was : is > was);
            // With 500 before and 2 here, 500 is more than 100 * 2, so the earlier number is taken
            // for the wrong one and this one is left alone.
            const bool wasFarTooMuch = was > kFarTooMuch * is;  // which is told where it was written
            // The emplace must come last: it marks the pair of upgrade and field as told, which
            // only a real finding may do. Several items that weaken by the same upgrade give one
            // report.
            if (!isWeaker || wasFarTooMuch || !weaker_.emplace(UpgradeTo(item), field.name).second) continue;
            const Slot& written = item.GetExpression(field.name);
            // Only a plain number is likely to be meant as an addition. Where damage was 2 and "1"
            // is written, the advice is "x+1".
            const bool mayAdd = direction->isMoreBetter && ParseNumber<double>(written.text);
            faults_.Report(
                written.place,
                fmt::format("{} {} gets weaker here: it was {:g}, and is {:g}{}", item.type.name, field.name, was, is,
                            mayAdd ? fmt::format(". To add {0:g}, write {1}=\"x+{0:g}\"", is, field.name) : ""),
                item.object.StateName());
        }
    }

    // The circle shows the range of the tower, and not that of its attack.
    void ReportWrongCircle(CascadingItem& attack) {
        CascadingItem *tower = attack.object.GetInParents("Tower"), *before = attack.Parent();
        CascadingItem* towerBefore = before ? before->object.GetInParents("Tower") : nullptr;
        // Only where attack and circle agreed before can this state have driven them apart.
        if (!towerBefore || before->Float("range") != towerBefore->Float("range")) return;
        if (ParseNumber<float>(attack.GetExpression("range").text)) return;  // CheckVariables has more to say
        const float range = attack.Float("range"), circle = tower->Float("range"), was = towerBefore->Float("range");
        if (range == circle) return;
        // The formula is taken from the base, if there is one, since a later state may have only a
        // change to it.
        CascadingItem* base = towerBefore->GetBase() ? towerBefore->GetBase() : towerBefore;
        const Text both = base->GetExpression("range").text;
        // The advice takes the change from whichever of the two has moved. If both were 40 and
        // only the circle is now 48, or only the attack, it is "x+8". If both moved, that of the
        // attack counts. A variable can be advised only where the base has a formula and not a
        // number.
        attack.Report(fmt::format("this reaches {:g}, and the circle that a player sees {:g}: write {}", range, circle,
                                  both && !ParseNumber<float>(both)
                                      ? fmt::format("<Set on=\"#{}\" value=\"x{:+g}\"/>, which both follow",
                                                    both.View(), (range == was ? circle : range) - was)
                                      : "the same range for the tower"));
    }

    // Whoever writes <Farther by="1.2"/> means a factor.
    void ReportHardlyFarther(CascadingItem& tower) {
        // From 40, anything up to 42.6 is hardly farther: 1.2 written as a factor gives 41.2 and
        // is told, 44 is not.
        constexpr float kLeast = 1.065f;
        CascadingItem* before = tower.Parent();
        const float was = before ? before->Float("range") : 0, is = tower.Float("range");
        // Without a state before, was is 0 and the second test fails. The insert comes last, so
        // that only an upgrade that is told here is marked, which also keeps CheckStep from
        // judging it again.
        if (is > was && is < was * kLeast && told_.insert(UpgradeTo(tower)).second)
            tower.Report(
                fmt::format("the range grows only from {:g} to {:g}: a distance is added to it, and 20 % more "
                            "would be {:g}",
                            was, is, was / 5));
    }

    void CheckStep(const TowerModel& from, const UpgradePathModel& step) {
        const CascadingItem* upgrade = session_.Find("Upgrade", step.upgrade);
        const CascadingItem* state = session_.Find("Tower", step.tower);
        if (!upgrade || !state) return;
        const auto isTold = [this](Text applied) { return told_.contains(session_.Find("Upgrade", applied)); };
        // Looks at the upgrades that the tower has before this step. If one of them was told, its
        // fault may carry over into both models, so the step is not judged.
        if (std::ranges::any_of(from.appliedUpgrades, isTold)) return;  // that may be why
        int changes = 0, losses = 0;
        std::string loss;
        VisitDifferencesInPlay(
            from, *session_.game->GetTowerWithName(step.tower), [&](const DeepCompare::Difference& difference) {
                ++changes;
                losses += IsLoss(difference);
                const std::string_view field = FieldIn(difference.path);
                // Keeps the first difference that can be shown. It is used only when every
                // difference is a loss, so whichever comes first is one.
                if (loss.empty() && !field.ends_with("Frames"))
                    loss = fmt::format(": {} goes from {} to {}", field, Short(difference.a), Short(difference.b));
                // Marking the upgrade as told limits it to one report, however many attacks it
                // slows, and holds back the verdict at the end of CheckStep.
                if (IsHalt(difference) && told_.insert(upgrade).second)
                    faults_.Report(upgrade->place,
                                   fmt::format("rate goes from {} to {} here: these are the seconds from shot to shot, "
                                               "and less is faster",
                                               Short(difference.a), Short(difference.b)));
                if (IsLeap(difference) && told_.insert(upgrade).second)
                    faults_.Report(upgrade->place, fmt::format("{} goes from {} to {} here: is it meant?", field,
                                                               Short(difference.a), Short(difference.b)));
                return true;
            });
        // Called before the verdict and for each step that gets here, since a number left behind
        // is worth telling even when the upgrade does something else.
        const bool isExplained = CheckVariables(from, *state, changes > 0);
        // One test covers two cases: no change at all is 0 == 0, and 3 losses in 3 changes is 3 ==
        // 3. With 2 losses in 3 changes something got better or may have, and the upgrade passes.
        if (changes != losses || isExplained || !told_.insert(upgrade).second) return;
        faults_.Refuse(upgrade->place,
                       changes == 0 ? "this upgrade changes nothing" : "this upgrade makes the tower worse" + loss,
                       step.tower);
    }

    // An upgrade changes a variable, and where all other towers follow it, this one has a number.
    bool CheckVariables(const TowerModel& from, const CascadingItem& state, bool isOfSomeUse) {
        // The variables of the state before, to be matched by id with those of the new one. A
        // variable that is new here has nothing to be compared with and is skipped.
        const Items before = session_.Find("Tower", from.name)->object.Find("Variable", Scope::Own);
        for (CascadingItem* variable : state.object.Find("Variable", Scope::Own)) {
            const auto was = std::ranges::find(before, variable->id, &CascadingItem::id);
            if (was == before.end() || ValueOf(**was) == ValueOf(*variable)) continue;
            const Slot* fixed = nullptr;
            // The field that most often has this variable as its formula shows where a number
            // should have followed it. Without such a field there is nothing to go by.
            const FieldOfClass usual = UsualUseOf(variable->id);
            if (!usual.first) continue;
            std::string_view field = usual.first->fields[usual.second].name;
            bool isFollowed = false;
            for (CascadingItem* item : state.object.Find(usual.first->name, Scope::Below)) {
                const Slot& written = LastWritten(*item, field);
                const Text text = written.text;
                CascadingItem* first = item->GetBase();
                const CascadingItem* tower = first ? first->object.GetInParents("Tower") : nullptr;
                // Only items that go back to a base tower are looked at; an empty text gives no
                // number to blame.
                if (text.IsNullOrEmpty() || !tower || !IsBaseTower(*tower)) continue;
                if (item->type.FieldIndex("maxPierce") >= 0 && item->IsStated("maxPierce")) continue;  // it is to stay
                // One item that uses the variable is enough to show that it has an effect, even if
                // others have fixed numbers. The first written formula is kept in case none does.
                isFollowed |= UsesName(text, variable->id);
                if (!fixed) fixed = &written;
            }
            // The number from before is used, because a radius that did not follow still has it.
            // This may also replace field, so that the message names the radius.
            if (!fixed && field == "range") fixed = FindSameRadius(state, ValueOf(**was).first, field);
            if (isFollowed || !fixed) continue;
            const std::string what = TellFixed(field, fixed->text, variable->id);
            // An upgrade that changes something else still works, so its fixed number is only
            // reported; one without any change is refused.
            if (isOfSomeUse) faults_.Report(fixed->place, what);
            else faults_.Refuse(fixed->place, what);
            // The first variable that is told ends the search, and CheckStep then adds no verdict
            // of its own.
            return true;
        }
        return false;
    }

    // Of a tower without an attack: the radius of a zone that is as large as its range.
    static const Slot* FindSameRadius(const CascadingItem& state, double range, std::string_view& field) {
        // The ending fits both "radius" and "Radius". A formula gives no number here and so never
        // matches; a number must equal the range exactly.
        for (CascadingItem* item : state.object.Find("TowerBehavior", Scope::Below))
            for (const Field& one : item->type.fields)
                if (one.name.ends_with("adius") && ParseNumber<double>(LastWritten(*item, one.name).text) == range) {
                    field = one.name;
                    return &LastWritten(*item, one.name);
                }
        return nullptr;
    }

    // A state takes over what `x` came to in the one before.
    static const Slot& LastWritten(CascadingItem& item, std::string_view field) {
        // Climbs from state to state and ends at the first one, whatever is written there, so the
        // caller still has to test what it gets.
        CascadingItem* at = &item;
        while (at->GetExpression(field).text == "" && at->Parent()) at = at->Parent();
        return at->GetExpression(field);
    }

    // The key is the whole text: a field with "reach*2" does not count as a use of "reach". An
    // unknown variable gives a null class, which the caller must test.
    FieldOfClass UsualUseOf(std::string_view variable) const {
        const auto uses = usesOf_.find(variable);
        return uses == usesOf_.end() ? FieldOfClass() : MostFrequent(uses->second);
    }

    // A digit too many or too few. Somewhat less may be meant.
    void ReportPrices() {
        // After a cost of 2900 the limit is 1000: 950 is told, and 1100 is taken as meant.
        constexpr float kFarLess = 2.9f;
        std::map<std::pair<const SceneObject*, int>, CascadingItem*> lastOf;  // by tower and path
        for (CascadingItem* upgrade : session_.project.All("Upgrade")) {
            if (!upgrade->isElement) continue;
            // A reference into the map, null for the first upgrade of a path. Setting it at the
            // end of the loop makes this upgrade the one before for the next, so the upgrades have
            // to come in the order of their tiers.
            CascadingItem*& last = lastOf[{upgrade->object.parent, upgrade->Int("path")}];
            for (const char* field : {"cost", "xpCost"})
                if (last && upgrade->Float(field) < last->Float(field) / kFarLess)
                    upgrade->Report(fmt::format("the {} is {:g} here, and {:g} at the tier before", field,
                                                upgrade->Float(field), last->Float(field)));
            last = upgrade;
        }
    }

    Session& session_;
    Faults& faults_;
    std::set<const CascadingItem*> told_;                                 // upgrades
    std::set<std::pair<const CascadingItem*, std::string_view>> weaker_;  // upgrades, and the field
    // The keys are views, so the texts behind them must outlive this map.
    std::map<std::string_view, std::map<FieldOfClass, int>> usesOf_;      // by the text of the formula
};

}  // namespace

void CheckUpgrades(Session& session) {
    if (session.game && session.faults.refused.IsEmpty()) UpgradeCheck(session).Run();  // those may be why
}

}  // namespace designer
