#include "host/Repair.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <filesystem>

#include "host/Database.h"
#include "util/TemporaryFolder.h"

namespace {

int renamesBeforeDeath = -1;  // of this process; -1 for ever

}  // namespace

// Stands in for the system's, which does the same.
extern "C" int rename(const char* from, const char* to) noexcept {
    if (renamesBeforeDeath >= 0 && renamesBeforeDeath-- == 0) raise(SIGKILL);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace host {
namespace {

namespace fs = std::filesystem;

// The last change stands only in the log, and half of the rest is gone. So much that SQLite lets the log be.
void MakeDamaged(const std::string& folder) {
    const util::TemporaryFolder running;
    Database database(running.Path());
    {
        Database::Transaction transaction(database);
        for (int i = 0; i < 10'000; ++i)
            database.Run("INSERT INTO events (receivedAt, source, name, form) VALUES (?, 'here', 'played', 'a match')",
                         {i});
        transaction.Commit();
    }
    database.Number("PRAGMA wal_checkpoint(TRUNCATE)");
    database.Run("INSERT INTO balances VALUES ('ann', 'prizes', 'acorns', 500)");
    for (const char* log : {"", "-wal"}) fs::copy_file(DatabaseFile(running.Path()) + log, DatabaseFile(folder) + log);
    fs::resize_file(DatabaseFile(folder), fs::file_size(DatabaseFile(folder)) / 2);
}

TEST(Repair, GoesOnAfterAKillWithAllThatTheLogHas) {
    for (const int kill : {0, 1}) {
        const util::TemporaryFolder folder;
        MakeDamaged(folder.Path());
        ASSERT_NE(DamageOf(folder.Path()), "");
        if (fork() == 0) {
            renamesBeforeDeath = kill;
            RenewDatabase(folder.Path());
            _exit(0);
        }
        int status = 0;
        wait(&status);
        ASSERT_TRUE(WIFSIGNALED(status)) << kill;

        if (!DamageOf(folder.Path()).empty()) RenewDatabase(folder.Path());
        EXPECT_EQ(Database(folder.Path()).Number("SELECT amount FROM balances"), 500) << kill;
    }
}

// Once there is no room for the copy of the damaged one, once only for the new one.
TEST(Repair, ChangesNothingWhenTheDiskIsFull) {
    for (const int percentOfTheFile : {50, 100}) {
        const util::TemporaryFolder folder;
        MakeDamaged(folder.Path());
        if (fork() == 0) {
            signal(SIGXFSZ, SIG_IGN);
            const rlim_t most = fs::file_size(DatabaseFile(folder.Path())) * percentOfTheFile / 100;
            const rlimit limit{most, most};
            setrlimit(RLIMIT_FSIZE, &limit);
            try {
                RenewDatabase(folder.Path());
            } catch (const std::runtime_error&) { _exit(1); }
            _exit(0);
        }
        int status = 0;
        wait(&status);
        EXPECT_EQ(WEXITSTATUS(status), 1) << percentOfTheFile;
        EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 2) << "the database and its log";

        RenewDatabase(folder.Path());
        EXPECT_EQ(Database(folder.Path()).Number("SELECT amount FROM balances"), 500) << percentOfTheFile;
    }
}

}  // namespace
}  // namespace host
