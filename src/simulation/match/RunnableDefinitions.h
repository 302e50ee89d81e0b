#pragma once

namespace models {
class ClassInfo;
}

namespace simulation {

// Whether the match has a class that runs such definitions, or needs none: some are only read.
bool IsRun(const models::ClassInfo& definition);

}  // namespace simulation
