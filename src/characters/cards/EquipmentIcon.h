#pragma once
#include "engine/canvas/Controls.h"
#include "model/characters/EquipmentSlotType.h"

class StaticDataManager;
struct Character;
struct EquipmentData;

/// A piece of gear in the colour of its tier, and whether a better one can be made.
class EquipmentIcon : public Component {
    OBJECT(EquipmentIcon, Component)
public:
    Signal<EquipmentIcon*> OnEquipmentIconPressed;

    /// Without a piece it shows an empty slot.
    void Init(EquipmentData* equipment, ::EquipmentSlotType slotType, Shared<::Character> character, bool canClick,
              bool showCraftable, bool notOwnedChar);
    /// The numeral alone.
    void SetEquipemntIconToTier(int tier);
    /// Brings the marker up to date.
    void CanCraftBetterEquipment();
    void Highlight(bool enable);
    bool IsHighlighted() const { return _highlight && _highlight->ActiveSelf(); }

    EquipmentData* Equipment() const { return _equipment; }
    ::EquipmentSlotType EquipmentSlotType() const { return _slotType; }
    const Shared<::Character>& Character() const { return _character; }

    /// "+ATK": what the piece is for, also if it is one that stands for each wearer's own. The character may be none.
    static std::string GetMainStat(const ::Character* character, const EquipmentData& equipment);
    /// "+12 ATK": what the piece does for this character.
    static std::string GetStatIncrease(const ::Character* character, StaticDataManager& dataManager,
                                       const EquipmentData* equipment);
    /// Tiers 3, 5, 7 and so on have a background of their own.
    static bool IsRaidTier(int tier) { return tier > 2 && tier % 2 == 1; }

protected:
    void OnCreated() override;

private:
    void ShowTier(std::optional<int> tier);
    void ShowLocked(bool locked);
    bool HasBetterToCraft() const;

    Ref<Widget> _iconBackground;
    Optional<Widget> _raidTierBackground, _frame;
    Optional<Image> _icon;
    Optional<Button> _button;
    Optional<Object> _canCraftParent, _highlight, _gearLocked;
    Optional<Text> _equipmentTier, _statIncreaseInfo;

    EquipmentData* _equipment = nullptr;
    ::EquipmentSlotType _slotType = ::EquipmentSlotType::Head;
    Shared<::Character> _character;
    bool _showCraftable = false;
};
