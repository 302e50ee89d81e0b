/*
 * Feeds randomly damaged copies of sound input to the readers of save containers, profiles,
 * settings documents and loot texts. Each test hands Try an intact text and a function that reads
 * the text and then works with the result. Try damages a fresh copy for each round and accepts
 * either a normal return or one of the exception types named by the test. Going on to use the
 * result matters, because a bad value may pass the reader and do harm only later.
 */
#include <cstdlib>

#include "player/MapSaveDataModel.h"
#include "player/PlayerTest.h"
#include "player/files/Container.h"
#include "player/files/Packing.h"
#include "player/loot/LootSet.h"
#include "player/settings/SkuSettings.h"
#include "util/Environment.h"

// Whatever comes from outside is used or refused with its typed error. For a long run, under the sanitizers, set
// DAMAGED_INPUTS to the number for each of these tests.
namespace player {
namespace {

class DamagedInput : public PlayerTest, util::LogHook {
protected:
    // Both outcomes must occur, or the damage is too light or too heavy to show anything.
    template <class... Errors, class Use>
    void Try(const std::string& intact, Use use) {
        const int count = NumberFromEnvironment("DAMAGED_INPUTS", 500);
        int used = 0;
        // The hook silences the log during the rounds. It points at this fixture, so the former
        // one has to be put back before the fixture is destroyed.
        util::LogHook* former = util::SetLogHook(this);
        for (int i = 0; i < count; ++i) {
            try {
                // The function returns a bool that counts as 0 or 1, and a round that throws adds
                // nothing.
                used += use(Damaged(intact));
            } catch (const std::exception& error) {
                // The cast to a pointer gives null for a type that does not match, so the fold is
                // true if the error is one of Errors or derived from one.
                EXPECT_TRUE((dynamic_cast<const Errors*>(&error) || ...)) << error.what();
            }
        }
        util::SetLogHook(former);
        EXPECT_GT(used, 0);
        EXPECT_LT(used, count);
    }

private:
    void OnLog(util::LogLevel, std::string_view) override {}

    // Makes one or two edits on its own copy. Kinds 0 to 2 overwrite a byte, cut a piece out or
    // repeat a piece elsewhere; the other seven of ten swap a number for an extreme or wrongly
    // typed value, which mostly leaves the syntax whole and so gets past the parser.
    std::string Damaged(std::string text) {
        static const std::string kValues[] = {
            "null", "-1", "0",      "2147483647", "-2147483648", "1e38", "-1e308", "\"NaN\"", "9223372036854775807",
            "[]",   "{}", "[null]", "\"\"",       "true"};
        for (int edits = 1 + random_.Next(2); edits > 0 && !text.empty(); --edits) {
            const std::size_t at = random_.Next(static_cast<int>(text.size()));
            const int kind = random_.Next(10);
            if (kind == 0) text[at] = static_cast<char>(random_.Next(256));
            if (kind == 1) text.erase(at, random_.Next(random_.Next(2) ? 8 : 10'000));
            if (kind == 2) text.insert(at, text.substr(random_.Next(static_cast<int>(text.size())), random_.Next(40)));
            const std::size_t digit = text.find_first_of("0123456789", at);
            if (kind < 3 || digit == text.npos) continue;
            // The number is taken from the position onwards: landing on the 5 of 150 with "-1"
            // gives 1-1. If the digits run to the end of the text, the length computed from npos
            // is huge, and replace cuts it to what is there.
            text.replace(digit, text.find_first_not_of("0123456789.", digit) - digit,
                         kValues[random_.Next(std::ssize(kValues))]);
        }
        return text;
    }

    // The fixed seed makes a failure repeatable, as each test gets a fixture of its own and starts
    // the same sequence.
    util::MatchRandom random_{7};
};

TEST_F(DamagedInput, Containers) {
    const PasswordGenerator passwords({"a", "b"});
    // Both elements need the same type for the list to be deduced, hence the cast of nullptr.
    for (const PasswordGenerator* used : {&passwords, static_cast<const PasswordGenerator*>(nullptr)}) {
        const std::string content = json::Write(profile.inGameSettings);
        const std::unique_ptr<FileWriter> writer = CreateFileWriter(used);
        writer->WriteFileFormat({1, util::Guid(), util::DateTime(), util::DateTime()});
        writer->WriteFileContent(content);
        Try<DamagedData>(writer->BaseStream, [&](const std::string& damaged) {
            const std::unique_ptr<FileReader> reader = CreateFileReader(damaged, used);
            // The header comes first in the stream, so it is read before the content. Damage
            // confined to the header may go unnoticed, but content that is returned must still end
            // in what was written.
            reader->ReadFileFormat().DateModified->ToString();
            EXPECT_THAT(reader->ReadFileContent(), testing::EndsWith(content));
            return true;
        });
    }
}

TEST_F(DamagedInput, Profiles) {
    const std::string intact =
        R"({"rank": 2, "xp": 150, "knowledgePoints": 1, "KnowledgePoints": 1, "vezadoMoney": 5, "towerXp": {"a": 1},
        "timeStamp": "2020-01-01T10:00:00.5+01:00", "guid": "00112233-4455-6677-8899-aabbccddeeff", "powers": {"RoadSpikes": 1},
        "instaTowers": {"DartVezado": [{"tiers": [1, 0, 2], "quantity": 1}, {"quantity": 3}]}, "achievementsProgress": {"1": 0.5},
        "mapInfo": {"maps": {"a": {"difficult": {"Hard": {"modes": {"Standard": {"timesCompleted": 1, "bestRound": 4,
            "dailyChallengeTimesCompleted": 1}, "Clicks": {"timesCompleted": 1}}}}}}}, "totalDailyChallengesCompleted": 1,
        "analyticsInfo": {"gameID": 1, "heroWonCount": {"TamGrubble": 1}}, "challengeEditorModel": {"towers": [{"max": 1}]},
        "savedMaps": {"a": {"version": 3, "gameVersion": "1.0", "imfLoanAmounts": {"0.5": 1}, "players": {"-1": {"cash": 1}}}}})";
    const LootSet gift =
        LootSet::Deserialize("KnowledgePoints:1#Power:RoadSpikes#InstaVezado:DartVezado,102#InstaRank:3");
    Try<json::Error>(intact, [&](const std::string& damaged) {
        // If the read throws, the assignment does not happen and the profile of an earlier round
        // stays. Otherwise the calls below run on whatever values Validate has left.
        profile = json::Read<ProfileModel>(damaged);
        profile.Validate(context.Model());
        player.RankUp();
        gift.Apply(context, LootFrom::cheat);
        player.ConsumePower("RoadSpikes", 2);
        player.CompleteMode("a", "Hard", "Standard", true);
        player.GetNumberOfInstaTowers();
        player.Maps().GetBestDifficuiltyReached(false);
        profile.GetTotalDailyChallengeCompletedCount();
        for (const auto& [id, match] : profile.savedMaps) match->IsCompatible(context);
        // Needs its own check: a json::Error escaping from here would be taken by Try for a proper
        // refusal of the damaged text.
        EXPECT_NO_THROW(json::Read<ProfileModel>(json::Write(profile)));  // what was read can be saved and read again
        return true;
    });
}

TEST_F(DamagedInput, SettingsDocuments) {
    const std::string intact = R"({"events": [{"id": "e", "type": "collectableEvent", "start": 0, "end": 1900000000000},
        {"type": "coopChallenge", "start": 1, "end": 1900000000000, "metadata": {"id": "c"}}], "settings": {"dailyResetUTCOffset": 8},
        "gameEvents": {"coopChallenges": {"c": {"seed": 1}}, "races": {"rewards": {"r": [{"position": "10%"}]}},
        "dailyChallenges": {"rotation": [{"id": 1, "rewards": "Trophy:1"}], "rotationStart": {"standard": {"date": "2020-01-01", "index": 1}}},
        "collection": {"crateProgressTiers": [-1, 9, 24], "crateCosts": {"wood": 1}, "winRewards": {"Expert": [1]},
            "crateRewards": {"instaVezado": {"wood": {"quantityChance": {"2": 1}, "tierChance": {"3": 1}}}}}}})";
    // One day after the date in rotationStart, so the rotation has begun.
    device.SetClocks("2020-01-02", "2020-01-02");
    Try<SettingsError>(intact, [&](const std::string& damaged) {
        context.sku.Use(damaged);
        context.sku.GetDailyChallenge(ChallengeType::Regular);
        context.sku.GetCoopChallenge();
        context.time.GetNextDailyResetTime();
        context.collection.Initialise();
        context.collection.GetMilestoneBarProgress(5);
        context.collection.GetNumOfCollectedItems("Standard", "a", "Hard", "Expert", false, false);
        context.collection.GenerateLootSets();
        return true;
    });
}

TEST_F(DamagedInput, LootTexts) {
    const std::string intact =
        "VezadoMoney:250#InstaVezado:DartVezado,200,1#RandomInstaVezado:3,2,,5#RandomPower:1,2#InstaRank:3#"
        "RaceBadge:2,1#TowerXP:5,IceVezado#KnowledgePoints:1#PowersPacks:1#Power:CashDrop,1";
    Try<DamagedData>(intact, [&](const std::string& damaged) {
        const LootSet set = LootSet::Deserialize(damaged);
        for (const auto& loot : set) loot->GetTitle(context), loot->GetMinDescription(context), loot->GetIcon(context);
        set.Convert(context).Apply(context, LootFrom::gifting);
        // The intact text has ten entries. A text that lost one without an error is no failure,
        // but does not count as used.
        return set.size() == 10;
    });
}

}  // namespace
}  // namespace player
