#pragma once
#include "battle_setup/squads/SortingCharChicletUtil.h"
#include "battle_setup/squads/SquadLineup.h"
#include "engine/scene/Pattern.h"
#include "ui/Panel.h"

class CharacterSlotButton;
class Dropdown;
class PvpSetupPanelSquadInfo;
class QLVButton;
class QLVPurchaseButton;
struct TacticsData;

/// Where the player sets his squad against a rival's, both as they will stand. Who may stand where is the lineup's to say; this
/// shows it and takes the taps.
class PvpSetupPanel : public Panel, public ICombatConfigPanel {
    OBJECT(PvpSetupPanel, Panel)
public:
    Signal<> GoButtonSignal, BackButtonSignal;

    void Init() override;
    std::shared_ptr<Breadcrumb> BreadCrumb() override;
    /// Behind a loading screen, so that the first opening is as quick as the later ones.
    void MakeCardsAhead();
    /// After opening it.
    void Setup(const BattleStartParameters& battleParams);
    /// Nothing for one that isn't known.
    TacticsData* GetCurrentlySelectedTactic() const;

    Shared<Character> GetMainTank() const override { return nullptr; }
    std::vector<SquadMembers> GetSquads() const override { return _lineup->Squads(); }
    std::vector<Shared<Character>> GetCharacters() const override { return _lineup->Characters(); }
    std::vector<FormationData*> GetSquadFormations() const override;
    std::vector<TacticsData*> GetSquadTactics() const override { return {GetCurrentlySelectedTactic()}; }
    void ApplySquadLoadout(int squadIndex, const SquadLoadout& loadout) override;
    void Back() override { Panel::Back(); }

protected:
    void OnClose() override;

private:
    using Cells = std::vector<Ref<CharacterSlotButton>>;

    const SquadMembers& OwnSquad() const { return _lineup->Squads().front(); }
    /// False when there is one for each hero.
    bool MakeCard();
    void FillRoster();
    void ShowRival();
    void SetupGrid(const TacticsData& tactic, bool isEnemy);
    CharacterSlotButton& CellAt(bool isEnemy, size_t index);
    void ShowHeroesOfNow();
    void ShowLineup(bool haveHeroesChanged = false);
    void UpdateGoButton();

    void SelectSlot(CharacterSlotButton* cell);
    void DeselectSlot() { SelectSlot(nullptr); }
    void OnGridSlotSelected(CharacterSlotButton* cell);
    void OnRosterSlotPressed(CharacterSlotButton* rosterButton);
    void OnAllyTacticsChange();
    void OnClearButton();
    void AutoslotCharacters();
    void OnBackButton();

    Ref<Dropdown> _allyTacticsSelect, _rosterSort;
    Ref<PvpSetupPanelSquadInfo> _allySquadInfo, _enemySquadInfo;
    Ref<Text> _enemyName, _energyText;
    Ref<Button> _closeRosterButton, _autoSlotButton, _clearButton, _backButton;
    Ref<QLVButton> _goButton;
    Ref<QLVPurchaseButton> _goButtonPurchase;
    Ref<Object> _rosterSelectgroup, _rosterListConent;
    TemplateOf<CharacterSlotButton> _rosterChickletPrefab, _gridChickletPrefab;
    Ref<Widget> _allyGrid, _enemyGrid;

    Cells _allyGridList, _enemyGridList, _rosterSlots;
    std::vector<CharacterSlotButton*> _activeAllySlots, _activeEnemySlots;  // by slot
    Ref<CharacterSlotButton> _currentlySelectedSlot;
    BattleStartParameters _battleStartParameters;
    std::optional<SquadLineup> _lineup;
    std::optional<SortingCharChicletUtil> _sortCharacters;
};
