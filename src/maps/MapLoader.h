#pragma once

#include <string>
#include <vector>

#include "async/Task.h"
#include "util/Ref.h"
#include "util/Text.h"

namespace engine {
class Object;
class Scene;
}  // namespace engine

namespace models {
class MapModel;
}

namespace maps {

class MapDetails;
class MapSet;
class MapVistaAction;

// Opens the scene of one map for one match, and reads the definition from it. The scene stays as the map's picture.
//
// The definition points at the scene's visual actions, so the match must be gone before the map is cleared.
class MapLoader : public async::Living {
public:
    static constexpr const char* kOwnDivision = "DEFAULT";

    // Its large picture is read while the player still chooses, or waits for the match.
    static void ExpectGround(util::Text map);

    // `skins`: that of the holiday, if it is one, then "race" during a race.
    explicit MapLoader(MapSet& mapSet, std::vector<std::string> skins = {});

    // Whatever is wrong with the map rejects the task with a std::runtime_error that says what; nothing of the scene is
    // left then.
    async::Task<util::Ref<models::MapModel>> Load(util::Text map, util::Text coopDivisionType = kOwnDivision);
    // The same without waiting for a frame: for tools.
    util::Ref<models::MapModel> LoadNow(util::Text map, util::Text coopDivisionType = kOwnDivision);

    void ResetMap();  // as it was before anything happened in it
    void ClearMap();  // a load that is under way is cancelled

    async::Weak<engine::Object> currentMap;
    util::Text currentMapName;

private:
    const MapDetails& DetailsOf(util::Text map) const;
    void OpenScene(const MapDetails& details, models::MapModel& map);

    async::Weak<MapSet> mapSet_;
    std::vector<std::string> skins_;
    std::vector<async::Weak<MapVistaAction>> visuals_;
    int timesCleared_ = 0;
};

}  // namespace maps
