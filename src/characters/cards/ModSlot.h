#pragma once
#include "characters/cards/ModIcon.h"
#include "model/characters/ModData.h"

/// The picture of an empty socket of one shape.
struct BgSpriteMap {
    VALUE(BgSpriteMap)
    ModShape Shape = ModShape::Triangle;
    AssetReference BGSprite;
};

struct Character;

/// A socket for a powerstone, on a board or in a fusion.
class ModSlot : public Component {
    OBJECT(ModSlot, Component)
public:
    Signal<ModSlot*> OnTapped;

    /// Leaves it empty, open and not selected. `setNoShapePlusBackground`: a plus stands for the shape.
    void Setup(ModShape shape, bool setLockedTappable, bool setNoShapePlusBackground);
    void SetSlotted(Shared<Mod> mod);
    void ClearSlotted();
    void SetSelected(bool enable);
    void SetLocked(bool enabled, std::string lockText);
    /// Shown only while the socket is free and the account has a stone for it.
    void ShowUpgradeNotice(bool value);

    /// The board that he has equipped, in as many of these sockets as it needs.
    static void ShowEquippedBoard(const std::vector<Ref<ModSlot>>& slots, const Character& character,
                                  const std::function<Shared<Mod>(int)>& stoneOf, bool setLockedTappable, bool showUpgradeNotice);
    const Shared<Mod>& Slotted() const { return _modIcon->Mod(); }
    ModShape Shape() const { return _shape; }
    bool IsSelected() const { return _isSelected; }
    bool IsLocked() const { return _isLocked; }

protected:
    void OnCreated() override;

private:
    void OnTap();
    void ShowBackground();

    Ref<ModIcon> _modIcon;
    Ref<Image> _bg;
    Ref<Object> _lockGroup;
    Optional<Text> _lockText;
    Optional<Button> _button;
    Optional<Object> _selectedGroup, _showUpgrateObject, _plusSignBackgroundObject, _orangeBoxSelection;
    std::vector<BgSpriteMap> BGSprites;

    ModShape _shape = ModShape::Triangle;
    bool _isSelected = false, _isLocked = false, _lockedCanStillBeTapped = false, _noShapePlusBackground = false;
};
