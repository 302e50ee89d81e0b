#include "host/Repair.h"

#include <sqlite3.h>

#include <filesystem>
#include <memory>
#include <stdexcept>
#include <vector>

#include "host/Database.h"
#include "util/Scope.h"

namespace host {
namespace {

namespace fs = std::filesystem;

using Connection = std::unique_ptr<sqlite3, decltype(&sqlite3_close)>;
using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

Connection Open(const std::string& file) {
    sqlite3* connection = nullptr;
    sqlite3_open_v2(file.c_str(), &connection, SQLITE_OPEN_READWRITE, nullptr);
    return Connection(connection, sqlite3_close);
}

// Null where that cannot be read.
Statement Prepare(const Connection& connection, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(connection.get(), sql.c_str(), -1, &statement, nullptr);
    return Statement(statement, sqlite3_finalize);
}

std::string TextOf(const Statement& row) { return reinterpret_cast<const char*>(sqlite3_column_text(row.get(), 0)); }

std::string FreeNameBeside(const std::string& file) {
    std::string aside = file + ".damaged";
    for (int number = 2; fs::exists(aside) || fs::exists(aside + "-wal"); ++number)
        aside = file + ".damaged-" + std::to_string(number);
    return aside;
}

void CopyWithLog(const std::string& file, const std::string& to) {
    if (fs::exists(file + "-wal")) fs::copy_file(file + "-wal", to + "-wal");
    fs::copy_file(file, to);
}

// A full disk must not pass for damage.
void RequireWritten(int status, const Connection& database) {
    if (status == SQLITE_FULL || status == SQLITE_IOERR) throw std::runtime_error(sqlite3_errmsg(database.get()));
}

// Copies rows up to the first that cannot be read. True if all could be read. `table` is one of our own names, so it
// may stand in SQL. A host of an older version may have written the table, without its latest columns.
bool CopyRows(const Connection& from, const Connection& to, const std::string& table, const std::string& order) {
    const Statement read = Prepare(from, "SELECT * FROM " + table + " ORDER BY rowid " + order);
    const int columns = sqlite3_column_count(read.get());
    if (columns == 0) return false;
    std::string names, places;
    for (int column = 0; column < columns; ++column) {
        const char* comma = column > 0 ? ", " : "";
        names += comma + std::string(sqlite3_column_name(read.get(), column));
        places += comma + std::string("?");
    }
    const Statement write = Prepare(to, "INSERT OR IGNORE INTO " + table + " (" + names + ") VALUES (" + places + ")");
    int status = SQLITE_ERROR;
    while (write && (status = sqlite3_step(read.get())) == SQLITE_ROW) {
        for (int column = 0; column < columns; ++column)
            sqlite3_bind_value(write.get(), column + 1, sqlite3_column_value(read.get(), column));
        RequireWritten(sqlite3_step(write.get()), to);
        sqlite3_reset(write.get());
    }
    return status == SQLITE_DONE;
}

std::string CopyOf(const std::string& folder) { return folder + "/services.copy"; }

std::string RenewedIn(const std::string& folder) { return folder + "/services.renewed"; }

// Puts the renewed database in the place of the damaged one, whose log would spoil it. If the host is killed in
// between, the next start goes on here: the damaged file may have lost its log by then, and must not be read again.
void PutInPlace(const std::string& folder) {
    const std::string file = DatabaseFile(folder), renewed = RenewedIn(folder);
    if (!fs::exists(renewed)) return;
    for (const char* log : {"-wal", "-shm"}) fs::remove(file + log);
    fs::rename(renewed, file);
}

}  // namespace

std::string DatabaseFile(const std::string& folder) { return folder + "/services.sqlite"; }

std::string DamageOf(const std::string& folder) {
    PutInPlace(folder);
    if (!fs::exists(DatabaseFile(folder))) return {};
    const Connection database = Open(DatabaseFile(folder));
    const Statement check = Prepare(database, "PRAGMA quick_check(1)");
    if (check && sqlite3_step(check.get()) == SQLITE_ROW) return TextOf(check) == "ok" ? "" : TextOf(check);
    const int fault = sqlite3_errcode(database.get());
    const bool isDamage = fault == SQLITE_CORRUPT || fault == SQLITE_NOTADB;  // and not a full disk, for instance
    return isDamage ? sqlite3_errmsg(database.get()) : "";
}

void KeepCopy(const std::string& folder) {
    const std::string copy = CopyOf(folder), made = copy + ".new";
    fs::remove(made);  // of a run that was killed
    const Connection database = Open(DatabaseFile(folder));
    const Statement write = Prepare(database, "VACUUM INTO ?");
    sqlite3_bind_text(write.get(), 1, made.c_str(), -1, SQLITE_STATIC);
    if (sqlite3_step(write.get()) != SQLITE_DONE) throw std::runtime_error(sqlite3_errmsg(database.get()));
    fs::permissions(made, fs::perms::owner_read | fs::perms::owner_write);
    fs::rename(made, copy);
}

// The new one is made beside it, so that a kill costs nothing.
std::string RenewDatabase(const std::string& folder) {
    const std::string file = DatabaseFile(folder), workshop = folder + "/renewed", aside = FreeNameBeside(file);
    bool isMade = false;
    const util::OnScopeExit tidyUp([&] {
        std::error_code ignored;
        fs::remove_all(workshop, ignored);
        for (const char* log : {"", "-wal", "-shm"})
            if (!isMade) fs::remove(aside + log, ignored);
    });
    CopyWithLog(file, aside);
    fs::remove_all(workshop);  // of a run that was killed
    { const Database withItsTables(workshop); }
    {
        const Connection damaged = Open(aside), copy = Open(CopyOf(folder)), renewed = Open(DatabaseFile(workshop));
        std::vector<std::string> tables;
        const Statement names = Prepare(renewed, "SELECT name FROM sqlite_schema WHERE type = 'table'");
        while (sqlite3_step(names.get()) == SQLITE_ROW) tables.push_back(TextOf(names));

        sqlite3_exec(renewed.get(), "BEGIN", nullptr, nullptr, nullptr);
        for (const std::string& table : tables) {
            if (CopyRows(damaged, renewed, table, "ASC")) continue;
            // Reads from the other end too, so that only the rows in the damaged place are lost. These may be in the
            // copy.
            CopyRows(damaged, renewed, table, "DESC");
            CopyRows(copy, renewed, table, "ASC");
        }
        RequireWritten(sqlite3_exec(renewed.get(), "COMMIT", nullptr, nullptr, nullptr), renewed);
        // Only the file is moved, not its log.
        RequireWritten(sqlite3_wal_checkpoint_v2(renewed.get(), nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr),
                       renewed);
    }
    isMade = true;
    fs::rename(DatabaseFile(workshop), RenewedIn(folder));
    PutInPlace(folder);
    return aside;
}

}  // namespace host
