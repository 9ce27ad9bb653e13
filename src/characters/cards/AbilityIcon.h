#pragma once
#include "engine/canvas/Controls.h"

class ClipPlayer;
struct AbilityData;
struct Character;
struct IUnlockableAbility;
struct UnitData;

ENUM(AbilityType, Leader, Active, Passive)

/// An ability's picture. Its shape tells the kind, its rim what it is for; it shows its level, or the tier that unlocks it.
class AbilityIcon : public Component {
    OBJECT(AbilityIcon, Component)
public:
    Signal<bool> OnToolTip;  // it was switched on, or off

    /// Without a character it is locked; without `unitData` the unit is the character's.
    void Init(const IUnlockableAbility* ability, ::UnitData* unitData, Shared<::Character> character, bool notOwnedChar = false);
    /// `updateCharacter`: as the account has him now.
    void UpdateVisuals(bool updateCharacter);
    void PlayUnlockAnimation();
    void Deselect() { _mainButton->SetIsOn(false); }
    void SelectionActive(bool isOn) { _border->SetActive(isOn); }

    Toggle* MainButton() const { return _mainButton.Get(); }
    const Shared<::Character>& Character() const { return _character; }
    AbilityData* Ability() const;
    const IUnlockableAbility* UnlockableAbility() const { return _unlockableAbility; }
    ::UnitData* UnitData() const { return _unitData; }

    static AbilityType GetAbilityType(const AbilityData* ability, const ::UnitData* unitData);

private:
    void OnToggled(bool isOn);
    void OnAbilityUpgraded();
    void ShowShape(AbilityType type);
    const std::string& ColorOf(AbilityType type) const;
    std::string LevelText() const;

    // Frames and colours by their names in the style sheet.
    std::string _leaderMaskImage, _activeMaskImage, _passiveMaskImage, _leaderBorderImage, _activeBorderImage,
        _passiveBorderImage;
    std::string _lockedColor, _supportColor, _passiveColor, _attackColor, _specialColor;
    Ref<Widget> _mask, _border, _bg;
    Ref<Image> _icon;
    Ref<Object> _lockInfo, _unlockInfoGroup, _levelGroup, _badge;
    Ref<Text> _unlockTier, _levelText;
    Ref<Toggle> _mainButton;
    Ref<ClipPlayer> _animation;

    const IUnlockableAbility* _unlockableAbility = nullptr;
    ::UnitData* _unitData = nullptr;
    Shared<::Character> _character;
    bool _notOwnedChar = false;
};
