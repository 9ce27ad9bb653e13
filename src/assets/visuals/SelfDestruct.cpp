/*
 * The wait holds a Ref and tests it afterwards, since the object may be gone by then.
 */
#include "assets/visuals/SelfDestruct.h"
#include "engine/scene/Object.h"

FIELDS(SelfDestruct, selfdestruct_in)

static Task<> DestroyLater(Ref<Object> object, float seconds) {
    co_await Seconds(seconds);
    if (object)
        object->Destroy();
}

void SelfDestruct::OnStarted() { Start(DestroyLater(&Owner(), selfdestruct_in)); }
