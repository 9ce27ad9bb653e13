/*
 * Has its owner kept across scene loads as soon as the component is created.
 */
#include "services/DontDestroyOnLoadHelper.h"
#include "engine/scene/Object.h"

FIELDS(DontDestroyOnLoadHelper)

void DontDestroyOnLoadHelper::OnCreated() { Owner().KeepAcrossLoads(); }
