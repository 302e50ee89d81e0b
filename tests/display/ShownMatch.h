/*
 * Puts the shipped game on a stage so that display tests can watch a match frame by frame.
 * ShownWorld sets up the assets, the stage, the world document and a scene; ShownMatch adds a
 * sandbox match and links its bridge to that scene. A test then places towers or sends units
 * through the bridge and calls RunFrames, which moves the simulation on before the scene and the
 * stage follow.
 */
#pragma once

#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "display/scene/CameraLookup.h"
#include "display/scene/Scene.h"
#include "display/scene/VistaDisplayNode.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/world/Camera.h"
#include "loader/GameModelLoader.h"
#include "maps/MapLoader.h"
#include "maps/MapSet.h"
#include "models/game/GameModel.h"
#include "models/maps/MapModels.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "util/GameFiles.h"

namespace display {

// Times grow from 0 in steps of ticksApart: three units 20 apart get 0, 20 and 40.
inline void SendUnits(bridge::VistaToSimulation& bridge, Text unit, int count, float ticksApart) {
    models::Array<models::QuorbEmissionModel> emissions(count);
    for (int i = 0; i < count; ++i) {
        const auto emission = models::Make<models::QuorbEmissionModel>("");
        emission->quorb = unit;
        emission->time = i * ticksApart;
        emissions.Set(i, emission.Get());
    }
    bridge.SpawnQuorbs(emissions, 1, 0);
}

// The shipped assets on a stage with the match's camera, and a scene that has no match yet.
struct ShownWorld {
    explicit ShownWorld(engine::Device* device = nullptr)
        : stage({.documents = Beside(engine::kCopiesFolder), .assets = &assets, .device = device}) {
        stage.GetDocuments().Build("ui/frame/World.xml", "Global").Activate();
        CameraLookup::instance->Scene->SetActive(true);
        scene.emplace();
    }

    static std::string Beside(std::string_view name) { return ASSET_FOLDER "/" + std::string(name); }
    // Loaded at the first call and shared by later ones. The holder is made with new and kept, so
    // the model is not torn down with the other statics at exit.
    static models::GameModel& ShippedGame() {
        static const auto& game = *new util::Ref(loader::GameModelLoader(Beside(util::kGameDataFile)).Load());
        return *game;
    }

    async::Loop loop{{.virtualClock = true}};
    const engine::Assets assets{ASSET_FOLDER};
    // Takes the address of assets, so it must stay declared after them.
    engine::Stage stage;
    // Empty until the constructor's body has built and activated the world document.
    std::optional<Scene> scene;
};

// A sandbox match of the shipped game data on Town Centre.
struct ShownMatch : ShownWorld {
    explicit ShownMatch(engine::Device* device = nullptr, models::SkinChoices skins = {}) : ShownWorld(device) {
        const util::Ref<models::MapModel> map = loader.LoadNow("TownCentre");
        const std::vector<Text> mods{"", "Easy", "Sandbox"};
        game = ShippedGame().CreateModded(mods, map.Get());
        game->gameMode = "Sandbox";
        bridge.emplace(
            *game, 1,
            bridge::MatchSetup{
                .difficulty = "Easy", .mode = "Sandbox", .hero = "Ferrin", .selectedTowerSkins = std::move(skins)});
        bridge->DistributeInventoryForPlayers();
        bridge->ApplyExtraNotInSimModelSettings();
        bridge->PlayerJoin();
        bridge->InitGuideArrows();
        bridge->SetCash(1e9, bridge::kSinglePlayer);
        // The scene gets the address of the bridge inside this object, so a ShownMatch must stay
        // where it was made.
        scene->vistaToSimulation = &*bridge;
    }

    // Success is read from the number of towers: if it grew, the last in the list is taken as the
    // new one, otherwise the result is null. The id must be known to the game model, since what
    // GetTower returns is dereferenced.
    bridge::TowerHandle Place(Text id, float x, float y) {
        const int before = bridge->GetActiveTowerCount();
        bridge->CreateTowerAt(x, y, *game->GetTower(id), false);
        return bridge->GetActiveTowerCount() > before ? bridge->GetAllTowers().back() : nullptr;
    }

    void Send(Text unit, int count = 1, float ticksApart = 20) { SendUnits(*bridge, unit, count, ticksApart); }

    // RunFrames(2, 3) simulates 6 ticks but updates the scene twice; with ticksEach at 0 the match
    // stands still while it is drawn.
    void RunFrames(int count = 1, int ticksEach = 1) {
        for (int frame = 0; frame < count; ++frame) {
            for (int tick = 0; tick < ticksEach; ++tick) bridge->Simulate();
            scene->Update();
            stage.RunFrame();
        }
    }

    maps::MapLoader loader{maps::MapSet::FindOrLoad()};
    util::Ref<models::GameModel> game;
    std::optional<bridge::VistaToSimulation> bridge;
};

}  // namespace display
