#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// What the local servers keep, in an SQLite file. It outlives a killed server.
class Database {
public:
    /// Throws std::runtime_error when the file can't be used.
    explicit Database(const std::string& file);

    using Row = std::vector<std::string>;
    /// One statement; the values fill its question marks.
    std::vector<Row> Run(const char* statement, std::initializer_list<std::string_view> values = {});

private:
    friend class Transaction;
    [[noreturn]] void Fail() const;

    std::unique_ptr<struct sqlite3, int (*)(sqlite3*)> _file;
};

/// What is done meanwhile is kept as a whole, or, without Commit, not at all.
class Transaction {
public:
    explicit Transaction(Database& database)
        : _database(database) {
        _database.Run("BEGIN IMMEDIATE");
    }
    Transaction(const Transaction&) = delete;
    ~Transaction();
    void Commit() { _database.Run("COMMIT"); }

private:
    Database& _database;
};
