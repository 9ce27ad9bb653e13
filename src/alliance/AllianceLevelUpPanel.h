#pragma once
#include "ui/Panel.h"

class QLVButton;

/// What the alliance's new level brings to its altars.
class AllianceLevelUpPanel : public Panel {
    OBJECT(AllianceLevelUpPanel, Panel)
public:
    void Init() override;

protected:
    void OnOpen() override;

private:
    void ShowRewardGroup();

    Ref<QLVButton> _closeButton;
    Ref<Text> _allianceLevelTxt, _maxAltarLevelText, _maxAltarTotalText;
    Ref<Object> _maxAltarLevel, _maxAltarTotal;
};
