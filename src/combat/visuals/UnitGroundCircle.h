#pragma once
#include "engine/base/Fields.h"
#include "engine/scene/Component.h"

/// The ring under a unit.
class UnitGroundCircle : public Component {
    OBJECT(UnitGroundCircle, Component)
public:
    Ref<Object> ActiveGroup;
    Optional<Object> HighlightGroup, AggroObj, DisabledGroup;

    void Init(float radius);
    void EnableHighlight(bool enable);
    void SetIsActive(bool active);
    /// Only the first is marked.
    void SetAggroRank(int index);
};
