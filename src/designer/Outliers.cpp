#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <set>

#include "designer/Session.h"

// A number that was forgotten, or has a digit too many, is seldom wrong by itself. But it stands out among those that
// all other towers have in the same place.
namespace designer {
namespace {

constexpr std::size_t kFewest = 5;
constexpr double kFarAway = 5;    // times as much as any other
constexpr double kEndless = 999;  // and more: it is meant to be without a limit

struct Use {
    const CascadingItem* item;
    const Slot* slot;
};
using Uses = std::vector<Use>;

double ValueOf(const Use& use) { return use.slot->number; }

class OutlierSearch {
public:
    explicit OutlierSearch(Session& session) : session_(session) {}

    void Run() {
        for (CascadingItem* item : session_.project.Everything())
            if (item->wasRead && item->object.StateName() && item->object.GetInParents("Tower")) Add(*item);
        for (auto& [field, uses] : uses_) Search(field, uses);
    }

private:
    struct FieldOfAll {
        const ComponentClass* type;
        int index;
        std::string_view id;  // of a variable: each is about something else
        auto operator<=>(const FieldOfAll&) const = default;
    };

    // Each line once, as it is in the first state that has it.
    void Add(CascadingItem& item) {
        if (!seen_.insert(KeyOf(item.place) + std::string(item.type.name) + std::string(item.id)).second) return;
        for (int i = 0; i < static_cast<int>(item.slots.size()); ++i) {
            const Field& field = item.type.fields[i];
            const Slot& slot = item.Calculated(i);
            const bool isNumber = field.kind == Kind::Float || field.kind == Kind::Int;
            const bool isUsual = !slot.text && !field.start.empty();
            if (isNumber && !isUsual && slot.number < kEndless)
                uses_[{&item.type, i, item.Is("Variable") ? item.id.View() : ""}].push_back({&item, &slot});
        }
    }

    void Search(const FieldOfAll& field, Uses& uses) {
        if (uses.size() < kFewest) return;
        std::ranges::stable_sort(uses, {}, ValueOf);
        const double least = ValueOf(uses[0]), next = ValueOf(uses[1]), most = ValueOf(uses.back()),
                     lastButOne = ValueOf(uses[uses.size() - 2]);
        const bool isMeant = least == 0 && uses[0].slot->text;
        if (next > 0 && least < next / kFarAway && !isMeant) Tell(field, uses[0], next, most);
        if (least > 0 && most > lastButOne * kFarAway) Tell(field, uses.back(), least, lastButOne);
    }

    void Tell(const FieldOfAll& field, const Use& use, double from, double to) {
        const std::string_view name = field.id.empty() ? field.type->fields[field.index].name : field.id;
        session_.faults.Report(use.slot->text ? use.slot->place : use.item->place,
                               fmt::format("{} {} is {:g} here, and {:g} to {:g} in all other places", field.type->name,
                                           name, ValueOf(use), from, to),
                               use.item->object.StateName());
    }

    Session& session_;
    std::map<FieldOfAll, Uses> uses_;
    std::set<std::string> seen_;
};

}  // namespace

void ReportOutliers(Session& session) { OutlierSearch(session).Run(); }

}  // namespace designer
