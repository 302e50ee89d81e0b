/*
 * Collects refusals and drops one whose words were already said about the same place, telling
 * places apart by the whole chain of uses behind them.
 */
#include "authoring/cascade/Refusals.h"

#include <utility>

namespace authoring {

void Refusals::Refuse(const Place& place, Fault fault, Text state) {
    if (!said_.insert(KeyOf(place) + fault.text).second) return;
    fault.state = state;
    refused.Add(place, std::move(fault));
}

const Place& OwnPlace(const Place& place) { return place.use ? OwnPlace(*place.use) : place; }

std::string KeyOf(const Place& place) { return place.ToString() + " " + (place.use ? KeyOf(*place.use) : ""); }

}  // namespace authoring
