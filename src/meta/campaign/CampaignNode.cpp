/*
 * Draws one battle of the map and reports clicks on it through OnSelected. SetUpBattleNode stores
 * the battle and redraws everything from the account and BattleRewards, so one node can serve
 * different battles in turn. Selection is kept apart: SetSelected changes only the animator's
 * flags, and whoever listens to OnSelected decides which node is selected.
 */
#include "meta/campaign/CampaignNode.h"
#include "account/PlayerAccount.h"
#include "meta/campaign/BattleRewards.h"
#include "meta/campaign/WeaponQuestUnlockRewardIcon.h"
#include "model/battle/BattleData.h"
#include "model/campaign/CampaignUtility.h"
#include "model/globals/FeatureUnlockData.h"
#include "ui/IfThere.h"
#include "ui/UIUtility.h"

FIELDS(CampaignNode, _bossImage, _bossNodeFrameImage, _normalNodeFrameImage, _nodeFrameImage, _medal, _bossScale, _reward,
       _battleNumber, _battleRequirmentObject, _battleRequirmentText, _battleFeatureUnlockObject, _bonusObject,
       _battleFeatureUnlockText, _weaponQuestUnlockReward, _filledStars, _button, _animator)

void CampaignNode::OnCreated() {
    _button->OnClick.AddListener(this, [this] { OnSelected.Invoke(this); });
}

void CampaignNode::SetUpBattleNode(::BattleData* battle) {
    // Has to be set before SetSelected, since UpdateVisual asks whether this battle is locked.
    _battleData = battle;
    SetSelected(false);
    _battleNumber->SetText(battle->_shortName);
    // Stays 0 unless the call below fills it in; that call is made for the stars alone.
    int stars = 0;
    CampaignUtility::IsBattleComplete(PlayerAccount(), battle, &stars);
    IfThere::ShowFirst(_filledStars, stars);
    ShowBoss();
    ShowMarkers();
    SetNodeIcon();
}

void CampaignNode::SetSelected(bool value) {
    _selected = value;
    UpdateVisual();
}

void CampaignNode::UpdateVisual() {
    _animator->SetBool("disabled", CampaignUtility::IsBattleLocked(PlayerAccount(), _battleData));
    _animator->SetBool("active", _selected);
}

void CampaignNode::ShowBoss() {
    const bool hasBoss = _battleData->_campaignSpriteAsset.HasPath();
    _bossImage->SetActive(hasBoss);
    _bossImage->SetSprite(_battleData->_campaignSpriteAsset);
    _nodeFrameImage->SetFrame(hasBoss ? _bossNodeFrameImage : _normalNodeFrameImage);
    _medal->SetScale(hasBoss ? _bossScale : 1);
}

void CampaignNode::ShowMarkers() {
    const std::vector<const FeatureUnlockData*> features = BattleRewards::Features(*_battleData);
    // An announced feature without an icon is passed over, and the next one that has an icon is
    // taken.
    const auto feature = std::ranges::find_if(features, [](const FeatureUnlockData* one) { return one->_iconAsset.HasPath(); });
    const bool opensFeature = feature != features.end();
    _battleFeatureUnlockObject->SetActive(opensFeature);
    if (opensFeature)
        _battleFeatureUnlockText->SetText("Feature Unlock:\n" + (*feature)->_name);

    // A feature takes precedence over the gear tier: a battle with tier 3 that also opens a
    // feature shows the feature alone.
    const int gearTier = _battleData->_minimumGearTier;
    _battleRequirmentObject->SetActive(gearTier > 0 && !opensFeature);
    if (gearTier > 0)
        _battleRequirmentText->SetText("Tier " + UIUtility::ToRoman(gearTier));
    IfThere::Show(_bonusObject, BattleRewards::HasEventBonus(*_battleData));
}

void CampaignNode::SetNodeIcon() {
    const EquipmentData* weapon = BattleRewards::Weapon(*_battleData);
    _weaponQuestUnlockReward->SetActive(weapon != nullptr);
    if (weapon)
        _weaponQuestUnlockReward->Setup(*weapon);
    // A weapon has its own widget, so the headline isn't even looked up then. The icon stays empty
    // and the ordinary reward is hidden.
    const std::optional<LootData> headline = weapon ? std::nullopt : BattleRewards::Headline(*_battleData);
    const AssetReference icon = headline ? BattleRewards::GetIcon(*headline) : AssetReference();
    _reward->SetSprite(icon);
    _reward->SetActive(icon.HasPath());
}
