/*
 * Makes model definitions from the components in a map's scene. Each Def copies the component's
 * fields into a model, turns colours into models of their own and names the object to display by
 * its path. Music is the exception: its names are looked up among the stage's assets to learn how
 * long the clips are.
 */
#include "maps/Map.h"

#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/PopBehaviorModels.h"

namespace maps {
namespace {

using models::Make;

class MapMusicTrack : public Component {
public:
    COMPONENT(MapMusicTrack, Component)

private:
    const engine::AudioClip* assetId = nullptr;
};

DEFINE_COMPONENT(MapMusicTrack) { FIELDS(assetId); }

const engine::AudioClip* FindMusic(Text name) {
    const engine::Assets* assets = engine::Stage::Current().GetAssets();
    // A stage without assets gives the same null as an unknown name, so MusicDef then yields no
    // model.
    return assets ? assets->FindClip(name.View()) : nullptr;
}

Ref<models::ColorModel> ColorDef(engine::Color color) {
    // The function captures by reference, here and in the Defs below, so Make has to run it before
    // returning.
    return Make<models::ColorModel>("", [&](models::ColorModel& m) {
        m.red = color.r;
        m.green = color.g;
        m.blue = color.b;
        m.alpha = color.a;
    });
}

}  // namespace

DEFINE_COMPONENT(Map) { FIELDS(musicTrackSlow, musicTrackMedium, musicTrackFast); }

Ref<models::MusicModel> Map::MusicDef() const {
    std::vector<float> lengths;
    for (const Text name : MusicNames()) {
        const engine::AudioClip* clip = FindMusic(name);
        // One missing clip gives up the whole model. Skipping it would move the later lengths to
        // the wrong names, since both arrays share the order slow, medium, fast.
        if (!clip) return nullptr;
        lengths.push_back(clip->seconds);
    }
    return Make<models::MusicModel>("MusicModel", [&](models::MusicModel& m) {
        m.musicTrackNames = ToValueArray(MusicNames());
        m.musicTrackLengths = ToValueArray(lengths);
    });
}

DEFINE_COMPONENT(MapMods) { FIELDS(quorbSpeed); }

DEFINE_COMPONENT(CoopPlayerIndicator) {}

Ref<models::CoopPlayerIndicatorModel> CoopPlayerIndicator::Def() const {
    return Make<models::CoopPlayerIndicatorModel>("",
                                                  [&](auto& m) { m.displayModel = DisplayOf("Display", GetObject()); });
}

DEFINE_COMPONENT(TrackArrow) {
    FIELDS(speed, firstCoveragePercent, secondCoveragePercent, enterAndExitBuffer, rate, subRate, numOfArrows,
           firstColorStart, firstColorEnd, secondColorStart, secondColorEnd);
}

Ref<models::TrackArrowModel> TrackArrow::Def() const {
    return Make<models::TrackArrowModel>("", [&](models::TrackArrowModel& m) {
        m.displayModel = DisplayOf("Display", GetObject());
        m.speed = speed;
        m.firstCoveragePercent = firstCoveragePercent;
        m.secondCoveragePercent = secondCoveragePercent;
        m.enterAndExitBuffer = enterAndExitBuffer;
        m.rate = rate;
        m.subRate = subRate;
        m.numOfArrows = numOfArrows;
        // The colours are separate models, four for each arrow definition.
        m.firstColorStart = ColorDef(firstColorStart);
        m.firstColorEnd = ColorDef(firstColorEnd);
        m.secondColorStart = ColorDef(secondColorStart);
        m.secondColorEnd = ColorDef(secondColorEnd);
    });
}

Ref<models::DisplayModel> DisplayOf(Text name, const Object& object) {
    // Holds the path as it is at this moment, so an object moved or renamed later is no longer the
    // one it names.
    return Make<models::DisplayModel>(name, [&](models::DisplayModel& m) { m.display = object.Path(); });
}

}  // namespace maps
