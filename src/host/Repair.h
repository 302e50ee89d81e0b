#pragma once

#include <string>

// Finds out whether the database's file is damaged, and saves what can be saved. DamageOf and RenewDatabase are called
// before the host opens the database.
namespace host {

std::string DatabaseFile(const std::string& folder);

// What is wrong with the file. Empty if nothing is, or if there is no file yet.
std::string DamageOf(const std::string& folder);

// Makes a new database of what can still be read in the damaged one. What cannot comes from the copy that KeepCopy has
// made. Returns the path at which the damaged file is kept.
std::string RenewDatabase(const std::string& folder);

// Copies the database, while the host runs. Call it only if the database is sound. Throws std::runtime_error.
void KeepCopy(const std::string& folder);

}  // namespace host
