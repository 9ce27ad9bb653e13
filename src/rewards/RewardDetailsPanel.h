#pragma once
#include "engine/scene/Pattern.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class RewardCard;
struct LootBoxData;

/// Shows what a reward may hold; a box in that list opens in a second window.
class RewardDetailsPanel : public Panel {
    OBJECT(RewardDetailsPanel, Panel)
public:
    /// All that the box can give, and what running events add to it.
    void Initialize(const LootBoxData* lootbox, std::string additionalInfo, bool showAmounts, bool ignoreDuplicates,
                    bool extractLootbox, std::string windowTitle);
    /// The generic gear of these tiers.
    void Initialize(int minEquipmentTier, int maxEquipmentTier);
    /// A picture instead of a list.
    void Initialize(const AssetReference& splashImage, std::string additionalInfo);
    void OpenExtraLootContentWindow(const LootBoxData* lootBox);
    void CloseExtraLootContentWindow() { _extraLootContentObject->SetActive(false); }

    void Init() override;

private:
    struct InventoryListItem {
        Ref<Widget> ListItem;
        Ref<::RewardCard> RewardCard;
    };

    void Begin(bool asList, std::string additionalInfo);
    void OnAdditionalInfo();
    void RedrawList(const std::vector<LootData>& loot, std::vector<InventoryListItem>& rows, Object& parent);
    bool ShowIn(InventoryListItem& row, const LootData& loot);

    Ref<Object> _listItemParent, _itemGroup, _splashImageGroup, _extraLootContentObject, _extraLootContent;
    TemplateOf<Widget> _listItem;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Button> _additionalInfoBtn, _extraLootBackButton;
    Ref<Image> _splashImage;
    Optional<Text> _rewardDetailsTitle;
    Ref<Text> _extraLootWindowTitle;

    std::vector<InventoryListItem> _list, _extraLootList;
    std::string _additionalInfo;
    bool _showAmounts = false;
};
