// Small components for the documents' parts that only developers see.
#include <fmt/format.h>

#include "app/Names.h"
#include "app/boot/Program.h"
#include "app/game/InGame.h"
#include "bridge/VistaToSimulation.h"
#include "engine/Input.h"
#include "engine/Random.h"
#include "engine/assets/Sprite.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Label.h"
#include "engine/world/SpriteRenderer.h"
#include "util/Log.h"

namespace app {
namespace {

// Without --dev its object goes as soon as it wakes.
class TurnOffOnRelease final : public Component {
public:
    COMPONENT(TurnOffOnRelease, Component)
    void Run() {
        util::LogInformation(fmt::format("Removing {} from the release", GetObject().name.View()));
        GetObject().DestroyNow();
    }

private:
    void OnWake() override {
        if (!IsDevelopment()) Run();
    }
};
DEFINE_COMPONENT(TurnOffOnRelease) {}

// The same for one component.
class TurnOffComponentOnRelease final : public Component {
public:
    COMPONENT(TurnOffComponentOnRelease, Component)
    void Run() {
        const std::string_view owner = GetObject().name;
        if (!component) return util::LogError(fmt::format("Failed to remove component from {} in release", owner));
        util::LogInformation(fmt::format("Removing component {} from {}", component->Class().name.View(), owner));
        component->DestroyNow();
    }

private:
    void OnWake() override {
        if (!IsDevelopment()) Run();
    }

    Weak<Component> component;
};
DEFINE_COMPONENT(TurnOffComponentOnRelease) { FIELDS(component); }

// On a label: what the cheats have added to a temple's sacrifice of one tower set.
class DebugTemplePoints final : public Component {
public:
    COMPONENT(DebugTemplePoints, Component)

private:
    void Update() override {
        const float points = InGame::Simulation() ? InGame::Simulation()->GetDebugTemplePoints(towerSet) : 0;
        GetObject().Require<Label>().SetText(fmt::format("Add {} Points\n{}", towerSet.View(), points));
    }

    Text towerSet;
};
DEFINE_COMPONENT(DebugTemplePoints) { FIELDS(towerSet); }

// Key 1 fetches a display asset, wherever the build keeps it, and drops a copy near this object.
class LoaderTest final : public Component {
public:
    COMPONENT(LoaderTest, Component)

private:
    void Update() override {
        if (!engine::Input::Current().WasPressed(engine::Key::Alpha1)) return;
        const Object* asset = engine::Stage::Current().GetDocuments().FindResource(assetPath);
        if (!asset) return util::LogError("No asset " + assetPath);
        util::LogInformation("Got object " + assetPath);
        const auto near = [] { return engine::Random::Range(-4.0f, 4.0f); };
        asset->Instantiate(asset->name, GetObject()).SetLocalPosition({near(), near(), near()});
    }

    std::string assetPath;
};
DEFINE_COMPONENT(LoaderTest) { FIELDS(assetPath); }

// Tells the log of its sprite's life.
class IsCreatedLog final : public Component {
public:
    COMPONENT(IsCreatedLog, Component)

private:
    void OnWake() override { Log("created"); }
    void OnEnable() override { Log("Enable"); }
    void OnDisable() override { Log("Disable"); }
    void Log(std::string_view moment) const {
        util::LogInformation(fmt::format("Test sphere {}....", moment));
        if (!spriteRenderer || !spriteRenderer->sprite) return;
        util::LogInformation(fmt::format("Sprite: {}", std::string_view(spriteRenderer->sprite->name)));
        util::LogInformation(fmt::format("Sprite enabled: {}", spriteRenderer->GetObject().IsActive()));
    }

    Weak<engine::SpriteRenderer> spriteRenderer;
};
DEFINE_COMPONENT(IsCreatedLog) { FIELDS(spriteRenderer); }

}  // namespace
}  // namespace app
