/*
 * Runs two devices, a real host and a support account on one loop with a virtual clock, and checks
 * which copy of a profile wins when the files and the cloud differ. A test saves an amount of
 * money on one side, syncs, restarts or damages something, and then reads the amount that is left
 * on either side. The fixture stands in for the screen: it notes each conflict shown and lets the
 * test choose the local or the remote copy. Saves are local until a login, a sync or a backup
 * sends them, so the order of these calls is the story that a test tells.
 */
#include <filesystem>

#include "host/Database.h"
#include "player/PlayerTest.h"
#include "player/files/File.h"
#include "player/files/Packing.h"
#include "services/accounts/AccountController.h"
#include "util/Constants.h"

namespace player {
namespace {

using async::Task;
using util::Guid;

// Two devices and the real host. A profile is told from another by its money.
class Cloud : public LoopTest {
protected:
    // Writes to the device's own files; the cloud learns of it later. Rank 4 and the finished
    // tutorial make the game one that its owner would be asked about, whereas rank 3 is passed
    // over without a question in a test below.
    static void SaveMoney(KavuPlayer& player, double money) {
        player.Profile().SetHasCompletedTutorial(true);
        player.Profile().rank = 4;  // nobody is asked about less
        player.Profile().vezadoMoney = money;
        player.Save();
    }
    Task<> LogIn(KavuPlayer& player) {
        return player.ZelkAccountController->LogPlayerIn(host::NewSession(api, kEmail));
    }
    // The money is saved before the login, so the login has a game to upload and the cloud starts
    // out with the same amount as the device.
    KavuPlayer& StartWithAccount(TestDevice& device, double money) {
        KavuPlayer& player = device.Start();
        SaveMoney(player, money);
        loop.Await(LogIn(player));
        return player;
    }
    static PlayerService::Token Token(const char* email = kEmail) { return host::Token(email); }

    // As support's tools see and change it.
    services::StorageModel CloudFile() {
        // Read through support's own session on the same account, so looking does not depend on
        // the state of a device.
        return loop.Await(support->Storage_Load.Call("Profile.Save", support->ID, false));
    }
    // The metadata says who sent the copy: another device by its id, or support by the admin id.
    // That decides how a device treats it.
    void PutInCloud(const std::string& body, const std::string& metadata) {
        loop.Await(support->Storage_Save.Call("Profile.Save", body, {.metadata = metadata}));
    }
    // Packs the profile as a device would, encrypted and in base64. The year gives its age: the
    // loop starts in 2020, so 2021 is later than what the devices save and 2019 is earlier.
    std::string BodyWith(double money, int year = 2021) {
        const std::string json =
            fmt::format(R"({{"vezadoMoney":{},"rank":4,"HasCompletedTutorial":true,"timeStamp":"{}-01-01T00:00:00Z"}})",
                        money, year);
        return services::ToBase64(StoredContentOf(json, PlayerSavePasswordGenerator(host.Settings()).get()));
    }
    double CloudMoney() {
        const auto passwords = PlayerSavePasswordGenerator(host.Settings());
        const std::string stored = services::FromBase64(CloudFile().data).value();
        // Takes the reverse way of BodyWith. A body that is not base64 makes the value() above
        // throw, so this suits readable copies only.
        return json::Parse(CreateFileReader(stored, passwords.get())->ReadFileContent())["vezadoMoney"].AsDouble();
    }

    // Stands for the screen.
    void AskAboutConflicts(PlayerService& service) {
        // The hook belongs to one service. A restart or a load makes a new service, so this has to
        // be called again after each of them.
        service.GetDataConflictResolver = [this] {
            const auto made = std::make_shared<DataConflictResolverImplementation>();
            made->NewConflictEvent.Add([this](const DataConflictException& shown) { conflict = shown; });
            // Held weakly, so the test does not keep the resolver alive and can see that it is
            // gone after the choice.
            resolver = *made;
            return Task<std::shared_ptr<DataConflictResolver>>::Resolved(made);
        };
    }
    bool ConflictComes(double withinSeconds = 30) {
        // Clears what an earlier conflict left, so only one that is shown from now on counts. The
        // seconds are those of the virtual clock.
        conflict.reset();
        return loop.RunUntil([this] { return conflict.has_value(); }, withinSeconds);
    }

    // Replaces all that the first has by a copy of what the other has.
    static void CopyHome(TestDevice& to, const std::string& from) {
        // The service goes first because it works on these very files and must not write into the
        // folder while it is exchanged.
        to.service = nullptr;
        std::filesystem::remove_all(to.home.PathOf("zelk"));
        std::filesystem::copy(from + "/zelk", to.home.PathOf("zelk"), std::filesystem::copy_options::recursive);
    }
    // The money that a start ends with. One that has to ask takes what `answer` says; the others must not ask.
    double MoneyAfterStart(TestDevice& device, std::optional<bool> takesRemote = {}) {
        // A value in takesRemote means that a question must come, and also what to answer; without
        // a value a question is a failure. The wait ends as soon as either the question or the
        // loaded player is there, since a load that asks stays pending until the answer.
        PlayerService& service = device.Restart();
        AskAboutConflicts(service);
        const PlayerService::Loaded loaded = service.Load();
        conflict.reset();
        loop.RunUntil([&] { return conflict || !loaded.IsPending(); }, 30);
        EXPECT_EQ(conflict.has_value(), takesRemote.has_value());
        // A question that nobody expected is answered with the local copy, so the load can still
        // end and the test goes on to report.
        if (conflict && takesRemote.value_or(false)) resolver->UseRemote();
        else if (conflict) resolver->UseLocal();
        return loop.Await(loaded)->Profile().vezadoMoney;
    }

    static std::string PathOf(TestDevice& device, std::string_view name) {
        // The list is sorted, so the first match is the same on each run. Without a match the
        // empty result tells that there is no such file.
        for (const std::string& file : FilesBelow(device.home.Path())) {
            if (disk::NameOf(file) == name) return device.home.PathOf(file);
        }
        return {};
    }

    static constexpr char kEmail[] = "ann@example.org";
    const std::string strangersId = R"({"deviceID":"11111111-2222-3333-4444-555555555555"})";
    // Declared before all that takes its settings: members are built in this order and taken down
    // in reverse, so the host outlives the devices.
    host::TestHost host;
    services::Context office{host.Settings()};
    services::Api api{office};
    // A third party beside the two devices, with a context and a session of its own on the account
    // under test.
    const std::shared_ptr<services::ZelkAccount> support = host::LogIn(api, kEmail);
    TestDevice desk{host.Settings()}, laptop{host.Settings()};
    async::Weak<DataConflictResolverImplementation> resolver;
    std::optional<DataConflictException> conflict;
};

TEST(SyncDecision, EveryRow) {
    const Guid mine = Guid::New(), other = Guid::New(), admin = Guid::New();
    using enum SyncResult;
    // The ids tell who wrote each copy, and none means that there is no copy. The last two columns
    // are the decisions for a local game without and with changes. A copy by another device that
    // is already known is left alone or overwritten; one from support is taken in both cases.
    const struct {
        std::optional<Guid> local, remote;
        SyncResult unchanged, changed;
    } rows[] = {
        {{}, {}, NOTHING, NOTHING},        {mine, mine, NOTHING, UPLOAD},  {{}, other, DOWNLOAD, DOWNLOAD},
        {mine, admin, DOWNLOAD, DOWNLOAD}, {mine, other, NOTHING, UPLOAD}, {mine, {}, UPLOAD, UPLOAD},
    };
    for (const auto& row : rows) {
        EXPECT_EQ(Player::Decide(row.local, row.remote, admin, false, CloudCopy::Known), row.unchanged);
        EXPECT_EQ(Player::Decide(row.local, row.remote, admin, true, CloudCopy::Known), row.changed);
    }
    // The state of the cloud copy outweighs the ids: the row with equal ids would upload here. A
    // copy that has diverged asks even when nothing has changed locally.
    EXPECT_EQ(Player::Decide(mine, mine, admin, true, CloudCopy::Ahead), DOWNLOAD);
    EXPECT_EQ(Player::Decide(mine, mine, admin, false, CloudCopy::Diverged), CONFLICT);
    // Only a missing first tag against a filled second one is a conflict. A missing second tag is
    // none, and neither are equal tags.
    EXPECT_TRUE(Player::checkForEtagConflict("", "a"));
    EXPECT_FALSE(Player::checkForEtagConflict("a", "") || Player::checkForEtagConflict("a", "a"));
}

TEST_F(Cloud, AGuestPlaysAloneAndHisProfileFollowsHimIntoAnAccount) {
    KavuPlayer& player = desk.Start();
    int uploads = 0, syncs = 0;
    Text merged;
    player.SavingDataEvent.Add([&] { ++uploads; });
    // Counts first and then throws, so the sync has to finish in spite of a listener that fails.
    player.SyncDoneEvent.Add([&] { ++syncs, throw std::runtime_error("a listener's mistake"); });
    desk.context.events.accountMerged.Add([&](Text id) { merged = id; });
    SaveMoney(player, 1);
    // A guest has nothing to sync with, so both calls are done at once and no sync is reported.
    EXPECT_TRUE(player.Sync().IsResolved() && player.CheckPlaySession().IsResolved());
    EXPECT_EQ(syncs, 0);

    loop.Await(LogIn(player));
    EXPECT_EQ(merged, support->ID);
    EXPECT_EQ(CloudMoney(), 1);
    EXPECT_FALSE(CloudFile().storageOptions->isPublic);
    const Task<> sync = player.Sync();
    // A second call while a sync is running joins it instead of starting another.
    EXPECT_EQ(player.Sync(), sync);
    loop.Await(sync);
    // One upload from the login, none from the sync, as nothing had changed in between. The two
    // syncs are the login's and this one.
    EXPECT_EQ(uploads, 1);
    EXPECT_EQ(syncs, 2);
    EXPECT_EQ(player.LastSyncTime.kind, util::DateTime::Kind::Local);

    // A save during an upload is sent by the next one.
    SaveMoney(player, 2);
    const Task<> overtaken = player.Sync();
    // Stops the loop at the moment the upload begins, so the save of 3 falls into it. What is
    // under way still carries 2.
    loop.RunUntil([&] { return uploads == 2; });
    SaveMoney(player, 3);
    loop.Await(overtaken);
    EXPECT_EQ(CloudMoney(), 2);
    loop.Await(player.Sync());
    EXPECT_EQ(CloudMoney(), 3);

    // And one that the game ended on, by the next start that reaches the host.
    SaveMoney(player, 4);
    host.Stop();
    KavuPlayer& again = desk.Start();
    // The name comes from the files, for the host is down at this point.
    EXPECT_EQ(again.DisplayName(), "ann");
    host.Start();
    loop.Await(again.Sync());
    EXPECT_EQ(CloudMoney(), 4);
}

// The times fit a check every 30 seconds. Those at 30 and 60 fail without a network, which gives
// two errors; those at 90, 120, 150 and 180 succeed. The sixth, at 180, also syncs: after 65 + 110
// = 175 seconds the cloud still has 1, and ten seconds later it has 2.
TEST_F(Cloud, EverySixthCheckSyncsAndFailuresDoNotStopTheTimer) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    int checks = 0, errors = 0;
    player.CheckPlaySessionDoneEvent.Add([&] { ++checks; });
    player.ErrorEvent.Add([&](const std::exception_ptr&) { ++errors; });
    SaveMoney(player, 2);
    desk.online.network.isOffline = true;
    loop.RunFor(65);
    desk.online.network.isOffline = false;
    loop.RunFor(110);
    EXPECT_EQ(CloudMoney(), 1);
    loop.RunFor(10);
    EXPECT_EQ(CloudMoney(), 2);
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(checks, 4);
}

TEST_F(Cloud, TwoDevicesThatBothPlayEndInAConflictThatEitherSideCanWin) {
    KavuPlayer& atDesk = StartWithAccount(desk, 1);
    AskAboutConflicts(*desk.service);
    std::string diary;
    // The connection is kept in a variable so that it lasts for the whole test. The diary is
    // searched below for the ids of both sessions, which must not be in it.
    const auto reading = desk.service->Logger().ConnectTraceEvent([&](const std::string& line) { diary += line; });

    KavuPlayer& onLaptop = laptop.Load(Token());  // a device without a file takes the cloud's unasked
    EXPECT_EQ(onLaptop.Profile().vezadoMoney, 1);
    AskAboutConflicts(*laptop.service);
    SaveMoney(onLaptop, 2);
    loop.Await(onLaptop.Sync());

    // The desk finds its play session taken.
    SaveMoney(atDesk, 1);
    int restarts = 0;
    desk.service->NeedToReloadAfterNewData = true;
    desk.service->ReloadNeededEvent.Add([&] { ++restarts; });
    // Slightly more than the 30 seconds between two checks, so the periodic check alone has to
    // find the conflict. Nobody calls Sync on the desk.
    ASSERT_TRUE(ConflictComes(35));
    EXPECT_EQ(conflict->LocalData->vezadoMoney, 1);
    EXPECT_EQ(conflict->RemoteData->vezadoMoney, 2);
    double announced = 0;
    resolver->NewDataEvent.Add([&](const auto& profile) { announced = profile->vezadoMoney; });
    resolver->UseRemote();
    // Only the first choice counts. If this one had any effect, the desk would keep its 1 instead
    // of taking the 2.
    resolver->UseLocal();
    EXPECT_TRUE(loop.RunUntil([&] { return restarts == 1; }));
    EXPECT_EQ(atDesk.Profile().vezadoMoney, 2);
    EXPECT_EQ(announced, 2);
    EXPECT_FALSE(resolver);
    EXPECT_THAT(diary, testing::HasSubstr("play session conflict"));
    EXPECT_EQ(diary.find(atDesk.ZelkAccount->SessionID), std::string::npos);
    EXPECT_EQ(diary.find(onLaptop.ZelkAccount->SessionID), std::string::npos);

    SaveMoney(atDesk, 4);
    loop.Await(atDesk.BackUp());
    SaveMoney(onLaptop, 3);
    const Task<> sync = onLaptop.Sync();
    // The desk has sent 4 since the laptop last looked, and the laptop has a 3 of its own. Keeping
    // the local copy overwrites the cloud.
    ASSERT_TRUE(ConflictComes());
    resolver->UseLocal();
    loop.Await(sync);
    EXPECT_EQ(CloudMoney(), 3);

    // At the start the load waits for the choice, and no restart follows.
    desk.online.network.isOffline = true;
    SaveMoney(desk.Load(), 5);
    desk.online.network.isOffline = false;
    // The desk saved 5 without a network while the cloud had 3. This start must ask, and the load
    // below must find the matter settled.
    EXPECT_EQ(MoneyAfterStart(desk, true), 3);
    EXPECT_EQ(restarts, 1);
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 3);
}

TEST_F(Cloud, AnOldHomeThatIsPutBackCatchesUpOrAsks) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    util::TemporaryFolder lastWeek;
    std::filesystem::copy(desk.home.Path(), lastWeek.Path(), std::filesystem::copy_options::recursive);
    // Moves the virtual clock on, so the second save is later than the one in the copied home.
    loop.RunFor(1);
    SaveMoney(player, 2);
    loop.Await(player.BackUp());

    CopyHome(desk, lastWeek.Path());
    // The old home has nothing of its own beyond what the cloud once had, so it takes the 2
    // unasked. The second start shows that this stays so.
    EXPECT_EQ(MoneyAfterStart(desk), 2);
    EXPECT_EQ(MoneyAfterStart(desk), 2);

    // Played on without the host, it has something of its own, however often it was saved.
    for (const bool takesRemote : {true, false}) {
        CopyHome(desk, lastWeek.Path());
        desk.online.network.isOffline = true;
        KavuPlayer& offline = desk.Start();
        // Nine saves are as good as one: what counts is that there is a change the cloud has not
        // seen, not how many.
        for (int i = 0; i < 9; ++i) SaveMoney(offline, 3);
        desk.online.network.isOffline = false;
        EXPECT_EQ(MoneyAfterStart(desk, takesRemote), takesRemote ? 2 : 3);
        EXPECT_EQ(CloudMoney(), takesRemote ? 2 : 3);
        EXPECT_EQ(MoneyAfterStart(desk), takesRemote ? 2 : 3);
    }
}

// Older versions noted nothing of the cloud.
TEST_F(Cloud, AnOldHomeWithoutNotesAsksBeforeItReplacesALaterCopy) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    util::TemporaryFolder lastWeek, today;
    // Copies the home and takes out the notes on the cloud. The list of files is complete before
    // the first one is removed, so nothing is deleted under a running walk.
    const auto keep = [&](const util::TemporaryFolder& copy) {
        std::filesystem::copy(desk.home.Path(), copy.Path(), std::filesystem::copy_options::recursive);
        for (const std::string& file : FilesBelow(copy.Path())) {
            if (disk::NameOf(file) == "cloud") std::filesystem::remove(copy.PathOf(file));
        }
    };
    keep(lastWeek);
    loop.RunFor(1);
    SaveMoney(player, 2);
    loop.Await(player.BackUp());
    keep(today);

    for (const bool takesRemote : {true, false}) {
        CopyHome(desk, today.Path());
        MoneyAfterStart(desk);  // the cloud has its copy again
        CopyHome(desk, lastWeek.Path());
        // Without notes the device cannot tell whether its 1 is merely old or was played on apart
        // from the cloud, so it has to ask. Either answer holds at the next start.
        EXPECT_EQ(MoneyAfterStart(desk, takesRemote), takesRemote ? 2 : 1);
        EXPECT_EQ(MoneyAfterStart(desk), takesRemote ? 2 : 1);
    }
}

TEST_F(Cloud, WhoGoesOnAtAnotherMachineIsNotAsked) {
    StartWithAccount(desk, 1);
    double money = 1;
    // The laptop first knows the game only by its account, then as a file-by-file copy of the
    // desk. Neither way may lead to a question.
    for (const bool isCopyOfTheFirst : {false, true}) {
        if (isCopyOfTheFirst) CopyHome(laptop, desk.home.Path());
        else laptop.Load(Token());
        // The players take turns. In the first round the laptop finds 1 and leaves 2, the desk
        // finds 2 and leaves 3, and the laptop finds 3 and leaves 4; the second round goes on from
        // there.
        for (TestDevice* device : {&laptop, &desk, &laptop}) {
            EXPECT_EQ(MoneyAfterStart(*device), money);
            // Each save has to be later than the one before it, and the virtual clock moves only
            // while the loop runs.
            loop.RunFor(1);
            SaveMoney(*device->service->Player(), ++money);
            loop.Await(device->service->Player()->BackUp());
            device->service = nullptr;
        }
    }
    // Nobody's game is exchanged while he plays.
    MoneyAfterStart(desk);
    KavuPlayer& onLaptop = laptop.Load();
    SaveMoney(onLaptop, 9);
    loop.Await(onLaptop.BackUp());
    // The desk has been running since its last start and has changed nothing. At a start the newer
    // copy would come unasked, but in a running game the player has to agree.
    const Task<> sync = desk.service->Player()->Sync();
    ASSERT_TRUE(ConflictComes());
    resolver->UseRemote();
    loop.Await(sync);
    EXPECT_EQ(desk.context.Profile().vezadoMoney, 9);

    // Nor is he asked when a new password has ended his session.
    SaveMoney(onLaptop, 10);
    loop.Await(onLaptop.BackUp());
    host->database.Run("DELETE FROM sessions", {});
    // Its session is gone from the host, so the desk loads as a guest with the game it had before.
    // The login recognises that game as the account's own.
    KavuPlayer& guest = desk.Load();
    loop.Await(LogIn(guest));
    EXPECT_EQ(guest.Profile().vezadoMoney, 10);
}

TEST_F(Cloud, AGameWithLessExperienceIsNeverTakenUnasked) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    player.Profile().xp = 10;
    SaveMoney(player, 2);
    loop.Await(player.BackUp());
    // The copy in the cloud has more money but no experience, and the local one has 10. Neither
    // the unknown device nor support gets it in without a question.
    for (const std::string& sender : {strangersId, "restored by " + host.Settings().ADMIN_GUID}) {
        PutInCloud(BodyWith(50), sender);
        EXPECT_EQ(MoneyAfterStart(desk, false), 2);
    }
}

TEST_F(Cloud, WhatTheGameEndedOnIsKnownAgain) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    const std::string before = CloudFile().etag;
    SaveMoney(player, 2);
    bool isSending = false;
    player.SavingDataEvent.Add([&] { isSending = true; });
    const Task<> sync = player.Sync();
    ASSERT_TRUE(loop.RunUntil([&] { return isSending; }));
    // Waits for the new tag in the host's database, so the upload has arrived there while the
    // device may not have heard of it yet.
    loop.RunUntil([&] { return host->database.Text("SELECT etag FROM files", {}) != before; });
    // Whether the answer is still on its way depends on timing, so the test goes by what it finds:
    // the last amount is 3 if the sync was pending and 2 if not.
    if (sync.IsPending()) SaveMoney(player, 3);  // the answer never comes
    const double last = player.Profile().vezadoMoney;
    desk.service = nullptr;
    // The cloud's tag may be one that the device never got confirmed. It must recognise its own
    // upload by other means and not ask.
    EXPECT_EQ(MoneyAfterStart(desk), last);
    EXPECT_EQ(CloudMoney(), last);

    // A host that was set back has an older copy, which nobody gets unasked.
    PutInCloud(BodyWith(0.5, 2019), *CloudFile().storageOptions->metadata);
    // This copy bears the device's own metadata but a date in 2019, before anything it has saved.
    // It has to ask, and the answer puts the later game back into the cloud.
    EXPECT_EQ(MoneyAfterStart(desk, false), last);
    EXPECT_EQ(CloudMoney(), last);
}

TEST_F(Cloud, TheGameHearsOfANewProfileAlsoWhenTheHostDoesNot) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    AskAboutConflicts(*desk.service);
    int restarts = 0;
    desk.service->NeedToReloadAfterNewData = true;
    desk.service->ReloadNeededEvent.Add([&] { ++restarts; });
    PutInCloud(BodyWith(2), strangersId);
    const Task<> sync = player.Sync();
    ASSERT_TRUE(ConflictComes());  // nobody's game changes while he plays
    // Cut off between the question and the answer, so the choice is carried out here while the
    // host cannot be told.
    desk.online.network.isOffline = true;
    resolver->UseRemote();
    // The sync fails, but by then the chosen profile is in place and the restart has been
    // announced. A caller must not take the error to mean that nothing has changed.
    EXPECT_THROW(loop.Await(sync), services::NetworkError);
    EXPECT_EQ(player.Profile().vezadoMoney, 2);
    EXPECT_EQ(restarts, 1);
}

TEST_F(Cloud, SupportsCopyReplacesTheLocalOneUnasked) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    const std::string admin = host.Settings().ADMIN_GUID;
    PutInCloud(BodyWith(50), "restored by " + admin);
    loop.Await(player.Sync());
    EXPECT_EQ(player.Profile().vezadoMoney, 50);
    EXPECT_FALSE(player.AnyNewPowers());  // it was validated
    // The device has put its own mark on the copy. With the admin's left in place, each further
    // sync would decide to download it again.
    EXPECT_EQ(CloudFile().storageOptions->metadata->find(admin), std::string::npos);

    bool isInvalidated = false;
    player.DataInvalidatedEvent.Add([&] { isInvalidated = true; });
    // The admin id is recognised as a device id as well, not only in the free text used above.
    PutInCloud(BodyWith(60), R"({"deviceID":")" + admin + R"("})");
    const Task<> sync = player.Sync();
    loop.RunFor(2);
    // The old profile is void now, and the sync stays pending. Saving has to throw, or the
    // outdated game would overwrite the one that has just been taken.
    EXPECT_TRUE(isInvalidated && sync.IsPending());
    EXPECT_THROW(player.Save(), std::logic_error);
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 60);

    PutInCloud(BodyWith(70, 2019), "restored by " + admin);  // from before he played on
    // A copy by support is normally taken unasked, but this one is dated before the game that was
    // played since, so the player decides.
    EXPECT_EQ(MoneyAfterStart(desk, false), 60);

    // The first game that gave way can be had again.
    std::filesystem::path kept;
    // The replaced game is kept as Profile.Save with one more ending. The stem is the name without
    // its last ending, which is how it is found.
    for (const auto& file : std::filesystem::recursive_directory_iterator(desk.home.PathOf("zelk"))) {
        if (file.path().stem() == "Profile.Save") kept = file;
    }
    // Works on a copy of the path, because replace_extension changes the path it is called on and
    // the old name is still needed. Without an argument it takes the ending off.
    std::filesystem::rename(kept, std::filesystem::path(kept).replace_extension());
    // The notes describe the game that was there until now, so they go. The restored game is then
    // asked about like one from an older version.
    std::filesystem::remove(kept.replace_filename("cloud"));
    EXPECT_EQ(MoneyAfterStart(desk, false), 1);
}

TEST_F(Cloud, AnEmptyOrUnreadableCloudCopyCostsNeitherSideAnything) {
    StartWithAccount(desk, 1);
    const std::string fromAdmin = R"({"deviceID":")" + host.Settings().ADMIN_GUID + R"("})";
    // One empty body and two that do not contain a readable profile.
    for (const std::string body : {"", "bm8gc2F2ZSBhdCBhbGw=", "?"}) {
        PutInCloud(body, strangersId);
        TestDevice fresh(host.Settings());
        EXPECT_FALSE(fresh.Load(Token()).Data);
        EXPECT_EQ(CloudFile().data, body);

        KavuPlayer& player = desk.Load();
        AskAboutConflicts(*desk.service);
        const Task<> sync = player.Sync();
        // An empty copy holds nothing to lose and raises no question. An unreadable one does, with
        // no remote profile to show.
        EXPECT_EQ(ConflictComes(), !body.empty());
        if (conflict) {
            EXPECT_FALSE(conflict->RemoteData);
            resolver->UseRemote();
            // Choosing the copy that cannot be read fails the sync instead of emptying the local
            // game, which is still at 1 below.
            EXPECT_THROW(loop.Await(sync), DamagedData);
        }
        EXPECT_EQ(player.Profile().vezadoMoney, 1);

        PutInCloud(body, fromAdmin);
        // Not even support's mark gets an unreadable copy taken. After this load an empty cloud
        // has been filled from the device, while an unreadable body is left as it was.
        EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
        if (body.empty()) EXPECT_EQ(CloudMoney(), 1);
        else EXPECT_EQ(CloudFile().data, body);
    }
}

TEST_F(Cloud, ALogInNeverReplacesAnUnreadableCloudCopyUnasked) {
    PutInCloud("bm8gc2F2ZSBhdCBhbGw=", strangersId);
    KavuPlayer& player = desk.Start();
    AskAboutConflicts(*desk.service);
    SaveMoney(player, 2);
    const Task<> login = LogIn(player);
    // The login stays unanswered. As long as it waits, the cloud copy must be left alone.
    EXPECT_TRUE(ConflictComes(5));
    EXPECT_EQ(CloudFile().data, "bm8gc2F2ZSBhdCBhbGw=");
}

TEST_F(Cloud, AnySingleFileMayBeDamagedOrMissing) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    SaveMoney(player, 2);
    // The second save turns the first into the backup: the main file has 3 and the backup 2, so
    // the amount tells which of them was read.
    SaveMoney(player, 3);
    desk.service = nullptr;
    // With the host down the cloud cannot help, and the files have to do by themselves.
    host.Stop();
    const std::string folder = desk.home.PathOf("zelk/"), intact = laptop.home.PathOf("intact");
    // A folder that belongs to no player, which the load has to pass over.
    disk::MakeFolder(folder + "not a player");
    std::filesystem::copy(folder, intact, std::filesystem::copy_options::recursive);

    const std::vector<std::string> files = FilesBelow(folder);
    EXPECT_EQ(files.size(), 7u);  // index, profile and identity, each with its backup, and what the cloud has
    for (const std::string& file : files) {
        for (const bool isMissing : {false, true}) {
            SCOPED_TRACE(file);
            std::filesystem::remove_all(folder);
            std::filesystem::copy(intact, folder, std::filesystem::copy_options::recursive);
            std::string bytes = disk::Read(folder + file);
            // Flips one bit 20 bytes before the end, so the file keeps its length and must be
            // found out by its content.
            bytes[bytes.size() - 20] ^= 1;
            if (isMissing) disk::Remove(folder + file);
            else disk::Write(folder + file, bytes);

            KavuPlayer& loaded = desk.Load();
            // Only a bad main profile costs a save, from 3 back to 2. Damage to another file
            // leaves the game as it was.
            EXPECT_EQ(loaded.Profile().vezadoMoney, file.ends_with("Profile.Save") ? 2 : 3);
            EXPECT_TRUE(loaded.ZelkAccount);
            // After the repair the player must be able to save as usual.
            loaded.Save();
            // Others wait for what is to take their place.
            if (!isMissing && !file.ends_with(".bak") && !file.ends_with("/cloud"))
                EXPECT_EQ(disk::Read(folder + file + ".damaged"), bytes);
        }
    }
}

TEST_F(Cloud, WithBothCopiesDamagedTheCloudHelps) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    // A second save, so there is a backup to spoil as well.
    player.Save();
    for (const char* name : {"Profile.Save", "Profile.bak"}) disk::Write(PathOf(desk, name), "rubbish");
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
    // The cloud has replaced the profile, so nothing counts as lost, although both files were
    // unusable. The laptop below has no account, and there the loss is reported.
    EXPECT_FALSE(desk.context.player->profileWasLost);
    EXPECT_EQ(disk::Read(PathOf(desk, "Profile.Save.damaged")), "rubbish");
    EXPECT_EQ(host->database.Number("SELECT count(*) FROM events WHERE name = 'vistareadfile'"), 2);

    // Started and saved twice, so this device too has a main file and a backup.
    for (int i = 0; i < 2; ++i) SaveMoney(laptop.Start(), 1);
    for (const char* name : {"Profile.Save", "Profile.bak"}) disk::Write(PathOf(laptop, name), "rubbish");
    EXPECT_TRUE(laptop.Load().profileWasLost);
}

TEST_F(Cloud, TheGameStartsOnAFullDisk) {
    StartWithAccount(desk, 1);
    desk.service = nullptr;
    const std::filesystem::path profile = PathOf(desk, "Profile.Save");
    for (const auto& blocked : {profile.parent_path() / "identity.temp", profile.parent_path() / "Profile.temp"}) {
        // On Linux every write to /dev/full fails for lack of space. The links take the names of
        // the temporary files, so saving identity and profile fails while reading goes on working.
        std::filesystem::create_symlink("/dev/full", blocked);
    }
    KavuPlayer& player = desk.Load();
    int failures = 0;
    player.SaveFailedEvent.Add([&] { ++failures; });
    SaveMoney(player, 2);
    EXPECT_EQ(failures, 1);
    // The failed save got no further than the temporary file, so the profile from before is still
    // whole.
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
}

TEST_F(Cloud, WhatAFullDiskRefusesIsSafeInTheCloud) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    const std::filesystem::path blocked = std::filesystem::path(PathOf(desk, "Profile.Save")).parent_path();
    // A folder under the name of the temporary file keeps the profile from being written at all.
    std::filesystem::create_directory(blocked / "Profile.temp");
    for (const int money : {2, 3}) {
        SaveMoney(player, money);
        loop.Await(player.BackUp());
        EXPECT_EQ(CloudMoney(), money);
    }
    std::filesystem::remove(blocked / "Profile.temp");
    // The files are still at 1. The cloud's 3 is taken without a question, for it came from this
    // very device.
    EXPECT_EQ(MoneyAfterStart(desk), 3);

    // Of a player who was never written nothing can be sent, and nobody is told otherwise.
    KavuPlayer& newcomer = laptop.Start();
    const std::string folder = disk::FolderOf(PathOf(laptop, "player-index-PRODUCTION"));
    // The players' folders lie beside the index file. Each is blocked before the first save, so
    // this player never reaches the disk.
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        if (file.is_directory()) std::filesystem::create_directory(file.path() / "Profile.temp");
    }
    newcomer.Save();
    // The login has to report the failure. Had it succeeded, the newcomer would believe that his
    // game was kept.
    EXPECT_THROW(loop.Await(newcomer.ZelkAccountController->LogPlayerIn(host::NewSession(api, "bob@example.org"))),
                 std::system_error);
}

TEST_F(Cloud, WhoseSessionHasEndedIsAGuestWhoCanLogInAgain) {
    StartWithAccount(desk, 7);
    // Ends the sessions on the host alone; the device still has its identity file and learns of it
    // at the next load.
    host->database.Run("DELETE FROM sessions", {});
    KavuPlayer& guest = desk.Load();
    EXPECT_FALSE(guest.ZelkAccount || guest.Zelk->Matchmaking.Create.HasZelkAccount());
    EXPECT_EQ(guest.Profile().vezadoMoney, 7);
    loop.Await(LogIn(guest));

    host.Stop();  // which says nothing about a session
    // A host that cannot be reached is no proof that the session has ended, so the account stays.
    EXPECT_TRUE(desk.Load().ZelkAccount);
}

TEST_F(Cloud, WhoLogsOutLeavesNoSessionBehind) {
    KavuPlayer& player = StartWithAccount(desk, 7);
    player.Save();  // so there is a backup
    const std::string session = player.ZelkAccount->SessionID;
    player.LogOut();
    EXPECT_FALSE(player.ZelkAccount);
    // Covers the backup too, since its name also contains the word.
    for (const std::string& file : FilesBelow(desk.home.Path())) EXPECT_EQ(file.find("identity"), file.npos);
    // Two sessions were open, the desk's and support's. The host hears of the logout only while
    // the loop runs, hence the wait for the count to fall to one.
    EXPECT_TRUE(loop.RunUntil([&] { return host->database.Number("SELECT count(*) FROM sessions", {}) == 1; }));
    loop.Await(support->User_Current.Call());  // another machine
}

TEST_F(Cloud, ASessionThatAnOlderVersionLeftBehindGoes) {
    StartWithAccount(desk, 7).Save();
    const std::string path = PathOf(desk, desk.online.identityFileName);
    desk.service = nullptr;
    // These must match the options of the service, or the file could not be read and written here
    // as the service does it.
    const FileOptions options{.passwordGenerator = PlayerSavePasswordGenerator(host.Settings()),
                              .saveStrategy = PlayerService::SAVE_STRATEGY};
    // Empties the main file while the backup still holds the old identity. The load must not fall
    // back on that backup, and it removes both files.
    FileStorage::Load<services::Identity>(path, options).SetContentAndSave(nullptr);
    ASSERT_TRUE(disk::Exists(path + ".bak"));
    EXPECT_FALSE(desk.Load().ZelkAccount);
    EXPECT_FALSE(disk::Exists(path) || disk::Exists(path + ".bak"));
}

TEST_F(Cloud, ADeviceThatFindsAnotherPlayingAsksBeforeItTakesOver) {
    KavuPlayer& player = StartWithAccount(desk, 1);
    // Support plays the other device. With false it only asks whether it still holds the play
    // session; with true it takes the session over.
    const auto holdsSession = [&](bool takesIt) {
        return loop.Await(support->User_CheckAndSetPlaySession.Call(60, "test", takesIt)).Success;
    };
    const Task<> answer = Task<>::Pending();
    player.PlaySessionConflictEvent.push_back([&] { return answer; });
    EXPECT_TRUE(loop.Await(player.getOnlineStatus()).IsOnline);
    ASSERT_TRUE(holdsSession(true));
    const Task<> check = player.CheckPlaySession();
    loop.RunFor(1);
    // While the player has not answered, the check waits and the session stays with the other
    // side.
    EXPECT_TRUE(check.IsPending() && holdsSession(false));
    answer.Resolve();
    loop.Await(check);
    EXPECT_FALSE(holdsSession(false));

    player.PlaySessionConflictEvent = {[]() -> Task<> { throw std::domain_error("a listener's mistake"); }};
    ASSERT_TRUE(holdsSession(true));
    EXPECT_THROW(loop.Await(player.CheckPlaySession()), std::domain_error);
    // A listener that fails makes the check fail too, but the desk takes the session over all the
    // same.
    EXPECT_FALSE(holdsSession(false));
}

TEST_F(Cloud, ASessionGoesOnlyToTheHostThatIssuedIt) {
    StartWithAccount(desk, 1);
    // The name of the identity file is derived from the host's address. Under another address the
    // old session is not found, while the game itself still is.
    desk.online.identityFileName = services::IdentityFileName("https://elsewhere.example");
    KavuPlayer& guest = desk.Load();
    EXPECT_FALSE(guest.ZelkAccount);
    EXPECT_EQ(guest.Profile().vezadoMoney, 1);
}

TEST_F(Cloud, EachAccountKeepsItsFolder) {
    StartWithAccount(desk, 1);
    desk.service->LogOut();
    // After a logout the account's game is put away, not deleted: the same account finds its 1
    // again below, and another account finds nothing.
    EXPECT_FALSE(desk.Load().Data || desk.service->LoggedInName());

    EXPECT_FALSE(desk.Load(Token("bob@example.org")).Data);
    EXPECT_EQ(desk.Load(Token()).Profile().vezadoMoney, 1);
    EXPECT_EQ(desk.service->LoggedInName(), "ann");
}

TEST_F(Cloud, WhoLogsOutAtAFriendsKeepsHisOwnGame) {
    SaveMoney(desk.Start(), 1);
    const std::string alone = desk.online.identityFileName;
    // The name of the identity file decides which session the device sees. Switching it back and
    // forth lets one home play both the lone game and the game at a friend's.
    desk.online.identityFileName = services::IdentityFileName(host.Url());
    KavuPlayer& atFriends = desk.Start();
    AskAboutConflicts(*desk.service);
    const Task<> login = LogIn(atFriends);
    ASSERT_TRUE(ConflictComes());  // he might be a visitor
    resolver->UseLocal();
    loop.Await(login);
    loop.Await(desk.service->Player()->BackUp());
    desk.service->LogOut();
    // Two logouts are needed: the service's closes the account's game on this device, the player's
    // ends the session.
    desk.service->Player()->LogOut();
    EXPECT_FALSE(desk.Load().Data);

    desk.online.identityFileName = alone;
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
    SaveMoney(*desk.context.player, 2);

    // There he has it again when he logs in at the title, and nobody else gets it. A guest's waits for him.
    desk.online.identityFileName = services::IdentityFileName(host.Url());
    SaveMoney(desk.Start(), 3);
    // Load does not create a profile, unlike Start, so this is a login before any game has begun.
    // The second load shows what the account really got.
    const auto logInAtTitle = [&](const char* email) {
        loop.Await(desk.Load().ZelkAccountController->LogPlayerIn(host::NewSession(api, email)));
        return desk.Load().Data;  // the game has begun anew
    };
    EXPECT_EQ(logInAtTitle(kEmail)->vezadoMoney, 2);
    // The 2 was saved under the other file name and never sent from there. The login here has
    // found and uploaded it.
    EXPECT_EQ(CloudMoney(), 2);
    host->database.Run("DELETE FROM sessions", {});
    EXPECT_FALSE(logInAtTitle("bob@example.org"));
    desk.service->LogOut();
    desk.service->Player()->LogOut();
    // The guest's 3 was neither given to an account nor lost; it is back as soon as nobody is
    // logged in.
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 3);

    // Logged out alone, too.
    desk.online.identityFileName = alone;
    SaveMoney(desk.Load(), 4);
    loop.Await(LogIn(*desk.context.player));
    desk.service->LogOut();
    // Here only the service is logged out, and that alone has to close the game.
    EXPECT_FALSE(desk.Load().Data);
    EXPECT_FALSE(desk.Restart().OpenOnlyGame());  // there are several
}

TEST_F(Cloud, AVisitorsGameGetsAPlaceOfItsOwn) {
    StartWithAccount(laptop, 1);
    KavuPlayer& guest = desk.Start();
    AskAboutConflicts(*desk.service);
    int restarts = 0;
    desk.service->ReloadNeededEvent.Add([&] { ++restarts; });
    SaveMoney(guest, 2);
    const Task<> login = LogIn(guest);
    ASSERT_TRUE(ConflictComes());
    // The question is not which copy is newer but whose game the open one is.
    EXPECT_TRUE(conflict->AsksWhose);
    // Saving while the question is open must not tie the guest's game to the account.
    guest.Save();
    EXPECT_FALSE(desk.service->LoggedInName());  // the game may end before he has chosen
    resolver->UseRemote();
    loop.Await(login);
    // The account's game takes the place of the open one, which calls for a restart. The guest's 2
    // stays in a place of its own and returns after the logout.
    EXPECT_EQ(restarts, 1);
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
    EXPECT_EQ(desk.service->LoggedInName(), "ann");
    desk.service->LogOut();
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 2);
}

TEST_F(Cloud, WhoHasBegunANewGameByMistakeCanStillSayWhichIsHis) {
    desk.online.identityFileName = services::IdentityFileName(host.Url());
    // True claims the open game for the account, false leaves it aside. The hook for questions
    // comes after the load, because the load makes a new service.
    const auto logInAndChoose = [&](bool openGame) {
        KavuPlayer& player = desk.Load();
        AskAboutConflicts(*desk.service);
        const Task<> login = LogIn(player);
        ASSERT_TRUE(ConflictComes());
        openGame ? resolver->UseLocal() : resolver->UseRemote();
        loop.Await(login);
    };
    SaveMoney(desk.Start(), 1);
    // The wrong answer: the game with 1 is set aside, and the account gets a new one below.
    logInAndChoose(false);
    KavuPlayer& newGame = desk.Start();
    newGame.Save();
    loop.Await(newGame.Sync());
    desk.service->LogOut();
    // The old game is open again after the logout. This time it is claimed and replaces the new
    // one in the account.
    logInAndChoose(true);
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
}

TEST_F(Cloud, NobodyIsAskedWhoseTheGameOfABeginnerIs) {
    StartWithAccount(laptop, 1);
    KavuPlayer& beginner = desk.Start();
    SaveMoney(beginner, 2);
    // Lowered after the save, which had set rank 4. The login sees the rank in memory, and 3 is
    // low enough for no question.
    beginner.Profile().rank = 3;
    loop.Await(LogIn(beginner));
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 1);
    desk.service->LogOut();
    // The beginner's game has given way to the account's without a question, but it was kept.
    EXPECT_EQ(desk.Load().Profile().vezadoMoney, 2);
    EXPECT_FALSE(desk.service->OpenOnlyGame());  // the other may be a visitor's
}

TEST_F(Cloud, ABuildForAStoreKeepsItsPlayersWhereTheStoreSays) {
    struct Store : services::StoreClient {
        std::string UserDataFolder() const override { return folder.Path(); }
        util::TemporaryFolder folder;
    };
    const auto store = std::make_shared<Store>();
    desk.online.outside.store = store;
    // A global switch that other tests share, so it is set for the start alone and put back at
    // once. The folder is settled by then: the later saves still go to the store's.
    util::Platform::isSteam = true;
    KavuPlayer& player = desk.Start();
    util::Platform::isSteam = false;
    SaveMoney(player, 1);
    SaveMoney(player, 2);
    EXPECT_THAT(FilesBelow(store->folder.Path()), testing::Contains(testing::EndsWith("/Profile.tmp")));
    // An empty path means that no profile was written below the device's own home.
    EXPECT_EQ(PathOf(desk, "Profile.Save"), "");
}

TEST_F(Cloud, ALoadThatIsClearedNeverArrives) {
    StartWithAccount(desk, 1);
    PlayerService& service = desk.Restart();
    // One waits for a load that had not been asked for yet, the other is a load under way. Clear
    // has to reject both.
    const PlayerService::Loaded early = service.WaitUntilLoaded(), cancelled = service.Load();
    service.Clear();
    EXPECT_EQ(async::MessageOf(early.Error()), "loading cancelled by user");
    EXPECT_TRUE(cancelled.IsRejected());
    // Gives the cancelled load time to arrive late, which it must not.
    loop.RunFor(1);
    EXPECT_FALSE(service.Player() || desk.context.player);

    const async::Weak<KavuPlayer> first = loop.Await(service.Load());
    const async::Weak<KavuPlayer> second = loop.Await(service.Load());
    // A new load lets go of the player before it. Whoever keeps a reference to the old one across
    // a load is left with nothing.
    EXPECT_FALSE(first);
    EXPECT_EQ(desk.context.player, second);
}

TEST_F(Cloud, TheHostsFlagsAreRead) {
    EXPECT_FALSE(loop.Await(laptop.Start().CheckHakrStatus()).genrl);
    KavuPlayer& player = StartWithAccount(desk, 1);
    // The amount decides: a balance of 0 leaves its flag unset although the row exists, and one of
    // 3 sets it.
    for (const auto& [currency, amount] : {std::pair("0x0A", 0), {"OxLDR", 3}}) {
        host->database.Run("INSERT INTO balances VALUES (?, 'TX_ACCDATA', ?, ?)",
                           {support->ID, std::string(currency), std::int64_t{amount}});
    }
    loop.Await(player.CheckHakrStatus());
    EXPECT_TRUE(!player.Hakxr.genrl && player.Hakxr.ledrbrd);
}

}  // namespace
}  // namespace player
