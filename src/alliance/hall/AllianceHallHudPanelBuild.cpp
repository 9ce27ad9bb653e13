/*
 * Assigns a function to the altar that is looked at, or replaces the one it has. The manage button
 * opens a list with a row for each function in the globals data; pressing a row's build button
 * goes to BuildAltar, which remembers the choice in _toBuildData and shows the daily rewards to
 * compare. Confirming starts the account call and cancelling drops the choice. Both end in
 * OnCloseBuildConfirmButton, so _toBuildData is set only while a choice is pending.
 */
#include "account/AccountManager.h"
#include "alliance/hall/AllianceHallAltarBuildContainer.h"
#include "alliance/hall/AllianceHallHudPanel.h"
#include "assets/ClientStaticDataManager.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueData.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "ui/boxes/WaitingGuard.h"
#include "ui/controls/QLVButton.h"
#include "ui/FillRows.h"

void AllianceHallHudPanel::InitBuildMenu() {
    _altarDefaultManageButton->OnClick.AddListener(this, &AllianceHallHudPanel::OnOpenAltarManageButton);
    _altarBuildMenuBackButton->OnClick.AddListener(this, [this] { _altarBuildMenuObject->SetActive(false); });
    _altarBuildConfirmedButton->OnClick.AddListener(this, &AllianceHallHudPanel::OnConfirmBuildButton);
    _altarBuildCancelButton->OnClick.AddListener(this, &AllianceHallHudPanel::OnCloseBuildConfirmButton);
}

/// What stands on another altar can't be built again.
void AllianceHallHudPanel::OnOpenAltarManageButton() {
    OnCloseInventoryButton();
    _altarBuildMenuObject->SetActive(!_altarBuildMenuObject->ActiveSelf());
    // The same button opens and closes the menu, so the rows are filled only on the way in.
    if (!_altarBuildMenuObject->ActiveSelf())
        return;
    const auto& altars = OwnAlliance()->AllianceStatueInfo.Statues;
    FillRows(_altarBuildContainerList, _staticDataManager->Get<AllianceStatueGlobalsData>()->_altarFunctionDataList,
             [&](AllianceHallAltarBuildContainer& row, const AllianceStatueData* function) {
                 row.Init(function);
                 row.SetBuildButtonActive(std::ranges::count(altars, function->_guid, &AllianceStatue::StatueId) == 0);
                 row.OnBuildButtonSignal.AddListener(this, &AllianceHallHudPanel::BuildAltar);
             });
}

void AllianceHallHudPanel::BuildAltar(AllianceHallAltarBuildContainer* row) {
    const AllianceStatue* altar = SelectedAltar();
    _toBuildData = row->AllianceStatueData();
    // A locked altar has nothing to build on, and building what already stands there would change
    // nothing; closing also clears the choice just stored.
    if (!altar || altar->StatueId == _toBuildData->_guid)
        return OnCloseBuildConfirmButton();
    const auto* present = _staticDataManager->Get<AllianceStatueData>(altar->StatueId, true);
    // On an empty altar the first block shows the new function and the second stays hidden; on a
    // built one they show the present and the new.
    const AllianceStatueData* first = present ? present : _toBuildData;
    _altarBuildConfirmationObject->SetActive(true);
    _altarBuildCurrentTitle->SetText(present ? "Current Altar:" : "Built Altar Daily Rewards:");
    _altarBuildCurrentName->SetText(first->_statueName);
    FillCards(_confirmBuildCurrentList, _altarBuildCurrentContent, DailyLoot(*first));
    _altarBuildNextObject->SetActive(present != nullptr);
    if (!present)
        return;
    _altarBuildNextName->SetText(_toBuildData->_statueName);
    FillCards(_confirmBuildNextList, _altarBuildNextContent, DailyLoot(*_toBuildData));
}

void AllianceHallHudPanel::OnConfirmBuildButton() {
    if (_toBuildData) {
        // The pointer goes along as an argument because _toBuildData is nulled a few lines on.
        Start(BuildAltarCall(_toBuildData));
        _altarBuildMenuObject->SetActive(false);
    }
    OnCloseBuildConfirmButton();
}

void AllianceHallHudPanel::OnCloseBuildConfirmButton() {
    _toBuildData = nullptr;
    _altarBuildConfirmationObject->SetActive(false);
}

Task<> AllianceHallHudPanel::BuildAltarCall(const AllianceStatueData* function) {
    // The altar is read only before the wait, so no pointer into the alliance's data is used after
    // it.
    const AllianceStatue* altar = SelectedAltar();
    if (!altar)
        co_return;
    const WaitingGuard waiting;
    co_await _accountManager->ChangeAllianceStatue(altar->GUID, function);
}
