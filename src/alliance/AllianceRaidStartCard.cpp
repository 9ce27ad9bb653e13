/*
 * Draws a raid's difficulty and handles the tap that starts it, leaving to the derived card what
 * differs between riding and farming. Init stores the raid and draws everything; the derived card
 * supplies the button, the score and the wording through virtual methods. A tap on the enabled
 * button goes through CanAfford to Begin, and one on the disabled button explains the refusal. The
 * alliance is fetched anew for each check and not kept, so costs are compared with what it owns at
 * that moment.
 */
#include "alliance/AllianceRaidStartCard.h"
#include "account/AccountManager.h"
#include "alliance/AllianceRiadPrizeTierDetailsPanel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceRaidData.h"
#include "model/alliance/AllianceRaidUtility.h"
#include "model/characters/EquipmentGlobalsData.h"
#include "model/data/Records.h"
#include "model/loot/IItemData.h"
#include "model/loot/LootUtility.h"
#include "rewards/RewardCard.h"
#include "rewards/RewardUtility.h"
#include "ui/boxes/ErrorStingerPanel.h"
#include "ui/boxes/MessageBoxPanel.h"
#include "ui/controls/QLVPurchaseButton.h"
#include "ui/Reopen.h"
#include "ui/UIUtility.h"

FIELDS(AllianceRaidStartCard, _icon, _titleText, _reccomendedLevelText, _reccomendedGearText, _rewardContent, _rewardInfoButton,
       _lockedGroup)

static const Alliance* OwnAlliance() {
    // Null when there is no alliance info or no alliance in it. The pointer is borrowed and the
    // account's info keeps the ownership.
    const AllianceInfo* info = ServiceLocator::Get<AccountManager>()->AllianceInfo();
    return info ? info->Alliance.get() : nullptr;
}

void AllianceRaidStartCard::OnCreated() {
    // These are virtual calls into the derived card, which work here because OnCreated runs after
    // construction; in a constructor of this class they would not reach it.
    StartButton().OnClick.AddListener(this, &AllianceRaidStartCard::OnStartRaidButton);
    StartButton().OnClickDisabled.AddListener(this, &AllianceRaidStartCard::OnDisabledRaidButton);
    _rewardInfoButton->OnClick.AddListener(this, [this] { Reopen<AllianceRiadPrizeTierDetailsPanel>()->Initialize(_raid); });
}

void AllianceRaidStartCard::Init(const AllianceRaidGroupData* raidGroup, const AllianceRaidData* raid) {
    _raidGroup = raidGroup;
    _raid = raid;
    UpdateVisuals();
}

void AllianceRaidStartCard::UpdateVisuals() {
    _icon->SetSprite(_raid->_backgroundAsset);
    _titleText->SetText(_raid->_name);
    _reccomendedLevelText->SetText(Format("Lv {0}", _raid->_recommendedLevel));
    _reccomendedGearText->SetText(UIUtility::ToRoman(_raid->_recommendedGear));
    _reccomendedGearText->SetColor(Records().Get<EquipmentGlobalsData>()->TierColor(_raid->_recommendedGear));
    ShowRewards();

    const Alliance* alliance = OwnAlliance();
    // No alliance counts as locked. The lines below depend on this, as it is what makes *alliance
    // valid whenever isLocked is false.
    const bool isLocked = !alliance || AllianceRaidUtility::IsLocked(_raidGroup, _raid, *alliance);
    _lockedGroup->SetActive(isLocked);
    ScoreGroup().SetActive(!isLocked);
    // The order matters: ShowScore is skipped for a locked raid, when alliance may be null. For an
    // unlocked one it both fills in the score and decides whether the button appears.
    StartButton().SetActive(!isLocked && ShowScore(*alliance));
    // Rank only disables the button and doesn't hide it, so that other members can tap it and be
    // told why.
    StartButton().SetInteractable(ServiceLocator::Get<AccountManager>()->IsAllianceOfficer());
    StartButton().SetCost(_raid->_cost);
}

/// Of the best tier.
void AllianceRaidStartCard::ShowRewards() {
    // Comes before the early return, so that a raid without tiers doesn't show the rewards of the
    // one before.
    _rewardContent->DestroyChildren();
    const auto& tiers = _raid->_raidNodePrizeTiers;
    // The tier that asks for the most nodes: of minimums 5, 15 and 10 it is the one with 15. Among
    // equals the first wins.
    const auto best = std::ranges::max_element(tiers, {}, &AllianceRaidPrizeTierData::_minNodes);
    if (best == tiers.end())
        return;
    // GetRewardCard may return no card, hence the test before taps on it are switched off.
    for (const LootData& loot : LootUtility::AllPossibleLoot(best->_featuredLoot, false, false))
        if (RewardCard* card =
                RewardUtility::GetRewardCard(loot, _rewardContent.Get(), AspectRatioFitterType::ListAspectRatioFitter))
            card->AllowTap(false);
}

bool AllianceRaidStartCard::CanAfford() const {
    const IItemData* paidWith = _raid->_cost.Data();
    // A raid without a currency, or with a cost of 0 or less, is free, even for a player without
    // an alliance.
    if (!paidWith || _raid->_cost._amount <= 0)
        return true;
    const Alliance* alliance = OwnAlliance();
    const AllianceInventoryItem* owned = alliance ? alliance->Currencies.Items.Find(paidWith->Guid()) : nullptr;
    // The exact amount is enough: with a cost of 3, owning 3 passes. A currency that the alliance
    // has no entry for counts as not owned.
    return owned && owned->Amount >= _raid->_cost._amount;
}

void AllianceRaidStartCard::OnStartRaidButton() {
    // The only check of the cost before Begin, which in the derived cards just raises a signal.
    if (CanAfford())
        Begin();
    else
        MessageBoxPanel::ShowMessageBox(Said().Title,
                                        Format("Your alliance needs more raid tokens to {0} this raid. Each alliance member can "
                                               "earn raid tokens by completing Daily Feats.",
                                               Said().Begin));
}

void AllianceRaidStartCard::OnDisabledRaidButton() {
    // Rank is tested first, so a member who lacks both the rank and the tokens is told about the
    // rank. If neither is lacking, nothing is shown.
    if (!ServiceLocator::Get<AccountManager>()->IsAllianceOfficer())
        ErrorStingerPanel::Show(Format("Only Guild Leader and Officers may {0} a Raid.", Said().Start));
    else if (!CanAfford())
        ErrorStingerPanel::Show(Format("Not enough currency to {0} this raid.", Said().Begin));
}
