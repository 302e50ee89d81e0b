/*
 * Walks all registered model classes and demands that each concrete one passes IsRun, naming the
 * class and the implementation it wants otherwise.
 */
#include "simulation/match/RunnableDefinitions.h"

#include <gtest/gtest.h>

#include "models/core/ClassInfo.h"

namespace simulation {
namespace {

TEST(RunnableDefinitions, EveryDefinitionThatWantsOneHasOne) {
    for (const models::ClassInfo* info : models::ClassInfo::All()) {
        EXPECT_TRUE(info->IsAbstract() || IsRun(*info))
            << info->UniqueName() << " wants " << info->ImplementationType();
    }
}

}  // namespace
}  // namespace simulation
