/*
 * Connects the gear record to field serialisation, lets code fill a record in, and offers its icon
 * for preloading under the equipment sprite sheet.
 */
#include "model/characters/EquipmentData.h"
#include "model/data/PreloadableUtility.h"

FIELDS(EquipmentData, _equipmentSlotType, _isGeneric, _genericCategoryType, _iconAsset, _statModifiers, _equipmentTier,
       _classRestrictions, _minCharacterLevel, _craftRecipe, _gearCurrencyCost, _unlockCraftingBattle, _softCurrencyValue)

void EquipmentData::SetAll(EquipmentSlotType slotType, int equipmentTier, std::vector<StatModifier> statModifiers,
                           const std::vector<ClassData*>& classRestrictions, CraftRecipe craftRecipe) {
    _equipmentSlotType = slotType;
    _equipmentTier = equipmentTier;
    _statModifiers = std::move(statModifiers);
    // Goes through the setter because the pointers must become references; fields that aren't
    // parameters here, such as the icon and minimum level, keep their values.
    SetClassRestrictions(classRestrictions);
    _craftRecipe = std::move(craftRecipe);
}

void EquipmentData::SetClassRestrictions(const std::vector<ClassData*>& classRestrictions) {
    // Assigning replaces the old list, so classes from an earlier call don't linger.
    _classRestrictions = {classRestrictions.begin(), classRestrictions.end()};
}

void EquipmentData::PopulateSpriteAssets(AssetSet& set) const { PreloadableUtility::PopulateAsset(_iconAsset, set); }

std::string_view EquipmentData::GetPreferedSpriteSheet(const AssetReference&) const {
    return PreloadableUtility::KEY_SPRITE_SHEET_EQUIPMENT;
}
