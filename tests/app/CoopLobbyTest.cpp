// The screens before a co-op match, with a real host.
#include <gmock/gmock.h>

#include "app/RunningOnline.h"
#include "app/game/UI.h"
#include "coop/KavuLobby.h"
#include "host/Database.h"
#include "services/Encodings.h"
#include "services/SignedDocuments.h"

namespace app {
namespace {

using testing::ElementsAre;

struct CoopLobby : RunningOnline {
    // As "name field=value ...", without the fields that all events have.
    std::vector<std::string> Reported() {
        Play("wait 0.1");
        std::vector<std::string> events;
        auto rows = host->database.Query("SELECT name, form FROM events WHERE name LIKE 'coop%' ORDER BY number");
        while (rows.Next()) {
            std::string& line = events.emplace_back(rows.Text(0));
            for (const auto& [name, value] : services::Form::Decode(rows.Text(1)).fields) {
                if (name != "userId" && name != "created_at" && name != "session_id") line += " " + name + "=" + value;
            }
        }
        return events;
    }
};

TEST_F(CoopLobby, AnAccountSitsUnderItsNameAndItsWayIsReported) {
    context.sku.Use(services::ReadPublishedSettings(host.Settings(), ASSET_FOLDER "/../www"));
    LogIn("ann@example.org");
    EnterHomeScreen();
    Play("click HomeScreen/Coop\nclick okPopup/ok");
    Play("click Create\nclick Two\nclick TownCentre\nclick Easy\nclick Standard");
    Play("expect Seat1/txtPlayerName \"ann\"\nclick copyCode");
    const std::string code = UI::instance->lobby->ID();
    EXPECT_EQ(device.clipboard, code);
    Play("click publicButton\nwait 1\nkey Escape\nclick Quick\nclick objGo\nexpect CoopLobbyScreen");
    const std::string found = UI::instance->lobby->ID();
    EXPECT_THAT(
        Reported(),
        ElementsAre(
            "coopCreatedMatch number_of_players=2 map=TownCentre difficulty=Easy mode=Standard match_id=" + code,
            "coopSetPublic match_id=" + code, "coopLeftLobby match_id=" + code, "coopstartQuickMatch match_type=Quick",
            "coopJoinedQuickMatch match_type=Quick match_id=" + found));
}

}  // namespace
}  // namespace app
