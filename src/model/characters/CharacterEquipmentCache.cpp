/*
 * Sorts the equipment records into an index by class and slot, and answers from it what a
 * character may wear, what comes next and what a generic piece stands for. Questions about a
 * character are first turned into questions about its class. Generic pieces never appear in the
 * wearable lists; they only lead to a counterpart. The lists must stay sorted by tier, as the
 * search for the next piece takes the first that fits.
 */
#include "model/characters/CharacterEquipmentCache.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/EquipmentData.h"
#include "model/data/StaticDataIndex.h"

namespace {

struct Index {
    OrderedMap<const CharacterClassData*, OrderedMap<EquipmentSlotType, std::vector<EquipmentData*>>> _cache;
    // From the generic piece to the class to the piece that stands in for it.
    OrderedMap<const EquipmentData*, OrderedMap<const CharacterClassData*, EquipmentData*>> _genericMapping;
};

}  // namespace

/// The classes that a piece names.
static std::vector<CharacterClassData*> RestrictedClasses(const EquipmentData& equipment) {
    // Restrictions that are no character classes drop out. A piece that names only such ones still
    // counts as restricted in `MakeIndex` and so ends up with no class at all.
    std::vector<CharacterClassData*> classes;
    for (ClassData* restriction : equipment._classRestrictions)
        if (auto* characterClass = dynamic_cast<CharacterClassData*>(restriction))
            classes.push_back(characterClass);
    return classes;
}

static Index MakeIndex() {
    Index index;
    auto allClasses = AllRecords<CharacterClassData>();
    auto allEquipment = AllRecords<EquipmentData>();

    // Generic pieces are gathered by class in a pass of their own, because the next pass needs
    // them complete whatever the order of the records. One without restrictions goes to every
    // class.
    OrderedMap<const CharacterClassData*, std::vector<const EquipmentData*>> generics;
    for (EquipmentData* equipment : allEquipment)
        if (equipment->_isGeneric)
            for (auto* characterClass : equipment->_classRestrictions.empty() ? allClasses : RestrictedClasses(*equipment))
                generics[characterClass].push_back(equipment);

    for (EquipmentData* equipment : allEquipment) {
        if (equipment->_isGeneric)
            continue;
        bool restricted = !equipment->_classRestrictions.empty();
        for (auto* characterClass : restricted ? RestrictedClasses(*equipment) : allClasses) {
            index._cache[characterClass][equipment->_equipmentSlotType].push_back(equipment);
            // A piece that everyone may wear joins the lists of all classes but is never the
            // counterpart of a generic one.
            if (!restricted)
                continue;
            // Slot and tier must both agree: a generic piece of tier 3 leads to the class's own
            // piece of tier 3 for the same slot. If several agree, the last in the order of the
            // records stays.
            for (const EquipmentData* generic : generics[characterClass])
                if (generic->_equipmentSlotType == equipment->_equipmentSlotType &&
                    generic->_equipmentTier == equipment->_equipmentTier)
                    index._genericMapping[generic][characterClass] = equipment;
        }
    }

    // The stable sort keeps pieces of the same tier in the order of the records, so the choice
    // among them doesn't vary.
    for (auto& [characterClass, slots] : index._cache)
        for (auto& [slot, equipment] : slots)
            std::ranges::stable_sort(equipment, {}, &EquipmentData::_equipmentTier);
    return index;
}

void CharacterEquipmentCache::UpdateEquipmentCache() { StaticDataIndex<MakeIndex>(); }

const std::vector<EquipmentData*>& CharacterEquipmentCache::GetEquipmentForCharacter(const CharacterClassData* characterClass,
                                                                                     EquipmentSlotType slotType) {
    // Static, since a reference to it is returned and must outlive the call.
    static const std::vector<EquipmentData*> NONE;
    auto* slots = StaticDataIndex<MakeIndex>()._cache.Find(characterClass);
    auto* equipment = slots ? slots->Find(slotType) : nullptr;
    return equipment ? *equipment : NONE;
}

const std::vector<EquipmentData*>& CharacterEquipmentCache::GetEquipmentForCharacter(const Character* character,
                                                                                     EquipmentSlotType slotType) {
    return GetEquipmentForCharacter(CharacterUtils::GetCharacterClass(character), slotType);
}

// Null and pieces that aren't generic come back unchanged. A generic piece that has no counterpart
// for any class gives null.
EquipmentData* CharacterEquipmentCache::GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment) {
    if (!genericEquipment || !genericEquipment->_isGeneric)
        return genericEquipment;
    auto* counterparts = StaticDataIndex<MakeIndex>()._genericMapping.Find(genericEquipment);
    return counterparts ? counterparts->Get(CharacterUtils::GetCharacterClass(character)) : nullptr;
}

EquipmentData* CharacterEquipmentCache::GetNextBestEquipment(const Character* character, EquipmentSlotType slot) {
    const EquipmentData* worn = CharacterUtils::GetEquipmentInSlot(character, slot);
    // An empty slot counts as -1, so that even a piece of tier 0 is a step up.
    int wornTier = worn ? worn->_equipmentTier : -1;
    // The first higher tier is the nearest one: with tiers 1, 2, 2 and 4 and a worn tier of 2, it
    // is the 4. Null means that nothing higher exists.
    for (EquipmentData* equipment : GetEquipmentForCharacter(character, slot))
        if (equipment->_equipmentTier > wornTier)
            return equipment;
    return nullptr;
}
