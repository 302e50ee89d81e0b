#include "app/boot/Program.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/boot/AnimatedScene.h"
#include "app/boot/HomeFolder.h"
#include "app/boot/Options.h"
#include "app/boot/ResourceLoader.h"
#include "app/boot/UncaughtExceptions.h"
#include "app/boot/WindowChoice.h"
#include "async/Loop.h"
#include "engine/Device.h"
#include "engine/Random.h"
#include "engine/assets/AssetIndex.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Sprite.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"
#include "engine/script/Player.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/Context.h"
#include "services/PrivateHost.h"
#include "util/Files.h"
#include "util/GameFiles.h"
#include "util/Scope.h"
#include "widgets/Context.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Navigator.h"

namespace app {
namespace {

using engine::Stage;

bool isDevelopment = false;

// The private host, unless another one is to serve, or none. If it does not start, the game goes on as without a
// network.
std::unique_ptr<services::PrivateHost> ChooseHost(const Options& options, const HomeFolder& home,
                                                  services::Context& online) {
    online.network.isOffline = options.services == "none" || !options.preview.empty();
    if (online.network.isOffline) return nullptr;
    if (!options.services.empty()) {
        online.UseSharedHost(options.services);
        return nullptr;
    }
    try {
        auto host = std::make_unique<services::PrivateHost>(home.Folders().data + "/host", options.date);
        online.settings.UseHost(host->Url());
        return host;
    } catch (const std::runtime_error& error) {
        util::LogWarning(fmt::format("Playing without a host: {}", error.what()));
        online.network.isOffline = true;
        return nullptr;
    }
}

void SetIcon(engine::Device& device, const engine::Assets& assets) {
    const engine::Sprite* icon = assets.FindSprite("Icons/Window");
    if (!icon) return;
    const engine::Pixels all = icon->texture->Read();
    const auto across = [&](float share) { return util::TruncToInt(share * all.width + 0.5f); };
    const auto up = [&](float share) { return util::TruncToInt(share * all.height + 0.5f); };
    device.SetIcon(all.Cut(across(icon->uv.x), up(icon->uv.y), across(icon->uv.width), up(icon->uv.height)));
}

void ShowPreview(Stage& stage, const std::string& name) {
    widgets::Context().texts.LoadDefaultLanguage();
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

int PlayByScript(Stage& stage, const std::string& file, services::Context& online) {
    engine::script::Player player(stage);
    player.runInPage = [&online](std::string javaScript) { return online.webViews.RunInPage(javaScript); };
    player.isScreenOnItsWay = [] {
        const widgets::LoadingScreen* loading = widgets::LoadingScreen::instance.Get();
        const widgets::PopupScreen* popups = widgets::PopupScreen::instance.Get();
        return widgets::Navigator::IsBusy() || (loading && loading->transition->GetObject().IsActive()) ||
               (popups && (popups->IsPopupActive() ? popups->IsPopupBeingRead() : popups->WasPopupActiveLately()));
    };
    return static_cast<int>(player.Play(file));
}

// Saves now, because some screens do so only when the player leaves them. Backs up as well, because he may play on at
// another machine: what is not in the cloud by then gets there only when he starts the game here again.
void SaveAndBackUp(const player::GameContext& context, async::Loop& loop, double withinSeconds) {
    if (!context.player || !context.player->Data) return;
    context.player->TrySave();
    const async::Task<> backup = context.player->BackUp();
    backup.IgnoreErrors();
    loop.RunUntil([&backup] { return !backup.IsPending(); }, withinSeconds);
}

// In his language, although nothing of the game has begun.
std::string AlreadyRunningText(const Options& options) {
    services::Context online({});
    const std::string files = fmt::format("{}/{}", engine::Assets::BesideProgram(), engine::kCopiesFolder);
    const auto folders = options.home.empty() ? player::Folders::OfUser() : player::Folders::Under(options.home);
    player::GameContext context(online, {folders, files, ""}, 0);
    context.texts.LoadDefaultLanguage();
    return context.texts.GetText("AlreadyRunning");
}

// From a desktop's icon nobody sees the standard error.
HomeFolder OpenHome(const Options& options, engine::Device& device) {
    try {
        return HomeFolder(options);
    } catch (const player::FolderInUse&) {
        device.ShowMessage("Vezado Defence", AlreadyRunningText(options));
        throw;
    } catch (const std::exception& error) {
        device.ShowMessage("Vezado Defence cannot start", error.what());
        throw;
    }
}

}  // namespace

bool IsDevelopment() { return isDevelopment; }

// What stands here outlives a restart of the game; all that is in a scene does not.
int RunProgram(const Options& options, engine::Device& device) {
    isDevelopment = options.dev;
    if (options.seed) engine::Random::Seed(*options.seed);
    const HomeFolder home = OpenHome(options, device);
    std::set_terminate(UnhandledExceptionHandler);
    ExplainCrashes(options.dev || options.IsScripted());
    if (options.dev && !options.IsScripted()) util::WarnOfOldGameData();  // play.sh knows more
    const ResourceLoader resources(engine::Assets::BesideProgram(), home.Folders().data, home.Folders().cache);
    const engine::Assets assets(engine::Assets::BesideProgram(),
                                [&](const std::string& file) { return resources.Locate(file); });
    const std::string files = fmt::format("{}/{}", assets.Folder(), engine::kCopiesFolder);
    // Every screen is drawn from the kit's atlas, the first one too. It is read while the game gets ready.
    if (const engine::Sprite* card = assets.FindSprite("card")) device.Expect(*card->texture);
    async::Loop loop({options.virtualClock, options.date});

    services::Context online(services::ServicesSettings::Shipped(), {.version = VEZADO_VERSION});
    const std::unique_ptr<services::PrivateHost> host = ChooseHost(options, home, online);
    player::GameContext context(online, {home.Folders(), files, util::ProgramFolder() + "/www"},
                                engine::Random::Range(0, INT32_MAX));
    widgets::SetContext(&context);
    const util::OnScopeExit forgetContext([] { widgets::SetContext(nullptr); });

    Stage stage({.documents = files,
                 .assets = &assets,
                 .device = &device,
                 .wakesOnlyEngine = !options.preview.empty() && !options.dev});
    std::string reasonOfEnd;
    stage.Listen(loop.onException, [&](std::string_view what) {
        if (EndAfterException(what)) reasonOfEnd = what;
    });
    stage.Listen(stage.onFrameEnd, [&] {
        const engine::WindowPlace place = device.Place();
        online.webViews.SetWindow({place.x, place.y, place.width, place.height, place.x11Window});
    });
    if (options.HasWindow()) SetIcon(device, assets);
    device.Appear();
    const std::optional<WindowChoice> window = WindowChoice::Stored(context.preferences);
    if (window && options.size == Vector2{}) window->Apply(device);
    if (options.preview.empty()) stage.PrepareScene(BootScenes::MAIN_SCENE).Activate();
    else ShowPreview(stage, options.preview);

    int status = 0;
    if (options.IsScripted()) status = PlayByScript(stage, options.script, online);
    else PlayWithPerson(stage);
    if (!reasonOfEnd.empty() && !options.IsScripted()) ExplainEnd(device, reasonOfEnd, home.LogFile());
    // For the player it is over. He does not see what is left to do, and a game that he starts now waits for it.
    device.Leave();
    online.webViews.Hide();
    home.EndSoon();
    if (stage.ExitStatus() == 0) {
        stage.onQuit.Raise();
        SaveAndBackUp(context, loop, host ? 1 : 3);  // no other machine asks a private host
    }
    return std::max(status, stage.ExitStatus());
}

}  // namespace app
