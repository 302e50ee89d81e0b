#include "app/boot/Program.h"

#include <algorithm>

#include "app/boot/Options.h"
#include "async/Loop.h"
#include "engine/Random.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"
#include "engine/script/Player.h"

namespace app {
namespace {

using engine::Stage;

void ShowPreview(Stage& stage, const std::string& name) {
    engine::Documents& documents = stage.GetDocuments();
    (name.ends_with(".xml") ? documents.Build(name, "Preview") : documents.BuildScene(name)).Activate();
}

void PlayWithPerson(Stage& stage) {
    while (!stage.IsQuitting()) {
        stage.RunFrame();
        stage.Present();
        stage.GetDevice().WaitForFrame(stage.targetFrameRate);
    }
}

int PlayByScript(Stage& stage, const std::string& file) {
    engine::script::Player player(stage);
    return static_cast<int>(player.Play(file));
}

}  // namespace

int RunProgram(const Options& options, engine::Device& device) {
    if (options.seed) engine::Random::Seed(*options.seed);
    const engine::Assets assets(engine::Assets::BesideProgram());
    async::Loop loop({options.virtualClock, options.date});
    Stage stage({.documents = assets.Folder() + "/" + std::string(engine::kCopiesFolder),
                 .assets = &assets,
                 .device = &device,
                 .wakesOnlyEngine = !options.preview.empty()});

    if (options.preview.empty()) stage.PrepareScene("Main").Activate();
    else ShowPreview(stage, options.preview);

    int status = 0;
    if (options.IsScripted()) status = PlayByScript(stage, options.script);
    else PlayWithPerson(stage);
    stage.onQuit.Raise();
    return std::max(status, stage.ExitStatus());
}

}  // namespace app
