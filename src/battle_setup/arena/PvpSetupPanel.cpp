/*
 * Fills and redraws the screen on which a squad is set up for an arena match. Init connects the
 * controls; Setup has to follow, since `_lineup` is empty until then and holds who stands where.
 * Taps, loadouts and autoslotting change that lineup and then call ShowLineup, which brings the
 * cells, roster cards, squad summary and go button in line with it. SetupGrid decides which cell
 * belongs to which slot number, so a new tactic moves the heroes on screen while the lineup stays
 * as it was. OnClose stores the squad with its formation and tactic, and Setup takes the last one
 * up again.
 */
#include "battle_setup/arena/PvpSetupPanel.h"
#include "account/PlayerAccount.h"
#include "battle_setup/arena/PvpSetupPanelSquadInfo.h"
#include "battle_setup/BreadcrumbSquads.h"
#include "battle_setup/RaidSelectState.h"
#include "characters/cards/CharacterSlotButton.h"
#include "engine/canvas/Dropdown.h"
#include "model/battle/BattleData.h"
#include "model/characters/CharacterStats.h"
#include "model/characters/CharacterUtils.h"
#include "model/characters/ClientCharacterUtility.h"
#include "model/costs/CostData.h"
#include "model/data/Records.h"
#include "model/net/BattleResult.h"
#include "model/pvp/PvPArenaMatch.h"
#include "model/pvp/PvPGlobalsData.h"
#include "model/squads/FormationData.h"
#include "model/squads/SquadLoadout.h"
#include "model/squads/TacticsData.h"
#include "model/units/UnitData.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/controls/QLVPurchaseButton.h"

FIELDS(PvpSetupPanel, _allyTacticsSelect, _rosterSort, _allySquadInfo, _enemySquadInfo, _enemyName, _energyText,
       _closeRosterButton, _autoSlotButton, _clearButton, _goButton, _backButton, _goButtonPurchase, _rosterSelectgroup,
       _rosterListConent, _rosterChickletPrefab, _gridChickletPrefab, _allyGrid, _enemyGrid)

static const std::vector<TacticsDataReference>& Tactics() { return Records().Get<PvPGlobalsData>()->_tacticsOptions; }

void PvpSetupPanel::Init() {
    Panel::Init();
    // Both buttons get the same listeners, because UpdateGoButton swaps one for the other as the
    // energy runs out. The panel doesn't start the battle itself, it just passes the tap on.
    for (QLVButton* go : {&*_goButton, static_cast<QLVButton*>(&*_goButtonPurchase)}) {
        go->OnClick.AddListener(this, [this] { GoButtonSignal.Invoke(); });
        go->OnClickDisabled.AddListener(this, [] { ErrorStingerPanel::Show("Somebody is still missing."); });
    }
    _backButton->OnClick.AddListener(this, &PvpSetupPanel::OnBackButton);
    _autoSlotButton->OnClick.AddListener(this, &PvpSetupPanel::AutoslotCharacters);
    _clearButton->OnClick.AddListener(this, &PvpSetupPanel::OnClearButton);
    _closeRosterButton->OnClick.AddListener(this, &PvpSetupPanel::DeselectSlot);
    _allyTacticsSelect->OnValueChanged.AddListener(this, &PvpSetupPanel::OnAllyTacticsChange);
    _rosterSort->SetOptions({"Default", "Level", "Role", "Faction", "DamageType"});
    _rosterSort->OnValueChanged.AddListener(this,
                                            [this](int order) { _sortCharacters->SortRoster(SortMethod(order), _rosterSlots); });
    // Init runs before there is a lineup, and UpdateGoButton reads both the lineup and the battle,
    // so an update that comes before Setup or while the panel isn't open has to be dropped.
    _accountManager->EnergyUpdated.AddListener(this, [this] {
        if (State() == PanelState::Open && _lineup)
            UpdateGoButton();
    });
    _accountManager->OnUserAccountUpdated.AddListener(this, [this](const UserAccount&) {
        if (State() == PanelState::Open && _lineup)
            ShowHeroesOfNow();
    });
}

std::shared_ptr<Breadcrumb> PvpSetupPanel::BreadCrumb() {
    return std::make_shared<BreadcrumbSquads>(this, [this] { ShowHeroesOfNow(); });
}

bool PvpSetupPanel::MakeCard() {
    // Counted by the account and not by the lineup, so that cards can be made before Setup has
    // run.
    if (_rosterSlots.size() >= PlayerAccount().UnlockedCharacters().size())
        return false;
    const Ref<CharacterSlotButton> card = _rosterSlots.emplace_back(_rosterChickletPrefab.Instantiate(&*_rosterListConent));
    card->SlotPressedSignal.AddListener(this, &PvpSetupPanel::OnRosterSlotPressed);
    return true;
}

void PvpSetupPanel::MakeCardsAhead() {
    MakeAhead(2, [this] { return MakeCard(); });
}

void PvpSetupPanel::Setup(const BattleStartParameters& battleParams) {
    _battleStartParameters = battleParams;
    _lineup.emplace(battleParams);
    _sortCharacters.emplace(battleParams);
    std::vector<std::string> names;
    for (const TacticsData* tactic : Tactics())
        names.push_back(tactic->_displayName);
    _allyTacticsSelect->SetOptions(std::move(names));
    DeselectSlot();
    // Has to be reset before FillRoster, which sorts by whatever the dropdown says.
    _rosterSort->SetValueSilently(int(SortMethod::Default));
    FillRoster();
    // The summary, the grids and the rival's squad all take their number of places from the
    // player's squad, so the lineup must exist by now.
    _allySquadInfo->Setup(int(OwnSquad().size()));
    const TacticsData* own = GetCurrentlySelectedTactic();
    SetupGrid(own ? *own : *Tactics().at(0).Data(), false);
    ShowRival();
    // ApplySquadLoadout ends with ShowLineup itself, so it is called here just when there is no
    // earlier squad to restore.
    const auto* comp = _accountManager->LastUsedComp(_battleStartParameters.BattleData);
    if (comp && !comp->empty())
        ApplySquadLoadout(0, comp->front());
    else
        ShowLineup();
}

void PvpSetupPanel::FillRoster() {
    // Tops up whatever MakeCardsAhead hasn't made yet. Cards are kept from one opening to the
    // next; those beyond the roster are hidden and cleared below, so that ShowLineup passes over
    // them.
    while (MakeCard())
        continue;
    const std::vector<Shared<Character>>& roster = _lineup->Roster();
    for (size_t i = 0; i < _rosterSlots.size(); i++) {
        _rosterSlots[i]->SetActive(i < roster.size());
        if (i < roster.size()) {
            _rosterSlots[i]->SlotUnit(roster[i]);
            _rosterSlots[i]->ShowExpedition(true);
        } else
            _rosterSlots[i]->Clear();
    }
    _sortCharacters->SortRoster(SortMethod(_rosterSort->Value()), _rosterSlots);
}

/// Of more heroes than there are places the first ones stand there, and nobody twice.
static SquadMembers RecordedSquad(const BattleResult& recorded, size_t places) {
    SquadMembers squad;
    for (const CharacterBattleResult& member : recorded.CharacterResults) {
        const bool isNew = CharacterStats::IsKnown(member) && std::ranges::none_of(squad, [&](const Shared<Character>& other) {
                               return other && other->UnitDataID == member.Character->UnitDataID;
                           });
        // An unknown or repeated hero leaves a gap instead of being skipped, because ShowRival
        // looks up the mods by the same index. Results A, A, B with five places become A, none, B,
        // none, none.
        squad.push_back(isNew ? member.Character : nullptr);
    }
    squad.resize(places);
    return squad;
}

void PvpSetupPanel::ShowRival() {
    const Shared<BattleResult> recorded = _battleStartParameters.PvPMatchInfo->BattleResult;
    _enemyName->SetPlainText(recorded->Username);
    const TacticsData* tactic = recorded->Tactics.empty() ? nullptr : recorded->Tactics[0].Data();
    // A result without tactics is normal and quietly gets the first one; an entry that leads to no
    // data gets it too, but is logged.
    if (!tactic && !recorded->Tactics.empty())
        Log::Error("null tactics data in enemy tactics list");
    SetupGrid(tactic ? *tactic : *Tactics().at(0).Data(), true);

    const SquadMembers squad = RecordedSquad(*recorded, OwnSquad().size());
    // After SetupGrid, which makes the cells that are still lacking.
    for (const Ref<CharacterSlotButton>& cell : _enemyGridList)
        cell->TapAllowed(false);
    // `_activeEnemySlots` has as many entries as the squad, but one is null where the tactic has
    // no cell for that slot. A hero who isn't null also proves that there is a recorded result at
    // this index.
    for (size_t i = 0; i < squad.size(); i++)
        if (CharacterSlotButton* cell = _activeEnemySlots[i]; cell && squad[i]) {
            cell->SlotUnit(squad[i], true, {}, recorded->CharacterResults[i].EquippedMods);
            cell->SetRecommendedDamageTypes(true);
        }
    _enemySquadInfo->ShowRecorded(squad, recorded);
}

CharacterSlotButton& PvpSetupPanel::CellAt(bool isEnemy, size_t index) {
    Cells& cells = isEnemy ? _enemyGridList : _allyGridList;
    // The list grows on demand and isn't shortened, so the cells serve the next tactic again, and
    // the plain pointers in the slot vectors still point to cells that are in the list.
    while (cells.size() <= index) {
        const Ref<CharacterSlotButton> cell =
            cells.emplace_back(_gridChickletPrefab.Instantiate(&(isEnemy ? _enemyGrid : _allyGrid)->Owner()));
        if (isEnemy)
            continue;
        // An empty cell and a filled one are selected alike; the rival's cells get no listeners.
        cell->SlotPressedSignal.AddListener(this, &PvpSetupPanel::OnGridSlotSelected);
        cell->EmptySlotPressedSignal.AddListener(this, &PvpSetupPanel::OnGridSlotSelected);
    }
    return *cells[index];
}

/// The tactic's rows run from the back to the front. The player's are turned round, so that the squads face each other.
void PvpSetupPanel::SetupGrid(const TacticsData& tactic, bool isEnemy) {
    DeselectSlot();
    const glm::ivec2 size = tactic._positionsGrid.GridSize();
    (isEnemy ? _enemyGrid : _allyGrid)->Layout().Columns = size.x;
    const int places = int(OwnSquad().size());
    std::vector<CharacterSlotButton*>& bySlot = isEnemy ? _activeEnemySlots : _activeAllySlots;
    bySlot.assign(size_t(places), nullptr);
    for (int x = 0; x < size.x; x++)
        for (int y = 0; y < size.y; y++) {
            // The tactic's x becomes the row and its y the column. In a grid of 3 by 3, the
            // position x 0, y 0 is cell 6 for the rival, in the last row on the left, and cell 8
            // for the player, in the last row on the right.
            CharacterSlotButton& cell = CellAt(isEnemy, size_t(size.x * (size.x - 1 - x) + (isEnemy ? y : size.y - 1 - y)));
            // The grid counts slots from 1, and 0 marks a position where nobody stands. It becomes
            // -1 here, which leaves the cell disabled and out of `bySlot`.
            const int slot = tactic._positionsGrid.GetCell(x, y) - 1;
            cell.Clear();
            cell.SetEnabled(slot >= 0 && slot < places);
            if (slot >= places)
                Log::Error("{0} formation has too many slots {1} > {2}", isEnemy ? "enemy" : "ally", slot, places);
            else if (slot >= 0)
                bySlot[size_t(slot)] = &cell;
        }
}

TacticsData* PvpSetupPanel::GetCurrentlySelectedTactic() const {
    const int index = _allyTacticsSelect->Value();
    if (index >= 0 && index < int(Tactics().size()))
        return Tactics()[size_t(index)].Data();
    // Callers must cope with null: Setup takes the first tactic, OnAllyTacticsChange does nothing,
    // and OnClose saves an empty id.
    Log::Error("invalid tactics index {0}", index);
    return nullptr;
}

void PvpSetupPanel::OnAllyTacticsChange() {
    const TacticsData* tactic = GetCurrentlySelectedTactic();
    if (!tactic || !_lineup)
        return;
    // This clears the cells, so ShowLineup has to put the heroes back. They keep their slot
    // numbers and appear wherever the new tactic has those.
    SetupGrid(*tactic, false);
    ShowLineup();
}

std::vector<FormationData*> PvpSetupPanel::GetSquadFormations() const { return {_allySquadInfo->CurrentValidFormation()}; }

void PvpSetupPanel::ApplySquadLoadout(int, const SquadLoadout& loadout) {
    // The lineup comes first, so that a redraw set off by the new tactic already finds the new
    // heroes. A tactic that is no longer among the options leaves the dropdown as it is, and an
    // unknown formation is passed over.
    _lineup->ApplySquadLoadout(0, loadout);
    const auto tactic = std::ranges::find(Tactics(), loadout.TacticsId, &StaticDataReference::_guid);
    if (tactic != Tactics().end())
        _allyTacticsSelect->SetValue(int(tactic - Tactics().begin()));
    if (auto* formation = loadout.FormationId.empty() ? nullptr : Records().Get<FormationData>(loadout.FormationId, true))
        _allySquadInfo->ManuallySelectFormation(formation);
    ShowLineup();
}

/// Whoever comes back from elsewhere may have recruited or geared up somebody.
void PvpSetupPanel::ShowHeroesOfNow() {
    _lineup = SquadLineup(_battleStartParameters, *_lineup);
    FillRoster();
    // A hero who has just gained a level is still the same unit, and ShowLineup would take his
    // cell for up to date, so it is told to fill them all again.
    ShowLineup(true);
}

void PvpSetupPanel::ShowLineup(bool haveHeroesChanged) {
    const SquadMembers& squad = OwnSquad();
    for (size_t i = 0; i < squad.size(); i++) {
        CharacterSlotButton* cell = _activeAllySlots[i];
        // Leaves a cell alone that already shows the right unit. An empty place is cleared in any
        // case, as its hero may just have left.
        if (!cell || (!haveHeroesChanged && squad[i] && cell->CurrentUnit() == CharacterUtils::GetUnitData(squad[i].get())))
            continue;
        cell->Clear();
        if (!squad[i])
            continue;
        cell->SlotUnit(squad[i]);
        cell->SetRecommendedDamageTypes(true);
    }
    for (const Ref<CharacterSlotButton>& card : _rosterSlots)
        if (card->IsSlotted()) {
            const bool isTaken = _lineup->PlaceOf(card->CurrentUnit()->_guid).has_value();
            card->SetCharacterAvailable(!isTaken, isTaken ? "Squad 1" : "");
        }
    // The summary works on its own copy, which GetSquadData hands out, so the copy has to be
    // renewed before the two updates.
    _allySquadInfo->CharacterSlots = squad;
    _allySquadInfo->UpdateFormation();
    _allySquadInfo->UpdateSquadInfo();
    UpdateGoButton();
}

void PvpSetupPanel::UpdateGoButton() {
    const BattleData& battle = *_battleStartParameters.BattleData;
    const int energy = _accountManager->GetEnergyAmount(battle._cost._energy);
    _energyText->SetText(Format("{0}/{1}", energy, _accountManager->GetEnergyMax(battle._cost._energy)));
    // Exactly one of the two is visible: at 0 energy the one that sells a refill, from 1 on the
    // plain one. Both are switched by IsReady, so an unfinished squad can't go either way.
    _goButton->SetActive(energy > 0);
    _goButtonPurchase->SetActive(energy <= 0);
    if (energy <= 0)
        _goButtonPurchase->SetCost(RaidSelectState::RefillPrice(battle));
    _goButton->SetInteractable(_lineup->IsReady());
    _goButtonPurchase->SetInteractable(_lineup->IsReady());
}

void PvpSetupPanel::SelectSlot(CharacterSlotButton* cell) {
    // The old cell is unmarked before the new one is marked; the other way round, selecting the
    // same cell again would leave it unmarked. The roster is open just as long as a cell is
    // selected.
    if (_currentlySelectedSlot)
        _currentlySelectedSlot->SetSelected(false);
    _currentlySelectedSlot = cell;
    if (cell)
        cell->SetSelected(true);
    _rosterSelectgroup->SetActive(cell != nullptr);
}

void PvpSetupPanel::OnGridSlotSelected(CharacterSlotButton* cell) {
    // A second tap on the selected cell deselects it and so closes the roster.
    SelectSlot(cell == _currentlySelectedSlot.Get() ? nullptr : cell);
}

void PvpSetupPanel::OnRosterSlotPressed(CharacterSlotButton* rosterButton) {
    const auto selected = std::ranges::find(_activeAllySlots, _currentlySelectedSlot.Get());
    // The test for a selection isn't covered by the search: a slot without a cell is null in the
    // vector, and a search for nothing would find it.
    if (!_currentlySelectedSlot || selected == _activeAllySlots.end())
        return;
    const SquadLineup::Place place{0, int(selected - _activeAllySlots.begin())};
    const Shared<Character> hero = rosterButton->CurrentCharacter();
    // Has to be read before the lineup changes. It tells a tap on the hero who already stands
    // here, which takes him out, from one who comes from another place or from none.
    const std::optional<SquadLineup::Place> former = _lineup->PlaceOf(hero->UnitDataID);
    if (former == place)
        _lineup->Unslot(place);
    else if (_lineup->Put(hero, place) == SquadLineup::Slotting::SecondEpic)
        return ErrorStingerPanel::Show("Cannot slot more than one epic character");
    ShowLineup();
    // Goes on to the next gap just after a newcomer, so that a squad can be filled by tapping one
    // hero after another. After a move or a removal the selection stays.
    if (const auto open = _lineup->GetNextOpenSquadSlot(); open && !former)
        SelectSlot(_activeAllySlots[size_t(open->Slot)]);
}

void PvpSetupPanel::OnClearButton() {
    _lineup->Clear();
    ShowLineup();
}

/// The most powerful first.
void PvpSetupPanel::AutoslotCharacters() {
    auto worth = [](const Shared<Character>& hero) {
        // Compared from left to right: a later value counts just when all before it are equal. The
        // unit's id comes last, so that equal heroes still get a fixed order.
        return std::tuple(CharacterUtils::CalculatePowerLevel(hero.get(), PlayerAccount(), Records()), hero->CurrentLevel,
                          hero->CurrentTier, CharacterUtils::EquipmentFloor(hero.get()),
                          ClientCharacterUtility::GetSortOrderForClass(CharacterUtils::GetUnitData(hero.get())->_class.Data()),
                          hero->UnitDataID);
    };
    // `worth(nullptr)` isn't run here; decltype merely takes its type.
    std::vector<std::pair<decltype(worth(nullptr)), Shared<Character>>> heroes;
    for (const Shared<Character>& hero : _lineup->Roster())
        if (!_lineup->PlaceOf(hero->UnitDataID))
            heroes.emplace_back(worth(hero), hero);
    std::ranges::sort(heroes, std::greater(), [](const auto& entry) { return entry.first; });
    for (const auto& [unused, hero] : heroes)
        if (const auto open = _lineup->GetNextOpenSquadSlot())
            _lineup->Put(hero, *open);
    ShowLineup();
}

void PvpSetupPanel::OnBackButton() {
    DeselectSlot();
    BackButtonSignal.Invoke();
}

/// The state stores the squad, too, but not its tactic.
void PvpSetupPanel::OnClose() {
    Panel::OnClose();
    // A panel that was closed without a Setup has no squad to save.
    if (!_lineup)
        return;
    const FormationData* formation = _allySquadInfo->CurrentValidFormation();
    const TacticsData* tactic = GetCurrentlySelectedTactic();
    _accountManager->SaveComp(_lineup->Squads(), _battleStartParameters.BattleData, {formation ? formation->_guid : ""},
                              {tactic ? tactic->_guid : ""});
}
