#pragma once

#include <set>
#include <span>
#include <string>
#include <string_view>

// What would build, but not do what was meant. Each runs after the export, refuses or reports in the project's faults
// and goes on to the end. No game data is written while one of them refuses.
namespace authoring {

class Project;

void CheckStructure(Project& project);
void CheckNeeds(Project& project);
void CheckUnitsAndDamageTypes(Project& project);

struct FieldOfClass {
    std::string_view field;
    std::string_view className = {};  // empty: of every class that has such a field
};
using Words = std::set<std::string_view>;

// Refuses every entry of these comma lists that is not known. The advice is what to choose from, if that is not all.
void CheckWords(Project& project, std::span<const FieldOfClass> fields, const Words& known, std::string_view what,
                const std::string& advice = "");

}  // namespace authoring
