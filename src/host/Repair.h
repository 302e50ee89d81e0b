#pragma once

#include <string>

// For a database whose file is damaged. Both are called before the host opens it.
namespace host {

std::string DatabaseFile(const std::string& folder);

// What is wrong with it; empty when all is well, or there is none yet.
std::string DamageOf(const std::string& folder);

// Sets it aside, and begins a new one with what can be read of it. The path under which it is kept.
std::string RenewDatabase(const std::string& folder);

}  // namespace host
