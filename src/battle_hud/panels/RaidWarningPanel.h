#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class AbilityInfo;
class RaidWarningElement;
class TemplatePoolManager;
class Unit;

/// While it is open, a banner announces every cast that the player should get out of the way of.
class RaidWarningPanel : public Panel {
    OBJECT(RaidWarningPanel, Panel)
public:
    void Init() override;
    void Show(const AbilityInfo& ability);
    void Show(const AssetReference& icon, std::string text);
    /// Where its lowest warning ends, and 0 without any.
    float LowerEdge() const;
    static void DebugTest();

protected:
    void OnClose() override;

private:
    RaidWarningElement* AddRow();
    void ForgetWarningsOf(Unit* dead);

    TemplateOf<RaidWarningElement> _raidWarningElementPrefab;
    Ref<Object> _contentRect;

    TemplatePoolManager* _prefabPoolManager = nullptr;
};
