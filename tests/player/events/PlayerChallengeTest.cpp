/*
 * Follows custom challenges from the editor to a host and back. The first three tests call the
 * editing and decoding functions directly, with typed numbers, a fixed random draw and texts that
 * must be refused. The others share a fixture in which one device shares a challenge under a code,
 * and a second device looks that code up and loads it through a test host, so what the guest sees
 * has made the whole trip.
 */
#include <gtest/gtest.h>

#include "host/Database.h"
#include "json/Json.h"
#include "player/PlayerTest.h"
#include "player/events/ChallengeCode.h"
#include "player/events/ChallengeEditing.h"
#include "player/files/Packing.h"
#include "player/settings/SkuSettings.h"
#include "services/Api.h"
#include "services/Encodings.h"
#include "services/accounts/AccountController.h"

namespace player {
namespace {

TEST(ChallengeEditing, NumbersAreBroughtIntoBounds) {
    const struct {
        StartRules typed;
        float bound;
        StartRules valid;
    } rows[] = {
        {{.lives = 0, .maxLives = -7, .cash = -5, .round = 0, .endRound = 0}, 200, {-1, -1, -1, -1, -1}},
        {{.lives = 50, .maxLives = 20, .cash = 0, .round = 40, .endRound = 30}, 200, {50, 50, 0, 40, 40}},
        {{.lives = 50, .maxLives = -1, .cash = 9, .round = 120, .endRound = -1}, 200, {50, -1, 9, 80, -1}},
        {{.lives = -1, .maxLives = 5, .cash = 9, .round = 120, .endRound = 70}, 60.9f, {-1, 5, 9, 60, 60}},
    };
    for (const auto& row : rows) {
        DailyChallengeModel dcm;
        dcm.startRules = row.typed;
        // Rounds end at the lower of 80 and the bound without its fraction: round 120 becomes 80
        // under 200, but 60 under 60.9. A maximum below its start is raised to it, so maxLives 20
        // with lives 50 becomes 50, while -1 stays -1.
        ValidateEditorNumbers(dcm, 80, row.bound);
        EXPECT_EQ(json::Write(dcm.startRules), json::Write(row.valid));
        EXPECT_EQ(dcm.maxTowers, -1);
    }
}

TEST(ChallengeEditing, ARandomChallenge) {
    DailyChallengeModel dcm;
    dcm.towers = {{"Ann", 1, true}, {"Bob", 0, true}, {"DartVezado", 0}};
    dcm.name = "Mine";
    dcm.rewards = "VezadoMoney:5";
    const Text maps[] = {"First", "Second"};
    ChallengeEditorSettings::RandomGenerator rng;
    RandomizeChallenge(dcm, rng, maps, [] { return 0.0f; });
    EXPECT_EQ(dcm.startRules, (StartRules{-1, -1, -1, -1, 8}));  // -1 + 10 - 1
    EXPECT_EQ(dcm.towers[0].max, 0);
    EXPECT_EQ(dcm.rewards, "");

    rng.chanceForTower = rng.chanceForHero = {.chanceToMod = 1};
    rng.towerCount = {3, 4, 0};
    rng.startRound = {20, 20, 1};
    rng.endRound = {5.7f, 5.7f, 1};
    rng.startCash = {500.7f, 500.7f, 1};
    RandomizeChallenge(dcm, rng, maps, [] { return 0.99f; });
    // The end round is the same sum as above, 20 + 10 + 5 = 35, so 5.7 loses its fraction. A draw
    // of 0.99 lands on the last map, and of the two entries flagged true just one is left with a
    // max of 1.
    EXPECT_EQ(dcm.startRules, (StartRules{-1, -1, 10'000, 20, 35}));
    EXPECT_EQ(dcm.towers, (std::vector<TowerData>{{"Ann", 0, true}, {"Bob", 1, true}, {"DartVezado", 3}}));
    EXPECT_EQ(dcm.map, "Second");
    EXPECT_EQ(dcm.mode, "Clicks");  // the last that the editor offers, not the sandbox
    EXPECT_EQ(dcm.name, "Mine");

    // 2e9 still fits an int, but the sum of two does not, so the results must stop at 2147483647
    // instead of wrapping.
    rng.startRound = rng.endRound = rng.startCash = {2e9f, 2e9f, 1};
    RandomizeChallenge(dcm, rng, maps, [] { return 0.5f; });
    EXPECT_EQ(dcm.startRules.endRound, std::numeric_limits<int>::max());
    EXPECT_EQ(dcm.startRules.cash, std::numeric_limits<int>::max());
}

std::string TextOf(std::string_view json) { return services::ToBase64(Deflate(json)); }

TEST(ChallengeCode, AStrangersTextIsNotTrusted) {
    const std::string rules = R"("mode": "Reverse", "difficulty": "Hard")";
    std::string paying = TextOf("{" + rules + R"(, "rewards": "VezadoMoney:9999", "noInstaReward": false})");
    // insert changes the text in place and returns it: line breaks and blanks inside the Base64
    // must not matter.
    const auto dcm = DecompressAndDeserialise(paying.insert(10, "\r\n "));
    EXPECT_EQ(dcm->mode, "Reverse");
    EXPECT_EQ(dcm->rewards, "");
    EXPECT_TRUE(dcm->noInstaReward);

    // The texts fail at different stages, from the Base64 to the values. The last is sound JSON
    // with a mode and difficulty accepted above, so only its megabyte of blanks can get it
    // refused.
    for (const std::string& text : {std::string("<html>Not found</html>"), services::ToBase64("not zlib"),
                                    TextOf("null"), TextOf(R"({"mode": "Sandbox", "difficulty": "Hard"})"),
                                    TextOf(R"({"mode": "Standard", "difficulty": "Gentle"})"),
                                    TextOf("{" + rules + R"(, "startRules": {"round": 2000000000}})"),
                                    TextOf("{" + rules + std::string(1 << 20, ' ') + "}")})
        EXPECT_ANY_THROW(DecompressAndDeserialise(text)) << text;
}

struct SharedChallenge : LoopTest {
    SharedChallenge() {
        maker.context.SetModel(SmallGame());
        loop.Await(maker.Start().ZelkAccountController->LogPlayerIn(host::NewSession(api, "ann@example.org")));
        guest.Start();
        dcm = DailyChallengeModel::CreateDefaultEditorModel(maker.context);
    }
    std::string ShareAs(std::string version) {
        maker.online.application.version = std::move(version);
        return loop.Await(ShareChallenge(&maker.context, dcm)).code;
    }
    LoadChalDetailsResult LookUp(const std::string& code) {
        return loop.Await(LoadChallengeDetails(&guest.context, code));
    }
    LoadChalResult Load(const std::string& code) { return loop.Await(LoadChallenge(&guest.context, code)); }
    // The code reaches SubmitChallenge through the maker's profile, so it has to be set there
    // before the call.
    ChallengeResult SendIn(const std::string& code) {
        maker.context.Profile().submittedChallengeEditorID = code;
        return loop.Await(SubmitChallenge(&maker.context, "Hard", true));
    }

    // The order of these members matters: the later ones are built from the host's settings, and
    // being destroyed in reverse order they are gone before the host is.
    host::TestHost host;
    services::Context office{host.Settings()};
    services::Api api{office};
    const std::shared_ptr<services::ZelkAccount> account = host::LogIn(api, "ann@example.org");
    TestDevice maker{host.Settings()}, guest{host.Settings()};
    std::shared_ptr<DailyChallengeModel> dcm;
};

TEST_F(SharedChallenge, ReachesAnotherPlayerAndIsSentIn) {
    dcm->startRules.cash = 1234;
    const std::string code = ShareAs("1.0.0");
    const LoadChalResult loaded = Load(code);
    ASSERT_EQ(loaded.result, ChallengeResult::done);
    EXPECT_EQ(json::Write(*loaded.ldcm), json::Write(*dcm));

    EXPECT_EQ(SendIn(code), ChallengeResult::done);
    const CEServerData listing = LookUp(code).ceData;
    EXPECT_EQ(json::Write(listing.userSubmission), json::Write(CEUserSubmission{true, "Hard", true}));
    EXPECT_FALSE(listing.pageFile);
}

TEST_F(SharedChallenge, OfAFlaggedAccountIsMarkedAndOnlySeemsToBeSentIn) {
    // This row is the only difference in set-up from an ordinary account. Sending in still answers
    // done, but the listing then carries pageFile and no submission.
    host->database.Run("INSERT INTO balances VALUES (?, 'TX_ACCDATA', '0x0A', 1)", {account->ID});
    const std::string code = ShareAs("1.0.0");
    EXPECT_EQ(SendIn(code), ChallengeResult::done);
    const CEServerData listing = LookUp(code).ceData;
    EXPECT_TRUE(listing.pageFile);
    EXPECT_FALSE(listing.userSubmission.submittedForConsideration);
}

TEST_F(SharedChallenge, VersionsWrongCodesAndAHostThatIsGone) {
    const auto canBePlayed = [this](const std::string& code) {
        return IsCompatible(guest.context, LookUp(code).version);
    };
    EXPECT_TRUE(canBePlayed(ShareAs("0.9")));
    EXPECT_TRUE(canBePlayed(ShareAs("1.0.0")));
    const std::string newer = ShareAs("1.1");
    EXPECT_FALSE(canBePlayed(newer));
    // The code is not shared again: the same listing becomes playable once the guest's own
    // settings name its version.
    const_cast<SkuSettings&>(*guest.context.sku.Instance()).settings.coop.compatibleVersions = {"1.1"};
    EXPECT_TRUE(canBePlayed(newer));

    EXPECT_EQ(LookUp(ShareAs("soon")).result, ChallengeResult::failed);
    for (const char* code : {"AAAAAAA", "../../x"}) {
        EXPECT_EQ(LookUp(code).result, ChallengeResult::failed) << code;
        EXPECT_EQ(Load(code).result, ChallengeResult::failed) << code;
    }

    // The code was shared while the host still ran, so noConnection can come only from the lost
    // host and must be told apart from the failed of a wrong code.
    host.Stop();
    EXPECT_EQ(LookUp(newer).result, ChallengeResult::noConnection);
    EXPECT_EQ(Load(newer).result, ChallengeResult::noConnection);
    EXPECT_EQ(loop.Await(ShareChallenge(&maker.context, dcm)).result, ChallengeResult::noConnection);
}

}  // namespace
}  // namespace player
