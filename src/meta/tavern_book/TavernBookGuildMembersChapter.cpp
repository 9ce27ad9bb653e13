/*
 * Leads through three pages: the grid of factions, one faction with its members and achievements,
 * and one member. A press on a card fills the next page and shows it, and the arrows call the same
 * press handlers with a neighbour. _currentFaction and _currentGuildyDetailed remember what the
 * lower two pages hold. Back climbs one page without filling it again, so a member's page relies
 * on his faction's page having been filled before.
 */
#include "meta/tavern_book/TavernBookGuildMembersChapter.h"
#include "account/PlayerAccount.h"
#include "engine/base/DateText.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/tavern_book/PageTurning.h"
#include "meta/tavern_book/TavernBookFactionCard.h"
#include "meta/tavern_book/TavernBookGuildieListItem.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "model/account/AchievementInfo.h"
#include "model/achievements/AchievementUtility.h"
#include "model/achievements/TavernBookUtility.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/CharacterUtils.h"
#include "model/data/Records.h"
#include "model/loot/LootData.h"
#include "model/units/FactionData.h"
#include "model/units/UnitData.h"
#include "ui/FillRows.h"
#include "ui/Screens.h"

FIELDS(TavernBookGuildMembersChapter, _guildFactionGridObject, _guildFactionCardPrefabList, _guildFactionDetailsObject,
       _guildFactionDetailsRightButton, _guildFactionDetailsLeftButton, _guildFactionDetailsTitle, _guildFactionCharacterCardList,
       _guildDetailsAchievementObject, _factionAchievements, _guildMemberDetailsObject, _guildyRightButton, _guildyLeftButton,
       _guildyTitleName, _guildyRosterViewButton, _guildyClassDescription, _guildyBioTitle, _guildyBioText, _guildyBirthdayDate,
       _guildyContextualSaleObject, _guildySaleLinkButton)

static bool IsOwned(const UnitData* unit) {
    // Asked of the account at every call and not stored, so a page filled after a recruit shows
    // him as owned.
    return bool(ServiceLocator::Get<AccountManager>()->GetCharacterByUnitID(unit->_guid, true));
}

// The cards and the member arrows both draw on this list, so paging stays within the members shown
// for the faction.
static std::vector<UnitData*> MembersOf(const FactionData* faction) {
    return CharacterUtils::GetFactionMembers(faction, Records());
}

void TavernBookGuildMembersChapter::InitListeners(TavernBookPanel* book) {
    // Needed by Show, so it has to be set before any page is turned.
    _tavernBookPanelRef = book;
    ServiceLocator::Get<AccountManager>()->OnAchievementsUpdated.AddListener(
        this, &TavernBookGuildMembersChapter::OnAchievementUpdated);
    _guildyRosterViewButton->OnClick.AddListener(this, &TavernBookGuildMembersChapter::OnGuildyRosterPressed);
    _guildySaleLinkButton->OnClick.AddListener(this, &TavernBookGuildMembersChapter::OnGuildyRecruitButtonPressed);
    _guildFactionDetailsLeftButton->OnClick.AddListener(this, [this] { OnFactionPagingArrow(-1); });
    _guildFactionDetailsRightButton->OnClick.AddListener(this, [this] { OnFactionPagingArrow(1); });
    _guildyLeftButton->OnClick.AddListener(this, [this] { OnGuildyDetailsPagingArrow(-1); });
    _guildyRightButton->OnClick.AddListener(this, [this] { OnGuildyDetailsPagingArrow(1); });
}

// Sets all three pages at every call, so that exactly one is on whichever was open before.
void TavernBookGuildMembersChapter::Show(Page page) {
    _guildFactionGridObject->SetActive(page == Page::Factions);
    _guildFactionDetailsObject->SetActive(page == Page::Faction);
    _guildMemberDetailsObject->SetActive(page == Page::Member);
    // The grid gets the first-page look, a faction a subpage without cut-out, and a member a
    // subpage with the cut-out for his 3D figure.
    _tavernBookPanelRef->SetPageLook(page == Page::Factions, page == Page::Member);
}

void TavernBookGuildMembersChapter::SetUpGuildFactionCards() {
    FillRows(_guildFactionCardPrefabList, AllRecords<FactionData>(), [this](auto& card, const FactionData* faction) {
        const std::vector<UnitData*> members = MembersOf(faction);
        card.InitFactionButton(faction, int(std::ranges::count_if(members, IsOwned)), int(members.size()));
        // One achievement that is ready to collect is enough to light the faction's badge.
        card.TurnOnBadge(std::ranges::any_of(GetListOfAchievmentsForFaction(faction), [](const AchievementData* achievement) {
            return AchievementUtility::StateOf(PlayerAccount(), achievement->_guid) == AchievementState::ReadyToCollect;
        }));
        card.OnPressed.AddListener(this, &TavernBookGuildMembersChapter::OnGuildFactionCardPressed);
    });
}

std::vector<AchievementData*> TavernBookGuildMembersChapter::GetListOfAchievmentsForFaction(const FactionData* faction) {
    auto list = TavernBookUtility::GetListOfAchievementsByCategory(AchievementCategory::Collection, PlayerAccount());
    // Keeps an achievement if at least one of its goals asks for this faction. One with goals for
    // two factions is thus listed under both, and one without goals under none.
    std::erase_if(list, [&](const AchievementData* achievement) {
        return std::ranges::none_of(achievement->_goals, [&](auto& goal) { return goal._requiredFaction.Data() == faction; });
    });
    return list;
}

void TavernBookGuildMembersChapter::OnGuildFactionCardPressed(const FactionData* faction) {
    Show(Page::Faction);
    // SetUpAchievements reads this field and takes no parameter, so it must be set before that
    // call.
    _currentFaction = faction;
    _guildFactionDetailsTitle->SetText(faction->_name);
    FillRows(_guildFactionCharacterCardList, MembersOf(faction), [this](auto& card, const UnitData* member) {
        card.InitGuildyCard(member, IsOwned(member));
        card.OnPressed.AddListener(this, &TavernBookGuildMembersChapter::OnGuildyinDetailsPressed);
    });
    SetUpAchievements();
}

void TavernBookGuildMembersChapter::SetUpAchievements() {
    const auto achievements = GetListOfAchievmentsForFaction(_currentFaction);
    // Without achievements the whole block is hidden, not just its rows.
    _guildDetailsAchievementObject->SetActive(!achievements.empty());
    FillRows(_factionAchievements, achievements, [](AchievementItem& item, auto* achievement) { item.Init(achievement); });
}

void TavernBookGuildMembersChapter::OnGuildyinDetailsPressed(const UnitData* unit) {
    // With no unit the open page stays as it is.
    if (!unit)
        return;
    Show(Page::Member);
    _currentGuildyDetailed = unit;
    _guildyTitleName->SetText(unit->_name);
    _guildyClassDescription->SetText(unit->_characterClassDescription);
    _guildyBioTitle->SetText(unit->_class->_name);
    _guildyBioText->SetText(unit->_characterBiography);
    // Month and day must both be above zero; a unit with either missing has no birthday line.
    const bool hasBirthday = unit->_birthdayMonth > 0 && unit->_birthdayDayOfMonth > 0;
    // The parent is switched, so that whatever surrounds the date disappears with it.
    _guildyBirthdayDate->Owner().Parent()->SetActive(hasBirthday);
    // DateText is given the time since 1970, hence the subtraction. Month 2 and day 29 become
    // "Birthday: February 29"; the year 2000 is never printed.
    if (hasBirthday)  // a leap year has every day
        _guildyBirthdayDate->SetText(
            "Birthday: " +
            DateText(DateTime::Of(2000, unit->_birthdayMonth, unit->_birthdayDayOfMonth) - DateTime::Of(1970, 1, 1), "MMMM d"));
    _guildyContextualSaleObject->SetActive(!IsOwned(unit));
    _tavernBookPanelRef->Set3dCharacter(unit, false);
}

// The faction has to come first: it sets _currentFaction, which the member arrows page through,
// and fills the page that Back returns to. In the other order the faction's page would end up on
// top.
void TavernBookGuildMembersChapter::ShowCharacter(const UnitData* unit) {
    OnGuildFactionCardPressed(unit->_faction);
    OnGuildyinDetailsPressed(unit);
}

// Looks at each page's own switch, as the book asks every chapter, including inactive ones. The
// unit or faction is copied into the action, because the fields may have changed by the time it
// runs. On the grid there is nothing to turn to, so the action is empty.
Action TavernBookGuildMembersChapter::WayToPage() {
    if (_guildMemberDetailsObject->ActiveSelf())
        return [this, unit = _currentGuildyDetailed] { ShowCharacter(unit); };
    if (_guildFactionDetailsObject->ActiveSelf())
        return [this, faction = _currentFaction] { OnGuildFactionCardPressed(faction); };
    return [] {};
}

void TavernBookGuildMembersChapter::OnFactionPagingArrow(int direction) {
    if (_currentFaction)
        OnGuildFactionCardPressed(PageFrom(AllRecords<FactionData>(), _currentFaction, direction));
}

void TavernBookGuildMembersChapter::OnGuildyDetailsPagingArrow(int direction) {
    // The neighbour is sought in _currentFaction, so the member on view has to belong to it.
    if (_currentGuildyDetailed)
        OnGuildyinDetailsPressed(PageFrom(MembersOf(_currentFaction), _currentGuildyDetailed, direction));
}

void TavernBookGuildMembersChapter::OnGuildyRosterPressed() {
    if (!_currentGuildyDetailed)
        return;
    // Clears the trail and closes the book before the other screen opens. Closing turns the
    // chapter back to its grid but leaves _currentGuildyDetailed set, so the next line can still
    // use it.
    _tavernBookPanelRef->OnHomeButton();
    Screens::ManageCharacter(_currentGuildyDetailed->_guid);
}

void TavernBookGuildMembersChapter::OnGuildyRecruitButtonPressed() {
    Screens::ItemSources(LootData(LootType::Character, 1, Records().Get<UnitData>(_currentGuildyDetailed->_guid)), nullptr, true);
}

void TavernBookGuildMembersChapter::OnAchievementUpdated() {
    // The check also ensures that a faction has been chosen, which SetUpAchievements needs.
    if (!_guildFactionDetailsObject->ActiveInHierarchy())
        return;
    // The grid is hidden at this moment, but Back shows it without refilling, so its badges and
    // counts are renewed here.
    SetUpGuildFactionCards();
    SetUpAchievements();
}

void TavernBookGuildMembersChapter::OnBackButton() {
    // The page above is still filled from the way down, so showing it is enough. On the grid
    // neither case applies and nothing happens.
    if (_guildFactionDetailsObject->ActiveInHierarchy())
        Show(Page::Factions);
    else if (_guildMemberDetailsObject->ActiveInHierarchy())
        Show(Page::Faction);
}

// Turns the page only; the current faction and member stay remembered.
void TavernBookGuildMembersChapter::ResetGuildMemebersChapter() { Show(Page::Factions); }
