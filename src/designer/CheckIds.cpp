#include <fmt/core.h>

#include <map>
#include <set>
#include <tuple>

#include "designer/Checks.h"

// Ids that have to be a thing's own. They are easily copied along with a line.
namespace designer {
namespace {

struct Id {
    const char *className, *field, *what;
    const char* inATower;  // why two in one tower are one too many; null where they are not
    bool isFault = false;  // else it may be meant
};
constexpr Id kIds[] = {
    // A saved match puts a shot back by its id. It asks the tower first; when that has none of this id any more, it
    // takes the first in the whole game.
    {"SavedProjectile", "saveId", "shot", "a saved match would take that one", true},
    // A tower takes only one help of each id.
    {"SupportBehavior", "mutatorId", "help", "only one counts"},
    {"AbilityBehavior", "mutatorId", "help", nullptr},
    // It tells players whose help it is.
    {"SupportBehavior", "buffLocsName", "help", nullptr},
    {"AbilityBehavior", "buffLocsName", "help", nullptr},
    // Its texts go by it, and abilities of one name share a button.
    {"Ability", "displayName", "ability", nullptr, true},
};

class IdCheck {
public:
    void Look(CascadingItem& item) {
        for (const Id& id : kIds) {
            if (!item.Is(id.className) || item.type.FieldIndex(id.field) < 0 || item.String(id.field) == "") continue;
            const std::string_view own = item.String(id.field);
            const CascadingItem* tower = id.inATower && !AddsUp(item) ? item.object.GetInParents("Tower") : nullptr;
            if (tower && !ofTowers_.emplace(tower, id.field, own).second)
                Tell(item, id,
                     fmt::format("another {} of this tower has the {} '{}' too, and {}", id.what, id.field, own,
                                 id.inATower));
            CompareWithOthers(item, id, own);
        }
    }

private:
    static bool AddsUp(CascadingItem& item) { return item.type.FieldIndex("isUnique") >= 0 && !item.Bool("isUnique"); }

    void CompareWithOthers(const CascadingItem& item, const Id& id, std::string_view own) {
        const CascadingItem *copy = &item, *model = first_.try_emplace({id.field, own}, &item).first->second;
        if (&model->object.Document() == &item.object.Document()) return;
        if (item.object.project.IsNewer(*model, *copy)) std::swap(model, copy);
        const bool isFromName = own == item.object.name || own.starts_with("Drop:");  // of a <Drop>
        Tell(*copy, id,
             fmt::format("the {} at {} has the {} '{}' too: give this one {}", id.what,
                         OwnPlace(model->place).ToString(), id.field, own, isFromName ? "another name" : "its own"));
    }

    static void Tell(const CascadingItem& item, const Id& id, const std::string& what) {
        if (id.isFault) item.Refuse(what);
        else item.Report(what);
    }

    std::set<std::tuple<const CascadingItem*, std::string_view, std::string_view>> ofTowers_;
    std::map<std::pair<std::string_view, std::string_view>, const CascadingItem*> first_;  // by field and id
};

// Saved matches find the shot of a power by its name alone.
void CheckShotsOfPowers(Project& project) {
    std::map<std::string_view, const CascadingItem*> powers;
    for (const CascadingItem* shot : project.All("PowerProjectile")) {
        const CascadingItem* power = shot->object.GetInParents("Power");
        if (powers.try_emplace(shot->object.name, power).first->second != power)
            shot->Refuse(
                fmt::format("a shot of another power is called '{}' too, and a saved match would take that one",
                            shot->object.name.View()));
    }
}

}  // namespace

void CheckIds(Session& session) {
    IdCheck check;
    for (CascadingItem* item : session.Everything()) check.Look(*item);
    CheckShotsOfPowers(session.project);
}

}  // namespace designer
