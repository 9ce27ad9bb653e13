#pragma once
#include "engine/canvas/Controls.h"

class QLVPurchaseButton;
struct Character;
struct SkinData;
struct UnitData;

/// One skin of a hero, and what the player can do to have him wear it.
class SkinsSubpanelListItem : public Component {
    OBJECT(SkinsSubpanelListItem, Component)
public:
    Signal<SkinsSubpanelListItem*> OnSelected, OnEquip, OnUnlock, OnPurchase;

    void Init(const Character& character, const SkinData* skinData, bool TurnOffPurchase);
    /// Tells of it even if it is selected already.
    void SetSelected();
    const SkinData* Data() const { return _data; }
    static bool IsInStoreBundle(const SkinData* skinData);

protected:
    void OnCreated() override;

private:
    void ShowRarity();
    void ShowHearts(const Character& character, const UnitData& unit);

    Ref<Object> _purchaseGroup, _lockedGroup, _storeDeepLinkGroup, _achievementGroup, _unlockedGroup, _unlockedCurrentButton;
    Ref<QLVPurchaseButton> _purchaseButton;
    Ref<Button> _storeDeeplinkButton, _achievementClaimButton, _unlockedEquipButton;
    Ref<Slider> _achievementProgress;
    Ref<Text> _achievementProgressText, _rarityText, _nameText;
    Ref<Toggle> _selectedToggle;
    Ref<Image> _icon;
    Ref<Widget> _rarityFrame;
    Color _commonColor, _uncommonColor, _rareColor, _epicColor, _legendaryColor;

    const SkinData* _data = nullptr;
};
