#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "engine/xml/Xml.h"

namespace authoring {

using engine::xml::Fault;
using engine::xml::FaultKind;
using engine::xml::Place;
using util::Text;

// What is wrong with the content. A line of a document stands for up to 64 states of a tower, so the same words about
// the same line are kept once, with the first state that they concern.
class Refusals {
public:
    void Refuse(const Place& place, Fault fault, Text state = nullptr);

    std::size_t Count() const { return refused.All().size(); }

    engine::xml::Faults refused;

private:
    std::unordered_set<std::string> said_;
};

// Tells apart the uses of one line of a template.
std::string KeyOf(const Place& place);

// Where the designer wrote it, and not the template that he used.
const Place& OwnPlace(const Place& place);

}  // namespace authoring
