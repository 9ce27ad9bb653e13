/*
 * Shows one altar function by its name, with a button that explains it and one that builds it.
 * Init has to come before the information button is used, because that reads the data. The build
 * button only reports this container to whoever listens.
 */
#include "alliance/hall/AllianceHallAltarBuildContainer.h"
#include "model/alliance/AllianceStatueData.h"
#include "ui/boxes/DetailsHelpPanel.h"
#include "ui/controls/QLVButton.h"

FIELDS(AllianceHallAltarBuildContainer, _title, _informationButton, _buildButton)

void AllianceHallAltarBuildContainer::OnCreated() {
    _informationButton->OnClick.AddListener(this, &AllianceHallAltarBuildContainer::OnInformationButton);
    _buildButton->OnClick.AddListener(this, [this] { OnBuildButtonSignal.Invoke(this); });
}

void AllianceHallAltarBuildContainer::Init(const ::AllianceStatueData* data) {
    // Only the pointer is kept, so the data has to outlive the container.
    _allianceStatueData = data;
    _title->SetText(data->_statueName);
}

void AllianceHallAltarBuildContainer::SetBuildButtonActive(bool active) { _buildButton->SetActive(active); }

void AllianceHallAltarBuildContainer::OnInformationButton() {
    DetailsHelpPanel::ShowHelpBox(_allianceStatueData->_statueName, _allianceStatueData->_statueDescription);
}
