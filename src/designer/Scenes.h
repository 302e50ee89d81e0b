#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "designer/Session.h"

namespace designer {

inline constexpr std::string_view kOpening[] = {"TransitionTo(", "TransitionToSeq(", "CloseScreen("};

// A document below scenes/: the screen that the Navigator takes out of it, and where its buttons lead.
struct SceneOutline {
    std::string file;
    Place place;  // of its screen, if it has one; else of the document, unless that is empty
    const engine::xml::Node* own =
        nullptr;                        // its screen: the first child of the first root. The rest of that root goes
    std::string screen, heading, back;  // the screen's name and heading, and where its back button leads
    std::set<std::string> others;       // further screens, which stay loaded with it
    std::optional<Place> leftBehind;    // what stands beside its screen
    bool isHanded = false;              // it shows nothing until it is handed something
    struct Opening {
        std::string scene;
        Place place;
        bool isBack;
    };
    std::vector<Opening> opens;
    std::vector<std::pair<std::string, Place>> walls;  // the screens before which it shows one
};
using SceneOutlines = std::map<std::string, SceneOutline, std::less<>>;  // by the names of their documents
SceneOutlines ReadScenes(Session& session);

}  // namespace designer
