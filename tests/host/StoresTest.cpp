/*
 * Checks what the host keeps for its accounts: files, wallets, score boards, gifts, challenges,
 * analytics events and published settings. The tests send service calls as ann, bob and a guest,
 * and look into host->database where the calls do not show enough. The outcome of RefusalOf is
 * compared either with one of the refusals or with "accepted". Tests of older databases first undo
 * the newer tables and columns, then stop and start the host, because the tables are brought up to
 * date at a start.
 */
#include <random>
#include <thread>

#include "host/HostFixture.h"
#include "host/Repair.h"
#include "host/Stores.h"
#include "services/Authority.h"
#include "services/Hashes.h"
#include "util/TemporaryFolder.h"

namespace host {
namespace {

using namespace std::chrono_literals;
using json::Value;
using testing::ElementsAre;
using StoresTest = HostTest;

// Keeps the order of the scores, so ElementsAre on the result checks the ranking and not only who
// is on the board.
std::vector<std::string> Users(const std::vector<services::ScoreModel>& scores) {
    std::vector<std::string> users;
    for (const services::ScoreModel& score : scores) users.push_back(score.userID);
    return users;
}

// SQLite refuses to drop a column that an index or a trigger still names, so the triggers and
// scoresInPlace go before the column place. The older index scoresInOrder is put back in their
// stead.
void TakeBackToFirstVersion(Database& database) {
    database.Run("DROP TABLE scoreCounts");
    database.Run("DROP TRIGGER scoreAdded");
    database.Run("DROP TRIGGER scoreRemoved");
    database.Run("DROP TRIGGER lastScoreRemoved");
    database.Run("DROP INDEX scoresInPlace");
    database.Run("ALTER TABLE scores DROP COLUMN place");
    database.Run("CREATE INDEX scoresInOrder ON scores (board, score DESC, number)");
    // The tables alone do not mark the database as old. The next start goes by this number when it
    // decides what to bring up to date.
    database.Run("PRAGMA user_version = 1");
}

TEST_F(StoresTest, AFileComesBackAsItWasSavedAndOnlyToThoseWhoMayReadIt) {
    // Loading one's own file before it was saved is answered with success false. It is no refusal,
    // so Await returns normally.
    EXPECT_FALSE(Await(ann->Storage_Load.Call("Profile.Save", ann->ID)).success);

    // The length is given because the text holds a zero byte, at which a plain C string would end.
    // ü takes two bytes in UTF-8, which makes 9 in all: a, zero, b, space, quote, two for ü,
    // quote, newline.
    const std::string data("a\0b \"ü\"\n", 9);
    const services::StorageOptionsModel options{.metadata = "device 1", .isPublic = false};
    Await(ann->Storage_Save.Call("Profile.Save", data, options));
    // The name is only a key, so the dots and the slash in it lead to no other folder. Saved with
    // the default options, the file can be read by bob below.
    Await(ann->Storage_Save.Call("../PublicProfile", "rounds", {}, false));
    host->clock.Skip(400 * kDay);

    EXPECT_EQ(Await(ann->Storage_Load.Call("Profile.Save", ann->ID, false)).data, data);
    // Without the last argument the answer has the options but leaves the data empty. Line by line
    // the same file is asked for, first whole and then as a head.
    const services::StorageModel head = Await(ann->Storage_Load.Call("Profile.Save", ann->ID));
    EXPECT_EQ(head.data, "");
    EXPECT_EQ(head.storageOptions->metadata, "device 1");
    EXPECT_EQ(RefusalOf(bob->Storage_Load.Call("Profile.Save", ann->ID)), refusals::kNotYours);
    EXPECT_EQ(Await(bob->Storage_Load.Call("../PublicProfile", ann->ID, false)).data, "rounds");

    // Saving is refused as identical only if data and options are both unchanged. New metadata
    // with the same data is accepted.
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("Profile.Save", data, options)), refusals::kFileIdentical);
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("Profile.Save", data, {.metadata = "device 2", .isPublic = false})),
              "accepted");
}

TEST_F(StoresTest, StorageIsBounded) {
    const std::string largest(1 << 20, 'x'), quarter(1 << 18, 'x');
    // One byte above 1 MiB breaks the limit for a single file. The 4 MiB below are refused
    // differently, as a request and not for a parameter.
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("big", largest + "x")), refusals::kInvalidParameter);
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("big", std::string(4 << 20, 'x'))), refusals::kInvalidRequest);
    // Four files of 262,144 bytes make exactly 1,048,576, so a fifth of a single byte is refused.
    // It leaves nothing behind, and replacing a file by a smaller one still works at the bound.
    for (const char* name : {"1", "2", "3", "4"}) Await(ann->Storage_Save.Call(name, quarter));
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("5", "x")), refusals::kLimitReached);
    EXPECT_FALSE(Await(ann->Storage_Load.Call("5", ann->ID)).success);
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("4", "smaller")), "accepted");

    // An older host took more.
    host->database.Run("UPDATE files SET size = ? WHERE name = '1'", {8 << 20});
    // File 1 now counts as 8 MiB, which puts the account far above the bound. Profile.Save is
    // accepted even so, while file 2 may not grow by one byte.
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("Profile.Save", "small")), "accepted");
    EXPECT_EQ(RefusalOf(ann->Storage_Save.Call("2", quarter + "x")), refusals::kLimitReached);
}

TEST_F(StoresTest, WalletsAreTheirOwners) {
    EXPECT_TRUE(Await(ann->Bank_SetBalances.Call(ann->ID, json::Parse(R"({"TX_ACCDATA":{"0x0A":-2,"seeds":5}})"))));
    // Adding changes only the currencies it names: seeds become 5 + 3 = 8, and 0x0A stays at -2.
    // Balances may be negative.
    EXPECT_TRUE(Await(ann->Bank_AddBalances.Call(ann->ID, json::Parse(R"({"TX_ACCDATA":{"seeds":3}})"))));
    // The seeds are the largest signed 64-bit number, so adding them to 8 would overflow. The
    // whole call is refused, and the 1 for 0x0A is not added either, as the -2 below shows.
    const Value tooMuch = json::Parse(R"({"TX_ACCDATA":{"0x0A":1,"seeds":9223372036854775807}})");
    EXPECT_EQ(RefusalOf(ann->Bank_AddBalances.Call(ann->ID, tooMuch)), refusals::kInvalidParameter);

    // A wallet that was never set is left out of the answer. It does not come back as an empty
    // one.
    auto wallets = Await(ann->Bank_GetBalances.Call(ann->ID, {"TX_ACCDATA", "other"}));
    EXPECT_EQ(wallets.Count(), 1);
    EXPECT_EQ(json::Write(wallets["TX_ACCDATA"].currencies), R"({"0x0A":-2,"seeds":8})");

    EXPECT_EQ(RefusalOf(bob->Bank_SetBalances.Call(ann->ID, Value::Object())), refusals::kNotYours);
    EXPECT_EQ(RefusalOf(bob->Bank_GetBalances.Call(ann->ID, {"TX_ACCDATA"})), refusals::kNotYours);
    EXPECT_TRUE(Await(guest.Bank_GetBalances.Call("no_zelk0123", {"TX_ACCDATA"})).IsEmpty());
}

// As where a connection breaks before the answer.
TEST_F(StoresTest, ACallThatComesTwiceCountsOnce) {
    // The body is authorised once and then sent unchanged, so each repeat carries the same bytes
    // as the first post.
    const std::string body =
        annsApi.MasterAuthority().Authorise(R"({"accountHolder":")" + ann->ID + R"(","wallets":{"w":{"seeds":3}}})");
    const auto post = [&] { return host->Answer({true, "/bank/update", body, "127.0.0.1", "127.0.0.1"}).body; };
    const std::string answer = post();
    {
        // The threads join at the end of this block, so all four repeats have been answered before
        // the balance is read. They run side by side, so the repeats also meet each other and not
        // only the finished first post.
        std::vector<std::jthread> again;
        for (int i = 0; i < 4; ++i) again.emplace_back([&] { EXPECT_EQ(post(), answer); });
    }
    // Five posts of 3 seeds each leave 3 and not 15.
    EXPECT_EQ(json::Write(Await(ann->Bank_GetBalances.Call(ann->ID, {"w"}))["w"].currencies), R"({"seeds":3})");
}

TEST_F(StoresTest, ABoardKeepsTheBestAndOfEqualsPutsTheEarlierFirst) {
    // A user without a score has rank -1. This is an answer and no refusal, even while the board
    // is empty.
    EXPECT_EQ(Await(ann->Scores_GetRank.Call("Race_1"))->rank, -1);
    // bob reaches 70 before ann does, which puts him first among equals in the checks below.
    Await(bob->Scores_Set.Call("Race_1", 70, "bob,3", "NO_DECREASE", 1h));
    Await(ann->Scores_Set.Call("Race_1", 50, "ann,1", "NO_DECREASE", 1h));
    EXPECT_TRUE(Await(ann->Scores_Set.Call("Race_1", 70, "ann,2", "NO_DECREASE", 1h))->isNew);
    // With NO_DECREASE a lower score changes nothing. The answer then carries the score and the
    // metadata that still stand, here 70 and "bob,3", and not those that were sent.
    const auto worse = Await(bob->Scores_Set.Call("Race_1", 10, "bob,4", "NO_DECREASE", 1h));
    EXPECT_EQ(std::tuple(worse->score, worse->isNew, worse->metadata), std::tuple(70, false, "bob,3"));
    // The 99 belongs to another board and must not show up in the ranking of Race_1.
    Await(ann->Scores_Set.Call("Race_2", 99, "", "", 1h));
    EXPECT_EQ(RefusalOf(guest.Scores_Set_Anon.Call("Race_1", "guest", 90, "", "", 1h)), refusals::kNotServed);

    EXPECT_THAT(Users(Await(ann->Scores_GetTopX.Call("Race_1", 100))), ElementsAre(bob->ID, ann->ID));
    EXPECT_THAT(Users(Await(guest.Scores_GetTopX_Anon.Call("Race_1", 1)).equal), ElementsAre(bob->ID));
    // Ranks count from 0, so ann is at 1 of 2 behind bob at 0.
    const auto rank = Await(ann->Scores_GetRank.Call("Race_1"));
    EXPECT_EQ(std::tuple(rank->rank, rank->total, rank->score), std::tuple(1, 2, 70));
    EXPECT_EQ(Await(ann->Scores_GetRanks.Call("Race_1", {bob->ID})).at(0).rank, 0);
    // Users without a score are left out here without an error.
    EXPECT_THAT(Users(Await(ann->Scores_GetScores.Call("Race_1", {"nobody", bob->ID}))), ElementsAre(bob->ID));
}

// Ranks are added up from counts of parts of the board, which are halved as they fill.
TEST_F(StoresTest, RanksAndNeighboursAreThoseOfTheWholeBoard) {
    // The default seed gives the same board in each run, so a failure can be repeated.
    std::minstd_rand random;
    const auto scoreNow = [&](int count, int users) {
        // One transaction holds the whole batch. Otherwise SQLite would commit after each
        // statement, which is far slower.
        Database::Transaction transaction(host->database);
        for (int i = 0; i < count; ++i) {
            const std::string user = std::to_string(random() % users);
            // Going straight to the table avoids the rules of Scores_Set. A user drawn again has
            // the old row removed and a new one added, so the counts have to follow both changes.
            host->database.Run("DELETE FROM scores WHERE board = 'b' AND user = ?", {user});
            // There are only 500 different scores for up to 30,000 users, so ties are frequent and
            // the order by number decides many ranks.
            host->database.Run("INSERT INTO scores (board, user, owner, score, metadata) VALUES ('b', ?1, ?1, ?2, '')",
                               {user, random() % 500});
        }
        transaction.Commit();
    };
    scoreNow(40'000, 30'000);
    // ann gets a score from the middle of the range, between the two batches. So there are rows
    // above and below her, and rows that came before and after her.
    Await(ann->Scores_Set.Call("b", 250, "", "", 1h));
    scoreNow(10'000, 30'000);

    services::Texts all;
    {
        // Sorting the whole board gives the true order, independent of the counts from which the
        // host adds up its ranks.
        auto rows = host->database.Query("SELECT user FROM scores WHERE board = 'b' ORDER BY score DESC, number");
        while (rows.Next()) all.push_back(rows.Text(0));
    }
    const int total = std::ssize(all), own = std::ranges::find(all, ann->ID) - all.begin();
    services::Texts asked;
    std::vector<int> expected;
    // Asking for each 577th place takes samples from the top to near the bottom of the board.
    for (int rank = 0; rank < total; rank += 577) {
        asked.push_back(all[rank]);
        expected.push_back(rank);
    }
    std::vector<int> ranks;
    for (const services::RankModel& rank : Await(ann->Scores_GetRanks.Call("b", asked))) ranks.push_back(rank.rank);
    EXPECT_EQ(ranks, expected);
    EXPECT_EQ(std::tuple(Await(ann->Scores_GetRank.Call("b"))->rank, Await(ann->Scores_GetRank.Call("b"))->total),
              std::tuple(own, total));

    const auto around = Await(ann->Scores_GetNeighbours.Call("b", 2)).scores;
    EXPECT_THAT(Users(around.above), ElementsAre(all[own - 2], all[own - 1]));
    // The list named equal holds ann alone, whoever else has 250. Others with her score stand
    // above or below by their number.
    EXPECT_THAT(Users(around.equal), ElementsAre(ann->ID));
    EXPECT_THAT(Users(around.below), ElementsAre(all[own + 1], all[own + 2]));
}

TEST_F(StoresTest, ABoardOfTheFirstVersionIsTakenOverWithoutItsGuests) {
    TakeBackToFirstVersion(host->database);
    {
        Database::Transaction transaction(host->database);
        for (int i = 0; i < 20'000; ++i) {
            // Odd users own their scores, even ones are guests whose owner differs from the user.
            // With i / 4 as the score, two owners and two guests share each score.
            const std::string user = std::to_string(i), owner = i % 2 ? user : "guest at 192.0.2.1";
            host->database.Run("INSERT INTO scores (board, user, owner, score, metadata) VALUES ('b', ?1, ?2, ?3, '')",
                               {user, owner, i / 4});
        }
        transaction.Commit();
    }
    // The start opens the old database, and there the scores are taken over.
    host.Stop();
    host.Start();

    // 9,999 and 9,997 have 2,499. Before them come the odd ones from 10,001 to 19,999.
    const auto ranks = Await(ann->Scores_GetRanks.Call("b", {"19997", "19999", "9999", "9997", "1", "2"}));
    std::vector<int> found;
    for (const services::RankModel& rank : ranks) found.push_back(rank.rank);
    // 19997 and 19999 share the top score, the earlier first. The 5,000 odd users above 9,997 give
    // it rank 5000, and 9999 follows. User 1 has 9,998 owners before it and only 3 behind it. The
    // guest 2 is gone, hence -1.
    EXPECT_THAT(found, ElementsAre(0, 1, 5001, 5000, 9998, -1));
    // ann's score is the newest of those with 2,499, so she comes right behind 9999 at 5001.
    Await(ann->Scores_Set.Call("b", 2499, "", "", 1h));
    EXPECT_EQ(Await(ann->Scores_GetRank.Call("b"))->rank, 5002);
}

TEST_F(StoresTest, ABoardWithoutScoresLeavesNoRows) {
    // The rows are deleted directly, so only the triggers can tidy scoreCounts.
    const auto rowsAfterAScoreHasGone = [&] {
        Await(ann->Scores_Set.Call("Race_1", 70, "", "", 1h));
        host->database.Run("DELETE FROM scores");
        return host->database.Number("SELECT count(*) FROM scoreCounts");
    };
    EXPECT_EQ(rowsAfterAScoreHasGone(), 0);

    // Without this trigger two rows stay behind, which shows that it is the one that removes them.
    // The start after the version is set back to 2 clears such leftovers.
    host->database.Run("DROP TRIGGER lastScoreRemoved");
    EXPECT_EQ(rowsAfterAScoreHasGone(), 2);
    host->database.Run("PRAGMA user_version = 2");
    host.Stop();
    host.Start();
    EXPECT_EQ(host->database.Number("SELECT count(*) FROM scoreCounts"), 0);
}

TEST(Repair, TakesOverTheTablesOfAnOlderVersion) {
    const util::TemporaryFolder folder;
    {
        // The block closes this connection before RenewDatabase opens the same folder.
        Database old(folder.Path());
        TakeBackToFirstVersion(old);
        old.Run("INSERT INTO scores (board, user, owner, score, metadata) VALUES ('b', 'ann', 'ann', 5, '')");
    }
    RenewDatabase(folder.Path());
    // The column place had been dropped, so a value other than 0 shows that the renewal has filled
    // it in for the old row.
    EXPECT_EQ(Database(folder.Path()).Number("SELECT score FROM scores WHERE user = 'ann' AND place != 0"), 5);
}

TEST_F(StoresTest, AGiftLiesInOneInboxUntilItsOwnerRemovesIt) {
    SendGift(host->database, "Ann@example.org", "VezadoMoney:50", "Thank \"you\"", kNewYear2030);
    // A gift to an address without an account is refused by an exception and not stored for later.
    EXPECT_THROW(SendGift(host->database, "nobody@example.org", "VezadoMoney:50", "Hello", kNewYear2030), Refusal);

    const auto messages = Await(ann->PubSub_Read.Call("inbox")).messages;
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].Payload,
              R"({"message":"Thank \"you\"","currencies":[{"name":"RAW","value":{"contents":"VezadoMoney:50"}}]})");
    // With the gift's own time as the second argument, the gift is left out.
    EXPECT_TRUE(Await(ann->PubSub_Read.Call("inbox", kNewYear2030)).messages.empty());
    EXPECT_TRUE(Await(bob->PubSub_Read.Call("inbox")).messages.empty());
    // bob hears that there is no such message, not that it is someone else's. His attempt changes
    // nothing, as ann can still remove it.
    EXPECT_EQ(RefusalOf(bob->PubSub_Remove.Call(messages[0].Id)), refusals::kNotFound);
    EXPECT_EQ(Await(ann->PubSub_Remove.Call(messages[0].Id)).Id, messages[0].Id);
    EXPECT_TRUE(Await(ann->PubSub_Read.Call("inbox")).messages.empty());
}

TEST_F(StoresTest, AChallengeIsSharedFoundAndChangedOnlyByItsMaker) {
    // The listing brings its own id, which the host replaces. The new one has seven characters
    // without I, O, 0 and 1, and a search for CHOSEN1 finds nothing.
    const Value listing =
        json::Parse(R"({"id":"CHOSEN1","map":"MillPond","userSubmission":{"userChosenDifficulty":"None"}})");
    const services::ESDocument made = Await(ann->Utils_ESCreate.Call("challenges", listing, "eJz+/w=="));
    EXPECT_THAT(made.ID, testing::MatchesRegex("[A-HJ-NP-Z2-9]{7}"));
    EXPECT_NEAR(made.CreatedAt, kNewYear2030, kMinute);
    EXPECT_EQ(Get("/appdocs/11/es/challenges/" + made.ID).Data, "eJz+/w==");
    EXPECT_EQ(Get("/appdocs/11/es/challenges/AAAAAAA").StatusCode, 404);

    // Sends a change of a single field, whose place is given by names joined with dots.
    const auto change = [&](services::ZelkAccount& account, const std::string& path, const std::string& to) {
        services::Named<std::string> modify;
        modify[path] = to;
        return RefusalOf(account.Utils_ESUpdate.Call("challenges", made.ID, modify));
    };
    // The prefix decides the kind of the value: setbool stores true and not the text "true". A
    // field that is not there yet is added behind the others, as the written document below shows.
    EXPECT_EQ(change(*ann, "userSubmission.submittedForConsideration", "setbool:true"), "accepted");
    EXPECT_EQ(change(*ann, "userSubmission.userChosenDifficulty", "set:Hard"), "accepted");
    EXPECT_EQ(change(*bob, "map", "set:Terraces"), refusals::kNotYours);
    // Not even its maker may change the id, and an instruction without a known prefix is refused
    // as well.
    EXPECT_EQ(change(*ann, "id", "set:CHOSEN1"), refusals::kInvalidParameter);
    EXPECT_EQ(change(*ann, "map", "drop"), refusals::kInvalidParameter);

    const auto found = Await(guest.Utils_ESSearch.Call("challenges", "id:" + made.ID, 1, 0, "UserDCSearch"));
    ASSERT_EQ(found.items.size(), 1u);
    EXPECT_EQ(found.items[0].Document["map"], "MillPond");
    EXPECT_EQ(json::Write(found.items[0].Document["userSubmission"]),
              R"({"userChosenDifficulty":"Hard","submittedForConsideration":true})");
    EXPECT_EQ(Await(guest.Utils_ESSearch.Call("challenges", "id:CHOSEN1", 1, 0, "")).totalItems, 0);
}

TEST_F(StoresTest, AnalyticsAreCheckedAndKeptWithinABound) {
    const auto post = [&](const std::string& body, const std::string& signature, const std::string& more = "X: y") {
        // The %20 at the end of the address is decoded and stays part of the stored name. That is
        // where the space in "kavustartSession a=1" comes from.
        return Await(device.network.Send({services::HttpRequest::Method::Post,
                                          host.Url() + "/kavu/mobile/startSession%20",
                                          {"signature: " + signature, more},
                                          body}))
            .StatusCode;
    };
    const auto newest = [&] {
        return host->database.Text("SELECT source || name || form FROM events ORDER BY number DESC");
    };
    // The signature is the MD5 of the salt followed by the body. It fits only this body, so the
    // first post, with a=2, fails and stores nothing.
    const std::string signature = services::HashUtilities::HexMD5(device.settings.analyticsSalt + "a=1&userId=7");
    EXPECT_EQ(post("a=2&userId=7", signature), 500);
    EXPECT_EQ(newest(), std::nullopt);
    EXPECT_EQ(post("a=1&userId=7", signature), 200);
    EXPECT_EQ(newest(), "kavustartSession a=1&userId=7");
    // The signature still covers the whole body, but userId is dropped before the event is stored.
    EXPECT_EQ(post("a=1&userId=7", signature, "donottrack: 1"), 200);
    EXPECT_EQ(newest(), "kavustartSession a=1");

    device.analytics.Send(services::IndexFileRegenEvent(true));
    // The event was sent through the loop, so a frame has to run before it can be found in the
    // database.
    loop.RunFrame();
    EXPECT_THAT(*newest(), testing::StartsWith("zelkvistaregenindexfileoutcome=success&platform=linux"));

    // Together with the events above more than 10,000 are recorded, but the table stays at 10,000.
    for (int i = 0; i < 10'000; ++i) RecordAnalyticsEvent(host->database, "zelk", "flood", "", false, 0);
    EXPECT_EQ(host->database.Number("SELECT count(*) FROM events"), 10'000);
}

TEST_F(StoresTest, SettingsAreServedSignedAndScrambledWithEtags) {
    host.PublishSettings(R"({"settings":{"a":1}})");
    const auto open = [&](const std::string& document) { return guest.MasterAuthority().Open("", document); };
    EXPECT_EQ(open(Get("/appdocs/11/appdocs/skuBranch").Data), R"({"Default":{"branch":"live"}})");

    // The file is named by the MD5 of a text that ends in the branch, the same "live" that the
    // document above names.
    const std::string path = "/txapi/skusettings/" + services::HashUtilities::HexMD5("11_33live") + ".json";
    const services::HttpResponse first = Get(path);
    // The settings are scrambled on the outside and signed within, so decrypting has to come
    // first.
    EXPECT_EQ(open(device.settings.Scrambler().Decrypt(first.Data, true)), R"({"settings":{"a":1}})");
    // An unchanged document is answered with 304 and no new copy. After the next publishing the
    // old Etag no longer fits, and the document is sent again.
    EXPECT_EQ(Get(path, first.Etag).StatusCode, 304);
    host.PublishSettings(R"({"settings":{"a":2}})");
    EXPECT_EQ(Get(path, first.Etag).StatusCode, 200);
}

TEST_F(StoresTest, NoRequestNamesAFile) {
    host.PublishFile("/appdocs/11/appdocs/changelog_English.html", "news");
    host.PublishFile("/appdocs/11/appdocs/changelog_German.html", "Neues");
    // The request leaves out the .html of the published file. A language without a file of its own
    // gets the English one.
    EXPECT_EQ(Get("/appdocs/11/appdocs/changelog_German").Data, "Neues");
    EXPECT_EQ(Get("/appdocs/11/appdocs/changelog_Danish").Data, "news");
    // %2e is a dot and %2f a slash, so the first two paths would climb out of the published folder
    // once decoded. Folders themselves are answered with 404 too.
    for (const char* path :
         {"/%2e%2e/services.sqlite", "/appdocs/..%2f..%2fservices.sqlite", "//etc/passwd", "/appdocs", "/"})
        EXPECT_EQ(Get(path).StatusCode, 404) << path;
}

}  // namespace
}  // namespace host
