#include "app/lobby/LobbySeeker.h"

#include "app/game/UI.h"
#include "coop/KavuLobby.h"
#include "display/skins/SkinManager.h"
#include "engine/Device.h"
#include "engine/objects/Stage.h"
#include "player/KavuPlayer.h"
#include "services/Api.h"
#include "services/Errors.h"
#include "services/Socket.h"
#include "util/Log.h"
#include "util/Numbers.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

std::string Explain(const std::exception_ptr& failure) {
    const char* key = "CheckInternet";
    try {
        std::rethrow_exception(failure);
    } catch (const services::NetworkError&) {
    } catch (const services::relay::SocketError&) {
    } catch (const coop::Lobby::NotFoundException&) {
        key = "CoopLobbyNotFound";
    } catch (const coop::Lobby::NotFoundPlayerMissingException&) {
        key = "CoopGameUnavailable";
    } catch (const coop::KavuLobby::GameUnavailableException&) {
        key = "CoopGameUnavailable";
    } catch (const coop::Lobby::NotCompatibleException&) {
        key = "CoopLobbyNotCompatible";
    } catch (const coop::Lobby::FullException&) { key = "CoopLobbyIsFull"; } catch (const std::exception& error) {
        util::LogError(std::string("No lobby could be entered: ") + error.what());
        return error.what();
    }
    return GetText(key);
}

}  // namespace

models::PlayerInfo PlayerInfoExtensions::CreatePlayerInfo(player::KavuPlayer& player, const coop::Lobby& lobby) {
    const player::ProfileModel& profile = player.Profile();
    const player::BestMedal best = player.Maps().GetBestDifficuiltyReached(true);
    const int number = lobby.PlayerNumber();
    return {.playerNumber = number,
            .displayName = player.ZelkAccount ? player.ZelkAccount->DisplayName : "Guest_" + std::to_string(number),
            .rank = util::TruncToInt(profile.rank),
            .hero = profile.primaryHero,
            .requestedMods = profile.knowledgeDisabled ? std::vector<Text>() : profile.acquiredKnowledge,
            .medalIndex = player::MapInfoManager::GetCoopIndexForDifficulty(best.difficulty),
            .medalCount = best.medalsWon,
            .selectedTowerSkins = UI::instance->skinManager->GetSimSkinData()};
}

LobbySeeker::~LobbySeeker() {
    Die();
    Cancel();
}

services::Api& LobbySeeker::Zelk() { return *CurrentPlayer().Zelk; }

Task<bool> LobbySeeker::Enter(coop::PendingLobby pending, std::optional<bool> isPublic,
                              std::optional<std::string> publicBucketName) {
    bool hasEntered = false;
    CancelEvent.Add([pending] { pending.Cancel(); });
    try {
        const std::shared_ptr<coop::Lobby> seat = co_await pending.WaitForLobby;
        const auto lobby = std::make_shared<coop::KavuLobby>(
            Context(), seat, PlayerInfoExtensions::CreatePlayerInfo(CurrentPlayer(), *seat));
        if (isPublic) lobby->SetIsPublic(*isPublic);
        lobby->PublicBucketName = std::move(publicBucketName);
        CancelEvent.Add([lobby] { lobby->Dispose("cancel"); });
        UI::instance->SetLobby(lobby);
        co_await lobby->Join();
        hasEntered = true;
    } catch (const async::Cancelled&) {
    } catch (const std::exception&) { ShowCoopMessage(Explain(std::current_exception())); }
    CancelEvent.Clear();
    co_return hasEntered;
}

void WayBack::Leave(const Object& screen) const {
    screen.Require<Navigator>().CloseAndTransitionTo(screenName, onOpened);
}

void CopyLobbyCode() {
    if (const auto& lobby = UI::instance->lobby) engine::Stage::Current().GetDevice().SetClipboard(lobby->ID());
}

void ShowCoopMessage(std::string text) {
    PopupScreen::instance->ShowPopup(
        {.body = std::move(text), .okString = GetText("OK"), .background = BackGround::Clear});
}

}  // namespace app
