#pragma once

#include "engine/xml/Xml.h"

namespace engine::xml {

// What a fault is about. `content check` names the nearest name of that kind that there is (designer/Advice), and keeps
// back what may only follow from another fault (designer/Report).
enum class FaultKind : int {
    plain,
    unreadable,  // all that the document holds is missing elsewhere

    // Nothing is called as the word says.
    unknownName,
    unknownElement,
    unknownField,   // of `owner`
    unknownObject,  // or one that lacks something: it may have a fault of its own
    unknownStyle,
    unknownFile,
    unknownColour,
    unknownPicture,
    unknownSound,
    unknownText,
};

}  // namespace engine::xml
