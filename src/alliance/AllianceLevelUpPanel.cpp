/*
 * Shows the alliance's new level and the altar limits that go with it. Opening the panel fills it
 * from the account's alliance and then saves the level-up as seen, in that order; without an
 * alliance it does neither.
 */
#include "alliance/AllianceLevelUpPanel.h"
#include "account/AccountManager.h"
#include "assets/ClientStaticDataManager.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "ui/controls/QLVButton.h"

FIELDS(AllianceLevelUpPanel, _closeButton, _allianceLevelTxt, _maxAltarLevel, _maxAltarLevelText, _maxAltarTotal,
       _maxAltarTotalText)

void AllianceLevelUpPanel::Init() {
    Panel::Init();
    _closeButton->OnClick.AddListener(this, [this] { Close(true); });
}

void AllianceLevelUpPanel::OnOpen() {
    Panel::OnOpen();
    // ShowRewardGroup reads the alliance without a null check, so this has to come first.
    if (!_accountManager->IsInAlliance())
        return;
    ShowRewardGroup();
    _accountManager->SaveLastAllianceLevelUp();
}

void AllianceLevelUpPanel::ShowRewardGroup() {
    const Alliance& alliance = *_accountManager->AllianceInfo()->Alliance;
    const auto& altars = _staticDataManager->Get<AllianceStatueGlobalsData>()->_allianceLevelTotalAvailableStatues;
    const int level = alliance.AllianceProgression.CurrentLevel, total = altars.Evaluate(level);
    _allianceLevelTxt->SetText(std::to_string(level));
    _maxAltarLevelText->SetText(Format("Max Altar level increased to {0}!", alliance.AllianceStatueInfo.MaxUpgradeLevel));
    // The line about the total appears only if this level raised it: 10 at the previous level and
    // 12 now shows it, 12 and 12 hides it.
    _maxAltarTotal->SetActive(altars.Evaluate(level - 1) < total);
    _maxAltarTotalText->SetText(Format("Max total Altars increased to {0}!", total));
}
