#include "app/boot/DataConflictScreen.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "player/GameContext.h"
#include "player/cloud/DataConflict.h"
#include "player/profile/ProfileModel.h"

namespace app {
namespace {

using util::TimeSpan;
using util::TruncToInt;

std::string AgeText(TimeSpan age) {
    constexpr std::pair<std::int64_t, const char*> kUnits[] = {{TimeSpan::kDay, "ConflictTimeDays"},
                                                               {TimeSpan::kHour, "ConflictTimeHours"},
                                                               {TimeSpan::kMinute, "ConflictTimeMinutes"}};
    for (const auto& [ticks, key] : kUnits) {
        if (age.ticks >= ticks) return Context().texts.Format(key, std::to_string(age.ticks / ticks));
    }
    return Context().texts.Format("ConflictTimeSeconds",
                                  std::to_string(std::max<std::int64_t>(age.ticks / TimeSpan::kSecond, 0)));
}

}  // namespace

void DataConflictScreen::DataDisplay::Describe(engine::Fields& f) {
    FIELDS(Time, Xp, Level, VezadoMoney, XpBar, figures);
}

DEFINE_COMPONENT(DataConflictScreen) {
    FIELDS(LocalDataDisplay, RemoteDataDisplay, useRemote);
    ACTION(UseLocal);
    ACTION(UseRemote);
}

std::shared_ptr<player::DataConflictResolverImplementation> DataConflictScreen::LoadDataConflictScene() {
    return AnimatedSceneLoader<DataConflictScreen>(BootScenes::DATA_CONFLICT_SCENE).Activate().Resolver;
}

void DataConflictScreen::OnWake() {
    Resolver = std::make_shared<player::DataConflictResolverImplementation>();
    Listen(Resolver->NewConflictEvent, &DataConflictScreen::OnNewConflict);
    Listen(Resolver->StartedResolvingEvent, [this] { StartRoutine(CloseAndUnloadDataConflictScene()); });
}

void DataConflictScreen::OnNewConflict(const player::DataConflictException& conflict) {
    LocalDataDisplay.ShowData(conflict.LocalData.get());
    RemoteDataDisplay.ShowData(conflict.RemoteData.get());
    useRemote->SetInteractable(bool(conflict.RemoteData));
}

void DataConflictScreen::UseLocal() { Resolver->UseLocal(); }

void DataConflictScreen::UseRemote() { Resolver->UseRemote(); }

Routine DataConflictScreen::CloseAndUnloadDataConflictScene() {
    co_await StartCloseAnimation();
    GetObject().GetScene().Unload();
}

void DataConflictScreen::DataDisplay::ShowData(const player::ProfileModel* profile) const {
    figures->SetActive(profile);
    if (!profile) return Time->SetKey("ConflictNoData");
    Time->SetText(AgeText(player::UtcNow() - profile->timeStamp.ToUniversalTime()));
    const int rank = std::max(TruncToInt(profile->rank), 0);
    VezadoMoney->SetText(std::to_string(TruncToInt(profile->vezadoMoney)));
    Level->SetText(std::to_string(rank));
    if (rank >= GameData().rankInfo.Length()) {
        XpBar->fill = 1;
        return Xp->SetKey("Max Level");
    }
    const double earned = profile->xp - (rank > 0 ? GameData().GetRankInfo(rank - 1).totalXpNeeded : 0);
    const float needed = GameData().GetRankInfo(rank).xpNeededThisLevel;
    Xp->SetText(fmt::format("{}/{}", TruncToInt(earned), TruncToInt(needed)));
    XpBar->fill = needed > 0 ? static_cast<float>(earned / needed) : 1;
}

}  // namespace app
