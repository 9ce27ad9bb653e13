/*
 * Checks that an insert too big for a database of four pages throws and leaves no row behind, and
 * that a smaller one can then be committed on the same connection.
 */
#include "server/Database.h"
#include "tests/Test.h"

TEST(Database, AFullDiskFailsOneTransactionAndNoMore) {
    Database data(":memory:");
    data.Run("CREATE TABLE note (text TEXT)");
    data.Run("PRAGMA max_page_count = 4");
    auto store = [&](const std::string& text) {
        Transaction transaction(data);
        data.Run("INSERT INTO note VALUES (?)", {text});
        transaction.Commit();
    };
    EXPECT_THROW(store(std::string(100'000, 'x')), std::runtime_error);
    store("short");
    EXPECT_EQ(data.Run("SELECT text FROM note"), std::vector<Database::Row>{{"short"}});
}
