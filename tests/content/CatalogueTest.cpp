#include "engine/base/Files.h"
#include "engine/base/MemberName.h"
#include "engine/base/Visit.h"
#include "engine/canvas/LookFiles.h"
#include "engine/canvas/PictureSheet.h"
#include "engine/content/Content.h"
#include "engine/render/Locator.h"
#include "engine/render/Picture.h"
#include "engine/scene/Pattern.h"
#include "model/abilities/BuffData.h"
#include "model/account/AccountProgressInfo.h"
#include "model/achievements/AchievementData.h"
#include "model/alliance/AllianceRaidBattleNodeData.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/battle/BattleData.h"
#include "model/battle/DungeonSectionData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/characters/ModData.h"
#include "model/characters/ModGlobalsData.h"
#include "model/characters/ModsUtility.h"
#include "model/characters/UpgradeCosts.h"
#include "model/costs/EnergyData.h"
#include "model/data/StaticDataCatalog.h"
#include "model/events/ScheduledEventData.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/loot/LootUtility.h"
#include "model/stats/StatCurveData.h"
#include "model/stats/StatUtility.h"
#include "model/store/StoreEntryData.h"
#include "model/story/ConversationData.h"
#include "model/story/TutorialData.h"
#include "model/story/TutorialGlobalsData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "tests/content/GameRecords.h"
#include "tests/Test.h"
#include "tools/world-page/WorldPage.h"
#include <set>

/// Loading it is the first test: GameRecords names every faulty file and every reference that leads nowhere.
struct CatalogueTest : testing::Test {
    CatalogueTest() { Content::UseFolder(Content::FolderBesideProgram()); }
    ~CatalogueTest() override { Content::Shutdown(); }

    template <class T = StaticData> std::vector<T*> All() const {
        std::vector<T*> all;
        if constexpr (std::is_same_v<T, StaticData>)
            records->GetAll(all);
        else
            records->Get(all);
        return all;
    }

    /// Every value of this type, however deep in a record, with where it stands.
    template <class T> std::vector<std::pair<const T*, std::string>> Values() const {
        std::vector<std::pair<const T*, std::string>> found;
        for (const StaticData* record : All())
            VisitValues(record->ClassOf(), record, [&](const Type& type, const void* value, const ValuePlace& place) {
                if (&type == typeOf<T>)
                    found.emplace_back(static_cast<const T*>(value), record->_guid + ": " + place.Text());
            });
        EXPECT_FALSE(found.empty());
        return found;
    }

    GameRecords records;
};

TEST_F(CatalogueTest, HoldsEveryKindOfRecord) {
    std::set<const Class*> held = {&StaticData::_classTable, &StaticDataCatalog::_classTable};
    for (const StaticData* record : All())
        held.insert(&record->ClassOf());
    for (const Class* kind : Class::All())
        EXPECT_TRUE(held.contains(kind) || !kind->Is(StaticData::_classTable)) << "there is no " << kind->name;
}

TEST_F(CatalogueTest, EveryAssetIsThere) {
    for (auto& [asset, place] : Values<AssetReference>())
        EXPECT_TRUE(!asset->HasPath() || Content::StateOf(*asset) != AssetState::Invalid)
            << place << ": there is no " << asset->Path;
}

/// The pictures that a player gets: with the program, or else in a bundle.
static bool ReachesThePlayer(const std::string& picture, bool mustBeShipped) {
    static const auto bundles = Catalogue::Parse("bundles", ReadFile(Content::FolderBesideProgram("bundles") / "catalogue.xml"));
    static std::map<std::string, PictureSheet> sheets;
    const size_t slash = picture.rfind('/');
    const std::string file = picture.substr(0, slash) + ".sheet";
    if (!std::filesystem::exists(Content::FolderBesideProgram("shipped") / file) &&
        (mustBeShipped || bundles->Locate(file).empty()))
        return false;
    if (!sheets.contains(file))
        sheets.try_emplace(file, Content::Read(file));
    return sheets.at(file).Find(picture.substr(slash + 1)) != nullptr;
}

TEST_F(CatalogueTest, EveryPictureOfRecordsAndTemplatesReachesThePlayer) {
    for (auto& [asset, place] : Values<AssetReference>())
        EXPECT_TRUE(!asset->Path.starts_with("pictures/") || ReachesThePlayer(asset->Path, false))
            << place << ": " << asset->Path;
    for (const char* folder : {"screens/", "parts/"})
        for (const std::string& path : Content::Paths(folder)) {
            const std::string text = Content::Read(path);
            const bool beforeDownload = path.ends_with("/FirstTimeIntroPanel.xml") || path.ends_with("/Backdrop.xml");
            for (size_t at = 0; (at = text.find("pictures/", at)) != text.npos; at++) {
                const size_t end = text.find_first_of("\"{}< \n", at);
                const std::string picture = text.substr(at, end - at);
                const bool isWhole = text[end] == '"' || text[end] == '}';
                EXPECT_TRUE(!isWhole || ReachesThePlayer(picture, beforeDownload)) << path << ": " << picture;
            }
        }
}

TEST_F(CatalogueTest, EachFactionHasASignForTheWorld) {
    PictureSheet signs(Content::Read("pictures/signs.sheet"));
    for (const FactionData* faction : All<FactionData>()) {
        const PictureSheet::Part* part = signs.Find(faction->_iconAsset.Path.substr(strlen("icons/")));
        ASSERT_TRUE(part) << faction->_name;
        const Picture sign = Picture::FromPng(part->Png);
        float covered = 0;
        for (size_t alpha = 3; alpha < sign.Pixels.size(); alpha += 4)
            covered += float(sign.Pixels[alpha]) / 255 / float(sign.Width * sign.Height);
        EXPECT_TRUE(covered > 0.2f && covered < 0.8f) << faction->_name << " covers " << covered;
    }
}

TEST_F(CatalogueTest, WhatCanBeOwnedOrFoughtIsAPictureAndItsSheetIsPreloaded) {
    std::set<std::string_view> preloaded;
    for (SpritePreloadTag tag : {SpritePreloadTag::Permanent, SpritePreloadTag::Home, SpritePreloadTag::Rewards})
        for (std::string_view sheet : PreloadableUtility::GetSpriteSheets(tag))
            preloaded.insert(sheet);
    const std::set<std::string_view> KINDS{"UnitData",     "SkinData",    "PetData",       "AbilityData",
                                           "CurrencyData", "EnergyData",  "EquipmentData", "CraftItemData",
                                           "ModData",      "LootBoxData", "WorldData",     "ProfilePortraitData"};
    for (const StaticData* record : All()) {
        AssetSet sprites;
        if (KINDS.contains(record->ClassOf().name))
            dynamic_cast<const ISpritePreloadable&>(*record).PopulateSpriteAssets(sprites);
        const auto* world = dynamic_cast<const WorldData*>(record);  // its map is large: if few see it, it is read when opened
        for (const AssetReference& sprite : sprites)
            EXPECT_TRUE(preloaded.contains(Content::IdOf(sprite)) || (world && sprite == world->_backgroundAsset))
                << record->_guid << ": " << sprite.Path;
    }
}

// The reference in a loot entry takes a record of any kind, so the reader can't know.
TEST_F(CatalogueTest, EveryMapsHelpButtonHasItsText) {
    const auto* tutorials = records->Get<TutorialGlobalsData>();
    for (const CampaignData* campaign : All<CampaignData>()) {
        const HelpBoxData* help = tutorials->_panelHelpBoxes.Find(campaign->_helpTextId);
        EXPECT_TRUE(help && !help->Title.empty() && !help->Content.empty()) << campaign->_guid;
    }
}

TEST_F(CatalogueTest, LootIsWhatItsTypeSays) {
    using enum LootType;
    const std::map<LootType, std::string_view> KINDS = {{Character, "UnitData"},
                                                        {Currency, "CurrencyData"},
                                                        {AllianceCurrency, "CurrencyData"},
                                                        {Equipment, "EquipmentData"},
                                                        {CraftItem, "CraftItemData"},
                                                        {LootBox, "LootBoxData"},
                                                        {FeatureUnlock, "FeatureUnlockData"},
                                                        {Energy, "EnergyData"},
                                                        {Skin, "SkinData"},
                                                        {ProfilePortrait, "ProfilePortraitData"},
                                                        {ProfileTitle, "ProfileTitleData"},
                                                        {Mod, "ModData"},
                                                        {Pet, "PetData"}};
    for (auto& [loot, place] : Values<LootData>()) {
        const StaticData* data = loot->_data.Data();
        EXPECT_EQ(data ? data->ClassOf().name : "", KINDS.contains(loot->_lootType) ? KINDS.at(loot->_lootType) : "") << place;
    }
}

TEST_F(CatalogueTest, ArmourThatIsOfferedToBeFoundIsSomewhere) {
    const auto account = records.NewAccount();
    for (EquipmentData* piece : All<EquipmentData>()) {
        const LootData loot(LootType::Equipment, 1, piece);
        const bool isOffered =
            piece->_equipmentSlotType <= EquipmentSlotType::Legs && piece->_equipmentTier > 1;  // all have tier I
        EXPECT_TRUE(!isOffered || !LootUtility::FindValidLocations(*account, *records, &loot).empty()) << piece->_guid;
    }
}

TEST_F(CatalogueTest, EachPrizeOfARaidCanBeWon) {
    auto idsOf = [](const std::vector<AllianceRaidBattleNodeDataReference>& nodes) {
        std::set<std::string> ids;
        for (const AllianceRaidBattleNodeDataReference& node : nodes)
            ids.insert(node._guid);
        return ids;
    };
    for (const AllianceRaidData* raid : All<AllianceRaidData>()) {
        int next = 1;  // with the fewest nodes that lead to the last one
        for (std::set<std::string> reached = idsOf(raid->_starterNodes); !reached.contains(raid->_winNode._guid); next++)
            for (const std::string& node : std::set(reached))
                reached.merge(idsOf(records->Get<AllianceRaidBattleNodeData>(node)->_exitNodes));
        for (const AllianceRaidPrizeTierData& tier : raid->_raidNodePrizeTiers) {
            EXPECT_EQ(tier._minNodes, next) << raid->_guid;
            next = tier._maxNodes + 1;
        }
        EXPECT_EQ(next, int(AllianceRaidUtility::GetAllRaidNodes(raid).size()) + 1) << raid->_guid;
    }
}

TEST_F(CatalogueTest, WhatIsAskedForCanBeHad) {
    std::set<std::string> given;
    for (auto& [loot, place] : Values<LootData>())
        given.insert(loot->_data._guid);
    for (const ScheduledEventData* event : All<ScheduledEventData>())
        given.insert(event->_contributionRewardCurrency._guid);
    for (auto& [cost, place] : Values<CostData>())
        for (const std::string& id : {cost->_currency._guid, cost->_craftItem._guid})
            EXPECT_TRUE(id.empty() || given.contains(id)) << place << ": nothing gives " << id;
    for (auto& [recipe, place] : Values<CraftRecipe>())
        for (auto& [material, amount] : recipe->_craftItems)
            EXPECT_TRUE(given.contains(material._guid)) << place << ": nothing gives " << material._guid;
    std::set<std::string> shards;
    for (auto& [loot, place] : Values<LootData>())
        if (loot->_amount > 0)
            shards.insert(loot->_data._guid);
    for (const UnitData* unit : All<UnitData>())
        if (dynamic_cast<CharacterClassData*>(unit->_class.Data())) {
            EXPECT_TRUE(given.contains(unit->_guid)) << unit->_guid << " never joins";
            EXPECT_TRUE(shards.contains(unit->_guid)) << "nothing gives shards of " << unit->_guid;
        }
}

TEST_F(CatalogueTest, EveryBattleCanBeReached) {
    std::set<std::string> listed{"ab54ed866ea0f465680ac07c85297572"};  // the target dummy, for developers
    for (auto& [battle, place] : Values<BattleDataReference>())
        listed.insert(battle->_guid);
    for (const BattleData* battle : All<BattleData>())
        EXPECT_TRUE(listed.contains(battle->_guid)) << battle->_guid << " stands in no world and in no mode";
    for (const WorldData* world : All<WorldData>())
        EXPECT_LE(world->_battles.size(), 4u) << world->_guid << " has more than the map shows";
}

TEST_F(CatalogueTest, EnemiesHaveAPlaceAndEncountersAnEnd) {
    if (!Templates::Contains("FenArena"))
        LoadLookFiles(Content::FolderBesideProgram());
    auto check = [](const EncounterData& encounter, const AssetReference& scene, const std::string& id) {
        const auto places =
            Templates::PatternOf(std::filesystem::path(scene.Path).stem().string()).Tree()->GetAllInChildren<Locator>(true);
        bool ends = false;
        for (const EncounterEventData& event : encounter._triggeredEvents)
            for (const EncounterEventAction& action : event._actions.list) {
                ends |= action._actionType == EncounterActionType::EndEncounter;
                if (action._actionType == EncounterActionType::SpawnUnits)
                    EXPECT_GT(std::ranges::count(places, action._mapLocatorTag, &Locator::Tag), 0)
                        << id << ": " << action._mapLocatorTag;
            }
        EXPECT_TRUE(ends) << id;
    };
    for (const BattleData* battle : All<BattleData>())
        for (const EncounterData& encounter : battle->_encounters)
            check(encounter, battle->_scene, battle->_guid);
    for (const DungeonSectionData* room : All<DungeonSectionData>())
        check(room->_encounter, room->_dungeonSection, room->_guid);
}

TEST_F(CatalogueTest, ANewGuildIsDressedAndHasSomethingToCraft) {
    auto account = records.NewAccount();
    EXPECT_EQ(account->Characters->size(), 6u);
    for (auto& hero : *account->Characters) {
        EXPECT_GT(CharacterUtils::CalculatePowerLevel(hero.get(), *account, *records), 0);
        EXPECT_EQ(hero->Equipment.size(), 5u);
        for (auto& [slot, worn] : hero->Equipment) {
            const EquipmentData* next = CharacterUtils::GetNextBestEquipment(hero.get(), slot);
            EXPECT_TRUE(next && next->_equipmentTier == 2) << hero->UnitDataID << " can't better " << worn;
        }
    }
}

TEST_F(CatalogueTest, HeroesAreAsTheirScreensReadThem) {
    for (const UnitData* unit : All<UnitData>()) {
        Character hero;
        hero.UnitDataID = unit->_guid;
        const CharacterClassData* calling = CharacterUtils::GetCharacterClass(&hero);
        if (!calling)
            continue;
        SCOPED_TRACE(unit->_guid);
        EXPECT_TRUE(!calling->_epicAbility._ability || calling->_epicAbility._minTier == 6);
        EXPECT_EQ(unit->_heartAchievements.list.size(), 3u);
        for (const AchievementData* feat : unit->_heartAchievements.list)
            EXPECT_TRUE(feat->_category == AchievementCategory::Recruit && feat->_character == unit) << feat->_guid;
        const IUnlockableAbility* passive = CharacterUtils::GetAbilityForTier(unit, 3);
        EXPECT_TRUE(passive) << "has no passive ability of tier 3";
        if (!passive)
            continue;
        for (auto& payload : passive->Ability()->_abilityStartPayloads)
            for (const BuffData* buff : payload._abilityEffect->_buffs.list)
                for (const StatModifier& modifier : buff->_statModifiers) {  // shown in percent, so of something
                    EXPECT_EQ(modifier.ModifierType, StatModifierType::Multiplicative);
                    EXPECT_GT(CharacterStats::GetBaseValueForStat(&hero, modifier.StatType, 1), 0);
                }
        for (EquipmentData* found : All<EquipmentData>())
            if (found->_isGeneric && CharacterUtils::CanEquip(&hero, found, true, false)) {
                const EquipmentData* own = CharacterUtils::GetEquipmentForGeneric(&hero, found);
                EXPECT_TRUE(own && own->_minCharacterLevel == found->_minCharacterLevel) << found->_guid;
            }
    }
    for (const EquipmentData* gear : All<EquipmentData>())
        EXPECT_LT(size_t(gear->_equipmentTier + 2), records->Get<EquipmentGlobalsData>()->_tierColors.size()) << gear->_guid;
}

/// They may all run at once, and a notice tells of one by its name alone. Steps of a group follow one another.
TEST_F(CatalogueTest, NoTwoQuestsShareAName) {
    std::map<std::string, std::string> groups;  // by quest
    for (const AchievementGroupData* group : All<AchievementGroupData>())
        for (const AchievementDataReference& step : group->_achievements.list)
            groups[step._guid] = group->_guid;
    std::map<std::string, const AchievementData*> named;
    for (const AchievementData* quest : All<AchievementData>()) {
        std::string name;
        for (unsigned char sign : quest->_title)
            if (std::isalnum(sign))
                name += char(std::tolower(sign));
        const AchievementData* other = named.try_emplace(name, quest).first->second;
        EXPECT_TRUE(other == quest || (groups.contains(quest->_guid) && groups[quest->_guid] == groups[other->_guid]))
            << quest->_guid << " and " << other->_guid << ": " << quest->_title;
    }
}

/// Whoever says nothing of his own still says what everybody may, and so isn't missed in play.
TEST_F(CatalogueTest, EveryHeroHasWordsOfHisOwn) {
    const struct {
        const char* file;
        DialogEvent event;
        const char* tag;
    } OCCASIONS[] = {
        {"home/joining.json", DialogEvent::RecruitPurchase, ""},   {"home/taps.json", DialogEvent::None, "HomeTap"},
        {"home/taps.json", DialogEvent::None, "HomeTapRare"},      {"home/yard-talk.json", DialogEvent::HomeScreen, ""},
        {"combat/cries.json", DialogEvent::CombatSpawn, ""},       {"combat/cries.json", DialogEvent::CombatDeath, ""},
        {"home/hall-talk.json", DialogEvent::None, "AllianceHall"}};
    for (auto& [file, event, tag] : OCCASIONS) {
        std::set<const UnitData*> speakers;
        for (const ConversationData* talk : All<ConversationData>())
            if (talk->_dialogEvent == event && talk->_tag == tag && !talk->_battleData) {
                speakers.insert(talk->_eventSpeaker.SpeakerUnitReference.Data());
                for (const Speaker& speaker : talk->_speakers)
                    speakers.insert(speaker.SpeakerUnitReference.Data());
            }
        for (const UnitData* unit : All<UnitData>())
            EXPECT_TRUE(speakers.contains(unit) || !dynamic_cast<CharacterClassData*>(unit->_class.Data()))
                << unit->_guid << " has no line in " << file << " for " << (*tag ? tag : MemberName(event));
    }
}

/// Of two powers and of two defences only the higher counts, and the "Attack" row asks the stones for the physical power.
TEST_F(CatalogueTest, WhatGearAndStonesAddCountsForEveryWearer) {
    for (const EquipmentData* gear : All<EquipmentData>())
        for (const StatModifier& modifier : gear->_statModifiers)
            if (modifier.StatType == StatType::PhysicalDefense || modifier.StatType == StatType::MagicalDefense)
                for (const ClassData* wearer : gear->_classRestrictions)
                    EXPECT_TRUE(StatUtility::GetStatCurve(*wearer, modifier.StatType)) << gear->_guid << ", " << wearer->_guid;
    for (const ModData* stone : All<ModData>())
        EXPECT_EQ(stone->_primaryStatModifiers.Contains(StatType::PhysicalPower),
                  stone->_primaryStatModifiers.Contains(StatType::MagicalPower))
            << stone->_guid;
}

TEST_F(CatalogueTest, PowerstonesAreAsTheirScreensReadThem) {
    const ModGlobalsData& globals = *records->Get<ModGlobalsData>();
    auto valueOf = [](const StatModifierWeighted& roll) { return roll._statModifier.Value; };
    for (auto& [stat, rolls] : globals._substatList)
        EXPECT_TRUE(std::ranges::is_sorted(rolls.List, std::greater(), valueOf));
    for (const ModData* stone : All<ModData>()) {
        SCOPED_TRACE(stone->_guid);
        EXPECT_TRUE(std::ranges::is_sorted(stone->_primaryStatModifiers.Find(stone->_primaryStat)->List, {}, valueOf));
        EXPECT_LE(stone->_tier, globals._maxModFusionTier);
        EXPECT_TRUE(!ModsUtility::GetNextTierMod(stone) || (stone->_fusionModsRequired == 2 && UpgradeCosts::Fusion(*stone)));
        EXPECT_EQ(int(stone->_enhanceStatIndexCosts.size()), stone->_tier) << "one for each line";
        for (const CostCollection& line : stone->_enhanceStatIndexCosts)
            for (const CostData& cost : line._costs)
                EXPECT_TRUE(cost._craftItem || cost._currency == records->Globals()->_hardCurrency.Data());
    }
}

TEST_F(CatalogueTest, TheStoryOpensEverythingWithoutGrindingOrWaiting) {
    const GlobalsData& globals = *records->Globals();
    auto account = records.NewAccount();
    struct Learner {
        void Gain(int amount) {
            for (xp += amount; xp >= curve->Evaluate(level); level++)
                xp -= curve->Evaluate(level);
        }
        const StatCurveData* curve;
        int level, xp = 0;
    } hero{globals._characterXPCurve, 1}, guild{globals._accountLevelXPCurve, account->AccountProgress->AccountLevel};
    int energy = globals._campaignEnergy->_maxEnergyPerLevel->Evaluate(guild.level);
    const auto bundles = All<StoreEntryData>();
    auto isOpen = [&](const FeatureUnlockData* feature) {
        return std::ranges::any_of(bundles, [&](auto* bundle) { return bundle->_unlock.Data() == feature; }) ||  // the next step
               account->FeatureUnlocks->Get(feature->_guid);
    };

    for (const WorldData* world : globals._mainCampaign->_worlds)
        for (const BattleData* battle : world->_battles) {
            if (std::ranges::all_of(All<FeatureUnlockData>(), isOpen))
                break;  // what follows takes weeks
            SCOPED_TRACE(battle->_guid);
            EXPECT_FALSE(CampaignUtility::IsBattleLocked(*account, battle));
            EXPECT_GE(std::min(hero.level, guild.level), battle->_recommendedCharacterLevel);
            EXPECT_GE(energy -= battle->_cost._amount, 0);
            account->AccountBattleProgress.Edit()[battle->_guid].Progress = BattleProgressState::Star1;
            for (const LootBoxData* box : {battle->_firstTimeLootBox.Data(), battle->_winLootBox.Data()})
                for (const LootData& loot : LootUtility::OpenLootBox(box, *account)) {
                    if (loot._lootType == LootType::FeatureUnlock)
                        account->FeatureUnlocks.Edit()[loot._data._guid] = true;
                    hero.Gain(loot._lootType == LootType::CharacterXP ? loot._amount : 0);
                    guild.Gain(loot._lootType == LootType::AccountLevelXP ? loot._amount : 0);
                }
        }
    for (const FeatureUnlockData* feature : All<FeatureUnlockData>())
        EXPECT_TRUE(isOpen(feature)) << feature->_guid;
}

TEST_F(CatalogueTest, NoTaleIsToldAtTheHomecomingAfterALesson) {
    auto isToldAfter = [](const TutorialData& story, const BattleData* battle) {
        const auto& asks = story._conditions;
        return std::ranges::count(story._tutorialSpecialCases, TutorialSpecialCase::NoWindow) == 0 &&
               std::ranges::any_of(asks, [&](auto& one) { return one._battleDataReference.Data() == battle; }) &&
               std::ranges::any_of(asks, [](auto& one) {
                   return one._tutorialConditionType == TutorialConditionType::PanelOpen &&
                          one._panelReference == UIPanelReference::HomePanel;
               });
    };
    bool hadLesson = false;
    int tales = 0;
    for (const WorldData* world : records->Get<GlobalsData>()->_mainCampaign->_worlds)
        for (const BattleData* battle : world->_battles) {
            bool isTale = false, isLesson = false;
            for (const TutorialData* story : records->Get<TutorialGlobalsData>()->_tutorials)
                if (isToldAfter(*story, battle))
                    (story->_guid.starts_with("tale-") ? isTale : isLesson) = true;
            EXPECT_FALSE(isTale && (isLesson || hadLesson)) << battle->_guid;
            hadLesson = isLesson;
            tales += isTale;
        }
    EXPECT_GT(tales, 0);
}

TEST_F(CatalogueTest, TalesThatHaveWaitedAreToldInTheOrderOfTheirBattles) {
    std::vector<const BattleData*> road, told;
    for (const WorldData* world : records->Get<GlobalsData>()->_mainCampaign->_worlds)
        road.insert(road.end(), world->_battles.begin(), world->_battles.end());
    for (const TutorialData* story : records->Get<TutorialGlobalsData>()->_tutorials)
        if (story->_guid.starts_with("tale-"))
            told.insert(told.begin(), story->_conditions.at(0)._battleDataReference);  // a later one goes first
    std::erase_if(road, [&](const BattleData* battle) { return !std::ranges::count(told, battle); });
    EXPECT_GT(told.size(), 1u);
    EXPECT_EQ(told, road);
}

TEST_F(CatalogueTest, TheWorldPageIsUpToDate) {
    EXPECT_TRUE(WorldPage(*records) == TestFile("../docs/world.md")) << "cmake --build build/test --target world-page";
}
