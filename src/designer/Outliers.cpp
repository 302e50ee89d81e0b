#include <fmt/core.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <set>

#include "authoring/cascade/Evaluator.h"
#include "designer/Session.h"
#include "designer/Towers.h"

// A field that was forgotten, or a digit too many, is seldom wrong by itself. But it stands out among what all other
// towers have in the same place.
namespace designer {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kFewest = 5;
constexpr std::size_t kFewestAlike = 2;  // if all of them have the same value, or almost
constexpr double kFarAway = 5;           // times as much as any other
constexpr double kMuchLess = 50;         // than what other classes have in a field of that name

// "9999" or MAX: it is meant to be without a limit.
bool IsEndless(double value) {
    return value >= GlobalExpressionParamater("MAX") ||
           (value >= 99 && fmt::format("{:.0f}", value).find_first_not_of('9') == std::string::npos);
}

struct Use {
    const CascadingItem* item;
    const Slot* slot;

    bool IsStated() const { return bool(slot->text); }
    double Value() const { return slot->number; }
};
using Uses = std::vector<Use>;

// Times are seconds and not milliseconds, 20 % are 0.2, 20 % less are 0.8, and angles are degrees.
std::string TellLikelyValue(const Field& field, double value, double least, double most) {
    constexpr double kMostOfAShare = 3;
    const bool isAngle = field.name.find("ngle") != field.name.npos || field.name.find("turn") != field.name.npos;
    const double asShare = most < kMostOfAShare ? value / 100 : value, asRest = most < 1 ? 1 - value : value;
    for (const double likely : {isAngle ? value * 57.3 : value / 1000, asShare, asRest})
        if (likely >= least && likely <= most) return fmt::format(": did you mean {:.2g}?", likely);
    return "";
}

// What flies is small, and what goes off on the spot is large.
std::string_view KindOf(const CascadingItem& item) {
    if (item.Is("Variable")) return item.id.View();
    return item.Is("Projectile") && !FlightsOf(item.object).empty() ? "flying" : "";
}

class OutlierSearch {
public:
    explicit OutlierSearch(Session& session) : session_(session) {}

    void Run() {
        for (CascadingItem* item : session_.Everything())
            if (item->wasRead && item->object.StateName() && item->object.GetInParents("Tower")) Add(*item);
        for (const auto& [key, uses] : ofClass_) {
            const Field& field = key.type->fields[key.index];
            if (uses.size() >= kFewest)
                if (const Use* forgotten = FindForgotten(uses)) TellForgotten(field, uses, *forgotten);
            if (!FindFarAway(field, uses, uses) && uses.size() < kFewest) SearchAmongRelatives(*key.type, field, uses);
        }
    }

private:
    struct FieldOfClass {
        const ComponentClass* type;
        int index;
        std::string_view kind;  // of what it is about
        auto operator<=>(const FieldOfClass&) const = default;
    };

    // Each line once, as it is in the first state that has it.
    void Add(CascadingItem& item) {
        if (!seen_.insert(KeyOf(item.place) + std::string(item.type.name) + std::string(item.id)).second) return;
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Use use{&item, &item.Calculated(i)};
            if (field.kind >= Kind::Numbers || (!use.IsStated() && !field.start.empty())) continue;
            ofClass_[{&item.type, i, field.IsFormula() ? KindOf(item) : ""}].push_back(use);
            ofFamily_[{item.type.base, field.name}].push_back(use);
            ofName_[field.name].push_back(use);
        }
    }

    // The only one without a text. What a template states once counts once, however many use it.
    static const Use* FindForgotten(const Uses& uses) {
        std::set<std::string> lines;
        for (const Use& use : uses) lines.insert(use.item->place.ToString());
        if (lines.size() < kFewest) return nullptr;
        const auto found = std::ranges::find_if_not(uses, &Use::IsStated);
        if (found == uses.end() || !std::all_of(found + 1, uses.end(), std::mem_fn(&Use::IsStated))) return nullptr;
        return &*found;
    }

    // Of a rare class its family tells, or whatever else has a field of that name.
    void SearchAmongRelatives(const ComponentClass& type, const Field& field, const Uses& own) {
        for (const Uses* uses : {&ofFamily_[{type.base, field.name}], &ofName_[field.name]}) {
            if (uses->size() < kFewest) continue;
            const Use* forgotten = FindForgotten(*uses);
            if (forgotten && std::ranges::count(own, forgotten->item, &Use::item) > 0)
                return TellForgotten(field, *uses, *forgotten);
            if (FindFarAway(field, *uses, own)) return;
        }
    }

    void TellForgotten(const Field& field, const Uses& all, const Use& use) {
        if (!FindForgotten(WithoutLater(all, use))) return;
        const char* nothing = field.kind == Kind::Bool ? "false" : field.IsFormula() ? "0" : "";
        session_.faults.Report(
            use.item->place,
            fmt::format("{} has no {} here, and one in all other places: write {}=\"{}\" if you mean it",
                        use.item->type.name, field.name, field.name, nothing),
            use.item->object.StateName());
    }

    // From the smallest to the largest, without those that are to switch something off or never to end.
    static Uses Sorted(const Field& field, Uses uses) {
        const bool isNumber = field.kind == Kind::Float || field.kind == Kind::Int;
        std::erase_if(uses, [&](const Use& use) { return !isNumber || use.Value() <= 0 || IsEndless(use.Value()); });
        std::ranges::stable_sort(uses, {}, &Use::Value);
        return uses;
    }

    // One of the `own` that is far from what all other towers have.
    bool FindFarAway(const Field& field, const Uses& all, const Uses& own) {
        const Uses uses = Sorted(field, all);
        if (uses.empty()) return false;
        bool isTold = false;
        for (const Use* use : {&uses.front(), &uses.back()}) {
            Uses others = uses;
            std::erase_if(others, [&](const Use& one) { return IsOfOneTower(one, *use); });
            if (std::ranges::count(own, use->item, &Use::item) == 0 || !IsFarAway(*use, others, &all == &own) ||
                !IsFarAway(*use, WithoutLater(others, *use), &all == &own))
                continue;
            TellFarAway(field, *use, others.front().Value(), others.back().Value());
            isTold = true;
        }
        return isTold;
    }

    // The others are sorted.
    static bool IsFarAway(const Use& use, const Uses& others, bool areOfClass) {
        if (others.empty()) return false;
        const double value = use.Value(), least = others.front().Value(), most = others.back().Value();
        // Upgrades may do far more than others. Not so what a tower begins with.
        const CascadingItem* tower = use.item->object.GetInParents("Tower");
        const bool isBase = areOfClass && tower && IsBaseTower(*tower), areMany = others.size() + 1 >= kFewest;
        const bool areAlike = others.size() >= kFewestAlike && most <= (isBase ? 2 : 1) * least;
        if (areOfClass ? !areMany && !areAlike : !areMany || least == most) return false;
        return value > most ? value > kFarAway * most : value < least / (areOfClass ? kFarAway : kMuchLess);
    }

    // Whoever adds a tower with unusual numbers has not made an older one wrong.
    Uses WithoutLater(Uses uses, const Use& than) {
        constexpr auto kOneCheckout = std::chrono::minutes(1);
        std::erase_if(uses, [&](const Use& one) { return TimeOf(one) > TimeOf(than) + kOneCheckout; });
        return uses;
    }

    fs::file_time_type TimeOf(const Use& use) {
        const Text file = OwnPlace(use.item->place).file;
        const auto [time, isNew] = times_.try_emplace(std::string(file));
        std::error_code isNoFile;
        if (isNew) time->second = fs::last_write_time(fs::path(session_.library.Folder()) / file.View(), isNoFile);
        return time->second;
    }

    static bool IsOfOneTower(const Use& a, const Use& b) {
        return &a.item->object.Document() == &b.item->object.Document();
    }

    void TellFarAway(const Field& field, const Use& use, double least, double most) {
        // Several may follow one variable.
        if (!told_.emplace(&use.item->object.Document(), use.Value()).second) return;
        const std::string_view name = use.item->Is("Variable") ? use.item->id.View() : field.name;
        session_.faults.Report(use.IsStated() ? use.slot->place : use.item->place,
                               fmt::format("{} {} is {:g} here, and {:g}{} in all other places{}", use.item->type.name,
                                           name, use.Value(), least, least < most ? fmt::format(" to {:g}", most) : "",
                                           TellLikelyValue(field, use.Value(), least, most)),
                               use.item->object.StateName());
    }

    Session& session_;
    std::map<FieldOfClass, Uses> ofClass_;
    std::map<std::pair<const ComponentClass*, std::string_view>, Uses> ofFamily_;
    std::map<std::string_view, Uses> ofName_;
    std::map<std::string, fs::file_time_type> times_;  // of documents
    std::set<std::string> seen_;
    std::set<std::pair<const SceneObject*, double>> told_;
};

}  // namespace

void ReportOutliers(Session& session) { OutlierSearch(session).Run(); }

}  // namespace designer
