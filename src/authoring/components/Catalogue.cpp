/*
 * Collects the rows of all component families and serves the finished classes by name. The first
 * lookup builds one shared Classes: the Add functions fill the catalogue, then each row is
 * finished and indexed. Later lookups only read it.
 */
#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "authoring/components/Row.h"

namespace authoring {

// names_ and rows grow together, so a name's position in one is its row's position in the other.
// An empty base means none; an unknown one throws.
Row& Catalogue::Add(Name name, Name base) {
    const auto found = std::ranges::find(names_, base);
    if (!base.empty() && found == names_.end()) throw std::logic_error("no row is called " + std::string(base));
    const Row* baseRow = base.empty() ? nullptr : &rows[found - names_.begin()];
    names_.push_back(name);
    return rows.emplace_back(name, baseRow);
}

void Catalogue::Plain(Name base, Row::Names names) {
    for (Name name : names) Add(name, base);
}

void Catalogue::Plain(Name base, Naming naming, Row::Names names) {
    for (Name name : names) Add(name, base).Named(naming);
}

namespace {

struct Classes {
    Catalogue catalogue;
    std::vector<const ItemClass*> all;
    std::unordered_map<std::string_view, const ItemClass*> byName;

    Classes() {
        // AddBasics goes first because the other families name its rows as bases.
        for (auto add : {AddBasics, AddTowers, AddFilters, AddSupports, AddTowerBehaviors, AddAttacks, AddWeapons,
                         AddAbilities, AddProjectiles, AddHits, AddSpawns, AddUnits, AddMods, AddGameTables})
            add(catalogue);
        for (Row& row : catalogue.rows) {
            const ItemClass& type = *all.emplace_back(&row.Finish());
            // Add does not look for duplicates, so a name used twice is caught here.
            if (!byName.emplace(type.name, &type).second)
                throw std::logic_error("two rows are called " + std::string(type.name));
        }
    }

    static const Classes& Get() {
        // Built once, on first use. Nothing that runs while rows are added or finished may call
        // Find or All, as that would enter this initialisation again.
        static const Classes classes;
        return classes;
    }
};

}  // namespace

const std::vector<const ItemClass*>& ItemClass::All() { return Classes::Get().all; }

const ItemClass* ItemClass::Find(std::string_view name) {
    const auto& byName = Classes::Get().byName;
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

const ItemClass& ItemClass::Named(std::string_view name) {
    const ItemClass* found = Find(name);
    if (!found) throw std::logic_error("no class of components is called " + std::string(name));
    return *found;
}

// Gives -1 for a name that is not among the fields.
int ItemClass::FieldIndex(std::string_view fieldName) const {
    const auto found = std::ranges::find(fields, fieldName, &Field::name);
    return found == fields.end() ? -1 : static_cast<int>(found - fields.begin());
}

}  // namespace authoring
