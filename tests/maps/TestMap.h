#pragma once

#include <gmock/gmock.h>

#include "engine/BuiltAssets.h"
#include "engine/TestStage.h"
#include "engine/objects/VistaHelpers.h"
#include "maps/Definitions.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "maps/Surroundings.h"
#include "models/maps/MapEventModels.h"
#include "models/maps/MapModels.h"
#include "util/CapturedLog.h"

namespace maps {

using testing::ElementsAre;
using testing::HasSubstr;

template <class T>
std::vector<std::string> NamesOf(const Array<T>& all) {
    std::vector<std::string> names;
    for (const auto& one : all) {
        if constexpr (std::is_same_v<T, Text>) names.emplace_back(one.View());
        else names.emplace_back(one->name.View());
    }
    return names;
}

// A map named Small, given as text.
struct MapTest : engine::StageTest {
    MapTest() : StageTest(&engine::BuiltAssets()) {
        Write("");
        AddDocument("MapSet", R"(
            <MapSet coopLayouts="coopLayouts">
              <MapDetails id="Small" difficulty="Beginner" coopMapDivisionType="A"/>
              <MapDetails id="Hard" difficulty="Expert" unlockDifficulty="Beginner" coopMapDivisionType="A"/>
              <MapDetails id="Odd" difficulty="Tricky" unlockDifficulty="Expert" coopMapDivisionType="A"/>
              <MapDetails id="Harder" difficulty="Expert" unlockDifficulty="Beginner" coopMapDivisionType="A"/>
            </MapSet>
            <Object name="coopLayouts">
              <CoopAreaDivisionType divisionType="A"><CoopAreaLayout layout="FREE_FOR_ALL"/></CoopAreaDivisionType>
              <CoopAreaDivisionType name="B" divisionType="B">
                <CoopAreaLayout name="Four" layout="PLAYERS_4" whiteLineDisplays="Line">
                  <CoopArea player="P3" position="0 5 0">
                    <PolyLineNodes points="1,2 3,4 5,7"/><CoopAreaMark position="8 0 9"/>
                  </CoopArea>
                  <Object name="Line"><Object name="WhiteLineUi" active="false" position="1 0 2" rotation="0 90 0"/></Object>
                </CoopAreaLayout>
              </CoopAreaDivisionType>
            </Object>)");
    }
    ~MapTest() override { Surroundings::Get().hasGame = Surroundings::Get().isLowQuality = false; }

    void AddDocument(const std::string& name, const std::string& objects) {
        stage.GetDocuments().Library().Add("maps/" + name + ".xml", "<document>" + objects + "</document>");
    }
    void Write(const std::string& objects) { AddDocument("Small", "<Map><Object name='Data'/>" + objects + "</Map>"); }
    Ref<models::MapModel> LoadMap(const std::string& objects, std::vector<std::string> skins = {}) {
        Write(objects);
        if (loader) loader->ClearMap();
        return loader.emplace(MapSet::FindOrLoad(), std::move(skins)).LoadNow("Small");
    }
    Object* Find(std::string_view name) const { return engine::VistaHelpers::FindObject(*loader->currentMap, name); }

    util::CapturedLog log;
    std::optional<MapLoader> loader;
};

}  // namespace maps
