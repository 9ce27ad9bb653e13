/*
 * Draws one gear slot: tier colours and numeral, a lock for characters the player doesn't own, and
 * a marker when something better can be made. Init stores the piece, slot and wearer before it
 * draws, because the lock and the marker read them back from the fields. CanCraftBetterEquipment
 * can be called again later and works from what the last Init stored. Parts declared Optional are
 * tested first or go through IfThere, so a layout may leave them out.
 */
#include "characters/cards/EquipmentIcon.h"
#include "account/PlayerAccount.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/characters/EquipmentData.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/globals/GlobalsData.h"
#include "model/stats/StatTypeUtility.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(EquipmentIcon, _iconBackground, _raidTierBackground, _frame, _icon, _button, _canCraftParent, _highlight, _gearLocked,
       _equipmentTier, _statIncreaseInfo)

static const Color LOCKED_PICTURE{0.4f, 0.4f, 0.4f};

void EquipmentIcon::OnCreated() {
    if (_button)
        _button->OnClick.AddListener(this, [this] { OnEquipmentIconPressed.Invoke(this); });
}

void EquipmentIcon::Init(EquipmentData* equipment, ::EquipmentSlotType slotType, Shared<::Character> character, bool canClick,
                         bool showCraftable, bool notOwnedChar) {
    _equipment = equipment;
    _slotType = slotType;
    _character = std::move(character);
    // Folding ownership into the flag here spares HasBetterToCraft a test of its own.
    _showCraftable = showCraftable && !notOwnedChar;
    if (_button)
        _button->SetInteractable(canClick);
    Highlight(false);
    IfThere::SetSprite(_icon, equipment ? equipment->_iconAsset : AssetReference());
    // An empty slot has no tier at all, while a piece on a character who isn't owned is drawn as
    // tier 0, whatever its own tier is.
    ShowTier(equipment ? std::optional(notOwnedChar ? 0 : equipment->_equipmentTier) : std::nullopt);
    ShowLocked(equipment && notOwnedChar);
    CanCraftBetterEquipment();
}

void EquipmentIcon::SetEquipemntIconToTier(int tier) {
    // Keeps the marker off if CanCraftBetterEquipment is called afterwards; the next Init decides
    // anew. The stored piece and character stay as they are.
    _showCraftable = false;
    if (_button)
        _button->SetInteractable(false);
    IfThere::Show(_canCraftParent, false);
    ShowTier(tier);
}

void EquipmentIcon::ShowTier(std::optional<int> tier) {
    auto color = tier ? std::optional(Records().Get<EquipmentGlobalsData>()->TierColor(*tier)) : std::nullopt;
    IfThere::SetColor(_frame, color);
    IfThere::SetColor(_iconBackground, color);
    // The tier is read only once it is known to exist. Tier 5 gets the raid background, tiers 2
    // and 4 don't, and neither does an empty slot.
    IfThere::Show(_raidTierBackground, tier && IsRaidTier(*tier));
    if (_equipmentTier)
        _equipmentTier->SetText(UIUtility::ToRoman(tier.value_or(0)));
}

void EquipmentIcon::ShowLocked(bool locked) {
    IfThere::Show(_gearLocked, locked);
    IfThere::SetColor(_icon, locked ? std::optional(LOCKED_PICTURE) : std::nullopt);
    // Init passes true only when there is a piece, so the dereference of _equipment below relies
    // on this flag. Accessories show the lock without a stat.
    const bool showsStat = locked && _slotType != ::EquipmentSlotType::Accessory;
    IfThere::Show(_statIncreaseInfo, showsStat);
    if (showsStat)
        IfThere::SetText(_statIncreaseInfo, GetMainStat(_character.get(), *_equipment));
}

void EquipmentIcon::CanCraftBetterEquipment() {
    if (_canCraftParent)
        _canCraftParent->SetActive(HasBetterToCraft());
}

bool EquipmentIcon::HasBetterToCraft() const {
    // Without a piece, a wearer or permission to show the marker there is nothing to compare, and
    // the pointers below would not be usable.
    if (!_equipment || !_character || !_showCraftable)
        return false;
    const auto* accountManager = ServiceLocator::Get<AccountManager>();
    const auto* features = Records().Get<FeatureUnlockGlobalsData>();
    // Both the character panel and crafting must be unlocked, so new players see no marker for
    // something they can't reach yet.
    if (!accountManager->IsFeatureUnlocked(features->_manageCharactersPanel) ||
        !accountManager->IsFeatureUnlocked(features->_crafting))
        return false;
    const EquipmentData* better = CharacterUtils::GetNextBestEquipment(_character.get(), _equipment->_equipmentSlotType);
    if (!better || !CharacterUtils::CanEquip(_character.get(), better, false, true))
        return false;
    if (ClientCharacterUtility::CanCraftEquipment(PlayerAccount(), better))
        return true;
    // A weapon that can't be crafted right now still counts as obtainable when weapon quests are
    // unlocked and one is available for this character. Other slots end here with false.
    return better->_equipmentSlotType == ::EquipmentSlotType::Weapon &&
           accountManager->IsFeatureUnlocked(features->_weaponQuests) &&
           ClientCharacterUtility::WeaponQuestAvailable(PlayerAccount(), _character.get(), true);
}

void EquipmentIcon::Highlight(bool enable) { IfThere::Show(_highlight, enable); }

std::string EquipmentIcon::GetMainStat(const ::Character* character, const EquipmentData& equipment) {
    if (equipment._statModifiers.empty())
        return {};
    StatType stat = equipment._statModifiers.front().StatType;
    const CharacterClassData* characterClass = character ? CharacterUtils::GetCharacterClass(character) : nullptr;
    // ClassSpecial is a placeholder that each class resolves to a stat of its own. Without a
    // character or class it stays unresolved, and the shorthand is that of the placeholder.
    if (characterClass && stat == StatType::ClassSpecial)
        stat = characterClass->_classSpecialStat;
    return "+" + StatTypeUtility::GetStatShorthand(stat, true);
}

std::string EquipmentIcon::GetStatIncrease(const ::Character* character, StaticDataManager& dataManager,
                                           const EquipmentData* equipment) {
    const std::vector<StatModifier>& modifiers = equipment->_statModifiers;
    if (modifiers.empty())
        return {};
    const CharacterClassData* characterClass = character ? CharacterUtils::GetCharacterClass(character) : nullptr;
    auto healing = std::ranges::find(modifiers, StatType::HealPower, &StatModifier::StatType);
    // The first modifier normally speaks for the piece, but a support character sees the healing
    // one if there is any. With modifiers {HitPoints, HealPower} a support gets the second and
    // others get the first. The pointer goes into the equipment's own list, so nothing is copied.
    bool heals = characterClass && characterClass->_role == ClassRoleType::Support && healing != modifiers.end();
    return StatTypeUtility::GetStatModifierDisplayString(heals ? &*healing : &modifiers.front(),
                                                         dataManager.Globals()->_combatGlobals, characterClass != nullptr);
}
