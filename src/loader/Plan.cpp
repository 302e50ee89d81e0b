/*
 * Builds the sequence of sections, records and links by which a game-data file is read. The fixed
 * part comes from tables and is made once; Add then extends a copy with further classes, keeping
 * arrays, lists and dictionaries in separate bands.
 */
#include "loader/Plan.h"

#include <algorithm>
#include <cassert>

namespace loader {
namespace {

struct Row {
    SetKind kind;
    const char* name;
};

// The order of the rows is the order in the file, and slot numbers follow from it.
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

const ClassInfo& ClassNamed(const char* name) {
    const ClassInfo* info = ClassInfo::Find(name);
    assert(info && "a class that stands in stored files is never removed or renamed");
    return *info;
}

Plan::Set SetOf(const Row& row) {
    using enum SetKind;
    // For plain kinds the name is only a label for messages and isn't looked up as a class.
    const bool isPlain = row.kind != Array && row.kind != List && row.kind != Dictionary && row.kind != ModelDictionary;
    return {row.kind, row.name, isPlain ? nullptr : &ClassNamed(row.name)};
}

// Relative order is all that counts: arrays, plain ones included, come before lists, and lists
// before dictionaries.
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
    // Relies on sets already sorted by band. With the bands 0, 0, 1, 2 a new list goes to index 3,
    // before the dictionary; a second one goes behind it, so the order of the calls is kept.
    const auto place =
        std::find_if(sets.begin(), sets.end(), [&](const Plan::Set& set) { return Band(set.kind) > Band(added.kind); });
    sets.insert(place, added);
}

}  // namespace

const Plan& Plan::Fixed() {
    static const Plan plan = [] {
        Plan plan;
        for (const Row& row : kSections) plan.sections.push_back(SetOf(row));
        for (const char* name : kRecords) plan.records.push_back({name, &ClassNamed(name)});
        for (const Row& row : kLinks) plan.links.push_back(SetOf(row));
        return plan;
    }();
    return plan;
}

void Plan::Add(Added kind, const ClassInfo& info) {
    // Records have no bands and simply go to the end.
    if (kind == Added::Record) return records.push_back({info.UniqueName(), &info});
    const SetKind setKind = kind == Added::Array  ? SetKind::Array
                            : kind == Added::List ? SetKind::List
                                                  : SetKind::Dictionary;
    const Set added{setKind, info.UniqueName(), &info};
    // A collection needs both entries: the section creates it with its length, the link fills it.
    // An added dictionary has its keys in the file, as it is never a ModelDictionary.
    InsertAtEndOfBand(sections, added);
    InsertAtEndOfBand(links, added);
}

}  // namespace loader
