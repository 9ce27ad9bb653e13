/*
 * Declares the panel that queues battle events and plays them as lines in batches. Events wait in
 * one list and the lines on show are held in another, while a flag decides when the next batch may
 * start.
 */
#pragma once
#include "battle/session/BattleEventLog.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class BattleLogDisplayItem;
class TemplatePoolManager;
class Text;

/// A feed of what matters in a battle, while it happens.
class BattleLogDisplayPanel : public Panel {
    OBJECT(BattleLogDisplayPanel, Panel)
public:
    // Static, so it holds for every such panel. It is read when an event arrives, so events
    // already left out don't come back.
    static inline bool ShowAllEvents = false;

    void Init() override;
    void Show(const BattleEventLogItem& item);
    /// Off, its lines go on unseen.
    void SetBattleLogEnabled(bool enable);
    void OnToggleOnOff() { SetBattleLogEnabled(!_isOn); }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    Ref<BattleLogDisplayItem> CreateBattleLogItem(const BattleEventLogItem& item);
    void OnAnimationComplete(Ref<BattleLogDisplayItem> line);

    TemplateOf<BattleLogDisplayItem> _battleLogElementPrefab;
    Ref<Object> _contentRect;
    Ref<Button> ToggleOnOff;
    Ref<Text> ToggleOnOffText;
    Ref<Widget> Main;

    TemplatePoolManager* _prefabPoolManager = nullptr;
    EncounterManager* _encounterManager = nullptr;
    std::vector<BattleEventLogItem> _eventQueue;
    // The lines taken from the pool and not yet released.
    std::vector<Ref<BattleLogDisplayItem>> _currentList;
    // _canDequeue lets OnFrame start a batch; _isOn is what SetBattleLogEnabled last set.
    bool _canDequeue = false, _isOn = false;
};
