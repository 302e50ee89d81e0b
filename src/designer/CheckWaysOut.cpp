/*
 * Looks through the outlines of the screens for those that have no name, cannot be left, open
 * themselves or were copied from another. CheckWaysOut reads the outlines once, then gives each
 * screen to CheckWayOut and each pair of screens, in both orders, to FindCopy. Screens without
 * content of their own take no part.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Scenes.h"

// That each screen has a name and a heading of its own, and a way out.
namespace designer {
namespace {

using engine::xml::Node;

void CheckWayOut(Faults& faults, const std::string& name, const SceneOutline& scene) {
    bool canLeave = false;
    ForEachElement(*scene.own, [&](const Node& node) {
        // A panel of this name is enough. Otherwise a word in the value of any attribute will do,
        // in this spelling: "OnCloseClicked" counts, "close" does not.
        canLeave |= node.name == "with.CommonPanel";
        for (const auto& attribute : node.attributes)
            for (const std::string_view word : {"Close", "Transition", "Back"})
                canLeave |= attribute.value.find(word) != std::string::npos;
    });
    if (!canLeave) faults.Refuse(scene.place, "this screen has no way back: MenuScreen gives it one, with its heading");
    for (const SceneOutline::Opening& opening : scene.opens)
        if (opening.scene == name)
            faults.Refuse(opening.place, fmt::format("this opens {}, the screen on which it stands", name));
}

// Who copies a screen may forget to adapt its name or its heading. The copy is the one whose document is called
// otherwise.
void FindCopy(Faults& faults, const std::string& name, const SceneOutline& copy, const std::string& other,
              const SceneOutline& model) {
    constexpr std::ptrdiff_t kWord = 4;
    // The number of letters that both have in common from the start: 5 for "DiaryScreen" and
    // "Diary".
    const auto likeness = [](std::string_view a, std::string_view b) {
        return std::ranges::mismatch(a, b).in1 - a.begin();
    };
    // Of two screens called "DiaryScreen", in Diary and Shop, the one in Shop is the copy, as 0 is
    // less than 5. On a tie the names decide, so that exactly one of the two is blamed.
    const bool isCopy = std::pair(likeness(copy.screen, name), other) < std::pair(likeness(copy.screen, other), name);
    if (copy.screen == model.screen && isCopy)
        faults.Refuse(copy.place, fmt::format("the screen of {} is called '{}', too: give this one a name of its own",
                                              other, copy.screen));
    // An empty heading has no letters in common with anything, so it is never told here.
    if (copy.heading == model.heading && likeness(copy.heading, name) < kWord && likeness(copy.heading, other) >= kWord)
        faults.Report(copy.place, fmt::format("this has the heading of {}, '{}': is it copied?", other, copy.heading));
}

}  // namespace

void CheckWaysOut(Session& session) {
    const SceneOutlines scenes = ReadScenes(session);
    for (const auto& [name, scene] : scenes) {
        // CheckWayOut dereferences own, so this test must come first.
        if (!scene.own) continue;
        if (scene.screen.empty())
            session.faults.Refuse(
                scene.place, "a screen needs a name, by which scripts and walls know it, as in name=\"DiaryScreen\"");
        CheckWayOut(session.faults, name, scene);
        for (const auto& [other, model] : scenes)
            if (name != other && model.own) FindCopy(session.faults, name, scene, other, model);
    }
}

}  // namespace designer
