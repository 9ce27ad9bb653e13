#pragma once
#include "engine/scene/Object.h"

class AllianceHallAltarFunction3DObject;
class BoxCollider;
struct AllianceStatue;

/// An altar's place in the alliance's hall, and what stands there.
class AltarObjectBlob : public Component {
    OBJECT(AltarObjectBlob, Component)
public:
    Ref<Object> Altar;  // there once the place is unlocked
    Ref<BoxCollider> HitBox;
    Ref<Object> Camera;  // on while it is looked at

    int AltarIndex = 0;
    std::string AltarFunctionalityID;  // of its AllianceStatueData, from the moment it is being loaded
    Ref<Object> AltarFunctionalityPrefabCopy;
    Ref<AllianceHallAltarFunction3DObject> AltarFunctionObject;

    /// As the alliance has it; nothing while the place is locked.
    const AllianceStatue* Statue() const;
};
