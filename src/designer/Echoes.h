#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "engine/xml/Xml.h"

namespace designer {

class Spelling;

// A fault of the content, with the lines that lead to it.
struct Found {
    explicit Found(const engine::xml::Fault& fault) : fault(&fault) {
        for (const engine::xml::Place* place = &fault.place; place; place = place->use.get())
            places.push_back(util::Text(place->ToString()));
    }

    // Where the designer wrote what led to it: the outermost use of a template. But the layout of a map is its own,
    // though it is written in templates.
    std::string_view Own() const {
        const auto isOfLayout = [](std::string_view place) { return place.starts_with("maps/layouts/"); };
        const auto layout = std::ranges::find_if(places, isOfLayout);
        return layout == places.end() ? places.back() : *layout;
    }

    const engine::xml::Fault* fault;
    std::vector<std::string_view> places;  // its own, then the uses of templates that brought it, from within
};

// One mistake has many consequences, and is told once. This leaves out what only follows from another fault.
void DropEchoes(std::vector<Found>& faults, const Spelling& spelling);

}  // namespace designer
