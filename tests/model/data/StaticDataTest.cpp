/*
 * Checks the way of game records from JSON text through the reader into the manager, and from
 * there back out as an export. The fixture is itself the service provider, which lets a reference
 * in one record find another by its id. The tests cover lookup by id and kind, the faults found
 * while reading, the level tables, preloading and both written forms. Most of them use the small
 * WORLD; the last reads the records that lie beside the program.
 */
#include "engine/base/Json.h"
#include "engine/content/Content.h"
#include "model/abilities/AbilityData.h"
#include "model/data/CommonServiceProvider.h"
#include "model/data/GameDataJSONSerializer.h"
#include "model/data/PreloadableUtility.h"
#include "model/data/Records.h"
#include "model/data/StaticDataCatalog.h"
#include "model/data/StaticDataManager.h"
#include "model/globals/GlobalsData.h"
#include "tests/Test.h"
#include <filesystem>
#include <fstream>

/// Records in a manager that references find.
struct StaticDataTest : testing::Test, IServiceProvider {
    // References look up their record through this global pointer, so it has to be set before any
    // of them is followed. The destructor clears it, or it would point at a fixture that is gone.
    StaticDataTest() { CommonServiceProvider::Provider = this; }
    ~StaticDataTest() override { CommonServiceProvider::Provider = nullptr; }
    // The caller gets an untyped pointer and must cast it back to exactly StaticDataManager.
    void* GetService(std::string_view className) override { return className == "StaticDataManager" ? &manager : nullptr; }

    void Load(std::string_view text) {
        reader.ReadFile("test.json", text);
        manager.Populate(reader.Records());
    }

    CatalogReader reader;
    StaticDataManager manager;
};

static const char* const WORLD = R"([
    {"AbilityData": "mend", "_displayName": "Mend", "_abilityIconAsset": "icons/mend", "_castFx": {"_onCastStart": {"_fx": "effects/glow"}},
     "_abilityStartPayloads": [{"_abilityEffect": {"_effectType": "UseAbility", "_chainAbility": "cheer"}}]},
    {"AbilityData": "cheer", "_targetRequirements": [{"_type": "HasTag", "_tag": "squire", "_ignoreCanBeTargeted": true}]},
    {"GlobalsData": "globals", "_powerRatingTierMultiplier": {"1": 1, "10": 2, "20": 3.5}, "_characterTierUpCosts": [{"_amount": 50}, {"_amount": 80}]}
])";

TEST_F(StaticDataTest, RecordsAreFoundByIdAndByKind) {
    Load(WORLD);
    EXPECT_EQ(reader.Faults(), std::vector<std::string>());
    auto* mend = manager.Get<AbilityData>("mend");
    ASSERT_TRUE(mend);
    // The copied reference holds an id; using it as a pointer finds the record in the manager.
    AbilityDataReference cheer = mend->_abilityStartPayloads.at(0)._abilityEffect->_chainAbility;
    EXPECT_EQ(cheer->_targetRequirements.at(0)._tag, "squire");
    EXPECT_EQ(cheer, manager.Get<AbilityData>("cheer"));

    std::vector<AbilityData*> abilities;
    manager.Get(abilities);
    EXPECT_EQ(abilities, (std::vector<AbilityData*>{mend, cheer}));
    EXPECT_EQ(manager.Globals()->_characterTierUpCosts._costs.at(1)._amount, 80);
    // A kind without any record throws out_of_range, while an id that belongs to another kind
    // throws runtime_error.
    EXPECT_THROW(manager.Get<StaticDataCatalog>(), std::out_of_range);
    EXPECT_THROW(manager.Get<GlobalsData>("mend"), std::runtime_error);

    // With true as the second argument a missing id just gives null. A reference to a missing id
    // is false as well, but reports an error.
    EXPECT_FALSE(manager.Get<AbilityData>("nobody", true));
    AbilityDataReference nobody;
    EXPECT_FALSE(nobody);
    nobody._guid = "nobody";
    EXPECT_FALSE(nobody);
    EXPECT_TRUE(TookError("No data for guid nobody in data manager"));
    nobody.SetData(mend);
    EXPECT_EQ(nobody._guid, "mend");
}

TEST_F(StaticDataTest, PopulatingAddsUntilARecordHasNoId) {
    auto ability = [](const char* id) {
        auto made = std::make_shared<AbilityData>();
        made->_guid = id;
        return made;
    };
    auto first = ability("mend"), second = ability("mend");
    // Null entries are passed over. The second mend takes over the id, yet both stay in the list
    // of their kind. The record without an id throws, so cheer isn't added, the manager isn't
    // ready, and what came before stays.
    EXPECT_THROW(manager.Populate({first, nullptr, second, ability(""), ability("cheer")}), std::invalid_argument);
    EXPECT_FALSE(manager.IsReady());
    EXPECT_EQ(manager.Get<AbilityData>("mend"), second.get());
    EXPECT_EQ(AllRecords<AbilityData>(), (std::vector<AbilityData*>{first.get(), second.get()}));
}

TEST_F(StaticDataTest, LevelTablesHoldUntilTheNextEntry) {
    IntFloatDictionary table{{1, 1.0f}, {10, 2.0f}, {20, 3.0f}};
    // The entry with the highest key not above the level counts, so 19 still uses the one for 10.
    // Below the first key, as with 0, the first entry counts; an empty table gives 0.
    for (auto [level, value] : {std::pair(5, 1), {10, 2}, {19, 2}, {99, 3}, {0, 1}})
        EXPECT_EQ(table.Evaluate(level), float(value)) << level;
    EXPECT_EQ(IntIntDictionary().Evaluate(3), 0);
    EXPECT_EQ((IntIntDictionary{{-5, 7}}).Evaluate(3), 7);
}

TEST_F(StaticDataTest, FaultsNameFileAndRecord) {
    reader.ReadFile("a.json", R"([{"AbilityData": "mend", "_dashAnimationData": "leap"}, {"AbilityData": "cheer"}])");
    reader.ReadFile("b.json", R"([{"GlobalsData": "mend", "_worldBuffs": ["cheer"]}])");
    reader.ReadFile("c.json", R"([{"AbilityData": "good"}, {"AbilityData": "bad", "_manaCost": true}])");
    // The fault of c.json comes first although that file was read last: a wrong value shows during
    // reading, whereas taken ids and missing or wrong references are checked across all the files
    // afterwards.
    EXPECT_EQ(reader.Faults(), (std::vector<std::string>{
                                   "c.json: AbilityData bad: _manaCost: expected a whole number, found true",
                                   "b.json: GlobalsData mend: the id is taken by a.json: AbilityData mend",
                                   "a.json: AbilityData mend: _dashAnimationData: there is no DashAnimationData \"leap\"",
                                   "b.json: GlobalsData mend: _worldBuffs[0]: \"cheer\" is a AbilityData, not a BuffData",
                               }));
    // The good record of c.json is dropped with the bad one. Wrong references and the taken id
    // don't remove a file's records, so mend, cheer and the globals remain.
    EXPECT_EQ(reader.Records().size(), 3u) << "nothing of a faulty file";
}

TEST_F(StaticDataTest, PreloadingFollowsTheEffects) {
    Load(WORLD);
    auto* mend = manager.Get<AbilityData>("mend");
    AssetSet assets;
    mend->PopulateAssets(assets);
    mend->PopulateSpriteAssets(assets);
    // An empty asset adds nothing, so the set holds just the effect and the icon.
    PreloadableUtility::PopulateAsset({}, assets);
    EXPECT_EQ(assets, (AssetSet{{"effects/glow"}, {"icons/mend"}}));
    // Each step gives the direct children only, so the chain from mend to its payload, the effect
    // and then cheer has to be walked one by one.
    std::vector<const IPreloadable*> payloads, effects, abilities;
    mend->PopulateChildren(payloads);
    ASSERT_EQ(payloads.size(), 1u);
    payloads[0]->PopulateChildren(effects);
    ASSERT_EQ(effects.size(), 1u);
    effects[0]->PopulateChildren(abilities);
    EXPECT_EQ(abilities, std::vector<const IPreloadable*>{manager.Get<AbilityData>("cheer")});
}

TEST_F(StaticDataTest, ExportComesBackFromItsArchive) {
    Load(WORLD);
    auto folder = std::filesystem::path(testing::TempDir()) / "export";
    // Clears what a run that stopped halfway may have left in the shared temporary folder.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "data" / "more");
    std::ofstream(folder / "data" / "more" / "notes.txt") << "kept";
    GameDataJSONSerializer().SerializeAllGameData(reader.Records(), folder / "data");
    // With the exported folder gone, reading has to work from what the export left outside it.
    std::filesystem::remove_all(folder / "data");

    auto records = GameDataJSONSerializer().DeserializeAllGameData(folder);
    EXPECT_TRUE(std::filesystem::exists(folder / "GameData.json"));
    ASSERT_EQ(records.size(), 3u);
    // The order of the records is kept; the cast of a record of another class would throw.
    auto& mend = dynamic_cast<AbilityData&>(*records[0]);
    EXPECT_EQ(mend._guid, "mend");
    EXPECT_EQ(mend._abilityStartPayloads.at(0)._abilityEffect->_chainAbility._guid, "cheer");
    EXPECT_EQ(mend._abilityIconAsset.Path, "") << "presentation stays here";
    // Tier 15 falls under the entry for 10, so the number keys of the table came through as well.
    EXPECT_EQ(dynamic_cast<GlobalsData&>(*records[2])._powerRatingTierMultiplier.Evaluate(15), 2);
    EXPECT_THROW(GameDataJSONSerializer().DeserializeAllGameData(folder, "Other.json"), std::runtime_error);
    std::filesystem::remove_all(folder);
}

TEST_F(StaticDataTest, TheGamesOwnRecordsSurviveBothForms) {
    reader.ReadFolder(Content::FolderBesideProgram() / "records");
    // Without this check an empty or missing folder would let the loop pass without testing
    // anything.
    ASSERT_FALSE(reader.Records().empty());
    for (auto& record : reader.Records()) {
        std::string shared = ToJson(*record), written = WriteRecord(*record);
        std::shared_ptr<StaticData> received;
        // The target is a pointer to the base class, so the text itself has to say which class to
        // create.
        ReadOwnJson(*typeOf<decltype(received)>, &received, shared);
        // The texts are compared, not the objects: writing the record that was read back must give
        // the same characters, so a field lost on the way in shows up here.
        EXPECT_EQ(ToJson(*received), shared);
        EXPECT_EQ(WriteRecord(*ReadRecords(record->_guid, written, StaticData::_classTable).at(0)), written);
    }
}
