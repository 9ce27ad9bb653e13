/*
 * Shows one raid group on a card and passes the player's choice on through two signals. Init
 * stores the group and draws it; from then on the enter button raises OnRaidGroupSelected with
 * that group, while the farm button goes through OnFarmButton, which checks the alliance's level
 * before it raises OnRaidGroupSelectedForFarm. Both handlers read _raidGroup at the time of the
 * tap, so Init has to come before the first one.
 */
#include "alliance/AllianceRaidCard.h"
#include "account/AccountManager.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidGroupData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/alliance/AllianceStatueGlobalsData.h"
#include "model/data/Records.h"
#include "services/DebugMember.h"
#include "services/ServiceLocator.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVButton.h"

FIELDS(AllianceRaidCard, _icon, _titleText, _descriptionText, _enterButton, _farmButton, _completedStatusText)
DEBUG_MEMBER(AllianceRaidCard::IgnoreFarmCooldown, DebugToggleAttribute("Alliance/Ignore Farm Cooldown"))

void AllianceRaidCard::OnCreated() {
    _enterButton->OnClick.AddListener(this, [this] { OnRaidGroupSelected.Invoke(_raidGroup); });
    _farmButton->OnClick.AddListener(this, &AllianceRaidCard::OnFarmButton);
}

void AllianceRaidCard::Init(const AllianceRaidGroupData* raidGroup) {
    _raidGroup = raidGroup;
    UpdateVisuals();
}

void AllianceRaidCard::UpdateVisuals() {
    // Counts the difficulties that the group holds, not those that were won.
    _completedStatusText->SetText(Format("{0} Difficulties", _raidGroup->_raidDifficulties.size()));
    _titleText->SetText(_raidGroup->_name);
    _descriptionText->SetText(_raidGroup->_description);
    _icon->SetSprite(_raidGroup->_backgroundAsset);
    const AllianceInfo* info = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    // Without an alliance, or while its cooldown runs, the button can't be used. This is worked
    // out only here, so Init must be called again to show that a cooldown has ended.
    _farmButton->SetInteractable(info && info->Alliance && AllianceRaidUtility::FarmCooldown(*info->Alliance) == 0);
}

void AllianceRaidCard::OnFarmButton() {
    const AllianceInfo* info = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    const int required = Records().Get<AllianceStatueGlobalsData>()->_allianceRaidSimmingAllianceLevelRequirement;
    // The level is tested on the tap and not in UpdateVisuals, so that the player can be told
    // which level is wanted. With a requirement of 5, level 5 passes and level 4 gets the message.
    if (info && info->Alliance && info->Alliance->AllianceProgression.CurrentLevel >= required)
        OnRaidGroupSelectedForFarm.Invoke(_raidGroup);
    else
        MessageBoxPanel::ShowMessageBox("Raid Farm",
                                        Format("Your alliance is not high enough level to Farm Raids yet. Need to be "
                                               "of Alliance Level {0} or higher.",
                                               required));
}
