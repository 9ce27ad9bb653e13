#include "engine/device/Preferences.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include <fcntl.h>
#include <filesystem>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Preferences {

static sqlite3* File = nullptr;
static std::string Folder;

static bool IsBroken(int code) { return (code & 0xFF) == SQLITE_CORRUPT || (code & 0xFF) == SQLITE_NOTADB; }

static int TryOpen(const std::string& path) {
    int made = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);      // before SQLite would make it readable by all
    if (made >= 0) {
        fchmod(made, 0600);
        close(made);
    }
    int code = sqlite3_open_v2(path.c_str(), &File, SQLITE_OPEN_READWRITE, nullptr);
    if (code != SQLITE_OK)
        return code;
    sqlite3_busy_timeout(File, 2000);
    code = sqlite3_exec(File, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL; PRAGMA secure_delete=ON;"
                              "CREATE TABLE IF NOT EXISTS preference (key TEXT PRIMARY KEY, value) WITHOUT ROWID;", nullptr, nullptr, nullptr);
    if (code != SQLITE_OK)
        return code;
    bool whole = false;
    code = sqlite3_exec(File, "PRAGMA quick_check(1)", [](void* result, int, char** row, char**) {
        *static_cast<bool*>(result) = row[0] && std::string_view(row[0]) == "ok";
        return 0;
    }, &whole, nullptr);
    return code == SQLITE_OK && !whole ? SQLITE_CORRUPT : code;
}

static void Open() {
    std::string folder = Device::DataFolder(), path = folder + "/preferences.db";
    if (File && folder == Folder)
        return;
    Close();
    Folder = folder;
    int code = TryOpen(path);
    if (IsBroken(code)) {
        Log::Error("The preferences are broken and begin anew; the old ones are kept as {0}.broken", path);
        Close();
        std::error_code error;
        std::filesystem::rename(path, path + ".broken", error);
        std::filesystem::remove(path + "-wal", error);
        std::filesystem::remove(path + "-shm", error);
        code = TryOpen(path);
    }
    if (code != SQLITE_OK) {
        Log::Error("The preferences in {0} can't be used and last only until the game ends: {1}", path, sqlite3_errstr(code));
        Close();
        sqlite3_open(":memory:", &File);
        sqlite3_exec(File, "CREATE TABLE preference (key TEXT PRIMARY KEY, value) WITHOUT ROWID", nullptr, nullptr, nullptr);
    }
}

void Close() {
    sqlite3_close(File);
    File = nullptr;
}

/// One statement about one key.
class Statement {
public:
    Statement(const char* text, std::string_view key) {
        Open();
        sqlite3_prepare_v2(File, text, -1, &_statement, nullptr);
        sqlite3_bind_text(_statement, 1, key.data(), int(key.size()), SQLITE_STATIC);
    }
    Statement(const Statement&) = delete;
    ~Statement() { sqlite3_finalize(_statement); }

    sqlite3_stmt* Get() const { return _statement; }
    /// Whether there is a row.
    bool Run() {
        int code = sqlite3_step(_statement);
        if (code != SQLITE_ROW && code != SQLITE_DONE)
            Log::Error("The preferences failed: {0}", sqlite3_errmsg(File));
        return code == SQLITE_ROW;
    }

private:
    sqlite3_stmt* _statement = nullptr;
};

static constexpr const char* READ = "SELECT value FROM preference WHERE key = ?";
static constexpr const char* WRITE = "INSERT OR REPLACE INTO preference VALUES (?, ?)";

int GetInt(std::string_view key, int otherwise) {
    Statement read(READ, key);
    return read.Run() && sqlite3_column_type(read.Get(), 0) == SQLITE_INTEGER ? sqlite3_column_int(read.Get(), 0) : otherwise;
}

std::string GetString(std::string_view key) {
    Statement read(READ, key);
    if (!read.Run() || sqlite3_column_type(read.Get(), 0) != SQLITE_TEXT)
        return {};
    auto text = reinterpret_cast<const char*>(sqlite3_column_text(read.Get(), 0));
    return {text, size_t(sqlite3_column_bytes(read.Get(), 0))};
}

void SetInt(std::string_view key, int value) {
    Statement write(WRITE, key);
    sqlite3_bind_int(write.Get(), 2, value);
    write.Run();
}

void SetString(std::string_view key, std::string_view value) {
    Statement write(WRITE, key);
    sqlite3_bind_text(write.Get(), 2, value.empty() ? "" : value.data(), int(value.size()), SQLITE_STATIC);
    write.Run();
}

bool Has(std::string_view key) { return Statement(READ, key).Run(); }
void Delete(std::string_view key) { Statement("DELETE FROM preference WHERE key = ?", key).Run(); }

}
