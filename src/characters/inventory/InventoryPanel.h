#pragma once
#include "engine/scene/Pattern.h"
#include "model/loot/LootData.h"
#include "ui/Panel.h"

class RewardCard;

/// The bag: what the player owns besides heroes and powerstones.
class InventoryPanel : public Panel {
    OBJECT(InventoryPanel, Panel)
public:
    /// One of everything that there is, in place of what he owns.
    bool ShowAllItems = false;

    // A developer's menu opens it so.
    static void ShowInventoryPanel();
    static void ShowInventoryAllItemsPanel();

    void Init() override;
    static std::vector<LootData> GetInventory();
    static std::vector<LootData> GetFakeInventoryAllItems();

protected:
    void OnOpen() override;

private:
    struct InventoryListItem {
        Ref<Object> ListItem;
        Ref<::RewardCard> RewardCard;
    };

    void OnModInventoryButton();
    void Redraw();

    Ref<Object> _listItemParent;
    TemplateOf<Widget> _listItem;
    std::vector<Ref<Button>> _closeButtons;
    Ref<Button> _openModInventoryButton;

    std::vector<InventoryListItem> _list;
};
