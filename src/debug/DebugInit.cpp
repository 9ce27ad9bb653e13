/*
 * Puts two developer tools into the running game: the menu under the screen's canvas, the key
 * listener on an object of its own.
 */
#include "debug/DebugInit.h"
#include "debug/DebugKeyPressManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "services/Settings.h"

static bool IsForDeveloper() { return Settings::Get("developer") == "yes"; }

void DebugMenuInit::InitDebugMenu() {
    if (IsForDeveloper())
        Templates::Instantiate("DebugMenuRoot", &Canvas::Screen().Owner());
}

void DebugKeyPressManagerInit::InitDebugKeyPresses() {
    if (!IsForDeveloper())
        return;
    Object* keys = Object::Create("DebugKeyPressManager");
    // Without this the keys would go dead at the next scene load.
    keys->KeepAcrossLoads();
    keys->Add<DebugKeyPressManager>()->Init();
}
