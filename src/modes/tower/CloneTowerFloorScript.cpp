/*
 * Switches a tower floor between lit and unlit by toggling two opposite sets of objects, and sets
 * how far its surroundings lose their colour, from 0 for none to 1 when locked.
 */
#include "modes/tower/CloneTowerFloorScript.h"
#include "engine/render/Renderer.h"

FIELDS(CloneTowerFloorScript, FloorNumber, CameraLocator, UIFloorLocator, PlayerCharacterLocator, EnemyCharacterLocators,
       EnableWhenActive, EnableWhenInactive, EnvironmentObjs)

void CloneTowerFloorScript::SetState(bool isLit, float desaturation) {
    for (const Ref<Object>& object : EnableWhenActive)
        object->SetActive(isLit);
    for (const Ref<Object>& object : EnableWhenInactive)
        object->SetActive(!isLit);
    for (const Ref<Renderer>& renderer : EnvironmentObjs)
        renderer->Properties.Set(MaterialProperty::_Desaturate, desaturation);
}
