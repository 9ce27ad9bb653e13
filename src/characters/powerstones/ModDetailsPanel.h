#pragma once
#include "ui/Panel.h"

class ModDetailsWindow;
struct Mod;

/// Tells what a powerstone among the rewards is.
class ModDetailsPanel : public Panel {
    OBJECT(ModDetailsPanel, Panel)
public:
    void Init() override;
    void Setup(Shared<Mod> mod);

private:
    Ref<ModDetailsWindow> _details;
    std::vector<Ref<Button>> _closeButtons;
};
