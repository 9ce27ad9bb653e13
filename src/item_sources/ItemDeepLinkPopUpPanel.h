/*
 * Holds one item at a time and a list of rows, made from one pattern for each kind of source. Init
 * sets the item and its deeplink, and the checks compare what the stores, features and battles
 * give with that item. The rows they add gather in _links, to be counted and sorted once all
 * checks are done. Clear has to run before a new search, since the checks only append.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "item_sources/GenericFeatureDeeplinkItem.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class ChallengeDeepLinkItem;
class CharacterChiclet;
class EquipmentDeepLinkItem;
class EventBattleDeepLinkItem;
class ItemShopDeepLinkItem;
class RewardCard;
class StoreBundleDeepLinkItem;
enum class RotatingStoreType : int;
struct Character;
struct DeepLinkReward;
struct StoreCatalogData;
struct StoreEntryData;
struct UnitData;

/// Tells what an item is, who can use it, and where it can be had right now. Sources whose screen isn't built are left out.
class ItemDeepLinkPopUpPanel : public Panel {
    OBJECT(ItemDeepLinkPopUpPanel, Panel)
public:
    /// Without `replace`, an item that is shown already stays.
    static void Show(const LootData& lootItem, Shared<DeepLinkReward> deeplink, bool replace);

    // Wires the buttons. The two overloads share the name but load an item.
    void Init() override;
    void Init(UnitData* unitData);
    void Init(const LootData& lootItem, Shared<DeepLinkReward> deeplink);
    const LootData& LootItem() const { return _lootItem; }
    // Answers 0 for loot types that it has no counter for, so 0 doesn't prove that the player has
    // none.
    int GetOwnedAmount(const LootData& lootItem) const;
    // False for a null character: two pieces match only through what one character would wear.
    static bool MatchingGenericEquipment(const Character* character, const LootData& lootA, const LootData& lootB);

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    using Feature = GenericFeatureDeeplinkItem::Feature;

    // Null if the record is missing or of another type, so callers also use it to test what kind
    // of item they have.
    template <class T> static T* RecordOf(const LootData& loot) { return dynamic_cast<T*>(loot._data.Data()); }
    void Clear();
    void UpdateVisuals();
    /// Answers the one who needs it most, if anybody can use it.
    Shared<Character> ShowUsers();
    void ShowCharacterStatus();
    void OnManagerCharacterButton();

    // The rows, in ItemDeepLinkPopUpPanelSources.cpp.
    bool HasSources() const;
    void ListSources(const Character* matchingCharacter);
    template <class Row> Row& AddRow(const TemplateOf<Row>& pattern);
    void AddBundleRow(const StoreCatalogData* catalog, const StoreEntryData* entry);
    void AddFeatureRow(Feature feature, const ScheduledEventData* eventData = nullptr);
    bool IsCurrency(const StaticDataReference& currency) const;
    bool IsAmong(const std::vector<LootData>& loot) const;
    void CheckStoreEntries(const StoreCatalogData* catalog);
    void CheckGacha();
    void CheckGachaGroups(const StoreCatalogData* catalog);
    void CheckFeatures();
    void CheckAchievements();
    void CheckShops(const Character* matchingCharacter);
    // The event id is given only for the Event store and stays empty for the standing shops.
    void CheckRotatingShop(RotatingStoreType storeType, const Character* matchingCharacter, const std::string& eventId = {});
    /// Whether there are any, be it without a row.
    bool CheckBattles();
    void CheckEventBattles();
    void SortLinksList();

    Ref<Button> _closeButton, _tapOutsideButton;
    TemplateOf<EquipmentDeepLinkItem> _battleRow;
    TemplateOf<EventBattleDeepLinkItem> _eventBattleRow;
    TemplateOf<ChallengeDeepLinkItem> _challengeRow;
    TemplateOf<ItemShopDeepLinkItem> _shopRow;
    TemplateOf<StoreBundleDeepLinkItem> _bundleRow;
    TemplateOf<GenericFeatureDeeplinkItem> _featureRow;
    Ref<Object> _deeplinkListGroup, _linkContent, _noLocations;
    Ref<Text> _name, _description, _amountOwnedText;
    Ref<Object> _amountOwnedGroup, _itemParent, _neededByGroup, _usedByGroup, _nobodyCanUse;
    // The first list shows those who need the item now, the second the others who can use it.
    std::vector<Ref<CharacterChiclet>> _neededByCharactersHiPri, _neededByCharactersLowPri;
    Ref<Object> _characterStatusGroup, _characterStatusOwnedGroup, _characterStatusUnownedGroup;
    Ref<Button> _characterManageButton;
    std::vector<Ref<Object>> _characterStatusFilledStars;
    Ref<Slider> _characterStatusShardProgress;
    Ref<Text> _characterStatusShardText;

    LootData _lootItem;
    // Passed on to the battle, challenge and event battle rows; null when the popup was opened for
    // a bare unit.
    Shared<DeepLinkReward> _deeplink;
    // Every row under _linkContent that AddRow made; Clear empties both together.
    std::vector<Ref<DeepLinkItem>> _links;
};
