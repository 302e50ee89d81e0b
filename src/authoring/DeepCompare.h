#pragma once

#include <string>

#include "loader/Graph.h"
#include "util/FunctionRef.h"

namespace authoring {

using namespace loader;

// Whether two graphs hold the same data, for instance what was built in memory and what came back from the file. All
// that the file holds counts, names too; caches and run-time state don't, so a graph that was in use equals its reread.
class DeepCompare {
public:
    struct Difference {
        std::string path;
        std::string a, b;
        std::string reason = {};  // where it is more than two values
    };
    using Visitor = FunctionRef<bool(const Difference&)>;

    // True when nothing differs; else the first difference is logged as an error.
    bool Compare(const Object* a, const Object* b);
    // Goes through all differences until the visitor returns false.
    void VisitDifferences(const Object* a, const Object* b, Visitor visit);

    int GetCheckCount() const { return checkCount_; }  // pairs of objects compared

private:
    int checkCount_ = 0;
};

// Whether two definitions differ beside names, tiers and looks.
bool DifferInPlay(const Object& a, const Object& b);

}  // namespace authoring
