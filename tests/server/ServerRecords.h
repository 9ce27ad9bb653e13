/*
 * Holds a small set of game records as JSON text and writes it into a folder laid out like a
 * build. The records refer to each other by id, so an id has to be changed wherever it is used:
 * the globals name the currencies, the energies and the loot box "start", and that box names the
 * six units, 500 gold and 50 gems.
 */
#pragma once
#include <filesystem>
#include <fstream>

/// The least that the game server needs.
inline constexpr const char* SERVER_RECORDS = R"([
    {"StoreGlobalsData": "stores"}, {"EvilCloneTowerGlobalsData": "tower"}, {"ExpeditionGlobalsData": "expeditions"}, {"GameVersionGlobalsData": "version", "_clientVersion": "1.0.0", "_gameDataVersion": "1"},
    {"GlobalsData": "globals", "_softCurrency": "gold", "_hardCurrency": "gems", "_skinCurrency": "silk", "_campaignEnergy": "campaign-energy",
     "_raidEnergy": "raid-energy", "_newPlayerDefaultInventory": "start"},
    {"CurrencyData": "gold"}, {"CurrencyData": "gems"}, {"CurrencyData": "silk"},
    {"StatCurveData": "energy-by-level", "_values": {"1": 60}},
    {"EnergyData": "campaign-energy", "_maxEnergyPerLevel": "energy-by-level", "_refreshRate": 360, "_refreshAmount": 1},
    {"EnergyData": "raid-energy", "_maxEnergyPerLevel": "energy-by-level", "_refreshRate": 3600, "_refreshAmount": 1},
    {"UnitData": "unit-1", "_startingTier": 2}, {"UnitData": "unit-2"}, {"UnitData": "unit-3"}, {"UnitData": "unit-4"}, {"UnitData": "unit-5"},
    {"UnitData": "unit-6"},
    {"LootBoxData": "start", "_lootTables": [
        [{"_lootType": "Character", "_data": "unit-1"}], [{"_lootType": "Character", "_data": "unit-2"}],
        [{"_lootType": "Character", "_data": "unit-3"}], [{"_lootType": "Character", "_data": "unit-4"}],
        [{"_lootType": "Character", "_data": "unit-5"}], [{"_lootType": "Character", "_data": "unit-6"}],
        [{"_lootType": "Currency", "_data": "gold", "_amount": 500}], [{"_lootType": "Currency", "_data": "gems", "_amount": 50}]]},
    {"ProfilePortraitData": "owl", "_unlockedByDefault": true}, {"ProfilePortraitData": "secret"},
    {"ProfileTitleData": "novice", "_unlockedByDefault": true}
])";

/// A build folder with these records and no bundles.
inline void WriteServerContent(const std::filesystem::path& built) {
    // An output stream creates no folders, so both must exist before the file is written. The
    // bundles folder stays empty.
    std::filesystem::create_directories(built / "bundles");
    std::filesystem::create_directories(built / "content/records");
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // when the function returns. A file from an earlier call is overwritten.
    std::ofstream(built / "content/records/all.json") << SERVER_RECORDS;
}
