#include "loader/Plan.h"

#include <algorithm>

namespace loader {
namespace {

struct Row {
    SetKind kind;
    const char* name;
};

constexpr Row kSections[] = {
#define SECTION(kind, name) {SetKind::kind, name},
#include "loader/PlanTables.inc"
};

constexpr const char* kRecords[] = {
#define RECORD(name) name,
#include "loader/PlanTables.inc"
};

constexpr Row kLinks[] = {
#define LINK(kind, name) {SetKind::kind, name},
#include "loader/PlanTables.inc"
};

int Band(SetKind kind) {
    switch (kind) {
        case SetKind::List:
        case SetKind::StringList:
        case SetKind::StoreFilterList: return 1;
        case SetKind::Dictionary:
        case SetKind::ModelDictionary: return 2;
        default: return 0;
    }
}

void InsertAtEndOfBand(std::vector<Plan::Set>& sets, const Plan::Set& added) {
    const auto place =
        std::find_if(sets.begin(), sets.end(), [&](const Plan::Set& set) { return Band(set.kind) > Band(added.kind); });
    sets.insert(place, added);
}

}  // namespace

const Plan& Plan::Fixed() {
    static const Plan plan = [] {
        Plan plan;
        for (const Row& row : kSections) plan.sections.push_back({row.kind, row.name, ClassInfo::Find(row.name)});
        for (const char* name : kRecords) plan.records.push_back({name, ClassInfo::Find(name)});
        for (const Row& row : kLinks) plan.links.push_back({row.kind, row.name, ClassInfo::Find(row.name)});
        return plan;
    }();
    return plan;
}

void Plan::AddSection(SetKind kind, const ClassInfo& element) {
    const Set added{kind, element.UniqueName(), &element};
    InsertAtEndOfBand(sections, added);
    InsertAtEndOfBand(links, added);
}

void Plan::AddRecord(const ClassInfo& info) { records.push_back({info.UniqueName(), &info}); }

}  // namespace loader
