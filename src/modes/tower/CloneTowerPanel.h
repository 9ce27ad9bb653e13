/*
 * Declares the panel that links the account's tower progress with the signs and the tower in the
 * home scene. The scene reads the signs through ListItems and must find them in floor order. Both
 * fighting and blitzing run as tasks that wait for the server, so the panel may have closed by the
 * time they go on.
 */
#pragma once
#include "engine/scene/Pattern.h"
#include "model/time/DateTime.h"
#include "ui/Panel.h"

class CloneTowerFloorItem;
class CloneTowerSceneScript;
class EnemySquadElement;
class QLVPurchaseButton;
class TopBarHUD;
struct CloneTowerBattleInfo;

/// The mirror tower: its floors, and who waits on the next. It is open exactly while the home state shows the tower.
class CloneTowerPanel : public Panel {
    OBJECT(CloneTowerPanel, Panel)
public:
    void Init() override;
    void Back() override;

    const std::vector<Ref<CloneTowerFloorItem>>& ListItems() const { return _listItems; }
    void FocusCurrentFloor();
    // Counts from 0, so floor 1 has index 0. An index outside the list throws.
    void OnSelectedItemChanged(int index);

protected:
    void OnOpen() override;

private:
    using SquadElements = std::vector<Ref<EnemySquadElement>>;

    void OnFrame() override;
    void Begin();
    void FillList();
    void UpdateVisuals();
    void UpdateSelectedItem(const Ref<CloneTowerFloorItem>& item);
    std::string GenerateFloorName(const CloneTowerBattleInfo& info) const;
    void OnGoButton() { Start(SetOut()); }
    Task<bool> KnowsNextFloor();
    Task<> SetOut();
    void OnBlitzButton();
    Task<> BlitzCloneTower();
    void FocusFloor(int index) const;

    Ref<Button> _backButton, _goButton;
    Ref<QLVPurchaseButton> _blitzButton;
    Ref<Text> _blitzText, _endTimer, _enemyName, _floorName;
    Ref<TopBarHUD> _topBar;
    Ref<Object> _worldSpaceUI;
    TemplateOf<CloneTowerFloorItem> _listItem;
    SquadElements _enemySquads4GroupLayout, _enemySquad2GroupLayout, _enemySquad1GroupLayout;

    std::vector<Ref<CloneTowerFloorItem>> _listItems;
    // Kept over redraws, as the choice to fall back on when no floor is current.
    Ref<CloneTowerFloorItem> _selectedListItem;
    Shared<CloneTowerBattleInfo> _currentBattle;  // nothing once all floors are won
    // The day whose floors are shown; they end when the next one starts.
    DateTime _originalOpenDate;
};
