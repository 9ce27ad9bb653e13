#include "meta/home/CampaignCard.h"
#include "account/AccountManager.h"
#include "meta/campaign/BattleRewards.h"
#include "meta/home/LockNotice.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/campaign/WorldData.h"
#include "services/ServiceLocator.h"
#include "ui/controls/Badge.h"

FIELDS(CampaignCard, _campaignImage, _campaignBackdrop, _campaignTitle, _campaignStarsProgress, _campaignButton, _campaignLocked,
       _badge, _bonus)

static std::string StarsText(const CampaignData& campaign, const UserAccount& account) {
    int stars = 0, maxStars = 0;
    for (const WorldData* world : campaign._worlds) {
        int ofWorld = 0;
        stars += CampaignUtility::TotalStarsForWorldOfDifficulty(account, world, &ofWorld);
        maxStars += ofWorld;
    }
    return Format("{0:N0}/{1:N0}", stars, maxStars);
}

static bool HasEventBonus(const CampaignData& campaign) {
    for (const WorldDataReference& world : campaign._worlds)
        for (const BattleDataReference& battle : world->_battles)
            if (BattleRewards::HasEventBonus(*battle))
                return true;
    return false;
}

void CampaignCard::Initialise(const CampaignData* campaign, std::vector<BadgeQuery> badges) {
    const UserAccount& account = *ServiceLocator::Get<AccountManager>()->UserAccount();
    _campaignGoTo = campaign;
    _badge->SetBadgeQueries(std::move(badges));

    bool open = CampaignUtility::IsCampaignUnlocked(account, campaign);
    _campaignButton->SetInteractable(open);
    _campaignButton->OnClick.RemoveAllListeners();
    _campaignButton->OnClick.AddListener(this, &CampaignCard::OnPressed);
    _campaignButton->OnClickDisabled.AddListener(this, &CampaignCard::OnPressedWhileLocked);
    _campaignBackdrop->SetGrey(open ? 0 : 1);
    _campaignLocked->SetActive(!open);

    if (campaign->_campaignCardSelectImage.HasPath())
        _campaignImage->SetSprite(campaign->_campaignCardSelectImage);
    _campaignTitle->SetText(campaign->_campaignCardSelectTitle.empty() ? campaign->_name : campaign->_campaignCardSelectTitle);
    _campaignStarsProgress->SetText(StarsText(*campaign, account));
    _bonus->SetActive(HasEventBonus(*campaign));
}

void CampaignCard::SetTint(const Color& tint) { _campaignBackdrop->SetInk({tint, Mix(tint, {0, 0, 0}, 0.78f)}); }

void CampaignCard::OnPressedWhileLocked() { LockNotice::Show(_campaignGoTo->_featureUnlock); }
