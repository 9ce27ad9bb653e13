/*
 * Presents a running event: its texts and look, a card for each battle, suggested characters and
 * the event's own energy. Opening the panel only redraws the top bar; Init with an event must
 * follow, as it stores _eventData and fills the rest from it. While open, OnFrame keeps the
 * countdown and energy up to date and leaves once the time is up. Filling the cards also picks one
 * to scroll to, which OnLateFrame does once.
 */
#include "modes/events/BattleSequenceEventPanel.h"
#include "account/PlayerAccount.h"
#include "assets/ClientStaticDataManager.h"
#include "characters/cards/CharacterSlotButton.h"
#include "model/account/UserEnergyInfo.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterUtils.h"
#include "model/costs/EnergyData.h"
#include "model/costs/EnergyUtils.h"
#include "model/data/Records.h"
#include "model/events/ScheduledEventUtility.h"
#include "model/globals/GlobalsData.h"
#include "model/pvp/LeaderboardUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "model/units/UnitData.h"
#include "modes/events/EventBattleCard.h"
#include "ui/bars/TopBarHUD.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/Breadcrumb.h"
#include "ui/FillRows.h"
#include "ui/goals/ClientScheduledEventUtility.h"
#include "ui/Screens.h"
#include "ui/UIUtility.h"

FIELDS(BattleSequenceEventPanel, _topNav, _backButton, _detailsButton, _leaderboardButton, _timerText, _descriptionText,
       _titleText, _bgImage, _bgImage2, _headerImage, _bgGradient, _eventCardPrefab, _eventListRect, _reccomendedCharactersGroup,
       _reccomendedCharactersChicklets, _eventEnergyGroup, _eventEnergyRefreshGroup, _eventEnergyText, _eventEnergyRefreshText)

void BattleSequenceEventPanel::Init() {
    Panel::Init();
    _topNav->Init(_accountManager, _staticDataManager);
    _leaderboardButton->OnClick.AddListener(this, &BattleSequenceEventPanel::OnLeaderboardButton);
    _detailsButton->OnClick.AddListener(this, &BattleSequenceEventPanel::OnDetailsButton);
    _backButton->OnClick.AddListener(this, &Panel::Back);
    AllowBreadcrumb = true;
}

void BattleSequenceEventPanel::OnOpen() {
    Panel::OnOpen();
    _topNav->RedrawAll();
}

std::shared_ptr<Breadcrumb> BattleSequenceEventPanel::BreadCrumb() {
    // The event is captured by value now, so coming back restores the one shown at this moment
    // even if the panel has since been given another.
    return std::make_shared<BreadcrumbPanel>(this, [this, event = _eventData] { Init(event); });
}

void BattleSequenceEventPanel::Init(const ScheduledEventData* eventData) {
    // Stored first, because the helpers called below read the member and not the argument.
    _eventData = eventData;
    _descriptionText->SetText(eventData->_helpTextShort);
    _titleText->SetText(eventData->_panelTitleName);
    ShowLook();
    // An event without popup text has nothing to show behind the button.
    _detailsButton->SetActive(!eventData->_helpPopupText.empty());
    _leaderboardButton->SetActive(DoShowLeadboardButton());
    RefreshEventCardList();
    RedrawReccomendedCharactersList();
    UpdateEventEnergyUI();
}

void BattleSequenceEventPanel::ShowLook() {
    _bgImage->SetActive(_eventData->_panelBannerImageAsset.HasPath());
    _bgImage->SetSprite(_eventData->_panelBannerImageAsset);
    _bgImage2->SetSprite(_eventData->_panelBGImageAsset);
    // Only the colours at the two ends are passed on; keys between them have no effect. A gradient
    // without keys leaves the ink as it was, which may be that of the event before.
    if (const Gradient& gradient = _eventData->_panelBGGradient; !gradient.Keys.empty())
        _bgGradient->SetInk({gradient.Evaluate(0), gradient.Evaluate(1)});
    _headerImage->SetColor(_eventData->_panelHeaderColor);
}

void BattleSequenceEventPanel::OnFrame() {
    // The panel can be open before its event is set, hence the null check.
    if (State() != PanelState::Open || !_eventData)
        return;
    // The call both writes the countdown and tells whether the event still runs. Energy is
    // refreshed along with it, as its own countdown moves too.
    if (ClientScheduledEventUtility::ShowTimeLeft(_eventData, *_timerText))
        return UpdateEventEnergyUI();
    Back();
    Screens::Farm.Close(false);  // it was opened from here
}

/// Before the frame is drawn, so that the list doesn't jump.
void BattleSequenceEventPanel::OnLateFrame() {
    // Taken and cleared in one step, so the list is centred once after a fill and the player can
    // then scroll freely.
    if (const auto card = std::exchange(_scrollNextFrame, nullptr))
        _eventListRect->ScrollToCenter(*card->Owner().Get<Widget>());
}

/// Only one that belongs to the event: the others stand in the top bar.
const EnergyData* BattleSequenceEventPanel::EventEnergy() const {
    // The first battle speaks for the whole event. Null comes back if there are no battles, if the
    // first costs no energy, or if it uses the campaign or raid energy.
    const auto& battles = _eventData->_eventBattles.list;
    const BattleData* first = battles.empty() ? nullptr : battles.front().Data();
    const EnergyData* energy = first ? first->_cost._energy.Data() : nullptr;
    const GlobalsData& globals = *Records().Globals();
    return energy == globals._campaignEnergy || energy == globals._raidEnergy ? nullptr : energy;
}

void BattleSequenceEventPanel::UpdateEventEnergyUI() {
    const EnergyData* energy = EventEnergy();
    _eventEnergyGroup->SetActive(energy != nullptr);
    if (!energy)
        return;
    const UserAccount& account = PlayerAccount();
    _eventEnergyText->SetText("Attempts Remaining: " + NumberText(_accountManager->GetEnergyAmount(energy), "N0"));
    // The account may hold no record of this energy yet; the amount is still shown, but no refresh
    // time.
    const UserEnergy* own = account.Energies->UserEnergies.Find(energy->_guid);
    const double refresh = own ? EnergyUtils::NextRefreshTime(*own) : 0;
    // A refresh after the event's end is of no use and stays hidden. If the event ends at 1000, a
    // refresh at 900 is shown and one at 1200 is not.
    const bool comesBack = own && ScheduledEventUtility::EventEndTime(_eventData, account) > refresh;
    _eventEnergyRefreshGroup->SetActive(comesBack);
    // A refresh time that has just passed is held at zero instead of running negative; 59.6
    // seconds left is rounded to 60.
    if (comesBack)
        _eventEnergyRefreshText->SetText("Refresh In: " +
                                         UIUtility::FormatTimeSpan(std::round(std::max(0.0, refresh - UnixTimeUtility::Now()))));
}

static std::vector<LeaderboardData*> BoardsOf(const ScheduledEventData& event) {
    std::vector<LeaderboardData*> boards;
    // Each battle adds its first leaderboard at most, and one without any is skipped, so places in
    // this list don't match those of the battles.
    for (const BattleData* battle : event._eventBattles.list)
        if (const auto own = LeaderboardUtility::GetLeaderboardsForBattle(battle); !own.empty())
            boards.push_back(own.front());
    return boards;
}

// Asks the same list that the button opens, so the button is hidden when that list would be empty.
bool BattleSequenceEventPanel::DoShowLeadboardButton() const { return !BoardsOf(*_eventData).empty(); }

void BattleSequenceEventPanel::RefreshEventCardList() {
    // Counts along with the rows, since the callback gets the card but not its Ref. This relies on
    // FillRows calling back in order, with the row already in the vector.
    size_t next = 0;
    FillRows(_eventCardPrefab, _eventData->_eventBattles.list, [&](EventBattleCard& card, BattleData* battle) {
        card.Init(_eventData, battle);
        // Later cards overwrite earlier ones, so the last completed battle wins: with the first
        // three of five complete, index 2 is kept. With none complete nothing is set.
        if (ScheduledEventUtility::IsEventBattleComplete(PlayerAccount(), battle, _eventData))
            _scrollNextFrame = _eventCardPrefab[next];
        next++;
    });
}

void BattleSequenceEventPanel::RedrawReccomendedCharactersList() {
    // A unit may belong to several of the factions. The search keeps its first place and drops
    // repeats, so the order of the factions is kept.
    std::vector<UnitData*> units;
    for (const FactionData* faction : _eventData->_reccomendedFactions)
        for (UnitData* unit : CharacterUtils::GetFactionMembers(faction, Records()))
            if (std::ranges::find(units, unit) == units.end())
                units.push_back(unit);
    _reccomendedCharactersGroup->SetActive(!_eventData->_reccomendedFactions.empty());
    FillRows(_reccomendedCharactersChicklets, units, [this](CharacterSlotButton& slot, const UnitData* unit) {
        // A stand-alone character made just for display; it isn't taken from the account.
        auto character = std::make_shared<Character>();
        character->UnitDataID = unit->_guid;
        character->IsNPC = true;
        slot.SlotUnit(character, true, {}, {}, true);
        // Units the player doesn't have are shown without colour.
        slot.SetDesaturation(!_accountManager->GetCharacterByUnitID(unit->_guid, true));
        slot.SlotPressedSignal.AddListener(this, &BattleSequenceEventPanel::OnRecommendedPressed);
    });
}

void BattleSequenceEventPanel::OnRecommendedPressed(CharacterSlotButton* slot) {
    // Wraps the unit as a single piece of character loot, the form in which the sources screen is
    // asked.
    Screens::ItemSources(LootData(LootType::Character, 1, slot->CurrentUnit()), nullptr, true);
}

void BattleSequenceEventPanel::OnDetailsButton() { DetailsHelpPanel::ShowHelpBox("More Info", _eventData->_helpPopupText); }

void BattleSequenceEventPanel::OnLeaderboardButton() { Screens::Leaderboards(BoardsOf(*_eventData)); }
