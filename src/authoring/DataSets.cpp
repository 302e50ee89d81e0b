/*
 * Offers the built-in data sets by name, from static storage that outlives the call.
 */
#include "authoring/DataSets.h"

namespace authoring {

std::span<const DataSet> DataSets() {
    static constexpr DataSet all[] = {
        {"demo", BuildDemo},
        {"sample", BuildSample},
    };
    return all;
}

}  // namespace authoring
