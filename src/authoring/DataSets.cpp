#include "authoring/DataSets.h"

namespace authoring {

std::span<const DataSet> DataSets() {
    static constexpr DataSet all[] = {
        {"sample", BuildSample},
    };
    return all;
}

}  // namespace authoring
