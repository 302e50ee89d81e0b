/*
 * Turns the id of a target choice into a small number and builds the shared constants from it. An
 * id outside the common list, such as "None", keeps -1.
 */
#include "models/core/Values.h"

namespace models {

TargetType::TargetType(Text id, bool isActionable, bool actionOnCreate)
    : id(id), isActionable(isActionable), actionOnCreate(actionOnCreate), intID(-1) {
    static constexpr std::string_view common[] = {"First",  "Last", "Close", "Strong", "StrongExceptRozu",
                                                  "Random", "Any"};
    // The position in the list becomes intID, so "Close" gets 2; reordering the names would
    // renumber them.
    for (int i = 0; i < 7; ++i) {
        if (id == common[i]) intID = i;
    }
}

const TargetType TargetType::none("None");
const TargetType TargetType::first("First");
const TargetType TargetType::last("Last");
const TargetType TargetType::close("Close");
const TargetType TargetType::strong("Strong");
const TargetType TargetType::strongExceptRozu("StrongExceptRozu");
const TargetType TargetType::random("Random");
const TargetType TargetType::any("Any");

}  // namespace models
