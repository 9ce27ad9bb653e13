/*
 * Gives each Referable a slot in one shared table, where a Ref finds it by slot number and
 * generation. Construction and destruction both raise the generation, so a Ref to an earlier
 * holder of the slot no longer matches. MarkDestroyed only clears the alive flag: Refs then read
 * false, but Readable still returns the object until it is deleted.
 */
#include "engine/base/Ref.h"

MissingObject::MissingObject(std::string_view className)
    : std::runtime_error("There is no " + std::string(className) + " here") {}

static std::vector<uint32_t> FreeSlots;
static uint32_t SlotCount = 1, SlotRoom = 1;

static_assert(sizeof(RefBase) == 8);
RefBase::Slot* RefBase::Slots = new RefBase::Slot[1];

Referable::Referable() {
    if (!FreeSlots.empty()) {
        _slot = FreeSlots.back();
        FreeSlots.pop_back();
    } else {
        // Growing moves the slots, so a Slot reference must not be kept across the construction of
        // a Referable.
        if (SlotCount == SlotRoom) {
            auto* larger = new RefBase::Slot[SlotRoom * 2];
            std::copy(RefBase::Slots, RefBase::Slots + SlotRoom, larger);
            delete[] RefBase::Slots;
            RefBase::Slots = larger;
            SlotRoom *= 2;
        }
        _slot = SlotCount++;
    }
    RefBase::Slot& slot = RefBase::Slots[_slot];
    slot.object = this;
    slot.generation++;
    slot.alive = true;
}

Referable::~Referable() {
    RefBase::Slot& slot = RefBase::Slots[_slot];
    slot.object = nullptr;
    slot.generation++;
    slot.alive = false;
    if (slot.generation < ~1u)  // a worn-out slot rests, or an old Ref could meet a new object
        FreeSlots.push_back(_slot);
}

bool Referable::IsDestroyed() const { return !RefBase::Slots[_slot].alive; }

uint64_t Referable::InstanceId() const { return uint64_t(RefBase::Slots[_slot].generation) << 32 | _slot; }

int Referable::Count() { return int(SlotCount - 1 - FreeSlots.size()); }

void Referable::CopyLink(void* to, const void* from) {
    auto& link = *static_cast<const RefBase*>(from);
    const Referable* target = link.Readable();
    // A link to an object that was copied along leads to its copy, one to an outside object stays,
    // and an unreadable one becomes empty.
    static_cast<RefBase*>(to)->Set(target && target->_copy ? target->_copy : target);
}

void Referable::MarkDestroyed() { RefBase::Slots[_slot].alive = false; }

void RefBase::Set(const Referable* object) {
    _slot = object ? object->_slot : 0;
    _generation = object ? Slots[_slot].generation : 0;
}
