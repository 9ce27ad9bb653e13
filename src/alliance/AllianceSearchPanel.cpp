/*
 * Runs the panel where a player searches for an alliance, founds one, or looks after his requests
 * to join. Three toggles choose which content ShowTab makes visible, and opening the panel first
 * fetches the pending requests, then goes to the search. Search pages are kept in
 * _searchResultPages, so going back needs no request, and a new search throws them away. Joining,
 * founding and leaving go through the account manager; afterwards the panel closes in favour of
 * the alliance, or shows the tab that fits the outcome. Since the panel may be closed during a
 * wait, several steps check its state before they go on.
 */
#include "alliance/AllianceSearchPanel.h"
#include "account/AccountManager.h"
#include "alliance/AlliancePanel.h"
#include "alliance/AllianceSearchResult.h"
#include "engine/base/Sign.h"
#include "meta/home/HomeState.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceUtility.h"
#include "model/net/AllianceRequests.h"
#include "net/HttpManager.h"
#include "realtime/SessionManager.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/CloseBy.h"
#include "ui/controls/QLVButton.h"
#include "ui/FillRows.h"
#include "ui/Screens.h"

FIELDS(AllianceSearchPanel, _closeButtons, _loadingGroup, _joinTab, _createTab, _pendingTab, _createAllianceParent,
       _createAllianceSubmitBtn, _createAllianceNameField, _createAllianceErrorTxt, _pendingGroupParent, _noPendingRequestsText,
       _pendingListItems, _searchGroup, _searchFilterField, _searchButton, _pagingGroup, _prevButton, _nextButton,
       _clearSearchButton, _noResultsGroup, _allianceSearchResults)

void AllianceSearchPanel::Init() {
    Panel::Init();
    CloseBy(_closeButtons, this);
    // A toggle reports being switched off as well. Only switching on is acted on, or the tab being
    // left would show its content again.
    auto onSwitchedOn = [this](const Ref<Toggle>& tab, Action show) {
        tab->OnValueChanged.AddListener(this, [show](bool isOn) {
            if (isOn)
                show();
        });
    };
    onSwitchedOn(_joinTab, [this] { ShowSearchTab(true); });
    onSwitchedOn(_createTab, [this] { ShowCreateAlliance(); });
    onSwitchedOn(_pendingTab, [this] { ShowPendingRequests(); });

    _createAllianceSubmitBtn->OnClick.AddListener(this, &AllianceSearchPanel::AttemptCreateAlliance);
    _searchButton->OnClick.AddListener(this, [this] { Start(SearchAlliances(_searchFilterField->Value())); });
    _searchFilterField->OnSubmit.AddListener(this, [this](const std::string& text) { Start(SearchAlliances(text)); });
    _searchFilterField->OnValueChanged.AddListener(
        this, [this](const std::string& text) { _clearSearchButton->SetActive(!text.empty()); });
    // Empties the field but starts no search, so the results on show stay.
    _clearSearchButton->OnClick.AddListener(this, [this] { _searchFilterField->SetText(""); });
    _nextButton->OnClick.AddListener(this, [this] { Start(SearchNextPage()); });
    _prevButton->OnClick.AddListener(this, &AllianceSearchPanel::SearchPreviousPage);
}

void AllianceSearchPanel::OnOpen() {
    Panel::OnOpen();
    Start(OpenAsync());
}

Task<> AllianceSearchPanel::OpenAsync() {
    _loadingGroup->SetActive(false);
    // An empty reference matches none of the three contents, so all of them are hidden while the
    // requests are fetched.
    ShowTab({});
    const WaitingGuard waiting;
    co_await RefreshPendingRequests();
    // The player may have closed the panel during the wait; no search should start then.
    if (State() != PanelState::Open)
        co_return;
    // A toggle that is already on wouldn't change, so its content is shown directly. Otherwise
    // switching it on does so through the listener set in Init.
    if (_joinTab->IsOn())
        ShowSearchTab(true);
    else
        _joinTab->SetIsOn(true);
}

Task<> AllianceSearchPanel::RefreshPendingRequests() {
    const auto pending = co_await _sessionManager->FetchAllPendingGroups();
    // Cleared only after the wait, so the old list stays readable until the answer is there. If no
    // answer comes, the list ends up empty.
    _pendingRequests.clear();
    if (!pending)
        co_return;
    for (const RealtimeUserGroup& request : pending->user_groups) {
        ApiGroup& group = _pendingRequests.emplace_back();
        group.id = request.group.id;
        group.name = request.group.name;
        group.open = request.group.open;
        group.edgeCount = request.group.edge_count;
        group.maxCount = request.group.max_count;
    }
}

void AllianceSearchPanel::ShowTab(const Ref<Object>& content) {
    for (const Ref<Object>& tab : {_searchGroup, _createAllianceParent, _pendingGroupParent})
        tab->SetActive(tab == content);
}

void AllianceSearchPanel::ShowSearchTab(bool refreshSearch) {
    ShowTab(_searchGroup);
    // Without a refresh, the text, the pages and the rows of the last search are left as they are.
    if (!refreshSearch)
        return;
    _searchFilterField->SetText("");
    _clearSearchButton->SetActive(false);
    Start(SearchAlliances(""));
}

void AllianceSearchPanel::ShowCreateAlliance() {
    ShowTab(_createAllianceParent);
    _createAllianceErrorTxt->SetText("");
    _createAllianceNameField->SetText("");
}

void AllianceSearchPanel::ShowPendingRequests() {
    ShowTab(_pendingGroupParent);
    _noPendingRequestsText->SetActive(_pendingRequests.empty());
    FillRows(_pendingListItems, _pendingRequests, [this](AllianceSearchResult& row, const ApiGroup& group) {
        // A request brings only the group's data and no alliance, hence the null.
        row.Init(group, nullptr);
        row.OnJoinButtonPressed.AddListener(this, &AllianceSearchPanel::JoinAlliance);
        row.OnLeaveButtonPressed.AddListener(this, &AllianceSearchPanel::LeaveAlliance);
    });
}

// The search.

/// The server wants some text: a blank is in it for "all".
Task<> AllianceSearchPanel::SearchAlliances(std::string search) {
    // Kept for the pages that follow, so typing in the field without searching doesn't change what
    // the next page is fetched for.
    _currentSearchQuery = search.empty() ? " " : std::move(search);
    _searchResultPages.clear();
    _currentSearchPageIndex = 0;
    co_await FetchPage(0);
}

Task<> AllianceSearchPanel::SearchNextPage() {
    // An empty page marks the end of the results, so nothing is fetched beyond it. The first test
    // covers the time when no page has been stored yet.
    if (_currentSearchPageIndex >= std::ssize(_searchResultPages) || _searchResultPages[_currentSearchPageIndex].empty())
        co_return;
    // Only the last stored page needs a fetch for its successor. With 3 pages stored, going on
    // from index 2 fetches page 3, while going on from index 0 just redraws page 1.
    if (_currentSearchPageIndex + 1 == std::ssize(_searchResultPages))
        co_return co_await FetchPage(_currentSearchPageIndex + 1);
    _currentSearchPageIndex++;
    RedrawAllianceSearchResults();
}

void AllianceSearchPanel::SearchPreviousPage() {
    if (_currentSearchPageIndex == 0)
        return;
    _currentSearchPageIndex--;
    RedrawAllianceSearchResults();
}

Task<> AllianceSearchPanel::FetchPage(int index) {
    // Numbers the requests so that a late reply can be told from the newest. If a second search
    // starts while the first is under way, _requests is 2 when reply 1 arrives, and that reply is
    // dropped.
    const int request = ++_requests;
    // With the paging hidden, the player can't ask for another page until this one is drawn.
    _pagingGroup->SetActive(false);
    _noResultsGroup->SetActive(false);
    _loadingGroup->SetActive(true);
    for (const Ref<AllianceSearchResult>& row : _allianceSearchResults)
        row->SetActive(false);
    const auto reply = co_await _networkManager->FindAlliances(_currentSearchQuery, index, ALLIANCE_PAGE_COUNT, false);
    // Must come before anything is changed: a stale reply would otherwise hide the loading sign of
    // the newer request and add its page to the wrong search.
    if (request != _requests || State() != PanelState::Open)
        co_return;
    _loadingGroup->SetActive(false);
    if (!reply.IsSuccessful()) {
        MessageBoxPanel::ShowMessageBox("Alliance Search", reply.Reason());
        co_return;
    }
    // The new page lands at position index, because FetchPage is called only for page 0 after
    // clearing or for the one just past the last. A successful reply without a value is stored as
    // an empty page.
    Page& page = _searchResultPages.emplace_back(reply.Value ? reply.Value->Results : Page());
    // RedrawAllianceSearchResults reads ApiGroup without a test, so entries lacking it have to go
    // first.
    std::erase_if(page, [](auto& alliance) { return !alliance || !alliance->ApiGroup; });
    // Set only once the page is stored, since the redraw looks it up with at(), which throws for a
    // missing index.
    _currentSearchPageIndex = index;
    RedrawAllianceSearchResults();
}

void AllianceSearchPanel::RedrawAllianceSearchResults() {
    const Page& results = _searchResultPages.at(_currentSearchPageIndex);
    _noResultsGroup->SetActive(results.empty());
    FillRows(_allianceSearchResults, results, [this](AllianceSearchResult& row, const Shared<Alliance>& alliance) {
        row.Init(*alliance->ApiGroup, alliance.get());
        row.OnJoinButtonPressed.AddListener(this, &AllianceSearchPanel::JoinAlliance);
        row.OnLeaveButtonPressed.AddListener(this, &AllianceSearchPanel::LeaveAlliance);
    });
    _pagingGroup->SetActive(true);
    _prevButton->SetInteractable(_currentSearchPageIndex > 0);
    // Whether more results follow isn't known beforehand. A full last page still allows going on,
    // which then shows the empty page and turns the button off.
    _nextButton->SetInteractable(!results.empty());
}

// To found one, to join and to leave.

bool AllianceSearchPanel::ValidateAllianceName(std::string_view name, std::string& errorReason) {
    // An empty objection means that the name is fine.
    errorReason = AllianceUtility::GetNameObjection(name);
    return errorReason.empty();
}

// Not a mere question: it also shows the message box when the answer is yes.
bool AllianceSearchPanel::MustLeaveFirst() const {
    if (!_accountManager->IsInAlliance())
        return false;
    MessageBoxPanel::ShowMessageBox("Alliance", "You need to leave your current alliance before joining a new one.");
    return true;
}

void AllianceSearchPanel::AttemptCreateAlliance() {
    const std::string name(Sign::Trimmed(_createAllianceNameField->Value()));
    std::string errorReason;
    const bool isValid = ValidateAllianceName(name, errorReason);
    // Set for a valid name too, which clears the complaint about an earlier attempt.
    _createAllianceErrorTxt->SetText(errorReason);
    // The name is judged first, so a bad one gives only the text beside the field and no message
    // box.
    if (isValid && !MustLeaveFirst())
        Start(CreateAllianceAsync(name));
}

// Takes the name by value, so that the coroutine owns it across the wait.
Task<> AllianceSearchPanel::CreateAllianceAsync(std::string name) {
    const WaitingGuard waiting;
    if (co_await _accountManager->CreateNewAlliance(std::move(name)) && _accountManager->IsInAlliance())
        GoToAlliance();
}

void AllianceSearchPanel::GoToAlliance() {
    if (State() != PanelState::Open)
        return;
    // The panel closes first, and the hall is opened only if there is a home state to open it
    // from.
    Close(true);
    if (HomeState::Current())
        Screens::AllianceHall();
}

void AllianceSearchPanel::JoinAlliance(std::string allianceId) {
    if (!MustLeaveFirst())
        Start(JoinAllianceAsync(std::move(allianceId)));
}

/// A closed alliance answers later.
Task<> AllianceSearchPanel::JoinAllianceAsync(std::string allianceId) {
    const WaitingGuard waiting;
    const bool succeeded = co_await _accountManager->JoinAlliance(allianceId);
    const AllianceInfo* own = _accountManager->AllianceInfo();
    // Success alone isn't enough: the account must now refer to the alliance that was asked for.
    if (!succeeded || !own || !own->Alliance || own->Alliance->Id != allianceId) {
        // Switched silently, as the listener would call ShowSearchTab(true) and throw away the
        // results that the player chose from.
        _joinTab->SetIsOnSilently(true);
        co_return ShowSearchTab(false);
    }
    // If the account refers to the alliance but the player isn't in it yet, the join is still a
    // request, and the pending tab is shown with a fresh list.
    if (_accountManager->IsInAlliance())
        co_return GoToAlliance();
    co_await RefreshPendingRequests();
    // As in OpenAsync, a toggle that is already on gives no event, so the list is redrawn by hand.
    if (_pendingTab->IsOn())
        ShowPendingRequests();
    else
        _pendingTab->SetIsOn(true);
}

/// A request is taken back at once.
void AllianceSearchPanel::LeaveAlliance(std::string) {
    // A member is asked to confirm before leaving.
    if (_accountManager->IsInAlliance())
        AlliancePanel::AskToLeave([this] { Start(LeaveAllianceAsync()); });
    else
        Start(LeaveAllianceAsync());
}

Task<> AllianceSearchPanel::LeaveAllianceAsync() {
    {
        // The inner block ends this guard before OpenAsync sets up its own.
        const WaitingGuard waiting;
        co_await _accountManager->LeaveAlliance();
    }
    // Starts over as on opening, so that the list of requests and the search results reflect the
    // departure.
    if (State() == PanelState::Open)
        co_await OpenAsync();
}
