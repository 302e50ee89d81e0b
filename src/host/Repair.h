#pragma once

#include <string>

// For a database whose file may be damaged one day.
namespace host {

std::string DatabaseFile(const std::string& folder);

// What is wrong with it; empty when all is well, or there is none yet. This and the next before the host opens it.
std::string DamageOf(const std::string& folder);

// Sets it aside, and begins a new one with what can be read of it, and for the rest with what the copy has. The path
// under which it is kept.
std::string RenewDatabase(const std::string& folder);

// Of a sound one, while the host runs. Throws std::runtime_error.
void KeepCopy(const std::string& folder);

}  // namespace host
