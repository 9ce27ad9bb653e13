/*
 * Two fuzz targets for JSON: one reads a UserAccount, the other a list of records. Both write what
 * they read, read that text again and write it once more, and the two written texts must be equal.
 * Input that the reader refuses with a JsonError is merely senseless and answers false, while a
 * difference is thrown and fails the test.
 */
#include "engine/base/Json.h"
#include "model/account/UserAccount.h"
#include "model/data/StaticData.h"
#include "tests/fuzz/Fuzz.h"
#include <stdexcept>

// Compares two written texts, never the input, which may spell the same data differently, with
// other blanks for instance.
static void ExpectSame(const std::string& first, const std::string& second) {
    if (first != second)
        throw std::logic_error("what was written reads differently:\n" + first + "\n" + second);
}

bool ReadsSharedJson(std::string_view bytes) {
    UserAccount account;
    try {
        account = FromJson<UserAccount>(bytes);
    } catch (const JsonError&) {
        return false;
    }
    std::string text = ToJson(account);
    // This second reading stands outside the try on purpose: if the reader refuses what ToJson
    // wrote, the JsonError gets out and fails the run.
    ExpectSame(text, ToJson(FromJson<UserAccount>(text)));
    return true;
}

std::vector<std::string> SharedJsonSeeds() {
    // Two accounts made in code give the plain shape. The long text fills nested lists and maps,
    // with "$values" wrappers and a null among the formations, so that changes reach those parts
    // too.
    return {ToJson(UserAccount()), ToJson(UserAccount::GetNullEmpty("a")),
            R"({"Id": "a", "UserInfo": {"GuildName": "Wren", "IsAdmin": true},
        "Characters": [{"UnitDataID": "ravenna", "Equipment": {"Head": "helmet"}, "ModBoards": {"ember": {"EquippedMods": [1, 2]}}}],
        "Mods": {"$type": "x", "AllMods": {"$type": "y", "$values": [{"ModId": 1, "SubStats": {"HitPoints": 5, "CritDamageRating": 2}}]}},
        "EventInfo": {"ActiveEvents": [{"$type": "Common.Account.ConsecutiveLoginUserEvent, Common", "LoginCount": 3}, {"WorldEvent": {}}]},
        "CloneTowerInfo": {"FloorBattles": [{"BattleResult": {"Formations": [null, {"_guid": "wedge"}]}, "EnemySquads": [{"_unitList": [{}]}]}],
                           "TrackedCharacters": {"ravenna": {"Health": 5}}},
        "MailBox": {"Inbox": [{"CreationTime": 1, "ItemsToClaim": [{"_data": {"_guid": "gold"}, "_unrolledModData": {}}]}]},
        "AchievementInfo": {"Achievements": {"a": {"Progress": [1, 2], "State": 2}}}})"};
}

bool ReadsContent(std::string_view bytes) {
    std::vector<std::unique_ptr<VirtualRecord>> records;
    try {
        records = ReadRecords("fuzz", bytes, StaticData::_classTable);
    } catch (const JsonError&) {
        return false;
    }
    for (auto& record : records) {
        std::string text = WriteRecord(*record);
        // Each record is written and read by itself. `at` throws if the written text yields no
        // record, so a lost record is noticed as well.
        ExpectSame(text, WriteRecord(*ReadRecords("written", text, StaticData::_classTable).at(0)));
    }
    return true;
}

std::vector<std::string> ContentSeeds() {
    // The first seed is a single record and the second an array of two, so both shapes of a file
    // are tried.
    return {
        R"({"AbilityData": "mend", "_displayName": "Mend", "_abilityIconAsset": "icons/mend", "_damageTags": ["AoE"], "_facingWorldPoint": [1, 2, 3],
                "_castFx": {"_onCastStart": {"_fx": "effects/glow"}}, "_conditions": [{"_targetFilters": [{}]}],
                "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "UseAbility", "_buffs": ["calm"]}, "_abilityTargeting": {"_offset": [0, 1, 0]}}]})",
        R"([{"GlobalsData": "globals", "_powerRatingEquipmentMultiplier": {"Head": {"1": 0.5}}, "_characterTierUpCosts": [{"_amount": 50}]},
                {"GlobalsAssetsData": "assets", "_physicalDamageTypeColor": "#7A2B2E", "_craftItemDescriptions": {"Gems": "Shiny"}}])"};
}
