/*
 * Draws an ability as an icon and reports when it is switched on or off. Init stores the ability,
 * character and unit and draws them; UpdateVisuals works out the kind and whether it is locked,
 * and shape, colours, lock and level follow from these. An upgrade on the account leads back to
 * UpdateVisuals with the character fetched anew. The details panel uses the same GetAbilityType,
 * so both agree on the kind.
 */
#include "characters/cards/AbilityIcon.h"
#include "account/PlayerAccount.h"
#include "engine/animation/ClipPlayer.h"
#include "model/abilities/AbilityData.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/units/UnitData.h"
#include "ui/UIUtility.h"

FIELDS(AbilityIcon, _leaderMaskImage, _activeMaskImage, _passiveMaskImage, _leaderBorderImage, _activeBorderImage,
       _passiveBorderImage, _lockedColor, _supportColor, _passiveColor, _attackColor, _specialColor, _mask, _border, _bg, _icon,
       _lockInfo, _unlockInfoGroup, _levelGroup, _badge, _unlockTier, _levelText, _mainButton, _animation)

static const Color LOCKED_PICTURE{0.5f, 0.5f, 0.5f};

void AbilityIcon::Init(const IUnlockableAbility* ability, ::UnitData* unitData, Shared<::Character> character,
                       bool notOwnedChar) {
    // Removed first so that a repeated Init doesn't make one click call OnToggled twice.
    _mainButton->OnValueChanged.RemoveListener(this, &AbilityIcon::OnToggled);
    _mainButton->OnValueChanged.AddListener(this, &AbilityIcon::OnToggled);
    ServiceLocator::Get<AccountManager>()->OnCharacterAbilityUpgraded.AddListener(this, &AbilityIcon::OnAbilityUpgraded);
    _unlockableAbility = ability;
    _character = std::move(character);
    // A given unit wins over the character's own; with neither it stays null, and the kind is then
    // Active.
    _unitData = unitData || !_character ? unitData : CharacterUtils::GetUnitData(_character.get());
    _notOwnedChar = notOwnedChar;
    SelectionActive(false);
    // Otherwise an unlock animation from an earlier use could run on over the new ability.
    _animation->Stop();
    UpdateVisuals(false);
}

// The ability as the class lists it, whatever the character's level. GetAbilityType compares
// pointers and relies on that.
AbilityData* AbilityIcon::Ability() const { return _unlockableAbility ? _unlockableAbility->Ability() : nullptr; }

void AbilityIcon::OnToggled(bool isOn) {
    OnToolTip.Invoke(isOn);
    SelectionActive(isOn);
}

void AbilityIcon::OnAbilityUpgraded() {
    // An inactive icon keeps its old look until UpdateVisuals is next called.
    if (Owner().ActiveInHierarchy())
        UpdateVisuals(true);
}

void AbilityIcon::PlayUnlockAnimation() { _animation->Play(); }

AbilityType AbilityIcon::GetAbilityType(const AbilityData* ability, const ::UnitData* unitData) {
    auto* heroClass = unitData ? dynamic_cast<const CharacterClassData*>(unitData->_class.Data()) : nullptr;
    // Units without a hero class have no lists to search, so their abilities count as Active.
    if (!heroClass)
        return AbilityType::Active;
    auto is = [ability](const IUnlockableAbility& entry) { return entry.Ability() == ability; };
    if (is(heroClass->_activeAbility) || is(heroClass->_epicAbility))
        return AbilityType::Leader;
    // An ability listed among both the unlockable and the spawn abilities counts as Active. So
    // does one found in no list.
    bool passive = std::ranges::none_of(heroClass->_unlockableAbilities, is) &&
                   std::ranges::any_of(heroClass->_unlockableSpawnAbilities, is);
    return passive ? AbilityType::Passive : AbilityType::Active;
}

void AbilityIcon::UpdateVisuals(bool updateCharacter) {
    if (!Ability())
        return;
    if (updateCharacter && _character)
        _character = ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(_character->UnitDataID, true);
    const AbilityType type = GetAbilityType(Ability(), _unitData);
    const bool owned = _character && !_notOwnedChar;
    const bool locked = !owned || !ClientCharacterUtility::IsAbilityUnlocked(_character.get(), _unlockableAbility);
    // For a hero not owned the tier is at least 1, so a MinTier of 0 still shows "1". For an owned
    // one it stays 0, and the unlock group is hidden.
    const int tier = std::max(_unlockableAbility->MinTier(), _notOwnedChar ? 1 : 0);

    ShowShape(type);
    _bg->SetInk(UIUtility::InkOf(locked ? _lockedColor : ColorOf(type)));
    _icon->SetSprite(Ability()->_abilityIconAsset);
    _icon->SetGrey(locked);
    _icon->SetColor(locked ? LOCKED_PICTURE : Color());
    _lockInfo->SetActive(locked);
    _unlockInfoGroup->SetActive(locked && tier > 0);
    _unlockTier->SetText(NumberText(tier));
    _levelGroup->SetActive(!locked);
    _levelText->SetText(LevelText());
    // Testing owned first keeps a missing character from being passed on.
    _badge->SetActive(owned && CharacterUtils::CanUpgradeAbility(_character.get(), PlayerAccount(), _unlockableAbility));
}

void AbilityIcon::ShowShape(AbilityType type) {
    bool leader = type == AbilityType::Leader, active = type == AbilityType::Active;
    const std::string& rim = leader ? _leaderBorderImage : active ? _activeBorderImage : _passiveBorderImage;
    _mask->SetFrame(leader ? _leaderMaskImage : active ? _activeMaskImage : _passiveMaskImage);
    _bg->SetFrame(rim);
    // The style sheet needs a second frame for each rim, under the same name with this ending.
    _border->SetFrame(rim + "-chosen");
}

const std::string& AbilityIcon::ColorOf(AbilityType type) const {
    if (type != AbilityType::Active)
        return type == AbilityType::Leader ? _specialColor : _passiveColor;
    // An attack must be aimed and must require an enemy as target. An enemy filter without aimed
    // targets still gives the support colour.
    bool attacks =
        Ability()->_aimTargetCount > 0 && std::ranges::any_of(Ability()->_targetRequirements, [](const TargetingFilter& filter) {
            return filter._type == TargetFilter::MatchesAfiiliation && filter._targetAffiliation == TargetAffiliation::Enemy;
        });
    return attacks ? _attackColor : _supportColor;
}

std::string AbilityIcon::LevelText() const {
    if (!_character)
        return "1";
    int level = CharacterUtils::AbilityUpgradeLevel(_character.get(), Ability()->_guid);
    // Levels count from 0 but are shown from 1. With 3 upgrades, level 0 reads "1", level 2 reads
    // "3" and level 3 reads "MAX"; an ability without upgrades reads "MAX" at once.
    return level == int(_unlockableAbility->LevelData().size()) ? "MAX" : NumberText(level + 1);
}
