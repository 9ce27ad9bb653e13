#pragma once
#include "engine/scene/Component.h"
#include "services/DebugMember.h"

/// Calls the functions and flips the switches that are marked with keys, unless the player is writing.
class DebugKeyPressManager : public Component {
    OBJECT(DebugKeyPressManager, Component)
public:
    void Init() { RegisterKeyBinds(DebugMember::All()); }
    void RegisterKeyBinds(const std::vector<DebugMember>& members);

protected:
    void OnFrame() override;

private:
    struct KeyBinding {
        std::vector<Key> KeyCodes;
        Action Invoke;
    };

    std::vector<KeyBinding> _keyBindings;
};
