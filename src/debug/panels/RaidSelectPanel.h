#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

struct BattleData;

/// A developer's way into any battle that isn't a dungeon.
class RaidSelectPanel : public Panel {
    OBJECT(RaidSelectPanel, Panel)
public:
    void Init() override;

private:
    void ConfigureRaid(BattleData* battleData);
    void OnBackButton() { Close(true); }

    Ref<Button> _backButton;
    TemplateOf<Button> _buttonTemplate;
    Ref<Object> _contentRect;
};
