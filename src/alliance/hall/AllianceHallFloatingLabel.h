#pragma once
#include "alliance/hall/AltarObjectBlob.h"
#include "engine/canvas/Text.h"

/// What an altar is, at its foot: built, to be built, or still locked. A tap on it reaches the altar.
class AllianceHallFloatingLabel : public Component {
    OBJECT(AllianceHallFloatingLabel, Component)
public:
    void Init(AltarObjectBlob* worldObj);
    Vec3 WorldPos() const { return _worldObj->Altar->Position(); }

protected:
    void OnCreated() override;

private:
    Ref<Text> _name, _level, _lockText;
    Ref<Object> _lockGroup, _unbuiltGroup, _badgeGroup;
    Ref<AltarObjectBlob> _worldObj;
};
