#include "host/Repair.h"

#include <sqlite3.h>

#include <filesystem>
#include <memory>
#include <vector>

#include "host/Database.h"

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

// Its log goes with it, and first: to a new database it would be poison.
std::string SetAside(const std::string& file) {
    std::string aside = file + ".damaged";
    for (int number = 2; fs::exists(aside) || fs::exists(aside + "-wal"); ++number)
        aside = file + ".damaged-" + std::to_string(number);
    if (fs::exists(file + "-wal")) fs::rename(file + "-wal", aside + "-wal");
    fs::remove(file + "-shm");
    fs::rename(file, aside);
    return aside;
}

// Up to the first row that cannot be read. The name is one of our own tables. A host of an older version may have
// written it, without its latest columns.
void CopyRows(const Connection& from, const Connection& to, const std::string& table, const std::string& order) {
    const Statement read = Prepare(from, "SELECT * FROM " + table + " ORDER BY rowid " + order);
    const int columns = sqlite3_column_count(read.get());
    if (columns == 0) return;
    std::string names, places;
    for (int column = 0; column < columns; ++column) {
        const char* comma = column > 0 ? ", " : "";
        names += comma + std::string(sqlite3_column_name(read.get(), column));
        places += comma + std::string("?");
    }
    const Statement write = Prepare(to, "INSERT OR IGNORE INTO " + table + " (" + names + ") VALUES (" + places + ")");
    while (write && sqlite3_step(read.get()) == SQLITE_ROW) {
        for (int column = 0; column < columns; ++column)
            sqlite3_bind_value(write.get(), column + 1, sqlite3_column_value(read.get(), column));
        sqlite3_step(write.get());
        sqlite3_reset(write.get());
    }
}

}  // namespace

std::string DatabaseFile(const std::string& folder) { return folder + "/services.sqlite"; }

std::string DamageOf(const std::string& folder) {
    if (!fs::exists(DatabaseFile(folder))) return {};
    const Connection database = Open(DatabaseFile(folder));
    const Statement check = Prepare(database, "PRAGMA quick_check(1)");
    if (check && sqlite3_step(check.get()) == SQLITE_ROW) return TextOf(check) == "ok" ? "" : TextOf(check);
    const int fault = sqlite3_errcode(database.get());
    const bool isDamage = fault == SQLITE_CORRUPT || fault == SQLITE_NOTADB;  // and not a full disk, for instance
    return isDamage ? sqlite3_errmsg(database.get()) : "";
}

std::string RenewDatabase(const std::string& folder) {
    const std::string aside = SetAside(DatabaseFile(folder));
    { const Database withItsTables(folder); }
    const Connection damaged = Open(aside), renewed = Open(DatabaseFile(folder));
    std::vector<std::string> tables;
    const Statement names = Prepare(renewed, "SELECT name FROM sqlite_schema WHERE type = 'table'");
    while (sqlite3_step(names.get()) == SQLITE_ROW) tables.push_back(TextOf(names));

    sqlite3_exec(renewed.get(), "BEGIN", nullptr, nullptr, nullptr);
    for (const std::string& table : tables) {
        // From both ends, so a damaged place costs no more than what is in it.
        for (const char* order : {"ASC", "DESC"}) CopyRows(damaged, renewed, table, order);
    }
    sqlite3_exec(renewed.get(), "COMMIT", nullptr, nullptr, nullptr);
    return aside;
}

}  // namespace host
