/*
 * Reads from each scene document, without building it, which screen it holds, which others come
 * with it and where its buttons lead. ReadScenes() makes one outline per document name;
 * ReadOwnScreen() settles the main screen first, because the walk through all elements then tells
 * it from the others by its address. Outlines point into the session's documents and must not
 * outlive them.
 */
#include "designer/Scenes.h"

#include <algorithm>
#include <cctype>
#include <filesystem>

#include "designer/Sources.h"
#include "widgets/screens/HandedScreen.h"
#include "widgets/screens/ScreenTransition.h"

namespace designer {
namespace {

using engine::xml::Node;

bool IsScreen(const Node& node) { return Brings(node, widgets::ScreenTransition::componentClass); }

// Takes null, so that calls can be chained without a check between them.
const Node* FirstObject(const Node* parent) {
    if (!parent) return nullptr;
    // The name is tested first, since a node without one has no first letter.
    const auto isObject = [](const Node& node) { return node.name && std::isupper(node.name.View()[0]); };
    const auto found = std::ranges::find_if(parent->children, isObject);
    return found == parent->children.end() ? nullptr : &*found;
}

void ReadOwnScreen(SceneOutline& scene, const Node& document) {
    const Node *root = FirstObject(&document), *screen = FirstObject(root);
    // Stands for documents without a screen of their own; otherwise the screen's place replaces
    // it.
    scene.place = document.place;
    if (!screen || !IsScreen(*screen)) return;
    scene.own = screen;
    scene.place = screen->place;
    scene.screen = screen->Get("name");
    scene.isHanded = Brings(*screen, widgets::HandedScreen::componentClass);
    ForEachElement(*screen, [&](const Node& node) {
        if (node.name == "with.CommonPanel") scene.heading = node.Get("locHeading");
    });
    // Of several things beside the screen, the first is kept.
    for (const Node& node : root->children)
        if (&node != screen && node.name != "states" && !scene.leftBehind) scene.leftBehind = node.place;
}

void ReadActions(SceneOutline& scene, const Node& node) {
    for (const auto& [name, value] : node.attributes)
        for (const std::string_view call : kOpening)
            if (const std::size_t at = value.find(call); at != value.npos) {
                // In "UiScreen.TransitionTo(HomeScreen)" the call is found at 9 and is 13 long, so
                // the target starts at 22; the ')' at 32 leaves 10 letters, "HomeScreen". The '('
                // in each call keeps "TransitionTo(" from matching "TransitionToSeq(".
                const std::string target = value.substr(at + call.size(), value.find(')', at) - at - call.size());
                scene.opens.push_back({target, node.place, name == "backClicked"});
                if (scene.opens.back().isBack) scene.back = target;
            }
}

}  // namespace

SceneOutlines ReadScenes(Session& session) {
    SceneOutlines scenes;
    for (const auto& [file, document] : session.Documents("scenes")) {
        // Made before the check for an empty document, so that its name is known even then.
        SceneOutline& scene = scenes[std::filesystem::path(file).stem()];
        scene.file = file;
        if (!document.IsElement()) continue;
        ReadOwnScreen(scene, document);
        ForEachElement(document, [&, &file = file](const Node& node) {
            if (&node != scene.own && IsScreen(node)) scene.others.emplace(node.Get("name"));
            if (!file.starts_with(kShowcase)) ReadActions(scene, node);
            if (node.name != "CommonBackgroundScreen") return;
            for (const Node& wall : node.children)
                for (const std::string_view name : engine::xml::Words(wall.Get("screenName")))
                    scene.walls.emplace_back(name, wall.place);
        });
    }
    return scenes;
}

}  // namespace designer
