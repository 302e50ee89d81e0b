#pragma once

#include <array>

#include "engine/draw/Color.h"
#include "maps/Definitions.h"
#include "models/maps/MapModels.h"

namespace maps {

// On the root of a map's scene.
class Map : public Component {
public:
    COMPONENT(Map, Component)

    std::array<Text, 3> MusicNames() const { return {musicTrackSlow, musicTrackMedium, musicTrackFast}; }
    // Null unless all three clips are there.
    Ref<models::MusicModel> MusicDef() const;

private:
    Text musicTrackSlow, musicTrackMedium, musicTrackFast;  // the audio player finds clips by these names
};

class MapMods : public Component {
public:
    COMPONENT(MapMods, Component)
    float quorbSpeed = 0;
};

// Its object is what shows whose a thing is.
class CoopPlayerIndicator : public Component {
public:
    COMPONENT(CoopPlayerIndicator, Component)
    Ref<models::CoopPlayerIndicatorModel> Def() const;
};

// Its object is one of the arrows that run along the tracks before the first round.
class TrackArrow : public Component {
public:
    COMPONENT(TrackArrow, Component)
    Ref<models::TrackArrowModel> Def() const;

private:
    float speed = 0, firstCoveragePercent = 0, secondCoveragePercent = 0, enterAndExitBuffer = 0, rate = 0, subRate = 0;
    int numOfArrows = 0;
    engine::Color firstColorStart, firstColorEnd, secondColorStart, secondColorEnd;
};

// Shows the object, by its path, as it is.
Ref<models::DisplayModel> DisplayOf(Text name, const Object& object);

}  // namespace maps
