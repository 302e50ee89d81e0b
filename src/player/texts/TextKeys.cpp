/*
 * Builds the key for a target type's text by putting "TT_" before its id, with "FollowMouse"
 * taking the place of "FollowTouch" on standalone platforms.
 */
#include "player/texts/TextKeys.h"

#include "util/Constants.h"

namespace player {
namespace {

util::Text ConvertTouchTextToMouse(util::Text id) {
    return util::Platform::isStandalone && id == "FollowTouch" ? util::Text("FollowMouse") : id;
}

}  // namespace

std::string TargetTypeKey(util::Text id) { return "TT_" + std::string(ConvertTouchTextToMouse(id)); }

}  // namespace player
