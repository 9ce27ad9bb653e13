/*
 * Lets records refer to each other by id without including each other's headers. A reference
 * stores the id and, after the first look-up, the record's address as well; the typed form adds
 * the record's class, which the look-up checks. TypeOf describes references to the field system,
 * so that they can be cleared, copied and checked generically. The macro at the end gives each
 * kind of record its own reference type.
 */
#pragma once
#include "engine/base/Fields.h"

struct StaticData;

/// Points at a record by its id and looks it up when first asked for it.
struct StaticDataReference {
    static constexpr std::string_view KIND = "StaticData";

    // Must stay the first member: CatalogReader::Faults reads a reference through a pointer to its
    // id. Once a record is remembered, Find no longer looks at the id, so use SetData to point
    // elsewhere instead of changing the id alone.
    std::string _guid;

    StaticDataReference() = default;
    StaticDataReference(StaticData* record) { SetData(record); }

    /// The record, or nothing.
    StaticData* Data() const { return Find(KIND); }
    void SetData(StaticData* record);

protected:
    StaticData* Find(std::string_view kind) const;
    [[noreturn]] void ThrowMissing(std::string_view kind) const;

private:
    // Not owned: the record must outlive the reference's use. It is mutable because a const
    // reference also remembers what it looked up.
    mutable StaticData* _data = nullptr;
};

/// Behaves like a pointer to the record, whose header only those need who look inside.
template <class T> struct TypedReference : StaticDataReference {
    // Hides the base's constant, as Data() below hides the base's Data(). Neither is virtual:
    // through a plain StaticDataReference the look-up asks for "StaticData" instead of this class.
    static constexpr std::string_view KIND = ClassName<T>();

    TypedReference() = default;
    // T is usually only declared here, so the compiler can't convert it to its base; the way
    // through void* keeps the address unchanged. That is right only while StaticData lies at the
    // very start of T, so a record must not list another polymorphic base before it.
    TypedReference(T* record)
        : StaticDataReference(static_cast<StaticData*>(static_cast<void*>(record))) {}

    T* Data() const { return static_cast<T*>(static_cast<void*>(Find(KIND))); }  // StaticData is every record's first base
    // Gives null for a missing record, so a reference can be tested like a pointer. The operators
    // `->` and `*` throw instead.
    operator T*() const { return Data(); }
    // The inner star calls operator* below, which brings its check for a missing record along.
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (T* data = Data())
            return *data;
        ThrowMissing(KIND);
    }
};

// Covers the plain reference and all types derived from it, so a new reference needs no
// description of its own.
template <class T>
    requires std::is_base_of_v<StaticDataReference, T>
struct TypeOf<T> {
    // `name` is the reference type and `target` the class it leads to. Clearing and assigning
    // treat id and remembered record together, so the two can't drift apart. Both work on the base
    // class, which suffices because derived references add no data members.
    static constexpr Type value{.kind = Kind::Reference,
                                .name = ClassName<T>(),
                                .target = T::KIND,
                                .clear = [](void* v) { *static_cast<StaticDataReference*>(v) = {}; },
                                .assign =
                                    [](void* to, const void* from) {
                                        *static_cast<StaticDataReference*>(to) = *static_cast<const StaticDataReference*>(from);
                                    }};
};

// Makes a real type rather than an alias, with the record's class merely declared. The inherited
// constructor lets a record's pointer be assigned directly.
#define REFERENCE(Name, Kind)                       \
    struct Kind;                                    \
    struct Name : TypedReference<Kind> {            \
        using TypedReference<Kind>::TypedReference; \
    };

// The two names needn't match: GlobalsAssetDataReference leads to GlobalsAssetsData, and the
// look-up goes by the second.
REFERENCE(AbilityDataReference, AbilityData)
REFERENCE(AchievementDataReference, AchievementData)
REFERENCE(AchievementGroupDataReference, AchievementGroupData)
REFERENCE(AIStrategyDataReference, AIStrategyData)
REFERENCE(AllianceRaidBattleNodeDataReference, AllianceRaidBattleNodeData)
REFERENCE(AllianceRaidDataReference, AllianceRaidData)
REFERENCE(AllianceRaidGroupDataReference, AllianceRaidGroupData)
REFERENCE(AllianceStatueDataReference, AllianceStatueData)
REFERENCE(AllianceStatueGlobalsDataReference, AllianceStatueGlobalsData)
REFERENCE(BattleBuffRandomizerDataReference, BattleBuffRandomizerData)
REFERENCE(BattleDataReference, BattleData)
REFERENCE(BuffDataReference, BuffData)
REFERENCE(CampaignDataReference, CampaignData)
REFERENCE(ChallengeDataReference, ChallengeData)
REFERENCE(ClassDataReference, ClassData)
REFERENCE(CharacterClassDataReference, CharacterClassData)
REFERENCE(CloneTowerFloorDataReference, CloneTowerFloorData)
REFERENCE(CombatGlobalsDataReference, CombatGlobalsData)
REFERENCE(ConversationDataReference, ConversationData)
REFERENCE(CostCollectionDataReference, CostCollectionData)
REFERENCE(CraftItemDataReference, CraftItemData)
REFERENCE(CurrencyDataReference, CurrencyData)
REFERENCE(DashAnimationDataReference, DashAnimationData)
REFERENCE(DungeonSectionDataReference, DungeonSectionData)
REFERENCE(DungeonSectionTileSetDataReference, DungeonSectionTileSetData)
REFERENCE(EnergyDataReference, EnergyData)
REFERENCE(EquipmentDataReference, EquipmentData)
REFERENCE(EquipmentGlobalsDataReference, EquipmentGlobalsData)
REFERENCE(EvilCloneTowerGlobalsDataReference, EvilCloneTowerGlobalsData)
REFERENCE(ExpeditionGlobalsDataReference, ExpeditionGlobalsData)
REFERENCE(ExpeditionSlotDataReference, ExpeditionSlotData)
REFERENCE(FactionDataReference, FactionData)
REFERENCE(FeatureUnlockDataReference, FeatureUnlockData)
REFERENCE(FeatureUnlockGlobalsDataReference, FeatureUnlockGlobalsData)
REFERENCE(FormationDataReference, FormationData)
REFERENCE(GameVersionGlobalsDataReference, GameVersionGlobalsData)
REFERENCE(GlobalsAssetDataReference, GlobalsAssetsData)
REFERENCE(GlobalsDataReference, GlobalsData)
REFERENCE(GodAbilityDataReference, GodAbilityData)
REFERENCE(HazardDataReference, HazardData)
REFERENCE(LeaderboardDataReference, LeaderboardData)
REFERENCE(LootBoxDataReference, LootBoxData)
REFERENCE(MacroStateAIDataReference, MacroStateAIData)
REFERENCE(MainQuestGlobalsDataReference, MainQuestGlobalsData)
REFERENCE(ModBoardDataReference, ModBoardData)
REFERENCE(ModDataReference, ModData)
REFERENCE(ModGlobalsDataReference, ModGlobalsData)
REFERENCE(PetDataReference, PetData)
REFERENCE(ProfilePortraitDataReference, ProfilePortraitData)
REFERENCE(ProfileTitleDataReference, ProfileTitleData)
REFERENCE(ProjectileDataReference, ProjectileData)
REFERENCE(PushpullAnimationDataReference, PushpullAnimationData)
REFERENCE(PvPGlobalsDataReference, PvPGlobalsData)
REFERENCE(RotatingStoreSetDataReference, RotatingStoreSetData)
REFERENCE(ScheduledEventDataReference, ScheduledEventData)
REFERENCE(SkinDataReference, SkinData)
REFERENCE(StatCurveDataReference, StatCurveData)
REFERENCE(StoreCatalogDataReference, StoreCatalogData)
REFERENCE(StoreEntryDataReference, StoreEntryData)
REFERENCE(StoreGlobalsDataReference, StoreGlobalsData)
REFERENCE(StoryDialogChatDataReference, StoryDialogChatData)
REFERENCE(TacticsDataReference, TacticsData)
REFERENCE(TutorialDataReference, TutorialData)
REFERENCE(UnitDataReference, UnitData)
REFERENCE(WorldDataReference, WorldData)
