/*
 * Puts two saved profiles side by side and passes the player's answer back through one shared
 * resolver. Waking creates the resolver and listens to it, and LoadDataConflictScene hands the
 * same object to the code that syncs. A conflict announced on it fills both displays, a button
 * answers through it, and its event for the start of resolving closes and unloads the scene.
 */
#include "app/boot/DataConflictScreen.h"

#include <algorithm>

#include "app/menus/RankProgress.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/cloud/DataConflict.h"
#include "player/profile/ProfileModel.h"
#include "util/TextFormat.h"

namespace app {
namespace {

using util::TimeSpan;
using util::TruncToInt;

struct TimeFormat {
    std::int64_t ticks;
    const char* key;
};
constexpr TimeFormat kSeconds{TimeSpan::kSecond, "ConflictTimeSeconds"};
constexpr TimeFormat kMinutes{TimeSpan::kMinute, "ConflictTimeMinutes"};
constexpr TimeFormat kHours{TimeSpan::kHour, "ConflictTimeHours"};
constexpr TimeFormat kDays{TimeSpan::kDay, "ConflictTimeDays"};
// Longest first, because the search takes the first unit that fits. 90 minutes are less than a day
// but more than an hour, so they give hours, and 90 / 60 is cut to 1.
constexpr TimeFormat kLongerUnits[] = {kDays, kHours, kMinutes};

// In the longest unit of which it has a whole one. The other device's clock may be ahead.
std::string TimeSpanToText(TimeSpan span) {
    const auto longer =
        std::ranges::find_if(kLongerUnits, [span](TimeFormat unit) { return span.ticks >= unit.ticks; });
    const TimeFormat unit = longer == std::end(kLongerUnits) ? kSeconds : *longer;
    // A negative span fits none of the longer units, so it falls to seconds, and the maximum makes
    // it 0.
    return Context().texts.Format(unit.key, std::to_string(std::max<std::int64_t>(span.ticks / unit.ticks, 0)));
}

}  // namespace

void DataConflictScreen::DataDisplay::Describe(engine::Fields& f) {
    FIELDS(Time, Xp, Level, VezadoMoney, XpBar, figures);
}

DEFINE_COMPONENT(DataConflictScreen) {
    FIELDS(LocalDataDisplay, RemoteDataDisplay, useRemote, title, body);
    ACTION(UseLocal);
    ACTION(UseRemote);
}

// The resolver is made in OnWake, so the scene must have woken before it is read here.
std::shared_ptr<player::DataConflictResolverImplementation> DataConflictScreen::LoadDataConflictScene() {
    return AnimatedSceneLoader<DataConflictScreen>::LoadAndActivate(BootScenes::DATA_CONFLICT_SCENE)->Resolver;
}

void DataConflictScreen::OnWake() {
    interruption.emplace();
    Resolver = std::make_shared<player::DataConflictResolverImplementation>();
    Listen(Resolver->NewConflictEvent, &DataConflictScreen::OnNewConflict);
    Listen(Resolver->StartedResolvingEvent, [this] { StartRoutine(CloseAndUnloadDataConflictScene()); });
}

void DataConflictScreen::OnNewConflict(const player::DataConflictException& conflict) {
    LocalDataDisplay.ShowData(conflict.LocalData.get());
    RemoteDataDisplay.ShowData(conflict.RemoteData.get());
    // Without a cloud profile there is nothing to take over, unless the question is whose game
    // this is. Then the empty side stands for a new game and can be chosen.
    useRemote->SetInteractable(conflict.RemoteData || conflict.AsksWhose);
    if (!conflict.AsksWhose) return;
    title->SetKey("ConflictWhose");
    body->SetKey("ConflictWhoseBody");
    // This has to follow ShowData, which has just put the text for missing data on the same label.
    if (!conflict.RemoteData) RemoteDataDisplay.Time->SetKey("ConflictNewGame");
}

void DataConflictScreen::UseLocal() { Resolver->UseLocal(); }

void DataConflictScreen::UseRemote() { Resolver->UseRemote(); }

Routine DataConflictScreen::CloseAndUnloadDataConflictScene() {
    co_await StartCloseAnimation();
    GetObject().GetScene().Unload();
}

void DataConflictScreen::DataDisplay::ShowData(const player::ProfileModel* profile) const {
    figures->SetActive(profile);
    // The return also keeps the lines below from reading a null profile; their labels keep old
    // values, but hidden.
    if (!profile) return Time->SetKey("ConflictNoData");
    Time->SetText(TimeSpanToText(player::UtcNow() - profile->timeStamp.ToUniversalTime()));
    VezadoMoney->SetText(util::ToGrouped(TruncToInt(profile->vezadoMoney)));
    Level->SetText(std::max(profile->Rank(), 0));
    const RankProgress progress = RankProgress::Of(*profile);
    Xp->SetText(progress.text);
    XpBar->fill = progress.share;
}

}  // namespace app
