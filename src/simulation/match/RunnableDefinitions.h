#pragma once

namespace models {
class ClassInfo;
}

namespace simulation {

// Whether the match can run definitions of this class. True as well for those that want no running.
bool IsRun(const models::ClassInfo& definition);

}  // namespace simulation
