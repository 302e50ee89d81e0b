#pragma once

#include "engine/xml/Xml.h"

namespace engine::xml {

// What is wrong. Whoever reports a fault names its kind, and `content check` adds the advice for that kind, which is in
// Spelling::Advise in designer/. Echoes.cpp there leaves out faults that only follow from another.
enum class FaultKind : int {
    plain,

    // Nothing is called as the word says.
    unknownName,
    unknownComponent,  // of the class `owner`
    unmatchedEdit,
    unknownAction,  // or a wrong one
    unknownChoice,  // `owner` has all that there are
    unknownColour,
    unknownEdit,
    unknownElement,
    unknownField,  // of `owner`
    unknownFile,
    unknownParameter,
    unknownPart,
    unknownPicture,  // of what the game data names
    unknownPose,
    unknownReceiver,  // of an action
    unknownSlot,
    unknownSound,
    unknownSprite,  // in a scene or a display
    unknownState,
    unknownStyle,
    unknownText,
    unknownTower,
    unknownVariable,

    // A field, of which `owner` has the class too ("Popup.title"), does not find its object.
    missingObject,    // called like the field
    unseenObject,     // at the path that is the word
    wrongObject,      // it lacks what the field wants
    ambiguousObject,  // there are several

    // Elements and attributes
    misplaced,
    missingParameter,
    brokenStates,
    templateTwice,
    componentOutsideAdd,
    componentWithChildren,

    // Towers
    idleComponent,
    idleTower,
    namelessAbility,
    noEmission,
    noWeapon,
    valueOfFormula,  // the word is the formula that it comes from
    towerTwice,      // mostly a copy
    undrawn,
    undisplayed,

    // Texts
    placeMissing,
    placesDiffer,

    // Screens
    screenElsewhere,
    unusedClass,
    unusedAction,
    noWayOut,
    idleButton,
    noReceiver,
    emptyPattern,
    unfilled,
    unseen,
    unstyled,
};

}  // namespace engine::xml
