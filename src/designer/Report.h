#pragma once

#include <string>
#include <vector>

#include "engine/xml/Xml.h"

namespace designer {

struct Session;

// It may be right, and something that it asks for has a fault of its own.
bool MayFollow(const engine::xml::Fault& fault);

// Faults as a designer reads them: each mistake once, where he wrote it, and for a misspelt name the right one.
std::vector<std::string> ToRead(const engine::xml::Faults& faults, Session& session);

}  // namespace designer
