#include "server/Database.h"
#include <sqlite3.h>
#include <stdexcept>

Database::Database(const std::string& file)
    : _file(nullptr, sqlite3_close) {
    sqlite3* opened = nullptr;
    int code = sqlite3_open(file.c_str(), &opened);
    _file.reset(opened);
    if (code != SQLITE_OK)
        throw std::runtime_error(file + ": " + sqlite3_errmsg(opened));
    sqlite3_busy_timeout(opened, 2000);
    Run("PRAGMA journal_mode=WAL");
    Run("PRAGMA synchronous=NORMAL");
}

void Database::Fail() const { throw std::runtime_error(std::string("The database failed: ") + sqlite3_errmsg(_file.get())); }

std::vector<Database::Row> Database::Run(const char* statement, std::initializer_list<std::string_view> values) {
    sqlite3_stmt* made = nullptr;
    if (sqlite3_prepare_v2(_file.get(), statement, -1, &made, nullptr) != SQLITE_OK)
        Fail();
    std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> prepared(made, sqlite3_finalize);
    int place = 0;
    for (std::string_view value : values)
        sqlite3_bind_text(made, ++place, value.empty() ? "" : value.data(), int(value.size()), SQLITE_STATIC);
    std::vector<Row> rows;
    int code;
    while ((code = sqlite3_step(made)) == SQLITE_ROW) {
        Row& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(made); i++) {
            auto* text = static_cast<const char*>(sqlite3_column_blob(made, i));
            row.emplace_back(text ? text : "", size_t(sqlite3_column_bytes(made, i)));
        }
    }
    if (code != SQLITE_DONE)
        Fail();
    return rows;
}

Transaction::~Transaction() {
    sqlite3* file = _database._file.get();
    if (!sqlite3_get_autocommit(file))  // still open: after a full disk, SQLite has ended it by itself
        sqlite3_exec(file, "ROLLBACK", nullptr, nullptr, nullptr);
}
