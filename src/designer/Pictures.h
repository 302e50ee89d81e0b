#pragma once

#include <future>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "baker/Sheets.h"
#include "designer/Elements.h"
#include "engine/xml/Library.h"

namespace authoring {
class Project;
}

namespace engine {
class Assets;
}

namespace designer {

// The pictures and sounds of a content folder, as far as their sources tell: nothing needs to be baked first.
class Pictures {
public:
    explicit Pictures(engine::xml::Library& content);

    // Lets the definitions ask how long an effect plays and how long a beam is. This must outlive their building.
    void Measure(authoring::Project& project);

    bool HasDisplay(std::string_view name) const { return displays_.contains(name); }
    bool HasMotions(std::string_view display) const;  // that an attack can ask for
    // True for any after a fault: the sprite may be in the sheet that has it.
    bool HasSprite(std::string_view name) { return FindDrawing(name) || !faults_.IsEmpty(); }
    bool HasSound(std::string_view name) { return Sounds().contains(name); }
    const baker::Art& Art();
    const std::vector<baker::Drawing>& Drawings() { return Art().drawings; }
    const std::set<std::string, std::less<>>& Sounds();
    // Every sprite, clip, colour and font by its name, with nothing behind it: enough to load documents.
    void StandIn(engine::Assets& assets);
    void AddFonts(engine::Assets& assets) const;                        // as they are in the game
    const engine::xml::Faults& FaultsSoFar() const { return faults_; }  // of the sources that somebody has asked for

private:
    const baker::Drawing* FindDrawing(std::string_view name);
    float LengthOf(std::string_view name);

    engine::xml::Library& content_;
    engine::xml::Faults faults_;
    std::map<std::string, engine::xml::Node, std::less<>> displays_;  // by the name of the asset
    std::map<std::string, float, std::less<>> lengths_;
    // Begun at once, on a thread of its own, since it takes long.
    std::future<std::pair<baker::Art, engine::xml::Faults>> readingArt_;
    std::optional<baker::Art> art_;
    std::optional<std::set<std::string, std::less<>>> sounds_;
};

}  // namespace designer
