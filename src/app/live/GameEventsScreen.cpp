/*
 * Builds the list of running events from the remote settings and throws it away and rebuilds it
 * whole when something in it goes out of date. Each pass clears the old panels, reads the
 * priorities, adds challenges, news banners and the race, and sorts them. Cross promotion comes
 * last and on its own, since it waits for two documents from the network and slots its banners
 * into the list already sorted. All steps share the vector of panels, the priorities and the
 * earliest end time, which the check in each frame compares with the clock.
 */
#include <algorithm>

#include <fmt/format.h>

#include "app/live/CrossPromo.h"
#include "app/live/DailyChallengeScreen.h"
#include "app/live/GameEventPanels.h"
#include "app/live/RaceEventScreen.h"
#include "app/menus/MainMenu.h"
#include "app/menus/UiScreen.h"
#include "engine/objects/Describe.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/files/HttpCache.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"

namespace app {
namespace {

using player::ChallengeType;
using player::ServerEventType;

constexpr float kPromoMinutes = 60;

// The hub: a list of all that goes on now, as the remote settings have it.
class GameEventsScreen final : public Component {
public:
    COMPONENT(GameEventsScreen, Component)

private:
    void OnEnable() override { Init(); }
    // Two things make the list stale: the clock passing the earliest end among its events, or the
    // daily date moving on. With no end noted only the date counts.
    void Update() override {
        const player::TimeUtil& time = Context().time;
        const bool hasOneEnded = firstEnd && time.GetCurrentTime(false) > *firstEnd;
        if (hasOneEnded || time.GetDailyTimeNow().Date() != day) Init();
    }

    void Init() {
        // The exchange empties the vector first, so no pointer to a destroyed panel stays behind.
        // The old panels go at once, before new ones enter the same container.
        for (const Weak<GameEventPanel>& panel : std::exchange(panels, {})) panel->GetObject().DestroyNow();
        // Without this reset the old end would win every later comparison in RebuildAfter, and the
        // list would be rebuilt in each frame.
        firstEnd.reset();
        day = Context().time.GetDailyTimeNow().Date();
        StartLoadingPanels();
    }

    // The order matters: priorities are read before any panel is bound with them, and Order runs
    // before the promotion starts, because promotion banners are placed by counting in a sorted
    // list.
    void StartLoadingPanels() {
        const auto sku = Context().sku.Instance();
        challengeEditorObj->SetActive(sku->settings.challengeEditor.enabled);
        priorities = sku->settings.newsPanelPriority;
        AddChallenges();
        AddBanners();
        AddRace();
        Order();
        // A routine from the previous pass may still be waiting for its documents. Left running,
        // it would add its banners to the new list as well.
        promotion.Stop();
        promotion = StartRoutine(LoadCrossPromo());
    }

    // Panels must be made through here: one that isn't in the vector would be neither sorted nor
    // destroyed at the next rebuild.
    template <class Panel>
    Panel& Add(const Object& panelTemplate, Text name) {
        Panel& panel = panelTemplate.Instantiate(name, *container).template Require<Panel>();
        panels.emplace_back(&panel);
        return panel;
    }

    // Keeps the earliest end only. Ends of 14:00, 12:00 and 18:00 leave 12:00; the rebuild after
    // it then notes the next one.
    void RebuildAfter(util::DateTime end) { firstEnd = std::min(firstEnd.value_or(end), end); }

    // Returns null when there is no such challenge, which AddChallenges later takes as nothing to
    // replace. The click handler holds its own copy of the challenge, so it doesn't depend on the
    // caller's variable.
    GameEventPanel* AddChallenge(Text name, const Challenge& dcm, int priority) {
        if (!dcm) return nullptr;
        auto& panel = Add<DailyChallengePanel>(*challengePanel, name);
        panel.Bind(dcm, priority);
        panel.SetPanelClickedEvent([this, dcm] { CloseAndTransistionToDCScreen(dcm); });
        return &panel;
    }

    void AddChallenges() {
        const player::GameContext& context = Context();
        GameEventPanel *standard = nullptr, *advanced = nullptr;
        if (context.time.IsDailyChallengeAvailable()) {
            const Challenge dcm = context.sku.GetDailyChallenge(ChallengeType::Regular);
            standard = AddChallenge("Daily", dcm, priorities.dailyChallenge);
        }
        if (context.time.IsAdvancedDailyChallengeAvailable()) {
            const Challenge dcm = context.sku.GetDailyChallenge(ChallengeType::Advanced);
            advanced = AddChallenge("Advanced", dcm, priorities.advancedChallenge);
        }

        // Unlike the two daily challenges, this one needs the server's clock to be known.
        const Challenge cdc = context.timer.online ? context.sku.GetCoopChallenge() : nullptr;
        if (!cdc) return;
        // The coop challenge can stand in for one of the daily ones. Say it replaces "standard"
        // and that panel has priority 5: the daily panel is hidden and coop is bound with 5. If
        // the panel to be replaced was never made, the pointer is null and coop uses its own
        // priority.
        GameEventPanel* replaced = cdc->replaces == "standard" ? standard : nullptr;
        if (cdc->replaces == "advanced") replaced = advanced;
        if (replaced) replaced->ToggleDisplay(false);
        AddChallenge("Coop", cdc, replaced ? replaced->panelPriority : priorities.coopChallenge);
        // When the coop challenge ends, the rebuild makes the replaced panel afresh, and visible.
        RebuildAfter(cdc->endTimeUTC);
    }

    void AddBanners() {
        for (const GameEventPanel::Event& event : Context().sku.GetActiveEvents(ServerEventType::NewsBanner)) {
            // The end is noted even for an event without a picture, so its passing also causes a
            // rebuild.
            RebuildAfter(event->endDate);
            if (event->metadata.banner.empty()) continue;
            auto& panel = Add<BannerPanel>(*bannerPanel, "Banner");
            // Hidden before it is bound; this screen does not show it again itself.
            panel.ToggleDisplay(false);
            panel.Bind(event, &cache);
        }
    }

    void AddRace() {
        const auto event = Context().timer.online ? Context().sku.GetActiveEvent(ServerEventType::Race) : nullptr;
        if (!event) return;
        auto& panel = Add<RaceEventPanel>(*racePanel, "Race");
        panel.Bind(event, priorities.race, &cache);
        panel.SetPanelClickedEvent([this] { CloseAndTransistionToRaceScreen(); });
        RebuildAfter(event->endDate);
    }

    // Of equal priorities the later one stands higher.
    void Order() {
        // Sorts upwards, then moves each panel in turn to the front, which turns the order round:
        // priorities 1, 3, 2 become 1, 2, 3 in the vector and stand as 3, 2, 1 on the screen.
        std::ranges::stable_sort(panels, {}, [](const Weak<GameEventPanel>& panel) { return panel->panelPriority; });
        for (const Weak<GameEventPanel>& panel : panels) panel->GetObject().SetSiblingIndex(0);
    }

    static Task<std::string> FetchPromoDocument(const std::string& url) {
        const auto loader = std::make_shared<player::HttpDataLoader>(Context().online, url);
        Task<std::string> document = MainMenu::instance->MemoryCache().Get(url, kPromoMinutes, loader);
        document.IgnoreErrors();  // when it fails, the player may have left the screen
        return document;
    }

    // The first document names the app to promote, and that number goes into the address of the
    // second, which holds its banners. Any exception on the way ends the routine and leaves the
    // rest of the list as it was.
    Routine LoadCrossPromo() {
        const Weak<services::Api> zelk = CurrentPlayer().Zelk;
        const int appId = zelk->ApiParameters.AppID;
        try {
            const std::string list = co_await FetchPromoDocument(zelk->ApiUrl() + "/utility/xpromo");
            const int promoted = ChoosePromotedApp(list, appId, Context().time.GetCurrentTime(false));
            const std::string& host = zelk->context.settings.CdnPriorityUrl(zelk->Environment);
            const std::string assets =
                co_await FetchPromoDocument(fmt::format("{}/appdocs/{}/appdocs/cross_promotion", host, promoted));
            for (const CrossPromoBanner& banner : ReadPromoBanners(assets, appId)) AddCrossPromoBanner(banner);
        } catch (const std::exception&) {
            // Most hosts recommend nothing.
        }
    }

    // It goes above the first that is less important.
    void AddCrossPromoBanner(const CrossPromoBanner& banner) {
        // With panels of priority 5, 3 and 1 and a promotion of 3, two panels count, so the banner
        // gets index 2, between 3 and 1. Hidden panels count too, for they still take up a place
        // in the container. The count must come before Add, which would put the new panel itself
        // into the vector.
        const auto standsAbove = [this](const auto& other) { return other->panelPriority >= priorities.crossPromo; };
        const auto place = static_cast<int>(std::ranges::count_if(panels, standsAbove));
        auto& panel = Add<CrossPromoPanel>(*promoPanel, "Promotion");
        panel.ToggleDisplay(false);
        panel.Bind(banner.imageUrl, banner.linkUrl, priorities.crossPromo, &cache);
        panel.GetObject().SetSiblingIndex(place);
    }

    void CloseAndTransistionToDCScreen(const Challenge& dcm) {
        // A further click while the screens are already changing is dropped.
        if (UiScreen::IsBusy()) return;
        GetObject().Require<UiScreen>().CloseAndTransitionTo("DailyChallengeUI",
                                                             WhenOpen(&DailyChallengeScreen::Bind, dcm));
    }

    void CloseAndTransistionToRaceScreen() {
        GetObject().Require<UiScreen>().CloseAndTransistionToRaceScreen("GameEventsScreen");
    }

    Weak<Object> container, challengeEditorObj, challengePanel, racePanel, bannerPanel, promoPanel;
    player::TaskCache cache;  // of the pictures
    // Taken anew at each rebuild and kept, because the promotion still needs it after its waits.
    player::NewsPanel priorities;
    // Rising by priority after Order; promotion banners are appended at the end whatever their
    // priority.
    std::vector<Weak<GameEventPanel>> panels;
    std::optional<util::DateTime> firstEnd;  // of the events in the list, by the server's clock
    util::DateTime day;                      // whose challenges are in the list
    // Kept so that a rebuild can stop the routine.
    RoutineHandle promotion;
};
DEFINE_COMPONENT(GameEventsScreen) {
    FIELDS(container, challengeEditorObj, challengePanel, racePanel, bannerPanel, promoPanel);
}

}  // namespace
}  // namespace app
