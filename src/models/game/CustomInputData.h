#pragma once

#include <variant>
#include <vector>

#include "util/Text.h"
#include "util/Vectors.h"

// What towers hand to the interface when they offer a button or an input of their own. Texts are keys of the text
// tables, towers go by their object ids.
namespace models {

using namespace util;

struct ActionButtonUI {
    Text buttonText;
};

struct VezadoMoneyButtonUI {
    Text buttonText;
    int vezadoMoneyCost = 0;
};

// The player picks one of these towers.
struct OverclockCIData {
    Text validTargetImgId;
    std::vector<int> validTowerIds;
    Text helperMsg;
    Text helperMsgBanned;
    // Those that were picked before and cannot be picked again wear another marker.
    Text takenTargetImgId;
    std::vector<int> takenTowerIds;
    Text helperMsgTaken;
};

// The same, to carry a tower's unit to another tower.
struct RedeployCIData {
    Text validTargetImgId;
    std::vector<int> validTowerIds;
    Text helperMsg;
    Text helperMsgBanned;
};

struct RedeployCIResultData {
    int towerId = 0;
    Vector2 position{};
};

// What the player chose: a point, several, a tower by its id, or a tower and its new place.
using CustomInputAnswer = std::variant<std::monostate, Vector2, std::vector<Vector2>, int, RedeployCIResultData>;

// The player picks points on the map.
struct SelectTargetCIData {
    Text targetImageId;
    Vector3 targetImageScale = Vector3::one;
    Text helperMessage;
    int numberOfPoints = 0;
};

// The player links a tower to another tower's ability.
struct TechBotCIData {
    Text validTargetImgId;
    std::vector<int> validTowerIds;
    std::vector<int> alreadylinkedIds;
    std::vector<int> noAbilityIds;
    Text baseHelperMsg;
    Text alreadyLinkedMsg;
    Text noAbilityMsg;
    Text cantLinkMsg;
};

// A button of its own that a tower offers, or none.
using CustomUIData = std::variant<std::monostate, ActionButtonUI, VezadoMoneyButtonUI>;

// What the interface needs to let the player choose for an ability before it is activated.
using AbilityInputData = std::variant<std::monostate, OverclockCIData, RedeployCIData, TechBotCIData>;

// What the interface needs to let the player say more about a mode.
using CustomInputData = std::variant<std::monostate, SelectTargetCIData>;

}  // namespace models
