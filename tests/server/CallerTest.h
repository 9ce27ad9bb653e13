#pragma once
#include "model/account/UserInventory.h"
#include "model/characters/Character.h"
#include "tests/server/GameServerTest.h"

/// A signed-in player in a small world: Ann the knight and Bob the mage are his, Cid isn't; he has 1,000 gold and 100 gems.
struct CallerTest : GameServerTest {
    CallerTest();
    /// In the world of these records instead.
    explicit CallerTest(const std::filesystem::path& folder);

    /// `fields`: those of the request as JSON, but for who asks.
    template <class Request, class Response> Response Do(const Endpoint<Request, Response>& endpoint, const std::string& fields) {
        std::string answer = AskAsMe(endpoint.Path, fields);
        if (answer.starts_with('{'))
            return FromJson<Response>(answer);
        EXPECT_EQ(answer, "null") << fields;
        return {};
    }
    /// Why it was refused. Fails the test if the account changed.
    std::string Refused(const EndpointTraits& endpoint, const std::string& fields);

    const UserAccount& Me();
    int Has(const std::string& itemId);
    int Energy(const std::string& energyId = "vigour");
    /// Recruited or not.
    const Character& Hero(const std::string& unitId);
    void Edit(const std::function<void(Caller&)>& edit);
    /// Raises him to the level at which all events of this world begin.
    void OpenEvents();
    LootData Loot(LootType type, int amount, const std::string& id = {});
    /// Answers what was given.
    std::vector<LootData> Give(const std::vector<LootData>& loot, const std::vector<std::string>& fighters = {});
    /// "gold 10, CharacterXP 5".
    static std::string Text(const std::vector<LootData>& loot);

    /// Answers the id of the start.
    std::string Start(const std::string& battle, const std::string& heroes = R"("ann", "bob")");
    /// The fields of a report in which Ann fought; `more` are further fields of the result.
    static std::string Report(const std::string& id, const std::string& battle, int stars, const std::string& more = {});
    std::string Fight(const std::string& battle, int stars, const std::string& more = {});

private:
    std::string AskAsMe(const char* path, const std::string& fields);

    std::vector<std::shared_ptr<UserAccount>> _seen;  // so that what was handed out stays
};
