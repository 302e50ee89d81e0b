// For the developer, on the home screen: the clocks that the events go by, and short cuts to the chest and the ranks.
// The clocks themselves are set with --date.
#include <fmt/format.h>

#include "app/Names.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/loot/LootSet.h"
#include "player/profile/ProfileModel.h"

namespace app {
namespace {

class MainMenuDebugPanel final : public Component {
public:
    COMPONENT(MainMenuDebugPanel, Component)

private:
    void Update() override {
        const auto now = [](bool offline) { return Context().time.GetCurrentTime(offline).ToString(); };
        clocks->SetText(fmt::format("Online {}, offline {}", now(false), now(true)));
    }

    void ResetDailyChest() { Profile().nextDailyRewardDateTime = {}; }
    void AddRanks(int ranks) {
        player::InstaRankLoot(Profile().Rank() + ranks).Apply(Context(), player::LootFrom::cheat);
    }

    Weak<Label> clocks;
};
DEFINE_COMPONENT(MainMenuDebugPanel) {
    FIELDS(clocks);
    ACTION(ResetDailyChest);
    ACTION(AddRanks);
}

}  // namespace
}  // namespace app
