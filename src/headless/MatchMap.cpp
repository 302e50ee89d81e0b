#include "headless/MatchMap.h"

#include <fmt/format.h>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/objects/Stage.h"
#include "headless/MatchScript.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"

namespace headless {
namespace {

std::string NamesOfAllMaps(const maps::MapSet& set) {
    std::vector<std::string_view> names;
    for (const maps::MapDetails* map : set.Maps()) names.push_back(map->id.View());
    return fmt::format("{}", fmt::join(names, ", "));
}

}  // namespace

// Without assets and without frames: nothing of it is ever shown, so the components of the display may be missing.
struct MatchMap::Scene {
    explicit Scene(std::string documents) : stage({.documents = std::move(documents), .skipsUnknownClasses = true}) {}

    engine::Stage stage;
    maps::MapSet& set = maps::MapSet::FindOrLoad();
};

MatchMap::MatchMap(const std::string& name, const std::string& contentFolder) : name_(name) {
    const std::string folder = contentFolder.empty()
                                   ? fmt::format("{}/{}", engine::Assets::BesideProgram(), engine::kCopiesFolder)
                                   : contentFolder;
    try {
        scene_ = std::make_unique<Scene>(folder);
    } catch (const std::runtime_error& error) { throw PlayError(fmt::format("{}: {}", folder, error.what())); }
    if (!scene_->set.Find(name))
        throw PlayError(fmt::format("no map \"{}\"; there are: {}", name, NamesOfAllMaps(scene_->set)));
}

MatchMap::~MatchMap() = default;

// The scene stays on the stage when its loader has gone.
models::Ref<models::MapModel> MatchMap::NewDefinition() {
    try {
        return maps::MapLoader(scene_->set).LoadNow(name_);
    } catch (const std::runtime_error& error) { throw PlayError(error.what()); }
}

}  // namespace headless
