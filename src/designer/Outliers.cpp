#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <set>

#include "designer/Session.h"

// A field that was forgotten, or a digit too many, is seldom wrong by itself. But it stands out among what all other
// towers have in the same place.
namespace designer {
namespace {

constexpr std::size_t kFewest = 5;
constexpr double kFarAway = 5;    // times as much as any other
constexpr double kEndless = 999;  // and more: it is meant to be without a limit

struct Use {
    const CascadingItem* item;
    const Slot* slot;
    double value;  // of a text whether there is one
};
using Uses = std::vector<Use>;

class OutlierSearch {
public:
    explicit OutlierSearch(Session& session) : session_(session) {}

    void Run() {
        for (CascadingItem* item : session_.project.Everything())
            if (item->wasRead && item->object.StateName() && item->object.GetInParents("Tower")) Add(*item);
        for (auto& [name, uses] : ofName_) std::ranges::stable_sort(uses, {}, &Use::value);
        for (auto& [key, uses] : ofFamily_) std::ranges::stable_sort(uses, {}, &Use::value);
        for (auto& [key, uses] : ofClass_) {
            const Field& field = key.type->fields[key.index];
            std::ranges::stable_sort(uses, {}, &Use::value);
            if (uses.size() >= kFewest) Search(field, uses);
            else SearchAmongRelatives(*key.type, field, *uses[0].item);
        }
    }

private:
    struct FieldOfClass {
        const ComponentClass* type;
        int index;
        std::string_view id;  // of a variable: each is about something else
        auto operator<=>(const FieldOfClass&) const = default;
    };

    // Each line once, as it is in the first state that has it.
    void Add(CascadingItem& item) {
        if (!seen_.insert(KeyOf(item.place) + std::string(item.type.name) + std::string(item.id)).second) return;
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            if (field.kind == Kind::Bool || field.kind >= Kind::Numbers) continue;
            const Slot& slot = item.Calculated(i);
            const bool isUsual = !slot.text && !field.start.empty();
            const double value = field.IsFormula() ? slot.number : slot.value == "" ? 0 : 1;
            if (isUsual || value >= kEndless) continue;
            ofClass_[{&item.type, i, item.Is("Variable") ? item.id.View() : ""}].push_back({&item, &slot, value});
            ofFamily_[{item.type.base, field.name}].push_back({&item, &slot, value});
            ofName_[field.name].push_back({&item, &slot, value});
        }
    }

    // Of a rare class its family tells, or whatever else has a field of that name.
    void SearchAmongRelatives(const ComponentClass& type, const Field& field, const CascadingItem& least) {
        for (const Uses* uses : {&ofFamily_[{type.base, field.name}], &ofName_[field.name]})
            if (uses->size() >= kFewest && (*uses)[0].item == &least && SearchMissing(field, *uses)) return;
    }

    void Search(const Field& field, const Uses& uses) {
        const double least = uses[0].value, next = uses[1].value, most = uses.back().value,
                     lastButOne = uses[uses.size() - 2].value;
        if (!SearchMissing(field, uses) && least > 0 && least < next / kFarAway) Tell(field, uses[0], next, most);
        if (least > 0 && most > lastButOne * kFarAway) Tell(field, uses.back(), least, lastButOne);
    }

    // Whoever writes a 0 means it.
    bool SearchMissing(const Field& field, const Uses& uses) {
        const double least = uses[0].value, next = uses[1].value;
        const bool isMissing = (least == 0 && next > 0 && !uses[0].slot->text) || (least < 0 && next >= 0);
        if (isMissing) Tell(field, uses[0], next, uses.back().value);
        return isMissing;
    }

    void Tell(const Field& field, const Use& use, double from, double to) {
        const std::string_view type = use.item->type.name;
        const std::string_view name = use.item->Is("Variable") ? use.item->id.View() : field.name;
        const std::string others =
            field.IsFormula() ? fmt::format("it is {:g} to {:g}", from, to) : std::string("there is one");
        const std::string what =
            use.slot->text
                ? fmt::format("{} {} is {:g} here, and in all other places {}", type, name, use.value, others)
                : fmt::format("{} has no {} here, and in all other places {}: write {}=\"{}\" if you mean it", type,
                              name, others, name, field.IsFormula() ? "0" : "");
        session_.faults.Report(use.slot->text ? use.slot->place : use.item->place, what, use.item->object.StateName());
    }

    Session& session_;
    std::map<FieldOfClass, Uses> ofClass_;
    std::map<std::pair<const ComponentClass*, std::string_view>, Uses> ofFamily_;
    std::map<std::string_view, Uses> ofName_;
    std::set<std::string> seen_;
};

}  // namespace

void ReportOutliers(Session& session) { OutlierSearch(session).Run(); }

}  // namespace designer
