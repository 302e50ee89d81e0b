#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "util/Text.h"

namespace authoring {

using util::Text;

struct Place {
    Text file;
    int line = 0;  // 0: the file as a whole
};

// What is wrong with the content, and what is only worth a look. A line of a document stands for up to 64 states of a
// tower, so the same words about the same line are kept once, with the first state that they concern.
class Faults {
public:
    void Refuse(Place place, const std::string& what, Text state = nullptr);
    void Report(Place place, const std::string& what, Text state = nullptr);

    // Each is "file:line: what".
    const std::vector<std::string>& Refused() const { return refused_; }
    const std::vector<std::string>& Reported() const { return reported_; }

private:
    void Add(std::vector<std::string>& lines, Place place, const std::string& what, Text state);

    std::vector<std::string> refused_;
    std::vector<std::string> reported_;
    std::unordered_set<std::string> said_;
};

}  // namespace authoring
