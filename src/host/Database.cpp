/*
 * Keeps one SQLite connection and a cache of prepared statements, both guarded by a recursive
 * mutex. A query makes a Rows, which holds the mutex while it lives and gives its statement back
 * to the cache at its end; the short forms for one value or one change each wrap such a Rows and
 * step it once. A Transaction holds the same mutex, so its own thread can go on querying while
 * others wait. Opening the file also brings its tables up to date, and the count of steps done is
 * kept in SQLite's user_version.
 */
#include "host/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>

#include "host/Repair.h"

namespace host {
namespace {

// A rank is added up from counts of parts of the board, so that nobody counts all that is above it.
constexpr char kScoreCounts[] = R"(
    DELETE FROM scores WHERE owner != user;  -- guests', who could take every prize
    DROP INDEX scoresInOrder;
    -- The best has the least; of two equal scores, the earlier one.
    ALTER TABLE scores ADD COLUMN place INTEGER NOT NULL DEFAULT 0;
    UPDATE scores SET place = ((-1 - score) << 32) + number;
    CREATE INDEX scoresInPlace ON scores (board, place);

    -- How many scores there are from one place to the next. Small parts make up level 1, and large ones, each of whole
    -- small ones, level 2.
    CREATE TABLE scoreCounts (
        board TEXT NOT NULL, level INTEGER NOT NULL, first INTEGER NOT NULL, size INTEGER NOT NULL,
        PRIMARY KEY (board, level, first)) WITHOUT ROWID;
    INSERT INTO scoreCounts
        SELECT board, level, iif(part = 0, -1 << 63, min(place)), count(*) FROM (
            SELECT board, place, level,
                (row_number() OVER (PARTITION BY board, level ORDER BY place) - 1) / width AS part
            FROM scores, (SELECT 1 AS level, 64 AS width UNION SELECT 2, 8192))
        GROUP BY board, level, part;

    CREATE TRIGGER scoreAdded AFTER INSERT ON scores BEGIN
        UPDATE scores SET place = ((-1 - score) << 32) + number WHERE number = new.number;
        INSERT OR IGNORE INTO scoreCounts VALUES (new.board, 1, -1 << 63, 0), (new.board, 2, -1 << 63, 0);
        UPDATE scoreCounts SET size = size + 1 WHERE board = new.board AND level = 1 AND first = (
            SELECT max(first) FROM scoreCounts WHERE board = new.board AND level = 1 AND
                first <= (SELECT place FROM scores WHERE number = new.number));
        UPDATE scoreCounts SET size = size + 1 WHERE board = new.board AND level = 2 AND first = (
            SELECT max(first) FROM scoreCounts WHERE board = new.board AND level = 2 AND
                first <= (SELECT place FROM scores WHERE number = new.number));
    END;
    CREATE TRIGGER scoreRemoved AFTER DELETE ON scores BEGIN
        UPDATE scoreCounts SET size = size - 1 WHERE board = old.board AND level = 1 AND first = (
            SELECT max(first) FROM scoreCounts WHERE board = old.board AND level = 1 AND first <= old.place);
        UPDATE scoreCounts SET size = size - 1 WHERE board = old.board AND level = 2 AND first = (
            SELECT max(first) FROM scoreCounts WHERE board = old.board AND level = 2 AND first <= old.place);
    END;

    -- Full parts are halved.
    CREATE TRIGGER smallPartFull AFTER UPDATE ON scoreCounts WHEN new.level = 1 AND new.size >= 128 BEGIN
        INSERT INTO scoreCounts SELECT board, 1, place, new.size - 64 FROM scores
            WHERE board = new.board AND place >= new.first ORDER BY place LIMIT 1 OFFSET 64;
        UPDATE scoreCounts SET size = 64 WHERE board = new.board AND level = 1 AND first = new.first;
    END;
    CREATE TRIGGER largePartFull AFTER UPDATE ON scoreCounts WHEN new.level = 2 AND new.size >= 16384 BEGIN
        INSERT INTO scoreCounts SELECT new.board, 2, middle, new.size - sum(size) FROM scoreCounts, (
                SELECT max(first) AS middle FROM scoreCounts WHERE board = new.board AND level = 1 AND first <= (
                    SELECT place FROM scores WHERE board = new.board AND place >= new.first
                    ORDER BY place LIMIT 1 OFFSET 8192))
            WHERE board = new.board AND level = 1 AND first >= new.first AND first < middle;
        UPDATE scoreCounts SET size = size - (
                SELECT size FROM scoreCounts WHERE board = new.board AND level = 2 AND first > new.first
                ORDER BY first LIMIT 1)
            WHERE board = new.board AND level = 2 AND first = new.first;
    END;
)";

// Step N leads from version N to N + 1. Never change one: add the next.
constexpr const char* kMigrations[] = {R"(
    CREATE TABLE accounts (
        id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE, passwordHash TEXT NOT NULL, shortcode TEXT NOT NULL,
        displayName TEXT NOT NULL, age INTEGER NOT NULL DEFAULT 0, avatar INTEGER NOT NULL DEFAULT 0,
        country TEXT NOT NULL DEFAULT '', continent TEXT NOT NULL DEFAULT '', createdAt INTEGER NOT NULL);
    CREATE TABLE sessions (number INTEGER PRIMARY KEY, hash TEXT NOT NULL UNIQUE, account TEXT NOT NULL);
    CREATE INDEX sessionsOfAccount ON sessions (account);
    CREATE TABLE playSessions (
        account TEXT PRIMARY KEY, sessionHash TEXT NOT NULL, gameState TEXT NOT NULL, expiresAt INTEGER NOT NULL);
    CREATE TABLE files (
        owner TEXT NOT NULL, name TEXT NOT NULL, isPublic INTEGER NOT NULL, size INTEGER NOT NULL, etag TEXT NOT NULL,
        options TEXT NOT NULL, data TEXT NOT NULL, PRIMARY KEY (owner, name));
    CREATE TABLE balances (
        account TEXT NOT NULL, wallet TEXT NOT NULL, currency TEXT NOT NULL, amount INTEGER NOT NULL,
        PRIMARY KEY (account, wallet, currency));
    CREATE TABLE scores (
        number INTEGER PRIMARY KEY, board TEXT NOT NULL, user TEXT NOT NULL, owner TEXT NOT NULL,
        score INTEGER NOT NULL, metadata TEXT NOT NULL, UNIQUE (board, user));
    CREATE INDEX scoresInOrder ON scores (board, score DESC, number);
    CREATE INDEX scoresOfOwner ON scores (owner);
    CREATE TABLE messages (
        number INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, account TEXT NOT NULL, channel TEXT NOT NULL,
        createdAt INTEGER NOT NULL, payload TEXT NOT NULL);
    CREATE INDEX messagesOfAccount ON messages (account, channel);
    CREATE TABLE challenges (code TEXT PRIMARY KEY, owner TEXT NOT NULL, listing TEXT NOT NULL, data TEXT NOT NULL);
    CREATE INDEX challengesOfOwner ON challenges (owner);
    CREATE TABLE events (
        number INTEGER PRIMARY KEY, receivedAt INTEGER NOT NULL, source TEXT NOT NULL, name TEXT NOT NULL,
        form TEXT NOT NULL);
)",
                                       kScoreCounts, R"(
    DELETE FROM scoreCounts WHERE board NOT IN (SELECT board FROM scores);
    CREATE TRIGGER lastScoreRemoved AFTER DELETE ON scores
        WHEN NOT EXISTS (SELECT 1 FROM scores WHERE board = old.board) BEGIN
        DELETE FROM scoreCounts WHERE board = old.board;
    END;
)"};

// How long SQLite tries again for a lock that another connection holds, such as a command of the
// tool beside a running host, before it reports an error.
constexpr int kWaitForOtherProcess = 5000;  // milliseconds

}  // namespace

Database::Database(const std::string& folder) : path_(DatabaseFile(folder)) {
    // True only when a folder was made, so one that was already there keeps its permissions.
    if (std::filesystem::create_directories(folder))
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    // The files that SQLite makes beside it take its permissions.
    if (const int file = open(path_.c_str(), O_CREAT | O_EXCL | O_CLOEXEC, 0600); file >= 0) close(file);
    try {
        // There is no SQLITE_OPEN_CREATE, so SQLite never makes the file itself, with wider
        // permissions than the 0600 above. A failed open may still leave a connection, from which
        // Fail reads the message.
        if (sqlite3_open_v2(path_.c_str(), &connection_, SQLITE_OPEN_READWRITE, nullptr) != SQLITE_OK) Fail();
        // Set before the first statement, as both the change of journal mode and the BEGIN in
        // Migrate can meet the lock of another process.
        sqlite3_busy_timeout(connection_, kWaitForOtherProcess);
        // A commit is with the system before it is acknowledged, so no end of this process loses it. A power cut may
        // lose the last ones, and damages nothing.
        Execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
        Migrate();
    } catch (...) {
        // The destructor does not run for an object whose constructor threw, so the connection has
        // to be given up here.
        Close();
        throw;
    }
}

Database::~Database() { Close(); }

// The statements go first: sqlite3_close refuses while one is left, and the connection would stay
// open. Both calls accept null, which covers a statement that failed to compile and a connection
// that was never made.
void Database::Close() {
    for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
    sqlite3_close(connection_);
}

// Runs the steps that the file lacks in one transaction, so a failing step undoes the earlier ones
// and their version numbers too. The version is read after the write lock is taken: of two
// processes that start together, the second waits and then finds the work done. A new file has
// version 0 and runs all three steps; one at version 2 runs only the last.
void Database::Migrate() {
    Transaction transaction(*this);
    std::int64_t version = Number("PRAGMA user_version");
    if (version < 0 || version > std::ssize(kMigrations))
        throw DatabaseError(path_ + ": it was written by a newer version of the host");
    for (; version < std::ssize(kMigrations); ++version)
        Execute(kMigrations[version] + ("PRAGMA user_version = " + std::to_string(version + 1)));
    transaction.Commit();
}

// For scripts of several statements, of which Prepared would compile only the first. It takes no
// lock, which suffices while only the constructor leads here.
void Database::Execute(const std::string& script) {
    if (sqlite3_exec(connection_, script.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) Fail();
}

// The key is the literal's address, not its characters, so equal texts in two places may be
// compiled twice. The caller must hold the mutex. A Rows has to be gone before its thread queries
// the same literal again, as both would step one statement. After a failure the entry stays null,
// and the next call tries again.
sqlite3_stmt* Database::Prepared(Sql sql) {
    sqlite3_stmt*& statement = statements_[sql.text];
    if (!statement && sqlite3_prepare_v2(connection_, sql.text, -1, &statement, nullptr) != SQLITE_OK) Fail();
    return statement;
}

// Reads the message of the connection's latest call, so nothing else may be called on it in
// between.
void Database::Fail() const { throw DatabaseError(path_ + ": " + sqlite3_errmsg(connection_)); }

// An SQL NULL, such as sum() gives over no rows, also comes back as 0.
std::int64_t Database::Number(Sql sql, Parameters parameters) {
    Rows rows = Query(sql, parameters);
    return rows.Next() ? rows.Number(0) : 0;
}

// No row gives nothing, but a row that holds NULL gives an empty string.
std::optional<std::string> Database::Text(Sql sql, Parameters parameters) {
    Rows rows = Query(sql, parameters);
    return rows.Next() ? std::optional(rows.Text(0)) : std::nullopt;
}

// The count leaves out rows that triggers changed. It is read while `rows` still holds the mutex,
// or another thread's statement could replace it. After BEGIN or COMMIT it is left over from an
// earlier statement and means nothing.
int Database::Run(Sql sql, Parameters parameters) {
    Rows rows = Query(sql, parameters);
    rows.Next();
    return sqlite3_changes(connection_);
}

// The lock is the first member, so it is held before Prepared touches the cache, and released only
// after the destructor has reset the statement.
Database::Rows::Rows(Database& database, Sql sql, Parameters parameters)
    : lock_(database.mutex_), database_(database), statement_(database.Prepared(sql)) {
    int index = 0;
    for (const auto& [number, text] : parameters) {
        // SQLite numbers the placeholders from 1.
        ++index;
        // SQLITE_TRANSIENT has SQLite copy the text, which a Parameter only borrows and which may
        // be gone before the first step. An empty optional has neither number nor text, and
        // becomes NULL.
        const int status =
            number ? sqlite3_bind_int64(statement_, index, *number)
            : text ? sqlite3_bind_text64(statement_, index, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8)
                   : sqlite3_bind_null(statement_, index);
        if (status != SQLITE_OK) database_.Fail();
    }
}

// The reset ends the statement's hold on the file and readies it for its next use; clearing the
// bindings frees the copied texts.
Database::Rows::~Rows() {
    sqlite3_reset(statement_);
    sqlite3_clear_bindings(statement_);
}

// Columns may be read only after this returned true. A broken constraint, or a lock not had in
// time, throws.
bool Database::Rows::Next() {
    const int status = sqlite3_step(statement_);
    if (status != SQLITE_ROW && status != SQLITE_DONE) database_.Fail();
    return status == SQLITE_ROW;
}

std::int64_t Database::Rows::Number(int column) const { return sqlite3_column_int64(statement_, column); }

// The length is asked for after the text, so that it is that of the UTF-8 form, and a zero byte
// inside does not cut the value short. SQLite's own buffer lasts only until the next step or
// reset, hence the copy.
std::string Database::Rows::Text(int column) const {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
    return text ? std::string(text, sqlite3_column_bytes(statement_, column)) : std::string();
}

// IMMEDIATE takes the write lock at once. A transaction that began by reading could fail at its
// first write, if another process had written since, and waiting would not help. Transactions do
// not nest: the mutex lets the same thread in, but SQLite refuses the second BEGIN.
Database::Transaction::Transaction(Database& database) : lock_(database.mutex_), database_(database) {
    database_.Run("BEGIN IMMEDIATE");
}

// Autocommit is back on after a successful COMMIT, or when SQLite itself rolled back after an
// error; then there is nothing to undo. The result is ignored, as a destructor must not throw.
Database::Transaction::~Transaction() {
    if (!sqlite3_get_autocommit(database_.connection_))
        sqlite3_exec(database_.connection_, "ROLLBACK", nullptr, nullptr, nullptr);
}

// If this throws, the transaction is still open or already undone, and the destructor deals with
// either.
void Database::Transaction::Commit() { database_.Run("COMMIT"); }

}  // namespace host
