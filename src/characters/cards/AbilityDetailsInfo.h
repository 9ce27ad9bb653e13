#pragma once
#include "characters/cards/AbilityIcon.h"
#include <set>

class AbilityLevelInfo;
enum class DamageTags : int;

/// All about one ability: its name, kind and cooldown, what it does, and chips that say of what sort that is.
class AbilityDetailsInfo : public Component {
    OBJECT(AbilityDetailsInfo, Component)
public:
    /// In the order of the template's chips.
    enum class Tags {
        Neutral,
        Melee,
        Projectile,
        Casted,
        Summon,
        DoT,
        AoE,
        Buff,
        Debuff,
        HoT,
        Heal,
        Cleanse,
        MagicalElement,
        PhysicalElement
    };

    void Init(const IUnlockableAbility* ability, ::UnitData* unitData, Shared<::Character> character, bool notOwnedChar = false);
    void UpdateVisuals();
    void RegisterOnCloseButtonAction(Action action) { _closeButton->OnClick.AddListener(std::move(action)); }

    /// What it is at the character's level of it.
    AbilityData* Ability() const;
    const IUnlockableAbility* UnlockableAbility() const { return _unlockableAbility; }
    const Shared<::Character>& Character() const { return _character; }
    ::UnitData* UnitData() const { return _unitData; }

    std::set<Tags> GetDamageTags() const;
    static Tags DamageTagToUITag(DamageTags tag);
    std::string GetRangeText() const;
    std::string GetTargetsText() const;

private:
    void OnAbilityUpgraded();
    AbilityType Type() const;
    void ShowTags();
    void ShowLevels();

    Ref<Text> _toolTipAbilityName, _toolTipAbilityType, _toopTipCooldown, _toolTipDescription;
    std::vector<Ref<Object>> _tags;
    Ref<AbilityIcon> _abilityIcon;
    Ref<Button> _closeButton;
    Ref<Scroll> _scrollRect;
    std::vector<Ref<AbilityLevelInfo>> _levelInfos;

    const IUnlockableAbility* _unlockableAbility = nullptr;
    ::UnitData* _unitData = nullptr;
    Shared<::Character> _character;
    bool _notOwnedChar = false;
};
