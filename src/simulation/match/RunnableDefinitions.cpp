#include "simulation/match/RunnableDefinitions.h"

#include "models/core/ClassInfo.h"
#include "models/maps/MapEventModels.h"
#include "simulation/objects/SimClass.h"
#include "simulation/powers/Power.h"

namespace simulation {

// Most are run by objects of the match; junctions and powers make theirs in their own way.
bool IsRun(const ClassInfo& definition) {
    return definition.ImplementationType().empty() || SimClass::ThatRuns(definition) ||
           definition.IsA(SplitterModel::info) || Power::Runs(definition);
}

}  // namespace simulation
