#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace host {

class DatabaseError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// All that the host keeps when it stops, in one file of the data folder. Any thread may use it. While a Rows or a
// Transaction exists, other threads wait.
class Database {
public:
    // Can be made only from a literal, so that no text from outside becomes SQL.
    struct Sql {
        consteval Sql(const char* text) : text(text) {}
        const char* text;
    };

    // The value of one "?". Borrows its text.
    struct Parameter {
        Parameter(std::integral auto number) : number(number) {}
        Parameter(const std::string& text) : text(text) {}
        Parameter(const std::optional<std::string>& text) : text(text) {}

        std::optional<std::int64_t> number;
        std::optional<std::string_view> text;
    };
    using Parameters = std::initializer_list<Parameter>;

    class Rows {
    public:
        Rows(Database& database, Sql sql, Parameters parameters);
        ~Rows();

        bool Next();
        std::int64_t Number(int column) const;
        std::string Text(int column) const;

    private:
        std::lock_guard<std::recursive_mutex> lock_;
        Database& database_;
        sqlite3_stmt* statement_;
    };

    // All changes until Commit, or none: without it the destructor undoes them.
    class Transaction {
    public:
        explicit Transaction(Database& database);
        ~Transaction();
        void Commit();

    private:
        std::lock_guard<std::recursive_mutex> lock_;
        Database& database_;
    };

    // Makes the folder and the file if need be, for their owner alone, and brings the tables up to date.
    explicit Database(const std::string& folder);
    ~Database();

    Rows Query(Sql sql, Parameters parameters = {}) { return Rows(*this, sql, parameters); }
    // The first column of the first row; 0 or nothing when there is none.
    std::int64_t Number(Sql sql, Parameters parameters = {});
    std::optional<std::string> Text(Sql sql, Parameters parameters = {});
    // The number of rows that it changed.
    int Run(Sql sql, Parameters parameters = {});

private:
    void Migrate();
    void Execute(const std::string& script);
    sqlite3_stmt* Prepared(Sql sql);
    [[noreturn]] void Fail() const;
    void Close();

    std::string path_;
    sqlite3* connection_ = nullptr;
    std::recursive_mutex mutex_;
    std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

}  // namespace host
