#include "combat/visuals/UnitGroundCircle.h"
#include "engine/scene/Object.h"

FIELDS(UnitGroundCircle, ActiveGroup, HighlightGroup, AggroObj, DisabledGroup)

void UnitGroundCircle::Init(float radius) {
    Owner().SetLocalScale(Vec3(radius));
    EnableHighlight(false);
    SetAggroRank(-1);
    SetIsActive(true);
}

void UnitGroundCircle::EnableHighlight(bool enable) {
    if (HighlightGroup)
        HighlightGroup->SetActive(enable);
}

void UnitGroundCircle::SetIsActive(bool active) {
    ActiveGroup->SetActive(active);
    if (DisabledGroup)
        DisabledGroup->SetActive(!active);
}

void UnitGroundCircle::SetAggroRank(int index) {
    if (AggroObj)
        AggroObj->SetActive(index == 0);
}
