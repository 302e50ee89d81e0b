/*
 * Keeps refusals and notes about places in the content, and drops one whose words were already
 * said about the same place and the same uses of it.
 */
#include "authoring/cascade/Faults.h"

#include <fmt/core.h>

namespace authoring {

void Faults::Refuse(const Place& place, const std::string& what, Text state) { Add(refused, place, what, state); }
void Faults::Report(const Place& place, const std::string& what, Text state) {
    // The prefix also keeps a note apart from a refusal in the same words, since both share said_.
    Add(reported, place, "note: " + what, state);
}

void Faults::Add(engine::xml::Faults& lines, const Place& place, const std::string& what, Text state) {
    if (!said_.insert(KeyOf(place) + what).second) return;
    lines.Add(place, state ? fmt::format("{} (in {})", what, state.View()) : what);
}

const Place& OwnPlace(const Place& place) { return place.use ? OwnPlace(*place.use) : place; }

std::string KeyOf(const Place& place) { return place.ToString() + " " + (place.use ? KeyOf(*place.use) : ""); }

}  // namespace authoring
