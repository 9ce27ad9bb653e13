#pragma once
#include "characters/rules/EquipmentSlotType.h"
#include <mutex>

struct Character;
struct CharacterClassData;
struct EquipmentData;

/// The gear that each class may wear, by slot, from the lowest tier to the highest. Made when first asked for.
class CharacterEquipmentCache {
public:
    void UpdateEquipmentCache();
    const std::vector<EquipmentData*>& GetEquipmentForCharacter(const CharacterClassData* characterClass,
                                                                EquipmentSlotType slotType);
    const std::vector<EquipmentData*>& GetEquipmentForCharacter(const Character* character, EquipmentSlotType slotType);
    /// What a generic piece stands for with this character; any other is itself.
    EquipmentData* GetEquipmentForGeneric(const Character* character, EquipmentData* genericEquipment);
    EquipmentData* GetNextBestEquipment(const Character* character, EquipmentSlotType slot);

private:
    using Slots = OrderedMap<EquipmentSlotType, std::vector<EquipmentData*>>;
    using Counterparts = OrderedMap<const CharacterClassData*, EquipmentData*>;
    struct Index {
        OrderedMap<const CharacterClassData*, Slots> Cache;
        OrderedMap<const EquipmentData*, Counterparts> GenericMapping;
        uint32_t Version = 0;           // of the static data that it points to
    };

    std::shared_ptr<const Index> Current();

    std::shared_ptr<const Index> _index;
    std::mutex _locker;
};
