#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

/// What the local servers keep, in an SQLite file. It outlives a killed server.
class Database {
public:
    /// Throws std::runtime_error when the file can't be used.
    explicit Database(const std::string& file);
    Database(const Database&) = delete;
    ~Database();

    using Row = std::vector<std::string>;
    /// One statement; the values fill its question marks.
    std::vector<Row> Run(const char* statement, std::initializer_list<std::string_view> values = {});

private:
    [[noreturn]] void Fail() const;

    struct sqlite3* _file = nullptr;
};

/// What is done meanwhile is kept as a whole, or, without Commit, not at all.
class Transaction {
public:
    explicit Transaction(Database& database) : _database(database) { _database.Run("BEGIN IMMEDIATE"); }
    Transaction(const Transaction&) = delete;
    ~Transaction() {
        if (!_done)
            _database.Run("ROLLBACK");
    }
    void Commit() {
        _database.Run("COMMIT");
        _done = true;
    }

private:
    Database& _database;
    bool _done = false;
};
