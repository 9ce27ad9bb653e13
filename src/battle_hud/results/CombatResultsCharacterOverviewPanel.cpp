/*
 * Shows a battle's statistics as a sortable list of heroes, with a page of details for each.
 * Initialize stores the characters and the result, fills the rows, scales their bars against each
 * other and sorts them. A row's button leads through ShowDetails to ShowPage, which the page
 * buttons also use to step through _characters. The rows draw on the battle result, while a page
 * is worked out anew from the encounter manager's event log.
 */
#include "battle_hud/results/CombatResultsCharacterOverviewPanel.h"
#include "battle/encounters/EncounterManager.h"
#include "battle_hud/results/BattleLogUtility.h"
#include "battle_hud/results/CombatResultsCharacterListItem.h"
#include "model/characters/CharacterUtils.h"
#include "model/units/UnitData.h"
#include "services/ServiceLocator.h"
#include "ui/controls/QLVDropdown.h"
#include "ui/FillRows.h"

FIELDS(CombatResultsCharacterOverviewPanel, _sort, _characterItems, _pageLeftButton, _pageRightButton, _closeDetails,
       _closeButtons, _listGroup, _detailsGroup, _detailsTitle, _detailsContent)

using ListItem = CombatResultsCharacterListItem;

void CombatResultsCharacterOverviewPanel::Init() {
    Panel::Init();
    _pageLeftButton->OnClick.AddListener(this, &CombatResultsCharacterOverviewPanel::OnPageLeft);
    _pageRightButton->OnClick.AddListener(this, &CombatResultsCharacterOverviewPanel::OnPageRight);
    for (const Ref<Button>& button : _closeButtons)
        button->OnClick.AddListener(this, [this] { Close(true); });
    _closeDetails->OnClick.AddListener(this, &CombatResultsCharacterOverviewPanel::ShowSummary);
    // The order must follow the enum Sort, because OrderList casts the chosen index to it: 2 is
    // Healing.
    _sort->SetOptions({"Default", "Damage", "Healing", "Recieved"});
    _sort->OnValueChanged.AddListener(this, &CombatResultsCharacterOverviewPanel::OrderList);
}

const CharacterBattleResult* CombatResultsCharacterOverviewPanel::ResultOf(const Character& character,
                                                                           const BattleResult& battleResult) {
    // Matches by the unit's id, so the character needn't be the same object as the one in the
    // result.
    for (const CharacterBattleResult& result : battleResult.CharacterResults)
        if (result.Character && result.Character->UnitDataID == character.UnitDataID)
            return &result;
    return nullptr;
}

void CombatResultsCharacterOverviewPanel::Initialize(std::vector<Shared<Character>> units, Shared<BattleResult> battleResult) {
    _characters = std::move(units);
    _battleReult = std::move(battleResult);
    ShowSummary();
    // There may be more rows than characters. Without this, a row left over from an earlier battle
    // would still count in ScaleBars.
    for (const Ref<ListItem>& row : _characterItems)
        row->Clear();
    // Each row remembers its character's place in _characters, which ShowDetails needs after the
    // rows have been sorted.
    int index = 0;
    FillRows(_characterItems, _characters, [&](ListItem& row, const Shared<Character>& character) {
        row.Init(ResultOf(*character, *_battleReult), *character, [this](const ListItem& item) { ShowDetails(item); }, index++);
    });
    // Needs the amounts of all rows, so it can't be done while they are being filled.
    ScaleBars();
    OrderList(_sort->Value());
}

void CombatResultsCharacterOverviewPanel::ScaleBars() {
    int damage = 0, heal = 0, receive = 0;
    // The best hero of each kind sets the full bar: with damages of 900 and 450, the second bar is
    // half full.
    for (const Ref<ListItem>& row : _characterItems) {
        damage = std::max(damage, row->Damage());
        heal = std::max(heal, row->Heal());
        receive = std::max(receive, row->Receive());
    }
    for (const Ref<ListItem>& row : _characterItems)
        row->SetMax(float(damage), float(heal), float(receive));
}

void CombatResultsCharacterOverviewPanel::OrderList(int sort) {
    // Sorts from high to low. The default order negates the index, so 0, 1, 2 become 0, -1, -2 and
    // the first character stays on top. Equal amounts keep the order they had before.
    std::ranges::stable_sort(_characterItems, std::greater(), [sort = Sort(sort)](const Ref<ListItem>& row) {
        if (sort == Sort::Damage)
            return row->Damage();
        if (sort == Sort::Healing)
            return row->Heal();
        return sort == Sort::Recieved ? row->Receive() : -row->DefaultIndex();
    });
    // Sorting the vector doesn't move the objects. Sending each to the end in turn leaves them in
    // the vector's order.
    for (const Ref<ListItem>& row : _characterItems)
        row->Owner().MoveToLast();
}

void CombatResultsCharacterOverviewPanel::ShowSummary() {
    _pageLeftButton->SetActive(false);
    _pageRightButton->SetActive(false);
    _detailsGroup->SetActive(false);
    _listGroup->SetActive(true);
}

void CombatResultsCharacterOverviewPanel::ShowDetails(const ListItem& listItem) { ShowPage(listItem.DefaultIndex()); }

void CombatResultsCharacterOverviewPanel::ShowPage(int index) {
    // Also keeps std::clamp below from getting an upper bound of -1, under its lower one.
    if (_characters.empty())
        return ShowSummary();
    const int last = int(_characters.size()) - 1;
    _currentIndex = std::clamp(index, 0, last);
    // With three characters, page 0 has no left button and page 2 no right one.
    _pageLeftButton->SetActive(_currentIndex > 0);
    _pageRightButton->SetActive(_currentIndex < last);
    _detailsGroup->SetActive(true);
    _listGroup->SetActive(false);
    // The page is already switched on here, so a failure while filling it goes back to the list
    // instead of leaving a half-filled page.
    try {
        ShowBreakdown(*_characters[size_t(_currentIndex)]);
    } catch (const std::exception& error) {
        Log::Error(error);
        ShowSummary();
    }
}

void CombatResultsCharacterOverviewPanel::ShowBreakdown(const Character& character) {
    const auto& log = ServiceLocator::Get<EncounterManager>()->BattleEventLog().Log;
    // `true` selects by the unit's id and includes its summons. _battleReult must be set, which
    // Initialize does together with the characters.
    const auto results =
        BattleLogUtility::AggregateResults(log, character.UnitDataID, true, float(_battleReult->TimeToCompletion));
    const UnitData* unit = CharacterUtils::GetUnitData(&character);
    _detailsTitle->SetText(unit->_name);
    _detailsContent->SetText(BattleLogUtility::BuildDetailsUIText(results, unit));
    // All pages share one scroll, which would otherwise stay where the last page left it.
    _detailsContent->Owner().GetInParents<Scroll>()->SetPosition(0);
}

void CombatResultsCharacterOverviewPanel::OnClose() {
    Panel::OnClose();
    // With no characters, a late ShowPage ends in the summary before anything reads the result
    // that is dropped next.
    _characters.clear();
    _battleReult = nullptr;
    _currentIndex = 0;
}
