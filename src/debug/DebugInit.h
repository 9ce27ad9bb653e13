#pragma once

// Both do nothing unless the setting `developer` is "yes".

struct DebugMenuInit {
    static void InitDebugMenu();
};

struct DebugKeyPressManagerInit {
    static void InitDebugKeyPresses();
};
