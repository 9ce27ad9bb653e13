/*
 * Turns the marked members into a flat list of key combinations with one action each, then tests
 * that list on every frame.
 */
#include "debug/DebugKeyPressManager.h"

FIELDS(DebugKeyPressManager)

/// Nothing for a number.
static Action WhatKeysDo(const DebugMember& member) {
    if (auto* function = std::get_if<Action>(&member.Reached))
        return *function;
    // The getter is asked at each press, so the switch flips from its present value even if the
    // menu has changed it since.
    if (auto* toggle = std::get_if<DebugProperty<bool>>(&member.Reached))
        return [toggle = *toggle] { toggle.Setter(!toggle.Getter()); };
    return {};
}

void DebugKeyPressManager::RegisterKeyBinds(const std::vector<DebugMember>& members) {
    _keyBindings.clear();
    for (const DebugMember& member : members) {
        const Action invoke = WhatKeysDo(member);
        if (invoke)
            for (const DebugKeyPressAttribute& keys : member.KeyPresses)
                _keyBindings.push_back({keys.KeyCodes, invoke});
        else if (!member.KeyPresses.empty())
            Log::Error("Can't recognize member {0}", member.Name);
    }
}

void DebugKeyPressManager::OnFrame() {
    if (Input::IsWriting())
        return;
    // Every key must be held and one must have gone down in this frame, so a held combination
    // fires once, whatever the order of its keys. An empty combination passes the first test but
    // fails the second.
    for (const KeyBinding& binding : _keyBindings)
        if (std::ranges::all_of(binding.KeyCodes, Input::IsKeyHeld) && std::ranges::any_of(binding.KeyCodes, Input::IsKeyPressed))
            binding.Invoke();
}
