#pragma once
#include "characters/rules/EquipmentSlotType.h"
#include "model/StaticDataIndex.h"

struct Character;
struct CharacterClassData;
struct EquipmentData;

/// The gear that each class may wear, by slot, from the lowest tier to the highest.
class CharacterEquipmentCache {
public:
    /// Makes it ahead of the first question.
    void UpdateEquipmentCache() { _index.Get(Fill); }
    const std::vector<EquipmentData*>& GetEquipmentForCharacter(const CharacterClassData* characterClass,
                                                                EquipmentSlotType slotType);
    const std::vector<EquipmentData*>& GetEquipmentForCharacter(const Character* character, EquipmentSlotType slotType);
    /// What a generic piece stands for with this character; any other is itself.
    EquipmentData* GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment);
    EquipmentData* GetNextBestEquipment(const Character* character, EquipmentSlotType slot);

private:
    struct Index {
        OrderedMap<const CharacterClassData*, OrderedMap<EquipmentSlotType, std::vector<EquipmentData*>>> Cache;
        OrderedMap<const EquipmentData*, OrderedMap<const CharacterClassData*, EquipmentData*>> GenericMapping;
    };
    static void Fill(Index& index);

    StaticDataIndex<Index> _index;
};
