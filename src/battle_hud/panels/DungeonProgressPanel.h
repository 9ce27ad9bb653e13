#pragma once
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class DungeonMapper;
class EncounterManager;
class UnitManager;
struct DungeonSectionData;

/// A bar with a pip for each room of a dungeon, and how far the party has come. Where there is no dungeon, it closes itself.
class DungeonProgressPanel : public Panel {
    OBJECT(DungeonProgressPanel, Panel)
public:
    bool IsMovingBetweenRooms() const;

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnFrame() override;

private:
    void UpdateVisuals();
    void ShowProgress(float rooms, int total);
    void CreatePips();
    const TemplateOf<Widget>& PipOf(const DungeonSectionData& room) const;
    void DestroyPips();
    void PutOnBar(Widget& widget, float share) const;

    Ref<Slider> _dungeonProgressFill;
    TemplateOf<Widget> _dungeonRoomPip, _bossRoomPip, _treasureRoomPip, _healRoomPip;
    Ref<Widget> _progressFillHandle;
    Ref<Text> _dungeonProgressText;

    Ref<DungeonMapper> _dungeonMapper;
    EncounterManager* _encounterManager = nullptr;
    UnitManager* _unitManager = nullptr;
    bool _doUpdate = false;
    std::vector<Ref<Widget>> _activePips;
};
