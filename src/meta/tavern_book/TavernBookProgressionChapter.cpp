/*
 * Shows the achievements of one category at a time and marks the side tabs that have something to
 * collect. InitListeners has to run first: it gives the listed tabs their category, which both the
 * list and the badges go by. From then on a tab that is switched on leads through OnToggle to
 * UpdateAchievementList, which refills the rows and has the book scroll to the top. News from the
 * account refreshes the open tab's list in the same way, as long as the page is visible.
 */
#include "meta/tavern_book/TavernBookProgressionChapter.h"
#include "account/PlayerAccount.h"
#include "engine/base/MemberName.h"
#include "meta/achievements/AchievementItem.h"
#include "meta/tavern_book/LeftSideTabData.h"
#include "meta/tavern_book/TavernBookPanel.h"
#include "model/achievements/TavernBookUtility.h"
#include "ui/FillRows.h"

FIELDS(LeftSideTabData, toggleLabelText, badgeObject)
FIELDS(TavernBookProgressionChapter, _leftSideTogglesList, _leftSideTabOrder, _content, _achievementItems, _progressionPageTitle)

static bool IsListed(AchievementCategory category) {
    using enum AchievementCategory;
    return std::ranges::count(std::array{Campaign, Gameplay, Economy, Progression, Alliance}, category) > 0;
}

void TavernBookProgressionChapter::InitListeners(TavernBookPanel* tavernBook) {
    _tavernBookPanelReference = tavernBook;
    // The two lists are matched by index, so with different lengths nothing is hooked up, not even
    // the account's signal.
    if (_leftSideTabOrder.size() != _leftSideTogglesList.size())
        return;
    for (size_t i = 0; i < _leftSideTabOrder.size(); i++) {
        LeftSideTabData& tab = *_leftSideTogglesList[i];
        if (!IsListed(_leftSideTabOrder[i]))
            continue;
        tab.Category = _leftSideTabOrder[i];
        tab.toggleLabelText->SetText(std::string(MemberName(tab.Category)));
        tab.ToggleButton().OnValueChanged.AddListener(this, [this, &tab](bool isOn) {
            if (isOn)
                OnToggle(tab);
        });
    }
    ServiceLocator::Get<AccountManager>()->OnAchievementsUpdated.AddListener(this,
                                                                             &TavernBookProgressionChapter::OnAchievementUpdated);
}

void TavernBookProgressionChapter::SetTopToggleSelected() {
    UpdateSideToggleBadges();
    const LeftSideTabData& first = *_leftSideTogglesList.at(0);
    // Setting a tab that is already on changes no value, so the list is refilled directly in that
    // case; otherwise the listener does it.
    first.ToggleButton().IsOn() ? OnToggle(first) : first.ToggleButton().SetIsOn(true);
}

Action TavernBookProgressionChapter::WayToPage() const {
    // The open tab is looked up now and kept in the action, so a later switch to another tab
    // doesn't alter where it leads.
    for (const Ref<LeftSideTabData>& tab : _leftSideTogglesList)
        if (tab->ToggleButton().IsOn())
            return [tab] { tab->ToggleButton().SetIsOn(true); };
    return [] {};
}

void TavernBookProgressionChapter::OnToggle(const LeftSideTabData& tab) {
    UpdateAchievementList(tab.Category);
    _progressionPageTitle->SetText(tab.toggleLabelText->Value());
}

void TavernBookProgressionChapter::UpdateAchievementList(AchievementCategory category) {
    FillRows(_achievementItems, TavernBookUtility::GetListOfAchievementsByCategory(category, PlayerAccount()),
             [](AchievementItem& item, const AchievementData* achievement) { item.Init(achievement); });
    _tavernBookPanelReference->SetScrollActive();
}

void TavernBookProgressionChapter::UpdateSideToggleBadges() {
    for (const Ref<LeftSideTabData>& tab : _leftSideTogglesList)
        tab->badgeObject->SetActive(TavernBookUtility::AchievementCategoryReadytoCollect(tab->Category, PlayerAccount()));
}

void TavernBookProgressionChapter::OnAchievementUpdated() {
    // A hidden page is left as it is; SetTopToggleSelected brings list and badges up to date when
    // the chapter is next chosen.
    if (!_content->ActiveInHierarchy())
        return;
    auto open = std::ranges::find_if(_leftSideTogglesList, [](auto& tab) { return tab->ToggleButton().IsOn(); });
    UpdateAchievementList(open == _leftSideTogglesList.end() ? AchievementCategory::Alliance : (*open)->Category);
    UpdateSideToggleBadges();
}
