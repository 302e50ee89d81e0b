#pragma once

#include <string>
#include <vector>

#include "engine/xml/Xml.h"

namespace designer {

struct Session;

// Faults as a designer reads them: his own line comes first, and the template that it uses last. A fault of the
// template itself is told once. Of many faults of one line he gets the first few, and for a misspelt name the right
// one.
std::vector<std::string> ToRead(const engine::xml::Faults& all, Session& session);

}  // namespace designer
