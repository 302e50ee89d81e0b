/*
 * Tests how players' data is kept on disk: the byte layout, the files each save strategy leaves,
 * and what survives damage, failed calls and a killed process. Most tests save small integers
 * through the fixture and open the file anew to see what a later start would find. The failure
 * tests compare that with the last value whose save returned normally, which must never be lost.
 * The tests at the end cover key-value storage, sandboxed paths, preferences, the folder lock,
 * packed game data and the command-line tool.
 */
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <sstream>

#include "player/PlayerTest.h"
#include "player/SaveFileTool.h"
#include "player/files/FailingDisk.h"
#include "player/files/File.h"
#include "player/files/FileIOUtil.h"
#include "player/files/GameModelUtil.h"
#include "player/files/KeyValueStorage.h"
#include "player/files/Packing.h"
#include "util/TemporaryFolder.h"

namespace player {
namespace {

using testing::ElementsAre;
using enum SaveStrategy;

// Takes two digits at a time, so "0a73" gives the two bytes 10 and 115. stoi throws on a pair that
// does not begin with a hex digit.
std::string FromHex(std::string_view hex) {
    std::string bytes;
    for (std::size_t i = 0; i < hex.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

// Runs the work in a process of its own, and waits until that has ended in whatever way.
template <class Work>
int InAnotherProcess(Work work, int killAfterMicroseconds = -1) {
    // The child works on a copy of the memory: variables that the work changes keep their old
    // values in the parent, and only files and the exit status come back.
    const pid_t child = fork();
    if (child == 0) {
        work();
        // _exit skips destructors and exit handlers. Otherwise the child would go on with the test
        // run and delete the temporary folder that the parent still uses.
        _exit(0);
    }
    if (killAfterMicroseconds >= 0) {
        usleep(killAfterMicroseconds);
        // If the child has already ended, its process id stays reserved until waitpid, so the
        // signal cannot reach another process.
        kill(child, SIGKILL);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

class SaveFile : public LoopTest {
protected:
    File<int> Open(SaveStrategy strategy, bool ignore = false) {
        return FileStorage::Load<int>(path, {passwords, strategy, ignore});
    }
    // Opens the file anew, ignoring damage, and gives -1 if there is no content. The tests save no
    // negative values, so -1 cannot be mistaken for one.
    int Stored(SaveStrategy strategy) {
        const auto content = Open(strategy, true).Content;
        return content ? *content : -1;
    }
    static void Save(File<int>& file, int value) { file.SetContentAndSave(std::make_shared<int>(value)); }
    // The File is destroyed on return, so whatever a strategy puts off until then has been done
    // when the caller looks at the folder.
    void SaveAll(SaveStrategy strategy, std::initializer_list<int> values) {
        File<int> file = Open(strategy);
        for (const int value : values) Save(file, value);
    }
    void Clear() { std::filesystem::remove_all(folder.PathOf("player")); }
    std::vector<std::string> Files() { return FilesBelow(folder.PathOf("player")); }

    util::TemporaryFolder folder;
    const std::string path = folder.PathOf("player/Profile.Save");
    const std::shared_ptr<PasswordGenerator> passwords =
        std::make_shared<PasswordGenerator>(std::vector<std::string>{"a", "b", "c"});
};

// The bytes were made by another program, from the description in Container.h.
TEST_F(SaveFile, TheLayoutIsFixedToTheByte) {
    // Numbers are little-endian. After the version 1 comes the length of the rest, 0x24 = 36: 4
    // bytes for the save count 7, 16 for the Guid and 8 for each of two dates. The first three
    // groups of the Guid have their bytes reversed.
    const std::string header =
        FromHex("01000000240000000700000033221100554477668899aabbccddeeff00007c8b4d8ed74800007c8b4d8ed748");
    const util::DateTime date = util::DateTime::FromDate(2020, 1, 1);
    const std::unique_ptr<FileWriter> writer = CreateFileWriter(nullptr);
    writer->WriteFileFormat({7, util::Guid::Parse("00112233-4455-6677-8899-aabbccddeeff"), date, date});
    EXPECT_EQ(writer->BaseStream, header);
    EXPECT_EQ(StoredContentOf("42", nullptr), FromHex("785e7bbf7bbf8911000a7302d0"));
    const std::string version1 =
        FromHex("01000000000000000102030405060708090a0b0c0d0e0f101112131415161718947c14396f22225f8ea3eb3b714f44da");
    const std::string version0 =
        FromHex("0102030405060708090a0b0c0d0e0f101112131415161718b831c92e8390b7552ddfb0778d70059a");

    // Imitates a later format: version 9, four more bytes and a length of 40 instead of 36. The
    // reader has to skip by the length, or it would take "more" for the start of the content.
    std::string longerHeader = header + "more";
    longerHeader[0] = 9;
    longerHeader[4] += 4;
    Open(Basic);
    for (const std::string& bytes : {header + version1, header + version0, longerHeader + version1}) {
        disk::Write(path, bytes);
        const File<int> file = Open(Basic);
        EXPECT_EQ(*file.Content, 42);
        EXPECT_EQ(file.SaveCount, 7);
        EXPECT_EQ(file.DateModified->ToString(), "2020-01-01T00:00:00Z");
    }
    // Of the three passwords the newest has number 2, and it stands in eight bytes ahead of the
    // content.
    EXPECT_TRUE(StoredContentOf("42", passwords.get()).starts_with(FromHex("0200000000000000")));
    // The same text never gives the same bytes twice, so stored contents cannot be compared byte
    // by byte.
    EXPECT_NE(StoredContentOf("42", passwords.get()), StoredContentOf("42", passwords.get()));
    // Under password 0 the leading number is left out, which makes the block 40 bytes long instead
    // of 48.
    passwords->SetLatestVersion(0);
    EXPECT_EQ(StoredContentOf("42", passwords.get()).size(), version0.size());
}

TEST_F(SaveFile, ACloudCopyBecomesAnothersContentUnderItsOwnId) {
    File<int> here = Open(TempAndBackup);
    File<int> there = FileStorage::Load<int>(folder.PathOf("other/Profile.Save"), {passwords});
    Save(here, 1);
    // Copies only the header part of the file, as it stood after the first save.
    const FileFormatV1 first = here;
    // Moves the clock on, or the two dates compared below would be equal.
    loop.RunFor(1);
    Save(here, 2);
    EXPECT_TRUE(here.SaveCount == 2 && here.Guid == first.Guid && here.DateCreated == first.DateModified);
    EXPECT_GT(here.DateModified, here.DateCreated);

    // A refused reload must leave the file as it was, here still without a Guid.
    EXPECT_THROW(there.ReloadFromBinary("AAAA"), DamagedData);
    EXPECT_FALSE(there.Guid);
    there.ReloadFromBinary(here.GetBinary());
    EXPECT_EQ(*there.Content, 2);
    EXPECT_EQ(there.GetBinary(), here.GetBinary());
    EXPECT_NE(there.Guid, here.Guid);
}

TEST_F(SaveFile, WhatEachStrategyLeaves) {
    // Six saves make the revisions 0 to 5, of which the last four stay. The value 9 names no
    // strategy and is treated like Basic.
    const std::pair<SaveStrategy, std::vector<std::string>> cases[] = {
        {Basic, {"Profile.Save"}},
        {static_cast<SaveStrategy>(9), {"Profile.Save"}},
        {ReplaceOnDispose, {"Profile.Save"}},
        {TempAndBackup, {"Profile.Save", "Profile.bak"}},
        {Revisions, {"Profile.Save.rev_2", "Profile.Save.rev_3", "Profile.Save.rev_4", "Profile.Save.rev_5"}},
        {RenameToBackup, {"Profile.Save", "Profile.bak"}},
        {TimedBackup, {"Profile.Save", "Profile.tmp"}},
    };
    for (const auto& [strategy, files] : cases) {
        Clear();
        SaveAll(strategy, {1, 2, 3, 4, 5, 6});
        EXPECT_EQ(Files(), files);
        EXPECT_EQ(Stored(strategy), 6);
    }
    // Looks at what the last case left: file and folder are open to their owner alone.
    struct stat info;
    stat(path.c_str(), &info);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
    stat(disk::FolderOf(path).c_str(), &info);
    EXPECT_EQ(info.st_mode & 0777, 0700u);

    File<int> timed = Open(TimedBackup);
    Save(timed, 7);
    loop.RunFor(5);
    Save(timed, 8);
    // Now 19 after the save of 7 and 14 after that of 8, there is no backup yet; 2 more bring it.
    // It holds 7, the value before the latest, which shows once the main file is removed.
    loop.RunFor(14);
    EXPECT_THAT(Files(), ElementsAre("Profile.Save", "Profile.tmp"));
    loop.RunFor(2);
    disk::Remove(path);
    EXPECT_THAT(Files(), ElementsAre("Profile.bak"));
    EXPECT_EQ(Stored(TimedBackup), 7);
}

TEST_F(SaveFile, AnEmptyRevisionIsNotReadButKeepsItsNumber) {
    SaveAll(Revisions, {1});
    // Revision 0 holds the 1. The empty revision 1 is passed over in reading, yet the next save
    // takes number 2 and does not overwrite it.
    disk::Write(path + ".rev_1", "");
    EXPECT_EQ(Stored(Revisions), 1);
    SaveAll(Revisions, {2});
    EXPECT_THAT(Files(), ElementsAre("Profile.Save.rev_0", "Profile.Save.rev_1", "Profile.Save.rev_2"));
}

TEST_F(SaveFile, ADamagedFileIsKeptAsideAndNeverBecomesTheBackup) {
    for (const SaveStrategy strategy : {TempAndBackup, RenameToBackup, TimedBackup}) {
        Clear();
        // Leaves 2 in the main file and 1 in the one behind it, so reading 1 shows that the older
        // copy was used.
        SaveAll(strategy, {1, 2});
        disk::Write(path, "rubbish");
        File<int> file = Open(strategy);
        EXPECT_EQ(*file.Content, 1);
        EXPECT_EQ(*file.ReadBinary(file.GetBinary()), 1);
        Save(file, 3);
        EXPECT_EQ(disk::Read(path + ".damaged"), "rubbish");
        // With the main file emptied the 3 is gone, and the 1 must come from the backup. Had the
        // save of 3 moved the rubbish there, nothing could be read.
        disk::Write(path, "");
        EXPECT_EQ(Stored(strategy), 1);
    }
    // The folder still has the empty main file and the .damaged file of the last round. This
    // strategy has no copy to fall back on, so it throws unless told to ignore damage, and the
    // second damaged file gets a number instead of replacing the first.
    EXPECT_THROW(Open(ReplaceOnDispose), FileStorage::CorruptedException);
    File<int> ignored = Open(ReplaceOnDispose, true);
    Save(ignored, 4);
    EXPECT_TRUE(disk::Exists(path + ".damaged-2"));
}

TEST_F(SaveFile, EveryCallOfASaveMayFailOrBeTheLast) {
    using enum FailingDisk::Fault;
    for (const SaveStrategy strategy : {ReplaceOnDispose, TempAndBackup, Revisions, RenameToBackup, TimedBackup}) {
        for (const bool beginsDamaged : {false, true}) {
            // ReplaceOnDispose would throw on opening, and Revisions does not keep its values
            // under the plain path, so rubbish there would damage nothing.
            if (beginsDamaged && (strategy == ReplaceOnDispose || strategy == Revisions)) continue;
            int call = 0;
            // Moves the failure one call further each time, until two saves finish before it is
            // reached. The FromThenOn run decides this: it overwrites what Once set, and the Crash
            // run changes only the child's copy.
            for (bool struck = true; struck; ++call) {
                for (const FailingDisk::Fault fault : {Once, FromThenOn, Crash}) {
                    SCOPED_TRACE(testing::Message()
                                 << int(strategy) << beginsDamaged << int(fault) << " call " << call);
                    Clear();
                    // For a damaged start both copies hold 2, so 2 is the least to be found in
                    // either case.
                    SaveAll(strategy, {beginsDamaged ? 2 : 1, 2});
                    if (beginsDamaged) disk::Write(path, "rubbish");
                    File<int> file = Open(strategy);
                    const auto saveTwice = [&] {
                        // Created after the file is open, so only the calls of the two saves are
                        // counted.
                        const FailingDisk disk(call, fault);
                        int last = 2;
                        for (const int value : {3, 4}) {
                            try {
                                Save(file, value);
                                last = value;
                            } catch (const std::system_error&) {}
                        }
                        struck = disk.HasStruck();
                        return last;
                    };
                    // The result of a crashed child is lost, so only the 2 saved before it can be
                    // demanded.
                    const int acknowledged = fault == Crash ? (InAnotherProcess(saveTwice), 2) : saveTwice();
                    // More than the acknowledged value is allowed: a save may fail or crash after
                    // its data has already taken its place.
                    EXPECT_GE(Stored(strategy), acknowledged);
                    // Leftovers of the failed saves must not hinder the next one.
                    SaveAll(strategy, {5});
                    EXPECT_EQ(Stored(strategy), 5);
                }
            }
            EXPECT_GT(call, 14);  // or the calls are not being seen
        }
    }
}

// Each value is noted in a second file once its save has returned.
TEST_F(SaveFile, AKilledGameHasAllThatItWasToldIsSaved) {
    const std::string notes = folder.PathOf("acknowledged");
    SaveAll(TempAndBackup, {0});
    // Each round gives it longer: on a slow machine the first forty may not see a single save.
    for (int round = 0; round < 40 || (Stored(TempAndBackup) == 0 && round < 400); ++round) {
        disk::Write(notes, "");
        const int before = Stored(TempAndBackup);
        const auto saveForEver = [&] {
            File<int> file = Open(TempAndBackup);
            for (;;) {
                Save(file, *file.Content + 1);
                // Comes after the save, so the notes never run ahead of it. A kill between the two
                // leaves one save without its note, hence the acknowledged + 1 below.
                disk::Append(notes, "x");
            }
        };
        // From 2 ms in the first round to about 22.7 ms in the fortieth.
        InAnotherProcess(saveForEver, 2000 + 531 * round);
        const int acknowledged = before + static_cast<int>(disk::Read(notes).size());
        EXPECT_THAT(Stored(TempAndBackup), testing::AnyOf(acknowledged, acknowledged + 1));
    }
    EXPECT_GT(Stored(TempAndBackup), 0);
}

TEST_F(SaveFile, InflatingIsBounded) {
    const std::string bomb = Deflate(std::string(disk::kLargestFile + 1, ' '));
    EXPECT_THROW(CreateFileReader(bomb, nullptr)->ReadFileContent(), DamagedData);
    // The limit is inclusive: five bytes pass a limit of 5 and are refused at 4.
    EXPECT_EQ(Inflate(Deflate("12345"), 5), "12345");
    EXPECT_THROW(Inflate(Deflate("12345"), 4), DamagedData);
}

TEST_F(SaveFile, NoKeyAndNoPathLeadsOutside) {
    FileKeyValueStorage storage("pictures", folder.Path());
    // If only the slash were escaped, "a/b" and "a%2Fb" would share a file. Each key is its own
    // value and all are saved before any is loaded, so such a clash would show.
    const std::string keys[] = {"../../a", "..", "", "a/b", "a%2Fb", std::string(999, 'x'), "skuRedirects-PRODUCTION"};
    for (const std::string& key : keys) storage.Save(key, key);
    for (const std::string& key : keys) EXPECT_EQ(storage.Load(key), key);
    EXPECT_FALSE(storage.Load("missing"));
    EXPECT_THAT(FilesBelow(folder.Path()), testing::Each(testing::MatchesRegex("kvs/pictures/[^/.][^/]*")));
    EXPECT_TRUE(disk::Exists(folder.PathOf("kvs/pictures/skuRedirects-PRODUCTION")));

    FileIOUtil files(folder.Path());
    // These lead to the root folder itself or out of it, and clearing that would delete
    // everything.
    for (const char* refused : {"", "/", "./", "kvs/..", "../x"}) {
        EXPECT_THROW(files.ClearSandboxedDirectory(refused), std::invalid_argument);
        EXPECT_THROW(files.SaveFile(refused, ""), std::invalid_argument);
    }
    EXPECT_THROW(files.ClearDirectory(folder.Path()), std::invalid_argument);
    files.ClearSandboxedDirectory("kvs");
    files.SetSandbox("s");
    files.SaveObject("a/b.json", std::string("text"));
    files.LogToFile("log", "x");
    files.LogToFile("log", "x");
    EXPECT_EQ(files.LoadObject<std::string>("a/b.json"), "text");
    EXPECT_EQ(files.LoadFile("log"), "x\nx\n");
    EXPECT_FALSE(files.LoadObject<int>("missing"));
    EXPECT_THAT(FilesBelow(folder.Path()), ElementsAre("s/a/b.json", "s/log"));
}

TEST_F(SaveFile, PreferencesLastAndSurviveDamage) {
    const std::string file = folder.PathOf("preferences.json");
    disk::Write(file, "[1");
    {
        // The inner block ends this object before the file is opened again, so the values below
        // come from the disk.
        Preferences preferences(file);
        EXPECT_EQ(preferences.GetFloat("volume", 1), 1);
        preferences.SetFloat("volume", 0.3f);
        PlayerPrefsKeyValueStorage(preferences).Save("empty", "");
    }
    Preferences again(file);
    EXPECT_EQ(again.GetFloat("volume", 1), 0.3f);
    EXPECT_EQ(PlayerPrefsKeyValueStorage(again).Load("empty"), "");
    EXPECT_EQ(disk::Read(file + ".damaged"), "[1");
}

TEST_F(SaveFile, OneGameAtATimeUsesAFolder) {
    setenv("XDG_DATA_HOME", folder.Path().c_str(), true);
    EXPECT_EQ(Folders::OfUser().data, folder.PathOf("vezado-defence"));
    setenv("XDG_DATA_HOME", "relative", true);
    EXPECT_THAT(Folders::OfUser().data, testing::EndsWith("/.local/share/vezado-defence"));
    // The environment belongs to the whole process and would otherwise affect later tests.
    unsetenv("XDG_DATA_HOME");

    const Folders folders = Folders::Under(folder.PathOf("a/home"));
    {
        const FolderLock first(folders);
        // The lock must also hold against a second attempt from the same process, and must end
        // with the first object.
        EXPECT_THROW(FolderLock{folders}, FolderInUse);
    }
    EXPECT_NO_THROW(FolderLock{folders});
}

TEST_F(SaveFile, ThePackedGameDataComesBack) {
    std::string packed = GameModelUtil::Write(*SmallGame());
    disk::Write(GameModelUtil::FilePath(folder.Path()), packed);
    EXPECT_EQ(GameModelUtil::Load(nullptr, folder.Path()).Result()->towers.Length(), SmallGame()->towers.Length());
    host::TestHost host;
    services::Context online(host.Settings());
    host.PublishFile(GameModelUtil::FilePath("/data"), packed);
    EXPECT_EQ(loop.Await(GameModelUtil::Load(&online, host.Url() + "/data"))->rankInfo.Length(), 6);

    packed[4] = 1;  // the upper half of the version
    EXPECT_THROW(GameModelUtil::Read(packed), DamagedData);
}

TEST_F(SaveFile, TheToolMakesShowsAndChangesAPlayer) {
    TestDevice device;
    std::ostringstream out, errors;
    const auto run = [&](std::vector<std::string> arguments) {
        out.str("");
        errors.str("");
        return RunSaveFileTool(arguments, device.online.settings, out, errors);
    };
    const std::string home = device.home.Path(), input = folder.PathOf("input.json");
    disk::Write(input, R"({"rank": 40, "HasCompletedTutorial": true, "inGameSettings": {"autoPlay": true}})");
    ASSERT_EQ(run({"new", "--home", home, input}), 0) << errors.str();
    EXPECT_EQ(run({"new", "--home", home, input}), 2);
    const ProfileModel& made = device.Load().Profile();
    // The hero and the hints are not in the input: missing fields keep their defaults, even inside
    // a group that is given in part.
    EXPECT_TRUE(made.rank == 40 && made.HasCompletedTutorial() && made.primaryHero == "Ferrin" &&
                made.inGameSettings.gameHints);

    const std::string profile = home + "/" + FilesBelow(home).front();
    ASSERT_EQ(run({"show", profile}), 0);
    json::Value shown = json::Parse(out.str());
    // show prints header and content as one document, and write takes the same form back, keeping
    // the Guid.
    shown.Find("content")->Set("vezadoMoney", 5);
    disk::Write(input, json::Write(shown));
    ASSERT_EQ(run({"write", profile, input}), 0);
    EXPECT_EQ(device.Load().Profile().vezadoMoney, 5);
    run({"show", profile});
    EXPECT_EQ(json::Parse(out.str())["header"]["Guid"], shown["header"]["Guid"]);
    EXPECT_EQ(run({"show", home + "/zelk/player-index-PRODUCTION"}), 0);

    disk::Write(input, R"({"rank": []})");
    EXPECT_EQ(run({"write", profile, input}), 2);
    // 100 bytes keep the 44 of the header whole and cut into the content.
    disk::Write(profile, disk::Read(profile).substr(0, 100));
    EXPECT_EQ(run({"show", profile}), 2);
    EXPECT_THAT(errors.str(), testing::MatchesRegex("savefile: [^\n]*Profile.Save: [^\n]*\n"));
}

}  // namespace
}  // namespace player
