/*
 * Stores small values by key in an SQLite file in the data folder. Each access builds a Statement,
 * whose constructor calls Open, so the file is opened on first use and again when the folder
 * changes. A broken file is set aside for a new one; if the file can't be used or written,
 * GoOnInMemory replaces the connection with a copy in memory, and the callers notice nothing. All
 * of them share the one connection `File`.
 */
#include "engine/device/Preferences.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Preferences {

static constexpr const char* CREATE = "CREATE TABLE IF NOT EXISTS preference (key TEXT PRIMARY KEY, value) WITHOUT ROWID";

static sqlite3* File = nullptr;
static std::string Folder;

// The low byte holds the basic code: the extended 267 is 256 + 11, and 11 is SQLITE_CORRUPT.
static bool IsBroken(int code) { return (code & 0xFF) == SQLITE_CORRUPT || (code & 0xFF) == SQLITE_NOTADB; }

static int TryOpen(const std::string& path) {
    int made = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);  // before SQLite would make it readable by all
    if (made >= 0) {
        // The mode given to open counts only for a new file; this narrows an existing one too.
        fchmod(made, 0600);
        // Must be closed before SQLite opens the file, because closing any descriptor drops the
        // process's POSIX locks on it.
        close(made);
    }
    int code = sqlite3_open_v2(path.c_str(), &File, SQLITE_OPEN_READWRITE, nullptr);
    if (code != SQLITE_OK)
        return code;
    // Another program that holds the lock gets two seconds to finish before a statement fails.
    sqlite3_busy_timeout(File, 2000);
    code = sqlite3_exec(File, "PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL; PRAGMA secure_delete=ON", nullptr, nullptr,
                        nullptr);
    if (code == SQLITE_OK)
        code = sqlite3_exec(File, CREATE, nullptr, nullptr, nullptr);
    if (code != SQLITE_OK)
        return code;
    bool whole = false;
    code = sqlite3_exec(
        File, "PRAGMA quick_check(1)",
        [](void* result, int, char** row, char**) {
            *static_cast<bool*>(result) = row[0] && std::string_view(row[0]) == "ok";
            // Anything but 0 would abort the query.
            return 0;
        },
        &whole, nullptr);
    // Damage is reported as a row of text while the call itself succeeds, so it is turned into a
    // code that IsBroken knows.
    return code == SQLITE_OK && !whole ? SQLITE_CORRUPT : code;
}

/// With all that can still be read from the file.
static void GoOnInMemory(int code) {
    Log::Error("The preferences in {0} can't be written and last only until the game ends: {1}", Folder, sqlite3_errstr(code));
    sqlite3* memory = nullptr;
    sqlite3_open(":memory:", &memory);
    // The old connection is the source of the copy and must stay open until the copy is finished.
    if (sqlite3_backup* copy = File ? sqlite3_backup_init(memory, "main", File, "main") : nullptr) {
        sqlite3_backup_step(copy, -1);
        sqlite3_backup_finish(copy);
    }
    // If nothing could be copied, the table is still missing.
    sqlite3_exec(memory, CREATE, nullptr, nullptr, nullptr);
    Close();
    File = memory;
}

/// Ordinary reading needs room for a journal beside the file.
static void OpenUnchangeable(const std::string& path) {
    std::string address = "file:";
    // These three have a meaning in a URI: a folder "a#b" becomes "a%23b", or the path would end
    // at the "#".
    for (char c : path)
        address += c == '%' ? "%25" : c == '?' ? "%3F" : c == '#' ? "%23" : std::string(1, c);
    Close();
    sqlite3_open_v2((address + "?immutable=1").c_str(), &File, SQLITE_OPEN_READONLY | SQLITE_OPEN_URI, nullptr);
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
        // SQLite opens a connection even when it reports an error, so it has to be closed before
        // the file is moved.
        Close();
        std::error_code error;
        std::filesystem::rename(path, path + ".broken", error);
        // A journal left behind belongs to the old file and must not be applied to the new one.
        std::filesystem::remove(path + "-wal", error);
        std::filesystem::remove(path + "-shm", error);
        code = TryOpen(path);
    }
    if (code != SQLITE_OK) {
        // Reached also when the second attempt fails, for instance because the rename didn't work.
        OpenUnchangeable(path);
        GoOnInMemory(code);
    }
}

void Close() {
    sqlite3_close(File);
    // The next access opens the file anew; values that were only in memory are gone by then.
    File = nullptr;
}

/// One statement about one key.
class Statement {
public:
    Statement(const char* text, std::string_view key) {
        Open();
        sqlite3_prepare_v2(File, text, -1, &_statement, nullptr);
        // SQLite doesn't copy the key, so its characters must outlive the statement.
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
    // The column has no type and keeps what was stored: after SetString with "12" this returns
    // `otherwise`, not 12.
    return read.Run() && sqlite3_column_type(read.Get(), 0) == SQLITE_INTEGER ? sqlite3_column_int(read.Get(), 0) : otherwise;
}

std::string GetString(std::string_view key) {
    Statement read(READ, key);
    if (!read.Run() || sqlite3_column_type(read.Get(), 0) != SQLITE_TEXT)
        return {};
    auto text = reinterpret_cast<const char*>(sqlite3_column_text(read.Get(), 0));
    // The length comes from SQLite, so zeros inside the text survive. The string is copied before
    // `read` ends and its buffer with it.
    return {text, size_t(sqlite3_column_bytes(read.Get(), 0))};
}

/// What the file doesn't take, the game must still read back: it signs in by it.
static void Change(const char* text, std::string_view key, const std::function<void(sqlite3_stmt*)>& bindValue = {}) {
    // The statement ends with each attempt; one still open would keep GoOnInMemory from closing
    // the connection. `bindValue` may run twice.
    auto attempt = [&] {
        Statement change(text, key);
        if (bindValue)
            bindValue(change.Get());
        return sqlite3_step(change.Get());
    };
    // The second attempt finds the connection in memory, so the change holds at least until the
    // game ends.
    if (int code = attempt(); code != SQLITE_DONE) {
        GoOnInMemory(code);
        attempt();
    }
}

void SetInt(std::string_view key, int value) {
    Change(WRITE, key, [&](sqlite3_stmt* write) { sqlite3_bind_int(write, 2, value); });
}

void SetString(std::string_view key, std::string_view value) {
    Change(WRITE, key, [&](sqlite3_stmt* write) {
        // A null pointer would store NULL instead of an empty text.
        sqlite3_bind_text(write, 2, value.empty() ? "" : value.data(), int(value.size()), SQLITE_STATIC);
    });
}

bool Has(std::string_view key) { return Statement(READ, key).Run(); }
// Deleting a key that isn't there is no failure: the statement is done all the same.
void Delete(std::string_view key) { Change("DELETE FROM preference WHERE key = ?", key); }

}  // namespace Preferences
