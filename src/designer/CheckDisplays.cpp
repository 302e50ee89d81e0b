#include <set>

#include "async/Loop.h"
#include "designer/Session.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"
#include "util/TextFormat.h"

namespace designer {

// Makes every display as the game would: so a wrong word in one is told here, and not by a tower that stays invisible.
void CheckDisplays(Session& session) {
    engine::Assets assets;
    session.pictures.StandIn(assets);
    const async::Loop loop({.virtualClock = true});
    const engine::Stage stage({.documents = session.library.Folder(), .assets = &assets});
    engine::Documents& documents = stage.GetDocuments();
    std::set<std::string> told;  // a template's fault comes once, however many displays use it
    for (const std::string& name : documents.ResourceNames()) {
        try {
            documents.FindResource(name);
        } catch (const engine::xml::DocumentError& error) {
            for (std::string_view line : util::Split(error.what(), '\n'))
                if (told.emplace(line.substr(0, line.find(" (used at "))).second)
                    session.faults.refused.Add(std::string(line));
        }
    }
}

}  // namespace designer
