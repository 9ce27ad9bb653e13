/*
 * Declares the panel where a player without an alliance can look for one, found one or see his
 * pending requests, with one of three toggles for each tab. Searching works on shared state: the
 * current query, the index of the page shown and the pages fetched so far. Requests and redrawing
 * are separate methods, so the asynchronous ones fill that state and the drawing ones can read it.
 */
#pragma once
#include "engine/canvas/InputField.h"
#include "ui/Panel.h"

class AllianceSearchResult;
class QLVButton;
struct Alliance;
struct ApiGroup;

/// Where a guild alone finds company: the alliances that there are, a new one, and those that still have to answer.
class AllianceSearchPanel : public Panel {
    OBJECT(AllianceSearchPanel, Panel)
public:
    static constexpr int ALLIANCE_PAGE_COUNT = 10;

    void Init() override;
    // Static, so a name can be checked without a panel; the reason goes out through errorReason.
    static bool ValidateAllianceName(std::string_view name, std::string& errorReason);

protected:
    void OnOpen() override;

private:
    using Page = std::vector<Shared<Alliance>>;

    Task<> OpenAsync();
    Task<> RefreshPendingRequests();
    void ShowTab(const Ref<Object>& content);
    void ShowSearchTab(bool refreshSearch);
    void ShowCreateAlliance();
    void ShowPendingRequests();

    Task<> SearchAlliances(std::string search);
    Task<> SearchNextPage();
    void SearchPreviousPage();
    Task<> FetchPage(int index);
    void RedrawAllianceSearchResults();

    void AttemptCreateAlliance();
    Task<> CreateAllianceAsync(std::string name);
    void JoinAlliance(std::string allianceId);
    Task<> JoinAllianceAsync(std::string allianceId);
    // Fits OnLeaveButtonPressed, which carries an id, though LeaveAllianceAsync takes none.
    void LeaveAlliance(std::string);
    Task<> LeaveAllianceAsync();
    bool MustLeaveFirst() const;
    void GoToAlliance();

    std::vector<Ref<Button>> _closeButtons;
    Ref<Object> _loadingGroup, _createAllianceParent, _pendingGroupParent, _noPendingRequestsText, _searchGroup, _pagingGroup;
    Ref<Toggle> _joinTab, _createTab, _pendingTab;
    Ref<QLVButton> _createAllianceSubmitBtn, _searchButton;
    Ref<InputField> _createAllianceNameField, _searchFilterField;
    Ref<Text> _createAllianceErrorTxt, _noResultsGroup;
    std::vector<Ref<AllianceSearchResult>> _pendingListItems, _allianceSearchResults;
    Ref<Button> _prevButton, _nextButton, _clearSearchButton;

    std::string _currentSearchQuery;
    int _currentSearchPageIndex = 0;
    std::vector<ApiGroup> _pendingRequests;
    std::vector<Page> _searchResultPages;  // all fetched so far
    int _requests = 0;                     // the latest counts
};
