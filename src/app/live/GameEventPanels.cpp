/*
 * The panels of the events hub, for challenges, races, banners and promoted games. A hub binds
 * each panel to its data, which also sets its priority, and the panels with a deadline then
 * refresh their countdown in Update. The base class handles clicks and pictures: a sprite of the
 * game is used at once, while others come through the cache and show the panel when they arrive.
 * Until something is bound, Update does nothing.
 */
#include "app/live/GameEventPanels.h"

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/progression/LootPanels.h"
#include "engine/Device.h"
#include "engine/assets/Assets.h"
#include "engine/assets/Texture.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "maps/MapSet.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/files/HttpCache.h"
#include "player/loot/LootSet.h"
#include "player/profile/ProfileModel.h"
#include "player/settings/SkuSettings.h"
#include "util/Log.h"

namespace app {
namespace {

using engine::Stage;

constexpr float kPictureMinutes = 10;

std::string WithImageQuality(std::string name) {
    constexpr std::string_view kPlace = "{{RES}}";
    // Replaces each occurrence, so "race_{{RES}}.png" becomes "race_hd.png" for a quality named
    // "hd". The search starts from the beginning each time, so the inserted text must not contain
    // the placeholder itself.
    for (std::size_t at; (at = name.find(kPlace)) != std::string::npos;)
        name.replace(at, kPlace.size(), UI::GetImageQualityForDevice());
    return name;
}

std::string MapDifficultyAndMode(const player::DailyChallengeModel& dcm) {
    return GetText(dcm.map.View()) + " - " + DifficultyAndMode(dcm);
}

}  // namespace

DEFINE_COMPONENT(GameEventPanel) {
    FIELDS(image);
    ACTION(OnClicked);
}

void GameEventPanel::LoadImageFromCache(std::string imageName, Cache cache) {
    if (const Sprite* own = Stage::Current().GetAssets()->FindSprite(imageName)) {
        image->SetSprite(own);
        return ToggleDisplay(true);
    }
    // The cache key is the bare name, without the host's prefix, so it stays the same if the
    // settings change that prefix.
    LoadImageFromCache(Context().sku.Instance()->settings.imageUrlPrefix + imageName, imageName, cache);
}

// The strings are taken by value because the coroutine goes on after its caller has returned, when
// references could point to nothing. Cancellation is an expected end and is not logged, unlike
// other exceptions.
Task<> GameEventPanel::LoadImageFromCache(std::string url, std::string cacheKey, Cache cache) {
    try {
        const auto loader = std::make_shared<player::LocalStorageBackedHttpDataLoader>(Context().online, url,
                                                                                       Context().paths.folders.cache);
        const std::string file = co_await cache->Get(cacheKey, kPictureMinutes, loader);
        // Only a view of the downloaded text, which therefore has to live until the decoding is
        // done.
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(file.data()), file.size());
        if (auto texture = engine::Texture::Decode(Stage::Current().GetDevice(), url, bytes)) {
            image->SetTexture(std::move(texture));
            ToggleDisplay(true);
        }
    } catch (const async::Cancelled&) {
    } catch (const std::exception& error) {
        util::LogWarning(fmt::format("The picture {} could not be loaded: {}", url, error.what()));
    }
}

void GameEventPanel::OnClicked() {
    // A panel without a handler ignores the click.
    if (panelClicked) panelClicked();
}

void GameEventPanel::OpenAddress(const std::string& url) {
    if (!url.empty()) Stage::Current().GetDevice().OpenAddress(url);
}

DEFINE_COMPONENT(DailyChallengePanel) {
    FIELDS(title, mapName, difficulty, date, titleBannerImg, titleBannerIconImg, titleBanners, titleBannerIcons,
           lootPanel, claimedPanel, mapLock);
}

void DailyChallengePanel::Bind(Challenge challenge, int priority) {
    dcm = std::move(challenge);
    panelPriority = priority;
    title->SetKey(ChallengeTitleKey(dcm->chalType));
    const auto type = static_cast<std::size_t>(dcm->chalType);
    // The two lists are checked separately, as they may differ in length; a type without an entry
    // keeps the picture set before.
    if (type < titleBanners.size()) titleBannerImg->SetSprite(titleBanners[type]);
    if (type < titleBannerIcons.size()) titleBannerIconImg->SetSprite(titleBannerIcons[type]);
    if (const maps::MapDetails* map = UI::instance->GetMapDetailsForMapName(dcm->map)) {
        image->SetSprite(map->mapSprite);
        image->grey = IsMapLocked(*dcm, *map);
    }
    // The padlock follows the grey of the picture, so that both rest on the same check of the map.
    mapLock->SetActive(image->grey);

    const std::string name = ChallengeName(*dcm);
    // A challenge with a name of its own shows that name on top, and its map moves to the line
    // below, before difficulty and mode. Without a name the map takes the top line and is not
    // repeated.
    mapName->SetLiteral(name.empty() ? GetText(dcm->map.View()) : name);
    difficulty->SetText(name.empty() ? DifficultyAndMode(*dcm) : MapDifficultyAndMode(*dcm));

    const bool isCompleted = Profile().HasCompletedDailyChallenge(dcm->uniqueDCId);
    claimedPanel->SetActive(isCompleted);
    // A completed challenge shows the claimed panel instead, so its loot is not filled in.
    if (!isCompleted) lootPanel->Bind(dcm->GetLootSet().value_or(player::LootSet()));
}

void DailyChallengePanel::Update() {
    if (dcm) date->SetText(CountdownText(TimeLeftOf(*dcm)));
}

DEFINE_COMPONENT(RaceEventPanel) { FIELDS(raceName, difficulty, date); }

void RaceEventPanel::Bind(Event event, int priority, Cache cache) {
    raceEvent = std::move(event);
    panelPriority = priority;
    raceName->SetLiteral(player::TranslatedEventName(Context().texts, raceEvent->name));
    const auto race = RaceOf(raceEvent.get());
    // The name and the countdown need only the event, so they work without the race. The picture
    // is not requested in that case, and this method does not show the panel.
    if (!race) return;
    if (race->challenge) difficulty->SetText(MapDifficultyAndMode(*race->challenge));
    LoadImageFromCache(WithImageQuality(race->newsPanelImage), cache);
}

void RaceEventPanel::Update() {
    if (raceEvent) date->SetText(CountdownText(TimeUntil(raceEvent->endDate)));
}

DEFINE_COMPONENT(BannerPanel) { FIELDS(eventName, date, dateContainer, candyNews); }

void BannerPanel::Bind(Event event, Cache cache) {
    model = std::move(event);
    panelPriority = model->metadata.bannerPriority;
    eventName->SetLiteral(player::TranslatedEventName(Context().texts, model->name));
    const Event candy = Context().sku.GetActiveEvent(player::ServerEventType::Candy);
    // Compares names because the banner and the candy event are separate entries.
    candyNews->SetActive(candy && candy->name == model->name);
    dateContainer->SetActive(model->showTimer);
    // Other actions leave the button dead, although the handler below is set for each banner.
    GetObject().Require<Button>().SetInteractable(model->metadata.action == "OpenURL");
    // The panel owns this handler, so capturing the panel itself is enough. The address is read
    // from the model at the time of the click.
    SetPanelClickedEvent([this] { OpenAddress(model->metadata.url); });
    LoadImageFromCache(model->metadata.banner, cache);
}

void BannerPanel::Update() {
    // The timer's container is hidden for such a banner, so its text needs no update.
    if (!model || !model->showTimer) return;
    date->SetText(Context().texts.Format("Time remaining", ClockText(TimeUntil(model->endDate))));
}

DEFINE_COMPONENT(CrossPromoPanel) {}

void CrossPromoPanel::Bind(const std::string& imageUrl, std::string linkUrl, int priority, Cache cache) {
    panelPriority = priority;
    SetPanelClickedEvent([linkUrl = std::move(linkUrl)] { OpenAddress(linkUrl); });
    const std::string url = WithImageQuality(imageUrl);
    // The key is the last part of the address: "promo/hd/tile.png" gives "tile.png". Without a
    // slash, rfind returns npos, adding 1 wraps to 0, and the whole text is the key. Pictures with
    // the same file name share a key, whatever their folder.
    LoadImageFromCache(url, url.substr(url.rfind('/') + 1), cache);
}

}  // namespace app
