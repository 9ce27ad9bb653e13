/*
 * Fills the row of a challenge battle and keeps it up to date while the challenge opens and
 * closes. Init takes the farming state from the base class and then narrows it by feature lock,
 * opening time and attempts. OnFrame shows the time left and calls Init again when availability
 * flips. CompareTo uses what the last Init stored.
 */
#include "item_sources/ChallengeDeepLinkItem.h"
#include "account/PlayerAccount.h"
#include "model/battle/BattleData.h"
#include "model/data/Records.h"
#include "model/globals/FeatureUnlockData.h"
#include "model/modes/ChallengeUtility.h"
#include "model/time/UnixTimeUtility.h"
#include "ui/UIUtility.h"

FIELDS(ChallengeDeepLinkItem, _attemptsRemaining, _timeUntilText, _farmFightParent, _timeUntilParent)

void ChallengeDeepLinkItem::Init(BattleData* linkLocation, Shared<DeepLinkReward> deepLink) {
    // Goes first: it sets the buttons from the battle alone, and the lines below override that.
    EquipmentDeepLinkItem::Init(linkLocation, std::move(deepLink));
    _challenge = ChallengeUtility::GetChallengeForBattle(linkLocation);
    double timeUntil = 0;
    _wasAvailable = ChallengeUtility::IsChallengeAvailable(_challenge, &timeUntil);
    ExpriationTime = UnixTimeUtility::Now() + timeUntil;

    const FeatureUnlockData* challenges = Records().Get<FeatureUnlockGlobalsData>()->_challenges;
    const bool unlocked = ServiceLocator::Get<AccountManager>()->IsFeatureUnlocked(challenges);
    const int attempts = ChallengeUtility::AttemptsRemaining(_challenge, PlayerAccount());
    const bool open =
        unlocked && _wasAvailable && attempts > 0 && !ChallengeUtility::IsChallengeBattleLocked(PlayerAccount(), linkLocation);
    // The lock outranks the rest. An unlocked challenge that is closed shows nothing here.
    _attemptsRemaining->SetText(!unlocked ? "Locked" : _wasAvailable ? Format("Attempts Remaining: {0}", attempts) : "");
    if (!unlocked)
        _farmButton->SetActive(false);
    // Farming is only ever switched off here, so a refusal by the base class stands.
    if (!open)
        _farmButton->SetInteractable(false);
    _goButton->SetActive(unlocked);
    _goButton->SetInteractable(open);
    _timeUntilParent->SetActive(!_wasAvailable);
    _farmFightParent->SetActive(_wasAvailable);
}

void ChallengeDeepLinkItem::OnFrame() {
    if (!_challenge)
        return;
    double timeUntil = 0;
    const bool available = ChallengeUtility::IsChallengeAvailable(_challenge, &timeUntil);
    _timeUntilText->SetText(available ? "" : "Available in <color=yellow>" + UIUtility::FormatTimeSpan(timeUntil) + "</color>");
    // Init stores the new state, so this happens once per change and not on every frame.
    if (available != _wasAvailable)
        Init(_battleData, _deeplink);
}

std::partial_ordering ChallengeDeepLinkItem::CompareTo(const DeepLinkItem& other) const {
    auto* row = dynamic_cast<const ChallengeDeepLinkItem*>(&other);
    if (!row)
        return EquipmentDeepLinkItem::CompareTo(other);
    if (row->_challenge == _challenge)
        return _battleData->_name <=> row->_battleData->_name;
    // False sorts before true, so open challenges lead, and within each group the earlier time.
    // Open with 300, open with 500 and closed with 100 come in that order.
    return std::pair(!IsAvailable(), ExpriationTime) <=> std::pair(!row->IsAvailable(), row->ExpriationTime);
}
